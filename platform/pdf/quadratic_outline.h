// Outlines with cubic curves as TrueType fonts want them: entries of a "glyf" table, empty for a
// glyph without ink.
#pragma once

#include <string>

struct hb_font_t;

namespace platform::inline oxlayer {

class Outline;

std::string quadraticOutline(hb_font_t* font, int glyph);
// In design units, y downwards.
std::string quadraticOutline(const Outline& outline);

}  // namespace platform::inline oxlayer
