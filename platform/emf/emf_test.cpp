/*
 * Records drawings through the device context functions and checks what the resulting metafiles
 * play, hold and refuse. Four drawing functions are the material: each draws on the context it is
 * given, so the round trip runs it once straight on a page and once through record(), then
 * compares the pixels. The damage test takes the same four recordings, overwrites or cuts their
 * bytes and plays them. The remaining tests build metafiles of their own for scaling, table size,
 * picture size and files.
 */
#include "platform/emf.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <functional>
#include <random>
#include <vector>

#include "platform/codepage.h"
#include "platform/draw/test_page.h"
#include "platform/files.h"
#include "platform/font.h"
#include "platform/gdi.h"

namespace platform::inline oxlayer {
namespace {

constexpr int kSize = 240;

// The first call, without a buffer, gives the size; the second copies that many bytes.
std::vector<std::uint8_t> bitsOf(HENHMETAFILE metafile) {
    std::vector<std::uint8_t> bits(GetEnhMetaFileBits(metafile, 0, nullptr));
    GetEnhMetaFileBits(metafile, static_cast<std::uint32_t>(bits.size()), bits.data());
    return bits;
}

// Without a file name the recording stays in memory, and without a frame the bounds of the drawing
// become it. The caller has to delete the handle.
template <typename Draw>
HENHMETAFILE record(Draw&& draw) {
    const HDC dc = CreateEnhMetaFile(0, nullptr, nullptr, nullptr);
    draw(dc);
    return CloseEnhMetaFile(dc);
}

void drawFigures(HDC dc) {
    const HBRUSH red = CreateSolidBrush(RGB(255, 0, 0));
    const HBRUSH hatch = CreateHatchBrush(HS_DIAGCROSS, RGB(0, 0, 255));
    const HPEN wide = CreatePen(PS_SOLID, 5, RGB(0, 128, 0));
    const HPEN dashed = CreatePen(PS_DASH, 1, RGB(0, 0, 0));
    const HGDIOBJ oldBrush = SelectObject(dc, red);
    Rectangle(dc, 10, 10, 60, 40);
    SelectObject(dc, wide);
    Ellipse(dc, 70, 10, 130, 60);
    // From here on the gaps of the hatch and of the dashes leave the ground as it is.
    SetBkMode(dc, TRANSPARENT);
    SelectObject(dc, hatch);
    Pie(dc, 140, 10, 200, 70, 200, 40, 170, 10);
    SelectObject(dc, dashed);
    MoveToEx(dc, 10, 80, nullptr);
    LineTo(dc, 200, 90);
    const POINT curve[] = {{10, 100}, {60, 60}, {120, 160}, {200, 100}};
    PolyBezier(dc, curve, 4);
    BeginPath(dc);
    MoveToEx(dc, 20, 120, nullptr);
    LineTo(dc, 80, 120);
    LineTo(dc, 50, 160);
    CloseFigure(dc);
    EndPath(dc);
    StrokeAndFillPath(dc);
    // The hatch is still selected, so the brush of the call has to win over it. The right edge is
    // exclusive: the bar covers columns 100 to 102.
    const RECT bar{100, 120, 103, 160};
    FillRect(dc, &bar, red);
    // The hatch and the dashed pen are still selected; others take their places first, so that no
    // selected object is deleted below.
    SelectObject(dc, oldBrush);
    SelectObject(dc, GetStockObject(BLACK_PEN));
    for (const HGDIOBJ object : {red, hatch, wide, dashed}) DeleteObject(object);
}

void drawTextAndClip(HDC dc) {
    const HRGN region = CreateRectRgn(20, 20, 150, 90);
    SelectClipRgn(dc, region);
    // The region goes while its clipping is in force, so the context cannot depend on the handle.
    DeleteObject(region);
    // The text climbs at 30 degrees, given in tenths of a degree. The face name is in the bytes of
    // code page 932, to which character set 128 belongs.
    const HFONT font = CreateFontA(24, 0, 300, 0, 400, 0, 1, 0, 128, 0, 0, 0, 0,
                                   "\x82\x6C\x82\x72 \x83\x53\x83\x56\x83\x62\x83\x4E");
    const HGDIOBJ old = SelectObject(dc, font);
    SetTextColor(dc, RGB(0, 0, 255));
    SetBkColor(dc, RGB(255, 255, 0));
    const std::u16string text = u"納品書 Nr.7";
    TextOutW(dc, 30, 80, text.data(), static_cast<std::int32_t>(text.size()));
    DeleteObject(SelectObject(dc, old));
    // The rectangle starts at row 100, below the region's last row, so it shows only if the end of
    // the clipping is recorded too.
    SelectClipRgn(dc, 0);
    Rectangle(dc, 100, 100, 200, 200);
}

void drawPictures(HDC dc) {
    std::uint32_t pixels[12 * 8];
    // No two of the 96 pixels have the same colour, so a shifted or mirrored picture cannot pass
    // for the right one. The mask keeps the unused top byte at 0.
    for (std::uint32_t i = 0; i < std::size(pixels); ++i) pixels[i] = i * 0x0A1B2C & 0xFFFFFF;
    BITMAPINFO info{};
    info.bmiHeader.biSize = sizeof info.bmiHeader;
    info.bmiHeader.biWidth = 12;
    info.bmiHeader.biHeight = 8;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    StretchDIBits(dc, 10, 10, 48, 32, 0, 0, 12, 8, pixels, &info, DIB_RGB_COLORS, SRCCOPY);
    // Negative sizes mirror the picture both ways. Only a part of 6 x 4 pixels is read, which
    // grows eightfold.
    StretchDIBits(dc, 100, 10, -48, -32, 2, 1, 6, 4, pixels, &info, DIB_RGB_COLORS, SRCCOPY);
    // Lies on top of the first picture, since the result of SRCAND depends on what is there
    // already.
    StretchDIBits(dc, 20, 20, 12, 8, 0, 0, 12, 8, pixels, &info, DIB_RGB_COLORS, SRCAND);
    TestPage source(20, 10);
    Rectangle(source.dc, 0, 0, 15, 10);
    // The corners are upper left, upper right and lower left. The 20 source columns run 40 pixels
    // down and the 10 rows 20 pixels to the left: a quarter turn at double size.
    const POINT quarter[] = {{150, 10}, {150, 50}, {130, 10}};
    PlgBlt(dc, quarter, source.dc, 0, 0, 20, 10, 0, 0, 0);
}

std::vector<COLORREF> pixelsOf(const TestPage& page) {
    std::vector<COLORREF> pixels;
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x) pixels.push_back(GetPixel(page.dc, x, y));
    return pixels;
}

void drawPatterns(HDC dc) {
    // One word for each row, because CreateBitmap expects rows padded to two bytes.
    constexpr std::uint16_t kBricks[] = {0xFF, 0x80, 0x80, 0x80, 0xFF, 0x08, 0x08, 0x08};
    const HBITMAP bitmap = CreateBitmap(8, 8, 1, 1, kBricks);
    const HBRUSH bricks = CreatePatternBrush(bitmap);
    const HBRUSH hatch = CreateHatchBrush(HS_CROSS, RGB(0, 128, 0));
    DeleteObject(bitmap);
    const HGDIOBJ old = SelectObject(dc, bricks);
    SetBrushOrgEx(dc, 3, 5, nullptr);
    // A pattern of one bit per pixel takes its colours from the context when it is used. The
    // second figure therefore needs other colours though the selected brush is the same.
    SetTextColor(dc, RGB(255, 0, 0));
    Rectangle(dc, 10, 10, 80, 80);
    SetTextColor(dc, RGB(0, 0, 255));  // goes into the same brush
    Ellipse(dc, 100, 10, 180, 80);
    SelectObject(dc, hatch);
    SetBkColor(dc, RGB(200, 200, 100));
    Pie(dc, 10, 100, 90, 180, 50, 100, 90, 140);
    // The hatch stays selected, but its gaps, filled with the back colour in the pie, now let the
    // earlier figures through.
    SetBkMode(dc, TRANSPARENT);
    Rectangle(dc, 30, 30, 150, 150);
    const RECT inverted{60, 60, 200, 70};
    // Inverting depends on the pixels below, so it comes out right only if everything before it
    // did.
    InvertRect(dc, &inverted);
    SelectObject(dc, old);
    DeleteObject(bricks);
    DeleteObject(hatch);
}

struct Drawing {
    const char* name;
    void (*draw)(HDC);
};

class RoundTrip : public testing::TestWithParam<Drawing> {};

TEST_P(RoundTrip, AtItsOwnSizeAMetafileDrawsTheSamePixels) {
    TestPage direct(kSize, kSize);
    GetParam().draw(direct.dc);
    const HENHMETAFILE metafile = record(GetParam().draw);
    ASSERT_TRUE(metafile);
    // The bounds are in pixels and include their last row and column. Playing into just this
    // rectangle gives a scale of 1, without which the pixels could not be compared.
    EnhMetaFileInfo info;
    ASSERT_TRUE(GetEnhMetaFileHeader(metafile, info));
    // As pages are stored and printed again: through their bytes.
    const auto bits = bitsOf(metafile);
    const HENHMETAFILE copy =
        SetEnhMetaFileBits(static_cast<std::uint32_t>(bits.size()), bits.data());
    TestPage played(kSize, kSize);
    // Some of the drawings set a text colour themselves; playing must give the context its own one
    // back.
    SetTextColor(played.dc, RGB(1, 2, 3));
    EXPECT_TRUE(PlayEnhMetaFile(played.dc, copy, &info.bounds));
    EXPECT_EQ(GetTextColor(played.dc), RGB(1, 2, 3));
    EXPECT_TRUE(pixelsOf(played) == pixelsOf(direct));
    EXPECT_TRUE(DeleteEnhMetaFile(metafile));
    EXPECT_TRUE(DeleteEnhMetaFile(copy));
    // A handle that is already deleted has to be refused.
    EXPECT_FALSE(DeleteEnhMetaFile(copy));
}

INSTANTIATE_TEST_SUITE_P(Metafile, RoundTrip,
                         testing::Values(Drawing{"Figures", drawFigures},
                                         Drawing{"Patterns", drawPatterns},
                                         Drawing{"TextAndClip", drawTextAndClip},
                                         Drawing{"Pictures", drawPictures}),
                         [](const auto& info) { return info.param.name; });

TEST(Metafile, ScalesItsFrameOntoTheRectangle) {
    const RECT frame{0, 0, 10000, 10000};  // 100 mm
    const HDC dc = CreateEnhMetaFile(0, nullptr, &frame, nullptr);
    // 50 mm are 50 / 25.4 * 96 = 189 pixels, half the width of the frame. The target includes its
    // edges and so has 10 columns and 3 rows, of which columns 1 to 5 become black.
    const RECT half{0, 0, 189, 378};  // 50 x 100 mm at 96 dpi
    FillRect(dc, &half, GetStockObject(BLACK_BRUSH));
    const HENHMETAFILE metafile = CloseEnhMetaFile(dc);
    TestPage page(12, 5);
    const RECT target{1, 1, 10, 3};
    EXPECT_TRUE(PlayEnhMetaFile(page.dc, metafile, &target));
    EXPECT_EQ(page.picture(),
              rows("............ .#####...... .#####...... .#####...... ............"));
    DeleteEnhMetaFile(metafile);
}

TEST(Metafile, ManyObjectsLeaveTheTableSmall) {
    const HENHMETAFILE metafile = record([](HDC dc) {
        for (std::uint32_t i = 0; i < 500; ++i) {
            // Each colour is new, so no earlier brush can serve again; the table stays small only
            // if places of objects out of use are taken over.
            const HGDIOBJ old = SelectObject(dc, CreateSolidBrush(i));
            Rectangle(dc, 0, 0, 9, 9);
            DeleteObject(SelectObject(dc, old));
        }
    });
    const auto bits = bitsOf(metafile);
    std::uint16_t handles = 0;
    // The header keeps the number of handles at byte 56, in 16 bits.
    std::memcpy(&handles, bits.data() + 56, sizeof handles);
    EXPECT_LE(handles, 64);
    DeleteEnhMetaFile(metafile);
}

TEST(Metafile, ALongSliverOfAPictureStaysSmall) {
    const HENHMETAFILE metafile = record([](HDC dc) {
        const TestPage source(16, 16);
        // The sliver covers about 12,000 pixels, but the box around it 144 million, which at four
        // bytes each would be 576 MB. The limit below leaves 250 bytes for each of the 12,000
        // rows.
        const POINT corners[] = {{0, 0}, {12000, 12000}, {1, 0}};
        EXPECT_TRUE(PlgBlt(dc, corners, source.dc, 0, 0, 16, 16, 0, 0, 0));
    });
    EXPECT_LT(bitsOf(metafile).size(), 3'000'000U);
    DeleteEnhMetaFile(metafile);
}

TEST(Metafile, FilesAreCompleteAndOthersAreRefused) {
    const std::string path = createTemporaryFile("ox-emf");
    // Two strings, each ended by a zero, and one more zero behind them, which the literal adds by
    // itself.
    const HDC dc = CreateEnhMetaFile(0, path.c_str(), nullptr, "Program\0Picture\0");
    drawFigures(dc);
    DeleteEnhMetaFile(CloseEnhMetaFile(dc));
    const HENHMETAFILE read = GetEnhMetaFile(path.c_str());
    EXPECT_TRUE(read);
    DeleteEnhMetaFile(read);
    auto cut = *readFile(path);
    // Length and header stay as they were, so the damage shows only to a reader that goes through
    // the records.
    std::fill(cut.begin() + std::ssize(cut) / 2, cut.end(), std::uint8_t{0});
    replaceFile(path, cut);
    EXPECT_FALSE(GetEnhMetaFile(path.c_str()));  // half a drawing is none
    replaceFile(path, std::vector<std::uint8_t>(200, 1));
    EXPECT_FALSE(GetEnhMetaFile(path.c_str()));
    EXPECT_FALSE(CreateEnhMetaFile(0, "/nowhere/a.emf", nullptr, nullptr));
    ::unlink(path.c_str());
}

std::string shown(HENHMETAFILE metafile) {
    TestPage page(60, 60);
    const RECT target{0, 0, 59, 59};
    EXPECT_TRUE(PlayEnhMetaFile(page.dc, metafile, &target));
    return page.picture();
}

TEST(Metafile, DamagedOnesDoNoHarm) {
    // A fixed seed, so that a failure comes again in the next run.
    std::mt19937 random(7);
    for (const auto draw : {drawFigures, drawPatterns, drawTextAndClip, drawPictures}) {
        const HENHMETAFILE metafile = record(draw);
        const auto good = bitsOf(metafile);
        const std::string before = shown(metafile);
        TestPage page(60, 60);
        for (int round = 0; round < 300; ++round) {
            auto bad = good;
            for (int hits = 1 + round % 5; hits > 0; --hits) {
                // Starts behind the 108 bytes of the header. The highest value is size - 5, so
                // four bytes from the multiple of 4 below it still fit: of 1000 bytes, the last
                // word hit is at 992.
                const std::size_t at = 108 + random() % (bad.size() - 112);
                const std::uint32_t values[] = {0,
                                                0xFFFFFFFF,
                                                0x7FFFFFFF,
                                                0x80000000,
                                                static_cast<std::uint32_t>(random()),
                                                static_cast<std::uint32_t>(random() % 128)};
                std::memcpy(bad.data() + at / 4 * 4, &values[random() % 6], 4);
            }
            // Every fourth round also cuts the end off, but leaves the header whole.
            if (round % 4 == 0) bad.resize(108 + random() % (bad.size() - 108));
            const HENHMETAFILE damaged =
                SetEnhMetaFileBits(static_cast<std::uint32_t>(bad.size()), bad.data());
            const RECT target{0, 0, 59, 59};
            // The handle may be null if the bytes were refused. Either outcome will do, so no
            // result is checked here.
            PlayEnhMetaFile(page.dc, damaged, &target);
            DeleteEnhMetaFile(damaged);
        }
        // The undamaged metafile has to look as before, which shows that the rounds left nothing
        // behind in what all drawings share.
        EXPECT_EQ(shown(metafile), before);
        DeleteEnhMetaFile(metafile);
    }
}

}  // namespace
}  // namespace platform::inline oxlayer
