/*
 * Draws one data field to a PNG and counts the pixels of an aid's colour inside its box. A run
 * without aids has to give none, so the counts of the other runs come from the aid alone.
 */
#include <gtest/gtest.h>

#include "engine/objects/dispatcher.h"
#include "engine/output/context.h"
#include "engine/output/draw_state.h"
#include "tests/support/test_job.h"

namespace ox {
namespace {

constexpr platform::COLORREF kBlack = 0, kRed = 0x0000FF, kDarkBlue = 0x800000;

// Pixels of the colour over a red data field that is a key of its data.
int pixelsOverField(platform::COLORREF colour, std::int32_t printMode, const DesignAids& aids) {
    test::FormWriter form;
    const int font = form.addFont("ＭＳ ゴシック");
    auto field = test::FormPage::letters<Data2Record>(1000, 1000, 4000, 800, font, 240);
    // Red text cannot be counted as the black of a label or the dark blue of the boxes.
    field.fc = kRed;
    // The tabs make 1 the fifth token. If that token began with 0, the field would not be
    // highlighted.
    form.addPage().addWithText<DATA2>(field, test::sjis("■■■\t99\t\t\t1"));
    TestJob job(OutputKind::kPng, form);
    job.context().printMode = printMode;
    job.context().aids = aids;
    EXPECT_EQ(blyDrawAllObj(job.context()), 0);
    const platform::RECT box = pageTransform(job.context()).box(field);
    const test::RenderedPage page = job.pixels("design-aids.png");
    int count = 0;
    for (std::int32_t y = box.top; y < box.bottom; ++y)
        for (std::int32_t x = box.left; x < box.right; ++x) count += page.colour(x, y) == colour;
    return count;
}

TEST(DesignAids, ShowNamesKeysAndFieldsWhereAsked) {
    constexpr std::int32_t kDesign = 0, kReport = 1;
    EXPECT_EQ(pixelsOverField(kBlack, kDesign, {}), 0);
    EXPECT_GT(pixelsOverField(kBlack, kDesign, {.showFieldNames = true}), 50);
    EXPECT_EQ(pixelsOverField(kDarkBlue, kDesign, {}), 0);
    EXPECT_GT(pixelsOverField(kDarkBlue, kDesign, {.highlightKeywordFields = true}), 5000);
    // Markers need print mode 1, unlike the other two aids.
    EXPECT_EQ(pixelsOverField(kDarkBlue, kReport, {}), 0);
    EXPECT_GT(pixelsOverField(kDarkBlue, kReport, {.markFields = true}), 1000);
}

}  // namespace
}  // namespace ox
