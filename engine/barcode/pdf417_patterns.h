// The symbol characters that PDF417 and MicroPDF417 share.
#pragma once

#include <array>
#include <cstdint>

namespace ox {

constexpr std::int32_t kPdf417Codewords = 929;

// The 17 modules of each codeword, the leftmost in the highest bit, 1 = dark; by cluster (0, 3 and
// 6 of the standard are 0, 1 and 2 here) and codeword.
extern const std::array<std::array<std::uint32_t, kPdf417Codewords>, 3> kPdf417Patterns;

}  // namespace ox
