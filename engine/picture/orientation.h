// How a picture was held when it was taken or scanned: 1 upright, 2 to 8 as TIFF and EXIF number
// the other ways.
#pragma once

#include <cstdint>
#include <span>

#include "engine/picture/picture.h"

namespace ox {

// Whether width and height change places when it is turned upright.
constexpr bool isQuarterTurn(int orientation) {
    return orientation >= 5 && orientation <= 8;
}

// Of the block that cameras put into a JPEG, without its name; 1 when it does not tell.
int exifOrientation(std::span<const std::uint8_t> exif);

// False when there is no room for the turned picture, which has no transparent colours.
bool turnUpright(Picture&, int orientation);

}  // namespace ox
