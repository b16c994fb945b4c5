// Shapes of the first generation: one-pixel or solid pens, fills up to the 8 x 8 patterns.
#include "engine/objects/shapes.h"

#include <algorithm>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "engine/paint/figures.h"
#include "engine/paint/fill.h"
#include "engine/paint/line_width.h"
#include "engine/paint/pens.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/rect.h"

namespace ox {

using platform::COLORREF;
using platform::POINT;
using platform::RECT;

namespace {

// What the records of the shapes have in common; a line has no fill.
struct Shape {
    std::int32_t kind;
    // As stored: above 0 a solid width, 0 no outline, below 0 a pen style with the sign turned.
    // drawShape sorts this out.
    std::int32_t lineWidth;
    std::int32_t bkMode;
    COLORREF fc;
    COLORREF bc;
    std::int32_t fill = 0;
    bool closed = false;
    std::int32_t cap = 0;
    std::int32_t join = 0;
    RECT box{};  // device pixels

    bool isLine() const { return kind == LINE; }
};

// Fills in only what all these records have. Fill, closing, cap and join keep their defaults until
// the drawer of the figure sets them, which must happen before drawShape, as that selects pen and
// brush from them.
template <class Record>
Shape shapeOf(const OutputContext& context, std::int32_t kind, const Record& record) {
    const Record shown = inked(context, record);
    Shape shape{kind, record.lwidth, record.bmode, shown.fc, shown.bc};
    shape.box = pageTransform(context).box(record);
    return shape;
}

// Selects the pen and the brush that a shape needs and draws it.
template <class Draw>
std::int32_t drawShape(OutputContext& context, const Shape& shape, Draw&& draw) {
    // In a PDF, fills beyond kLastPdfFill are drawn under capture. This stands before the raster
    // begins, and since locals are destroyed in reverse order, the raster also ends while the
    // capture setting still holds.
    const Restored capture(context.pdfCapture,
                           context.outputKind == OutputKind::kPdf && shape.fill > kLastPdfFill);
    const Restored raster =
        beginObjectRaster(context, shape.kind, shape.fill, shape.closed, nullptr);
    devSetBkMode(context, shape.bkMode);
    devSetBkColor(context, shape.bc);

    // A line of width 0 would vanish, so it gets width 1. For other shapes 0 is a valid choice and
    // means no outline.
    const std::int32_t stored = shape.isLine() && shape.lineWidth == 0 ? 1 : shape.lineWidth;
    // A stored -2 becomes style 2, and anything below -PS_NULL is cut to PS_NULL: -9 gives 5,
    // which draws no outline. Positive widths are solid.
    const std::int32_t style = stored == 0  ? platform::PS_NULL
                               : stored < 0 ? -std::max(stored, -platform::PS_NULL)
                                            : 0;
    const std::int32_t width = lineWidthToPixels(context, stored);
    // Nothing has been drawn at this point, so on failure only the two settings above are undone
    // and the writer keeps its old pen.
    if (!selectShapePen(context, width, style, shape.fc, shape.cap, shape.join)) return -1;
    // The empty attributes stand for a shape without effects, which the first generation does not
    // have.
    if (!shape.isLine()) selectShapeFill(context, {}, {shape.fill, shape.fc, shape.bc, shape.box});
    // After the brush, whose colours reach the writer as well.
    if (PdfWriter* pdf = pdfOf(context)) {
        pdf->setPen({shape.fc, lineWidthToPixels100(context, stored), style, shape.cap,
                     shape.isLine() ? kAsBefore : shape.join});
        if (!shape.isLine()) pdf->setFill({shape.fill, shape.fc});
    }

    // Called exactly once, with pen, brush and writer ready. The drawers below rely on that, as
    // one of them moves its points away.
    draw();
    // The outline reaches beyond the box, so the pen's width is added to the area that is reported
    // as changed.
    growDirtyRect(context, withEdges(shape.box), width);
    flushDirtyRect(context);
    return 0;
}

// Null both for a missing record and for one outside the clip. The drawers return 0 for either, so
// neither counts as a failure.
template <class Record>
const Record* visibleRecord(const OutputContext& context, std::int32_t kind, std::int32_t index) {
    const auto* record = context.form.section().record<Record>(kind, index);
    if (!record || !intersectsClip(context, record->sx, record->sy, record->width, record->height))
        return nullptr;
    return record;
}

}  // namespace

std::int32_t drawLineObject(OutputContext& context, std::int32_t index) {
    const auto* record = visibleRecord<LineRecord>(context, LINE, index);
    if (!record) return 0;
    const Shape shape = shapeOf(context, LINE, *record);
    return drawShape(context, shape, [&] {
        const RECT& box = shape.box;
        // For a line the box holds two end points, not an area: it runs from left and top to right
        // and bottom.
        devMoveToEx(context, box.left, box.top);
        devLineTo(context, box.right, box.bottom);
        if (PdfWriter* pdf = pdfOf(context))
            pdf->strokePath();
        else  // a device leaves out the last pixel; this one paints it
            devLineTo(context, box.right + 1, box.bottom);
    });
}

std::int32_t drawBoxObject(OutputContext& context, std::int32_t index) {
    const auto* record = visibleRecord<BoxRecord>(context, BOX, index);
    if (!record) return 0;
    // Rounding takes both a radius and at least one corner in the mask. With either at 0 the box
    // is drawn with square corners.
    const bool round = record->round != 0 && record->cornerMask != 0;
    Shape shape = shapeOf(context, BOX, *record);
    shape.fill = record->fpat;
    // Set before drawShape, which passes cap and join to the device pen and to the writer alike.
    if (!round) shape.cap = shape.join = 1;
    return drawShape(context, shape, [&] {
        const RECT& box = shape.box;
        if (!round) {
            drawBox(context, box);
            return;
        }
        // The corner is no larger than the shorter side: a round of 300 in a box of 200 by 500
        // becomes 200. The limit is taken in page units and converted afterwards.
        const std::int32_t corner = std::min({record->round, record->width, record->height});
        drawRoundedBox(context, box, pagePixels(context, corner), record->cornerMask);
    });
}

std::int32_t drawCircleObject(OutputContext& context, std::int32_t index) {
    const auto* record = visibleRecord<CircleRecord>(context, CIRCLE, index);
    if (!record) return 0;
    Shape shape = shapeOf(context, CIRCLE, *record);
    shape.fill = record->fpat;
    return drawShape(context, shape, [&] {
        const RECT& box = shape.box;
        // Outline and inside are painted in one call, with the pen and brush that drawShape
        // selected.
        devEllipse(context, box.left, box.top, box.right, box.bottom);
    });
}

std::int32_t drawArcObject(OutputContext& context, std::int32_t index) {
    const auto* record = visibleRecord<ArcRecord>(context, ARC, index);
    if (!record) return 0;
    Shape shape = shapeOf(context, ARC, *record);
    shape.fill = record->fpat;
    return drawShape(context, shape, [&] {
        const PageTransform page = pageTransform(context);
        // Start and end are stored relative to the corner of the box, so that corner is added
        // before they are turned into pixels.
        drawArcFigure(context, record->arcMode, shape.box,
                      page.point(record->sx + record->startX, record->sy + record->startY),
                      page.point(record->sx + record->endX, record->sy + record->endY));
    });
}

std::int32_t drawPolygonObject(OutputContext& context, std::int32_t index) {
    std::vector<POINT> points = context.form.section().points(POLYGON, index);
    // Checked before the clip, so a polygon without points gives -1 even where it would not be
    // visible.
    if (points.empty()) return -1;
    const auto* record = visibleRecord<PolygonRecord>(context, POLYGON, index);
    if (!record) return 0;
    Shape shape = shapeOf(context, POLYGON, *record);
    shape.fill = record->fpat;
    // Any value other than 1 leaves the figure open. The raster and the figure itself both go by
    // this flag.
    shape.closed = record->closed == 1;
    return drawShape(context, shape, [&] {
        // Hands the points over, which leaves this lambda fit for a single call.
        drawPointFigure(context, std::move(points), shape.closed, record->curveKind);
    });
}

}  // namespace ox
