#include "engine/job/job.h"

#include <memory>
#include <new>
#include <string>

#include "engine/job/device_info.h"
#include "engine/job/job_table.h"
#include "engine/job/open_error.h"
#include "engine/job/page_cycle.h"
#include "engine/output/device.h"
#include "engine/paint/fill.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/files.h"
#include "platform/print.h"

namespace ox {

namespace {

constexpr platform::HWND kDesktop = -1;

using ContextPtr = std::unique_ptr<OutputContext>;

// Which output a kind stands for; kNone when it is not offered.
OutputKind offeredKind(std::int32_t kind) {
    switch (const auto offered = static_cast<OutputKind>(kind)) {
        case OutputKind::kWindow:
        case OutputKind::kPrinter:
        case OutputKind::kBitmap:
        case OutputKind::kPdf:
        case OutputKind::kJpeg:
        case OutputKind::kTiff:
        case OutputKind::kPng:
        case OutputKind::kXps:
            return offered;
        default:
            return OutputKind::kNone;
    }
}

// The caller's devices. What the job adds to them it also gives up, see ~OutputContext.
void takeDevices(OutputContext& context, const JobRequest& request) {
    context.windowHandle = request.window;
    context.windowDc = request.windowDc;
    if (request.windowDc == kDesktopDc) {
        context.windowHandle = kDesktop;
        context.windowDc = 0;
    }
}

void obtainWindowDc(OutputContext& context) {
    if (context.windowDc || !context.windowHandle) return;
    context.windowDc = platform::GetDC(context.windowHandle);
    context.windowDcObtained = context.windowDc != 0;
}

// Window-like jobs need a window to draw on or to measure with.
std::int32_t needWindow(OutputContext& context) {
    if (!context.windowHandle && !context.windowDc) return kOpenNoWindow;
    if (!context.windowHandle) context.windowHandle = kDesktop;
    obtainWindowDc(context);
    return context.windowDc ? kOk : std::int32_t{kOpenNoWindowDc};
}

std::int32_t createDefaultPrinterDc(OutputContext& context, platform::HDC& dc) {
    const std::string printer = platform::defaultPrinterName();
    if (printer.empty()) return kOpenNoDefaultPrinter;
    dc = platform::CreateDC("WINSPOOL", printer.c_str(), nullptr, nullptr);
    context.createdPrinterDc = dc;
    return dc ? kOk : std::int32_t{kOpenNoPrinterDc};
}

std::int32_t findDevices(OutputContext& context, const JobRequest& request,
                         platform::HDC& printerDc) {
    const OutputKind kind = context.outputKind;
    if (kind == OutputKind::kPrinter) {
        if (!context.xpsOutput) obtainWindowDc(context);
        return kOk;
    }
    const bool namesDevice = request.window || request.windowDc || request.printerDc;
    if (kind == OutputKind::kWindow || (kind == OutputKind::kPdf && namesDevice))
        if (const std::int32_t error = needWindow(context)) return error;
    if (printerDc) return kOk;
    const std::int32_t error = createDefaultPrinterDc(context, printerDc);
    // An image job finds out below that it has nothing to measure with.
    return isImageKind(kind) ? kOk : error;
}

std::int32_t resolutionOf(platform::HDC dc) {
    return dc ? platform::GetDeviceCaps(dc, platform::LOGPIXELSX) : 0;
}

std::int32_t setDevices(OutputContext& context, platform::HDC target, platform::HDC reference) {
    const std::int32_t targetDpi = resolutionOf(target);
    const std::int32_t referenceDpi = resolutionOf(reference ? reference : target);
    if (targetDpi < 1) return kOpenWindowResolution;
    if (referenceDpi < 1) return kOpenPrinterResolution;
    context.view.targetDc = target;
    context.referenceDc = reference;
    context.view.targetDpi = targetDpi;
    context.referenceDpi = context.designDpi = referenceDpi;
    return kOk;
}

std::int32_t measureDevices(OutputContext& context, platform::HDC printerDc) {
    switch (context.outputKind) {
        case OutputKind::kPrinter:
            // An XPS job, and one without a device, gets its printer when the document starts.
            if (!printerDc || context.xpsOutput) return kOk;
            return setDevices(context, printerDc, 0) == kOk ? 0
                                                            : std::int32_t{kOpenPrinterResolution};
        case OutputKind::kPdf: {
            if (const std::int32_t error = setDevices(context, printerDc, 0)) return error;
            constexpr std::int32_t kPdfDpi = 144;
            context.view.zoom = kPdfDpi * 100 / context.view.targetDpi;
            return kOk;
        }
        case OutputKind::kWindow:
            platform::setTextSmoothing(context.windowDc, true);
            return printerDc ? setDevices(context, context.windowDc, printerDc)
                             : std::int32_t{kOpenPrinterResolution};
        default: {
            const platform::HDC target = context.windowDc ? context.windowDc : printerDc;
            if (!printerDc) return kOpenPrinterResolution;
            if (const std::int32_t error = setDevices(context, target, printerDc)) return error;
            // On a window's device the form decides, so there is no page before it.
            constexpr std::int32_t kImageDpi = 96;
            context.view.zoom = context.windowDc ? -1 : kImageDpi * 100 / context.view.targetDpi;
            return kOk;
        }
    }
}

std::int32_t prepare(OutputContext& context, const JobRequest& request) {
    takeDevices(context, request);
    platform::HDC printerDc = request.printerDc;
    if (const std::int32_t error = findDevices(context, request, printerDc)) return error;
    if (const std::int32_t error = measureDevices(context, printerDc)) return error;
    context.compatibleDc = platform::CreateCompatibleDC(context.view.targetDc);
    if (!setupDevice(context)) return kOpenPrinterResolution;
    createPatternBitmaps(context);
    return kOk;
}

std::int32_t publish(ContextPtr context, std::int32_t error) {
    setLastOpenError(error);
    if (error != kOk) return kFailed;
    const std::int32_t handle = openJobHandle(std::move(context));
    if (handle) return handle;
    setLastOpenError(kOpenNoMemory);
    return kFailed;
}

ContextPtr newContext(OutputKind kind) {
    auto context = std::make_unique<OutputContext>();
    context->xpsOutput = kind == OutputKind::kXps;
    context->outputKind = context->xpsOutput ? OutputKind::kPrinter : kind;
    context->printMode = 1;
    return context;
}

std::int32_t writePdf(const OutputContext& context) {
    platform::File file{context.outputPath, platform::FileMode::Create};
    if (!file) return kCannotWriteFile;
    const bool written = context.pdfWriter->writeDocument([&](std::string_view piece) {
        return file.write(piece.data(), piece.size()) == piece.size();
    });
    return written && file.close() ? kOk : kCannotWriteFile;
}

// Writes what a job still owes. After an abort it owes nothing.
std::int32_t finishOutput(OutputContext& context) {
    if (context.documentAborted || context.outputKind != OutputKind::kPdf) return kOk;
    if (context.outputPath.empty()) return context.pdfTaken ? kOk : kEmptyPdf;
    return context.pdfWriter->buildDocument(nullptr) > 0 ? writePdf(context)
                                                         : std::int32_t{kEmptyPdf};
}

}  // namespace

std::int32_t createJob(const JobRequest& request) {
    const OutputKind kind = offeredKind(request.kind);
    if (kind == OutputKind::kNone) return publish(nullptr, kOpenBadKind);
    ContextPtr context = newContext(kind);
    context->createWidth = request.width;
    context->createHeight = request.height;
    if (isImageKind(kind) || kind == OutputKind::kPdf || kind == OutputKind::kXps)
        context->outputPath = request.outputPath;
    const std::int32_t error = prepare(*context, request);
    if (error == kOk && kind == OutputKind::kPdf)
        context->pdfWriter = std::make_unique<PdfWriter>();
    return publish(std::move(context), error);
}

std::int32_t openQueryJob(const JobRequest& request) {
    const auto kind = static_cast<OutputKind>(request.kind);
    if (kind != OutputKind::kWindow && kind != OutputKind::kPrinter)
        return publish(nullptr, kOpenBadKind);
    ContextPtr context = newContext(kind);
    const std::int32_t error = prepare(*context, request);
    return publish(std::move(context), error);
}

std::int32_t closeJob(std::int32_t handle) {
    const std::shared_ptr<OutputContext> job = closeJobHandle(handle);
    if (!job) return kBadHandle;
    OutputContext& context = *job;
    std::int32_t result = kNoMemory;
    try {
        result = finishOutput(context);
    } catch (const std::bad_alloc&) {
    }
    // A document that was neither ended nor aborted is left to nobody.
    if (context.documentStarted) abortDocument(context);
    if (!context.xpsPrintFile.empty()) platform::deleteFile(context.xpsPrintFile);
    return result;
}

}  // namespace ox
