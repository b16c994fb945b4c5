/*
 * Draws lines, boxes, ellipses, arcs and polygons that a caller places in 0.01 mm. Each function
 * opens the page, then works out the figure twice: in device pixels for drawing, and in twips as a
 * ShapeParams from which a texture can be drawn. Figures that can be filled go through drawFilled,
 * which selects pen and brush, calls the function's own drawing step and then reports the touched
 * area. The page has to be open before coordinates are converted, because they depend on its
 * transform.
 */
#include "engine/api/free_shapes.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/form/token_list.h"
#include "engine/form/units.h"
#include "engine/job/free_attributes.h"
#include "engine/job/job_context.h"
#include "engine/job/page_cycle.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "engine/paint/effect.h"
#include "engine/paint/figures.h"
#include "engine/paint/free_shape.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/rect.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

constexpr std::size_t kLongestNumber = 10;

POINT toDevice(const Job& job, std::int32_t x, std::int32_t y) {
    return pageTransform(job).point(hundredthMmToTwips(x), hundredthMmToTwips(y));
}

POINT toTwips(POINT hundredthMm) {
    return {hundredthMmToTwips(hundredthMm.x), hundredthMmToTwips(hundredthMm.y)};
}

// Converts both corners and then subtracts, so that figures with a common edge also share it in
// twips. Width and height are negative if the corners of the box are not in order.
ShapeParams shapeIn(const FreeBox& box, ShapeType type) {
    ShapeParams shape;
    shape.type = type;
    const POINT start = toTwips({box.sx, box.sy}), end = toTwips({box.ex, box.ey});
    shape.x = start.x;
    shape.y = start.y;
    shape.width = end.x - start.x;
    shape.height = end.y - start.y;
    return shape;
}

// A texture lets what lies under it show through.
void drawTransparentFill(Job& job, ShapeParams shape) {
    shape.fillStyle = job.attributes.fillPattern;
    shape.foreColour = inkColour(job, job.attributes.textColour);
    shape.backColour = freeBackColour(job);
    drawRasterFilledShape(job, shape, {});
}

// Draws a shape that may be filled: selects what the attributes say, calls draw and brings the
// shape to a printer or PDF that cannot show its fill. box is in device pixels.
template <typename Draw>
std::int32_t drawFilled(Job& job, RecordKind kind, const RECT& box, const ShapeParams& shape,
                        bool closed, FreeStyle style, Draw draw) {
    const FreeAttributes& attributes = job.attributes;
    const bool isPdf = job.outputKind == OutputKind::kPdf;
    // Only the extended style paints this pattern in the back colour; a plain figure has it as the
    // ordinary solid fill 1.
    const bool inBackColour =
        style == FreeStyle::kExtended && attributes.fillPattern == kSolidInBackColour;
    const std::int32_t fill =
        attributes.fillPattern == kSolidInBackColour ? 1 : attributes.fillPattern;

    // An open figure has no inside, and a solid or hatched fill has no texture to see through, so
    // those take the usual way with a brush.
    const bool transparent = closed && style == FreeStyle::kPlain && fill >= kFirstTexture &&
                             attributes.bkMode == platform::TRANSPARENT && drawsEffects(job);
    // For patterns that the PDF fill does not cover. A transparent texture is excepted, as
    // drawTransparentFill draws it separately.
    const Restored capture(job.pdfCapture, isPdf && fill > kLastPdfFill && !transparent);
    const Restored raster = beginObjectRaster(job, kind, fill, closed, nullptr);
    applyDrawAttributes(job);

    // Pen and brush last until the function returns and are given up in reverse order, before
    // raster and capture end. Keep them declared after those two.
    std::optional<SelectedObject> pen;
    if (!attributes.outline) pen.emplace(job, platform::GetStockObject(platform::NULL_PEN));
    std::optional<SelectedObject> brush;
    if (inBackColour) brush.emplace(job, platform::CreateSolidBrush(freeBackColour(job)));
    if (isPdf) {  // a captured shape too: bold texts after it have its join
        PdfWriter* const pdf = job.pdfWriter.get();
        PdfPen round = pdf->currentPen();
        round.join = 0;
        // The PDF writer has a pen of its own, so the missing outline must be set here as well as
        // by the NULL_PEN above.
        if (!attributes.outline) round.style = kNoPdfPen.style;
        pdf->setPen(round);
        if (inBackColour) pdf->setFill({fill, freeBackColour(job)});
    }
    if (transparent) {
        drawTransparentFill(job, shape);
        // No brush can be selected yet: transparent needs the plain style, inBackColour the
        // extended one. From here on the figure must be drawn without a fill, or it would cover
        // the texture.
        brush.emplace(job, platform::GetStockObject(platform::NULL_BRUSH));
        if (isPdf) job.pdfWriter->setFill({0, 0});
    } else {
        devSetBrushOrgEx(job, box.left, box.top);  // not where the object before has its pattern
    }

    const std::int32_t result = draw();

    // Done even if drawing failed, since part of the figure may be there. A pen of 4 pixels gives
    // a margin of 5, a figure without outline one of 1.
    growDirtyRect(job, withEdges(ordered(box)), (attributes.outline ? freePenWidth(job) : 0) + 1);
    flushDirtyRect(job);
    return result;
}

// "x,y,x,y,..." with numbers of up to ten characters; a number without its partner is left out.
std::optional<std::vector<POINT>> readPoints(std::string_view text) {
    const TokenList numbers(std::string(text), ',');
    std::vector<POINT> points;
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        // Tested for every number, so one that is too long makes the text invalid even where it
        // has no partner and would be left out.
        if (numbers[i].size() > kLongestNumber) return std::nullopt;
        // Each second number completes a point: "1,2,3,4,5" gives (1,2) and (3,4).
        if (i % 2) points.push_back({nearPage(numbers.number(i - 1)), nearPage(numbers.number(i))});
    }
    return points;
}

// Opens the page before it looks at the arguments, so a refused call may still have opened one.
// points is set only on success and then has at least three entries, on which drawFreePolygon
// relies.
std::int32_t readPolygon(Job& job, std::int32_t close, std::int32_t mode, std::string_view text,
                         std::vector<POINT>& points) {
    if (const std::int32_t error = openPageToDraw(job)) return error;
    if (mode < 0 || mode > 1 || close < 0 || close > 1) return kBadArgument;
    auto read = readPoints(text);
    if (!read || read->size() < 3) return kBadArgument;
    points = std::move(*read);
    return kOk;
}

}  // namespace

// Keeps the corners in the order given, so left may lie right of right. Callers that need them in
// order use orderedCorners first.
RECT devicePixels(const Job& job, const FreeBox& box) {
    const POINT start = toDevice(job, box.sx, box.sy);
    const POINT end = toDevice(job, box.ex, box.ey);
    return {start.x, start.y, end.x, end.y};
}

FreeBox orderedCorners(const FreeBox& box) {
    return {std::min(box.sx, box.ex), std::min(box.sy, box.ey), std::max(box.sx, box.ex),
            std::max(box.sy, box.ey)};
}

std::int32_t drawFreeLine(Job& job, const FreeBox& line) {
    if (const std::int32_t error = openPageToDraw(job)) return error;
    applyDrawAttributes(job);
    const RECT box = devicePixels(job, line);
    if (!devMoveToEx(job, box.left, box.top) || !devLineTo(job, box.right, box.bottom))
        return kLineNotDrawn;
    // In a PDF the line is only a path until it is stroked.
    if (PdfWriter* pdf = pdfOf(job)) pdf->strokePath();
    return kOk;
}

namespace {

// The part of a side that a corner may take: two round ones on one side meet in its middle.
std::int32_t radiusShareOf(std::int32_t corners, FreeStyle style) {
    // corners is a mask in which 1 and 2, 1 and 4, 2 and 8, 4 and 8 lie on one side. 3 therefore
    // gives 2, while 9, two opposite corners, gives 1 and lets each take a whole side. The
    // extended style always stays within half.
    if (style == FreeStyle::kExtended) return 2;
    constexpr std::int32_t kSides[] = {1 | 2, 1 | 4, 2 | 8, 4 | 8};
    return std::ranges::any_of(kSides, [&](auto side) { return (corners & side) == side; }) ? 2 : 1;
}

}  // namespace

std::int32_t drawFreeBox(Job& job, FreeBox box, std::int32_t radius, std::int32_t corners,
                         FreeStyle style) {
    if (const std::int32_t error = openPageToDraw(job)) return error;
    if (style == FreeStyle::kPlain) box = orderedCorners(box);
    const RECT pixels = devicePixels(job, box);
    ShapeParams shape = shapeIn(box, ShapeType::kRectangle);
    // The shape gets the radius as given, together with the share; the limit is worked out below
    // only for the drawing in pixels.
    shape.cornerRadius = radius;
    shape.cornerMask = corners;
    shape.radiusShare = radiusShareOf(corners, style);
    return drawFilled(job, BOX2, pixels, shape, true, style, [&]() -> std::int32_t {
        // Without a radius or without any rounded corner it is a plain box. In a box of 1000 by
        // 600 a radius of 500 stays 500 for corners 9 and becomes 300 for corners 3.
        if (radius > 0 && corners != 0) {
            const std::int32_t shortest =
                std::min(box.ex - box.sx, box.ey - box.sy) / shape.radiusShare;
            drawRoundedBox(job, pixels, pagePixels(job, std::min(radius, shortest)), corners);
            return kOk;
        }
        return drawBox(job, pixels) ? kOk : kBoxNotDrawn;
    });
}

std::int32_t drawFreeEllipse(Job& job, FreeBox box, FreeStyle style) {
    if (const std::int32_t error = openPageToDraw(job)) return error;
    if (style == FreeStyle::kPlain) box = orderedCorners(box);
    const RECT pixels = devicePixels(job, box);
    return drawFilled(job, CIRCLE2, pixels, shapeIn(box, ShapeType::kEllipse), true, style,
                      [&]() -> std::int32_t {
                          return devEllipse(job, pixels.left, pixels.top, pixels.right,
                                            pixels.bottom)
                                     ? kOk
                                     : kEllipseNotDrawn;
                      });
}

std::int32_t checkFreeArc(Job& job, std::int32_t mode) {
    // A wrong mode is refused before a page is opened.
    return mode < 1 || mode > 3 ? std::int32_t{kBadArgument} : openPageToDraw(job);
}

std::int32_t drawFreeArc(Job& job, FreeBox box, POINT start, POINT end, std::int32_t mode) {
    if (const std::int32_t error = checkFreeArc(job, mode)) return error;
    box = orderedCorners(box);
    const RECT pixels = devicePixels(job, box);
    ShapeParams shape = shapeIn(box, ShapeType::kArc);
    shape.arcMode = mode;
    shape.arcStart = toTwips(start);
    shape.arcEnd = toTwips(end);
    // Mode 1 counts as open, so it gets no transparent texture; modes 2 and 3 enclose an area.
    return drawFilled(job, ARC2, pixels, shape, mode != 1, FreeStyle::kPlain,
                      [&]() -> std::int32_t {
                          return drawArcFigure(job, mode, pixels, toDevice(job, start.x, start.y),
                                               toDevice(job, end.x, end.y))
                                     ? kOk
                                     : kArcNotDrawn;
                      });
}

std::int32_t checkFreePolygon(Job& job, std::int32_t close, std::int32_t mode,
                              std::string_view text) {
    // Read only to see whether they are valid, then dropped.
    std::vector<POINT> points;
    return readPolygon(job, close, mode, text, points);
}

std::int32_t drawFreePolygon(Job& job, std::int32_t close, std::int32_t mode,
                             std::string_view text) {
    std::vector<POINT> points;
    if (const std::int32_t error = readPolygon(job, close, mode, text, points)) return error;
    ShapeParams shape;
    shape.type = ShapeType::kPolygon;
    shape.closed = close == 1;
    shape.curveKind = mode;
    // Must run before the loop that turns points into pixels, since both start from the values in
    // 0.01 mm.
    for (const POINT& point : points) shape.points.push_back(toTwips(point));
    shape.x = shape.points[0].x;
    shape.y = shape.points[0].y;
    for (POINT& point : points) point = toDevice(job, point.x, point.y);
    // The box has to be known before drawFilled runs, so it encloses the points as given, not the
    // smoothed curve. Pixels (10,50), (30,20) and (40,60) give 10, 20, 40, 60.
    const auto [left, right] = std::ranges::minmax(points, {}, &POINT::x);
    const auto [top, bottom] = std::ranges::minmax(points, {}, &POINT::y);
    const RECT box{left.x, top.y, right.x, bottom.y};

    return drawFilled(
        job, POLYGON2, box, shape, close == 1, FreeStyle::kPlain, [&]() -> std::int32_t {
            const bool smooth = mode == 0;
            // Replaces the pixel points with those of the curve. The shape keeps the given points
            // and has the mode in curveKind instead.
            if (smooth) points = smoothCurve(points, close == 1);
            if (drawOutline(job, points, close == 1, smooth)) return kOk;
            return smooth ? kCurveNotDrawn : close == 1 ? kPolygonNotDrawn : kPolylineNotDrawn;
        });
}

}  // namespace ox
