// Where the parts of a chart lie, in device pixels. Its axes begin and end at the minimum and
// maximum that form or program give, whatever the values are.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/chart/chart_canvas.h"

namespace ox {

// A scale from its minimum to its maximum in steps that are counted from 0 outwards. What is left
// over at either end is a partial step. Each whole step is followed by one pixel for its tick.
struct ChartAxis {
    std::int32_t steps = 0;
    std::int32_t negativeSteps = 0;  // of them, those below 0
    bool hasNegative = false;
    std::int32_t unit = 0;  // pixels of a whole step without its tick
    std::int32_t partMax = 0;
    std::int32_t partMin = 0;

    std::int32_t tick(std::int32_t step) const { return unit * step + step; }
    std::int32_t length() const { return tick(steps) + partMax + partMin; }
    // From the end of the minimum to the value 0.
    std::int32_t origin() const { return hasNegative ? partMin + tick(negativeSteps) : 0; }
};

struct ChartLayout {
    // The value 0 on both axes, or where they cross without it; the centre of round kinds.
    std::int32_t originX = 0;
    std::int32_t originY = 0;
    platform::RECT plot;
    ChartAxis value;
    ChartAxis across;            // scatter: the X axis
    std::int32_t groupSize = 0;  // of a category or series, without the pixel that follows
    std::int32_t tickLength = 0;
    platform::POINT categoryLabel;
    platform::POINT valueLabel;
    bool categoriesShown = false;
    platform::POINT legend;
    std::int32_t legendHeight = 0;
    std::int64_t ringRange = 0;  // radar: from the centre to the outer ring, in whole steps

    std::int32_t group(std::int32_t index) const { return groupSize * index + index; }
};

constexpr std::int32_t kLegendWidth = 2000;  // 0.01 mm
constexpr std::int32_t kLegendGap = 100;

bool isHorizontal(ChartKind);
bool hasPoints(ChartKind);  // on the borders of its groups: lines and areas
std::size_t groupCount(const ChartParams&, const ChartLayout&);
std::int32_t barThickness(const ChartParams&, const ChartLayout&);
// How far the back wall of a 3-D chart is moved against the front.
platform::POINT depthOf(const ChartParams&, const ChartLayout&);

// Nothing for a scale without a whole step or with more than there are pixels, and for more groups
// than there are.
std::optional<ChartLayout> layoutAxisChart(ChartCanvas&, const ChartParams&);
std::optional<ChartLayout> layoutRoundChart(ChartCanvas&, const ChartParams&);

// The number at a whole step of a scale.
std::string scaleLabel(const ChartScale&, std::int32_t step);

}  // namespace ox
