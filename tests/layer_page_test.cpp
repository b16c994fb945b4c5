// One page drawn three times with the same calls: on a window, as a metafile and through the
// built-in printer. All must show the same.
#include <cairo.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "platform/codepage.h"
#include "platform/emf.h"
#include "platform/font.h"
#include "platform/gdi.h"
#include "platform/print.h"
#include "platform/window_surface.h"
#include "tests/support/rendered_page.h"

using namespace platform;

namespace {

constexpr int kWidth = 190;  // mm, what A4 leaves between the margins of most printers
constexpr int kHeight = 277;

constexpr const char* kMincho = "ＭＳ 明朝";
constexpr const char* kGothic = "ＭＳ ゴシック";

// A device context with millimetres for a ruler.
class Page {
  public:
    // The context is borrowed: whoever made it releases it. The horizontal resolution serves both
    // directions.
    explicit Page(HDC dc) : dc(dc), dpi(GetDeviceCaps(dc, LOGPIXELSX)) {}

    // At 120 dpi, 22 mm are 103.94 pixels, rounded to 104.
    int pixels(double mm) const { return static_cast<int>(std::lround(mm * dpi / 25.4)); }

    // Takes the brush over and deletes it, so callers pass one made on the spot. Both edges are
    // rounded from their own position, so boxes that share an edge in millimetres meet in pixels.
    void box(double x, double y, double width, double height, HBRUSH brush) const {
        const HGDIOBJ old = SelectObject(dc, brush);
        Rectangle(dc, pixels(x), pixels(y), pixels(x + width), pixels(y + height));
        // Selecting the old brush returns ours, which may be deleted only once it is out of the
        // context.
        DeleteObject(SelectObject(dc, old));
    }

    // `degrees` counter-clockwise about the text's upper left corner.
    void text(double x, double y, double points, const std::string& face, const std::string& text,
              int degrees = 0) const {
        // A negative height asks for the size of the characters without the leading: 12 points at
        // 120 dpi give -20. Angles are in tenths of a degree, so 90 becomes 900. The face goes to
        // the A function in code page 932.
        const HFONT font =
            CreateFontA(-static_cast<int>(points * dpi / 72), 0, degrees * 10, 0, FW_NORMAL, 0, 0,
                        0, DEFAULT_CHARSET, 0, 0, 0, 0, cp932FromUtf8(face).c_str());
        const HGDIOBJ old = SelectObject(dc, font);
        const std::u16string units = utf16FromUtf8(text);
        TextOutW(dc, pixels(x), pixels(y), units.data(), static_cast<int>(units.size()));
        DeleteObject(SelectObject(dc, old));
    }

    const HDC dc;
    const int dpi;
};

void drawFills(const Page& page) {
    // The hatch styles run from 0 to 5, so the boxes start at 10, 39 and so on up to 155 mm, with
    // 4 mm between them.
    for (int hatch = HS_HORIZONTAL; hatch <= HS_DIAGCROSS; ++hatch)
        page.box(10 + 29 * hatch, 30, 25, 18, CreateHatchBrush(hatch, RGB(0, 90, 160)));

    // Rows of a bitmap begin on 16-bit boundaries, so a row of 8 pixels takes a whole element.
    constexpr std::uint16_t kBricks[] = {0xFF, 0x80, 0x80, 0x80, 0xFF, 0x08, 0x08, 0x08};
    const HBITMAP bricks = CreateBitmap(8, 8, 1, 1, kBricks);
    // A pattern of one bit per pixel has no colours of its own: it takes the text colour for 0 and
    // the background colour for 1 when it is drawn. Both are put back afterwards, else the texts
    // that follow would change colour.
    SetTextColor(page.dc, RGB(255, 244, 230));
    SetBkColor(page.dc, RGB(190, 80, 30));
    page.box(10, 53, 55, 22, CreatePatternBrush(bricks));
    DeleteObject(bricks);
    SetTextColor(page.dc, RGB(0, 0, 0));
    SetBkColor(page.dc, RGB(255, 255, 255));

    const HDC dc = page.dc;
    const int left = page.pixels(75);
    const int top = page.pixels(53);
    const int size = page.pixels(22);
    const HGDIOBJ oldBrush = SelectObject(dc, CreateSolidBrush(RGB(250, 200, 60)));
    // Arcs run counter-clockwise, here from the top to the right: three quarters are filled and
    // the upper right one stays open.
    Pie(dc, left, top, left + size, top + size, left + size / 2, top, left + size, top + size / 2);
    Ellipse(dc, left + size + size / 4, top, left + 3 * size, top + size);
    DeleteObject(SelectObject(dc, oldBrush));

    const HGDIOBJ oldPen = SelectObject(dc, CreatePen(PS_SOLID, page.pixels(0.8), RGB(0, 130, 70)));
    const POINT wave[] = {{page.pixels(148), page.pixels(72)},
                          {page.pixels(158), page.pixels(40)},
                          {page.pixels(168), page.pixels(90)},
                          {page.pixels(182), page.pixels(56)}};
    // Four points make one curve: the start, two control points and the end.
    PolyBezier(dc, wave, 4);
    DeleteObject(SelectObject(dc, oldPen));
}

void drawTexts(const Page& page) {
    // Without this each text would fill its background. The mode stays set for the rest of the
    // page.
    SetBkMode(page.dc, TRANSPARENT);
    constexpr double kX = 95;
    constexpr double kY = 135;
    for (int degrees = 0; degrees < 360; degrees += 90) {
        const double turn = degrees * 3.14159265358979 / 180;
        const double x = kX + 12 * std::cos(turn);
        // Minus, because y grows downwards while angles turn counter-clockwise: at 90 degrees the
        // text starts at (95, 123), above the centre, and reads away from it.
        const double y = kY - 12 * std::sin(turn);
        page.text(x, y, 12, kGothic, "帳票 Report " + std::to_string(degrees) + "°", degrees);
    }
    // Upright characters below each other: the vertical face in a line that runs downwards.
    page.text(180, 95, 16, std::string("@") + kMincho, "縦書き「請求書」、ー。", 270);
    page.text(10, 95, 14, "Times New Roman", "Times: Quick brown fox");
    page.text(10, 103, 14, "Arial", "Arial: jumps over it");
    page.text(10, 111, 14, kMincho, "明朝：いろはにほへと");
}

void drawTurnedPicture(const Page& page) {
    constexpr int kSide = 96;
    const HDC screen = GetDC(0);
    const HDC memory = CreateCompatibleDC(screen);
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, kSide, kSide);
    const HGDIOBJ old = SelectObject(memory, bitmap);
    for (int y = 0; y < kSide; y += 8)
        for (int x = 0; x < kSide; x += 8) {
            const RECT cell{x, y, x + 8, y + 8};
            // Red grows to the right and blue downwards, so a picture that is mirrored or turned
            // the wrong way shows in the greys.
            const HBRUSH brush = CreateSolidBrush(RGB(x * 255 / kSide, 120, y * 255 / kSide));
            FillRect(memory, &cell, brush);
            DeleteObject(brush);
        }
    SetBkMode(memory, TRANSPARENT);
    SetTextColor(memory, RGB(255, 255, 255));
    // This Page takes its resolution from the memory context, so the text is sized for the bitmap
    // and not for the page it ends up on.
    Page(memory).text(3, 7, 30, kGothic, "画像");

    const auto corner = [&](double x, double y) { return POINT{page.pixels(x), page.pixels(y)}; };
    // PlgBlt takes the upper left, upper right and lower left corners; the fourth follows from
    // them, here (98, 233).
    const POINT turned[] = {corner(40, 205), corner(83, 190), corner(55, 248)};
    PlgBlt(page.dc, turned, memory, 0, 0, kSide, kSide, 0, 0, 0);
    // The same call with upright corners, a plain stretch to 40 by 40 mm.
    const POINT upright[] = {corner(115, 200), corner(155, 200), corner(115, 240)};
    PlgBlt(page.dc, upright, memory, 0, 0, kSide, kSide, 0, 0, 0);

    // The bitmap has to leave the context before it can be deleted.
    SelectObject(memory, old);
    DeleteObject(bitmap);
    DeleteDC(memory);
    ReleaseDC(0, screen);
}

void drawPage(HDC dc) {
    const Page page(dc);
    page.text(10, 10, 24, kMincho, "最初のページ First page");
    drawFills(page);
    drawTexts(page);
    drawTurnedPicture(page);
    // The frame comes last and goes around everything, so a filled rectangle would cover the page.
    // Stock objects need no deletion.
    SelectObject(dc, GetStockObject(NULL_BRUSH));
    Rectangle(dc, page.pixels(5), page.pixels(5), page.pixels(kWidth - 5),
              page.pixels(kHeight - 5));
}

constexpr int kDpi = 120;
// 10 / 254 is 1 / 25.4 in whole numbers: 190 mm give 897 pixels, and 277 mm give 1308 below.
constexpr int kPixelsWide = kWidth * kDpi * 10 / 254;
constexpr int kPixelsHigh = kHeight * kDpi * 10 / 254;

// Mean grey of each square of 10 pixels: what a page looks like, whatever smooths its edges.
using Look = std::vector<int>;

Look lookOf(cairo_surface_t* surface) {
    constexpr int kSquare = 10;
    // 89 columns and 130 rows; the last 7 pixels on the right and 8 at the bottom are left out.
    const int columns = kPixelsWide / kSquare, rows = kPixelsHigh / kSquare;
    // Cairo may hold back drawing until a flush, so this comes before the pixels are read.
    cairo_surface_flush(surface);
    const unsigned char* data = cairo_image_surface_get_data(surface);
    const int stride = cairo_image_surface_get_stride(surface);
    Look look(std::size_t{1} * columns * rows);
    for (int y = 0; y < rows * kSquare; ++y)
        for (int x = 0; x < columns * kSquare; ++x) {
            const unsigned char* pixel = data + std::ptrdiff_t{stride} * y + x * 4;
            // Whole-number division finds the square: x 31 and y 25 fall into 2 * 89 + 3 = 181.
            look[y / kSquare * columns + x / kSquare] += pixel[0] + pixel[1] + pixel[2];
        }
    // 300 values were added for each square, so a white one comes to 255 and a black one to 0.
    for (int& square : look) square /= 3 * kSquare * kSquare;
    return look;
}

template <class Draw>
Look drawOnWindow(const std::string& keepAs, Draw&& draw) {
    const HWND window = createWindowSurface(kPixelsWide, kPixelsHigh, kDpi);
    const HDC dc = GetDC(window);
    setTextSmoothing(dc, true);
    draw(dc);
    ReleaseDC(window, dc);
    const WindowPixels pixels = windowPixels(window);
    // The surface uses the window's pixels without a copy, so it is destroyed before the window.
    // The stride counts pixels of 4 bytes, and cairo wants bytes.
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(pixels.data.get())),
        CAIRO_FORMAT_RGB24, pixels.width, pixels.height, static_cast<int>(pixels.stride * 4));
    const Look look = lookOf(surface);
    cairo_surface_write_to_png(surface, keepAs.c_str());
    cairo_surface_destroy(surface);
    destroyWindowSurface(window);
    return look;
}

// Squares whose grey differs by more than a stroke's edge.
int differences(const Look& a, const Look& b) {
    // A failed expectation does not end the function, so the loop below stops at the shorter look.
    EXPECT_EQ(a.size(), b.size());
    int count = 0;
    for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i)
        count += std::abs(a[i] - b[i]) > 60;
    return count;
}

TEST(LayerPage, LooksTheSameOnWindowsMetafilesAndPrinters) {
    const std::string kept = ox::test::keptPicturesFolder();
    const std::string base = (kept.empty() ? testing::TempDir() : kept + "/") + "layer_page";
    const Look window = drawOnWindow(base + ".png", drawPage);

    const HDC printer = CreateDC("WINSPOOL", "OxelReport PDF", nullptr, nullptr);
    ASSERT_NE(printer, 0);
    // In hundredths of a millimetre, as metafile frames are: 19000 by 27700.
    const RECT frame{0, 0, kWidth * 100, kHeight * 100};
    const HDC recorder = CreateEnhMetaFile(printer, (base + ".emf").c_str(), &frame, nullptr);
    drawPage(recorder);
    // Closing completes the file. Deleting the handle leaves the file on disk, where it is opened
    // again below.
    ASSERT_TRUE(DeleteEnhMetaFile(CloseEnhMetaFile(recorder)));
    const Look metafile = drawOnWindow(base + "_emf.png", [&](HDC dc) {
        const HENHMETAFILE picture = GetEnhMetaFile((base + ".emf").c_str());
        // The frame is stretched over the whole window, which stands for the same millimetres, so
        // the squares of both looks cover the same places.
        const RECT all{0, 0, kPixelsWide, kPixelsHigh};
        EXPECT_TRUE(PlayEnhMetaFile(dc, picture, &all));
        DeleteEnhMetaFile(picture);
    });
    // At most 4 of the 11570 squares may differ.
    EXPECT_LT(differences(window, metafile), 5);

    ASSERT_GT(StartDoc(printer, {"Layer page", (base + ".pdf").c_str(), nullptr}), 0);
    StartPage(printer);
    drawPage(printer);
    ASSERT_GT(EndPage(printer), 0);
    ASSERT_GT(EndDoc(printer), 0);
    DeleteDC(printer);
    const std::string text = base + ".txt";
    // The printed page is checked by its text: pdftotext has to get the heading back as
    // characters, which a page of mere shapes would not give.
    ASSERT_EQ(std::system(("pdftotext " + base + ".pdf " + text).c_str()), 0);
    EXPECT_EQ(std::system(("grep -q 最初のページ " + text).c_str()), 0);
}

}  // namespace
