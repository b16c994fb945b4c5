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

// Where the settings of a kind stand in its text.
struct BarcodeTokens {
    std::int32_t options;  // how many a two-dimensional kind has, from token 2 on; others have none
    std::int32_t height;
    std::int32_t angle;
    std::int32_t data;
};

constexpr BarcodeTokens barcodeTokens(std::int32_t kind) {
    switch (kind) {
        case kBarcodeOldQr:
        case kBarcodeQr:
        case kBarcodeMicroQr:
            return {3, 5, 7, 6};
        case kBarcodePdf417:
            return {4, 6, 7, 8};
        case kBarcodeMicroPdf417:
            return {2, 4, 5, 6};
        default:
            return {0, 3, 2, 14};
    }
}

constexpr bool isMatrixKind(std::int32_t kind) {
    return barcodeTokens(kind).options > 0;
}

}  // namespace ox
