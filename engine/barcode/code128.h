// CODE128 data: code values, so that the caller chooses the code sets, shifts and functions.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace ox {

// Reads a comma list of code values: 0, -65 when it does not begin with a start code (103 to 105)
// or has anything else than numbers up to 105, -66 for more than 200 values.
std::int32_t readCode128Values(std::string_view data, std::vector<std::int32_t>& values);

}  // namespace ox
