// Where a picture is to be placed, and what became of it.
#pragma once

#include <cstdint>

#include "engine/picture/picture.h"
#include "platform/gdi.h"

namespace ox {

struct PictureRequest : PictureFit {
    std::uint32_t rasterOp = platform::SRCCOPY;  // SRCAND: white lets the page show through
};

// The exported drawDib gives these numbers.
enum class PictureResult : std::int32_t {
    kDrawn = 0,
    kNoSuchFile = -2,  // or no name
    kUnreadable = -3,
    kShortHeader = -4,  // this and the next: a bitmap that is cut short
    kShortPixels = -5,
    kNotDrawn = -7,
    kTooLarge = -8,
    kBadOffset = -11,  // a bitmap without pixels at the place that its header names
};

}  // namespace ox
