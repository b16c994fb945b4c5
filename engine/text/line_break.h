// Where the lines of a text end: how much fits, the characters that Japanese typesetting forbids at
// either end of a line, and English words that stay whole.
//
// Extents are in thousandths of 1/23040 inch, whatever the output, so that a text breaks at the
// same places everywhere.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/text/text_chars.h"

namespace ox {

constexpr std::size_t kMaxLines = 1000;

struct BreakRules {
    std::int64_t extent = 0;  // of a full line, along the line
    std::int64_t pitch = 0;   // between characters
    std::int64_t indent = 0;  // of a paragraph's first line; below 0 of all its others
    bool measureHeights = false;
    bool wordWrap = false;
    bool kinsoku = false;
    bool pitchPerSlot = false;  // half-width characters take half the pitch
    bool scriptGap = false;     // a gap where half-width and full-width characters meet
    std::u16string_view lineHeadChars;
    std::u16string_view lineEndChars;
};

struct TextLine {
    std::size_t first = 0;  // characters, without the line end
    std::size_t last = 0;   // past the end
    bool startsParagraph = false;
    bool endsParagraph = false;
};

std::vector<TextLine> splitLines(std::span<const TextChar> chars, const BreakRules& rules);

}  // namespace ox
