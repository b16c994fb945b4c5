// A font of user-defined characters, as the setting UserCharacters names one.
#pragma once

#include <cstdint>
#include <fstream>
#include <string>

#include "platform/files.h"
#include "platform/font.h"

namespace ox::test {

// Writes settings into the folder and gives their path. Their font is a copy of an installed one
// that has one character only, U+E000 with the given glyph.
inline std::string settingsWithUserFont(const std::string& folder, const char* face,
                                        std::uint16_t glyph) {
    const auto installed = platform::readFile(platform::installedFont(face, false, false).path);
    std::string file(installed->begin(), installed->end());
    const auto be32 = [](std::uint32_t v) {
        return std::string{static_cast<char>(v >> 24), static_cast<char>(v >> 16),
                           static_cast<char>(v >> 8), static_cast<char>(v)};
    };
    // Version 0, one table: platform 3, encoding 10, format 12 with one group.
    const std::string map = be32(1) + be32(3 << 16 | 10) + be32(12) + be32(12 << 16) + be32(28) +
                            be32(0) + be32(1) + be32(0xE000) + be32(0xE000) + be32(glyph);
    const std::size_t entry = file.find("cmap");
    file.replace(entry + 8, 8,
                 be32(static_cast<std::uint32_t>(file.size())) +
                     be32(static_cast<std::uint32_t>(map.size())));
    const std::string font = folder + "/user_characters.ttf";
    std::ofstream(font, std::ios::binary) << file + map;
    const std::string settings = folder + "/user_characters.ini";
    std::ofstream(settings) << "[Fonts]\nUserCharacters=" << font << "\n";
    return settings;
}

}  // namespace ox::test
