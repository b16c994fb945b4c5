// Places on the canvas grid: the lines that the canvas shows behind a page. A single object that
// the user drags snaps before it comes here: designer/canvas/snapping.h.
#pragma once

#include <cstdint>

#include "engine/form/form_model.h"

namespace ox {

// Rounded to the nearest line, halves away from 0. Throws without one.
std::int32_t snapToCanvasGridX(const FormModel& form, std::int32_t x);
std::int32_t snapToCanvasGridY(const FormModel& form, std::int32_t y);

}  // namespace ox
