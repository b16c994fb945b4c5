// Pens of the second-generation shapes and of free drawing.
#pragma once

#include <cstdint>

#include "platform/types.h"

namespace ox {

struct OutputContext;

// Width in device pixels; cap 1 square, 2 flat, else round; join 1 miter, 2 bevel, else round.
// The caller owns the pen.
platform::HPEN createStyledPen(std::int32_t width, std::int32_t style, platform::COLORREF colour,
                               std::int32_t cap, std::int32_t join);

// How far such a line reaches over the points that it joins.
std::int32_t penReach(std::int32_t width, std::int32_t join);

// Selects such a pen for the objects that follow, unless the one before left the same. False when
// it cannot be made.
bool selectShapePen(OutputContext&, std::int32_t width, std::int32_t style,
                    platform::COLORREF colour, std::int32_t cap, std::int32_t join);

}  // namespace ox
