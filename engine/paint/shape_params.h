// A shape as the page and its effects draw it: of a form object or of a free drawing call.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/form/units.h"
#include "engine/paint/line_ends.h"
#include "platform/gdi.h"

namespace ox {

struct OutputContext;

enum class ShapeType { kLine, kRectangle, kEllipse, kArc, kPolygon };

struct ShapeParams {
    ShapeType type = ShapeType::kRectangle;
    // Places are page coordinates in twips. A line runs from the corner to the opposite one.
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::int32_t cornerRadius = 0;  // 0.01 mm
    std::int32_t radiusShare = 2;   // it is at most this part of a side
    std::int32_t cornerMask = 0;    // 1 top left, 2 top right, 4 bottom left, 8 bottom right
    std::int32_t arcMode = 0;       // 1 arc, 2 pie, 3 chord
    platform::POINT arcStart;
    platform::POINT arcEnd;
    std::vector<platform::POINT> points;  // of a polygon
    bool closed = false;
    std::int32_t curveKind = 1;  // 1 straight, else smooth

    std::int32_t lineWidth = 0;  // as object records store it
    std::int32_t lineStyle = 0;
    std::int32_t cap = 0;
    std::int32_t join = 0;
    LineEnds ends;  // of lines and open polygons
    std::int32_t fillStyle = 0;
    platform::COLORREF foreColour = 0;
    platform::COLORREF backColour = 0xFFFFFF;
    std::int32_t bkMode = platform::TRANSPARENT;
    // An ellipse without a pen ends a pixel before the outline that others draw around it.
    bool fillsEdge = false;

    bool isLine() const { return type == ShapeType::kLine; }
};

// Device pixels of a shape's pen; 0 is a line of one pixel.
std::int32_t shapePenWidth(const OutputContext&, const ShapeParams&);

// Around everything that is drawn of a shape, its pen and line ends included, in device pixels.
platform::RECT shapeExtent(const OutputContext&, const ShapeParams&);

// Draws the figure on context.view.targetDc with the pen and brush that are selected.
void drawShapeObject(OutputContext&, const ShapeParams&, const PageTransform&);

}  // namespace ox
