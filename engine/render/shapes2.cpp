// Shapes of the second generation: styled pens, line ends, every fill.
//
// Shadows, fade-outs, soft edges and bevelled frames are not drawn yet: such an object appears
// plain, as it does where a job draws straight to the printer. They belong between the pen and the
// figure.
#include <algorithm>

#include "engine/output/device.h"
#include "engine/output/pdf_calls.h"
#include "engine/output/shadow_page.h"
#include "engine/render/draw_state.h"
#include "engine/render/figures.h"
#include "engine/render/fill.h"
#include "engine/render/line_ends.h"
#include "engine/render/pdf_capture.h"
#include "engine/render/pens.h"
#include "engine/render/shapes.h"

namespace ox {

using platform::COLORREF;
using platform::POINT;
using platform::RECT;

namespace {

constexpr COLORREF kWhite = 0xFFFFFF;
constexpr std::int32_t kWhiteFill = 5;

// Common form of the five second-generation records, so that drawShape can treat pen, background
// and fill alike for each of them. shapeOf fills the members up to attributes by position, so
// their order has to match its list; callers set fill, closed and box afterwards.
struct StyledShape {
    std::int32_t kind;
    std::int32_t index;
    std::int32_t lineWidth;
    std::int32_t lineStyle;
    std::int32_t cap;
    std::int32_t join;
    std::int32_t bkMode;
    COLORREF fc;
    COLORREF bc;
    // Refers into the section's record, which has to outlive the shape.
    const ExtendedDrawAttributes& attributes;
    std::int32_t fill = 0;
    bool closed = false;
    RECT box{};  // device pixels

    bool isLine() const { return kind == LINE2; }
};

template <class Record>
StyledShape shapeOf(std::int32_t kind, std::int32_t index, const Record& record,
                    std::int32_t join) {
    return {kind, index,        record.lwidth, record.lstyle, record.cap,
            join, record.bmode, record.fc,     record.bc,     record.attributes};
}

// A stored line width as a margin in twips.
std::int32_t lineWidthTwips(const OutputContext& context, std::int32_t width) {
    if (context.outputKind == OutputKind::kPrinter || width <= 0) return 0;
    // Widths above 0xFFFF are hundredths of a millimetre plus 0x10000: 65636 means 100, or 1 mm.
    // Smaller ones are pixels at the design resolution: 2 at 96 dpi becomes 2 * 600 / 96 = 12
    // pixels on a 600 dpi target, about 0.5 mm.
    if (width > 0xFFFF) return hundredthMmToTwips(width - 0x10000);
    if (context.designDpi <= 0) return 0;
    return hundredthMmToTwips(
        pixelsToHundredthMm(width * context.targetDpi / context.designDpi, context.targetDpi));
}

// Whether any part of an object may lie in the clip rectangle, its line ends and effects included.
bool objectInClip(const OutputContext& context, std::int32_t x, std::int32_t y, std::int32_t width,
                  std::int32_t height, std::int32_t lineWidth, bool lineEnds,
                  const ExtendedDrawAttributes& attributes) {
    // Without a clip rectangle, or on a printer, every object counts as inside.
    if (context.clipWidth <= 0 || context.outputKind == OutputKind::kPrinter) return true;
    const std::int32_t line = lineWidthTwips(context, lineWidth);
    // Width and height may be negative, as for a line running left or up, so the corners are
    // sorted before margins are added.
    std::int32_t left = std::min(x, x + width);
    std::int32_t top = std::min(y, y + height);
    // Line ends reach further out than the line itself, so the margin is six line widths with them
    // and one without: a line of 20 twips gets 120 or 20 on each side.
    std::int32_t right = std::max(x, x + width) + line * (lineEnds ? 6 : 1);
    std::int32_t bottom = std::max(y, y + height) + line * (lineEnds ? 6 : 1);
    left -= line * (lineEnds ? 6 : 1);
    top -= line * (lineEnds ? 6 : 1);
    if (attributes.shadowOn) {
        const std::int32_t dx = hundredthMmToTwips(attributes.shadowOffsetX);
        const std::int32_t dy = hundredthMmToTwips(attributes.shadowOffsetY);
        // Types 5 and 6 spread sideways in proportion to the height, line margin included: a box
        // 200 high with 20 twips of margin above and below has a cast of 3 * 240 = 720. Types 1 to
        // 4 instead move two edges by the offsets, towards one corner.
        const std::int32_t cast = 3 * (bottom - top);
        switch (attributes.shadowType) {
            case 1:
                left -= dx, top -= dy;
                break;
            case 2:
                right += dx, top -= dy;
                break;
            case 3:
                left -= dx, bottom += dy;
                break;
            case 4:
                right += dx, bottom += dy;
                break;
            case 5:
                left -= cast;
                break;
            case 6:
                right += cast;
                break;
        }
    }
    if (attributes.effectOn) {
        const std::int32_t dx = hundredthMmToTwips(attributes.fadeOffsetX);
        const std::int32_t dy = hundredthMmToTwips(attributes.fadeOffsetY);
        left -= dx, right += dx, top -= dy, bottom += dy;
    }
    return intersectsClip(context, left, top, right - left, bottom - top);
}

// Whether the PDF writer cannot show the object as it is.
bool needsPdfCapture(std::int32_t lineStyle, std::int32_t fill,
                     const ExtendedDrawAttributes& attributes) {
    // Fill 11 can still go out as it is, 12 needs a picture. A shadow or effect counts only with
    // line styles 1 to 4, and a frame needs both a style and a width.
    return (attributes.frameStyle != 0 && attributes.frameWidth != 0) || fill > kLastPdfFill ||
           (lineStyle >= 1 && lineStyle <= 4 && (attributes.shadowOn || attributes.effectOn));
}

void selectFill(OutputContext& context, const StyledShape& shape) {
    FillRequest request;
    request.style = shape.fill;
    request.fillColour = shape.fc;
    request.backColour = shape.bc;
    request.box = shape.box;
    request.dpi = context.targetDpi;
    request.zoom = context.zoom;
    request.reuse = true;
    if (const auto brush = selectPatternBrush(context, context.targetDc, shape.attributes, request))
        devSelectObject(context, context.targetDc, brush);
}

template <class Draw>
std::int32_t drawShape(OutputContext& context, const StyledShape& shape, Draw&& draw) {
    // Sets up background, pen and fill, runs draw once and then records the state in the context.
    // Outside paged output the next object compares itself with that record and skips device calls
    // that would change nothing, so the fields stored at the end have to match what was selected
    // here.
    const platform::HDC dc = context.targetDc;
    const bool always = isPagedKind(context.outputKind);
    const bool colour = context.colourMode != 0;
    const COLORREF lineColour = colour ? shape.fc : 0;
    const COLORREF back = colour ? shape.bc : kWhite;
    // A line of width 0 counts as 1, while a figure keeps 0. A negative width gives a pen width of
    // 0 but is recorded as it is.
    const std::int32_t stored = shape.isLine() && shape.lineWidth == 0 ? 1 : shape.lineWidth;
    const std::int32_t width = stored > 0 ? lineWidthToPixels(context, stored) : 0;

    // Has to come before the code below, which looks at pdfCapture, and lasts until the return,
    // the early one included. A negative width passes its absolute value in place of the line
    // style, and a line passes fill 1, which never asks for capture by itself.
    const PdfCapture capture(context,
                             needsPdfCapture(stored < 0 ? -stored : shape.lineStyle,
                                             shape.isLine() ? 1 : shape.fill, shape.attributes));
    beginObjectRaster(context, shape.kind, shape.fill, shape.closed, &shape.attributes);
    if (always || shape.bkMode != context.bkMode) devSetBkMode(context, dc, shape.bkMode);
    if (always || back != context.bkColour) devSetBkColor(context, dc, back);

    if (always || stored != context.penWidth || shape.lineStyle != context.penStyle ||
        shape.cap != context.penCap || shape.join != context.penJoin ||
        lineColour != context.penColour) {
        const platform::HPEN pen =
            createStyledPen(context, width, shape.lineStyle, lineColour, shape.cap, shape.join);
        if (!pen) return -1;
        devSelectObject(context, dc, pen);
    }
    // The PDF writer takes its own line settings, sent for each object that is not captured. The
    // width goes over in hundredths: 3 pixels become 300.
    if (context.outputKind == OutputKind::kPdf && !context.pdfCapture) {
        pdfSetLineCap(context, shape.cap);
        if (shape.isLine())
            pdfSetPenColor(context, lineColour);
        else
            pdfSetLineJoin(context, shape.join);
        pdfSetBrushColor(context, lineColour);
        pdfSetLineWidth(context, width * 100);
        pdfSetDash(context, shape.lineStyle);
    }
    context.currentObjectKind = shape.kind;
    context.currentObjectIndex = shape.index;

    if (!shape.isLine()) selectFill(context, shape);
    draw();

    if (context.vectorObject == 0 || context.pdfCapture ||
        (!shape.isLine() && needsRasterFill(context, shape.fill))) {
        // A box may run from right to left or from bottom to top, hence the sorted corners. Both
        // edges count: from 10 to 14 makes 5 pixels.
        const RECT& box = shape.box;
        growDirtyRect(context, std::min(box.left, box.right), std::min(box.top, box.bottom),
                      std::abs(box.right - box.left) + 1, std::abs(box.bottom - box.top) + 1,
                      width);
    }
    flushDirtyRect(context);

    context.penWidth = stored;
    context.penStyle = shape.lineStyle;
    context.penCap = shape.cap;
    context.penJoin = shape.join;
    context.bkMode = shape.bkMode;
    context.bkColour = back;
    context.penColour = lineColour;
    if (!shape.isLine()) {
        context.fillStyle = shape.fill;
        context.fillColour = lineColour;
        context.textColour = shape.fill == kWhiteFill ? kWhite : lineColour;
    }
    return 0;
}

// The size of line ends is taken from a width of at least 1, even for a line without width, while
// the pen width itself may be 0.
LineEndPen endPen(const OutputContext& context, const StyledShape& shape) {
    const std::int32_t width = std::max(shape.lineWidth, 0);
    return {sizeTo96Dpi(context, std::max(width, 1)),
            width > 0 ? lineWidthToPixels(context, width) : 0, shape.lineStyle, shape.cap,
            context.colourMode != 0 ? shape.fc : 0};
}

}  // namespace

std::int32_t drawLine2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Line2Record>(LINE2, index);
    if (!record) return 0;
    const LineEnds ends{record->startArrow, record->startArrowSize, record->endArrow,
                        record->endArrowSize};
    if (!objectInClip(context, record->sx, record->sy, record->width, record->height,
                      record->lwidth, ends.any(), record->attributes))
        return 0;
    StyledShape shape = shapeOf(LINE2, index, *record, 0);
    shape.box = pageTransform(context).box(record->sx, record->sy, record->width, record->height);
    return drawShape(context, shape, [&] {
        const platform::HDC dc = context.targetDc;
        const POINT from{shape.box.left, shape.box.top};
        const POINT to{shape.box.right, shape.box.bottom};
        // drawLineWithEnds draws the line together with its ends here, so nothing is left to do.
        if (ends.any()) {
            drawLineWithEnds(context, dc, from, to, ends, endPen(context, shape), true,
                             context.targetDpi, context.zoom);
            return;
        }
        devMoveToEx(context, dc, from.x, from.y);
        devLineTo(context, dc, to.x, to.y);
        // In a PDF a path shows only once it is stroked; a captured line is already on the shadow
        // page.
        if (context.outputKind == OutputKind::kPdf && !context.pdfCapture) pdfStrokePath(context);
    });
}

std::int32_t drawBox2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Box2Record>(BOX2, index);
    if (!record || !objectInClip(context, record->sx, record->sy, record->width, record->height,
                                 record->lwidth, false, record->attributes))
        return 0;
    StyledShape shape = shapeOf(BOX2, index, *record, record->join);
    shape.fill = record->fpat;
    shape.box = pageTransform(context).box(record->sx, record->sy, record->width, record->height);
    return drawShape(context, shape, [&] {
        const RECT& box = shape.box;
        if (record->round != 0 && record->cornerMask != 0) {
            // The radius is in hundredths of a millimetre and limited to half of the shorter side,
            // or neighbouring corners would overlap: round 500 on a box of 1440 by 288 twips (2540
            // by 508) gives 254. At 600 dpi that is 60 pixels, and 30 at zoom 50.
            const std::int32_t radius =
                std::min({record->round, twipsToHundredthMm(record->width) / 2,
                          twipsToHundredthMm(record->height) / 2});
            drawRoundedBox(context, box,
                           hundredthMmToPixels(radius, context.targetDpi) * context.zoom / 100,
                           record->cornerMask);
            return;
        }
        // The PDF writer draws the right and bottom edge of a box, a device leaves them out.
        const int edge = context.outputKind == OutputKind::kPdf && !context.pdfCapture ? 0 : 1;
        devRectangle(context, context.targetDc, box.left, box.top, box.right + edge,
                     box.bottom + edge);
    });
}

std::int32_t drawCircle2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Circle2Record>(CIRCLE2, index);
    if (!record || !objectInClip(context, record->sx, record->sy, record->width, record->height,
                                 record->lwidth, false, record->attributes))
        return 0;
    StyledShape shape = shapeOf(CIRCLE2, index, *record, 0);
    shape.fill = record->fpat;
    shape.box = pageTransform(context).box(record->sx, record->sy, record->width, record->height);
    return drawShape(context, shape, [&] {
        const RECT& box = shape.box;
        devEllipse(context, context.targetDc, box.left, box.top, box.right, box.bottom);
    });
}

std::int32_t drawArc2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Arc2Record>(ARC2, index);
    if (!record || !objectInClip(context, record->sx, record->sy, record->width, record->height,
                                 record->lwidth, false, record->attributes))
        return 0;
    const PageTransform page = pageTransform(context);
    StyledShape shape = shapeOf(ARC2, index, *record, record->join);
    shape.fill = record->fpat;
    shape.box = page.box(record->sx, record->sy, record->width, record->height);
    return drawShape(context, shape, [&] {
        // Start and end are stored relative to the record's corner, so sx and sy are added before
        // the conversion to pixels.
        drawArcFigure(context, record->arcMode, shape.box,
                      page.point(record->sx + record->startX, record->sy + record->startY),
                      page.point(record->sx + record->endX, record->sy + record->endY));
    });
}

namespace {

// Draws the ends of an open line through `points` (device pixels) and shortens it to them. A smooth
// curve leaves its first point towards `second`.
void attachLineEnds(OutputContext& context, const StyledShape& shape, const LineEnds& ends,
                    std::vector<POINT>& points, POINT second, POINT beforeLast) {
    // Needs at least two points, which the caller ensures by dropping the ends of shorter lines.
    // Each end is drawn by a call of its own with the opposite style set to 0, and the point that
    // comes back replaces the line's.
    const LineEndPen pen = endPen(context, shape);
    const POINT first = points.front(), last = points.back();
    if (ends.startStyle)
        points.front() = drawLineWithEnds(context, context.targetDc, first, second,
                                          {ends.startStyle, ends.startSize, 0, 1}, pen, false,
                                          context.targetDpi, context.zoom)[0];
    if (ends.endStyle)
        points.back() = drawLineWithEnds(context, context.targetDc, beforeLast, last,
                                         {0, 1, ends.endStyle, ends.endSize}, pen, false,
                                         context.targetDpi, context.zoom)[1];
    // Sets the line's own pen for the outline that follows, with fill style 0 as the line is open.
    if (context.outputKind == OutputKind::kPdf && !context.pdfCapture) {
        pdfSetPenColor(context, pen.colour);
        pdfSetBrushColor(context, pen.colour);
        pdfSetLineWidth(context, pen.width * 100);
        pdfSetDash(context, pen.style);
        pdfSetFillStyle(context, 0);
    }
}

}  // namespace

// Draws a closed or open outline, straight or smooth. The points stay in page units until the draw
// step, which smooths them, converts them to pixels, attaches the line ends and only then draws
// the outline, as the ends shorten it. That step changes the points in place, so it can run only
// once.
std::int32_t drawPolygon2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Polygon2Record>(POLYGON2, index);
    std::vector<POINT> points = context.form.section().points(POLYGON2, index);
    // Unlike the other shapes, a missing record gives -1 here, and so does an empty point list;
    // the code below relies on a first point.
    if (!record || points.empty()) return -1;
    const bool closed = record->closed == 1;
    const bool smooth = record->curveKind != 1;
    LineEnds ends{record->startArrow, record->startArrowSize, record->endArrow,
                  record->endArrowSize};
    // A closed outline has no free ends, and a single point gives no direction for one.
    if (closed || points.size() < 2) ends = {};
    if (!objectInClip(context, record->sx, record->sy, record->width, record->height,
                      record->lwidth, ends.any(), record->attributes))
        return 0;

    const PageTransform page = pageTransform(context);
    StyledShape shape = shapeOf(POLYGON2, index, *record, record->join);
    shape.fill = closed ? record->fpat : 0;
    shape.closed = closed;
    shape.box = page.box(record->sx, record->sy, record->width, record->height);
    return drawShape(context, shape, [&] {
        // Both neighbours have to be read before smoothCurve replaces the points. A smooth curve
        // heads for the middle of the first segment: with points (0, 0) and (100, 40), second is
        // (50, 20).
        const POINT second = smooth && points.size() > 1
                                 ? POINT{points[0].x + (points[1].x - points[0].x) / 2,
                                         points[0].y + (points[1].y - points[0].y) / 2}
                                 : points[std::min<std::size_t>(1, points.size() - 1)];
        const POINT beforeLast = points[points.size() > 1 ? points.size() - 2 : 0];
        if (smooth && points.size() > 1) points = smoothCurve(points, closed);
        for (POINT& point : points) point = page.point(point.x, point.y);
        if (ends.any())
            attachLineEnds(context, shape, ends, points, page.point(second.x, second.y),
                           page.point(beforeLast.x, beforeLast.y));
        drawOutline(context, points, closed, smooth);
    });
}

}  // namespace ox
