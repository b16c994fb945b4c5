// Axes, walls, labels and the legend of a chart.
#include <algorithm>
#include <array>
#include <string>

#include "engine/chart/chart_drawers.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

constexpr std::int32_t kLegendMarker = 120;  // 0.01 mm
constexpr platform::COLORREF kWhite = 0xFFFFFF;

bool drawWalls(ChartCanvas& canvas, const ChartParams& chart, const RECT& plot, POINT depth) {
    const auto front = [&](std::int32_t x, std::int32_t y) { return POINT{x, y}; };
    const auto back = [&](std::int32_t x, std::int32_t y) {
        return POINT{x + depth.x, y + depth.y};
    };
    using Face = std::array<POINT, 4>;
    const Face bottom{front(plot.left, plot.bottom), front(plot.right, plot.bottom),
                      back(plot.right, plot.bottom), back(plot.left, plot.bottom)};
    const Face left{front(plot.left, plot.bottom), back(plot.left, plot.bottom),
                    back(plot.left, plot.top), front(plot.left, plot.top)};
    const Face behind{back(plot.left, plot.bottom), back(plot.left, plot.top),
                      back(plot.right, plot.top), back(plot.right, plot.bottom)};
    // Bars stand on the floor: below the upright ones, at the left of the others.
    const bool upright = chart.kind == ChartKind::kVerticalBars3d;
    const Face& floor = upright ? bottom : left;
    const Face& side = upright ? left : bottom;
    return canvas.polygon(floor, chart.floorFill, kGreyChartFill) &&
           (!upright || canvas.polygon(side, chart.wallFill, kLightGreyChartFill)) &&
           canvas.polygon(behind, chart.wallFill, kLightGreyChartFill) &&
           (upright || canvas.polygon(side, chart.wallFill, kLightGreyChartFill));
}

void drawLeftTicks(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout,
                   POINT depth) {
    const RECT& plot = layout.plot;
    const bool walls = chart.kind == ChartKind::kVerticalBars3d;
    const auto tick = [&](std::int32_t y) {
        canvas.line({plot.left, y}, {plot.left + layout.tickLength / 2, y});
    };
    const auto wallLine = [&](std::int32_t y) {
        canvas.line(std::array<POINT, 3>{{{plot.left, y},
                                          {plot.left + depth.x, y + depth.y},
                                          {plot.right + depth.x, y + depth.y}}});
    };
    if (isHorizontal(chart.kind)) {
        const auto groups = static_cast<std::int32_t>(groupCount(chart, layout));
        for (std::int32_t i = 0; i <= groups; ++i) tick(plot.bottom - layout.group(i));
        return;
    }
    const ChartAxis& axis = layout.value;
    if (axis.hasNegative) {
        if (walls)
            wallLine(layout.originY);
        else
            canvas.line({plot.left, layout.originY}, {plot.right, layout.originY});
    }
    for (std::int32_t i = axis.hasNegative ? 1 : 0; i <= axis.steps - axis.negativeSteps; ++i) {
        const std::int32_t y = layout.originY - axis.tick(i);
        tick(y);
        if (walls) wallLine(y);
    }
    for (std::int32_t i = 1; i <= axis.negativeSteps; ++i) tick(layout.originY + axis.tick(i));
}

void drawBottomTicks(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout,
                     POINT depth) {
    const RECT& plot = layout.plot;
    const bool walls = chart.kind == ChartKind::kHorizontalBars3d;
    const auto tick = [&](std::int32_t x) {
        canvas.line({x, plot.bottom - layout.tickLength / 2}, {x, plot.bottom});
    };
    const auto wallLine = [&](std::int32_t x) {
        canvas.line(std::array<POINT, 3>{{{x, plot.bottom},
                                          {x + depth.x, plot.bottom + depth.y},
                                          {x + depth.x, plot.top + depth.y}}});
    };
    const bool scatter = chart.kind == ChartKind::kScatter;
    if (!isHorizontal(chart.kind) && !scatter) {
        const auto groups = static_cast<std::int32_t>(groupCount(chart, layout));
        for (std::int32_t i = 0; i <= groups; ++i) tick(plot.left + layout.group(i));
        return;
    }
    const ChartAxis& axis = scatter ? layout.across : layout.value;
    if (axis.hasNegative) {
        if (walls)
            wallLine(layout.originX);
        else
            canvas.line({layout.originX, plot.bottom}, {layout.originX, plot.top});
    }
    const auto step = [&](std::int32_t x) {
        tick(x);
        if (walls) wallLine(x);
    };
    for (std::int32_t i = axis.hasNegative ? 1 : 0; i <= axis.steps - axis.negativeSteps; ++i)
        step(layout.originX + axis.tick(i));
    for (std::int32_t i = 1; i <= axis.negativeSteps; ++i)
        step(std::max(layout.originX - axis.tick(i), plot.left));
}

// A name along the left axis; what does not fit in front of the plot is cut off.
void drawSideName(ChartCanvas& canvas, const ChartLayout& layout, ChartText font,
                  platform::COLORREF colour, std::int32_t group, const std::string& name) {
    const std::int32_t x = layout.categoryLabel.x;
    const std::int32_t y = layout.categoryLabel.y - layout.group(group);
    canvas.clip({x, y, layout.plot.left, y + canvas.digit(font).cy});
    canvas.text(font, colour, x, y, name);
    canvas.endClip();
}

void drawScaleAcross(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    const auto [x, y] = layout.categoryLabel;
    std::int32_t width = 0;
    for (std::int32_t i = 0; i <= layout.across.steps; ++i) {
        const std::string label = std::to_string(chart.xScale.step * i + firstLabel(chart.xScale));
        width = canvas.extent(ChartText::kCategory, label).cx;
        canvas.text(ChartText::kCategory, chart.xScale.colour,
                    x + layout.across.tick(i) - width / 2, y, label);
    }
    canvas.text(ChartText::kCategory, chart.xScale.colour,
                x + layout.across.tick(layout.across.steps) + width / 2 + 5, y, chart.xScale.unit);
}

// A name under the bottom axis, where it has the middle of its group or its point.
void drawBottomName(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout,
                    ChartText font, platform::COLORREF colour, std::int32_t group,
                    const std::string& name, std::int32_t width) {
    const bool hasPoints = chart.kind == ChartKind::kLine || chart.kind == ChartKind::kArea;
    const std::int32_t centre = hasPoints ? -(width / 2) : (layout.groupSize - width) / 2;
    canvas.text(font, colour, layout.categoryLabel.x + layout.group(group) + centre,
                layout.categoryLabel.y, name);
}

}  // namespace

bool drawChartAxes(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    canvas.setBackground(kWhite);
    if (!canvas.selectChartPen(platform::PS_SOLID, 0)) return false;
    const POINT depth = depthOf(chart, layout);
    const RECT& plot = layout.plot;
    if ((chart.kind == ChartKind::kVerticalBars3d || chart.kind == ChartKind::kHorizontalBars3d) &&
        !drawWalls(canvas, chart, plot, depth))
        return false;
    canvas.line({plot.left, plot.top}, {plot.left, plot.bottom + 1});
    drawLeftTicks(canvas, chart, layout, depth);
    canvas.line({plot.left, plot.bottom}, {plot.right, plot.bottom});
    drawBottomTicks(canvas, chart, layout, depth);
    return true;
}

void drawValueLabels(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    constexpr ChartText kFont = ChartText::kValue;
    if (!canvas.hasFont(kFont)) return;
    const ChartScale& scale = chart.scale;
    const bool level = isHorizontal(chart.kind);
    // Amounts in yen are long: they must neither run out of the chart nor into each other.
    const std::string last = std::to_string(scale.step * layout.value.steps + firstLabel(scale));
    const std::string first = std::to_string(firstLabel(scale));
    const std::int32_t room = level ? layout.value.unit - canvas.digit(kFont).cx
                                    : layout.valueLabel.x - canvas.rectOf(chart).left;
    canvas.narrow(kFont, chart.valueFont, first.size() > last.size() ? first : last, room);
    platform::SIZE size;
    POINT at;
    for (std::int32_t i = 0; i <= layout.value.steps; ++i) {
        const std::string label = std::to_string(scale.step * i + firstLabel(scale));
        size = canvas.extent(kFont, label);
        at = level ? POINT{layout.valueLabel.x + layout.value.tick(i) - size.cx / 2,
                           layout.valueLabel.y}
                   : POINT{layout.valueLabel.x - size.cx,
                           layout.valueLabel.y - layout.value.tick(i) - size.cy / 2};
        canvas.text(kFont, scale.colour, at.x, at.y, label);
    }
    if (level)
        canvas.text(kFont, scale.colour, at.x + size.cx + 4, at.y, scale.unit);
    else
        canvas.text(kFont, scale.colour, at.x, at.y - canvas.extent(kFont, scale.unit).cy,
                    scale.unit);
}

void drawCategoryLabels(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    constexpr ChartText kFont = ChartText::kCategory;
    if (!canvas.hasFont(kFont)) return;
    if (chart.kind == ChartKind::kScatter) return drawScaleAcross(canvas, chart, layout);
    std::int32_t group = 0;
    for (const ChartCategory& category : chart.categories) {
        if (isHorizontal(chart.kind)) {
            drawSideName(canvas, layout, kFont, category.colour, group, category.name);
        } else {
            drawBottomName(canvas, chart, layout, kFont, category.colour, group, category.name,
                           canvas.extent(kFont, category.name).cx);
        }
        ++group;
    }
}

void drawSeriesLabels(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    constexpr ChartText kFont = ChartText::kSeries;
    if (!canvas.hasFont(kFont)) return;
    std::int32_t group = 0;
    for (const ChartSeries& series : chart.series) {
        if (isHorizontal(chart.kind)) {
            drawSideName(canvas, layout, kFont, series.nameColour, group, series.name);
        } else {
            drawBottomName(canvas, chart, layout, kFont, series.nameColour, group, series.name,
                           std::min(canvas.extent(kFont, series.name).cx, layout.groupSize));
        }
        ++group;
    }
}

bool drawChartLegend(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    constexpr ChartText kFont = ChartText::kSeries;
    if (!canvas.hasFont(kFont)) return true;
    const auto [x, y] = layout.legend;
    const std::int32_t gap = canvas.length(kLegendGap);
    const std::int32_t letter = canvas.digit(kFont).cy;
    const bool lines = chart.kind == ChartKind::kLine || chart.kind == ChartKind::kRadar;
    canvas.setBackground(kWhite);
    if (!canvas.selectChartPen(platform::PS_SOLID, 0) ||
        !canvas.selectChartBrush(kWhiteChartFill, 0))
        return false;
    canvas.rectangle(x, y, x + canvas.length(kLegendWidth), y + layout.legendHeight);

    std::int32_t top = y + gap;
    for (const ChartSeries& series : chart.series) {
        canvas.setBackground(series.backColour);
        std::int32_t sample = letter;
        if (lines) {
            sample = 2 * letter;
            const std::int32_t middle = top + letter / 2;
            if (!canvas.selectChartPen(series.penStyle, series.foreColour)) return false;
            canvas.line({x + gap, middle}, {x + gap + sample, middle});
            if (!drawChartMarker(canvas, {x + gap + letter, middle}, canvas.length(kLegendMarker),
                                 series.markerKind, series.backColour, series.foreColour,
                                 series.fillKind))
                return false;
        } else {
            if (!canvas.selectChartPen(platform::PS_SOLID, series.foreColour) ||
                !canvas.selectChartBrush(series.fillKind, series.fillColour()))
                return false;
            canvas.rectangle(x + gap, top, x + gap + letter, top + letter);
        }
        canvas.text(kFont, series.nameColour, x + 2 * gap + sample, top, series.name);
        top += gap + letter;
    }
    return true;
}

}  // namespace ox
