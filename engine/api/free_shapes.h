// Shapes that a caller draws on the current page without a form object. They
// take the pen, fill and colours that settings gave the job. Places are in 0.01 mm from the corner
// of the page, or of the current label. Every call opens the page where none is open.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/types.h"

namespace ox {

struct Job;

struct FreeBox {
    std::int32_t sx = 0;
    std::int32_t sy = 0;
    std::int32_t ex = 0;
    std::int32_t ey = 0;
};

FreeBox orderedCorners(const FreeBox&);
platform::RECT devicePixels(const Job&, const FreeBox&);

enum class FreeStyle {
    kPlain,  // corners in any order
    // Corners as given. A fill pattern of 1000 is solid in the background colour, and rounding ends
    // at half a side.
    kExtended,
};

std::int32_t drawFreeLine(Job&, const FreeBox&);
// corners: 1 top left, 2 top right, 4 bottom left, 8 bottom right are rounded.
std::int32_t drawFreeBox(Job&, FreeBox, std::int32_t radius, std::int32_t corners, FreeStyle);
std::int32_t drawFreeEllipse(Job&, FreeBox, FreeStyle);
// What these refuse before they draw: also the whole of such a call on a job that records it.
std::int32_t checkFreeArc(Job&, std::int32_t mode);
std::int32_t checkFreePolygon(Job&, std::int32_t close, std::int32_t mode, std::string_view points);

// From the ray through one point counter-clockwise to the other; mode 1 arc, 2 pie, 3 chord.
std::int32_t drawFreeArc(Job&, FreeBox, platform::POINT start, platform::POINT end,
                         std::int32_t mode);
// points: x and y of each, separated by commas. mode: 1 straight, 0 smooth.
std::int32_t drawFreePolygon(Job&, std::int32_t close, std::int32_t mode, std::string_view points);

}  // namespace ox
