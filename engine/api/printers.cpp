/*
 * Reads and changes the properties of printers by number and lets the user edit a settings file. A
 * change reads the whole PRINTER_INFO, alters one field or attribute and writes it all back, so
 * the rest stays as it was. The numbered settings rest on tables that getPrinterNumber and
 * setPrinterNumber share, so both translate a value alike. Lists are gathered into vectors and
 * joined with commas.
 */
#include "engine/api/printers.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "engine/form/error_codes.h"
#include "engine/job/creation_error.h"
#include "engine/job/opened_printer.h"
#include "engine/job/printer_settings.h"
#include "platform/files.h"
#include "platform/print.h"

namespace ox {

namespace {

using platform::PRINTER_INFO;

std::string joined(const std::vector<std::string>& items) {
    std::string text;
    for (const std::string& item : items) {
        if (!text.empty()) text += ',';
        text += item;
    }
    return text;
}

// Publishes the system error when the printer did not open. The answer is that of read, which is
// called even without a handle.
bool open(const OpenedPrinter& printer, PRINTER_INFO& info) {
    if (!printer.handle()) publishSystemError();
    return printer.read(info);
}

bool lacksPrinter(const std::string& name) {
    return name.empty() && platform::defaultPrinterName().empty();
}

// One reader for all texts that are a plain field of PRINTER_INFO; the caller names the field. On
// an error text stays as it was.
std::int32_t readText(const std::string& name, std::string PRINTER_INFO::*field,
                      std::string& text) {
    if (lacksPrinter(name)) return kNoDefaultPrinter;
    PRINTER_INFO info;
    if (!open(OpenedPrinter(name), info)) return kPrinterUnreadable;
    text = info.*field;
    return kOk;
}

bool listPrinters(std::vector<PRINTER_INFO>& printers) {
    // Printers installed on this machine and connections to those of others.
    return platform::EnumPrinters(platform::PRINTER_ENUM_LOCAL | platform::PRINTER_ENUM_CONNECTIONS,
                                  printers);
}

std::int32_t listServers(std::string& text) {
    std::vector<PRINTER_INFO> printers;
    if (!listPrinters(printers)) return kNoPrinters;
    std::vector<std::string> servers;
    // Each server is listed once, in the order in which its first printer appears. Printers
    // without a server name are left out, so a machine that has no others gives an empty text and
    // kOk.
    for (const PRINTER_INFO& printer : printers)
        if (!printer.pServerName.empty() &&
            std::find(servers.begin(), servers.end(), printer.pServerName) == servers.end())
            servers.push_back(printer.pServerName);
    text = joined(servers);
    return kOk;
}

std::int32_t listProcessors(const std::string& server, std::string& text) {
    std::vector<std::string> processors;
    if (!platform::EnumPrintProcessors(server.c_str(), processors)) return kPrinterUnreadable;
    text = joined(processors);
    return kOk;
}

std::int32_t listDatatypes(std::string_view serverAndProcessor, std::string& text) {
    // Two statements, because the order in which arguments of a single call are evaluated is not
    // fixed, and the server must be taken first.
    const std::string server = nextItem(serverAndProcessor);
    const std::string processor = nextItem(serverAndProcessor);
    std::vector<std::string> datatypes;
    if (!platform::EnumPrintProcessorDatatypes(server.c_str(), processor.c_str(), datatypes))
        return kPrinterUnreadable;
    text = joined(datatypes);
    return kOk;
}

constexpr std::int32_t kSpooling = 1;

// The settings that are one attribute of the printer, from number 2 on.
struct Switch {
    std::uint32_t attribute;
    // False where the attribute switches the setting off: setting 5 is on while RAW_ONLY is clear.
    bool onWhenSet;
};
// The place in the table fixes the number of the setting, id minus 2, so a new entry belongs at
// the end. kLastSwitch follows from the size, now 1 + 4 = 5.
constexpr Switch kSwitches[] = {{platform::PRINTER_ATTRIBUTE_ENABLE_DEVQ, true},
                                {platform::PRINTER_ATTRIBUTE_DO_COMPLETE_FIRST, true},
                                {platform::PRINTER_ATTRIBUTE_KEEPPRINTEDJOBS, true},
                                {platform::PRINTER_ATTRIBUTE_RAW_ONLY, false}};
constexpr std::int32_t kLastSwitch = kSpooling + std::int32_t{std::size(kSwitches)};

constexpr std::uint32_t kDirect = platform::PRINTER_ATTRIBUTE_DIRECT;
constexpr std::uint32_t kQueued = platform::PRINTER_ATTRIBUTE_QUEUED;
// By the value of the spooling setting, from 1.
constexpr std::uint32_t kSpoolingAttributes[] = {kDirect, 0, kQueued};

// Unlike the texts, the numbers need a printer name; an empty one is refused even if there is a
// default printer.
bool isKnownNumber(const std::string& printer, std::int32_t id) {
    return !printer.empty() && id >= kSpooling && id <= kLastSwitch;
}

}  // namespace

std::int32_t getPrinterText(const std::string& name, std::int32_t id, std::string& text) {
    // The name is a printer for 1 to 3, a server for 5 and "server,processor" for 6; 4 does not
    // use it. So the check for a default printer is left to readText.
    switch (id) {
        case 1:
            return readText(name, &PRINTER_INFO::pServerName, text);
        case 2:
            return readText(name, &PRINTER_INFO::pPrintProcessor, text);
        case 3:
            return readText(name, &PRINTER_INFO::pDatatype, text);
        case 4:
            return listServers(text);
        case 5:
            return listProcessors(name, text);
        case 6:
            return listDatatypes(name, text);
        default:
            return kBadArgument;
    }
}

std::int32_t setPrinterText(const std::string& name, std::int32_t id, std::string_view text) {
    // Of the six texts these two can be set. They are fields of the printer itself.
    if (id != 2 && id != 3) return kBadArgument;
    if (lacksPrinter(name)) return kNoDefaultPrinter;
    const OpenedPrinter printer(name);
    PRINTER_INFO info;
    if (!open(printer, info)) return kPrinterUnreadable;
    (id == 2 ? info.pPrintProcessor : info.pDatatype) = text;
    return printer.write(info) ? kOk : kPrinterRefused;
}

std::int32_t getPrinterNumber(const std::string& name, std::int32_t id) {
    if (!isKnownNumber(name, id)) return kBadArgument;
    PRINTER_INFO info;
    if (!open(OpenedPrinter(name), info)) return kPrinterUnreadable;
    // The direct bit is asked first and wins if both are set. With neither bit the answer is 2,
    // which matches the 0 in kSpoolingAttributes.
    if (id == kSpooling) return info.Attributes & kDirect ? 1 : info.Attributes & kQueued ? 3 : 2;
    const Switch& item = kSwitches[id - kSpooling - 1];
    // With RAW_ONLY set, setting 5 compares true with false and gives 0.
    return ((info.Attributes & item.attribute) != 0) == item.onWhenSet ? 1 : 0;
}

std::int32_t setPrinterNumber(const std::string& name, std::int32_t id, std::int32_t value) {
    if (!isKnownNumber(name, id)) return kBadArgument;
    const bool isSpooling = id == kSpooling;
    // These limits also keep value - 1 inside the three entries of kSpoolingAttributes.
    if (value < (isSpooling ? 1 : 0) || value > (isSpooling ? 3 : 1)) return kBadArgument;
    const OpenedPrinter printer(name);
    PRINTER_INFO info;
    if (!open(printer, info)) return kPrinterUnreadable;
    if (isSpooling) {
        // Both bits are cleared first, since they stand for one choice: going from 1 to 3 drops
        // kDirect and sets kQueued.
        info.Attributes = (info.Attributes & ~(kDirect | kQueued)) | kSpoolingAttributes[value - 1];
    } else {
        const Switch& item = kSwitches[id - kSpooling - 1];
        // Cleared first and then set where needed. For setting 5 a value of 1 leaves RAW_ONLY
        // clear, and 0 sets it.
        info.Attributes &= ~item.attribute;
        if ((value == 1) == item.onWhenSet) info.Attributes |= item.attribute;
    }
    return printer.write(info) ? kOk : kPrinterRefused;
}

std::int32_t getPrinterNames(std::string& names) {
    std::vector<PRINTER_INFO> printers;
    // An empty list is an error here, while listServers answers kOk.
    if (!listPrinters(printers) || printers.empty()) return kNoPrinters;
    std::vector<std::string> list;
    for (PRINTER_INFO& printer : printers) list.push_back(std::move(printer.pPrinterName));
    names = joined(list);
    return kOk;
}

std::int32_t getPrinterSettings(const std::string& name, std::string& text) {
    PRINTER_INFO info;
    // Does not go through open, so a failure is not published; a printer that does not open and
    // one that cannot be read give the same code.
    if (!OpenedPrinter(name).read(info)) return kNoPrinterSettings;
    text = devModeText(info.devMode);
    return kOk;
}

std::int32_t makeSettingsFile(const std::string& name, std::string_view path) {
    if (name.empty() || path.empty()) return kBadArgument;
    const OpenedPrinter printer(name);
    if (!printer.handle()) return kCannotOpenPrinter;
    platform::DEVMODE settings;
    // The dialog is shown and its result written into settings. Without DM_IN_BUFFER it starts
    // from the printer's own settings and does not read the buffer, which is not filled yet.
    std::uint32_t mode = platform::DM_IN_PROMPT | platform::DM_OUT_BUFFER;
    // A file of another length, or one that applySettingsFile refuses, is not used as a start, but
    // it is still replaced once the user agrees.
    if (platform::fileLength(path) == sizeof settings)
        if (const auto saved = platform::readFile(path);
            saved && applySettingsFile(*saved, settings))
            mode |= platform::DM_IN_BUFFER;
    // Any answer but IDOK, a failure included, counts as cancelled.
    if (platform::DocumentProperties(0, printer.handle(), &settings, &settings, mode) !=
        platform::IDOK)
        return kSettingsCancelled;
    // Opened after the dialog, so that cancelling leaves the old file alone. Success takes both
    // the write and the commit.
    platform::FileReplacer file(platform::resolvePath(path));
    if (!file) return kCannotCreateFile;
    return file.write(&settings, sizeof settings) && file.commit() ? 1 : kCannotWriteFile;
}

}  // namespace ox
