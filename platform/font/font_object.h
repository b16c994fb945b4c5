// A font as a context holds it: the face that answers its name, at its size, width and turn.
#pragma once

#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

#include "platform/draw/canvas.h"
#include "platform/font.h"
#include "platform/font/font_catalog.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

class Font : public FontObject {
  public:
    // A character as the font shows it.
    struct Piece {
        StyledFace from;      // without a face where nothing is to be drawn
        bool turned = false;  // a full-width glyph of an "@" face
        // A mark to be drawn for the cell of the character before it; others reach back by
        // themselves.
        bool onPrevious = false;
        std::uint32_t glyph = 0;
        std::int32_t advance = 0;  // whole pixels along the line
        std::size_t units = 1;     // of text
    };

    explicit Font(const LOGFONT& asked);

    // The font in a context; stock fonts become real here.
    static const Font& of(const FontObject& object);

    // The first character of a text that is not empty. `inside`: others came before it.
    Piece piece(std::u16string_view text, bool inside) const;
    std::int64_t width(std::u16string_view text) const;
    bool hasGlyph(char32_t character) const;
    // As FontRuler.
    bool canShow(std::u16string_view text) const;
    char32_t missingIn(std::u16string_view text) const;

    TEXTMETRIC metrics() const;
    const FontFace* face() const { return match_.own.face; }
    const std::string& faceName() const { return name_; }
    double pixelsPerEm() const { return emHeight_; }

    const GlyphFont* glyphFont(const StyledFace& from, bool turned) const;
    bool isVertical() const { return vertical_; }
    // Of a vertical font: from the left end of a glyph's place on the baseline to its origin.
    PointF verticalOrigin(const Piece& piece) const;
    // There, in ems along the glyph's own axes: right of the usual place and above it.
    PointF shiftInEm(const Piece& piece) const;

    const LOGFONT asked;
    std::int32_t ascent = 0;
    std::int32_t height = 0;
    // Along the line and down across it, of length 1, y downwards.
    PointF along;
    PointF across;

  private:
    struct Found {
        StyledFace from;
        std::uint32_t glyph;
    };
    Found find(char32_t character) const;
    Found variationOf(const Found& plain, char32_t character, char32_t selector) const;
    std::int32_t advanceOf(const Found& found) const;

    FontMatch match_;
    const FontFace* userFace_ = nullptr;
    std::string name_;
    bool vertical_ = false;
    double emHeight_ = 0;  // pixels
    double emWidth_ = 0;   // the same unless a width was asked for

    mutable ForkSafe<std::mutex> glyphFontsMutex_;
    struct SizedFace {
        StyledFace from;
        bool turned;
        std::shared_ptr<const GlyphFont> font;
    };
    mutable std::vector<SizedFace> glyphFonts_;
};

// Bytes of code page 932 as text to draw: codes without a character become U+FFFD, which shows as
// the missing glyph, and stray single bytes become spaces.
std::u16string drawableText(std::string_view text);

}  // namespace platform::inline oxlayer
