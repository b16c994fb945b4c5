// Points of figures that are drawn or edited: where they snap to.
#include "designer-engine/polygon_points.h"

#include <gtest/gtest.h>

#include "designer-engine/test_form.h"

namespace ox {
namespace {

TEST(FigurePoints, SnapToTheGrid) {
    const TestForm form;
    blyPutFormInfo(form, 5, 1, 11906, 16838, 11000, 16000, 0, 0, 14400, 10000, 1, 1, "", "", 0, 0,
                   0, 0, 0, 0, 0, "");  // 144 and 100 twips
    std::int32_t index = 0;
    for (const auto& [x, y] : {std::pair{0, 0}, {70, 149}, {72, 150}, {-72, -49}, {-71, -50}})
        ASSERT_EQ(blyPushPolygonPoint(form, x, y, index++, 1, 0), 0);
    ASSERT_EQ(blyPolygonGridAttach(form), 0);
    EXPECT_EQ(form.document().designer.polygon.points,
              (std::vector<platform::POINT>{{0, 100}, {144, 200}, {-144, 0}, {0, -100}}));
}

// The ends of an arc lie on its ellipse, in the direction where they were pulled to.
TEST(FigurePoints, SnapToAnEllipse) {
    struct Case {
        std::int32_t snap;
        platform::POINT pulled, end;
    };
    for (const auto& [snap, pulled, end] :
         {Case{0, {500, 0}, {500, 0}}, Case{0, {1000, 300}, {1000, 300}},
          Case{0, {500, 2000}, {500, 600}}, Case{0, {-900, 300}, {0, 300}},
          Case{1, {1000, 290}, {1000, 300}}, Case{1, {520, 0}, {500, 0}}}) {
        std::int32_t x = pulled.x, y = pulled.y;
        EXPECT_EQ(blyArcGridAttach(snap, 7000, 8000, 1000, 600, &x, &y), 0);
        EXPECT_NEAR(x, end.x, 1);  // places are cut to whole twips
        EXPECT_NEAR(y, end.y, 1);
    }
}

}  // namespace
}  // namespace ox
