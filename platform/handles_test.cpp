/*
 * Checks handles through the drawing calls that give, use and free them: how ids come back, how
 * long a deleted object lives on in contexts that hold it, and what a saved context or resized
 * window keeps. The tests of one process share one table, so the test that fills it must empty it
 * again.
 */
#include <gtest/gtest.h>

#include <set>
#include <thread>
#include <vector>

#include "platform/draw/canvas.h"
#include "platform/draw/test_page.h"
#include "platform/window_surface.h"

namespace platform::inline oxlayer {
namespace {

// A freed slot rests until more than 4096 are free, then returns with its turn raised by one. In
// 100000 rounds a slot comes back about 24 times, far below the 2047 turns after which its ids
// would repeat.
TEST(Handles, AreNotGivenAgainSoon) {
    std::set<HANDLE> seen;
    for (int i = 0; i < 100000; ++i) {
        const HBRUSH brush = CreateSolidBrush(0);
        EXPECT_GT(brush, 0);
        EXPECT_TRUE(seen.insert(brush).second);
        EXPECT_TRUE(DeleteObject(brush));
        EXPECT_FALSE(DeleteObject(brush));
    }
    EXPECT_EQ(SelectObject(0, 5), 0);
    EXPECT_EQ(findDc(-7), nullptr);
    // This id is live but names a pen, so the lookup has to compare the kind as well.
    EXPECT_EQ(findDc(GetStockObject(BLACK_PEN)), nullptr);
}

TEST(Handles, AreAllInUseUntilOneIsFreed) {
    std::vector<HGDIOBJ> all;
    while (const HBRUSH next = CreateSolidBrush(0)) all.push_back(next);
    EXPECT_EQ(CreatePen(PS_SOLID, 0, 0), 0);
    EXPECT_TRUE(DeleteObject(all.back()));
    // With no unused slot left, a single free one is given at once, without the usual rest. The
    // pen's id replaces the deleted one in the list, so the loop below frees it too.
    EXPECT_GT(all.back() = CreatePen(PS_SOLID, 0, 0), 0);
    for (const HGDIOBJ object : all) DeleteObject(object);
}

TEST(DeleteObject, WaitsUntilNoContextHoldsTheObject) {
    TestPage first(2, 2);
    TestPage second(2, 2);
    const HPEN red = CreatePen(PS_SOLID, 0, RGB(255, 0, 0));
    const HGDIOBJ old = SelectObject(first.dc, red);
    SelectObject(second.dc, red);
    EXPECT_TRUE(DeleteObject(red));
    EXPECT_EQ(SelectObject(first.dc, old), red);
    // The second context still holds the pen, so its deleted id can be selected again; once both
    // have let go, selecting it gives 0.
    EXPECT_EQ(SelectObject(first.dc, red), old);
    LineTo(first.dc, 1, 0);
    EXPECT_EQ(GetPixel(first.dc, 0, 0), RGB(255, 0, 0));
    SelectObject(first.dc, old);
    SelectObject(second.dc, old);
    EXPECT_EQ(SelectObject(first.dc, red), 0);
}

TEST(DeleteObject, LeavesStockObjects) {
    EXPECT_TRUE(DeleteObject(GetStockObject(WHITE_BRUSH)));
    TestPage page(1, 1);
    EXPECT_NE(SelectObject(page.dc, GetStockObject(WHITE_BRUSH)), 0);
}

TEST(SelectObject, PutsABitmapIntoOneContextOnly) {
    TestPage page(2, 2);
    const HDC other = CreateCompatibleDC(page.dc);
    EXPECT_EQ(SelectObject(other, page.bitmap), 0);
    DeleteDC(other);
}

TEST(SaveDC, BringsTheStateBack) {
    TestPage page(2, 2);
    EXPECT_EQ(SaveDC(page.dc), 1);
    EXPECT_EQ(SetTextColor(page.dc, RGB(1, 2, 3)), 0u);
    const HPEN pen = CreatePen(PS_SOLID, 0, 0);
    SelectObject(page.dc, pen);
    DeleteObject(pen);
    // Bringing the former pen back ends the last hold on the deleted one, so its id is dead
    // afterwards.
    EXPECT_TRUE(RestoreDC(page.dc, -1));
    EXPECT_FALSE(RestoreDC(page.dc, -1));
    EXPECT_EQ(GetTextColor(page.dc), 0u);
    EXPECT_EQ(SelectObject(page.dc, pen), 0);
}

TEST(Window, KeepsItsPixelsWhenResized) {
    const HWND window = createWindowSurface(4, 4, 120);
    const HDC dc = GetDC(window);
    EXPECT_EQ(GetDeviceCaps(dc, LOGPIXELSX), 120);
    SetPixelV(dc, 1, 2, RGB(255, 0, 0));
    ReleaseDC(window, dc);
    EXPECT_TRUE(resizeWindowSurface(window, 2, 6));
    const WindowPixels pixels = windowPixels(window);
    EXPECT_EQ(pixels.width, 2);
    // Pixel (1, 2) lies inside both 4x4 and 2x6 and survives, while row 5 is new and white. Red is
    // the high colour byte here, but the low one in RGB().
    EXPECT_EQ(pixels.data.get()[2 * pixels.stride + 1] & 0xFFFFFF, 0xFF0000u);
    EXPECT_EQ(pixels.data.get()[5 * pixels.stride] & 0xFFFFFF, 0xFFFFFFu);
    EXPECT_TRUE(destroyWindowSurface(window));
    EXPECT_EQ(GetDC(window), 0);
}

TEST(Threads, DrawSideBySideWithSharedObjects) {
    const HBRUSH shared = CreateSolidBrush(RGB(0, 0, 255));
    std::vector<std::jthread> threads;
    for (int t = 0; t < 8; ++t)
        threads.emplace_back([=] {
            TestPage page(16, 16);
            for (int i = 0; i < 2000; ++i) {
                const HGDIOBJ old = SelectObject(page.dc, shared);
                const HPEN pen = CreatePen(PS_SOLID, i % 3, RGB(255, 0, 0));
                const HGDIOBJ oldPen = SelectObject(page.dc, pen);
                Rectangle(page.dc, 0, 0, 16, 16);
                SelectObject(page.dc, oldPen);
                DeleteObject(pen);
                SelectObject(page.dc, old);
            }
            EXPECT_EQ(GetPixel(page.dc, 8, 8), RGB(0, 0, 255));
        });
    // Clearing joins the threads, so the brush is not deleted while they still select it.
    threads.clear();
    DeleteObject(shared);
}

}  // namespace
}  // namespace platform::inline oxlayer
