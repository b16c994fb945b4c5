/*
 * Checks that a field, a formula and a graph read the same number from an amount as people write
 * it. One table pairs spellings with their numbers, the other lists texts that must be refused
 * rather than guessed at. A single test sends each row through the readers and compares the
 * results as doubles, so a new spelling needs only a new row.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string>

#include "engine/api/field_format.h"
#include "engine/chart/chart.h"
#include "engine/form/error_codes.h"
#include "engine/form/formula.h"
#include "platform/codepage.h"

namespace ox {
namespace {

struct Amount {
    // UTF-8; the test converts it to UTF-16 before any reader gets it.
    const char* written;
    double number;
};

// Neighbouring rows often differ in one detail that decides. A hyphen at the end is a minus in
// "1,200-" and "$1,200-", but only closes the amount in "¥1,234-" and "金1,234円-". Brackets round
// the number make it negative, brackets round a word do not: "(1,200)" is -1200, "(税込)1,000" is
// 1000. Commas may part groups of three or of four digits, and a sign without digits counts as 0.
constexpr Amount kAmounts[] = {
    {"0", 0},
    {"1000", 1000},
    {"1,080", 1080},
    {"1,234,567.89", 1234567.89},
    {"12,3456,7890", 1234567890},
    {"1 234 567", 1234567},
    {"007", 7},
    {".5", 0.5},
    {"5.", 5},
    {"１，０８０", 1080},
    {"１２．５", 12.5},
    // Negative
    {"-1,200", -1200},
    {"- 1200", -1200},
    {"−1200", -1200},
    {"－１２００", -1200},
    {"△1,200", -1200},
    {"▲ 1,200", -1200},
    {"1,200-", -1200},
    {"(1,200)", -1200},
    {"（１，２００）", -1200},
    {"¥(1,200)", -1200},
    {"(¥1,200)", -1200},
    {"(1,200円)", -1200},
    {"(1,200)円", -1200},
    {"¥-1,200", -1200},
    {"-¥1,200", -1200},
    {"△金1,200円", -1200},
    {"値引-500円", -500},
    {"-税込500", -500},
    {"$1,200-", -1200},
    {"-0", 0},
    {"-", 0},
    {"－", 0},
    {"¥-", 0},
    // Blanks, line ends and quotes
    {"1000\r\n", 1000},
    {"1000\n", 1000},
    {"\t1000\t", 1000},
    {"  1,000  ", 1000},
    {"　1,000　", 1000},
    {"1,000\xC2\xA0", 1000},
    {"\"1,000\"", 1000},
    {"\"-1,000\"\r\n", -1000},
    {"'1000", 1000},
    {"「1,000」", 1000},
    // Currencies
    {"¥1,000", 1000},
    {"￥１，０００", 1000},
    {"\\1,000", 1000},
    {"¥ 1,000", 1000},
    {"$1,000.50", 1000.5},
    {"£5", 5},
    {"USD 1,000", 1000},
    {"1,000円", 1000},
    {"1,000 円", 1000},
    {"金1,234円", 1234},
    {"金 1,234 円也", 1234},
    {"金1,234円-", 1234},
    {"¥1,234-", 1234},
    {"￥１，２３４－", 1234},
    {"¥1,234ー", 1234},
    {"500.-", 500},
    {"Fr.500", 500},
    {"No.5", 5},
    // Marks and units
    {"1,080※", 1080},
    {"1,080*", 1080},
    {"※1,080", 1080},
    {"*1,080*", 1080},
    {"@1,080", 1080},
    {"+5", 5},
    {"約1,000", 1000},
    {"1,000(税込)", 1000},
    {"(税込)1,000", 1000},
    {"25個", 25},
    {"25 個", 25},
    {"3枚", 3},
    {"コピー5枚", 5},
    {"メーター500", 500},
    {"T-シャツ 2", 2},
    {"12kg", 12},
    {"12KB", 12},
    {"12Mbps", 12},
    {"12 m", 12},
    {"25㎡", 25},
    {"20℃", 20},
    {"1,000/月", 1000},
    {"1,000,", 1000},
    {"8%", 8},
    {"10 %", 10},
    {"12.5％", 12.5},
    {"-150%", -150},
};

// Here a number could be found, but maybe not the one that was meant. Multipliers are refused, so
// "12K" is here while "12KB" and "12kg" are units and give 12. So are two numbers in one text,
// uneven groups such as "1,23,456", a sign given twice as in "(-5)", brackets without a partner,
// and signs outside the accepted ones, such as "▼".
constexpr const char* kRefused[] = {
    "abc",   "※",     "1,5",    "1,23,456", "1.234,56",  "1.2.3",        "12 34",
    "1/2",   "10-12", "10～12", "2026/4/1", "3×500",     "1000\n2000",   "12\t345",
    "100萬", "5拾円", "10万円", "3千",      "1,000千円", "2億",          "1兆",
    "12K",   "12 M",  "5K円",   "１２Ｋ",   "1E5",       "03-1234-5678", "12-A",
    "--5",   "-△5",   "(5",     "5)",       "りんご(5)", "-5-",          "(-5)",
    "ー500", "―500",  "500ー",  "5△",       "1〇〇",     "10:30",        "10円50銭",
    "▼500",  "▽500",  "Δ500",   "﹣500",    "⁻500",      "マイナス500",  "minus 500",
    "負500", "赤500", "A-12",   "No-12",    "INV-100",   "2½",           "10³",
    "5五",   "5 Ⅲ",   "⑸00",    "①500",     "#DIV/0!",   "Err:502",
};

// What a field shows, what a formula makes of the value and where a graph draws it, whose
// values have neither separators nor quotes.
TEST(Amounts, AreTheSameEverywhere) {
    // Room for eleven digits before the point and four after it; numbers in the table have to stay
    // within that to come back unchanged.
    constexpr std::string_view kMask = "##,###,###,##0.####";
    // The multiplication makes the formula take its operand as a number. Whatever field name it
    // asks for, it gets the value under test.
    const auto calculated = [&](const std::u16string& value) {
        const FormulaValues values{
            .field = [&](std::string_view) { return value; }, .cell = {}, .isName = {}};
        return evaluateFormula("A*1", kMask, values).text;
    };
    // strtod stops at the first character it cannot use, so "1,080" would read as 1 if the comma
    // stayed.
    const auto toNumber = [](std::string text) {
        std::erase(text, ',');
        return std::strtod(text.c_str(), nullptr);
    };
    // The amount is to arrive as one value, of which the first is taken; at throws when there is
    // none, and the test fails.
    const auto drawn = [](std::u16string value) {
        std::erase_if(value, [](char16_t c) { return c == u',' || c == u'\t' || c == u'"'; });
        return chartData(platform::markedFromUtf16(value)).at(0);
    };
    for (const auto& [written, number] : kAmounts) {
        // Names the written amount in each failure, since the checks go on after one.
        SCOPED_TRACE(written);
        const std::u16string value = platform::utf16FromUtf8(written);
        const auto field = formatByMaskW({}, kMask, value);
        EXPECT_EQ(field.result, kOk);
        EXPECT_EQ(toNumber(platform::utf8FromUtf16(field.text.value_or(u"none"))), number);
        // For a percentage the field and the graph keep the number as written, 8 for "8%". The
        // formula is expected to yield no text, or one that reads as 0.
        const bool isRate = value.find_first_of(u"%％") != std::u16string::npos;  // 8 or 0.08
        EXPECT_EQ(toNumber(platform::utf8FromUtf16(calculated(value).value_or(u"0"))),
                  isRate ? 0 : number);
        EXPECT_EQ(drawn(value), number);
    }
    for (const char* written : kRefused) {
        SCOPED_TRACE(written);
        const std::u16string value = platform::utf16FromUtf8(written);
        EXPECT_NE(formatByMaskW({}, kMask, value).result, kOk);
        EXPECT_EQ(calculated(value), std::nullopt);
    }
}

}  // namespace
}  // namespace ox
