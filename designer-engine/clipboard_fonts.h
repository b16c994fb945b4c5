// The fonts that objects on the clipboard and in parts files name.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace ox {

// Calls fn with the font id of every text, text field and grid of a text as clipText() makes it,
// and stores what it returns. Nothing else changes.
void visitClipFonts(std::string& text, const std::function<std::int32_t(std::int32_t id)>& fn);

}  // namespace ox
