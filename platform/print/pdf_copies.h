// Copies of pages in a PDF file.
#pragma once

#include "platform/print/page_writer.h"
#include "platform/print/readable_output.h"

namespace platform::inline oxlayer {

// False when cairo left out an object, as it does where it has no memory for a font, or the end.
bool isWholePdf(const ReadableOutput& file);

// Puts the pages of a complete file, as cairo writes it without packed objects, into this order.
// What is added names them again: a copy costs some hundred bytes. False on failure.
bool orderPdfPages(ReadableOutput& file, const PageOrder& order);

}  // namespace platform::inline oxlayer
