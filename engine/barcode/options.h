// Comma-separated lists of decimal numbers, as barcode options and CODE128 data come.
#pragma once

#include <cstdint>
#include <string_view>

namespace ox {

// A decimal number as C reads one: leading blanks and a sign accepted, the end at the first other
// character, no digits give 0. Values beyond 32 bits stay at the border.
std::int32_t decimalNumber(std::string_view text);

// The number at a position (from 1) of a list, 0 where the list does not reach.
std::int32_t optionNumber(std::string_view options, std::int32_t position);

// The next item, at most 8 characters. `position` moves past the character that ended it: after an
// item of 8 characters that is a character of the data, which is skipped.
std::string_view nextListToken(std::string_view data, std::size_t& position);

}  // namespace ox
