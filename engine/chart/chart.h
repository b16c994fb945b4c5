// Business charts of ten kinds, drawn into a rectangle of the page from lists of values, names and
// colours.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/chart/chart_params.h"

namespace ox {

struct OutputContext;

struct GraphRequest {
    std::int32_t kind = 0;  // a ChartKind
    std::int32_t x = 0;     // the rectangle in 0.01 mm
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
    // Items separated by commas or TABs; marked texts, see platform/codepage.h.
    std::string_view data;
    std::string_view fontInfo;
    std::string_view numInfo;
    std::string_view info1;
    std::string_view info2;
};

constexpr std::int32_t kChartNotDrawn = -67;

// The lists of a request as parameters; the chart of a form object fills them itself.
ChartParams chartParams(const OutputContext&, const GraphRequest&);
// The pieces of such parameters: numbers out of a list, pairs of them as points, a scale, and texts
// cut to what fits, never within a character.
std::vector<double> chartData(std::string_view list);
std::vector<ScatterPoint> scatterPoints(const std::vector<double>& data);
ChartScale chartScale(std::string_view min, std::string_view max, std::string_view step,
                      platform::COLORREF colour, std::string_view unit);
std::string chartName(std::string_view text);
std::string chartFace(std::string_view text);
// The rectangle of a request.
void setChartRect(ChartParams&, std::int32_t x, std::int32_t y, std::int32_t width,
                  std::int32_t height);

// Draws on the open page and brings the chart to the printer. kOk, kNoMemory, kChartNotDrawn or
// kFontNotEmbeddable: drawn all the same, context.text->refusedFace names the face.
std::int32_t placeChart(OutputContext&, const ChartParams&);

}  // namespace ox
