// What a PDF shows has the measures and colours of the printed page.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <vector>

#include "engine/api/field_setters.h"
#include "engine/output/context.h"
#include "tests/support/gallery.h"

namespace ox {
namespace {

// An inch has 1440 twips, so a twip is 5/6 of a pixel here.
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
    // Indexed by printed: 0 is the PDF output, 1 the printer output. The crop of 1500 pixels ends
    // at 1800 twips, while the lines run from 567 to 2567, so the last column cuts through them
    // away from their ends.
    test::RenderedPage pages[2];
    for (const bool printed : {false, true})
        pages[printed] =
            test::renderPdf(test::drawForm(printed ? OutputKind::kPrinter : OutputKind::kPdf, form,
                                           printed ? "lines-printed.pdf" : "lines.pdf", {}, 100),
                            kDpi, "-thinlinemode none -x 0 -y 0 -W 1500 -H 3000");
    // Positions on the form start inside a margin of 567 twips: the line drawn at 200 is looked
    // for at 767.
    y = 567;
    for (const std::int32_t width : kWidths) {
        y += 200;
        EXPECT_NEAR(thicknessAt(pages[0], y), thicknessAt(pages[1], y), 2) << width;
        // Two pages without the line would also agree, so ink is required as well.
        EXPECT_GT(thicknessAt(pages[0], y), 0) << width;
    }
}

TEST(PrintedLook, HollowLettersWithoutALineHaveTheirOwnColour) {
    // A COLORREF has red in its lowest byte and blue in its third, which makes 0x0000FF red.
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
        // Channel 0 is red and channel 2 blue. White adds the same to both, so the sign shows the
        // letter's colour alone: positive for the red of fc, expected at width 0, and not positive
        // for the blue outline, expected at width 50.
        const double redder = pdf.mean(letter, 0) - pdf.mean(letter, 2);
        EXPECT_EQ(redder > 0, width == 0) << redder;
    }
}

TEST(PrintedLook, ItalicCharactersSlantAlongTheirLineWhateverTheirWidth) {
    for (const bool upright : {false, true})
        for (const std::int16_t width : {50, 100, 200}) {
            test::FormWriter form;
            // On Windows a leading @ selects the variant of a font with its characters turned for
            // vertical text, which belongs with the angle of 270 and the direction set below.
            const int font = form.addFont(upright ? "@ＭＳ ゴシック" : "ＭＳ ゴシック");
            Text2Record& text = form.addPage().text(2000, 1000, 4000, 4000, font, 1000, "■");
            text.italic = 1;
            text.widthRatio = width;
            text.angle = upright ? 270 : 0;
            text.direction = upright;
            const auto picture =
                test::renderPng(test::drawForm(OutputKind::kPng, form, "slanted.png"));
            const auto pdf = test::renderPdf(test::drawForm(OutputKind::kPdf, form, "slanted.pdf"));
            test::expectSameLook(picture, pdf, {0, 0, 800, 800}, 60);
        }
}

// The upper left corner of the printed page and of the PDF, with 600 dots to an inch.
std::array<test::RenderedPage, 2> onPaper(const test::FormWriter& form,
                                          const test::FillFields& fill = {}) {
    // The crop of 2400 pixels is 4 inches or 5760 twips, of which 567 are margin, so what a test
    // looks at must end before about 5190 twips on the form. Callers rely on the order of the
    // result, printer first and PDF second.
    const auto render = [&](OutputKind kind, const char* name) {
        return test::renderPdf(test::drawForm(kind, form, name, fill, 100), 600,
                               "-x 0 -y 0 -W 2400 -H 2400");
    };
    return {render(OutputKind::kPrinter, "paper-printed.pdf"),
            render(OutputKind::kPdf, "paper.pdf")};
}

// Pixels of what lies at a place inside the margins, in twips.
platform::RECT dotsOf(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height) {
    // Adds the margin and rounds down: 500 twips become 1067 * 600 / 1440 = 444 pixels. The far
    // edges are converted from their own positions and not from the rounded size, so rectangles
    // that touch in twips also touch in pixels.
    const auto dots = [](std::int32_t twips) { return (twips + 567) * 600 / 1440; };
    return {dots(x), dots(y), dots(x + width), dots(y + height)};
}

// The points of a W reach far below its line, also where the text becomes a picture.
TEST(PrintedLook, SharpLettersKeepTheirPointsInALowFrame) {
    // Gets four rows in the end: printer and PDF for the low frame, then both for the tall one.
    std::vector<std::int32_t> lowest;
    for (const std::int32_t height : {200, 3000}) {
        test::FormWriter form;
        Text2Record& text =
            form.addPage().text(600, 600, 3000, height, form.addFont("ＭＳ ゴシック"), 160, "W");
        text.fpat = 103;
        text.outline = 1;
        text.outlineWidth = 200;
        text.outlineJoin = 1;
        for (const test::RenderedPage& page : onPaper(form)) {
            // Starts at 0, so a page without ink is far from the others and fails. Nothing is
            // added to the vector while this reference is in use.
            std::int32_t& last = lowest.emplace_back();
            for (std::int32_t y = 0; y < page.height; ++y)
                for (std::int32_t x = 0; x < page.width; ++x)
                    if (page.at(x, y) < 128) last = y;
        }
    }
    // The last entry comes from the frame 3000 twips high, which has ample room below the letter.
    // Points cut off in the low frame would end more than 30 pixels, a twentieth of an inch,
    // higher.
    for (const std::int32_t row : lowest) EXPECT_NEAR(row, lowest.back(), 30);
}

TEST(PrintedLook, HatchesHaveAsMuchInkInAPdf) {
    constexpr std::int32_t kSide = 1600, kEdge = 160;
    test::FormWriter form;
    test::FormPage& sheet = form.addPage();
    // Three boxes to a row with the patterns 6 to 11: the box for i = 4 is at (1600, 1600) and has
    // pattern 10.
    for (std::int32_t i = 0; i < 6; ++i)
        sheet.box(i % 3 * kSide, i / 3 * kSide, kSide, kSide).fpat =
            static_cast<std::int16_t>(6 + i);
    const auto [printed, pdf] = onPaper(form);
    for (std::int32_t i = 0; i < 6; ++i) {
        // Leaves out 160 twips on each side, about 66 pixels, so that the frames of the boxes do
        // not count as ink of the hatch.
        const platform::RECT inside = dotsOf(i % 3 * kSide + kEdge, i / 3 * kSide + kEdge,
                                             kSide - 2 * kEdge, kSide - 2 * kEdge);
        // Means are compared and not single pixels, since the hatch lines may lie elsewhere within
        // the box.
        EXPECT_NEAR(printed.mean(inside, 0), pdf.mean(inside, 0), 12) << i;
    }
}

TEST(PrintedLook, LettersAreWholeWhateverTheirFill) {
    for (const bool fast : {false, true}) {
        std::vector<std::int16_t> fills{6, 8, 9, 11, 20, 39, 230};
        if (fast) fills.push_back(101);  // a gradient, which ends in white where it is drawn
        test::FormWriter form;
        form.header.highSpeedPrint = fast;
        const int font = form.addFont("ＭＳ ゴシック");
        test::FormPage& sheet = form.addPage();
        std::int32_t top = 0;
        for (const std::int16_t fill : fills)
            sheet.text(0, 400 * top++, 4000, 400, font, 90, "■").fpat = fill;
        for (const test::RenderedPage& page : onPaper(form))
            for (std::size_t i = 0; i < fills.size(); ++i) {
                // A square of 80 twips, about 33 pixels, within the solid character of each row.
                const platform::RECT inside =
                    dotsOf(50, 400 * static_cast<std::int32_t>(i) + 50, 80, 80);
                // The lightest pixel decides, because a mean would hide a few white gaps left by a
                // pattern.
                std::int32_t lightest = 0;
                for (std::int32_t y = inside.top; y < inside.bottom; ++y)
                    for (std::int32_t x = inside.left; x < inside.right; ++x)
                        lightest = std::max<std::int32_t>(lightest, page.at(x, y));
                EXPECT_LT(lightest, 150) << fills[i] << " " << fast;
            }
    }
}

TEST(PrintedLook, FastPrintingHasAnEvenTintForAGradient) {
    for (const std::uint8_t mode : {platform::TRANSPARENT, platform::OPAQUE}) {
        test::FormWriter form;
        form.header.highSpeedPrint = 1;
        Box2Record& box = form.addPage().box(0, 0, 2000, 2000);
        box.fpat = 101;
        box.bmode = mode;
        const std::string document =
            test::drawForm(OutputKind::kPrinter, form, "tint.pdf", {}, 100);
        // One document is rendered at three resolutions, so a tint that is only a coarse pattern
        // of dots would show up in some of them.
        for (const std::int32_t dpi : {96, 150, 600}) {
            const test::RenderedPage page =
                test::renderPdf(document, dpi, "-x 0 -y 0 -W 900 -H 900");
            // Measures from 1 to 1.5 inches both ways. The box covers 567 to 2567 twips, about 0.4
            // to 1.8 inches, so this lies inside it, and at 600 dpi it ends at pixel 900, just
            // where the crop does. The expected 191 is three quarters of 255.
            EXPECT_NEAR(page.mean({dpi, dpi, dpi * 3 / 2, dpi * 3 / 2}, 0), 191, 6) << dpi;
        }
    }
}

// Frames have a line of 1 mm.
void expectWholeCorners(const test::RenderedPage& page, const platform::RECT& frame) {
    // At 600 dpi 1 mm is about 24 pixels, of which 12 lie outside the frame's edge. A point 6
    // pixels outside in both directions is black only if the two lines fill the corner where they
    // meet; with ends cut flat at the corner it would stay white.
    for (const std::int32_t x : {frame.left - 6, frame.right + 6})
        for (const std::int32_t y : {frame.top - 6, frame.bottom + 6})
            EXPECT_EQ(page.colour(x, y), 0U) << x << ", " << y;
}

TEST(PrintedLook, FramesHaveWholeCornersAndColouredRowsMeet) {
    // 3001 is no multiple of 17, so the rows cannot all be the same whole number of twips high,
    // and their shared edges are put to the test.
    constexpr std::int32_t kRows = 17, kSide = 3001, kBackground = 8;
    constexpr platform::COLORREF kGrey = 0x808080;
    for (const bool upright : {false, true}) {
        test::FormWriter form;
        form.addFont("ＭＳ ゴシック");
        test::FormPage& sheet = form.addPage();
        sheet.grid(500, 500, kSide, kSide, -1, 100,
                   "grid\t1\t17\t&&\t3001\t0\t0\t0\t10\t20\t20\t\t0\t" + std::to_string(upright) +
                       "\tk\t0\t90\t100\t0\t0\t0\t128\t128\t0\t0\t0");
        BoxRecord box{};
        box.sx = 3800;
        box.sy = 500;
        box.width = box.height = 1000;
        box.lwidth = 0x10000 + 100;
        sheet.add<BOX>(box);
        Polygon2Record& polygon =
            sheet.polygon({{3800, 2000}, {4800, 2000}, {4800, 3000}, {3800, 3000}});
        polygon.lwidth = box.lwidth;
        polygon.cap = 2;
        polygon.join = 1;
        // Colours each row by its own name, grid@R1 to grid@R17, so that neighbouring backgrounds
        // are drawn separately and could leave a gap.
        const auto pages = onPaper(form, [](OutputContext& context) {
            for (std::int32_t row = 1; row <= kRows; ++row)
                EXPECT_EQ(setFieldLong(context, "grid@R" + std::to_string(row), kBackground, kGrey),
                          0);
        });
        for (const test::RenderedPage& page : pages) {
            const platform::RECT grid = dotsOf(500, 500, kSide, kSide);
            expectWholeCorners(page, grid);
            // The box and the polygon have the same size and the same left edge, and differ only
            // in their top.
            for (const std::int32_t top : {500, 2000})
                expectWholeCorners(page, dotsOf(3800, top, 1000, 1000));
            // Walks across all rows, sideways when the grid is upright and downwards otherwise.
            // The 20 pixels left out at each end clear the inner half of the frame line, and a
            // single pixel of another colour in between fails.
            for (std::int32_t at = grid.left + 20; at < grid.right - 20; ++at)
                EXPECT_EQ(upright ? page.colour(at, 1000) : page.colour(1000, at), kGrey) << at;
        }
    }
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
        // Only the drawing runs as window output. The kind is set back before finish, so both
        // pages come out as PNG and can be compared as strings.
        if (canvas) job.context().outputKind = OutputKind::kWindow;
        EXPECT_EQ(blyDrawAllObj(job.context()), 0);
        job.context().outputKind = OutputKind::kPng;
        pages[canvas] = job.finish();
    }
    EXPECT_EQ(pages[0], pages[1]);
}

TEST(PrintedLook, ACellOfOneLineShowsAllLinesOfItsText) {
    for (const std::int16_t font : {0, -1}) {  // for all columns, or one for each
        const auto draw = [font](std::string_view cell) {
            test::FormWriter form;
            form.addFont("ＭＳ ゴシック");
            form.addPage().grid(500, 500, 3000, 500, font, 100,
                                "grid\t1\t1\t\t3000\t0\t0\t0\t7\t3\t12\t\t0\t0"
                                "\tk\t0\t90\t100\t0\t0\t3\t128\t128\t0");
            return test::drawForm(OutputKind::kPng, form, "cell.png", [&](OutputContext& context) {
                EXPECT_EQ(setFieldGrid(context, "grid", 1, cell), 0);
            });
        };
        // The results must be equal byte for byte, so the line break may leave neither a gap nor a
        // mark between 3 and 4.
        EXPECT_EQ(draw("12-3\r\n45"), draw("12-345"));
    }
}

TEST(PrintedLook, TheBlanksOfAMaskGiveWayToDigits) {
    const auto draw = [](const char* mask, std::uint8_t lineFeed) {
        test::FormWriter form;
        const int font = form.addFont("ＭＳ ゴシック");
        Data2Record& field = form.addPage().data(500, 500, 850, 300, font, 120, "price", mask);
        field.lineFeed = lineFeed;
        field.align = 1;
        return test::drawForm(OutputKind::kPng, form, "narrow.png", [](OutputContext& context) {
            EXPECT_EQ(setFieldText(context, "price", "123456"), 0);
        });
    };
    // Both masks turn 123456 into 123,456. The longer one has places left over in a narrow field,
    // and these must not move or shorten the number.
    for (const std::uint8_t lineFeed : {0, 3})
        EXPECT_EQ(draw("###,###,##0", lineFeed), draw("###,##0", lineFeed));
}

}  // namespace
}  // namespace ox
