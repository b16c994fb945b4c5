// Pie charts, flat and in 3-D. The slices are the series, clockwise from the top.
#include <algorithm>
#include <numeric>
#include <optional>
#include <string>
#include <vector>

#include "engine/chart/chart_drawers.h"
#include "engine/output/device.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

// Rounded half up.
std::int32_t rounded(std::int64_t value, std::int64_t unit) {
    return static_cast<std::int32_t>((value + unit / 2) / unit);
}

struct Shares {
    std::vector<std::int32_t> degrees;   // 360 in all
    std::vector<std::int32_t> percents;  // 100 in all
};

// Nothing when the values add up to 0. What rounding leaves over goes to the first slice, and in
// degrees to the last one.
std::optional<Shares> sharesOf(const ChartParams& chart) {
    const std::size_t count = chart.series.size();
    std::int64_t total = 0;
    for (std::size_t i = 0; i < count; ++i) total += chart.value(i);
    if (total == 0) return std::nullopt;

    std::vector<std::int32_t> permille(count);
    for (std::size_t i = 0; i < count; ++i)
        permille[i] = rounded(chart.value(i) * 10000 / total, 10);
    permille[0] += 1000 - std::accumulate(permille.begin(), permille.end(), 0);

    Shares shares;
    for (const std::int32_t share : permille) {
        shares.degrees.push_back(rounded(std::int64_t{share} * 360, 1000));
        shares.percents.push_back(rounded(share, 10));
    }
    shares.percents[0] += 100 - std::accumulate(shares.percents.begin(), shares.percents.end(), 0);

    shares.degrees.back() = 0;
    const std::int32_t others = std::accumulate(shares.degrees.begin(), shares.degrees.end(), 0);
    if (others <= 360)
        shares.degrees.back() = 360 - others;
    else
        *std::ranges::max_element(shares.degrees) -= others - 360;
    return shares;
}

struct Slice {
    const ChartSeries& series;
    std::int32_t percentBefore;
    std::int32_t percent;
    std::int32_t degrees;
    POINT start;
    POINT end;
    POINT label;  // on the rim, at half the angle
};

// A 3-D pie is seen from above: its upper face is an ellipse of two fifths of its width.
class Pie {
  public:
    Pie(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout, bool deep)
        : canvas_(canvas),
          chart_(chart),
          deep_(deep),
          box_(layout.plot),
          centre_{layout.originX, layout.originY} {
        const std::int32_t width = box_.right - box_.left;
        if (deep) {
            box_.top += width * 3 / 10;
            box_.bottom -= width * 3 / 10;
            thickness_ = width / 7;
        }
    }

    bool draw() const {
        const auto shares = sharesOf(chart_);
        if (!shares) return false;
        const POINT top{centre_.x, box_.top};
        POINT start = top;
        std::int32_t angle = 0;
        std::int32_t percent = 0;
        for (std::size_t i = 0; i < chart_.series.size(); ++i) {
            const std::int32_t degrees = shares->degrees[i];
            angle += degrees;
            const POINT end = i + 1 < chart_.series.size() ? rim(angle) : top;
            const Slice slice{
                chart_.series[i],        percent, shares->percents[i], degrees, start, end,
                rim(angle - degrees / 2)};
            if (degrees > 0 && !drawSlice(slice)) return false;
            percent += slice.percent;
            start = end;
        }
        return true;
    }

  private:
    POINT rim(std::int32_t angle) const {
        const POINT offset = polarPoint(angle, (box_.right - box_.left) / 2);
        return {centre_.x + offset.x, centre_.y + (deep_ ? offset.y * 2 / 5 : offset.y)};
    }

    bool drawSlice(const Slice& slice) const {
        const ChartSeries& series = slice.series;
        canvas_.setBackground(series.backColour);
        if (!canvas_.selectChartPen(platform::PS_SOLID, series.foreColour) ||
            !canvas_.selectChartBrush(series.fillKind, series.foreColour))
            return false;
        // Sectors run counter-clockwise. One with equal ends would be nothing or everything.
        const bool isPoint = slice.start.x == slice.end.x && slice.start.y == slice.end.y;
        if (slice.degrees == 360)
            canvas_.ellipse(box_);
        else if (slice.percent != 0 && !isPoint)
            canvas_.pie(box_, slice.end, slice.start);
        if (deep_ && !drawWall(slice)) return false;
        drawLabel(slice);
        return true;
    }

    // The part of the side that can be seen runs along the lower half of the rim.
    bool drawWall(const Slice& slice) const {
        const std::int32_t before = slice.percentBefore;
        const std::int32_t after = before + slice.percent;
        std::optional<POINT> right, left;
        if ((before < 25 && 25 < after) || before == 25)
            right = POINT{box_.right, centre_.y};
        else if (25 < before && before < 75)
            right = slice.start;
        if (before < 75 && after > 74)
            left = POINT{box_.left, centre_.y};
        else if (25 < after && after < 75)
            left = slice.end;
        if (!right || !left || right->x == left->x) return true;
        if (right->y == centre_.y && left->y == centre_.y &&
            (left->x >= centre_.x || right->x <= centre_.x))
            return true;

        const platform::COLORREF colour = shadeColour(slice.series.foreColour, -20);
        canvas_.setBackground(shadeColour(slice.series.backColour, -20));
        if (!canvas_.selectChartPen(platform::PS_SOLID, colour) ||
            !canvas_.selectChartBrush(kSolidChartFill, colour))
            return false;
        OutputContext& context = canvas_.context();
        const RECT lower{box_.left, box_.top + thickness_, box_.right, box_.bottom + thickness_};
        const POINT lowerLeft{left->x, left->y + thickness_};
        const POINT lowerRight{right->x, right->y + thickness_};
        canvas_.figure([&] {
            devBeginPath(context);
            devMoveToEx(context, lowerLeft.x, lowerLeft.y);
            devArcTo(context, lower, lowerLeft, lowerRight);
            devLineTo(context, right->x, right->y);
            devSetArcDirection(context, platform::AD_CLOCKWISE);
            devArcTo(context, box_, *right, *left);
            devSetArcDirection(context, platform::AD_COUNTERCLOCKWISE);
            devLineTo(context, lowerLeft.x, lowerLeft.y);
            devEndPath(context);
            devStrokeAndFillPath(context);
        });
        return true;
    }

    void drawLabel(const Slice& slice) const {
        constexpr ChartText kFont = ChartText::kValue;
        if (!canvas_.hasFont(kFont)) return;
        const std::string label = std::to_string(slice.percent) + "%";
        const auto [digitWidth, digitHeight] = canvas_.digit(kFont);
        const std::int32_t width = digitWidth * static_cast<std::int32_t>(label.size());
        auto [x, y] = slice.label;
        if (x <= centre_.x) x -= x < centre_.x ? width : width / 2;
        if (y < centre_.y)
            y -= digitHeight;
        else if (y == centre_.y)
            y -= digitHeight / 2;
        else
            y += thickness_;
        canvas_.text(kFont, chart_.scale.colour, x, y, label);
    }

    ChartCanvas& canvas_;
    const ChartParams& chart_;
    const bool deep_;
    RECT box_;  // of the upper face
    POINT centre_;
    std::int32_t thickness_ = 0;
};

}  // namespace

bool drawPieChart(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    return Pie(canvas, chart, layout, false).draw();
}

bool drawPieChart3d(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    return Pie(canvas, chart, layout, true).draw();
}

}  // namespace ox
