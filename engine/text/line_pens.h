// Pens of underlines and strike-throughs.
#pragma once

#include <cstdint>
#include <optional>

#include "platform/gdi.h"

namespace ox {

// Kinds of underline and strike-through: 0 none, 1 dashed, 2 dotted, 3 dash-dot, 4 dash-dot-dot,
// 5 single, 6 double, 7 thick.
struct LineKindPen {
    std::int32_t style = 0;  // of the pen
    std::int32_t width = 0;  // 0.01 mm, 0 for one pixel
};
std::optional<LineKindPen> lineKindPenStyle(std::int32_t kind);

}  // namespace ox
