// The outline that follows the mouse. It is inverted over the canvas while that is shown and taken
// away again, so the picture below never changes.
#pragma once

#include <cstdint>

#include "designer/canvas/geometry.h"

namespace designer {

struct RubberBand {
    enum class Shape {
        kNone,
        kSelection,  // a dotted box
        kBox,
        kLine,
        kEllipse,
        kArc,
        kPolygon,  // the points in the library's buffer
    };
    Shape shape = Shape::kNone;
    Corners box;
    Corners arc;  // its start and end

    bool operator==(const RubberBand&) const = default;
};

// On the canvas of the view, for the second time: away. width: pixels.
void invertBand(std::int32_t form, const RubberBand& band, int width);

}  // namespace designer
