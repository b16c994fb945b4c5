// Printing a form without data: the printer, its dialog, and the pages.
#include <string>

#include "designer-engine/call.h"
#include "designer-engine/form_printer.h"
#include "engine/form/cut_text.h"
#include "engine/job/opened_printer.h"
#include "engine/job/printer_settings.h"
#include "engine/output/shadow_page.h"
#include "platform/files.h"
#include "platform/gdi.h"
#include "platform/mixed_text.h"
#include "platform/print.h"

using namespace ox;

namespace {

constexpr std::uint32_t kOwnSettings = 0x40000000;  // marks settings that the designer made

// The device context of the chosen printer, for the caller; 0 after a cancel and where handOver(),
// which tells the caller its settings, fails.
template <class HandOver>
std::int32_t choosePrinter(std::int32_t form, std::int32_t owner, char* settingsText,
                           HandOver handOver) {
    const std::int32_t dc = withDocument(
        form,
        [&](FormDocument& document) {
            std::optional<FormPrinter> choice = askForFormPrinter(document, owner, true);
            if (!choice || !handOver(choice->settings)) return 0;
            keepFormPrinter(document, *choice);
            copyOut(choice->answer.text(false), settingsText);
            return choice->dc.release();
        },
        settingsText);
    return dc > 0 ? dc : 0;
}

}  // namespace

OX_API std::int32_t blyGetPrinterDC(std::int32_t form, const char* printerName,
                                    std::int32_t orientation, std::int32_t paperSize,
                                    std::int32_t paperWidth, std::int32_t paperLength) {
    const std::int32_t result = withDocument(
        form,
        [&](FormDocument& document) {
            platform::PRINTER_INFO printer;
            if (!OpenedPrinter(printerName).read(printer)) return 0;
            platform::DEVMODE& settings = printer.devMode;
            settings.dmFields = kOwnSettings | platform::DM_ORIENTATION | platform::DM_PAPERSIZE;
            settings.dmOrientation = static_cast<std::int16_t>(orientation);
            settings.dmPaperSize = static_cast<std::int16_t>(paperSize);
            if (paperSize == platform::DMPAPER_USER) {
                settings.dmFields |= platform::DM_PAPERLENGTH | platform::DM_PAPERWIDTH;
                settings.dmPaperLength = static_cast<std::int16_t>(paperLength);
                settings.dmPaperWidth = static_cast<std::int16_t>(paperWidth);
            }
            // What was chosen for this printer counts for the next page too, but for its paper.
            DesignerState& designer = document.designer;
            if (designer.printerSettings && designer.printerName == printer.pPrinterName) {
                platform::DEVMODE chosen = *designer.printerSettings;
                chosen.dmFields &= platform::DM_COPIES | platform::DM_COLLATE |
                                   platform::DM_DUPLEX | platform::DM_COLOR |
                                   platform::DM_DEFAULTSOURCE;
                addSettings(chosen, settings);
            }
            const platform::HDC dc =
                platform::CreateDC("WINSPOOL", printerName, nullptr, &settings);
            if (!dc) return 0;
            designer.printerSettings = settings;
            designer.printerName = printer.pPrinterName;
            return dc;
        },
        printerName);
    return result > 0 ? result : 0;
}

OX_API std::int32_t blyPrintDialog(std::int32_t form, std::int32_t ownerWindow, std::int32_t,
                                   char* settingsText, char* devModeText) {
    if (!devModeText) return 0;
    return choosePrinter(form, ownerWindow, settingsText, [&](const platform::DEVMODE& settings) {
        copyOut(ox::devModeText(settings), devModeText);
        return true;
    });
}

OX_API std::int32_t blyPrintDialogExt(std::int32_t form, std::int32_t ownerWindow, std::int32_t,
                                      char* settingsText, const char* devModeFile) {
    if (!devModeFile) return 0;
    return choosePrinter(form, ownerWindow, settingsText, [&](const platform::DEVMODE& settings) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(&settings);
        return platform::replaceFile(platform::resolvePath(devModeFile), {bytes, sizeof settings});
    });
}

OX_API std::int32_t blyStartDoc(std::int32_t printerDc, const char* documentName) {
    return guarded<kFault>([&] {
        constexpr std::size_t kLongestName = 32;
        const std::string name =
            platform::utf8Text(cutText(textOrEmpty(documentName), kLongestName));
        platform::DOCINFO document;
        document.lpszDocName = name.c_str();
        return platform::StartDoc(printerDc, document);
    });
}

OX_API std::int32_t blyEndDoc(std::int32_t printerDc) {
    return guarded<kFault>([&] { return platform::EndDoc(printerDc); });
}

OX_API std::int32_t blyAbortDoc(std::int32_t printerDc) {
    return guarded<kFault>([&] { return platform::AbortDoc(printerDc); });
}

OX_API std::int32_t blyStartPage(std::int32_t form) {
    return withDocument(form,
                        [](FormDocument& document) { return ox::blyStartPage(document.context); });
}

OX_API std::int32_t blyEndPage(std::int32_t form) {
    return withDocument(form,
                        [](FormDocument& document) { return ox::blyEndPage(document.context); });
}
