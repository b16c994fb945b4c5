// Objects that are drawn with the mouse.
#pragma once

#include <optional>

#include "designer/canvas/geometry.h"
#include "designer/document/document.h"

namespace designer {

// The object of this kind that a drag from one corner to the other makes; it is not in the form
// yet. None: lines and shapes need an extent, others get a size when they have none.
std::optional<ObjectRecord> drawnObject(Document& document, ObjectKind kind, const Corners& drawn);

// Into the form, where it becomes the selection. False, and the user was told: there is none.
bool makeObject(Document& document, const ObjectRecord& object);

// Points of a polygon, of which two in a row are never the same.
bool makePolygon(Document& document, const QList<QPoint>& points);
// The same as a line that the library can draw.
void pushPoints(std::int32_t form, const QList<QPoint>& points, int straight, int closed);

}  // namespace designer
