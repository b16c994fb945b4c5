// One drag of the selection, from the press on a part of it to the release. Until it is stored, the
// form stays as it is.
#pragma once

#include <QPoint>
#include <QSize>
#include <cstdint>
#include <optional>

#include "designer/canvas/geometry.h"
#include "designer/canvas/hit_part.h"
#include "designer/canvas/rubber_band.h"
#include "designer/canvas/snapping.h"
#include "designer/document/document.h"

namespace designer {

// What of the selection lies under a place.
struct Hit {
    int part = kHitNothing;
    int gridLine = -1;  // of kHitGridBorder: the cell before it
    // Of a grid: the cells beside that line, or else the last and the first one.
    int cellBefore = 0;
    int cellAfter = 0;
};
Hit hitSelection(const Document& document, QPoint place);

class Drag {
  public:
    Drag(Document& document, const Hit& hit, QPoint press);

    // A line end with this on moves level or upright only.
    QPoint straightened(QPoint place) const;
    bool isLine() const { return object_.kind == ObjectKind::kLine; }
    bool isLineEnd() const { return hit_.part == kHitLineStart || hit_.part == kHitLineEnd; }

    // False, and everything stays as it was: the object would leave the page, be empty or, for a
    // grid, lose a cell.
    bool follow(QPoint place, QPoint snapped);

    RubberBand band() const;
    int part() const { return hit_.part; }
    const Corners& box() const { return shape_.box; }

    // As Document::edit.
    std::int32_t store();

  private:
    struct Shape {
        Corners box;
        Corners arc;    // its ends on the page
        QPoint place;   // of the polygon point or grid line that is held
        QPoint offset;  // of a polygon
    };
    std::optional<Shape> next(QPoint place, QPoint snapped) const;
    std::optional<Shape> nextPolygon(QPoint snapped);
    void placePolygon(const Shape& shape) const;
    void placeArc(Shape& shape) const;
    QPoint gridLine() const;
    bool losesCell(QPoint snapped) const;
    bool isEmpty(const Corners& box) const;

    std::int32_t storeSeveral();
    std::int32_t storePolygon();
    std::int32_t storeObject();
    void setArc(ObjectRecord& changed) const;
    bool setColumns(ObjectRecord& changed) const;

    Document& document_;
    const ObjectRecord object_;
    const Snapping snapping_;
    const QSize cell_;
    Hit hit_;
    const QPoint press_;
    Shape shape_;
};

}  // namespace designer
