#pragma once

#include <cstdint>

#include "engine/chart/chart.h"

namespace ox {

struct Job;

// Draws a chart on the open page, or opens one. A caller without any data text has a bad argument;
// empty data draws nothing. Results are those of placeChart, kBadArgument or what opening the page
// gives.
std::int32_t drawGraph(Job&, const GraphRequest&);
std::int32_t checkGraph(Job&, const GraphRequest&);  // arguments that drawGraph refuses
// For a job that only records: what it refuses, also for want of room or values.
std::int32_t tryGraph(Job&, const GraphRequest&);

}  // namespace ox
