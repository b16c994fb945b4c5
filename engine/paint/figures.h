// Figures that objects of both generations and the free drawing calls share. They draw with what is
// selected; points are device pixels unless told.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/output/device.h"

namespace ox {

// The right and bottom edge belong to the figure, as to the next one. False when it was not drawn.
bool drawBox(OutputContext&, const platform::RECT& box);

// Corners of `box` with their bit in `corners` (1 top left, 2 top right, 4 bottom left, 8 bottom
// right) are rounded.
void drawRoundedBox(OutputContext&, const platform::RECT& box, std::int32_t radius,
                    std::int32_t corners);

// Mode 1 arc, 2 pie, 3 chord; others draw nothing. False when nothing was drawn.
bool drawArcFigure(OutputContext&, std::int32_t mode, const platform::RECT& box,
                   platform::POINT start, platform::POINT end);

// Straight for kind 1 or up to three points, else smooth. Page points.
void drawPointFigure(OutputContext&, std::vector<platform::POINT> points, bool closed,
                     std::int32_t curveKind);

// A polygon, or the Bézier points of a curve. Device pixels. False when it was not drawn; a closed
// curve always counts as drawn.
bool drawOutline(OutputContext&, std::span<const platform::POINT> points, bool closed, bool smooth);

// The Bézier points of a smooth curve through more than three page points.
std::vector<platform::POINT> smoothCurve(std::span<const platform::POINT> points, bool closed);

}  // namespace ox
