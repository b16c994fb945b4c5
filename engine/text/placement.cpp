#include "engine/text/placement.h"

#include <cmath>
#include <cstdlib>
#include <numbers>

#include "engine/text/text_chars.h"

namespace ox {
namespace {

constexpr double kPi = 3.141593;

PlacementOffset thousandths(double x, double y) {
    return {static_cast<std::int64_t>(x * 1000), static_cast<std::int64_t>(y * 1000)};
}

// Forms of the older way of drawing take the cell's diagonal to lie at a fixed angle, which moves a
// turned character a little.
PlacementOffset charCenterOffset(std::int32_t degrees, bool fullWidth, double width,
                                 double height) {
    const double radius = std::hypot(width / 2, height / 2);
    const double angle = (degrees - (fullWidth ? 36.9 : 56.3)) * std::numbers::pi / 180;
    return thousandths(width / 2 - radius * std::cos(angle), height / 2 + radius * std::sin(angle));
}

// byCorner: a character on its side keeps the top left corner of its box instead of the centre, so
// that narrow ones follow each other without gaps.
PlacementOffset blockRotationOffset(std::int32_t degrees, bool byCorner, double width,
                                    double height) {
    const double t = degrees * kPi / 180;
    const double turnedX = width / 2 * std::cos(t) + height / 2 * std::sin(t);
    const double turnedY = width / 2 * std::sin(t) - height / 2 * std::cos(t);
    const double corner = byCorner && isSideways(degrees) ? (height - width) / 2 : 0;
    return thousandths(width / 2 - turnedX + corner, height / 2 + turnedY - corner);
}

}  // namespace

PlacementOffset placementOf(const TextChar& c, const PlacementRules& rules) {
    if (rules.angle == 0) return {};
    if (rules.sizeBasedFontWidth) {
        // Down a column all characters keep to the middle of a full-width cell.
        if (rules.verticalDirection)
            return charCenterOffset(rules.angle, true, rules.cellWidth, rules.cellHeight);
        return charCenterOffset(rules.angle, c.fullWidth, c.width, c.height);
    }
    if (rules.verticalFace && rules.verticalDirection && isSideways(rules.angle)) {
        // Each begins where the one before ends, in the middle of a column that is as wide as a
        // full-width character is long.
        PlacementOffset offset = blockRotationOffset(rules.angle, true, c.width, c.height);
        offset.x += std::int64_t{rules.cellWidth - c.height} * 1000 / 2;
        return offset;
    }
    if (!c.fullWidth) return blockRotationOffset(rules.angle, true, c.width, c.height);
    return blockRotationOffset(rules.angle, !rules.verticalFace, c.width,
                               c.height - rules.internalLeading / 5);
}

}  // namespace ox
