/*
 * Turns boxes, arcs and point lists into calls on the output device, which may also be a PDF. A
 * point figure is smoothed first, while still in page points, then converted to device pixels and
 * passed to drawOutline. Rounded boxes and closed curves are built as a path between devBeginPath
 * and devEndPath, so that line and fill follow the same outline. Pen and brush must be selected
 * beforehand, since nothing here chooses them.
 */
#include "engine/paint/figures.h"

#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

using platform::POINT;

bool drawBox(OutputContext& context, const platform::RECT& box) {
    // A device leaves its last column and row out, the PDF writer does not.
    const std::int32_t edge = pdfOf(context) ? 0 : 1;
    return devRectangle(context, box.left, box.top, box.right + edge, box.bottom + edge) != 0;
}

void drawRoundedBox(OutputContext& context, const platform::RECT& box, std::int32_t radius,
                    std::int32_t corners) {
    const std::int32_t r = radius;
    // The bend points lie half a radius from the corner: with a radius of 20, the curve starts 20
    // pixels before the corner and bends 10 before it.
    const std::int32_t h = radius / 2;
    const auto [x1, y1, x2, y2] = box;
    // The curve continues from the current point, so the line to `from` must come first, and only
    // three points follow.
    const auto corner = [&](int bit, POINT square, POINT from, POINT bend1, POINT bend2, POINT to) {
        if (corners & bit) {
            devLineTo(context, from.x, from.y);
            const POINT curve[] = {bend1, bend2, to};
            devPolyBezierTo(context, curve);
        } else {
            devLineTo(context, square.x, square.y);
        }
    };
    devBeginPath(context);
    // The outline runs down the left side, along the bottom, up the right side and back along the
    // top. It starts below the top left curve if there is one, which is where the last corner
    // ends.
    devMoveToEx(context, x1, corners & 1 ? y1 + r : y1);
    corner(4, {x1, y2}, {x1, y2 - r}, {x1, y2 - h}, {x1 + h, y2}, {x1 + r, y2});
    corner(8, {x2, y2}, {x2 - r, y2}, {x2 - h, y2}, {x2, y2 - h}, {x2, y2 - r});
    corner(2, {x2, y1}, {x2, y1 + r}, {x2, y1 + h}, {x2 - h, y1}, {x2 - r, y1});
    corner(1, {x1, y1}, {x1 + r, y1}, {x1 + h, y1}, {x1, y1 + h}, {x1, y1 + r});
    devEndPath(context);
    devStrokeAndFillPath(context);
}

bool drawArcFigure(OutputContext& context, std::int32_t mode, const platform::RECT& box,
                   POINT start, POINT end) {
    constexpr decltype(&devArc) kCalls[] = {devArc, devPie, devChord};
    // The mode is checked before it is used as an index.
    return mode >= 1 && mode <= 3 && kCalls[mode - 1](context, box, start, end) != 0;
}

void drawPointFigure(OutputContext& context, std::vector<POINT> points, bool closed,
                     std::int32_t curveKind) {
    const bool smooth = curveKind != 1 && points.size() > 3;
    if (smooth) points = smoothCurve(points, closed);
    const PageTransform page = pageTransform(context);
    for (POINT& point : points) point = page.point(point.x, point.y);
    drawOutline(context, points, closed, smooth);
}

bool drawOutline(OutputContext& context, std::span<const POINT> points, bool closed, bool smooth) {
    if (!smooth) return (closed ? devPolygon : devPolyline)(context, points) != 0;
    // An open curve has a line but no fill, so it needs no path; a PDF is told to stroke it
    // separately.
    if (!closed) {
        const bool drawn = devPolyBezier(context, points) != 0;
        if (PdfWriter* pdf = pdfOf(context)) pdf->strokePath();
        return drawn;
    }
    devBeginPath(context);
    devPolyBezier(context, points);
    devEndPath(context);
    devStrokeAndFillPath(context);
    return true;
}

// Needs at least one point, or two when closed. The result has 3k + 1 points: five open points
// give p0 p1 p2 m23 p3 m34 p4, where m is the middle of two neighbours, which is two Bézier
// pieces.
std::vector<POINT> smoothCurve(std::span<const POINT> points, bool closed) {
    const std::size_t n = points.size();
    const POINT origin = points[0];
    // Parts are taken of the offsets from the first point, so that a moved curve keeps its shape.
    const auto part = [&](std::size_t i, std::size_t j, int count, int of) {
        const auto along = [&](std::int32_t POINT::*axis) {
            // Summed in 64 bits, so that large coordinates do not overflow.
            const std::int64_t sum =
                std::int64_t{points[i].*axis} + points[j].*axis - std::int64_t{2} * (origin.*axis);
            return static_cast<std::int32_t>(origin.*axis + sum * count / of);
        };
        return POINT{along(&POINT::x), along(&POINT::y)};
    };
    const auto middle = [&](std::size_t i, std::size_t j) { return part(i, j, 1, 2); };

    std::vector<POINT> curve;
    curve.reserve(n * 3 / 2 + 5);
    curve.push_back(closed ? middle(0, 1) : origin);
    for (std::size_t k = 1; k < n; ++k) {
        const bool lastOfOpen = !closed && k == n - 1;
        // Middles join two pieces in one direction, so no kink shows. The last point of an open
        // curve gets one only if the number of points is odd, to fill up its piece.
        if (lastOfOpen ? n % 2 == 1 : k >= 3 && k % 2 == 1) curve.push_back(middle(k - 1, k));
        curve.push_back(points[k]);
    }
    if (closed) {
        // An odd number leaves the piece before the end one point short. Points at two thirds and
        // one third of the way from the first point to the last complete it and begin the closing
        // piece: five points give ten.
        if (n % 2 == 1) {
            curve.push_back(part(0, n - 1, 2, 3));
            curve.push_back(part(0, n - 1, 1, 3));
        }
        curve.push_back(origin);
        curve.push_back(curve.front());
    }
    return curve;
}

}  // namespace ox
