/*
 * Draws one shape with the selected pen and brush, and tells how many device pixels it may cover.
 * drawShapeObject turns twips into device pixels through the page transform and branches on the
 * shape's type; polygons are smoothed in twips first and transformed afterwards. Open lines with
 * ends take a detour, in which the ends are drawn first and the line is shortened to meet them.
 * shapeExtent has to stay at least as generous as the drawing, so a change to pens, joins or line
 * ends concerns lineReach too.
 */
#include <algorithm>

#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/paint/figures.h"
#include "engine/paint/line_width.h"
#include "engine/paint/pens.h"
#include "engine/paint/shape_params.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/rect.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

// Only the 96 dpi size is raised to a width of at least 1, so that the ends of a line of width 0
// still have a size; the pen widths take the stored value.
LineEndPen endPen(const OutputContext& context, const ShapeParams& shape) {
    return {sizeTo96Dpi(context, std::max(shape.lineWidth, 1)),
            lineWidthToPixels(context, shape.lineWidth),
            lineWidthToPixels100(context, shape.lineWidth),
            shape.lineStyle,
            shape.cap,
            shape.foreColour};
}

// The box may be unordered: with a negative width or height the line runs left or up, and the
// start end stays at the corner (x, y).
void drawLine(OutputContext& context, const ShapeParams& shape, const RECT& box) {
    if (shape.ends.any()) {
        drawLineWithEnds(context, {box.left, box.top}, {box.right, box.bottom}, shape.ends,
                         endPen(context, shape), true);
        // The line has been drawn together with its ends, so the plain path below must not follow.
        return;
    }
    devMoveToEx(context, box.left, box.top);
    devLineTo(context, box.right, box.bottom);
    if (PdfWriter* pdf = pdfOf(context)) pdf->strokePath();
}

void drawRectangle(OutputContext& context, const ShapeParams& shape, const RECT& box) {
    // Without a radius or without a chosen corner this is a plain box.
    if (shape.cornerRadius != 0 && shape.cornerMask != 0) {
        // All three values are in 0.01 mm. A side of 1440 twips is 2540, so with a radiusShare of
        // 2 the radius is at most 1270. radiusShare must not be 0.
        const std::int32_t radius = std::min(
            {shape.cornerRadius, twipsToHundredthMm(std::abs(shape.width)) / shape.radiusShare,
             twipsToHundredthMm(std::abs(shape.height)) / shape.radiusShare});
        drawRoundedBox(context, box, pagePixels(context, radius), shape.cornerMask);
        return;
    }
    drawBox(context, box);
}

// Draws the ends of an open line through `points` (device pixels) and shortens it to them. A smooth
// curve leaves its first point towards `second`.
void attachLineEnds(OutputContext& context, const ShapeParams& shape, std::vector<POINT>& points,
                    POINT second, POINT beforeLast) {
    // Both end points are copied before either is replaced. Each call draws a single end by giving
    // the other one style 0, and returns where the line should now start or stop.
    const LineEndPen pen = endPen(context, shape);
    const LineEnds& ends = shape.ends;
    const POINT first = points.front(), last = points.back();
    if (ends.startStyle)
        points.front() = drawLineWithEnds(context, first, second,
                                          {ends.startStyle, ends.startSize, 0, 1}, pen, false)[0];
    if (ends.endStyle)
        points.back() = drawLineWithEnds(context, beforeLast, last,
                                         {0, 1, ends.endStyle, ends.endSize}, pen, false)[1];
    // Pen and fill for the PDF are set after the ends and before drawPolygon draws the outline.
    if (PdfWriter* pdf = pdfOf(context)) {
        pdf->setPen({pen.colour, pen.width100, pen.style, kAsBefore, kAsBefore});
        pdf->setFill({0, pen.colour});
    }
}

// The neighbours of both end points are taken before smoothing, because afterwards the list holds
// curve points instead of the shape's own. The ends are attached only after the transform, as they
// work in device pixels.
void drawPolygon(OutputContext& context, const ShapeParams& shape, const PageTransform& page) {
    if (shape.points.empty()) return;
    std::vector<POINT> points = shape.points;
    const std::size_t count = points.size();
    const bool smooth = shape.curveKind != 1 && count > 1;
    // A smooth curve aims at the middle of its first segment: from (0, 0) and (100, 40) the
    // direction point is (50, 20). A straight line aims at its second point, or at itself if it
    // has just one.
    const POINT second = smooth ? POINT{points[0].x + (points[1].x - points[0].x) / 2,
                                        points[0].y + (points[1].y - points[0].y) / 2}
                                : points[std::min<std::size_t>(1, count - 1)];
    const POINT beforeLast = points[count > 1 ? count - 2 : 0];
    if (smooth) points = smoothCurve(points, shape.closed);
    // From here on the points are device pixels.
    for (POINT& point : points) point = page.point(point.x, point.y);
    if (!shape.closed && count > 1 && shape.ends.any())
        attachLineEnds(context, shape, points, page.point(second.x, second.y),
                       page.point(beforeLast.x, beforeLast.y));

    drawOutline(context, points, shape.closed, smooth);
}

// How far the pen and the line ends reach over the shape's own points.
std::int32_t lineReach(const OutputContext& context, const ShapeParams& shape) {
    // One pixel more than the pen. Polygons go through penReach as well, since the join decides
    // how far a corner sticks out.
    const std::int32_t pen = shapePenWidth(context, shape) + 1;
    std::int32_t reach = shape.points.empty() ? pen : penReach(pen, shape.join);
    if (shape.ends.any()) {
        // The longest end has 2.5 times its base, which is 5 pixels of 96 dpi or more.
        const std::int32_t line = std::max(sizeTo96Dpi(context, shape.lineWidth), 1);
        // Factor 3 leaves a margin over 2.5. A line of 1 pixel gives 3 * (2 * 1 + 5) = 21 pixels
        // of 96 dpi.
        reach += pagePixelsOf96(context, 3 * (2 * std::int64_t{line} + 5));
    }
    return reach;
}

}  // namespace

// A line of width 0 counts as width 1; the outlines of other shapes keep their 0.
std::int32_t shapePenWidth(const OutputContext& context, const ShapeParams& shape) {
    return lineWidthToPixels(context, shape.isLine() && shape.lineWidth == 0 ? 1 : shape.lineWidth);
}

RECT shapeExtent(const OutputContext& context, const ShapeParams& shape) {
    const PageTransform page = pageTransform(context);
    // Ordered because width and height may be negative, and growing an unordered box would shrink
    // it.
    RECT box = ordered(page.box(shape.x, shape.y, shape.width, shape.height));
    for (const platform::POINT& twips : shape.points)
        box = united(box, page.point(twips.x, twips.y));
    return withEdges(grown(box, lineReach(context, shape)));
}

void drawShapeObject(OutputContext& context, const ShapeParams& shape, const PageTransform& page) {
    // Left unordered on purpose of direction: drawLine reads its start and end from the corners.
    const RECT box = page.box(shape.x, shape.y, shape.width, shape.height);
    switch (shape.type) {
        case ShapeType::kLine:
            drawLine(context, shape, box);
            break;
        case ShapeType::kRectangle:
            drawRectangle(context, shape, box);
            break;
        case ShapeType::kEllipse:
            // The flag adds 0 or 1 pixel: a right edge of 50 is passed as 51 when it is set.
            devEllipse(context, box.left, box.top, box.right + shape.fillsEdge,
                       box.bottom + shape.fillsEdge);
            break;
        case ShapeType::kArc:
            drawArcFigure(context, shape.arcMode, box,
                          page.point(shape.arcStart.x, shape.arcStart.y),
                          page.point(shape.arcEnd.x, shape.arcEnd.y));
            break;
        case ShapeType::kPolygon:
            drawPolygon(context, shape, page);
            break;
    }
}

}  // namespace ox
