#include "engine/api/free_charts.h"

#include "engine/job/page_cycle.h"
#include "engine/output/context.h"
#include "engine/output/text_state.h"

namespace ox {

std::int32_t checkGraph(OutputContext& context, const GraphRequest& request) {
    if (request.kind < 1 || request.kind > 10 || request.width <= 0 || request.height <= 0)
        return kBadArgument;
    if (request.data.empty()) return kOk;
    const bool radar = request.kind == static_cast<std::int32_t>(ChartKind::kRadar);
    if (request.numInfo.empty() || request.info1.empty() || (radar && request.info2.empty()))
        return kBadArgument;
    return ensurePageOpen(context);
}

std::int32_t drawGraph(OutputContext& context, const GraphRequest& request) {
    context.text->refusedFace.clear();
    const std::int32_t error = checkGraph(context, request);
    if (error || request.data.empty()) return error;
    return placeChart(context, chartParams(context, request));
}

}  // namespace ox
