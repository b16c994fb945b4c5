// Places on the canvas and in the form, and what they snap to. Form places are twips at 100 % from
// the corner of the drawing area; zoomed ones are twips of the page as it is shown; 15 twips are a
// logical pixel.
#pragma once

#include <QPoint>
#include <QPointF>
#include <QRect>
#include <QSize>

namespace designer {

// To the nearest number, halves to the even one.
int rounded(double value);

struct PageMap {
    int zoom = 100;
    QPoint origin;  // of the canvas on the zoomed page
    QPoint margin;  // none on forms of variable length

    QPointF toForm(QPointF canvas) const;
    QPoint toZoomed(QPoint form) const;
    QPoint toCanvas(QPoint form) const { return toZoomed(form) - origin; }
};

// A box by its corners. Those of a line are its ends in their order.
struct Corners {
    QPoint from;
    QPoint to;

    QSize size() const { return {to.x() - from.x(), to.y() - from.y()}; }
    QRect normalized() const;
    bool operator==(const Corners&) const = default;
};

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

QPoint clamped(QPoint place, QSize cell);
bool isOutside(const Corners& box, QSize cell);

// Fields are not drawn beyond the page: cuts and moves the frame.
QRect movedInside(QRect frame, QSize limit);

}  // namespace designer
