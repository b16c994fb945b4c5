// Printer settings as callers carry them: thirteen numbers between commas, empty where the printer
// has no such setting. "1,9,,,,1,,,,,,," is upright, A4 and one copy.
#pragma once

#include <string>

#include "platform/print.h"

namespace ox {

std::string devModeText(const platform::DEVMODE& settings);

}  // namespace ox
