// The properties that panel, menus and dialogs change one by one, and which objects have them.
#pragma once

#include <cstdint>

#include "designer/document/object_record.h"

namespace designer {

// The numbers are those of blyObjectsChangeInfo, but for the last two.
enum class PropertyId : std::int32_t {
    kForeColor = 2,
    kBackColor = 3,
    kLineWidth = 4,  // strokeOf(record, kind).width
    kLineStyle = 5,
    kFillPattern = 6,
    kRoundSize = 7,
    kBackMode = 8,
    kArcMode = 10,
    kRoundPoint = 11,
    kPolyMode = 12,
    kPolyClose = 13,
    kTextAlign = 21,
    kFontScale = 22,
    kFontNo = 23,
    kFontAngle = 24,
    kTextAngle = 25,
    kFontSize = 26,
    kLinePitch = 27,
    kCharPitch = 28,
    kBold = 29,
    kItalic = 30,
    kUnderline = 31,
    kDeleteline = 32,
    kKinsoku = 33,
    kWordWrap = 34,
    kLineFeed = 35,
    kLineDistance = 36,
    kOutline = 37,
    kFieldOffsetX = 38,
    kFieldOffsetY = 39,
    kIndent = 41,
    kColumns = 42,
    kColumnPitch = 43,
    kX = 50,
    kY = 51,
    kWidth = 52,
    kHeight = 53,
    kX1 = 54,
    kY1 = 55,
    kX2 = 56,
    kY2 = 57,
    kFieldText = 58,  // name, mask, expression, query and keyword of a text field
    kEffects = 100,
};

// Whether a single object of the kind has the property.
bool propertyApplies(ObjectKind kind, PropertyId id);
// The record's value of a property; 0 for the last two.
int propertyValue(const ObjectRecord& record, PropertyId id);
void setPropertyValue(ObjectRecord& record, PropertyId id, int value);  // not the last two
void copyProperty(const ObjectRecord& from, ObjectRecord& to, PropertyId id);

}  // namespace designer
