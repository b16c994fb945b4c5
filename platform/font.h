// Fonts: made from a LOGFONT, selected into a device context, measured and drawn with.
//
// Face names are code page 932, at most 31 bytes. Every face of the original platform is answered
// by an installed one of the same proportions, under all its names; "@" before a Japanese face
// gives its form for vertical writing: full-width glyphs lie turned within the line.
// Measuring works on design metrics: it never rasterises, whatever the size.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "platform/types.h"

namespace platform::inline oxlayer {

class HandleObject;

struct LOGFONT {
    std::int32_t lfHeight = 0;       // > 0 cell height, < 0 character height (em), 0 a default
    std::int32_t lfWidth = 0;        // average character width, 0 natural; the sign is ignored
    std::int32_t lfEscapement = 0;   // tenths of a degree, counter-clockwise
    std::int32_t lfOrientation = 0;  // not used: glyphs turn with the line
    std::int32_t lfWeight = 0;       // 400 normal, 700 bold
    std::uint8_t lfItalic = 0;
    std::uint8_t lfUnderline = 0;
    std::uint8_t lfStrikeOut = 0;
    std::uint8_t lfCharSet = 0;
    std::uint8_t lfOutPrecision = 0;
    std::uint8_t lfClipPrecision = 0;
    std::uint8_t lfQuality = 0;
    std::uint8_t lfPitchAndFamily = 0;
    char lfFaceName[32] = {};
};
static_assert(sizeof(LOGFONT) == 60);

constexpr std::int32_t FW_NORMAL = 400;
constexpr std::int32_t FW_BOLD = 700;
constexpr std::uint8_t ANSI_CHARSET = 0;
constexpr std::uint8_t DEFAULT_CHARSET = 1;
constexpr std::uint8_t SYMBOL_CHARSET = 2;
constexpr std::uint8_t SHIFTJIS_CHARSET = 128;
// Low bits of tmPitchAndFamily. The first one is set when the pitch is NOT fixed.
constexpr std::uint8_t TMPF_FIXED_PITCH = 1;
constexpr std::uint8_t TMPF_VECTOR = 2;
constexpr std::uint8_t TMPF_TRUETYPE = 4;
constexpr std::uint8_t FF_ROMAN = 0x10;
constexpr std::uint8_t FF_SWISS = 0x20;
constexpr std::uint8_t FF_MODERN = 0x30;
constexpr std::uint32_t TRUETYPE_FONTTYPE = 4;
constexpr std::uint32_t GCP_DBCS = 1;

struct TEXTMETRIC {
    std::int32_t tmHeight = 0;  // ascent + descent: the height of the cell
    std::int32_t tmAscent = 0;
    std::int32_t tmDescent = 0;
    std::int32_t tmInternalLeading = 0;  // cell height less the em
    std::int32_t tmExternalLeading = 0;
    std::int32_t tmAveCharWidth = 0;
    std::int32_t tmMaxCharWidth = 0;
    std::int32_t tmWeight = 0;
    std::int32_t tmOverhang = 0;
    std::uint8_t tmItalic = 0;
    std::uint8_t tmUnderlined = 0;
    std::uint8_t tmStruckOut = 0;
    std::uint8_t tmPitchAndFamily = 0;
    std::uint8_t tmCharSet = 0;  // SHIFTJIS_CHARSET for every face with Japanese characters
};

struct OUTLINETEXTMETRIC {
    TEXTMETRIC otmTextMetrics;
    std::uint32_t otmEMSquare = 0;  // design units of an em
    std::int32_t otmAscent = 0;     // typographic values, scaled to the font's size
    std::int32_t otmDescent = 0;    // below 0
    std::uint32_t otmLineGap = 0;
    RECT otmrcFontBox;
    std::int32_t otmItalicAngle = 0;  // tenths of a degree
};

// 0 only when the handle table is full; an unknown face is answered by another one.
HFONT CreateFontIndirectA(const LOGFONT* font);
HFONT CreateFontA(std::int32_t height, std::int32_t width, std::int32_t escapement,
                  std::int32_t orientation, std::int32_t weight, std::uint32_t italic,
                  std::uint32_t underline, std::uint32_t strikeOut, std::uint32_t charSet,
                  std::uint32_t outPrecision, std::uint32_t clipPrecision, std::uint32_t quality,
                  std::uint32_t pitchAndFamily, const char* face);

// All of the font selected into dc; non-zero is success. Counts are bytes (A) or 16-bit units (W).

// Width: the sum of the whole advances. Height: that of the cell. Both as if not rotated.
std::int32_t GetTextExtentPoint32A(HDC dc, const char* text, std::int32_t count, SIZE* extent);
std::int32_t GetTextMetricsA(HDC dc, TEXTMETRIC* metrics);
// 0 for a face that is not scalable. Without out: the size of the record.
std::uint32_t GetOutlineTextMetricsA(HDC dc, std::uint32_t size, OUTLINETEXTMETRIC* out);
// The requested name when it is any name of the face in use, else that face's own name.
// The result counts the ending zero; without name it is the room needed.
std::int32_t GetTextFaceA(HDC dc, std::int32_t size, char* name);
// For who writes fonts into documents; it stays until the process ends. Null when no font is
// installed.
class FontFace;
const FontFace* fontFace(HDC dc);
// How a device shows a character, which may have a variation selector.
struct ShownGlyph {
    const FontFace* face = nullptr;
    std::uint32_t glyph = 0;  // 0 where no installed font has the character
    bool ownFace = false;     // that of the font in dc, else one that stands in for it
    bool turned = false;      // a full-width glyph of an "@" face
    // For an "@" face, in ems: right of where glyphs of the face begin, and above.
    double right = 0;
    double up = 0;
};
ShownGlyph shownGlyph(HDC dc, std::u16string_view character);
std::uint32_t GetFontLanguageInfo(HDC dc);  // GCP_DBCS for a face with Japanese characters
// Whether the font, or the font of the user's own characters, has the character.
bool hasGlyph(HDC dc, char32_t character);

// Measures with a font as it does in a context, for callers with much to measure: the font is
// looked up once. Of a handle that is no font every size is 0.
class FontRuler {
  public:
    explicit FontRuler(HFONT font);
    SIZE extent(std::u16string_view text) const;
    TEXTMETRIC metrics() const;
    // False when the text has letters whose script no installed font is for.
    bool canShow(std::u16string_view text) const;
    // The first character that no installed font has, 0 when there is none. The user's own ones do
    // not count.
    char32_t missingIn(std::u16string_view text) const;

  private:
    std::shared_ptr<HandleObject> font_;
};

// (x, y) is the top left of the first character's cell; a rotated line turns about it.
std::int32_t TextOutA(HDC dc, std::int32_t x, std::int32_t y, const char* text, std::int32_t count);
std::int32_t TextOutW(HDC dc, std::int32_t x, std::int32_t y, const char16_t* text,
                      std::int32_t count);
// Each text as TextOutW draws it.
struct PlacedText {
    POINT at;
    std::u16string_view text;
};
std::int32_t drawTexts(HDC dc, std::span<const PlacedText> texts);

// Called once for each family, in an order that is the same at every start; Japanese families come
// with their "@" twin. A result of 0 ends the enumeration. fontType has TRUETYPE_FONTTYPE or not.
using FontFamilyCallback = std::function<std::int32_t(
    const LOGFONT& font, const TEXTMETRIC* metrics, std::uint32_t fontType)>;
// family: one family only, or null for all. The result is that of the last callback.
std::int32_t EnumFontFamiliesA(HDC dc, const char* family, const FontFamilyCallback& callback);

// The file that a face is drawn from, for programs that show the same font by other means. Empty
// when no font is installed.
struct FontFile {
    std::string path;
    int index = 0;
};
FontFile installedFont(const char* face, bool bold, bool italic);

}  // namespace platform::inline oxlayer
