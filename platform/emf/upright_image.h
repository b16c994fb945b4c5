// Turned pictures for those who can only store upright ones.
#pragma once

#include <array>
#include <memory>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

// A turned or mirrored picture as upright pixels over the box around its corners.
struct UprightImage {
    RECT dest;
    std::shared_ptr<PixelBuffer> pixels;  // black where the mask has nothing
    std::shared_ptr<PixelBuffer> holes;   // white there; null without a mask
};

// `corners` as in Canvas::skewedImage.
UprightImage makeUpright(const Image& image, const std::array<POINT, 3>& corners);

}  // namespace platform::inline oxlayer
