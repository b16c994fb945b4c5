// Data compaction of PDF417 and MicroPDF417.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace ox {

// Appends the data, all of it in one mode (digits, text or bytes), with the latch of that mode.
// False when the symbol's 926 codewords would not hold it.
bool appendPdf417Codewords(std::string_view data, std::vector<std::int32_t>& codewords);

}  // namespace ox
