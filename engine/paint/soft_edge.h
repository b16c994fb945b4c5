// Masks made into shades of one colour.
#pragma once

#include <cstdint>

#include "engine/paint/raster.h"

namespace ox {

// The colour where a disc about the pixel lies on the mask, white where it misses it, and a fade
// between. The diameter is in pixels, at least 1.
Raster shadeSoftEdge(const Mask&, std::int32_t diameter, platform::COLORREF);
// Of a part of the picture; white around it.
Raster shadeSoftEdge(const Mask&, std::int32_t diameter, platform::COLORREF,
                     const platform::RECT& wanted);

// The mask leaning to the right, or to the left for a negative angle (degrees). Row `lowest` stays,
// which may lie below the mask. The result has `width` columns from column `left` on.
Mask slantedMask(const Mask&, std::int32_t angle, std::int32_t lowest, std::int32_t left,
                 std::int32_t width);
// Pixels by which a mask of this height leans.
std::int32_t slantWidth(std::int32_t angle, std::int32_t height);

}  // namespace ox
