/*
 * Turns a barcode call into device units, draws or measures the symbol and reports its width in
 * twips. blyDrawBarcode takes its parameters from the output context when it draws and from
 * defaults when it measures, then hands them to drawSymbol together with the data. The drawn
 * symbol reaches the device through DeviceSurface, as black rectangles or as a one-bit picture of
 * its modules. Heights, gaps and options are converted after zoom and resolution are set, because
 * the conversion depends on both.
 */
#include "engine/barcode/barcode.h"

#include <array>

#include "engine/barcode/drawers.h"
#include "engine/form/units.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/codepage.h"
#include "platform/gdi.h"
#include "platform/print.h"

namespace ox {

namespace {

class DeviceSurface : public BarcodeSurface {
  public:
    explicit DeviceSurface(OutputContext& context) : context_(context) {}

    void rectangle(std::int32_t unit, const BarcodeRect& rect) override {
        devFillBlack(context_, unit, {rect.left, rect.top, rect.right, rect.bottom});
    }

    // A bitmap of one bit for a module, stretched over the rectangle.
    void modules(const ModuleMatrix& matrix, const BarcodeRect& rect, bool onWhite) override {
        struct {
            platform::BITMAPINFO info;  // with the first colour, which is white
            platform::RGBQUAD black;
        } header{};
        header.info.bmiHeader.biWidth = matrix.width;
        // A negative height says that the rows run from top to bottom, as the loop below fills
        // them; a positive one would turn the symbol upside down.
        header.info.bmiHeader.biHeight = -matrix.height;
        header.info.bmiHeader.biBitCount = 1;
        header.info.bmiColors[0] = {0xFF, 0xFF, 0xFF, 0};

        // Rows of a DIB end on a multiple of four bytes: 33 modules take (33 + 31) / 32 * 4 = 8
        // bytes.
        const std::int32_t rowBytes = (matrix.width + 31) / 32 * 4;
        std::vector<std::uint8_t> bits(static_cast<std::size_t>(rowBytes) * matrix.height);
        for (std::int32_t y = 0; y < matrix.height; ++y)
            for (std::int32_t x = 0; x < matrix.width; ++x)
                if (matrix.at(x, y) != 0) bits[y * rowBytes + x / 8] |= 0x80 >> x % 8;

        // Where the picture shrinks, BLACKONWHITE favours black pixels over white ones, so thin
        // dark modules survive. The earlier mode is put back for later drawing.
        const std::int32_t before = devSetStretchBltMode(context_, platform::BLACKONWHITE);
        // SRCAND leaves the page as it is under white modules, while SRCCOPY paints them white.
        devStretchDIBits(context_, rect.left, rect.top, rect.right - rect.left,
                         rect.bottom - rect.top, 0, 0, matrix.width, matrix.height, bits,
                         &header.info, onWhite ? platform::SRCCOPY : platform::SRCAND);
        devSetStretchBltMode(context_, before);
    }

  private:
    OutputContext& context_;
};

BarcodeParams measuringParams(const BarcodeCall& call) {
    BarcodeParams params;
    params.kind = call.kind;
    params.angle = call.kind == kBarcodeOldQr ? 0 : call.angle;
    params.checkDigit = call.checkDigit;
    return params;
}

BarcodeParams drawingParams(const OutputContext& context, const BarcodeCall& call) {
    BarcodeParams params = measuringParams(call);
    params.zoom = context.view.zoom;
    params.dpi = context.view.targetDpi;
    params.paints = context.outputKind != OutputKind::kNone;
    params.fine = context.outputKind == OutputKind::kPdf && !context.barcodes.barcodeSwitch;
    params.printed =
        context.outputKind == OutputKind::kPrinter && !platform::printsXps(context.view.targetDc);
    const PageTransform transform = pageTransform(context);
    params.x = transform.x(hundredthMmToTwips(call.sx));
    params.y = transform.y(hundredthMmToTwips(call.sy));
    params.moduleBleed = call.kind == kBarcodeMicroQr ? context.barcodes.microQrCorrection
                                                      : context.barcodes.qrCorrection;
    return params;
}

}  // namespace

std::int32_t blyDrawBarcode(OutputContext* context, const BarcodeCall& call, std::string& text,
                            std::int32_t& widthTwips, bool draw) {
    if (context == nullptr) return kBadHandle;
    if (const auto settled = settledBarcodeCall(call)) return *settled;
    // A document that nobody has told its device yet has nothing to draw on.
    draw = draw && context->view.targetDpi > 0;
    BarcodeParams params = draw ? drawingParams(*context, call) : measuringParams(call);
    params.barHeight = toDevice(call.barHeight, 1, params.zoom, params.dpi);
    params.charGap = toDevice(call.charGap, 1, params.zoom, params.dpi);
    // An error here returns before `text` and `widthTwips` are touched.
    if (const std::int32_t error = readBarcodeOptions(call.barSize, params)) return error;

    const std::string data = isMatrixKind(call.kind) ? platform::markedForReaders(call.data)
                                                     : platform::cp932FromMarked(call.data);
    if (PdfWriter* pdf = draw ? pdfOf(*context) : nullptr) {
        constexpr int kSolidFill = 1;
        pdf->setPen(kNoPdfPen);
        pdf->setFill({kSolidFill});
    }
    DeviceSurface surface(*context);
    const std::int32_t result = drawSymbol(surface, params, data, text);
    // Multiplying in 64 bits before dividing keeps precision and avoids overflow: 475 pixels at
    // 100 % and 300 dpi give 475 * 1440 / 300 = 2280 twips. The divisor is not zero, since drawing
    // requires a positive targetDpi.
    widthTwips =
        result <= 0 ? 0 : toInt32(std::int64_t{result} * params.zoom / 100 * 1440 / params.dpi);
    return result;
}

}  // namespace ox
