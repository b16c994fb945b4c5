/*
 * Turns what was drawn with the mouse into an object record and puts it into the form.
 * drawnObject() only builds the record, makeObject() writes it through Document::edit(). A polygon
 * ends in makeObject() too, but its points are pushed to the library before that.
 */
#include "designer/canvas/new_object.h"

#include "designer/canvas/snapping.h"
#include "designer/document/property_apply.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

bool isShape(ObjectKind kind) {
    return kind == ObjectKind::kBox || kind == ObjectKind::kCircle || kind == ObjectKind::kArc;
}

void setFrame(ObjectRecord& object, const QRect& frame) {
    object.sx = frame.x();
    object.sy = frame.y();
    object.width = frame.width();
    object.height = frame.height();
}

// A grid always has the preset size.
QRect fieldFrame(const Document& document, ObjectKind kind, QRect frame) {
    constexpr QPoint kPreset(2880, 1440);
    // One missing extent replaces both: a drag of 500 by 0 gets the whole preset, as snapped to
    // the grid.
    if (kind == ObjectKind::kGrid || frame.width() == 0 || frame.height() == 0) {
        const QPoint size = snappingOf(document).nearest(kPreset);
        frame.setSize({size.x(), size.y()});
    }
    QSize limit = document.canvasPage().cell;
    if (document.isVariable()) limit.setHeight(document.pageSettings().sectionHeight);
    return movedInside(frame, limit);
}

}  // namespace

std::optional<ObjectRecord> drawnObject(Document& document, ObjectKind kind, const Corners& drawn) {
    ObjectRecord object = document.record();
    if (kind == ObjectKind::kLine) {
        // Only a line without length is dropped. A level or upright one has one extent of 0 and
        // stays, and the corners are not normalized, which would lose its direction.
        if (drawn.from == drawn.to) return std::nullopt;
        setFrame(object, {drawn.from, drawn.size()});
    } else if (isShape(kind)) {
        const QRect frame = drawn.normalized();
        if (frame.width() == 0 || frame.height() == 0) return std::nullopt;
        // The two points of the arc count from the frame's corner: 2000 by 1000 gives (1000, 0)
        // and (2000, 500).
        setFrame(object, frame);
        // A quarter, from the top to the right.
        object.x1 = rounded(frame.width() / 2.0);
        object.y1 = 0;
        object.x2 = frame.width();
        object.y2 = rounded(frame.height() / 2.0);
    } else {
        setFrame(object, fieldFrame(document, kind, drawn.normalized()));
    }
    const bool isField = isTextField(kind) || isBig(kind) || kind == ObjectKind::kGrid;
    const QString name = isField ? document.fieldNames().next(document.handle(), kind) : QString();
    beginNewObject(object, kind, name);
    return object;
}

bool makeObject(Document& document, const ObjectRecord& object) {
    const std::int32_t result =
        document.edit([&](std::int32_t form, bool) { return putObject(form, object); });
    if (result >= 0) return true;
    if (result != BLY_REFUSED)  // the user's own "No"
        document.questions().tell(Questions::Icon::kCritical,
                                  QStringLiteral("オブジェクトの作成に失敗しました。"));
    return false;
}

void pushPoints(std::int32_t form, const QList<QPoint>& points, int straight, int closed) {
    // Index 0 carries no point; three points follow as 1, 2 and 3.
    blyPushPolygonPoint(form, 0, 0, 0, straight, closed);
    int index = 0;
    for (const QPoint& point : points)
        blyPushPolygonPoint(form, point.x(), point.y(), ++index, straight, closed);
}

bool makePolygon(Document& document, const QList<QPoint>& points) {
    constexpr int kFewestPoints = 3;
    if (points.size() < kFewestPoints) return false;
    ObjectRecord object = document.record();
    beginNewObject(object, ObjectKind::kPolygon);
    // After beginNewObject(), so that the flags are those of the record that is put into the form
    // next.
    pushPoints(document.handle(), points, object.look.polyMode, object.look.polyClose);
    return makeObject(document, object);
}

}  // namespace designer
