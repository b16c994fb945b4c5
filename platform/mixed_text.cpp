#include "platform/mixed_text.h"

#include <algorithm>

#include "platform/codepage.h"

namespace platform::inline oxlayer {

std::string utf8Text(std::string_view text) {
    // Pairs of half-width katakana in code page 932 are valid UTF-8 of two bytes a character, which
    // Japanese text in UTF-8 does not consist of.
    const auto above = [&](unsigned char lowest) {
        return std::any_of(text.begin(), text.end(),
                           [=](char c) { return static_cast<unsigned char>(c) >= lowest; });
    };
    if (isValidUtf8(text) && (!above(0x80) || above(0xE0))) return std::string(text);
    return utf8From932(text);
}

}  // namespace platform::inline oxlayer
