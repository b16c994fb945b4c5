/*
 * Pins the numbers of the colour models and of the light on bevels. Some tests hold single results
 * to the exact value, one sweeps a grid of colours through HLS and back, and the last checks the
 * shade tables themselves.
 */
#include "engine/paint/colour.h"

#include <gtest/gtest.h>

#include "engine/paint/shade_tables.h"

namespace ox {
namespace {

using platform::RGB;

TEST(Colour, HlsHasItsOwnRounding) {
    const Hls red = rgbToHls(RGB(255, 0, 0));
    EXPECT_EQ(red.hue, 0);
    EXPECT_EQ(red.lightness, 128);
    EXPECT_EQ(red.saturation, 255);
    // Lightness is rounded up, (255 + 0 + 1) / 2 = 128, so even pure red gains 1 in green and blue
    // on its way back.
    EXPECT_EQ(hlsToRgb(red), RGB(255, 1, 1));
    EXPECT_EQ(rgbToHls(RGB(255, 255, 255)).hue, 170);
}

TEST(Colour, HlsComesBackToTheColour) {
    // 255 is 17 steps of 15, so the grid takes in black, white and the pure colours.
    for (std::uint32_t r = 0; r < 256; r += 15)
        for (std::uint32_t g = 0; g < 256; g += 15)
            for (std::uint32_t b = 0; b < 256; b += 15) {
                const auto back = hlsToRgb(rgbToHls(RGB(r, g, b)));
                EXPECT_NEAR(platform::GetRValue(back), r, 7);
                EXPECT_NEAR(platform::GetGValue(back), g, 7);
                EXPECT_NEAR(platform::GetBValue(back), b, 7);
            }
}

TEST(Colour, BrightnessAsSeen) {
    EXPECT_EQ(perceivedBrightness(RGB(255, 255, 255)), 255);
    EXPECT_EQ(perceivedBrightness(RGB(0, 0, 255)), 140);
    EXPECT_EQ(perceivedBrightness(RGB(255, 255, 0)), 99);
    EXPECT_EQ(flatShade(255), 243);
}

TEST(Colour, BevelsAreLitFromTheUpperLeft) {
    struct Case {
        int direction, depth, shade;
    };
    // Flat is 243 here. Half the depth lies about halfway to it: facing right, 128 becomes 186.
    for (auto [direction, depth, shade] : {Case{0, 50, 255},
                                           {270, 50, 255},
                                           {90, 50, 128},
                                           {180, 50, 106},
                                           {90, 25, 186},
                                           {180, 25, 173}})
        EXPECT_EQ(bevelShade(-6, direction, 255, depth), shade) << direction << " at " << depth;
    // Without depth the direction must not matter.
    for (int direction = 0; direction < 360; ++direction)
        EXPECT_EQ(bevelShade(-6, direction, 200, 0), flatShade(200));
}

TEST(Colour, LightNeverGrowsAwayFromItsSource) {
    // Equal neighbours pass.
    for (const ShadeTable& table : shadeTables())
        for (int column = 0; column < kShadeColumns; ++column)
            for (int row = 1; row < 33; ++row)
                EXPECT_LE(table[row][column], table[row - 1][column]) << row << ", " << column;
}

}  // namespace
}  // namespace ox
