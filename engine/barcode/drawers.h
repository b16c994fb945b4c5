// The drawers of the symbologies, which the table of kinds names (kinds.cpp).
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/barcode/params.h"
#include "engine/barcode/surface.h"

namespace ox {

// Checks its data, paints when the call draws, and gives the symbol's size or a negative code: -65
// for a character and -66 for a length that the kind does not allow, -2 for a size that does not
// exist.
using BarcodeDrawer = std::int32_t(BarcodeSurface& surface, BarcodeParams& params,
                                   std::string_view data, std::string& text);

BarcodeDrawer drawSymbol;  // calls that of params.kind, which settledBarcodeCall has accepted

// One-dimensional kinds: these complete the data to the human-readable text and give the symbol's
// width in device pixels.
BarcodeDrawer drawJan13, drawJan8, drawCode39, drawNw7, drawItf;
BarcodeDrawer drawUpc;  // UPC-A for 11 or 12 digits, UPC-E for 7 or 8

// Four-state bars: the first four bar widths are the long bar's length, the timing bar's length,
// the bar width and the space width. -1 when the postal code cannot be read.
BarcodeDrawer drawCustomerBarcode;

// CODE128 from a list of code values. The precise kind works in thousandths of a pixel on every
// output. `text` receives the check value when one is asked for.
BarcodeDrawer drawCode128;

// Two-dimensional kinds leave the text alone. These two give the modules per side.
BarcodeDrawer drawQrCode, drawMicroQr;
// These two give the width in device pixels when measuring and 0 when drawing.
BarcodeDrawer drawPdf417, drawMicroPdf417;

// Checks and completes the data of a one-dimensional kind as makeBarcodeText does.
using BarcodeCompleter = std::int32_t(std::int32_t checkDigit, std::string_view data,
                                      std::string& text);
BarcodeCompleter completeJan13, completeJan8, completeCode39, completeNw7, completeItf;
BarcodeCompleter completeCode128, completeCustomer, completeUpc;

}  // namespace ox
