/*
 * Checks a request for a chart and has placeChart draw it on the open page. drawGraph and tryGraph
 * both go through checkGraph, which also opens the page, and differ in which results they pass on.
 */
#include "engine/api/free_charts.h"

#include "engine/job/job_context.h"
#include "engine/job/page_cycle.h"
#include "engine/output/text_state.h"
#include "engine/text/fonts.h"

namespace ox {

std::int32_t checkGraph(Job& job, const GraphRequest& request) {
    if (request.kind < 1 || request.kind > 10 || request.width <= 0 || request.height <= 0)
        return kBadArgument;
    // Comes before the page is opened, so empty data opens none. Both callers test for it again,
    // as kOk alone does not mean that there is a chart.
    if (request.data.empty()) return kOk;
    const bool radar = request.kind == static_cast<std::int32_t>(ChartKind::kRadar);
    if (request.numInfo.empty() || request.info1.empty() || (radar && request.info2.empty()))
        return kBadArgument;
    return openPageToDraw(job);
}

std::int32_t tryGraph(Job& job, const GraphRequest& request) {
    const std::int32_t error = checkGraph(job, request);
    if (error || request.data.empty()) return error;
    const std::int32_t placed = placeChart(job, chartParams(job, request));
    // Other results of placeChart count as success here.
    return placed == kChartNotDrawn || placed == kNoMemory ? placed : std::int32_t{kOk};
}

std::int32_t drawGraph(Job& job, const GraphRequest& request) {
    job.text->refusedFace.clear();
    const std::int32_t error = checkGraph(job, request);
    if (error || request.data.empty()) return error;
    forgetLacks(*job.text);
    const std::int32_t placed = placeChart(job, chartParams(job, request));
    return placed ? placed : lackOfFonts(job);
}

}  // namespace ox
