// Error correction of the two-dimensional symbols.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace ox {

// QR Code and Micro QR Code: GF(256), polynomial 0x11D. Made once for a count of error codewords
// and used for every block of that count.
class QrReedSolomon {
  public:
    explicit QrReedSolomon(std::int32_t errorCodewords);
    std::vector<std::uint8_t> remainder(std::span<const std::uint8_t> data) const;

  private:
    std::vector<std::uint8_t> generator_;  // without its leading 1, highest power first
};

// PDF417 and MicroPDF417: GF(929), generator root 3. In the order in which they follow the data.
std::vector<std::int32_t> pdf417ErrorCorrection(std::span<const std::int32_t> codewords,
                                                std::int32_t errorCodewords);

}  // namespace ox
