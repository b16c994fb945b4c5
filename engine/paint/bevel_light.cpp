/*
 * Relights a pixel in place and keeps the result in a small table indexed by a hash, so that
 * repeated colours skip the way to HLS and back.
 */
#include "engine/paint/bevel_light.h"

#include <algorithm>

#include "engine/paint/colour.h"

namespace ox {

void BevelLight::apply(std::uint8_t* pixel, std::int32_t direction) {
    // The + 1 turns kFlat into 0 before the unsigned product.
    const std::size_t slot =
        (pixel[0] * 7 + pixel[1] * 31 + pixel[2] * 127 + std::size_t(direction + 1) * 3) %
        known_.size();
    Lit& lit = known_[slot];
    // Different colours can share a slot; the later one replaces the earlier. A fresh slot holds
    // direction -2, which no caller asks for.
    if (lit.direction != direction || !std::equal(lit.from.begin(), lit.from.end(), pixel)) {
        const platform::COLORREF colour = platform::RGB(pixel[2], pixel[1], pixel[0]);
        const std::int32_t brightness = perceivedBrightness(colour);
        Hls hls = rgbToHls(colour);
        hls.lightness = static_cast<std::int16_t>(
            direction == kFlat ? flatShade(brightness)
                               : bevelShade(-6, direction, brightness, depth_));
        const platform::COLORREF result = hlsToRgb(hls);
        std::copy_n(pixel, 3, lit.from.begin());
        lit.to = {platform::GetBValue(result), platform::GetGValue(result),
                  platform::GetRValue(result)};
        lit.direction = direction;
    }
    std::ranges::copy(lit.to, pixel);
}

}  // namespace ox
