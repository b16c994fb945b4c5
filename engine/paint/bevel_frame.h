// Bevelled frames of boxes and ellipses: a band along the edge that looks raised or sunken in a
// light from the upper left.
#pragma once

#include <cstdint>

#include "engine/form/records.h"
#include "engine/paint/raster.h"
#include "engine/paint/shape_params.h"

namespace ox {

// Frame styles: 1 raised, 2 sunken, 3 an outer ring raised and an inner one sunken, 4 the reverse.
// Widths in pixels; the rings of 3 and 4 have a flat band between them.
struct BevelFrame {
    std::int32_t width = 0;
    std::int32_t flatWidth = 0;
    std::int32_t style = 1;
    std::int32_t depth = 0;  // 0 to 50
};

// Light what a picture holds of a shape: a box with rounded corners, or an ellipse in its box.
void bevelShadeBox(Raster&, const platform::RECT& box, const BevelFrame&, std::int32_t cornerMask);
void bevelShadeEllipse(Raster&, const platform::RECT& box, const BevelFrame&);

// Draws the shape with its fill and frame; it has no other outline.
void drawFrameShape(OutputContext&, const ShapeParams&, const ExtendedDrawAttributes&);

}  // namespace ox
