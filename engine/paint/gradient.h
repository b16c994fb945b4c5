// Gradient fills, 101 to 107, as pictures of the shape's bounding box.
#pragma once

#include <cstdint>

#include "platform/pattern_rows.h"
#include "platform/types.h"

namespace ox {

struct OutputContext;

struct GradientSettings {
    std::int32_t colourMode = 1;  // 1: colour 1 made lighter or darker, 2: colour 1 to colour 2
    platform::COLORREF colour1 = 0;
    platform::COLORREF colour2 = 0;
    std::int32_t lightness = 50;  // of colour mode 1: below 50 darker, above lighter
    std::int32_t style = 101;     // 101 to 107
    std::int32_t variant = 1;     // 1 to 4
};

// One colour channel at step index of count: fast near `from` when it rises, slow when it falls.
std::int32_t gradientStep(std::int32_t from, std::int32_t to, std::int32_t index,
                          std::int32_t count);

// Of 101 one column wide, of 102 one row high, since tiling repeats them. Without pixels for a size
// that is not positive or too large.
platform::PatternRows gradientPattern(const GradientSettings&, std::int32_t width,
                                      std::int32_t height);

// The brush for a box in device pixels, with its origin set; 0 for a size out of range. It holds
// what the drawing target has room for. The caller owns it. Its colours are greys on a job without
// colours: what is written on a pale gradient must be legible there too.
platform::HBRUSH gradientBrushForRect(OutputContext&, const GradientSettings&,
                                      const platform::RECT& box);

// Fills a sample picture in the designer: 0, or kNoBrush.
std::int32_t drawGradientSample(const OutputContext&, platform::HDC, const GradientSettings&,
                                std::int32_t width, std::int32_t height);

}  // namespace ox
