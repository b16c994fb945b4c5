// The TAB-separated text of a barcode: its name and kind, then settings whose number depends on the
// kind, among them the data or, for one that gets values, the query.
#pragma once

#include <cstdint>

namespace ox {

// Kinds, as forms store them.
enum : std::int32_t {
    kBarcodeJan13 = 1,
    kBarcodeJan8 = 2,
    kBarcodeCode39 = 3,
    kBarcodeNw7 = 4,
    kBarcodeItf = 5,
    kBarcodeMicro = 6,  // reserved: its data is checked, nothing is drawn
    kBarcodeCode128 = 7,
    kBarcodeCustomer = 8,
    kBarcodeUpc = 9,
    kBarcodeOldQr = 10,  // as kBarcodeQr, always upright
    kBarcodeQr = 11,
    kBarcodeMicroQr = 12,
    kBarcodePdf417 = 13,
    kBarcodeMicroPdf417 = 14,
    kBarcodeCode128Precise = 27,
};

constexpr bool isMatrixKind(std::int32_t kind) {
    return kind >= kBarcodeOldQr && kind <= kBarcodeMicroPdf417;
}

constexpr std::int64_t barcodeDataToken(std::int32_t kind) {
    if (!isMatrixKind(kind)) return 14;
    return kind == kBarcodePdf417 ? 8 : 6;
}

}  // namespace ox
