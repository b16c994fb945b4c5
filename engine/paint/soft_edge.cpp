/*
 * Turns masks into soft shades of one colour and slants masks row by row. A pixel's shade depends
 * on how many mask pixels lie under a disc around it. To count them fast, each mask row is summed
 * up once from left to right, and every row of the disc then costs one subtraction per pixel. Mask
 * pixels must be 0 or 1, because their sums index the table of shades.
 */
#include "engine/paint/soft_edge.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <numeric>

#include "platform/rect.h"

namespace ox {

namespace {

// A row of the disc: pixels first to last beside its centre.
struct DiscRow {
    std::int32_t y, first, last;
};

// The disc spans -radius to radius - 1 both ways, so it leans half a pixel to the upper left.
// Diameter 4 gives rows -2 to 1 with 1, 3, 4 and 3 pixels, 11 in all. Diameter 5 has the same
// radius and gives the same disc, its row -3 being dropped.
std::vector<DiscRow> discRows(std::int32_t diameter) {
    const std::int32_t radius = diameter / 2;
    std::vector<DiscRow> rows;
    for (std::int32_t y = radius - diameter; y < radius; ++y) {
        const std::int32_t room = radius * radius - y * y;
        if (room < 0) continue;
        const auto half = static_cast<std::int32_t>(std::sqrt(static_cast<double>(room)));
        const std::int32_t first = std::max(-half, radius - diameter);
        const std::int32_t last = std::min(half, radius - 1);
        if (first <= last) rows.push_back({y, first, last});
    }
    return rows;
}

// Pixels of shift per row, without the sign of the angle. The limit of 85 degrees keeps the
// tangent finite, at about 11.4.
double slope(std::int32_t angle) {
    constexpr double kPi = 3.141593;
    return std::tan(std::clamp(std::abs(angle), 0, 85) * kPi / 180);
}

}  // namespace

Raster shadeSoftEdge(const Mask& mask, std::int32_t diameter, platform::COLORREF colour) {
    return shadeSoftEdge(mask, diameter, colour, {0, 0, mask.width(), mask.height()});
}

Raster shadeSoftEdge(const Mask& mask, std::int32_t diameter, platform::COLORREF colour,
                     const platform::RECT& wanted) {
    const std::int32_t width = mask.width(), height = mask.height();
    // For a diameter of 1 or less the disc is a single pixel, which gives a hard edge.
    const std::vector<DiscRow> disc =
        diameter > 1 ? discRows(diameter) : std::vector<DiscRow>{{0, 0, 0}};
    std::int32_t size = 0;
    for (const DiscRow& row : disc) size += row.last - row.first + 1;

    // One shade for each possible count. A full count gives the colour itself and 0 gives white;
    // black with 5 of 11 pixels covered gives 6 * 255 / 11, rounded to 139.
    std::vector<std::array<std::uint8_t, 3>> shades(size + 1);
    for (std::int32_t count = 0; count <= size; ++count) {
        const auto shade = [&](std::int32_t c) {
            return static_cast<std::uint8_t>(
                std::min(255L, std::lround(c + double(size - count) * (255 - c) / size)));
        };
        shades[count] = {shade(platform::GetBValue(colour)), shade(platform::GetGValue(colour)),
                         shade(platform::GetRValue(colour))};
    }

    Raster picture(width, height);
    const platform::RECT all{0, 0, width, height};
    const platform::RECT part = platform::intersection(wanted, all);
    // Past this point the part has pixels, so kept below is at least 1 and can be a divisor.
    if (platform::isEmpty(part)) return picture;
    const std::int32_t reach = std::max(diameter, 0) / 2 + 1;
    const platform::RECT around = platform::grown(part, reach);
    // around may pass the edges of the mask, near may not. Columns between the two count as empty.
    const platform::RECT near = platform::intersection(around, all);

    // Of the rows under the disc: how many pixels of the mask lie left of each column. A row of the
    // disc is then a difference.
    const std::size_t stride = std::size_t(widthOf(around)) + 1;
    // The sums form a ring of rows. Row y needs at most the rows y - reach to y + reach - 1, so an
    // older row may be overwritten.
    const std::int32_t kept = std::min(2 * reach, heightOf(near));
    std::vector<std::int32_t> sums(stride * kept);
    const auto sumsOf = [&](std::int32_t y) {
        return std::span(&sums[stride * (y % kept)], stride);
    };
    // Entry i counts the ink left of column around.left + i. Entries before near keep their
    // initial 0, and those after it repeat the row's total.
    const auto addUp = [&](std::int32_t y) {
        const auto line = sumsOf(y).subspan(near.left - around.left + 1);
        const std::uint8_t* const pixels = mask.row(y);
        const auto end = std::inclusive_scan(pixels + near.left, pixels + near.right, line.begin(),
                                             std::plus(), std::int32_t{0});
        std::fill(end, line.end(), end[-1]);
    };

    std::vector<std::int32_t> counts(widthOf(part));
    for (std::int32_t y = part.top, added = near.top; y < part.bottom; ++y) {
        // Adds the rows that the disc newly reaches, before any of them is read.
        for (; added < std::min(y + reach, near.bottom); ++added) addUp(added);
        std::ranges::fill(counts, 0);
        for (const DiscRow& row : disc) {
            if (y + row.y < near.top || y + row.y >= near.bottom) continue;
            const auto line = sumsOf(y + row.y);
            if (line.back() == 0) continue;
            // Sums up to last + 1 minus sums up to first leave the pixels first to last of this
            // disc row. Adding reach turns a column of the part into one of around.
            const std::int32_t *first = &line[reach + row.first],
                               *end = &line[reach + row.last + 1];
            for (std::size_t x = 0; x < counts.size(); ++x) counts[x] += end[x] - first[x];
        }
        std::uint8_t* pixel = picture.at(part.left, y);
        for (const std::int32_t count : counts) {
            std::memcpy(pixel, &shades[count], 3);
            pixel += 3;
        }
    }
    return picture;
}

// Cuts off the fraction just as slantedMask does; outerShadow plans its source columns with this,
// so the two must agree. 100 rows at 30 degrees give 57.
std::int32_t slantWidth(std::int32_t angle, std::int32_t height) {
    return static_cast<std::int32_t>(height * slope(angle));
}

Mask slantedMask(const Mask& mask, std::int32_t angle, std::int32_t lowest, std::int32_t left,
                 std::int32_t width) {
    Mask result(width, mask.height());
    const double steepness = angle < 0 ? -slope(angle) : slope(angle);
    for (std::int32_t y = 0; y < mask.height(); ++y) {
        // Column 0 of the result is this one of the mask.
        const std::int32_t first =
            left - static_cast<std::int32_t>(std::max(lowest - y, 0) * steepness);
        // Result column x shows mask column first + x, so the copy is clipped to columns that
        // exist in both. Ten rows above lowest at 45 degrees, with left 0, first is -10 and mask
        // column 0 lands in column 10.
        const std::int32_t from = std::max(first, 0), to = std::min(first + width, mask.width());
        if (from < to) std::copy_n(mask.row(y) + from, to - from, result.row(y) + (from - first));
    }
    return result;
}

}  // namespace ox
