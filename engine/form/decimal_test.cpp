/*
 * Checks the decimals against tables of chosen cases and against a slow reference that calculates
 * on strings of digits. Results are compared as text, which show() writes with one wide picture or
 * as "fails". In the reference, the functions of school work on unsigned integers, where an empty
 * string is zero, and Exact adds sign and scale. Its text() cuts a result to fourteen digits and
 * gives it the form that show() has.
 */
#include "engine/form/decimal.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>

namespace ox {
namespace {

// Has room for fourteen integer digits with a sign and for thirteen of the fraction, so show()
// cuts nothing; the two 9s make zero read 0.0.
constexpr std::string_view kPicture = "zzzzzzzzzzzzzz9.9zzzzzzzzzzzz";

std::string show(std::optional<Decimal> number) {
    return number ? formatDecimalPicture(*number, kPicture) : "fails";
}

std::string calculate(std::string_view a, char op, std::string_view b) {
    const Decimal x = parseDecimal(a).value();
    const Decimal y = parseDecimal(b).value();
    switch (op) {
        case '+':
            return show(decimalAdd(x, y));
        case '-':
            return show(decimalSubtract(x, y));
        case '*':
            return show(decimalMultiply(x, y));
        default:
            return show(decimalDivide(x, y));
    }
}

TEST(Decimal, ParsesText) {
    struct Case {
        const char* text;
        const char* value;
    };
    // The integer part may have fourteen digits, not counting leading zeros, and the fraction
    // thirteen. In the last case eleven integer digits leave room for three of the five behind the
    // point.
    for (auto [text, value] : {Case{"123.45", "123.45"},
                               {"-0.5", "-0.5"},
                               {"", "0.0"},
                               {"1.2.3", "fails"},
                               {"1.2.", "1.2"},
                               {"--1", "fails"},
                               {"1,234", "1234.0"},
                               {"00099999999999999", "99999999999999.0"},
                               {"123456789012345", "fails"},
                               {"0.0000000000001", "0.0000000000001"},
                               {"0.00000000000001", "0.0"},
                               {"12345678901.23456", "12345678901.234"}})
        EXPECT_EQ(show(parseDecimal(text)), value) << text;
}

TEST(Decimal, CalculatesWithinFourteenDigits) {
    struct Case {
        const char* a;
        char op;
        const char* b;
        const char* result;
    };
    // A result is cut, never rounded: 0.1234567 squared is 0.01524155677489 and loses the 9.
    // 99999999999999 + 1 has no fraction digit to give up and fails, while 9999999999999.9 + 0.1
    // drops the zero behind its point.
    for (auto [a, op, b, result] : {
             Case{"99999999999999", '+', "1", "fails"},
             {"99999999999999", '-', "1", "99999999999998.0"},
             {"-99999999999998", '-', "1", "-99999999999999.0"},
             {"0.0000000000001", '+', "0.0000000000001", "0.0000000000002"},
             {"-0.5", '+', "0.5", "0.0"},
             {"12345678901.234", '+', "0.0000001", "12345678901.234"},
             {"9999999999999.9", '+', "0.1", "10000000000000.0"},
             {"9999999", '*', "9999999", "99999980000001.0"},
             {"99999999", '*', "9999999", "fails"},
             {"1.0000001", '*', "1.0000001", "1.0000002"},
             {"10000000000", '*', "10000000000", "fails"},
             {"0.1234567", '*', "0.1234567", "0.0152415567748"},
             {"1", '/', "3", "0.3333333333333"},
             {"100000", '/', "3", "33333.333333333"},
             {"1", '/', "0.3", "3.3333333333333"},
             {"-10", '/', "4", "-2.5"},
             {"10", '/', "-4", "-2.5"},
             {"0", '/', "-5", "0.0"},
             {"1", '/', "0", "fails"},
             {"1000000000000", '/', "0.5", "2000000000000.0"},
             {"10000000000000", '/', "0.5", "20000000000000.0"},
             {"50000000000000", '/', "0.5", "fails"},
             {"1", '/', "3.3333333333333", "0.3"},
         })
        EXPECT_EQ(calculate(a, op, b), result) << a << op << b;
}

TEST(Decimal, WritesPictures) {
    struct Case {
        const char* number;
        const char* picture;
        const char* text;
    };
    // Digits above the picture are lost without a failure, a minus takes the place of the first
    // digit if the positions are full, and without a point the fraction is not shown.
    for (auto [number, picture, text] : {Case{"5", "zzz9.99", "5.00"},
                                         {"-5", "zzz9.99", "-5.00"},
                                         {"1234.5", "zzz9.99", "1234.50"},
                                         {"0.05", "zzz9.99", "0.05"},
                                         {"123456", "zzz9.99", "3456.00"},
                                         {"1234.5", "zz,zz9", "1,234"},
                                         {"0.05", "zz,zz9", "0"},
                                         {"5", "9999", "0005"},
                                         {"-5", "9999", "-005"},
                                         {"0", "zzzz", ""},
                                         {"-1234", "zzz9", "-234"},
                                         {"-0.5", kPicture.data(), "-0.5"}})
        EXPECT_EQ(formatDecimalPicture(parseDecimal(number).value(), picture), text)
            << number << " with " << picture;
}

// School arithmetic on digit strings, most significant first, as the exact reference.
namespace school {

std::string trim(std::string digits) {
    digits.erase(0, std::min(digits.find_first_not_of('0'), digits.size()));
    return digits;
}

bool less(const std::string& a, const std::string& b) {
    // Needs numbers without leading zeros: only then is the longer one the greater.
    return a.size() != b.size() ? a.size() < b.size() : a < b;
}

std::string add(std::string a, std::string b) {
    if (a.size() < b.size()) a.swap(b);
    // After the swap a is the longer one, and zeros in front of b line up the digits.
    b.insert(0, a.size() - b.size(), '0');
    int carry = 0;
    for (std::size_t i = a.size(); i-- > 0; carry /= 10) {
        carry += a[i] - '0' + b[i] - '0';
        a[i] = static_cast<char>('0' + carry % 10);
    }
    return trim(std::string(carry ? "1" : "").append(a));
}

std::string subtract(std::string a, std::string b) {  // a is not less than b
    b.insert(0, a.size() - b.size(), '0');
    for (std::size_t i = a.size(); i-- > 0;) {
        // A borrow is added to the next digit of b, which may become one above '9'; comparison and
        // difference still hold. The first digit never borrows, as a is not less than b.
        if (a[i] < b[i]) a[i] += 10, b[i - 1]++;
        a[i] = static_cast<char>('0' + a[i] - b[i]);
    }
    return trim(a);
}

std::string multiply(const std::string& a, const std::string& b) {
    std::string sum;
    for (char digit : b) {
        // Each digit of b first moves the sum one place: 12 * 34 is 36, then 360 + 48 = 408.
        sum += sum.empty() ? "" : "0";
        for (int i = 0; i < digit - '0'; ++i) sum = add(sum, a);
    }
    return trim(sum);
}

std::string divide(const std::string& a, const std::string& b) {
    std::string rest;
    std::string quotient;
    for (char digit : a) {
        rest = trim(rest + digit);
        quotient += '0';
        // Counts in the quotient digit how often b fits. With a zero b this loop would never end,
        // so the caller must rule that out.
        for (; !less(rest, b); ++quotient.back()) rest = subtract(rest, b);
    }
    return trim(quotient);
}

}  // namespace school

// An exact value: sign, digits and the number of fraction digits among them.
struct Exact {
    bool negative = false;
    std::string digits;
    // May exceed the length of digits: 0.05 is "5" with scale 2.
    std::size_t scale = 0;

    // What fourteen digits hold of it, cut at the end of the fraction.
    std::string text() const {
        std::string rest = digits;
        std::size_t fraction = scale;
        // Counts down even when no digit is left, as the scale of a small product can be far above
        // its length.
        for (; fraction > 0 && (fraction > 13 || rest.size() > 14); --fraction)
            if (!rest.empty()) rest.pop_back();
        if (rest.size() > 14) return "fails";
        // Zero, or what is cut to nothing, has no sign.
        if (rest.empty()) return "0.0";
        // Makes sure of a digit before the point: "5" at scale 2 becomes "005", then "0.05".
        if (rest.size() <= fraction) rest.insert(0, fraction + 1 - rest.size(), '0');
        rest.insert(rest.size() - fraction, 1, '.');
        while (rest.ends_with('0')) rest.pop_back();
        if (rest.ends_with('.')) rest += '0';
        if (rest == "0.0") return rest;
        return std::string(negative ? "-" : "").append(rest);
    }
};

Exact add(Exact a, Exact b) {
    const std::size_t scale = std::max(a.scale, b.scale);
    // Zeros bring both to one scale; trimming turns a zero with such zeros back into the empty
    // string.
    a.digits = school::trim(a.digits + std::string(scale - a.scale, '0'));
    b.digits = school::trim(b.digits + std::string(scale - b.scale, '0'));
    if (a.negative == b.negative) return {a.negative, school::add(a.digits, b.digits), scale};
    // The larger magnitude comes first, as subtract() needs, and gives the sign: 3 + -5 becomes 5
    // - 3 with a minus.
    if (school::less(a.digits, b.digits)) std::swap(a, b);
    return {a.negative, school::subtract(a.digits, b.digits), scale};
}

Exact multiply(const Exact& a, const Exact& b) {
    return {a.negative != b.negative, school::multiply(a.digits, b.digits), a.scale + b.scale};
}

std::string divide(const Exact& a, const Exact& b) {
    if (b.digits.empty()) return "fails";
    // The 13 extra zeros turn the whole quotient into one with 13 fraction digits: 1 / 3 gives
    // 3333333333333. text() may cut more.
    const std::string quotient = school::divide(a.digits + std::string(b.scale + 13, '0'),
                                                b.digits + std::string(a.scale, '0'));
    return Exact{a.negative != b.negative, quotient, 13}.text();
}

TEST(Decimal, AgreesWithExactArithmetic) {
    std::mt19937 random(20);
    const auto number = [&] {
        const std::size_t length = 1 + random() % 14;
        Exact exact;
        for (std::size_t i = 0; i < length; ++i)
            exact.digits += static_cast<char>('0' + random() % 10);
        // Not above the count of digits, since asText() puts the point that far from the end.
        exact.scale = random() % (std::min<std::size_t>(length, 13) + 1);
        exact.negative = random() % 2;
        return exact;
    };
    const auto asText = [](const Exact& exact) {
        std::string text = exact.digits;
        text.insert(text.size() - exact.scale, 1, '.');
        return std::string(exact.negative ? "-" : "").append(text);
    };
    for (int i = 0; i < 20000; ++i) {
        Exact a = number();
        Exact b = number();
        const std::string left = asText(a);
        const std::string right = asText(b);
        // Trimmed only after asText(), which needs the leading zeros to place the point.
        a.digits = school::trim(a.digits);
        b.digits = school::trim(b.digits);
        std::string expected;
        const char op = "+-*/"[i % 4];
        switch (op) {
            case '+':
                expected = add(a, b).text();
                break;
            case '-':
                expected = add(a, {!b.negative, b.digits, b.scale}).text();
                break;
            case '*':
                expected = multiply(a, b).text();
                break;
            default:
                expected = divide(a, b);
                break;
        }
        ASSERT_EQ(calculate(left, op, right), expected) << left << ' ' << op << ' ' << right;
    }
}

}  // namespace
}  // namespace ox
