/*
 * Shows a page from a surface that the library has drawn into, so most paints only copy pixels.
 * redraw() raises the stale level and asks for a paint; the next paint of the canvas or of a ruler
 * runs draw(), which does what that level needs. The surfaces are fitted first, then handed to the
 * library, then the page is drawn and kept, and the selection marks come last, on top of the kept
 * picture. Canvases that are not current paint what they have.
 */
#include "designer/canvas/form_canvas.h"

#include <QPaintEvent>
#include <algorithm>

#include "designer/document/setting_keys.h"
#include "include/oxedit101.h"

namespace designer {

// Holds a reference to the caller's pointer, so the ruler follows when another canvas is put
// there. The pointer itself has to outlive the ruler.
Ruler::Ruler(Qt::Orientation orientation, FormCanvas*& canvas, QWidget* parent)
    : QWidget(parent), orientation_(orientation), canvas_(canvas) {
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void Ruler::setMark(std::optional<QPoint> place) {
    if (place == mark_) return;
    mark_ = place;
    update();
}

void Ruler::paintEvent(QPaintEvent* event) {
    // attach() draws the rulers too, so whichever widget is painted first brings all surfaces up
    // to date.
    if (canvas_) canvas_->draw();
    QPainter painter(this);
    surface_.paint(painter, event->rect());
    if (!mark_ || !canvas_) return;
    const QPointF place = QPointF(canvas_->map().toCanvas(*mark_)) / kTwipsPerPixel;
    const QRectF line = orientation_ == Qt::Horizontal ? QRectF(place.x(), 0, 1, height())
                                                       : QRectF(0, place.y(), width(), 1);
    painter.setCompositionMode(QPainter::RasterOp_NotDestination);
    painter.fillRect(line, Qt::black);
}

FormCanvas::FormCanvas(Document& document, QWidget* parent) : QWidget(parent), document_(document) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMouseTracking(true);
    // draw() does nothing during a visit and leaves stale_ as it is; this makes up for it.
    connect(&document, &Document::visited, this, [this] {
        if (stale_ != Stale::kNothing) update();
    });
}

void FormCanvas::setRulers(Ruler* across, Ruler* down) {
    across_ = across;
    down_ = down;
}

void FormCanvas::place(QPoint origin, const QRect& frame) {
    if (origin == origin_ && frame == frame_) return;
    // Only another part of the page has to be drawn. The frame tells the library where to paste.
    redraw(origin == origin_ ? Stale::kNothing : Stale::kView);
    origin_ = origin;
    frame_ = frame;
    // With kView pending, attach() will pass the new frame along with the rest.
    if (current_ && stale_ != Stale::kView) document_.setVisiblePart(frame);
}

PageMap FormCanvas::map() const {
    return {document_.zoom(), origin_,
            document_.isVariable() ? QPoint() : document_.pageSettings().margin};
}

void FormCanvas::setCurrent(bool current) {
    if (current == current_) return;
    if (!current) {
        // Goes back to the picture without selection marks, as only the current canvas shows them.
        surface_.restore();
        band_ = {};
    }
    current_ = current;
    redraw(current ? Stale::kView : Stale::kNothing);
}

void FormCanvas::redraw(Stale stale) {
    // Levels are in rising order, so a weaker request cannot hide a stronger one still waiting.
    stale_ = std::max(stale_, stale);
    update();
    if (stale != Stale::kView) return;
    if (across_) across_->update();
    if (down_) down_->update();
}

void FormCanvas::attach() {
    CanvasView view;
    view.window = surface_.window();
    view.dc = surface_.dc();
    view.dpi = surface_.dpi();
    view.canvas = size() * kTwipsPerPixel;
    view.origin = origin_;
    view.frame = frame_;
    view.horizontalRuler = across_ ? across_->surface().dc() : 0;
    view.verticalRuler = down_ ? down_->surface().dc() : 0;
    document_.setView(view);
    constexpr int kButtonFace = 15;
    if (across_) blyDrawHruler(document_.handle(), kButtonFace);
    if (down_) blyDrawVruler(document_.handle(), kButtonFace);
}

void FormCanvas::drawPage() {
    const std::int32_t form = document_.handle();
    blyClearPicture(form);
    if (document_.settings().get(keys::kGridDraw)) blyDrawGrid(form, 0);
    if (!paintObjects_ || document_.mode() != Mode::kReportPrinting) {
        blyDrawAllObj(form);
        return;
    }
    paintObjects_();
}

bool FormCanvas::fit() {
    bool fresh = surface_.fit(size(), devicePixelRatioF());
    // No early exit: each surface has to be fitted, even when an earlier one was fresh.
    for (Ruler* ruler : {across_, down_})
        if (ruler && ruler->surface().fit(ruler->size(), devicePixelRatioF())) fresh = true;
    return fresh;
}

void FormCanvas::drawVisited() {
    fit();
    attach();
    drawPage();
    surface_.keep();
    stale_ = Stale::kNothing;
    update();
}

void FormCanvas::draw() {
    if (!current_ || document_.handle() == 0 || document_.isVisiting()) return;
    const bool fresh = fit();
    // Cleared before drawing, so a redraw() called meanwhile is not lost.
    const Stale stale = std::exchange(stale_, Stale::kNothing);
    if (fresh || stale == Stale::kView) attach();
    if (fresh || stale >= Stale::kObjects) {
        drawPage();
        // Kept before the select box is drawn; kMarks can then change the marks without drawing
        // the page.
        surface_.keep();
    } else if (stale == Stale::kMarks) {
        surface_.restore();
    } else {
        return;
    }
    if (document_.mode() == Mode::kFormDesign && document_.selection().count > 0)
        blyObjectsDrawSelectBox(document_.handle());
}

void FormCanvas::showBand(const RubberBand& band) {
    // The points of a polygon are not in the band, so it may look the same.
    if (band == band_ && band.shape != RubberBand::Shape::kPolygon) return;
    band_ = band;
    update();
}

void FormCanvas::changeEvent(QEvent* event) {
    if (event->type() == QEvent::PaletteChange) redraw(Stale::kView);  // rulers have its colours
    QWidget::changeEvent(event);
}

void FormCanvas::paintEvent(QPaintEvent* event) {
    draw();
    const int width = std::max(qRound(devicePixelRatioF()), 1);
    QPainter painter(this);
    // The band is inverted into the surface, copied out and inverted again, which removes it. Both
    // calls need the same arguments.
    invertBand(document_.handle(), band_, width);
    surface_.paint(painter, event->rect());
    invertBand(document_.handle(), band_, width);
}

}  // namespace designer
