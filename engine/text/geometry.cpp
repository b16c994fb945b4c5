#include <cmath>

#include "engine/text/text.h"

namespace ox {

double toRadians(std::int32_t degrees) {
    return degrees * 3.14159 / 180;
}

platform::POINT rotateOffset(double halfWidth, double halfHeight, std::int32_t degrees) {
    const double c = std::cos(toRadians(degrees));
    const double s = std::sin(toRadians(degrees));
    return {static_cast<std::int32_t>(halfWidth * c + halfHeight * s - halfWidth),
            -static_cast<std::int32_t>(halfWidth * s - halfHeight * c + halfHeight)};
}

}  // namespace ox
