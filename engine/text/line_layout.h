// One line of a text: trimmed, reversed, spread or aligned, and each character given its place.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/text/placement.h"
#include "engine/text/text_frame.h"

namespace ox {

// In thousandths of a pixel.
struct PixelPoint {
    std::int64_t x = 0;
    std::int64_t y = 0;

    platform::POINT whole() const {
        return {static_cast<std::int32_t>(x / 1000), static_cast<std::int32_t>(y / 1000)};
    }
};

struct PlacedChar {
    const TextChar* character = nullptr;
    PixelPoint cell;    // top left of its cell on the line
    PixelPoint origin;  // where it is written, so that it turns about the middle of its cell
    PixelPoint middle;  // of the cell as it is turned
};

platform::SIZE cellInPixels(const TextChar&, const PixelScale&);
// Around the character at any angle, in pixels.
platform::RECT inkBox(const PlacedChar&, const PixelScale&);

struct PlacedLine {
    std::vector<PlacedChar> characters;
    platform::RECT box;  // in pixels, empty when there is no character
};

struct LineRules {
    std::int16_t align = 0;  // 0 start, 1 end, 2 centre, 3 justified
    std::int16_t direction = 0;
    BreakRules breaking;
    PlacementRules placement;
};

// Of characters with the usual distance between them, in measuring units.
std::int64_t lineLength(std::span<const TextChar> chars, const LineRules& rules);
PlacedLine layoutLine(std::span<const TextChar> chars, const TextLine& line, const LinePlace& place,
                      const LineRules& rules, const PixelScale& scale);

}  // namespace ox
