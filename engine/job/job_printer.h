// The choice of a job's printer and of its settings: paper, tray and copies.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/job/target_printer.h"
#include "platform/print.h"

namespace ox {

struct Job;

struct PrinterRequest {
    std::string_view printer;   // empty: that of the settings file, else the default one
    std::string_view settings;  // a text as of parseDevModeText, or the name of a settings file
    std::span<const std::uint8_t> file;  // the content of a settings file, in place of both
    bool changesDefaults = false;        // the settings become those of the printer, for everybody
    bool needsSettings = true;           // else an empty text stands for the printer's own
};

// The settings file that a request's text names, in the folder of forms or as it is called. Empty
// when it names none.
std::string settingsFileOf(const Job&, std::string_view settings);

// By its name alone; it is opened when the document starts. The paper is then its own, whatever the
// forms have.
void namePrinter(Job&, std::string printer);
const std::string& printerOf(const Job&);

// While a document runs only the settings count, from the next page on. kBadArgument for settings
// that are neither text nor file, kNoPrinter, kPrinterSettings, kNoPrinterDc, kDeviceSetupFailed:
// the job then prints as before. Jobs without a printer take no notice.
std::int32_t choosePrinter(Job&, const PrinterRequest&);

// What such a request comes to before the document starts, for callers that show it first.
struct ChosenPrinter {
    std::string name;
    platform::DEVMODE settings;  // its own, and over them those that were chosen, which are marked
};
std::int32_t findPrinter(const Job&, const PrinterRequest&, ChosenPrinter&);
std::int32_t usePrinter(Job&, const ChosenPrinter&);

// A printer context that a dialog made with these settings; those that are marked were chosen.
std::int32_t adoptPrinter(Job&, platform::HDC dc, const std::string& printer,
                          const platform::DEVMODE& settings);

// Makes the marked settings the printer's own: its paper is then that of documents without a form.
// False when the system refuses.
bool storePrinterSettings(const std::string& printer, const platform::DEVMODE& settings);

}  // namespace ox
