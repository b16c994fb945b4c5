#include "platform/print_dialogs.h"

#include <cstdio>
#include <utility>

#include "platform/handler_slot.h"

namespace platform {

namespace {

HandlerSlot<PrintDialogHandler> printDialog;
HandlerSlot<PrinterSettingsHandler> printerSettings;

thread_local std::uint32_t dialogError = 0;

bool failDialog(std::uint32_t error) {
    dialogError = error;
    return false;
}

}  // namespace

void setPrintDialogHandler(PrintDialogHandler handler) {
    printDialog.set(std::move(handler));
}
void setPrinterSettingsHandler(PrinterSettingsHandler handler) {
    printerSettings.set(std::move(handler));
}

bool PrintDlg(PRINTDLG& dialog) {
    dialog.hDC = 0;
    PRINTDLG shown = dialog;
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
    if (!handler) {
        std::fputs("No print dialog is available here; it counts as cancelled.\n", stderr);
        return failDialog(0);
    }
    if (!handler(shown)) return failDialog(0);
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
    if (const PrinterSettingsHandler handler = printerSettings.get())
        return handler(owner, printer, settings);
    std::fputs("No printer settings dialog is available here; it counts as cancelled.\n", stderr);
    return false;
}

}  // namespace platform
