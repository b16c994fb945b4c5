// Shapes at the ends of lines and open curves: 1 triangle, 2 open arrow, 3 notched arrow, 4
// diamond, 5 oval; in nine sizes, of which 1 to 3 are short and 1, 4 and 7 narrow.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/types.h"

namespace ox {

struct OutputContext;

struct LineEnds {
    std::int32_t startStyle = 0;
    std::int32_t startSize = 1;
    std::int32_t endStyle = 0;
    std::int32_t endSize = 1;

    bool any() const { return startStyle != 0 || endStyle != 0; }
};

struct LineEndPen {
    std::int32_t width96 = 1;   // pixels of 96 dpi: the scale of the shapes
    std::int32_t width = 0;     // device pixels
    std::int32_t width100 = 0;  // hundredths of them
    std::int32_t style = 0;
    std::int32_t cap = 0;
    platform::COLORREF colour = 0;
};

// Draws the shapes at both ends of a line between two points of the device context, and the line
// itself where asked. Gives the points where the line meets the shapes.
std::array<platform::POINT, 2> drawLineWithEnds(OutputContext&, platform::POINT from,
                                                platform::POINT to, const LineEnds&,
                                                const LineEndPen&, bool drawLine);

// The outline of one end, its tip at (0, 0) and its body along +y; the last point is where the line
// meets it. `base` is the unit of the sizes, `width` the line's width.
std::vector<platform::POINT> lineEndShape(bool endOfLine, std::int32_t cap, std::int32_t style,
                                          std::int32_t size, std::int32_t base, std::int32_t width,
                                          bool even);

}  // namespace ox
