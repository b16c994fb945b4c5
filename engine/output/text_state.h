// What the text drawers know of a job, and what they keep between its texts.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>

#include "platform/codepage.h"
#include "platform/font.h"
#include "platform/gdi.h"

namespace ox {

class ExternalCharFile;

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

    bool isVertical() const { return face.starts_with('@'); }
    bool operator==(const TextFont&) const = default;
};

class OwnedFont {
  public:
    OwnedFont() = default;
    explicit OwnedFont(platform::HFONT font) : font_(font) {}
    OwnedFont(OwnedFont&& other) noexcept : font_(std::exchange(other.font_, 0)) {}
    OwnedFont& operator=(OwnedFont&& other) noexcept {
        std::swap(font_, other.font_);
        return *this;
    }
    ~OwnedFont() {
        if (font_) platform::DeleteObject(font_);
    }
    platform::HFONT get() const { return font_; }
    explicit operator bool() const { return font_ != 0; }

  private:
    platform::HFONT font_ = 0;
};

struct TextState {
    // Settings of the job and its form
    std::u16string lineHeadChars;     // that may not begin a line, as the form says
    std::u16string lineEndChars;      // that may not end one
    bool scriptGap = false;           // as in BreakRules
    bool pitchPerSlot = false;        // likewise
    bool sizeBasedFontWidth = false;  // as of older forms
    std::string externalCharFile;
    // Faces for characters outside the basic plane in a PDF, see substituteFace().
    std::string substituteFontList = "*,SimSun-ExtB,*";

    TextFont font;          // the one that selectTextFonts was last given
    OwnedFont measureFont;  // the same on every device, so that texts break alike
    OwnedFont targetFont;   // for one resolution and zoom of the target
    std::int32_t targetUnitsPerPixel = 0;
    std::int32_t targetZoom = 0;
    bool fontsAreSizeBased = false;  // sizeBasedFontWidth when the fonts were made
    bool barcodeFont = false;        // texts are written in one piece
    std::unordered_map<std::string, std::int32_t> widthFactors;  // by face
    // What characters of one unit measured last with measureFont, each at its lower bits.
    struct MeasuredSize {
        char16_t unit = 0;
        platform::SIZE size;
    };
    std::array<MeasuredSize, 256> sizes{};
    double lettersWidth = 0;  // of the font, in percent of the natural width; 0 not known yet

    std::shared_ptr<const ExternalCharFile> externalChars;
    bool lacksFont = false;         // after a text that no installed font is for
    std::int32_t pdfTextError = 0;  // -1 after a character that the PDF could not take
    char16_t pdfTextErrorChar = 0;
    std::string refusedFace;  // first face that the PDF writer refused
};

}  // namespace ox
