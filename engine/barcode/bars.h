// The bars of a one-dimensional symbol: elements that alternate between bar and space, a bar first.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/barcode/params.h"
#include "engine/barcode/surface.h"

namespace ox {

// The module that widths were given for, at least one pixel; 0 when the drawer is to choose.
std::int64_t givenModule(const BarcodeParams& params, std::int32_t unit);

// Bars and spaces of one to four modules become whole multiples of a module.
void setModuleWidths(BarcodeParams& params, std::int64_t module);

// The width of an element of one to four modules; even elements are bars.
constexpr std::int32_t elementWidth(const BarcodeParams& params, std::size_t element,
                                    std::int32_t modules) {
    return (element % 2 == 0 ? params.barWidths : params.spaceWidths)[modules - 1];
}

// One bar: `from` to `to` along the reading direction, `bandFrom` to `bandTo` across it.
void paintBar(BarcodeSurface& surface, const BarcodeParams& params, std::int32_t unit,
              std::int64_t from, std::int64_t to, std::int64_t bandFrom, std::int64_t bandTo);

// Paints the bars of a symbol that measures `total`, unless it is only measured: directions 2 and 3
// start at its far end. Gives its width in device pixels.
std::int32_t drawBars(BarcodeSurface& surface, const BarcodeParams& params, std::int32_t unit,
                      std::span<const std::int32_t> widths, std::int64_t total);

}  // namespace ox
