// What holding a part of the selected object does.
#pragma once

#include "designer-engine/hit_code.h"

namespace designer {

using enum ox::HitCode;

constexpr bool isCorner(int part) {
    return part >= kHitTopLeft && part <= kHitTopRight;
}
constexpr bool isPolygonPoint(int part) {
    return part >= kHitFirstPoint && part <= kHitLastPoint;
}
// It moves the whole object.
constexpr bool isWhole(int part) {
    return part == kHitInside || part == kHitLine || part == kHitEllipse ||
           part == kHitEllipseOutline || part == kHitPolygonEdge || part == kHitPolygon;
}

}  // namespace designer
