// The properties of objects that can be changed one by one. blyObjectsChangeInfo takes their
// numbers, and include/oxedit101.h lists them for its callers.
#pragma once

#include <cstdint>

namespace ox {

enum class PropertyId : std::int32_t {
    kMove = 1,  // the one with two values: by how much
    kForeColour = 2,
    kBackColour = 3,
    kLineWidth = 4,
    kLineStyle = 5,  // of texts: that of their outline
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
    kX1 = 54,  // start and end of an arc
    kY1 = 55,
    kX2 = 56,
    kY2 = 57,
};

constexpr bool isOfFrame(PropertyId id) {
    return id >= PropertyId::kX && id <= PropertyId::kHeight;
}

}  // namespace ox
