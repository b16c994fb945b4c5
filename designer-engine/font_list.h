// The document's font table as a list that users choose from.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "designer-engine/form_document.h"

namespace ox {

// Adds the fonts of the printer and of the window, and those of a comma-separated list.
void addSystemFonts(FormDocument& document, std::string_view others);

// Every face with a comma behind, "-" before one that is not TrueType.
std::string fontNames(const FormModel& form);
// The newest faces without that mark.
std::string newestFontNames(const FormModel& form, std::size_t count);

}  // namespace ox
