// Underlines and strike-throughs, drawn when the lines of a text are in place.
#pragma once

#include <cstdint>
#include <span>

#include "engine/job/context.h"

namespace ox {

// boxes: of the lines, in pixels. 0, or kNoPen.
std::int32_t drawDecorations(OutputContext&, const TextRecord&,
                             std::span<const platform::RECT> boxes);

}  // namespace ox
