// Documents that a printer writes into files.
#pragma once

#include <string>

#include "platform/types.h"

namespace platform::inline oxlayer {

// Where the last document of a printer context went, in UTF-8; empty when it went to a print
// service.
std::string printedFileOf(HDC dc);

}  // namespace platform::inline oxlayer
