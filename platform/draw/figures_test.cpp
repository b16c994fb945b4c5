/*
 * Draws small figures on a TestPage and checks the pixels they leave, mostly against a picture
 * written as text with one letter for a pixel and a space between rows. A dot is the white of an
 * untouched page, # is black, and r, g and b are red, green and blue. Tables of cases go through
 * expectPictures, which gives each case a page of its own, so no pen, brush or mode carries over.
 * Several tests of clipping and dashes draw a figure whole and again in pieces, and ask for equal
 * pixels.
 */
#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "platform/draw/test_page.h"

namespace platform::inline oxlayer {
namespace {

// The picture must give every row of the page in full, in the size passed to expectPictures.
// Whatever the function captured by reference has to live until that call returns.
struct Case {
    const char* name;
    std::function<void(HDC)> draw;
    const char* expected;
};

// Gives up the handle while the object is still selected. The drawing that follows depends on the
// context keeping its pen or brush alive after that, and callers have nothing left to free.
void use(HDC dc, HGDIOBJ object) {
    SelectObject(dc, object);
    DeleteObject(object);
}

void expectPictures(int width, int height, std::initializer_list<Case> cases) {
    for (const Case& test : cases) {
        TestPage page(width, height);
        test.draw(page.dc);
        EXPECT_EQ(page.picture(), rows(test.expected)) << test.name;
    }
}

// The clip may cut a curve, a join or a fill anywhere without changing a pixel inside it. The
// fixed seed gives the same thousand figures in every run, so the number in a failure message
// finds the figure again.
TEST(Figures, LookTheSameWhereverTheyAreCutOff) {
    std::minstd_rand random(3);
    const auto any = [&](int count) { return static_cast<int>(random() >> 8) % count; };
    for (int i = 0; i < 1000; ++i) {
        POINT corners[4];
        for (POINT& corner : corners) corner = {any(80) - 10, any(80) - 10};
        // The pen is 2 to 8 pixels wide. The clip starts at 29 at most and is 30 wide, so it lies
        // wholly on the page, while corners from -10 to 69 may fall outside.
        const int width = 2 + any(7), left = any(30), top = any(30);
        TestPage whole(60, 60), cut(60, 60);
        const HRGN clip = CreateRectRgn(left, top, left + 30, top + 30);
        SelectClipRgn(cut.dc, clip);
        for (const TestPage* page : {&whole, &cut}) {
            use(page->dc, CreatePen(PS_SOLID, width, RGB(255, 0, 0)));
            if (i % 2)
                Polygon(page->dc, corners, 4);
            else
                PolyBezier(page->dc, corners, 4);
        }
        SelectClipRgn(cut.dc, 0);
        DeleteObject(clip);
        for (int y = top; y < top + 30; ++y)
            for (int x = left; x < left + 30; ++x)
                ASSERT_EQ(GetPixel(cut.dc, x, y), GetPixel(whole.dc, x, y))
                    << "figure " << i << " at " << x << ' ' << y;
    }
}

// With a pen, Rectangle(1, 1, 5, 4) covers columns 1 to 4 and rows 1 to 3; without one, columns 1
// to 3 and rows 1 to 2. The last case is 4,000,000,000 pixels wide, more than a 32-bit int holds,
// and must still show its top edge in row 2.
TEST(Rectangle, LeavesOutTheRightAndBottomEdge) {
    const auto noPen = [](HDC dc) { SelectObject(dc, GetStockObject(NULL_PEN)); };
    const auto redBrush = [](HDC dc) { use(dc, CreateSolidBrush(RGB(255, 0, 0))); };
    expectPictures(
        6, 5,
        {
            {"outline and fill",
             [&](HDC dc) {
                 redBrush(dc);
                 Rectangle(dc, 1, 1, 5, 4);
             },
             "...... .####. .#rr#. .####. ......"},
            {"no pen: a pixel less on the right and below",
             [&](HDC dc) {
                 noPen(dc);
                 redBrush(dc);
                 Rectangle(dc, 1, 1, 5, 4);
             },
             "...... .rrr.. .rrr.. ...... ......"},
            {"corners in any order",
             [&](HDC dc) {
                 redBrush(dc);
                 Rectangle(dc, 5, 4, 1, 1);
             },
             "...... .####. .#rr#. .####. ......"},
            {"no width, nothing", [](HDC dc) { Rectangle(dc, 3, 1, 3, 4); },
             "...... ...... ...... ...... ......"},
            {"one column", [](HDC dc) { Rectangle(dc, 3, 1, 4, 4); },
             "...... ...#.. ...#.. ...#.. ......"},
            {"hollow brush",
             [](HDC dc) {
                 // On a black page the white outline shows, and the pixels left black within it
                 // prove that a hollow brush paints nothing.
                 PatBlt(dc, 0, 0, 6, 5, BLACKNESS);
                 SelectObject(dc, GetStockObject(WHITE_PEN));
                 SelectObject(dc, GetStockObject(HOLLOW_BRUSH));
                 Rectangle(dc, 1, 1, 5, 4);
             },
             "###### #....# #.##.# #....# ######"},
            {"wide pen with pointed corners",
             [&](HDC dc) {
                 const LOGBRUSH black;
                 use(dc, ExtCreatePen(PS_GEOMETRIC | PS_JOIN_MITER, 2, &black, 0, nullptr));
                 redBrush(dc);
                 // The outline runs along x = 1 and 5 and y = 1 and 4, with a pixel of pen on
                 // either side. That inks columns 0, 1, 4 and 5 and rows 0, 1, 3 and 4, and leaves
                 // two red pixels in row 2.
                 Rectangle(dc, 1, 1, 6, 5);
             },
             "###### ###### ##rr## ###### ######"},
            {"FillRect",
             [](HDC dc) {
                 const RECT rect{1, 1, 5, 4};
                 FillRect(dc, &rect, GetStockObject(BLACK_BRUSH));
             },
             "...... .####. .####. .####. ......"},
            {"beyond the edges", [](HDC dc) { Rectangle(dc, -2000000000, 2, 2000000000, 9); },
             "...... ...... ###### ...... ......"},
        });
}

// From (0, 0) to (5, 2) the heights at x = 0 to 4 are 0, 0.4, 0.8, 1.2 and 1.6, rounded to rows 0,
// 0, 1, 1 and 2. Drawn backwards, the line takes the same pixels between its ends and only the
// missing end changes.
TEST(Line, LeavesOutItsEndPixel) {
    const auto line = [](int x1, int y1, int x2, int y2) {
        // Copies the coordinates, because a Case calls this function after the outer one has
        // returned and its parameters are gone.
        return [=](HDC dc) {
            MoveToEx(dc, x1, y1, nullptr);
            LineTo(dc, x2, y2);
        };
    };
    const auto wide = [&](int x1, int y1, int x2, int y2, std::uint32_t cap, std::uint32_t width) {
        return [=](HDC dc) {
            const LOGBRUSH black;
            // A flat cap ends at the points themselves: from x = 1 to 4 it inks columns 1 to 3. A
            // square cap adds half the width at both ends: 2 wide from x = 2 to 4, it inks columns
            // 1 to 4.
            use(dc, ExtCreatePen(PS_GEOMETRIC | cap, width, &black, 0, nullptr));
            line(x1, y1, x2, y2)(dc);
        };
    };
    expectPictures(6, 4,
                   {
                       {"right", line(1, 1, 4, 1), "...... .###.. ...... ......"},
                       {"left", line(4, 1, 1, 1), "...... ..###. ...... ......"},
                       {"down", line(1, 0, 1, 3), ".#.... .#.... .#.... ......"},
                       {"up", line(1, 3, 1, 0), "...... .#.... .#.... .#...."},
                       {"nowhere", line(1, 1, 1, 1), "...... ...... ...... ......"},
                       {"aslant", line(0, 0, 3, 3), "#..... .#.... ..#... ......"},
                       {"flat", line(0, 0, 5, 2), "##.... ..##.. ....#. ......"},
                       {"flat, backwards", line(5, 2, 0, 0), ".#.... ..##.. ....## ......"},
                       {"from outside", line(-6, -6, 99, 99), "#..... .#.... ..#... ...#.."},
                       {"3 wide, flat cap", wide(1, 2, 4, 2, PS_ENDCAP_FLAT, 3),
                        "...... .###.. .###.. .###.."},
                       {"2 wide, square cap", wide(2, 2, 4, 2, PS_ENDCAP_SQUARE, 2),
                        "...... .####. .####. ......"},
                   });
}

// At a width of 2 a dash is 6 pixels long, and a dot and a gap are 2 each. Both caps must give the
// same pictures, so a square cap may not lengthen the dashes at the cost of the gaps.
TEST(Line, KeepsItsPatternUnderCaps) {
    for (const std::uint32_t cap : {PS_ENDCAP_FLAT, PS_ENDCAP_SQUARE}) {
        const auto dashed = [&](std::uint32_t style) {
            return [=](HDC dc) {
                const LOGBRUSH black;
                use(dc, ExtCreatePen(PS_GEOMETRIC | style | cap, 2, &black, 0, nullptr));
                // A square cap begins a pixel before its line.
                const int begin = cap == PS_ENDCAP_SQUARE ? 2 : 1;
                MoveToEx(dc, begin, 1, nullptr);
                LineTo(dc, 99, 1);
            };
        };
        expectPictures(20, 1,
                       {
                           {"dash", dashed(PS_DASH), "..######..######..##"},
                           {"dot", dashed(PS_DOT), "..##..##..##..##..##"},
                           {"dash-dot", dashed(PS_DASHDOT), "..######..##..######"},
                       });
    }
}

TEST(Line, GoesOnFromTheCurrentPoint) {
    TestPage page(5, 3);
    POINT old;
    MoveToEx(page.dc, 0, 0, nullptr);
    LineTo(page.dc, 4, 0);
    LineTo(page.dc, 4, 2);
    // Polyline starts at its own first point and leaves the current point alone, so the MoveToEx
    // below still hands back (4, 2), where the last LineTo ended.
    const POINT polyline[] = {{0, 2}, {2, 2}};
    Polyline(page.dc, polyline, 2);
    MoveToEx(page.dc, 0, 0, &old);
    EXPECT_EQ(old.x, 4);
    EXPECT_EQ(old.y, 2);
    EXPECT_EQ(page.picture(), rows("##### ....# ##..."));
}

// Dashes must be counted from the start of the ellipse and not from where the clip first lets it
// show. Otherwise the three parts, which cover the page without overlap, would not fit together at
// x = 50 and 130.
TEST(DashedLine, OfACurveIsTheSameUnderAClip) {
    TestPage whole(200, 120);
    TestPage parts(200, 120);
    const auto draw = [](HDC dc) {
        use(dc, CreatePen(PS_DASH, 1, 0));
        Ellipse(dc, 3, 5, 197, 113);
    };
    draw(whole.dc);
    for (const int x : {0, 50, 130}) {
        const int saved = SaveDC(parts.dc);
        const HRGN part = CreateRectRgn(x, 0, x == 0 ? 50 : x == 50 ? 130 : 200, 120);
        SelectClipRgn(parts.dc, part);
        DeleteObject(part);
        draw(parts.dc);
        RestoreDC(parts.dc, saved);
    }
    EXPECT_EQ(parts.picture(), whole.picture());
}

// The stroke is drawn a hundred times, each time through a strip 3 pixels high. It falls two
// pixels for each one to the right, so the strips cut dashes and caps at a slant, and each must
// find its place in the same pattern.
TEST(DashedLine, OfAWidePenIsTheSameInThinStrips) {
    for (const int cap : {PS_ENDCAP_ROUND, PS_ENDCAP_FLAT}) {
        TestPage whole(300, 300), strips(300, 300);
        const auto draw = [cap](HDC dc) {
            const LOGBRUSH black{BS_SOLID, 0, 0};
            use(dc, ExtCreatePen(PS_GEOMETRIC | PS_DASH | cap, 20, &black, 0, nullptr));
            const POINT ends[] = {{60, 30}, {180, 270}};
            Polyline(dc, ends, 2);
        };
        draw(whole.dc);
        for (int y = 0; y < 300; y += 3) {
            const HRGN strip = CreateRectRgn(0, y, 300, y + 3);
            SelectClipRgn(strips.dc, strip);
            DeleteObject(strip);
            draw(strips.dc);
        }
        SelectClipRgn(strips.dc, 0);
        EXPECT_TRUE(strips.picture() == whole.picture()) << cap;
    }
}

// Dots and gaps of this pen are 4 pixels each. The line begins at x = -1, so the first dot loses
// one pixel to the edge and shows three, and the pattern goes on as if that pixel were there.
TEST(DashedLine, ShowsTheBackgroundInItsGapsOnlyInOpaqueMode) {
    for (const int mode : {OPAQUE, TRANSPARENT}) {
        TestPage page(14, 2);
        use(page.dc, CreatePen(PS_DOT, 0, RGB(0, 0, 255)));
        SetBkColor(page.dc, RGB(255, 0, 0));
        SetBkMode(page.dc, mode);
        MoveToEx(page.dc, -1, 0, nullptr);
        LineTo(page.dc, 20, 0);
        EXPECT_EQ(page.picture(), mode == OPAQUE ? rows("bbbrrrrbbbbrrr ..............")
                                                 : rows("bbb....bbbb... .............."));
    }
}

TEST(Polygon, FillsUpToItsOutline) {
    const auto triangle = [](HDC dc) {
        const POINT corners[] = {{1, 0}, {1, 4}, {5, 4}};
        use(dc, CreateSolidBrush(RGB(255, 0, 0)));
        Polygon(dc, corners, 3);
    };
    const auto star = [](HDC dc) {
        // Goes round the outer square, then round the inner one in the same direction; the way
        // between (0, 0) and (1, 1) is taken there and back and encloses nothing. The middle is
        // thus circled twice: an even count makes a hole in alternate mode, but it is not zero, so
        // winding mode fills it.
        const POINT corners[] = {{0, 0}, {5, 0}, {5, 5}, {0, 5}, {0, 0},
                                 {1, 1}, {4, 1}, {4, 4}, {1, 4}, {1, 1}};
        SelectObject(dc, GetStockObject(NULL_PEN));
        SelectObject(dc, GetStockObject(BLACK_BRUSH));
        Polygon(dc, corners, 10);
    };
    expectPictures(6, 5,
                   {
                       {"triangle", triangle, ".#.... .##... .#r#.. .#rr#. .#####"},
                       {"alternate: a hole", star, "#####. #...#. #...#. #...#. #####."},
                       {"winding: none",
                        [&](HDC dc) {
                            SetPolyFillMode(dc, WINDING);
                            star(dc);
                        },
                        "#####. #####. #####. #####. #####."},
                   });
}

// Without a pen an ellipse loses a column and a row, as a rectangle does: the box from (1, 0) to
// (8, 7) leaves ink in columns 1 to 6 and rows 0 to 5, which makes the even size.
TEST(Ellipse, IsAlikeInItsFourQuarters) {
    expectPictures(9, 7,
                   {
                       {"odd",
                        [](HDC dc) {
                            use(dc, CreateSolidBrush(RGB(255, 0, 0)));
                            Ellipse(dc, 0, 0, 9, 7);
                        },
                        "..#####.. .#rrrrr#. #rrrrrrr# #rrrrrrr# #rrrrrrr# .#rrrrr#. ..#####.."},
                       {"odd, under a pen of two pixels",
                        [](HDC dc) {
                            use(dc, CreatePen(PS_SOLID, 2, 0));
                            SelectObject(dc, GetStockObject(HOLLOW_BRUSH));
                            Ellipse(dc, 1, 1, 8, 6);
                        },
                        "......... ..#####.. .#######. .##...##. .#######. ..#####.. ........."},
                       {"even, no pen",
                        [](HDC dc) {
                            SelectObject(dc, GetStockObject(NULL_PEN));
                            SelectObject(dc, GetStockObject(BLACK_BRUSH));
                            Ellipse(dc, 1, 0, 8, 7);
                        },
                        "..####... .######.. .######.. .######.. .######.. ..####... ........."},
                   });
}

// The last two points give only directions from the middle of the box, here right and up.
// Counterclockwise between them lies the upper right quarter, so (8, 3) is black. Clockwise lie
// the other three, so (7, 1) stays blank while the left and the bottom are inked.
TEST(Arc, RunsCounterClockwiseUnlessToldOtherwise) {
    // From three o'clock to twelve.
    const auto quarter = [](HDC dc) { Arc(dc, 0, 0, 9, 9, 9, 4, 4, 0); };
    TestPage page(9, 9);
    quarter(page.dc);
    EXPECT_EQ(GetPixel(page.dc, 8, 3), RGB(0, 0, 0));
    EXPECT_EQ(GetPixel(page.dc, 0, 4), RGB(255, 255, 255));
    EXPECT_EQ(GetPixel(page.dc, 4, 8), RGB(255, 255, 255));

    TestPage other(9, 9);
    EXPECT_EQ(SetArcDirection(other.dc, AD_CLOCKWISE), AD_COUNTERCLOCKWISE);
    quarter(other.dc);
    EXPECT_EQ(GetPixel(other.dc, 7, 1), RGB(255, 255, 255));
    EXPECT_EQ(GetPixel(other.dc, 0, 4), RGB(0, 0, 0));
    EXPECT_EQ(GetPixel(other.dc, 4, 8), RGB(0, 0, 0));
}

TEST(Arc, OfEqualRaysIsTheWholeEllipse) {
    TestPage page(9, 9);
    Arc(page.dc, 0, 0, 9, 9, 9, 4, 9, 4);
    for (const POINT p : {POINT{0, 4}, {8, 4}, {4, 0}, {4, 8}})
        EXPECT_EQ(GetPixel(page.dc, p.x, p.y), RGB(0, 0, 0)) << p.x << ' ' << p.y;
}

// The line runs from (11, 4) to where the arc starts at the right of the box, and so passes (10,
// 4). The end of the arc is worked out from a direction, hence the pixel of play in its x.
TEST(ArcTo, DrawsALineToTheArcAndMovesTheCurrentPoint) {
    TestPage page(12, 9);
    MoveToEx(page.dc, 11, 4, nullptr);
    ArcTo(page.dc, 0, 0, 9, 9, 9, 4, 4, 0);
    POINT end;
    MoveToEx(page.dc, 0, 0, &end);
    EXPECT_EQ(GetPixel(page.dc, 10, 4), RGB(0, 0, 0));
    EXPECT_NEAR(end.x, 4, 1);
    EXPECT_EQ(end.y, 0);
}

// A curve takes a start, two control points and an end, and each further one three points more, so
// PolyBezier needs 4, 7, 10 and so on. PolyBezierTo starts at the current point and needs a
// multiple of three. The accepted curve leaves out its end at (6, 6), as a line does.
TEST(PolyBezier, AsksForThreePointsMoreEachTime) {
    TestPage page(8, 8);
    const POINT points[] = {{0, 0}, {2, 2}, {4, 4}, {6, 6}, {7, 7}};
    EXPECT_FALSE(PolyBezier(page.dc, points, 3));
    EXPECT_FALSE(PolyBezier(page.dc, points, 5));
    EXPECT_FALSE(PolyBezierTo(page.dc, points, 4));
    EXPECT_TRUE(PolyBezier(page.dc, points, 4));
    EXPECT_EQ(page.picture(), rows("#....... .#...... ..#..... ...#.... ....#... .....#.. "
                                   "........ ........"));
}

// Each code meets a white and a black pixel, under a pen in row 0 and a pattern brush in row 1.
// With R2_XORPEN, for example, red turns white into cyan and black into red.
TEST(Rop2, CombinesAsItsTableSays) {
    struct Result {
        int code;
        std::uint32_t onWhite, onBlack;  // with a red pen
    };
    constexpr std::uint32_t white = 0xFFFFFF, red = 0x0000FF, cyan = 0xFFFF00;
    for (const auto& [code, onWhite, onBlack] : std::initializer_list<Result>{
             {R2_BLACK, 0, 0},
             {R2_NOTMERGEPEN, 0, cyan},
             {R2_MASKNOTPEN, cyan, 0},
             {R2_NOTCOPYPEN, cyan, cyan},
             {R2_MASKPENNOT, 0, red},
             {R2_NOT, 0, white},
             {R2_XORPEN, cyan, red},
             {R2_NOTMASKPEN, cyan, white},
             {R2_MASKPEN, red, 0},
             {R2_NOTXORPEN, red, cyan},
             {R2_NOP, white, 0},
             {R2_MERGENOTPEN, white, cyan},
             {R2_COPYPEN, red, red},
             {R2_MERGEPENNOT, red, white},
             {R2_MERGEPEN, white, red},
             {R2_WHITE, white, white},
         }) {
        TestPage page(2, 3);
        PatBlt(page.dc, 1, 0, 1, 3, BLACKNESS);
        EXPECT_EQ(SetROP2(page.dc, code), R2_COPYPEN);
        use(page.dc, CreatePen(PS_SOLID, 0, red));
        MoveToEx(page.dc, 0, 0, nullptr);
        LineTo(page.dc, 2, 0);
        // A coloured tile takes another way to the pixels.
        const std::uint32_t tile[] = {0xFF0000};
        const HBITMAP bitmap = CreateBitmap(1, 1, 1, 32, tile);
        use(page.dc, CreatePatternBrush(bitmap));
        DeleteObject(bitmap);
        SelectObject(page.dc, GetStockObject(NULL_PEN));
        // Without a pen the rectangle falls a pixel short on the right and below, so it paints
        // columns 0 and 1 of row 1 alone.
        Rectangle(page.dc, 0, 1, 3, 3);
        for (int y : {0, 1}) {
            EXPECT_EQ(GetPixel(page.dc, 0, y), onWhite) << code << ' ' << y;
            EXPECT_EQ(GetPixel(page.dc, 1, y), onBlack) << code << ' ' << y;
        }
    }
}

TEST(Brush, PatternsStartAtTheBrushOrigin) {
    const auto fill = [](HDC dc) {
        const RECT all{0, 0, 8, 4};
        const HBRUSH brush = CreateHatchBrush(HS_VERTICAL, RGB(0, 0, 255));
        FillRect(dc, &all, brush);
        DeleteObject(brush);
    };
    const auto checks = [](HDC dc) {
        // Each row fills a 16-bit word, with its first pixel in the top bit of the first byte. So
        // 0x80 reads 1 0 and 0x40 reads 0 1, which makes a checkerboard.
        const std::uint16_t bits[] = {0x80, 0x40};
        const HBITMAP bitmap = CreateBitmap(2, 2, 1, 1, bits);
        use(dc, CreatePatternBrush(bitmap));
        DeleteObject(bitmap);
        SetTextColor(dc, RGB(255, 0, 0));
        SetBkColor(dc, RGB(0, 255, 0));
        PatBlt(dc, 0, 0, 8, 4, PATCOPY);
    };
    expectPictures(
        8, 4,
        {
            {"hatch", fill, "...b.... ...b.... ...b.... ...b...."},
            {"hatch, moved",
             [&](HDC dc) {
                 // The hatch line moves from column 3 to column 2. The 5 downwards changes
                 // nothing, since the lines are upright.
                 SetBrushOrgEx(dc, -1, 5, nullptr);
                 SetBkColor(dc, RGB(255, 0, 0));
                 fill(dc);
             },
             "rrbrrrrr rrbrrrrr rrbrrrrr rrbrrrrr"},
            {"hatch, transparent",
             [&](HDC dc) {
                 SetBkMode(dc, TRANSPARENT);
                 SetBkColor(dc, RGB(255, 0, 0));
                 fill(dc);
             },
             "...b.... ...b.... ...b.... ...b...."},
            {"pattern: 1 is the background colour", checks, "grgrgrgr rgrgrgrg grgrgrgr rgrgrgrg"},
            {"falls to the right",
             [](HDC dc) {
                 use(dc, CreateHatchBrush(HS_FDIAGONAL, 0));
                 PatBlt(dc, 0, 0, 8, 4, PATCOPY);
             },
             "#....... .#...... ..#..... ...#...."},
        });
}

// The side of a thick disc: down, along its lower rim, up and back along the upper one.
TEST(Path, GoesOnFromTheEndOfAnArc) {
    TestPage page(30, 30);
    SelectObject(page.dc, GetStockObject(BLACK_BRUSH));
    BeginPath(page.dc);
    MoveToEx(page.dc, 3, 15, nullptr);
    ArcTo(page.dc, 2, 10, 29, 21, 3, 15, 24, 20);
    LineTo(page.dc, 24, 10);
    // Turned round for the way back, so that the second arc follows the lower half of the upper
    // ellipse. Counterclockwise it would go over the top and take in the face of the disc, where
    // (15, 6) has to stay blank.
    SetArcDirection(page.dc, AD_CLOCKWISE);
    ArcTo(page.dc, 2, 0, 29, 11, 24, 10, 3, 5);
    EndPath(page.dc);
    StrokeAndFillPath(page.dc);
    for (const POINT inside : {POINT{6, 14}, POINT{15, 15}, POINT{22, 14}})
        EXPECT_EQ(GetPixel(page.dc, inside.x, inside.y), RGB(0, 0, 0)) << inside.x;
    EXPECT_EQ(GetPixel(page.dc, 15, 6), RGB(255, 255, 255));
}

TEST(Path, IsFilledAndDroppedAtOnce) {
    TestPage page(6, 5);
    use(page.dc, CreateSolidBrush(RGB(255, 0, 0)));
    // A call without a path and a call during an open one must both fail without painting, and the
    // second must not lose the lines recorded so far.
    EXPECT_FALSE(StrokeAndFillPath(page.dc));
    EXPECT_TRUE(BeginPath(page.dc));
    MoveToEx(page.dc, 1, 1, nullptr);
    LineTo(page.dc, 4, 1);
    LineTo(page.dc, 4, 4);
    LineTo(page.dc, 1, 4);
    EXPECT_FALSE(StrokeAndFillPath(page.dc));
    EXPECT_TRUE(EndPath(page.dc));
    EXPECT_EQ(page.picture(), rows("...... ...... ...... ...... ......"));
    // Closes the figure along its left side, which no LineTo drew, and uses up the path, so that
    // the same call fails below.
    EXPECT_TRUE(StrokeAndFillPath(page.dc));
    EXPECT_EQ(page.picture(), rows("...... .####. .#rr#. .#rr#. .####."));
    EXPECT_FALSE(StrokeAndFillPath(page.dc));
}

TEST(Clip, IsACopyOfTheRegion) {
    TestPage page(6, 3);
    const HRGN region = CreateRectRgn(4, 3, 1, 1);
    const HRGN corner = CreateRectRgn(0, 0, 1, 1);
    EXPECT_EQ(SelectClipRgn(page.dc, region), SIMPLEREGION);
    // The new pixel touches the first rectangle only at a corner, so one rectangle cannot hold the
    // two.
    EXPECT_EQ(ExtSelectClipRgn(page.dc, corner, RGN_OR), COMPLEXREGION);
    // Both regions are gone before anything is painted, so the context has to work from its own
    // copy.
    DeleteObject(region);
    DeleteObject(corner);
    PatBlt(page.dc, 0, 0, 6, 3, BLACKNESS);
    EXPECT_EQ(page.picture(), rows("#..... .###.. .###.."));
    EXPECT_EQ(SelectClipRgn(page.dc, 0), SIMPLEREGION);
    PatBlt(page.dc, 5, 0, 1, 3, BLACKNESS);
    EXPECT_EQ(page.picture(), rows("#....# .###.# .###.#"));
}

}  // namespace
}  // namespace platform::inline oxlayer
