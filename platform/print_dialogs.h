// Print dialogs, shown by the handlers of a host program, else by the dialog program where there is
// a display. Without one, every call returns at once and counts as cancelled.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "platform/handler_slot.h"
#include "platform/print.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

constexpr std::uint32_t PD_PAGENUMS = 0x2;
constexpr std::uint32_t PD_NOSELECTION = 0x4;
constexpr std::uint32_t PD_NOPAGENUMS = 0x8;
constexpr std::uint32_t PD_COLLATE = 0x10;
constexpr std::uint32_t PD_PRINTSETUP = 0x40;
constexpr std::uint32_t PD_RETURNDC = 0x100;
constexpr std::uint32_t PD_HIDEPRINTTOFILE = 0x100000;

struct PRINTDLG {
    HWND hwndOwner = 0;
    bool hasDevMode = false;  // in: start from devMode; out: true after success
    DEVMODE devMode;
    std::string deviceName;  // the chosen printer, in place of a names block
    HDC hDC = 0;             // out, with PD_RETURNDC: the caller deletes it
    std::uint32_t Flags = 0;
    std::uint16_t nFromPage = 0;
    std::uint16_t nToPage = 0;
    std::uint16_t nMinPage = 0;
    std::uint16_t nMaxPage = 0;
    std::uint16_t nCopies = 1;  // out: what the caller has to print itself
};

constexpr std::uint32_t PDERR_NODEVICES = 0x1007;
constexpr std::uint32_t PDERR_PRINTERNOTFOUND = 0x100B;

bool PrintDlg(PRINTDLG& dialog);
std::uint32_t CommDlgExtendedError();  // of this thread's last dialog; 0 after a cancel

// Shows the dialog for the printer and settings that it finds filled in, changes them to the user's
// choice, nCopies to all copies, and answers true, or false for a cancel. The device context is
// made afterwards.
using PrintDialogHandler = std::function<bool(PRINTDLG& dialog)>;
void setPrintDialogHandler(PrintDialogHandler handler, SetHandler how = SetHandler::kAlways);

// Lets the user edit the settings of one printer; false for a cancel.
using PrinterSettingsHandler =
    std::function<bool(HWND owner, const std::string& printer, DEVMODE& settings)>;
void setPrinterSettingsHandler(PrinterSettingsHandler handler,
                               SetHandler how = SetHandler::kAlways);
bool editPrinterSettings(HWND owner, const std::string& printer, DEVMODE& settings);

}  // namespace platform::inline oxlayer
