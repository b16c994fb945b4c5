/*
 * Places the characters of one broken line, in thousandths of a pixel. layoutLine first narrows
 * the line to what is drawn, then settles pitch and start for its alignment, and last asks a
 * LineSpacing for the start of each character in turn. Distances along the line are summed in the
 * fine unit of the layout and only the sums are turned into pixels, so rounding does not add up
 * from character to character.
 */
#include "engine/text/line_layout.h"

#include <algorithm>
#include <cmath>

#include "engine/text/geometry.h"
#include "engine/text/text_chars.h"

namespace ox {
namespace {

constexpr std::int16_t kAlignEnd = 1;
constexpr std::int16_t kAlignCentre = 2;
constexpr std::int16_t kAlignJustified = 3;

// Spaces at a place where words were wrapped are not drawn.
std::span<const TextChar> visiblePart(std::span<const TextChar> chars, const TextLine& line,
                                      bool wordWrap) {
    // Spaces at the head of a paragraph stay, since they were typed as an indent and not left by a
    // break. A line of spaces alone may become empty.
    std::size_t first = line.first, last = line.last;
    if (wordWrap) {
        while (last > first && chars[last - 1].unit == u' ') --last;
        while (!line.startsParagraph && first < last && chars[first].unit == u' ') ++first;
    }
    return chars.subspan(first, last - first);
}

// Distances along the line, in thousandths of 1/23040 inch.
class LineSpacing {
  public:
    // A justified line has its free space shared out evenly, reckoned from the character sizes
    // alone, so half pitches and script gaps are off; they would miss the end of the line.
    LineSpacing(const LineRules& rules, std::int64_t pitch, bool justified)
        : pitch_(pitch),
          cellWidth_(rules.placement.cellWidth),
          measureHeights_(rules.breaking.measureHeights),
          pitchPerSlot_(rules.breaking.pitchPerSlot && !justified),
          scriptGap_(rules.breaking.scriptGap && !justified) {}

    std::int64_t advance(const TextChar& c) const {
        return std::int64_t{measureHeights_ ? c.height : c.width} * 1000;
    }
    // The start of the next character.
    std::int64_t next(const TextChar& c) {
        if (scriptGap_ && previous_ && previous_->fullWidth != c.fullWidth)
            gaps_ += cellWidth_ * 1000 / 4;
        // Counts what lies before this character. After one full-width and one half-width
        // character that is 3 slots, so 1.5 pitches per slot but 2 pitches per character.
        const std::int64_t pitches = pitchPerSlot_ ? pitch_ * slots_ / 2 : pitch_ * count_;
        const std::int64_t start = extent_ + gaps_ + pitches;
        extent_ += advance(c);
        slots_ += c.slots;
        ++count_;
        previous_ = &c;
        return start;
    }

  private:
    std::int64_t pitch_;
    std::int64_t cellWidth_;
    bool measureHeights_;
    bool pitchPerSlot_;
    bool scriptGap_;
    std::int64_t extent_ = 0;
    std::int64_t gaps_ = 0;
    std::int64_t slots_ = 0;
    std::int64_t count_ = 0;
    const TextChar* previous_ = nullptr;
};

}  // namespace

platform::SIZE cellInPixels(const TextChar& c, const PixelScale& scale) {
    const auto pixels = [&](std::int32_t value) {
        return static_cast<std::int32_t>(scale.fromMeasureExact(std::int64_t{value} * 1000) / 1000);
    };
    return {pixels(c.width), pixels(c.height)};
}

platform::RECT inkBox(const PlacedChar& placed, const PixelScale& scale) {
    // A circle about the cell holds the character at any angle.
    const platform::SIZE cell = cellInPixels(*placed.character, scale);
    // Half the diagonal would just reach the corners; 0.6 adds a fifth. A cell of 30 by 40 has a
    // diagonal of 50 and a radius of 30 instead of 25.
    const auto radius = static_cast<std::int32_t>(std::ceil(std::hypot(cell.cx, cell.cy) * 0.6));
    const platform::POINT middle = placed.middle.whole();
    return {middle.x - radius, middle.y - radius, middle.x + radius, middle.y + radius};
}

std::int64_t lineLength(std::span<const TextChar> chars, const LineRules& rules) {
    LineSpacing spacing(rules, rules.breaking.pitch, false);
    std::int64_t end = 0;
    // Ends with the last character, without a pitch behind it; 0 for no characters.
    for (const TextChar& c : chars) end = spacing.next(c) + spacing.advance(c);
    return end;
}

// The placed characters point into chars, which must outlive the result. A line with nothing
// visible gives no characters and an untouched box.
PlacedLine layoutLine(std::span<const TextChar> chars, const TextLine& line, const LinePlace& place,
                      const LineRules& rules, const PixelScale& scale) {
    PlacedLine placed;
    const auto visible = visiblePart(chars, line, rules.breaking.wordWrap);
    if (visible.empty()) return placed;
    const std::size_t count = visible.size();
    const auto at = [&](std::size_t i) -> const TextChar& {
        return visible[rules.direction >= 2 ? count - 1 - i : i];
    };

    const bool wrapped = rules.breaking.wordWrap && !line.endsParagraph;
    const bool justified = wrapped || rules.align == kAlignJustified;
    std::int64_t pitch = rules.breaking.pitch;
    std::int64_t start = 0;
    if (justified) {
        std::int64_t slack = place.extent;
        for (const TextChar& c : visible) slack -= LineSpacing(rules, 0, true).advance(c);
        const auto gaps = static_cast<std::int64_t>(count) - 1;
        // Three characters of 200 in an extent of 1000 leave 400, so a pitch of 200. A line that
        // hangs over has negative slack and is squeezed to fit. A single character has no gap to
        // widen and stays at the start.
        pitch = gaps > 0 ? slack / gaps : 0;
    } else if (rules.align == kAlignEnd || rules.align == kAlignCentre) {
        start = (place.extent - lineLength(visible, rules)) / (rules.align == kAlignCentre ? 2 : 1);
    }

    const bool vertical = isVerticalDirection(rules.direction);
    const std::int64_t startPixels = scale.fromMeasure(start);
    const std::int64_t lineX = place.x + (vertical ? 0 : startPixels);
    const std::int64_t lineY = place.y + (vertical ? startPixels : 0);
    LineSpacing spacing(rules, pitch, justified);
    placed.characters.reserve(count);
    const auto [cosine, sine] = directionOf(rules.placement.angle);
    for (std::size_t i = 0; i < count; ++i) {
        const TextChar& c = at(i);
        // next moves the spacing on, so it is called once for each character, in drawing order.
        const std::int64_t along = scale.fromMeasureExact(spacing.next(c));
        const std::int64_t x = lineX + (vertical ? 0 : along);
        const std::int64_t y = lineY + (vertical ? along : 0);
        const PlacementOffset offset = placementOf(c, rules.placement);
        const PixelPoint origin{x + scale.fromMeasureExact(offset.x),
                                y + scale.fromMeasureExact(offset.y)};
        // Times 500 is half the size in thousandths. The half cell is turned with the line to lead
        // from origin to middle: at 270 degrees that is halfHeight to the left and halfWidth down.
        const double halfWidth = scale.fromMeasureExact(std::int64_t{c.width} * 500);
        const double halfHeight = scale.fromMeasureExact(std::int64_t{c.height} * 500);
        placed.characters.push_back(
            {&c,
             {x, y},
             origin,
             {origin.x + static_cast<std::int64_t>(halfWidth * cosine + halfHeight * sine),
              origin.y + static_cast<std::int64_t>(halfHeight * cosine - halfWidth * sine)}});
    }

    const platform::POINT first = placed.characters.front().cell.whole();
    const PlacedChar& lastChar = placed.characters.back();
    const platform::POINT last = lastChar.cell.whole();
    const std::int64_t end = scale.fromMeasure(spacing.advance(*lastChar.character)) / 1000;
    const std::int64_t thickness =
        rules.breaking.measureHeights ? rules.placement.cellWidth : rules.placement.cellHeight;
    const std::int64_t across = scale.fromMeasure(thickness * 1000) / 1000;
    placed.box = {first.x, first.y, static_cast<std::int32_t>(last.x + (vertical ? across : end)),
                  static_cast<std::int32_t>(last.y + (vertical ? end : across))};
    return placed;
}

}  // namespace ox
