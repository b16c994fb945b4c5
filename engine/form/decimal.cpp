/*
 * Calculates with decimals held as an integer and a count of fraction digits. The operations work
 * on 128-bit integers and hand their result to fit(), which brings it into the range that Decimal
 * promises; from them, nullopt means that the integer part has no room or the divisor is zero. For
 * output, the two sides of a picture are filled apart and the sign goes in last.
 */
#include "engine/form/decimal.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace ox {
namespace {

using Wide = __int128;

constexpr std::int32_t kDigits = 14;
constexpr std::int32_t kMaxScale = 13;

// The last one is 10^27; intermediate values stay below 10^28, well within 128 bits.
constexpr auto kPowers = [] {
    std::array<Wide, 28> powers{1};
    for (std::size_t i = 1; i < powers.size(); ++i) powers[i] = powers[i - 1] * 10;
    return powers;
}();

Wide magnitude(Wide value) {
    return value < 0 ? -value : value;
}

// Without trailing zeros of the fraction, which loses the digits that have no room.
std::optional<Decimal> fit(Wide digits, std::int32_t scale) {
    // Drops one fraction digit a turn: 1.0000001 squared is 100000020000001 at scale 14, loses its
    // last digit for scale 13, then its zeros, and ends as 10000002 at scale 7. Zero ends at scale
    // 0.
    while (scale > 0 &&
           (scale > kMaxScale || magnitude(digits) >= kPowers[kDigits] || digits % 10 == 0))
        digits /= 10, --scale;
    if (magnitude(digits) >= kPowers[kDigits]) return std::nullopt;
    return Decimal{static_cast<std::int64_t>(digits), scale};
}

bool isPosition(char c) {
    return c == '9' || c == 'z' || c == 'Z';
}

std::string formatInteger(std::int64_t whole, std::string_view picture) {
    std::string digits;  // one per position, from the right
    for (char c : picture)
        if (isPosition(c)) digits.push_back(' ');
    // Digits beyond the last position are lost: 123456 in zzz9 leaves 3456.
    for (char& digit : digits) {
        digit = static_cast<char>('0' + whole % 10);
        whole /= 10;
    }
    std::string text;
    for (char c : picture) {
        if (isPosition(c)) {
            const char digit = digits.back();
            digits.pop_back();
            if (!text.empty() || c == '9' || digit != '0') text.push_back(digit);
        } else if (c == ',' && !text.empty()) {
            text.push_back(',');
        }
    }
    return text;
}

std::string formatFraction(std::int64_t fraction, std::int32_t scale, std::string_view picture) {
    std::string text;
    std::size_t fixed = 0;  // length up to the last position that always shows
    for (char c : picture) {
        if (!isPosition(c)) continue;
        // Once the number has no more digits, scale stays at -1 and the position shows 0. A
        // fraction of 5 at scale 2 gives 5 / 10 % 10 = 0, then 5 / 1 % 10 = 5.
        scale = std::max(scale - 1, -1);
        text.push_back(scale < 0
                           ? '0'
                           : static_cast<char>('0' + fraction / std::int64_t(kPowers[scale]) % 10));
        if (c == '9') fixed = text.size();
    }
    while (text.size() > fixed && text.back() == '0') text.pop_back();
    return text;
}

}  // namespace

std::optional<Decimal> parseDecimal(std::string_view text) {
    // Only one closing point goes, so "1.2." passes and "1.2.3" fails.
    if (text.ends_with('.')) text.remove_suffix(1);
    Wide digits = 0;
    std::int32_t scale = 0;
    bool negative = false;
    bool fraction = false;
    for (const char c : text) {
        if (c == '-') {
            if (negative) return std::nullopt;
            negative = true;
        } else if (c == '.') {
            if (fraction) return std::nullopt;
            fraction = true;
        } else if (c >= '0' && c <= '9' && !(fraction && scale == kMaxScale)) {
            // At most 14 integer and 13 fraction digits get in, so the value stays below 10^27.
            // Leading zeros do not count.
            digits = digits * 10 + (c - '0');
            if (!fraction && digits >= kPowers[kDigits]) return std::nullopt;
            scale += fraction;
        }
    }
    return fit(negative ? -digits : digits, scale);
}

std::optional<Decimal> decimalAdd(Decimal a, Decimal b) {
    const std::int32_t scale = std::max(a.scale, b.scale);
    return fit(a.digits * kPowers[scale - a.scale] + b.digits * kPowers[scale - b.scale], scale);
}

std::optional<Decimal> decimalSubtract(Decimal a, Decimal b) {
    return decimalAdd(a, {-b.digits, b.scale});
}

std::optional<Decimal> decimalMultiply(Decimal a, Decimal b) {
    return fit(Wide{a.digits} * b.digits, a.scale + b.scale);
}

std::optional<Decimal> decimalDivide(Decimal dividend, Decimal divisor) {
    if (divisor.digits == 0) return std::nullopt;
    // a / 10^s divided by b / 10^t is a * 10^t over b * 10^s, two integers.
    const Wide over = magnitude(dividend.digits) * kPowers[divisor.scale];
    const Wide under = magnitude(divisor.digits) * kPowers[dividend.scale];
    Wide digits = over / under;
    if (digits >= kPowers[kDigits]) return std::nullopt;

    std::int32_t scale = 0;
    // Long division, one fraction digit a turn, up to 13 of them or 14 digits in all: 100000 / 3
    // starts from 33333 and stops at 33333333333333 with scale 9.
    for (Wide rest = over % under; scale < kMaxScale && digits < kPowers[kDigits - 1]; ++scale) {
        rest *= 10;
        digits = digits * 10 + rest / under;
        rest %= under;
    }
    return fit((dividend.digits < 0) != (divisor.digits < 0) ? -digits : digits, scale);
}

std::string formatDecimalPicture(Decimal number, std::string_view picture) {
    const std::size_t point = picture.find('.');
    const std::string_view wholePicture = picture.substr(0, point);
    const std::int64_t digits = std::abs(number.digits);
    const auto unit = static_cast<std::int64_t>(kPowers[number.scale]);
    std::string text = formatInteger(digits / unit, wholePicture);
    // A sign takes a blank position before the number, or its first digit when there is none.
    const std::size_t room =
        std::ranges::count_if(wholePicture, [](char c) { return isPosition(c) || c == ','; });
    // Taken before the fraction is added, since room counts the integer part only: 0005 fills
    // 9999, so -5 becomes -005.
    const bool full = text.size() >= room;
    if (point != std::string_view::npos)
        text += '.' + formatFraction(digits % unit, number.scale, picture.substr(point + 1));
    if (number.digits < 0 && !text.empty()) {
        if (full) text.erase(0, 1);
        text.insert(0, 1, '-');
    }
    return text;
}

}  // namespace ox
