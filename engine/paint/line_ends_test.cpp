#include "engine/paint/line_ends.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace ox {
namespace {

using Points = std::vector<platform::POINT>;

bool same(const Points& a, const Points& b) {
    return std::ranges::equal(a, b, [](auto p, auto q) { return p.x == q.x && p.y == q.y; });
}

TEST(LineEnds, HaveTheirStoredShapes) {
    // Of a line of one pixel (base 5) and of one of two (base 6), which has an even width.
    EXPECT_TRUE(
        same(lineEndShape(false, 0, 1, 5, 5, 1, false), {{0, 0}, {-3, 7}, {3, 7}, {0, 0}, {0, 6}}));
    EXPECT_TRUE(
        same(lineEndShape(true, 0, 1, 5, 6, 2, true), {{-1, 0}, {-4, 8}, {3, 8}, {0, 0}, {-1, 7}}));
    EXPECT_TRUE(same(lineEndShape(false, 0, 4, 1, 5, 1, false),
                     {{0, -2}, {-2, 0}, {0, 3}, {2, 0}, {0, -2}, {0, 0}}));
    const Points circle = lineEndShape(false, 0, 5, 5, 32, 1, false);
    EXPECT_TRUE(same({circle.begin(), circle.begin() + 2}, {{-25, -25}, {25, 25}}));
    EXPECT_TRUE(same({circle.back()}, {{0, 0}}));
    for (const int unknown : {0, 6})
        EXPECT_TRUE(same(lineEndShape(false, 0, unknown, 5, 5, 1, false), {{0, 0}}));
    // A square cap starts later, a flat one earlier.
    EXPECT_GT(lineEndShape(false, 1, 2, 5, 32, 4, false).back().y,
              lineEndShape(false, 0, 2, 5, 32, 4, false).back().y);
    EXPECT_LT(lineEndShape(false, 2, 3, 5, 32, 4, false).back().y,
              lineEndShape(false, 0, 3, 5, 32, 4, false).back().y);
}

}  // namespace
}  // namespace ox
