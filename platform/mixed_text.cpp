#include "platform/mixed_text.h"

#include <algorithm>

#include "platform/codepage.h"

namespace platform::inline oxlayer {

std::string utf8Text(std::string_view text) {
    // Pairs of half-width katakana in code page 932 are valid UTF-8 of two bytes a character: ﾃｼ is
    // ü. Japanese texts in UTF-8 have longer ones. Letters such as ü all begin with that ﾃ, which
    // no word has before every other character.
    const auto hasByte = [&](auto is) {
        return std::ranges::any_of(text, [&](char c) { return is(static_cast<unsigned char>(c)); });
    };
    const bool isJapanese = hasByte([](unsigned char c) { return c >= 0xE0; });
    const bool hasOthers = hasByte([](unsigned char c) { return c >= 0xC0 && c != 0xC3; });
    const bool isUtf8 = isValidUtf8(text) && (isJapanese || !hasOthers);
    return isUtf8 ? std::string(text) : utf8From932(text);
}

}  // namespace platform::inline oxlayer
