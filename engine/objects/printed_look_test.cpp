// What a PDF shows has the measures and colours of the printed page.
#include <gtest/gtest.h>

#include "engine/api/field_setters.h"
#include "engine/output/context.h"
#include "tests/support/gallery.h"

namespace ox {
namespace {

constexpr std::int32_t kDpi = 1200;

// Of the ink around a place down the page in twips, in pixels of the last column.
std::int32_t thicknessAt(const test::RenderedPage& page, std::int32_t y) {
    const std::int32_t middle = y * kDpi / 1440;
    std::int32_t ink = 0;
    for (std::int32_t row = middle - 50; row < middle + 50; ++row)
        ink += page.at(page.width - 1, row) < 128;
    return ink;
}

TEST(PrintedLook, LinesAreAsWideInAPdf) {
    constexpr std::int32_t kWidths[] = {
        0, 1, 3, 65536, 65536 + 5, 65536 + 10, 65536 + 20, 65536 + 30, 65536 + 100, 65536 + 150};
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    std::int32_t y = 0;
    for (const std::int32_t width : kWidths) {
        y += 200;
        page.line(0, y, 2000, y).lwidth = width;
    }
    test::RenderedPage pages[2];
    for (const bool printed : {false, true})
        pages[printed] =
            test::renderPdf(test::drawForm(printed ? OutputKind::kPrinter : OutputKind::kPdf, form,
                                           printed ? "lines-printed.pdf" : "lines.pdf", {}, 100),
                            kDpi, "-thinlinemode none -x 0 -y 0 -W 1500 -H 3000");
    y = 567;
    for (const std::int32_t width : kWidths) {
        y += 200;
        EXPECT_NEAR(thicknessAt(pages[0], y), thicknessAt(pages[1], y), 2) << width;
        EXPECT_GT(thicknessAt(pages[0], y), 0) << width;
    }
}

TEST(PrintedLook, HollowLettersWithoutALineHaveTheirOwnColour) {
    constexpr platform::COLORREF kRed = 0x0000FF, kBlue = 0xFF0000;
    test::FormWriter form;
    Text2Record& text =
        form.addPage().text(0, 0, 6000, 2000, form.addFont("ＭＳ ゴシック"), 900, "■");
    text.outline = 1;
    text.fpat = 0;
    text.fc = kRed;
    text.outlineColor = kBlue;
    for (const std::int32_t width : {0, 50}) {
        text.outlineWidth = width;
        const auto pdf = test::renderPdf(test::drawForm(OutputKind::kPdf, form, "hollow.pdf"));
        const platform::RECT letter{0, 0, 400, 400};
        const double redder = pdf.mean(letter, 0) - pdf.mean(letter, 2);
        EXPECT_EQ(redder > 0, width == 0) << redder;
    }
}

TEST(PrintedLook, ItalicCharactersOfAVerticalLineSlantAlongIt) {
    test::FormWriter form;
    Text2Record& text =
        form.addPage().text(2000, 1000, 4000, 4000, form.addFont("@ＭＳ ゴシック"), 1500, "■");
    text.italic = 1;
    text.angle = 270;
    text.direction = 1;
    const auto picture = test::renderPng(test::drawForm(OutputKind::kPng, form, "slanted.png"));
    const auto pdf = test::renderPdf(test::drawForm(OutputKind::kPdf, form, "slanted.pdf"));
    test::expectSameLook(picture, pdf, {0, 0, 800, 800}, 60);
}

TEST(PrintedLook, TheCanvasShowsAsMuchOfAMask) {
    test::FormWriter form;
    form.addFont("ＭＳ ゴシック");
    form.addPage().grid(500, 500, 1700, 1500, -1, 100,
                        "grid\t2\t2\t##,###,##0\t850\t0\t0\t0\t##,###,##0\t850\t0\t0\t0"
                        "\t7\t3\t12\t\t0\t1\tk\t0\t90\t100\t0\t0\t0\t128\t128\t0"
                        "\tk\t0\t90\t100\t0\t0\t0\t128\t128\t0\t0\t0");
    std::string pages[2];
    for (const bool canvas : {false, true}) {
        TestJob job(OutputKind::kPng, form);
        job.context().printMode = 0;
        if (canvas) job.context().outputKind = OutputKind::kWindow;
        EXPECT_EQ(blyDrawAllObj(job.context()), 0);
        job.context().outputKind = OutputKind::kPng;
        pages[canvas] = job.finish();
    }
    EXPECT_EQ(pages[0], pages[1]);
}

TEST(PrintedLook, ANumberKeepsItsDigitsInAFrameTooNarrowForThem) {
    const auto draw = [](const char* mask, std::uint8_t lineFeed, std::int32_t width = 850) {
        test::FormWriter form;
        const int font = form.addFont("ＭＳ ゴシック");
        Data2Record& field =
            form.addPage().data(1350 - width, 500, width, 300, font, 120, "price", mask);
        field.lineFeed = lineFeed;
        field.align = 1;
        return test::drawForm(OutputKind::kPng, form, "narrow.png", [](OutputContext& context) {
            EXPECT_EQ(setFieldText(context, "price", "123456"), 0);
        });
    };
    for (const std::uint8_t lineFeed : {0, 3}) {
        EXPECT_EQ(draw("###,###,##0", lineFeed), draw("###,##0", lineFeed));
        EXPECT_EQ(draw("###,##0", lineFeed, 400), draw("###,##0", lineFeed));
    }
}

}  // namespace
}  // namespace ox
