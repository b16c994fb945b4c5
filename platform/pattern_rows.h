// Brushes whose pattern is worked out where it is painted: that of a gradient is as large as its
// shape, a hundred megabytes on a sheet of paper.
#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "platform/content_key.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

struct PatternRows {
    int width = 0;
    int height = 0;
    ContentKey key{};  // equal only for equal pixels
    // Those of row y from column x on, all inside the pattern, with blue in the low byte. Called
    // from any thread.
    std::function<void(int x, int y, std::span<std::uint32_t> pixels)> paint{};
};

// Repeats it as CreateDIBPatternBrushPt does. 0 for one without pixels.
HBRUSH createRowsBrush(PatternRows pattern);

}  // namespace platform::inline oxlayer
