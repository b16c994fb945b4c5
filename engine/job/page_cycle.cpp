#include "engine/job/page_cycle.h"

#include <cstring>
#include <limits>
#include <optional>

#include "engine/form/cut_text.h"
#include "engine/job/device_info.h"
#include "engine/job/free_attributes.h"
#include "engine/job/open_error.h"
#include "engine/job/page_image.h"
#include "engine/job/settings.h"
#include "engine/output/draw_state.h"
#include "engine/output/page_encoder.h"
#include "engine/output/pdf_calls.h"
#include "engine/output/shadow_page.h"
#include "platform/files.h"
#include "platform/print.h"

namespace ox {

namespace {

constexpr const char* kXpsPrinter = "Microsoft XPS Document Writer";
constexpr std::size_t kDocumentNameLength = 32;  // as much as printers get

std::int32_t systemFailure(OutputContext& context, std::int32_t code) {
    context.lastSystemError = publishSystemError();
    return code;
}

std::string printerOf(const OutputContext& context) {
    if (context.xpsOutput) return context.xpsDriver.empty() ? kXpsPrinter : context.xpsDriver;
    return context.printerName.empty() ? platform::defaultPrinterName() : context.printerName;
}

// Nothing when the form does not say.
std::optional<platform::DEVMODE> formPaper(OutputContext& context) {
    const std::int32_t paper = getLong(context, kFormPaper);
    if (!context.xpsOutput || paper == 0) return std::nullopt;
    platform::DEVMODE settings;
    settings.dmFields = platform::DM_ORIENTATION | platform::DM_PAPERSIZE;
    settings.dmOrientation = static_cast<std::int16_t>(getLong(context, kFormOrientation));
    settings.dmPaperSize = static_cast<std::int16_t>(paper);
    if (paper == platform::DMPAPER_USER) {
        // The lengths are those of the upright sheet.
        std::int32_t width = getLong(context, kFormWidth);
        std::int32_t length = getLong(context, kFormHeight);
        if (settings.dmOrientation == platform::DMORIENT_LANDSCAPE) std::swap(width, length);
        settings.dmFields |= platform::DM_PAPERWIDTH | platform::DM_PAPERLENGTH;
        settings.dmPaperWidth = static_cast<std::int16_t>(width);
        settings.dmPaperLength = static_cast<std::int16_t>(length);
    }
    return settings;
}

std::int32_t openPrinter(OutputContext& context) {
    const std::string printer = printerOf(context);
    if (printer.empty()) return kNoPrinterDc;
    const std::optional<platform::DEVMODE> settings = formPaper(context);
    const platform::HDC dc =
        platform::CreateDC("WINSPOOL", printer.c_str(), nullptr, settings ? &*settings : nullptr);
    if (!dc) return kNoPrinterDc;
    return setPrinterTarget(context, dc, true) ? kOk : kDeviceSetupFailed;
}

std::int32_t startPrinting(OutputContext& context, std::string_view name,
                           std::string_view outputFile) {
    const std::string documentName{cutText(name, kDocumentNameLength)};
    std::string output{outputFile};
    if (context.xpsOutput) {
        if (!context.xpsPrintFile.empty()) platform::deleteFile(context.xpsPrintFile);
        output = context.xpsPrintFile = platform::createTemporaryFile("OXPRN", context.xpsFolder);
        if (output.empty()) return systemFailure(context, kStartDocFailed);
    }
    platform::DOCINFO document;
    document.lpszDocName = documentName.c_str();
    if (!output.empty()) document.lpszOutput = output.c_str();
    if (!context.printDataType.empty()) document.lpszDatatype = context.printDataType.c_str();
    context.jobId = platform::StartDoc(context.view.targetDc, document);
    return context.jobId > 0 ? kOk : systemFailure(context, kStartDocFailed);
}

// What every end of a page does first, whether it is written or not.
void forgetPage(OutputContext& context) {
    context.fieldValues.clear();
    context.view.originX = 0;
    context.view.originY = 0;
    context.currentTop = 0;
    context.currentTopTwips = 0;
    context.pageOpen = false;
}

void beginDrawing(OutputContext& context) {
    context.pageOpen = true;
    saveDrawState(context);
    applyDrawAttributes(context);
}

std::int32_t endPdfPageContent(OutputContext& context) {
    try {
        pdfSetPageTitle(context, context.pageBookmark);
        context.pageBookmark.clear();
        pdfEndPageContent(context);
        pdfEndPage(context);
        return kOk;
    } catch (const std::exception&) {
        return kFailed;
    }
}

std::int32_t finishPageImage(OutputContext& context) {
    std::int32_t result = kNoMemory;
    try {
        result = writePageImage(context);
    } catch (const std::bad_alloc&) {
    }
    if (isImageKind(context.outputKind))
        endPageImage(context);
    else
        clearPageImage(context);
    return result;
}

std::int32_t finishDevicePage(OutputContext& context) {
    const std::int32_t result = blyEndPage(context);
    if (context.outputKind != OutputKind::kPrinter || result > 0) return kOk;
    switch (result) {
        case platform::SP_OUTOFDISK:
            return systemFailure(context, kPrinterDiskFull);
        case platform::SP_OUTOFMEMORY:
            return systemFailure(context, kPrinterNoMemory);
        default:
            return systemFailure(context, kEndPageFailed);
    }
}

}  // namespace

bool applyFormPaper(OutputContext& context) {
    const std::optional<platform::DEVMODE> settings = formPaper(context);
    if (!settings) return true;
    return platform::ResetDC(context.view.targetDc, &*settings) &&
           setPrinterTarget(context, context.view.targetDc, context.targetDcOwned);
}

std::int32_t startDocument(OutputContext& context, std::string_view name,
                           std::string_view outputFile) {
    if (context.documentStarted) return kAlreadyStarted;
    context.documentStarted = true;
    context.documentAborted = false;
    context.pagesEnded = 0;
    context.jobId = 0;
    if (context.outputKind == OutputKind::kPrinter) {
        if (!context.view.targetDc)
            if (const std::int32_t result = openPrinter(context)) return result;
        if (const std::int32_t result = startPrinting(context, name, outputFile)) return result;
    }
    if (context.outputKind == OutputKind::kPdf) pdfStartDoc(context, name);
    if (isImageKind(context.outputKind)) {
        if (!outputFile.empty()) context.outputPath = outputFile;
        if (!measurePageImage(context)) return kOk;
    }
    return ensurePageOpen(context);
}

std::int32_t ensurePageOpen(OutputContext& context) {
    if (context.pageOpen) return kOk;
    if (!context.documentStarted) return kNotStarted;
    if (isImageKind(context.outputKind)) {
        measurePageImage(context);
        if (const std::int32_t result = beginPageImage(context)) return result;
    }
    if (isPagedKind(context.outputKind) && blyStartPage(context) == platform::SP_ERROR)
        return systemFailure(context, kStartPageFailed);
    if (context.outputKind == OutputKind::kPdf) {
        pdfStartPage(context);
        pdfBeginPageContent(context);
    }
    beginDrawing(context);
    return kOk;
}

std::int32_t endPage(OutputContext& context) {
    if (!context.documentStarted) return kNotStarted;
    if (!context.pageOpen) return kNoPageOpen;
    forgetPage(context);
    ++context.pagesEnded;
    const std::int32_t pdfResult =
        context.outputKind == OutputKind::kPdf ? endPdfPageContent(context) : kOk;
    restoreDrawState(context);
    const std::int32_t imageResult = context.pageImage ? finishPageImage(context) : kOk;
    const std::int32_t deviceResult =
        isPagedKind(context.outputKind) ? finishDevicePage(context) : kOk;
    return pdfResult ? pdfResult : imageResult ? imageResult : deviceResult;
}

std::int32_t endDocument(OutputContext& context) {
    if (!context.documentStarted) return kNotStarted;
    if (context.pageOpen) return kPageStillOpen;
    context.documentStarted = false;
    context.documentAborted = false;
    if (context.outputKind == OutputKind::kPdf) pdfEndDoc(context);
    if (context.outputKind == OutputKind::kTiff) return writeTiffDocument(context);
    if (context.outputKind != OutputKind::kPrinter) return kOk;
    if (platform::EndDoc(context.view.targetDc) <= 0) return systemFailure(context, kEndDocFailed);
    if (context.xpsOutput && !context.outputPath.empty() &&
        !platform::copyFile(context.xpsPrintFile, context.outputPath))
        return kCannotWriteFile;
    return kOk;
}

std::int32_t abortDocument(OutputContext& context) {
    if (!context.documentStarted) return kNotStarted;
    context.documentStarted = false;
    context.documentAborted = true;
    if (context.pageOpen) {
        forgetPage(context);
        restoreDrawState(context);
        if (isImageKind(context.outputKind)) endPageImage(context);
    }
    context.tiff.reset();
    abortShadowPage(context);
    if (context.outputKind != OutputKind::kPrinter) return kOk;
    return platform::AbortDoc(context.view.targetDc) > 0 ? kOk
                                                         : systemFailure(context, kAbortDocFailed);
}

std::int32_t documentSize(OutputContext& context) {
    std::int64_t size = 0;
    if (isImageKind(context.outputKind)) {
        size = static_cast<std::int64_t>(context.imageOutput.size());
    } else if (context.outputKind == OutputKind::kPdf) {
        size = pdfBuildDocument(context, nullptr);
    } else if (context.xpsOutput) {
        size = context.xpsPrintFile.empty() ? 0 : platform::fileLength(context.xpsPrintFile);
        if (size <= 0) return kCannotReadDocument;
    } else {
        return kBadArgument;
    }
    return size <= std::numeric_limits<std::int32_t>::max() ? static_cast<std::int32_t>(size)
                                                            : kNoMemory;
}

std::int32_t copyDocument(OutputContext& context, char* buffer) {
    const std::int32_t size = documentSize(context);
    if (size < 0) return size;
    if (!buffer) return kNoMemory;
    if (isImageKind(context.outputKind)) {
        std::memcpy(buffer, context.imageOutput.data(), context.imageOutput.size());
    } else if (context.outputKind == OutputKind::kPdf) {
        pdfBuildDocument(context, buffer);
        context.pdfTaken = true;
    } else {
        platform::File file{context.xpsPrintFile, platform::FileMode::Read};
        if (file.read(buffer, static_cast<std::size_t>(size)) != static_cast<std::size_t>(size))
            return kCannotReadDocument;
    }
    return kOk;
}

std::int32_t restartPageImage(OutputContext& context) {
    if (context.pageOpen) {
        forgetPage(context);
        restoreDrawState(context);
        endPageImage(context);
    }
    return ensurePageOpen(context);
}

}  // namespace ox
