// From values and colours of a chart to pixels and pens.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/chart/chart_drawers.h"
#include "engine/paint/colour.h"

namespace ox {

// The background changes only after both selections have succeeded; on false it is as before,
// though the pen may already be the new one.
bool selectSeries(ChartCanvas& canvas, const ChartSeries& series) {
    if (!canvas.selectChartPen(series.penStyle, series.foreColour) ||
        !canvas.selectChartBrush(series.fillKind, series.fillColour()))
        return false;
    canvas.setBackground(series.backColour);
    return true;
}

platform::COLORREF shadeColour(platform::COLORREF colour, std::int32_t percent) {
    Hls hls = rgbToHls(colour);
    // The percentage is of the whole range from 0 to 255, not of the colour's own lightness: 20
    // adds 51, and -10 takes away 25.
    hls.lightness =
        static_cast<std::int16_t>(std::clamp(hls.lightness + percent * 255 / 100, 0, 255));
    return hlsToRgb(hls);
}

// Angles run clockwise from the top, with y growing downwards: for radius 100, 0 degrees gives (0,
// -100) and 90 degrees (100, 0).
platform::POINT polarPoint(double degrees, std::int32_t radius) {
    constexpr double kPi = 3.1415926535;
    const double angle = degrees * kPi / 180;
    return {static_cast<std::int32_t>(radius * std::sin(angle)),
            -static_cast<std::int32_t>(radius * std::cos(angle))};
}

ChartSpan::ChartSpan(std::int32_t minEnd, std::int32_t origin, std::int32_t maxEnd)
    : full(std::abs(maxEnd - minEnd)),
      positive(std::abs(maxEnd - origin)),
      negative(std::abs(origin - minEnd)) {}

// The value counts in parts of a unit: on a scale from 0 to 100 over 200 pixels with unit 10, 500
// gives 500 * 200 / (100 * 10) = 100. It is measured from the end nearest to zero, or from zero
// itself when the scale has both signs, and is negative below that point.
std::int32_t ChartSpan::length(double value, const ChartScale& scale, std::int32_t unit) const {
    // Far outside every page, and within what devices can count.
    constexpr double kFar = 1'000'000;
    const auto min = static_cast<double>(scale.min);
    const auto max = static_cast<double>(scale.max);
    const auto share = [&](double part, std::int64_t pixels, double range) {
        return static_cast<std::int32_t>(
            std::clamp(part * static_cast<double>(pixels) / (range * unit), -kFar, kFar));
    };
    if (min >= 0) return share(value - min * unit, full, max - min);
    if (max <= 0) return share(value - max * unit, full, max - min);
    return value >= 0 ? share(value, positive, max) : share(value, negative, -min);
}

// A value on a side of zero that the scale does not have gets no length: -5 on a scale from 10 to
// 50 gives 0.
std::int32_t ChartSpan::fromOrigin(double value, const ChartScale& scale, std::int32_t unit) const {
    const bool isAcross = value < 0 ? scale.min >= 0 : scale.max <= 0;
    return isAcross ? 0 : length(value, scale, unit);
}

ChartSpan uprightSpan(const ChartLayout& layout) {
    return {layout.plot.bottom, layout.originY, layout.plot.top};
}

ChartSpan levelSpan(const ChartLayout& layout) {
    return {layout.plot.left, layout.originX, layout.plot.right};
}

}  // namespace ox
