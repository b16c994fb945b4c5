// Underlines and strike-throughs, drawn when the lines of a text are in place.
#pragma once

#include <cstdint>
#include <span>

#include "engine/form/records.h"
#include "engine/text/line_layout.h"

namespace ox {

struct OutputContext;

// 0, or kNoPen.
std::int32_t drawDecorations(OutputContext&, const TextRecord&, std::span<const PlacedLine> lines);

}  // namespace ox
