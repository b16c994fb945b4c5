/*
 * Turns numbers, hexadecimal values and names into PDF text. The putPiece overloads write at a
 * place where the caller has made room, as much as roomOf tells, and return the end of what they
 * wrote, so that one piece can follow another; no null ends the text. The other two functions
 * build strings byte by byte.
 */
#include "platform/pdf/put.h"

#include <algorithm>
#include <cmath>

namespace platform::inline oxlayer {
namespace {

constexpr std::uint32_t kScale[] = {1, 10, 100, 1000, 10000};
// The longest text a number may have, and what stands for a longer one.
constexpr std::ptrdiff_t kLongest[] = {0, 7, 9, 9, 10};
constexpr std::string_view kTooLong[] = {"", "99999.9", "99999.99", "99999.999", "999999.9999"};

// A positive value times 10 to the power of `decimals`, rounded as printf does.
std::uint64_t scaled(double value, int decimals) {
    // Callers pass values below 1e10, so the product is at most about 1e14 and fits 64 bits.
    // 0.99996 with three decimals gives 999.96, which is 999 and a rest of 0.96, hence 1000.
    const double product = value * kScale[decimals];
    const auto whole = static_cast<std::uint64_t>(product);
    const double rest = product - static_cast<double>(whole);
    if (std::abs(rest - 0.5) > 1e-5) return whole + (rest > 0.5);

    // So near to a half the product's own rounding could decide: take the exact decimals.
    char text[32];
    const char* end =
        std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, decimals).ptr;
    std::uint64_t digits = 0;
    for (const char* at = text; at < end; ++at)
        if (*at != '.') digits = digits * 10 + static_cast<std::uint64_t>(*at - '0');
    return digits;
}

}  // namespace

char* putPiece(char* at, std::string_view text) {
    return at + text.copy(at, text.size());
}

char* putPiece(char* at, Real real) {
    const auto [value, decimals] = real;
    if (value == 0) return putPiece(at, '0');
    if (value == 1) return putPiece(at, '1');
    // Negated so that NaN, for which the comparison is false, ends here too, together with the
    // infinities.
    if (!(std::abs(value) < 1e10)) return putPiece(at, kTooLong[decimals]);

    char* const begin = at;
    if (value < 0) *at++ = '-';
    const std::uint64_t digits = scaled(std::abs(value), decimals);
    // Nearly all have three decimals, and dividing by what the compiler knows is much faster.
    const std::uint64_t whole = decimals == 3 ? digits / 1000 : digits / kScale[decimals];
    at = putPiece(at, whole);
    auto fraction = static_cast<std::uint32_t>(digits - whole * kScale[decimals]);
    if (fraction > 0) *at++ = '.';
    // Widened to four digits, the first is written until nothing is left, so no zeros stand at the
    // end. 12.05 leaves 50 of 12050, then 500, which writes 0 and 5.
    for (fraction *= kScale[4 - decimals]; fraction > 0; fraction = fraction % 1000 * 10)
        *at++ = static_cast<char>('0' + fraction / 1000);
    // Sign and point count as well. The longer text is overwritten from its first character.
    return at - begin > kLongest[decimals] ? putPiece(begin, kTooLong[decimals]) : at;
}

char* putPiece(char* at, Exact exact) {
    constexpr double kFar = 1e9, kNear = 1e-9;
    // NaN becomes 0 here too. The two bounds keep the digits of to_chars within roomOf.
    if (!(std::abs(exact.value) > kNear)) return putPiece(at, '0');
    const double value = std::clamp(exact.value, -kFar, kFar);
    return std::to_chars(at, at + roomOf(exact), value, std::chars_format::fixed).ptr;
}

char* putPiece(char* at, Hex hex) {
    for (int shift = (hex.digits - 1) * 4; shift >= 0; shift -= 4)
        *at++ = "0123456789abcdef"[hex.value >> shift & 15];
    return at;
}

std::string hexDigits(std::string_view bytes) {
    std::string digits;
    digits.reserve(bytes.size() * 2);
    for (const char byte : bytes) {
        const auto value = static_cast<std::uint8_t>(byte);
        digits.push_back("0123456789ABCDEF"[value >> 4]);
        digits.push_back("0123456789ABCDEF"[value & 15]);
    }
    return digits;
}

std::string nameText(std::string_view name) {
    std::string text;
    for (const char byte : name) {
        // Bytes from 0x80 fail one of the two comparisons whether char is signed or not, so each
        // byte of a UTF-8 letter is escaped.
        const bool regular = byte > ' ' && byte <= '~' &&
                             std::string_view("()<>[]{}/%#").find(byte) == std::string_view::npos;
        if (regular)
            text.push_back(byte);
        else
            text.append("#").append(hexDigits({&byte, 1}));
    }
    return text;
}

}  // namespace platform::inline oxlayer
