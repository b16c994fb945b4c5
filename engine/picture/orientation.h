// How a picture was held when it was taken or scanned: 1 upright, 2 to 8 as TIFF and EXIF number
// the other ways.
#pragma once

#include <cstdint>
#include <span>

#include "engine/picture/picture.h"
#include "platform/jpeg_data.h"

namespace ox {

// Upright for any other number.
constexpr platform::PictureTurn turnOf(int orientation) {
    const auto isOneOf = [orientation](auto... all) { return ((orientation == all) || ...); };
    return {isOneOf(5, 6, 7, 8), isOneOf(2, 3, 7, 8), isOneOf(3, 4, 6, 7)};
}

// Of the block that cameras put into a JPEG, without its name; 1 when it does not tell.
int exifOrientation(std::span<const std::uint8_t> exif);

// False when there is no room for the turned picture, which has no transparent colours.
bool turnUpright(Picture&, int orientation);

}  // namespace ox
