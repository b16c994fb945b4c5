// Two-dimensional symbols on the page, and how large they become: form or program give the height,
// and the encoder finds how many modules the data need in it (of QR codes in qr_code.cpp).
#pragma once

#include <cstdint>

#include "engine/barcode/params.h"
#include "engine/barcode/surface.h"

namespace ox {

// Draws a square matrix into the square of `barHeight` at the call's corner, the modules' bleed
// applied: as rectangles, or as a picture where modules are smaller than one and a half pixels.
void drawSquareSymbol(BarcodeSurface& surface, const BarcodeParams& params,
                      const ModuleMatrix& upright);

// Measures a matrix of one line per symbol row, or draws it: `barHeight` across the rows, and as
// wide as the height ratio gives. Gives the width when measuring and 0 when drawing.
std::int32_t drawRows(BarcodeSurface& surface, const BarcodeParams& params,
                      const ModuleMatrix& upright);

}  // namespace ox
