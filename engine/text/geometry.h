// Turned texts.
#pragma once

#include <cstdint>

#include "platform/types.h"

namespace ox {

double toRadians(std::int32_t degrees);
// Of length 1, along a line at this angle.
struct LineDirection {
    double cosine = 1;
    double sine = 0;
};
LineDirection directionOf(std::int32_t degrees);
// Draw a character of this half size at (x - offset.x, y - offset.y) to turn it about its centre
// instead of its corner.
platform::POINT rotateOffset(double halfWidth, double halfHeight, std::int32_t degrees);

}  // namespace ox
