// The parts of an object that the mouse can hold: results of blyCursorCheckSelectObject.
#pragma once

#include <cstdint>

namespace ox {

enum HitCode : std::int32_t {
    kHitNothing = 0,
    kHitTopLeft = 1,
    kHitBottomLeft = 2,
    kHitBottomRight = 3,
    kHitTopRight = 4,
    kHitTop = 9,
    kHitBottom = 10,
    kHitLeft = 11,
    kHitRight = 12,
    kHitInside = 13,
    kHitLineStart = 21,
    kHitLineEnd = 22,
    kHitLine = 23,
    kHitEllipse = 31,
    kHitEllipseOutline = 32,
    kHitArcStart = 41,
    kHitArcEnd = 42,
    kHitFirstPoint = 51,
    kHitMiddlePoint = 52,
    kHitLastPoint = 53,
    kHitPolygonEdge = 54,
    kHitPolygon = 55,
    kHitGridBorder = 100,  // + the number of the cell before it
    kHitLastGridBorder = 148,
};

}  // namespace ox
