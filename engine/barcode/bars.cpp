#include "engine/barcode/bars.h"

#include <algorithm>

namespace ox {

std::int64_t givenModule(const BarcodeParams& params, std::int32_t unit) {
    return params.barWidths[0] < 0 ? 0 : std::max(params.barWidths[0], unit);
}

void setModuleWidths(BarcodeParams& params, std::int64_t module) {
    for (std::int32_t k = 1; k <= 4; ++k)
        params.barWidths[k - 1] = params.spaceWidths[k - 1] = toInt32(k * module);
}

void paintBar(BarcodeSurface& surface, const BarcodeParams& params, std::int32_t unit,
              std::int64_t from, std::int64_t to, std::int64_t bandFrom, std::int64_t bandTo) {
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
    if (params.angle >= 2) cursor += total;
    for (std::size_t i = 0; i < widths.size(); ++i) {
        const std::int64_t next = cursor + step * widths[i];
        if (i % 2 == 0) paintBar(surface, params, unit, cursor, next, band, bandEnd);
        cursor = next;
    }
    return result;
}

}  // namespace ox
