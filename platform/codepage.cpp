/*
 * Converts texts between code page 932, UTF-16 and UTF-8, with UTF-16 as the middle step between
 * the other two. Both directions of 932 rest on one constant table: bytes find their character
 * through a row number, characters find their code in an array indexed by UTF-16 unit. The
 * converting loops cut one character at a time from the front, so that a bad one costs a question
 * mark and the rest is still read. The functions for marked texts build on these and choose
 * between 932 and UTF-8 by what the text holds.
 */
#include "platform/codepage.h"

#include <hb.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <array>
#include <cstring>

#include "platform/codepage_932.h"

namespace platform::inline oxlayer {

namespace {

// Marks a code without a character. The tables skip it, so U+FFFD itself has no code and turns
// into "?" in 932.
constexpr char16_t kNone = 0xFFFD;

// Characters that other mappings of Shift-JIS give for codes which have another one here. Texts
// from other systems hold them, and they mean the same sign.
constexpr struct {
    char16_t unit;
    std::uint16_t code;
} kRivals[] = {
    {0x00A2, 0x8191}, {0x00A3, 0x8192}, {0x00A5, 0x005C}, {0x00AC, 0x81CA}, {0x2014, 0x815C},
    {0x2016, 0x8161}, {0x203E, 0x007E}, {0x2212, 0x817C}, {0x301C, 0x8160},
};

// Place of a trail byte in its row, or -1. 7F is no trail byte, so those behind it move down by
// one: 7E gives 62, 80 gives 63 and FC gives 187.
constexpr int trailIndex(std::uint8_t trail) {
    if (trail < 0x40 || trail == 0x7F || trail > 0xFC) return -1;
    return trail - 0x40 - (trail > 0x7F ? 1 : 0);
}

// The reverse of trailIndex: index 63 skips 7F and gives trail byte 80.
constexpr std::uint16_t pairCode(std::uint8_t lead, int index) {
    return static_cast<std::uint16_t>(lead << 8 | (index + 0x40 + (index >= 0x3F ? 1 : 0)));
}

struct Tables {
    // Numbers from 1: with addresses the whole table would be one more thing to set up when a
    // program starts.
    std::array<std::uint8_t, 256> rows{};
    // Indexed by UTF-16 unit. 0 means no code, but it is also the code of U+0000, which callers
    // have to tell apart.
    std::array<std::uint16_t, 0x10000> codes{};

    // The order matters: addRow fills empty entries alone, so single bytes come before pairs and
    // earlier rows before later ones. The last two loops overwrite what they find.
    constexpr Tables() {
        for (std::uint16_t byte = 0; byte < 0x100; ++byte)
            if (const char16_t unit = single(static_cast<std::uint8_t>(byte)); unit != kNone)
                codes[unit] = byte;
        // Counted from 1, so that 0 remains for lead bytes without a stored row; pair() takes the
        // 1 off again.
        for (std::uint8_t row = 0; row < std::size(kRows932); ++row)
            rows[kRows932[row].lead] = row + 1;
        // A character with several codes goes back to the first of them, but the vendor rows ED
        // and EE, copies of FA to FC, are never chosen.
        for (const Row932& row : kRows932)
            if (row.lead != 0xED && row.lead != 0xEE) addRow(row);
        // Ten rows of 188 characters: U+E0BC is number 188 and so becomes F1 40, the first of the
        // second row.
        for (char16_t unit = 0xE000; unit < 0xE758; ++unit)
            codes[unit] = pairCode(static_cast<std::uint8_t>(0xF0 + (unit - 0xE000) / 188),
                                   (unit - 0xE000) % 188);
        for (const auto& rival : kRivals) codes[rival.unit] = rival.code;
    }

    // Half-width katakana lie in one run, so B1 gives U+FF71. A0 and FD to FF get private
    // characters, which lets them survive a trip to UTF-16 and back. Lead bytes give kNone.
    static constexpr char16_t single(std::uint8_t byte) {
        if (byte <= 0x80) return byte;
        if (byte >= 0xA1 && byte <= 0xDF) return static_cast<char16_t>(0xFF61 + byte - 0xA1);
        if (byte == 0xA0) return 0xF8F0;
        if (byte >= 0xFD) return static_cast<char16_t>(0xF8F1 + byte - 0xFD);
        return kNone;
    }

    char16_t pair(std::uint8_t lead, std::uint8_t trail) const {
        const int index = trailIndex(trail);
        if (index < 0) return kNone;
        // The user-defined rows are computed here by the same rule that the constructor uses for
        // the way back; a change to one needs the other.
        if (lead >= 0xF0 && lead <= 0xF9)
            return static_cast<char16_t>(0xE000 + (lead - 0xF0) * 188 + index);
        return rows[lead] ? kRows932[rows[lead] - 1].characters[index] : kNone;
    }

  private:
    constexpr void addRow(const Row932& row) {
        for (int i = 0; i < static_cast<int>(kTrailCount932); ++i) {
            const char16_t unit = row.characters[i];
            if (unit != kNone && codes[unit] == 0) codes[unit] = pairCode(row.lead, i);
        }
    }
};

constexpr Tables kTables;

// Length of the valid sequence at the start of text, its character in value; 0 when not valid.
std::size_t decodeUtf8(std::string_view text, char32_t& value) {
    const auto first = static_cast<std::uint8_t>(text[0]);
    if (first < 0x80) {
        value = first;
        return 1;
    }
    // The lead byte tells the length. Below C2 are bytes from the middle of a character and leads
    // of needlessly long forms; above F4 the value would pass U+10FFFF.
    const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || text.size() < length) return 0;
    // Keeps the payload bits of the lead byte: 5, 4 or 3 of them for lengths 2, 3 and 4.
    value = first & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        const auto next = static_cast<std::uint8_t>(text[i]);
        if ((next & 0xC0) != 0x80) return 0;
        value = value << 6 | (next & 0x3F);
    }
    // Refuses longer forms than needed, such as E0 80 80 for zero, and surrogates. Two bytes need
    // no check, since leads C0 and C1 are already refused.
    const bool shortest = length == 2 || value >= (length == 3 ? 0x800u : 0x10000u);
    return shortest && value <= 0x10FFFF && (value < 0xD800 || value > 0xDFFF) ? length : 0;
}

// What is left of a character that is not valid, such as one that was cut by a text's length.
std::size_t damagedLength(std::string_view text) {
    // The continuation bytes go along with the damaged start, so that E3 81 becomes one question
    // mark and not two.
    std::size_t length = 1;
    while (length < text.size() && (static_cast<std::uint8_t>(text[length]) & 0xC0) == 0x80)
        ++length;
    return length;
}

}  // namespace

std::u16string utf16From932(std::string_view text) {
    const Tables& table = kTables;
    std::u16string out;
    out.reserve(text.size());
    while (!text.empty()) {
        const auto byte = static_cast<std::uint8_t>(text[0]);
        // A lead byte with nothing fitting behind it has length 1, and single() then gives kNone.
        // A pair without a character is replaced as a whole.
        const std::size_t length = firstCharLength(text);
        const char16_t unit = length == 2 ? table.pair(byte, static_cast<std::uint8_t>(text[1]))
                                          : Tables::single(byte);
        out += unit == kNone ? u'?' : unit;
        text.remove_prefix(length);
    }
    return out;
}

std::string cp932FromUtf16(std::u16string_view text) {
    const Tables& table = kTables;
    std::string out;
    out.reserve(text.size() * 2);
    while (!text.empty()) {
        const std::size_t length = firstCharLength(text);
        // A surrogate pair has no code in 932 and becomes one question mark for its two units. A
        // real U+0000 also has code 0 but is written as a zero byte.
        const std::uint16_t code = length == 1 ? table.codes[text[0]] : 0;
        if (code > 0xFF) out += static_cast<char>(code >> 8);
        out += code == 0 && text[0] != 0 ? '?' : static_cast<char>(code);
        text.remove_prefix(length);
    }
    return out;
}

std::u16string utf16FromUtf8(std::string_view text) {
    std::u16string out;
    out.reserve(text.size());
    while (!text.empty()) {
        char32_t value = 0;
        std::size_t length = decodeUtf8(text, value);
        if (length == 0) {
            value = '?';
            length = damagedLength(text);
        }
        if (value >= 0x10000) {
            out += textOf(value);
        } else {
            out += static_cast<char16_t>(value);
        }
        text.remove_prefix(length);
    }
    return out;
}

std::string utf8FromUtf16(std::u16string_view text) {
    std::string out;
    out.reserve(text.size() * 3);
    while (!text.empty()) {
        char32_t value = firstCodePoint(text);
        // A lone half cannot be written in UTF-8.
        if (value >= 0xD800 && value <= 0xDFFF) value = kNone;
        if (value < 0x80) {
            out += static_cast<char>(value);
        } else {
            const int more = value < 0x800 ? 1 : value < 0x10000 ? 2 : 3;
            // The shift makes the length mark of the lead byte: C0, E0 or F0 for 1, 2 or 3 further
            // bytes. U+3042 has 2 and gives E3 81 82.
            out += static_cast<char>((0xF00 >> (more + 1) & 0xFF) | value >> (6 * more));
            for (int i = more - 1; i >= 0; --i)
                out += static_cast<char>(0x80 | (value >> (6 * i) & 0x3F));
        }
        text.remove_prefix(firstCharLength(text));
    }
    return out;
}

std::string utf8From932(std::string_view text) {
    return utf8FromUtf16(utf16From932(text));
}
std::string cp932FromUtf8(std::string_view text) {
    return cp932FromUtf16(utf16FromUtf8(text));
}

bool isValidUtf8(std::string_view text) {
    while (!text.empty()) {
        char32_t value = 0;
        const std::size_t length = decodeUtf8(text, value);
        if (length == 0) return false;
        text.remove_prefix(length);
    }
    return true;
}

namespace {
constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
}

std::string markedFromUtf16(std::u16string_view text) {
    // Each unit must come back unchanged, not merely have a code: U+2212 is written as 81 7C,
    // which reads as U+FF0D, so one such sign puts the whole text into UTF-8. Units without a code
    // come back as U+0000 and fail as well.
    const bool fits = std::ranges::all_of(
        text, [](char16_t unit) { return charFrom932(code932FromChar(unit)) == unit; });
    return fits ? cp932FromUtf16(text) : std::string(kUtf8Mark).append(utf8FromUtf16(text));
}

std::string markedForReaders(std::string text) {
    if (utf8OfMarked(text)) return text;
    bool isPlain = true, hasPair = false;
    std::string whole = text;  // without half a character, which readers join with what is behind
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t length = firstCharLength(rest);
        const auto first = static_cast<std::uint8_t>(rest[0]);
        // Decides below whether a lone lead byte is taken for a cut character. Without a single
        // pair, as in "caf\xE9 5", the text is returned as it came.
        hasPair = hasPair || length == 2;
        if (length == 1 && IsDBCSLeadByte(first)) {
            whole[text.size() - rest.size()] = '?';
            rest.remove_prefix(1);
            continue;
        }
        const std::uint16_t code =
            length == 1
                ? first
                : static_cast<std::uint16_t>(first << 8 | static_cast<std::uint8_t>(rest[1]));
        if (charFrom932(code) == kNone) return text;  // no text
        // Rows 1 to 8 and 16 to 84 of JIS X 0208.
        const bool inStandard =
            (code >= 0x8140 && code <= 0x84FC) || (code >= 0x889F && code <= 0xEAFC);
        // One pair outside the standard rows is enough for UTF-8: 87 40 lies between the two
        // ranges.
        isPlain = isPlain && (length == 1 || inStandard);
        rest.remove_prefix(length);
    }
    // What looks cut may also be a text of another code page.
    if (whole != text && (!hasPair || isValidUtf8(text))) return text;
    return isPlain ? whole : std::string(kUtf8Mark).append(utf8From932(whole));
}

std::u16string utf16FromMarked(std::string_view text) {
    const auto utf8 = utf8OfMarked(text);
    return utf8 ? utf16FromUtf8(*utf8) : utf16From932(text);
}
std::string cp932FromMarked(std::string_view text) {
    const auto utf8 = utf8OfMarked(text);
    return utf8 ? cp932FromUtf8(*utf8) : std::string(text);
}
std::optional<std::string_view> utf8OfMarked(std::string_view text) {
    if (!text.starts_with(kUtf8Mark)) return std::nullopt;
    return text.substr(kUtf8Mark.size());
}

char16_t charFrom932(std::uint16_t code) {
    const auto low = static_cast<std::uint8_t>(code);
    return code < 0x100 ? Tables::single(low)
                        : kTables.pair(static_cast<std::uint8_t>(code >> 8), low);
}

std::uint16_t code932FromChar(char16_t unit) {
    return kTables.codes[unit];
}

bool isFullWidth(char32_t c) {
    if (c < 0x80 || (c >= 0xFF61 && c <= 0xFF9F)) return false;
    // Characters from U+2000 on are settled by the first test, so the cast loses nothing. Below
    // that the code decides: U+00A2 has the pair 81 91 and is wide, U+00A5 has the byte 5C and is
    // not.
    return c >= 0x2000 || code932FromChar(static_cast<char16_t>(c)) > 0xFF;
}

char32_t composedChar(char32_t letter, char32_t mark) {
    hb_codepoint_t composed = 0;
    return hb_unicode_compose(hb_unicode_funcs_get_default(), letter, mark, &composed) ? composed
                                                                                       : 0;
}

bool turnsWithVerticalLine(char32_t c) {
    const int orientation =
        u_getIntPropertyValue(static_cast<UChar32>(c), UCHAR_VERTICAL_ORIENTATION);
    // The second value is for characters that want a vertical form and are turned where a font has
    // none.
    return orientation == U_VO_ROTATED || orientation == U_VO_TRANSFORMED_ROTATED;
}

}  // namespace platform::inline oxlayer
