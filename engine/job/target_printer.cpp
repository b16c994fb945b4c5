/*
 * Works out the settings of a printer job and makes the device context that setPrinterTarget gets.
 * openPrinter finds a name, merges the settings and creates the context; applyFormPaper merges
 * them again for a later form and resets that context only if they differ from job.paperInUse. In
 * printSettings the caller's marked choices win over the paper of the form, and unmarked fields
 * keep the printer's own values.
 */
#include "engine/job/target_printer.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "engine/job/creation_error.h"
#include "engine/job/device_info.h"
#include "engine/job/job_context.h"
#include "engine/job/opened_printer.h"
#include "engine/job/printer_settings.h"
#include "engine/job/settings.h"

namespace ox {

namespace {

using platform::DEVMODE;

constexpr const char* kXpsPrinter = "Microsoft XPS Document Writer";

// What the caller chose, over the paper of the form, over the printer's own settings.
DEVMODE printSettings(Job& job) {
    if (!job.printerSettings) {
        platform::PRINTER_INFO printer;
        OpenedPrinter(job.printerName).read(printer);
        // Clears the marks only. withFormPaper takes a marked paper for the caller's choice and
        // would hold back that of the form.
        applySettings({}, printer.devMode);
        job.printerSettings = printer.devMode;
    }
    DEVMODE settings =
        job.hasPaperOfPrinter ? *job.printerSettings : withFormPaper(job, *job.printerSettings);
    if (job.sets > 1) {
        // Two copies of three sets are six. Zero copies count as one, and the cap keeps the
        // product within the signed 16 bits of dmCopies.
        const std::int32_t copies = std::max<std::int32_t>(settings.dmCopies, 1) * job.sets;
        settings.dmFields |= platform::DM_COPIES | platform::DM_COLLATE;
        settings.dmCopies = static_cast<std::int16_t>(std::min(copies, 0x7FFF));
        settings.dmCollate = 1;
    }
    return settings;
}

// A document without a form has the paper given at creation. Where none is given a printer takes
// its own, a document file A4.
DEVMODE createdPaper(const Job& job) {
    const auto tenthMm = [](std::int32_t size) {
        // From 0.01 mm to the 0.1 mm of the record: 21000 becomes 2100.
        return static_cast<std::int16_t>(std::min(size / 10, 0x7FFF));
    };
    DEVMODE settings;
    const bool isGiven = job.createWidth > 0 && job.createHeight > 0;
    if (!isGiven && !job.xps.xpsOutput) return settings;
    settings.dmFields = platform::DM_ORIENTATION | platform::DM_PAPERSIZE;
    settings.dmOrientation = platform::DMORIENT_PORTRAIT;
    settings.dmPaperSize = platform::DMPAPER_A4;
    if (isGiven) {
        settings.dmFields |= platform::DM_PAPERWIDTH | platform::DM_PAPERLENGTH;
        // The lengths are those of the upright sheet, by which the printer knows its papers.
        const auto [shorter, longer] = std::minmax(job.createWidth, job.createHeight);
        // A sheet of 29700 by 21000 is landscape, 2100 wide and 2970 long; a square one stays
        // portrait.
        if (job.createWidth > job.createHeight)
            settings.dmOrientation = platform::DMORIENT_LANDSCAPE;
        settings.dmPaperSize = platform::DMPAPER_USER;
        settings.dmPaperWidth = tenthMm(shorter);
        settings.dmPaperLength = tenthMm(longer);
    }
    return settings;
}

std::int32_t missingPrinter() {
    // Reads what the last platform call left, so it has to run right after the one that failed.
    return platform::GetLastError() == platform::RPC_S_SERVER_UNAVAILABLE
               ? std::int32_t{kNoPrinter}
               : std::int32_t{kNoPrinterDc};
}

}  // namespace

bool isPrinting(const Job& job) {
    return job.outputKind == OutputKind::kPrinter;
}

std::string defaultPrinterOf(const Job& job) {
    if (!job.xps.xpsOutput) return platform::defaultPrinterName();
    return job.xps.xpsDriver.empty() ? kXpsPrinter : job.xps.xpsDriver;
}

DEVMODE formPaper(Job& job) {
    if (job.form.page().paperWidth <= 0) return createdPaper(job);
    DEVMODE settings;
    const std::int32_t paper = getLong(job, kFormPaper);
    if (paper == 0) return settings;
    settings.dmFields = platform::DM_ORIENTATION | platform::DM_PAPERSIZE;
    settings.dmOrientation = static_cast<std::int16_t>(getLong(job, kFormOrientation));
    settings.dmPaperSize = static_cast<std::int16_t>(paper);
    if (paper == platform::DMPAPER_USER) {
        // The lengths are those of the upright sheet.
        std::int32_t width = getLong(job, kFormWidth);
        std::int32_t length = getLong(job, kFormHeight);
        if (settings.dmOrientation == platform::DMORIENT_LANDSCAPE) std::swap(width, length);
        settings.dmFields |= platform::DM_PAPERWIDTH | platform::DM_PAPERLENGTH;
        // No conversion: getLong gives 0.1 mm, as the record takes them.
        settings.dmPaperWidth = static_cast<std::int16_t>(width);
        settings.dmPaperLength = static_cast<std::int16_t>(length);
    }
    return settings;
}

DEVMODE withFormPaper(Job& job, DEVMODE settings) {
    DEVMODE form = formPaper(job);
    // Size code, width and length go together: one marked by the caller drops the three of the
    // form, else two sheets would mix. The orientation is weighed by itself, so a caller who names
    // only A4 still gets that of the form.
    for (const std::uint32_t fields : {kSizeFields, platform::DM_ORIENTATION})
        if (settings.dmFields & fields) form.dmFields &= ~fields;
    addSettings(form, settings);
    return settings;
}

std::int32_t openPrinter(Job& job) {
    if (job.printerName.empty()) job.printerName = defaultPrinterOf(job);
    if (job.printerName.empty()) return missingPrinter();
    const DEVMODE settings = printSettings(job);
    const platform::HDC dc =
        platform::CreateDC("WINSPOOL", job.printerName.c_str(), nullptr, &settings);
    if (!dc) return missingPrinter();
    job.paperInUse = settings;
    return setPrinterTarget(job, dc, true) ? kOk : kDeviceSetupFailed;
}

bool applyFormPaper(Job& job) {
    // What the caller's own context prints on is the caller's matter.
    if (!isPrinting(job) || !job.targetDcOwned) return true;
    const DEVMODE settings = printSettings(job);
    // Compares whole records, so a difference in an unmarked field resets too.
    if (job.paperInUse && std::memcmp(&*job.paperInUse, &settings, sizeof settings) == 0)
        return true;
    // Works only between pages. The old paperInUse stays on failure, so that the next call tries
    // again.
    if (!platform::ResetDC(job.view.targetDc, &settings)) return false;
    job.paperInUse = settings;
    // The handle is the same, but the new paper may have another printable area.
    return setPrinterTarget(job, job.view.targetDc, true);
}

}  // namespace ox
