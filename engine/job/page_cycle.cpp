/*
 * Takes a job through its document and pages. startDocument clears what the last document left,
 * opens the printer where there is one and opens the first page; endPage closes a page, and
 * endDocument or abortDocument finish. ensurePageOpen opens a page on demand, and openPageToDraw
 * and openPageForForm go through it. The flags in job.document and job.pageOpen decide which call
 * is allowed. A page that failed to end sets hasLostPage, which makes endDocument give up a
 * document that is not a printer's.
 */
#include "engine/job/page_cycle.h"

#include <cstring>
#include <limits>

#include "engine/form/field_values.h"
#include "engine/job/creation_error.h"
#include "engine/job/device_info.h"
#include "engine/job/free_attributes.h"
#include "engine/job/job_context.h"
#include "engine/job/metafile_pages.h"
#include "engine/job/page_encoder.h"
#include "engine/job/page_image.h"
#include "engine/job/settings.h"
#include "engine/job/target_printer.h"
#include "engine/output/draw_state.h"
#include "engine/output/page_size.h"
#include "engine/output/shadow_page.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/fonts.h"
#include "engine/text/text_chars.h"
#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/print.h"
#include "platform/printed_file.h"

namespace ox {

namespace {

// Half-width characters, as many as printers get.
constexpr std::int32_t kDocumentNameLength = 32;

// Hands the given code back unchanged, so that a failing step can keep the system error and return
// in one statement.
std::int32_t systemFailure(Job& job, std::int32_t code) {
    job.document.lastSystemError = publishSystemError();
    return code;
}

std::int32_t startPrinting(Job& job, std::string_view name, std::string_view outputFile) {
    // Both strings are named locals because the document description gets their c_str(), which
    // must stay valid until the job has started.
    const std::string documentName =
        platform::utf8FromUtf16(leftByWidthW(platform::utf16FromMarked(name), kDocumentNameLength));
    const std::string output{outputFile};
    platform::DOCINFO document;
    document.lpszDocName = documentName.c_str();
    const platform::HDC printer = job.view.targetDc;
    if (job.xps.xpsOutput) {
        if (!platform::printsXps(printer)) return kStartDocFailed;
        // XPS is printed into a nameless file first; endDocument moves it to job.xps.printed and
        // copies it to the output path.
        job.xps.printing =
            std::make_shared<platform::File>(platform::createNamelessFile(job.xps.xpsFolder));
        if (!*job.xps.printing) return systemFailure(job, kStartDocFailed);
    } else if (!output.empty()) {
        document.lpszOutput = output.c_str();
    }
    if (!job.printDataType.empty()) document.lpszDatatype = job.printDataType.c_str();
    job.document.jobId = job.xps.xpsOutput
                             ? platform::startDocInto(job.xps.printing, printer, document)
                             : platform::StartDoc(printer, document);
    return job.document.jobId > 0 ? kOk : systemFailure(job, kStartDocFailed);
}

// A document can go on in another job of the printer.
void noteJobId(Job& job) {
    // Asked again after a page starts, after the paper is settled and after EndDoc, the steps here
    // after which the job may be another one.
    if (job.outputKind == OutputKind::kPrinter)
        job.document.jobId = platform::printJobOf(job.view.targetDc);
}

// What every end of a page does first, whether it is written or not.
void forgetPage(Job& job) {
    // Runs before the steps that can fail, so the page counts as ended whatever they return.
    // Clearing hasFormPaper lets the first form of the next page settle the paper anew.
    job.fieldValues->clear();
    job.view.originX = 0;
    job.view.originY = 0;
    job.currentTop = 0;
    job.currentTopTwips = 0;
    job.pageOpen = false;
    job.document.pageDrawnOn = false;
    job.document.hasFormPaper = false;
}

// A printer's page is as large as its sheets. Other pages have the size that a form or a caller
// asks for.
bool isPageTooLarge(const Job& job) {
    if (job.outputKind == OutputKind::kPrinter && !job.xps.xpsOutput) return false;
    const PaperSize paper = paperSize(job);
    const auto pixels = [&](std::int64_t twips) {
        // Twips are 1440 to the inch: 14400 twips at 96 dpi are 960 pixels, and 480 at a zoom of
        // 50. The 64-bit parameter leaves room for the product.
        return twips * job.view.targetDpi / 1440 * job.view.zoom / 100;
    };
    return isPagedKind(job.outputKind) &&
           !isPossiblePage(pixels(paper.width), pixels(paper.height));
}

// Each saveDrawState here is paired with a restoreDrawState in takePaper, endPage or
// abortDocument. pageOpen is set here and nowhere else in these functions.
void beginDrawing(Job& job) {
    job.pageOpen = true;
    saveDrawState(job);
    applyDrawAttributes(job);
}

// Exceptions of the writer end here and become kFailed, so endPage can still restore the drawing
// state and close the device page. The bookmark is cleared once it is set as title, or the next
// page would carry it too.
std::int32_t endPdfPageContent(Job& job) {
    try {
        job.pdfWriter->setPageTitle(job.document.pageBookmark);
        job.document.pageBookmark.clear();
        job.pdfWriter->endPageContent();
        job.pdfWriter->endPage();
        return kOk;
    } catch (const std::exception&) {
        return kFailed;
    }
}

void resizePdfPage(Job& job) {
    constexpr std::int32_t kTwipsPerPoint = 20;
    const PaperSize paper = paperSize(job);
    // A width of 11900 twips becomes 595 points.
    job.pdfWriter->setPageSize(paper.width / kTwipsPerPoint, paper.height / kTwipsPerPoint);
}

std::int32_t changePaper(Job& job) {
    if (isImageKind(job.outputKind)) return resizePageImage(job);
    // The size is checked before applyFormPaper, so a page that is too large is refused while the
    // device still has its old paper.
    if (isPageTooLarge(job)) return kNoMemory;
    if (!applyFormPaper(job)) return kDeviceSetupFailed;
    if (job.outputKind == OutputKind::kPdf) resizePdfPage(job);
    if (job.outputKind == OutputKind::kMetafiles) resizePageMetafile(job);
    resizeShadowPage(job);
    return kOk;
}

// The caller's own printer context keeps its paper.
std::int32_t startDevicePage(Job& job) {
    return blyStartPage(job,
                        job.targetDcOwned ? platform::startPageOfOpenPaper : platform::StartPage);
}

std::int32_t finishDevicePage(Job& job) {
    const std::int32_t result = blyEndPage(job);
    // Only a printer's result counts as an error; for the other paged kinds the page ends with kOk
    // whatever blyEndPage gave.
    if (job.outputKind != OutputKind::kPrinter || result > 0) return kOk;
    switch (result) {
        case platform::SP_OUTOFDISK:
            return systemFailure(job, kPrinterDiskFull);
        case platform::SP_OUTOFMEMORY:
            return systemFailure(job, kPrinterNoMemory);
        default:
            return systemFailure(job, kEndPageFailed);
    }
}

}  // namespace

// A failure after documentStarted is set returns with the flag still set. Another startDocument
// then gives kAlreadyStarted until endDocument or abortDocument has cleared it.
std::int32_t startDocument(Job& job, std::string_view name, std::string_view outputFile) {
    if (job.document.documentStarted) return kAlreadyStarted;
    // Before the document counts as started: where memory is short, nothing may write into it.
    if (job.outputKind == OutputKind::kPdf) job.pdfWriter->startDoc(name);
    job.document.documentStarted = true;
    job.document.documentAborted = false;
    job.document.pagesEnded = 0;
    job.document.hasLostPage = false;
    job.document.jobId = 0;
    // The document before is another customer's.
    job.image.imageOutput.clear();
    job.xps.printed.reset();
    forgetFonts(*job.text);
    if (job.outputKind == OutputKind::kPrinter) {
        // Without a device context the printer is opened now; one that is already there only takes
        // the paper of the form.
        if (!job.view.targetDc) {
            if (const std::int32_t result = openPrinter(job)) return result;
        } else if (!applyFormPaper(job)) {
            return kDeviceSetupFailed;
        }
        if (const std::int32_t result = startPrinting(job, name, outputFile)) return result;
    }
    if (isImageKind(job.outputKind)) {
        if (!outputFile.empty()) job.outputPath = platform::pathToWrite(outputFile);
    }
    // The first page opens at once, so its errors, such as kNoMemory for a page that is too large,
    // come back as the result of starting the document.
    return ensurePageOpen(job);
}

// Costs nothing when the page is open, so callers need not check first. pageOpen is set in
// beginDrawing at the very end: after a failure on the way the page still counts as closed, and
// the next call tries again.
std::int32_t ensurePageOpen(Job& job) {
    if (!job.document.documentStarted) return kNotStarted;
    if (job.pageOpen) return kOk;
    if (isImageKind(job.outputKind)) {
        measurePageImage(job);
        if (const std::int32_t result = beginPageImage(job)) return result;
    }
    if (job.outputKind == OutputKind::kMetafiles)
        if (const std::int32_t result = beginPageMetafile(job)) return result;
    if (isPageTooLarge(job)) return kNoMemory;
    if (!applyFormPaper(job)) return kDeviceSetupFailed;
    if (isPagedKind(job.outputKind) && startDevicePage(job) == platform::SP_ERROR)
        return systemFailure(job, kStartPageFailed);
    noteJobId(job);
    if (job.outputKind == OutputKind::kPdf) {
        resizePdfPage(job);
        job.pdfWriter->startPage();
        job.pdfWriter->beginPageContent();
    }
    beginDrawing(job);
    return kOk;
}

std::int32_t ensurePageOpen(OutputContext& context) {
    // The pointer form of the cast gives null for a context that is no Job, which then counts as
    // success.
    Job* const job = dynamic_cast<Job*>(&context);
    return job ? ensurePageOpen(*job) : std::int32_t{kOk};
}

std::int32_t openPageToDraw(Job& job) {
    const std::int32_t result = ensurePageOpen(job);
    if (result == kOk) job.document.pageDrawnOn = true;
    return result;
}

// The drawing state is restored before the paper changes and saved anew afterwards. beginDrawing
// runs even when changePaper fails, since the page stays open and its end will restore a state
// once more. A closed page needs nothing here, as ensurePageOpen applies the paper when it opens.
std::int32_t takePaper(Job& job) {
    if (!job.pageOpen || job.document.hasFormPaper) return kOk;
    restoreDrawState(job);
    const std::int32_t result = changePaper(job);
    beginDrawing(job);
    return result;
}

std::int32_t openPageForForm(Job& job) {
    if (const std::int32_t error = openPageToDraw(job)) return error;
    // The flag is set before the output kind is looked at, so that takePaper leaves the page alone
    // for other outputs too. It is also set before the printer is asked: the paper is settled once
    // for a page, and later forms return here.
    if (std::exchange(job.document.hasFormPaper, true)) return kOk;
    if (job.outputKind != OutputKind::kPrinter) return kOk;
    if (platform::settlePaper(job.view.targetDc) <= 0) return systemFailure(job, kStartPageFailed);
    noteJobId(job);
    return kOk;
}

// All the steps run even when an earlier one fails, so that the drawing state, the page picture
// and the device page are each closed. The first error in the order PDF, picture, device is the
// one returned, and it marks the document as having lost a page.
std::int32_t endPage(Job& job) {
    if (!job.document.documentStarted) return kNotStarted;
    if (!job.pageOpen) return kNoPageOpen;
    forgetPage(job);
    ++job.document.pagesEnded;
    const std::int32_t pdfResult =
        job.outputKind == OutputKind::kPdf ? endPdfPageContent(job) : kOk;
    restoreDrawState(job);
    const std::int32_t imageResult = job.outputKind == OutputKind::kMetafiles
                                         ? endPageMetafile(job, true)
                                     : job.image.pageImage ? finishPageImage(job)
                                                           : kOk;
    const std::int32_t deviceResult = isPagedKind(job.outputKind) ? finishDevicePage(job) : kOk;
    const std::int32_t result = pdfResult ? pdfResult : imageResult ? imageResult : deviceResult;
    if (result) job.document.hasLostPage = true;
    return result;
}

// A file that is already open is kept for the next document. One that could not be opened is
// dropped, so that a later call tries again.
bool openPdfFile(Job& job) {
    if (!job.pdfFile)
        job.pdfFile =
            std::make_unique<platform::FileReplacer>(job.outputPath, platform::FileUse::Output);
    if (!*job.pdfFile) job.pdfFile.reset();
    return job.pdfFile != nullptr;
}

std::int32_t endDocument(Job& job) {
    if (!job.document.documentStarted) return kNotStarted;
    // Metafile output ends its last page by itself; with the other kinds the caller must have
    // called endPage, or gets kPageStillOpen.
    if (job.pageOpen && job.outputKind == OutputKind::kMetafiles)
        if (const std::int32_t result = endPage(job)) return result;
    if (job.pageOpen) return kPageStillOpen;
    // A printer tells by itself.
    if (job.document.hasLostPage && job.outputKind != OutputKind::kPrinter) {
        abortDocument(job);
        return kEndDocFailed;
    }
    // Cleared before anything is written: a failure below still leaves the document ended, and a
    // new one can start.
    job.document.documentStarted = false;
    job.document.documentAborted = false;
    if (job.outputKind == OutputKind::kMetafiles)
        return job.metafiles->write(job) ? kOk : kCannotWriteFile;
    if (job.outputKind == OutputKind::kPdf) {
        job.pdfWriter->endDoc();
        // More documents may follow in the file; that it cannot be written is told now.
        if (!job.outputPath.empty() && !openPdfFile(job)) return kCannotWriteFile;
    }
    if (job.outputKind == OutputKind::kTiff) return writeTiffDocument(job);
    if (job.outputKind != OutputKind::kPrinter) return kOk;
    if (platform::EndDoc(job.view.targetDc) <= 0) return systemFailure(job, kEndDocFailed);
    noteJobId(job);
    if (!job.xps.xpsOutput) return kOk;
    job.xps.printed = std::move(job.xps.printing);
    if (!job.xps.printed) return kEndDocFailed;  // its start was refused
    // An empty file counts as a cancelled print: that is no error, and nothing is copied over the
    // output path. documentSize then answers kCannotReadDocument.
    const bool isCancelled = job.xps.printed->size() == 0;
    if (job.outputPath.empty() || isCancelled ||
        platform::copyFile(*job.xps.printed, job.outputPath, platform::FileUse::Output))
        return kOk;
    return kCannotWriteFile;
}

// An open page is dropped without being counted in pagesEnded, and its metafile is ended with
// false where endPage passes true. The drawing state is still restored, to match the save of
// beginDrawing.
std::int32_t abortDocument(Job& job) {
    if (!job.document.documentStarted) return kNotStarted;
    job.document.documentStarted = false;
    job.document.documentAborted = true;
    job.document.pageBookmark.clear();
    if (job.pageOpen) {
        forgetPage(job);
        restoreDrawState(job);
        if (isImageKind(job.outputKind)) endPageImage(job);
        if (job.outputKind == OutputKind::kMetafiles) endPageMetafile(job, false);
    }
    if (job.metafiles) job.metafiles->clear();
    job.image.tiff.reset();
    job.xps.printing.reset();
    abortShadowPage(job);
    if (job.outputKind != OutputKind::kPrinter) return kOk;
    return platform::AbortDoc(job.view.targetDc) > 0 ? kOk : systemFailure(job, kAbortDocFailed);
}

// Counted in 64 bits, then narrowed: above 2147483647 bytes the answer is kNoMemory. Sizes and
// error codes share the return value, and copyDocument takes a negative one for an error.
std::int32_t documentSize(Job& job) {
    std::int64_t size = 0;
    if (isImageKind(job.outputKind)) {
        size = static_cast<std::int64_t>(job.image.imageOutput.size());
    } else if (job.outputKind == OutputKind::kPdf) {
        size = static_cast<std::int64_t>(job.pdfWriter->documentSize());
    } else if (job.xps.xpsOutput) {
        size = job.xps.printed ? job.xps.printed->size() : 0;
        if (size <= 0) return kCannotReadDocument;
    } else if (job.outputKind == OutputKind::kReport) {
        size = static_cast<std::int64_t>(job.report.document.size());
    } else {
        return kBadArgument;
    }
    return size <= std::numeric_limits<std::int32_t>::max() ? static_cast<std::int32_t>(size)
                                                            : kNoMemory;
}

std::int32_t copyDocument(Job& job, char* buffer) {
    const std::int32_t size = documentSize(job);
    if (size < 0) return size;
    if (size == 0) return kCannotReadDocument;
    if (!buffer) return kNoMemory;
    if (isImageKind(job.outputKind)) {
        std::memcpy(buffer, job.image.imageOutput.data(), job.image.imageOutput.size());
    } else if (job.outputKind == OutputKind::kPdf) {
        if (!job.pdfWriter->copyDocument(buffer)) return kCannotReadDocument;
        // Set only once the writer has copied the document, so a failed copy does not count as
        // taken.
        job.document.pdfTaken = true;
    } else if (job.outputKind == OutputKind::kReport) {
        std::memcpy(buffer, job.report.document.data(), job.report.document.size());
    } else {
        // What is left is XPS, and documentSize gave a positive size for it, so printed is not
        // null here.
        platform::File& file = *job.xps.printed;
        const auto length = static_cast<std::size_t>(size);
        // The file is read from its start wherever writing or an earlier copy left the position,
        // and a short read is a failure.
        if (!file.seek(0) || file.read(buffer, length) != length) return kCannotReadDocument;
    }
    return kOk;
}

}  // namespace ox
