// The parts of a chart in drawing order: what frames the data, then the data. False when a pen or a
// brush could not be made; what is drawn stays.
#pragma once

#include "engine/chart/chart_layout.h"

namespace ox {

bool drawChartAxes(ChartCanvas&, const ChartParams&, const ChartLayout&);
void drawValueLabels(ChartCanvas&, const ChartParams&, const ChartLayout&);
void drawCategoryLabels(ChartCanvas&, const ChartParams&, const ChartLayout&);
void drawSeriesLabels(ChartCanvas&, const ChartParams&, const ChartLayout&);
bool drawChartLegend(ChartCanvas&, const ChartParams&, const ChartLayout&);

bool drawHorizontalBars(ChartCanvas&, const ChartParams&, const ChartLayout&);
bool drawVerticalBars(ChartCanvas&, const ChartParams&, const ChartLayout&);
bool drawHorizontalBars3d(ChartCanvas&, const ChartParams&, const ChartLayout&);
bool drawVerticalBars3d(ChartCanvas&, const ChartParams&, const ChartLayout&);
bool drawAreaChart(ChartCanvas&, const ChartParams&, const ChartLayout&);
bool drawLineChart(ChartCanvas&, const ChartParams&, const ChartLayout&);
bool drawScatterChart(ChartCanvas&, const ChartParams&, const ChartLayout&);
bool drawRadarChart(ChartCanvas&, const ChartParams&, const ChartLayout&);
// Also false when the values add up to 0.
bool drawPieChart(ChartCanvas&, const ChartParams&, const ChartLayout&);
bool drawPieChart3d(ChartCanvas&, const ChartParams&, const ChartLayout&);

// The series' pen, brush and background.
bool selectSeries(ChartCanvas&, const ChartSeries&);
// By percent of the whole lightness; below 0 darker.
platform::COLORREF shadeColour(platform::COLORREF, std::int32_t percent);
// Clockwise from the top.
platform::POINT polarPoint(double degrees, std::int32_t radius);

// How values become pixels along the value axis.
struct ChartSpan {
    std::int64_t full = 0;      // the whole axis
    std::int64_t positive = 0;  // from the origin to the end of the maximum
    std::int64_t negative = 0;  // and to that of the minimum

    ChartSpan(std::int32_t minEnd, std::int32_t origin, std::int32_t maxEnd);
    // From the origin to the value, below 0 towards the minimum; beyond the ends of the scale too.
    // The scale may be a multiple of the values' unit.
    std::int32_t length(double value, const ChartScale&, std::int32_t unit = 1) const;
    // The same, but 0 for what lies on the other side of 0 than the whole scale.
    std::int32_t fromOrigin(double value, const ChartScale&, std::int32_t unit = 1) const;
};
ChartSpan uprightSpan(const ChartLayout&);
ChartSpan levelSpan(const ChartLayout&);

}  // namespace ox
