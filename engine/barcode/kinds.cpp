// What each kind of barcode is, and the calls that ask for it. A new kind is a line here and a
// number in engine/form/barcode_text.h, with the places of its settings if it is two-dimensional.
// The designer offers those that barcode_info.h and barcode_dialog.cpp name; one with two widths is
// also named in follow() of barcode_info.cpp.
#include <algorithm>
#include <optional>

#include "engine/barcode/barcode.h"
#include "engine/barcode/drawers.h"
#include "platform/codepage.h"

namespace ox {

namespace {

// Arguments that are refused out of range; other kinds take any.
enum : std::uint32_t { kNone = 0, kHeight = 1, kCharGap = 2, kCheckDigit = 4 };

struct Kind {
    std::int32_t number;
    BarcodeOptionsReader* readOptions;
    BarcodeDrawer* draw;
    std::optional<BarcodeCompleter*> complete;  // none for two-dimensional kinds
    std::string_view sample;                    // for a data field while its form is designed
    std::uint32_t checked;
};

std::int32_t drawNothing(BarcodeSurface&, BarcodeParams&, std::string_view, std::string&) {
    return 0;
}

constexpr Kind kKinds[] = {
    {kBarcodeJan13, readWidths, drawJan13, completeJan13, "490123456789", kHeight},
    {kBarcodeJan8, readWidths, drawJan8, completeJan8, "4901234", kHeight},
    {kBarcodeCode39, readWidths, drawCode39, completeCode39, "BARCODE39",
     kHeight | kCharGap | kCheckDigit},
    {kBarcodeNw7, readWidths, drawNw7, completeNw7, "A12345A", kHeight | kCharGap | kCheckDigit},
    {kBarcodeItf, readWidths, drawItf, completeItf, "1234567890", kHeight},
    {kBarcodeMicro, readWidths, drawNothing, completeJan8, "", kHeight},
    {kBarcodeCode128, readWidths, drawCode128, completeCode128, "103,33,34,35,36,37,38,39,40",
     kHeight | kCheckDigit},
    {kBarcodeCustomer, readWidths, drawCustomerBarcode, completeCustomer, "46000011-22-30-504",
     kNone},
    {kBarcodeUpc, readWidths, drawUpc, completeUpc, "490123456789", kHeight},
    {kBarcodeOldQr, readQrOptions, drawQrCode, {}, "1234567890", kNone},
    {kBarcodeQr, readQrOptions, drawQrCode, {}, "1234567890", kNone},
    {kBarcodeMicroQr, readQrOptions, drawMicroQr, {}, "12345", kNone},
    {kBarcodePdf417, readPdf417Options, drawPdf417, {}, "1234567890", kHeight},
    {kBarcodeMicroPdf417, readMicroPdf417Options, drawMicroPdf417, {}, "12345", kHeight},
    {kBarcodeCode128Precise, readWidths, drawCode128, completeCode128, "", kHeight | kCheckDigit},
};

constexpr bool hasItsTokens(const Kind& kind) {
    return isMatrixKind(kind.number) == !kind.complete;
}
static_assert(std::ranges::all_of(kKinds, hasItsTokens),
              "a kind completes its text, or barcodeTokens() knows its settings");

const Kind* findKind(std::int32_t number) {
    const Kind* kind = std::ranges::find(kKinds, number, &Kind::number);
    return kind == std::end(kKinds) ? nullptr : kind;
}

}  // namespace

std::optional<std::int32_t> settledBarcodeCall(const BarcodeCall& call) {
    const Kind* kind = findKind(call.kind);
    if (call.sx < 0 || call.sy < 0 || !kind) return kBadArgument;
    if (kind->checked & kHeight && call.barHeight <= 0) return kBadArgument;
    if (call.angle < 0 || call.angle > 3) return kBadArgument;
    if (kind->checked & kCharGap && call.charGap < 0) return kBadArgument;
    if (kind->checked & kCheckDigit && call.checkDigit != 0 && call.checkDigit != 1)
        return kBadArgument;
    if (call.data.empty()) return 0;
    return std::nullopt;
}

std::int32_t readBarcodeOptions(std::string_view options, BarcodeParams& params) {
    return findKind(params.kind)->readOptions(options, params) ? 0 : kBadArgument;
}

std::int32_t drawSymbol(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                        std::string& text) {
    return findKind(params.kind)->draw(surface, params, data, text);
}

std::int32_t makeBarcodeText(std::int32_t number, std::int32_t checkDigit, std::string_view data,
                             std::string& text) {
    const Kind* kind = findKind(number);
    if (!kind || !kind->complete) return 0;
    return (*kind->complete)(checkDigit, platform::cp932FromMarked(data), text);
}

std::string_view barcodeSample(std::int32_t number) {
    const Kind* kind = findKind(number);
    return kind ? kind->sample : "";
}

}  // namespace ox
