/*
 * Turns whole degrees into line directions and corner offsets for turned text.
 */
#include "engine/text/geometry.h"

#include <cmath>

namespace ox {

double toRadians(std::int32_t degrees) {
    return degrees * 3.14159 / 180;
}

LineDirection directionOf(std::int32_t degrees) {
    if (degrees == 0) return {};
    return {std::cos(toRadians(degrees)), std::sin(toRadians(degrees))};
}

// At 30 degrees a half size of 10 by 20 gives (8, -7): the casts drop the fractions of 8.66 and
// 7.68.
platform::POINT rotateOffset(double halfWidth, double halfHeight, std::int32_t degrees) {
    const auto [c, s] = directionOf(degrees);
    return {static_cast<std::int32_t>(halfWidth * c + halfHeight * s - halfWidth),
            -static_cast<std::int32_t>(halfWidth * s - halfHeight * c + halfHeight)};
}

}  // namespace ox
