// A memory device context with its bitmap, released together.
#pragma once

#include "platform/types.h"

namespace ox {

class MemoryDc {
  public:
    MemoryDc() = default;
    // Takes both over and selects the bitmap. Empty when one of them is missing.
    MemoryDc(platform::HDC dc, platform::HBITMAP bitmap);
    MemoryDc(MemoryDc&&) noexcept;
    MemoryDc& operator=(MemoryDc&&) noexcept;
    ~MemoryDc();

    explicit operator bool() const { return dc_ != 0; }
    platform::HDC dc() const { return dc_; }
    // Takes the bitmap out of the device context, as reading its bits requires.
    platform::HBITMAP releaseFromDc();
    void selectAgain();

  private:
    platform::HDC dc_ = 0;
    platform::HBITMAP bitmap_ = 0;
    platform::HBITMAP previous_ = 0;
};

}  // namespace ox
