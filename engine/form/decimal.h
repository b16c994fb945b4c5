// Decimal numbers of 14 digits for calculated fields. Nothing is rounded: digits of the fraction
// that have no room are cut, and a number whose integer part has none fails.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace ox {

// digits / 10^scale, with |digits| below 10^14 and scale 0 to 13. Trailing zeros of the fraction
// may stay, so compare with equal(), not bit by bit.
struct Decimal {
    std::int64_t digits = 0;
    std::int32_t scale = 0;
};

// Takes "-", one "." and digits; skips any other character. Fails on a second "-" or ".".
std::optional<Decimal> parseDecimal(std::string_view text);

std::optional<Decimal> decimalAdd(Decimal a, Decimal b);
std::optional<Decimal> decimalSubtract(Decimal a, Decimal b);
std::optional<Decimal> decimalMultiply(Decimal a, Decimal b);
std::optional<Decimal> decimalDivide(Decimal dividend, Decimal divisor);

// A picture of "9" (digit), "z" (digit, blank for leading and trailing zeros), "," and ".": -1234.5
// with zzz,zz9.99 gives -1,234.50. Leading blanks are left out.
std::string formatDecimalPicture(Decimal number, std::string_view picture);

}  // namespace ox
