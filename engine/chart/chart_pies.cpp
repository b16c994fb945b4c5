// Pie charts, flat and in 3-D. The slices are the series, clockwise from the top.
#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/chart/chart_drawers.h"
#include "engine/output/device.h"
#include "platform/rect.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

// What each series has of the whole, 1 in all. Nothing when the values add up to 0. Beside values
// above 0 those below have no slice, and what rounds to no degree has none either.
std::optional<std::vector<double>> sharesOf(const ChartParams& chart) {
    std::vector<double> shares;
    for (std::size_t i = 0; i < chart.series.size(); ++i) shares.push_back(chart.value(i));
    const bool below = std::ranges::none_of(shares, [](double value) { return value > 0; });
    for (double& share : shares) share = std::fmax(below ? -share : share, 0);  // 0 if missing
    const auto sum = [&] { return std::accumulate(shares.begin(), shares.end(), 0.0); };
    const double least = sum() * 0.5 / 360;
    std::ranges::replace_if(
        shares, [&](double share) { return share < least; }, 0.0);
    const double total = sum();
    if (total <= 0) return std::nullopt;
    for (double& share : shares) share /= total;
    return shares;
}

// Whole percents, 100 in all, each less than one off: cut, and those that lost most get one back.
std::vector<std::int32_t> percentsOf(const std::vector<double>& shares) {
    std::vector<std::int32_t> percents;
    std::vector<std::pair<double, std::size_t>> lost;  // with the place
    for (const double share : shares) {
        // A share that is whole but for the noise of the division stays whole.
        constexpr double kNoise = 1e-9;
        percents.push_back(static_cast<std::int32_t>(share * 100 + kNoise));
        lost.emplace_back(percents.back() - share * 100, lost.size());
    }
    std::ranges::sort(lost);
    const std::int32_t missing = 100 - std::accumulate(percents.begin(), percents.end(), 0);
    for (std::int32_t i = 0; i < missing; ++i) ++percents[lost[static_cast<std::size_t>(i)].second];
    return percents;
}

// From one share of the whole turn to another, clockwise from the top.
struct Slice {
    const ChartSeries& series;
    std::int32_t percent;
    double from;
    double to;
    POINT start;
    POINT end;
};

// A 3-D pie is seen from above: its upper face is an ellipse of two fifths of its width.
class Pie {
  public:
    Pie(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout, bool deep)
        : canvas_(canvas),
          chart_(chart),
          deep_(deep),
          box_(layout.plot),
          centre_{layout.originX, layout.originY},
          labelEnd_(chart.legend ? layout.legend.x : std::numeric_limits<std::int32_t>::max()) {
        const std::int32_t width = box_.right - box_.left;
        if (deep) {
            box_.top += width * 3 / 10;
            box_.bottom -= width * 3 / 10;
            thickness_ = width / 7;
        }
    }

    bool draw() {
        const auto shares = sharesOf(chart_);
        if (!shares) return false;
        const std::vector<std::int32_t> percents = percentsOf(*shares);
        const POINT top{centre_.x, box_.top};
        POINT start = top;
        double turn = 0;
        for (std::size_t i = 0; i < shares->size(); ++i) {
            if ((*shares)[i] <= 0) continue;
            const double to = turn + (*shares)[i];
            const POINT end = to < 1 - 1e-9 ? rim(to) : top;
            if (!drawSlice({chart_.series[i], percents[i], turn, to, start, end})) return false;
            turn = to;
            start = end;
        }
        return true;
    }

  private:
    POINT rim(double turn) const {
        const POINT offset = polarPoint(360 * turn, (box_.right - box_.left) / 2);
        return {centre_.x + offset.x, centre_.y + (deep_ ? offset.y * 2 / 5 : offset.y)};
    }

    bool drawSlice(const Slice& slice) {
        const ChartSeries& series = slice.series;
        canvas_.setBackground(series.backColour);
        if (!canvas_.selectChartPen(platform::PS_SOLID, series.foreColour) ||
            !canvas_.selectChartBrush(series.fillKind, series.fillColour()))
            return false;
        // Sectors run counter-clockwise. One whose ends lie in the same direction is all but the
        // whole, or a hair.
        const std::int64_t startX = slice.start.x - centre_.x, startY = slice.start.y - centre_.y;
        const std::int64_t endX = slice.end.x - centre_.x, endY = slice.end.y - centre_.y;
        if (startX * endY != startY * endX || startX * endX + startY * endY < 0)
            canvas_.pie(box_, slice.end, slice.start);
        else if (slice.to - slice.from > 0.5)
            canvas_.ellipse(box_);
        if (deep_ && !drawWall(slice)) return false;
        drawLabel(slice);
        return true;
    }

    // The part of the side that can be seen runs along the lower half of the rim. Each wall goes on
    // to its end, and those that follow cover it: no gap shows where two of them meet.
    bool drawWall(const Slice& slice) const {
        const double from = std::max(slice.from, 0.25);
        if (slice.to <= from || from >= 0.75) return true;
        const POINT right = from > slice.from ? POINT{box_.right, centre_.y} : slice.start;
        const POINT left{box_.left, centre_.y};
        if (right.x == left.x) return true;

        const platform::COLORREF colour = shadeColour(slice.series.fillColour(), -20);
        canvas_.setBackground(shadeColour(slice.series.backColour, -20));
        if (!canvas_.selectChartPen(platform::PS_SOLID, colour) ||
            !canvas_.selectChartBrush(kSolidChartFill, colour))
            return false;
        OutputContext& context = canvas_.context();
        const RECT lower{box_.left, box_.top + thickness_, box_.right, box_.bottom + thickness_};
        const POINT lowerLeft{left.x, left.y + thickness_};
        const POINT lowerRight{right.x, right.y + thickness_};
        canvas_.figure([&] {
            devBeginPath(context);
            devMoveToEx(context, lowerLeft.x, lowerLeft.y);
            devArcTo(context, lower, lowerLeft, lowerRight);
            devLineTo(context, right.x, right.y);
            devSetArcDirection(context, platform::AD_CLOCKWISE);
            devArcTo(context, box_, right, left);
            devSetArcDirection(context, platform::AD_COUNTERCLOCKWISE);
            devLineTo(context, lowerLeft.x, lowerLeft.y);
            devEndPath(context);
            devStrokeAndFillPath(context);
        });
        return true;
    }

    // At the middle of the slice. Those of small slices would lie on each other: they move
    // outwards, but never into the legend.
    void drawLabel(const Slice& slice) {
        constexpr ChartText kFont = ChartText::kValue;
        constexpr std::int32_t kMostSteps = 5;
        if (!canvas_.hasFont(kFont)) return;
        const std::string label = std::to_string(slice.percent) + "%";
        const double turn = (slice.from + slice.to) / 2;
        const auto boxAt = [&](std::int32_t step) {
            const POINT at = rim(turn);
            const POINT out = polarPoint(360 * turn, step * letterHeight(canvas_.digit(kFont).cy));
            return labelBox(label, {at.x + out.x, at.y + out.y});
        };
        const auto isFree = [&](const RECT& box) {
            return std::ranges::none_of(labels_, [&](const RECT& other) {
                return !platform::isEmpty(platform::intersection(box, other));
            });
        };
        RECT box = boxAt(0);
        for (std::int32_t step = 1; step <= kMostSteps && !isFree(box); ++step) {
            const RECT next = boxAt(step);
            if (next.right > labelEnd_) break;
            box = next;
        }
        labels_.push_back(box);
        canvas_.text(kFont, chart_.scale.colour, box.left, box.top, label);
    }

    RECT labelBox(std::string_view label, POINT at) const {
        const auto [digitWidth, height] = canvas_.digit(ChartText::kValue);
        const std::int32_t width = digitWidth * static_cast<std::int32_t>(label.size());
        auto [x, y] = at;
        if (x <= centre_.x) x -= x < centre_.x ? width : width / 2;
        if (y < centre_.y)
            y -= height;
        else if (y == centre_.y)
            y -= height / 2;
        else
            y += thickness_;
        return {x, y, x + width, y + digitHeight(height)};
    }

    ChartCanvas& canvas_;
    const ChartParams& chart_;
    const bool deep_;
    RECT box_;  // of the upper face
    POINT centre_;
    std::int32_t thickness_ = 0;
    std::int32_t labelEnd_;     // where the legend begins
    std::vector<RECT> labels_;  // that are drawn
};

}  // namespace

bool drawPieChart(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    return Pie(canvas, chart, layout, false).draw();
}

bool drawPieChart3d(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    return Pie(canvas, chart, layout, true).draw();
}

}  // namespace ox
