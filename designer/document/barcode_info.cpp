/*
 * Reads and writes the text that keeps a barcode's settings, derives the widths that depend on a
 * chosen one, and measures the symbol. Reading and writing share one walk over the settings, so
 * the order of the tokens is laid down in a single place. The kind decides which settings that
 * walk visits, so it has to be known first. Customer barcodes are the exception throughout: the
 * length of their bars stands among the widths, and is put in place of the height when they are
 * written or measured.
 */
#include "designer/document/barcode_info.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "designer-engine/call.h"
#include "designer/document/info_tokens.h"
#include "designer/document/text_bytes.h"
#include "designer/document/units.h"
#include "engine/barcode/barcode.h"

namespace designer {
namespace {

// Counted from 0: field name, kind, level, version, mask, size, data, direction.
constexpr int kQrDirectionToken = 7;

// visit(value) for what stands in a barcode's text before its data, in the order of the text.
template <class Barcode, class Visit>
void visitSettings(Barcode& barcode, Visit&& visit) {
    // The comma fold calls visit() from left to right, and the order of the tokens rests on that.
    const auto all = [&](auto&... values) { (visit(values), ...); };
    const auto qr = [&](auto& code) { all(code.level, code.version, code.mask, code.size); };
    switch (barcode.kind) {
        case BarcodeKind::kQr:
            return qr(barcode.qr);
        case BarcodeKind::kMicroQr:
            return qr(barcode.microQr);
        case BarcodeKind::kPdf417:
            return all(barcode.pdfLevel, barcode.pdfColumns, barcode.pdfRows, barcode.pdfAspect,
                       barcode.height, barcode.direction);
        case BarcodeKind::kMicroPdf417:
            return all(barcode.microPdfSize, barcode.microPdfAspect, barcode.height,
                       barcode.direction);
        // Twelve numbers: direction, height, four bars, four spaces, gap and check digit.
        // checkDigitOf() gives a reference, so reading a CODE128 sets its own flag and leaves
        // checkDigit alone.
        default:
            all(barcode.direction, barcode.height);
            for (auto& width : barcode.barWidths) visit(width);
            for (auto& width : barcode.spaceWidths) visit(width);
            all(barcode.charGap, checkDigitOf(barcode));
    }
}

constexpr bool isQr(BarcodeKind kind) {
    return kind == BarcodeKind::kQr || kind == BarcodeKind::kMicroQr;
}

// A comma stands behind the last value too: 3, 0 and 8 give "3,0,8,".
QByteArray numbers(std::initializer_list<int> values) {
    QByteArray text;
    for (const int value : values) (text += QByteArray::number(value)) += ',';
    return text;
}

constexpr WidthRange kGapRange{0, 500};
constexpr double kHundredthsOfTenth = 10;

int round(double value) {  // halves to the even number
    return static_cast<int>(std::nearbyint(value));
}

// The range is checked after rounding, so 500.4 still passes as 500. A value outside is dropped,
// not moved to the nearest limit.
void set(int& value, double wanted, WidthRange range) {
    const int rounded = round(wanted);
    if (rounded >= range.least && rounded <= range.most) value = rounded;
}

// The widths of 2 to 4 modules after that of 1 has changed.
void follow(BarcodeKind kind, std::array<int, 4>& widths, WidthRange (*rangeOf)(BarcodeKind, int)) {
    // Kinds with narrow and wide bars only: 13 gives 32.5, which becomes 32. Kinds that match
    // neither branch, such as kMicro, keep their other widths.
    constexpr double kWideToNarrow = 2.5;
    if (hasFourWidths(kind))
        for (int modules = 2; modules <= 4; ++modules)
            set(widths[static_cast<std::size_t>(modules - 1)], modules * widths[0],
                rangeOf(kind, modules));
    else if (hasCharGap(kind) || kind == BarcodeKind::kItf)
        set(widths[1], kWideToNarrow * widths[0], rangeOf(kind, 2));
}

// The customer barcode has the length of its bars among their widths, and leaves that of the other
// kinds alone.
int heightOf(const BarcodeInfo& barcode) {
    // From 0.01 mm to 0.1 mm: a long bar of 360 gives 36.
    return barcode.kind == BarcodeKind::kCustomer ? round(barcode.barWidths[0] / kHundredthsOfTenth)
                                                  : barcode.height;
}

}  // namespace

// For the customer barcode, modules is no multiple but picks one of two lengths: 1 the long bar, 2
// the timing bar. All else gets the default of 10 to 500.
WidthRange barRange(BarcodeKind kind, int modules) {
    if (kind != BarcodeKind::kCustomer || modules > 2) return {};
    return modules == 1 ? WidthRange{335, 365} : WidthRange{100, 140};
}

WidthRange spaceRange(BarcodeKind kind, int modules) {
    if (kind != BarcodeKind::kCustomer || modules > 2) return {};
    return modules == 1 ? WidthRange{45, 75} : WidthRange{40, 65};
}

void chooseBarWidth(BarcodeInfo& barcode, int width) {
    constexpr double kGapToNarrow = 1.5;
    constexpr double kLongToTiming = 3;
    // Stands first because follow() derives the others from it. It is taken as given, so callers
    // have to keep it within barRange().
    barcode.barWidths[0] = width;
    follow(barcode.kind, barcode.barWidths, barRange);
    // A width of 13 gives 19.5, which becomes 20, the even neighbour.
    if (hasCharGap(barcode.kind)) set(barcode.charGap, kGapToNarrow * width, kGapRange);
    if (barcode.kind == BarcodeKind::kCustomer)
        set(barcode.barWidths[1], width / kLongToTiming, barRange(barcode.kind, 2));
}

void chooseSpaceWidth(BarcodeInfo& barcode, int width) {
    barcode.spaceWidths[0] = width;
    follow(barcode.kind, barcode.spaceWidths, spaceRange);
}

void chooseBarcodeKind(BarcodeInfo& barcode, BarcodeKind kind) {
    constexpr int kNarrow = 30;
    constexpr int kLongBar = 360;
    constexpr int kCustomerSpace = 60;
    barcode.kind = kind;
    // Choosing a kind always turns this on again. checkDigit stays as it is, so the user's wish
    // for the other kinds outlasts a CODE128 in between.
    barcode.code128Digit = true;
    // The text of QR and PDF417 kinds holds no widths, so the old ones are left in place.
    if (isTwoDimensional(kind)) return;
    const bool customer = kind == BarcodeKind::kCustomer;
    chooseBarWidth(barcode, customer ? kLongBar : kNarrow);
    chooseSpaceWidth(barcode, customer ? kCustomerSpace : kNarrow);
    // follow() does nothing for this kind, so the second space is set here. The timing bar has
    // come from chooseBarWidth(): 360 / 3 = 120.
    if (customer) barcode.spaceWidths[1] = kCustomerSpace;
}

StoredText readBarcodeText(const QByteArray& text, BarcodeInfo& barcode, FieldInfo& field) {
    TokenReader reader(text);
    StoredText stored{text, text, {}};
    field.fieldName = reader.text();
    int kind = reader.number();
    const bool oldQr = kind == ox::kBarcodeOldQr;
    if (oldQr) {
        // An old QR code goes on as kQr, in the stored tokens as well, where the kind is token 1.
        // Its direction becomes 0 both there and in barcode.
        kind = static_cast<int>(BarcodeKind::kQr);
        stored.tokens = replaceTokens(replaceTokens(text, 1, 1, QByteArray::number(kind)),
                                      kQrDirectionToken, 1, "0");
    }
    barcode.kind = static_cast<BarcodeKind>(kind);
    // In a customer barcode's text the length of its bars stands where others have the height.
    // Without this copy, a 36 read there would make the next barcode of another kind 3.6 mm high.
    const int height = barcode.height;
    visitSettings(barcode, [&](auto& value) { value = reader.number(); });
    if (barcode.kind == BarcodeKind::kCustomer) barcode.height = height;
    // Both are emptied, then one is filled, so nothing of an earlier barcode remains in the other.
    barcode.data.clear();
    field.query.clear();
    (field.fixed ? barcode.data : field.query) = reader.text();
    // QR kinds have their direction behind the data, not among the settings.
    if (isQr(barcode.kind)) barcode.direction = reader.number();
    if (oldQr) barcode.direction = 0;
    // Made from the values just read, so it can differ from text, for example where tokens were
    // lacking and read as 0.
    stored.asWritten = barcodeText(barcode, field);
    return stored;
}

QByteArray barcodeText(const BarcodeInfo& barcode, const FieldInfo& field) {
    TokenWriter writer;
    writer.add(field.fieldName).add(static_cast<int>(barcode.kind));
    // A copy, since the height in it may give way to the length of the customer bars.
    BarcodeInfo written = barcode;
    written.height = heightOf(barcode);
    visitSettings(written, [&](int value) { writer.add(value); });
    writer.add(field.fixed ? barcode.data : field.query);
    if (isQr(barcode.kind)) writer.add(barcode.direction);
    return writer.text();
}

QByteArray barcodeOptions(const BarcodeInfo& barcode) {
    const auto& bars = barcode.barWidths;
    const auto& spaces = barcode.spaceWidths;
    switch (barcode.kind) {
        case BarcodeKind::kQr:
            return numbers({barcode.qr.level, barcode.qr.version, barcode.qr.mask});
        case BarcodeKind::kMicroQr:
            return numbers({barcode.microQr.level, barcode.microQr.version, barcode.microQr.mask});
        case BarcodeKind::kPdf417:
            return numbers(
                {barcode.pdfLevel, barcode.pdfColumns, barcode.pdfRows, barcode.pdfAspect});
        case BarcodeKind::kMicroPdf417:
            return numbers({barcode.microPdfSize, barcode.microPdfAspect});
        case BarcodeKind::kCustomer:
            return numbers({bars[0], bars[1], spaces[0], spaces[1]});
        default:
            // Here the last comma is cut off, unlike in the cases above: the default widths give
            // "33,66,99,132,33,66,99,132".
            return numbers({bars[0], bars[1], bars[2], bars[3], spaces[0], spaces[1], spaces[2],
                            spaces[3]})
                .chopped(1);
    }
}

std::int32_t measureBarcode(std::int32_t form, const BarcodeInfo& barcode, const QByteArray& data,
                            QSize& size) {
    const auto kind = static_cast<std::int32_t>(barcode.kind);
    // In 0.01 mm: a QR size of 100 gives 1000, which is 10 mm or 567 twips.
    const int side = static_cast<int>(kHundredthsOfTenth) *
                     (barcode.kind == BarcodeKind::kQr        ? barcode.qr.size
                      : barcode.kind == BarcodeKind::kMicroQr ? barcode.microQr.size
                                                              : heightOf(barcode));
    ox::BarcodeCall call;
    call.barHeight = side;
    call.barSize = barcodeOptions(barcode).toStdString();
    call.charGap = barcode.charGap;
    call.kind = kind;
    call.checkDigit = checkDigitOf(barcode);
    call.angle = barcode.direction;
    call.data = data.isEmpty() ? std::string(ox::barcodeSample(kind)) : data.toStdString();
    std::int32_t length = 0;
    const std::int32_t result = ox::withDocument(form, [&](ox::FormDocument& document) {
        std::string readable;
        return ox::blyDrawBarcode(&document.context, call, readable, length, false);
    });
    if (result < 0) return result;
    const int across = twipsFromMm100(side);
    // QR symbols are square, so the side replaces the length that the call gave.
    if (isQr(barcode.kind)) length = across;
    // Directions 1 and 3 run vertically, so the length lies along the height. With a size of 300 x
    // 200 and direction 1, a symbol without a length keeps 200.
    if (length < 1) length = barcode.direction % 2 ? size.height() : size.width();
    size = barcode.direction % 2 ? QSize(across, length) : QSize(length, across);
    return 0;
}

}  // namespace designer
