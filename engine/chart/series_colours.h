// The colours of a chart's series. Form or program choose them; a new graph in the designer begins
// with those of designer/document/graph_info.h.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/chart/chart_params.h"

namespace ox {

// Of the numbers that a form has: 0 black, 1 white, 2 red and so on.
platform::COLORREF graphColour(std::int32_t index);
// Gives the series their solid colours from those that they were given in their order.
void setSolidColours(std::vector<ChartSeries>&, const std::vector<platform::COLORREF>& given,
                     bool inColour);

}  // namespace ox
