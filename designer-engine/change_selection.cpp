#include "designer-engine/change_selection.h"

#include <algorithm>
#include <stdexcept>
#include <tuple>
#include <vector>

#include "designer-engine/call.h"
#include "designer-engine/canvas_grid.h"
#include "designer-engine/grid_columns.h"
#include "designer-engine/page_edit.h"
#include "designer-engine/polygon_points.h"
#include "designer-engine/selection.h"

namespace ox {
namespace {

constexpr std::int32_t kSnapPlace = 3;  // snap modes from which a move is rounded
constexpr std::int32_t kSnapSize = 4;

constexpr PropertyValue kNoProperty[1] = {};  // of steps that move or scale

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

// The top-level objects that take the value.
std::vector<PlacedObject> changedBy(const SectionSlot& section, const PropertyValue& property) {
    std::vector<PlacedObject> selected = selectedObjects(section);
    // What a group holds would lose its places in it for good.
    if (property.value == 0 &&
        (property.id == PropertyId::kWidth || property.id == PropertyId::kHeight))
        std::erase_if(selected,
                      [](const PlacedObject& placed) { return placed.object.kind == GROUP; });
    return selected;
}

// One step over the whole selection: change(object, property) for each top-level object, with one
// property after the other.
template <class Change>
std::int32_t editSelection(FormDocument& document, std::span<const PropertyValue> properties,
                           bool record, bool keepEffects, Change&& change) {
    if (document.designer.selectionCount < 1) return kRefused;
    const SectionSlot& section = document.form.section();
    if (std::ranges::all_of(properties, [&](const PropertyValue& property) {
            return changedBy(section, property).empty();
        }))
        return kRefused;
    PageEdit edit(document);
    for (const PlacedObject& selected : selectedObjects(section))
        edit.touchWhole(EditOperation::kChange, selected.object);
    if (record && !edit.fits()) return BLY_NO_UNDO;
    for (const PropertyValue& property : properties) {
        // Anew for each: grids may have got other records from the one before.
        const std::vector<PlacedObject> changed = changedBy(section, property);
        GridColumns columns;
        for (const PlacedObject& placed : changed) columns.add(section, placed.object);
        for (const PlacedObject& placed : changed) change(placed.object, property);
        if (!columns.follow(document, edit, property.id, property.value) && record)
            return BLY_NO_UNDO;
    }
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
void snapToCanvasGrid(const FormModel& form, bool size, auto& record, std::int32_t records) {
    if constexpr (requires { record.pointCount; }) {
        record.pointX[0] = snapToCanvasGridX(form, record.pointX[0]);
        record.pointY[0] = snapToCanvasGridY(form, record.pointY[0]);
        changeOffsets(record, records, [&](std::int32_t& x, std::int32_t& y) {
            if (!size) return;
            x = snapToCanvasGridX(form, x);
            y = snapToCanvasGridY(form, y);
        });
    } else {
        record.sx = snapToCanvasGridX(form, record.sx);
        record.sy = snapToCanvasGridY(form, record.sy);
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
            record.width = snapToCanvasGridX(form, record.width);
            record.height = snapToCanvasGridY(form, record.height);
        }
    }
}

void moveObject(FormDocument& document, ObjectRef object, std::int32_t dx, std::int32_t dy) {
    FormModel& form = document.form;
    SectionSlot& section = form.section();
    const std::int32_t mode = document.designer.snapMode;
    if (object.kind != GROUP || mode < kSnapPlace) {
        moveWhole(section, object, dx, dy);
        if (mode >= kSnapPlace)
            visitObject(section, object.kind, object.index, [&](auto& record) {
                snapToCanvasGrid(form, mode >= kSnapSize, record,
                                 section.recordRun(object.kind, object.index));
            });
        return;
    }
    // What a group holds goes as far as its box, or the two would drift apart.
    const auto& group = *section.record<GroupRecord>(GROUP, object.index);
    const std::int32_t toX = snapToCanvasGridX(form, wrapped(std::int64_t{group.sx} + dx));
    const std::int32_t toY = snapToCanvasGridY(form, wrapped(std::int64_t{group.sy} + dy));
    moveWhole(section, object, std::int64_t{toX} - group.sx, std::int64_t{toY} - group.sy);
}

// What has no width, as a group of upright lines, can only be made wider whole: everything in it
// reaches from one side to the other. The same holds for heights.
void scaleWhole(SectionSlot& section, ObjectRef object, const Box& from, const Box& to) {
    const auto sizeX = [&](std::int64_t value) {
        return from.width == 0 ? to.width : wrapped(value * to.width / from.width);
    };
    const auto sizeY = [&](std::int64_t value) {
        return from.height == 0 ? to.height : wrapped(value * to.height / from.height);
    };
    const auto placeX = [&](std::int64_t x) {
        return from.width == 0 ? to.x : wrapped(std::int64_t{to.x} + sizeX(x - from.x));
    };
    const auto placeY = [&](std::int64_t y) {
        return from.height == 0 ? to.y : wrapped(std::int64_t{to.y} + sizeY(y - from.y));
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
void setGroupBox(SectionSlot& section, ObjectRef object, PropertyId id, std::int32_t value) {
    const Box from = boxOf(*section.record<GroupRecord>(GROUP, object.index));
    if (id == PropertyId::kX) return moveWhole(section, object, std::int64_t{value} - from.x, 0);
    if (id == PropertyId::kY) return moveWhole(section, object, 0, std::int64_t{value} - from.y);
    Box to = from;
    (id == PropertyId::kWidth ? to.width : to.height) = value;
    scaleWhole(section, object, from, to);
}

// A property of the frame.
auto& frameField(auto& record, PropertyId id) {
    switch (id) {
        case PropertyId::kX:
            return record.sx;
        case PropertyId::kY:
            return record.sy;
        case PropertyId::kWidth:
            return record.width;
        default:
            return record.height;
    }
}

// use(field) with the field of the record that holds the property; nothing when it has none.
void visitProperty(auto& record, PropertyId id, auto&& use) {
    using Id = PropertyId;
    using Record = std::remove_cvref_t<decltype(record)>;
    constexpr bool kText = std::is_base_of_v<TextRecord, Record>;
    constexpr bool kGrid = std::is_same_v<GridRecord, Record>;
    constexpr bool kShape = !kText && requires {
        record.lwidth;
    };
    if constexpr (kText || kGrid || kShape) {
        if (id == Id::kForeColour) return use(record.fc);
        if (id == Id::kBackColour) return use(record.bc);
    }
    if constexpr (kShape) {
        if (id == Id::kLineWidth) return use(record.lwidth);
        if (id == Id::kLineStyle) return use(record.lstyle);
    }
    if constexpr (kShape || kText) {
        if (id == Id::kBackMode) return use(record.bmode);
        if constexpr (requires { record.fpat; })
            if (id == Id::kFillPattern) return use(record.fpat);
    }
    if constexpr (requires { record.round; }) {
        if (id == Id::kRoundSize) return use(record.round);
        if (id == Id::kRoundPoint) return use(record.cornerMask);
    }
    if constexpr (requires { record.arcMode; }) {
        if (id == Id::kArcMode) return use(record.arcMode);
        if (id == Id::kX1) return use(record.startX);
        if (id == Id::kY1) return use(record.startY);
        if (id == Id::kX2) return use(record.endX);
        if (id == Id::kY2) return use(record.endY);
    }
    if constexpr (requires { record.curveKind; }) {
        if (id == Id::kPolyMode) return use(record.curveKind);
        if (id == Id::kPolyClose) return use(record.closed);
    }
    if constexpr (kText || kGrid) {
        if (id == Id::kFontScale) return use(record.widthRatio);
        if (id == Id::kFontNo) return use(record.fontNo);
        if (id == Id::kFontSize) return use(record.fontSize);
        if (id == Id::kCharPitch) return use(record.charPitch);
        if (id == Id::kBold) return use(record.bold);
        if (id == Id::kItalic) return use(record.italic);
    }
    if constexpr (std::is_same_v<Record, Data2Record>) {
        // These bytes are what makes a select button and what it looks like.
        const bool inButton = id == Id::kDeleteline || id == Id::kKinsoku || id == Id::kWordWrap ||
                              id == Id::kLineFeed || id == Id::kOutline;
        if (inButton && isSelectButton(record)) return;
    }
    if constexpr (kText) {
        switch (id) {
            case Id::kLineStyle:
                return use(record.outlineStyle);
            case Id::kTextAlign:
                return use(record.align);
            case Id::kFontAngle:
                return use(record.angle);
            case Id::kTextAngle:
                return use(record.direction);
            case Id::kLinePitch:
                return use(record.linePitch);
            case Id::kUnderline:
                return use(record.underline);
            case Id::kDeleteline:
                return use(record.strikeout);
            case Id::kKinsoku:
                return use(record.kinsoku);
            case Id::kWordWrap:
                return use(record.wordWrap);
            case Id::kLineFeed:
                return use(record.lineFeed);
            case Id::kLineDistance:
                return use(record.lineSpacing);
            case Id::kOutline:
                return use(record.outline);
            case Id::kFieldOffsetX:
                return use(record.fieldOffsetX);
            case Id::kFieldOffsetY:
                return use(record.fieldOffsetY);
            case Id::kIndent:
                return use(record.indent);
            case Id::kColumns:
                return use(record.columns);
            case Id::kColumnPitch:
                return use(record.columnPitch);
            default:
                return;
        }
    }
}

// The value is cut to the width of its field.
void setProperty(auto& record, PropertyId id, std::int32_t value) {
    if constexpr (std::is_same_v<std::remove_cvref_t<decltype(record)>, Data2Record>) {
        Data2Record changed = record;
        changed.wordWrap = static_cast<std::uint8_t>(value);
        if (id == PropertyId::kWordWrap && isSelectButton(changed)) return;
    }
    visitProperty(record, id, [&](auto& field) {
        field = static_cast<std::remove_reference_t<decltype(field)>>(value);
    });
}

// The object, or what a group holds.
void addMembers(const SectionSlot& section, ObjectRef object, std::vector<ObjectRef>& members) {
    if (object.kind != GROUP) return members.push_back(object);
    for (const ObjectRef& member : section.members(object.index))
        addMembers(section, member, members);
}

template <class Record>
std::int32_t alignKind(FormDocument& document, RecordKind kind, PropertyId id) {
    SectionSlot& section = document.form.section();
    PageEdit edit(document);
    std::vector<Record*> records;
    const Record* model = nullptr;
    // The topmost object gives the left edge, the leftmost one everything else.
    const auto rank = [&](const Record& record) {
        return id == PropertyId::kX ? std::tuple(record.sy, record.sx)
                                    : std::tuple(record.sx, record.sy);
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
    const std::int32_t value = frameField(*model, id);
    for (Record* record : records) frameField(*record, id) = value;
    edit.finish(true);
    return kDone;
}

}  // namespace

std::int32_t changeSelection(FormDocument& document, std::span<const PropertyValue> properties,
                             bool record) {
    SectionSlot& section = document.form.section();
    const auto change = [&](ObjectRef object, const PropertyValue& property) {
        if (isOfFrame(property.id) && object.kind == GROUP)
            return setGroupBox(section, object, property.id, property.value);
        changeWhole(section, object, [&](auto& changed, std::int32_t) {
            if (!isOfFrame(property.id))
                setProperty(changed, property.id, property.value);
            else if constexpr (!requires { changed.pointCount; })
                frameField(changed, property.id) = property.value;
        });
    };
    return editSelection(document, properties, record, false, change);
}

std::int32_t moveSelection(FormDocument& document, std::int32_t dx, std::int32_t dy, bool record) {
    const bool sizesStay = document.designer.snapMode < kSnapSize;
    return editSelection(
        document, kNoProperty, record, sizesStay,
        [&](ObjectRef object, const PropertyValue&) { moveObject(document, object, dx, dy); });
}

SelectionLook lookOfSelection(const FormDocument& document) {
    const SectionSlot& section = document.form.section();
    std::vector<ObjectRef> members;
    for (const PlacedObject& selected : selectedObjects(section))
        addMembers(section, selected.object, members);
    // What shapes have for fill and line are letters and their outline in texts.
    std::ranges::stable_partition(members, [](const ObjectRef& member) {
        return member.kind != TEXT2 && member.kind != DATA2;
    });
    SelectionLook look;
    std::vector<PropertyId> missing;
    for (auto id = static_cast<std::int32_t>(PropertyId::kForeColour);
         id <= static_cast<std::int32_t>(PropertyId::kY2); ++id)
        missing.push_back(static_cast<PropertyId>(id));
    for (const ObjectRef& member : members)
        visitObject(section, member.kind, member.index, [&](const auto& record) {
            std::erase_if(missing, [&](PropertyId id) {
                bool found = false;
                visitProperty(record, id, [&](const auto& field) {
                    const std::optional<std::int32_t> font = firstColumnFont(section, member, id);
                    look.values.push_back({id, font.value_or(static_cast<std::int32_t>(field))});
                    found = true;
                    if constexpr (requires { record.attributes; })
                        if (id == PropertyId::kFillPattern) look.fillEffects = record.attributes;
                });
                return found;
            });
        });
    return look;
}

std::int32_t scaleSelection(FormDocument& document, const Box& from, const Box& to, bool record) {
    if (from.width == 0 || from.height == 0) throw std::domain_error("scaling from no size");
    return editSelection(document, kNoProperty, record, false,
                         [&](ObjectRef object, const PropertyValue&) {
                             scaleWhole(document.form.section(), object, from, to);
                         });
}

std::int32_t alignSelection(FormDocument& document, std::int32_t kind, PropertyId id) {
    if (document.designer.selectionCount < 2 || !isOfFrame(id)) return kRefused;
    switch (kind) {
        case LINE2:
            return alignKind<Line2Record>(document, LINE2, id);
        case BOX2:
            return alignKind<Box2Record>(document, BOX2, id);
        case TEXT2:
            return alignKind<Text2Record>(document, TEXT2, id);
        case DATA2:
            return alignKind<Data2Record>(document, DATA2, id);
        default:
            return kRefused;
    }
}

}  // namespace ox
