#include "designer-engine/grid_columns.h"

#include <gtest/gtest.h>

#include "designer-engine/test_form.h"
#include "engine/form/grid_text.h"

namespace ox {
namespace {

// Two columns with fonts of their own.
std::string columnsText(const std::string& first, const std::string& second, bool vertical) {
    const std::string font = "\tA\t0003\t95\t100\t0\t0\t0\t128\t128\t0";
    return "G\t2\t3\t&\t" + first + "\t0\t0\t0\t&\t" + second + "\t0\t0\t0\t1\t1\t1\t\t0\t" +
           (vertical ? "1" : "0") + font + font + "\t0\t0\t";
}

std::int32_t addGrid(const TestForm& form, const std::string& text) {
    return blyGridPutInfo(form, 0, 0, 1000, 500, static_cast<std::int32_t>(text.size()), 1, 128, 0,
                          0, -1, 95, 100, 0, 0, text.c_str());
}

std::string textOfGrid(const TestForm& form) {
    const auto grids = form.page().records<GRID>();
    for (std::size_t i = 0; i < grids.size(); ++i)
        if (grids[i].valid == 1 && grids[i].textLen > 0)
            return form.page().text(GRID, static_cast<std::int32_t>(i));
    return {};
}

TEST(GridColumns, FollowTheirFrame) {
    for (const bool inGroup : {false, true}) {
        TestForm form;
        ASSERT_EQ(addGrid(form, columnsText("400", "600", false)), 0);
        form.addBox(0, 0, 1000, 500);
        const platform::ContentKey before = form.contents();
        form.selectAll();
        if (inGroup) {
            ASSERT_EQ(blyObjectsGroup(form, 1), 0);
        }
        // The longer numbers need another record.
        ASSERT_EQ(blyObjectsChangeInfo(form, 52, 1000000, 0, 1), 0);
        EXPECT_EQ(textOfGrid(form), columnsText("400000", "600000", false));
        ASSERT_EQ(blyObjectsChangeSize(form, 0, 0, 1000000, 500, 0, 0, 10, 500, 1), 0);
        EXPECT_EQ(textOfGrid(form), columnsText("4", "6", false));
        const platform::ContentKey after = form.contents();
        for (int step = inGroup ? 3 : 2; step > 0; --step) form.undo();
        EXPECT_EQ(form.contents(), before);
        for (int step = inGroup ? 3 : 2; step > 0; --step) form.redo();
        EXPECT_EQ(form.contents(), after);
    }
}

TEST(GridColumns, OfVerticalGridsAreBands) {
    TestForm form;
    ASSERT_EQ(addGrid(form, columnsText("200", "300", true)), 0);
    ASSERT_EQ(blyObjectsChangeInfo(form, 52, 77, 0, 1), 0);
    EXPECT_EQ(textOfGrid(form), columnsText("200", "300", true));
    ASSERT_EQ(blyObjectsChangeInfo(form, 53, 50, 0, 1), 0);
    EXPECT_EQ(textOfGrid(form), columnsText("20", "30", true));
}

TEST(GridColumns, GetTheFontsOfTheSelection) {
    TestForm form;
    ASSERT_EQ(addGrid(form, columnsText("400", "600", false)), 0);
    for (const auto& [code, value] :
         {std::pair{23, 7}, {26, 10005}, {22, 50}, {30, 1}, {29, 2}, {28, 130}})
        ASSERT_EQ(blyObjectsChangeInfo(form, code, value, 0, 1), 0);
    const std::string font = "\tA\t0007\t10005\t50\t1\t2\t0\t130\t128\t0";
    EXPECT_TRUE(textOfGrid(form).ends_with("\t0\t0" + font + font + "\t0\t0\t"));
    // It is still the selection, and its columns still have fonts of their own.
    std::int32_t x, length, fontNo;
    ASSERT_EQ(
        blyGridGetInfo(form, &x, &x, &x, &x, &length, &x, &x, &x, &x, &fontNo, &x, &x, &x, &x), 0);
    EXPECT_EQ(fontNo, -1);
}

}  // namespace
}  // namespace ox
