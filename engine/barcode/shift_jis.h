// Stepping through text of the system code page, which is Shift-JIS whatever the locale is.
#pragma once

#include <cstdint>
#include <string_view>

namespace ox {

constexpr bool isLeadByte(char c) {
    const auto byte = static_cast<std::uint8_t>(c);
    return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}

// 2 for a double-byte character, 1 for all else, a lead byte that the text ends in included.
constexpr std::size_t characterLength(std::string_view text, std::size_t at) {
    return isLeadByte(text[at]) && at + 1 < text.size() ? 2 : 1;
}

constexpr std::uint16_t doubleByteCode(std::string_view text, std::size_t at) {
    return static_cast<std::uint16_t>(static_cast<std::uint8_t>(text[at]) << 8 |
                                      static_cast<std::uint8_t>(text[at + 1]));
}

}  // namespace ox
