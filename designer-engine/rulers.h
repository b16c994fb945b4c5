// The two rulers beside the canvas of a designer document, each on a device context of its own.
#pragma once

#include <cstdint>

#include "designer-engine/canvas.h"

namespace ox {

// background: a system colour, 15 is the face of buttons.
std::int32_t drawHorizontalRuler(FormDocument&, std::int32_t background);
std::int32_t drawVerticalRuler(FormDocument&, std::int32_t background);

// A line across each ruler where the mouse is.
std::int32_t drawRulerCursor(FormDocument&, platform::POINT at, const FigurePen&);

}  // namespace ox
