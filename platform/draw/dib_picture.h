// Whole device-independent bitmaps as pixels.
#pragma once

#include <memory>

#include "platform/dib.h"
#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

// The picture with its top row first; null without memory. Pixels that RLE data skips or never
// reaches have the first colour.
std::shared_ptr<PixelBuffer> decodeDib(const DibLayout& dib, const void* bits);

}  // namespace platform::inline oxlayer
