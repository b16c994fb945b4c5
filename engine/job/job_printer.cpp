#include "engine/job/job_printer.h"

#include <sys/stat.h>

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>
#include <vector>

#include "engine/form/file_lookup.h"
#include "engine/job/device_info.h"
#include "engine/job/job_context.h"
#include "engine/job/open_error.h"
#include "engine/job/opened_printer.h"
#include "engine/job/page_cycle.h"
#include "engine/job/printer_settings.h"
#include "engine/job/settings.h"
#include "platform/files.h"

namespace ox {

namespace {

using platform::DEVMODE;

constexpr const char* kXpsPrinter = "Microsoft XPS Document Writer";
constexpr std::uint32_t kSizeFields =
    platform::DM_PAPERSIZE | platform::DM_PAPERWIDTH | platform::DM_PAPERLENGTH;

std::string defaultPrinterOf(const Job& job) {
    if (!job.xps.xpsOutput) return platform::defaultPrinterName();
    return job.xps.xpsDriver.empty() ? kXpsPrinter : job.xps.xpsDriver;
}

// What the caller chose, over the paper of the form, over the printer's own settings.
DEVMODE printSettings(Job& job) {
    if (!job.printerSettings) {
        platform::PRINTER_INFO printer;
        OpenedPrinter(job.printerName).read(printer);
        printer.devMode.dmFields = 0;
        job.printerSettings = printer.devMode;
    }
    return withFormPaper(job, *job.printerSettings);
}

// A document without a form has the paper given at creation. Where none is given a printer takes
// its own, a document file A4.
DEVMODE createdPaper(const Job& job) {
    const auto tenthMm = [](std::int32_t size) {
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
        if (job.createWidth > job.createHeight)
            settings.dmOrientation = platform::DMORIENT_LANDSCAPE;
        settings.dmPaperSize = platform::DMPAPER_USER;
        settings.dmPaperWidth = tenthMm(shorter);
        settings.dmPaperLength = tenthMm(longer);
    }
    return settings;
}

std::optional<std::vector<std::uint8_t>> readSettingsFile(const Job& job,
                                                          const PrinterRequest& request) {
    if (!request.file.empty()) return std::vector(request.file.begin(), request.file.end());
    if (job.parts) return std::nullopt;  // a document names no files here
    const std::string path = settingsFileOf(job, request.settings);
    return path.empty() ? std::nullopt : platform::readFile(path);
}

std::string deviceNameIn(const std::vector<std::uint8_t>& settingsFile) {
    DEVMODE named;
    std::memcpy(named.dmDeviceName, settingsFile.data(),
                std::min(settingsFile.size(), sizeof named.dmDeviceName));
    return platform::deviceNameOf(named);
}

std::int32_t changeRunningPrinter(Job& job, std::string_view text) {
    if (text.empty()) return kOk;
    const std::optional<DEVMODE> chosen = parseDevModeText(text);
    if (!chosen) return kBadArgument;
    platform::PRINTER_INFO printer;
    if (!OpenedPrinter(job.printerName).read(printer)) return kPrinterSettings;
    applySettings(*chosen, printer.devMode);
    const auto before = std::exchange(job.printerSettings, printer.devMode);
    if (job.pageOpen ? takePaper(job) == kOk : applyFormPaper(job)) return kOk;
    job.printerSettings = before;
    return kPrinterSettings;
}

bool readPrinter(const Job& job, std::string_view wanted, std::string& name,
                 platform::PRINTER_INFO& printer) {
    name = wanted.empty() ? defaultPrinterOf(job) : std::string(wanted);
    return !name.empty() && OpenedPrinter(name).read(printer);
}

std::int32_t missingPrinter() {
    return platform::GetLastError() == platform::RPC_S_SERVER_UNAVAILABLE
               ? std::int32_t{kNoPrinter}
               : std::int32_t{kNoPrinterDc};
}

}  // namespace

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
        settings.dmPaperWidth = static_cast<std::int16_t>(width);
        settings.dmPaperLength = static_cast<std::int16_t>(length);
    }
    return settings;
}

DEVMODE withFormPaper(Job& job, DEVMODE settings) {
    DEVMODE form = formPaper(job);
    for (const std::uint32_t fields : {kSizeFields, platform::DM_ORIENTATION})
        if (settings.dmFields & fields) form.dmFields &= ~fields;
    addSettings(form, settings);
    return settings;
}

std::string settingsFileOf(const Job& job, std::string_view settings) {
    if (settings.empty()) return {};
    const auto isFile = [](const std::string& name) {
        struct stat info {};
        return ::stat(platform::resolvePath(name).c_str(), &info) == 0 && S_ISREG(info.st_mode);
    };
    for (std::string name : {fileInFolder(job.formFolder, settings), std::string(settings)})
        if (isFile(name)) return name;
    return {};
}

void namePrinter(Job& job, std::string printer) {
    job.printerName = std::move(printer);
}

const std::string& printerOf(const Job& job) {
    return job.printerName;
}

bool isPrinting(const Job& job) {
    return job.outputKind == OutputKind::kPrinter;
}

std::int32_t findPrinter(const Job& job, const PrinterRequest& request, ChosenPrinter& chosen) {
    platform::PRINTER_INFO printer;
    if (!readPrinter(job, request.printer, chosen.name, printer)) return kNoPrinter;
    if (request.settings.empty() && request.needsSettings) return kBadArgument;

    if (const auto file = readSettingsFile(job, request)) {
        if (const std::string own = deviceNameIn(*file); request.printer.empty() && !own.empty()) {
            if (!OpenedPrinter(own).read(printer)) return kPrinterSettings;
            chosen.name = own;
        }
        if (!applySettingsFile(*file, printer.devMode)) printer.devMode.dmFields = 0;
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
    if (result == kNoPrinterDc || result == kNoPrinter) job.printerSettings = before;
    return result;
}

std::int32_t choosePrinter(Job& job, const PrinterRequest& request) {
    if (!isPrinting(job)) return kOk;
    if (job.document.documentStarted) {
        platform::PRINTER_INFO printer;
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

std::int32_t adoptPrinter(Job& job, platform::HDC dc, const std::string& printer,
                          const DEVMODE& settings) {
    job.printerName = printer;
    job.printerSettings = settings;
    job.paperInUse.reset();
    return setPrinterTarget(job, dc, true) ? kOk : kDeviceSetupFailed;
}

bool applyFormPaper(Job& job) {
    // What the caller's own context prints on is the caller's matter.
    if (!isPrinting(job) || !job.targetDcOwned) return true;
    const DEVMODE settings = printSettings(job);
    if (job.paperInUse && std::memcmp(&*job.paperInUse, &settings, sizeof settings) == 0)
        return true;
    if (!platform::ResetDC(job.view.targetDc, &settings)) return false;
    job.paperInUse = settings;
    return setPrinterTarget(job, job.view.targetDc, true);
}

bool storePrinterSettings(const std::string& name, const DEVMODE& settings) {
    const OpenedPrinter printer(name);
    platform::PRINTER_INFO info;
    if (!printer.read(info)) return false;
    info.devMode = settings;
    return printer.write(info);
}

}  // namespace ox
