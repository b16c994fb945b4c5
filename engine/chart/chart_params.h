// What a chart shows and how: its kind, values, names, colours, scales and fonts, all given by form
// or program. A new graph in the designer begins with those of designer/document/graph_info.h.
#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <string>
#include <vector>

#include "platform/types.h"

namespace ox {

enum class ChartKind : std::int32_t {
    kHorizontalBars = 1,
    kVerticalBars = 2,
    kPie = 3,
    kRadar = 4,
    kArea = 5,  // stacked
    kScatter = 6,
    kLine = 7,
    kHorizontalBars3d = 8,
    kVerticalBars3d = 9,
    kPie3d = 10,
};

// A fill as form objects have it (fill.h).
struct ChartFill {
    std::int32_t style = -1;  // below 0: the chart's own grey
    std::int32_t colour1 = 0;
    std::int32_t colour2 = 0;
    std::int32_t textureHue = 0;  // offsets, -50 to 50
    std::int32_t textureLightness = 0;
    std::int32_t textureSaturation = 0;
    std::int32_t gradientMode = 0;
    std::int32_t gradientLightness = 0;
    std::int32_t gradientColour1 = 0;
    std::int32_t gradientColour2 = 0;
    std::int32_t gradientVariant = 0;
};

struct ChartScale {
    std::int64_t min = 0;
    std::int64_t max = 0;
    std::int64_t step = 0;
    platform::COLORREF colour = 0;
    std::string unit;
};

struct ChartFont {
    static constexpr std::int32_t kLargest = 1000;  // names without room take a step for each point

    std::string face;
    std::int32_t size = 0;  // points
};

struct ChartSeries {
    std::string name;
    platform::COLORREF foreColour = 0;         // lines, outlines and hatches
    platform::COLORREF backColour = 0xFFFFFF;  // behind hatches
    platform::COLORREF nameColour = 0;
    std::int32_t fillKind = 0;           // 0 to 11 as for objects, 12 black
    std::int32_t penStyle = 0;           // 0 solid, 1 dash, 2 dot, 3 dash-dot, 4 dash-dot-dot
    std::int32_t markerKind = 0;         // 0 none, 1 square, 2 circle, 3 and 4 triangles, 5 diamond
    platform::COLORREF solidColour = 0;  // of solid fills: without colours a grey

    platform::COLORREF fillColour() const { return fillKind == 1 ? solidColour : foreColour; }
};

struct ChartCategory {
    std::string name;
    platform::COLORREF colour = 0;
};

struct ScatterPoint {
    double x = 0;
    double y = 0;
};

struct ScatterPoints {
    std::vector<ScatterPoint> points;
    std::int32_t markerKind = 1;
    platform::COLORREF colour = 0;
    std::int32_t divisor = 1;  // the points are in units of one divisor-th of a scale unit
};

// A value that was left blank or not given, such as that of a month to come. No number compares
// with it: see std::isnan.
constexpr double kMissingValue = std::numeric_limits<double>::quiet_NaN();
// A text in quotes: a comma between them would have moved the values behind it, so a chart that has
// one is not drawn.
constexpr double kQuotedValue = std::numeric_limits<double>::infinity();

// Texts are in code page 932.
struct ChartParams {
    ChartKind kind = ChartKind::kVerticalBars;
    std::int32_t x = 0;  // the rectangle in twips
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
    ChartScale scale;
    ChartScale xScale;  // scatter only
    bool legend = false;
    ChartFill wallFill;  // of the 3-D bars
    ChartFill floorFill;
    ChartFont seriesFont;
    ChartFont categoryFont;  // of a scatter chart: its X axis
    ChartFont valueFont;
    std::vector<ChartSeries> series;
    std::vector<ChartCategory> categories;
    std::vector<double> data;  // a row of series values for each category
    ScatterPoints scatter;

    // Of the data, how many have a place in the chart.
    std::size_t valueCount() const {
        return kind == ChartKind::kScatter
                   ? 2 * scatter.points.size()
                   : series.size() * std::max<std::size_t>(categories.size(), 1);
    }
    // Without categories each series has one value.
    double value(std::size_t seriesIndex, std::size_t category = 0) const {
        const std::size_t at = category * series.size() + seriesIndex;
        return at < data.size() ? data[at] : kMissingValue;
    }
};

}  // namespace ox
