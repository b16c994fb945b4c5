// Bits gathered into codewords, the most significant first.
#pragma once

#include <cstdint>
#include <vector>

namespace ox {

// Values are appended bit by bit into a byte vector. When size() is not a multiple of 8, the last
// byte is only partly filled and its unused low bits are zero.
class BitStream {
  public:
    void append(std::uint32_t value, std::int32_t count) {
        for (std::int32_t bit = count - 1; bit >= 0; --bit) {
            if (size_ % 8 == 0) bytes_.push_back(0);
            if (value >> bit & 1) bytes_.back() |= static_cast<std::uint8_t>(0x80 >> size_ % 8);
            ++size_;
        }
    }

    std::int32_t size() const { return size_; }
    const std::vector<std::uint8_t>& bytes() const { return bytes_; }

  private:
    std::vector<std::uint8_t> bytes_;
    std::int32_t size_ = 0;
};

}  // namespace ox
