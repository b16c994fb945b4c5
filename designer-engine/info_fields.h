// Which field of an information record is which field of an object's record. One list serves
// storing, reading and comparing; values are cut to the width of the stored field.
#pragma once

#include <cstdint>
#include <type_traits>

#include "engine/form/records.h"
#include "engine/form/units.h"
#include "include/oxedit101.h"

namespace ox {

// The calls of grids and big objects take these fields one by one.
struct GridInfo {
    std::int32_t sx, sy, width, height;
    std::int32_t contentLen;
    std::int32_t fieldNo;
    std::int32_t charPitch;
    std::int32_t bold, italic;
    std::int32_t fontNo;
    std::int32_t size;
    std::int32_t xscale;
    std::int32_t fc, bc;
};

struct BigInfo {
    std::int32_t sx, sy, width, height;
    std::int32_t fixed;
    std::int32_t subtype;
    std::int32_t contentLen;
    std::int32_t fieldNo;
};

static_assert(sizeof(LineInfo) == 44 && sizeof(BoxInfo) == 52 && sizeof(CircleInfo) == 40);
static_assert(sizeof(ArcInfo) == 64 && sizeof(PolygonInfo) == 44);
static_assert(sizeof(TextInfo) == 140 && sizeof(DataInfo) == 144);

// visit(info field, record field) for every pair but the lengths of texts.
template <class Info, class Record, class Visit>
void visitBox(Info& info, Record& record, Visit&& visit) {
    visit(info.sx, record.sx);
    visit(info.sy, record.sy);
    visit(info.width, record.width);
    visit(info.height, record.height);
}

template <class Info, class Record, class Visit>
void visitPen(Info& info, Record& record, Visit&& visit) {
    visit(info.lwidth, record.lwidth);
    visit(info.bmode, record.bmode);
    visit(info.fc, record.fc);
    visit(info.bc, record.bc);
    visit(info.lstyle, record.lstyle);
    visit(info.lcap, record.cap);
}

template <class Info, class Record, class Visit>
void visitLineEnds(Info& info, Record& record, Visit&& visit) {
    visit(info.sarrow, record.startArrow);
    visit(info.sarrowSize, record.startArrowSize);
    visit(info.earrow, record.endArrow);
    visit(info.earrowSize, record.endArrowSize);
}

template <class Visit>
void visitFields(LineInfo& info, Line2Record& record, Visit&& visit) {
    visitBox(info, record, visit);
    visitPen(info, record, visit);
    visitLineEnds(info, record, visit);
}

template <class Visit>
void visitFields(BoxInfo& info, Box2Record& record, Visit&& visit) {
    visitBox(info, record, visit);
    visitPen(info, record, visit);
    visit(info.fpat, record.fpat);
    visit(info.round, record.round);
    visit(info.roundPos, record.cornerMask);
    visit(info.ljoin, record.join);
}

template <class Visit>
void visitFields(CircleInfo& info, Circle2Record& record, Visit&& visit) {
    visitBox(info, record, visit);
    visitPen(info, record, visit);
    visit(info.fpat, record.fpat);
}

template <class Visit>
void visitFields(ArcInfo& info, Arc2Record& record, Visit&& visit) {
    visitBox(info, record, visit);
    visitPen(info, record, visit);
    visit(info.fpat, record.fpat);
    visit(info.arcMode, record.arcMode);
    visit(info.x1, record.startX);
    visit(info.y1, record.startY);
    visit(info.x2, record.endX);
    visit(info.y2, record.endY);
    visit(info.ljoin, record.join);
}

template <class Visit>
void visitFields(PolygonInfo& info, Polygon2Record& record, Visit&& visit) {
    visitPen(info, record, visit);
    visitLineEnds(info, record, visit);
    visit(info.fpat, record.fpat);
    visit(info.curve, record.curveKind);
    visit(info.closed, record.closed);
    visit(info.ljoin, record.join);
}

// What texts and data fields share.
template <class Info, class Record, class Visit>
void visitTextFields(Info& info, Record& record, Visit&& visit) {
    visitBox(info, record, visit);
    visit(info.fc, record.fc);
    visit(info.bc, record.bc);
    visit(info.bmode, record.bmode);
    visit(info.fpat, record.fpat);
    visit(info.align, record.align);
    visit(info.xscale, record.widthRatio);
    visit(info.fontNo, record.fontNo);
    visit(info.angle, record.angle);
    visit(info.direction, record.direction);
    visit(info.size, record.fontSize);
    visit(info.linePitch, record.linePitch);
    visit(info.charPitch, record.charPitch);
    visit(info.indent, record.indent);
    visit(info.bold, record.bold);
    visit(info.italic, record.italic);
    visit(info.underline, record.underline);
    visit(info.strike, record.strikeout);
    visit(info.kinsoku, record.kinsoku);
    visit(info.wordWrap, record.wordWrap);
    visit(info.lineFeed, record.lineFeed);
    visit(info.outline, record.outline);
    visit(info.columns, record.columns);
    visit(info.columnGap, record.columnPitch);
    visit(info.lineDistance, record.lineSpacing);
    visit(info.offsetX, record.fieldOffsetX);
    visit(info.offsetY, record.fieldOffsetY);
    visit(info.olWidth, record.outlineWidth);
    visit(info.olColor, record.outlineColor);
    visit(info.olStyle, record.outlineStyle);
    visit(info.olCap, record.outlineCap);
    visit(info.olJoin, record.outlineJoin);
}

template <class Visit>
void visitFields(TextInfo& info, Text2Record& record, Visit&& visit) {
    visitTextFields(info, record, visit);
}

template <class Visit>
void visitFields(DataInfo& info, Data2Record& record, Visit&& visit) {
    visitTextFields(info, record, visit);
    visit(info.fieldNo, record.fieldNo);
}

template <class Visit>
void visitFields(GridInfo& info, GridRecord& record, Visit&& visit) {
    visitBox(info, record, visit);
    visit(info.fieldNo, record.fieldNo);
    visit(info.charPitch, record.charPitch);
    visit(info.bold, record.bold);
    visit(info.italic, record.italic);
    visit(info.fontNo, record.fontNo);
    visit(info.size, record.fontSize);
    visit(info.xscale, record.widthRatio);
    visit(info.fc, record.fc);
    visit(info.bc, record.bc);
}

template <class Visit>
void visitFields(BigInfo& info, BigRecord& record, Visit&& visit) {
    visitBox(info, record, visit);
    visit(info.fixed, record.fixed);
    visit(info.subtype, record.bigKind);
    visit(info.fieldNo, record.fieldNo);
}

template <class Info>
inline constexpr RecordKind kKindOf = DRAW_LIST;  // each information record names its own below
template <>
inline constexpr RecordKind kKindOf<LineInfo> = LINE2;
template <>
inline constexpr RecordKind kKindOf<BoxInfo> = BOX2;
template <>
inline constexpr RecordKind kKindOf<CircleInfo> = CIRCLE2;
template <>
inline constexpr RecordKind kKindOf<ArcInfo> = ARC2;
template <>
inline constexpr RecordKind kKindOf<PolygonInfo> = POLYGON2;
template <>
inline constexpr RecordKind kKindOf<TextInfo> = TEXT2;
template <>
inline constexpr RecordKind kKindOf<DataInfo> = DATA2;
template <>
inline constexpr RecordKind kKindOf<GridInfo> = GRID;
template <>
inline constexpr RecordKind kKindOf<BigInfo> = BIG;
template <class Info>
using RecordOf = RecordOfKind<kKindOf<Info>>;

template <class Info>
void storeInfo(Info info, RecordOf<Info>& record) {
    visitFields(info, record, [](const auto& value, auto& stored) {
        stored = static_cast<std::remove_reference_t<decltype(stored)>>(value);
    });
}

template <class Info>
RecordOf<Info> newRecord(const Info& info) {
    RecordOf<Info> record{};
    storeInfo(info, record);
    return record;
}

// 16-bit fields keep their sign, 8-bit fields have none.
template <class Info>
void readInfo(const RecordOf<Info>& record, Info& info) {
    RecordOf<Info> copy = record;
    visitFields(info, copy, [](auto& value, const auto& stored) {
        value = static_cast<std::remove_reference_t<decltype(value)>>(stored);
    });
}

template <class Info>
bool infoDiffers(Info info, RecordOf<Info> record) {
    bool differs = false;
    visitFields(info, record, [&](const auto& value, const auto& stored) {
        differs |= static_cast<std::remove_cvref_t<decltype(stored)>>(value) != stored;
    });
    return differs;
}

// A box drawn from right to left or upwards. A line keeps its direction.
template <class Info>
void turnRound(Info& info) {
    for (std::int32_t* length : {&info.sx, &info.sy, &info.width, &info.height})
        *length = nearForm(*length);
    if constexpr (!std::is_same_v<Info, LineInfo>) {
        if (info.width < 0) {
            info.sx += info.width;
            info.width = -info.width;
        }
        if (info.height < 0) {
            info.sy += info.height;
            info.height = -info.height;
        }
    }
}

template <class Info>
RecordOf<Info> newRecord(const Info& info, const ExtendedDrawAttributes& look) {
    RecordOf<Info> record = newRecord(info);
    record.attributes = look;
    return record;
}

}  // namespace ox
