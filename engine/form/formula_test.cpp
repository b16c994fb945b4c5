/*
 * Tests formulas from expression to displayed text, against a fixed set of fields instead of a
 * real form. One helper wraps lookups for fields, cells and names in a FormulaValues, evaluates
 * the expression under a mask and turns the result into UTF-8, so that each test compares plain
 * strings. The tests cover calculation, copying a field that stands alone, and cutting to the
 * decimals of a mask.
 */
#include "engine/form/formula.h"

#include <gtest/gtest.h>

#include <map>

#include "platform/codepage.h"

namespace ox {
namespace {

std::string evaluated(std::string_view expression, std::string_view mask = "#,##0.000000") {
    // Static, so the lambdas below can use it without a capture; std::less<> lets them look up a
    // string_view without building a string.
    static const std::map<std::string, std::string, std::less<>> kFields = {
        {"B", "4"},
        {"amount", "1,234.567"},
        {"debt", "-3"},
        {"text", "abc"},
        {"tel", "03-1234-5678"},
        {"day", "2024/01/02"},
        {"sum", "1+2"},
        {"padded", "  12"},
        {"nil", "-"},
        {"blank", ""},
        {"zero", "0"},
        {"\x95\x5C", "7"},  // the second byte is a backslash
        {"refund", "△1,200"},
        {"wide", "１，５００"},
        {"rate", "10%"},
        {"share", "00320%"},
        {"code", "(12)"},
        {"long", "0.12345678901234567890123"},
        {"name", "𠮷野"},
        {"10%net", "500"},
        {"1\x8C\x8E", "30"},  // January
    };
    const FormulaValues values{
        .field = [](std::string_view name) -> FormulaValues::Value {
            // Refused is not the same as blank: refused+1 must fail, while 5+blank+1 gives 6.
            if (name == "refused") return std::nullopt;
            const auto found = kFields.find(name);
            // An unknown name gives an empty text, which counts as 0, so X+5 is 5.
            return platform::utf16FromUtf8(found == kFields.end() ? "" : found->second);
        },
        .cell = [](std::string_view name, std::int32_t column,
                   std::int32_t row) -> FormulaValues::Value {
            // Column and row become digits of the value, so swapped indexes would show: T[2:3]
            // reads 123. The leading 1 appears only if the name arrives as T.
            return platform::utf16FromUtf8(std::string(name == "T" ? 1 : 0, '1') +
                                           std::to_string(column) + std::to_string(row));
        },
        .isName = [](std::string_view name) { return kFields.contains(name); }};
    const FormulaResult result = evaluateFormula(expression, mask, values);
    // An empty result stays distinct from a failure: 1.5X expects an empty text.
    return result.text ? platform::utf8FromUtf16(*result.text) : "fails";
}

TEST(Formula, Calculates) {
    struct Case {
        const char* expression;
        const char* result;
    };
    // Naming Case in the first entry fixes the element type for the rest. 20B-4 is 200 because B
    // is a field: 20 and its 4 join to 204. X is none, so 20X is a blank name and 20X+4 is 4.
    // 10000/1.1*1.1 ends in 9999.999999 because the quotient is cut before it is multiplied.
    for (auto [expression, result] : {
             Case{"1+2*3", "7.0"},
             {"1+\r\nB\r\n", "5.0"},
             {"(1+2)*3", "9.0"},
             {"2*3/4", "1.5"},
             {"10-4-3", "3.0"},
             {"-5+3", "-2.0"},
             {"5*(-2)", "-10.0"},
             {"-(1+2)", "-3.0"},
             {"((2))*((B+1)*2)", "20.0"},
             {"X+5", "5.0"},
             {"amount*2", "2469.134"},
             {"padded/5", "2.4"},
             {"-debt", "3"},
             {"10-debt", "13.0"},
             {"nil+5", "5.0"},
             {"5+blank+1", "6.0"},
             {"blank*2-blank", "0.0"},
             {"\x95\x5C*2", "14.0"},
             {"T[2:3]+1", "124.0"},
             {"100/3", "33.333333"},
             {"361537+(2014014*9250567)", "18630771807475.0"},
             {"99999999999999*(-1)", "-99999999999999.0"},
             {"3 * -2", "fails"},
             {"text+1", "fails"},
             {"day*2", "fails"},
             {"sum*3", "fails"},
             {"1/0", "fails"},
             {"1/(B-B)", "fails"},
             {"99999999999999+1", "fails"},
             {"100/3+1000", "1033.333333"},
             {"10000/1.1*1.1", "9999.999999"},
             {"1234/(100/3)", "37.02"},
             {"long*2", "0.246913"},
             {"5000-refund", "6200.0"},
             {"-refund*2", "2400.0"},
             {"wide/2", "750.0"},
             {"rate*2", "fails"},
             {"refused+1", "fails"},
             {"10%net*0.1+1\x8C\x8E", "80.0"},
             {"20B-4", "200.0"},
             {"20X+4", "4.0"},
             {"B*10%", "fails"},
             {"B*10 %", "fails"},
             {"B*\x82\x50\x82\x4F\x81\x93", "fails"},  // in wide characters
             {"1.5X", ""},
             {"X/X", "fails"},
             {"1/zero", "fails"},
             {"(1+2", "fails"},
             {"1)(2", "fails"},
             {"()", "fails"},
             {"1+", "fails"},
             {"", "fails"},
         })
        EXPECT_EQ(evaluated(expression), result) << expression;
}

TEST(Formula, CopiesALoneField) {
    EXPECT_EQ(evaluated("text"), "abc");
    EXPECT_EQ(evaluated("tel"), "03-1234-5678");
    EXPECT_EQ(evaluated("day"), "2024/01/02");
    EXPECT_EQ(evaluated("amount", "#,##0.00"), "1234.56");
    EXPECT_EQ(evaluated("text tel"), "abc03-1234-5678");
    // The first character takes two UTF-16 units, which must stay together.
    EXPECT_EQ(evaluated("name", "&&&&"), "𠮷野");
    EXPECT_EQ(evaluated("code", "&&&&"), "(12)");
    EXPECT_EQ(evaluated("refund", "#,##0"), "-1200");
    EXPECT_EQ(evaluated("refund", "&&&&"), "△1,200");
    // The minus makes this a calculation even under a text mask, so △1,200 is read as -1200 and
    // negated.
    EXPECT_EQ(evaluated("-refund", "&&&&"), "1200");
    EXPECT_EQ(evaluated("share", "####0.0"), "00320");
}

TEST(Formula, CutsToTheMask) {
    EXPECT_EQ(evaluated("1/3", "#,##0.00"), "0.33");
    EXPECT_EQ(evaluated("1/3", "9"), "0.3333333333333");
    // 3.015 is cut, not rounded to 3.02.
    EXPECT_EQ(evaluated("1.005*3", "0.00"), "3.01");
    EXPECT_EQ(evaluated("5/5", "9"), "1");
    EXPECT_EQ(evaluated("7/2", "#,##0"), "3");
    for (const char* mask : {"#,##0", "0.00", "9"}) EXPECT_EQ(evaluated("-zero", mask), "0");
    // Cutting -0.333 leaves no digit but zero, and the sign must go with the decimals.
    EXPECT_EQ(evaluated("0-1/3", "#,##0"), "0");
    EXPECT_EQ(evaluated("7/2", ""), "fails");
}

}  // namespace
}  // namespace ox
