// Papers by the codes of printer settings.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/print.h"
#include "platform/print/service_printers.h"

namespace platform::inline oxlayer {

struct SheetSize {  // 0.1 mm
    std::int32_t width = 0;
    std::int32_t height = 0;
};

// The sheet that the settings ask for, turned for landscape; A4 for what is not known.
SheetSize sheetOf(const DEVMODE& settings);
// The same as the printer's own driver has it, which differs by parts of a point.
struct OwnSheet {
    SheetSize inPrinter;  // where it may lie turned
    SheetPoints page;
};
// Nothing where the printer lacks that paper or does not tell.
std::optional<OwnSheet> ownSheet(const ServicePrinter& printer, const DEVMODE& settings);

// The standard name that print services know a sheet by as it lies in the printer.
std::string mediaName(const SheetSize& sheet);
// What the print service is asked for: the sheet as the printer lists it, or the default paper of
// one that lacks it, since some refuse all else. Where the printer does not tell, a paper with a
// standard name is upright.
SheetSize sheetInPrinter(const ServicePrinter& printer, const DEVMODE& settings);
// The same out of a tray. A queue without a driver takes a tray in this form only.
std::string mediaInTray(const SheetSize& sheet, const std::string& tray);

// A paper as people call it, in UTF-8; empty for a code without one.
std::string paperName(std::int16_t code);
std::vector<std::int16_t> knownPapers();

// The code for such a name, 0 for a size without one.
std::int16_t paperOfMedia(const std::string& media);
// Marks that paper in the settings, by its code or else by its size; A4 for a name without one.
void setPaper(const std::string& media, DEVMODE& settings);

}  // namespace platform::inline oxlayer
