#include <sys/mman.h>

#include <cstdlib>
#include <new>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {
namespace {

void release(void* memory, std::size_t mapped) {
    if (mapped)
        munmap(memory, mapped);
    else
        std::free(memory);
}

}  // namespace

std::shared_ptr<PixelBuffer> PixelBuffer::create(int width, int height, bool monochrome) {
    if (width <= 0 || height <= 0 || width > kMaxSide || height > kMaxSide) return nullptr;
    std::size_t bytes = std::size_t{4} * width * height;
    // Small ones come from the heap. Others take whole huge memory pages, as the system would make
    // what is left of them of small ones, which are slow to touch for the first time.
    constexpr std::size_t kHugePage = std::size_t{2} << 20;
    const bool isMapped = bytes >= kHugePage;
    void* memory;
    if (!isMapped) {
        memory = std::calloc(bytes, 1);
        if (!memory) return nullptr;
    } else {
        bytes = (bytes + kHugePage - 1) / kHugePage * kHugePage;
        memory = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        if (memory == MAP_FAILED) return nullptr;
        madvise(memory, bytes, MADV_HUGEPAGE);
    }
    const PixelView view{static_cast<std::uint32_t*>(memory), width, height, width, monochrome};
    const std::size_t mapped = isMapped ? bytes : 0;
    auto* const buffer = new (std::nothrow) PixelBuffer(view, mapped);
    if (!buffer) release(memory, mapped);
    return std::shared_ptr<PixelBuffer>(buffer);
}

PixelBuffer::~PixelBuffer() {
    release(view.data, mapped_);
}

}  // namespace platform::inline oxlayer
