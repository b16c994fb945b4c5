#include "designer/canvas/geometry.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace designer {
namespace {

int snapped(double place, int pitch) {
    if (pitch < 1) return rounded(place);
    const auto hundredths = static_cast<std::int64_t>(std::nearbyint(place * 100 + pitch / 2.0));
    return rounded(static_cast<double>(hundredths / pitch * pitch) / 100);
}

}  // namespace

int rounded(double value) {
    return static_cast<int>(std::nearbyint(value));
}

QPointF PageMap::toForm(QPointF canvas) const {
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

int Snapping::x(double place) const {
    return snapped(place, pitch.width());
}

int Snapping::y(double place) const {
    return snapped(place, pitch.height());
}

QPoint Snapping::place(QPointF place) const {
    return on() ? nearest(place) : QPoint(rounded(place.x()), rounded(place.y()));
}

Corners Snapping::box(QPoint at, QSize size) const {
    const QPoint from = place(at);
    const QPoint to = from + QPoint(size.width(), size.height());
    return {from, mode > 3 ? nearest(to) : to};
}

QPoint clamped(QPoint place, QSize cell) {
    return {std::clamp(place.x(), 0, std::max(cell.width(), 0)),
            std::clamp(place.y(), 0, std::max(cell.height(), 0))};
}

bool isOutside(const Corners& box, QSize cell) {
    return clamped(box.from, cell) != box.from || clamped(box.to, cell) != box.to;
}

QRect movedInside(QRect frame, QSize limit) {
    const QSize size = frame.size().boundedTo(limit);
    return {clamped(frame.topLeft(), limit - size), size};
}

}  // namespace designer
