#pragma once

#include <cstdint>

#include "engine/chart/chart.h"

namespace ox {

// Draws a chart on the open page, or opens one. A caller without any data text has a bad argument;
// empty data draws nothing. Results are those of placeChart, kBadArgument or what opening the page
// gives.
std::int32_t drawGraph(OutputContext&, const GraphRequest&);
std::int32_t checkGraph(OutputContext&, const GraphRequest&);  // what drawGraph refuses

}  // namespace ox
