/*
 * Draws charts from comma-separated lists and judges them by what comes out: counted pixels,
 * rendered PDF pages, text read back from a PDF, or the return code. The drawing tests go through
 * draw, which converts the lists and calls drawGraph on a TestJob; the last two tests call
 * chartParams instead and look at the parsed values. Positions and sizes are hundredths of a
 * millimetre, and the page works in 1440 units an inch, so 2540 becomes 1440. Colours hold red in
 * the low byte: 255 is red, 65280 green and 16711680 blue.
 */
#include "engine/api/free_charts.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <map>

#include "engine/chart/chart_layout.h"
#include "engine/output/context.h"
#include "engine/output/draw_state.h"
#include "platform/codepage.h"
#include "tests/support/gallery.h"

namespace ox {
namespace {

// Lists are written in UTF-8 here.
struct Lists {
    std::int32_t kind;
    // Values run through the series of the first category, then through those of the second. A
    // scatter chart (kind 6) takes pairs of x and y instead.
    std::string data;
    // Starts with the lowest value, the highest value and the step of the scale, followed by the
    // colour of the labels. For kind 6 this is the scale of y.
    std::string numInfo;
    // Seven fields for each series, starting with its name and two colours; the last series may
    // stop early. For kind 6 this is the scale of x.
    std::string info1;
    // A name and a colour for each category. For kind 6 the second number is the colour of the
    // points and the third divides their coordinates, so 1500 with 1000 stands for 1.5.
    std::string info2;
};

// Converts the UTF-8 lists to code page 932 before the call, as drawGraph gets its text here in
// that encoding. Returns the code of drawGraph unchanged, so that callers can also expect
// failures.
std::int32_t draw(Job& job, const Lists& lists, std::int32_t x, std::int32_t y, std::int32_t width,
                  std::int32_t height) {
    // Three pairs of font name and size in one list.
    const std::string fonts =
        platform::cp932FromUtf8("ＭＳ ゴシック,9,ＭＳ ゴシック,9,ＭＳ ゴシック,9");
    const std::string info1 = platform::cp932FromUtf8(lists.info1);
    const std::string info2 = platform::cp932FromUtf8(lists.info2);
    const std::string numbers = platform::cp932FromUtf8(lists.numInfo);
    const std::string data = platform::cp932FromUtf8(lists.data);
    return drawGraph(job, {lists.kind, x, y, width, height, data, fonts, numbers, info1, info2});
}

// Red, green and blue series with their hatches, pens and markers.
const std::string kSeries =
    "東京,255,16777215,0,1,0,1,大阪,32768,13434828,0,6,1,2,福岡,16711680,16777215,0,10,2,5";
const std::string kMonths = "４月,0,５月,0,６月,0,７月,255";
// Three series in four months. April has 12.5, 8 and 3 million, the highest single value is 14
// million, and the highest sum of a month is June with 14 + 6 + 7.5 = 27.5 million.
const std::string kSales =
    "12500000,8000000,3000000,9500000,11000000,4500000,14000000,6000000,7500000,5000000,2500000,"
    "10000000";

// One chart of each kind from 1 to 10. Kind 5 stacks its series, so its scale goes to 30 million
// where the others need only 15. HatchesStartAtTheChart takes the entry at index 1, so a new order
// here changes what that test draws.
const Lists kKinds[] = {
    {1, kSales, "0,15000000,5000000,0,円,1", kSeries, kMonths},
    {2, kSales, "0,15000000,5000000,0,円,1", kSeries, kMonths},
    {3, "45,30,25", "0,0,0,0,,1", kSeries, ""},
    {4, kSales, "0,15000000,5000000,0,円,1", kSeries, kMonths},
    {5, kSales, "0,30000000,10000000,0,円,1", kSeries, kMonths},
    {6, "1500,2000,2500,3500,4000,1000,5500,6000,7000,7500", "0,8,2,0,個", "0,8,2,0,cm",
     "5,255,1000"},
    {7, kSales, "0,15000000,5000000,0,円,1", kSeries, kMonths},
    {8, kSales, "0,15000000,5000000,0,円,1", kSeries, kMonths},
    {9, kSales, "0,15000000,5000000,0,円,1", kSeries, kMonths},
    {10, "45,30,25", "0,0,0,0,,1", kSeries, ""},
};

// Has losses below 0, and its last value, 1300, goes beyond the 1000 where the scales below end.
const std::string kProfit = "-300,500,200,-150,800,-50,950,-400,100,400,700,1300";

const Lists kSpecialCases[] = {
    // Scales across and below 0, with partial steps at both ends.
    {2, kProfit, "-450,1000,200,0,百万円,1", kSeries, kMonths},
    {1, kProfit, "-450,1000,200,0,百万円,1", kSeries, kMonths},
    {9, kProfit, "-450,1000,200,0,百万円,1,101,255,0,0,0,0,2,50,16777215,16744448,1", kSeries,
     kMonths},
    {8, kProfit, "-450,1000,200,0,百万円,1,305,255,0,0,0,0,2,50,0,0,1,6,255,65535", kSeries,
     kMonths},
    {7, kProfit, "-450,1000,200,0,百万円,1", kSeries, kMonths},
    {6, "-3,-2,4,5,7,-4,2,8", "-5,10,5,0,個", "-4,8,2,0,cm", "3,16711680,1"},
    // Without categories.
    {2, "12,7,9", "0,12,4,0,台,1", kSeries, ""},
    {7, "12,7,9", "0,12,4,0,台,1", kSeries, ""},
    {10, "100", "0,0,0,0,,1", "全部,255,0,0,1", ""},
    {4, "5,3,4,2,5,1,4,4,2,5,3,3,2,4,5,1,4,3,2,5,3", "0,5,2,0,点,1", kSeries,
     "価格,0,品質,0,納期,0,対応,0,提案,0,信頼,0,技術,0"},
};

// Puts the charts on one page in two columns, from left to right and then down: the chart at index
// 3 starts at 9500, 5450. Returns the finished output of the job.
std::string drawCharts(OutputKind kind, const std::string& name, std::span<const Lists> charts) {
    // A PNG is drawn at 200 percent, which is 192 dots an inch, to match the resolution at which
    // expectSameCharts renders the PDF.
    TestJob job(kind, TestJob::emptyForm(), kind == OutputKind::kPng ? 200 : 100);
    std::int32_t i = 0;
    for (const Lists& chart : charts) {
        // EXPECT and not ASSERT: a fatal assertion cannot be used in a function that returns a
        // value, and this way the charts after a failed one are still drawn.
        EXPECT_EQ(draw(job.job(), chart, i % 2 * 9500, i / 2 * 5450, 9300, 5300), kOk)
            << chart.kind;
        ++i;
    }
    return job.finish(name);
}

// Draws the same charts as a PNG and as a PDF, and compares the two pages over their whole area.
// Both have 192 dots an inch, so equal coordinates mean the same place.
void expectSameCharts(const std::string& name, std::span<const Lists> charts) {
    const test::RenderedPage picture =
        test::renderPng(drawCharts(OutputKind::kPng, name + ".png", charts));
    const test::RenderedPage pdf =
        test::renderPdf(drawCharts(OutputKind::kPdf, name + ".pdf", charts), 192);
    test::expectSameLook(picture, pdf, {0, 0, picture.width, picture.height}, 47);
    // The printed page is not compared with the others; only the return codes checked in
    // drawCharts count here.
    drawCharts(OutputKind::kPrinter, name + "-printed.pdf", charts);
}

// Draws the same chart twice, with the brush origin at 0, 0 and then at 3, 2. The outputs must be
// equal byte for byte, so the hatches may not depend on an origin left by an earlier object.
TEST(Chart, HatchesStartAtTheChart) {
    std::string pages[2];
    for (std::int32_t before = 0; before < 2; ++before) {
        TestJob job;
        devSetBrushOrgEx(job.context(), 3 * before, 2 * before);  // as another object leaves it
        ASSERT_EQ(draw(job.job(), kKinds[1], 1000, 1000, 8000, 8000), 0);
        pages[before] = job.finish();
    }
    EXPECT_EQ(pages[0], pages[1]);
}

TEST(ChartGallery, ShowsEveryKind) {
    expectSameCharts("charts", kKinds);
}

TEST(ChartGallery, ShowsSpecialScalesAndFills) {
    expectSameCharts("charts-special", kSpecialCases);
}

// The most pixels of the colour in one row, or in one column, of a part of the page.
std::int32_t longest(const test::RenderedPage& page, const platform::RECT& part,
                     platform::COLORREF colour, bool level) {
    // Indexed by row or by column, so it has room for the longer side of the page.
    std::vector<std::int32_t> counts(std::size_t(std::max(page.width, page.height)));
    for (std::int32_t y = part.top; y < part.bottom; ++y)
        for (std::int32_t x = part.left; x < part.right; ++x)
            counts[std::size_t(level ? y : x)] += page.colour(x, y) == colour;
    return std::ranges::max(counts);
}

// The amounts do not fit in 32 bits. The first value equals the end of the scale, so its bar gives
// the full length, and the others must measure 12.5 / 20 = 0.625 and 3 / 20 = 0.15 of it, give or
// take two pixels.
TEST(Chart, BarsKeepTheProportionOfBillionsOfYenAtEveryResolution) {
    const std::string series = "a,255,0,0,1,0,0,b,65280,0,0,1,0,0,c,16711680,0,0,1,0,0";
    for (const std::int32_t zoom : {100, 625}) {  // 96 and 600 dots an inch
        TestJob job(OutputKind::kPng, TestJob::emptyForm(), zoom);
        const std::int32_t kinds[] = {1, 2, 8, 9};
        for (std::int32_t i = 0; i < 4; ++i)
            ASSERT_EQ(draw(job.job(),
                           {kinds[i], "20000000000,12500000000.5,3000000000",
                            "0,20000000000,5000000000", series, ""},
                           i % 2 * 9000, i / 2 * 9000, 8500, 8500),
                      kOk);
        const PageTransform transform = pageTransform(job.context());
        const test::RenderedPage page = job.pixels("bars.png");
        for (std::int32_t i = 0; i < 4; ++i) {
            // The 9000 between two charts is 5102.4 page units, here 5103, and a chart of 8500 is
            // 4819. A box of 5000 therefore holds one chart with a margin and stops before the
            // next.
            const platform::RECT part = transform.box(i % 2 * 5103, i / 2 * 5103, 5000, 5000);
            const bool level = isHorizontal(static_cast<ChartKind>(kinds[i]));
            const double full = longest(page, part, 0x0000FF, level);
            // Makes sure that there is a bar to measure. Without it, three lengths of 0 would pass
            // the comparisons below.
            EXPECT_GT(full, 2 * zoom);
            EXPECT_NEAR(longest(page, part, 0x00FF00, level), full * 12.5 / 20, 2) << kinds[i];
            EXPECT_NEAR(longest(page, part, 0xFF0000, level), full * 3 / 20, 2) << kinds[i];
        }
    }
}

// Returns the first 1000 bytes of the text that pdftotext finds, without spaces, line ends and
// page ends, so that callers can compare it however the text was broken into lines.
std::string textOf(const std::string& pdf) {
    const std::string path = platform::createTemporaryFile("oxtest");
    // The stream is a temporary, closed at the end of this statement, so the file is complete
    // before pdftotext opens it.
    std::ofstream(path, std::ios::binary) << pdf;
    FILE* reader = popen(("pdftotext -raw " + path + " -").c_str(), "r");
    std::string text(1000, '\0');
    text.resize(std::fread(text.data(), 1, text.size(), reader));
    pclose(reader);
    platform::deleteFile(path);
    std::erase_if(text, [](char c) { return c == '\n' || c == '\f' || c == ' '; });
    return text;
}

// Draws one chart on a page of its own and counts the pixels of exactly this colour on the whole
// page. Blended pixels at the edges do not count, which is why callers compare two counts or allow
// a tolerance.
std::int32_t pixelsOf(const Lists& lists, platform::COLORREF colour, std::int32_t zoom = 100) {
    TestJob job(OutputKind::kPng, TestJob::emptyForm(), zoom);
    EXPECT_EQ(draw(job.job(), lists, 1000, 1000, 10000, 10000), kOk);
    const test::RenderedPage page = job.pixels("");
    std::int32_t count = 0;
    for (std::int32_t y = 0; y < page.height; ++y)
        for (std::int32_t x = 0; x < page.width; ++x) count += page.colour(x, y) == colour;
    return count;
}

// Percentages must add up to 100. In the second case the shares are 92.49, five times 1.25 and
// 1.24; rounded one by one they make only 98, so the first two slices get one more each. Negative
// values leave no slice unless all are negative, when their sizes count. A share that rounds to 0
// has no label. In the last case (500) is a loss, so 1000 and 2000 make 33 and 67.
TEST(Chart, SharesOfAPieAddUp) {
    for (const auto& [data, shares] : {
             std::pair{"12500000000,18000000000,3000000000", "37%54%9%"},
             {"12165,165,165,165,165,165,163", "93%2%1%1%1%1%1%"},
             {"1,1,1", "34%33%33%"},
             {"30,-20,70,,0", "30%70%"},  // no slice for a loss
             {"-30,-70", "30%70%"},
             {"1000000,1", "100%"},
             {"29,71", "29%71%"},
             {"1000円\t２０００\t(500)", "33%67%"},
         }) {
        TestJob job(OutputKind::kPdf);
        std::string series = "a,0,0,0,1";
        // Adds a series for each separator, so there are as many series as values. The two leading
        // zeros complete the seven fields of the series before.
        for (const char c : std::string(data))
            if (c == ',' || c == '\t') series += ",0,0,a,0,0,0,1";
        ASSERT_EQ(draw(job.job(), {3, data, "0", series, ""}, 0, 0, 9000, 9000), kOk);
        EXPECT_EQ(textOf(job.finish()), shares) << data;
    }
}

// A month without a value is no month without sales.
TEST(Chart, LinesAndAreasAreBrokenWhereAValueIsMissing) {
    for (const std::int32_t kind : {5, 7}) {
        const auto redPixels = [kind](const std::string& data) {
            return pixelsOf({kind, data, "0,10,5", "a,255,0,0,1", "a,,b,,c,,d,,e"}, 0x0000FF);
        };
        // Five categories have four spans between them. A missing third value takes away the
        // second and third span, and a list that ends after three values lacks the last two, so
        // half of the red must remain both times.
        const int whole = redPixels("5,5,5,5,5");
        EXPECT_NEAR(redPixels("5,5,,5,5"), whole / 2, whole / 50);
        EXPECT_NEAR(redPixels("5,5,5"), whole / 2, whole / 50);
    }
}

// The layer above goes on, and nothing of it lies where the one below has no value.
TEST(Chart, AMissingValueOfALayerTakesNothingFromTheOthers) {
    // With two series, the third value is that of a in category y. Without it the red layer has no
    // span left, since both touch y, while the green one must keep its area.
    const auto pixels = [](const std::string& data, platform::COLORREF colour) {
        return pixelsOf({5, data, "0,10,5", "a,255,0,0,1,0,0,b,65280,0,0,1", "x,,y,,z"}, colour);
    };
    const int area = pixels("4,4,4,4,4,4", 0x00FF00);
    EXPECT_LT(pixels("4,4,,4,4,4", 0x0000FF), area / 50);
    EXPECT_NEAR(pixels("4,4,,4,4,4", 0x00FF00), area, area / 50);
}

TEST(Chart, EveryDayOfAMonthHasItsBar) {
    std::string days, sales;
    for (int day = 1; day <= 31; ++day) {
        days += std::to_string(day) + ",0,";
        sales += "10,";
    }
    // Drops the last comma, which would otherwise begin another category.
    days.pop_back();
    for (const std::int32_t kind : {1, 2, 8, 9})
        for (const std::int32_t side : {5000, 6000, 9000}) {
            // The side that varies is the one along which the days are lined up: the height for
            // horizontal bars, the width for the others.
            const bool level = isHorizontal(static_cast<ChartKind>(kind));
            TestJob job;
            ASSERT_EQ(draw(job.job(), {kind, sales, "0,10,5", "a,255,0,0,1", days}, 0, 0,
                           level ? 9000 : side, level ? side : 9000),
                      kOk);
            const test::RenderedPage page = job.pixels("");
            std::int32_t bars = 0;
            // 9000 is about 340 pixels here, so 400 in both directions cover the chart. It counts
            // lines of pixels with more than 50 red ones, so a bar two pixels wide adds 2, and 31
            // is the least for 31 bars.
            for (std::int32_t across = 0; across < 400; ++across) {
                std::int32_t length = 0;
                for (std::int32_t at = 0; at < 400; ++at)
                    length += page.colour(level ? at : across, level ? across : at) == 0x0000FF;
                bars += length > 50;
            }
            EXPECT_GE(bars, 31) << kind << " " << side;
        }
}

// Even in a PDF, which keeps the colours of other objects.
TEST(Chart, WithoutColoursItsFacesAreGreysThatCanBeToldApart) {
    const std::string green = "1,65280,0,0,0,0,0,0,0,0,0";
    struct Case {
        std::int32_t kind;
        std::string wall;
        int shades;
    };
    for (const auto& [kind, wall, shades] :
         {Case{8, "1,255,0,0,0,0,0,0,0,0,0", 3}, Case{9, "102,0,0,0,0,0,2,50,255,65535,1", 50}}) {
        TestJob job(OutputKind::kPdf);
        // Has to be set before the chart is drawn.
        job.context().colourMode = false;
        const std::string scale = "0,100,50,0,,0," + wall + "," + green;
        ASSERT_EQ(draw(job.job(), {kind, "50", scale, "a,16711680,0,0,1", ""}, 0, 0, 9000, 9000),
                  kOk);
        const test::RenderedPage page = test::renderPdf(job.finish(), 96, "-aa no -W 400 -H 400");
        std::map<std::int32_t, std::int32_t> greys;
        std::int32_t coloured = 0;
        for (std::int32_t y = 0; y < page.height; ++y)
            for (std::int32_t x = 0; x < page.width; ++x) {
                const platform::COLORREF grey = page.at(x, y);
                ++greys[page.at(x, y)];
                // A pixel is grey if its three channels are equal, so one channel repeated in all
                // three bytes must give the whole colour.
                coloured += page.colour(x, y) != grey * 0x010101;
            }
        // The greys below are weighted by brightness: 0.299 * 255 = 76 or 0x4C for red, 0.587 *
        // 255 = 149 or 0x95 for green, and 0.114 * 255 = 29 or 0x1D for blue.
        EXPECT_EQ(coloured, 0) << kind;
        // Red, green and blue.
        for (const std::int32_t grey : {0x4C, 0x95, 0x1D}) EXPECT_GT(greys[grey], 100) << grey;
        const auto isShade = [](const auto& grey) { return grey.second > 100; };
        EXPECT_GE(std::ranges::count_if(greys, isShade), shades) << kind;
    }
}

// Looks down each column of pixels and counts where ink begins. A closed pie gives one piece in a
// column at most; a second one means that paper shows between the slices and their sides.
TEST(Chart, DeepPiesAreClosedInAPdf) {
    TestJob job(OutputKind::kPdf);
    // Labels in white add no ink of their own on the paper.
    const std::string whiteLabels = "0,0,0,16777215";
    ASSERT_EQ(draw(job.job(),
                   {10, "45,23,12,20", whiteLabels,
                    "a,255,0,0,1,0,0,b,32768,0,0,1,0,0,c,16711680,0,0,1,0,0,d,0,0,0,1", ""},
                   0, 0, 9000, 9000),
              kOk);
    const test::RenderedPage page = test::renderPdf(job.finish(), 600, "-x 0 -y 0 -W 2400 -H 2400");
    // A page that could not be rendered has no columns and would pass without this.
    ASSERT_GT(page.width, 0);
    const auto isInk = [&](std::int32_t x, std::int32_t y) {
        // The darkest channel decides, so a pure red, with two channels at 0, is ink just as black
        // is.
        return std::min({page.at(x, y, 0), page.at(x, y, 1), page.at(x, y, 2)}) < 0xF0;
    };
    std::int32_t gaps = 0;
    for (std::int32_t x = 0; x < page.width; ++x) {
        std::int32_t pieces = 0;
        for (std::int32_t y = 1; y < page.height; ++y) pieces += isInk(x, y) && !isInk(x, y - 1);
        gaps += pieces > 1;
    }
    EXPECT_EQ(gaps, 0);
}

// Series b is red but has no values, so red can come only from the legend. It must show the same
// number of pixels behind a middle bar of 100 as behind one of 1.
TEST(Chart, DeepBarsLeaveTheLegendInSight) {
    const auto redPixels = [](const std::string& middle) {
        return pixelsOf(
            {8, "1,," + middle + ",,1,", "0,100,20,0,,1", "a,0,0,0,1,0,0,b,255,0,0,1", "x,,y,,z"},
            0x0000FF);
    };
    EXPECT_EQ(redPixels("100"), redPixels("1"));
}

TEST(Chart, NamesDoNotCoverEachOther) {
    // Those that are not shown are blanks of the same width. Small letters have no dot of the full
    // colour.
    const auto bluePixels = [](std::int32_t kind, const std::string& other) {
        // Twelve names in turn, of which every second is blue. A neighbour written over a blue
        // name would lower the count.
        std::string months;
        for (int i = 0; i < 6; ++i) months += other + ",255,予算,16711680,";
        months.pop_back();
        return pixelsOf({kind, "1,2,3", "0,10,2", "a", months}, 0xFF0000, 200);
    };
    for (const std::int32_t kind : {2, 7}) {
        EXPECT_GT(bluePixels(kind, "売上"), 100);
        EXPECT_EQ(bluePixels(kind, "売上"), bluePixels(kind, "　　")) << kind;
    }
}

// One job serves all the cases, so a refused chart must not spoil those after it. Among them are
// scales with far too many steps, a range that overflows 32 bits, and thousands of series times
// thousands of categories. The last cases have values at the limits of 32 bits, far beyond their
// scales, and must still be drawn.
TEST(Chart, TellsWhyItIsNotDrawn) {
    TestJob job;
    const std::string scale = "0,100,10";
    for (const auto& [lists, result] : {
             std::pair{Lists{11, "1", scale, "a", ""}, std::int32_t{kBadArgument}},
             {{2, "", "", "", ""}, kOk},  // no data: nothing to draw
             {{2, "1", "", "a", ""}, kBadArgument},
             {{4, "1", scale, "a", ""}, kBadArgument},  // radar without categories
             {{4, "1,2", scale, "a", "x,0"}, kChartNotDrawn},
             {{2, "1", "0,100,0", "a", ""}, kChartNotDrawn},
             {{3, "1", "0,100,0", "a,0,0,0,1", ""}, kOk},  // a pie has no scale
             {{3, "0", scale, "a,0,0,0,1", ""}, kChartNotDrawn},
             {{7, "1", scale, "a", "x,0"}, kChartNotDrawn},  // a single point
             {{2, "1", "0,2000000000,1", "a", ""}, kChartNotDrawn},
             {{2, "1", "-2147483648,2147483647,1", "a", ""}, kChartNotDrawn},
             {{2, "1", scale, std::string(20000, ','), std::string(20000, ',')}, kNoMemory},
             {{2, "1,offen,\"7\"", scale, "a,0,0,0,1,,,b", ""}, kOk},
             {{2, "5,\"1,200\"", scale, "a,0,0,0,1,,,b", ""}, kChartNotDrawn},
             {{2, "1", "0,99999999999999999999,1", "a", ""}, kChartNotDrawn},
             {{6, "2147483647,-2147483648", "0,10,1", "0,10,1", "1,0,2147483647"}, kOk},
             {{2, "2147483647", "1,2,1", "a,0,0,0,1", ""}, kOk},
             {{9, "2147483647", "1,2,1", "a,0,0,0,1", ""}, kOk},
             {{5, "2147483647,2147483647", "1,2,1", "a,0,0,0,1", "x,0,y,0"}, kOk},
         })
        EXPECT_EQ(draw(job.job(), lists, 0, 0, 10000, 10000), result)
            << lists.kind << " " << lists.numInfo << " " << lists.data;
}

// The y scale goes from 2 to 8 and the x scale from 0 to 8, with coordinates divided by 1000. The
// points 5, 0 and 5, 9 and 9, 5 lie outside, and the last has no x, so none of the four is drawn.
TEST(Chart, ScatteredPointsEndWithTheScale) {
    const auto redPixels = [](const std::string& points) {
        return pixelsOf({6, points, "2,8,2,0,", "0,8,2,0,", "1,255,1000"}, 0x0000FF);
    };
    EXPECT_GT(redPixels("5000,5000"), 5);
    EXPECT_EQ(redPixels("5000,0,5000,9000,9000,5000,,5000"), 0);
    // Below 0, where the scale does not go, they stand on its first line.
    EXPECT_GT(redPixels("5000,-1000"), 2);
    EXPECT_GT(redPixels("-1000,5000"), 2);
}

// Bars are cut off at the ends of the scale, so 900 and -900 must look like 100 and -100. The
// scales start at 0, cross it and end at it.
TEST(Chart, DeepBarsEndWithTheirScale) {
    for (const std::int32_t kind : {8, 9})
        for (const std::string scale : {"0,100,20", "-100,100,50", "-100,0,20"}) {
            const auto redPixels = [&](const std::string& data) {
                return pixelsOf({kind, data, scale, "a,255,0,0,1", "x,0,y,0,z,0"}, 0x0000FF);
            };
            EXPECT_EQ(redPixels("100,900,-900"), redPixels("100,100,-100")) << kind << scale;
        }
}

TEST(Chart, LinesOfARadarGoBeyondItsRingsAndNotOutOfItsFrame) {
    const auto redPixels = [](const std::string& data) {
        TestJob job;
        EXPECT_EQ(draw(job.job(), {4, data, "0,100,20,0,,0", "a,255,0,0,1,0,1", "x,0,y,0,z,0,u,0"},
                       4000, 4000, 8000, 8000),
                  kOk);
        // The frame in page units: 4000 is 2267.7 and 8000 is 4535.4.
        const platform::RECT frame = pageTransform(job.context()).box(2267, 2267, 4536, 4536);
        const test::RenderedPage page = job.pixels("");
        std::pair<std::int32_t, std::int32_t> pixels;  // in the frame and outside
        for (std::int32_t y = 0; y < page.height; ++y)
            for (std::int32_t x = 0; x < page.width; ++x)
                if (page.colour(x, y) == 0x0000FF)
                    ++(x >= frame.left && x < frame.right && y >= frame.top && y < frame.bottom
                           ? pixels.first
                           : pixels.second);
        return pixels;
    };
    // 600 is six times the outermost ring. The lines must show more red than values of 0 do, yet
    // none outside the frame.
    const auto [inside, outside] = redPixels("600,600,600,110");
    EXPECT_GT(inside, redPixels("0,0,0,0").first);
    EXPECT_EQ(outside, 0);
}

// Beside the frame there may be room for it.
TEST(Chart, TheLegendOfAPieStaysOnThePaper) {
    for (const std::int32_t kind : {3, 4, 10}) {
        TestJob job;
        ASSERT_EQ(
            draw(job.job(), {kind, "3,1", "0,9,3,0,,1", "a,255,0,0,1,0,0,b,65280,0,0,1", "x,0,y,0"},
                 13000, 1000, 7000, 6000),
            kOk);
        const test::RenderedPage page = job.pixels("");
        const std::int32_t unreachable = page.width - 15;  // 4 mm
        for (std::int32_t y = 0; y < page.height; ++y)
            for (std::int32_t x = unreachable; x < page.width; ++x)
                ASSERT_EQ(page.colour(x, y), 0xFFFFFFU) << kind << ' ' << x << ' ' << y;
    }
}

TEST(Chart, PercentagesOfSmallSlicesStayOutOfTheLegend) {
    std::string series = "系,0,0,0,1";
    for (int i = 0; i < 8; ++i) series += ",0,0,系,0,0,0,1";
    const auto blackPixels = [&](const std::string& data) {  // white percentages cover them
        return pixelsOf({3, data, "0,0,0,16777215,,1", series, ""}, 0);
    };
    EXPECT_NEAR(blackPixels("236,4,4,4,4,4,4,4,736"), blackPixels("1,1,1,1,1,1,1,1,1"), 30);
}

// Smaller as long as they can be read, then some of them as they were chosen.
TEST(Chart, CrowdedNamesAreWrittenAtEqualSteps) {
    // Writes the days 1, 1 + every, 1 + 2 * every and so on, and leaves the others blank. With 6
    // these are 1, 7, 13, 19, 25 and 31. The separator follows blank names too, so there are 31
    // categories in any case.
    const auto days = [](int every, const std::string& unit, const char* between) {
        std::string names;
        for (int day = 1; day <= 31; ++day)
            names += ((day - 1) % every == 0 ? std::to_string(day) + unit : "") + between;
        return names;
    };
    struct Case {
        std::int32_t kind, width, wide;
        std::string unit;
        int every;
    };
    for (const auto& [kind, width, wide, unit, every] : {
             Case{2, 8000, 16000, "日", 6},
             {2, 8000, 16000, "", 4},
             {4, 5000, 9000, "日", 5},
         }) {
        const auto draws = [&](OutputKind output, const std::string& names, std::int32_t side) {
            TestJob job(output);
            EXPECT_EQ(
                draw(job.job(), {kind, "1", "0,9,3,16777215", "a", names}, 0, 0, side, side / 2),
                kOk);
            return job.finish();
        };
        const std::string all = days(1, unit, ",0,");
        // On the wide chart no name may be left out. Written without separators, the list is what
        // textOf returns for them.
        EXPECT_NE(textOf(draws(OutputKind::kPdf, all, wide)).find(days(1, unit, "")),
                  std::string::npos)
            << kind << unit;
        // As if the others had no names.
        EXPECT_TRUE(draws(OutputKind::kPng, all, width) ==
                    draws(OutputKind::kPng, days(every, unit, ",0,"), width))
            << kind << unit;
    }
}

TEST(Chart, NamesGetNarrowBeforeSomeAreLeftOut) {
    const std::string names =
        "東京本社第一営業部,,大阪支店第二営業部,,名古屋支店営業部,,福岡営業所業務課,,"
        "札幌営業所業務課,,2号倉庫";
    // The names without commas, in the form in which textOf returns them. They must appear
    // complete and in order.
    std::string all = names;
    std::erase(all, ',');
    for (const std::int32_t kind : {2, 5, 7, 9}) {
        TestJob job(OutputKind::kPdf);
        EXPECT_EQ(draw(job.job(), {kind, "1", "0,9,3", "a", names}, 0, 0, 9000, 5000), kOk);
        EXPECT_NE(textOf(job.finish()).find(all), std::string::npos) << kind;
    }
}

TEST(Chart, TheLegendStaysInsideTheFrameHoweverDeepTheBarsAre) {
    for (const std::int32_t kind : {8, 9}) {
        TestJob picture;
        ASSERT_EQ(draw(picture.job(), {kind, "9", "0,9,3,0,,1", "a,255", "x"}, 0, 0, 9000, 9000),
                  kOk);
        // The right edge of the frame: 9000 is 5102.4 page units, rounded up.
        const std::int32_t end = pageTransform(picture.context()).x(5103);
        const test::RenderedPage page = picture.pixels("");
        for (std::int32_t y = 0; y < page.height; ++y)
            for (std::int32_t x = end; x < page.width; ++x)
                ASSERT_EQ(page.colour(x, y), 0xFFFFFFU) << kind << ' ' << x << ' ' << y;
    }
}

// Both characters separate even when mixed, so 1,200 is two values and never a thousand. An empty
// field and #N/A are missing values, other words count as 0, and a triangle marks a negative
// number.
TEST(Chart, TabsAndCommasSeparateAlike) {
    TestJob job;
    const struct {
        std::string_view data;
        std::vector<double> values;
    } cases[] = {
        {"12500000000\t△1200,\t7", {12.5e9, -1200, kMissingValue, 7}},
        {"100,#N/A,7", {100, kMissingValue, 7}},
        {"1,200\t3,400", {1, 200, 3, 400}},
        {"50,なし,#DIV/0!,2.5", {50, 0, 0, 2.5}},
    };
    for (const auto& [data, values] : cases) {
        const std::string marked = platform::markedFromUtf16(platform::utf16FromUtf8(data));
        const ChartParams chart = chartParams(
            job.context(), {2, 0, 0, 2540, 2540, marked, "", "0,9,3", "a,,,,,,,b", "x,0,y,0"});
        // Three fields stay three values, although two series in two categories have room for
        // four. The size must match before the values are compared by index.
        ASSERT_EQ(chart.data.size(), values.size()) << data;
        for (std::size_t i = 0; i < values.size(); ++i)
            EXPECT_TRUE(chart.data[i] == values[i] ||
                        (std::isnan(chart.data[i]) && std::isnan(values[i])))
                << data << " " << chart.data[i];
    }
}

// A series that ends after its name gets a white background. Without colours the lines turn black
// and the backgrounds white, whatever the list says.
TEST(Chart, ListsKeepTheirOrderAndDefaults) {
    TestJob job;
    GraphRequest request{2, 0, 0, 2540, 2540, "1,2,3", "", "0,9,3", "", ""};
    request.info1 = "a,255,65280,0,6,1,2\tb";
    ChartParams chart = chartParams(job.context(), request);
    ASSERT_EQ(chart.series.size(), 2U);
    EXPECT_EQ(chart.series[0].foreColour, 255U);
    EXPECT_EQ(chart.series[1].name, "b");
    EXPECT_EQ(chart.series[1].backColour, 0xFFFFFFU);
    EXPECT_EQ(chart.value(1), 2);
    EXPECT_EQ(chart.width, 1440);

    job.context().colourMode = false;
    chart = chartParams(job.context(), request);
    EXPECT_EQ(chart.series[0].foreColour, 0U);
    EXPECT_EQ(chart.series[0].backColour, 0xFFFFFFU);

    // Red and this green have the same grey.
    request.info1 = "a,255,,,1,,,b,32768,,,1,,,c,16711680,,,1";
    chart = chartParams(job.context(), request);
    EXPECT_EQ(chart.series[0].fillColour(), 0x4C4C4CU);
    EXPECT_EQ(chart.series[1].fillColour(), 0x8E8E8EU);
    EXPECT_EQ(chart.series[2].fillColour(), 0xE6E6E6U);
}

}  // namespace
}  // namespace ox
