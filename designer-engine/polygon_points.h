// The points of the polygon that the user draws or edits.
#pragma once

#include <cstdint>
#include <vector>

#include "designer-engine/form_document.h"

namespace ox {

// With the shift that the buffer keeps beside them.
std::vector<platform::POINT> shiftedPoints(const PolygonPointBuffer& buffer);

std::int32_t pushPoint(PolygonPointBuffer& buffer, platform::POINT point, std::int32_t index,
                       std::int32_t curve, std::int32_t closed);

// A new point on the edge near (x, y).
std::int32_t cutEdge(FormDocument& document, std::int32_t x, std::int32_t y);

// Moves a point, given from the corner of the ellipse's box, onto the ellipse; with snap in steps
// of 15 degrees.
platform::POINT pointOnEllipse(bool snap, std::int32_t sx, std::int32_t sy, std::int32_t width,
                               std::int32_t height, platform::POINT point);

}  // namespace ox
