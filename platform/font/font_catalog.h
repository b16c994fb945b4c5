// The installed fonts, found by the names that forms and programs use for them. Fonts are installed
// while programs run, and folders that were away come back: once a font or a character was missing,
// later questions look again.
#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/font/font_face.h"

namespace platform::inline oxlayer {

struct FontRequest {
    std::string_view name;  // code page 932, without "@"
    bool bold = false;
    bool italic = false;
    std::uint8_t charSet = 1;
    std::uint8_t pitchAndFamily = 0;
};

struct StyledFace {
    const FontFace* face = nullptr;
    bool imitateBold = false;
    bool imitateItalic = false;
    bool operator==(const StyledFace&) const = default;
};

// What a face that stands in for another one should be like.
struct FontLooks {
    bool japanese = false;
    bool serif = false;
    bool bold = false;
    bool italic = false;
    auto operator<=>(const FontLooks&) const = default;
};

struct FontMatch {
    StyledFace own;
    FontLooks looks;
    std::string name;  // the requested one when the face is known by it, else the face's own
};

// Always finds a face while any font is installed.
FontMatch matchFont(const FontRequest& request);

// For a character that the face of a text with these looks lacks: one of the other script's usual
// face, that of the rare characters of names, or whatever font has it, one of the same kind before
// others. No face where no font has the character.
StyledFace otherFaceWith(char32_t character, const FontLooks& looks);

// The face with the rare characters of names and their forms. No face where it is not installed,
// nor for other characters.
StyledFace rareFaceFor(char32_t character, const FontLooks& looks);

// What a font list offers, in a fixed order, without "@" names.
struct FontNames {
    std::vector<std::string> names;
    std::string edition;  // another one after each change of the installed fonts
};
FontNames installedFontNames();

}  // namespace platform::inline oxlayer
