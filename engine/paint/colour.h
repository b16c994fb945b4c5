// Colour models and the light on bevelled surfaces. Pure functions; every channel is 0 to 255.
#pragma once

#include <cstdint>

#include "platform/types.h"

namespace ox {

// The hue is a circle of 255 steps: red 0, green 85, blue 170. Greys have saturation 0 and hue 170.
struct Hls {
    std::int16_t hue = 0;
    std::int16_t lightness = 0;
    std::int16_t saturation = 0;
};
Hls rgbToHls(platform::COLORREF colour);
platform::COLORREF hlsToRgb(Hls colour);

// Of a pixel as blue, green and red.
constexpr std::uint8_t greyOf(const std::uint8_t* pixel) {
    return static_cast<std::uint8_t>((pixel[0] * 114 + pixel[1] * 587 + pixel[2] * 299) / 1000);
}

constexpr platform::COLORREF greyOf(platform::COLORREF colour) {
    const std::uint8_t pixel[] = {platform::GetBValue(colour), platform::GetGValue(colour),
                                  platform::GetRValue(colour)};
    return platform::COLORREF{greyOf(pixel)} * 0x010101;
}

std::int32_t perceivedBrightness(platform::COLORREF colour);
// The brightness of a flat surface.
std::int32_t flatShade(std::int32_t brightness);
// The brightness of a surface that faces a direction (degrees: 0 up, 90 right, 180 down, 270 left).
// The light falls from the upper left with an angle offset of -6, from the lower right with 174.
// Depth is 0 to 50.
std::int32_t bevelShade(std::int32_t angleOffset, std::int32_t direction, std::int32_t brightness,
                        std::int32_t depth);

}  // namespace ox
