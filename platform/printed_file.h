// Documents that a printer writes into files.
#pragma once

#include <memory>
#include <string>

#include "platform/files.h"
#include "platform/print.h"

namespace platform::inline oxlayer {

// Where the last document of a printer context went, in UTF-8; empty when it went to a print
// service.
std::string printedFileOf(HDC dc);

// As StartDoc, into an open file that may have no name. It is empty when the document was
// cancelled.
std::int32_t startDocInto(std::shared_ptr<File> file, HDC dc, const DOCINFO& document);

}  // namespace platform::inline oxlayer
