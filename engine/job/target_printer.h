// The printer that a job prints on, and the paper that each page takes there: that of the form,
// unless the caller chose another. A printer without it is asked for it all the same.
#pragma once

#include <cstdint>
#include <string>

#include "platform/print.h"

namespace ox {

struct Job;

// The others have no printer to choose.
bool isPrinting(const Job&);

// Where nobody names one: the user's default printer, for XPS files the one that writes them.
std::string defaultPrinterOf(const Job&);

// The settings of a page: where they choose no paper, that of the form.
platform::DEVMODE withFormPaper(Job&, platform::DEVMODE settings);

// The target of a job that starts printing without one.
std::int32_t openPrinter(Job&);

// For the next pages in the paper of the loaded form. False when the printer refuses.
bool applyFormPaper(Job&);

// Paper and orientation of the form as printers take them; nothing marked when it does not say.
platform::DEVMODE formPaper(Job&);

}  // namespace ox
