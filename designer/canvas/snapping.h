// Where on the canvas grid an object snaps while the user draws or drags it. Several that are moved
// together snap in the editing library: designer-engine/canvas_grid.h.
#pragma once

#include "designer/canvas/geometry.h"
#include "designer/document/document.h"

namespace designer {

struct Snapping {
    int mode = 1;  // 1 none, 2 and 3 places, 4 also the far edges
    QSize pitch;   // 0.01 twip

    bool on() const { return mode > 1; }
    // The nearest line of the canvas grid, whatever the mode. A pitch below 1 leaves the place.
    int x(double place) const;
    int y(double place) const;
    QPoint nearest(QPointF place) const { return {x(place.x()), y(place.y())}; }
    // By the mode.
    QPoint place(QPointF place) const;
    Corners box(QPoint at, QSize size) const;
};

// As the user has chosen it for this page.
Snapping snappingOf(const Document& document);

}  // namespace designer
