// The parts of a selected object that the mouse can hold: codes of blyCursorCheckSelectObject.
#pragma once

namespace designer {

enum HitPart : int {
    kNothing = 0,
    kTopLeft = 1,
    kBottomLeft = 2,
    kBottomRight = 3,
    kTopRight = 4,
    kTop = 9,
    kBottom = 10,
    kLeft = 11,
    kRight = 12,
    kInside = 13,
    kLineStart = 21,
    kLineEnd = 22,
    kOnLine = 23,
    kEllipse = 31,
    kEllipseOutline = 32,
    kArcStart = 41,
    kArcEnd = 42,
    kFirstPoint = 51,
    kMiddlePoint = 52,
    kLastPoint = 53,
    kPolygonEdge = 54,
    kInPolygon = 55,
    kGridLine = 100,  // + the number of the cell before it, to 148
    kLastGridLine = 148,
};

constexpr bool isCorner(int part) {
    return part >= kTopLeft && part <= kTopRight;
}
constexpr bool isPolygonPoint(int part) {
    return part >= kFirstPoint && part <= kLastPoint;
}
// Holding it moves the whole object.
constexpr bool isWhole(int part) {
    return part == kInside || part == kOnLine || part == kEllipse || part == kEllipseOutline ||
           part == kPolygonEdge || part == kInPolygon;
}

}  // namespace designer
