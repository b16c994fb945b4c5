// Bar charts, flat and in 3-D.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

#include "engine/chart/chart_drawers.h"

namespace ox {

using platform::COLORREF;
using platform::POINT;

namespace {

// Knows nothing of x and y, so that upright and level charts can share the same loop. It refers to
// a series of the chart and must not outlive it.
struct Bar {
    const ChartSeries& series;
    std::int32_t offset;  // of its near edge from the start of the groups
    std::int32_t length;  // below 0: from the origin towards the minimum
};

// Without categories every series has a group of its own. Where a group has less room than its bars
// want, they fill it from its start and cover each other as little as can be.
template <typename Draw>
bool eachBar(const ChartParams& chart, const ChartLayout& layout, const ChartSpan& span,
             Draw draw) {
    const std::int32_t thickness = barThickness(chart, layout);
    const std::int32_t room = std::max(layout.groupSize, 1);
    const auto groups = static_cast<std::int32_t>(groupCount(chart, layout));
    // Used as a divisor below, so with categories there must be at least one series; validateChart
    // sees to that.
    const auto bars = layout.categoriesShown ? static_cast<std::int32_t>(chart.series.size()) : 1;
    // Three bars of 20 in a room of 100 get a gap of 20 and start at 20, 40 and 60. In a room of
    // 50 the gap is 0 and they start at 0, 16 and 33, so they overlap.
    const std::int32_t gap = std::clamp(room - bars * thickness, 0, thickness);
    for (std::int32_t group = 0; group < groups; ++group) {
        for (std::int32_t i = 0; i < bars; ++i) {
            // With categories the group picks the value and i the series; without them the group
            // is the series and its first value is drawn.
            const auto s = static_cast<std::size_t>(layout.categoriesShown ? i : group);
            const double value =
                chart.value(s, layout.categoriesShown ? static_cast<std::size_t>(group) : 0);
            // A missing value leaves its place empty, as the other offsets depend on i and not on
            // the bars drawn so far.
            if (std::isnan(value)) continue;
            const std::int32_t offset =
                layout.group(group) + gap + std::min(i * thickness, i * room / bars);
            // A value of 0 always ends at the origin, without asking the span.
            const std::int32_t length = value == 0 ? 0 : span.fromOrigin(value, chart.scale);
            if (!draw(Bar{chart.series[s], offset, length})) return false;
        }
    }
    return true;
}

// In 3-D, where no clip cuts them, bars end with the scale themselves. One without a length is not
// drawn.
template <typename Draw>
bool eachBar3d(const ChartParams& chart, const ChartLayout& layout, const ChartSpan& span,
               Draw draw) {
    return eachBar(chart, layout, span, [&](Bar bar) {
        // With 300 pixels on the positive side a length of 450 becomes 300. The test for 0 comes
        // afterwards, so it also catches bars that the limit has shortened to nothing.
        bar.length = static_cast<std::int32_t>(
            std::clamp<std::int64_t>(bar.length, -span.negative, span.positive));
        // True for a skipped bar, because false would end the whole chart.
        return bar.length == 0 || draw(bar);
    });
}

// A face whose hatches run along with it: drawn upright, then laid onto the corners (upper left,
// upper right and lower left of the upright picture).
bool drawSlantedFace(ChartCanvas& canvas, const ChartSeries& series, COLORREF fill, COLORREF back,
                     const std::array<POINT, 4>& face, const POINT (&corners)[3],
                     platform::SIZE size) {
    constexpr std::int64_t kLargestPicture = 10'000'000;  // pixels
    OutputContext& context = canvas.context();
    // A picture of 4000 by 2500 pixels is still allowed. Larger or empty ones, and devices that
    // take no pictures, get the plain polygon below.
    const bool pictures = canvas.takesPictures() && size.cx > 0 && size.cy > 0 &&
                          std::int64_t{size.cx} * size.cy <= kLargestPicture;
    const MemoryDc memory = pictures ? createMemoryDc(context, size.cx, size.cy) : MemoryDc();
    // Also taken when the memory DC could not be created. The face is then filled directly, so its
    // hatches do not follow the slant.
    if (!memory) {
        canvas.setBackground(back);
        if (!canvas.selectChartPen(series.penStyle, series.foreColour) ||
            !canvas.selectChartBrush(series.fillKind, fill))
            return false;
        canvas.polygon(face);
        return true;
    }
    const platform::HDC dc = memory.dc();
    const platform::HBRUSH brush = chartBrush(context, series.fillKind, fill);
    const platform::HPEN pen = platform::CreatePen(series.penStyle, 0, series.foreColour);
    if (brush && pen) {
        fillBitmapWhite(dc, size.cx, size.cy);
        // Opaque mode fills the gaps between the hatch lines with the background colour;
        // transparent mode would leave them white.
        platform::SetBkMode(dc, platform::OPAQUE);
        platform::SetBkColor(dc, back);
        const platform::HGDIOBJ oldBrush = platform::SelectObject(dc, brush);
        const platform::HGDIOBJ oldPen = platform::SelectObject(dc, pen);
        platform::Rectangle(dc, 0, 0, size.cx, size.cy);
        // GDI does not properly delete objects that are still selected, so the old ones go back
        // before the deletion below.
        platform::SelectObject(dc, oldPen);
        platform::SelectObject(dc, oldBrush);
        // Three corners are enough: the fourth follows from them, as the face is a parallelogram.
        devPlgBlt(context, corners, dc, 0, 0, size.cx, size.cy);
    }
    // Each object is checked by itself, as one may exist although creating the other failed.
    if (brush) platform::DeleteObject(brush);
    if (pen) platform::DeleteObject(pen);
    return brush && pen;
}

bool drawSolidFace(ChartCanvas& canvas, COLORREF colour, const std::array<POINT, 4>& face) {
    // The pen has the colour of the filling, so the face shows no outline.
    if (!canvas.selectChartPen(platform::PS_SOLID, colour) ||
        !canvas.selectChartBrush(kSolidChartFill, colour))
        return false;
    canvas.polygon(face);
    return true;
}

}  // namespace

bool drawHorizontalBars(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    const std::int32_t thickness = barThickness(chart, layout);
    // Bars may reach beyond the scale, and the clip cuts them at the plot. A failing bar only
    // leaves eachBar, so endClip is still reached.
    canvas.clip(layout.plot);
    const bool done = eachBar(chart, layout, levelSpan(layout), [&](const Bar& bar) {
        if (!selectSeries(canvas, bar.series)) return false;
        // Groups count from the bottom up: with the plot ending at 500, a thickness of 20 and an
        // offset of 20, the bar lies between 460 and 480.
        const std::int32_t top = layout.plot.bottom - thickness - bar.offset;
        canvas.rectangle(layout.originX, top, layout.originX + bar.length, top + thickness);
        return true;
    });
    canvas.endClip();
    return done;
}

bool drawVerticalBars(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    const std::int32_t thickness = barThickness(chart, layout);
    // Where days are a pixel wide, the last one lies on the border.
    canvas.clip({layout.plot.left, layout.plot.top, layout.plot.right + 1, layout.plot.bottom});
    const bool done = eachBar(chart, layout, uprightSpan(layout), [&](const Bar& bar) {
        if (!selectSeries(canvas, bar.series)) return false;
        const std::int32_t left = layout.plot.left + bar.offset;
        // y grows downwards, so a positive length is subtracted. For a negative one the bar hangs
        // below the origin.
        canvas.rectangle(left, layout.originY, left + thickness, layout.originY - bar.length);
        return true;
    });
    canvas.endClip();
    return done;
}

bool drawVerticalBars3d(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    const std::int32_t thickness = barThickness(chart, layout);
    // The depth of the bar, to the right and upwards: a thickness of 40 gives dx = 14 and dy =
    // -12.
    const std::int32_t dx = thickness * 7 / 20;
    const std::int32_t dy = -(thickness * 6 / 20);
    return eachBar3d(chart, layout, uprightSpan(layout), [&](const Bar& bar) {
        const ChartSeries& series = bar.series;
        const std::int32_t left = layout.plot.left + bar.offset;
        const std::int32_t right = left + thickness;
        // Orders the edges for either sign. With the origin at 400 and dy = -12, a length of 100
        // runs from 388 up to 288 and one of -50 from 438 up to 388.
        const std::int32_t bottom = layout.originY - std::min(bar.length, 0) + dy;
        const std::int32_t top = layout.originY - std::max(bar.length, 0) + dy;
        // The side face is a picture the size of the front, pressed into the width dx. Its upper
        // edge goes to the bottom of the bar, so it stands upside down.
        if (!drawSlantedFace(canvas, series, shadeColour(series.fillColour(), -25),
                             shadeColour(series.backColour, -25),
                             {{{right, bottom},
                               {right + dx, bottom + dy},
                               {right + dx, top + dy},
                               {right, top}}},
                             {{right, bottom}, {right + dx, bottom + dy}, {right, top}},
                             {right - left, bottom - top}) ||
            !drawSolidFace(
                canvas, shadeColour(series.fillColour(), -15),
                {{{left, top}, {right, top}, {right + dx, top + dy}, {left + dx, top + dy}}}) ||
            !selectSeries(canvas, series))
            return false;
        // The front comes last and covers the edges it shares with the other faces. The series is
        // selected just before, because each of those faces selected a pen and brush of its own.
        canvas.rectangle(left, bottom, right, top);
        return true;
    });
}

bool drawHorizontalBars3d(ChartCanvas& canvas, const ChartParams& chart,
                          const ChartLayout& layout) {
    const std::int32_t thickness = barThickness(chart, layout);
    const std::int32_t dx = thickness * 7 / 20;
    const std::int32_t dy = -(thickness * 6 / 20);
    // The back edge of the top face then lies on the back wall.
    const std::int32_t moved = thickness * 16 / 19 - dx;
    return eachBar3d(chart, layout, levelSpan(layout), [&](const Bar& bar) {
        const ChartSeries& series = bar.series;
        const std::int32_t top = layout.plot.bottom - thickness - bar.offset;
        const std::int32_t bottom = top + thickness;
        const std::int32_t left = layout.originX + std::min(bar.length, 0) + moved;
        const std::int32_t right = layout.originX + std::max(bar.length, 0) + moved;
        // Here the top face carries the hatches of the series and the end on the right is solid,
        // the other way round from upright bars.
        if (!drawSlantedFace(
                canvas, series, shadeColour(series.fillColour(), -15),
                shadeColour(series.backColour, -25),
                {{{left + dx, top + dy}, {right + dx, top + dy}, {right, top}, {left, top}}},
                {{left + dx, top + dy}, {right + dx, top + dy}, {left, top}},
                {right - left, bottom - top}) ||
            !drawSolidFace(canvas, shadeColour(series.fillColour(), -25),
                           {{{right + dx, top + dy},
                             {right, top},
                             {right, bottom - 1},
                             {right + dx, bottom + dy - 1}}}) ||
            !selectSeries(canvas, series))
            return false;
        canvas.rectangle(left, top, right, bottom);
        return true;
    });
}

}  // namespace ox
