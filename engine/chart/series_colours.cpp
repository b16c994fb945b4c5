/*
 * Maps the colour numbers of a form to colours and picks each series' solid colour: the given one
 * or, for solid fills without colour, a grey that is moved away from earlier greys.
 */
#include "engine/chart/series_colours.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "engine/chart/chart_canvas.h"
#include "engine/paint/colour.h"
#include "platform/types.h"

namespace ox {

using platform::COLORREF;

COLORREF graphColour(std::int32_t index) {
    constexpr COLORREF kColours[] = {0,        0xFFFFFF, 0x0000FF, 0x00FF00, 0xFF0000, 0x00FFFF,
                                     0xFF00FF, 0xFFFF00, 0xC0C0C0, 0x808080, 0x404040};
    return index >= 0 && index < std::ssize(kColours) ? kColours[index] : 0;
}

// Different colours may have the same grey, such as red and green. A later series then takes one
// that none before it has.
void setSolidColours(std::vector<ChartSeries>& series, const std::vector<COLORREF>& given,
                     bool inColour) {
    constexpr int kNext = 67, kGreys = 256;
    // The wanted distance shrinks as series are added: 60 levels for two, 36 for five, 12 for
    // twenty.
    const int apart = std::clamp(180 / std::max(static_cast<int>(series.size()), 1), 12, 60);
    std::vector<int> taken;
    for (std::size_t i = 0; i < series.size(); ++i) {
        series[i].solidColour = given[i];
        if (inColour || series[i].fillKind != kSolidChartFill) continue;
        int grey = platform::GetRValue(greyOf(given[i]));
        const auto isTaken = [&](int other) { return std::abs(other - grey) < apart; };
        // isTaken sees each new grey by reference. If both of two series begin at 100, the second
        // moves to 167, which is 67 away and free. When the tries run out, the last grey is used
        // even if it is close to another.
        for (int tries = 0; tries < kGreys / apart && std::ranges::any_of(taken, isTaken); ++tries)
            grey = (grey + kNext) % kGreys;
        taken.push_back(grey);
        series[i].solidColour = static_cast<COLORREF>(grey) * 0x010101;
    }
}

}  // namespace ox
