/*
 * Turns numbers and raw bytes into PDF text at the end of a string. A real is scaled to an
 * integer, stripped of closing zeros and laid out digit by digit from the right; an overlong
 * result gives way to a fixed text. Names keep regular characters and send the rest through the
 * hex routine.
 */
#include "engine/pdf/put.h"

#include <cmath>

namespace ox {
namespace {

constexpr double kScale[] = {1, 10, 100, 1000, 10000};
// The longest text a number may have, and what stands for a longer one.
constexpr std::size_t kLongest[] = {0, 7, 9, 9, 10};
constexpr std::string_view kTooLong[] = {"", "99999.9", "99999.99", "99999.999", "999999.9999"};

// The value times 10 to the power of `decimals`, rounded as printf does.
std::uint64_t scaled(double value, int decimals) {
    const double product = value * kScale[decimals];
    const double whole = std::floor(product);
    const double rest = product - whole;
    if (std::abs(rest - 0.5) > 1e-5) return static_cast<std::uint64_t>(whole) + (rest > 0.5);

    // So near to a half the product's own rounding could decide: take the exact decimals.
    char text[32];
    // 2.675 is stored slightly below that decimal, so with two decimals this yields 2.67 and 267
    // is returned, even if the product came out as 267.5.
    const char* end =
        std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, decimals).ptr;
    std::uint64_t digits = 0;
    for (const char* at = text; at < end; ++at)
        if (*at != '.') digits = digits * 10 + static_cast<std::uint64_t>(*at - '0');
    return digits;
}

}  // namespace

void putPiece(std::string& out, Real real) {
    const auto [value, decimals] = real;
    if (value == 0) return out.push_back('0');
    if (value == 1) return out.push_back('1');
    // Negated so that NaN, which fails the comparison, ends here too. The limit also keeps the
    // scaled digits within 64 bits.
    if (!(std::abs(value) < 1e10)) {
        out.append(kTooLong[decimals]);
        return;
    }

    std::uint64_t digits = scaled(std::abs(value), decimals);
    int fraction = decimals;
    // 1.5 with three decimals comes as 1500 and leaves as 15 with one decimal.
    while (fraction > 0 && digits % 10 == 0) {
        digits /= 10;
        --fraction;
    }

    char text[32];
    char* const end = text + sizeof text;
    char* at = end;
    for (int i = 0; i < fraction; ++i, digits /= 10) *--at = static_cast<char>('0' + digits % 10);
    if (fraction > 0) *--at = '.';
    do {
        *--at = static_cast<char>('0' + digits % 10);
        digits /= 10;
    } while (digits != 0);
    if (value < 0) *--at = '-';

    const std::string_view number(at, static_cast<std::size_t>(end - at));
    // The length counts sign and point: with one decimal, 100000.5 has 8 characters and becomes
    // 99999.9.
    out.append(number.size() > kLongest[decimals] ? kTooLong[decimals] : number);
}

void putPiece(std::string& out, Hex hex) {
    for (int shift = (hex.digits - 1) * 4; shift >= 0; shift -= 4)
        out.push_back("0123456789abcdef"[hex.value >> shift & 15]);
}

std::string hexDigits(std::string_view bytes) {
    std::string digits;
    digits.reserve(bytes.size() * 2);
    for (const char byte : bytes) {
        // Where char is signed, a byte from 0x80 up would otherwise give a negative index.
        const auto value = static_cast<std::uint8_t>(byte);
        digits.push_back("0123456789ABCDEF"[value >> 4]);
        digits.push_back("0123456789ABCDEF"[value & 15]);
    }
    return digits;
}

std::string nameText(std::string_view name) {
    std::string text;
    for (const char byte : name) {
        // Bytes from 0x80 up fail one of the range tests whether char is signed or not.
        const bool regular = byte > ' ' && byte <= '~' &&
                             std::string_view("()<>[]{}/%#").find(byte) == std::string_view::npos;
        if (regular)
            text.push_back(byte);
        else
            text.append("#").append(hexDigits({&byte, 1}));
    }
    return text;
}

}  // namespace ox
