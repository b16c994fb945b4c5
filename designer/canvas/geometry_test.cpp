/*
 * Checks the conversion of places, the scrolling of one axis, the step sizes and the direction in
 * which a drag scrolls, with worked numbers.
 */
#include "designer/canvas/geometry.h"

#include <gtest/gtest.h>

#include "designer/canvas/hit_part.h"
#include "designer/canvas/scrolling.h"

namespace designer {
namespace {

TEST(PageMap, GoesThereAndBack) {
    EXPECT_EQ((PageMap{100, {}, {567, 0}}.toForm({1000, 0}).x()), 433);
    EXPECT_EQ((PageMap{200, {3000, 0}, {}}.toForm({500, 0}).x()), 1750);
    // The sums with the margin, 4576 and 2000, give whole numbers at 75 %, so rounding cannot
    // spoil the way back.
    const PageMap map{75, {1500, 300}, {576, 283}};
    EXPECT_EQ(map.toForm(map.toCanvas({4000, 1717})), QPointF(4000, 1717));
}

TEST(ScrollAxis, MovesTheCanvasOrDrawsItAnew) {
    // The canvas holds the whole page: only the view moves, to 11905 - 8000 = 3905, and nothing is
    // drawn anew.
    ScrollAxis small{.frame = 8000, .page = 11905, .canvas = 11905};
    EXPECT_FALSE(small.scroll(kScrollRange));
    EXPECT_EQ(small.view, 3905);
    EXPECT_EQ(small.origin, 0);

    ScrollAxis large{.frame = 8000, .page = 23810, .canvas = 14286};
    EXPECT_TRUE(large.scroll(5000));
    EXPECT_EQ(large.view, 7905);
    EXPECT_EQ(large.origin, 7905);
    EXPECT_TRUE(large.scroll(4000));
    for (int value = 0; value <= kScrollRange; value += 37) {
        large.scroll(value);
        // Wherever the bar stands, the canvas must cover the visible frame and stay within the
        // page.
        EXPECT_LE(large.origin, large.view) << value;
        EXPECT_GE(large.origin + large.canvas, large.view + large.frame) << value;
        EXPECT_GE(large.origin, 0);
        EXPECT_LE(large.origin + large.canvas, large.page);
    }
    // A metre at 400 % is beyond 32 bits on the way.
    ScrollAxis huge{.frame = 8000, .page = 226772, .canvas = 14286};
    huge.scroll(kScrollRange);
    EXPECT_EQ(huge.view, 226772 - 8000);
}

TEST(Scrolling, StepsFollowPageAndZoom) {
    struct Case {
        int page, zoom, large, small;
    };
    // Steps shrink as the zoomed page grows: four times the zoom turns 2829 into 707. The last
    // case stops at 32767, where the proportion would give over 59000.
    for (const auto& [page, zoom, large, small] : {Case{11905, 100, 2829, 189},
                                                   {16837, 100, 2000, 133},
                                                   {11905, 400, 707, 47},
                                                   {5669, 10, 32767, 2184}}) {
        EXPECT_EQ(scrollSteps(page, zoom).page, large);
        EXPECT_EQ(scrollSteps(page, zoom).single, small);
    }
}

TEST(Scrolling, FollowsWhatIsDragged) {
    const QRect view(0, 0, 8000, 6000);
    struct Case {
        int part;
        Corners dragged;
        Direction direction;
    };
    // A point 300 from the left edge scrolls already, one 400 from the right does not. In a corner
    // a point goes up, a line end right. A box over both sides stays.
    for (const auto& [part, dragged, direction] :
         {Case{1, {{7600, 3000}, {0, 0}}, Direction::kNone},
          {1, {{8600, 3000}, {0, 0}}, Direction::kRight},
          {1, {{300, 3000}, {0, 0}}, Direction::kLeft},
          {1, {{300, 300}, {0, 0}}, Direction::kUp},
          {1, {{8100, 100}, {0, 0}}, Direction::kUp},
          {kHitLineStart, {{8100, 100}, {8100, 100}}, Direction::kRight},
          {kHitInside, {{7000, 1000}, {9000, 2000}}, Direction::kRight},
          {kHitInside, {{-2000, 1000}, {9000, 2000}}, Direction::kNone}})
        EXPECT_EQ(scrollDirection(part, dragged, view), direction) << part;
}

}  // namespace
}  // namespace designer
