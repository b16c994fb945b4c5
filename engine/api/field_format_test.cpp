/*
 * Pins down what the edit masks show, by tables of mask, value and expected text. The date and
 * number tables call formatDateText and formatNumberText directly, so they see texts before any
 * padding or check for blanks; the text table goes through formatByMask and formatByMaskW and
 * expects both encodings to agree. Literals are UTF-8 and are converted before they reach the code
 * under test.
 */
#include "engine/api/field_format.h"

#include <gtest/gtest.h>

#include "engine/form/error_codes.h"
#include "platform/codepage.h"

namespace ox {
namespace {

std::string sjis(std::string_view utf8) {
    return platform::cp932FromUtf8(utf8);
}

TEST(DateMask, ReadsGroupsOfDigitsAndNamesTheEra) {
    struct Case {
        const char* mask;
        const char* value;
        const char* shown;
    };
    // Values are not checked against the calendar, so month 13 stays. A single M keeps the digits
    // as they came: "20260401" gives "04", but "2026/4/1" gives "4". 1989 1 7, 2019-04-30 and
    // 2019-05-01 stand at the borders of eras, and 1868/1/1 lies before the first one, so it shows
    // the plain year without a name. In "HH:MM" the second pair is minutes.
    for (const auto& [mask, value, shown] : {
             Case{"YYYY/MM/DD", "2019/5/1", "2019/05/01"},
             Case{"GGGE年MM月DD日", "2019/05/01", "令和1年05月01日"},
             Case{"GE.MM.DD", "1989 1 7", "S64.01.07"},
             Case{"G", "2019-04-30", "H"},
             Case{"G", "2019-05-01", "R"},
             Case{"GGE", "1868/1/1", "1868"},
             Case{"HH:NN", "9:5", "09:05"},
             Case{"yyyy/mm/dd hh:nn", "2020/1/2 3:4", "2020/01/02 03:04"},
             Case{"YYYY年YY", "2026", "2026年"},
             Case{"GGGE年M月D日", "20260401", "令和8年04月01日"},
             Case{"YYYY/MM/DD HH:NN", "20260401 9:05", "2026/04/01 09:05"},
             Case{"YYYY/M/D", "２０２６年４月１日", "2026/4/1"},
             Case{"YY/MM/DD", "26/4/1", "26/04/01"},
             Case{"YYYY年M月", "2026-13-1", "2026年13月"},
             Case{"HH:MM", "9:45", "09:45"},
             Case{"YYYY/MM/DD", "none", "0000/00/00"},
             Case{"YYYY/MM/DD", "2026/4", "2026/04/00"},
             Case{"E年M月D日", "令和８年4月1日", "8年4月1日"},
             Case{"Y年Mヶ月", "12/0", "12年0ヶ月"},
             Case{"YYYY/MM/DD", "202604011", "202604011/00/00"},
         })
        EXPECT_EQ(formatDateText({}, sjis(mask), sjis(value)), sjis(shown)) << mask << ' ' << value;
    // Blank values are tested through formatByMaskW because the check for them stands before
    // formatDateText, which would give zeros.
    for (const char16_t* blank : {u"", u"  ", u"　", u"\r\n"})
        EXPECT_EQ(formatByMaskW({}, "YY/MM/DD", blank).text, u"");
}

TEST(DateMask, CallersErasGoFirstFromTheirStart) {
    const std::vector<std::string> eras = {sjis("20300101:Z:新:新元"), sjis("20250101:bad")};
    // The caller's era starts in 2030, so 2031 is its year 2, and GGG takes the last of its names.
    EXPECT_EQ(formatDateText(eras, "GGGE", "2031/1/1"), sjis("新元2"));
    // The day before that era starts falls back to the built-in one, 2029 - 2018 = 11. The entry
    // without its names is passed over, though its date would match.
    EXPECT_EQ(formatDateText(eras, "GGGE", "2029/12/31"), sjis("令和11"));
}

TEST(NumberPicture, PlacesDigitsWithoutRounding) {
    struct Case {
        const char* picture;
        const char* value;
        const char* shown;  // null: does not fit
    };
    // A minus takes a digit's place: "-1234" needs five and "#,##0" has four. Triangles, brackets
    // and a minus behind the number all make it negative, but the dash in "￥1,234-" does not.
    // Leading zeros stay under "####" and go under a picture with commas. Zeros behind the last
    // decimal place may be dropped, other digits there may not: "12.500" fits "#0.0", while "12.5"
    // does not fit "#,##0".
    for (const auto& [picture, value, shown] : {
             Case{"#,###,##0", "1234567", "1,234,567"},
             Case{"#,###,##0", "￥1,234-", "1,234"},
             Case{"#,###,##0", "1,234円", "1,234"},
             Case{"##,##0", "-1234", "-1,234"},
             Case{"#,###,##0", "-123", "-123"},
             Case{"#,##0", "-1234", nullptr},
             Case{"0000", "42", "0042"},
             Case{"0000", "-42", "-042"},
             Case{"#,##0.00", "3.5", "3.50"},
             Case{"#.##", "1.50", "1.5 "},
             Case{"#,##0", "$1,200.00", "1,200"},
             Case{"#,##0", "00001200", "1,200"},
             Case{"#,###,##0", "0001200", "1,200"},
             Case{"##,##0.0", "-00001200.5", "-1,200.5"},
             Case{"#0.0", "0000.5", "0.5"},
             Case{"0.0", "-0.5", nullptr},
             Case{"####", "0012", "0012"},  // of staff, customers
             Case{"#0.0", "12.500", "12.5"},
             Case{"#.##", "1", "1   "},
             Case{"#.", "7", "7."},
             Case{"#,##0", "12.5", nullptr},
             Case{"#,##0", "", "0"},
             Case{"###", "0", ""},
             Case{",000", "-12", nullptr},
             Case{"##,##0", "△1,234", "-1,234"},
             Case{"##,##0", "▲ 500", "-500"},
             Case{"##,##0", "(1,234)", "-1,234"},
             Case{"##,##0", "￥（1,234）", "-1,234"},
             Case{"##,##0", "\u22121,234", "-1,234"},
             Case{"##,##0", "－１，２３４円", "-1,234"},
             Case{"##,##0", "1234-", "-1,234"},
             Case{"##,##0", "25個", "25"},
             Case{"##0.0", "１２．５%", "12.5"},
             Case{"##,##0", "-", "0"},
             Case{"##,##0", "-0", "0"},
             Case{"##0.00", "-0.00", "0.00"},
             Case{"#,###,##0", "12千円", nullptr},
             Case{"#,###,##0", "1,5", nullptr},
             Case{"#,###,##0", "ー500", nullptr},
             Case{"#,###,##0", "500ー", nullptr},
             Case{"#,###,##0", "\u2013500", nullptr},
             Case{"#,###,##0", "-500-", nullptr},
             Case{"#,###,##0", "(500", nullptr},
             Case{"#,###,##0", "5/12", nullptr},
             Case{"#,###,##0", "未定", nullptr},
         }) {
        const auto [result, text] = formatNumberText(picture, platform::utf16FromUtf8(value), 0);
        EXPECT_EQ(result, shown ? kOk : kTooLong) << picture << ' ' << value;
        // The word "nothing" tells a missing text from an empty one, which "###" gives for "0".
        EXPECT_EQ(text.value_or("nothing"), shown ? shown : "nothing") << picture << ' ' << value;
    }
    // A second point makes the result kBadMask, although the picture is good and there is a fill
    // character.
    for (const char16_t* wrong : {u"1.2.3", u"2026.4.1", u"１．２．３"})
        EXPECT_EQ(formatNumberText("#,##0", wrong, '*').result, kBadMask);
    for (const char* wrong : {"0#", ".#0", "#.#.#", "#,##x", "#.0,0"})
        EXPECT_EQ(formatNumberText(wrong, u"", 0).result, kBadMask) << wrong;
    // The fill covers the whole picture with its comma, five characters here.
    EXPECT_EQ(formatNumberText("#,##0", u"12.5", '*').text, "*****");
}

TEST(CalculatedNumber, KeepsItsIntegerDigits) {
    struct Case {
        const char* mask;
        const char* number;
        const char* shown;
    };
    // The sign counts as part of the integer digits, so "-123456" needs seven places and six are
    // filled with stars. With a fraction only decimals are lost. Under "#,##0" the stars come from
    // the number picture itself, which has four places for five digits.
    for (const auto& [mask, number, shown] : {
             Case{"@@@@@@", "1234560", "******"},
             Case{"&&&&&&", "-123456", "******"},
             Case{"&&&&&&", "1234.5678", "1234.5"},
             Case{"&&&&", "1234.5678", "1234"},
             Case{"&&&&&", "1234.5678", "1234"},
             Case{"#,##0", "12345", "*****"},
         }) {
        EXPECT_EQ(formatCalculated({true, '*', {}}, mask, number).text, shown) << mask << number;
    }
    // Without a fill character there is no text at all, even where cutting is allowed.
    EXPECT_EQ(formatCalculated({true, 0, {}}, "@@@@@@", "1234560").text, std::nullopt);
}

TEST(TextMask, AlignsAndCutsByHalfWidthCells) {
    struct Case {
        const char* mask;
        const char* value;
        std::int32_t result;
        const char* cut;  // shown when texts are cut
    };
    // A full-width character is not split: in "abcd漢" it would need cells five and six, so four
    // cells are shown. Blanks beyond the mask are no overflow, but a character behind them is, as
    // in "漢字  様". Line ends are not counted.
    for (const auto& [mask, value, result, cut] : {
             Case{"@@@@@", "ab", kOk, "   ab"},
             Case{"@@@@@", "abcdef", kTooLong, "abcde"},
             Case{"@@@@@", "abcd漢", kTooLong, "abcd"},
             Case{"&&&&&", "ab", kOk, "ab"},
             Case{"&&&", "漢字", kTooLong, "漢"},
             Case{"&&&&", "漢字\r\n", kOk, "漢字"},
             Case{"&&&&&", "漢字 　　  ", kOk, "漢字 "},
             Case{"&&&&", "漢字  様", kTooLong, "漢字"},
             Case{"@@@@@", "漢字\n", kOk, " 漢字"},
         }) {
        for (const bool cuts : {false, true}) {
            const auto narrow = formatByMask({cuts, 0, {}}, mask, sjis(value));
            const auto wide = formatByMaskW({cuts, 0, {}}, mask, platform::utf16FromUtf8(value));
            EXPECT_EQ(narrow.result, result);
            EXPECT_EQ(wide.result, result);
            // A text that is too long is shown only when cutting is on; the result stays kTooLong
            // either way.
            const bool shows = cuts || result == kOk;
            EXPECT_EQ(narrow.text.value_or("nothing"), shows ? sjis(cut) : "nothing");
            EXPECT_EQ(wide.text.value_or(u"nothing"),
                      platform::utf16FromUtf8(shows ? cut : "nothing"));
        }
    }
    EXPECT_EQ(formatByMask({}, "@@&", "a").result, kBadMask);
    EXPECT_EQ(formatByMask({}, "#,##0", "1234").text, "1,234");
    // The padding is added by formatByMask; formatNumberText alone would give "7".
    EXPECT_EQ(formatByMask({}, "#,##0", "7").text, "    7");
}

}  // namespace
}  // namespace ox
