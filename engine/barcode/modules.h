// Output of the two-dimensional symbols.
#pragma once

#include <cstdint>

#include "engine/barcode/params.h"
#include "engine/barcode/surface.h"

namespace ox {

// The matrix turned for a direction: 1 a quarter counter-clockwise, 2 half, 3 a quarter clockwise.
ModuleMatrix turned(ModuleMatrix matrix, std::int32_t angle);

// Draws a square matrix into the square of `barHeight` at the call's corner, the modules' bleed
// applied: as rectangles, or as a picture where modules are smaller than one and a half pixels.
void drawSquareSymbol(BarcodeSurface& surface, const BarcodeParams& params,
                      const ModuleMatrix& upright);

}  // namespace ox
