/*
 * Drives the exported drawing calls through the Canvas fixture and compares the pixels of its
 * windows, the canvas and the two rulers. show(zoom) has to come before the first drawing; at zoom
 * 100 a pixel is 15 twips, so 1500 twips lie at pixel 100. Pixels read as 0xRRGGBB. Several tests
 * draw twice, since a repeated inversion has to restore the picture and kept results have to equal
 * fresh ones.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <functional>

#include "designer-engine/test_canvas.h"
#include "engine/output/context.h"
#include "engine/paint/paint_memory.h"
#include "platform/system_colours.h"
#include "tests/support/temp_folder.h"

namespace ox {
namespace {

TEST_F(Canvas, ShowsAPictureFileAsItIsNow) {
    const test::TempFolder folder;
    const std::string path = folder.path() + "/pixel.bmp";
    const auto write = [&](std::uint8_t red, std::size_t more) {
        // A bitmap of one pixel: 54 bytes of header and a row of 3 colour bytes padded to 4, red
        // being the third. The extra bytes behind it only change the size of the file.
        std::vector<std::uint8_t> bmp(58 + more);
        bmp[0] = 'B', bmp[1] = 'M', bmp[10] = 54, bmp[14] = 40, bmp[18] = 1, bmp[22] = 1;
        bmp[26] = 1, bmp[28] = 24, bmp[56] = red;
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bmp.data()),
                   static_cast<std::streamsize>(bmp.size()));
    };
    show(100);
    const std::string content = "\t2\t0\t" + path + "\t";
    ASSERT_EQ(blyBigPutInfo(form_, 1500, 1500, 900, 900, 1, 12,
                            static_cast<std::int32_t>(content.size()), 0, content.c_str()),
              0);
    for (const std::uint8_t red : {200, 100}) {
        write(red, red);  // of another size, since the clock may not have moved
        // The second pass meets whatever the first one kept of the picture and has to show the
        // same.
        for (int pass = 0; pass < 2; ++pass) {
            blyClearPicture(form_);
            blyDrawAllObj(form_);
            // The picture spans the pixels 100 to 160, so 130 lies inside and 90 beside it.
            EXPECT_EQ(window_.pixel(130, 130), std::uint32_t{red} << 16);
            EXPECT_EQ(window_.pixel(90, 130), 0xFFFFFFU);
        }
    }
    // Also in another size, and where somebody sets the time of the file back.
    const auto time = std::filesystem::last_write_time(path);
    // With 100 more bytes the file has 158, like the one before, and the old time is put back, so
    // neither size nor time tells the two apart.
    write(50, 100);
    std::filesystem::last_write_time(path, time);
    show(110);
    blyDrawAllObj(form_);
    // At zoom 110 the pixel 130 has moved to 143.
    EXPECT_EQ(window_.pixel(143, 143), std::uint32_t{50} << 16);
}

TEST_F(Canvas, DrawsWithAnyGridPitch) {
    show(100);
    const auto inkOfPitch = [&](std::int32_t pitch) {
        blyPutFormInfo(form_, 5, 1, 6000, 6000, 4500, 3000, 0, 0, pitch, pitch, 3, 3, "", "", 0, 0,
                       0, 0, 0, 0, 0, "");
        EXPECT_EQ(blyClearPicture(form_), 0);
        EXPECT_EQ(blyDrawGrid(form_, 0), 0);
        EXPECT_EQ(blyDrawHruler(form_, 15), 0);
        EXPECT_EQ(blyDrawVruler(form_, 15), 0);
        // The probe lies off the edges of the page, so ink there comes from a line between them.
        return window_.pixel(150, 101) != 0xFFFFFF;
    };
    EXPECT_FALSE(inkOfPitch(0));  // only the edges
    EXPECT_EQ(window_.pixel(300, 10), 0x0000FFU);
    // A pitch of 1 on 4500 twips would mean 450000 lines across; ruledArea widens it to 1501 at
    // 1500 units a pixel, which leaves 300.
    EXPECT_TRUE(inkOfPitch(1));  // and at once
}

TEST_F(Canvas, HasAGridToTheEdgesOfThePage) {
    show(100);
    ASSERT_EQ(blyDrawGrid(form_, 0), 0);
    constexpr std::uint32_t kBlue = 0x0000FF;
    // 300 and 200 are the far edges of the page; the white probes at 320 and 220 lie beyond them.
    for (int x : {0, 20, 280, 300}) EXPECT_EQ(window_.pixel(x, 10), kBlue) << x;
    for (int y : {0, 20, 180, 200}) EXPECT_EQ(window_.pixel(10, y), kBlue) << y;
    EXPECT_EQ(window_.pixel(10, 10), 0xFFFFFFU);
    EXPECT_EQ(window_.pixel(320, 10), 0xFFFFFFU);
    EXPECT_EQ(window_.pixel(10, 220), 0xFFFFFFU);
}

TEST_F(Canvas, MarksAndFiguresVanishWhenDrawnAgain) {
    show(100);
    form_.addBox(600, 600, 600, 600);
    form_.addLine(1500, 600, 0, 0);  // without length: one mark
    ASSERT_EQ(blyDrawAllObj(form_), 0);
    const auto before = window_.pixels();
    form_.selectAll();
    blyPushPolygonPoint(form_, 0, 0, 0, 1, 1);
    for (int i = 1; i <= 5; ++i) blyPushPolygonPoint(form_, i * 500, i * i * 100, i, 0, 1);
    // The first round draws everything, the second draws it all again. Inversions undo each other
    // in any order, so figures that cross still vanish together.
    for (const bool drawn : {true, false}) {
        ASSERT_EQ(blyObjectsDrawSelectBox(form_), 0);
        ASSERT_EQ(blyDrawSingleLine(form_, 0, 0, 3000, 2000, 0, 0, 1, 6, 0, 0), 0);
        ASSERT_EQ(blyDrawSingleBox(form_, 0, 0, 3000, 2000, 0, 2, 1, 6, 0, 0), 0);
        ASSERT_EQ(blyDrawSingleCircle(form_, 0, 0, 3000, 2000, 0, 0, 1, 6, 0, 0), 0);
        ASSERT_EQ(blyDrawSingleArc(form_, 0, 0, 3000, 2000, 3000, 1000, 0, 1000, 0, 0, 1, 6, 0, 0),
                  0);
        ASSERT_EQ(blyDrawSinglePolygon(form_, 0, 0, 1, 6, 0, 0), 0);
        if (drawn) {
            // The line is at 1500 / 15 and 600 / 15.
            EXPECT_NE(window_.pixel(100, 40), 0xFFFFFFU);  // the mark of the line
        }
        EXPECT_EQ(window_.pixels() == before, !drawn);
    }
}

// A text on a cell of the same size: both are selected, and both marks lie at one place.
TEST_F(Canvas, MarksAtOnePlaceAreSeen) {
    show(100);
    form_.addBox(600, 600, 900, 600);
    // Counts the pixels that one drawing of the marks changes, then draws them again and expects
    // the old picture back.
    const auto marks = [&] {
        const auto before = window_.pixels();
        form_.selectAll();
        EXPECT_EQ(blyObjectsDrawSelectBox(form_), 0);
        const auto marked = window_.pixels();
        int inverted = 0;
        for (std::size_t i = 0; i < marked.size(); ++i) inverted += marked[i] != before[i];
        // The corner at 600 twips is pixel 40, and its mark covers 37 to 42.
        EXPECT_EQ(window_.pixel(37, 37), 0U);
        EXPECT_EQ(window_.pixel(42, 42), 0U);
        blyObjectsDrawSelectBox(form_);
        EXPECT_EQ(window_.pixels(), before);
        return inverted;
    };
    EXPECT_EQ(marks(), 4 * 36);
    form_.addBox(600, 600, 900, 600);
    // Two equal boxes change as many pixels as one; inverted one by one, their marks would cancel
    // to none.
    EXPECT_EQ(marks(), 4 * 36);
    form_.addBox(615, 600, 900, 600);  // a pixel beside them
    // 615 twips are pixel 41, so the marks at each corner together cover 7 by 6 pixels.
    EXPECT_EQ(marks(), 4 * 42);
}

TEST_F(Canvas, RulersHaveTheColoursOfTheDesktop) {
    show(100);
    ASSERT_EQ(blyDrawHruler(form_, platform::COLOR_BTNFACE), 0);
    EXPECT_EQ(across_.pixel(5, 18), 0xF0F0F0u);
    platform::setSystemColourHandler([](int index) {
        return index == platform::COLOR_BTNFACE ? platform::RGB(1, 2, 3)
                                                : platform::RGB(250, 251, 252);
    });
    // EXPECT and not ASSERT, for a failing ASSERT would leave the test before the handler is
    // reset, and later tests would see its colours.
    EXPECT_EQ(blyDrawHruler(form_, platform::COLOR_BTNFACE), 0);
    platform::setSystemColourHandler({});
    EXPECT_EQ(across_.pixel(5, 18), 0x010203u);
    EXPECT_EQ(across_.pixel(0, 1), 0xFAFBFCu);
}

TEST_F(Canvas, RulersShowTicksFromAQuarterOfTheSizeOn) {
    // Counts black pixels along the second row, or column, of a ruler.
    const auto ticks = [&](const Window& ruler, bool across) {
        int count = 0;
        for (int i = 0; i < 400; ++i)
            count += (across ? ruler.pixel(i, 1) : ruler.pixel(1, i)) == 0;
        return count;
    };
    // A page of 300 by 200 pixels in steps of 20 has 16 and 11 lines, both edges included. At zoom
    // 25 only some of them have ticks, and at 24 none.
    for (const auto& [zoom, right, bottom] : {std::tuple{100, 16, 11}, {25, 4, 3}, {24, 0, 0}}) {
        show(zoom);
        ASSERT_EQ(blyDrawHruler(form_, 15), 0);
        ASSERT_EQ(blyDrawVruler(form_, 15), 0);
        EXPECT_EQ(ticks(across_, true), right) << zoom;
        EXPECT_EQ(ticks(down_, false), bottom) << zoom;
    }
    // The ruler is still the one of zoom 24, without ticks, so a black pixel could only come from
    // the cursor.
    const auto ruler = across_.pixels();
    blyDrawRulerLine(form_, 1000, 1000, 0, 0, 1, 6, 0, 0);
    EXPECT_NE(across_.pixels(), ruler);
    EXPECT_EQ(ticks(across_, true), 0);  // inverted grey
    blyDrawRulerLine(form_, 1000, 1000, 0, 0, 1, 6, 0, 0);
    EXPECT_EQ(across_.pixels(), ruler);
    EXPECT_EQ(blyDrawHruler(form_, 15), 0);
}

TEST_F(Canvas, DrawsOnlyWithinItsClip) {
    show(100);
    BoxInfo black{300, 300, 3000, 2400, 1, 1, 1, 0, 0, 0, 0xFFFFFF, 0, 0, 0};
    ASSERT_EQ(blyBoxPutInfo(form_, &black, &kPlainLook), 0);
    // In pixels the clip runs from 40 to 100 across and from 50 to 120 down.
    blyPutClipInfo(form_, 600, 750, 900, 1050);
    ASSERT_EQ(blyDrawAllObj(form_), 0);
    EXPECT_EQ(ink(), (platform::RECT{40, 50, 100, 120}));
    // Zeros lift the clip, and the box shows whole, its far edges at 220 and 180 included.
    blyPutClipInfo(form_, 0, 0, 0, 0);
    ASSERT_EQ(blyDrawAllObj(form_), 0);
    EXPECT_EQ(ink(), (platform::RECT{20, 20, 221, 181}));
}

TEST_F(Canvas, AChartDrawnUnderAClipLeavesWhatLiesOutside) {
    show(100);
    const std::string chart =
        "sales\t2\t0\t4\t0\t4\t0\t4\t0\t10\t5\t0\t"
        "\t2\tA\t2\t1\t0\t0\t0\t1\tB\t4\t1\t0\t0\t0\t2\t2\tC\t0\tD\t2\t9\t8\t7\t6";
    blyBigPutInfo(form_, 300, 300, 3900, 2400, 1, 13, static_cast<std::int32_t>(chart.size()), 0,
                  chart.c_str());
    blyDrawAllObj(form_);
    const auto alone = window_.pixels();
    // Lies over the chart but away from the clip below: the cover begins at 2000 twips across, and
    // the clip ends at 700.
    BoxInfo cover{2000, 800, 2000, 1500, 1, 1, 1, 0, 0, 0, 0xFFFFFF, 0, 0, 0};
    cover.fpat = 1;
    cover.fc = 0xFF;  // red
    ASSERT_EQ(blyBoxPutInfo(form_, &cover, &kPlainLook), 0);
    ASSERT_EQ(blyDrawAllObj(form_), 0);
    const auto covered = window_.pixels();
    // If the cover changed nothing, the last comparison would prove nothing.
    ASSERT_NE(covered, alone);
    blyPutClipInfo(form_, 400, 400, 300, 300);  // the chart is drawn again, the box is not
    ASSERT_EQ(blyDrawAllObj(form_), 0);
    EXPECT_EQ(window_.pixels(), covered);
}

TEST_F(Canvas, KeptEffectsLookLikeNewOnes) {
    show(100);
    blyClearPicture(form_);
    ExtendedDrawAttributes look = kPlainLook;
    look.shadowOn = 1;
    BoxInfo info{1000, 1000, 1500, 1000, 1, 1, 1, 0, 0, 0xFF, 0xFFFFFF, 0, 0, 0};
    ASSERT_EQ(blyBoxPutInfo(form_, &info, &look), 0);
    const auto draw = [&] {
        blyClearPicture(form_);
        EXPECT_EQ(blyDrawAllObj(form_), 0);
        return window_.pixels();
    };
    const auto first = draw();
    // Makes sure that the first drawing kept something, or the second would not test the kept
    // effects.
    ASSERT_FALSE(paintMemory(form_.document().context).objectEffects.empty());
    EXPECT_EQ(draw(), first);

    ASSERT_EQ(blyObjectsChangeInfo(form_, 1, 150, 300, 1), 0);
    const auto moved = draw();
    EXPECT_NE(moved, first);
    // Without kept effects the next drawing makes them anew, which is the measure for those used
    // after the move.
    form_.document().dropEffects();
    EXPECT_EQ(draw(), moved);

    form_.document().designer.snapMode = 4;  // a move rounds the size as well
    ASSERT_EQ(blyObjectsChangeInfo(form_, 1, 0, 0, 1), 0);
    const auto resized = draw();
    form_.document().dropEffects();
    EXPECT_EQ(draw(), resized);
    // Takes back the rounded size, so that the box is again the one in moved.
    EXPECT_EQ(form_.undo(), 1);

    look.shadowColor = 0xFF0000;
    // Follows the move made above, so that only the colour of the shadow differs.
    info.sx += 150;
    info.sy += 300;
    ASSERT_EQ(blyBoxChangeInfo(form_, &info, &look), 0);
    EXPECT_NE(draw(), moved);
    EXPECT_EQ(form_.undo(), 1);
    EXPECT_EQ(draw(), moved);
}

// Those that follow the mouse, drawn inverted.
TEST_F(Canvas, FiguresAreWhereTheyWereDrawn) {
    show(100);
    blyPushPolygonPoint(form_, 0, 0, 0, 1, 1);
    // A triangle whose closing side runs from 4500, 2250 back to 1500, 750 and so through the
    // centre.
    for (const auto& [i, x, y] : {std::tuple{1, 1500, 750}, {2, 4500, 750}, {3, 4500, 2250}})
        blyPushPolygonPoint(form_, x, y, i, 1, 1);
    struct Case {
        std::function<std::int32_t()> draw;
        // The corner is pixel 100, 50, the edge the middle of the top side at 200, 50, and the
        // centre 200, 100.
        bool corner, edge, centre;  // which of these places it touches
        // One past the last row with ink: 2250 twips are row 150.
        std::int32_t bottom = 151;
    };
    for (const auto& [draw, corner, edge, centre, bottom] :
         {Case{[&] { return blyDrawSingleLine(form_, 1500, 750, 4500, 2250, 0, 0, 1, 6, 0, 0); },
               true, false, true},
          Case{[&] { return blyDrawSingleBox(form_, 1500, 750, 4500, 2250, 0, 0, 1, 6, 0, 0); },
               true, true, false},
          Case{[&] { return blyDrawSingleCircle(form_, 1500, 750, 4500, 2250, 0, 0, 1, 6, 0, 0); },
               false, true, false},
          Case{[&] {
                   // From the middle of the right side over the top to the left one, so the ink
                   // ends in row 100.
                   return blyDrawSingleArc(form_, 1500, 750, 4500, 2250, 4500, 1500, 1500, 1500, 0,
                                           0, 1, 6, 0, 0);
               },
               false, true, false, 101},
          Case{[&] { return blyDrawSinglePolygon(form_, 0, 0, 1, 6, 0, 0); }, true, true, true}}) {
        EXPECT_EQ(draw(), 0);
        EXPECT_EQ(std::tuple(ink().left, ink().top, ink().bottom), std::tuple(100, 50, bottom));
        EXPECT_EQ(window_.pixel(100, 50) == 0, corner);
        EXPECT_EQ(window_.pixel(200, 50) == 0, edge);
        EXPECT_EQ(window_.pixel(200, 100) == 0, centre);
        EXPECT_EQ(draw(), 0);
        // The second drawing has to leave no ink at all.
        EXPECT_EQ(ink(), (platform::RECT{}));
    }
}

}  // namespace
}  // namespace ox
