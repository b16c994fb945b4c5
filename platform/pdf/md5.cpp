/*
 * Computes an MD5 digest from bytes that arrive in pieces of whatever length. update() mixes whole
 * blocks of 64 bytes into sums_ straight from the caller's memory and keeps the remainder in
 * rest_; length_ modulo 64 tells how much lies there. finish() pads by way of update() and so uses
 * the object up: a later call would go on from the padding.
 */
#include "platform/pdf/md5.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace platform::inline oxlayer {
namespace {

// The words of a block, the bit count and the digest are copied as they lie in memory, and MD5
// wants the low byte first in all three.
static_assert(std::endian::native == std::endian::little);

// The whole part of 2^32 times the absolute sine of 1 to 64.
constexpr std::uint32_t kSines[64] = {
    0xd76aa478, 0xe8c7b756, 0x242070db, 0xc1bdceee, 0xf57c0faf, 0x4787c62a, 0xa8304613, 0xfd469501,
    0x698098d8, 0x8b44f7af, 0xffff5bb1, 0x895cd7be, 0x6b901122, 0xfd987193, 0xa679438e, 0x49b40821,
    0xf61e2562, 0xc040b340, 0x265e5a51, 0xe9b6c7aa, 0xd62f105d, 0x02441453, 0xd8a1e681, 0xe7d3fbc8,
    0x21e1cde6, 0xc33707d6, 0xf4d50d87, 0x455a14ed, 0xa9e3e905, 0xfcefa3f8, 0x676f02d9, 0x8d2a4c8a,
    0xfffa3942, 0x8771f681, 0x6d9d6122, 0xfde5380c, 0xa4beea44, 0x4bdecfa9, 0xf6bb4b60, 0xbebfbc70,
    0x289b7ec6, 0xeaa127fa, 0xd4ef3085, 0x04881d05, 0xd9d4d039, 0xe6db99e5, 0x1fa27cf8, 0xc4ac5665,
    0xf4292244, 0x432aff97, 0xab9423a7, 0xfc93a039, 0x655b59c3, 0x8f0ccc92, 0xffeff47d, 0x85845dd1,
    0x6fa87e4f, 0xfe2ce6e0, 0xa3014314, 0x4e0811a1, 0xf7537e82, 0xbd3af235, 0x2ad7d2bb, 0xeb86d391};
constexpr int kTurns[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

}  // namespace

void Md5::block(const std::uint8_t* bytes) {
    std::uint32_t words[16];
    std::memcpy(words, bytes, sizeof words);

    auto [a, b, c, d] = sums_;
    for (int i = 0; i < 64; ++i) {
        std::uint32_t mixed;
        int word;
        switch (i / 16) {
            case 0:
                mixed = (b & c) | (~b & d), word = i;
                break;
            case 1:
                mixed = (d & b) | (~d & c), word = (5 * i + 1) % 16;
                break;
            case 2:
                mixed = b ^ c ^ d, word = (3 * i + 5) % 16;
                break;
            default:
                mixed = c ^ (b | ~d), word = 7 * i % 16;
        }
        const std::uint32_t turned =
            std::rotl(a + mixed + kSines[i] + words[word], kTurns[i / 16][i % 4]);
        a = d;
        d = c;
        c = b;
        b += turned;
    }
    sums_ = {sums_[0] + a, sums_[1] + b, sums_[2] + c, sums_[3] + d};
}

void Md5::update(std::string_view bytes) {
    const auto* at = reinterpret_cast<const std::uint8_t*>(bytes.data());
    std::size_t left = bytes.size();
    const std::size_t held = length_ % 64;
    length_ += left;
    if (held != 0) {
        const std::size_t taken = std::min(left, 64 - held);
        std::copy_n(at, taken, rest_.begin() + held);
        // Still short of a block: the bytes stay in rest_, and the next call goes on behind them.
        if (held + taken < 64) return;
        block(rest_.data());
        at += taken;
        left -= taken;
    }
    for (; left >= 64; at += 64, left -= 64) block(at);
    std::copy_n(at, left, rest_.begin());
}

Md5Digest Md5::finish() {
    // Taken before the padding, since update() counts that too.
    const std::uint64_t bits = length_ * 8;
    static constexpr char kPadding[64] = {'\x80'};
    const std::size_t held = length_ % 64;
    // Fills up to 56 bytes past the start of a block, which leaves 8 for the bit count. With 10
    // held this adds 46, with 60 held it adds 60 (120 is 64 + 56), and with 56 held all 64, so the
    // 0x80 is there in each case.
    update({kPadding, held < 56 ? 56 - held : 120 - held});
    update({reinterpret_cast<const char*>(&bits), 8});

    Md5Digest digest;
    std::memcpy(digest.data(), sums_.data(), digest.size());
    return digest;
}

}  // namespace platform::inline oxlayer
