// Shapes of the second generation: styled pens, line ends, every fill, and the effects, which come
// between the pen and the figure.
#include <algorithm>

#include "engine/objects/shapes.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/output/shadow_page.h"
#include "engine/paint/bevel_frame.h"
#include "engine/paint/fill.h"
#include "engine/paint/free_shape.h"
#include "engine/paint/line_width.h"
#include "engine/paint/object_clip.h"
#include "engine/paint/object_effects.h"
#include "engine/paint/pens.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

using platform::COLORREF;
using platform::RECT;

namespace {

// Gathers what the records of the second generation share into one ShapeParams, in the units of
// the record. The tests with `requires` let one template serve records without a join, a fill or
// arrows; for these the defaults of ShapeParams stay.
template <class Record>
ShapeParams shapeOf(const OutputContext& context, ShapeType type, const Record& record) {
    // Only the two colours are taken from the inked copy. Place, size and styles come from the
    // record itself.
    const Record shown = inked(context, record);
    ShapeParams shape;
    shape.type = type;
    shape.x = record.sx;
    shape.y = record.sy;
    shape.width = record.width;
    shape.height = record.height;
    shape.lineWidth = record.lwidth;
    shape.lineStyle = record.lstyle;
    shape.cap = record.cap;
    shape.foreColour = shown.fc;
    shape.backColour = shown.bc;
    shape.bkMode = record.bmode;
    if constexpr (requires { record.join; }) shape.join = record.join;
    if constexpr (requires { record.fpat; }) shape.fillStyle = record.fpat;
    if constexpr (requires { record.startArrow; })
        shape.ends = {record.startArrow, record.startArrowSize, record.endArrow,
                      record.endArrowSize};
    return shape;
}

// Fills that are laid over the page as a picture.
bool hasPictureFill(const OutputContext& context, const ShapeParams& shape) {
    // Without effects no fill counts as a picture, and the brush of drawFilled has to do. In a PDF
    // the number of the fill alone decides; elsewhere the background must be transparent too, so
    // an opaque shape with the same fill goes to drawFilled.
    if (!drawsEffects(context)) return false;
    return context.outputKind == OutputKind::kPdf
               ? shape.fillStyle > kLastPdfFill
               : shape.fillStyle > kLastBrushFill && shape.bkMode == platform::TRANSPARENT;
}

// Strokes the outline with the pen that drawShape selected. It follows drawRasterFilledShape, and
// with any other brush the figure would paint over the picture that was just laid down.
void drawUnfilled(OutputContext& context, const ShapeParams& shape) {
    const SelectedObject noFill(context, platform::GetStockObject(platform::NULL_BRUSH));
    drawShapeObject(context, shape, pageTransform(context));
}

// The usual way: a brush for the device, the same fill for the PDF writer, then the figure in one
// go. This setFill replaces the empty fill that drawShape gave the writer.
void drawFilled(OutputContext& context, const ShapeParams& shape, const RECT& box,
                const ExtendedDrawAttributes& attributes) {
    selectShapeFill(context, attributes,
                    {shape.fillStyle, shape.foreColour, shape.backColour, box});
    if (PdfWriter* pdf = pdfOf(context)) pdf->setFill({shape.fillStyle, shape.foreColour});
    // The tint that stands for a gradient darkens the page, as the gradient does. Readers that
    // scale the page would close the gaps between its fine lines and hide what lies under them.
    const bool isTint = context.highSpeedPrint && shape.fillStyle > kLastBrushFill &&
                        shape.bkMode != platform::OPAQUE;
    // R2_MASKPEN joins the new colour with the page bit by bit through AND, so the page can only
    // get darker and white leaves it as it was. The opaque mode makes the gaps of the tint take
    // part in this with the back colour.
    if (isTint) {
        devSetBkMode(context, platform::OPAQUE);
        devSetROP2(context, platform::R2_MASKPEN);
    }
    drawShapeObject(context, shape, pageTransform(context));
    // Later objects draw on the same device and would be masked as well. The background mode needs
    // no such step here, as drawShape sets it anew for each shape.
    if (isTint) devSetROP2(context, platform::R2_COPYPEN);
}

// Picks one way to draw the figure, and the order of the tests matters: a free shape comes first,
// then a frame, a plain line, a picture fill, and last a brush. Pen and background must have been
// selected before.
void drawWithEffects(OutputContext& context, const ShapeParams& shape, const RECT& box,
                     const ExtendedDrawAttributes& attributes) {
    const bool effects = drawsEffects(context);
    // Only rectangles and ellipses can have a frame. Other figures with frame attributes are drawn
    // as if they had none.
    const bool framed = effects && hasFrame(attributes) &&
                        (shape.type == ShapeType::kRectangle || shape.type == ShapeType::kEllipse);
    ShapeParams body = shape;
    if (framed) {  // the frame is the outline, and rounds the corners
        body.lineWidth = 0;
        body.lineStyle = platform::PS_NULL;
        body.cornerRadius = attributes.frameSize;
    }
    // True means that the figure is finished. It gets `body`, not `shape`, so that a framed figure
    // has no pen outline here either; without a frame the two are equal.
    if (drawFreeShape(context, body, attributes)) return;
    if (framed) {
        drawFrameShape(context, body, attributes);
    } else if (shape.isLine()) {
        // Tested before the fills, since a line has no inside to lay a picture or a brush in.
        drawShapeObject(context, shape, pageTransform(context));
    } else if (hasPictureFill(context, shape)) {
        // The picture has to go first: the outline is then stroked on top of it and keeps its full
        // width.
        drawRasterFilledShape(context, shape, attributes);
        drawUnfilled(context, shape);
    } else {
        drawFilled(context, shape, box, attributes);
    }
}

// Returns 0 when the shape was drawn or lies outside the clip, and -1 when there is no pen.
std::int32_t drawShape(OutputContext& context, RecordKind kind, const ShapeParams& shape,
                       const ExtendedDrawAttributes& attributes) {
    // Pen width, line ends and effects reach beyond the box of the record, so they count in the
    // test; a shape whose box lies just outside may still be visible.
    if (!objectInClip(context, {shape.x, shape.y, shape.width, shape.height}, shape.lineWidth,
                      shape.ends.any(), attributes))
        return 0;
    const std::int32_t width = shapePenWidth(context, shape);

    const Restored raster =
        beginObjectRaster(context, kind, shape.fillStyle, shape.closed, &attributes);
    devSetBkMode(context, shape.bkMode);
    devSetBkColor(context, shape.backColour);
    // Leaves before the writer hears of the pen and before the dirty rectangle grows, so a failed
    // shape leaves no mark in either.
    if (!selectShapePen(context, width, shape.lineStyle, shape.foreColour, shape.cap, shape.join))
        return -1;
    // The writer gets the width in hundredths of a pixel, finer than the whole pixels of the
    // device pen. A line has no corners, so its join stays as it was.
    if (PdfWriter* pdf = pdfOf(context)) {
        pdf->setPen({shape.foreColour, lineWidthToPixels100(context, shape.lineWidth),
                     shape.lineStyle, shape.cap, shape.isLine() ? kAsBefore : shape.join});
        // Starts with no fill. Only drawFilled sets another one, so lines and outlines over a
        // picture are not filled by the writer.
        pdf->setFill({0, shape.foreColour});
    }

    const RECT box = pageTransform(context).box(shape.x, shape.y, shape.width, shape.height);
    drawWithEffects(context, shape, box, attributes);

    // Must follow the drawing. The extent comes from shapeExtent and not from `box`, which leaves
    // out what the pen adds.
    growDirtyRect(context, shapeExtent(context, shape));
    flushDirtyRect(context);
    return 0;
}

}  // namespace

std::int32_t drawLine2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Line2Record>(LINE2, index);
    // A missing record is nothing to draw, not an error.
    if (!record) return 0;
    return drawShape(context, LINE2, shapeOf(context, ShapeType::kLine, *record),
                     record->attributes);
}

std::int32_t drawBox2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Box2Record>(BOX2, index);
    if (!record) return 0;
    ShapeParams shape = shapeOf(context, ShapeType::kRectangle, *record);
    shape.cornerRadius = record->round;
    shape.cornerMask = record->cornerMask;
    return drawShape(context, BOX2, shape, record->attributes);
}

std::int32_t drawCircle2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Circle2Record>(CIRCLE2, index);
    if (!record) return 0;
    return drawShape(context, CIRCLE2, shapeOf(context, ShapeType::kEllipse, *record),
                     record->attributes);
}

std::int32_t drawArc2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Arc2Record>(ARC2, index);
    if (!record) return 0;
    ShapeParams shape = shapeOf(context, ShapeType::kArc, *record);
    shape.arcMode = record->arcMode;
    // Start and end are stored relative to the corner of the box and become page positions here:
    // with sx 1000 and startX 200 the arc starts at 1200.
    shape.arcStart = {record->sx + record->startX, record->sy + record->startY};
    shape.arcEnd = {record->sx + record->endX, record->sy + record->endY};
    return drawShape(context, ARC2, shape, record->attributes);
}

std::int32_t drawPolygon2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Polygon2Record>(POLYGON2, index);
    std::vector<platform::POINT> points = context.form.section().points(POLYGON2, index);
    // Unlike the other drawers this one reports -1 for a missing record, just as for a polygon
    // without points.
    if (!record || points.empty()) return -1;
    ShapeParams shape = shapeOf(context, ShapeType::kPolygon, *record);
    shape.points = std::move(points);
    shape.closed = record->closed == 1;
    shape.curveKind = record->curveKind;
    // An open figure has no inside. With fill 0 it takes neither the picture fill nor the tint
    // further down.
    if (!shape.closed) shape.fillStyle = 0;
    // Arrows need a free end and a direction, which a closed figure and a single point lack.
    if (shape.closed || shape.points.size() < 2) shape.ends = {};
    return drawShape(context, POLYGON2, shape, record->attributes);
}

}  // namespace ox
