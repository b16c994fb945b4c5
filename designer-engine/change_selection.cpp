#include "designer-engine/change_selection.h"

#include <stdexcept>
#include <tuple>
#include <vector>

#include "designer-engine/call.h"
#include "designer-engine/grid_columns.h"
#include "designer-engine/page_edit.h"
#include "designer-engine/polygon_points.h"
#include "designer-engine/selection.h"

namespace ox {
namespace {

constexpr std::int32_t kMoveCode = 1;
constexpr std::int32_t kFirstBoxCode = 50;  // sx, sy, width, height
constexpr std::int32_t kLastBoxCode = 53;
constexpr std::int32_t kSnapPlace = 3;  // snap modes from which a move is rounded
constexpr std::int32_t kSnapSize = 4;

// change(record) on an object and on everything that a group holds.
template <class Change>
void changeWhole(SectionSlot& section, ObjectRef object, Change&& change) {
    visitObject(section, object.kind, object.index, [&](auto& record) {
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(record)>, Polygon2Record>)
            change(record, section.recordRun(object.kind, object.index));
        else
            change(record, 1);
    });
    if (object.kind == GROUP)
        for (const ObjectRef& member : section.members(object.index))
            changeWhole(section, member, change);
}

// fn(x, y) on every point but the first, then the surrounding box. The records of a polygon follow
// each other.
template <class Fn>
void changeOffsets(Polygon2Record& polygon, std::int32_t records, Fn&& fn) {
    std::int64_t left = 0;
    std::int64_t top = 0;
    std::int64_t right = 0;
    std::int64_t bottom = 0;
    const std::int64_t count =
        std::min<std::int64_t>(polygon.pointCount, std::int64_t{records} * kPolygonPiece);
    for (std::int64_t i = 1; i < count; ++i) {
        Polygon2Record& record = (&polygon)[i / kPolygonPiece];
        std::int32_t& x = record.pointX[i % kPolygonPiece];
        std::int32_t& y = record.pointY[i % kPolygonPiece];
        fn(x, y);
        left = std::min<std::int64_t>(left, x);
        top = std::min<std::int64_t>(top, y);
        right = std::max<std::int64_t>(right, x);
        bottom = std::max<std::int64_t>(bottom, y);
    }
    polygon.sx = wrapped(polygon.pointX[0] + left);
    polygon.sy = wrapped(polygon.pointY[0] + top);
    polygon.width = wrapped(right - left);
    polygon.height = wrapped(bottom - top);
}

// What a step does to the fonts of grid columns: a code of blyObjectsChangeInfo and its value.
struct Property {
    std::int32_t code = 0;
    std::int32_t value = 0;
};

// One step over the whole selection; change(object) for each top-level object.
template <class Change>
std::int32_t editSelection(Document& document, bool record, bool keepEffects, Property property,
                           Change&& change) {
    if (document.designer.selectionCount < 1) return kRefused;
    const std::vector<PlacedObject> selected = selectedObjects(document.form.section());
    if (selected.empty()) return kRefused;
    PageEdit edit(document);
    GridColumns columns;
    for (const PlacedObject& object : selected) {
        edit.touchWhole(EditOperation::kChange, object.object);
        columns.add(document.form.section(), object.object);
    }
    if (record && !edit.fits()) return BLY_NO_UNDO;
    for (const PlacedObject& object : selected) change(object.object);
    if (!columns.follow(document, edit, property.code, property.value) && record)
        return BLY_NO_UNDO;
    if (keepEffects) edit.keepEffects();
    edit.finish(record);
    // A grid whose text became longer may have other records now.
    if (document.designer.selectionCount == 1) countSelection(document);
    return kDone;
}

void moveWhole(SectionSlot& section, ObjectRef object, std::int64_t dx, std::int64_t dy) {
    changeWhole(section, object, [&](auto& record, std::int32_t) { moveRecord(record, dx, dy); });
}

// Rounds the place, and in the higher mode the size, of one object that was moved.
void snapToGrid(const FormModel& form, bool size, auto& record, std::int32_t records) {
    if constexpr (requires { record.pointCount; }) {
        record.pointX[0] = snapToGridX(form, record.pointX[0]);
        record.pointY[0] = snapToGridY(form, record.pointY[0]);
        changeOffsets(record, records, [&](std::int32_t& x, std::int32_t& y) {
            if (!size) return;
            x = snapToGridX(form, x);
            y = snapToGridY(form, y);
        });
    } else {
        record.sx = snapToGridX(form, record.sx);
        record.sy = snapToGridY(form, record.sy);
        if (!size) return;
        // An arc keeps its size, and its ends stay on it.
        if constexpr (requires { record.startX; }) {
            const auto onEllipse = [&](std::int32_t& x, std::int32_t& y) {
                const platform::POINT point =
                    pointOnEllipse(true, record.sx, record.sy, record.width, record.height, {x, y});
                x = point.x;
                y = point.y;
            };
            onEllipse(record.startX, record.startY);
            onEllipse(record.endX, record.endY);
        } else {
            record.width = snapToGridX(form, record.width);
            record.height = snapToGridY(form, record.height);
        }
    }
}

void moveObject(Document& document, ObjectRef object, std::int32_t dx, std::int32_t dy) {
    FormModel& form = document.form;
    SectionSlot& section = form.section();
    const std::int32_t mode = document.designer.snapMode;
    if (object.kind != GROUP || mode < kSnapPlace) {
        moveWhole(section, object, dx, dy);
        if (mode >= kSnapPlace)
            visitObject(section, object.kind, object.index, [&](auto& record) {
                snapToGrid(form, mode >= kSnapSize, record,
                           section.recordRun(object.kind, object.index));
            });
        return;
    }
    // What a group holds goes as far as its box, or the two would drift apart.
    const auto& group = *section.record<GroupRecord>(GROUP, object.index);
    const std::int32_t toX = snapToGridX(form, wrapped(std::int64_t{group.sx} + dx));
    const std::int32_t toY = snapToGridY(form, wrapped(std::int64_t{group.sy} + dy));
    moveWhole(section, object, std::int64_t{toX} - group.sx, std::int64_t{toY} - group.sy);
}

void scaleWhole(SectionSlot& section, ObjectRef object, const Box& from, const Box& to) {
    const auto sizeX = [&](std::int64_t value) { return wrapped(value * to.width / from.width); };
    const auto sizeY = [&](std::int64_t value) { return wrapped(value * to.height / from.height); };
    const auto placeX = [&](std::int64_t x) {
        return wrapped(std::int64_t{to.x} + sizeX(x - from.x));
    };
    const auto placeY = [&](std::int64_t y) {
        return wrapped(std::int64_t{to.y} + sizeY(y - from.y));
    };
    changeWhole(section, object, [&](auto& record, std::int32_t records) {
        if constexpr (requires { record.pointCount; }) {
            record.pointX[0] = placeX(record.pointX[0]);
            record.pointY[0] = placeY(record.pointY[0]);
            changeOffsets(record, records, [&](std::int32_t& x, std::int32_t& y) {
                x = sizeX(x);
                y = sizeY(y);
            });
            return;
        }
        record.sx = placeX(record.sx);
        record.sy = placeY(record.sy);
        record.width = sizeX(record.width);
        record.height = sizeY(record.height);
        if constexpr (requires { record.startX; }) {
            record.startX = sizeX(record.startX);
            record.startY = sizeY(record.startY);
            record.endX = sizeX(record.endX);
            record.endY = sizeY(record.endY);
        }
    });
}

// A group moves or grows with everything in it.
void setGroupBox(SectionSlot& section, ObjectRef object, std::int32_t code, std::int32_t value) {
    const Box from = boxOf(*section.record<GroupRecord>(GROUP, object.index));
    if (code == 50) return moveWhole(section, object, std::int64_t{value} - from.x, 0);
    if (code == 51) return moveWhole(section, object, 0, std::int64_t{value} - from.y);
    Box to = from;
    (code == 52 ? to.width : to.height) = value;
    if (from.width != 0 && from.height != 0) scaleWhole(section, object, from, to);
}

void setBoxField(auto& record, std::int32_t code, std::int32_t value) {
    std::int32_t* const fields[] = {&record.sx, &record.sy, &record.width, &record.height};
    *fields[code - kFirstBoxCode] = value;
}

// The field that a code names, cut to its width; nothing for a record that has no such field.
void setProperty(auto& record, std::int32_t code, std::int32_t value) {
    using Record = std::remove_cvref_t<decltype(record)>;
    constexpr bool kText = std::is_base_of_v<TextRecord, Record>;
    constexpr bool kGrid = std::is_same_v<GridRecord, Record>;
    constexpr bool kShape = !kText && requires {
        record.lwidth;
    };
    const auto set = [&](auto& field) {
        field = static_cast<std::remove_reference_t<decltype(field)>>(value);
    };
    if constexpr (kText || kGrid || kShape) {
        if (code == 2) return set(record.fc);
        if (code == 3) return set(record.bc);
    }
    if constexpr (kShape) {
        if (code == 4) return set(record.lwidth);
        if (code == 5) return set(record.lstyle);
    }
    if constexpr (kShape || kText) {
        if (code == 8) return set(record.bmode);
        if constexpr (requires { record.fpat; })
            if (code == 6) return set(record.fpat);
    }
    if constexpr (requires { record.round; }) {
        if (code == 7) return set(record.round);
        if (code == 11) return set(record.cornerMask);
    }
    if constexpr (requires { record.arcMode; }) {
        if (code == 10) return set(record.arcMode);
        if (code == 54) return set(record.startX);
        if (code == 55) return set(record.startY);
        if (code == 56) return set(record.endX);
        if (code == 57) return set(record.endY);
    }
    if constexpr (requires { record.curveKind; }) {
        if (code == 12) return set(record.curveKind);
        if (code == 13) return set(record.closed);
    }
    if constexpr (kText || kGrid) {
        if (code == 22) return set(record.widthRatio);
        if (code == 23) return set(record.fontNo);
        if (code == 26) return set(record.fontSize);
        if (code == 28) return set(record.charPitch);
        if (code == 29) return set(record.bold);
        if (code == 30) return set(record.italic);
    }
    if constexpr (kText) {
        switch (code) {
            case 5:
                return set(record.outlineStyle);
            case 21:
                return set(record.align);
            case 24:
                return set(record.angle);
            case 25:
                return set(record.direction);
            case 27:
                return set(record.linePitch);
            case 31:
                return set(record.underline);
            case 32:
                return set(record.strikeout);
            case 33:
                return set(record.kinsoku);
            case 34:
                return set(record.wordWrap);
            case 35:
                return set(record.lineFeed);
            case 36:
                return set(record.lineSpacing);
            case 37:
                return set(record.outline);
            case 38:
                return set(record.fieldOffsetX);
            case 39:
                return set(record.fieldOffsetY);
            case 41:
                return set(record.indent);
            case 42:
                return set(record.columns);
            case 43:
                return set(record.columnPitch);
        }
    }
}

template <class Record>
std::int32_t alignKind(Document& document, ObjectKind kind, std::int32_t code) {
    SectionSlot& section = document.form.section();
    PageEdit edit(document);
    std::vector<Record*> records;
    const Record* model = nullptr;
    // The topmost object gives the left edge, the leftmost one everything else.
    const auto rank = [&](const Record& record) {
        return code == 50 ? std::tuple(record.sy, record.sx) : std::tuple(record.sx, record.sy);
    };
    for (const PlacedObject& selected : selectedObjects(section)) {
        if (selected.object.kind != kind) continue;
        edit.touchWhole(EditOperation::kChange, selected.object);
        auto* record = section.record<Record>(kind, selected.object.index);
        records.push_back(record);
        if (!model || rank(*record) < rank(*model)) model = record;
    }
    if (records.size() < 2) return kRefused;
    if (!edit.fits()) return BLY_NO_UNDO;
    const Record from = *model;
    const std::int32_t values[] = {from.sx, from.sy, from.width, from.height};
    for (Record* record : records) setBoxField(*record, code, values[code - kFirstBoxCode]);
    edit.finish(true);
    return kDone;
}

}  // namespace

std::int32_t changeSelection(Document& document, std::int32_t code, std::int32_t a, std::int32_t b,
                             bool record) {
    SectionSlot& section = document.form.section();
    const bool sizesStay = code == kMoveCode && document.designer.snapMode < kSnapSize;
    return editSelection(document, record, sizesStay, {code, a}, [&](ObjectRef object) {
        if (code == kMoveCode) return moveObject(document, object, a, b);
        const bool box = code >= kFirstBoxCode && code <= kLastBoxCode;
        if (box && object.kind == GROUP) return setGroupBox(section, object, code, a);
        changeWhole(section, object, [&](auto& changed, std::int32_t) {
            if (!box)
                setProperty(changed, code, a);
            else if constexpr (!requires { changed.pointCount; })
                setBoxField(changed, code, a);
        });
    });
}

std::int32_t scaleSelection(Document& document, const Box& from, const Box& to, bool record) {
    if (from.width == 0 || from.height == 0) throw std::domain_error("scaling from no size");
    return editSelection(document, record, false, {}, [&](ObjectRef object) {
        scaleWhole(document.form.section(), object, from, to);
    });
}

std::int32_t alignSelection(Document& document, std::int32_t kind, std::int32_t code) {
    if (document.designer.selectionCount < 2 || code < kFirstBoxCode || code > kLastBoxCode)
        return kRefused;
    switch (kind) {
        case LINE2:
            return alignKind<Line2Record>(document, LINE2, code);
        case BOX2:
            return alignKind<Box2Record>(document, BOX2, code);
        case TEXT2:
            return alignKind<Text2Record>(document, TEXT2, code);
        case DATA2:
            return alignKind<Data2Record>(document, DATA2, code);
        default:
            return kRefused;
    }
}

}  // namespace ox
