// Writes PDF text: pieces of text and numbers one after another, whatever the locale.
#pragma once

#include <charconv>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

namespace ox {

// A number with at most so many decimals (1 to 4) and no zeros at its end.
struct Real {
    double value;
    int decimals = 3;
};
// Lowercase hexadecimal digits.
struct Hex {
    std::uint32_t value;
    int digits;
};

inline void putPiece(std::string& out, std::string_view text) {
    out.append(text);
}
inline void putPiece(std::string& out, char letter) {
    out.push_back(letter);
}
template <std::integral Number>
void putPiece(std::string& out, Number number) {
    char digits[24];
    out.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
}
void putPiece(std::string& out, Real real);
void putPiece(std::string& out, Hex hex);

template <class... Pieces>
void put(std::string& out, const Pieces&... pieces) {
    (putPiece(out, pieces), ...);
}

// Uppercase digits, two for each byte.
std::string hexDigits(std::string_view bytes);
// A name object's text: what is no regular character of PDF names stands as #xx.
std::string nameText(std::string_view name);

}  // namespace ox
