#include "designer-engine/polygon_points.h"

#include <cmath>

#include "designer-engine/call.h"
#include "designer-engine/hit.h"
#include "designer-engine/new_object.h"
#include "designer-engine/objects.h"

namespace ox {

std::vector<platform::POINT> shiftedPoints(const PolygonPointBuffer& buffer) {
    std::vector<platform::POINT> points = buffer.points;
    for (platform::POINT& point : points)
        point = {wrapped(std::int64_t{point.x} + buffer.moveX),
                 wrapped(std::int64_t{point.y} + buffer.moveY)};
    return points;
}

std::int32_t pushPoint(PolygonPointBuffer& buffer, platform::POINT point, std::int32_t index,
                       std::int32_t curve, std::int32_t closed) {
    if (index < 1) {
        buffer = {};
        buffer.curve = curve;
        buffer.closed = closed;
        return kDone;
    }
    // A gap would leave points that nobody gave.
    const auto count = static_cast<std::size_t>(index);
    if (count > kMaxPolygonPoints || count > buffer.points.size() + 1) return kRefused;
    if (count > 1) {
        const platform::POINT last = buffer.points[count - 2];
        if (last.x == point.x && last.y == point.y) return kFault;
    }
    buffer.points.resize(count - 1);
    buffer.points.push_back(point);
    return kDone;
}

std::int32_t cutEdge(FormDocument& document, std::int32_t x, std::int32_t y) {
    PolygonPointBuffer& buffer = document.designer.polygon;
    const std::vector<platform::POINT> points = shiftedPoints(buffer);
    if (points.empty() || points.size() >= kMaxPolygonPoints) return kRefused;
    const HitTest test{hitTolerance(document.view.zoom), x, y};
    std::size_t edge = 1;
    while (edge < points.size() && !test.line(points[edge - 1], points[edge])) ++edge;
    if (edge == points.size()) {
        if (!buffer.closed || !test.line(points.front(), points.back())) return kRefused;
        edge = 0;
    }
    buffer.points.insert(
        buffer.points.begin() + static_cast<std::ptrdiff_t>(edge),
        {wrapped(std::int64_t{x} - buffer.moveX), wrapped(std::int64_t{y} - buffer.moveY)});
    return kDone;
}

platform::POINT pointOnEllipse(bool snap, std::int32_t sx, std::int32_t sy, std::int32_t width,
                               std::int32_t height, platform::POINT point) {
    constexpr double kPi = 3.141593;
    const double radiusX = width / 2.0;
    const double radiusY = height / 2.0;
    const double centreX = sx + radiusX;
    const double centreY = sy + radiusY;
    const double x = static_cast<double>(sx) + point.x;
    const double y = static_cast<double>(sy) + point.y;

    double angle = 0;
    if (x == centreX && y != centreY)
        angle = kPi / 2;
    else if (y != centreY)
        angle = std::atan((y - centreY) / (x - centreX));
    if (snap) {
        const int degrees = static_cast<int>(angle * 180 / kPi + 90);
        const int step = static_cast<int>((degrees + 7.5) / 15);
        angle = (15 * step - 90) * kPi / 180;
    }
    const double across = std::abs(std::cos(angle) * radiusX);
    const double down = std::abs(std::sin(angle) * radiusY);
    const double newX = centreX + (x >= centreX ? across : -across);
    const double newY = centreY + (y >= centreY ? down : -down);
    return {wrapped(static_cast<std::int64_t>(newX) - sx),
            wrapped(static_cast<std::int64_t>(newY) - sy)};
}

}  // namespace ox
