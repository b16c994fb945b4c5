/*
 * Turns a request into a numbered job and, on closing, writes what the job still owes. createJob
 * and openQueryJob build a Job, run it through prepare, which takes, finds, measures and sets up
 * its devices, and hand job and error to publish, which either enters it in the job table or drops
 * it. Devices the job obtains are noted in the Job itself, so giving up at any step releases them
 * in its destructor. closeJob takes the handle away first, then lets finishOutput decide the
 * result and aborts a document that is still started.
 */
#include "engine/job/job.h"

#include <algorithm>
#include <memory>
#include <new>
#include <string>

#include "engine/job/creation_error.h"
#include "engine/job/device_info.h"
#include "engine/job/job_context.h"
#include "engine/job/job_table.h"
#include "engine/job/metafile_pages.h"
#include "engine/job/page_cycle.h"
#include "engine/output/device.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/files.h"
#include "platform/print.h"

namespace ox {

namespace {

constexpr platform::HWND kDesktop = -1;

using JobPtr = std::unique_ptr<Job>;

// Which output a kind stands for; kNone when it is not offered.
OutputKind offeredKind(std::int32_t kind) {
    // The number comes straight from the caller and may match no enumerator, so the listed cases
    // are the filter; anything else becomes kNone, which createJob turns into kOpenBadKind.
    switch (const auto offered = static_cast<OutputKind>(kind)) {
        case OutputKind::kWindow:
        case OutputKind::kPrinter:
        case OutputKind::kBitmap:
        case OutputKind::kMetafiles:
        case OutputKind::kReport:
        case OutputKind::kSpool:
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

// The caller's devices. What the job adds to them it also gives up, see ~Job.
void takeDevices(Job& job, const JobRequest& request) {
    job.window = request.window;
    job.windowDc = request.windowDc;
    // The marker is no usable device context. Clearing windowDc makes obtainWindowDc fetch a real
    // one for the desktop later and note that it has to be released.
    if (request.windowDc == kDesktopDc) {
        job.window = kDesktop;
        job.windowDc = 0;
    }
}

// A context that the caller gave is left alone. windowDcObtained becomes true just for one that
// GetDC returned here, since ~Job releases by that flag.
void obtainWindowDc(Job& job) {
    if (job.windowDc || !job.window) return;
    job.windowDc = platform::GetDC(job.window);
    job.windowDcObtained = job.windowDc != 0;
}

// Window-like jobs need a window to draw on or to measure with.
std::int32_t needWindow(Job& job) {
    if (!job.window && !job.windowDc) return kOpenNoWindow;
    // A caller may give a device context without its window. The desktop then fills the window,
    // and obtainWindowDc keeps the caller's context.
    if (!job.window) job.window = kDesktop;
    obtainWindowDc(job);
    return job.windowDc ? kOk : std::int32_t{kOpenNoWindowDc};
}

std::int32_t createMeasuringDc(Job& job, platform::HDC& dc) {
    const std::string printer = platform::measuringPrinterName();
    if (printer.empty()) return kOpenNoDefaultPrinter;
    dc = platform::CreateDC("WINSPOOL", printer.c_str(), nullptr, nullptr);
    // Noted in the job before the result is looked at, so that the context is deleted with the job
    // whatever fails afterwards.
    job.createdPrinterDc = dc;
    return dc ? kOk : std::int32_t{kOpenNoPrinterDc};
}

// Fills printerDc when the request brought none, except for printer jobs, which may go on without
// one. The printerDc of the request is not noted in the job, so it stays the caller's to delete.
std::int32_t findDevices(Job& job, const JobRequest& request, platform::HDC& printerDc) {
    const OutputKind kind = job.outputKind;
    if (kind == OutputKind::kPrinter) {
        if (!job.xps.xpsOutput) obtainWindowDc(job);
        return kOk;
    }
    // A PDF job that names no device at all needs no window and is measured with the printer
    // alone.
    const bool namesDevice = request.window || request.windowDc || request.printerDc;
    if (kind == OutputKind::kWindow || (kind == OutputKind::kPdf && namesDevice))
        if (const std::int32_t error = needWindow(job)) return error;
    if (printerDc) return kOk;
    const std::int32_t error = createMeasuringDc(job, printerDc);
    // An image job finds out below that it has nothing to measure with; calls are recorded anyway.
    return isImageKind(kind) || isRecordingKind(kind) ? kOk : error;
}

// Sets the target device, its resolution and, for PDF and image jobs, a first zoom. An XPS job
// arrives here as kPrinter, see newJob.
std::int32_t measureDevices(Job& job, platform::HDC printerDc) {
    switch (job.outputKind) {
        case OutputKind::kPrinter:
            // An XPS job, and one without a device, gets its printer when the document starts.
            if (!printerDc || job.xps.xpsOutput) return kOk;
            return setPrinterTarget(job, printerDc, false) ? 0
                                                           : std::int32_t{kOpenPrinterResolution};
        case OutputKind::kPdf: {
            if (const std::int32_t error = setDevices(job, printerDc, 0)) return error;
            constexpr std::int32_t kPdfDpi = 144;
            // The zoom is a percentage that brings the target's resolution to 144 dpi: a 600 dpi
            // printer gives 14400 / 600 = 24. setDevices has to run first because the division
            // uses targetDpi.
            job.view.zoom = kPdfDpi * 100 / job.view.targetDpi;
            return kOk;
        }
        case OutputKind::kReport:
        case OutputKind::kSpool: {
            // Settings go to a device as on every job, but nobody sees it.
            job.view.targetDc = platform::CreateCompatibleDC(printerDc);
            // This memory context belongs to the job, unlike the targets of the other kinds, so
            // ~Job must delete it.
            job.targetDcOwned = true;
            if (!job.view.targetDc) return kOpenNoMemory;
            if (printerDc) return setDevices(job, job.view.targetDc, 0);
            constexpr std::int32_t kNoDeviceDpi = 300;
            // Without a printer there is nothing to measure, so both resolutions are set by hand
            // in place of the setDevices call.
            job.view.targetDpi = job.designDpi = kNoDeviceDpi;
            return kOk;
        }
        case OutputKind::kMetafiles:
            return setDevices(job, printerDc, 0) == kOk ? 0 : std::int32_t{kOpenPrinterResolution};
        case OutputKind::kWindow:
            platform::setTextSmoothing(job.windowDc, true);
            return printerDc ? setDevices(job, job.windowDc, printerDc)
                             : std::int32_t{kOpenPrinterResolution};
        default: {
            const platform::HDC target = job.windowDc ? job.windowDc : printerDc;
            if (!printerDc) return kOpenPrinterResolution;
            if (const std::int32_t error = setDevices(job, target, printerDc)) return error;
            constexpr std::int32_t kImageDpi = 96;
            // Images aim at 96 dpi: a 600 dpi target gives 9600 / 600 = 16. Above 9600 dpi the
            // division would yield 0, hence the lower bound of 1.
            job.view.zoom = std::max(kImageDpi * 100 / job.view.targetDpi, 1);
            return kOk;
        }
    }
}

// The order matters: findDevices works on the handles that takeDevices stored and may fill the
// local printerDc, which measureDevices then uses. The first error ends the preparation.
std::int32_t prepare(Job& job, const JobRequest& request) {
    takeDevices(job, request);
    platform::HDC printerDc = request.printerDc;
    if (const std::int32_t error = findDevices(job, request, printerDc)) return error;
    if (const std::int32_t error = measureDevices(job, printerDc)) return error;
    if (!setupDevice(job)) return kOpenPrinterResolution;
    return kOk;
}

// Owns the job from here on. With an error it is destroyed on return, which gives its devices
// back. The last open error is set on success too, so an old reason does not linger; a table that
// yields no handle counts as kOpenNoMemory.
std::int32_t publish(JobPtr job, std::int32_t error) {
    setLastOpenError(error);
    if (error != kOk) return kFailed;
    const std::int32_t handle = openJobHandle(std::move(job));
    if (handle) return handle;
    setLastOpenError(kOpenNoMemory);
    return kFailed;
}

JobPtr newJob(OutputKind kind) {
    auto job = std::make_unique<Job>();
    job->xps.xpsOutput = kind == OutputKind::kXps;
    // XPS output is a printer job with a flag, so code that must tell the two apart has to ask
    // xps.xpsOutput and not outputKind.
    job->outputKind = job->xps.xpsOutput ? OutputKind::kPrinter : kind;
    job->printMode = 1;
    return job;
}

std::int32_t writePdf(Job& job) {
    if (!openPdfFile(job)) return kCannotWriteFile;
    platform::FileReplacer& file = *job.pdfFile;
    const bool written = job.pdfWriter->writeDocument(
        [&](std::string_view piece) { return file.write(piece.data(), piece.size()); });
    // The file is committed only after every piece was written; a failed write skips the commit.
    return written && file.commit() ? kOk : kCannotWriteFile;
}

// Writes what a job still owes. After an abort it owes nothing.
std::int32_t finishOutput(Job& job) {
    if (job.document.documentAborted) return kOk;
    // Pages of a document that nobody ended are lost, and so is a page that nobody ended.
    const bool endsWithDocument = job.outputKind == OutputKind::kPrinter ||
                                  job.outputKind == OutputKind::kMetafiles ||
                                  job.outputKind == OutputKind::kTiff;
    const bool endsWithPage = endsWithDocument || isImageKind(job.outputKind);
    // A printer job with two ended pages in a document still started returns kEndDocFailed; a PNG
    // job does so only if its open page was drawn on.
    if (job.document.documentStarted && ((endsWithDocument && job.document.pagesEnded > 0) ||
                                         (endsWithPage && job.document.pageDrawnOn)))
        return kEndDocFailed;
    if (job.outputKind != OutputKind::kPdf) return kOk;
    // Without a path the caller fetches the bytes, and pdfTaken tells whether that happened. With
    // a path, an empty document is reported before a file is opened.
    if (job.outputPath.empty()) return job.document.pdfTaken ? kOk : kEmptyPdf;
    return job.pdfWriter->documentSize() > 0 ? writePdf(job) : std::int32_t{kEmptyPdf};
}

}  // namespace

std::int32_t createJob(const JobRequest& request) {
    const OutputKind kind = offeredKind(request.kind);
    if (kind == OutputKind::kNone) return publish(nullptr, kOpenBadKind);
    JobPtr job = newJob(kind);
    job->createWidth = request.width;
    job->createHeight = request.height;
    job->opensPagesOnPuts = request.opensPagesOnPuts;
    // This tests the requested kind, not job->outputKind, so an XPS job keeps its path although it
    // is stored as a printer job.
    if (kind != OutputKind::kWindow && kind != OutputKind::kPrinter)
        job->outputPath = platform::pathToWrite(request.outputPath);
    if (kind == OutputKind::kMetafiles) {
        if (request.outputPath.empty()) return publish(nullptr, kBadArgument);
        job->metafiles = std::make_shared<MetafilePages>(job->outputPath);
    }
    const std::int32_t error = prepare(*job, request);
    if (error == kOk && kind == OutputKind::kPdf) job->pdfWriter = std::make_unique<PdfWriter>();
    return publish(std::move(job), error);
}

// Passes on neither paper size nor output path, and any kind but window and printer is refused.
std::int32_t openQueryJob(const JobRequest& request) {
    const auto kind = static_cast<OutputKind>(request.kind);
    if (kind != OutputKind::kWindow && kind != OutputKind::kPrinter)
        return publish(nullptr, kOpenBadKind);
    JobPtr job = newJob(kind);
    const std::int32_t error = prepare(*job, request);
    return publish(std::move(job), error);
}

std::int32_t closeJob(std::int32_t handle) {
    // The shared pointer keeps the job alive after its handle is gone, so the output can still be
    // written below while the handle already counts as closed.
    const std::shared_ptr<Job> found = findJob(handle);
    if (!found || !closeJobHandle(handle)) return kBadHandle;
    Job& job = *found;
    // Stays the result when finishOutput runs out of memory. The abort below comes after it
    // because finishOutput judges the document as the caller left it.
    std::int32_t result = kNoMemory;
    try {
        result = finishOutput(job);
    } catch (const std::bad_alloc&) {
    }
    // A document that was neither ended nor aborted is left to nobody.
    if (job.document.documentStarted) abortDocument(job);
    return result;
}

}  // namespace ox
