// How far a character is moved from its plain place on the line, so that it turns about the middle
// of its cell although fonts turn about their top left corner.
#pragma once

#include <cstdint>

#include "engine/text/text_chars.h"

namespace ox {

// In thousandths of 1/23040 inch, y downwards.
struct PlacementOffset {
    std::int64_t x = 0;
    std::int64_t y = 0;
};

struct PlacementRules {
    std::int32_t angle = 0;
    bool verticalDirection = false;
    bool verticalFace = false;
    bool sizeBasedFontWidth = false;  // the form asks for the older way of drawing
    std::int32_t cellWidth = 0;       // of a full-width character, in 1/23040 inch
    std::int32_t cellHeight = 0;
    std::int32_t internalLeading = 0;  // part of the cell's height
};

// Whether a record's characters lie on their side: their widths then add up down the page.
constexpr bool isSideways(std::int32_t angle) {
    return (angle > 45 && angle < 135) || (angle > 225 && angle < 315);
}

PlacementOffset placementOf(const TextChar&, const PlacementRules&);

}  // namespace ox
