/*
 * Draws the outline of a RubberBand into a form's document with the figure functions of the
 * engine. invertBand() reaches the document through withDocument(), and draw() picks the figure by
 * the shape of the band. To take an outline away, the second call needs the same band and the same
 * width as the first.
 */
#include "designer/canvas/rubber_band.h"

#include "designer-engine/call.h"
#include "designer-engine/canvas.h"

namespace designer {
namespace {

platform::POINT pointOf(QPoint point) {
    return {point.x(), point.y()};
}

std::int32_t draw(ox::FormDocument& document, const RubberBand& band, const ox::FigurePen& pen) {
    const platform::POINT from = pointOf(band.box.from);
    const platform::POINT to = pointOf(band.box.to);
    switch (band.shape) {
        // The width given to invertBand() has no effect here: this box is always 1 wide.
        case RubberBand::Shape::kSelection: {
            constexpr int kDotted = 2;  // wider ones are always solid
            return ox::drawBoxFigure(document, from, to, {.width = 1, .style = kDotted});
        }
        case RubberBand::Shape::kBox:
            return ox::drawBoxFigure(document, from, to, pen);
        case RubberBand::Shape::kLine:
            return ox::drawLineFigure(document, from, to, pen);
        case RubberBand::Shape::kEllipse:
            return ox::drawEllipseFigure(document, from, to, pen);
        case RubberBand::Shape::kArc:
            return ox::drawArcOfFigure(document, from, to, pointOf(band.arc.from),
                                       pointOf(band.arc.to), pen);
        // Neither box nor arc is used, so the buffer must still hold the same points when the
        // outline is taken away.
        case RubberBand::Shape::kPolygon:
            return ox::drawPolygonFigure(document, pen);
        default:
            return ox::kDone;
    }
}

}  // namespace

void invertBand(std::int32_t form, const RubberBand& band, int width) {
    ox::withDocument(
        form, [&](ox::FormDocument& document) { return draw(document, band, {.width = width}); });
}

}  // namespace designer
