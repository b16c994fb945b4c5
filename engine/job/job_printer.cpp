/*
 * Turns a request for a printer and its settings into the name and DEVMODE that a job prints with.
 * Before the document starts, choosePrinter lets findPrinter work out both without touching the
 * job, stores them as the printer's defaults if asked, and hands them to usePrinter, which opens
 * the printer. Once the document runs, the printer stays and only the settings text is merged in.
 * Chosen settings are laid over those read from the printer.
 */
#include "engine/job/job_printer.h"

#include <sys/stat.h>

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>
#include <vector>

#include "engine/form/file_lookup.h"
#include "engine/job/creation_error.h"
#include "engine/job/device_info.h"
#include "engine/job/job_context.h"
#include "engine/job/opened_printer.h"
#include "engine/job/page_cycle.h"
#include "engine/job/printer_settings.h"
#include "engine/job/settings.h"
#include "platform/files.h"

namespace ox {

namespace {

using platform::DEVMODE;

// No value means that the request's text is to be parsed as settings. Content handed over in the
// request wins over a file that the text names.
std::optional<std::vector<std::uint8_t>> readSettingsFile(const Job& job,
                                                          const PrinterRequest& request) {
    if (!request.file.empty()) return std::vector(request.file.begin(), request.file.end());
    if (job.parts) return std::nullopt;  // a document names no files here
    const std::string path = settingsFileOf(job, request.settings);
    return path.empty() ? std::nullopt : platform::readFile(path);
}

// The device name is taken from the very start of the file. The copy is bounded by the shorter of
// file and field, so a short file is not read past its end.
std::string deviceNameIn(const std::vector<std::uint8_t>& settingsFile) {
    DEVMODE named;
    std::memcpy(named.dmDeviceName, settingsFile.data(),
                std::min(settingsFile.size(), sizeof named.dmDeviceName));
    return platform::deviceNameOf(named);
}

// Takes settings text only, no file name. The base is what the printer reports now, not
// job.printerSettings, so choices of an earlier call are not carried over.
std::int32_t changeRunningPrinter(Job& job, std::string_view text) {
    if (text.empty()) return kOk;
    const std::optional<DEVMODE> chosen = parseDevModeText(text);
    if (!chosen) return kBadArgument;
    platform::PRINTER_INFO printer;
    if (!OpenedPrinter(job.printerName).read(printer)) return kPrinterSettings;
    applySettings(*chosen, printer.devMode);
    const auto before = std::exchange(job.printerSettings, printer.devMode);
    // An open page takes the paper at once, otherwise the form's paper is applied. Both read the
    // job, so the new settings must be in place before and are put back on failure.
    if (job.pageOpen ? takePaper(job) == kOk : applyFormPaper(job)) return kOk;
    job.printerSettings = before;
    return kPrinterSettings;
}

// XPS files have a printer of their own, whichever is named.
bool readPrinter(const Job& job, std::string_view wanted, std::string& name,
                 platform::PRINTER_INFO& printer) {
    name = wanted.empty() || job.xps.xpsOutput ? defaultPrinterOf(job) : std::string(wanted);
    return !name.empty() && OpenedPrinter(name).read(printer);
}

}  // namespace

std::string settingsFileOf(const Job& job, std::string_view settings) {
    if (settings.empty()) return {};
    const auto isFile = [](const std::string& name) {
        struct stat info {};
        return ::stat(platform::resolvePath(name).c_str(), &info) == 0 && S_ISREG(info.st_mode);
    };
    // The folder of forms comes before the name as given. A directory of that name does not count,
    // and the name is returned unresolved.
    for (std::string name : {fileInFolder(job.formFolder, settings), std::string(settings)})
        if (isFile(name)) return name;
    return {};
}

void namePrinter(Job& job, std::string printer) {
    job.printerName = std::move(printer);
    job.hasPaperOfPrinter = true;
}

const std::string& printerOf(const Job& job) {
    return job.printerName;
}

// Leaves the job alone, so it can be called just to show the outcome. The settings in chosen are
// filled in only on success, the name possibly before a failure.
std::int32_t findPrinter(const Job& job, const PrinterRequest& request, ChosenPrinter& chosen) {
    platform::PRINTER_INFO printer;
    if (!readPrinter(job, request.printer, chosen.name, printer)) return kNoPrinter;
    // Only the text is looked at here: a caller that passes nothing but file content must clear
    // needsSettings.
    if (request.settings.empty() && request.needsSettings) return kBadArgument;

    if (const auto file = readSettingsFile(job, request)) {
        const std::string own = deviceNameIn(*file);
        // With no printer asked for, the one named in the file replaces the default. If that one
        // cannot be read the result is kPrinterSettings, not kNoPrinter.
        if (request.printer.empty() && !job.xps.xpsOutput && !own.empty()) {
            if (!OpenedPrinter(own).read(printer)) return kPrinterSettings;
            chosen.name = own;
        }
        // A file that cannot be applied is no error: an empty choice is applied in its place.
        if (!applySettingsFile(*file, printer.devMode)) applySettings({}, printer.devMode);
    } else {
        const std::optional<DEVMODE> settings = parseDevModeText(request.settings);
        if (!settings) return kBadArgument;
        applySettings(*settings, printer.devMode);
    }
    chosen.settings = printer.devMode;
    return kOk;
}

std::int32_t usePrinter(Job& job, const ChosenPrinter& chosen) {
    job.printerName = chosen.name;
    const auto before = std::exchange(job.printerSettings, chosen.settings);
    const std::int32_t result = openPrinter(job);
    // The former settings return only when no printer or no device context was to be had; with
    // other results the chosen ones stay.
    if (result == kNoPrinterDc || result == kNoPrinter) job.printerSettings = before;
    return result;
}

std::int32_t choosePrinter(Job& job, const PrinterRequest& request) {
    if (!isPrinting(job)) return kOk;
    if (job.document.documentStarted) {
        platform::PRINTER_INFO printer;
        // The requested printer matters here only while the job has no name yet; a name that it
        // has is kept.
        if (job.printerName.empty() && !readPrinter(job, request.printer, job.printerName, printer))
            return kNoPrinter;
        return changeRunningPrinter(job, request.settings);
    }
    ChosenPrinter chosen;
    if (const std::int32_t error = findPrinter(job, request, chosen)) return error;
    // The job prints with the settings also where they cannot be kept.
    if (request.changesDefaults && !storePrinterSettings(chosen.name, chosen.settings))
        publishSystemError();
    return usePrinter(job, chosen);
}

std::int32_t adoptPrinter(Job& job, platform::HDC dc, const std::string& printer,
                          const DEVMODE& settings) {
    job.printerName = printer;
    job.printerSettings = settings;
    // The paper noted so far is dropped before the new context becomes the target.
    job.paperInUse.reset();
    return setPrinterTarget(job, dc, true) ? kOk : kDeviceSetupFailed;
}

bool storePrinterSettings(const std::string& name, const DEVMODE& settings) {
    const OpenedPrinter printer(name);
    platform::PRINTER_INFO info;
    if (!printer.read(info)) return false;
    // The whole record is read first and only its settings are replaced, so the rest goes back to
    // the printer as it was.
    info.devMode = settings;
    return printer.write(info);
}

}  // namespace ox
