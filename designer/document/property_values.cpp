/*
 * Reads and writes single properties of a record by their engine id. Both public functions share
 * valueOf, which turns the id into a pointer to the int that holds it, so they can't disagree
 * about the place. For line style, line width, fill pattern and back mode the place depends on
 * record.kind; set the kind first, or the value lands in a member that belongs to another kind.
 */
#include "designer/document/property_values.h"

namespace designer {
namespace {

using Id = PropertyId;

// Null for what is no value of the record.
template <class Record>
auto valueOf(Record& record, Id id) -> decltype(&record.sx) {
    // Works for const and mutable records alike, since the return type is taken from &record.sx.
    auto& look = record.look;
    auto& text = record.text;
    const bool isText = hasText(record.kind);
    switch (id) {
        case Id::kForeColour:
            return &look.foreColour;
        case Id::kBackColour:
            return &look.backColour;
        case Id::kLineWidth:
            return &strokeOf(record, record.kind).width;
        case Id::kLineStyle:
            return isText ? &text.outlineStroke.style : &strokeOf(record, record.kind).style;
        case Id::kFillPattern:
            // Texts have a fill pattern of their own beside that of shapes, so a record can hold
            // both, and changing one leaves the other.
            return isText ? &look.textFillPattern : &look.fillPattern;
        case Id::kRoundSize:
            return &look.roundSize;
        case Id::kBackMode:
            // An image has its back mode with its other image data; the remaining kinds share the
            // one in look.
            return record.kind == ObjectKind::kImage ? &record.image.backMode : &look.backMode;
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
        case Id::kMove:
            // A move is no stored number, so reading it gives 0 and setting it does nothing.
            return nullptr;
    }
    return nullptr;
}

}  // namespace

int propertyValue(const ObjectRecord& record, PropertyId id) {
    const int* value = valueOf(record, id);
    return value ? *value : 0;
}

void setPropertyValue(ObjectRecord& record, PropertyId id, int value) {
    // An id without a place is passed over silently, so a caller can hand in a mixed list of ids
    // without sorting it first.
    if (int* place = valueOf(record, id)) *place = value;
}

}  // namespace designer
