/*
 * Draws forms whose colour mode is 0 and looks for colours in the finished pages. The first test
 * searches areas of the page for exact colours, and compares a PNG with a PDF, which keeps the
 * colours of the form. The second counts dark and coloured pixels by their place on the page, so
 * the heights at which it puts its objects and the arithmetic in its pixel loop must be changed
 * together.
 */
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>

#include "engine/api/field_setters.h"
#include "engine/form/field_values.h"
#include "engine/objects/dispatcher.h"
#include "engine/output/context.h"
#include "engine/output/draw_state.h"
#include "tests/support/test_job.h"
#include "tests/support/tiff_pages.h"

namespace ox {
namespace {

// A COLORREF has red in its lowest byte.
constexpr platform::COLORREF kRed = 0x0000FF, kWhite = 0xFFFFFF, kPale = 0xD0D0D0;

// Whether a colour lies anywhere in a part of the page, in twips.
bool hasColour(TestJob& job, const test::RenderedPage& page, std::int32_t y,
               platform::COLORREF colour) {
    // The transform turns twips into pixels of the page; the box spans the width that the objects
    // of the first test share.
    const platform::RECT box = pageTransform(job.context()).box(1000, y, 4000, 800);
    for (std::int32_t py = box.top; py < box.bottom; ++py)
        for (std::int32_t px = box.left; px < box.right; ++px)
            if (page.colour(px, py) == colour) return true;
    return false;
}

TEST(Monochrome, MakesTheFormBlackButForPdfsAndKeepsShadowsAndColoursOfCallers) {
    test::FormWriter form;
    form.header.colourMode = 0;
    const int font = form.addFont("ＭＳ ゴシック");
    test::FormPage& page = form.addPage();
    page.text(1000, 1000, 4000, 800, font, 300, "文字").fc = kRed;
    page.data(1000, 2000, 4000, 800, font, 300, "plain", "&&&&&").fc = kRed;
    page.data(1000, 3000, 4000, 800, font, 300, "inverse", "&&&&&").fc = kRed;
    Box2Record& box = page.box(1000, 4000, 2000, 500);
    // A solid red box with a pale shadow: the box has to lose its colour, the shadow has to keep
    // its own.
    box.fpat = 1;
    box.fc = kRed;
    box.attributes.shadowOn = 1;
    box.attributes.shadowType = 4;
    box.attributes.shadowColor = kPale;
    box.attributes.shadowTransparency = 0;
    box.attributes.shadowDx = box.attributes.shadowDy = 300;

    for (const OutputKind kind : {OutputKind::kPng, OutputKind::kPdf}) {
        SCOPED_TRACE(static_cast<int>(kind));
        TestJob job(kind, form);
        OutputContext& context = job.context();
        ASSERT_EQ(setFieldText(context, "plain", "ABC"), kOk);
        ASSERT_EQ(setFieldText(context, "inverse", "ABC"), kOk);
        // These colours come from the caller and not from the form, so white on black must survive
        // in both kinds of output.
        context.fieldValues->setAttribute(DATA2, FieldAttributeId::kTextColour, 1, 0, 0, kWhite);
        context.fieldValues->setAttribute(DATA2, FieldAttributeId::kBackgroundColour, 1, 0, 0, 0);
        ASSERT_EQ(blyDrawAllObj(context), 0);
        const std::string document = job.finish();
        // Without smoothing of edges the exact comparison of colours finds neither mixed shades
        // nor a false black.
        const test::RenderedPage pixels = kind == OutputKind::kPng
                                              ? test::renderPng(document)
                                              : test::renderPdf(document, 144, "-aa no");
        const bool pdf = kind == OutputKind::kPdf;
        // The row at 3000 is left out, since its black is the caller's and is right in a PDF too.
        for (const std::int32_t y : {1000, 2000, 4000}) {
            EXPECT_TRUE(hasColour(job, pixels, y, pdf ? kRed : 0)) << y;
            // Black is forbidden in a PDF alone; for a PNG the condition is false before any pixel
            // is looked at.
            EXPECT_FALSE(pdf && hasColour(job, pixels, y, 0)) << y;
        }
        EXPECT_TRUE(hasColour(job, pixels, 3000, 0));
        EXPECT_TRUE(hasColour(job, pixels, 3000, kWhite));
        EXPECT_TRUE(hasColour(job, pixels, 4000, kPale));
    }

    TestJob job(OutputKind::kTiff, form);
    // The fields stay empty here, as the format of the page is all that is examined.
    ASSERT_EQ(blyDrawAllObj(job.context()), 0);
    const std::string document = job.finish();
    const auto pages = test::readTiffPages({document.begin(), document.end()});
    ASSERT_EQ(pages.size(), 1U);
    EXPECT_EQ(pages[0].samples, 1);  // as archives and fax gateways want it
}

TEST(Monochrome, LeavesNoColourInFillsAndOnlyThoseOfGridsInFrames) {
    constexpr std::int32_t kGradient = 102, kMarble = 311, kMargin = 567;  // twips
    test::FormWriter form;
    form.header.colourMode = 0;
    const int font = form.addFont("ＭＳ ゴシック");
    test::FormPage& page = form.addPage();
    // Works for boxes and texts alike, since both records have the same members for fills. The
    // second colour is green, so a fill that stays coloured cannot pass for grey.
    const auto fill = [&](auto& record, std::int32_t kind, platform::COLORREF from = kRed) {
        record.fpat = static_cast<std::int16_t>(kind);
        record.attributes.gradColors = 2;
        record.attributes.gradColor1 = from;
        record.attributes.gradColor2 = 0x00FF00;
    };
    fill(page.box(1000, 1000, 4000, 800), kGradient);
    fill(page.box(1000, 2000, 4000, 800), kMarble);
    fill(page.text(1000, 3000, 4000, 800, font, 300, "文字文字文字"), kGradient);
    page.grid(1000, 4000, 4000, 800, -1, 90,
              "raised\t1\t2\tcol\t4000\t0\t0\t0\t11\t1\t1\t\t2\t0"
              "\tk\t0\t90\t100\t0\t0\t3\t128\t128\t0\t5\t5\t5");
    Data2Record& ring = page.data(1000, 5000, 4000, 800, font, 100, "ring", "&");
    ring.fc = kRed;
    ring.wordWrap = 17;
    ring.strikeout = ring.outline = ring.kinsoku = ring.lineFeed = 12;
    // A title on this one must be legible.
    fill(page.box(1000, 6000, 4000, 800), kGradient, 0xFFE0C0);

    for (const OutputKind kind : {OutputKind::kPng, OutputKind::kPrinter}) {
        SCOPED_TRACE(static_cast<int>(kind));
        TestJob job(kind, form);
        ASSERT_EQ(setFieldText(job.context(), "ring", "1"), kOk);
        ASSERT_EQ(blyDrawAllObj(job.context()), 0);
        const std::string document = job.finish();
        const test::RenderedPage pixels =
            kind == OutputKind::kPng ? test::renderPng(document) : test::renderPdf(document, 96);
        // One count for each of the objects at 1000 to 5000; the pale box at 6000 is counted
        // apart.
        std::array<int, 5> dark{};
        int coloured = 0, inGrid = 0, darkOnPale = 0;
        int lastLetter = 0;  // which is black like the first one
        for (std::int32_t y = 0; y < pixels.height; ++y)
            for (std::int32_t x = 0; x < pixels.width; ++x) {
                const int red = pixels.at(x, y, 0), green = pixels.at(x, y, 1);
                const std::int32_t down = y * 15 - kMargin, row = down / 1000 - 1;
                // A pixel counts as coloured when neighbouring channels differ by more than 2,
                // which leaves room for rounding. The grid lies between 4000 and 4800, and its
                // band is 100 twips wider on both sides.
                if (std::abs(red - green) > 2 || std::abs(green - pixels.at(x, y, 2)) > 2)
                    ++(down > 3900 && down < 4900 ? inGrid : coloured);
                if (red < 128 && row >= 0 && row < 5) ++dark[row];
                // Leaves out the upper and lower edges of the box, which lie at 6000 and 6800.
                darkOnPale += red < 128 && down > 6100 && down < 6700;
                // Looks at the right quarter of the text's box, where a gradient would have moved
                // furthest from its first colour.
                lastLetter += red < 30 && row == 2 && down < 3800 && x * 15 - kMargin > 4000;
            }
        EXPECT_EQ(coloured, 0);
        // The lines of the grid keep their colour on the printer, while the PNG must have none at
        // all.
        EXPECT_EQ(inGrid > 0, kind == OutputKind::kPrinter);
        // Shows that the objects were drawn; an empty page would have no coloured pixels either.
        for (const int count : dark) EXPECT_GT(count, 50);
        // The band is 40 pixels high, so side edges one pixel wide give 80 dark pixels.
        EXPECT_LT(darkOnPale, 100);  // its frame
        EXPECT_GT(lastLetter, 20);
    }
}

}  // namespace
}  // namespace ox
