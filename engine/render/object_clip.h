// What of a form has to be drawn again for a part of the designer's canvas.
#pragma once

#include <cstdint>

#include "engine/job/context.h"

namespace ox {

struct TwipsBox {
    std::int32_t x, y, width, height;
};

// Whether any part of an object may lie in the clip rectangle, its outline, line ends and effects
// included. The line width is as records store it.
bool objectInClip(const OutputContext&, const TwipsBox&, std::int32_t lineWidth, bool lineEnds,
                  const ExtendedDrawAttributes&);

}  // namespace ox
