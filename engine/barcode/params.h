// One barcode call as the drawers see it: everything in device pixels of the output.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>
#include <string_view>

#include "engine/form/barcode_text.h"
#include "engine/form/error_codes.h"

namespace ox {

constexpr std::int32_t kUsualModule = 44;  // 0.01 mm

struct BarcodeParams {
    std::int32_t kind = 0;
    std::int32_t zoom = 100;  // percent
    std::int32_t dpi = 300;
    bool paints = false;   // else the symbol is only measured
    bool fine = false;     // widths and positions in hundredths of a pixel
    bool printed = false;  // on a page that is rendered again, at any resolution
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t barHeight = 0;
    std::int32_t charGap = 0;
    std::int32_t checkDigit = 0;
    std::int32_t angle = 0;
    // Widths of a bar and of a space of one to four modules; a first bar width of -1 asks the
    // drawer for its own.
    std::array<std::int32_t, 4> barWidths{-1, 0, 0, 0};
    std::array<std::int32_t, 4> spaceWidths{};
    std::int32_t qrLevel = 0;
    std::int32_t qrVersion = 0;
    std::int32_t qrMask = 0;
    std::int32_t pdfLevel = 0;
    std::int32_t pdfColumns = 0;
    std::int32_t pdfRows = 0;
    std::int32_t microPdfSize = 0;
    std::int32_t heightRatio = 0;  // module width in percent of a row's height
    std::int32_t moduleBleed = 0;  // -100 to 100: dark modules grow by k / 2000 on each side
};

// Parts of a pixel that the kinds but CODE128 precise work in.
constexpr std::int32_t workingUnit(const BarcodeParams& params) {
    return params.fine ? 100 : 1;
}

// Sizes come from callers: a product that leaves 32 bits stays at the border.
constexpr std::int32_t toInt32(std::int64_t value) {
    using Limits = std::numeric_limits<std::int32_t>;
    if (value > Limits::max()) return Limits::max();
    if (value < Limits::min()) return Limits::min();
    return static_cast<std::int32_t>(value);
}

// A length in 0.01 mm to 1/unit of a device pixel. Each division truncates, in this order.
constexpr std::int32_t toDevice(std::int64_t hundredthMm, std::int32_t unit, std::int32_t zoom,
                                std::int32_t dpi) {
    return toInt32(hundredthMm * unit * zoom / 100 * dpi / 2540);
}

// The dots of a module, which all of a symbol's elements are multiples of: cut, so that the symbol
// keeps within its place, but for a module that lacks less than a tenth of a dot. At least one.
constexpr std::int32_t moduleDots(std::int64_t hundredthMm, std::int32_t zoom, std::int32_t dpi) {
    constexpr std::int64_t kDot = 254'000;
    if (hundredthMm <= 0) return 0;
    return std::max(toInt32((hundredthMm * zoom * dpi + kDot / 10) / kDot), 1);
}

// Reads the options of the call's kind into its fields: widths in 0.01 mm (the precise CODE128:
// 0.001 mm) become device units. 0, or -2 for an option out of range.
std::int32_t readBarcodeOptions(std::string_view options, BarcodeParams& params);

// What the kinds read theirs with; false for an option out of range.
using BarcodeOptionsReader = bool(std::string_view options, BarcodeParams& params);
BarcodeOptionsReader readWidths, readQrOptions, readPdf417Options, readMicroPdf417Options;

}  // namespace ox
