// Device contexts of printers: measured at once, drawn as the pages of a document.
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/draw/kept_drawing.h"
#include "platform/print.h"
#include "platform/print/paper.h"
#include "platform/print/printed_document.h"
#include "platform/printed_file.h"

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
    const SheetSize paper = sheetOf(settings);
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
    return device;
}

// What a printer context draws on: the pages of its document, or nothing outside one.
class PrinterCanvas : public Canvas {
  public:
    PrinterCanvas(Printer printer, const DEVMODE& settings)
        : printer(std::move(printer)), settings(settings) {}

    bool inDocument() const { return inDocument_; }
    bool inPage() const { return pageOpen_; }
    bool hasOpenPaper() const { return waiting_ != nullptr; }
    const PrintedDocument& document() const { return document_; }

    std::int32_t start(const DOCINFO& info, std::shared_ptr<File> openFile = nullptr) {
        failure_ = 0;
        inDocument_ = document_.start(info, std::move(openFile), settings);
        return inDocument_ ? document_.job() : SP_ERROR;
    }

    std::int32_t startPage(const DeviceInfo& device) {
        return withoutThrowing([&] { return beginPage(device); });
    }

    std::int32_t startPageOfOpenPaper() {
        waiting_ = std::make_unique<KeptDrawing>();
        pageOpen_ = true;
        return 1;
    }

    std::int32_t settlePaper(const DeviceInfo& device) {
        const auto drawn = std::exchange(waiting_, nullptr);
        if (!drawn) return 1;
        isPageLost_ = true;
        const std::int32_t result = startPage(device);
        pageOpen_ = true;
        isPageLost_ = result <= 0;
        onPage([&] { return drawn->drawOn(document_.page()); });
        return result;
    }

    std::int32_t endPage(const DeviceInfo& device) {
        settlePaper(device);
        pageOpen_ = false;
        if (!std::exchange(isPageLost_, false))
            return withoutThrowing([&] { return noted(document_.endPage()); });
        SetLastError(error_);
        return failure_;
    }

    std::int32_t end(const DeviceInfo& device) {
        if (pageOpen_) endPage(device);
        const std::int32_t result =
            withoutThrowing([&] { return failure_ ? failure_ : noted(document_.finish()); });
        if (result <= 0) SetLastError(error_);
        drop();
        return result;
    }

    void drop() {
        inDocument_ = pageOpen_ = isPageLost_ = false;
        waiting_.reset();
        document_.drop();
    }

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override {
        return onPage([&] { return page().outline(state, outline, fill, stroke); });
    }
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override {
        return onPage([&] { return page().fillRect(state, rect, brush, rop2); });
    }
    bool image(const DcState& state, const Image& image) override {
        return onPage([&] { return page().image(state, image); });
    }
    bool rowImage(const DcState& state, const Image& image, const PictureRows& rows) override {
        // A small one is looked at first: the document may have it, and need not pack it.
        constexpr std::int64_t kFewPixels = 1 << 20;
        const bool isSmall = std::int64_t{widthOf(image.part)} * heightOf(image.part) < kFewPixels;
        return onPage([&] {
            return isSmall ? page().Canvas::rowImage(state, image, rows)
                           : page().rowImage(state, image, rows);
        });
    }
    bool dibImage(const DcState& state, const DibImage& picture) override {
        return onPage([&] { return page().dibImage(state, picture); });
    }
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override {
        return onPage([&] { return page().skewedImage(state, image, corners); });
    }
    bool textCall(const DcState& state, const TextCall& call) override {
        return onPage([&] { return page().textCall(state, call); });
    }

    bool drawByKey(const DcState& state, const Image& image) override {
        return onPage([&] { return page().drawByKey(state, image); });
    }

    const Printer printer;
    DEVMODE settings;

  private:
    Canvas& page() {
        if (waiting_) return *waiting_;
        return document_.page();
    }

    std::int32_t beginPage(const DeviceInfo& device) {
        if (!document_.takes(settings)) {
            if (!failure_) noted(document_.startNextJob(settings));
            if (failure_) return SP_ERROR;
        }
        Sheet sheet = sheetFor(settings);
        // The service centres pages of another size, and every dot would come to lie between two of
        // the printer's.
        if (const auto own = ownSheet(printer.facts, settings)) {
            sheet.width = own->page.width;
            sheet.height = own->page.height;
        }
        pageOpen_ = isPageLost_ = true;  // until it has begun
        const std::int32_t result =
            noted(document_.startPage({sheet.width,
                                       sheet.height,
                                       kPointsPerInch / device.dpiX * sheet.scale,
                                       {device.physicalOffsetX, device.physicalOffsetY}},
                                      settings));
        isPageLost_ = result <= 0;
        return result;
    }

    // A document with a page that failed is not printed, so its first failure is kept.
    std::int32_t noted(std::int32_t result) {
        if (result <= 0 && !failure_) {
            failure_ = result ? result : SP_ERROR;
            error_ = GetLastError();
        }
        return result;
    }

    template <typename Draw>
    bool onPage(Draw&& draw) {
        if (!pageOpen_ || isPageLost_) return true;
        try {
            return draw();
        } catch (const std::bad_alloc&) {
            noMemory();  // the page lacks something
            throw;
        }
    }

    std::int32_t noMemory() {
        constexpr std::uint32_t kNoMemory = 8;
        SetLastError(kNoMemory);
        return noted(SP_OUTOFMEMORY);
    }

    // A page or document that begins or ends has to be in a known state afterwards.
    template <typename Call>
    std::int32_t withoutThrowing(Call&& call) {
        try {
            return call();
        } catch (const std::bad_alloc&) {
            return noMemory();
        }
    }

    PrintedDocument document_{printer};
    bool inDocument_ = false;
    bool pageOpen_ = false;
    bool isPageLost_ = false;               // it did not start
    std::unique_ptr<KeptDrawing> waiting_;  // on a page of open paper
    std::int32_t failure_ = 0;
    std::uint32_t error_ = 0;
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
    const bool isOpen = context.canvas && context.canvas->hasOpenPaper();
    if (!context.is(context.canvas && context.canvas->inDocument(), isOpen)) return 0;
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

std::int32_t startDocInto(std::shared_ptr<File> file, HDC dc, const DOCINFO& document) {
    const PrinterContext context(dc);
    return context.is(false, false) ? context.canvas->start(document, std::move(file)) : SP_ERROR;
}

std::int32_t StartPage(HDC dc) {
    const PrinterContext context(dc);
    return context.is(true, false) ? context.canvas->startPage(context.dc->device) : SP_ERROR;
}

std::int32_t startPageOfOpenPaper(HDC dc) {
    const PrinterContext context(dc);
    return context.is(true, false) ? context.canvas->startPageOfOpenPaper() : SP_ERROR;
}

std::int32_t settlePaper(HDC dc) {
    const PrinterContext context(dc);
    return context.is(true, true) ? context.canvas->settlePaper(context.dc->device) : SP_ERROR;
}

std::int32_t EndPage(HDC dc) {
    const PrinterContext context(dc);
    return context.is(true, true) ? context.canvas->endPage(context.dc->device) : SP_ERROR;
}

std::int32_t EndDoc(HDC dc) {
    const PrinterContext context(dc);
    if (!context.is(true, context.canvas && context.canvas->inPage())) return SP_ERROR;
    return context.canvas->end(context.dc->device);
}

std::int32_t printJobOf(HDC dc) {
    const PrinterContext context(dc);
    return context.canvas ? context.canvas->document().job() : 0;
}

bool printsXps(HDC dc) {
    const PrinterContext context(dc);
    return context.canvas && context.canvas->printer.kind == Printer::Kind::Xps;
}

std::string printedFileOf(HDC dc) {
    const PrinterContext context(dc);
    return context.canvas ? context.canvas->document().file() : std::string();
}

std::int32_t AbortDoc(HDC dc) {
    const PrinterContext context(dc);
    if (!context.is(true, context.canvas && context.canvas->inPage())) return SP_ERROR;
    context.canvas->drop();
    return 1;
}

}  // namespace platform::inline oxlayer
