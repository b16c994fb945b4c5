/*
 * Shows the print dialog and the one for printer settings, through a handler if one is set and
 * through the separate dialog program otherwise. PrintDlg completes a copy of the request, has it
 * shown, settles who makes the copies and only then hands the result to the caller. The reason for
 * a failure is kept for CommDlgExtendedError.
 */
#include "platform/print_dialogs.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "platform/dialog_program.h"

namespace platform::inline oxlayer {

namespace {

HandlerSlot<PrintDialogHandler> printDialog;
HandlerSlot<PrinterSettingsHandler> printerSettings;

// Kept for each thread. After a false result, 0 means that the user cancelled.
thread_local std::uint32_t dialogError = 0;

bool failDialog(std::uint32_t error) {
    dialogError = error;
    return false;
}

// A printer that makes as many copies gets their number with its settings, and the caller prints
// once.
void shareCopies(PRINTDLG& dialog) {
    // No copies count as one.
    const std::uint16_t copies = std::max<std::uint16_t>(dialog.nCopies, 1);
    const bool byPrinter = !(dialog.Flags & PD_PRINTSETUP) &&
                           copies <= DeviceCapabilities(dialog.deviceName.c_str(), DC_COPIES);
    dialog.devMode.dmFields |= DM_COPIES;
    // One side gets the number and the other gets 1, or the copies would multiply. For three
    // copies that is dmCopies 3 and nCopies 1 if the printer can do it, else 1 and 3.
    dialog.devMode.dmCopies = static_cast<std::int16_t>(byPrinter ? copies : 1);
    dialog.nCopies = byPrinter ? 1 : copies;
}

// False for a cancel, and when nobody is there to ask.
bool askByProgram(DialogMessage& message) {
    if (askDialogProgram(message)) return message.answer != 0;
    std::fputs("No print dialog is available here; it counts as cancelled.\n", stderr);
    return false;
}

bool showPrintDialog(PRINTDLG& dialog) {
    DialogMessage message;
    message.kind = DialogKind::kPrint;
    // The order matters: the request is packed, answered and only then read back, so a cancel
    // never reaches takeDialog.
    return putDialog(message, dialog) && askByProgram(message) && takeDialog(message, dialog);
}

bool showPrinterSettings(HWND, const std::string& printer, DEVMODE& settings) {
    // The messages carry a PRINTDLG, so the settings travel in one; the caller's change only on
    // success.
    PRINTDLG dialog;
    dialog.deviceName = printer;
    dialog.devMode = settings;
    DialogMessage message;
    message.kind = DialogKind::kPrinterSettings;
    if (!putDialog(message, dialog) || !askByProgram(message) || !takeDialog(message, dialog))
        return false;
    settings = dialog.devMode;
    return true;
}

}  // namespace

void setPrintDialogHandler(PrintDialogHandler handler, SetHandler how) {
    printDialog.set(std::move(handler), how);
}
void setPrinterSettingsHandler(PrinterSettingsHandler handler, SetHandler how) {
    printerSettings.set(std::move(handler), how);
}

bool PrintDlg(PRINTDLG& dialog) {
    // Cleared in the caller's own structure, so that no old context is left there after a failure.
    dialog.hDC = 0;
    PRINTDLG shown = dialog;
    // The name given comes first, then the one in the settings, then the default printer.
    if (shown.deviceName.empty() && shown.hasDevMode)
        shown.deviceName = deviceNameOf(shown.devMode);
    if (shown.deviceName.empty()) shown.deviceName = defaultPrinterName();
    if (shown.deviceName.empty()) return failDialog(PDERR_NODEVICES);
    if (!shown.hasDevMode) {
        HANDLE printer = 0;
        PRINTER_INFO info;
        if (!OpenPrinter(shown.deviceName.c_str(), &printer))
            return failDialog(PDERR_PRINTERNOTFOUND);
        GetPrinter(printer, info);
        ClosePrinter(printer);
        shown.devMode = info.devMode;
        shown.hasDevMode = true;
    }
    const PrintDialogHandler handler = printDialog.get();
    // A handler that returns false counts as a cancel, hence error 0.
    if (!(handler ? handler(shown) : showPrintDialog(shown))) return failDialog(0);
    // After the dialog, which may change the number, and before CreateDC, which takes dmCopies
    // with the settings.
    shareCopies(shown);
    if (shown.Flags & PD_RETURNDC) {
        shown.hDC = CreateDC("WINSPOOL", shown.deviceName.c_str(), nullptr, &shown.devMode);
        if (!shown.hDC) return failDialog(PDERR_PRINTERNOTFOUND);
    }
    dialogError = 0;
    dialog = std::move(shown);
    return true;
}

std::uint32_t CommDlgExtendedError() {
    return dialogError;
}

bool editPrinterSettings(HWND owner, const std::string& printer, DEVMODE& settings) {
    const PrinterSettingsHandler handler = printerSettings.get();
    return (handler ? handler : showPrinterSettings)(owner, printer, settings);
}

}  // namespace platform::inline oxlayer
