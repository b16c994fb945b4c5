// The blocks of a deflate stream (RFC 1951), for those who find the repeats in their data by
// themselves: no library takes them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct z_stream_s;

namespace platform::inline oxlayer {

constexpr std::size_t kDeflateWindow = 32768;
constexpr std::size_t kShortestRepeat = 3;
constexpr std::size_t kLongestRepeat = 258;

struct DeflateCode {
    std::uint16_t length;    // the byte itself where it repeats none
    std::uint16_t distance;  // 0 then
};

class DeflateBlocks {
  public:
    explicit DeflateBlocks(std::vector<std::uint8_t>& out) : out_(out) {}

    void add(std::span<const DeflateCode> codes);
    // Any data, whose repeats zlib finds. They follow `before` in the stream.
    void add(std::span<const std::uint8_t> before, std::span<const std::uint8_t> data);
    void finish();

  private:
    struct EndZlib {
        void operator()(z_stream_s* stream) const;
    };

    void endByte(bool isLast);

    std::vector<std::uint8_t>& out_;
    unsigned bitsInLast_ = 0;  // byte of it, unless that is full
    std::unique_ptr<z_stream_s, EndZlib> zlib_;
};

}  // namespace platform::inline oxlayer
