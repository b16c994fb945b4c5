/*
 * Draws tiny pictures onto small pages and compares the outcome pixel by pixel, mostly as text. In
 * that text a letter is a pixel and a space ends a row: r, g and b are the pure colours, # is
 * black and a dot is white. A new page is white, so dots also show where nothing was drawn. Tables
 * of cases make a fresh page for each case, so no case depends on the one before. The expected
 * numbers of the scaling tests follow from the geometry and can be worked out by hand.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <vector>

#include "platform/draw/test_page.h"

namespace platform::inline oxlayer {
namespace {

// The colours must follow the header directly, as info() passes the whole off as a BITMAPINFO,
// which declares room for a single colour.
struct Dib {
    BITMAPINFOHEADER header;
    RGBQUAD colours[256];
    const BITMAPINFO* info() const { return reinterpret_cast<const BITMAPINFO*>(this); }
};

// Fields not set here stay zero. RGBQUAD starts with blue, so indices 1 to 4 are red, green, blue
// and white; 0 and the rest are black.
Dib makeDib(int width, int height, int bitCount, std::uint32_t compression = BI_RGB,
            std::uint32_t size = 0) {
    Dib dib{};
    dib.header.biWidth = width;
    dib.header.biHeight = height;
    dib.header.biBitCount = static_cast<std::uint16_t>(bitCount);
    dib.header.biCompression = compression;
    dib.header.biSizeImage = size;
    dib.colours[1] = {0, 0, 255, 0};
    dib.colours[2] = {0, 255, 0, 0};
    dib.colours[3] = {255, 0, 0, 0};
    dib.colours[4] = {255, 255, 255, 0};
    return dib;
}

// Stored rows are padded to four bytes unless they are runs. In the 1-bit case 0x40 is 010, the
// lower row "#r#", and 0xA0 is 101, the upper row "r#r". In the first case of runs, 2 1 is two
// reds, 1 3 one blue, 0 0 ends the row, 0 3 announces three plain pixels with a padding byte, and
// 0 1 ends the picture. Pixels that the runs do not reach come out black, and a run too long for
// its row does not spill into the next.
TEST(StretchDIBits, ReadsEveryDepth) {
    struct Case {
        const char* name;
        Dib dib;
        std::vector<std::uint8_t> bits;
        const char* expected;
    };
    // Two rows of three pixels; the first stored is the lower one unless the height is negative.
    for (const Case& test : std::initializer_list<Case>{
             {"1 bit", makeDib(3, 2, 1), {0x40, 0, 0, 0, 0xA0, 0, 0, 0}, "r#r #r#"},
             {"4 bits", makeDib(3, 2, 4), {0x12, 0x30, 0, 0, 0x30, 0x10, 0, 0}, "b#r rgb"},
             {"8 bits, top-down", makeDib(3, -2, 8), {1, 2, 3, 0, 3, 0, 1, 0}, "rgb b#r"},
             {"16 bits",
              makeDib(3, 2, 16),
              {0, 0x7C, 0xE0, 3, 0x1F, 0, 0, 0, 0, 0, 0xFF, 0x7F, 0, 0, 0, 0},
              "#.# rgb"},
             {"24 bits",
              makeDib(3, 2, 24),
              {0, 0, 255, 0, 255, 0, 255, 0, 0, 0, 0, 0, 0, 0, 0, 255, 255, 255, 0, 0, 0, 0, 0, 0},
              "#.# rgb"},
             {"32 bits",
              makeDib(3, 2, 32),
              {0, 0, 255, 9, 0, 255, 0, 9, 255, 0, 0, 9, 0, 0, 0, 9, 255, 255, 255, 9, 0, 0, 0, 9},
              "#.# rgb"},
             {"runs of bytes: a run, plain pixels, a step",
              makeDib(3, 2, 8, BI_RLE8, 14),
              {2, 1, 1, 3, 0, 0, 0, 3, 1, 2, 3, 0, 0, 1},
              "rgb rrb"},
             {"runs of halves",
              makeDib(3, 2, 4, BI_RLE4, 10),
              {3, 0x12, 0, 0, 0, 3, 0x32, 0x10, 0, 1},
              "bgr rgr"},
             {"runs that end early", makeDib(3, 2, 8, BI_RLE8, 3), {2, 1, 9}, "### rr#"},
             {"runs past the row", makeDib(3, 2, 8, BI_RLE8, 4), {9, 1, 0, 1}, "### rrr"},
         }) {
        TestPage page(3, 2);
        EXPECT_EQ(StretchDIBits(page.dc, 0, 0, 3, 2, 0, 0, 3, 2, test.bits.data(), test.dib.info(),
                                DIB_RGB_COLORS, SRCCOPY),
                  2)
            << test.name;
        EXPECT_EQ(page.picture(), rows(test.expected)) << test.name;
    }
}

TEST(StretchDIBits, RefusesWhatNoDibCanBe) {
    TestPage page(3, 2);
    const std::uint8_t bits[64] = {};
    // In turn: no width, a negative width, no height, an unknown depth, runs of bytes at 24 bits,
    // runs without a stated size, which cannot be derived from width and height, and a picture
    // whose byte count would overflow.
    for (const Dib& dib : {makeDib(0, 2, 24), makeDib(-3, 2, 24), makeDib(3, 0, 24),
                           makeDib(3, 2, 5), makeDib(3, 2, 24, BI_RLE8, 8),
                           makeDib(3, 2, 8, BI_RLE8, 0), makeDib(INT32_MAX, INT32_MIN, 32)})
        EXPECT_EQ(StretchDIBits(page.dc, 0, 0, 3, 2, 0, 0, 3, 2, bits, dib.info(), DIB_RGB_COLORS,
                                SRCCOPY),
                  0);
}

TEST(StretchDIBits, StretchesMirrorsAndCuts) {
    struct Case {
        const char* name;
        int x, y, width, height, xSource, ySource, widthSource, heightSource;
        std::uint32_t rop;
        const char* expected;
    };
    const Dib dib = makeDib(2, 2, 24);
    // Below red, green; above blue, black.
    const std::uint8_t bits[] = {0, 0, 255, 0, 255, 0, 0, 0, 255, 0, 0, 0, 0, 0, 0, 0};
    // A negative size starts at the last pixel, so x = 1 with width -2 covers columns 0 and 1. For
    // "partly beside the source", columns 1 to 4 are asked of a picture with two: one of four is
    // left, so one of four destination columns is drawn. Source row 0 is the lowest, hence "rg"
    // for the lower row.
    for (const Case& test : std::initializer_list<Case>{
             {"twice as large", 0, 0, 4, 4, 0, 0, 2, 2, SRCCOPY, "bb##. bb##. rrgg. rrgg."},
             {"mirrored", 1, 0, -2, 2, 0, 0, 2, 2, SRCCOPY, "#b... gr... ..... ....."},
             {"upside down", 0, 1, 2, -2, 0, 0, 2, 2, SRCCOPY, "rg... b#... ..... ....."},
             {"the lower row", 1, 1, 2, 1, 0, 0, 2, 1, SRCCOPY, "..... .rg.. ..... ....."},
             {"partly beside the source", 0, 0, 4, 2, 1, 0, 4, 2, SRCCOPY,
              "#.... g.... ..... ....."},
             {"over the edge", 4, 3, 2, 2, 0, 0, 2, 2, SRCCOPY, "..... ..... ..... ....b"},
             {"and", 0, 0, 2, 2, 0, 0, 2, 2, SRCAND, "b#... rg... ..... ....."},
             {"or", 0, 0, 2, 2, 0, 0, 2, 2, SRCPAINT, "..... ..... ..... ....."},
         }) {
        TestPage page(5, 4);
        // The answer is 2 even where a single row is asked for, because it is the height of the
        // picture.
        EXPECT_EQ(StretchDIBits(page.dc, test.x, test.y, test.width, test.height, test.xSource,
                                test.ySource, test.widthSource, test.heightSource, bits, dib.info(),
                                DIB_RGB_COLORS, test.rop),
                  2);
        EXPECT_EQ(page.picture(), rows(test.expected)) << test.name;
    }
}

TEST(StretchBltMode, TellsWhatBecomesOfDroppedPixels) {
    TestPage source(6, 2);
    // One black pixel among the six that shrink into the left pixel of the page. BLACKONWHITE
    // keeps it, WHITEONBLACK lets white win, COLORONCOLOR drops it here, and HALFTONE averages: 5
    // * 255 / 6 = 212.5, so 213.
    SetPixelV(source.dc, 2, 0, RGB(0, 0, 0));
    for (const auto& [mode, colour] : {std::pair{BLACKONWHITE, RGB(0, 0, 0)},
                                       {WHITEONBLACK, RGB(255, 255, 255)},
                                       {COLORONCOLOR, RGB(255, 255, 255)},
                                       {HALFTONE, RGB(213, 213, 213)}}) {
        TestPage page(2, 1);
        EXPECT_EQ(SetStretchBltMode(page.dc, mode), BLACKONWHITE);
        StretchBlt(page.dc, 0, 0, 2, 1, source.dc, 0, 0, 6, 2, SRCCOPY);
        EXPECT_EQ(GetPixel(page.dc, 0, 0), colour) << mode;
        EXPECT_EQ(GetPixel(page.dc, 1, 0), RGB(255, 255, 255)) << mode;
    }
}

TEST(Halftone, SmoothsWhenItEnlarges) {
    TestPage source(2, 1);
    SetPixelV(source.dc, 0, 0, 0);
    TestPage page(8, 1);
    SetStretchBltMode(page.dc, HALFTONE);
    StretchBlt(page.dc, 0, 0, 8, 1, source.dc, 0, 0, 2, 1, SRCCOPY);
    // Values run straight between the centres of the two source pixels and are flat outside them.
    // Column 2 has its centre at 2.5 / 4 - 0.5 = 0.125 of the way, and 0.125 * 255 is about 32.
    const int expected[] = {0, 0, 32, 96, 159, 223, 255, 255};
    for (int x = 0; x < 8; ++x) EXPECT_NEAR(GetRValue(GetPixel(page.dc, x, 0)), expected[x], 1);
}

// Plain areas take a shorter way, but not in a mirrored picture.
TEST(Halftone, EnlargesAsItsMirrorImageDoes) {
    std::minstd_rand random(1);
    const auto any = [&](int count) { return static_cast<int>(random() >> 8) % count; };
    for (int i = 0; i < 100; ++i) {
        // The more `changes`, the fewer dots are set, so both busy pictures and plain areas turn
        // up. The fixed seed gives the same pictures on each run, and the target is never smaller
        // than the source.
        const int columns = 1 + any(40), rows = 1 + any(8), changes = 1 + any(30);
        const int width = columns + any(200), height = rows + any(30);
        TestPage source(columns, rows), page(width, height), mirrored(width, height);
        for (int dot = 0; dot < columns * rows / changes; ++dot)
            SetPixelV(source.dc, any(columns), any(rows), RGB(any(256), 255, 254 + any(2)));
        for (const HDC dc : {page.dc, mirrored.dc}) SetStretchBltMode(dc, HALFTONE);
        // The page loses its first `left` columns while the mirrored one shows the full width.
        // With width 10 and left 3, picture column 3 is page column 0 and mirrored column 6.
        const int left = any(width);  // of what is cut off
        StretchBlt(page.dc, -left, 0, width, height, source.dc, 0, 0, columns, rows, SRCCOPY);
        StretchBlt(mirrored.dc, width - 1, 0, -width, height, source.dc, 0, 0, columns, rows,
                   SRCCOPY);
        for (int y = 0; y < height; ++y)
            for (int x = left; x < width; ++x)
                ASSERT_EQ(GetPixel(page.dc, x - left, y), GetPixel(mirrored.dc, width - 1 - x, y))
                    << "picture " << i << " at " << x << ' ' << y;
    }
}

TEST(BitBlt, TakesTheColoursOfTheDestinationForOneBit) {
    TestPage mask(3, 1, true);
    SetPixelV(mask.dc, 1, 0, RGB(0, 0, 0));
    TestPage page(4, 1);
    SetTextColor(page.dc, RGB(255, 0, 0));
    SetBkColor(page.dc, RGB(0, 0, 255));
    // The mask is 1, 0, 1: ones take the blue background and the zero takes the red text colour.
    // The fourth column lies beyond the mask and stays white.
    BitBlt(page.dc, 0, 0, 4, 1, mask.dc, 0, 0, SRCCOPY);
    EXPECT_EQ(page.picture(), rows("brb."));
    // And back: what has the source's background colour becomes 1.
    BitBlt(mask.dc, 0, 0, 3, 1, page.dc, 1, 0, SRCCOPY);
    EXPECT_EQ(mask.picture(), rows("#.#"));
}

TEST(BitBlt, MayMoveAPictureOntoItself) {
    TestPage page(5, 3);
    for (int i = 0; i < 3; ++i) SetPixelV(page.dc, i, i, 0);
    // Source and destination are the same pixels here, the case for which adapt() makes a copy.
    // Row 0 lands in row 1 and row 1 in row 2, one column to the right, so the diagonal falls onto
    // itself.
    BitBlt(page.dc, 1, 1, 4, 2, page.dc, 0, 0, SRCCOPY);
    EXPECT_EQ(page.picture(), rows("#.... .#... ..#.."));
}

TEST(PlgBlt, TurnsAndMasks) {
    TestPage source(3, 2);
    SetPixelV(source.dc, 0, 0, RGB(255, 0, 0));
    SetPixelV(source.dc, 2, 0, RGB(0, 0, 255));
    SetPixelV(source.dc, 0, 1, RGB(0, 0, 0));
    // Rows of a bitmap are 16 bits wide with the first pixel in the top bit of the first byte:
    // 0x60 is 011, which leaves out the upper left pixel, and 0xE0 is 111.
    const std::uint16_t bits[] = {0x60, 0xE0};
    const HBITMAP mask = CreateBitmap(3, 2, 1, 1, bits);
    struct Case {
        const char* name;
        POINT corners[3];
        HBITMAP mask;
        const char* expected;
    };
    // Corners lie on pixel edges, so the mirrored case starts at 3, not at the last pixel 2 as a
    // negative size would. In the quarter turn the top edge runs down from (2, 0) to (2, 3), so
    // "r.b" is read downwards in column 1. Green marks what was not touched.
    for (const Case& test : std::initializer_list<Case>{
             {"upright", {{0, 0}, {3, 0}, {0, 2}}, 0, "r.bg #..g gggg"},
             {"a quarter to the right", {{2, 0}, {2, 3}, {0, 0}}, 0, "#rgg ..gg .bgg"},
             {"mirrored", {{3, 0}, {0, 0}, {3, 2}}, 0, "b.rg ..#g gggg"},
             {"masked", {{0, 0}, {3, 0}, {0, 2}}, mask, "g.bg #..g gggg"},
         }) {
        TestPage page(4, 3);
        const RECT all{0, 0, 4, 3};
        const HBRUSH green = CreateSolidBrush(RGB(0, 255, 0));
        FillRect(page.dc, &all, green);
        DeleteObject(green);
        EXPECT_TRUE(PlgBlt(page.dc, test.corners, source.dc, 0, 0, 3, 2, test.mask, 0, 0));
        EXPECT_EQ(page.picture(), rows(test.expected)) << test.name;
    }
    DeleteObject(mask);
}

TEST(GetDIBits, GivesRowsInTheOrderAskedFor) {
    TestPage page(2, 2);
    SetPixelV(page.dc, 0, 0, RGB(1, 2, 3));
    SetPixelV(page.dc, 1, 1, RGB(4, 5, 6));
    for (const int height : {2, -2}) {
        Dib dib = makeDib(2, height, 24);
        std::uint8_t bits[16];
        // Filled with 7 so that the two padding bytes of a row are seen to be set to 0. A row is 2
        // * 3 = 6 bytes, padded to 8, which makes 16 for both.
        std::memset(bits, 7, sizeof bits);
        auto* info = reinterpret_cast<BITMAPINFO*>(&dib);
        EXPECT_EQ(GetDIBits(page.dc, page.bitmap, 0, 2, bits, info, DIB_RGB_COLORS), 2);
        EXPECT_EQ(dib.header.biSizeImage, 16u);
        const std::vector<std::uint8_t> upper{3, 2, 1, 255, 255, 255, 0, 0};
        const std::vector<std::uint8_t> lower{255, 255, 255, 6, 5, 4, 0, 0};
        EXPECT_EQ(std::vector<std::uint8_t>(bits, bits + 8), height < 0 ? upper : lower);
        EXPECT_EQ(std::vector<std::uint8_t>(bits + 8, bits + 16), height < 0 ? lower : upper);
    }
}

TEST(CompatibleBitmap, HasTheFormatOfTheSelectedOne) {
    const HDC fresh = CreateCompatibleDC(0);
    // A new memory dc holds a monochrome bitmap, so this one is monochrome too: it starts black,
    // and colours set in it end up as black or white.
    const HBITMAP bitmap = CreateCompatibleBitmap(fresh, 2, 1);
    const HGDIOBJ previous = SelectObject(fresh, bitmap);
    EXPECT_EQ(GetPixel(fresh, 0, 0), RGB(0, 0, 0));
    SetPixelV(fresh, 0, 0, RGB(255, 250, 200));
    SetPixelV(fresh, 1, 0, RGB(200, 0, 0));
    EXPECT_EQ(GetPixel(fresh, 0, 0), RGB(255, 255, 255));
    EXPECT_EQ(GetPixel(fresh, 1, 0), RGB(0, 0, 0));
    EXPECT_EQ(CreateCompatibleBitmap(fresh, 0, 5), 0);
    EXPECT_EQ(CreateCompatibleBitmap(fresh, INT32_MAX, INT32_MAX), 0);
    SelectObject(fresh, previous);
    DeleteObject(bitmap);
    DeleteDC(fresh);
}

}  // namespace
}  // namespace platform::inline oxlayer
