// Rectangles of pixels: right and bottom are the first column and row outside.
#pragma once

#include <algorithm>
#include <span>

#include "platform/types.h"

namespace platform::inline oxlayer {

constexpr std::int32_t widthOf(const RECT& r) {
    return r.right - r.left;
}
constexpr std::int32_t heightOf(const RECT& r) {
    return r.bottom - r.top;
}
constexpr std::int64_t areaOf(const RECT& r) {
    return std::int64_t{widthOf(r)} * heightOf(r);
}
constexpr bool isEmpty(const RECT& r) {
    return r.left >= r.right || r.top >= r.bottom;
}

constexpr bool operator==(const RECT& a, const RECT& b) {
    return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}

// Empty, with edges that may have passed each other, when the two do not meet.
constexpr RECT intersection(const RECT& a, const RECT& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}

// Around both. An empty one counts with its place, so start from a real one.
constexpr RECT united(const RECT& a, const RECT& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}
constexpr RECT united(const RECT& r, POINT p) {
    return united(r, RECT{p.x, p.y, p.x, p.y});
}

// Between the same corners, none of them passed.
constexpr RECT ordered(const RECT& r) {
    return {std::min(r.left, r.right), std::min(r.top, r.bottom), std::max(r.left, r.right),
            std::max(r.top, r.bottom)};
}

constexpr RECT grown(const RECT& r, std::int32_t x, std::int32_t y) {
    return {r.left - x, r.top - y, r.right + x, r.bottom + y};
}
constexpr RECT grown(const RECT& r, std::int32_t by) {
    return grown(r, by, by);
}

constexpr RECT moved(const RECT& r, POINT by) {
    return {r.left + by.x, r.top + by.y, r.right + by.x, r.bottom + by.y};
}

// From corners that lie inside both: their pixels belong to it.
constexpr RECT withEdges(const RECT& r) {
    return {r.left, r.top, r.right + 1, r.bottom + 1};
}

// The corners of what lies around the points, of which there is one at least; withEdges() makes it
// hold their pixels.
constexpr RECT cornersAround(std::span<const POINT> points) {
    RECT box{points[0].x, points[0].y, points[0].x, points[0].y};
    for (const POINT& p : points) box = united(box, p);
    return box;
}

}  // namespace platform::inline oxlayer
