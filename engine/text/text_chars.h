// A text as the characters that layout moves about: a surrogate pair, or a base character with its
// combining marks, is one of them and is never torn apart.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/form/field_values.h"
#include "platform/types.h"

namespace ox {

struct TextChar {
    std::uint32_t start = 0;  // in the UTF-16 text
    std::uint32_t length = 0;
    std::uint32_t slots = 0;  // half pitches under pitchPerSlot: its bytes or units in the source
    char16_t unit = 0;        // the first one
    bool fullWidth = false;
    bool lineEnd = false;  // CR LF, LF or CR
    // The cell in 1/23040 inch, as if not rotated.
    std::int32_t width = 0;
    std::int32_t height = 0;

    std::u16string_view of(std::u16string_view text) const { return text.substr(start, length); }
};

// A zero ends the text: stored texts may be padded.
std::vector<TextChar> splitCharacters(std::u16string_view text, TextSource source);

// Units of the character at position, which lies inside the text.
std::size_t clusterLength(std::u16string_view text, std::size_t position);
bool isCombiningMark(char16_t unit);
// Units of the selector that a text begins with; it chooses one of several forms of a kanji.
std::size_t variationSelectorLength(std::u16string_view text);

// Widths in half-width cells: 2 for a full-width character.
std::int32_t widthOfW(std::u16string_view text);
std::u16string_view leftByWidthW(std::u16string_view text, std::int32_t cells);

// User-defined characters, which fonts do not carry.
constexpr bool isPrivateUseW(char16_t unit) {
    return unit >= 0xE000 && unit <= 0xF8FF;
}

}  // namespace ox
