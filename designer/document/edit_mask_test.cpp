#include "designer/document/edit_mask.h"

#include <gtest/gtest.h>

namespace designer {
namespace {

TEST(EditMask, RefusesWrongMixtures) {
    for (const char* mask :
         {"#,##0.00", "0.0#", "&&&", "@@@", "!@@@", "&!", "!&", "ABC", "", "YYYY", ",.#"})
        EXPECT_TRUE(isEditMask(mask)) << mask;
    for (const char* mask : {"0#", "1.2", "&@", "@&", "@!", "#!", "A#", "0.0.", "&0", "@,",
                             "#\r\n#", "&\n&", "YYYY\nMM"})
        EXPECT_FALSE(isEditMask(mask)) << mask;
    for (const char* stored : {"#\r\n#", "&\n&", "YYYY\nMM"})
        EXPECT_TRUE(isEditMask(stored, true)) << stored;
    EXPECT_FALSE(isEditMask("0\r\n#", true));
}

TEST(EditMask, TakesTheSignsOfAnInputMethod) {
    for (const auto& [typed, mask] : {std::pair{"＃、＃＃０", "#,##0"},
                                      {"＃，＃＃０．００", "#,##0.00"},
                                      {"０。０", "0.0"},
                                      {"＆＆＆", "&&&"},
                                      {"ＹＹＹＹ年Ｍ月", "YYYY年M月"},
                                      {"M月、D日", "M月、D日"}})
        EXPECT_EQ(withPlainSigns(typed), mask);
    EXPECT_FALSE(isEditMask(withPlainSigns("￥＃、＃＃０")));
}

struct Number {
    int digits, decimals;
    bool comma, zeroFill, zeroHide;
    const char* mask;
};

TEST(EditMask, IsBuiltAndReadBack) {
    for (const auto& [digits, decimals, comma, zeroFill, zeroHide, mask] :
         {Number{2, 2, false, false, false, "#0.00"}, Number{5, 2, true, false, false, "##,##0.00"},
          Number{5, 2, true, false, true, "##,###.##"},
          Number{5, 2, true, true, false, "00,000.00"},
          Number{7, 0, true, false, false, "#,###,##0"}, Number{4, 0, true, false, false, "#,##0"},
          Number{3, 0, false, false, false, "##0"}, Number{1, 3, false, false, true, "#.###"}}) {
        EditMask settings;
        settings.kind = EditMask::Kind::kNumber;
        settings.digits = digits;
        settings.decimals = decimals;
        settings.comma = comma;
        settings.zeroFill = zeroFill;
        settings.zeroHide = zeroHide;
        EXPECT_EQ(buildEditMask(settings), mask);
        EXPECT_EQ(parseEditMask(mask), settings) << mask;
        EXPECT_TRUE(isEditMask(mask));
    }
    EditMask settings;
    settings.kind = EditMask::Kind::kNumber;
    settings.digits = 0;
    settings.decimals = 0;
    EXPECT_EQ(buildEditMask(settings), "0");
    settings.digits = 5;
    EXPECT_EQ(parseEditMask("#,##0.00\r\n##").decimals, 4);
    settings.zeroFill = settings.zeroHide = true;  // the second does not count then
    EXPECT_EQ(buildEditMask(settings), "00000");
}

TEST(EditMask, HasDatesAndTimes) {
    for (int date = -1; date < static_cast<int>(kDateMasks.size()); ++date)
        for (int time = -1; time < static_cast<int>(kTimeMasks.size()); ++time) {
            EditMask settings;
            settings.kind = EditMask::Kind::kDate;
            settings.date = date;
            settings.withDate = date >= 0;
            settings.time = time;
            settings.withTime = time >= 0;
            if (date < 0 && time < 0) continue;
            EXPECT_EQ(parseEditMask(buildEditMask(settings)), settings) << date << " " << time;
        }
    const EditMask typed = parseEditMask("mm/dd hh:nn");
    EXPECT_EQ(typed.date, 1);
    EXPECT_EQ(typed.time, 1);
    for (const char* other : {"", "\r\n", "!", ",#", ".0"}) {
        EXPECT_EQ(parseEditMask(other).kind, EditMask::Kind::kDate);
        EXPECT_FALSE(parseEditMask(other).withDate || parseEditMask(other).withTime);
    }
}

TEST(EditMask, HasColumnsOfText) {
    EditMask settings;
    settings.columns = 4;
    EXPECT_EQ(buildEditMask(settings), "&&&&");
    settings.fillBlanks = true;
    EXPECT_EQ(buildEditMask(settings), "@@@@");
    EXPECT_EQ(parseEditMask("@@@@"), settings);
    settings.columns = 0;
    EXPECT_EQ(buildEditMask(settings), "");
}

}  // namespace
}  // namespace designer
