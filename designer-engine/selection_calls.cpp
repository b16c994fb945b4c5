// The calls that select objects and find out what lies under the mouse.
#include <algorithm>
#include <vector>

#include "designer-engine/call.h"
#include "designer-engine/hit.h"
#include "designer-engine/selection.h"
#include "engine/form/grid_text.h"

using namespace ox;

namespace {

constexpr std::int32_t kSeveral = 21;  // the result in place of a kind
// Added to the index that blyFieldGetObjectInfo reports for a field inside a group, so that the
// caller can tell it from a free one: field 7 of a group is reported as 100007, a free field 7 as
// 7.
constexpr std::int32_t kMemberIndex = 100000;
// testGrid looks for borders only in grids of 1 to 50 cells; a count of 0 or 51 gives kHitNothing.
constexpr std::int32_t kMaxGridCells = 50;

// The points are fetched from the section by the record's index, so the index must be that of the
// polygon whose closed flag is passed in.
std::int32_t testPolygon(FormDocument& document, const HitTest& test, std::int32_t index,
                         bool closed) {
    return test.polygon(document.form.section().points(POLYGON2, index), closed,
                        document.designer.polygon.grabbedPoint);
}

// Start and end of an arc are stored relative to its corner: sx 1000 with startX 200 puts the
// start at 1200. The sums are made in 64 bits and then brought back to 32, so that extreme
// coordinates do not overflow a signed addition.
std::int32_t testArc(const HitTest& test, const Arc2Record& arc) {
    return test.arc(
        arc.arcMode, boxOf(arc),
        {wrapped(std::int64_t{arc.sx} + arc.startX), wrapped(std::int64_t{arc.sy} + arc.startY)},
        {wrapped(std::int64_t{arc.sx} + arc.endX), wrapped(std::int64_t{arc.sy} + arc.endY)});
}

// Width and height are the way from the first end to the second and carry a sign: sx 300 with
// width -100 puts the second end at 200.
std::int32_t testLine(const HitTest& test, const Line2Record& line) {
    return test.line({line.sx, line.sy}, {wrapped(std::int64_t{line.sx} + line.width),
                                          wrapped(std::int64_t{line.sy} + line.height)});
}

// Whether a click takes the object.
bool isHit(FormDocument& document, const HitTest& test, ObjectRef object) {
    // Stays false when the record is locked or no record is visited.
    bool hit = false;
    visitObject(document.form.section(), object.kind, object.index, [&](const auto& record) {
        using Record = std::remove_cvref_t<decltype(record)>;
        // A locked object is never hit, so a click goes through it to whatever lies behind.
        if (record.lock != 0) return;
        if constexpr (std::is_same_v<Record, Line2Record>) {
            hit = testLine(test, record) != kHitNothing;
        } else if constexpr (std::is_same_v<Record, Box2Record>) {
            // Nothing is to be seen inside an empty frame.
            const bool empty = record.fpat == 0 && record.attributes.shadowOn == 0 &&
                               record.attributes.effectOn == 0;
            // For an empty frame only the codes of its edge count, and a click in the middle
            // reaches the objects behind it. With a fill pattern, shadow or effect the whole
            // inside takes the click.
            const std::int32_t code = empty ? test.box(boxOf(record)) : kHitNothing;
            hit = empty ? code != kHitNothing && code != kHitInside : test.inside(boxOf(record));
        } else if constexpr (std::is_same_v<Record, Circle2Record>) {
            // Other codes that the test may give are ignored here, while testSelected passes on
            // whatever it gets.
            const std::int32_t code = test.ellipse(boxOf(record));
            hit = code == kHitEllipse || code == kHitEllipseOutline;
        } else if constexpr (std::is_same_v<Record, Arc2Record>) {
            const std::int32_t code = testArc(test, record);
            hit = code == kHitEllipse || code == kHitArcStart || code == kHitArcEnd;
        } else if constexpr (std::is_same_v<Record, Polygon2Record>) {
            // The box is tested first, so the points are fetched only for a polygon whose box the
            // mouse touches.
            hit = test.touches(boxOf(record)) &&
                  testPolygon(document, test, object.index, record.closed == 1) != kHitNothing;
        } else {
            hit = test.inside(boxOf(record));
        }
    });
    return hit;
}

// Of the objects under a point the one behind the given one, or the first when none is given.
class StackWalk {
  public:
    // A kind of 0 or less means that no object is given; the walk then takes the first one it is
    // asked about.
    StackWalk(std::int32_t kind, std::int32_t index)
        : kind_(kind), index_(index), take_(kind <= 0) {}

    // Each call changes the state, so ask only about objects that lie under the point, in the
    // order they are to be taken. With A, B and C under the point and B given, A is passed over, B
    // opens the walk without being taken, and C is taken. If the given object is not among those
    // asked about, nothing is taken.
    bool takes(ObjectRef object) {
        if (take_) return true;
        take_ = object.kind == kind_ && object.index == index_;
        return false;
    }

  private:
    std::int32_t kind_;
    std::int32_t index_;
    bool take_;
};

// What a click takes: of the objects there the one behind the given one, or the first.
std::optional<ObjectRef> findHit(FormDocument& document, std::int32_t x, std::int32_t y,
                                 std::int32_t kind = 0, std::int32_t index = 0) {
    const HitTest test{hitTolerance(document.view.zoom), x, y};
    StackWalk walk(kind, index);
    const auto order = document.form.section().drawList();
    // The list is walked from its end because what is drawn last lies on top.
    for (auto entry = order.rbegin(); entry != order.rend(); ++entry) {
        const ObjectRef object{static_cast<RecordKind>(entry->obj), entry->nptr};
        // The hit test must come before the walk. The other way round, the given object would open
        // the walk even where the point misses it.
        if (isHit(document, test, object) && walk.takes(object)) return object;
    }
    return std::nullopt;
}

// The border between two cells under the mouse, with the sizes of both; away from borders the sizes
// are those of the last and the first cell.
std::int32_t testGrid(const SectionSlot& section, const HitTest& test, std::int32_t index,
                      std::int32_t& sizeA, std::int32_t& sizeB) {
    // The record is used without a check, so the index must be that of an existing grid;
    // testSelected calls this from a visit to that very record.
    const Box box = boxOf(*section.record<GridRecord>(GRID, index));
    const GridText grid(section.text(GRID, index));
    const std::int32_t cells = grid.number(GridItem::kColumnCount);
    if (cells <= 0 || cells > kMaxGridCells) return kHitNothing;
    const auto cellSize = [&](std::int32_t cell) {
        return grid.number(cell, GridColumnItem::kWidth);
    };
    // When this is set the cells are stacked from top to bottom: their borders are level lines,
    // and the sizes read from kWidth are added along y instead of x.
    const bool rows = grid.number(GridItem::kVertical) != 0;
    std::int64_t at = rows ? box.y : box.x;
    // Only borders between two cells are tried, so the loop ends one short of the last cell; the
    // outer edges are left to the box test below. With box.x 100 and widths 50, 70 and 30 the
    // borders are at 150 and 220.
    for (std::int32_t cell = 0; cell + 1 < cells; ++cell) {
        at += cellSize(cell);
        const std::int32_t edge = wrapped(at);
        const platform::POINT from =
            rows ? platform::POINT{box.x, edge} : platform::POINT{edge, box.y};
        const platform::POINT to =
            rows ? platform::POINT{wrapped(std::int64_t{box.x} + box.width), edge}
                 : platform::POINT{edge, wrapped(std::int64_t{box.y} + box.height)};
        // The first border within reach wins. Near 220 in a grid with borders at 150 and 220 the
        // result is kHitGridBorder + 1, with the widths of the second and third cell.
        if (!test.line(from, to)) continue;
        sizeA = cellSize(cell);
        sizeB = cellSize(cell + 1);
        return kHitGridBorder + cell;
    }
    // In a grid of one cell both sizes are those of that cell.
    sizeA = cellSize(cells - 1);
    sizeB = cellSize(0);
    return test.box(box);
}

// Gives the full code of the place on the one selected object, where isHit only says yes or no,
// and tests a locked object too. The two sizes are written only for a grid, so the caller has to
// set them beforehand.
std::int32_t testSelected(FormDocument& document, const HitTest& test, std::int32_t& sizeA,
                          std::int32_t& sizeB) {
    // This remains the result when the selection names no record that can be visited.
    std::int32_t code = kRefused;
    const std::int32_t index = document.designer.selectedIndex;
    visitObject(document.form.section(), document.designer.selectedKind, index,
                [&](const auto& record) {
                    using Record = std::remove_cvref_t<decltype(record)>;
                    if constexpr (std::is_same_v<Record, Line2Record>)
                        code = testLine(test, record);
                    else if constexpr (std::is_same_v<Record, Circle2Record>)
                        code = test.ellipse(boxOf(record));
                    else if constexpr (std::is_same_v<Record, Arc2Record>)
                        code = testArc(test, record);
                    else if constexpr (std::is_same_v<Record, Polygon2Record>)
                        code = testPolygon(document, test, index, record.closed == 1);
                    else if constexpr (std::is_same_v<Record, GridRecord>)
                        code = testGrid(document.form.section(), test, index, sizeA, sizeB);
                    else
                        code = test.box(boxOf(record));
                });
    return code;
}

// The next field under the point, in the order of the records.
template <RecordKind kind>
bool takeField(FormDocument& document, const HitTest& test, StackWalk& walk) {
    // Goes by the index of the records and not by the drawing order, so of two fields that overlap
    // the one with the lower index comes first, whichever is drawn on top.
    const auto records = document.form.section().records<kind>();
    for (std::size_t i = 0; i < records.size(); ++i) {
        const auto& record = records[i];
        if (record.valid != 1 || record.textLen == 0 || !test.inside(boxOf(record))) continue;
        // A BIG record counts as a field here only while its fixed is 0.
        if constexpr (kind == BIG)
            if (record.fixed != 0) continue;
        const ObjectRef object{kind, static_cast<std::int32_t>(i)};
        // The walk belongs to the caller and goes on from one kind to the next: when the given
        // object is the last hit of this kind, the first hit of the next kind is taken.
        if (!walk.takes(object)) continue;
        unselectAll(document);
        selectOnly(document, object);
        return true;
    }
    return false;
}

}  // namespace

// Uses two reaches: a narrow one to see whether the point is on something selected, and the usual
// tolerance to find a new object. The selection is touched only after all refusals are past.
std::int32_t ox::selectForMenu(FormDocument& document, std::int32_t x, std::int32_t y) {
    const SectionSlot& section = document.form.section();
    const DesignerState& designer = document.designer;
    std::vector<ObjectRef> selected;
    // selectedObjects goes through the drawing order, where members of groups are not listed, so a
    // single selection is read from the designer's state instead.
    if (designer.selectionCount == 1)  // perhaps a field of a group
        selected = {{static_cast<RecordKind>(designer.selectedKind), designer.selectedIndex}};
    else if (designer.selectionCount > 1)
        for (const PlacedObject& placed : selectedObjects(section))
            selected.push_back(placed.object);

    // A selected line keeps no more than a pixel, or nothing small on a frame could be met.
    constexpr std::int32_t kPixel = 15;
    // One pixel in form units shrinks as the zoom grows: 15 at a zoom of 100, 30 at 50 and 7 at
    // 200, rounded down. The zoom is a divisor and must not be 0.
    const HitTest exact{kPixel * 100 / document.view.zoom, x, y};
    const auto liesThere = [&](ObjectRef object) { return isHit(document, exact, object); };
    if (std::ranges::any_of(selected, liesThere)) return kRefused;
    const auto found = findHit(document, x, y);
    if (!found) return kRefused;
    // The object found may be a selected one that is within the usual tolerance but more than a
    // pixel away. The flag counts only while there is a selection, as forgetSelection leaves the
    // flags in the records.
    if (!selected.empty() && section.record<RecordHead>(found->kind, found->index)->select == 1)
        return kRefused;
    // Inside a selected frame the lines of its neighbours may be near, but are not meant.
    const auto isAround = [&](ObjectRef object) {
        return object.kind == BOX2 &&
               exact.inside(boxOf(*section.record<Box2Record>(BOX2, object.index)));
    };
    // An object met exactly is taken even inside a selected frame; one met only through the wider
    // tolerance is not.
    if (!liesThere(*found) && std::ranges::any_of(selected, isAround)) return kRefused;
    unselectAll(document);
    selectOnly(document, *found);
    return found->kind;
}

std::int32_t ox::selectBelow(FormDocument& document, std::int32_t x, std::int32_t y) {
    const DesignerState& designer = document.designer;
    // The selected object is the one to look behind. If the point misses it, nothing is found and
    // the selection stays as it was.
    const auto found = findHit(document, x, y, designer.selectedKind, designer.selectedIndex);
    if (!found) return kRefused;
    unselectAll(document);
    selectOnly(document, *found);
    return found->kind;
}

OX_API std::int32_t blyObjectsSelect(std::int32_t form, std::int32_t* kind, std::int32_t x,
                                     std::int32_t y, std::int32_t width, std::int32_t height) {
    return withSelectedKind(form, kind, [&](FormDocument& document) {
        return selectInside(document, {x, y, width, height});
    });
}

OX_API std::int32_t blyObjectsSelectAll(std::int32_t form, std::int32_t* kind) {
    return withSelectedKind(form, kind,
                            [&](FormDocument& document) { return selectAll(document); });
}

OX_API std::int32_t blyObjectsUnselect(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        unselectAll(document);
        return kDone;
    });
}

// Kind and index work in both directions: on entry they name the object to look behind, with kind
// 0 for none, and on success the one found. Passing them back unchanged at the same point
// therefore goes one object deeper each time. The found object joins the selection and does not
// replace it.
OX_API std::int32_t blyCursorGetObjectInfo(std::int32_t form, std::int32_t x, std::int32_t y,
                                           std::int32_t* kind, std::int32_t* index) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            const auto object = findHit(document, x, y, *kind, *index);
            if (!object) return kRefused;
            *kind = object->kind;
            *index = object->index;
            DesignerState& designer = document.designer;
            // One that is selected already is not counted twice.
            const auto* record =
                document.form.section().record<RecordHead>(object->kind, object->index);
            // addToSelection counts the object again, so it is taken off first: with 3 selected
            // the count goes to 2 and back to 3.
            if (record->select == 1 && designer.selectionCount > 0) --designer.selectionCount;
            addToSelection(document, *object);
            return designer.selectionCount == 1 ? std::int32_t{object->kind} : kSeveral;
        },
        kind, index);
}

OX_API std::int32_t blyCursorCheckSelectObject(std::int32_t form, std::int32_t x, std::int32_t y,
                                               std::int32_t* area, std::int32_t* sizeA,
                                               std::int32_t* sizeB) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            *area = 0;
            *sizeA = 0;
            *sizeB = 0;
            // The outputs are cleared before this, so a refusal leaves zeros in them.
            if (document.designer.selectionCount < 1) return kRefused;
            const HitTest test{hitTolerance(document.view.zoom), x, y};
            // A single object gives its own code, and area stays 0; area is set only for the
            // common box of several.
            if (document.designer.selectionCount == 1)
                return testSelected(document, test, *sizeA, *sizeB);
            const SelectionBox box = selectionBox(document.form.section());
            // A box without width or height, as around several lines on one level, has no inside
            // or corners to tell apart.
            if (box.empty()) return kRefused;
            const std::int32_t code = test.box(box);
            *area = code > 0;
            return code;
        },
        area, sizeA, sizeB);
}

OX_API std::int32_t blyLibCursorGetObjectInfo(std::int32_t form, std::int32_t x, std::int32_t y,
                                              std::int32_t* kind, std::int32_t* index) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            const HitTest test{hitTolerance(document.view.zoom), x, y};
            // One walk serves all three kinds, so their order, DATA2, GRID, BIG, also decides what
            // counts as behind the given object.
            StackWalk walk(*kind, *index);
            if (!takeField<DATA2>(document, test, walk) && !takeField<GRID>(document, test, walk) &&
                !takeField<BIG>(document, test, walk))
                return kRefused;
            *kind = document.designer.selectedKind;
            *index = document.designer.selectedIndex;
            return *kind;
        },
        kind, index);
}

OX_API std::int32_t blyFieldGetObjectInfo(std::int32_t form, const char* name, std::int32_t* kind,
                                          std::int32_t* index) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            const auto field = findUnlockedField(document.form.section(), name);
            if (!field) return kRefused;
            // Done only once the field is found, so an unknown name leaves the selection alone.
            unselectAll(document);
            selectOnly(document, *field);
            const auto* record =
                document.form.section().record<RecordHead>(field->kind, field->index);
            *kind = field->kind;
            *index = field->index + (record->group == 1 ? kMemberIndex : 0);
            return std::int32_t{field->kind};
        },
        name, kind, index);
}

OX_API std::int32_t blyAreaGetSize(std::int32_t form, std::int32_t* x, std::int32_t* y,
                                   std::int32_t* width, std::int32_t* height) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            // A single object is refused here; the box is given only for a selection of two or
            // more.
            if (document.designer.selectionCount < 2) return kRefused;
            const SelectionBox box = selectionBox(document.form.section());
            if (!box.found) return kRefused;
            *x = box.x;
            *y = box.y;
            *width = box.width;
            *height = box.height;
            // The numbers are written even when the box is flat: two lines on one level, 400 wide
            // together, give width 400 and height 0 along with a refusal.
            return box.empty() ? kRefused : kDone;
        },
        x, y, width, height);
}
