/*
 * Lists rectangles that together hold each pixel of a page that is not white. Rows are read from
 * the top; each is cut into runs, and a row with the same runs as the one above makes those
 * rectangles taller instead of adding new ones.
 */
#include <algorithm>
#include <new>
#include <span>

#include "platform/draw/canvas.h"
#include "platform/page_sheet.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

namespace {

void findInk(std::span<const std::uint32_t> row, int y, std::vector<RECT>& runs) {
    const auto count = static_cast<int>(row.size());
    runs.clear();
    for (int x = 0, end = 0; x < count; x = end) {
        end = x + 1;
        while (end < count && row[end] == row[x]) ++end;
        if ((row[x] & 0xFFFFFF) == 0xFFFFFF) continue;
        // Neighbouring colours join: white, red, red, blue, white gives one run from 1 to 4.
        if (!runs.empty() && runs.back().right == x)
            runs.back().right = end;
        else
            runs.push_back({x, y, end, y + 1});
    }
}

}  // namespace

std::vector<RECT> inkOf(HDC dc) {
    const auto context = findDc(dc);
    const RECT all = context ? context->canvas->paintedPixels().box() : RECT{};
    const PictureRows rows = isEmpty(all) ? nullptr : context->canvas->rowsOf(all);
    if (!rows) throw std::bad_alloc();
    std::vector<RECT> ink, runs;
    std::size_t lastRow = 0;  // where its runs begin
    for (int y = 0; y < all.bottom; ++y) {
        findInk({rows(y), static_cast<std::size_t>(all.right)}, y, runs);
        const std::span<RECT> above = std::span(ink).subspan(lastRow);
        const auto goesOn = [](const RECT& a, const RECT& b) {
            return a.left == b.left && a.right == b.right;
        };
        if (std::ranges::equal(above, runs, goesOn)) {
            for (RECT& run : above) ++run.bottom;
        } else {
            // A white row has no runs and moves this to the end of the list, so what follows below
            // it starts new rectangles rather than growing across the gap.
            lastRow = ink.size();
            ink.insert(ink.end(), runs.begin(), runs.end());
        }
    }
    return ink;
}

}  // namespace platform::inline oxlayer
