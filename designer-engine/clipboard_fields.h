// The order of an object's fields on its line. Writer and reader walk the same lists:
//     line.number(field)              a number as it is stored
//     line.box(sx, sy, width, height) four disguised numbers
//     line.length(field)              the length of the text or the number of points
#pragma once

#include "engine/form/records.h"

namespace ox {

template <class Line, class... Field>
void numbers(Line& line, Field&... field) {
    (line.number(field), ...);
}

template <class Line, class Record>
void boxFields(Line& line, Record& record) {
    line.box(record.sx, record.sy, record.width, record.height);
}

template <class Line, class Attributes>
void attributeFields(Line& line, Attributes& a) {
    numbers(line, a.gradColors, a.gradShade, a.gradVariant, a.shadowOn, a.effectOn, a.texHue,
            a.texLightness, a.texSaturation, a.textTransform, a.transformDegree, a.frameDepth,
            a.frameStyle, a.frameSize, a.frameFlat, a.gradColor1, a.gradColor2, a.shadowType,
            a.shadowSize, a.shadowSlant, a.shadowTransparency, a.shadowColor, a.shadowDx,
            a.shadowDy, a.shadowSoftEdge, a.effectKind, a.extrudeColors, a.extrudeDx, a.extrudeDy,
            a.extrudeColor1, a.extrudeColor2, a.softEdgeSize);
}

// Fields that objects of the first generation have as well.
template <class Line>
void commonFields(Line& line, LineRecord& r) {
    boxFields(line, r);
    numbers(line, r.lwidth, r.bmode, r.fc, r.bc);
}

template <class Line>
void commonFields(Line& line, BoxRecord& r) {
    boxFields(line, r);
    numbers(line, r.lwidth, r.bmode, r.fpat, r.round, r.cornerMask, r.fc, r.bc);
}

template <class Line>
void commonFields(Line& line, CircleRecord& r) {
    boxFields(line, r);
    numbers(line, r.lwidth, r.bmode, r.fpat, r.fc, r.bc);
}

template <class Line>
void commonFields(Line& line, ArcRecord& r) {
    boxFields(line, r);
    numbers(line, r.startX, r.startY, r.endX, r.endY, r.lwidth, r.bmode, r.fpat, r.arcMode, r.fc,
            r.bc);
}

template <class Line>
void commonFields(Line& line, TextRecord& r) {
    numbers(line, r.fontNo, r.bmode, r.fpat, r.align, r.widthRatio, r.angle, r.direction,
            r.fontSize, r.linePitch, r.charPitch, r.bold, r.italic, r.underline, r.strikeout,
            r.kinsoku, r.wordWrap, r.lineFeed, r.outline, r.lineSpacing);
    boxFields(line, r);
    numbers(line, r.fc, r.bc, r.fieldOffsetX, r.fieldOffsetY);
    line.length(r.textLen);
}

template <class Line>
void fields(Line& line, Line2Record& r) {
    commonFields(line, static_cast<LineRecord&>(r));
    numbers(line, r.lstyle, r.cap, r.startArrow, r.startArrowSize, r.endArrow, r.endArrowSize);
    attributeFields(line, r.attributes);
}

template <class Line>
void fields(Line& line, Box2Record& r) {
    commonFields(line, static_cast<BoxRecord&>(r));
    numbers(line, r.lstyle, r.cap, r.join);
    attributeFields(line, r.attributes);
}

template <class Line>
void fields(Line& line, Circle2Record& r) {
    commonFields(line, static_cast<CircleRecord&>(r));
    numbers(line, r.lstyle, r.cap);
    attributeFields(line, r.attributes);
}

template <class Line>
void fields(Line& line, Arc2Record& r) {
    commonFields(line, static_cast<ArcRecord&>(r));
    numbers(line, r.lstyle, r.cap, r.join);
    attributeFields(line, r.attributes);
}

// Its box is not disguised; the points follow.
template <class Line>
void fields(Line& line, Polygon2Record& r) {
    numbers(line, r.sx, r.sy, r.width, r.height, r.curveKind, r.closed, r.lwidth, r.bmode, r.fpat,
            r.fc, r.bc);
    line.length(r.pointCount);
    numbers(line, r.lstyle, r.cap, r.join, r.startArrow, r.startArrowSize, r.endArrow,
            r.endArrowSize);
    attributeFields(line, r.attributes);
}

template <class Line, class Record>
void letterFields(Line& line, Record& r) {
    numbers(line, r.indent, r.columns, r.columnPitch, r.outlineWidth, r.outlineColor,
            r.outlineStyle, r.outlineCap, r.outlineJoin);
    attributeFields(line, r.attributes);
}

template <class Line>
void fields(Line& line, Text2Record& r) {
    commonFields(line, static_cast<TextRecord&>(r));
    letterFields(line, r);
    line.number(r.unicode);
}

template <class Line>
void fields(Line& line, Data2Record& r) {
    commonFields(line, static_cast<TextRecord&>(r));
    line.number(r.fieldNo);
    letterFields(line, r);
}

template <class Line>
void fields(Line& line, GridRecord& r) {
    line.number(r.fontNo);
    boxFields(line, r);
    line.length(r.textLen);
    numbers(line, r.fieldNo, r.charPitch, r.bold, r.italic, r.fontSize, r.widthRatio, r.fc, r.bc);
}

template <class Line>
void fields(Line& line, BigRecord& r) {
    boxFields(line, r);
    line.length(r.textLen);
    numbers(line, r.fieldNo, r.fixed, r.bigKind);
}

template <class Line>
void fields(Line& line, GroupRecord& r) {
    line.length(r.num);
    boxFields(line, r);
}

}  // namespace ox
