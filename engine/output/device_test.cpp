/*
 * Checks which drawing of a printer job reaches the printer at once and which waits on the shadow
 * page, using a 100 by 100 bitmap in the printer's place. The fixture fills an OutputContext by
 * hand, the tests draw through the device layer, and pixels read back show where the drawing went.
 * A raster object follows a fixed order: beginObjectRaster, drawing, growDirtyRect for the part
 * touched, then flushDirtyRect to bring that part to the printer. The last test needs no device
 * and only checks when beginObjectRaster chooses the raster way.
 */
#include "engine/output/device.h"
#include "engine/output/context.h"

#include <gtest/gtest.h>

#include "engine/output/shadow_page.h"
#include "platform/page_sheet.h"

namespace ox {
namespace {

// A COLORREF keeps red in its lowest byte and blue in its highest, so 0x0000FF is red.
constexpr platform::COLORREF kWhite = 0xFFFFFF;
constexpr platform::COLORREF kRed = 0x0000FF;
constexpr platform::COLORREF kGreen = 0x00FF00;

// A printer job with an open page. The printer is a picture, so that one can see what it gets.
class PrinterPage : public testing::Test {
  protected:
    PrinterPage() : printer_(platform::CreateCompatibleDC(0), whiteBitmap()) {
        context.outputKind = OutputKind::kPrinter;
        context.view.targetDc = printer_.dc();
        context.view.targetDpi = 96;
        context.shadow.width = context.shadow.height = 100;
        // One handle serves as both the sheet and its device context, of the same size as the
        // printer's bitmap, so a pixel has the same coordinates on both.
        context.shadow.sheet = context.shadow.dc = platform::createPageSheet(0, 100, 100);
        // A bitmap created without bits has undefined contents. The expectations of white paper
        // rest on this fill.
        platform::PatBlt(printer_.dc(), 0, 0, 100, 100, platform::WHITENESS);
    }

    void box(platform::COLORREF colour, int left, int top, int right, int bottom) {
        // The brush lives until the end of the call, after the rectangle is drawn. The outline
        // comes from whatever pen is selected, so tests read pixels well inside a box.
        SelectedObject brush{context, platform::CreateSolidBrush(colour)};
        devRectangle(context, left, top, right, bottom);
    }
    platform::COLORREF printed(int x, int y) const {
        return platform::GetPixel(context.view.targetDc, x, y);
    }
    platform::COLORREF shadowed(int x, int y) const {
        return platform::GetPixel(context.shadow.dc, x, y);
    }

    OutputContext context;

  private:
    // With 32 bits per pixel, GetPixel gives the drawn colours back exactly.
    static platform::HBITMAP whiteBitmap() {
        return platform::CreateBitmap(100, 100, 1, 32, nullptr);
    }
    MemoryDc printer_;
};

TEST_F(PrinterPage, GetsARasterObjectTogetherWithWhatLiesUnderIt) {
    {
        // Fill 1 with no attributes is no reason for raster, so the red box is on the printer
        // before the flush. The block ends this object before the next begins.
        const Restored raster = beginObjectRaster(context, BOX2, 1, true, nullptr);
        box(kRed, 0, 0, 50, 50);
        EXPECT_EQ(printed(20, 20), kRed);
        flushDirtyRect(context);
    }
    const Restored raster = beginObjectRaster(context, BOX2, 101, true, nullptr);
    box(kGreen, 20, 20, 30, 30);
    EXPECT_EQ(printed(25, 25), kRed) << "only on the shadow page so far";
    // The margin of 5 widens 20..30 to 15..35. The pixel at 17 lies in that margin and is copied
    // too, so it stays red only if the shadow page also received the first box.
    growDirtyRect(context, {20, 20, 30, 30}, 5);
    flushDirtyRect(context);
    EXPECT_EQ(printed(25, 25), kGreen);
    EXPECT_EQ(printed(17, 17), kRed);
    EXPECT_EQ(printed(60, 60), kWhite);
}

TEST_F(PrinterPage, KeepsItsStateLikeTheShadowPageEvenInARasterObject) {
    // Set directly, to show that state calls go to both devices even while drawing is held back
    // from the printer.
    context.rasterObject = true;
    devSetTextColor(context, kGreen);
    EXPECT_EQ(platform::GetTextColor(context.view.targetDc), kGreen);
    EXPECT_EQ(platform::GetTextColor(context.shadow.dc), kGreen);
}

TEST_F(PrinterPage, InHighSpeedModeTakesEveryCall) {
    setHighSpeedPrint(context, true);
    EXPECT_EQ(drawingDc(context), context.view.targetDc);
    // Selected on the printer's context alone, so a black pixel proves that the rectangle was
    // drawn there with that context's own brush.
    platform::SelectObject(context.view.targetDc, platform::GetStockObject(platform::BLACK_BRUSH));
    devRectangle(context, 0, 0, 10, 10);
    EXPECT_EQ(printed(5, 5), 0U);
}

TEST_F(PrinterPage, GivesUpATemporaryObjectOnce) {
    const platform::HBRUSH brush = platform::CreateSolidBrush(kRed);
    // Selecting a stock brush is the way to learn which brush was current; the next call puts it
    // back.
    const platform::HGDIOBJ before = platform::SelectObject(
        context.view.targetDc, platform::GetStockObject(platform::WHITE_BRUSH));
    platform::SelectObject(context.view.targetDc, before);
    { SelectedObject selected{context, brush}; }
    // Selecting a deleted brush fails and leaves the selection alone, so the next line still sees
    // what the end of SelectedObject left behind.
    EXPECT_EQ(platform::SelectObject(context.view.targetDc, brush), 0) << "deleted";
    EXPECT_EQ(platform::SelectObject(context.view.targetDc, before), before) << "selected again";
}

TEST_F(PrinterPage, UnitesTheDirtyPartsWithTheirMargins) {
    const Restored raster = beginObjectRaster(context, kRasterImage, 0, false, nullptr);
    growDirtyRect(context, {10, 10, 15, 15}, 2);
    growDirtyRect(context, {30, 40, 40, 50}, 2);
    // The parts grow to 8..17 by 8..17 and 28..42 by 38..52, and the smallest rectangle around
    // both is 8, 8, 42, 52.
    const platform::RECT dirty = context.shadow.changed.value();
    EXPECT_EQ(std::tuple(dirty.left, dirty.top, dirty.right, dirty.bottom),
              std::tuple(8, 8, 42, 52));
}

TEST(RasterDecision, FollowsFillsFramesAndEffects) {
    OutputContext context;
    context.outputKind = OutputKind::kPrinter;
    ExtendedDrawAttributes plain{};
    ExtendedDrawAttributes shadow{};
    shadow.shadowOn = shadow.shadowType = 1;
    ExtendedDrawAttributes frame{};
    frame.frameStyle = 1;
    frame.frameSize = 50;
    ExtendedDrawAttributes bent{};
    bent.textTransform = 3;
    struct Case {
        std::int32_t kind, fill;
        bool closed;
        const ExtendedDrawAttributes* attributes;
        bool raster;
    };
    // The cases come in near pairs that differ in one condition: fill 101 against 100, a closed
    // polygon against an open one, a frame on a circle against one on an arc, bent text against
    // the same attributes on a box.
    for (const auto& [kind, fill, closed, attributes, raster] :
         {Case{BOX2, 101, true, &plain, true}, Case{BOX2, 100, true, &plain, false},
          Case{POLYGON2, 101, true, &plain, true}, Case{POLYGON2, 101, false, &plain, false},
          Case{LINE2, 0, false, &shadow, true}, Case{ARC2, 0, true, &frame, false},
          Case{CIRCLE2, 0, true, &frame, true}, Case{TEXT2, 0, true, &bent, true},
          Case{BOX2, 0, true, &bent, false}, Case{BOX, 101, true, nullptr, false},
          Case{kRasterImage, 0, false, nullptr, true}}) {
        // The guard lives for one round, so each case begins after the one before has been undone.
        const Restored object = beginObjectRaster(context, kind, fill, closed, attributes);
        EXPECT_EQ(context.rasterObject, raster) << kind << " " << fill;
    }
}

}  // namespace
}  // namespace ox
