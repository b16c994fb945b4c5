// Pixels as a device-independent bitmap in the fewest bits that hold their colours.
#pragma once

#include <string>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

struct PackedDib {
    std::string info;  // header and colour table
    std::string bits;  // bottom row first
};
PackedDib packDib(const PixelView& pixels);

}  // namespace platform::inline oxlayer
