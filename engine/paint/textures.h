// The built-in texture pictures: 201 to 248 in two colours, which the fill replaces by its own, and
// 301 to 340 in 256 colours. They are drawn by rule on first use.
#pragma once

#include <cstdint>
#include <vector>

namespace ox {

constexpr int kPatternTextureSide = 32;
constexpr int kPictureTextureSide = 80;

constexpr bool isPatternTexture(std::int32_t style) {
    return style >= 201 && style <= 248;
}
constexpr bool isPictureTexture(std::int32_t style) {
    return style >= 301 && style <= 340;
}

// A packed bottom-up DIB (header, colour table, rows); empty for any other number.
const std::vector<std::uint8_t>& textureDib(std::int32_t style);

}  // namespace ox
