// The pen, brush and colours of the free drawing calls, as settings made them. They are selected
// into the device when they change and again at the start of every page. The font is not here: the
// text drawers select theirs for each text.
#pragma once

#include <cstdint>
#include <string>

#include "platform/types.h"

namespace ox {

struct Job;

// The font of free text, as last set by oxSetFont.
struct FreeFont {
    std::string face;  // code page 932
    std::int32_t size = 0;
    std::int32_t bold = 0;
    std::int32_t italic = 0;
    std::int32_t widthPercent = 100;
    std::int32_t angle = 0;
};

// Attributes of the free drawing calls, by the numeric setting keys that set them.
struct FreeAttributes {
    std::int32_t lineWidth = 0;         // 1, 0.01 mm
    std::int32_t lineStyle = 0;         // 2
    std::int32_t fillPattern = 0;       // 3
    bool outline = false;               // 4
    std::int32_t bkMode = 0;            // 5
    platform::COLORREF textColour = 0;  // 7
    platform::COLORREF bkColour = 0;    // 8
    std::int32_t lineEnd = 0;           // 15
    std::int32_t lineJoin = 0;          // 16
    FreeFont font;
};

// Fill patterns that are no style of plain brushes.
constexpr std::int32_t kFirstTexture = 201;
constexpr std::int32_t kSolidInBackColour = 1000;

// kNoPen or kNoBrush, with the device as it was.
std::int32_t selectFreePen(Job&);
std::int32_t selectFreeBrush(Job&);

// Device pixels of the line width that is set.
std::int32_t freePenWidth(const Job&);

// As it is drawn: white without colours.
platform::COLORREF freeBackColour(const Job&);

void applyDrawAttributes(Job&);

}  // namespace ox
