/*
 * Owns a device context and its bitmap as a pair, from the constructor that selects one into the
 * other to the destructor that frees both.
 */
#include "engine/output/memory_dc.h"

#include <utility>

#include "platform/gdi.h"

namespace ox {

MemoryDc::MemoryDc(platform::HDC dc, platform::HBITMAP bitmap) {
    if (dc && bitmap) {
        dc_ = dc;
        bitmap_ = bitmap;
        previous_ = platform::SelectObject(dc, bitmap);
        return;
    }
    // The half that did arrive is freed, since ownership passed with the call.
    if (bitmap) platform::DeleteObject(bitmap);
    if (dc) platform::DeleteDC(dc);
}

MemoryDc::MemoryDc(MemoryDc&& other) noexcept
    : dc_(std::exchange(other.dc_, 0)),
      bitmap_(std::exchange(other.bitmap_, 0)),
      previous_(std::exchange(other.previous_, 0)) {}

MemoryDc& MemoryDc::operator=(MemoryDc&& other) noexcept {
    // The old pair ends up in the local object and is freed with it.
    MemoryDc moved{std::move(other)};
    std::swap(dc_, moved.dc_);
    std::swap(bitmap_, moved.bitmap_);
    std::swap(previous_, moved.previous_);
    return *this;
}

MemoryDc::~MemoryDc() {
    if (!dc_) return;
    // The bitmap last: taking it out of a living context needs memory.
    platform::DeleteDC(dc_);
    platform::DeleteObject(bitmap_);
}

// The bitmap stays owned here; call selectAgain before drawing again.
platform::HBITMAP MemoryDc::releaseFromDc() {
    platform::SelectObject(dc_, previous_);
    return bitmap_;
}

void MemoryDc::selectAgain() {
    platform::SelectObject(dc_, bitmap_);
}

}  // namespace ox
