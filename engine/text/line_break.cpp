#include "engine/text/line_break.h"

#include <algorithm>

namespace ox {
namespace {

bool isAtLineEnd(std::span<const TextChar> chars, std::size_t position) {
    return position >= chars.size() || chars[position].lineEnd;
}

// The number of characters that fit, at least one. There is one pitch between two characters, and
// the last one may touch the limit.
std::size_t fitLineLength(std::span<const TextChar> chars, std::int64_t limit,
                          const BreakRules& rules) {
    std::int64_t sum = 0;
    std::int64_t position = 0;  // in slots
    std::size_t count = 0;
    for (; !isAtLineEnd(chars, count); ++count) {
        const TextChar& c = chars[count];
        if (rules.measureHeights) {
            sum += std::int64_t{c.height} * 1000;
        } else {
            sum += std::int64_t{c.width} * 1000;
            if (rules.scriptGap && count > 0 && c.fullWidth != chars[count - 1].fullWidth)
                sum += std::int64_t{c.width} * 1000 / (c.fullWidth ? 4 : 2);
        }
        const auto pitches = static_cast<std::int64_t>(count);
        const std::int64_t slots = rules.pitchPerSlot ? position : 2 * pitches;
        if (sum + rules.pitch * slots / 2 >= limit ||
            sum + rules.pitch * (slots / 2 + 1) >= limit) {
            if (sum + rules.pitch * pitches <= limit) ++count;
            return std::max<std::size_t>(count, 1);
        }
        position += c.slots;
    }
    return count;
}

// Lets one more character hang over the end of the line when the break is forbidden where it is.
std::size_t kinsokuAdjust(std::span<const TextChar> chars, std::size_t position,
                          const BreakRules& rules) {
    if (position <= 1 || isAtLineEnd(chars, position)) return position;
    const bool forbidden =
        rules.lineEndChars.find(chars[position - 1].unit) != std::u16string_view::npos ||
        rules.lineHeadChars.find(chars[position].unit) != std::u16string_view::npos;
    return forbidden ? position + 1 : position;
}

// Lines may break after a space and after a hyphen.
bool isWordChar(const TextChar& c) {
    return (c.unit >= 33 && c.unit <= 44) || (c.unit >= 46 && c.unit <= 127);
}

// Moves a word that the break would cut to the next line, unless the line holds nothing else.
std::size_t wordWrapBackoff(std::span<const TextChar> chars, std::size_t position) {
    if (position == 0 || isAtLineEnd(chars, position) || !isWordChar(chars[position]) ||
        !isWordChar(chars[position - 1]))
        return position;
    std::size_t start = position - 1;
    while (start > 0 && isWordChar(chars[start - 1])) --start;
    // A word behind a single half-width character at the head of the line is cut as well.
    const bool cut = start == 0 || (start == 1 && chars[0].slots < 2);
    return cut ? position : start;
}

std::size_t breakLine(std::span<const TextChar> chars, std::int64_t limit,
                      const BreakRules& rules) {
    std::size_t length = fitLineLength(chars, limit, rules);
    if (rules.kinsoku) length = kinsokuAdjust(chars, length, rules);
    if (rules.kinsoku && rules.wordWrap) length = kinsokuAdjust(chars, length, rules);
    if (rules.wordWrap) length = wordWrapBackoff(chars, length);
    return length;
}

}  // namespace

std::vector<TextLine> splitLines(std::span<const TextChar> chars, const BreakRules& rules) {
    std::vector<TextLine> lines;
    bool startsParagraph = true;
    for (std::size_t position = 0; position < chars.size() && lines.size() < kMaxLines;) {
        TextLine line{position, position, startsParagraph, true};
        if (!chars[position].lineEnd) {
            std::int64_t limit = rules.extent;
            if (startsParagraph == (rules.indent >= 0)) limit -= std::abs(rules.indent);
            line.last += breakLine(chars.subspan(position), limit, rules);
        }
        position = line.last;
        line.endsParagraph = isAtLineEnd(chars, position);
        startsParagraph = line.endsParagraph;
        if (line.endsParagraph) ++position;
        lines.push_back(line);
    }
    return lines;
}

}  // namespace ox
