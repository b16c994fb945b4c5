// Builds a small TrueType font program out of some glyphs of a face.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "platform/pdf/ttf_face.h"

namespace platform::inline oxlayer {

// Glyph i of the list, -1 for an empty one, becomes glyph i + 1. Code kFirstSubsetCode + i shows
// it, where the font is to have codes. Glyphs that these are composed of come along behind them.
constexpr int kFirstSubsetCode = 0x28;
std::string buildSubset(const TrueTypeFace& face, std::span<const int> glyphs, bool hasCodes = true,
                        bool isBold = false);

std::uint32_t tableChecksum(std::string_view table);

}  // namespace platform::inline oxlayer
