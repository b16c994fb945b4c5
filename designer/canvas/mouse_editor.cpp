/*
 * Turns mouse events into selecting, drawing, dragging and picking. A press chooses the gesture,
 * moves show it as a band on the canvas, and the release carries it out in the document; a polygon
 * alone lasts over several clicks, until a double click finishes it. Each place is held twice, as
 * pointed at and as snapped: frames use the first, new objects the second, and drags get both.
 * While editing_ is set, selection changes come from here and do not end the gesture. A host has
 * to be set before mouse events arrive.
 */
#include "designer/canvas/mouse_editor.h"

#include <QGuiApplication>
#include <QScopedValueRollback>
#include <QStyleHints>
#include <cmath>

#include "designer-engine/call.h"
#include "designer-engine/selection.h"
#include "designer/canvas/new_object.h"
#include "designer/canvas/snapping.h"
#include "designer/document/info_records.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

// With one of these held, a press keeps what is selected already.
constexpr Qt::KeyboardModifiers kAdding = Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier;

// The right one has the menu.
bool isEditing(const QMouseEvent* event) {
    return event->button() == Qt::LeftButton || event->button() == Qt::MiddleButton;
}

// Other modifiers, such as the keypad's, are masked out and make no difference.
bool isShiftAlone(Qt::KeyboardModifiers modifiers) {
    return (modifiers & kAdding) == Qt::ShiftModifier;
}

Qt::CursorShape pointerFor(int part, bool verticalGrid) {
    switch (part) {
        case kHitTopLeft:
        case kHitBottomRight:
            return Qt::SizeFDiagCursor;
        case kHitBottomLeft:
        case kHitTopRight:
            return Qt::SizeBDiagCursor;
        case kHitTop:
        case kHitBottom:
            return Qt::SizeVerCursor;
        case kHitLeft:
        case kHitRight:
            return Qt::SizeHorCursor;
        case kHitGridBorder:
            return verticalGrid ? Qt::SizeVerCursor : Qt::SizeHorCursor;
        default:
            return isWhole(part) ? Qt::SizeAllCursor : Qt::CrossCursor;
    }
}

// The object was not selected before the press, so nobody aimed at one of its handles.
int wholeOf(ObjectKind kind) {
    switch (kind) {
        case ObjectKind::kLine:
            return kHitLine;
        case ObjectKind::kCircle:
        case ObjectKind::kArc:
            return kHitEllipse;
        case ObjectKind::kPolygon:
            return kHitPolygon;
        default:
            return kHitInside;
    }
}

// The engine selects directly, behind the document's back, so the empty select() afterwards makes
// the document read the new selection. Without a hit nothing is read.
bool selectUnder(Document& document, QPoint place,
                 std::int32_t (*select)(ox::FormDocument&, std::int32_t x, std::int32_t y)) {
    const std::int32_t kind = ox::withDocument(document.handle(), [&](ox::FormDocument& form) {
        return select(form, place.x(), place.y());
    });
    if (kind > 0) document.select([](std::int32_t) { return 0; });  // reads it
    return kind > 0;
}

bool isPolygonDragged(const std::optional<Drag>& drag) {
    return drag && drag->band().shape == RubberBand::Shape::kPolygon;
}

}  // namespace

MouseEditor::MouseEditor(Document& document, QObject* parent)
    : QObject(parent), document_(document) {
    // Whatever else changes the selection or the page ends a gesture.
    const auto dropOthers = [this] {
        // A colour for the next object is one for the polygon that is being drawn.
        const bool draws = gesture_ == Gesture::kPolygon && document_.selection().count == 0;
        // A gesture must survive the selection changes that it makes itself.
        if (editing_ || draws) return;
        drop();
        // What was pasted or brought back is there to be moved, not to be drawn beside.
        const ObjectKind kind = document_.record().kind;
        // A selected object of the tool's own kind leaves the tool in hand.
        if (document_.selection().count > 0 && kind != tool_) releaseTool();
    };
    connect(&document, &Document::selectionChanged, this, dropOthers);
    const auto endAll = [this] {
        drop();
        startPick(Pick::kNone);
        releaseTool();
    };
    connect(&document, &Document::formReplaced, this, endAll);
    connect(&document, &Document::modeChanged, this, endAll);
    connect(&document, &Document::pageChanged, this, [this, endAll] {
        if (!document_.isVariable()) return endAll();
        // Sections stand beside each other: who takes a tool and then one of them draws there.
        drop();
        startPick(Pick::kNone);
    });
}

void MouseEditor::setHost(CanvasHost* host) {
    // Drops first, while host_ is still the old one, so that the band disappears from its canvas.
    drop();
    host_ = host;
}

void MouseEditor::setTool(ObjectKind kind) {
    drop();
    startPick(Pick::kNone);
    tool_ = kind;
    if (document_.handle()) document_.unselect();
    document_.setTool(kind);
    if (host_)
        host_->canvas().setCursor(kind == ObjectKind::kNone ? Qt::ArrowCursor : Qt::CrossCursor);
}

// Does nothing without a tool, so toolReleased is emitted only when one was really put away.
// setTool() does not emit it.
void MouseEditor::releaseTool() {
    if (tool_ == ObjectKind::kNone) return;
    drop();
    tool_ = ObjectKind::kNone;
    document_.setTool(tool_);
    if (host_) host_->canvas().setCursor(Qt::ArrowCursor);
    Q_EMIT toolReleased();
}

void MouseEditor::startPick(Pick pick) {
    if (pick == pick_) return;
    if (pick_ != Pick::kNone && pick != Pick::kNone) releaseTool();
    if (gesture_ != Gesture::kPolygon) drop();  // its next point may be out of sight
    pick_ = pick;
    Q_EMIT pickChanged();
}

void MouseEditor::drop() {
    gesture_ = Gesture::kNone;
    held_ = false;
    points_.clear();
    if (host_) host_->canvas().hideBand();
    // Has to be asked before the reset, as the drag is what tells it.
    const bool polygon = isPolygonDragged(drag_);
    drag_.reset();
    // drag_ is empty by now, so if the change of selection leads back to drop(), it does not
    // select a second time.
    if (polygon) document_.select([](std::int32_t) { return 0; });  // reads its points again
}

// Pixels become twips first: at 100 %, without origin and margin, pixel 100 is form place 1500.
// Snapping starts from the unrounded place, so the two results do not add up their rounding.
MouseEditor::Place MouseEditor::placeOf(const QMouseEvent* event) const {
    const QPointF place = host_->canvas().map().toForm(event->position() * kTwipsPerPixel);
    return {{rounded(place.x()), rounded(place.y())}, snappingOf(document_).place(place)};
}

MouseEditor::Place MouseEditor::clampedPlaceOf(const QMouseEvent* event) const {
    const Place place = placeOf(event);
    const QSize cell = document_.canvasPage().cell;
    return {clamped(place.form, cell), clamped(place.snapped, cell)};
}

// A new line that is drawn with Shift is level or upright.
MouseEditor::Place MouseEditor::straightened(const Place& place) const {
    const QPoint way = place.form - drawn_.from;
    // The longer way wins and the other coordinate stays at the press: a way of 300 across and 100
    // down gives a level line. Equal ways give a level one too.
    if (std::abs(way.x()) < std::abs(way.y()))
        return {{press_.form.x(), place.form.y()}, {press_.snapped.x(), place.snapped.y()}};
    return {{place.form.x(), press_.form.y()}, {place.snapped.x(), press_.snapped.y()}};
}

// ---- Press

void MouseEditor::press(QMouseEvent* event) {
    // Picks act on the release, so their press is passed over. A pending input that is refused
    // stops the press as well.
    if (pick_ != Pick::kNone || !document_.commitPending()) return;
    if (document_.mode() == Mode::kReportPrinting) {
        if (event->button() == Qt::LeftButton) Q_EMIT valuePlacePressed(placeOf(event).form);
        return;
    }
    if (!document_.canEdit()) return;
    if (event->button() == Qt::RightButton) {
        // Remembered for selectBelow(), which looks under the same place.
        clickedAt_ = placeOf(event).form;
        // A polygon in progress keeps its points; a right click then only opens the menu.
        if (gesture_ == Gesture::kNone) selectUnder(document_, clickedAt_, ox::selectForMenu);
        Q_EMIT contextMenuWanted(event->globalPosition().toPoint());
        // The menu has taken the release.
        if (held_ && !(QGuiApplication::mouseButtons() & Qt::LeftButton)) drop();
        return;
    }
    if (!isEditing(event)) return;
    // A gesture left over from a press whose release never came is given up. A polygon is not,
    // since this press is its next point.
    if (gesture_ != Gesture::kNone && gesture_ != Gesture::kPolygon) drop();
    host_->canvas().setFocus();
    const QScopedValueRollback editing(editing_, true);
    held_ = true;
    pressedAt_ = event->position();
    pressedWhen_ = event->timestamp();
    // Kept within the page, while pressAt() also gets the raw place to find handles beyond the
    // edge.
    press_ = clampedPlaceOf(event);
    if (gesture_ == Gesture::kPolygon)
        showPolygon(press_.snapped);
    else
        pressAt(press_, placeOf(event).form, event->modifiers());
}

// Handles of the selection come first, even with a tool in hand, then the tool, then selecting.
void MouseEditor::pressAt(const Place& place, QPoint pointer, Qt::KeyboardModifiers modifiers) {
    if (document_.selection().count > 0) {
        const Hit hit = hitSelection(document_, pointer);  // handles reach over the page's edge
        // With several objects selected, Shift goes on to selectAt() to add to them instead of
        // dragging them.
        const bool adds =
            isShiftAlone(modifiers) && document_.record().kind == ObjectKind::kSeveral;
        if (hit.part > 0 && !adds) return beginDrag(hit, place);
    }
    if (tool_ != ObjectKind::kNone) return beginDrawing(place);
    // The two places are equal only if clamping changed nothing, that is, if the pointer is on the
    // page.
    selectAt(place, pointer == place.form, modifiers);
}

// Beside the page only a frame begins, which may go over what stands at the edge.
void MouseEditor::selectAt(const Place& place, bool onPage, Qt::KeyboardModifiers modifiers) {
    const std::int32_t found = document_.select([&](std::int32_t form) {
        if (!(modifiers & kAdding)) blyObjectsUnselect(form);
        if (!onPage) return BLY_REFUSED;
        std::int32_t kind = 0, index = 0;
        return blyCursorGetObjectInfo(form, place.form.x(), place.form.y(), &kind, &index);
    });
    // The object found can be moved with this same press, without a second click.
    if (found > 0) return beginDrag({.part = wholeOf(document_.record().kind)}, place);
    gesture_ = Gesture::kSelecting;
    drawn_ = {place.form, place.form};
}

bool MouseEditor::selectBelow() {
    const ObjectKind selected = document_.record().kind;
    if (selected == ObjectKind::kNone || selected == ObjectKind::kSeveral) return false;
    const QScopedValueRollback editing(editing_, true);
    drop();
    return selectUnder(document_, clickedAt_, ox::selectBelow);
}

void MouseEditor::beginDrawing(const Place& place) {
    document_.unselect();
    drawn_ = {place.snapped, place.snapped};
    if (tool_ == ObjectKind::kPolygon) {
        gesture_ = Gesture::kPolygon;
        // points_ has at least this point as long as the gesture is kPolygon; showPolygon() and
        // addPoint() rely on it when they call last().
        points_ = {place.snapped};
        return;
    }
    gesture_ = Gesture::kDrawing;
}

void MouseEditor::beginDrag(Hit hit, const Place& place) {
    gesture_ = Gesture::kDragging;
    // Scrolling waits until the dragged part has once been clear of the edges; see move().
    scrolls_ = false;
    drag_.emplace(document_, hit, place.form);
    moves_ = false;
    host_->canvas().setCursor(pointerFor(drag_->part(), document_.record().grid.vertical == 1));
}

// ---- Move

void MouseEditor::showPointer(QPoint place) {
    const int part = document_.selection().count > 0 ? hitSelection(document_, place).part : 0;
    Qt::CursorShape shape = tool_ == ObjectKind::kNone ? Qt::ArrowCursor : Qt::CrossCursor;
    // A handle or the selected object under the pointer wins over the cursor of the tool.
    if (part > 0) shape = pointerFor(part, document_.record().grid.vertical == 1);
    if (host_->canvas().cursor().shape() != shape) host_->canvas().setCursor(shape);
}

// A hand that trembles at a click changes nothing.
bool MouseEditor::isMoving(const QMouseEvent* event) {
    constexpr double kLeastWay = 3;  // pixels
    const QPointF way = event->position() - pressedAt_;
    // Stays true once the way was long enough, so going back near the start still counts as
    // moving. A way of 2 and 2 pixels is about 2.8 and too short.
    moves_ = moves_ || std::hypot(way.x(), way.y()) >= kLeastWay;
    return moves_;
}

void MouseEditor::move(QMouseEvent* event) {
    Place place = placeOf(event);
    host_->showPointer(place.form, place.snapped);
    if (pick_ != Pick::kNone || !document_.canEdit()) return;
    if (!held_) {
        if (gesture_ == Gesture::kNone) showPointer(place.form);
        return;
    }
    // Stricter than the press: the middle button, or a second one held with the left, moves
    // nothing.
    if (event->buttons() != Qt::LeftButton) return;
    if (gesture_ == Gesture::kDragging && !isMoving(event)) return;
    if (isShiftAlone(event->modifiers())) {
        if (gesture_ == Gesture::kDrawing && tool_ == ObjectKind::kLine) {
            place = straightened(place);
        } else if (drag_ && drag_->isLineEnd()) {
            place = {drag_->straightened(place.form), drag_->straightened(place.snapped)};
        } else if (drag_ && !drag_->isLine()) {
            // Shift holds anything but a line where it was last; release() skips its last step for
            // the same reason.
            return;
        }
    }
    const QSize cell = document_.canvasPage().cell;
    // Beyond the page the band stays at its last place, and nothing scrolls either.
    if (isOutside({place.form, place.snapped}, cell) || !follow(place)) return;

    const Direction direction = scrollDirectionAt(place);
    // An object taken hold of near the edge would otherwise scroll away at once. Frames and new
    // objects scroll from the start.
    if (direction == Direction::kNone) scrolls_ = true;
    if (scrolls_ || gesture_ != Gesture::kDragging) host_->scroll(direction);
}

// False means that nothing followed, and move() then does not scroll.
bool MouseEditor::follow(const Place& place) {
    using Shape = RubberBand::Shape;
    FormCanvas& canvas = host_->canvas();
    switch (gesture_) {
        case Gesture::kNone:
            return false;
        case Gesture::kSelecting:
            drawn_.to = place.form;
            canvas.showBand({Shape::kSelection, drawn_, {}});
            return true;
        case Gesture::kDrawing: {
            drawn_.to = place.snapped;
            const Shape shape = tool_ == ObjectKind::kLine ? Shape::kLine
                                : tool_ == ObjectKind::kCircle || tool_ == ObjectKind::kArc
                                    ? Shape::kEllipse
                                    : Shape::kBox;
            canvas.showBand({shape, drawn_, {}});
            return true;
        }
        case Gesture::kPolygon:
            showPolygon(place.snapped);
            return true;
        case Gesture::kDragging:
            if (!drag_->follow(place.form, place.snapped)) return false;
            canvas.showBand(drag_->band());
            return true;
    }
    return false;
}

Direction MouseEditor::scrollDirectionAt(const Place& place) const {
    const PageMap map = host_->canvas().map();
    const QRect view = host_->visiblePart();
    const QPoint at = map.toZoomed(place.form);
    // What counts in a drag is the box being moved, which may reach the edge long before the
    // pointer does. The other gestures go by the pointer.
    if (gesture_ == Gesture::kDragging)
        return scrollDirection(
            drag_->part(), {map.toZoomed(drag_->box().from), map.toZoomed(drag_->box().to)}, view);
    if (gesture_ == Gesture::kDrawing && tool_ == ObjectKind::kLine)
        return scrollDirection(kHitLineStart, {at, at}, view);
    constexpr int kPoint = 1;
    return scrollDirection(kPoint, {at, map.toZoomed({})}, view);
}

// next is only a preview on a copy; points_ itself grows in addPoint(). The points go to the
// library, so the band carries nothing but its shape.
void MouseEditor::showPolygon(std::optional<QPoint> next) {
    QList<QPoint> points = points_;
    if (next && *next != points.last()) points += *next;
    pushPoints(document_.handle(), points, 1, 0);
    host_->canvas().showBand({RubberBand::Shape::kPolygon, {}, {}});
}

// ---- Release

void MouseEditor::release(QMouseEvent* event) {
    if (!isEditing(event)) return;
    if (pick_ != Pick::kNone) {
        // A release outside the canvas leaves the pick waiting for another click.
        if (!host_->canvas().rect().contains(event->position().toPoint())) return;
        const QPoint place = placeOf(event).form;
        // startPick() overwrites pick_, so the choice is saved before the pick is ended.
        const Pick pick = pick_;
        startPick(Pick::kNone);
        if (pick == Pick::kScissors) return cutPolygon(place);
        Q_EMIT zoomCentrePicked(place);
        return;
    }
    // Without a press held here there is nothing to end: drop() may have cleared it, or the
    // release follows a double click.
    if (!std::exchange(held_, false) || !document_.canEdit()) return;
    const QScopedValueRollback editing(editing_, true);
    Place place = clampedPlaceOf(event);
    clickedAt_ = place.form;
    if (gesture_ == Gesture::kPolygon) return addPoint(place.snapped);

    // Only the left button drags what is there.
    const bool still = place.form == press_.form || event->button() != Qt::LeftButton;
    const bool shift = isShiftAlone(event->modifiers());
    // Cleared before the work is done; what follows goes by the local copy.
    const Gesture gesture = std::exchange(gesture_, Gesture::kNone);
    host_->canvas().hideBand();
    if (gesture == Gesture::kSelecting) endSelecting(place);
    if (gesture == Gesture::kDrawing)
        endDrawing(shift && tool_ == ObjectKind::kLine ? straightened(place) : place);
    if (gesture == Gesture::kDragging) {
        // A drag that came to nothing is dropped, which also reads the points of a polygon again.
        if (still || !isMoving(event)) {
            drop();
        } else {
            if (shift && drag_->isLineEnd())
                place = {drag_->straightened(place.form), drag_->straightened(place.snapped)};
            // Moves may have stopped short at the page's edge; this last step takes the drag to
            // the clamped place before it is stored.
            if (!shift || drag_->isLine()) drag_->follow(place.form, place.snapped);
            endDragging();
        }
        drag_.reset();
    }
    showPointer(placeOf(event).form);
}

void MouseEditor::endSelecting(const Place& place) {
    // Drawn in whatever direction: from 500, 900 to 200, 300 gives the corner 200, 300 and the
    // size 300 by 600.
    const QRect area = Corners{drawn_.from, place.form}.normalized();
    const bool drawn = drawn_.from != place.form;
    // A plain click on empty ground clears the selection.
    if (!drawn) return document_.unselect();
    document_.select([&](std::int32_t form) {
        std::int32_t kind = 0;
        return blyObjectsSelect(form, &kind, area.x(), area.y(), area.width(), area.height());
    });
}

void MouseEditor::endDrawing(const Place& place) {
    const auto object = drawnObject(document_, tool_, {drawn_.from, place.snapped});
    // No object comes of what was drawn, so nothing is made and no signal is sent.
    if (!object) return;
    // Texts and text fields are not made here but handed on by signal; other kinds are made at
    // once, and some of them then ask for their dialog.
    if (object->kind == ObjectKind::kText) {
        Q_EMIT newTextDrawn(*object);
    } else if (isTextField(object->kind)) {
        Q_EMIT newFieldDrawn(*object);
    } else if (makeObject(document_, *object) &&
               (isBig(object->kind) || object->kind == ObjectKind::kGrid)) {
        Q_EMIT dialogWanted(0);
    }
}

void MouseEditor::endDragging() {
    const std::int32_t result = drag_->store();
    // Asked only after a failure; if the answer is no, the gesture ends without the message below.
    if (result < 0 && !document_.mayChangeAlone()) return;
    // BLY_REFUSED itself stays without a message; only results below it are reported.
    if (result < BLY_REFUSED)
        document_.questions().tell(Questions::Icon::kCritical,
                                   QStringLiteral("オブジェクトの変更に失敗しました。"));
}

// ---- Polygons

void MouseEditor::addPoint(QPoint point) {
    // Clicking twice on one place adds a single point, so the first click of a double click leaves
    // no duplicate.
    if (point != points_.last()) points_ += point;
    showPolygon({});
}

void MouseEditor::finishPolygon() {
    const QScopedValueRollback editing(editing_, true);
    // Taken out first, because drop() clears points_.
    const QList<QPoint> points = std::exchange(points_, {});
    drop();
    makePolygon(document_, points);
}

void MouseEditor::cutPolygon(QPoint place) {
    if (!document_.canEdit() || document_.record().kind != ObjectKind::kPolygon) return;
    const QScopedValueRollback editing(editing_, true);
    // Zero means that the cut was made. Only then is the polygon's record written through edit().
    if (blyPolygonCut(document_.handle(), place.x(), place.y()) != 0) return;
    document_.edit([&](std::int32_t form, bool) {
        const auto polygon = toPolygon(document_.record());
        return blyPolygonChangeInfo2(form, &polygon.info, &polygon.look);
    });
}

void MouseEditor::doubleClick(QMouseEvent* event) {
    if (!isEditing(event) || pick_ != Pick::kNone || !document_.canEdit()) return;
    // The first click has already added the last point, so the double click only ends the polygon.
    if (gesture_ == Gesture::kPolygon) return finishPolygon();
    if (gesture_ != Gesture::kNone) return;
    // Its first click may have closed a menu or dialog. Then this is a press, but for an object
    // that is selected here.
    const auto interval = QGuiApplication::styleHints()->mouseDoubleClickInterval();
    // With an interval of 400 ms, a last press 900 ms ago cannot be the first half of this double
    // click.
    if (event->timestamp() - pressedWhen_ > static_cast<quint64>(interval) &&
        hitSelection(document_, placeOf(event).form).part <= 0)
        return press(event);
    const ObjectRecord& object = document_.record();
    // An empty selection counts as kNone, whatever kind the record holds.
    switch (document_.selection().count > 0 ? object.kind : ObjectKind::kNone) {
        case ObjectKind::kNone:
        case ObjectKind::kGroup:
        case ObjectKind::kSeveral:
        case ObjectKind::kUnknown:
            break;
        case ObjectKind::kText:
        case ObjectKind::kField:
            Q_EMIT typingWanted();
            break;
        default:
            Q_EMIT dialogWanted(0);
    }
}

}  // namespace designer
