/*
 * Checks the gradient curve directly, and the patterns by reading single pixels of them. The
 * helper asks a pattern for one pixel and turns it into a COLORREF, so the tests can compare
 * colours at chosen places of the box. They cover the curve, the direction of the styles and
 * variants, the role of lightness, and sizes and numbers at or beyond the limits.
 */
#include "engine/paint/gradient.h"
#include "platform/gdi.h"

#include <gtest/gtest.h>

namespace ox {
namespace {

constexpr platform::COLORREF kRed = 0x0000FF;
constexpr platform::COLORREF kBlue = 0xFF0000;

// Coordinates are wrapped by the pattern's own size, because style 101 gives a single column and
// 102 a single row. The box must have a size that yields a pattern, or the remainder would divide
// by zero.
platform::COLORREF at(const GradientSettings& settings, int width, int height, int x, int y) {
    const platform::PatternRows pattern = gradientPattern(settings, width, height);
    std::uint32_t pixel = 0;
    pattern.paint(x % pattern.width, y % pattern.height, {&pixel, 1});
    // The pattern keeps red in bits 16 to 23, while a COLORREF has it in the low byte, so the
    // channels are taken apart and packed again.
    return platform::RGB(pixel >> 16 & 0xFF, pixel >> 8 & 0xFF, pixel & 0xFF);
}

TEST(Gradient, StepsFollowTheCurve) {
    EXPECT_EQ(gradientStep(0, 255, 1, 301), 3);
    // Halfway, an even slope would give 127; the rising curve is already at 187.
    EXPECT_EQ(gradientStep(0, 255, 150, 301), 187);
    EXPECT_EQ(gradientStep(255, 0, 300, 301), 0);
    EXPECT_EQ(gradientStep(0, 255, 0, 1), 255);
}

TEST(Gradient, EachKindRunsFromStartToEnd) {
    struct Case {
        int style, variant, startX, startY, endX, endY;
    };
    for (auto [style, variant, startX, startY, endX, endY] : {Case{101, 1, 5, 0, 5, 99},
                                                              {101, 2, 5, 99, 5, 0},
                                                              {101, 3, 5, 99, 5, 49},
                                                              {102, 1, 0, 5, 99, 5},
                                                              {102, 4, 49, 5, 0, 5},
                                                              {103, 1, 0, 0, 99, 99},
                                                              {104, 1, 99, 0, 0, 99},
                                                              {105, 1, 0, 0, 99, 50},
                                                              {105, 2, 99, 0, 0, 50},
                                                              {105, 3, 0, 99, 50, 0},
                                                              {105, 4, 99, 99, 50, 0},
                                                              {106, 1, 50, 50, 99, 50},
                                                              {106, 2, 0, 50, 50, 50},
                                                              {107, 1, 50, 50, 0, 0}}) {
        // From red to blue the blue channel rises from 0 to 255, so it alone tells how far the
        // gradient has come.
        const GradientSettings settings{2, kRed, kBlue, 0, style, variant};
        EXPECT_LE(platform::GetBValue(at(settings, 100, 100, startX, startY)), 8)
            << style << "/" << variant;
        EXPECT_GE(platform::GetBValue(at(settings, 100, 100, endX, endY)), 247)
            << style << "/" << variant;
    }
}

TEST(Gradient, LightnessMakesTheEndOfOneColour) {
    GradientSettings settings{1, platform::RGB(100, 150, 200), 0, 50, 101, 1};
    EXPECT_EQ(at(settings, 1, 100, 0, 99), settings.colour1);
    settings.lightness = 0;
    EXPECT_EQ(at(settings, 1, 100, 0, 99), 0u);
    settings.lightness = 100;
    EXPECT_EQ(at(settings, 1, 100, 0, 99), 0xFFFFFFu);
}

TEST(Gradient, OddAndEmptyBoxesAreSafe) {
    for (int style = 101; style <= 108; ++style)
        for (int variant = 0; variant <= 5; ++variant) {
            // Both colours have no green, so a green above 0 would be no blend of them.
            const GradientSettings settings{2, kRed, kBlue, 0, style, variant};
            for (auto [w, h] : {std::pair{1, 1}, {3, 7}, {2, 1}})
                for (int i = 0; i < w * h; ++i)
                    EXPECT_EQ(platform::GetGValue(at(settings, w, h, i % w, i / w)), 0);
            EXPECT_FALSE(gradientPattern(settings, 0, 5).paint);
        }
}

}  // namespace
}  // namespace ox
