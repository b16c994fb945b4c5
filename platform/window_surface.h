// A window as the layer sees it: a buffer of pixels that a host program shows. GetDC draws on it.
#pragma once

#include <memory>

#include "platform/types.h"

namespace platform::inline oxlayer {

// White at first. 0 when the size is not positive or there is no memory.
HWND createWindowSurface(int width, int height, int dpi = 96);
bool destroyWindowSurface(HWND window);

// Keeps what fits and fills the rest with white. Contexts got before draw on the old pixels until
// they are released.
bool resizeWindowSurface(HWND window, int width, int height);

struct WindowPixels {
    // Blue in the low byte, then green and red; the top byte has no meaning. Null for a bad window.
    std::shared_ptr<const std::uint32_t> data;
    int width = 0;
    int height = 0;
    std::ptrdiff_t stride = 0;  // pixels from row to row
};

// The live pixels, not a copy: read them when no other thread draws on the window.
WindowPixels windowPixels(HWND window);

}  // namespace platform::inline oxlayer
