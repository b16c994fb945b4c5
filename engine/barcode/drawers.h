// The drawers of the symbologies. Each checks its data, paints when the call draws, and gives the
// symbol's size or a negative code: -65 for a character and -66 for a length that the kind does not
// allow, -2 for a size that does not exist.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/barcode/params.h"
#include "engine/barcode/surface.h"

namespace ox {

// Calls the drawer of the kind.
std::int32_t drawSymbol(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                        std::string& text);

// One-dimensional kinds: these complete the data to the human-readable text and give the symbol's
// width in device pixels.
std::int32_t drawJan13(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                       std::string& text);
std::int32_t drawJan8(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                      std::string& text);
// UPC-A for 11 or 12 digits, UPC-E for 7 or 8.
std::int32_t drawUpc(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                     std::string& text);

std::int32_t drawCode39(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                        std::string& text);
std::int32_t drawNw7(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                     std::string& text);
std::int32_t drawItf(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                     std::string& text);

// Four-state bars: the first four bar widths are the long bar's length, the timing bar's length,
// the bar width and the space width. -1 when the postal code cannot be read.
std::int32_t drawCustomerBarcode(BarcodeSurface& surface, BarcodeParams& params,
                                 std::string_view data, std::string& text);

// CODE128 from a list of code values. The precise kind works in thousandths of a pixel on every
// output. `text` receives the check value when one is asked for.
std::int32_t drawCode128(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                         std::string& text);

// Two-dimensional kinds. These two give the modules per side.
std::int32_t drawQrCode(BarcodeSurface& surface, const BarcodeParams& params,
                        std::string_view data);
std::int32_t drawMicroQr(BarcodeSurface& surface, const BarcodeParams& params,
                         std::string_view data);

// These two give the width in device pixels when measuring and 0 when drawing.
std::int32_t drawPdf417(BarcodeSurface& surface, const BarcodeParams& params,
                        std::string_view data);
std::int32_t drawMicroPdf417(BarcodeSurface& surface, const BarcodeParams& params,
                             std::string_view data);

}  // namespace ox
