// Places on the canvas and in the form. Form places are twips at 100 % from the corner of the
// drawing area; zoomed ones are twips of the page as it is shown; 15 twips are a logical pixel.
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

QPoint clamped(QPoint place, QSize cell);
bool isOutside(const Corners& box, QSize cell);

// Fields are not drawn beyond the page: cuts and moves the frame.
QRect movedInside(QRect frame, QSize limit);

}  // namespace designer
