// Drawing a part of the designer's canvas again.
#pragma once

#include <cstdint>

#include "engine/form/records.h"

namespace ox {

struct OutputContext;

struct TwipsBox {
    std::int32_t x, y, width, height;
};

// Whether any part of an object may lie in the clip rectangle, its outline, line ends and effects
// included. The line width is as records store it.
bool objectInClip(const OutputContext&, const TwipsBox&, std::int32_t lineWidth, bool lineEnds,
                  const ExtendedDrawAttributes&);

// Drawing is confined to a rectangle; a width of 0 or less ends that.
void clipCanvas(OutputContext&, std::int32_t x, std::int32_t y, std::int32_t width,
                std::int32_t height);

}  // namespace ox
