// How long the dashes and gaps of broken lines are. PDF jobs have a table of their own:
// PdfWriter::putDash.
#include <algorithm>
#include <array>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

std::span<const int> Pen::dashes(int dpi, std::array<int, 6>& room) const {
    struct Pattern {
        int count;
        std::array<int, 6> lengths;
    };
    // By style, from PS_DASH. Those of thin lines, up to 1/144 inch, count in 1/96 inch and look on
    // a screen and on paper as in a PDF; those of others count in widths.
    static constexpr std::array<Pattern, 4> kThin{
        {{2, {16, 8}}, {2, {4, 4}}, {4, {8, 5, 2, 5}}, {6, {8, 5, 2, 5, 2, 5}}}};
    static constexpr std::array<Pattern, 4> kWide{
        {{2, {3, 1}}, {2, {1, 1}}, {4, {3, 1, 1, 1}}, {6, {3, 1, 1, 1, 1, 1}}}};
    if (!isDashed()) return {};
    const bool isThin = isCosmetic() || 144 * width <= dpi;
    const Pattern& pattern = (isThin ? kThin : kWide)[style - PS_DASH];
    for (int i = 0; i < pattern.count; ++i) {
        const int length = pattern.lengths[i];
        room[i] = isThin ? length * dpi / 96 : length * width;
    }
    return std::span(room).first(pattern.count);
}

std::vector<double> Pen::strokedDashes(int dpi) const {
    std::array<int, 6> room;
    const std::span<const int> lengths = dashes(dpi, room);
    std::vector<double> stroked(lengths.begin(), lengths.end());
    if (isCosmetic() || cap == PS_ENDCAP_FLAT) return stroked;
    // A dot is nothing but its caps, yet the drawing library leaves out what has no length.
    constexpr double kDot = 1.0 / 64;
    for (std::size_t i = 0; i < stroked.size(); i += 2) {
        const double dash = std::max(stroked[i] - width, kDot);
        stroked[i + 1] += stroked[i] - dash;
        stroked[i] = dash;
    }
    return stroked;
}

}  // namespace platform::inline oxlayer
