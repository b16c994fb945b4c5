// How check digits and characters of the one-dimensional kinds are reckoned. Data must hold only
// characters that the kind allows. When one is added: barcode_text.cpp.
// That of postal codes: postal_data.cpp.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace ox {

constexpr std::string_view kCode39Characters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ-. $/+%";
constexpr std::string_view kNw7Characters = "0123456789-$:/.+ABCD";

// Modulus 10, weight 3 from the right: EAN, UPC and ITF.
char janCheckDigit(std::string_view digits);

char code39CheckCharacter(std::string_view data);

// Modulus 16 over the whole data, start and stop characters included.
char nw7CheckCharacter(std::string_view data);

// Modulus 103; the first value is the start code.
std::int32_t code128CheckValue(std::span<const std::int32_t> values);

// The eleven digits that the first seven digits of a UPC-E value stand for.
std::string expandUpcE(std::string_view value);

}  // namespace ox
