// The printers of this machine behind the public calls.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/print.h"
#include "platform/print/service_printers.h"

namespace platform::inline oxlayer {

constexpr std::int32_t kMostCopies = 999;  // that one of our own makes

struct Printer {
    enum class Kind {
        Service,  // a queue of the print service
        Pdf,      // the built-in one: a PDF file for each document
        Xps,      // the same for documents that go to a file as XPS
    };
    Kind kind = Kind::Pdf;
    ServicePrinter facts;  // with the name in UTF-8
};

std::vector<Printer> installedPrinters();
// The default printer for an empty name.
std::optional<Printer> findPrinter(std::string_view name);

PRINTER_INFO printerInfo(const Printer& printer);
bool storePrinterInfo(const Printer& printer, const PRINTER_INFO& info);
// Whether documents stay in its queue after they have printed.
bool keepsPrinted(const Printer& printer);

// The printer's stored settings with the marked fields of `given` in their place.
DEVMODE completeSettings(const Printer& printer, const DEVMODE* given);

constexpr char kPrintProcessor[] = "winprint";

}  // namespace platform::inline oxlayer
