#include "designer-engine/hit.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace ox {
namespace {

// Whole degrees, clockwise on the page.
int angleOfVector(std::int64_t dx, std::int64_t dy) {
    if (dx == 0) return dy == 0 ? 0 : dy > 0 ? 90 : 270;
    if (dy == 0) return dx > 0 ? 0 : 180;
    const int angle = static_cast<int>(std::atan(double(dy) / double(dx)) * 180 / 3.141593);
    if (dx < 0) return angle + 180;
    return dy < 0 ? angle + 360 : angle;
}

struct EllipseTest {
    EllipseTest(const Box& box, std::int64_t tolerance, std::int64_t x, std::int64_t y)
        : dx(x - (box.x + box.width / 2)), dy(y - (box.y + box.height / 2)) {
        const auto sum = [&](std::int64_t widen) {
            const double radiusX = std::max<std::int64_t>((box.width + widen) / 2, 1);
            const double radiusY = std::max<std::int64_t>((box.height + widen) / 2, 1);
            return double(dx) * dx / (radiusX * radiusX) + double(dy) * dy / (radiusY * radiusY);
        };
        const bool inOuter = sum(tolerance) <= 1;
        inner = sum(-tolerance) < 1;
        outline = !inner && inOuter;
    }

    std::int64_t dx;
    std::int64_t dy;
    bool inner;
    bool outline;
};

}  // namespace

bool HitTest::within(std::int64_t left, std::int64_t top, std::int64_t right,
                     std::int64_t bottom) const {
    return left <= x && x <= right && top <= y && y <= bottom;
}

bool HitTest::near(std::int64_t pointX, std::int64_t pointY) const {
    return within(pointX - tolerance, pointY - tolerance, pointX + tolerance, pointY + tolerance);
}

bool HitTest::inside(const Box& box) const {
    return within(box.x, box.y, std::int64_t{box.x} + box.width, std::int64_t{box.y} + box.height);
}

bool HitTest::touches(const Box& box) const {
    return within(box.x - tolerance, box.y - tolerance, box.x + tolerance + box.width,
                  box.y + tolerance + box.height);
}

std::int32_t HitTest::box(const Box& box) const {
    const std::int64_t t = tolerance;
    const std::int64_t left = box.x;
    const std::int64_t top = box.y;
    const std::int64_t right = left + box.width;
    const std::int64_t bottom = top + box.height;
    if (near(left, top)) return kHitTopLeft;
    if (near(left, bottom)) return kHitBottomLeft;
    if (near(right, bottom)) return kHitBottomRight;
    if (near(right, top)) return kHitTopRight;
    if (!touches(box)) return kHitNothing;
    if (y <= top + t) return kHitTop;
    if (y >= bottom - t) return kHitBottom;
    if (x <= left + t) return kHitLeft;
    if (x >= right - t) return kHitRight;
    return kHitInside;
}

std::int32_t HitTest::line(platform::POINT from, platform::POINT to) const {
    if (near(from.x, from.y)) return kHitLineStart;
    if (near(to.x, to.y)) return kHitLineEnd;
    const auto [left, right] = std::minmax<std::int64_t>({from.x, to.x});
    const auto [top, bottom] = std::minmax<std::int64_t>({from.y, to.y});
    if (!within(left - tolerance, top - tolerance, right + tolerance, bottom + tolerance))
        return kHitNothing;
    if (left == right || top == bottom) return kHitLine;

    const double slope = (double(to.y) - from.y) / (double(to.x) - from.x);
    if (std::abs(slope) < 1) {
        if (x < left || x > right) return kHitNothing;
        const double lineY = from.y + slope * double(x - from.x);
        return std::abs(lineY - double(y)) <= double(tolerance) ? kHitLine : kHitNothing;
    }
    if (y < top || y > bottom) return kHitNothing;
    const double lineX = from.x + double(y - from.y) / slope;
    return std::abs(lineX - double(x)) <= double(tolerance) ? kHitLine : kHitNothing;
}

std::int32_t HitTest::ellipse(const Box& box) const {
    const EllipseTest test(box, tolerance, x, y);
    if (test.outline) return kHitEllipseOutline;
    if (test.inner) return kHitEllipse;
    const std::int32_t handle = this->box(box);
    return handle == kHitInside ? kHitNothing : handle;
}

std::int32_t HitTest::arc(std::int32_t mode, const Box& box, platform::POINT start,
                          platform::POINT end) const {
    if (near(start.x, start.y)) return kHitArcStart;
    if (near(end.x, end.y)) return kHitArcEnd;
    const EllipseTest test(box, tolerance, x, y);
    const std::int64_t centreX = x - test.dx;
    const std::int64_t centreY = y - test.dy;
    if (test.outline) {
        if (test.dx == 0 || test.dy == 0) return kHitNothing;
        int angle = angleOfVector(test.dx, test.dy);
        int from = angleOfVector(start.x - centreX, start.y - centreY);
        const int to = angleOfVector(end.x - centreX, end.y - centreY);
        if (from == to) return kHitEllipse;
        if (from < to) from += 360;
        if (angle < to) angle += 360;
        return angle <= from ? kHitEllipse : kHitNothing;
    }
    const platform::POINT centre{wrapped(centreX), wrapped(centreY)};
    if (mode == 2) {
        if (line(start, centre) || line(end, centre)) return kHitEllipse;
    } else if (mode == 3) {
        if (line(start, end)) return kHitEllipse;
    } else if (mode != 1) {
        return kHitNothing;
    }
    if (test.inner) return kHitEllipse;
    const std::int32_t handle = this->box(box);
    return handle == kHitInside ? kHitNothing : handle;
}

// Even-odd rule: a ray to the right crosses the outline an odd number of times.
bool HitTest::insidePolygon(std::span<const platform::POINT> points) const {
    bool inside = false;
    platform::POINT from = points.back();
    for (const platform::POINT to : points) {
        if ((from.y > y) != (to.y > y)) {
            const double crossing =
                from.x + double(y - from.y) * (double(to.x) - from.x) / (double(to.y) - from.y);
            inside ^= double(x) < crossing;
        }
        from = to;
    }
    return inside;
}

std::int32_t HitTest::polygon(std::span<const platform::POINT> points, bool closed,
                              std::int32_t& grabbed) const {
    grabbed = -1;
    if (points.empty()) return kHitNothing;
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (!near(points[i].x, points[i].y)) continue;
        grabbed = static_cast<std::int32_t>(i);
        return i == 0 ? kHitFirstPoint : i + 1 == points.size() ? kHitLastPoint : kHitMiddlePoint;
    }
    for (std::size_t i = 1; i < points.size(); ++i)
        if (line(points[i - 1], points[i])) return kHitPolygonEdge;
    if (!closed) return kHitNothing;
    if (line(points.front(), points.back())) return kHitPolygonEdge;
    return insidePolygon(points) ? kHitPolygon : kHitNothing;
}

}  // namespace ox
