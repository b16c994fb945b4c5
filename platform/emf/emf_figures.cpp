/*
 * Plays the records that draw lines, polygons, boxes, arcs and paths. Points are mapped to pixels
 * by all_ and passed to the drawing calls of the target context; boxes that a turned mapping would
 * skew, and rounded ones, become outlines in the metafile's units that `draw` maps point by point.
 * The current point is kept in now_.position in the metafile's units, so whatever continues from
 * it first goes through lineTo, which moves the context there. Path records switch the context's
 * path on and off, and `draw` adds its outline to a path that is open.
 */
#include "platform/emf/emf_playback.h"

#include <cmath>

#include "platform/rect.h"

namespace platform::inline oxlayer::emf {

namespace {

Outline roundedOutline(const RECT& r, SIZE corner) {
    // The outline runs through the middle of the edge pixels, hence half a pixel inside the box on
    // every side.
    const double left = r.left + 0.5;
    const double top = r.top + 0.5;
    const double right = r.right - 0.5;
    const double bottom = r.bottom - 0.5;
    // `corner` is the full width and height of the corner's ellipse, so it is halved. Corners
    // larger than the box shrink until they meet in the middle.
    const double rx = std::min(std::abs(corner.cx / 2.0), (right - left) / 2);
    const double ry = std::min(std::abs(corner.cy / 2.0), (bottom - top) / 2);
    // Distance of a control point from the box's corner as a share of the radius: about 4.48 for a
    // radius of 10.
    constexpr double kRest = 1 - 0.5522847498;  // of a quarter circle's control points
    const double x = rx * kRest;
    const double y = ry * kRest;
    Outline o;
    o.moveTo({left + rx, top});
    o.lineTo({right - rx, top});
    o.curveTo({right - x, top}, {right, top + y}, {right, top + ry});
    o.lineTo({right, bottom - ry});
    o.curveTo({right, bottom - y}, {right - x, bottom}, {right - rx, bottom});
    o.lineTo({left + rx, bottom});
    o.curveTo({left + x, bottom}, {left, bottom - y}, {left, bottom - ry});
    o.lineTo({left, top + ry});
    o.curveTo({left, top + y}, {left + x, top}, {left + rx, top});
    o.close();
    return o;
}

}  // namespace

void Playback::path(const Record& record) {
    switch (record.type()) {
        case Emr::BeginPath:
            BeginPath(handle_);
            break;
        case Emr::EndPath:
            EndPath(handle_);
            break;
        case Emr::CloseFigure:
            CloseFigure(handle_);
            break;
        case Emr::AbortPath:
            AbortPath(handle_);
            break;
        case Emr::FillPath:
            FillPath(handle_);
            break;
        case Emr::StrokePath:
            StrokePath(handle_);
            break;
        case Emr::StrokeAndFillPath:
            StrokeAndFillPath(handle_);
            break;
    }
}

// From the current point; `points` are already pixels.
void Playback::lineTo(std::span<const POINT> points) {
    // The point is mapped at each use, so a mapping that changed since it was set is respected.
    const POINT start = all_(now_.position);
    MoveToEx(handle_, start.x, start.y, nullptr);
    // In a path the segments must go on from its current point, which LineTo does. Elsewhere
    // several points are drawn as one line with the start put in front. No points at all leaves
    // just the move.
    if (context_->pathOpen || points.size() == 1) {
        for (const POINT& p : points) LineTo(handle_, p.x, p.y);
    } else if (!points.empty()) {
        std::vector<POINT> line(points.begin(), points.end());
        line.insert(line.begin(), start);
        Polyline(handle_, line.data(), static_cast<int>(line.size()));
    }
}

void Playback::lines(const Record& record) {
    const std::uint32_t type = record.type();
    if (type == Emr::MoveToEx || type == Emr::LineTo) {
        const POINT to = record.at<POINT>(8);
        const POINT pixel = all_(to);
        if (type == Emr::LineTo) lineTo({&pixel, 1});
        now_.position = to;
        return;
    }
    // The records with 16-bit points follow the same order as the wide ones, so taking off a fixed
    // distance gives the wide type and one switch serves both.
    const bool small = type >= Emr::PolyBezier16;
    const std::uint32_t kind = small ? type - (Emr::PolyBezier16 - Emr::PolyBezier) : type;
    const std::vector<POINT> own = record.points(28, record.at<std::uint32_t>(24), small);
    if (own.empty()) return;
    const std::vector<POINT> points = mapped(own);
    const int count = static_cast<int>(points.size());
    switch (kind) {
        case Emr::PolyBezier:
            // A curve takes one point and then three for each piece; leftovers are dropped. Nine
            // points give (9 - 1) / 3 * 3 + 1 = 7.
            PolyBezier(handle_, points.data(), static_cast<std::uint32_t>((count - 1) / 3 * 3 + 1));
            break;
        case Emr::Polygon:
            Polygon(handle_, points.data(), count);
            break;
        case Emr::Polyline:
            Polyline(handle_, points.data(), count);
            break;
        case Emr::PolylineTo:
            lineTo(points);
            now_.position = own.back();
            break;
        case Emr::PolyBezierTo:
            lineTo({});  // only moves there
            // The start is the current point here, so the count is a multiple of three: eight
            // points give six.
            PolyBezierTo(handle_, points.data(), static_cast<std::uint32_t>(count / 3 * 3));
            now_.position = own.back();
            break;
    }
}

void Playback::polygons(const Record& record) {
    const std::uint32_t type = record.type();
    const bool small = type == Emr::PolyPolyline16 || type == Emr::PolyPolygon16;
    // A record cannot hold more four-byte counts than a quarter of its size, which bounds a
    // senseless number before it is used in offsets.
    const std::size_t figures =
        std::min<std::size_t>(record.at<std::uint32_t>(24), record.size() / 4);
    const std::vector<POINT> points =
        mapped(record.points(32 + 4 * figures, record.at<std::uint32_t>(28), small));
    std::vector<int> counts;
    std::size_t used = 0;
    for (std::size_t i = 0; i < figures; ++i) {
        const auto count = record.at<std::uint32_t>(32 + 4 * i);
        // The first bad count ends the list, but the figures before it are still drawn: with 10
        // points and counts of 4, 4 and 5, two figures remain. As accepted counts always fit, the
        // subtraction cannot fall below zero.
        if (count < 2 || count > points.size() - used) break;
        counts.push_back(static_cast<int>(count));
        used += count;
    }
    if (counts.empty()) return;
    if (type == Emr::PolyPolygon || type == Emr::PolyPolygon16) {
        PolyPolygon(handle_, points.data(), counts.data(), static_cast<int>(counts.size()));
        return;
    }
    const POINT* next = points.data();
    for (const int count : counts) {
        Polyline(handle_, next, count);
        next += count;
    }
}

// An outline in the metafile's units.
void Playback::draw(Outline outline, bool fill) {
    for (PointF& p : outline.points) {
        // Outlines name the middle of pixels while all_ maps whole positions, so the half is taken
        // off before and put back after. At double size 3.5 becomes 3, then 6, then 6.5; mapped
        // directly it would be 7.
        const PointF pixel = all_(PointF{p.x - 0.5, p.y - 0.5});
        p = {pixel.x + 0.5, pixel.y + 0.5};
    }
    if (context_->pathOpen)
        context_->path.append(outline);
    else
        context_->canvas->outline(context_->state, outline, fill, true);
}

void Playback::figure(const Record& record) {
    const std::uint32_t type = record.type();
    if (type == Emr::SetPixelV) {
        const POINT p = all_(record.at<POINT>(8));
        SetPixelV(handle_, p.x, p.y, record.at<COLORREF>(16));
        return;
    }
    const POINT from = record.at<POINT>(24);
    const POINT to = record.at<POINT>(32);
    // Boxes in records name their last pixels, not the ones behind them.
    if (!all_.isPlain() || type == Emr::RoundRect) {
        const POINT a = record.at<POINT>(8);
        const POINT b = record.at<POINT>(16);
        // Coordinates are held within 2^27 either way, so that widths and the added edge cannot
        // overflow 32 bits.
        const auto near = [](POINT p) {
            constexpr std::int32_t kFar = 1 << 27;
            return POINT{std::clamp(p.x, -kFar, kFar), std::clamp(p.y, -kFar, kFar)};
        };
        const RECT own = withEdges(ordered(near(a), near(b)));
        const int direction = context_->state.arcDirection;
        const auto arc = [&](EllipseArc::Kind kind) {
            return arcOutline({kind, own, near(from), near(to)}, direction);
        };
        if (type == Emr::Rectangle) draw(rectangleOutline(own), true);
        // In this record the field at 24 is the size of the corners, not a point.
        if (type == Emr::RoundRect) draw(roundedOutline(own, {from.x, from.y}), true);
        if (type == Emr::Ellipse) draw(ellipseOutline(own, direction), true);
        if (type == Emr::Pie) draw(arc(EllipseArc::Kind::pie), true);
        if (type == Emr::Chord) draw(arc(EllipseArc::Kind::chord), true);
        if (type == Emr::Arc || type == Emr::ArcTo) draw(arc(EllipseArc::Kind::arc), false);
        return;
    }
    // Mapped first, since a mirroring mapping swaps the corners, then put in order; the edge is
    // added last, so that it is one pixel of the device at any scale.
    const RECT r = withEdges(ordered(all_(record.at<POINT>(8)), all_(record.at<POINT>(16))));
    const POINT start = all_(from);
    const POINT end = all_(to);
    switch (type) {
        case Emr::Rectangle:
            Rectangle(handle_, r.left, r.top, r.right, r.bottom);
            break;
        case Emr::Ellipse:
            Ellipse(handle_, r.left, r.top, r.right, r.bottom);
            break;
        case Emr::Arc:
            Arc(handle_, r.left, r.top, r.right, r.bottom, start.x, start.y, end.x, end.y);
            break;
        case Emr::Pie:
            Pie(handle_, r.left, r.top, r.right, r.bottom, start.x, start.y, end.x, end.y);
            break;
        case Emr::Chord:
            Chord(handle_, r.left, r.top, r.right, r.bottom, start.x, start.y, end.x, end.y);
            break;
        case Emr::ArcTo: {
            // ArcTo joins the arc to the context's current point, which must therefore be set
            // first.
            lineTo({});
            ArcTo(handle_, r.left, r.top, r.right, r.bottom, start.x, start.y, end.x, end.y);
            now_.position = to;
            break;
        }
    }
}

}  // namespace platform::inline oxlayer::emf
