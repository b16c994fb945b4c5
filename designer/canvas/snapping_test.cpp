/*
 * Checks the rounding to grid lines for single places and the effect of the modes on whole boxes.
 */
#include "designer/canvas/snapping.h"

#include <gtest/gtest.h>

namespace designer {
namespace {

TEST(Snapping, TakesTheNearestLine) {
    struct Case {
        int pitch, place, line;
    };
    // With pitch 28800 the lines are 288 twips apart: 143 falls back to 0, and 144, exactly
    // halfway, goes up. The last case has no pitch and keeps its place.
    for (const auto& [pitch, place, line] : {Case{5669, 100, 113},
                                             {5669, 567, 567},
                                             {5669, 0, 0},
                                             {28800, 143, 0},
                                             {28800, 144, 288},
                                             {5669, -4000, -3968},
                                             {5669, -28, 0},
                                             {0, 123, 123}})
        EXPECT_EQ((Snapping{2, {pitch, 1}}.x(place)), line) << place;
}

TEST(Snapping, OfBoxesFollowsTheMode) {
    // Mode 2 moves the box and keeps its size of 1000 by 500; mode 4 also takes the far corner
    // from 1113 to 1134, the twentieth line.
    for (auto [mode, box] : {std::pair{1, Corners{{103, 205}, {1103, 705}}},
                             {2, Corners{{113, 227}, {1113, 727}}},
                             {4, Corners{{113, 227}, {1134, 737}}}})
        EXPECT_EQ((Snapping{mode, {5669, 5669}}.box({103, 205}, {1000, 500})), box) << mode;
}

}  // namespace
}  // namespace designer
