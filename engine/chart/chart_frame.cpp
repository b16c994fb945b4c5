// Axes, walls, labels and the legend of a chart.
#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "engine/chart/chart_drawers.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

constexpr std::int32_t kLegendMarker = 120;  // 0.01 mm
constexpr std::int32_t kUnitGap = 4;         // pixels
constexpr platform::COLORREF kWhite = 0xFFFFFF;

// Draws the three faces behind 3D bars. `depth` is the shift from a point on the front of the plot
// to the same point at the back, so the faces share their edges and meet without gaps.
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
    // The order matters where faces share an edge, as the later one draws its outline over it: the
    // back wall comes after the side for upright bars and before it for the others. The chain ends
    // at the first face that fails. The greys apply to faces without a fill of their own.
    return canvas.polygon(floor, chart.floorFill, kGreyChartFill) &&
           (!upright || canvas.polygon(side, chart.wallFill, kLightGreyChartFill)) &&
           canvas.polygon(behind, chart.wallFill, kLightGreyChartFill) &&
           (upright || canvas.polygon(side, chart.wallFill, kLightGreyChartFill));
}

// The left axis carries the groups for horizontal bars and the values for the other kinds. `depth`
// matters only for upright 3D bars, whose grid lines run along the walls.
void drawLeftTicks(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout,
                   POINT depth) {
    const RECT& plot = layout.plot;
    const bool walls = chart.kind == ChartKind::kVerticalBars3d;
    const auto tick = [&](std::int32_t y) {
        canvas.line({plot.left, y}, {plot.left + layout.tickLength / 2, y});
    };
    // One line with a bend: from the front edge along the side wall to the back, then across the
    // back wall. It rises with `depth`, so it stays level with its tick in front.
    const auto wallLine = [&](std::int32_t y) {
        canvas.line(std::array<POINT, 3>{{{plot.left, y},
                                          {plot.left + depth.x, y + depth.y},
                                          {plot.right + depth.x, y + depth.y}}});
    };
    if (isHorizontal(chart.kind)) {
        const auto groups = static_cast<std::int32_t>(groupCount(chart, layout));
        // One tick more than there are groups, because the ticks mark the borders: 4 groups have
        // 5.
        for (std::int32_t i = 0; i <= groups; ++i) tick(plot.bottom - layout.group(i));
        return;
    }
    const ChartAxis& axis = layout.value;
    // With values below 0 the origin lies inside the plot and gets a line across it, where other
    // steps get a tick.
    if (axis.hasNegative) {
        if (walls)
            wallLine(layout.originY);
        else
            canvas.line({plot.left, layout.originY}, {plot.right, layout.originY});
    }
    // Step 0 is left out when the origin has its line already. With 5 steps, 2 of them negative,
    // this loop draws 1 to 3 upwards and the next one 1 and 2 downwards.
    for (std::int32_t i = axis.hasNegative ? 1 : 0; i <= axis.steps - axis.negativeSteps; ++i) {
        const std::int32_t y = layout.originY - axis.tick(i);
        tick(y);
        if (walls) wallLine(y);
    }
    for (std::int32_t i = 1; i <= axis.negativeSteps; ++i) tick(layout.originY + axis.tick(i));
}

// The counterpart of drawLeftTicks: groups for upright kinds, values for horizontal bars. A
// scatter chart has numbers on both axes, so its bottom axis takes `across`.
void drawBottomTicks(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout,
                     POINT depth) {
    const RECT& plot = layout.plot;
    const bool walls = chart.kind == ChartKind::kHorizontalBars3d;
    const auto tick = [&](std::int32_t x) {
        canvas.line({x, plot.bottom - layout.tickLength / 2}, {x, plot.bottom});
    };
    // Bends like the one at the left: along the floor of the plot to the back, then up the back
    // wall.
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
    // For a scatter chart the left axis already shows layout.value, so the bottom one must not
    // take it too.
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
    // Held at the left edge, so that a last step that comes out too long does not leave the plot.
    for (std::int32_t i = 1; i <= axis.negativeSteps; ++i)
        step(std::max(layout.originX - axis.tick(i), plot.left));
}

// Of the groups, each at the middle of its group or at its point. Along the left axis, what does
// not fit in front of the plot is cut off.
void drawNames(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout,
               ChartText font, const std::vector<ChartCategory>& names) {
    // Its right and bottom are a width and a height, so the far edges below are sums such as
    // chartBox.left + chartBox.right.
    const RECT chartBox = canvas.rectOf(chart);
    const auto count = static_cast<std::int32_t>(names.size());
    // Groups count upwards from the bottom. With a bottom of 300, groups of 40 and letters 16
    // high, group 1 starts at 300 - 28 - 40 = 232 and its middle is at 240, that of the group. The
    // boxes are equally wide whatever the text, so the names shrink for lack of height, not of
    // width.
    const auto sideName = [&](std::int32_t group) -> ChartLabel {
        const ChartCategory& name = names[static_cast<std::size_t>(group)];
        const std::int32_t height = canvas.digit(font).cy;
        const auto [x, bottom] = layout.categoryLabel;
        const std::int32_t y = bottom - (layout.groupSize + height) / 2 - layout.group(group);
        return {name.name, name.colour, {x, y, layout.plot.left, y + letterHeight(height)}};
    };
    // Measured again at each call, because names() changes the font between its attempts.
    const auto bottomName = [&](std::int32_t group) -> ChartLabel {
        const ChartCategory& name = names[static_cast<std::size_t>(group)];
        const auto [width, height] = canvas.extent(font, name.name);
        // Decides where a name wider than its group goes. At 60 pixels in a group of 40 it starts
        // 10 pixels before the group when categoriesShown is set, and is centred; otherwise it
        // starts at the group's left edge.
        const std::int32_t centred =
            layout.categoriesShown ? width : std::min(width, layout.groupSize);
        // Kinds with points have their name centred on the point itself, so there is no group
        // width to share out.
        const std::int32_t room = hasPoints(chart.kind) ? 0 : layout.groupSize;
        const auto [first, y] = layout.categoryLabel;
        // The right limit is applied first and the left one last, so a name wider than the chart
        // begins at the chart's left edge and loses its end, not its beginning.
        const std::int32_t x = std::max(std::min(first + layout.group(group) + (room - centred) / 2,
                                                 chartBox.left + chartBox.right - width),
                                        chartBox.left);
        // Letters do not fill their cells, but numbers and narrow names side by side would read as
        // one.
        const char last = name.name.empty() ? '\0' : name.name.back();
        const bool needsGap = (last >= '0' && last <= '9') || canvas.isNarrow(font);
        // With a height of 16 the box ends 4 pixels after a number or narrow name, but 2 pixels
        // before the end of other names. The box serves only to find names that meet; the text
        // itself is drawn from x, y.
        const std::int32_t right = x + width + (needsGap ? height / 4 : -height / 8);
        return {name.name, name.colour, {x, y, right, y + letterHeight(height)}};
    };
    if (!isHorizontal(chart.kind)) return canvas.names(font, count, bottomName);
    // Spans the whole height of the chart, so that names at the top and bottom groups are cut at
    // the sides alone.
    canvas.clip(
        {layout.categoryLabel.x, chartBox.top, layout.plot.left, chartBox.top + chartBox.bottom});
    canvas.names(font, count, sideName);
    canvas.endClip();
}

// The numbers of a scale under their ticks, and the unit behind them.
void drawLevelScale(ChartCanvas& canvas, ChartText font, const ChartScale& scale,
                    const ChartAxis& axis, POINT first) {
    // Centred under the tick. It measures with the current font, so any shrinking must be done
    // before the scale is drawn.
    const auto label = [&](std::int32_t step) -> ChartLabel {
        const std::string number = scaleLabel(scale, step);
        const auto [width, height] = canvas.extent(font, number);
        const std::int32_t x = first.x + axis.tick(step) - width / 2;
        return {number, scale.colour, {x, first.y, x + width, first.y + digitHeight(height)}};
    };
    // One label more than steps, as both ends of the scale have a number.
    canvas.numbers(font, axis.steps + 1, label);
    // The place comes from the last number even if numbers() has left that one out, so the unit
    // stands at the end of the scale in either case.
    canvas.text(font, scale.colour, label(axis.steps).box.right + kUnitGap, first.y, scale.unit);
}

// Beside their ticks, and the unit above them.
void drawUprightScale(ChartCanvas& canvas, ChartText font, const ChartScale& scale,
                      const ChartAxis& axis, POINT first) {
    // Set flush right against first.x, and its middle at the height of the tick. The box is as
    // high as digits, three quarters of the font, so numbers close above each other do not count
    // as meeting too early.
    const auto label = [&](std::int32_t step) -> ChartLabel {
        const std::string number = scaleLabel(scale, step);
        const auto [width, height] = canvas.extent(font, number);
        const std::int32_t y = first.y - axis.tick(step) - height / 2;
        return {number, scale.colour, {first.x - width, y, first.x, y + digitHeight(height)}};
    };
    canvas.numbers(font, axis.steps + 1, label);
    const RECT last = label(axis.steps).box;
    // Starts at the left edge of the topmost number and one line of the font above it, so the two
    // do not overlap.
    canvas.text(font, scale.colour, last.left, last.top - canvas.digit(font).cy, scale.unit);
}

}  // namespace

// Walls come first, so that the axes and ticks lie over them. The walls also use the pen selected
// here, which must therefore be made before them.
bool drawChartAxes(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    canvas.setBackground(kWhite);
    if (!canvas.selectChartPen(platform::PS_SOLID, 0)) return false;
    const POINT depth = depthOf(chart, layout);
    const RECT& plot = layout.plot;
    if ((chart.kind == ChartKind::kVerticalBars3d || chart.kind == ChartKind::kHorizontalBars3d) &&
        !drawWalls(canvas, chart, plot, depth))
        return false;
    // GDI leaves out the last pixel of a line; the one added here takes the axis down to the row
    // of the bottom axis.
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
    const std::string last = scaleLabel(scale, layout.value.steps);
    const std::string first = scaleLabel(scale, 0);
    // On a level axis a number may take up the space of a step less one digit, which keeps
    // neighbours apart. On an upright one it has the space from the chart's left edge to the place
    // where the numbers end.
    const std::int32_t room = level ? layout.value.unit - canvas.digit(kFont).cx
                                    : layout.valueLabel.x - canvas.rectOf(chart).left;
    // The two ends of the scale stand for all its numbers, and the one with more characters is
    // measured: of \"-1000\" and \"500\" it is the first. This comes before drawing, because both
    // drawers take their boxes from the font as it is then.
    canvas.narrow(kFont, first.size() > last.size() ? first : last, room);
    if (level)
        drawLevelScale(canvas, kFont, scale, layout.value, layout.valueLabel);
    else
        drawUprightScale(canvas, kFont, scale, layout.value, layout.valueLabel);
}

void drawCategoryLabels(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    constexpr ChartText kFont = ChartText::kCategory;
    if (!canvas.hasFont(kFont)) return;
    // The bottom of a scatter chart is a scale of numbers, written in the category font. It is not
    // narrowed beforehand; numbers that meet are thinned out.
    if (chart.kind == ChartKind::kScatter)
        return drawLevelScale(canvas, kFont, chart.xScale, layout.across, layout.categoryLabel);
    drawNames(canvas, chart, layout, kFont, chart.categories);
}

void drawSeriesLabels(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    constexpr ChartText kFont = ChartText::kSeries;
    if (!canvas.hasFont(kFont)) return;
    // Series names are put in the form of categories, so they get the same placing and shrinking.
    // Their order is that of the series, and the first one stands at group 0.
    std::vector<ChartCategory> names;
    for (const ChartSeries& series : chart.series)
        names.push_back({series.name, series.nameColour});
    drawNames(canvas, chart, layout, kFont, names);
}

bool drawChartLegend(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    constexpr ChartText kFont = ChartText::kSeries;
    // Without the font there is neither a text nor a height for the rows, so the legend is left
    // out; that counts as success.
    if (!canvas.hasFont(kFont)) return true;
    const auto [x, y] = layout.legend;
    const std::int32_t gap = canvas.length(kLegendGap);
    const std::int32_t letter = canvas.digit(kFont).cy;
    // These kinds show a piece of line with its marker, the others a filled square.
    const bool lines = chart.kind == ChartKind::kLine || chart.kind == ChartKind::kRadar;
    canvas.setBackground(kWhite);
    if (!canvas.selectChartPen(platform::PS_SOLID, 0) ||
        !canvas.selectChartBrush(kWhiteChartFill, 0))
        return false;
    canvas.rectangle(x, y, x + canvas.length(kLegendWidth), y + layout.legendHeight);

    std::int32_t top = y + gap;
    for (const ChartSeries& series : chart.series) {
        // Needed in each round, since writing the previous name has made the background
        // transparent.
        canvas.setBackground(series.backColour);
        // How wide the sample is, for placing the name after it. With x = 100, a gap of 10 and
        // letters of 16, names start at 136 after a square and at 152 after a line.
        std::int32_t sample = letter;
        if (lines) {
            sample = 2 * letter;
            const std::int32_t middle = top + letter / 2;
            // Selected for each series, because drawChartMarker leaves its own solid pen behind.
            // The line is drawn before the marker, which then covers its middle.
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
        // Rows follow at the height of a digit plus the gap, the same gap that separates the first
        // row from the frame.
        top += gap + letter;
    }
    return true;
}

}  // namespace ox
