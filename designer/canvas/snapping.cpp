/*
 * Rounds places to the lines of the canvas grid. x() and y() do so in any mode, while place() and
 * box() first ask the mode.
 */
#include "designer/canvas/snapping.h"

#include <cmath>
#include <cstdint>

#include "designer/document/setting_keys.h"

namespace designer {
namespace {

int snapped(double place, int pitch) {
    if (pitch < 1) return rounded(place);
    // Counts in hundredths of a twip, as the pitch does: place 100 with pitch 5669 becomes 12834,
    // which holds two whole pitches, 11338, and so gives 113. 64 bits keep large places from
    // overflowing.
    const auto hundredths = static_cast<std::int64_t>(std::nearbyint(place * 100 + pitch / 2.0));
    return rounded(static_cast<double>(hundredths / pitch * pitch) / 100);
}

}  // namespace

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
    // Snapping the far corner as well may change the size of the box.
    return {from, mode > 3 ? nearest(to) : to};
}

Snapping snappingOf(const Document& document) {
    return {document.settings().get(keys::kGridAttachMode),
            document.pageSettings().canvasGridPitch};
}

}  // namespace designer
