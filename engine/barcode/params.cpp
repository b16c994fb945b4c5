#include "engine/barcode/params.h"

#include "engine/barcode/options.h"
#include "engine/form/is_within.h"

namespace ox {

bool readWidths(std::string_view options, BarcodeParams& params) {
    // A negative first width asks for the drawer's own widths.
    if (options.empty() || optionNumber(options, 1) < 0) return true;
    const bool parts = params.fine || params.kind == kBarcodeCode128Precise;
    const auto readFour = [&](std::int32_t first, std::array<std::int32_t, 4>& widths) {
        const std::int64_t narrow = optionNumber(options, first);
        const std::int64_t module = moduleDots(narrow, params.zoom, params.dpi);
        for (std::int32_t i = 0; i < 4; ++i) {
            const std::int64_t given = optionNumber(options, first + i);
            // Thousandths of a pixel from 0.001 mm are hundredths of a pixel from 0.01 mm, in
            // numbers.
            if (parts)
                widths[i] = toDevice(given, 100, params.zoom, params.dpi);
            else if (params.kind == kBarcodeCustomer || narrow <= 0)
                widths[i] = moduleDots(given, params.zoom, params.dpi);
            else  // to the nearest multiple: what was given as k modules has k of them
                widths[i] = toInt32((2 * given * module + narrow) / (2 * narrow));
        }
    };
    readFour(1, params.barWidths);
    readFour(5, params.spaceWidths);
    return true;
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
    // A list without a height ratio is refused like a given 0: the symbol would have no width.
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

}  // namespace ox
