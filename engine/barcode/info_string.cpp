#include <initializer_list>
#include <string>

#include "engine/barcode/barcode.h"
#include "engine/barcode/params.h"
#include "engine/form/token_list.h"

namespace ox {

namespace {

// Each token followed by a comma.
std::string commaList(const TokenList& tokens, std::initializer_list<std::int64_t> indexes) {
    std::string result;
    for (const std::int64_t index : indexes) (result += tokens[index]) += ',';
    return result;
}

// Where the tokens of a two-dimensional kind stand; its options are the tokens from 2 on.
struct MatrixTokens {
    std::int64_t options;
    std::int64_t height;
    std::int64_t angle;
};

constexpr MatrixTokens matrixTokens(std::int32_t kind) {
    if (kind == kBarcodePdf417) return {4, 6, 7};
    if (kind == kBarcodeMicroPdf417) return {2, 4, 5};
    return {3, 5, 7};
}

}  // namespace

BarcodeCall barcodeCallFromInfo(std::string_view info,
                                const std::optional<std::string>& fieldValue) {
    constexpr std::int32_t kTenthMm = 10;
    const TokenList tokens{std::string(info)};
    BarcodeCall call;
    call.kind = tokens.number(1);
    std::int64_t height = 3;
    if (isMatrixKind(call.kind)) {
        const MatrixTokens places = matrixTokens(call.kind);
        for (std::int64_t i = 0; i < places.options; ++i) (call.barSize += tokens[2 + i]) += ',';
        height = places.height;
        call.angle = tokens.number(places.angle);
    } else {
        call.angle = tokens.number(2);
        call.charGap = tokens.number(12);
        call.checkDigit = tokens.number(13);
        call.barSize = call.kind == kBarcodeCustomer
                           ? commaList(tokens, {4, 5, 8, 9}) + "0,0,0,0,"
                           : commaList(tokens, {4, 5, 6, 7, 8, 9, 10, 11});
    }
    call.barHeight = toInt32(std::int64_t{tokens.number(height)} * kTenthMm);
    call.data = fieldValue ? *fieldValue : std::string(tokens[barcodeDataToken(call.kind)]);
    return call;
}

std::optional<std::string> barcodeSampleData(std::int32_t kind) {
    switch (kind) {
        case kBarcodeJan13:
        case kBarcodeUpc:
            return "490123456789";
        case kBarcodeJan8:
            return "4901234";
        case kBarcodeCode39:
            return "BARCODE39";
        case kBarcodeNw7:
            return "A12345A";
        case kBarcodeItf:
        case kBarcodeOldQr:
        case kBarcodeQr:
        case kBarcodePdf417:
            return "1234567890";
        case kBarcodeCode128:
            return "103,33,34,35,36,37,38,39,40";
        case kBarcodeCustomer:
            return "46000011-22-30-504";
        case kBarcodeMicroQr:
        case kBarcodeMicroPdf417:
            return "12345";
        default:
            return std::nullopt;
    }
}

}  // namespace ox
