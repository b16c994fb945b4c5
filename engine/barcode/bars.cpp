/*
 * Lays the bars and spaces of a linear symbol along its reading direction and paints them on a
 * surface. Lengths are counted in parts of a pixel, `unit` parts to one, while the position and
 * bar height in the parameters are whole pixels. drawBars walks the widths and paints each bar as
 * a rectangle through paintBar. For printed output it first tries paintModules, which hands over
 * the symbol as one picture, so that scaling to another resolution treats its modules alike.
 */
#include "engine/barcode/bars.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <utility>

namespace ox {

namespace {

// The whole symbol at once, from `start` on. False when its elements are no multiples of a module.
bool paintModules(BarcodeSurface& surface, const BarcodeParams& params, std::int32_t unit,
                  std::span<const std::int32_t> widths, std::int64_t start) {
    // The smallest element is read at once, so `widths` must not be empty.
    std::int64_t module = *std::ranges::min_element(widths);
    if (module <= 0) return false;
    std::int64_t length = 0;
    for (const std::int32_t width : widths) {
        // In whole pixels the module is the greatest common divisor: widths of 4 and 6 are 2 and 3
        // modules of 2. Finer widths such as 779 and 1559 were cut and share no divisor, so there
        // the narrowest element serves.
        if (unit == 1) module = std::gcd(module, width);
        length += width;
    }
    constexpr std::int64_t kMostModules = 1 << 16;
    if (length / module > kMostModules) return false;
    std::vector<std::uint8_t> modules;
    for (std::size_t i = 0; i < widths.size(); ++i) {
        // Rounds to the nearest count and allows 1 % of a module: 1559 / 779 gives 2, off by 1
        // where 7 is allowed. A space of 708 beside a bar of 779 is off by 71 and ends the
        // attempt.
        const std::int64_t count = (widths[i] + module / 2) / module;
        // Parts of a dot were cut for each width by itself.
        if (std::abs(count * module - widths[i]) > module / 100) return false;
        modules.insert(modules.end(), static_cast<std::size_t>(count), i % 2 == 0);
    }
    // `start` is the far end for these directions, while the picture is placed from its near edge.
    if (params.angle >= 2) {
        std::ranges::reverse(modules);
        start -= length;
    }
    const auto dot = [&](std::int64_t at) { return toInt32((at + unit / 2) / unit); };
    const std::int32_t end = dot(start + length);
    const auto count = static_cast<std::int32_t>(modules.size());
    const bool upright = params.angle % 2 == 0;
    // One row or one column is enough, since the surface stretches it over the height of the bars.
    ModuleMatrix matrix = upright ? ModuleMatrix(count, 1) : ModuleMatrix(1, count);
    matrix.modules = std::move(modules);
    const std::int32_t band = upright ? params.y : params.x;
    const std::int32_t bandEnd = toInt32(std::int64_t{band} + params.barHeight);
    surface.modules(matrix,
                    upright ? BarcodeRect{dot(start), band, end, bandEnd}
                            : BarcodeRect{band, dot(start), bandEnd, end},
                    false);
    return true;
}

}  // namespace

std::int64_t givenModule(const BarcodeParams& params, std::int32_t unit) {
    // A width of 0 is raised to one pixel; a negative one is the request to choose.
    return params.barWidths[0] < 0 ? 0 : std::max(params.barWidths[0], unit);
}

void setModuleWidths(BarcodeParams& params, std::int64_t module) {
    for (std::int32_t k = 1; k <= 4; ++k)
        params.barWidths[k - 1] = params.spaceWidths[k - 1] = toInt32(k * module);
}

void paintBar(BarcodeSurface& surface, const BarcodeParams& params, std::int32_t unit,
              std::int64_t from, std::int64_t to, std::int64_t bandFrom, std::int64_t bandTo) {
    // Directions 2 and 3 run backwards, so `from` may be the larger end.
    const std::int32_t start = toInt32(std::min(from, to));
    const std::int32_t end = toInt32(std::max(from, to));
    const std::int32_t top = toInt32(std::min(bandFrom, bandTo));
    const std::int32_t bottom = toInt32(std::max(bandFrom, bandTo));
    if (start == end || top == bottom) return;
    if (params.angle % 2 == 0)
        surface.rectangle(unit, {start, top, end, bottom});
    else
        surface.rectangle(unit, {top, start, bottom, end});
}

std::int32_t drawBars(BarcodeSurface& surface, const BarcodeParams& params, std::int32_t unit,
                      std::span<const std::int32_t> widths, std::int64_t total) {
    const std::int32_t result = toInt32(total / unit);
    if (!params.paints) return result;
    const bool upright = params.angle % 2 == 0;
    const std::int64_t band = std::int64_t{upright ? params.y : params.x} * unit;
    const std::int64_t bandEnd = band + std::int64_t{params.barHeight} * unit;
    const std::int64_t step = params.angle < 2 ? 1 : -1;
    std::int64_t cursor = std::int64_t{upright ? params.x : params.y} * unit;
    // With x = 100 and a total of 30, direction 2 starts at 130, and a first bar of 4 covers 126
    // to 130.
    if (params.angle >= 2) cursor += total;
    // Whole dots of one resolution are uneven at another.
    if (params.printed && paintModules(surface, params, unit, widths, cursor)) return result;
    for (std::size_t i = 0; i < widths.size(); ++i) {
        const std::int64_t next = cursor + step * widths[i];
        if (i % 2 == 0) paintBar(surface, params, unit, cursor, next, band, bandEnd);
        cursor = next;
    }
    return result;
}

}  // namespace ox
