// The frame of a grid whose boundaries are raised bands in place of lines.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/objects/grid_layout.h"
#include "platform/types.h"

namespace ox {

struct OutputContext;

struct GridEdges {
    platform::RECT box;                    // twips
    std::vector<std::int32_t> horizontal;  // inner boundaries, from above
    std::vector<std::int32_t> vertical;
    std::int32_t horizontalLine;
    std::int32_t verticalLine;
};

// Band and strip are multiples of 0.3 mm.
struct BandSizes {
    std::int32_t band;
    std::int32_t strip;
    std::int32_t bandInset;  // 0.01 mm that a cell's text gives way to a band
    std::int32_t stripInset;
};
BandSizes bandSizes(std::int32_t frameKind);

void drawBands(OutputContext&, const GridLayout&, const GridEdges&);

}  // namespace ox
