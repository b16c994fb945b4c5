/*
 * Checks layOutPages() against a table of expected places and scroll ranges, then checks that a
 * long row turns pages into scroll positions and back. Both tests use the same A4 size. A request
 * is filled by position, so the order of the fields in LayoutRequest matters here.
 */
#include "controls/viewer/page_layout.h"

#include <gtest/gtest.h>

namespace ox::controls {
namespace {

// Hundredths of a millimetre: 21000 * 96 / 2540 is 793.7, cut to 793.
constexpr PageSize kA4{21000, 29700};  // 793 x 1122

struct Case {
    const char* name;
    PageStyle style;
    int scale;
    QSize window;
    int pages;
    int shownScale;
    QRect firstPage;
    int across;  // scroll ranges, 0 for no bar
    int down;
};
constexpr auto kPlain = PageStyle::kPlain;
constexpr auto kSheet = PageStyle::kSheet;
constexpr auto kRow = PageStyle::kSheetsInRow;
// In the last case two sheets of 280 leave 240 of the 800, which makes three gaps of 80, so the
// first sheet lies at 80.
const Case kCases[] = {
    {"a plain page has 6 mm more", kPlain, 100, {400, 400}, 1, 100, {0, 0, 793, 1122}, 415, 744},
    {"a fitted plain page fills the window", kPlain, 0, {400, 561}, 1, 50, {2, 0, 396, 561}, 0, 0},
    {"a sheet lies in the middle", kSheet, 50, {1000, 1000}, 1, 50, {292, 209, 396, 561}, 0, 0},
    {"both bars take room", kSheet, 100, {800, 600}, 1, 100, {20, 20, 793, 1122}, 69, 598},
    {"a fitted sheet leaves the desk", kSheet, 0, {1000, 601}, 1, 50, {292, 20, 396, 561}, 0, 0},
    {"a row scrolls to its last sheet", kRow, 50, {1000, 601}, 3, 50, {284, 20, 396, 561}, 0, 1222},
    {"a short row is spread out", kRow, 25, {1000, 800}, 2, 25, {391, 80, 198, 280}, 0, 0},
};

TEST(PageLayout, PlacesPagesInTheWindow) {
    for (const Case& test : kCases) {
        SCOPED_TRACE(test.name);
        const PageLayout layout =
            layOutPages({test.style, test.scale, test.window, true, false, kA4, test.pages});
        EXPECT_EQ(layout.scale, test.shownScale);
        const QRect page = layout.pageRect(1);
        EXPECT_EQ(page, test.firstPage)
            << page.x() << ' ' << page.y() << ' ' << page.width() << ' ' << page.height();
        EXPECT_EQ(layout.horizontal.highest, test.across);
        EXPECT_EQ(layout.vertical.highest, test.down);
        EXPECT_EQ(layout.vertical.isShown, test.down > 0);
    }
}

TEST(PageLayout, ARowKnowsItsCurrentPage) {
    const PageLayout layout = layOutPages({kRow, 100, {1000, 600}, true, true, kA4, 1000});
    // The last page is left out here and checked below at the highest scroll position.
    for (const int page : {1, 2, 500, 999}) {
        EXPECT_EQ(layout.pageAt(layout.scrollTo(page), 600), page);
        EXPECT_EQ(layout.pageRect(page).top() - layout.scrollTo(page), 20);
    }
    EXPECT_EQ(layout.pageAt(layout.vertical.highest, 600), 1000);
}

}  // namespace
}  // namespace ox::controls
