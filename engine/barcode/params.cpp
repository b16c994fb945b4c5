#include "engine/barcode/params.h"

#include "engine/barcode/options.h"
#include "engine/form/is_within.h"

namespace ox {

namespace {

void readWidths(std::string_view options, BarcodeParams& params) {
    // A negative first width asks for the drawer's own widths.
    if (options.empty() || optionNumber(options, 1) < 0) return;
    // Thousandths of a pixel from 0.001 mm are hundredths of a pixel from 0.01 mm, in numbers.
    const std::int32_t unit = params.fine || params.kind == kBarcodeCode128Precise ? 100 : 1;
    const auto width = [&](std::int32_t position) {
        const std::int32_t given = optionNumber(options, position);
        const std::int32_t pixels = toDevice(given, unit, params.zoom, params.dpi);
        // On a screen the narrow elements are easily a little less than a pixel and would be gone.
        const bool almostPixel = unit == 1 && toDevice(given, 2, params.zoom, params.dpi) == 1;
        return almostPixel ? 1 : pixels;
    };
    for (std::int32_t i = 0; i < 4; ++i) {
        params.barWidths[i] = width(i + 1);
        params.spaceWidths[i] = width(i + 5);
    }
}

bool readQrOptions(std::string_view options, BarcodeParams& params) {
    params.qrLevel = optionNumber(options, 1);
    params.qrVersion = optionNumber(options, 2);
    params.qrMask = optionNumber(options, 3);
    if (params.kind != kBarcodeMicroQr)
        return isWithin(params.qrLevel, 0, 3) && isWithin(params.qrVersion, 0, 40) &&
               isWithin(params.qrMask, 0, 8);
    const std::int32_t highestLevel = params.qrVersion == 2 || params.qrVersion == 3 ? 1 : 2;
    return isWithin(params.qrLevel, 0, highestLevel) && isWithin(params.qrVersion, 0, 4) &&
           (isWithin(params.qrMask, 0, 3) || params.qrMask == 8);
}

// What most symbols have: rows of three times a module's width, errors corrected as the data needs.
constexpr std::int32_t kUsualHeightRatio = 33;
constexpr std::int32_t kAutomaticLevel = 9;

bool readPdf417Options(std::string_view options, BarcodeParams& params) {
    if (options.empty()) {
        params.pdfLevel = kAutomaticLevel;
        params.heightRatio = kUsualHeightRatio;
        return true;
    }
    params.pdfLevel = optionNumber(options, 1);
    params.pdfColumns = optionNumber(options, 2);
    params.pdfRows = optionNumber(options, 3);
    params.heightRatio = optionNumber(options, 4);
    return isWithin(params.pdfLevel, 0, 9) && isWithin(params.pdfColumns, 0, 30) &&
           (params.pdfRows == 0 || isWithin(params.pdfRows, 3, 90)) &&
           isWithin(params.heightRatio, 10, 1000);
}

bool readMicroPdf417Options(std::string_view options, BarcodeParams& params) {
    if (options.empty()) {
        params.heightRatio = kUsualHeightRatio;
        return true;
    }
    params.microPdfSize = optionNumber(options, 1);
    params.heightRatio = optionNumber(options, 2);
    return isWithin(params.microPdfSize, 0, 34) && isWithin(params.heightRatio, 10, 1000);
}

}  // namespace

std::int32_t readBarcodeOptions(std::string_view options, BarcodeParams& params) {
    bool valid = true;
    switch (params.kind) {
        case kBarcodeOldQr:
        case kBarcodeQr:
        case kBarcodeMicroQr:
            valid = readQrOptions(options, params);
            break;
        // A list without a height ratio is refused like a given 0: the symbol would have no width.
        case kBarcodePdf417:
            valid = readPdf417Options(options, params);
            break;
        case kBarcodeMicroPdf417:
            valid = readMicroPdf417Options(options, params);
            break;
        default:
            readWidths(options, params);
    }
    return valid ? 0 : kBadArgument;
}

}  // namespace ox
