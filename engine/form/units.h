// Lengths and places of forms, of the runtime interface and of devices. Every division truncates
// toward zero and their order is part of the result: do not fold them.
#pragma once

#include <algorithm>
#include <cstdint>

#include "platform/types.h"

namespace ox {

constexpr std::int32_t twipsToTenthMm(std::int32_t twips) {
    return static_cast<std::int32_t>((twips * 254.0 + 253.0) / 1440.0);
}
constexpr std::int32_t twipsToHundredthMm(std::int32_t twips) {
    return static_cast<std::int32_t>(std::int64_t{twips} * 1764 / 1000);
}
constexpr std::int32_t hundredthMmToTwips(std::int64_t value) {
    return static_cast<std::int32_t>(value * 1000 / 1763);
}
constexpr std::int32_t twipsToPixels(std::int32_t twips, std::int32_t dpi) {
    return static_cast<std::int32_t>(std::int64_t{twips} * dpi / 1440);
}
// A caller's place or length in 0.01 mm. What lies farther away than 20 m is beyond every page;
// this keeps all that is computed from it within 32 bits.
constexpr std::int32_t nearPage(std::int32_t hundredthMm) {
    constexpr std::int32_t kFar = 2'000'000;
    return std::clamp(hundredthMm, -kFar, kFar);
}
// The same for a place or length of a form, in twips: some 176 metres. Drawing adds places and
// scales them to pixels in 32 bits.
constexpr std::int32_t nearForm(std::int64_t twips) {
    constexpr std::int64_t kFar = 10'000'000;
    return static_cast<std::int32_t>(std::clamp(twips, -kFar, kFar));
}

// Finer than any device: a pixel of a thousandth of a millimetre.
constexpr std::int32_t kFinestDpi = 25400;

// 0 without a resolution.
constexpr std::int32_t hundredthMmToPixels(std::int32_t value, std::int32_t dpi) {
    constexpr std::int32_t kScale = 2'540'000;  // callers ask for hundredths of a pixel as well
    if (dpi <= 0) return 0;
    return static_cast<std::int32_t>(std::int64_t{value} * 1000 / (kScale / std::min(dpi, kScale)));
}
// Rounded up by half a pixel's length: one pixel of 96 dpi is 0.39 mm.
constexpr std::int32_t pixelsToHundredthMm(std::int32_t pixels, std::int32_t dpi) {
    return dpi == 0 ? 0 : static_cast<std::int32_t>((std::int64_t{pixels} * 2540 + 1270) / dpi);
}

// Form coordinates to device pixels. A far corner is converted as a point of its own, never as
// origin + converted width.
struct PageTransform {
    std::int32_t printOffsetX = 0;  // twips, before the zoom
    std::int32_t printOffsetY = 0;
    std::int32_t scrollX = 0;  // twips at the zoom
    std::int32_t scrollY = 0;
    std::int32_t originX = 0;
    std::int32_t originY = 0;
    std::int32_t zoom = 100;
    std::int32_t dpi = 96;
    std::int32_t cornerX = 0;  // device pixels, subtracted last: for pictures of a part of the page
    std::int32_t cornerY = 0;

    constexpr std::int32_t x(std::int64_t twips) const {
        const std::int64_t zoomed = (twips + printOffsetX) * zoom / 100;
        return nearPixel((zoomed - scrollX + originX) * dpi / 1440 - cornerX);
    }
    constexpr std::int32_t y(std::int64_t twips) const {
        const std::int64_t zoomed = (twips + printOffsetY) * zoom / 100;
        return nearPixel((zoomed - scrollY + originY) * dpi / 1440 - cornerY);
    }
    constexpr platform::POINT point(std::int32_t xTwips, std::int32_t yTwips) const {
        return {x(xTwips), y(yTwips)};
    }
    constexpr platform::RECT box(std::int32_t left, std::int32_t top, std::int32_t width,
                                 std::int32_t height) const {
        return {x(left), y(top), x(std::int64_t{left} + width), y(std::int64_t{top} + height)};
    }
    template <class Record>
    constexpr platform::RECT box(const Record& record) const {
        return box(record.sx, record.sy, record.width, record.height);
    }

  private:
    // Places far off any page, which damaged forms have, stay where sizes can be reckoned with.
    static constexpr std::int32_t nearPixel(std::int64_t pixel) {
        constexpr std::int64_t kFar = 1 << 28;
        return static_cast<std::int32_t>(std::clamp(pixel, -kFar, kFar));
    }
};

}  // namespace ox
