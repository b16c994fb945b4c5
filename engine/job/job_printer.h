// The printer of a job: which one, and with which paper, tray and copies. The paper of the form
// counts unless the caller chose another.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "platform/print.h"

namespace ox {

struct Job;

struct PrinterRequest {
    std::string_view printer;   // empty: the default one
    std::string_view settings;  // a text as of parseDevModeText, or the name of a settings file
    std::span<const std::uint8_t> file;  // the content of a settings file, in place of both
    bool changesDefaults = false;        // the settings become those of the printer, for everybody
    bool needsSettings = true;           // else an empty text stands for the printer's own
};

// The settings file that a request's text names, in the folder of forms or as it is called. Empty
// when it names none.
std::string settingsFileOf(const Job&, std::string_view settings);

// By its name alone; it is opened when the document starts.
void namePrinter(Job&, std::string printer);
const std::string& printerOf(const Job&);

// The others have no printer to choose.
bool isPrinting(const Job&);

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

// The settings of a page: where they choose no paper, that of the form.
platform::DEVMODE withFormPaper(Job&, platform::DEVMODE settings);

// The target of a job that starts printing without one.
std::int32_t openPrinter(Job&);

// A printer context that a dialog made with these settings; those that are marked were chosen.
std::int32_t adoptPrinter(Job&, platform::HDC dc, const std::string& printer,
                          const platform::DEVMODE& settings);

// For the next pages in the paper of the loaded form. False when the printer refuses.
bool applyFormPaper(Job&);

// Paper and orientation of the form as printers take them; nothing marked when it does not say.
platform::DEVMODE formPaper(Job&);

// Makes the settings the printer's own. False when the system refuses.
bool storePrinterSettings(const std::string& printer, const platform::DEVMODE& settings);

}  // namespace ox
