/*
 * Cuts UTF-16 text into the characters that layout places, and measures text in half-width cells.
 * Splitting goes by clusters: a code point, a variation selector behind it and the combining marks
 * that follow stay together. Measuring goes by code points instead and gives selectors, marks and
 * invisible characters no cells. Nothing is kept between calls.
 */
#include "engine/text/text_chars.h"

#include <algorithm>
#include <iterator>

#include "platform/codepage.h"

namespace ox {
namespace {

// Half-width are U+0001..U+007E and half-width katakana.
bool isFullWidthW(char16_t unit) {
    // Surrogates lie outside both ranges, so a pair counts as full-width by its first unit.
    return !(unit >= 0x0001 && unit <= 0x007E) && !(unit >= 0xFF61 && unit <= 0xFF9F);
}

struct UnitRange {
    char16_t low;
    char16_t high;
};

// In ascending order.
constexpr UnitRange kCombiningMarks[] = {
    {0x0300, 0x036F}, {0x0591, 0x05BD}, {0x05BF, 0x05BF}, {0x05C1, 0x05C2}, {0x05C4, 0x05C5},
    {0x05C7, 0x05C7}, {0x0610, 0x0615}, {0x064B, 0x065E}, {0x0670, 0x0670}, {0x06D6, 0x06DC},
    {0x06DF, 0x06E4}, {0x06E7, 0x06E8}, {0x06EA, 0x06ED}, {0x0711, 0x0711}, {0x0730, 0x074A},
    {0x07A6, 0x07B0}, {0x0901, 0x0903}, {0x093C, 0x093C}, {0x093E, 0x094D}, {0x0951, 0x0954},
    {0x0962, 0x0963}, {0x0981, 0x0983}, {0x09BC, 0x09BC}, {0x09BE, 0x09C4}, {0x09C7, 0x09C8},
    {0x09CB, 0x09CD}, {0x09D7, 0x09D7}, {0x09E2, 0x09E3}, {0x0A01, 0x0A03}, {0x0A3C, 0x0A3C},
    {0x0A3E, 0x0A42}, {0x0A47, 0x0A48}, {0x0A4B, 0x0A4D}, {0x0A70, 0x0A71}, {0x0A81, 0x0A83},
    {0x0ABC, 0x0ABC}, {0x0ABE, 0x0AC5}, {0x0AC7, 0x0AC9}, {0x0ACB, 0x0ACD}, {0x0AE2, 0x0AE3},
    {0x0B01, 0x0B03}, {0x0B3C, 0x0B3C}, {0x0B3E, 0x0B43}, {0x0B47, 0x0B48}, {0x0B4B, 0x0B4D},
    {0x0B56, 0x0B57}, {0x0B82, 0x0B82}, {0x0BBE, 0x0BC2}, {0x0BC6, 0x0BC8}, {0x0BCA, 0x0BCD},
    {0x0BD7, 0x0BD7}, {0x0C01, 0x0C03}, {0x0C3E, 0x0C44}, {0x0C46, 0x0C48}, {0x0C4A, 0x0C4D},
    {0x0C55, 0x0C56}, {0x0C82, 0x0C83}, {0x0CBC, 0x0CBC}, {0x0CBE, 0x0CC4}, {0x0CC6, 0x0CC8},
    {0x0CCA, 0x0CCD}, {0x0CD5, 0x0CD6}, {0x0D02, 0x0D03}, {0x0D3E, 0x0D43}, {0x0D46, 0x0D48},
    {0x0D4A, 0x0D4D}, {0x0D57, 0x0D57}, {0x0D82, 0x0D83}, {0x0DCA, 0x0DCA}, {0x0DCF, 0x0DD1},
    {0x0DD4, 0x0DD4}, {0x0DD6, 0x0DD6}, {0x0DD8, 0x0DDF}, {0x0DF2, 0x0DF3}, {0x0E31, 0x0E31},
    {0x0E33, 0x0E3A}, {0x0E47, 0x0E4E}, {0x0EB1, 0x0EB1}, {0x0EB3, 0x0EBC}, {0x0EC8, 0x0ECD},
    {0x0F18, 0x0F19}, {0x0F35, 0x0F35}, {0x0F37, 0x0F37}, {0x0F39, 0x0F39}, {0x0F3E, 0x0F3F},
    {0x0F71, 0x0F84}, {0x0F86, 0x0F87}, {0x0F90, 0x0F97}, {0x0F99, 0x0FBC}, {0x17B6, 0x17D2},
    {0x17DD, 0x17DD}, {0x18A9, 0x18A9}, {0x20D0, 0x20F0}, {0x302A, 0x302F}, {0x3099, 0x309A},
    {0xFE20, 0xFE2F},
};

}  // namespace

// The early exit repeats the table's lowest mark and its gap between U+309A and U+FE20, so a range
// added there must change these bounds too, or it is never found.
bool isCombiningMark(char16_t unit) {
    // What texts are made of.
    if (unit < kCombiningMarks[0].low || (unit > 0x309A && unit < 0xFE20)) return false;
    // Finds the first range that ends at or after the unit, so only its low end is left to check.
    // U+05BE lands on U+05BF..U+05BF, whose low is greater, and is no mark.
    const auto* range = std::ranges::lower_bound(kCombiningMarks, unit, {}, &UnitRange::high);
    return range != std::end(kCombiningMarks) && range->low <= unit;
}

std::size_t variationSelectorLength(std::u16string_view text) {
    if (text.empty()) return 0;
    return platform::isVariationSelector(platform::firstCodePoint(text))
               ? platform::firstCharLength(text)
               : 0;
}

std::size_t clusterLength(std::u16string_view text, std::size_t position) {
    text = text.substr(position);
    std::size_t length = platform::firstCharLength(text);
    // The selector is taken before the marks, since the loop below would stop at it.
    length += variationSelectorLength(text.substr(length));
    while (length < text.size() && isCombiningMark(text[length])) ++length;
    return length;
}

std::vector<TextChar> splitCharacters(std::u16string_view text, TextSource source) {
    text = text.substr(0, text.find(u'\0'));
    std::vector<TextChar> chars;
    chars.reserve(text.size());
    for (std::size_t position = 0; position < text.size();) {
        // They take no room, whatever the pitch.
        if (const char32_t code = platform::firstCodePoint(text.substr(position));
            platform::isInvisible(code)) {
            // Skipped units belong to no entry, so a start cannot be derived from the lengths
            // before it.
            position += platform::firstCharLength(text.substr(position));
            continue;
        }
        TextChar c;
        c.start = static_cast<std::uint32_t>(position);
        c.unit = text[position];
        c.lineEnd = c.unit == u'\r' || c.unit == u'\n';
        if (c.lineEnd) {
            // At the end of the text substr yields one unit, which differs from CR LF, so a last
            // CR counts as 1.
            c.length = text.substr(position, 2) == u"\r\n" ? 2 : 1;
        } else {
            c.fullWidth = isFullWidthW(c.unit);
            c.length = static_cast<std::uint32_t>(clusterLength(text, position));
            // Marks and selectors add no slots: U+304B with U+3099 behind it has length 2 but, in
            // a source counted in units, slots 1. Line ends keep 0.
            c.slots =
                source == TextSource::kBytes
                    ? (c.fullWidth ? 2 : 1)
                    : static_cast<std::uint32_t>(platform::firstCharLength(text.substr(position)));
        }
        position += c.length;
        chars.push_back(c);
    }
    return chars;
}

namespace {

// As in code page 932, which has narrow characters and wide ones.
std::int32_t cellsOfFirst(std::u16string_view text) {
    const char32_t c = platform::firstCodePoint(text);
    // Reads text[0], so the text must not be empty; both callers check that first.
    if (platform::isInvisible(c) || isCombiningMark(text[0]) || variationSelectorLength(text) > 0)
        return 0;
    return platform::isFullWidth(c) ? 2 : 1;
}

}  // namespace

std::int32_t widthOfW(std::u16string_view text) {
    std::int32_t cells = 0;
    for (; !text.empty(); text.remove_prefix(platform::firstCharLength(text)))
        cells += cellsOfFirst(text);
    return cells;
}

// Stops before the first character that exceeds the cells: with 3 cells and two wide characters,
// the second would leave -1, so one is returned. Marks behind the last that fits cost 0 and are
// still taken.
std::u16string_view leftByWidthW(std::u16string_view text, std::int32_t cells) {
    std::size_t end = 0;
    while (end < text.size()) {
        cells -= cellsOfFirst(text.substr(end));
        if (cells < 0) break;
        end += platform::firstCharLength(text.substr(end));
    }
    return text.substr(0, end);
}

}  // namespace ox
