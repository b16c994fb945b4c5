#include "engine/text/placement.h"

#include <cmath>
#include <cstdlib>
#include <numbers>

#include "engine/text/text.h"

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

struct Shift {
    double x = 0;
    double y = 0;
};
Shift turned(double x, double y, std::int32_t degrees) {
    const platform::POINT offset = rotateOffset(x, y, degrees);
    return {static_cast<double>(offset.x), static_cast<double>(offset.y)};
}

Shift pdfFullWidthVertical(const TextChar& c, const PlacementRules& rules) {
    const std::int32_t w = c.width, h = c.height, angle = rules.angle;
    const Punctuation sign = punctuationClassW(c.unit);
    const bool columnOfNow = !rules.sizeBasedFontWidth && angle == 270;
    if (sign == Punctuation::kCorner) {
        const std::int32_t t = (angle > 180 ? 360 - angle : angle) / 3 + 10;
        std::int32_t u = angle;
        if (u < 106)
            u = 115 - u;
        else if (u < 286)
            u -= u < 210 || u > 270 ? 105 : 10;
        else
            u = 570 - u;
        Shift shift{static_cast<double>(-w * t / 80), static_cast<double>(h * (u / 3 + 5) / 150)};
        if (columnOfNow) shift.y -= h / 8;
        return shift;
    }
    if (sign == Punctuation::kDash && columnOfNow)
        return {static_cast<double>(-w / 5 + w / 8), static_cast<double>(h / 4)};

    const std::int32_t along = angle + 90 > 360 ? angle - 270 : angle + 90;
    Shift shift = turned(w / 2, -3 * h / 9, sign == Punctuation::kTurned ? angle : along);
    if (angle == 270) shift.x += w / 8;
    return shift;
}

Shift pdfHalfWidthVertical(const TextChar& c, const PlacementRules& rules,
                           const PdfFaceMetrics& face) {
    const std::int32_t w = c.width, h = c.height, angle = rules.angle;
    const std::int32_t b = h * (face.ascent - face.internalLeading) / (face.ascent + face.descent);
    if (face.embedded) {
        if (!rules.verticalDirection) {
            if (angle == 0) return {};
            return turned(angle <= 180 ? w * 100 / (angle + 100) : w * 2 / 3, b * -2 / 5, angle);
        }
        Shift shift = turned(w, -b / 3, angle);
        if (angle == 270) shift.x += w * 3 / 8;
        return shift;
    }
    Shift shift = turned(-(w * 4 / 9), h * 4 / 9, angle);
    const std::int32_t span = rules.verticalDirection ? 180 : 360;
    if (rules.verticalDirection)
        shift.x -= w + (180 - std::abs(180 - angle)) * w / 180;
    else
        shift.x -= angle <= 180 ? w : w + (90 - std::abs(270 - angle)) * w / 360;
    if (angle <= 180)
        shift.y += b - b * (90 - std::abs(90 - angle)) / span;
    else
        shift.y += rules.verticalDirection ? b + b * (90 - std::abs(270 - angle)) / 360 : b;
    return shift;
}

Shift pdfUprightFace(const TextChar& c, const PlacementRules& rules, const PdfFaceMetrics& face) {
    const std::int32_t w = c.width, h = c.height;
    if (c.fullWidth) return turned(w * 4 / 9, -3 * h / 9, rules.angle);
    const std::int32_t cell = face.ascent + face.descent;
    if (rules.verticalDirection)
        return turned(w, -(h * (face.ascent - face.internalLeading) / cell) / 2, rules.angle);
    if (rules.angle == 0) return {};
    return turned(w / 2, -(h * (face.ascent - 2 * face.internalLeading) / cell) / 3, rules.angle);
}

}  // namespace

PlacementOffset devicePlacement(const TextChar& c, const PlacementRules& rules) {
    if (rules.angle == 0) return {};
    if (rules.sizeBasedFontWidth) {
        // Down a column all characters keep to the middle of a full-width cell.
        if (rules.verticalDirection)
            return charCenterOffset(rules.angle, true, rules.cellWidth, rules.cellHeight);
        return charCenterOffset(rules.angle, c.fullWidth, c.width, c.height);
    }
    if (!c.fullWidth) return blockRotationOffset(rules.angle, true, c.width, c.height);
    return blockRotationOffset(rules.angle, !rules.verticalFace, c.width,
                               c.height - rules.internalLeading / 5);
}

PlacementOffset pdfPlacement(const TextChar& c, const PlacementRules& rules,
                             const PdfFaceMetrics& face) {
    const bool plain = rules.angle == 0 && !rules.verticalFace && rules.widthPercent >= 90 &&
                       rules.widthPercent <= 110;
    if (!plain && !rules.sizeBasedFontWidth && punctuationClassW(c.unit) == Punctuation::kNone) {
        if (c.fullWidth && rules.verticalFace) return {};
        return blockRotationOffset(rules.angle, !c.fullWidth || !rules.verticalFace, c.width,
                                   c.height);
    }
    if (face.ascent + face.descent <= 0) return {};

    Shift shift;
    if (!rules.verticalFace)
        shift = pdfUprightFace(c, rules, face);
    else if (!c.fullWidth)
        shift = pdfHalfWidthVertical(c, rules, face);
    else if (face.embedded)
        shift = pdfFullWidthVertical(c, rules);
    else {
        shift = turned(c.height * 4 / 9, 0, rules.angle);
        shift.y += c.width / 3;
    }
    shift.y -= c.height * face.descent / (face.ascent + face.descent);
    return thousandths(-shift.x, -shift.y);
}

}  // namespace ox
