/*
 * Checks the text of a new grid and the arithmetic of its column widths, mostly by comparing the
 * whole list of widths after each call. The cases build on the state their earlier lines leave
 * behind, so the order of calls matters. The last case makes sure that malformed texts come back
 * unchanged and leave no columns, and that a huge column count is cut down.
 */
#include "designer/document/grid_content.h"

#include <gtest/gtest.h>

namespace designer {
namespace {

std::vector<int> widths(const GridContent& grid) {
    std::vector<int> result;
    for (const GridColumn& column : grid.columns) result.push_back(column.width);
    return result;
}

using Widths = std::vector<int>;

TEST(Grid, BeginsWithTwoColumns) {
    FieldInfo field;
    field.fieldName = "G";
    // The font asks for a pitch of 120, yet 128 is expected for both columns, since newGrid resets
    // it. The font number is written with four digits, 0002.
    EXPECT_EQ(gridText(newGrid({2, 105, 100, 120, 0, 0}, 2880, 1440), field),
              "G\t2\t2\t###\t1440\t1\t0\t0\t###\t1440\t1\t0\t0\t0\t0\t0\t\t0\t0"
              "\t\t0002\t105\t100\t0\t0\t0\t128\t128\t0\t\t0002\t105\t100\t0\t0\t0\t128\t128\t0"
              "\t0\t0\t");
    EXPECT_EQ(widths(newGrid({}, 2881, 1440)), (Widths{1440, 1441}));
}

TEST(Grid, SharesItsFrameAmongTheColumns) {
    GridContent grid = newGrid({}, 300, 90);
    grid.columns.resize(3, grid.columns[0]);
    grid.columns[1].width = 50;
    fitGridColumns(grid, 300, 90);
    EXPECT_EQ(widths(grid), (Widths{150, 50, 100}));
    EXPECT_EQ(gridBorderPlace(grid, 1), 200);

    moveGridBorder(grid, 0, 80);  // farther than column 1 is wide
    fitGridColumns(grid, 300, 90);
    // Column 1 would shrink to -30 but stops at 1, so the last column gives up the difference: 300
    // - 230 - 1 = 69.
    EXPECT_EQ(widths(grid), (Widths{230, 1, 69}));
    moveGridBorder(grid, 2, 80);  // the edge is no border
    EXPECT_EQ(widths(grid), (Widths{230, 1, 69}));

    fitGridColumns(grid, 153, 90);  // in proportion
    EXPECT_EQ(widths(grid), (Widths{116, 1, 36}));
    grid.vertical = 1;
    fitGridColumns(grid, 153, 2);
    // Three columns in a height of 2 still get 1 twip each, so together they exceed the frame.
    EXPECT_EQ(widths(grid), (Widths{1, 1, 1}));
}

TEST(Grid, GivesNewColumnsRoomAndLookOfTheLast) {
    GridContent grid = newGrid({}, 4000, 100);
    setGridColumnWidth(grid, 0, 1000, 4000, 100);
    grid.columns[1].format = "&&";
    setGridColumnCount(grid, 4);
    EXPECT_EQ(widths(grid), (Widths{1000, 1000, 1000, 1000}));
    EXPECT_EQ(grid.columns[3].format, "&&");

    EXPECT_TRUE(setGridColumnWidth(grid, 1, 2500, 4000, 100));
    EXPECT_EQ(widths(grid), (Widths{1000, 2500, 250, 250}));
    EXPECT_FALSE(setGridColumnWidth(grid, 1, 3000, 4000, 100));  // nothing left
    EXPECT_FALSE(setGridColumnWidth(grid, 3, 100, 4000, 100));   // has what is left
    EXPECT_EQ(widths(grid), (Widths{1000, 2500, 250, 250}));

    spreadGridColumns(grid, 10000, 100);
    EXPECT_EQ(widths(grid), (Widths{2500, 2500, 2500, 2500}));
    setGridColumnCount(grid, 1);
    fitGridColumns(grid, 10000, 100);
    EXPECT_EQ(widths(grid), (Widths{10000}));
}

TEST(Grid, SurvivesDamagedTexts) {
    FieldInfo field;
    // In turn: no columns, a count that is no number, no count at all, an empty text, and a width
    // beyond the range of an int.
    for (const char* text : {"G\t0\t2\t", "G\tx", "G", "", "G\t1\t1\t&\t99999999999\t"}) {
        GridContent grid;
        EXPECT_EQ(readGridText(text, 100, 100, grid, field).text, text);
        EXPECT_TRUE(grid.columns.empty()) << text;
    }
    GridContent grid;
    readGridText("G\t2000000000\t2\t", 100, 100, grid, field);
    EXPECT_LE(grid.columns.size(), 50u);
}

}  // namespace
}  // namespace designer
