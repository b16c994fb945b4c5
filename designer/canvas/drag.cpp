/*
 * Turns the mouse's travel on a selected object into a trial shape, and that shape into an edit of
 * the document. The constructor copies the object's record. follow() works out each candidate from
 * that copy, the press and the current place, and keeps it in shape_ unless a check refuses it.
 * band() shows shape_ while the drag goes on, and store() writes it by one of three routes:
 * several objects, a polygon, or a single object. A polygon is the exception, because its trial
 * points are set through the document's handle during the drag.
 */
#include "designer/canvas/drag.h"

#include <cmath>
#include <utility>

#include "designer-engine/call.h"
#include "designer-engine/change_selection.h"
#include "designer/document/info_records.h"
#include "designer/document/property_apply.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

// Its size follows from what it shows.
bool hasFixedSize(const ObjectRecord& object) {
    // An image counts as fixed only with both the flag and a positive dpi. With either one missing
    // its handles resize it.
    return object.kind == ObjectKind::kBarcode || object.kind == ObjectKind::kUnknown ||
           (object.kind == ObjectKind::kImage && object.field.fixed && object.image.dpi > 0);
}

}  // namespace

Hit hitSelection(const Document& document, QPoint place) {
    std::int32_t several = 0;
    Hit hit;
    hit.part = blyCursorCheckSelectObject(document.handle(), place.x(), place.y(), &several,
                                          &hit.cellBefore, &hit.cellAfter);
    // Folds the run of border codes into one part and an index, so that Drag compares with
    // kHitGridBorder alone. A result of kHitGridBorder + 2 becomes kHitGridBorder with gridLine 2;
    // for other parts gridLine stays -1.
    if (hit.part >= kHitGridBorder && hit.part <= kHitLastGridBorder)
        hit.gridLine = std::exchange(hit.part, kHitGridBorder) - kHitGridBorder;
    return hit;
}

Drag::Drag(Document& document, const Hit& hit, QPoint press)
    : document_(document),
      object_(document.record()),
      snapping_(snappingOf(document)),
      cell_(document.canvasPage().cell),
      hit_(hit),
      press_(press) {
    // Any handle of such an object acts as its inside, so pulling it moves the object. This has to
    // come before shape_.place is chosen, which depends on the part.
    if (hasFixedSize(object_)) hit_.part = kHitInside;
    const QPoint at = object_.frame().topLeft();
    // The far corner is the near one plus width and height. QRect's own bottomRight() would lie
    // one unit short.
    shape_.box = {at, at + QPoint(object_.width, object_.height)};
    shape_.arc = {at + QPoint(object_.x1, object_.y1), at + QPoint(object_.x2, object_.y2)};
    // A held grid line starts from its own place, not from the press, so a border that has not
    // moved is stored with a way of 0.
    shape_.place = hit_.part == kHitGridBorder ? gridLine() : press;
}

QPoint Drag::straightened(QPoint place) const {
    const QPoint other = hit_.part == kHitLineStart ? shape_.box.to : shape_.box.from;
    const QPoint way = place - other;
    // The longer way wins, and a tie goes level. From (100, 100) to (400, 250) the way is 300 by
    // 150, which gives (400, 100).
    return std::abs(way.x()) < std::abs(way.y()) ? QPoint(other.x(), place.y())
                                                 : QPoint(place.x(), other.y());
}

// The ends of the arc in its new box.
void Drag::placeArc(Shape& shape) const {
    // Scales from the record and not from the last shape, so rounding does not add up over many
    // moves. An end 50 into a width of 100 lies 100 into a width of 200. A record without extent
    // gives 0 instead of a division by zero.
    const auto scaled = [](int offset, int to, int from) {
        return from == 0 ? 0 : rounded(static_cast<double>(offset) * to / from);
    };
    const QSize size = shape.box.size();
    const auto end = [&](int x, int y) {
        return shape.box.from + QPoint(scaled(x, size.width(), object_.width),
                                       scaled(y, size.height(), object_.height));
    };
    shape.arc = {end(object_.x1, object_.y1), end(object_.x2, object_.y2)};
    // Mirrored, it runs the other way.
    if ((size.width() < 0) != (size.height() < 0)) std::swap(shape.arc.from, shape.arc.to);
}

std::optional<Drag::Shape> Drag::next(QPoint place, QPoint snapped) const {
    // Begins with the last accepted shape, so the edges that the held part does not name stay
    // where they are. The caller sees nullopt for a refusal, and shape_ is not touched here.
    Shape shape = shape_;
    shape.place = place;
    auto& [from, to] = shape.box;
    switch (hit_.part) {
        case kHitTopLeft:
        case kHitLineStart:
            from = snapped;
            break;
        case kHitBottomLeft:
            from.setX(snapped.x());
            to.setY(snapped.y());
            break;
        case kHitBottomRight:
        case kHitLineEnd:
            to = snapped;
            break;
        case kHitTopRight:
            to.setX(snapped.x());
            from.setY(snapped.y());
            break;
        case kHitTop:
            from.setY(snapped.y());
            break;
        case kHitBottom:
            to.setY(snapped.y());
            break;
        case kHitLeft:
            from.setX(snapped.x());
            break;
        case kHitRight:
            to.setX(snapped.x());
            break;
        // The ends of an arc follow the bare pointer and skip the checks below. setArc() passes
        // the held end to blyArcGridAttach when the drag is stored.
        case kHitArcStart:
            shape.arc.from = place;
            return shape;
        case kHitArcEnd:
            shape.arc.to = place;
            return shape;
        case kHitGridBorder:
            if (isOutside({snapped, snapped}, cell_) || losesCell(snapped)) return std::nullopt;
            // Adds the travel since the press to the line's first place, so pressing slightly
            // beside the line does not make it jump. With the line at 1000, a press at 1010 and
            // the pointer at 1210, 1200 goes to the snapping.
            shape.place = snapping_.place(gridLine() + place - press_);
            return shape;
        default: {
            if (!isWhole(hit_.part)) return std::nullopt;
            // An arc keeps its size, or its ends would leave it.
            const QPoint at = object_.frame().topLeft() + place - press_;
            const QSize size(object_.width, object_.height);
            shape.box = snapping_.box(at, size);
            if (object_.kind == ObjectKind::kArc || hasFixedSize(object_))
                to = from + QPoint(size.width(), size.height());
        }
    }
    // losesCell() holds back only grids here. A box that is turned over passes, since its signed
    // size is not 0; the sign is dealt with in placeArc() and storeObject().
    if (isOutside(shape.box, cell_) || isEmpty(shape.box) || losesCell(snapped))
        return std::nullopt;
    placeArc(shape);
    return shape;
}

// Of the line that is held only one direction counts.
QPoint Drag::gridLine() const {
    const int border = gridBorderPlace(object_.grid, hit_.gridLine);
    return {object_.sx + border, object_.sy + border};
}

// A length that was there may not vanish, and several objects cannot grow from none.
bool Drag::isEmpty(const Corners& box) const {
    const QSize size = box.size();
    if (isSeveral(object_.kind) && !isWhole(hit_.part) && object_.frame().isEmpty()) return true;
    // A line may be level or upright but not a point. For the others, 300 by 200 may shrink to
    // neither 0 by 200 nor 300 by 0, while a side that was 0 from the start may stay so.
    if (object_.kind == ObjectKind::kLine) return size.width() == 0 && size.height() == 0;
    return (size.width() == 0 && object_.width != 0) || (size.height() == 0 && object_.height != 0);
}

bool Drag::losesCell(QPoint snapped) const {
    if (object_.kind != ObjectKind::kGrid) return false;
    const bool vertical = object_.grid.vertical == 1;
    // Measured along the direction in which the grid's cells follow each other. Moving the near
    // edge inwards eats the first cell, held in cellAfter; moving the far edge inwards eats the
    // last one, in cellBefore. With a first cell of 300, a way of 299 passes and 300 is refused.
    const int way = vertical ? snapped.y() - press_.y() : snapped.x() - press_.x();
    if (hit_.part == (vertical ? kHitTop : kHitLeft)) return way > 0 && way >= hit_.cellAfter;
    if (hit_.part == (vertical ? kHitBottom : kHitRight)) return way < 1 && -way >= hit_.cellBefore;
    if (hit_.part != kHitGridBorder) return false;
    return way < 1 ? -way >= hit_.cellBefore : way >= hit_.cellAfter;
}

void Drag::placePolygon(const Shape& shape) const {
    const std::int32_t form = document_.handle();
    // A held point gets its place on the page, while any other part shifts the polygon by the
    // offset since the press. That is why nextPolygon() fills in both.
    if (isPolygonPoint(hit_.part))
        blyPolygonChangeMidPtr(form, shape.place.x(), shape.place.y());
    else
        blyPolygonChangeStartPtr(form, shape.offset.x(), shape.offset.y());
}

std::optional<Drag::Shape> Drag::nextPolygon(QPoint snapped) {
    Shape shape = shape_;
    shape.place = snapped;
    shape.offset = snapping_.place(snapped - press_);
    // The new box is known only after the points have been set, so the shape is tried first and
    // measured afterwards. If it leaves the page, the last accepted shape is set again; without
    // that the polygon would stay where it was refused.
    placePolygon(shape);
    int x = 0, y = 0, width = 0, height = 0;
    blyPolygonGetBoxSize(document_.handle(), &x, &y, &width, &height);
    shape.box = {{x, y}, {x + width, y + height}};
    if (!isOutside(shape.box, cell_)) return shape;
    placePolygon(shape_);
    return std::nullopt;
}

bool Drag::follow(QPoint place, QPoint snapped) {
    const auto shape =
        object_.kind == ObjectKind::kPolygon ? nextPolygon(snapped) : next(place, snapped);
    // A refused step leaves shape_ alone, so band() and store() keep to the last place that was
    // allowed.
    if (shape) shape_ = *shape;
    return shape.has_value();
}

RubberBand Drag::band() const {
    using Shape = RubberBand::Shape;
    const auto& [from, to] = shape_.box;
    switch (object_.kind) {
        case ObjectKind::kGroup:
        case ObjectKind::kSeveral:
            return {Shape::kSelection, shape_.box, {}};
        case ObjectKind::kLine:
            return {Shape::kLine, shape_.box, {}};
        case ObjectKind::kCircle:
            return {Shape::kEllipse, shape_.box, {}};
        case ObjectKind::kArc:
            return {Shape::kArc, shape_.box, shape_.arc};
        case ObjectKind::kPolygon:
            return {Shape::kPolygon, {}, {}};
        case ObjectKind::kGrid:
            // An edge of a grid shows the whole box. A held border shows one line across the grid:
            // level at the pointer's height when vertical is 1, otherwise upright.
            if (hit_.part != kHitGridBorder) break;
            if (object_.grid.vertical == 1)
                return {
                    Shape::kLine, {{from.x(), shape_.place.y()}, {to.x(), shape_.place.y()}}, {}};
            return {Shape::kLine, {{shape_.place.x(), from.y()}, {shape_.place.x(), to.y()}}, {}};
        default:
            break;
    }
    return {Shape::kBox, shape_.box, {}};
}

std::int32_t Drag::store() {
    // An unknown object goes with the several. Its part was set to the inside in the constructor.
    if (isSeveral(object_.kind) || object_.kind == ObjectKind::kUnknown) return storeSeveral();
    return object_.kind == ObjectKind::kPolygon ? storePolygon() : storeObject();
}

std::int32_t Drag::storeSeveral() {
    const QRect old = object_.frame();
    const QRect now = shape_.box.normalized();
    if (isWhole(hit_.part)) {
        const QPoint way = now.topLeft() - old.topLeft();
        // No way means no edit at all. A frame that went from (500, 500) to (700, 500) is sent as
        // a move by 200 and 0.
        if (way.isNull()) return BLY_REFUSED;
        return document_.edit([&](std::int32_t form, bool recordUndo) {
            return blyObjectsChangeInfo(form, static_cast<std::int32_t>(PropertyId::kMove), way.x(),
                                        way.y(), recordUndo);
        });
    }
    if (now == old) return BLY_REFUSED;
    return document_.edit([&](std::int32_t form, bool recordUndo) {
        const auto box = [](const QRect& frame) {
            return ox::Box{frame.x(), frame.y(), frame.width(), frame.height()};
        };
        return ox::withDocument(form, [&](ox::FormDocument& document) {
            return ox::scaleSelection(document, box(old), box(now), recordUndo);
        });
    });
}

std::int32_t Drag::storePolygon() {
    return document_.edit([&](std::int32_t form, bool) {
        // The points were already set by placePolygon(), so object_ supplies only the point count
        // and the other properties.
        if (snapping_.mode > 3) blyPolygonGridAttach(form);
        const auto polygon = toPolygon(object_);
        return blyPolygonChangeInfo(form, object_.pointCount, &polygon.info, &polygon.look);
    });
}

void Drag::setArc(ObjectRecord& changed) const {
    // A move keeps the ends as they are in the record, because they are relative to the corner of
    // the box.
    if (isWhole(hit_.part)) return;
    const auto onEllipse = [&](QPoint end, int held, int& x, int& y) {
        x = end.x() - changed.sx;
        y = end.y() - changed.sy;
        // While one end is held, the other is left unattached so that it does not shift. When the
        // box was resized, both ends are attached.
        const int other = held == kHitArcStart ? kHitArcEnd : kHitArcStart;
        if (hit_.part != other)
            blyArcGridAttach(snapping_.on(), changed.sx, changed.sy, changed.width, changed.height,
                             &x, &y);
    };
    onEllipse(shape_.arc.from, kHitArcStart, changed.x1, changed.y1);
    onEllipse(shape_.arc.to, kHitArcEnd, changed.x2, changed.y2);
}

// False for a grid whose text cannot be read.
bool Drag::setColumns(ObjectRecord& changed) const {
    const bool vertical = object_.grid.vertical == 1;
    const bool first = hit_.part == (vertical ? kHitTop : kHitLeft);
    const bool last = hit_.part == (vertical ? kHitBottom : kHitRight);
    // Moves and the two edges along the cells leave the columns alone. Corners and the far edge
    // change nothing here either, but they still need columns that could be read.
    if (hit_.part != kHitGridBorder && !first && !last && !isCorner(hit_.part)) return true;
    if (changed.grid.columns.empty()) return false;
    // The first column takes up the whole difference, so the other borders stay in place on the
    // page. Pulling the left edge from a width of 3000 to 3400 adds 400 to it.
    if (first)
        growFirstColumn(changed.grid,
                        vertical ? changed.height - object_.height : changed.width - object_.width);
    if (hit_.part == kHitGridBorder) {
        const QPoint way = shape_.place - gridLine();
        moveGridBorder(changed.grid, hit_.gridLine, vertical ? way.y() : way.x());
    }
    return true;
}

std::int32_t Drag::storeObject() {
    ObjectRecord changed = object_;
    // A line keeps its signs, or it would lean the other way: from (100, 300) to (400, 100) is 300
    // by -200. Other kinds are stored with their upper left corner and a size that is not
    // negative.
    const QRect box = object_.kind == ObjectKind::kLine ? QRect(shape_.box.from, shape_.box.size())
                                                        : shape_.box.normalized();
    changed.sx = box.x();
    changed.sy = box.y();
    changed.width = box.width();
    changed.height = box.height();
    // Both helpers read the new corner and size from the changed record, so these have to be set
    // before.
    if (changed.kind == ObjectKind::kArc) setArc(changed);
    if (changed.kind == ObjectKind::kGrid && !setColumns(changed)) {
        document_.questions().tell(Questions::Icon::kCritical,
                                   QStringLiteral("グリッド情報の更新に失敗しました。"));
        return BLY_REFUSED;
    }
    return document_.edit([&](std::int32_t form, bool) { return changeObject(form, changed); });
}

}  // namespace designer
