// MD5 (RFC 1321), which the security handler of PDF 1.4 is built on.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace platform::inline oxlayer {

using Md5Digest = std::array<std::uint8_t, 16>;

class Md5 {
  public:
    void update(std::string_view bytes);
    Md5Digest finish();

  private:
    void block(const std::uint8_t* bytes);

    std::array<std::uint32_t, 4> sums_{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
    std::array<std::uint8_t, 64> rest_{};
    std::uint64_t length_ = 0;
};

inline std::string_view bytesOf(const Md5Digest& digest, std::size_t count = 16) {
    return {reinterpret_cast<const char*>(digest.data()), count};
}

}  // namespace platform::inline oxlayer
