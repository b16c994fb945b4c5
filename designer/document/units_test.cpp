/*
 * Pins down the rounding of the length conversions, the ends of the pitch list, the order of the
 * colour bytes and the way texts are cut and judged by code page 932.
 */
#include "designer/document/units.h"

#include <gtest/gtest.h>

#include "designer/document/text_bytes.h"

namespace designer {
namespace {

TEST(Units, AreRounded) {
    EXPECT_EQ(twipsFromMm100(2540), 1440);
    EXPECT_EQ(twipsFromMm100(1000), 567);
    EXPECT_EQ(inchesFromTwips(1439), 0.99);
    // Cut toward zero; a floor would give -1.00 here.
    EXPECT_EQ(inchesFromTwips(-1439), -0.99);
    EXPECT_EQ(mmFromTwips(1440), 25);
    EXPECT_EQ(mm10FromTwips(1440), 254);
    EXPECT_STREQ(pitchText(6), "7.5");
    EXPECT_STREQ(pitchText(14), "30");
    EXPECT_STREQ(pitchText(15), "");
    EXPECT_EQ(toColour(0x123456), QColor(0x56, 0x34, 0x12));
}

TEST(TextBytes, CutAtCharacters) {
    EXPECT_EQ(leftBytes("漢字ab", 3), "漢");
    EXPECT_EQ(leftBytes("漢字ab", 5), "漢字a");
    EXPECT_EQ(leftBytes("ab", 5), "ab");
    // The first character is a surrogate pair; no half of it may remain.
    EXPECT_EQ(leftBytes("𠮷a", 0), "");
    EXPECT_EQ(byteLength("ｶﾅ漢"), 4);
    EXPECT_TRUE(fitsCodePage("表～①"));
    EXPECT_FALSE(fitsCodePage("©"));
    EXPECT_FALSE(fitsCodePage("𠮷"));
    // The tab stops the trimming, so the blank before it stays.
    EXPECT_EQ(trimBlanks("  a \t "), "a \t");
}

}  // namespace
}  // namespace designer
