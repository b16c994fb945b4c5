/*
 * Holds page sheets, which keep calls and paint late, against memory bitmaps that get the same GDI
 * calls. The drawing helpers derive what they draw from fixed values or a number, so two pages can
 * be given equal content. The tests then vary when and how the sheet is looked at: by pixel, by
 * rows of a part, by layers, or after a change of size, and compare colours pixel by pixel.
 */
#include "platform/page_sheet.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <functional>
#include <random>

#include "platform/draw/raster_canvas.h"
#include "platform/font.h"
#include "platform/gdi.h"

namespace platform::inline oxlayer {
namespace {

// Not a multiple of the band height: 300 is 4 * 64 + 44, so the last band is a short one.
constexpr int kSide = 300;

// A bit of everything, with objects that are gone when the page is painted.
void drawPage(HDC dc) {
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, RGB(0, 0, 200));
    const HPEN pen = CreatePen(PS_SOLID, 5, RGB(200, 0, 0));
    const HBRUSH hatch = CreateHatchBrush(HS_CROSS, RGB(0, 120, 0));
    const HGDIOBJ oldPen = SelectObject(dc, pen);
    const HGDIOBJ oldBrush = SelectObject(dc, hatch);
    Rectangle(dc, 20, 20, 120, 90);
    Ellipse(dc, 150, 20, 280, 100);
    Pie(dc, 20, 100, 120, 200, 0, 0, 300, 0);
    const POINT corners[] = {{150, 120}, {280, 130}, {200, 190}};
    Polygon(dc, corners, 3);
    MoveToEx(dc, 10, 290, nullptr);
    LineTo(dc, 290, 210);
    BeginPath(dc);
    MoveToEx(dc, 10, 210, nullptr);
    LineTo(dc, 60, 210);
    LineTo(dc, 30, 240);
    EndPath(dc);
    StrokeAndFillPath(dc);
    // The escapement is in tenths of a degree, so this text is underlined and rises at 15 degrees.
    const HFONT font =
        CreateFontA(-24, 0, 150, 0, FW_BOLD, 0, 1, 0, SHIFTJIS_CHARSET, 0, 0, 0, 0, "Arial");
    const HGDIOBJ oldFont = SelectObject(dc, font);
    TextOutA(dc, 30, 150, "Report", 6);
    // The picture below starts at 190, so the clip takes off its first ten columns and rows.
    const HRGN clip = CreateRectRgn(200, 200, 290, 290);
    SelectClipRgn(dc, clip);
    std::uint32_t pixels[4] = {0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00};
    BITMAPINFO info{};
    info.bmiHeader.biWidth = info.bmiHeader.biHeight = 2;
    info.bmiHeader.biBitCount = 32;
    StretchDIBits(dc, 190, 190, 60, 60, 0, 0, 2, 2, pixels, &info, DIB_RGB_COLORS, SRCCOPY);
    // A sheet that had kept the pointer instead of the pixels would show black here when it paints
    // later.
    pixels[0] = pixels[1] = pixels[2] = pixels[3] = 0;
    SelectClipRgn(dc, 0);
    // The old objects go back in first, because GDI does not delete a pen, brush or font properly
    // while a DC has it selected.
    SelectObject(dc, oldFont);
    SelectObject(dc, oldBrush);
    SelectObject(dc, oldPen);
    for (const HGDIOBJ gone : {pen, hatch, font, clip}) DeleteObject(gone);
}

// The page starts white like a new sheet. Its bitmap stays selected, so whoever wants to free it
// must select another one first.
HDC memoryPage() {
    const HDC dc = CreateCompatibleDC(0);
    SelectObject(dc, CreateBitmap(kSide, kSide, 1, 32, nullptr));
    PatBlt(dc, 0, 0, kSide, kSide, WHITENESS);
    return dc;
}

// Compares the first kSide rows and `width` columns, so the views may be larger than that, as
// after a resize to kSide + 9. The top byte is no colour and is masked out.
int differences(const PixelView& a, const PixelView& b, int width = kSide) {
    int count = 0;
    for (int y = 0; y < kSide; ++y)
        for (int x = 0; x < width; ++x) count += ((a.row(y)[x] ^ b.row(y)[x]) & 0xFFFFFF) != 0;
    return count;
}
// Asking a sheet for pixels() paints its missing calls, so each comparison is itself a look at the
// page.
int differences(HDC a, HDC b) {
    return differences(findDc(a)->canvas->pixels(), findDc(b)->canvas->pixels());
}

TEST(PageSheet, ShowsWhatAMemoryPageShowsWheneverItIsLookedAt) {
    const HDC expected = memoryPage();
    drawPage(expected);
    const HDC sheet = createPageSheet(0, kSide, kSide);
    drawPage(sheet);
    // Nobody has looked yet, so there are no pixels to copy: the calls are filed anew for the
    // wider page and painted by the comparison below.
    ASSERT_TRUE(resizePageSheet(sheet, kSide + 9, kSide));
    EXPECT_EQ(differences(sheet, expected), 0) << "painted late";
    // Now there are pixels, and the sheet must carry them over into a buffer of another width and
    // height.
    ASSERT_TRUE(resizePageSheet(sheet, kSide, kSide + 9));
    EXPECT_EQ(differences(sheet, expected), 0) << "of another size";
    // From 300 by 309 back to 300 by 300: both the calls and the old pixels have to go.
    ASSERT_TRUE(renewPageSheet(sheet, kSide, kSide));
    EXPECT_EQ(differences(sheet, memoryPage()), 0) << "white again";
    drawPage(sheet);
    EXPECT_EQ(differences(sheet, expected), 0) << "painted at once";

    const HDC copy = memoryPage();
    EXPECT_TRUE(BitBlt(copy, 0, 0, kSide, kSide, sheet, 0, 0, SRCCOPY));
    EXPECT_EQ(differences(copy, expected), 0);
    EXPECT_TRUE(DeleteDC(sheet));
}

// One figure, text, picture or change of any look, the same for each number.
void drawAnything(HDC dc, unsigned number) {
    // The seed depends on the number alone, so a second call for another page makes the same
    // choices. Nothing read from the DC may influence them.
    std::minstd_rand random(number * 7919 + 1);
    const auto any = [&](int count) { return static_cast<int>(random() >> 8) % count; };
    // From -50 to 349, so that figures also cross the edges of the page or miss it.
    const auto place = [&] { return any(kSide + 100) - 50; };
    const auto colour = [&] { return RGB(any(256), any(256), any(256)); };
    const LOGBRUSH ink{BS_SOLID, colour(), 0};
    // One pen in four is geometric and 2 to 21 wide; the others come from CreatePen in any of its
    // first six styles.
    const HPEN pen = any(4) ? CreatePen(any(6), any(3) ? 1 + any(9) : 1, colour())
                            : ExtCreatePen(PS_GEOMETRIC | any(5), 2 + any(20), &ink, 0, nullptr);
    const HBRUSH brush = any(2) ? CreateSolidBrush(colour()) : CreateHatchBrush(any(6), colour());
    const HFONT font = CreateFontA(10 + any(40), 0, any(2) * any(3600), 0, 400, any(2), any(2), 0,
                                   SHIFTJIS_CHARSET, 0, 0, 0, 0, any(2) ? "Arial" : "@IPAGothic");
    // Left and top stay below 150 and right and bottom do not, so the clip is never empty. One
    // call in four uses it.
    const HRGN clip = CreateRectRgn(any(150), any(150), 150 + any(150), 150 + any(150));
    const HGDIOBJ before[] = {SelectObject(dc, pen), SelectObject(dc, brush),
                              SelectObject(dc, font)};
    if (any(4) == 0) SelectClipRgn(dc, clip);
    SetBkMode(dc, any(2) ? OPAQUE : TRANSPARENT);
    // One in three takes any of the 16 raster operations, many of which depend on what lies below,
    // so a call painted twice or out of order can show.
    SetROP2(dc, any(3) ? R2_COPYPEN : 1 + any(16));
    SetTextColor(dc, colour());
    // Hatches are laid out from this origin, so it has to be kept with the call as well.
    SetBrushOrgEx(dc, any(9), any(9), nullptr);
    SetStretchBltMode(dc, 1 + any(4));
    POINT corners[7];
    for (POINT& corner : corners) corner = {place(), place()};
    const auto [left, top] = corners[0];
    std::array<std::uint32_t, 256> pixels;
    for (std::uint32_t& pixel : pixels) pixel = colour();
    BITMAPINFO info{};
    info.bmiHeader.biWidth = info.bmiHeader.biHeight = 16;
    info.bmiHeader.biBitCount = 32;
    switch (any(9)) {
        case 0:
            Rectangle(dc, left, top, corners[1].x, corners[1].y);
            break;
        case 1:
            Ellipse(dc, left, top, corners[1].x, corners[1].y);
            break;
        case 2:
            Pie(dc, left, top, left + 120, top + 170, corners[1].x, corners[1].y, corners[2].x,
                corners[2].y);
            break;
        case 3:
            Polygon(dc, corners, 5);
            break;
        case 4:
            PolyBezier(dc, corners, 7);
            break;
        case 5:
            Polyline(dc, corners, 4);
            break;
        case 6:
            TextOutA(dc, left, top, "Report 12", 9);
            break;
        case 7: {
            // Half of the pictures keep their own size of 16; the others are scaled to between 10
            // and 209 pixels. A negative height below turns the picture over.
            const int size = any(2) ? 16 : 10 + any(200);
            StretchDIBits(dc, left, top, size, any(4) ? size : -size, 0, 0, 16, 16, pixels.data(),
                          &info, DIB_RGB_COLORS, any(2) ? SRCCOPY : SRCAND);
            break;
        }
        default:
            // Moves what is there down, which shows whether all of it was.
            const int down = 1 + any(40);
            // Each row that is written comes from `down` rows higher, which is why the reach is
            // the same number: painting a part needs that much more of the page above it to be
            // right.
            changePage(dc, {.part = {20, 20, 280, 260},
                            .key = {},
                            .draw =
                                [down](HDC page, const RECT& part) {
                                    // Copies all but the last `down` rows of the part. A part of
                                    // 30 rows with a shift of 40 would give -10, so the height
                                    // stops at 0.
                                    BitBlt(page, part.left, part.top + down, widthOf(part),
                                           std::max(heightOf(part) - down, 0), page, part.left,
                                           part.top, SRCCOPY);
                                },
                            .reach = down});
    }
    // The clip and the objects are put back, but the modes, the text colour and the raster
    // operation stay as chosen here. Later drawing on the same DC has to set its own.
    SelectClipRgn(dc, 0);
    for (const HGDIOBJ object : before) SelectObject(dc, object);
    for (const HGDIOBJ gone : {pen, brush, font, clip}) DeleteObject(gone);
}

TEST(PageSheet, ShowsTheSameWhateverIsLookedAtInBetween) {
    const HDC sheet = createPageSheet(0, kSide, kSide);
    // Separate from the generator in drawAnything(), so where the test looks does not change what
    // is drawn.
    std::minstd_rand random(5);
    for (unsigned page = 0; page < 150; ++page) {
        const HDC expected = memoryPage();
        // One sheet serves for each page, so anything left over from the page before would count
        // as a difference.
        renewPageSheet(sheet, kSide, kSide);
        for (unsigned i = 0; i < 12; ++i) {
            // Numbers do not repeat between pages: page 3, call 2 is 38.
            drawAnything(expected, page * 12 + i);
            drawAnything(sheet, page * 12 + i);
            // After about one call in three, a pixel in a random row is read, so that bands can
            // have caught up with different numbers of calls when the whole page is compared.
            if (random() % 3 == 0) GetPixel(sheet, 5, static_cast<int>(random() % kSide));
        }
        ASSERT_EQ(differences(sheet, expected), 0) << "page " << page;
        // Selecting a tiny bitmap hands back the large one, which can then be deleted; 150 pages
        // would otherwise pile up.
        DeleteObject(SelectObject(expected, CreateBitmap(1, 1, 1, 32, nullptr)));
        DeleteDC(expected);
    }
    EXPECT_TRUE(DeleteDC(sheet));
}

// As a printer takes them: object after object, each with what lies under it.
TEST(PageSheet, RowsOfAnyPartAreThoseOfThePage) {
    const HDC sheet = createPageSheet(0, kSide, kSide);
    std::minstd_rand random(3);
    const auto any = [&](int count) { return static_cast<int>(random() >> 8) % count; };
    for (unsigned page = 0; page < 150; ++page) {
        const HDC expected = memoryPage();
        renewPageSheet(sheet, kSide, kSide);
        for (unsigned i = 0; i < 24; ++i) {
            drawAnything(expected, page * 24 + i);
            drawAnything(sheet, page * 24 + i);
            // Each edge lies on the page's border about half of the time, so whole pages,
            // full-width strips and small pieces all occur.
            RECT part{any(2) * any(kSide), any(2) * any(kSide)};
            // any() stays below its argument, so right is at least left + 1 and the part is never
            // empty: left 299 leaves 300 as the one choice.
            part.right = kSide - any(2) * any(kSide - part.left);
            part.bottom = kSide - any(2) * any(kSide - part.top);
            // Asked after each call while the page still grows, so rows made from calls and rows
            // read from pixels must both agree with the bitmap.
            const PictureRows rows = findDc(sheet)->canvas->rowsOf(part);
            const PictureRows wanted = findDc(expected)->canvas->rowsOf(part);
            for (int y = 0; y < heightOf(part); ++y)
                ASSERT_TRUE(std::equal(wanted(y), wanted(y) + widthOf(part), rows(y),
                                       [](auto a, auto b) { return ((a ^ b) & 0xFFFFFF) == 0; }))
                    << "page " << page << ", call " << i << ", row " << part.top + y;
        }
        DeleteObject(SelectObject(expected, CreateBitmap(1, 1, 1, 32, nullptr)));
        DeleteDC(expected);
    }
    EXPECT_TRUE(DeleteDC(sheet));
}

// A black text, line or rectangle.
void drawBlack(HDC dc, unsigned number) {
    // Places come from the number by remainder, x below 250 and y below 280, so both pages get a
    // repeated black object at the same spot.
    const int x = static_cast<int>(number * 7919 % 250),
              y = static_cast<int>(number * 104729 % 280);
    // drawAnything() may have left another colour, mode or raster operation behind, with which
    // these would not come out black.
    SetTextColor(dc, 0);
    SetBkMode(dc, TRANSPARENT);
    SetROP2(dc, R2_COPYPEN);
    SelectObject(dc, GetStockObject(BLACK_PEN));
    // Without a brush the rectangle is a frame, and what it encloses stays visible.
    SelectObject(dc, GetStockObject(NULL_BRUSH));
    if (number % 3 == 0) {
        TextOutA(dc, x, y, "1,234", 5);
    } else if (number % 3 == 1) {
        MoveToEx(dc, x, y, nullptr);
        LineTo(dc, x + 90, y + 30);
    } else {
        Rectangle(dc, x, y, x + 30, y + 8);
    }
}

// Printers get what is repeated once, and what a page has besides on top of it.
TEST(PageSheet, ItsLayersMakeTheWholePage) {
    // 1000 * 300 is 300000 pixels, above the 1 << 18 (262144) from which findLayers() starts; 300
    // * 300 would be below it.
    constexpr int kWidth = 1000;  // small parts have no layers
    const HDC sheet = createPageSheet(0, kWidth, kSide);
    // Gets just the repeated calls, and so shows what the ground layer of the sheet should be.
    const HDC ground = createPageSheet(0, kWidth, kSide);
    std::minstd_rand random(9);
    int layered = 0;
    for (unsigned page = 0; page < 150; ++page) {
        for (const HDC dc : {sheet, ground}) renewPageSheet(dc, kWidth, kSide);
        setRepeated(ground, true);
        for (unsigned i = 0; i < 8; ++i) {
            const unsigned number = page * 8 + i;
            enum Kind { value, anything, black, shade };
            constexpr Kind kLater[] = {value, value, value, black, shade, shade, shade, anything};
            // The first three calls make a form of any look. Of the later ones about three in
            // eight are values, which belong to this page alone, and as many are shades that may
            // lie over them.
            const Kind kind = i < 3 ? anything : kLater[random() % std::size(kLater)];
            setRepeated(sheet, kind != value);
            if (kind == value) {
                drawBlack(sheet, number);
                continue;
            }
            for (const HDC dc : {sheet, ground}) {
                if (kind == anything)
                    drawAnything(dc, number);
                else if (kind == black)
                    drawBlack(dc, number);
                else
                    changePage(dc, {.part = {20, 20, 280, 260},
                                    .key = {1, 1},
                                    .draw =
                                        [](HDC to, const RECT&) {
                                            // ANDed with black this stays black, which makes the
                                            // promise of keepsBlack true. The single pixel is
                                            // stretched over 20 to 280 and 20 to 260, just the
                                            // part that the change names.
                                            std::uint32_t grey = 0xB0C0D0;
                                            BITMAPINFO info{};
                                            info.bmiHeader.biWidth = info.bmiHeader.biHeight = 1;
                                            info.bmiHeader.biBitCount = 32;
                                            StretchDIBits(to, 20, 20, 260, 240, 0, 0, 1, 1, &grey,
                                                          &info, DIB_RGB_COLORS, SRCAND);
                                        },
                                    .keepsBlack = true,
                                    .reach = 0});
            }
        }
        const RECT all{0, 0, kWidth, kSide};
        const PageLayers layers = findDc(sheet)->canvas->layersOf(all);
        // A page without values has no layers, nor has one where a later call that may change
        // black meets a value.
        if (!layers.ground) continue;
        ++layered;
        // The values must leave no trace in the key, or a ground could not be shared by pages that
        // differ in them.
        EXPECT_EQ(layers.ground, findDc(ground)->canvas->keyOf(all)) << "page " << page;
        const std::shared_ptr<PixelBuffer> painted = PixelBuffer::create(kWidth, kSide, false);
        for (int y = 0; y < kSide; ++y)
            std::copy_n(layers.groundRows(y), kWidth, painted->view.row(y));
        // The ground is checked alone first, so that a fault in it is not taken for one in the
        // rest.
        ASSERT_EQ(differences(painted->view, findDc(ground)->canvas->pixels(), kWidth), 0) << page;
        // The canvas draws into the same buffer, so `painted` then shows the ground with the
        // values on top.
        RasterCanvas top(painted);
        ASSERT_TRUE(layers.drawRest(top));
        ASSERT_EQ(differences(painted->view, findDc(sheet)->canvas->pixels(), kWidth), 0) << page;
    }
    // Pages without layers are skipped above, so without this count the test would pass even if
    // none were ever found.
    EXPECT_GT(layered, 50);
    DeleteDC(ground);
    DeleteDC(sheet);
}

TEST(PageSheet, PicturesInTheirOwnSizeAreGoneFromTheNextPage) {
    const HDC sheet = createPageSheet(0, kSide, kSide);
    std::uint32_t pixel = 0x0000FF;
    BITMAPINFO info{};
    info.bmiHeader.biWidth = info.bmiHeader.biHeight = 1;
    info.bmiHeader.biBitCount = 32;
    // First with a sheet nobody has looked at, then with one that already has pixels when the
    // picture comes.
    for (const bool painted : {false, true}) {
        if (painted) GetPixel(sheet, 9, 9);
        StretchDIBits(sheet, 9, 9, 1, 1, 0, 0, 1, 1, &pixel, &info, DIB_RGB_COLORS, SRCCOPY);
        // In the picture the low byte is blue, so 0x0000FF there is RGB(0, 0, 255), whose own low
        // byte is red.
        EXPECT_EQ(GetPixel(sheet, 9, 9), RGB(0, 0, 255));
        ASSERT_TRUE(renewPageSheet(sheet, kSide, kSide));
        EXPECT_EQ(GetPixel(sheet, 9, 9), RGB(255, 255, 255));
        // The look just above has painted the page; renewing it again lets `painted` alone decide
        // how the next round begins.
        renewPageSheet(sheet, kSide, kSide);
    }
    EXPECT_TRUE(DeleteDC(sheet));
}

}  // namespace
}  // namespace platform::inline oxlayer
