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
    for (const auto& [mask, value, shown] : {
             Case{"YYYY/MM/DD", "2019/5/1", "2019/05/01"},
             Case{"GGGE年MM月DD日", "2019/05/01", "令和1年05月01日"},
             Case{"GE.MM.DD", "1989 1 7", "S64.01.07"},
             Case{"G", "2019-04-30", "H"},
             Case{"G", "2019-05-01", "R"},
             Case{"GGE", "1868/1/1", "1868"},
             Case{"HH:NN", "9:5", "09:05"},
             Case{"yyyy/mm/dd hh:nn", "2020/1/2 3:4", "2020/01/02 03:04"},
             Case{"YYYY/MM/DD", "none", "0000/00/00"},
             Case{"YYYY年YY", "2026", "2026年"},
             Case{"YY", "", ""},
         })
        EXPECT_EQ(formatDateText({}, sjis(mask), sjis(value)), sjis(shown)) << mask << ' ' << value;
}

TEST(DateMask, CallersErasGoFirstFromTheirStart) {
    const std::vector<std::string> eras = {sjis("20300101:Z:新:新元"), sjis("20250101:bad")};
    EXPECT_EQ(formatDateText(eras, "GGGE", "2031/1/1"), sjis("新元2"));
    EXPECT_EQ(formatDateText(eras, "GGGE", "2029/12/31"), sjis("令和11"));
}

TEST(NumberPicture, PlacesDigitsWithoutRounding) {
    struct Case {
        const char* picture;
        const char* value;
        const char* shown;  // null: does not fit
    };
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
             Case{"#.##", "1", "1   "},
             Case{"#.", "7", "7."},
             Case{"#,##0", "12.5", nullptr},
             Case{"#,##0", "", "0"},
             Case{"###", "0", ""},
             Case{",000", "-12", nullptr},
         }) {
        const auto [result, text] = formatNumberText(picture, sjis(value), 0);
        EXPECT_EQ(result, shown ? kOk : kTooLong) << picture << ' ' << value;
        EXPECT_EQ(text.value_or("nothing"), shown ? shown : "nothing") << picture << ' ' << value;
    }
    for (const char* wrong : {"0#", ".#0", "#.#.#", "#,##x", "#.0,0"})
        EXPECT_EQ(formatNumberText(wrong, "", 0).result, kBadMask) << wrong;
    EXPECT_EQ(formatNumberText("#,##0", "12.5", '*').text, "*****");
}

TEST(TextMask, AlignsAndCutsByHalfWidthCells) {
    struct Case {
        const char* mask;
        const char* value;
        std::int32_t result;
        const char* cut;  // shown when texts are cut
    };
    for (const auto& [mask, value, result, cut] : {
             Case{"@@@@@", "ab", kOk, "   ab"},
             Case{"@@@@@", "abcdef", kTooLong, "abcde"},
             Case{"@@@@@", "abcd漢", kTooLong, "abcd"},
             Case{"&&&&&", "ab", kOk, "ab"},
             Case{"&&&", "漢字", kTooLong, "漢"},
         }) {
        for (const bool cuts : {false, true}) {
            const auto narrow = formatByMask({cuts, 0, {}}, mask, sjis(value));
            const auto wide = formatByMaskW({cuts, 0, {}}, mask, platform::utf16FromUtf8(value));
            EXPECT_EQ(narrow.result, result);
            EXPECT_EQ(wide.result, result);
            const bool shows = cuts || result == kOk;
            EXPECT_EQ(narrow.text.value_or("nothing"), shows ? sjis(cut) : "nothing");
            EXPECT_EQ(wide.text.value_or(u"nothing"),
                      platform::utf16FromUtf8(shows ? cut : "nothing"));
        }
    }
    EXPECT_EQ(formatByMask({}, "@@&", "a").result, kBadMask);
    EXPECT_EQ(formatByMask({}, "#,##0", "1234").text, "1,234");
    EXPECT_EQ(formatByMask({}, "#,##0", "7").text, "    7");
}

}  // namespace
}  // namespace ox
