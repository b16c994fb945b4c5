/*
 * Turns a LOGFONT into a font that measures text and tells how its glyphs are placed. The
 * constructor matches a face and derives the sizes and the directions of the line, on which all
 * later results rest. piece() then takes one character with its marks off the front of a text,
 * find() chooses the face and glyph for it, and width() adds up the advances. For drawing,
 * glyphFont() gives the scaled face and verticalOrigin() the shift of a piece in a vertical line.
 * After construction the methods here change only the list of scaled faces, which a mutex guards.
 */
#include "platform/font/font_object.h"

#include <hb.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "platform/codepage.h"
#include "platform/font/user_characters.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

namespace {

// Limits height and width in both directions, so that negating them or taking std::abs cannot
// overflow.
constexpr std::int32_t kMaxHeight = 1 << 20;
constexpr std::int32_t kDefaultHeight = 16;
constexpr double kSlant = 0.33;  // of an imitated italic; PDF pages use the same
constexpr char16_t kMissing = 0xFFFD;

constexpr bool isUserDefined(char32_t c) {
    return c >= 0xE000 && c <= 0xF8FF;
}

// Marks that are drawn over the character before them.
bool isMark(char32_t c) {
    // These ranges are answered without asking HarfBuzz. U+3099 and U+309A, the combining voicing
    // marks of kana, lie in the gap between two of them and are looked up.
    if (c < 0x300 || (c >= 0x3041 && c <= 0x3098) || (c >= 0x309B && c < 0xA66F) ||
        (c >= 0xAC00 && c < 0xFB00))
        return false;
    const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
}

bool isBold(const LOGFONT& font) {
    return font.lfWeight > 550;
}

// Ends the name with a zero even if the caller filled the whole array, since the constructor reads
// it as a C string.
LOGFONT checked(LOGFONT font) {
    font.lfFaceName[sizeof font.lfFaceName - 1] = 0;
    font.lfHeight = std::clamp(font.lfHeight, -kMaxHeight, kMaxHeight);
    font.lfWidth = std::clamp(font.lfWidth, -kMaxHeight, kMaxHeight);
    return font;
}

// Cosine and sine, exact for the quarter turns so that upright text keeps to whole pixels.
PointF direction(std::int32_t tenths) {
    // The remainder of a negative number is negative in C++, hence the second step: -900 becomes
    // 2700.
    const int turn = ((tenths % 3600) + 3600) % 3600;
    switch (turn) {
        case 0:
            return {1, 0};
        case 900:
            return {0, 1};
        case 1800:
            return {-1, 0};
        case 2700:
            return {0, -1};
        default: {
            const double angle = turn * std::numbers::pi / 1800;
            return {std::cos(angle), std::sin(angle)};
        }
    }
}

LOGFONT stockFont(int index) {
    LOGFONT font;
    font.lfHeight = 16;
    font.lfCharSet = SHIFTJIS_CHARSET;
    // The bytes are in code page 932, and the name has to fit into lfFaceName with its final zero,
    // as strcpy does not check.
    const char* face = "\x82\x6C\x82\x72 \x83\x53\x83\x56\x83\x62\x83\x4E";  // ＭＳ ゴシック
    if (index == ANSI_FIXED_FONT || index == ANSI_VAR_FONT) {
        font.lfHeight = 12;
        font.lfCharSet = ANSI_CHARSET;
        face = index == ANSI_FIXED_FONT ? "Courier New" : "Arial";
    } else if (index == DEFAULT_GUI_FONT) {
        font.lfHeight = 12;
        face = "MS UI Gothic";
    }
    std::strcpy(font.lfFaceName, face);
    return font;
}

}  // namespace

// A leading "@" asks for the twin of a face for vertical lines; it is taken off before matching
// and put back into name_ if the twin is granted. Without a matched face, a made-up em of 1000
// units with 880 above the baseline stands in, so that sizes can still be computed.
Font::Font(const LOGFONT& font) : asked(checked(font)) {
    std::string_view name = asked.lfFaceName;
    const bool twin = name.starts_with('@');
    if (twin) name.remove_prefix(1);
    // Only Japanese faces have such a twin, also those that are missing.
    const std::uint8_t charSet = twin ? SHIFTJIS_CHARSET : asked.lfCharSet;
    match_ = matchFont({name, isBold(asked), asked.lfItalic != 0, charSet, asked.lfPitchAndFamily});
    userFace_ = userCharacterFace();

    const FontFace* face = match_.own.face;
    vertical_ = twin && (!face || face->japanese);
    name_ = (vertical_ ? "@" : "") + match_.name;

    const double em = face ? face->unitsPerEm : 1000;
    const double above = face ? face->cellAscent : 880;
    const double cell = face ? face->cellAscent + face->cellDescent : 1000;
    const double average = face ? face->averageWidth : 500;
    // A positive height is that of the cell, a negative one that of the em. With an em of 1000 and
    // a cell of 1250 units, 20 gives an em of 16 pixels, and -16 gives a cell of 20.
    if (asked.lfHeight >= 0) {
        height = asked.lfHeight ? asked.lfHeight : kDefaultHeight;
        emHeight_ = height * em / cell;
    } else {
        emHeight_ = -asked.lfHeight;
        height = static_cast<std::int32_t>(std::lround(emHeight_ * cell / em));
    }
    ascent = static_cast<std::int32_t>(std::lround(emHeight_ * above / em));
    // The width asked for is that of the average character: 8 with an average of 500 in an em of
    // 1000 makes the em 16 wide. 0 keeps the proportions of the face.
    emWidth_ = asked.lfWidth ? std::abs(asked.lfWidth) * em / average : emHeight_;

    // direction() has y upwards, the device downwards. At 0 the line runs right and across points
    // down; at 900 it runs up and across points right.
    const PointF turn = direction(asked.lfEscapement);
    along = {turn.x, -turn.y};
    across = {turn.y, turn.x};
}

// A negative stock number marks an object that is a Font itself, which the cast relies on. Others
// are numbers of stock fonts, and those above DEFAULT_GUI_FONT get that one.
const Font& Font::of(const FontObject& object) {
    if (object.stock < 0) return static_cast<const Font&>(object);
    const auto& stock = madeOnce([] {
        std::array<std::unique_ptr<Font>, DEFAULT_GUI_FONT + 1> made;
        for (int i = 0; i <= DEFAULT_GUI_FONT; ++i) made[i] = std::make_unique<Font>(stockFont(i));
        return made;
    });
    return *stock[std::min<int>(object.stock, DEFAULT_GUI_FONT)];
}

// Looks in the matched face first, then in the face of user-defined characters or in another
// installed one, depending on the character. Glyph 0 with the matched face means that none was
// found; U+FFFD gives that at once, without a search.
Font::Found Font::find(char32_t c) const {
    const StyledFace& own = match_.own;
    if (!own.face || c == kMissing) return {own, 0};
    // Japanese faces of the original platform show a half-width yen sign for the backslash. Some of
    // ours have it there, and at its own place the full-width one.
    if ((c == U'\\' || c == U'¥') && own.face->japanese)
        c = own.face->glyph(U'¥') == own.face->glyph(U'￥') ? U'\\' : U'¥';
    // Control characters are measured and drawn as spaces.
    if (c < 0x20 || (c >= 0x7F && c < 0xA0)) c = U' ';
    const auto glyphIn = [c](const FontFace* face) { return face ? face->glyph(c) : 0; };
    if (const std::uint32_t glyph = glyphIn(own.face)) return {own, glyph};
    // Code points for private use mean something else in each font, so a glyph from an arbitrary
    // other face would be wrong.
    if (isUserDefined(c)) {
        const std::uint32_t glyph = glyphIn(userFace_);
        return {glyph ? StyledFace{userFace_} : own, glyph};
    }
    const StyledFace other = otherFaceWith(c, match_.looks);
    return other.face ? Found{other, other.face->glyph(c)} : Found{own, 0};
}

// The form of a name counts for more than the looks of the face.
Font::Found Font::variationOf(const Found& plain, char32_t c, char32_t selector) const {
    for (const StyledFace& from : {plain.from, rareFaceFor(c, match_.looks)})
        if (const std::uint32_t glyph = from.face ? from.face->variation(c, selector) : 0)
            return {from, glyph};
    return plain;
}

std::int32_t Font::advanceOf(const Found& found) const {
    const FontFace* face = found.from.face;
    if (!face) return static_cast<std::int32_t>(std::lround(emWidth_ / 2));
    // Adding 0.5 and cutting off rounds to the nearest pixel, as advances are not negative: 1000
    // of 2048 units at an em of 16 is 7.81, so 8.
    return static_cast<std::int32_t>(face->advance(found.glyph) * emWidth_ / face->unitsPerEm +
                                     0.5);
}

Font::Piece Font::piece(std::u16string_view text, bool inside) const {
    Piece piece;
    piece.units = firstCharLength(text);
    const char32_t c = firstCodePoint(text);
    // At the start of a text, where inside is false, a mark has nothing to stand on and is treated
    // as a character with its own advance.
    if (isInvisible(c) || (inside && (isMark(c) || isVariationSelector(c)))) {
        const Found mark = isMark(c) ? find(c) : find(U' ');
        piece.from = mark.from;
        piece.glyph = mark.glyph;
        // Tells that the glyph has a width of its own, though this piece is not given an advance
        // for it.
        piece.onPrevious = advanceOf(mark) > 0;
        return piece;
    }

    Found found = find(c);
    // No mark or variation selector lies below U+0300, which spares most Latin text the checks.
    if (const auto rest = text.substr(piece.units); !rest.empty() && rest[0] >= 0x300) {
        const char32_t next = firstCodePoint(rest);
        if (isVariationSelector(next)) {
            piece.units += firstCharLength(rest);
            found = variationOf(found, c, next);
        } else if (isMark(next)) {
            const char32_t composed = composedChar(c, next);
            // The mark is taken in only if a face has the composed character, as U+304C for U+304B
            // with U+3099. Otherwise it stays in the text and becomes the next piece, drawn over
            // this one.
            if (const Found whole = composed ? find(composed) : Found{}; whole.glyph != 0) {
                found = whole;
                piece.units += firstCharLength(rest);
            }
        }
    }
    piece.from = found.from;
    piece.glyph = found.glyph;
    if (vertical_ && isFullWidth(c)) {
        const FontFace* face = piece.from.face;
        const std::uint32_t form = face ? face->vertical(piece.glyph) : piece.glyph;
        // A turned piece stands upright in the vertical line. Only a sign that has no vertical
        // form and belongs to those that follow the line stays unturned.
        piece.turned = form != piece.glyph || !turnsWithVerticalLine(c);
        piece.glyph = form;
    }
    if (piece.turned) {
        piece.advance = static_cast<std::int32_t>(std::lround(emWidth_));
    } else {
        piece.advance = advanceOf(found);
    }
    // Without a face glyphFont() gives null, so no sign for a missing glyph is drawn; the advance
    // computed above remains.
    if (found.glyph == 0 && isUserDefined(c)) piece.from = {};  // nobody has defined it
    return piece;
}

std::int64_t Font::width(std::u16string_view text) const {
    std::int64_t width = 0;
    for (std::size_t i = 0; i < text.size();) {
        const Piece next = piece(text.substr(i), i > 0);
        width += next.advance;
        i += next.units;
    }
    return width;
}

bool Font::hasGlyph(char32_t character) const {
    const Found found = find(character);
    // A glyph borrowed from another installed face does not count.
    return found.glyph != 0 && (found.from.face == match_.own.face || found.from.face == userFace_);
}

char32_t Font::missingIn(std::u16string_view text) const {
    while (!text.empty()) {
        const char32_t c = firstCodePoint(text);
        // Spaces, surrogates, private use and invisible characters are passed over, so they are
        // not reported as missing.
        const bool isLetter = c > U' ' && c != U'\u3000' && (c < 0xD800 || c > 0xF8FF) &&
                              !isInvisible(c) && !isVariationSelector(c);
        if (isLetter && find(c).glyph == 0) return c;
        text.remove_prefix(firstCharLength(text));
    }
    return 0;
}

bool Font::canShow(std::u16string_view text) const {
    const FontFace* const own = match_.own.face;
    // Having kana is taken as enough, and the text is then not searched. find() also looks into
    // other faces, so the kana need not come from the matched one.
    return (own && (own->japanese || find(U'あ').glyph != 0)) || missingIn(text) == 0;
}

TEXTMETRIC Font::metrics() const {
    TEXTMETRIC m;
    const FontFace* face = match_.own.face;
    const double unit = face ? emWidth_ / face->unitsPerEm : 0;
    m.tmHeight = height;
    m.tmAscent = ascent;
    m.tmDescent = height - ascent;
    m.tmInternalLeading = height - static_cast<std::int32_t>(std::lround(emHeight_));
    m.tmAveCharWidth =
        face ? static_cast<std::int32_t>(std::lround(face->averageWidth * unit)) : height / 2;
    m.tmMaxCharWidth =
        face ? static_cast<std::int32_t>(std::lround(face->maxWidth * unit)) : height;
    m.tmWeight = isBold(asked) ? FW_BOLD : FW_NORMAL;
    m.tmItalic = asked.lfItalic;
    m.tmUnderlined = asked.lfUnderline;
    m.tmStruckOut = asked.lfStrikeOut;
    const bool fixed = face && face->fixedPitch;
    // In Windows the bit TMPF_FIXED_PITCH is set for fonts whose pitch is not fixed, contrary to
    // its name.
    m.tmPitchAndFamily = static_cast<std::uint8_t>((fixed ? 0 : TMPF_FIXED_PITCH) | TMPF_VECTOR |
                                                   (face && face->trueType ? TMPF_TRUETYPE : 0) |
                                                   (match_.looks.serif ? FF_ROMAN
                                                    : fixed            ? FF_MODERN
                                                                       : FF_SWISS));
    m.tmCharSet = !face || face->japanese ? SHIFTJIS_CHARSET
                  : face->symbolic        ? SYMBOL_CHARSET
                                          : ANSI_CHARSET;
    return m;
}

// The list is searched by face and turn alone, because size and direction are the same for the
// whole Font. Entries are not removed here and hold their fonts by pointer, so a returned pointer
// outlasts the growth of the list.
const GlyphFont* Font::glyphFont(const StyledFace& from, bool turned) const {
    if (!from.face) return nullptr;
    const std::lock_guard lock(glyphFontsMutex_);
    for (const SizedFace& made : glyphFonts_)
        if (made.from == from && made.turned == turned) return made.font.get();
    const double slant = from.imitateItalic ? kSlant : 0;
    GlyphMatrix m;
    // An upright glyph in a vertical line has its height along the line, so emWidth_ scales its
    // height and emHeight_ its width.
    if (turned) {
        // The glyph's top points against the line, its right side up from it.
        m = {emHeight_ * (slant * along.x - across.x), emHeight_ * (slant * along.y - across.y),
             emWidth_ * along.x, emWidth_ * along.y};
    } else {
        // The second pair is where the glyph's downward direction goes; taking the slant off it
        // leans the top forward along the line.
        m = {emWidth_ * along.x, emWidth_ * along.y, emHeight_ * (across.x - slant * along.x),
             emHeight_ * (across.y - slant * along.y)};
    }
    glyphFonts_.push_back({from, turned, GlyphFont::get(*from.face, m, from.imitateBold)});
    return glyphFonts_.back().font.get();
}

// The shift to the glyph's right and upwards, in parts of an em; the piece must have a face. A
// turned glyph half an em wide moves right by 0.25.
PointF Font::shiftInEm(const Piece& piece) const {
    const FontFace& face = *piece.from.face;
    const double em = face.unitsPerEm;
    const double raised = face.raised(piece.glyph) / em;
    if (!piece.turned) return {0, raised};
    // Narrow glyphs stand in the middle of the cell.
    return {(1 - face.advance(piece.glyph) / em) / 2 + raised, raised};
}

PointF Font::verticalOrigin(const Piece& piece) const {
    const FontFace* face = piece.from.face;
    if (!face) return {};
    const double above =
        static_cast<double>(face->cellAscent) / (face->cellAscent + face->cellDescent);
    const PointF shift = shiftInEm(piece);
    if (!piece.turned) return {-shift.y * emHeight_ * across.x, -shift.y * emHeight_ * across.y};
    // The baseline of a turned glyph lies across the line, behind the part of the em that the
    // ascent takes up.
    const double forward = (above - shift.y) * emWidth_;
    // Puts the em in the middle of the cell. With height 20, ascent 16 and an em of 16, the
    // glyph's left edge is 4 - 2 = 2 below the baseline, so the em reaches from 2 below to 14
    // above.
    const double down = height - ascent - (height - emHeight_) / 2 - shift.x * emHeight_;
    return {forward * along.x + down * across.x, forward * along.y + down * across.y};
}

std::u16string drawableText(std::string_view text) {
    std::u16string out;
    out.reserve(text.size());
    while (!text.empty()) {
        const std::size_t length = firstCharLength(text);
        const auto first = static_cast<std::uint8_t>(text[0]);
        if (length == 2) {
            out += charFrom932(
                static_cast<std::uint16_t>(first << 8 | static_cast<std::uint8_t>(text[1])));
        } else {
            const char16_t unit = charFrom932(first);
            // A single byte may stand for ASCII or half-width kana, as 0xB1 for U+FF71; whatever
            // else comes out becomes a space.
            out += unit < 0x80 || (unit >= 0xFF61 && unit <= 0xFF9F) ? unit : u' ';
        }
        text.remove_prefix(length);
    }
    return out;
}

}  // namespace platform::inline oxlayer
