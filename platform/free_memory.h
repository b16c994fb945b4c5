// Other people's libraries leave out what they have no memory for, and some tell nobody. Others end
// the process.
#pragma once

#include <sys/mman.h>

#include <cstddef>
#include <memory>
#include <new>
#include <utility>
#include <vector>

namespace platform::inline oxlayer {

// Throws where the system has not so much for the next call. The allocator is not asked: it would
// keep the memory from then on.
inline void requireFreeMemory(std::size_t bytes) {
    void* const room =
        ::mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (room == MAP_FAILED) throw std::bad_alloc();
    ::munmap(room, bytes);
}

// What work() makes, where there was so much before it and still is: other threads take some
// meanwhile.
template <typename Work>
auto withFreeMemory(std::size_t bytes, Work&& work) {
    requireFreeMemory(bytes);
    auto made = work();
    requireFreeMemory(bytes);
    return made;
}

// Small parts of so many bytes in all are there for this thread while one lives, whatever others
// take from the system.
class MemoryReserve {
  public:
    explicit MemoryReserve(std::size_t bytes) {
        constexpr std::size_t kBlock = 60'000;  // the allocator gives larger ones back at once
        std::vector<Block> blocks(bytes / kBlock + 2);
        for (Block& block : blocks)
            block = std::make_unique_for_overwrite<char[]>(bytes / (blocks.size() - 1));
        last_ = std::move(blocks.back());
    }

  private:
    using Block = std::unique_ptr<char[]>;
    Block last_;  // the end of the heap: those before it stay there when they are free
};

}  // namespace platform::inline oxlayer
