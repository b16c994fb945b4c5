/*
 * Checks the numbers that papers, print areas, free sizes and label pages come out with. The
 * fixture points the ini settings of the user to a temporary folder, so what one step stores with
 * a Settings can be read back by the next. Expected values are written out rather than computed,
 * so a change of rounding or of a preset shows at once.
 */
#include "designer/document/paper.h"

#include <gtest/gtest.h>

#include <QSettings>

#include "designer/document/setting_keys.h"
#include "tests/support/temp_folder.h"

namespace designer {
namespace {

// The folder is a member, so it exists before the constructor's body hands its path to QSettings.
// The tests make their Settings after that.
struct PaperTest : testing::Test {
    PaperTest() {
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope,
                           QString::fromStdString(folder.path()));
    }
    const ox::test::TempFolder folder;
};

TEST_F(PaperTest, StandardPapersLieBothWays) {
    Settings settings;
    PageSettings page;
    ASSERT_TRUE(setStandardPaper(page, 5, false, settings));
    EXPECT_EQ(page.paper, QSize(11905, 16837));
    EXPECT_EQ(page.area, QSize(10753, 15685));
    EXPECT_EQ(page.margin, QPoint(576, 576));
    // This area is for landscape only, and it replaces the presets that the upright page got
    // above.
    setPrintArea(settings, 5, true, {{15000, 10000}, {100, 200}});
    ASSERT_TRUE(setStandardPaper(page, 5, true, settings));
    EXPECT_EQ(page.paper, QSize(16837, 11905));
    EXPECT_EQ(page.area, QSize(15000, 10000));
    EXPECT_EQ(page.margin, QPoint(100, 200));
    // 0 and 13 are no papers, 11 and 12 are the free sizes.
    for (const int code : {0, 11, 12, 13})
        EXPECT_FALSE(setStandardPaper(page, code, true, settings));
}

TEST_F(PaperTest, FreeSizesAreInMmOrInches) {
    const std::vector<FreeSize> sizes = {
        {"伝票", true, true, {21000, 10000}, {500, 500}, {20000, 9000}},
        {"check", false, false, {827, 1169}, {10, 10}, {800, 1100}}};
    Settings settings;
    setFreeSizes(settings, sizes);
    EXPECT_EQ(freeSizes(settings), sizes);
    PageSettings page;
    setFreePaper(page, sizes[0]);
    // 210 mm are 11905.5 twips and round up to 11906, one more than the 11905 in the table for A4.
    EXPECT_EQ(page.paper, QSize(11906, 5669));
    EXPECT_TRUE(page.landscape);
    EXPECT_EQ(page.paperCode, kFreePaperMm);
    setFreePaper(page, sizes[1]);
    // 827 x 14.4 is 11908.8.
    EXPECT_EQ(page.paper.width(), 11909);
    EXPECT_EQ(page.paperCode, kFreePaperInch);
}

TEST_F(PaperTest, AnAreaEndsWithItsPaper) {
    Settings settings;
    setPrintArea(settings, 5, false, {{20000, 30000}, {1000, 500}});
    setFreeSizes(settings, std::vector<FreeSize>{
                               {"小", true, true, {15000, 8000}, {1000, 1000}, {19000, 27700}}});
    // The margins of 1000 and 500 stay, and the area gets the rest: 11905 - 1000 and 16837 - 500.
    EXPECT_EQ(printArea(settings, 5, false).size, QSize(10905, 16337));
    EXPECT_EQ(freeSizes(settings)[0].area, QSize(14000, 7000));
    // Entry 0, value 6 is the width of the area. It was cut before it was stored, not only on
    // reading.
    EXPECT_EQ(settings.get(keys::kNFreeSize, "06"), 14000);  // also for other programs
}

TEST_F(PaperTest, FormDesignShowsOneLabel) {
    PageSettings page;
    page.paper = {11905, 16837};
    page.area = {10753, 15685};
    page.margin = {576, 576};
    page.labels = {true, 2, 5, {4819, 2835}, {}};
    // 4819 + 2 x 576 = 5971 and 2835 + 2 x 576 = 3987.
    EXPECT_EQ(canvasPage(page, Mode::kFormDesign).page, QSize(5971, 3987));
    EXPECT_EQ(canvasPage(page, Mode::kFormDesign).cell, QSize(4819, 2835));
    EXPECT_EQ(canvasPage(page, Mode::kReportPrinting).page, page.paper);
}

}  // namespace
}  // namespace designer
