/*
 * Draws two sets of charts through drawGraph and saves each set as a PNG and a PDF for viewing.
 * The tables hold comma-separated lists, which draw converts to CP932 and drawGallery arranges in
 * a grid. The tests check only that each chart returns kOk, so a wrong picture does not fail them.
 */
#include "engine/render/chart.h"

#include <gtest/gtest.h>

#include "engine/render/test_job.h"
#include "platform/codepage.h"

namespace ox {
namespace {

// Lists are written in UTF-8 here.
struct Lists {
    std::int32_t kind;
    // Passed on without conversion, so it has to stay plain ASCII numbers.
    std::string data;
    std::string numInfo;
    std::string info1;
    std::string info2;
};

std::int32_t draw(OutputContext& context, const Lists& lists, std::int32_t x, std::int32_t y,
                  std::int32_t width, std::int32_t height) {
    const std::string fonts =
        platform::cp932FromUtf8("ＭＳ ゴシック,9,ＭＳ ゴシック,9,ＭＳ ゴシック,9");
    const std::string info1 = platform::cp932FromUtf8(lists.info1);
    const std::string info2 = platform::cp932FromUtf8(lists.info2);
    const std::string numbers = platform::cp932FromUtf8(lists.numInfo);
    return drawGraph(context,
                     {lists.kind, x, y, width, height, lists.data, fonts, numbers, info1, info2});
}

// Red, green and blue series with their hatches, pens and markers.
const std::string kSeries =
    "東京,255,16777215,0,1,0,1,大阪,32768,13434828,0,6,1,2,福岡,16711680,16777215,0,10,2,5";
const std::string kMonths = "４月,0,５月,0,６月,0,７月,255";
// Twelve values, one for each of the three series in each of the four months; a change to either
// list needs a matching count here.
const std::string kSales =
    "12500000,8000000,3000000,9500000,11000000,4500000,14000000,6000000,7500000,5000000,2500000,"
    "10000000";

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

// Also twelve values. The last, 1300, lies above the scale end of 1000 in the special cases, so
// those charts include a value off the scale.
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

void drawGallery(const std::string& name, std::span<const Lists> charts) {
    for (const OutputKind kind : {OutputKind::kPng, OutputKind::kPdf}) {
        TestJob job(kind, TestJob::emptyForm(), kind == OutputKind::kPng ? 200 : 100);
        std::int32_t i = 0;
        for (const Lists& chart : charts) {
            // Two columns: the chart with i = 3 lands at x 9500, y 5450. A size of 9300 by 5300
            // leaves gaps of 200 and 150. A failure names the chart's kind and the loop goes on.
            EXPECT_EQ(draw(job.context(), chart, i % 2 * 9500, i / 2 * 5450, 9300, 5300), kOk)
                << chart.kind;
            ++i;
        }
        TestJob::save(name + (kind == OutputKind::kPdf ? ".pdf" : ".png"), job.finish());
    }
}

TEST(ChartGallery, ShowsEveryKind) {
    drawGallery("charts", kKinds);
}

TEST(ChartGallery, ShowsSpecialScalesAndFills) {
    drawGallery("charts-special", kSpecialCases);
}

}  // namespace
}  // namespace ox
