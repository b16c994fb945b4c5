// The settings of a barcode and the text in which a form keeps them.
#pragma once

#include <QByteArray>
#include <QSize>
#include <QString>
#include <array>
#include <cstdint>

#include "designer/document/field_info.h"
#include "designer/document/stored_text.h"
#include "engine/form/barcode_text.h"

namespace designer {

enum class BarcodeKind : std::int32_t {
    kJan13 = ox::kBarcodeJan13,
    kJan8 = ox::kBarcodeJan8,
    kCode39 = ox::kBarcodeCode39,
    kNw7 = ox::kBarcodeNw7,
    kItf = ox::kBarcodeItf,
    kMicro = ox::kBarcodeMicro,  // cannot be chosen; stored ones stay
    kCode128 = ox::kBarcodeCode128,
    kCustomer = ox::kBarcodeCustomer,
    kUpc = ox::kBarcodeUpc,
    kQr = ox::kBarcodeQr,  // an old one reads as this
    kMicroQr = ox::kBarcodeMicroQr,
    kPdf417 = ox::kBarcodePdf417,
    kMicroPdf417 = ox::kBarcodeMicroPdf417,
};

// Bars and gaps are in 0.01 mm, heights and sides in 0.1 mm.
struct BarcodeInfo {
    BarcodeKind kind = BarcodeKind::kJan13;
    int direction = 0;  // 0 left to right, 1 downwards, 2 right to left, 3 upwards
    int height = 100;   // length of the bars, height of PDF417 symbols
    // Of 1 to 4 modules. Customer barcode: bars hold the long and the timing bar's length, spaces
    // the widths of a bar and a space.
    std::array<int, 4> barWidths{33, 66, 99, 132};
    std::array<int, 4> spaceWidths{33, 66, 99, 132};
    int charGap = 0;
    bool checkDigit = false;   // on demand
    bool code128Digit = true;  // of CODE128, which no reader takes without it

    struct Qr {
        int level = 3;    // L, M, Q, H
        int version = 0;  // 0 automatic
        int mask = 8;     // 8 automatic
        int size = 100;

        bool operator==(const Qr&) const = default;
    };
    Qr qr;  // the settings BarQRLevel, BarQRMaskNo and BarQrSize override it
    Qr microQr{1, 0, 8, 100};

    int pdfLevel = 9;  // 9 automatic
    int pdfColumns = 2;
    int pdfRows = 10;
    int pdfAspect = 100;    // width to height in percent
    int microPdfSize = 16;  // 0 automatic, else the n-th of the sizes
    int microPdfAspect = 100;

    QString data;  // of a fixed barcode

    bool operator==(const BarcodeInfo&) const = default;
};

// `field.fixed` must be set. What the text lacks reads as 0 or empty.
StoredText readBarcodeText(const QByteArray& text, BarcodeInfo& barcode, FieldInfo& field);
QByteArray barcodeText(const BarcodeInfo& barcode, const FieldInfo& field);

// What the user chooses. The other widths follow, so that the symbol can be read; a width that the
// kind cannot have stays as it was.
void chooseBarcodeKind(BarcodeInfo& barcode, BarcodeKind kind);
void chooseBarWidth(BarcodeInfo& barcode, int width);    // of 1 module
void chooseSpaceWidth(BarcodeInfo& barcode, int width);  // of 1 module

struct WidthRange {
    int least = 10;
    int most = 500;
};
// Of the bars and spaces of 1 to 4 modules.
WidthRange barRange(BarcodeKind kind, int modules);
WidthRange spaceRange(BarcodeKind kind, int modules);

constexpr bool isTwoDimensional(BarcodeKind kind) {
    return ox::isMatrixKind(static_cast<std::int32_t>(kind));
}
// Bars and spaces of 1 to 4 modules; other kinds have narrow and wide ones only.
constexpr bool hasFourWidths(BarcodeKind kind) {
    return kind == BarcodeKind::kJan13 || kind == BarcodeKind::kJan8 ||
           kind == BarcodeKind::kCode128 || kind == BarcodeKind::kUpc;
}
constexpr bool hasCharGap(BarcodeKind kind) {
    return kind == BarcodeKind::kCode39 || kind == BarcodeKind::kNw7;
}

template <class Barcode>
constexpr auto& checkDigitOf(Barcode& barcode) {
    return barcode.kind == BarcodeKind::kCode128 ? barcode.code128Digit : barcode.checkDigit;
}

// The comma-separated options that blyDrawBarcode takes.
QByteArray barcodeOptions(const BarcodeInfo& barcode);
// Twips of the symbol that `data` gives, without drawing it; the sample data of the kind when it is
// empty. Below 0: what the barcode calls of the library say about such data or settings; the size
// is not changed then. A symbol without an extent keeps what `size` had there.
std::int32_t measureBarcode(std::int32_t form, const BarcodeInfo& barcode, const QByteArray& data,
                            QSize& size);

}  // namespace designer
