// Device contexts of printers: measured at once, drawn as PDF, delivered at the end.
#include <cairo-pdf.h>

#include <algorithm>
#include <new>

#include "platform/delivery.h"
#include "platform/mixed_text.h"
#include "platform/paper.h"
#include "platform/print.h"
#include "platform/vector_canvas.h"

namespace platform {

namespace {

// Lengths pass through points, 72 to the inch, because the PDF surface is measured in them; the
// drawing itself counts in pixels of the device.
constexpr double kPointsPerInch = 72;
constexpr std::uint32_t kDiskFull = 112;
constexpr std::uint32_t kNoMemory = 8;
constexpr std::uint32_t kInvalidHandle = 6;
constexpr std::uint32_t kInvalidParameter = 87;

// The sheet in points and where the drawing stands on it.
struct Sheet {
    double width = 0;
    double height = 0;
    double scale = 1;
};

// Paper comes in tenths of a millimetre, 254 to the inch: a width of 2100 gives 595.3 points. A
// dmScale counts only if its flag is set and it is positive, and is held between 10 and 1000
// percent, so scale lies between 0.1 and 10.
Sheet sheetFor(const DEVMODE& settings) {
    const PaperSize paper = sheetOf(settings);
    Sheet sheet{paper.width / 254.0 * kPointsPerInch, paper.height / 254.0 * kPointsPerInch, 1};
    if ((settings.dmFields & DM_SCALE) && settings.dmScale > 0)
        sheet.scale = std::clamp<int>(settings.dmScale, 10, 1000) / 100.0;
    return sheet;
}

// Measures the sheet in pixels of the unscaled drawing. At 600 dpi a width of 2100 is 4961 pixels;
// with a dmScale of 50 it is 9921, and startPage() shrinks each of them to half, so that twice as
// much fits on the same paper.
DeviceInfo deviceOf(const Printer& printer, const DEVMODE& settings) {
    const int quality = settings.dmFields & DM_PRINTQUALITY ? settings.dmPrintQuality : 0;
    // In a DEVMODE, negative qualities name a grade instead of dots per inch; they and zero give
    // 600.
    const int dpi = quality > 0 ? std::clamp(quality, 72, 2400) : 600;
    const Sheet sheet = sheetFor(settings);
    const auto pixels = [&](double points) {
        return static_cast<int>(points / sheet.scale * dpi / kPointsPerInch + 0.5);
    };
    // The margin comes in hundredths of a millimetre: 423 are 100 pixels at 600 dpi. It is divided
    // by the scale like the sheet, so its size on paper stays the same.
    const int margin = pixels(printer.facts.margin / 2540.0 * kPointsPerInch);
    DeviceInfo device;
    device.technology = 2;
    device.dpiX = device.dpiY = dpi;
    device.physicalWidth = pixels(sheet.width);
    device.physicalHeight = pixels(sheet.height);
    device.physicalOffsetX = device.physicalOffsetY = margin;
    // Margins that use up the whole sheet still leave one pixel, so no size is zero or negative.
    device.width = std::max(1, device.physicalWidth - 2 * margin);
    device.height = std::max(1, device.physicalHeight - 2 * margin);
    device.widthMm = static_cast<int>(device.width * 25.4 / dpi + 0.5);
    device.heightMm = static_cast<int>(device.height * 25.4 / dpi + 0.5);
    device.monochrome = !printer.facts.color;
    return device;
}

// Has three states: outside a document, between pages (delivery and surface are set) and in a page
// (page is set too). The methods do not check the state themselves; the functions below do so
// through PrinterContext::is() before they call.
class PrinterCanvas : public VectorCanvas {
  public:
    PrinterCanvas(Printer printer, const DEVMODE& settings)
        : printer(std::move(printer)), settings(settings) {}
    ~PrinterCanvas() override { drop(); }

    bool inDocument() const { return delivery != nullptr; }
    bool inPage() const { return page != nullptr; }

    // When no delivery can be started, the pointer stays null and the canvas remains outside a
    // document, so start() can be called again.
    std::int32_t start(const DOCINFO& info) {
        const std::string title = utf8Text(info.lpszDocName ? info.lpszDocName : "");
        delivery = startDelivery(printer, settings, title, info.lpszOutput ? info.lpszOutput : "",
                                 Content::Pages);
        if (!delivery) return SP_ERROR;
        const Sheet sheet = sheetFor(settings);
        // The surface keeps a bare pointer to the delivery and writes through it until it is
        // finished, so the delivery has to outlive it.
        surface = cairo_pdf_surface_create_for_stream(writeBytes, delivery.get(), sheet.width,
                                                      sheet.height);
        cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_TITLE, title.c_str());
        pages = 0;
        return delivery->id();
    }

    std::int32_t startPage(const DeviceInfo& device) {
        const Sheet sheet = sheetFor(settings);
        // Set for each page, before anything is drawn on it, since ResetDC may have changed the
        // paper since the last one.
        cairo_pdf_surface_set_size(surface, sheet.width, sheet.height);
        page = cairo_create(surface);
        picturesOnPage.clear();
        // Blending with the ground needs one: an unpainted page is clear, not white.
        cairo_set_source_rgb(page, 1, 1, 1);
        cairo_paint(page);
        // The size of one pixel in points: 72 / 600 * 0.5 = 0.06 at 600 dpi and half scale. The
        // white ground was painted before this, while the units were still points.
        const double unit = kPointsPerInch / device.dpiX * sheet.scale;
        cairo_scale(page, unit, unit);
        // After the scaling, so that the offset counts in pixels. Pixel 0, 0 of the drawing then
        // stands at the inner corner of the margins.
        cairo_translate(page, device.physicalOffsetX, device.physicalOffsetY);
        ++pages;
        return result(cairo_status(page));
    }

    std::int32_t endPage() {
        cairo_show_page(page);
        // Read before the context is destroyed. The page ends even on failure, which leaves the
        // canvas between pages.
        const cairo_status_t status = cairo_status(page);
        cairo_destroy(page);
        page = nullptr;
        return result(status);
    }

    std::int32_t end() {
        if (page) endPage();
        // Finishing writes the rest of the PDF through writeBytes(), so the status tells of all
        // writing only afterwards.
        cairo_surface_finish(surface);
        const std::int32_t written = result(cairo_surface_status(surface));
        // Without a page there is nothing to print, as on any printer.
        const bool good = written > 0 && (pages == 0 || delivery->finish());
        const std::uint32_t error = GetLastError();
        drop();
        if (good) return 1;
        SetLastError(error);  // clearing up may have had errors of its own
        // A positive value here means that the PDF was written but the delivery failed; otherwise
        // the more exact code of result() is passed on.
        return written > 0 ? SP_ERROR : written;
    }

    // Also ends a document that is not to be delivered, as finish() is not called on the delivery.
    // The order matters: finishing the surface may still write into the delivery's file. Repeated
    // calls do nothing, so the destructor may follow end().
    void drop() {
        if (page) cairo_destroy(page);
        page = nullptr;
        if (surface) {
            cairo_surface_finish(surface);
            cairo_surface_destroy(surface);
        }
        surface = nullptr;
        delivery.reset();
    }

    const Printer printer;
    DEVMODE settings;

  private:
    // A short write becomes an error that the surface keeps, so later calls report it too.
    static cairo_status_t writeBytes(void* delivery, const unsigned char* data, unsigned size) {
        File& file = static_cast<Delivery*>(delivery)->file();
        return file.write(data, size) == size ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
    }

    // Gives 1 or an SP_ code. The last error is consulted only after a write error, to tell a full
    // disk from other failures.
    static std::int32_t result(cairo_status_t status) {
        if (status == CAIRO_STATUS_SUCCESS) return 1;
        if (status == CAIRO_STATUS_NO_MEMORY) {
            SetLastError(kNoMemory);
            return SP_OUTOFMEMORY;
        }
        return status == CAIRO_STATUS_WRITE_ERROR && GetLastError() == kDiskFull ? SP_OUTOFDISK
                                                                                 : SP_ERROR;
    }

    std::unique_ptr<Delivery> delivery;
    cairo_surface_t* surface = nullptr;
    int pages = 0;
};

// The context of a printer in the state that the call needs.
struct PrinterContext {
    // Shared, so the context cannot vanish during the call.
    std::shared_ptr<DeviceContext> dc;
    PrinterCanvas* canvas = nullptr;

    explicit PrinterContext(HDC handle) : dc(findDc(handle)) {
        // Contexts that draw elsewhere have another kind of canvas; the cast gives null for them,
        // and they count as invalid handles.
        if (dc) canvas = dynamic_cast<PrinterCanvas*>(dc->canvas.get());
        if (!canvas) SetLastError(kInvalidHandle);
    }
    // For a missing canvas the constructor has already set the error, which is kept.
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
    // The printer is moved away here, so settings and measures have to be taken from it first.
    return openDc(std::make_unique<PrinterCanvas>(std::move(*printer), complete), info);
}

HDC ResetDC(HDC dc, const DEVMODE* settings) {
    const PrinterContext context(dc);
    // Passing the canvas's own state as the wanted one accepts both: the call works inside and
    // outside a document, but not in an open page.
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
    // With or without an open page, which end() closes itself.
    if (!context.is(true, context.canvas && context.canvas->inPage())) return SP_ERROR;
    return context.canvas->end();
}

std::int32_t AbortDoc(HDC dc) {
    const PrinterContext context(dc);
    if (!context.is(true, context.canvas && context.canvas->inPage())) return SP_ERROR;
    context.canvas->drop();
    return 1;
}

}  // namespace platform
