// What the text drawers keep in a job's context between texts.
#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/font.h"
#include "platform/types.h"

namespace ox {

struct TextFont {
    std::string face;  // code page 932; "@" first for vertical writing
    bool trueType = true;
    std::uint8_t pitchAndFamily = 0;
    std::uint8_t charSet = platform::SHIFTJIS_CHARSET;
    std::int32_t size = 0;            // tenths of a point
    std::int32_t widthPercent = 100;  // of the face's natural width
    std::int32_t angle = 0;           // degrees, counter-clockwise
    bool bold = false;
    bool italic = false;

    bool operator==(const TextFont&) const = default;
};

struct TextState {
    TextFont font;  // that selectTextFonts selected last
    bool verticalFace = false;
    bool barcodeFont = false;
    platform::LOGFONT outputFont{};
    // The output font for characters that an "@" face does not turn by itself.
    std::int32_t sidewaysFontHeight = 0;
    std::int32_t sidewaysFontWidth = 0;
    // The fonts that selectTextFonts made, and the device they are good for.
    platform::HFONT madeMeasureFont = 0;
    platform::HFONT madeTargetFont = 0;
    std::int32_t madeUnitsPerPixel = 0;
    std::int32_t madeMeasureDpi = 0;
    std::int32_t madeZoom = 0;
    std::unordered_map<std::string, std::int32_t> widthFactors;  // by face

    platform::COLORREF externalCharColour = 0;
    std::int32_t pdfTextError = 0;  // -1 after a character that the PDF could not take
    std::uint16_t pdfTextErrorChar = 0;
    std::string refusedFace;                   // first face that the PDF writer refused
    std::vector<std::string> substituteFaces;  // registered with the PDF writer
};

}  // namespace ox
