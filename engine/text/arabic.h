// Arabic words in display order: fonts are written from left to right.
#pragma once

#include <string>
#include <string_view>

namespace ox {

// Each run of Arabic letters and digits is turned round, while a number inside keeps its own order
// and marks stay behind their letters. Everything else stays where it is.
std::u16string reorderArabicText(std::u16string_view text);

}  // namespace ox
