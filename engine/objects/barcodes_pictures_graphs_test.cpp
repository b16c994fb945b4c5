/*
 * Checks how the text of a graph record becomes a chart, and what barcodes, pictures and graphs
 * leave on a page. The drawing tests build a form with FormWriter, run it in a TestJob and then
 * look at result codes or at the colours of single pixels. Kind 11 is a barcode, 12 a picture and
 * 13 a graph. graphInfo and kWalls supply the graph text that several tests share.
 */
#include "engine/objects/barcodes_pictures_graphs.h"

#include <gtest/gtest.h>

#include "engine/chart/graph_object.h"
#include "engine/form/field_values.h"
#include "engine/objects/dispatcher.h"
#include "engine/output/context.h"
#include "engine/output/draw_state.h"
#include "engine/recording/calls.h"
#include "engine/recording/recorder.h"
#include "tests/support/test_job.h"

namespace ox {
namespace {

using test::FormWriter;

// Gives the text of a graph with two series and two categories. wall and data bring their own
// leading tab, so an empty string leaves the part out without an empty token. The commas in the
// unit and in the first series name must come through as part of the text.
std::string graphInfo(int kind, const std::string& wall, const std::string& data) {
    return "sales\t" + std::to_string(kind) +
           "\t0\t4\t0\t4\t0\t4"                     // three fonts of 9 points
           "\t0\t15000000\t5000000\t0\t百万, 円" +  // a unit with a comma
           wall +
           "\t2\t東京, 本社\t2\t1\t0\t0\t0\t1\t大阪\t4\t1\t0\t3\t0\t2"
           "\t2\t上期\t0\t下期\t2" +
           data;
}

// The optional block between the scale and the series.
const std::string kWalls =
    "\tV7\t0\t101\t0\t0\t0\t0\t0\t2\t50\t16777215\t16744448\t1\t1\t65535\t0\t0\t0\t0\t0\t0\t0\t0\t"
    "0";

TEST(GraphObject, TakesItsParametersFromItsText) {
    TestJob job;
    BigRecord record{};
    record.width = record.height = 5000;
    // Two series with two categories each need 2 x 2 = 4 values.
    const std::string info = test::sjis(graphInfo(9, kWalls, "\t1200\t2\t3\t4"));
    const auto chart = chartFromInfo(true, record, info, std::nullopt);
    ASSERT_TRUE(chart);
    EXPECT_EQ(chart->scale.max, 15000000);
    EXPECT_EQ(chart->scale.unit, test::sjis("百万, 円"));
    EXPECT_EQ(chart->wallFill.gradientColour2, 16744448);
    EXPECT_EQ(chart->floorFill.colour1, 65535);
    ASSERT_EQ(chart->series.size(), 2U);
    EXPECT_EQ(chart->series[0].name, test::sjis("東京, 本社"));
    EXPECT_EQ(chart->series[1].foreColour, 0xFF0000U);
    EXPECT_EQ(chart->series[1].fillKind, 6);
    ASSERT_EQ(chart->categories.size(), 2U);
    EXPECT_EQ(chart->categories[1].colour, 0x0000FFU);
    EXPECT_EQ(chart->data, (std::vector<double>{1200, 2, 3, 4}));

    // An older text has no walls; one without values shows no chart.
    const auto older =
        chartFromInfo(true, record, test::sjis(graphInfo(2, "", "\t5")), std::nullopt);
    ASSERT_TRUE(older);
    EXPECT_TRUE(older->legend);
    // -1 tells that the text had no wall block, while the series behind the gap are still found.
    EXPECT_EQ(older->wallFill.style, -1);
    EXPECT_EQ(older->series.size(), 2U);
    // One value for two series and two categories stays one; the data is not filled up.
    EXPECT_EQ(older->data, std::vector<double>{5});
    EXPECT_FALSE(chartFromInfo(true, record, test::sjis(graphInfo(2, "", "")), std::nullopt));
}

// What stands beside them is drawn all the same.
TEST(BigObjects, ThatCannotBeDrawnAreTold) {
    // Ends in a tab, so that each case below adds the data as the last token.
    const std::string pie = "pie\t3\t0\t4\t0\t4\t0\t4\t0\t1\t1\t0\t\t1\ta\t2\t1\t0\t0\t0\t1\t0\t";
    // Carries the largest 32-bit integer and stops before the number of series, which the cases
    // add: -9 in one, 1 in the other. Both must count as drawn.
    const std::string damaged = "bars\t1\tA\t4\tA\t4\tA\t2147483647\t0\t10\t5\t0\t\t";
    const struct {
        std::int32_t kind;
        std::string info;
        std::int32_t result;
    } cases[] = {
        {12, "p\t2\t0\tno-such-picture.png", kCannotOpenFile},
        {12, "p\t2\t0\ttests/data/pictures/colours-cmyk.jpg", kFileTooShort},
        {12, "p\t2\t0\ttests/data/pictures/colours-24.bmp", kOk},
        {13, pie + "\"5\"", kChartNotDrawn},
        {13, pie + "0", kOk},  // nothing to show
        {13, pie + "5", kOk},
        {13, damaged + "-9\t1,2,3", kOk},  // series
        {13, damaged + "1\tname\t0\t0\t0\t0\t0\t0\t2\tApril\t0\tMay\t0\t1,2", kOk},
        {11, "c\t4\t0\t80\t33\t66\t0\t0\t33\t66\t0\t0\t0\t0\t12345", kBarcodeCharacter},
    };
    for (const OutputKind output : {OutputKind::kPng, OutputKind::kPdf, OutputKind::kReport})
        for (const auto& c : cases) {
            // Only the picture cases run for a report.
            if (output == OutputKind::kReport && c.kind != 12) continue;
            FormWriter form;
            test::FormPage& page = form.addPage();
            // The object is fixed, so its content comes from the text of the case and no field
            // value is needed.
            page.big(0, 0, 3000, 3000, c.kind, true, c.info);
            // A filled box to the right of the object and behind it in drawing order. It shows
            // whether the pass went on after a failure.
            page.box(5000, 0, 1000, 1000).fpat = 1;
            TestJob job(output, form);
            const DrawForm call{1};
            // Not only on the first page.
            for (int time = 0; time < 2; ++time)
                EXPECT_EQ(perform(job.job(), call), c.result) << c.info;
            // Only the PNG output is read back as pixels.
            if (output != OutputKind::kPng) continue;
            // The middle of the box: 5000 + 1000 / 2 across and 1000 / 2 down.
            const platform::POINT box = pageTransform(job.context()).point(5500, 500);
            EXPECT_EQ(job.pixels("").colour(box.x, box.y), 0U);
        }
}

TEST(BigObjects, ShowPicturesAndChartsOfAForm) {
    FormWriter form;
    test::FormPage& page = form.addPage();
    page.big(0, 0, 5000, 3000, 12, true, "logo\t2\t0\ttests/data/pictures/colours-24.bmp");
    page.big(5500, 0, 5000, 3000, 12, false, "photo\t2\t0\t");
    // The index of the record just added, needed later to set its value. It has to be read before
    // the next object is added.
    const auto photo = page.last().second;
    // This field gets no value below, so it must stay blank although its text names an existing
    // picture.
    page.big(0, 3500, 5000, 3000, 12, false, "missing\t2\t0\ttests/data/pictures/colours-24.bmp");
    page.big(0, 7000, 10000, 4000, 13, true,
             graphInfo(9, kWalls, "\t12500000\t8000000\t3000000\t9500000"));
    page.big(0, 11500, 5000, 3500, 13, false, graphInfo(2, "", "\t9"));
    const auto sales = page.last().second;

    TestJob job(OutputKind::kPng, form);
    OutputContext& context = job.context();
    const auto bytes = platform::readFile("tests/data/pictures/colours-8.png");
    // true marks the data as the bytes of a picture; the chart below gets its values as text, with
    // false.
    context.fieldValues->editBig(photo) = {true, {bytes->begin(), bytes->end()}};
    // These values take the place of the 9 in the text of the form.
    context.fieldValues->editBig(sales) = {false, "12500000,8000000,3000000,9500000"};
    EXPECT_EQ(blyDrawAllObj(context), 0);
    const test::RenderedPage pixels = job.pixels("big-objects.png");

    // Colours of the second row of each picture, the first bar of each chart.
    const auto at = [&](std::int32_t x, std::int32_t y) {
        const platform::POINT point = pageTransform(context).point(x, y);
        return pixels.colour(point.x, point.y);
    };
    EXPECT_EQ(at(300, 1000), 0xFF0000U);
    EXPECT_EQ(at(5800, 1000), 0xFF0000U);
    // White: the field without a value has drawn nothing.
    EXPECT_EQ(at(300, 4500), 0xFFFFFFU);
    EXPECT_EQ(at(2800, 10000), 0x0000FFU);
    EXPECT_EQ(at(1400, 13500), 0x0000FFU);
}

TEST(BigObjects, FieldsHaveSamplesInTheDesigner) {
    FormWriter form;
    test::FormPage& page = form.addPage();
    // With no name and no value there is only the hatched placeholder to show.
    page.big(0, 0, 5000, 3000, 12, false, "photo\t2\t0\t");
    // The data starts with a digit, so the designer shows these values as the sample.
    page.big(0, 4000, 5000, 4000, 13, false, graphInfo(2, "", "\t9000000\t5000000"));
    // The data starts with a letter, so drawGraphObject puts "0,0" in place of the query.
    page.big(0, 9000, 5000, 4000, 13, false,
             graphInfo(2, "", "\tSELECT \"売上\", \"原価\" FROM 月次 WHERE 年=2026"));
    TestJob job(OutputKind::kPng, form);
    OutputContext& context = job.context();
    // Any printMode but 1 makes drawBigObject treat a field as a sample.
    context.printMode = 0;
    EXPECT_EQ(blyDrawAllObj(context), 0);
    const platform::RECT photo = pageTransform(context).box(0, 0, 5000, 3000);
    const platform::RECT chart = pageTransform(context).box(0, 4000, 5000, 4000);
    const test::RenderedPage pixels = job.pixels("designer-samples.png");
    const auto inks = [&](const platform::RECT& box, platform::COLORREF colour) {
        int count = 0;
        for (std::int32_t y = box.top; y < box.bottom; ++y)
            for (std::int32_t x = box.left; x < box.right; ++x)
                count += pixels.colour(x, y) == colour;
        return count;
    };
    const int area = (photo.right - photo.left) * (photo.bottom - photo.top);
    // Two diagonals of 8 pixels each make 16 black pixels of 64, a quarter of the area. The
    // tolerance is 2 percent of the area, for cells cut off at the edges.
    EXPECT_NEAR(inks(photo, 0), area * 16 / 64, area / 50);  // the diagonals of cells of 8 x 8
    // Red in a COLORREF, whose lowest byte holds the red part: the bars of the sample values.
    EXPECT_GT(inks(chart, 0x0000FF), 100);
    EXPECT_GT(inks(pageTransform(context).box(0, 9000, 5000, 4000), 0), 100);  // axes and names
}

}  // namespace
}  // namespace ox
