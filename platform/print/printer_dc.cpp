// Device contexts of printers: measured at once, drawn as pages, delivered at the end.
#include <algorithm>

#include "platform/mixed_text.h"
#include "platform/print.h"
#include "platform/print/delivery.h"
#include "platform/print/paper.h"
#include "platform/print/pdf_pages.h"
#include "platform/print/xps_pages.h"

namespace platform::inline oxlayer {

namespace {

constexpr double kPointsPerInch = 72;
constexpr std::uint32_t kInvalidHandle = 6;
constexpr std::uint32_t kInvalidParameter = 87;

// The sheet in points and where the drawing stands on it.
struct Sheet {
    double width = 0;
    double height = 0;
    double scale = 1;
};

Sheet sheetFor(const DEVMODE& settings) {
    const PaperSize paper = sheetOf(settings);
    Sheet sheet{paper.width / 254.0 * kPointsPerInch, paper.height / 254.0 * kPointsPerInch, 1};
    if ((settings.dmFields & DM_SCALE) && settings.dmScale > 0)
        sheet.scale = std::clamp<int>(settings.dmScale, 10, 1000) / 100.0;
    return sheet;
}

DeviceInfo deviceOf(const Printer& printer, const DEVMODE& settings) {
    const int quality = settings.dmFields & DM_PRINTQUALITY ? settings.dmPrintQuality : 0;
    const int dpi = quality > 0 ? std::clamp(quality, 72, 2400) : 600;
    const Sheet sheet = sheetFor(settings);
    const auto pixels = [&](double points) {
        return static_cast<int>(points / sheet.scale * dpi / kPointsPerInch + 0.5);
    };
    const int margin = pixels(printer.facts.margin / 2540.0 * kPointsPerInch);
    DeviceInfo device;
    device.technology = 2;
    device.dpiX = device.dpiY = dpi;
    device.physicalWidth = pixels(sheet.width);
    device.physicalHeight = pixels(sheet.height);
    device.physicalOffsetX = device.physicalOffsetY = margin;
    device.width = std::max(1, device.physicalWidth - 2 * margin);
    device.height = std::max(1, device.physicalHeight - 2 * margin);
    device.widthMm = static_cast<int>(device.width * 25.4 / dpi + 0.5);
    device.heightMm = static_cast<int>(device.height * 25.4 / dpi + 0.5);
    device.monochrome = !printer.facts.color;
    return device;
}

// What a printer context draws on: the pages of its document, or nothing outside one.
class PrinterCanvas : public Canvas {
  public:
    PrinterCanvas(Printer printer, const DEVMODE& settings)
        : printer(std::move(printer)), settings(settings) {}

    bool inDocument() const { return delivery_ != nullptr; }
    bool inPage() const { return pageOpen_; }

    std::int32_t start(const DOCINFO& info) {
        const std::string title = utf8Text(info.lpszDocName ? info.lpszDocName : "");
        delivery_ = startDelivery(printer, settings, title, info.lpszOutput ? info.lpszOutput : "",
                                  Content::Pages);
        if (!delivery_) return SP_ERROR;
        if (printer.kind == Printer::Kind::Xps)
            pages_ = std::make_unique<XpsPages>(delivery_->file(), title);
        else
            pages_ = std::make_unique<PdfPages>(delivery_->file(), title);
        count_ = 0;
        return delivery_->id();
    }

    std::int32_t startPage(const DeviceInfo& device) {
        const Sheet sheet = sheetFor(settings);
        ++count_;
        pageOpen_ = true;
        return pages_->startPage({sheet.width,
                                  sheet.height,
                                  kPointsPerInch / device.dpiX * sheet.scale,
                                  {device.physicalOffsetX, device.physicalOffsetY}});
    }

    std::int32_t endPage() {
        pageOpen_ = false;
        return pages_->endPage();
    }

    std::int32_t end() {
        if (pageOpen_) endPage();
        std::int32_t result = pages_->finish();
        // Without a page there is nothing to print, as on any printer.
        if (result > 0 && count_ > 0 && !delivery_->finish()) result = SP_ERROR;
        const std::uint32_t error = GetLastError();
        drop();
        if (result <= 0) SetLastError(error);  // clearing up may have had errors of its own
        return result;
    }

    void drop() {
        pageOpen_ = false;
        pages_.reset();  // before the file that it writes to
        delivery_.reset();
    }

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override {
        return !pageOpen_ || pages_->outline(state, outline, fill, stroke);
    }
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override {
        return !pageOpen_ || pages_->fillRect(state, rect, brush, rop2);
    }
    bool image(const DcState& state, const Image& image) override {
        return !pageOpen_ || pages_->image(state, image);
    }
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override {
        return !pageOpen_ || pages_->skewedImage(state, image, corners);
    }
    bool text(const DcState& state, const TextRun& run) override {
        return !pageOpen_ || pages_->text(state, run);
    }

    const Printer printer;
    DEVMODE settings;

  private:
    std::unique_ptr<Delivery> delivery_;
    std::unique_ptr<PageWriter> pages_;
    bool pageOpen_ = false;
    int count_ = 0;
};

// The context of a printer in the state that the call needs.
struct PrinterContext {
    std::shared_ptr<DeviceContext> dc;
    PrinterCanvas* canvas = nullptr;

    explicit PrinterContext(HDC handle) : dc(findDc(handle)) {
        if (dc) canvas = dynamic_cast<PrinterCanvas*>(dc->canvas.get());
        if (!canvas) SetLastError(kInvalidHandle);
    }
    bool is(bool document, bool page) const {
        if (!canvas) return false;
        if (canvas->inDocument() == document && canvas->inPage() == page) return true;
        SetLastError(kInvalidParameter);
        return false;
    }
};

}  // namespace

HDC CreateDC(const char*, const char* device, const char*, const DEVMODE* settings) {
    auto printer = findPrinter(device ? device : "");
    if (!printer) return 0;
    const DEVMODE complete = completeSettings(*printer, settings);
    const DeviceInfo info = deviceOf(*printer, complete);
    return openDc(std::make_unique<PrinterCanvas>(std::move(*printer), complete), info);
}

HDC ResetDC(HDC dc, const DEVMODE* settings) {
    const PrinterContext context(dc);
    if (!context.is(context.canvas && context.canvas->inDocument(), false)) return 0;
    PrinterCanvas& canvas = *context.canvas;
    canvas.settings = completeSettings(canvas.printer, settings);
    context.dc->device = deviceOf(canvas.printer, canvas.settings);
    context.dc->reset();
    return dc;
}

std::int32_t StartDoc(HDC dc, const DOCINFO& document) {
    const PrinterContext context(dc);
    return context.is(false, false) ? context.canvas->start(document) : SP_ERROR;
}

std::int32_t StartPage(HDC dc) {
    const PrinterContext context(dc);
    return context.is(true, false) ? context.canvas->startPage(context.dc->device) : SP_ERROR;
}

std::int32_t EndPage(HDC dc) {
    const PrinterContext context(dc);
    return context.is(true, true) ? context.canvas->endPage() : SP_ERROR;
}

std::int32_t EndDoc(HDC dc) {
    const PrinterContext context(dc);
    if (!context.is(true, context.canvas && context.canvas->inPage())) return SP_ERROR;
    return context.canvas->end();
}

std::int32_t AbortDoc(HDC dc) {
    const PrinterContext context(dc);
    if (!context.is(true, context.canvas && context.canvas->inPage())) return SP_ERROR;
    context.canvas->drop();
    return 1;
}

}  // namespace platform::inline oxlayer
