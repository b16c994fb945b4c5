// Print dialogs of the calls that let a user choose the printer.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/print.h"
#include "platform/print_dialogs.h"
#include "platform/types.h"

namespace ox {

struct Job;

// What the dialog starts with.
struct PrintQuestion {
    std::string printer;  // empty: the default one
    std::uint16_t lowestPage = 0;
    std::uint16_t highestPage = 0;
    std::uint16_t fromPage = 0;
    std::uint16_t toPage = 0;
    std::uint16_t copies = 1;
    bool collate = false;
    bool pageNumbers = true;
    std::optional<platform::DEVMODE> settings = {};  // as of findPrinter; else the printer's own
};

// Up to `most` numbers of nine digits, until one is missing: the five above, then two that mean
// something else in each call. A range is fitted into the lowest and highest page when all are
// there.
struct PrintNumbers {
    PrintQuestion question;
    std::int32_t sixth = 0;
    std::int32_t seventh = 0;
};
PrintNumbers parsePrintNumbers(std::string_view text, std::size_t most);

struct PrintAnswer {
    std::string printer;        // code page 932
    std::int16_t fromPage = 0;  // 0 for all pages
    std::int16_t toPage = 0;
    std::int16_t copies = 1;  // that the caller has to print itself
    std::int16_t collate = 0;

    // "printer,first page,last page,copies" and, when asked for, the last one.
    std::string text(bool withCollate) const;
};

// What the user chose in a dialog that has ended.
PrintAnswer answerOf(const platform::PRINTDLG& dialog);

// Shows the dialog. One that failed, other than by a cancel, is shown once more with the printer of
// the system.
bool runPrintDialog(platform::PRINTDLG& dialog);

// Lets the user choose the job's printer. kPrinterChosen when it has one, kDialogCancelled.
std::int32_t askForPrinter(Job&, const PrintQuestion&, PrintAnswer& answer);

// A printer context for a caller without a job, who deletes it; 0 after a cancel.
platform::HDC askForPrinterDc(const PrintQuestion&, PrintAnswer& answer);

}  // namespace ox
