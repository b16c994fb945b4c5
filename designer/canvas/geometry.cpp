/*
 * Converts places between canvas and form and keeps points and frames within bounds.
 */
#include "designer/canvas/geometry.h"

#include <algorithm>
#include <cmath>

namespace designer {

int rounded(double value) {
    return static_cast<int>(std::nearbyint(value));
}

QPointF PageMap::toForm(QPointF canvas) const {
    // At zoom 200 and origin 3000, canvas place 500 gives 3500 * 100 / 200 = 1750, less the
    // margin.
    return (canvas + origin) * 100 / zoom - margin;
}

QPoint PageMap::toZoomed(QPoint form) const {
    const QPointF place = QPointF(form + margin) * zoom / 100;
    return {rounded(place.x()), rounded(place.y())};
}

QRect Corners::normalized() const {
    return {QPoint(std::min(from.x(), to.x()), std::min(from.y(), to.y())),
            QSize(std::abs(size().width()), std::abs(size().height()))};
}

QPoint clamped(QPoint place, QSize cell) {
    // A negative size counts as zero, as std::clamp needs ordered bounds.
    return {std::clamp(place.x(), 0, std::max(cell.width(), 0)),
            std::clamp(place.y(), 0, std::max(cell.height(), 0))};
}

bool isOutside(const Corners& box, QSize cell) {
    return clamped(box.from, cell) != box.from || clamped(box.to, cell) != box.to;
}

QRect movedInside(QRect frame, QSize limit) {
    const QSize size = frame.size().boundedTo(limit);
    // A frame 8000 wide at 5000 within 12000 moves to 4000.
    return {clamped(frame.topLeft(), limit - size), size};
}

}  // namespace designer
