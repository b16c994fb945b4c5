// What part of a shape lies under the mouse.
#pragma once

#include <cstdint>
#include <span>

#include "designer-engine/hit_code.h"
#include "designer-engine/objects.h"
#include "platform/types.h"

namespace ox {

// Twips around a line that still count as on it: the same distance on the screen at any zoom.
constexpr std::int32_t hitTolerance(std::int32_t zoom) {
    return zoom <= 100 ? 72 : 7200 / zoom;
}

struct HitTest {
    std::int64_t tolerance;
    std::int64_t x;
    std::int64_t y;

    bool inside(const Box& box) const;
    bool touches(const Box& box) const;  // inside or near its border
    std::int32_t box(const Box& box) const;
    std::int32_t line(platform::POINT from, platform::POINT to) const;
    std::int32_t ellipse(const Box& box) const;
    // Mode 1 arc, 2 pie, 3 chord; the ends are points of the page.
    std::int32_t arc(std::int32_t mode, const Box& box, platform::POINT start,
                     platform::POINT end) const;
    // grabbed gets the number of the point found, else -1.
    std::int32_t polygon(std::span<const platform::POINT> points, bool closed,
                         std::int32_t& grabbed) const;

  private:
    bool near(std::int64_t pointX, std::int64_t pointY) const;
    bool within(std::int64_t left, std::int64_t top, std::int64_t right, std::int64_t bottom) const;
    bool insidePolygon(std::span<const platform::POINT> points) const;
};

}  // namespace ox
