/*
 * Turns the rectangle, scales and counts of a chart into pixel positions, or into nothing when
 * they do not fit. For kinds with axes, divide cuts the value axis into steps and layoutGroups the
 * other one into equal groups; scatter has divide do both. For round kinds a square is found, and
 * for radar the distance of its rings. The helpers read the half-filled layout: categoriesShown
 * has to be set before groupCount and barThickness, and groupSize before barThickness and depthOf.
 * The legend comes last, as it lies against the final right edge of the plot.
 */
#include "engine/chart/chart_layout.h"

#include <algorithm>
#include <cstdlib>

namespace ox {

using platform::RECT;

namespace {

constexpr std::int32_t kMargin = 300;  // 0.01 mm
constexpr std::int32_t kTick = 200;

// Steps and their lengths in `room` pixels, ticks included. Nothing when they do not fit.
std::optional<ChartAxis> divide(const ChartScale& scale, std::int64_t room) {
    const std::int64_t min = scale.min, max = scale.max, step = scale.step;
    const std::int64_t range = max - min;
    // Holds for a scale from 0 or above: steps go up from the minimum and the rest lies at the
    // top.
    std::int64_t steps = range / step, negative = 0, partMax = range % step, partMin = 0;
    // Wholly below 0 the steps are counted down from the maximum, so the rest moves to the lower
    // end: -50 to -12 in tens gives 3 steps and a rest of 8.
    if (max < 0) {
        negative = steps;
        partMin = std::exchange(partMax, 0);
    } else if (min < 0) {
        // Each side is divided for itself, so that a step ends exactly at 0: -25 to 60 in tens
        // gives 2 + 6 steps and a partMin of 5.
        negative = -min / step;
        steps = max / step + negative;
        partMax = max % step;
        partMin = -min % step;
    }
    if (steps == 0 || steps > room) return std::nullopt;

    const std::int64_t length = room - steps;
    ChartAxis axis;
    axis.steps = static_cast<std::int32_t>(steps);
    axis.negativeSteps = static_cast<std::int32_t>(negative);
    axis.hasNegative = min < 0;
    const auto share = [&](std::int64_t part) {
        return static_cast<std::int32_t>(static_cast<double>(length) * static_cast<double>(part) /
                                         static_cast<double>(range));
    };
    axis.partMax = share(partMax);
    axis.partMin = share(partMin);
    // Rounded down, so that length() stays within room. For -25 to 60 in tens and 400 pixels,
    // length is 392, partMin 23 and unit (392 - 31) / 8 = 45; length() is then 391 and origin()
    // 115.
    axis.unit = static_cast<std::int32_t>((length - (axis.partMax + axis.partMin + steps)) / steps);
    // As many steps as pixels give -1. A smaller shortfall is cut to 0 and passes.
    if (axis.unit < 0) return std::nullopt;
    return axis;
}

bool layoutGroups(const ChartParams& chart, std::int32_t room, ChartLayout& layout) {
    const auto groups = static_cast<std::int64_t>(groupCount(chart, layout));
    if (groups < 1 || groups > room) return false;
    // Each group gives up one pixel for its border: 100 pixels for 3 groups make 97 / 3 = 32, and
    // group(3) ends at 99.
    layout.groupSize = static_cast<std::int32_t>((room - groups) / groups);
    return true;
}

void setLegendHeight(const ChartCanvas& canvas, const ChartParams& chart, ChartLayout& layout) {
    const auto count = static_cast<std::int32_t>(chart.series.size());
    // One gap more than there are rows: above, between and below them.
    layout.legendHeight =
        canvas.length(kLegendGap) * (count + 1) + canvas.digit(ChartText::kSeries).cy * count;
}

}  // namespace

bool isHorizontal(ChartKind kind) {
    return kind == ChartKind::kHorizontalBars || kind == ChartKind::kHorizontalBars3d;
}

bool hasPoints(ChartKind kind) {
    return kind == ChartKind::kLine || kind == ChartKind::kArea;
}

std::size_t groupCount(const ChartParams& chart, const ChartLayout& layout) {
    const std::size_t count =
        layout.categoriesShown ? chart.categories.size() : chart.series.size();
    // Points lie on the borders, so n of them enclose n - 1 groups. With none this wraps around;
    // layoutGroups sees it as -1 and refuses.
    return hasPoints(chart.kind) ? count - 1 : count;
}

std::int32_t barThickness(const ChartParams& chart, const ChartLayout& layout) {
    const auto bars = layout.categoriesShown ? static_cast<std::int32_t>(chart.series.size()) : 1;
    // Two bar widths of each group stay empty: a group of 32 pixels with 2 bars makes them 8 wide.
    return std::max(layout.groupSize / (bars + 2), 1);
}

platform::POINT depthOf(const ChartParams& chart, const ChartLayout& layout) {
    if (chart.kind != ChartKind::kVerticalBars3d && chart.kind != ChartKind::kHorizontalBars3d)
        return {};
    const std::int32_t depth = barThickness(chart, layout);
    // To the right and, being negative, upwards: a depth of 19 gives 16 and -11.
    return {depth * 16 / 19, -(depth * 11 / 19)};
}

std::string scaleLabel(const ChartScale& scale, std::int32_t step) {
    std::int64_t first = scale.min;
    // Skips the partial step that divide puts at the lower end, so both must count alike: -25 to
    // 60 in tens begins at -20, -50 to -12 at -42.
    if (first < 0) first += (scale.max > 0 ? -first : scale.max - first) % scale.step;
    return std::to_string(first + scale.step * step);
}

std::optional<ChartLayout> layoutAxisChart(ChartCanvas& canvas, const ChartParams& chart) {
    const auto [x, y, width, height] = canvas.rectOf(chart);
    const std::int32_t margin = canvas.length(kMargin);
    const std::int32_t left = x + margin + width * 14 / 100;
    const std::int32_t bottomRoom = height * 10 / 100;
    const bool scatter = chart.kind == ChartKind::kScatter;

    ChartLayout layout;
    layout.tickLength = canvas.length(kTick);
    layout.categoriesShown = !scatter && !chart.categories.empty();
    const std::int32_t legendRoom =
        layout.categoriesShown ? canvas.length(kLegendWidth) + margin : 0;
    const std::int32_t across = width - (width * 14 / 100 + 2 * margin + legendRoom);
    const std::int32_t upwards = height - (bottomRoom + 2 * margin);
    std::int32_t wall = 0;
    // Groups come before the value axis here: the wall depends on the bar thickness, and the axis
    // gets what the wall leaves.
    if (isHorizontal(chart.kind)) {
        if (!layoutGroups(chart, upwards, layout)) return std::nullopt;
        // Long bars reach the back wall. Where that is deep, they would cover the legend.
        const std::int32_t reach = depthOf(chart, layout).x + canvas.length(kLegendGap);
        if (layout.categoriesShown) wall = std::clamp(reach - margin, 0, std::max(across / 2, 0));
    }
    const auto axis = divide(chart.scale, isHorizontal(chart.kind) ? across - wall : upwards);
    if (!axis) return std::nullopt;
    layout.value = *axis;
    RECT& plot = layout.plot;
    plot.left = left;
    plot.top = y + margin;

    if (isHorizontal(chart.kind)) {
        plot.right = left + axis->length();
        plot.bottom = y + height - (margin + bottomRoom);
        layout.originX = left + axis->origin();
        layout.originY = plot.bottom;
        layout.categoryLabel = {x + margin, plot.bottom};
        layout.valueLabel = {left + axis->partMin, plot.bottom + layout.tickLength / 2};
    } else {
        if (scatter) {
            const auto xAxis = divide(chart.xScale, across);
            if (!xAxis) return std::nullopt;
            layout.across = *xAxis;
            plot.right = left + xAxis->length();
            layout.originX = left + xAxis->origin();
        } else {
            if (!layoutGroups(chart, across, layout)) return std::nullopt;
            // The bottom is measured from the top below, so this moves the whole plot down and
            // keeps the axis length.
            plot.top += 2 * canvas.digit(ChartText::kValue).cy;
            plot.right =
                left + layout.group(static_cast<std::int32_t>(groupCount(chart, layout))) - 1;
            layout.originX = left;
        }
        plot.bottom = plot.top + axis->length();
        layout.originY = plot.bottom - axis->origin();
        // Only scatter fills across. For the other kinds partMin is 0 and this is the left edge,
        // from which pointX counts.
        layout.categoryLabel = {left + layout.across.partMin, plot.bottom + layout.tickLength / 2};
        layout.valueLabel = {left - layout.tickLength / 2, plot.bottom - axis->partMin};
    }
    if (layout.categoriesShown) {
        setLegendHeight(canvas, chart, layout);
        layout.legend = {plot.right + wall + margin, y + (height - layout.legendHeight) / 2};
    }
    return layout;
}

std::optional<ChartLayout> layoutRoundChart(ChartCanvas& canvas, const ChartParams& chart) {
    const auto [x, y, width, height] = canvas.rectOf(chart);
    const std::int32_t margin = canvas.length(kMargin);
    const bool radar = chart.kind == ChartKind::kRadar;
    const auto [digitWidth, digitCell] =
        canvas.digit(radar ? ChartText::kCategory : ChartText::kValue);

    ChartLayout layout;
    layout.tickLength = canvas.length(kTick);
    layout.categoriesShown = !radar || !chart.categories.empty();
    RECT& plot = layout.plot;
    plot.left = x + margin + 4 * digitWidth;
    plot.top = y + margin + digitCell;
    std::int32_t side =
        std::min(width - (width * 14 / 100 + 4 * margin + (radar ? 10 : 3) * digitWidth),
                 height - (margin + height * 10 / 100));
    if (side < 1) return std::nullopt;
    const std::int32_t legendGap = margin + (radar ? 5 : 3) * digitWidth;
    // The legend may lie beside the frame, but not beside the paper.
    if (layout.categoriesShown && chart.legend)
        side = std::clamp(canvas.pageEnd() - canvas.length(kLegendWidth) - legendGap - plot.left,
                          side / 2, side);
    plot.right = plot.left + side;
    plot.bottom = plot.top + side;
    layout.originX = plot.left + side / 2;
    layout.originY = plot.top + side / 2;

    if (radar) {
        const std::int64_t range = chart.scale.max - chart.scale.min;
        const std::int64_t rest = range % chart.scale.step;
        // The outer ring is a whole step, so the range is rounded up: 95 in tens becomes 100.
        const std::int64_t ringRange = rest == 0 ? range : range + chart.scale.step - rest;
        const std::int64_t steps = ringRange / chart.scale.step;
        const std::int64_t radius = side / 2;
        if (steps > radius) return std::nullopt;
        layout.ringRange = ringRange;
        layout.value.steps = static_cast<std::int32_t>(steps);
        // Rounded to the nearest pixel by way of tenths: a radius of 50 with 4 rings gives 470 / 4
        // = 117, then 122 / 10 = 12.
        layout.value.unit =
            static_cast<std::int32_t>(((radius - (steps - 1)) * 10 / steps + 5) / 10);
        // Half of this width is exactly the radius of the outer ring, which drawRadarChart takes
        // from it. The centre keeps its place.
        plot.right = plot.left + 2 * (layout.value.tick(layout.value.steps) - 1);
    }
    if (layout.categoriesShown) {
        setLegendHeight(canvas, chart, layout);
        layout.legend = {plot.right + legendGap, radar ? plot.top + (side - layout.legendHeight) / 2
                                                       : y + (height - layout.legendHeight) / 2};
    }
    return layout;
}

}  // namespace ox
