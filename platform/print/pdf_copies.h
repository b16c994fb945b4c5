// Looks into PDF files that cairo has written, and adds copies of their pages.
#pragma once

#include "platform/print/page_writer.h"
#include "platform/print/readable_output.h"

namespace platform::inline oxlayer {

// False when cairo ended the file without an object that others name. It forgets that it had no
// memory or descriptor for a font.
bool isWholePdf(const ReadableOutput& file);

// Puts the pages of a complete file, as cairo writes it without packed objects, into this order.
// What is added names them again: a copy costs some hundred bytes. False on failure.
bool orderPdfPages(ReadableOutput& file, const PageOrder& order);

}  // namespace platform::inline oxlayer
