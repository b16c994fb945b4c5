/*
 * Turns font and device context handles into Font objects and passes on what these report about
 * widths, metrics and glyphs. Calls that take a context go through FontIn, which yields the font
 * selected there, while FontRuler holds one font object across calls. Values in a face's design
 * units become pixels by way of scaled(). Listing the families and finding a font's file don't
 * depend on the selected font: they ask the list of fonts and the matcher instead.
 */
#include "platform/font.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>

#include "platform/codepage.h"
#include "platform/font/font_object.h"
#include "platform/font/listed_fonts.h"

namespace platform::inline oxlayer {

namespace {

// The font in dc, which keeps the context alive while it is used.
struct FontIn {
    // Test the result before using * or ->, since both go through the context, which is null for a
    // handle that is no context.
    explicit FontIn(HDC dc) : context(findDc(dc)) {}
    explicit operator bool() const { return context != nullptr; }
    const Font& operator*() const { return Font::of(context->state.font()); }
    const Font* operator->() const { return &**this; }
    const std::shared_ptr<DeviceContext> context;
};

// The width is capped before it is narrowed to 32 bits: 3000000000 gives 2147483647, not a
// negative number. The height is that of the font, whatever the text.
SIZE extentOf(const Font& font, std::u16string_view text) {
    return {static_cast<std::int32_t>(std::min<std::int64_t>(font.width(text), INT_MAX)),
            font.height};
}

// Rounds to the nearest pixel, halves away from zero: with 1000 units and 20 pixels to the em, 125
// units are 2.5 and give 3, and -125 give -3.
std::int32_t scaled(std::int64_t units, const FontFace& face, const Font& font) {
    return static_cast<std::int32_t>(
        std::lround(static_cast<double>(units) * font.pixelsPerEm() / face.unitsPerEm));
}

}  // namespace

HFONT CreateFontIndirectA(const LOGFONT* font) {
    return font ? openObject(std::make_shared<Font>(*font)) : 0;
}

HFONT CreateFontA(std::int32_t height, std::int32_t width, std::int32_t escapement,
                  std::int32_t orientation, std::int32_t weight, std::uint32_t italic,
                  std::uint32_t underline, std::uint32_t strikeOut, std::uint32_t charSet,
                  std::uint32_t outPrecision, std::uint32_t clipPrecision, std::uint32_t quality,
                  std::uint32_t pitchAndFamily, const char* face) {
    LOGFONT font;
    font.lfHeight = height;
    font.lfWidth = width;
    font.lfEscapement = escapement;
    font.lfOrientation = orientation;
    font.lfWeight = weight;
    // Compared with 0 rather than cast, because a flag of 256 would become 0 in eight bits.
    font.lfItalic = italic != 0;
    font.lfUnderline = underline != 0;
    font.lfStrikeOut = strikeOut != 0;
    font.lfCharSet = static_cast<std::uint8_t>(charSet);
    font.lfOutPrecision = static_cast<std::uint8_t>(outPrecision);
    font.lfClipPrecision = static_cast<std::uint8_t>(clipPrecision);
    font.lfQuality = static_cast<std::uint8_t>(quality);
    font.lfPitchAndFamily = static_cast<std::uint8_t>(pitchAndFamily);
    // Copies at most 31 bytes; the array starts out as zeros, so a longer name is cut but still
    // ended.
    if (face) std::strncpy(font.lfFaceName, face, sizeof font.lfFaceName - 1);
    return CreateFontIndirectA(&font);
}

std::int32_t GetTextExtentPoint32A(HDC dc, const char* text, std::int32_t count, SIZE* extent) {
    const FontIn font(dc);
    // Null text is accepted with a count of 0. On failure the caller's extent stays as it was.
    if (!font || !extent || count < 0 || (count > 0 && !text)) return 0;
    *extent = extentOf(*font, drawableText({text, static_cast<std::size_t>(count)}));
    return 1;
}

std::int32_t GetTextMetricsA(HDC dc, TEXTMETRIC* metrics) {
    const FontIn font(dc);
    if (!font || !metrics) return 0;
    *metrics = font->metrics();
    return 1;
}

// Shares ownership, so the object lives as long as the ruler. The casts to FontObject in the
// methods below rely on this lookup by that type.
FontRuler::FontRuler(HFONT font) : font_(findHandle<FontObject>(font)) {}

SIZE FontRuler::extent(std::u16string_view text) const {
    return font_ ? extentOf(Font::of(static_cast<const FontObject&>(*font_)), text) : SIZE{};
}

TEXTMETRIC FontRuler::metrics() const {
    return font_ ? Font::of(static_cast<const FontObject&>(*font_)).metrics() : TEXTMETRIC{};
}

bool FontRuler::canShow(std::u16string_view text) const {
    return font_ && Font::of(static_cast<const FontObject&>(*font_)).canShow(text);
}

// 0 also comes back when there is no font, so here it doesn't prove that the text can be shown;
// canShow() gives false in that case.
char32_t FontRuler::missingIn(std::u16string_view text) const {
    return font_ ? Font::of(static_cast<const FontObject&>(*font_)).missingIn(text) : 0;
}

std::uint32_t GetOutlineTextMetricsA(HDC dc, std::uint32_t size, OUTLINETEXTMETRIC* out) {
    const FontIn font(dc);
    const FontFace* face = font ? font->face() : nullptr;
    // Comes before the question for the size, so that a face without outlines gives 0 there too.
    if (!face || !face->trueType) return 0;
    if (!out) return sizeof *out;
    if (size < sizeof *out) return 0;
    const auto scale = [&](std::int64_t units) { return scaled(units, *face, *font); };
    out->otmTextMetrics = font->metrics();
    out->otmEMSquare = static_cast<std::uint32_t>(face->unitsPerEm);
    out->otmAscent = scale(face->typoAscent);
    out->otmDescent = scale(face->typoDescent);
    // The field is unsigned: a gap of -3 would turn into 4294967293, so negative ones become 0.
    out->otmLineGap = static_cast<std::uint32_t>(std::max(0, scale(face->lineGap)));
    // Left, top, right, bottom. Font units count upwards, so yMax is the top and is larger than
    // the bottom.
    out->otmrcFontBox = {scale(face->box.xMin), scale(face->box.yMax), scale(face->box.xMax),
                         scale(face->box.yMin)};
    out->otmItalicAngle = static_cast<std::int32_t>(std::lround(face->italicAngle * 10));
    return sizeof *out;
}

std::int32_t GetTextFaceA(HDC dc, std::int32_t size, char* name) {
    const FontIn font(dc);
    if (!font) return 0;
    const std::string& face = font->faceName();
    const auto room = static_cast<std::int32_t>(face.size() + 1);
    if (!name) return room;
    // With a size of 0 the length copied below would be -1, a huge number once unsigned.
    if (size <= 0) return 0;
    // Includes the ending zero: for a name of 9 bytes and a size of 5, 4 bytes and the zero are
    // written and 5 is returned.
    const std::int32_t copied = std::min(size, room);
    std::memcpy(name, face.data(), static_cast<std::size_t>(copied - 1));
    name[copied - 1] = 0;
    return copied;
}

const FontFace* fontFace(HDC dc) {
    const FontIn font(dc);
    return font ? font->face() : nullptr;
}

ShownGlyph shownGlyph(HDC dc, std::u16string_view character) {
    const FontIn font(dc);
    if (!font || character.empty()) return {};
    const Font::Piece piece = font->piece(character, false);
    const FontFace* const face = piece.from.face;
    // A result with a face therefore has a glyph other than 0, and callers can test either.
    if (!face || piece.glyph == 0) return {};
    const PointF shift = font->isVertical() ? font->shiftInEm(piece) : PointF{};
    return {face, piece.glyph, face == font->face(), piece.turned, shift.x, shift.y};
}

std::uint32_t GetFontLanguageInfo(HDC dc) {
    const FontIn font(dc);
    return font && font->face() && font->face()->japanese ? GCP_DBCS : 0;
}

bool hasGlyph(HDC dc, char32_t character) {
    const FontIn font(dc);
    return font && font->hasGlyph(character);
}

std::int32_t EnumFontFamiliesA(HDC dc, const char* family, const FontFamilyCallback& callback) {
    if (!findDc(dc) || !callback) return 0;
    const auto report = [&](const ListedFont& listed) {
        return callback(listed.font, &listed.metrics, listed.type);
    };
    // Stays 1 when the callback is never called, as for an unknown family.
    std::int32_t result = 1;
    if (family) {
        LOGFONT font;
        std::strncpy(font.lfFaceName, family, sizeof font.lfFaceName - 1);
        // A Font keeps the requested name only if its face goes by it, and otherwise has the
        // face's own name. Equality thus tells a known family from one that another face stands in
        // for.
        if (Font(font).faceName() == font.lfFaceName && font.lfFaceName[0])
            result = report(listedFont(font.lfFaceName));
        return result;
    }
    for (ListedFont& listed : listedFonts()) {
        result = report(listed);
        // The twin follows only if the callback didn't end the enumeration at the plain name.
        if (result != 0 && listed.metrics.tmCharSet == SHIFTJIS_CHARSET) {
            char* const name = listed.font.lfFaceName;
            // The ranges overlap, hence memmove. 30 bytes move up by one, to places 1 to 30, and
            // the last byte of the array keeps its ending zero.
            std::memmove(name + 1, name, sizeof listed.font.lfFaceName - 2);
            name[0] = '@';
            result = report(listed);
        }
        if (result == 0) break;
    }
    return result;
}

FontFile installedFont(const char* face, bool bold, bool italic) {
    std::string_view name(face ? face : "");
    // The form for vertical writing comes from the same file, so the name is matched without its
    // "@".
    if (name.starts_with('@')) name.remove_prefix(1);
    const FontMatch match = matchFont({name, bold, italic, DEFAULT_CHARSET, /*pitchAndFamily=*/0});
    return match.own.face ? FontFile{match.own.face->path, match.own.face->index} : FontFile{};
}

}  // namespace platform::inline oxlayer
