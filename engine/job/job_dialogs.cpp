/*
 * Asks the user for a printer and carries the choice into a job or back to a caller without one. A
 * PrintQuestion becomes the dialog's structure, preset adds printer and paper, and answerOf reads
 * the outcome into a PrintAnswer. askForPrinter then has adoptPrinter take over the chosen context
 * and settings, while askForPrinterDc just returns the context. parsePrintNumbers and
 * PrintAnswer::text translate between these structures and comma-separated text.
 */
#include "engine/job/job_dialogs.h"

#include <algorithm>
#include <charconv>

#include "engine/job/job_context.h"
#include "engine/job/job_printer.h"
#include "engine/job/opened_printer.h"
#include "engine/job/printer_settings.h"

namespace ox {

namespace {

using platform::DEVMODE;
using platform::PRINTDLG;

PRINTDLG dialogFor(const PrintQuestion& question) {
    PRINTDLG dialog;
    dialog.Flags = platform::PD_RETURNDC | platform::PD_NOSELECTION;
    // The dialog starts with a page range only if both ends are given; 0 in either means all
    // pages.
    if (question.fromPage > 0 && question.toPage > 0) dialog.Flags |= platform::PD_PAGENUMS;
    if (!question.pageNumbers) dialog.Flags |= platform::PD_NOPAGENUMS;
    if (question.collate) dialog.Flags |= platform::PD_COLLATE;
    dialog.nMinPage = question.lowestPage;
    dialog.nMaxPage = question.highestPage;
    dialog.nFromPage = question.fromPage;
    dialog.nToPage = question.toPage;
    dialog.nCopies = question.copies;
    return dialog;
}

// The printer with the settings chosen so far, and the paper of the form.
void preset(Job& job, const PrintQuestion& question, PRINTDLG& dialog) {
    platform::PRINTER_INFO printer;
    // If the printer cannot be read, the dialog opens without a preset device or settings.
    if (!OpenedPrinter(question.printer).read(printer)) return;
    dialog.deviceName = printer.pPrinterName;
    dialog.hasDevMode = true;
    if (question.settings) {
        dialog.devMode = withFormPaper(job, *question.settings);
    } else {
        dialog.devMode = printer.devMode;
        addSettings(formPaper(job), dialog.devMode);
    }
}

// Paper that the user left as it was preset is no choice, unless it was one before: later forms
// bring their own.
void unmarkUnchanged(const DEVMODE& shown, std::uint32_t chosenBefore, DEVMODE& chosen) {
    const bool sameSize = chosen.dmPaperSize == shown.dmPaperSize &&
                          chosen.dmPaperWidth == shown.dmPaperWidth &&
                          chosen.dmPaperLength == shown.dmPaperLength;
    std::uint32_t unchanged = sameSize ? kSizeFields : 0;
    if (chosen.dmOrientation == shown.dmOrientation) unchanged |= platform::DM_ORIENTATION;
    // Clears the marks of what stayed the same but spares those in chosenBefore. If the user only
    // turns the page to landscape, the orientation stays marked and the size fields lose their
    // marks, unless the size had been chosen earlier.
    chosen.dmFields &= ~unchanged | chosenBefore;
}

}  // namespace

PrintAnswer answerOf(const PRINTDLG& dialog) {
    // The dialog's words are unsigned and the answer is signed, so 65535 arrives as -1.
    const auto number = [](std::uint16_t value) { return static_cast<std::int16_t>(value); };
    const bool somePages = dialog.Flags & platform::PD_PAGENUMS;
    PrintAnswer answer;
    answer.printer = dialog.deviceName;
    answer.fromPage = somePages ? number(dialog.nFromPage) : std::int16_t{0};
    answer.toPage = somePages ? number(dialog.nToPage) : std::int16_t{0};
    answer.copies = number(dialog.nCopies);
    answer.collate = dialog.devMode.dmCollate;
    return answer;
}

bool runPrintDialog(PRINTDLG& dialog) {
    if (platform::PrintDlg(dialog)) return true;
    // No extended error means that the user cancelled, so the dialog is not shown again. After a
    // real failure the preset device and settings are dropped, since they may be the cause.
    if (platform::CommDlgExtendedError() == 0) return false;
    dialog.hasDevMode = false;
    dialog.deviceName.clear();
    return platform::PrintDlg(dialog);
}

// `most` must not exceed 7, the size of the array. With 5, "5,10,6,12,2" gives lowest 5, highest
// 10, from 6, to 12 and 2 copies; the end is then cut to 10.
PrintNumbers parsePrintNumbers(std::string_view text, std::size_t most) {
    constexpr std::size_t kLongest = 9;
    std::int32_t numbers[7] = {0, 0, 0, 0, 1, 0, 0};
    std::size_t count = 0;
    for (; count < most; ++count) {
        const std::string_view token = text.substr(0, std::min(text.find(','), kLongest));
        // An empty token ends the list, so "1,,3" yields just the 1 and the rest keep their
        // defaults.
        if (token.empty()) break;
        numbers[count] = 0;
        // from_chars accepts neither blanks nor a plus sign, so they are skipped. A token without
        // a number leaves the 0 set above, even for the copies, whose default is 1.
        const std::size_t digits = std::min(token.find_first_not_of(" +"), token.size());
        std::from_chars(token.data() + digits, token.data() + token.size(), numbers[count]);
        // A full token takes the character behind it along, as a comma.
        text.remove_prefix(std::min(token.size() + 1, text.size()));
    }
    // Page numbers and copies keep their low 16 bits: 70000 becomes 4464.
    const auto page = [&](int index) { return static_cast<std::uint16_t>(numbers[index]); };
    PrintNumbers result{{{}, page(0), page(1), page(2), page(3), page(4)}, numbers[5], numbers[6]};
    if (count == most) {
        PrintQuestion& question = result.question;
        question.fromPage = std::max(question.fromPage, question.lowestPage);
        question.toPage = std::min(question.toPage, question.highestPage);
    }
    return result;
}

std::string PrintAnswer::text(bool withCollate) const {
    std::string text = printer;
    for (const std::int16_t number : {fromPage, toPage, copies})
        text.append(",").append(std::to_string(number));
    if (withCollate) text.append(",").append(std::to_string(collate));
    return text;
}

std::int32_t askForPrinter(Job& job, const PrintQuestion& question, PrintAnswer& answer) {
    // A job that already has a printer shows no dialog, and the answer is left untouched.
    if (!job.printerName.empty()) return kPrinterChosen;
    PRINTDLG dialog = dialogFor(question);
    dialog.hwndOwner = job.window;
    dialog.Flags |= platform::PD_HIDEPRINTTOFILE;
    preset(job, question, dialog);
    // Copied before the dialog runs, because the user's changes overwrite dialog.devMode and
    // unmarkUnchanged needs both states.
    const DEVMODE shown = dialog.devMode;
    if (!runPrintDialog(dialog)) return kDialogCancelled;
    if (!dialog.hDC) return kNoPrinterDc;
    answer = answerOf(dialog);
    // Stored before unmarkUnchanged removes marks, so the saved defaults keep what the dialog
    // returned in full.
    if (job.storePrinterDefaults) storePrinterSettings(dialog.deviceName, dialog.devMode);
    unmarkUnchanged(shown, question.settings ? question.settings->dmFields : 0, dialog.devMode);
    return adoptPrinter(job, dialog.hDC, dialog.deviceName, dialog.devMode);
}

// Uses the page numbers and copies of the question but not its printer or settings, and a failed
// dialog is not tried again.
platform::HDC askForPrinterDc(const PrintQuestion& question, PrintAnswer& answer) {
    PRINTDLG dialog = dialogFor(question);
    dialog.Flags |= platform::PD_PRINTSETUP;
    if (!platform::PrintDlg(dialog)) return 0;
    answer = answerOf(dialog);
    return dialog.hDC;
}

}  // namespace ox
