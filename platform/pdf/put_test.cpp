/*
 * Checks the texts of numbers and names: fixed cases for short forms, bounds and escapes, and a
 * sweep of 80000 values that takes printf as the reference for rounding.
 */
#include "platform/pdf/put.h"

#include <gtest/gtest.h>

#include <cstdio>

namespace platform::inline oxlayer {
namespace {

std::string written(double value, int decimals) {
    std::string text;
    put(text, Real{value, decimals});
    return text;
}

TEST(PdfNumbers, AreShortAndBounded) {
    struct Case {
        double value;
        int decimals;
        const char* text;
    };
    // The first entry names its type, from which the type of the list is deduced. 123456.789 would
    // take ten characters where three decimals allow nine, while 123456.5 takes eight and stays.
    for (const auto& [value, decimals, text] : {Case{0, 3, "0"},
                                                {1, 3, "1"},
                                                {12.5, 3, "12.5"},
                                                {100, 3, "100"},
                                                {0.99996, 3, "1"},
                                                {-0.0004, 3, "-0"},
                                                {-0.5, 1, "-0.5"},
                                                {0.00004, 4, "0"},
                                                {123456.5, 3, "123456.5"},
                                                {123456.789, 3, "99999.999"},
                                                {-12345.678, 3, "99999.999"},
                                                {1e30, 1, "99999.9"}})
        EXPECT_EQ(written(value, decimals), text) << value;
}

// The last decimal is rounded from the exact value, not from a product that was rounded itself.
TEST(PdfNumbers, RoundLikePrintf) {
    // Every even i gives a tie in the fourth decimal, such as 2 / 16.0 + 0.0005 = 0.1255, which
    // takes the exact path of the rounding.
    for (int i = -40000; i < 40000; ++i) {
        const double value = i / 16.0 + 0.0005;
        char expected[40];
        const int length = std::snprintf(expected, sizeof expected, "%.3f", value);
        std::string text(expected, static_cast<std::size_t>(length));
        // The text has a point, so zeros of the whole part stay: 100.000 becomes 100. and then
        // 100.
        text.erase(text.find_last_not_of('0') + 1);
        if (text.back() == '.') text.pop_back();
        ASSERT_EQ(written(value, 3), text);
    }
}

TEST(PdfNames, EscapeWhatIsNoRegularCharacter) {
    EXPECT_EQ(nameText("Noto Sans/(A#)"), "Noto#20Sans#2F#28A#23#29");
}

}  // namespace
}  // namespace platform::inline oxlayer
