/*
 * Converts colours between RGB and HLS on scales of 0 to 255 and works out how light a surface
 * appears under the bevel light. perceivedBrightness gives the value that flatShade and bevelShade
 * start from; both read tables by percent of brightness and interpolate, bevelShade also by angle
 * and depth. BevelLight puts their result in place of the lightness before the colour goes back
 * through hlsToRgb.
 */
#include "engine/paint/colour.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/paint/shade_tables.h"

namespace ox {

using platform::COLORREF;

Hls rgbToHls(COLORREF colour) {
    const int red = platform::GetRValue(colour);
    const int green = platform::GetGValue(colour);
    const int blue = platform::GetBValue(colour);
    const int high = std::max({red, green, blue});
    const int low = std::min({red, green, blue});
    const int sum = high + low;
    const int lightness = (sum * 255 + 255) / 510;
    // Grey has no hue, and range would be a divisor of 0 below.
    if (high == low) return {170, static_cast<std::int16_t>(lightness), 0};

    const int range = high - low;
    const int divisor = lightness <= 127 ? sum : 510 - sum;
    const int saturation = (range * 255 + divisor / 2) / divisor;
    // A sixth of the hue circle is 42 wide: RGB(255, 128, 0) has distances 42 for blue and 21 for
    // green, so hue 21, with lightness 128 and saturation 255.
    const auto distance = [&](int channel) { return ((high - channel) * 42 + range / 2) / range; };
    int hue;
    if (red == high)
        hue = distance(blue) - distance(green);
    else if (green == high)
        hue = 85 + distance(red) - distance(blue);
    else
        hue = 170 + distance(green) - distance(red);
    if (hue < 0) hue += 255;
    if (hue >= 256) hue -= 255;
    return {static_cast<std::int16_t>(hue), static_cast<std::int16_t>(lightness),
            static_cast<std::int16_t>(saturation)};
}

namespace {

int hueToChannel(int m1, int m2, int hue) {
    if (hue < 0) hue += 255;
    if (hue > 255) hue -= 255;
    // Over the circle a channel climbs from m1 to m2, stays there, falls again until 170 and rests
    // at m1.
    if (hue < 42) return m1 + ((m2 - m1) * hue + 21) / 42;
    if (hue < 127) return m2;
    if (hue < 170) return m1 + ((m2 - m1) * (170 - hue) + 21) / 42;
    return m1;
}

std::uint32_t channel(int value) {
    return static_cast<std::uint32_t>(std::clamp(value, 0, 255));
}

}  // namespace

COLORREF hlsToRgb(Hls colour) {
    const int l = colour.lightness;
    const int s = colour.saturation;
    if (s == 0) return platform::RGB(channel(l), channel(l), channel(l));
    // m2 is the level of the strongest channel, m1 that of the weakest. Hue 21, lightness 128 and
    // saturation 255 give 255 and 1, hence RGB(255, 128, 1).
    const int m2 = l < 128 ? (l * (255 + s) + 127) / 255 : l + s - (l * s + 127) / 255;
    const int m1 = 2 * l - m2;
    const auto part = [&](int hue) {
        return channel((hueToChannel(m1, m2, hue) * 255 + 127) / 255);
    };
    return platform::RGB(part(colour.hue + 85), part(colour.hue), part(colour.hue - 85));
}

std::int32_t perceivedBrightness(COLORREF colour) {
    const int red = platform::GetRValue(colour);
    const int green = platform::GetGValue(colour);
    const int blue = platform::GetBValue(colour);
    // The weights add up to 1.2, so white passes 255 and is capped at the end; pure red gives 89.
    const int value = static_cast<int>(red * 0.35 + green * 0.30 + blue * 0.55);
    double factor = 1;
    if (red && green && blue)
        factor = 0.84;
    else if (red && green)
        factor = 0.6;
    else if ((green && blue) || (red && blue))
        factor = 0.8;
    return std::min(static_cast<int>(value * factor), 255);
}

namespace {

// Raises the contrast of a table entry.
double expandShadeValue(double entry) {
    return 75 + (entry - 75) * 1.2;
}

// Direction 0 to 359 degrees from the light; the result is on the scale of the brightness.
double shadeTableLookup(int angle, int brightness, const ShadeTable& table) {
    // Both sides of the light are alike: 270 reads as 90.
    if (angle > 180) angle = 360 - angle;
    // Brightness 140 is 54 percent: column 5, and 125 / 255 of the way to column 6. At a full 100
    // percent column 10 is read alone.
    const int percent = static_cast<int>(brightness / 2.55);
    const int column = percent / 10;
    const bool between = percent % 10 != 0;
    const int nextColumn = between ? column + 1 : column;
    const double f = between ? (brightness * 10 % 255) / 255.0 : 0;

    // Rows lie 5.625 degrees apart, so 90 degrees is row 16. At 180 degrees row 32 stands alone,
    // as no angle lies beyond it.
    const int row = angle == 180 ? 32 : static_cast<int>(angle / 5.625);
    const int nextRow = angle == 180 ? 32 : row + 1;
    const double g = angle == 180 ? 0 : (angle * 1000 % 5625) / 5625.0;

    const auto across = [&](int r) {
        const double left = expandShadeValue(table[r][column]);
        return left + (expandShadeValue(table[r][nextColumn]) - left) * f;
    };
    const double upper = across(row);
    return (upper + g * (across(nextRow) - upper)) * 2.55;
}

// The raised contrast can leave the range: an entry of 100 becomes 105, which arrives here as
// about 267.
std::int32_t rounded(double shade) {
    return std::clamp(static_cast<int>(shade + 0.5), 0, 255);
}

}  // namespace

std::int32_t flatShade(std::int32_t brightness) {
    const int b = std::clamp(brightness, 0, 255);
    const int percent = b * 100 / 255;
    const int column = percent / 10;
    double shade = expandShadeValue(kFlatShades[column]);
    if (percent % 10 != 0)
        shade += (expandShadeValue(kFlatShades[column + 1]) - shade) * ((b * 10 % 255) / 255.0);
    return rounded(shade * 2.55);
}

std::int32_t bevelShade(std::int32_t angleOffset, std::int32_t direction, std::int32_t brightness,
                        std::int32_t depth) {
    // The light comes from 315 degrees, which the 45 turns into angle 0.
    int angle = direction + angleOffset + 45;
    if (angle >= 360) angle -= 360;
    if (angle < 0) angle += 360;
    const int b = std::clamp(brightness, 0, 255);
    const int position = std::clamp(depth, 0, 50) * 2;

    const auto& positions = kShadePositions;
    // Needs ascending positions from 0 to at least 100: then above is never the end, and a
    // position below it exists unless the match is exact.
    const auto above = std::lower_bound(positions.begin(), positions.end(), position);
    const auto upper = static_cast<std::size_t>(above - positions.begin());
    const double s2 = shadeTableLookup(angle, b, shadeTables()[upper]);
    if (*above == position) return rounded(s2);
    const double s1 = shadeTableLookup(angle, b, shadeTables()[upper - 1]);
    // Depth 15 is position 30; between tables at 20 and 40 it would weigh both by one half.
    const double weight =
        double(position - positions[upper - 1]) / (positions[upper] - positions[upper - 1]);
    return rounded(s1 + (s2 - s1) * weight);
}

}  // namespace ox
