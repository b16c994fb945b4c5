// What lists of fonts show of each installed family. Finding it out opens every font file, so it is
// kept beside the list of files.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/font.h"

namespace platform::inline oxlayer {

struct ListedFont {
    LOGFONT font;
    TEXTMETRIC metrics;
    std::uint32_t type = 0;  // as EnumFontFamiliesA gives it
    bool measured = false;   // not while its file is away: then the rest is a guess
};

// Each family once, without "@" names.
std::vector<ListedFont> listedFonts();

ListedFont listedFont(const std::string& name);  // code page 932

}  // namespace platform::inline oxlayer
