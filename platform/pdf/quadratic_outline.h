// Outlines of faces that have cubic curves, as TrueType fonts want them.
#pragma once

#include <string>

struct hb_font_t;

namespace platform::inline oxlayer {

// An entry of a "glyf" table; empty for a glyph without ink.
std::string quadraticOutline(hb_font_t* font, int glyph);

}  // namespace platform::inline oxlayer
