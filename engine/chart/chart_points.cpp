// Charts whose values are points: areas, lines, scattered points and radar.
#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <optional>
#include <string>
#include <vector>

#include "engine/chart/chart_drawers.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

constexpr std::int32_t kMarkerSize = 150;  // 0.01 mm
constexpr std::int32_t kScatterMarkerSize = 120;
constexpr std::int32_t kClipReach = 5;  // pixels, for the right half of the last points

// The plot, widened by reach on all sides so that markers on its border stay whole, and a little
// more on the right.
RECT pointClip(const ChartLayout& layout, std::int32_t reach) {
    const RECT& plot = layout.plot;
    return {plot.left - reach, plot.top - reach, plot.right + reach + kClipReach,
            plot.bottom + reach};
}

// Counts borders and not middles of groups: point 0 lies on the left edge, and each further one a
// group and its border pixel to the right.
std::int32_t pointX(const ChartLayout& layout, std::size_t group) {
    return layout.categoryLabel.x + layout.group(static_cast<std::int32_t>(group));
}

// Lines and areas go on beyond the scale, where the clip ends them.
std::int32_t pointY(const ChartLayout& layout, const ChartScale& scale, double value) {
    // Device y grows downwards, so the length above the origin is subtracted.
    return layout.originY - uprightSpan(layout).length(value, scale);
}

// Of one series; without one where its value is missing.
using Points = std::vector<std::optional<POINT>>;

// The kind comes separately from the series, because drawSeriesLine asks for a circle where the
// series itself has no marker.
bool drawMarker(ChartCanvas& canvas, const ChartSeries& series, POINT point, std::int32_t kind) {
    return drawChartMarker(canvas, point, canvas.length(kMarkerSize), kind, series.backColour,
                           series.foreColour, series.fillKind);
}

bool drawMarkers(ChartCanvas& canvas, const ChartSeries& series, const Points& points) {
    // Stops at the first marker that fails. A missing point counts as done, so gaps do not end the
    // series.
    return std::ranges::all_of(points, [&](const std::optional<POINT>& point) {
        return !point || drawMarker(canvas, series, *point, series.markerKind);
    });
}

// The line is broken where a value is missing. A point between two such gaps would be invisible: it
// has a marker even where the series has none.
bool drawSeriesLine(ChartCanvas& canvas, const ChartSeries& series, const Points& points) {
    constexpr std::int32_t kCircle = 2;
    // Each turn takes one run of points up to the next gap. With A, B, gap, C, it draws a line
    // from A to B and then C alone. A gap at the very beginning gives an empty run, which draws
    // nothing.
    for (auto from = points.begin(); from != points.end();) {
        const auto end = std::find(from, points.end(), std::nullopt);
        std::vector<POINT> part;
        std::transform(from, end, std::back_inserter(part),
                       [](const auto& point) { return *point; });
        if (part.size() == 1 && series.markerKind == 0 &&
            !drawMarker(canvas, series, part[0], kCircle))
            return false;
        if (part.size() > 1) {
            // Chosen anew for each run, so that no run depends on what was selected for drawing
            // before it.
            if (!canvas.selectChartPen(series.penStyle, series.foreColour)) return false;
            canvas.setBackground(series.backColour);
            canvas.line(part);
        }
        // Jumps over gaps of any length. After the last run this is the end of the points, which
        // also ends the loop.
        from = std::find_if(end, points.end(), [](const auto& point) { return point.has_value(); });
    }
    return true;
}

// One line for each series; without categories one through all series, in the style of the first.
std::vector<Points> linesOf(const ChartParams& chart, const ChartLayout& layout) {
    // The callers pair line i with series i for its style, so the single line of a chart without
    // categories takes that of series 0.
    std::vector<Points> lines(layout.categoriesShown ? chart.series.size() : 1);
    const std::size_t groups =
        layout.categoriesShown ? chart.categories.size() : chart.series.size();
    for (std::size_t line = 0; line < lines.size(); ++line)
        for (std::size_t group = 0; group < groups; ++group) {
            const double value =
                layout.categoriesShown ? chart.value(line, group) : chart.value(group);
            // The place is added even when the value is missing: the empty entry is what breaks
            // the line in drawSeriesLine.
            lines[line].emplace_back();
            if (!std::isnan(value))
                lines[line].back() = {pointX(layout, group), pointY(layout, chart.scale, value)};
        }
    return lines;
}

}  // namespace

// The layers lie on each other. One ends where its value is missing, and the next ones go down to
// those below it there.
bool drawAreaChart(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    const bool stacked = layout.categoriesShown;
    // Without categories the series themselves are the points along the axis, and there is a
    // single layer in the style of the first.
    const std::size_t groups = stacked ? chart.categories.size() : chart.series.size();
    const std::size_t layers = stacked ? chart.series.size() : 1;
    const auto valueOf = [&](std::size_t s, std::size_t group) {
        return stacked ? chart.value(s, group) : chart.value(group);
    };
    const auto pointOf = [&](std::size_t group, double height) {
        // The last point falls on the border pixel just behind the plot, as plot.right is one less
        // than the end of the groups. Taking plot.right keeps the area inside.
        return POINT{group + 1 == groups ? layout.plot.right : pointX(layout, group),
                     pointY(layout, chart.scale, height)};
    };
    // Row s is the lower edge of layer s and row s + 1 its upper one; row 0 stays at 0. A missing
    // value adds nothing: with 3 and a gap below 4 and 2, the rows are 0 0, 3 0 and 7 2.
    std::vector<std::vector<double>> tops(layers + 1, std::vector<double>(groups));
    for (std::size_t s = 0; s < layers; ++s)
        for (std::size_t group = 0; group < groups; ++group) {
            const double value = valueOf(s, group);
            tops[s + 1][group] = tops[s][group] + (std::isnan(value) ? 0 : value);
        }

    canvas.clip(pointClip(layout, 0));
    // The highest one first: each lower one covers its edge.
    bool done = true;
    // A failure leaves the loops through done and not by a return, so that endClip is still
    // reached. The index is tested before it is lowered, which lets the unsigned count end at 0.
    for (std::size_t s = layers; done && s-- > 0;) {
        done = selectSeries(canvas, chart.series[s]);
        // Each turn makes one polygon of neighbouring values. The next begins behind the missing
        // one; two missing in a row give an empty range, which is not drawn.
        for (std::size_t from = 0, end = 0; done && from < groups; from = end + 1) {
            for (end = from; end < groups && !std::isnan(valueOf(s, end));) ++end;
            // The outline runs along the lower edge from right to left and back along the upper
            // edge from left to right. Both in the same direction would make the sides cross.
            std::vector<POINT> area;
            for (std::size_t group = end; group-- > from;)
                area.push_back(pointOf(group, tops[s][group]));
            for (std::size_t group = from; group < end; ++group)
                area.push_back(pointOf(group, tops[s + 1][group]));
            if (!area.empty()) canvas.polygon(area);
        }
    }
    canvas.endClip();
    return done;
}

bool drawLineChart(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    const auto lines = linesOf(chart, layout);
    bool done = true;
    // Lines end at the plot itself, while the markers further down get a clip wider by their size.
    // Those of a point on the border would otherwise be cut. The second pass also puts the markers
    // above the lines of all series.
    canvas.clip(pointClip(layout, 0));
    for (std::size_t i = 0; done && i < lines.size(); ++i)
        done = drawSeriesLine(canvas, chart.series[i], lines[i]);
    canvas.endClip();
    canvas.clip(pointClip(layout, canvas.length(kMarkerSize)));
    for (std::size_t i = 0; done && i < lines.size(); ++i)
        done = drawMarkers(canvas, chart.series[i], lines[i]);
    canvas.endClip();
    return done;
}

bool drawScatterChart(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    const ScatterPoints& scatter = chart.scatter;
    const ChartSpan across = levelSpan(layout);
    const ChartSpan upwards = uprightSpan(layout);
    const std::int32_t size = canvas.length(kScatterMarkerSize);
    canvas.clip(layout.plot);
    const bool done = std::ranges::all_of(scatter.points, [&](const ScatterPoint& point) {
        // A point without one of its coordinates has no place. It is passed over as done, or
        // all_of would stop here and leave out the rest.
        if (std::isnan(point.x) || std::isnan(point.y)) return true;
        // Both distances are counted from the origin of the layout, to the right and upwards. The
        // divisor goes along because points and scale are in different units.
        const POINT at{layout.originX + across.fromOrigin(point.x, chart.xScale, scatter.divisor),
                       layout.originY - upwards.fromOrigin(point.y, chart.scale, scatter.divisor)};
        return drawChartMarker(canvas, at, size, scatter.markerKind, scatter.colour, scatter.colour,
                               kBlackChartFill);
    });
    canvas.endClip();
    return done;
}

namespace {

// The angles of the axes: whole degrees that add up to a full turn, the first at the top.
std::vector<std::int32_t> radarAngles(std::int32_t count) {
    // Rounded to the nearest degree by way of tenths: 7 axes give 514, then 519 / 10 = 51.
    const std::int32_t step = (3600 / count + 5) / 10;
    // What rounding left over is spread one degree at a time over the first steps. For 7 axes 3
    // are missing, so the angles are 0, 52, 104, 156, 207, 258, 309 and 360. For 11 axes the step
    // of 33 is 3 too much, and the first three are 32.
    const std::int32_t missing = 360 - step * count;
    // Holds one angle more than there are axes: the last is 360, the top once more.
    std::vector<std::int32_t> angles{0};
    for (std::int32_t i = 0; i < count; ++i) {
        const std::int32_t change = i < std::abs(missing) ? (missing > 0 ? 1 : -1) : 0;
        angles.push_back(angles.back() + step + change);
    }
    return angles;
}

struct Radar {
    ChartCanvas& canvas;
    const ChartParams& chart;
    const ChartLayout& layout;
    std::int32_t half;  // of a tick

    POINT at(std::int32_t angle, std::int32_t radius) const {
        const POINT offset = polarPoint(angle, radius);
        return {layout.originX + offset.x, layout.originY + offset.y};
    }

    // Around the ends of the axes.
    void drawNames(const std::vector<std::int32_t>& angles, std::int32_t radius) const {
        constexpr ChartText kFont = ChartText::kCategory;
        if (!canvas.hasFont(kFont)) return;
        // Names lie outside the ends: centred above the top one and below the bottom one,
        // otherwise beginning to the right of the end or finishing to the left of it. The axes are
        // counted from 0 here, so the top one has the angle 0 and not 360.
        const auto label = [&](std::int32_t axis) -> ChartLabel {
            const auto& [name, colour] = chart.categories[static_cast<std::size_t>(axis)];
            const std::int32_t angle = angles[static_cast<std::size_t>(axis)];
            const auto [width, height] = canvas.extent(kFont, name);
            auto [x, y] = at(angle, radius);
            if (angle == 0)
                y -= height + 3 * half;
            else if (angle == 180)
                y += half;
            x += angle % 180 == 0 ? -width / 2 : angle < 180 ? half : -half - width;
            return {name, colour, {x, y, x + width, y + letterHeight(height)}};
        };
        canvas.names(kFont, static_cast<std::int32_t>(chart.categories.size()), label);
    }

    void drawTick(std::int32_t angle, POINT at) const {
        // Ticks cross their axis, roughly at a right angle: level on upright axes, upright on
        // level ones, and on all others one of the two diagonals. An axis at 45 degrees runs up to
        // the right, so its tick falls to the right; at 135 degrees it is the other way round.
        POINT reach{half, half};
        if (angle % 180 == 0)
            reach = {half, 0};
        else if (angle % 90 == 0)
            reach = {0, half};
        else if ((angle > 90 && angle < 180) || angle > 270)
            reach = {half, -half};
        canvas.line({at.x - reach.x, at.y - reach.y}, {at.x + reach.x, at.y + reach.y});
    }

    // Beside the rings of the upright axis, and the unit beside the outer one.
    void drawScale() const {
        constexpr ChartText kFont = ChartText::kValue;
        if (!canvas.hasFont(kFont)) return;
        const ChartScale& scale = chart.scale;
        const std::int32_t steps = layout.value.steps;
        // Counted from the outer ring inwards, so label(0) is the outermost number, beside which
        // the unit goes. The last is ring 1: the centre has no number. With a minimum of 10, a
        // step of 20 and 4 rings they are 90, 70, 50 and 30.
        const auto label = [&](std::int32_t inwards) -> ChartLabel {
            const std::int32_t ring = steps - inwards;
            const std::string number = std::to_string(scale.step * ring + scale.min);
            const auto [width, height] = canvas.extent(kFont, number);
            // One less than tick(), as for the ticks on the axes, so that number and ring are at
            // the same height.
            const POINT tick = at(0, layout.value.tick(ring) - 1);
            const std::int32_t right = tick.x - half, y = tick.y - height / 2;
            return {number, scale.colour, {right - width, y, right, y + digitHeight(height)}};
        };
        canvas.numbers(kFont, steps, label);
        const RECT outer = label(0).box;
        canvas.text(kFont, scale.colour, outer.left - half - canvas.extent(kFont, scale.unit).cx,
                    outer.top, scale.unit);
    }
};

}  // namespace

bool drawRadarChart(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    const auto count = static_cast<std::int32_t>(chart.categories.size());
    const std::vector<std::int32_t> angles = radarAngles(count);
    // The layout has set the right edge so that this is the distance of the outer ring.
    const std::int32_t radius = (layout.plot.right - layout.plot.left) / 2;
    const Radar radar{canvas, chart, layout, canvas.screenPixels(2)};

    canvas.setBackground(0xFFFFFF);
    if (!canvas.selectChartPen(platform::PS_SOLID, 0)) return false;
    // Begins at 1, so the upright axis is drawn last, with 360 degrees. For drawTick that is the
    // same as 0.
    for (std::int32_t axis = 1; axis <= count; ++axis) {
        const std::int32_t angle = angles[static_cast<std::size_t>(axis)];
        canvas.line({layout.originX, layout.originY}, radar.at(angle, radius));
        for (std::int32_t ring = 1; ring <= layout.value.steps; ++ring) {
            radar.drawTick(angle, radar.at(angle, layout.value.tick(ring) - 1));
        }
    }
    radar.drawNames(angles, radius);
    radar.drawScale();

    // Below the lowest value is the centre; values above the scale lie beyond the outer ring, as
    // far as the chart's frame goes.
    const auto distance = [&](double value) {
        constexpr double kFar = 1'000'000;  // outside every page
        const double share =
            (value - static_cast<double>(chart.scale.min)) / static_cast<double>(layout.ringRange);
        return static_cast<std::int32_t>(std::clamp(share * radius, 0.0, kFar));
    };
    const auto [x, y, width, height] = canvas.rectOf(chart);
    // The frame and not the plot, so that values beyond the outer ring remain visible.
    canvas.clip({x, y, x + width, y + height});
    bool done = true;
    for (std::size_t s = 0; done && s < chart.series.size(); ++s) {
        // All places begin empty, and those of missing values stay so.
        Points points(static_cast<std::size_t>(count));
        for (std::size_t c = 0; c < points.size(); ++c)
            if (const double value = chart.value(s, c); !std::isnan(value))
                points[c] = radar.at(angles[c], distance(value));
        // The line returns to its first point. The markers use the open list, or the first would
        // be drawn twice. When the first value is missing, an empty entry is added and the line
        // stays open there.
        Points closed = points;
        closed.push_back(points.front());
        done = drawSeriesLine(canvas, chart.series[s], closed) &&
               drawMarkers(canvas, chart.series[s], points);
    }
    canvas.endClip();
    return done;
}

}  // namespace ox
