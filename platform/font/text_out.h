// The inside of text output, for recorders and for players of recorded pictures.
#pragma once

#include <span>
#include <string_view>

#include "platform/draw/canvas.h"
#include "platform/font.h"

namespace platform::inline oxlayer {

// What the font was made from, for recorders.
const LOGFONT& logFontOf(const FontObject& font);

enum TextAlign : std::uint32_t {
    TA_LEFT = 0,
    TA_TOP = 0,
    TA_RIGHT = 2,
    TA_CENTER = 6,
    TA_BOTTOM = 8,
    TA_BASELINE = 24,
};

// Text as TextOutW draws it, with the alignment of the reference point and, where advances are
// given, one for each unit of the text in place of the font's own.
bool drawText(DeviceContext& dc, POINT reference, std::u16string_view text, std::uint32_t align = 0,
              std::span<const int> advances = {});

}  // namespace platform::inline oxlayer
