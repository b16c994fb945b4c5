#include <array>
#include <string>
#include <vector>

#include "engine/barcode/barcode.h"
#include "engine/barcode/options.h"
#include "engine/barcode/params.h"

namespace ox {

namespace {

// Tokens of an info string. One that is not there reads as empty.
class InfoTokens {
  public:
    explicit InfoTokens(std::string_view info) {
        for (;;) {
            const std::size_t end = info.find('\t');
            tokens_.push_back(info.substr(0, end));
            if (end == info.npos) return;
            info.remove_prefix(end + 1);
        }
    }

    std::string_view text(std::size_t index) const {
        return index < tokens_.size() ? tokens_[index] : std::string_view();
    }
    std::int32_t number(std::size_t index) const { return decimalNumber(text(index)); }

    // Each followed by a comma.
    std::string list(std::initializer_list<std::size_t> indexes) const {
        std::string result;
        for (const std::size_t index : indexes) (result += text(index)) += ',';
        return result;
    }

  private:
    std::vector<std::string_view> tokens_;
};

// Where the tokens of a two-dimensional kind stand; its options are the tokens from 2 on.
struct MatrixTokens {
    std::size_t options;
    std::size_t height;
    std::size_t data;
    std::size_t angle;
};

constexpr MatrixTokens matrixTokens(std::int32_t kind) {
    if (kind == kBarcodePdf417) return {4, 6, 8, 7};
    if (kind == kBarcodeMicroPdf417) return {2, 4, 6, 5};
    return {3, 5, 6, 7};
}

}  // namespace

BarcodeCall barcodeCallFromInfo(std::string_view info,
                                const std::optional<std::string>& fieldValue) {
    constexpr std::int32_t kTenthMm = 10;
    const InfoTokens tokens(info);
    BarcodeCall call;
    call.kind = tokens.number(1);
    std::size_t data = 14;
    std::size_t height = 3;
    if (isMatrixKind(call.kind)) {
        const MatrixTokens places = matrixTokens(call.kind);
        for (std::size_t i = 0; i < places.options; ++i)
            (call.barSize += tokens.text(2 + i)) += ',';
        height = places.height;
        data = places.data;
        call.angle = tokens.number(places.angle);
    } else {
        call.angle = tokens.number(2);
        call.charGap = tokens.number(12);
        call.checkDigit = tokens.number(13);
        call.barSize = call.kind == kBarcodeCustomer ? tokens.list({4, 5, 8, 9}) + "0,0,0,0,"
                                                     : tokens.list({4, 5, 6, 7, 8, 9, 10, 11});
    }
    call.barHeight = toInt32(std::int64_t{tokens.number(height)} * kTenthMm);
    call.data = fieldValue ? *fieldValue : std::string(tokens.text(data));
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
