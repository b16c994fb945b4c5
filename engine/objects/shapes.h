// Drawers of lines, boxes, ellipses, arcs, polygons and curves, by the index of an object's first
// record in the current section. 0; -1 when a pen cannot be made or a polygon has no points.
#pragma once

#include <cstdint>

namespace ox {

struct OutputContext;

std::int32_t drawLineObject(OutputContext&, std::int32_t index);
std::int32_t drawBoxObject(OutputContext&, std::int32_t index);
std::int32_t drawCircleObject(OutputContext&, std::int32_t index);
std::int32_t drawArcObject(OutputContext&, std::int32_t index);
std::int32_t drawPolygonObject(OutputContext&, std::int32_t index);

std::int32_t drawLine2Object(OutputContext&, std::int32_t index);
std::int32_t drawBox2Object(OutputContext&, std::int32_t index);
std::int32_t drawCircle2Object(OutputContext&, std::int32_t index);
std::int32_t drawArc2Object(OutputContext&, std::int32_t index);
std::int32_t drawPolygon2Object(OutputContext&, std::int32_t index);

}  // namespace ox
