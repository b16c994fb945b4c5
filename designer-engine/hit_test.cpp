#include <gtest/gtest.h>

#include "designer-engine/hit.h"
#include "designer-engine/test_form.h"

namespace ox {
namespace {

TEST(Hit, FindsThePartsOfShapes) {
    constexpr Box kBox{1000, 1000, 2000, 1000};
    const auto test = [](std::int64_t x, std::int64_t y) { return HitTest{72, x, y}; };
    struct Case {
        const char* what;
        std::int32_t code;
        std::int32_t expected;
    };
    const std::vector<platform::POINT> triangle{{0, 0}, {2000, 0}, {1000, 2000}};
    std::int32_t grabbed = 0;
    // From 30 degrees back to 300 degrees, through 0.
    const platform::POINT start{2866, 2500};
    const platform::POINT end{2500, 1134};
    constexpr Box kRound{1000, 1000, 2000, 2000};
    for (const auto& [what, code, expected] :
         {Case{"corner", test(1072, 928).box(kBox), kHitTopLeft},
          Case{"lower left", test(1000, 2000).box(kBox), kHitBottomLeft},
          Case{"lower right", test(3000, 2000).box(kBox), kHitBottomRight},
          Case{"upper right", test(3000, 1000).box(kBox), kHitTopRight},
          Case{"upper edge", test(2000, 1060).box(kBox), kHitTop},
          Case{"lower edge", test(2000, 2072).box(kBox), kHitBottom},
          Case{"left edge", test(1000, 1500).box(kBox), kHitLeft},
          Case{"right edge", test(3010, 1500).box(kBox), kHitRight},
          Case{"inside", test(2000, 1500).box(kBox), kHitInside},
          Case{"outside", test(2000, 2073).box(kBox), kHitNothing},
          Case{"line start", test(10, 10).line({0, 0}, {1000, 500}), kHitLineStart},
          Case{"line end", test(1000, 500).line({0, 0}, {1000, 500}), kHitLineEnd},
          Case{"flat line", test(500, 300).line({0, 0}, {1000, 500}), kHitLine},
          Case{"beside it", test(500, 330).line({0, 0}, {1000, 500}), kHitNothing},
          Case{"steep line", test(300, 500).line({500, 1000}, {0, 0}), kHitLine},
          Case{"level line", test(500, 72).line({0, 0}, {1000, 0}), kHitLine},
          Case{"in ellipse", test(2000, 1500).ellipse(kBox), kHitEllipse},
          Case{"on ellipse", test(2000, 1000).ellipse(kBox), kHitEllipseOutline},
          Case{"its handle", test(1000, 1000).ellipse(kBox), kHitTopLeft},
          Case{"arc start", test(start.x, start.y).arc(1, kRound, start, end), kHitArcStart},
          Case{"arc end", test(end.x, end.y).arc(1, kRound, start, end), kHitArcEnd},
          Case{"arc at 10", test(2985, 2174).arc(1, kRound, start, end), kHitEllipse},
          Case{"arc at 100", test(1826, 2985).arc(1, kRound, start, end), kHitNothing},
          Case{"first point", test(0, 0).polygon(triangle, true, grabbed), kHitFirstPoint},
          Case{"middle point", test(2000, 0).polygon(triangle, true, grabbed), kHitMiddlePoint},
          Case{"last point", test(1000, 2000).polygon(triangle, true, grabbed), kHitLastPoint},
          Case{"edge", test(1000, 0).polygon(triangle, true, grabbed), kHitPolygonEdge},
          Case{"closing edge", test(500, 1000).polygon(triangle, true, grabbed), kHitPolygonEdge},
          Case{"open there", test(500, 1000).polygon(triangle, false, grabbed), kHitNothing},
          Case{"in polygon", test(1000, 800).polygon(triangle, true, grabbed), kHitPolygon}})
        EXPECT_EQ(code, expected) << what;
    EXPECT_EQ(hitTolerance(100), 72);
    EXPECT_EQ(hitTolerance(200), 36);
    EXPECT_EQ(hitTolerance(150), 48);
}

struct Click {
    std::int32_t result;
    std::int32_t kind;
    std::int32_t index;
};
Click click(const TestForm& form, std::int32_t x, std::int32_t y, Click last = {}) {
    last.result = blyCursorGetObjectInfo(form, x, y, &last.kind, &last.index);
    return last;
}

TEST(Hit, ClicksWalkDownThroughStackedObjects) {
    TestForm form;
    form.addBox(0, 0, 1000, 1000);
    form.addText(0, 0, "above");
    blyObjectsUnselect(form);
    const Click first = click(form, 200, 200);
    EXPECT_EQ(first.result, BLY_TEXT);
    EXPECT_EQ(click(form, 200, 200, first).result, 21);  // both are selected now
    blyObjectsUnselect(form);
    const Click second = click(form, 200, 200, first);
    EXPECT_EQ(second.result, BLY_BOX);
    EXPECT_EQ(click(form, 200, 200, second).result, -1);
    EXPECT_EQ(form.document().designer.selectionCount, 1);
    EXPECT_EQ(click(form, 200, 900).result, BLY_BOX);  // selected already
    EXPECT_EQ(form.document().designer.selectionCount, 1);
}

TEST(Hit, AnEmptyFrameIsHitOnItsOutlineOnly) {
    TestForm form;
    BoxInfo info{0, 0, 1000, 1000, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0};
    blyBoxPutInfo(form, &info, &kPlainLook);
    EXPECT_EQ(click(form, 500, 500).result, -1);
    EXPECT_EQ(click(form, 500, 10).result, BLY_BOX);
    info.fpat = 1;
    blyBoxChangeInfo(form, &info, &kPlainLook);
    EXPECT_EQ(click(form, 500, 500).result, BLY_BOX);
}

TEST(Hit, ARectangleSelectsWhatLiesWhollyInside) {
    TestForm form;
    form.addLine(1000, 1000, -500, -500);
    std::int32_t kind = 0;
    EXPECT_EQ(blyObjectsSelect(form, &kind, 500, 500, 500, 500), 1);
    EXPECT_EQ(kind, BLY_LINE);
    EXPECT_EQ(blyObjectsSelect(form, &kind, 500, 500, 499, 500), 0);
    form.addLine(0, 0, 500, 0);
    form.addLine(600, 0, 500, 0);
    std::int32_t x, y, width, height;
    EXPECT_EQ(blyObjectsSelect(form, &kind, 0, 0, 2000, 0), 2);
    EXPECT_EQ(blyAreaGetSize(form, &x, &y, &width, &height), -1);
    EXPECT_EQ(width, 1100);
}

TEST(Hit, FindsTheBordersOfGridCells) {
    TestForm form;
    std::string content = "Items\t3\t5\t0";
    for (int cell = 0; cell < 3; ++cell) content += "\t1000\t0\t0\t0\t0";
    content += "\t0\t0\t0\t0\t0";
    blyGridPutInfo(form, 0, 0, 3000, 500, static_cast<std::int32_t>(content.size()), 0, 128, 0, 0,
                   -1, 100, 100, 0, 0, content.c_str());
    std::int32_t area, sizeA, sizeB;
    EXPECT_EQ(blyCursorCheckSelectObject(form, 2000, 250, &area, &sizeA, &sizeB), 101);
    EXPECT_EQ(sizeA, 1000);
    EXPECT_EQ(sizeB, 1000);
    EXPECT_EQ(blyCursorCheckSelectObject(form, 1500, 250, &area, &sizeA, &sizeB), kHitInside);
}

TEST(Hit, FindsFieldsByNameAndPlace) {
    TestForm form;
    form.addField(0, 0, "Total");
    form.addField(100, 100, "Tot");
    std::int32_t kind = 0;
    std::int32_t index = 0;
    EXPECT_EQ(blyFieldGetObjectInfo(form, "Tot", &kind, &index), BLY_DATA);
    EXPECT_EQ(index, 1);
    EXPECT_EQ(blyFieldGetObjectInfo(form, "To", &kind, &index), -1);
    kind = 0;
    EXPECT_EQ(blyLibCursorGetObjectInfo(form, 200, 200, &kind, &index), BLY_DATA);
    EXPECT_EQ(index, 0);
    EXPECT_EQ(blyLibCursorGetObjectInfo(form, 200, 200, &kind, &index), BLY_DATA);
    EXPECT_EQ(index, 1);
    EXPECT_EQ(blyLibCursorGetObjectInfo(form, 200, 200, &kind, &index), -1);

    form.selectAll();
    blyObjectsGroup(form, 1);
    EXPECT_EQ(blyFieldGetObjectInfo(form, "Total", &kind, &index), BLY_DATA);
    EXPECT_EQ(index, 100000);
}

}  // namespace
}  // namespace ox
