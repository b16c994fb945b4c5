/*
 * Check digits come from a sum over the value, reduced by a modulus, while expandUpcE only
 * rearranges digits. Characters are not tested here, so the data must have been checked before.
 */
#include "engine/barcode/check_digits.h"

namespace ox {

char janCheckDigit(std::string_view digits) {
    std::size_t sum = 0;
    for (std::size_t i = 0; i < digits.size(); ++i) {
        // Counted from the right, so that the last digit weighs 3 at any length: 4901234 gives 3 *
        // 10 + 13 = 43, hence 7.
        const std::size_t digit = digits[digits.size() - 1 - i] - '0';
        sum += i % 2 == 0 ? 3 * digit : digit;
    }
    // The outer remainder turns 10 into 0 when the sum ends in 0.
    return static_cast<char>('0' + (10 - sum % 10) % 10);
}

char code39CheckCharacter(std::string_view data) {
    std::size_t sum = 0;
    for (const char c : data) sum += kCode39Characters.find(c);
    return kCode39Characters[sum % 43];
}

char nw7CheckCharacter(std::string_view data) {
    std::size_t sum = 0;
    for (const char c : data) sum += kNw7Characters.find(c);
    return kNw7Characters[(16 - sum % 16) % 16];
}

std::int32_t code128CheckValue(std::span<const std::int32_t> values) {
    if (values.empty()) return 0;
    std::int64_t sum = values[0];
    for (std::size_t i = 1; i < values.size(); ++i) sum += static_cast<std::int64_t>(i) * values[i];
    return static_cast<std::int32_t>(sum % 103);
}

std::string expandUpcE(std::string_view value) {
    const std::string head(value.substr(0, 3));  // number system, d1, d2
    const std::string d3(value.substr(3, 1)), d4(value.substr(4, 1)), d5(value.substr(5, 1));
    const char d6 = value[6];
    // 0123450 becomes 012, 0, 0000, 345: eleven digits again.
    if (d6 <= '2') return head + d6 + "0000" + d3 + d4 + d5;
    if (d6 == '3') return head + d3 + "00000" + d4 + d5;
    if (d6 == '4') return head + d3 + d4 + "00000" + d5;
    return head + d3 + d4 + d5 + "0000" + d6;
}

}  // namespace ox
