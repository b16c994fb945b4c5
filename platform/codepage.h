// The system code page is always 932, whatever the locale. Its mapping is the original platform's:
// user-defined F040..F9FC are U+E000..U+E757, 8160 is U+FF5E, 817C is U+FF0D, 5C is a backslash.
// What has no counterpart becomes "?" and the conversion goes on.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace platform::inline oxlayer {

constexpr bool IsDBCSLeadByte(std::uint8_t byte) {
    return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}
constexpr bool isHighSurrogate(char16_t unit) {
    return (unit & 0xFC00) == 0xD800;
}
constexpr bool isLowSurrogate(char16_t unit) {
    return (unit & 0xFC00) == 0xDC00;
}

// Bytes of the first character of text in code page 932: 1 or 2, and 0 when the text is empty.
// Host systems cut texts by bytes. Half a character counts as one byte, so that it takes along
// neither a line end, a separator nor a digit behind it: no second byte is below 0x40.
constexpr std::size_t firstCharLength(std::string_view text) {
    if (text.empty()) return 0;
    return text.size() > 1 && IsDBCSLeadByte(static_cast<std::uint8_t>(text[0])) &&
                   static_cast<std::uint8_t>(text[1]) >= 0x40
               ? 2
               : 1;
}
// Units of the first character of a UTF-16 text: 2 for a surrogate pair, 1 for a lone half.
constexpr std::size_t firstCharLength(std::u16string_view text) {
    if (text.empty()) return 0;
    return text.size() > 1 && isHighSurrogate(text[0]) && isLowSurrogate(text[1]) ? 2 : 1;
}
// The first character of a UTF-16 text that is not empty; a lone half stands for itself.
constexpr char32_t firstCodePoint(std::u16string_view text) {
    if (firstCharLength(text) < 2) return text[0];
    return 0x10000 + ((char32_t{text[0]} & 0x3FF) << 10 | (char32_t{text[1]} & 0x3FF));
}

// The character in one or two units.
inline std::u16string textOf(char32_t c) {
    if (c < 0x10000) return {static_cast<char16_t>(c)};
    return {static_cast<char16_t>(0xD7C0 + (c >> 10)), static_cast<char16_t>(0xDC00 | (c & 0x3FF))};
}

// Whole texts; zeros inside are characters like others. "932" is the system code page.
std::u16string utf16From932(std::string_view text);
std::string cp932FromUtf16(std::u16string_view text);
std::u16string utf16FromUtf8(std::string_view text);
std::string utf8FromUtf16(std::u16string_view text);  // a lone surrogate becomes U+FFFD
std::string utf8From932(std::string_view text);
std::string cp932FromUtf8(std::string_view text);
bool isValidUtf8(std::string_view text);

// Marked texts are in code page 932 or, where that would change a character, in UTF-8 after a
// byte-order mark, with which no text in 932 begins.
std::string markedFromUtf16(std::u16string_view text);
std::u16string utf16FromMarked(std::string_view text);
std::string cp932FromMarked(std::string_view text);
std::optional<std::string_view> utf8OfMarked(std::string_view text);  // without its mark
// The same text, in UTF-8 when it has a character of the code page's own extensions: readers of
// barcodes know plain Shift_JIS alone.
std::string markedForReaders(std::string text);

// One character. The code is the byte, or lead byte * 256 + trail byte.
// 0xFFFD for a code without a character; 0 for a character (other than U+0000) without a code.
char16_t charFrom932(std::uint16_t code);
std::uint16_t code932FromChar(char16_t unit);
// The one character that a letter and a combining mark behind it make, as か and U+3099 make が; 0
// where there is none.
char32_t composedChar(char32_t letter, char32_t mark);
// Chooses one of several forms of the character before it.
constexpr bool isVariationSelector(char32_t c) {
    return (c >= 0xFE00 && c <= 0xFE0F) || (c >= 0xE0100 && c <= 0xE01EF);
}
// Characters without a shape of their own: direction marks, joiners, spaces without width. Texts
// show nothing of them.
constexpr bool isInvisible(char32_t c) {
    if (c < 0x034F || (c > 0x206F && c < 0xFEFF)) return false;  // what texts are made of
    return (c >= 0x200B && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) ||
           (c >= 0x2060 && c <= 0x206F) || c == 0xFEFF || c == 0x061C || c == 0x034F ||
           c == 0x180E || (c >= 0xE0001 && c <= 0xE007F);
}
// Whether "@" faces stand the character upright in vertical lines: what takes two bytes, and
// everything beyond the alphabets.
bool isFullWidth(char32_t character);
// Whether Unicode turns the character with a vertical line. It then lies along the line even in an
// "@" face, unless the face has a vertical form of it.
bool turnsWithVerticalLine(char32_t character);

}  // namespace platform::inline oxlayer
