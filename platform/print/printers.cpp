/*
 * Joins the queues of the print service and two built-in file printers into one list, and works
 * out the settings of each. Settings come in layers: factory values from the printer's facts, then
 * what this user stored in the registry, then what a caller passes, each laid over the one before
 * by its field bits. Names are UTF-8 inside Printer and in registry keys, and cp932 in the details
 * handed out. A failed search leaves its reason as the last error.
 */
#include "platform/print/printers.h"

#include <algorithm>
#include <charconv>
#include <cstring>

#include "platform/codepage.h"
#include "platform/print/paper.h"
#include "platform/registry.h"

namespace platform::inline oxlayer {

namespace {

constexpr std::uint32_t kInvalidPrinterName = 1801;
constexpr std::string_view kPdfPrinter = "OxelReport PDF";
constexpr std::string_view kXpsPrinter = "Microsoft XPS Document Writer";

Printer builtIn(Printer::Kind kind) {
    Printer printer;
    printer.kind = kind;
    printer.facts.name = kind == Printer::Kind::Pdf ? kPdfPrinter : kXpsPrinter;
    printer.facts.colour = true;
    printer.facts.maxCopies = kMostCopies;
    return printer;
}

// Only the exact text 0 turns them off: a missing setting, an empty one or "false" leaves them on.
bool hasBuiltIn() {
    const auto value = layerSetting("Printing", "BuiltInPrinter");
    return !value || *value != "0";
}

template <std::size_t N>
void copyText(char (&field)[N], std::string_view text) {
    // Text of N bytes or more is cut to N - 1, so a zero always ends it. The rest is cleared
    // because settings are compared and stored byte by byte.
    const std::size_t length = std::min(text.size(), N - 1);
    std::memcpy(field, text.data(), length);
    std::memset(field + length, 0, N - length);
}

DEVMODE factorySettings(const Printer& printer) {
    DEVMODE settings;
    copyText(settings.dmDeviceName, cp932FromUtf8(printer.facts.name));
    settings.dmFields = DM_ORIENTATION | DM_SCALE | DM_COPIES | DM_DEFAULTSOURCE | DM_PRINTQUALITY |
                        DM_COLOR | DM_DUPLEX | DM_YRESOLUTION | DM_COLLATE;
    setPaper(printer.facts.media, settings);
    settings.dmOrientation = DMORIENT_PORTRAIT;
    settings.dmScale = 100;
    settings.dmCopies = 1;
    settings.dmDefaultSource = 7;  // the printer chooses
    settings.dmPrintQuality = static_cast<std::int16_t>(printer.facts.resolution);
    const bool coloured = printer.facts.colour && !printer.facts.grey;
    settings.dmColor = coloured ? DMCOLOR_COLOR : DMCOLOR_MONOCHROME;
    settings.dmDuplex = printer.facts.sides;
    settings.dmYResolution = settings.dmPrintQuality;
    // Who reads a file wants the whole document again.
    settings.dmCollate = printer.kind != Printer::Kind::Service;
    return settings;
}

std::string settingsKey(const Printer& printer) {
    return "Software\\Oxel\\Printers\\" + printer.facts.name;
}

std::string hexText(const DEVMODE& settings) {
    constexpr char kDigits[] = "0123456789abcdef";
    std::string text;
    for (std::size_t i = 0; i < sizeof settings; ++i) {
        const unsigned char byte = reinterpret_cast<const unsigned char*>(&settings)[i];
        text += kDigits[byte >> 4];
        text += kDigits[byte & 15];
    }
    return text;
}

bool readHex(std::string_view text, DEVMODE& settings) {
    if (text.size() != 2 * sizeof settings) return false;
    for (std::size_t i = 0; i < sizeof settings; ++i) {
        const char* digits = text.data() + 2 * i;
        auto& byte = reinterpret_cast<unsigned char*>(&settings)[i];
        // Both characters must be digits: for "2g" the parse stops after the 2 and the text is
        // refused. Earlier bytes are overwritten by then, so a caller must drop the settings on
        // false.
        if (std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2) return false;
    }
    return settings.dmSize == DEVMODE().dmSize && settings.dmDriverExtra == DEVMODE().dmDriverExtra;
}

// Fields marked in given replace those of base, the rest stay: if given marks only DM_COPIES with
// 2, base keeps its paper and gets 2 copies.
void overlay(DEVMODE& base, const DEVMODE& given) {
    struct Field {
        std::uint32_t bit;
        std::int16_t DEVMODE::*value;
    };
    // A field needs a row here to be carried over. The marks are merged for all bits, so without a
    // row base would claim a value it never got.
    constexpr Field kFields[] = {
        {DM_ORIENTATION, &DEVMODE::dmOrientation},
        {DM_PAPERSIZE, &DEVMODE::dmPaperSize},
        {DM_PAPERLENGTH, &DEVMODE::dmPaperLength},
        {DM_PAPERWIDTH, &DEVMODE::dmPaperWidth},
        {DM_SCALE, &DEVMODE::dmScale},
        {DM_COPIES, &DEVMODE::dmCopies},
        {DM_DEFAULTSOURCE, &DEVMODE::dmDefaultSource},
        {DM_PRINTQUALITY, &DEVMODE::dmPrintQuality},
        {DM_COLOR, &DEVMODE::dmColor},
        {DM_DUPLEX, &DEVMODE::dmDuplex},
        {DM_YRESOLUTION, &DEVMODE::dmYResolution},
        {DM_TTOPTION, &DEVMODE::dmTTOption},
        {DM_COLLATE, &DEVMODE::dmCollate},
    };
    // The lengths before belong to the paper before.
    if (given.dmFields & DM_PAPERSIZE && given.dmPaperSize != DMPAPER_USER)
        base.dmFields &= ~(DM_PAPERLENGTH | DM_PAPERWIDTH);
    for (const Field& field : kFields)
        if (given.dmFields & field.bit) base.*field.value = given.*field.value;
    // A size without a paper means that size.
    const bool sized = given.dmFields & (DM_PAPERLENGTH | DM_PAPERWIDTH);
    if (sized && !(given.dmFields & DM_PAPERSIZE)) base.dmPaperSize = DMPAPER_USER;
    // Comes after the length marks were cleared, so a paper given together with its own lengths
    // gets them marked again.
    base.dmFields |= given.dmFields;
    std::memcpy(base.dmOptions, given.dmOptions, sizeof base.dmOptions);
}

// What the user chose for good; the rest follows the printer.
DEVMODE ownSettings(const Printer& printer) {
    DEVMODE stored;
    const auto text = registryValue(HKEY_CURRENT_USER, settingsKey(printer), "Settings");
    // Missing or damaged text gives a fresh DEVMODE, not the half-read one.
    return text && readHex(*text, stored) ? stored : DEVMODE();
}

DEVMODE storedSettings(const Printer& printer) {
    DEVMODE settings = factorySettings(printer);
    overlay(settings, ownSettings(printer));
    return settings;
}

}  // namespace

// Queues of the service come first, so findPrinter prefers a queue named like the built-in XPS
// printer to that printer.
std::vector<Printer> installedPrinters() {
    std::vector<Printer> printers;
    const auto service = servicePrinters();
    for (const ServicePrinter& facts : service->printers)
        printers.push_back({Printer::Kind::Service, facts});
    if (hasBuiltIn())
        for (const auto kind : {Printer::Kind::Pdf, Printer::Kind::Xps})
            printers.push_back(builtIn(kind));
    return printers;
}

// The name may be UTF-8 or cp932, in upper or lower case. The built-in PDF printer is matched
// first and hides a queue of the same name. The search is repeated for as long as
// forgetServicePrinters returns true.
std::optional<Printer> findPrinter(std::string_view name) {
    const std::string wanted = lowered(name.empty() ? defaultPrinterName() : std::string(name));
    // The service cannot have such a name, and nobody has to ask it.
    if (hasBuiltIn() && wanted == lowered(std::string(kPdfPrinter)))
        return builtIn(Printer::Kind::Pdf);
    // It may have been set up since the service was last asked.
    for (bool again = !wanted.empty(); again; again = forgetServicePrinters())
        for (const Printer& printer : installedPrinters())
            if (lowered(printer.facts.name) == wanted ||
                lowered(cp932FromUtf8(printer.facts.name)) == wanted)
                return printer;
    SetLastError(servicePrinters()->answered ? kInvalidPrinterName : RPC_S_SERVER_UNAVAILABLE);
    return std::nullopt;
}

// Takes the first of three: the DefaultPrinter setting, the service's default, the built-in PDF
// printer. The last one counts only if the service answered without naming a default. An empty
// result comes with the last error set.
std::string defaultPrinterName() {
    if (const auto chosen = layerSetting("Printing", "DefaultPrinter"); chosen && !chosen->empty())
        return cp932FromUtf8(*chosen);
    const auto service = servicePrinters();
    if (!service->defaultName.empty()) return cp932FromUtf8(service->defaultName);
    // What is meant for paper must not end up in a file because the service is away for a moment.
    if (service->answered && hasBuiltIn()) return std::string(kPdfPrinter);
    SetLastError(service->answered ? kInvalidPrinterName : RPC_S_SERVER_UNAVAILABLE);
    return {};
}

std::string measuringPrinterName() {
    return hasBuiltIn() ? std::string(kPdfPrinter) : defaultPrinterName();
}

DEVMODE completeSettings(const Printer& printer, const DEVMODE* given) {
    DEVMODE settings = storedSettings(printer);
    if (given) overlay(settings, *given);
    return settings;
}

PRINTER_INFO printerInfo(const Printer& printer) {
    const std::string key = settingsKey(printer);
    const auto stored = [&](const char* name) {
        return registryValue(HKEY_CURRENT_USER, key, name).value_or("");
    };
    PRINTER_INFO info;
    info.pServerName = cp932FromUtf8(printer.facts.server);
    info.pPrinterName = cp932FromUtf8(printer.facts.name);
    info.pPortName = "Ne00:";
    info.pDriverName = "winspool";
    info.devMode = storedSettings(printer);
    info.pPrintProcessor = stored("PrintProcessor");
    if (info.pPrintProcessor.empty()) info.pPrintProcessor = kPrintProcessor;
    info.pDatatype = stored("Datatype");
    if (info.pDatatype.empty()) info.pDatatype = "RAW";
    const std::string attributes = stored("Attributes");
    // Text that is no number leaves Attributes as PRINTER_INFO made it.
    std::from_chars(attributes.data(), attributes.data() + attributes.size(), info.Attributes);
    return info;
}

bool storePrinterInfo(const Printer& printer, const PRINTER_INFO& info) {
    const PRINTER_INFO old = printerInfo(printer);
    DEVMODE own = ownSettings(printer);
    const std::string ownBefore = hexText(own);
    // Handing back unchanged what printerInfo gave must not store the factory values, or they
    // would no longer follow the printer. On any difference all marked fields of info.devMode
    // become the user's own.
    if (std::memcmp(&old.devMode, &info.devMode, sizeof own) != 0) overlay(own, info.devMode);
    const std::string key = settingsKey(printer);
    const auto store = [&](const char* name, const std::string& before, const std::string& now) {
        return before == now || setRegistryValue(HKEY_CURRENT_USER, key, name, now);
    };
    // Only differing values are written, so an untouched "RAW" stays a default. The first failed
    // write ends the chain: earlier ones are kept, later ones not tried.
    return store("Settings", ownBefore, hexText(own)) &&
           store("PrintProcessor", old.pPrintProcessor, info.pPrintProcessor) &&
           store("Datatype", old.pDatatype, info.pDatatype) &&
           store("Attributes", std::to_string(old.Attributes), std::to_string(info.Attributes));
}

bool keepsPrinted(const Printer& printer) {
    return printerInfo(printer).Attributes & PRINTER_ATTRIBUTE_KEEPPRINTEDJOBS;
}

}  // namespace platform::inline oxlayer
