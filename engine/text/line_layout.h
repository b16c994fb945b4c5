// One line of a text: trimmed, reversed, spread or aligned, and each character given its place.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/text/placement.h"
#include "engine/text/text_frame.h"

namespace ox {

struct PlacedChar {
    const TextChar* character = nullptr;
    platform::POINT cell;    // top left of its cell on the line, in pixels
    platform::POINT device;  // where a device context writes it
    platform::POINT pdf;     // where the PDF writer does
};

struct PlacedLine {
    std::vector<PlacedChar> characters;
    platform::RECT box;  // in pixels, empty when there is no character
};

struct LineRules {
    std::int16_t align = 0;  // 0 start, 1 end, 2 centre, 3 justified
    std::int16_t direction = 0;
    BreakRules breaking;
    PlacementRules placement;
    const PdfFaceMetrics* pdf = nullptr;  // of a PDF job
};

PlacedLine layoutLine(std::span<const TextChar> chars, const TextLine& line, const LinePlace& place,
                      const LineRules& rules, const PixelScale& scale);

}  // namespace ox
