// What the PDF writer asks of the font layer: the facts and tables of an installed face.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>

#include "platform/types.h"

namespace ox {

// A table's tag as a number, first letter in the high byte.
constexpr std::uint32_t fontTag(const char (&name)[5]) {
    std::uint32_t tag = 0;
    for (int i = 0; i < 4; ++i) tag = tag << 8 | static_cast<std::uint8_t>(name[i]);
    return tag;
}

// Of a font whose cell is 100 units high.
struct CellMetrics {
    int ascent = 0;
    int descent = 0;
    int internalLeading = 0;
};

// In the mapped file, until the process ends; a missing table has no entry.
using FaceTables = std::map<std::uint32_t, std::span<const std::uint8_t>>;

struct InstalledFace {
    std::string name;       // the face that was really chosen: another one when it is not installed
    bool scalable = false;  // the rest is only there for a scalable face
    bool japanese = false;  // its character set is Shift-JIS
    CellMetrics metrics;
    FaceTables tables;
};

// These read through the platform's fonts.
InstalledFace readInstalledFace(platform::HDC dc, const std::string& face);

// A character, which may have a variation selector, as a device shows it in a face.
struct InstalledGlyph {
    int glyph = 0;         // 0: no installed face has the character
    bool ownFace = false;  // else that of another face
    bool upright = false;  // across the line of an "@" face, which runs down the page
    // In thousandths of an em: right of where others begin, and above.
    int right = 0;
    int up = 0;
    // Of the face that has it: the table that tells it from others, and all.
    std::span<const std::uint8_t> head;
    std::function<FaceTables()> tables;
};
InstalledGlyph findInstalledGlyph(platform::HDC dc, const std::string& face,
                                  std::u16string_view character);

}  // namespace ox
