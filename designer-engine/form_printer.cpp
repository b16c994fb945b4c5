#include "designer-engine/form_printer.h"

namespace ox {

std::uint16_t chosenCopies(const FormDocument& document) {
    const DesignerState& designer = document.designer;
    const auto& settings = designer.printerSettings;
    const bool makesCopies =
        settings && settings->dmFields & platform::DM_COPIES && settings->dmCopies > 1;
    return makesCopies ? static_cast<std::uint16_t>(settings->dmCopies) : designer.printerCopies;
}

std::optional<FormPrinter> askForFormPrinter(const FormDocument& document, platform::HWND owner,
                                             bool asksForPages) {
    const DesignerState& designer = document.designer;
    platform::PRINTDLG dialog;
    dialog.hwndOwner = owner;
    dialog.Flags = platform::PD_RETURNDC | platform::PD_COLLATE | platform::PD_NOSELECTION;
    if (!asksForPages) dialog.Flags |= platform::PD_NOPAGENUMS;
    dialog.hasDevMode = designer.printerSettings.has_value();
    dialog.nCopies = chosenCopies(document);
    if (designer.printerSettings) dialog.devMode = *designer.printerSettings;
    dialog.deviceName = designer.printerName;
    if (!runPrintDialog(dialog)) return std::nullopt;
    return FormPrinter{NewDc(dialog.hDC), answerOf(dialog), dialog.devMode};
}

void keepFormPrinter(FormDocument& document, const FormPrinter& choice) {
    document.designer.printerSettings = choice.settings;
    document.designer.printerName = choice.answer.printer;
    document.designer.printerCopies = static_cast<std::uint16_t>(choice.answer.copies);
}

}  // namespace ox
