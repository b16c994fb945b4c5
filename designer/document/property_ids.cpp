/*
 * Finds the int inside an ObjectRecord that holds a property, and tells which kinds of object have
 * which properties. Reading, writing and copying of single numbers go through valueOf, which picks
 * the place by id and, for a few ids, by record.kind, so the kind must be right beforehand.
 * valueOf gives a place even where the kind lacks the property; propertyApplies alone knows about
 * that, and the other functions don't ask it. Effects and field text are more than one number, so
 * only copyProperty handles them.
 */
#include "designer/document/property_ids.h"

#include <algorithm>
#include <initializer_list>

namespace designer {
namespace {

using Id = PropertyId;

constexpr bool among(Id id, std::initializer_list<Id> ids) {
    return std::ranges::find(ids, id) != ids.end();
}
// Compares the enum's numbers, both ends included, so the ranges below depend on the numbering in
// the header: kX to kHeight is 50 to 53. A new id numbered inside a range joins it unasked.
constexpr bool between(Id id, Id first, Id last) {
    return id >= first && id <= last;
}

// Where the record has the value of a property; null for those with more than one.
template <class Record>
auto valueOf(Record& record, Id id) -> decltype(&record.sx) {
    // The return type follows the constness of the record, so this one switch serves reading
    // through const int* and writing through int*.
    auto& look = record.look;
    auto& text = record.text;
    const bool isText = record.kind == ObjectKind::kText || isTextField(record.kind);
    switch (id) {
        case Id::kForeColor:
            return &look.foreColor;
        case Id::kBackColor:
            return &look.backColor;
        case Id::kLineWidth:
            return &strokeOf(record, record.kind).width;
        case Id::kLineStyle:
            // A text or text field has the style of its outline here, another kind that of the
            // stroke strokeOf picks for it.
            return isText ? &text.outlineStroke.style : &strokeOf(record, record.kind).style;
        case Id::kFillPattern:
            return isText ? &look.textFillPattern : &look.fillPattern;
        case Id::kRoundSize:
            return &look.roundSize;
        case Id::kBackMode:
            return &look.backMode;
        case Id::kArcMode:
            return &look.arcMode;
        case Id::kRoundPoint:
            return &look.roundPoint;
        case Id::kPolyMode:
            return &look.polyMode;
        case Id::kPolyClose:
            return &look.polyClose;
        case Id::kTextAlign:
            return &text.textAlign;
        case Id::kFontScale:
            return &text.fontScale;
        case Id::kFontNo:
            return &text.fontNo;
        case Id::kFontAngle:
            return &text.fontAngle;
        case Id::kTextAngle:
            return &text.textAngle;
        case Id::kFontSize:
            return &text.fontSize;
        case Id::kLinePitch:
            return &text.linePitch;
        case Id::kCharPitch:
            return &text.charPitch;
        case Id::kBold:
            return &text.bold;
        case Id::kItalic:
            return &text.italic;
        case Id::kUnderline:
            return &text.underline;
        case Id::kDeleteline:
            return &text.deleteline;
        case Id::kKinsoku:
            return &text.kinsoku;
        case Id::kWordWrap:
            return &text.wordWrap;
        case Id::kLineFeed:
            return &text.lineFeed;
        case Id::kLineDistance:
            return &text.lineDistance;
        case Id::kOutline:
            return &text.outline;
        case Id::kFieldOffsetX:
            return &text.fieldOffsetX;
        case Id::kFieldOffsetY:
            return &text.fieldOffsetY;
        case Id::kIndent:
            return &text.indent;
        case Id::kColumns:
            return &text.columns;
        case Id::kColumnPitch:
            return &text.columnPitch;
        case Id::kX:
            return &record.sx;
        case Id::kY:
            return &record.sy;
        case Id::kWidth:
            return &record.width;
        case Id::kHeight:
            return &record.height;
        case Id::kX1:
            return &record.x1;
        case Id::kY1:
            return &record.y1;
        case Id::kX2:
            return &record.x2;
        case Id::kY2:
            return &record.y2;
        case Id::kFieldText:
        case Id::kEffects:
            return nullptr;
    }
    // Reached by a number outside the enum, which is treated as having no place.
    return nullptr;
}

}  // namespace

bool propertyApplies(ObjectKind kind, PropertyId id) {
    const bool frame = between(id, Id::kX, Id::kHeight);
    const bool colors = among(id, {Id::kForeColor, Id::kBackColor});
    const bool shape = frame || colors || id == Id::kEffects ||
                       among(id, {Id::kLineWidth, Id::kLineStyle, Id::kBackMode});
    const bool filled = shape || id == Id::kFillPattern;
    // Texts take kLineStyle but not kLineWidth: its number 4 is neither within 21 to 43 nor in the
    // list.
    const bool text = frame || colors || between(id, Id::kTextAlign, Id::kColumnPitch) ||
                      among(id, {Id::kLineStyle, Id::kFillPattern, Id::kBackMode, Id::kEffects});
    switch (kind) {
        case ObjectKind::kGrid:
            return frame || colors ||
                   among(id, {Id::kFontScale, Id::kFontNo, Id::kFontSize, Id::kCharPitch, Id::kBold,
                              Id::kItalic});
        case ObjectKind::kBarcode:
        case ObjectKind::kImage:
        case ObjectKind::kGraph:
            return frame;
        case ObjectKind::kLine:
            return shape;
        case ObjectKind::kBox:
            return filled || among(id, {Id::kRoundSize, Id::kRoundPoint});
        case ObjectKind::kCircle:
            return filled;
        case ObjectKind::kArc:
            return filled || id == Id::kArcMode || between(id, Id::kX1, Id::kY2);
        case ObjectKind::kPolygon:
            // The frame is taken out again: kX is in filled by way of shape, yet a polygon answers
            // false for it and true for kFillPattern.
            return (filled && !frame) || among(id, {Id::kPolyMode, Id::kPolyClose});
        case ObjectKind::kText:
            return text;
        case ObjectKind::kField:
        case ObjectKind::kSelectButton:
            return text || id == Id::kFieldText;
        default:
            // Groups, several objects and an empty selection end here: they have none of the
            // properties.
            return false;
    }
}

int propertyValue(const ObjectRecord& record, PropertyId id) {
    const int* value = valueOf(record, id);
    // A 0 can be the real value or mean that the id has no single place.
    return value ? *value : 0;
}

void setPropertyValue(ObjectRecord& record, PropertyId id, int value) {
    if (int* place = valueOf(record, id)) *place = value;
}

void copyProperty(const ObjectRecord& from, ObjectRecord& to, PropertyId id) {
    if (id == PropertyId::kEffects) {
        to.look.effects = from.look.effects;
    } else if (id == PropertyId::kFieldText) {
        // The target keeps its own number while the rest of its field is replaced: copying from
        // field 3 to field 7 leaves it 7.
        const int number = to.field.fieldNo;
        to.field = from.field;
        to.field.fieldNo = number;
    } else {
        // Each side finds the place by its own kind: kLineStyle from a box to a text is read from
        // the box's stroke and written to the text's outlineStroke.
        setPropertyValue(to, id, propertyValue(from, id));
    }
}

}  // namespace designer
