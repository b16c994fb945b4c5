// Masks made into shades of one colour.
#pragma once

#include <cstdint>

#include "engine/paint/raster.h"

namespace ox {

// The colour where a disc about the pixel lies on the mask, white where it misses it, and a fade
// between. The diameter is in pixels, at least 1.
Raster shadeSoftEdge(const Mask&, std::int32_t diameter, platform::COLORREF);

// Leans the mask to the right, or to the left for a negative angle (degrees). Its lowest row stays.
void slantMask(Mask&, std::int32_t angle);
// Pixels by which a mask of this height leans.
std::int32_t slantWidth(std::int32_t angle, std::int32_t height);

}  // namespace ox
