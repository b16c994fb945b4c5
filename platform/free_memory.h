// Other people's libraries leave out what they have no memory for, and some tell nobody.
#pragma once

#include <sys/mman.h>

#include <cstddef>
#include <new>

namespace platform::inline oxlayer {

// Throws where the system has not so much for the next call. The allocator is not asked: it would
// keep the memory from then on.
inline void requireFreeMemory(std::size_t bytes) {
    void* const room =
        ::mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (room == MAP_FAILED) throw std::bad_alloc();
    ::munmap(room, bytes);
}

}  // namespace platform::inline oxlayer
