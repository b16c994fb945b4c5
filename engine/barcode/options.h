// Comma-separated lists of decimal numbers, as barcode options and CODE128 data come.
#pragma once

#include <cstdint>
#include <string_view>

namespace ox {

// The number at a position (from 1) of a list, 0 where the list does not reach.
std::int32_t optionNumber(std::string_view options, std::int32_t position);

// The next item, at most 8 characters. `position` moves past the character that ended it: after an
// item of 8 characters that is a character of the data, which is skipped.
std::string_view nextListToken(std::string_view data, std::size_t& position);

}  // namespace ox
