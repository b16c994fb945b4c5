// The calls that draw figures: they check and order their arguments, keep the current point and
// hand the figure to the canvas or to the open path.
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/draw/ink.h"

namespace platform::inline oxlayer {
namespace {

// Beyond any device; sums and products of such coordinates fit into 64 bits.
constexpr int kFar = 1 << 27;

// Applied to arguments before they are added to or multiplied, so that extreme values from callers
// cannot overflow.
int near(int v) {
    return std::clamp(v, -kFar, kFar);
}
POINT near(POINT p) {
    return {near(p.x), near(p.y)};
}

// Works on a copy, as the caller's points are const. The count must have been checked before: a
// negative int would turn into a huge size.
std::vector<POINT> near(const POINT* points, std::size_t count) {
    std::vector<POINT> result(points, points + count);
    for (POINT& p : result) p = near(p);
    return result;
}

RECT ordered(int left, int top, int right, int bottom) {
    // The braces matter: minmax of a list returns values, while its form with two arguments would
    // return references to temporaries that are gone after this line. Corners (10, 2) and (3, 8)
    // give 3, 2, 10, 8.
    const auto [l, r] = std::minmax({near(left), near(right)});
    const auto [t, b] = std::minmax({near(top), near(bottom)});
    return {l, t, r, b};
}

POINT pixelOf(PointF p) {
    // Floor and not a plain cast, which would put -0.5 into pixel 0 instead of pixel -1.
    return {static_cast<int>(std::floor(p.x)), static_cast<int>(std::floor(p.y))};
}

// Makes the path's open figure end at the current point, where lines and curves go on. An arc ends
// somewhere within the pixel of that point.
void continuePath(DeviceContext& dc) {
    // Compares whole pixels because the position is in integers while an arc ends at a fraction.
    // If they agree, the figure goes on from its exact end; a new move would break it in two. If
    // they differ, MoveToEx or the like has moved the point and a new figure starts there.
    const POINT position = dc.state.position;
    const Outline& path = dc.path;
    const bool continues = !path.empty() && path.verbs.back() != Outline::Verb::close;
    const POINT end = continues ? pixelOf(path.points.back()) : POINT{};
    if (!continues || end.x != position.x || end.y != position.y)
        dc.path.moveTo(pixelCentre(position));
}

// The common part of Arc, Pie and Chord. Unlike ArcTo it neither uses nor moves the current point.
int drawArc(HDC dc, EllipseArc::Kind kind, const RECT& box, POINT start, POINT end) {
    const auto context = findDc(dc);
    if (!context) return 0;
    // Nothing to draw counts as success, here as in the other calls that take a box.
    if (isEmpty(box)) return 1;
    const EllipseArc arc{kind, box, near(start), near(end)};
    if (!context->pathOpen) return context->canvas->arc(context->state, arc);
    // An outline does not remember the direction, so it is applied now; a later SetArcDirection
    // leaves this arc as it is.
    context->path.append(arcOutline(arc, context->state.arcDirection));
    return 1;
}

// Puts a close after each figure that lacks one: move, line, line, move, line becomes move, line,
// line, close, move, line, close. The path must not be empty, as the last verb is looked at.
Outline withClosedFigures(const Outline& path) {
    using Verb = Outline::Verb;
    Outline closed;
    closed.points = path.points;
    closed.verbs.reserve(path.verbs.size() + 8);
    for (const Verb verb : path.verbs) {
        // True after a line or a curve. A move that follows another move has no figure to close.
        const bool open = !closed.empty() && closed.verbs.back() != Verb::close &&
                          closed.verbs.back() != Verb::move;
        if (verb == Verb::move && open) closed.close();
        closed.verbs.push_back(verb);
    }
    if (closed.verbs.back() != Verb::close) closed.close();
    return closed;
}

// Draws the finished path and uses it up: a second call gives 0 until another path has been ended.
int usePath(HDC dc, bool fill, bool stroke) {
    const auto context = findDc(dc);
    if (!context || context->pathOpen || !context->pathReady) return 0;
    context->pathReady = false;
    // Taken out of the context before drawing, so the path is gone even if the canvas fails.
    const Outline path = std::exchange(context->path, {});
    if (path.empty()) return 1;
    // Figures are closed just when both are wanted, so that the line runs around the whole filled
    // area. Stroked alone, open figures stay open.
    return context->canvas->outline(context->state, fill && stroke ? withClosedFigures(path) : path,
                                    fill, stroke);
}

}  // namespace

int MoveToEx(HDC dc, int x, int y, POINT* previous) {
    const auto context = findDc(dc);
    if (!context) return 0;
    // Adds nothing to an open path. continuePath notices the new position when the next line or
    // curve comes.
    const POINT old = std::exchange(context->state.position, near(POINT{x, y}));
    if (previous) *previous = old;
    return 1;
}

int LineTo(HDC dc, int x, int y) {
    const auto context = findDc(dc);
    if (!context) return 0;
    // Both ends are fixed here, before the position changes below.
    const POINT points[] = {context->state.position, near(POINT{x, y})};
    bool drawn = true;
    if (context->pathOpen) {
        continuePath(*context);
        context->path.lineTo(pixelCentre(points[1]));
    } else {
        drawn = context->canvas->polyline(context->state, points);
    }
    // The point moves even when the canvas reports a failure.
    context->state.position = points[1];
    return drawn;
}

// Draws from its own first point; the current point is neither used nor changed.
int Polyline(HDC dc, const POINT* points, int count) {
    const auto context = findDc(dc);
    if (!context || !points || count < 2) return 0;
    const auto line = near(points, count);
    if (!context->pathOpen) return context->canvas->polyline(context->state, line);
    context->path.addLines(line);
    return 1;
}

int Polygon(HDC dc, const POINT* points, int count) {
    const auto context = findDc(dc);
    if (!context || !points || count < 2) return 0;
    const auto corners = near(points, count);
    if (!context->pathOpen) return context->canvas->polygon(context->state, corners);
    context->path.addLines(corners);
    // Without this the path would hold an open line, since addLines gets no closing point.
    context->path.close();
    return 1;
}

int PolyPolygon(HDC dc, const POINT* points, const int* counts, int polygons) {
    const auto context = findDc(dc);
    if (!context || !points || !counts || polygons < 1) return 0;
    // All counts are checked before the first polygon is read, so a bad one leaves the open path
    // untouched.
    if (std::any_of(counts, counts + polygons, [](int n) { return n < 2; })) return 0;
    // Gathered into one outline, so the fill mode decides over all polygons together where they
    // overlap.
    Outline figures;
    // The pointer moves on by the count of the polygon just added, and then the index goes up.
    for (int i = 0; i < polygons; points += counts[i++]) {
        figures.addLines(near(points, counts[i]));
        figures.close();
    }
    if (!context->pathOpen) return context->canvas->outline(context->state, figures, true, true);
    context->path.append(figures);
    return 1;
}

int PolyBezier(HDC dc, const POINT* points, std::uint32_t count) {
    const auto context = findDc(dc);
    // One starting point and three more for each curve: 4, 7, 10 and so on.
    if (!context || !points || count < 4 || count % 3 != 1) return 0;
    const auto curve = near(points, count);
    if (!context->pathOpen) return context->canvas->polyBezier(context->state, curve);
    context->path.moveTo(pixelCentre(curve[0]));
    context->path.addCurves(std::span(curve).subspan(1));
    return 1;
}

int PolyBezierTo(HDC dc, const POINT* points, std::uint32_t count) {
    const auto context = findDc(dc);
    // The start is the current point, so the count is a plain multiple of three.
    if (!context || !points || count < 3 || count % 3 != 0) return 0;
    auto curve = near(points, count);
    bool drawn = true;
    if (context->pathOpen) {
        continuePath(*context);
        context->path.addCurves(curve);
    } else {
        // The canvas wants the starting point in the list, whereas the path already has it from
        // continuePath.
        curve.insert(curve.begin(), context->state.position);
        drawn = context->canvas->polyBezier(context->state, curve);
    }
    // The last point is the same in both cases, as the insertion was at the front.
    context->state.position = curve.back();
    return drawn;
}

int Rectangle(HDC dc, int left, int top, int right, int bottom) {
    const auto context = findDc(dc);
    if (!context) return 0;
    const RECT rect = ordered(left, top, right, bottom);
    if (isEmpty(rect)) return 1;
    if (!context->pathOpen) return context->canvas->rectangle(context->state, rect);
    context->path.append(rectangleOutline(rect));
    return 1;
}

int Ellipse(HDC dc, int left, int top, int right, int bottom) {
    const auto context = findDc(dc);
    if (!context) return 0;
    const RECT rect = ordered(left, top, right, bottom);
    if (isEmpty(rect)) return 1;
    if (!context->pathOpen) return context->canvas->ellipse(context->state, rect);
    // The direction decides which way round the outline runs, which counts for WINDING when
    // figures of a path overlap.
    context->path.append(ellipseOutline(rect, context->state.arcDirection));
    return 1;
}

int Arc(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd,
        int yEnd) {
    return drawArc(dc, EllipseArc::Kind::arc, ordered(left, top, right, bottom), {xStart, yStart},
                   {xEnd, yEnd});
}

int Pie(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd,
        int yEnd) {
    return drawArc(dc, EllipseArc::Kind::pie, ordered(left, top, right, bottom), {xStart, yStart},
                   {xEnd, yEnd});
}

int Chord(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd,
          int yEnd) {
    return drawArc(dc, EllipseArc::Kind::chord, ordered(left, top, right, bottom), {xStart, yStart},
                   {xEnd, yEnd});
}

// Unlike Arc it joins the current point to the start of the arc by a line and leaves the current
// point at the arc's end.
int ArcTo(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd,
          int yEnd) {
    const auto context = findDc(dc);
    if (!context) return 0;
    const RECT box = ordered(left, top, right, bottom);
    if (isEmpty(box)) return 1;
    // Built as an outline in both cases, as the joining line has to belong to the same figure.
    Outline arc = arcOutline(
        {EllipseArc::Kind::arc, box, near(POINT{xStart, yStart}), near(POINT{xEnd, yEnd})},
        context->state.arcDirection);
    // The arc's first point becomes the end of a line from the current point.
    arc.verbs.front() = Outline::Verb::line;
    // The exact end, a fraction of a pixel. The path keeps it, while the state gets its pixel.
    const PointF end = arc.points.back();
    bool drawn = true;
    if (context->pathOpen) {
        continuePath(*context);
        context->path.append(arc);
    } else {
        Outline figure;
        // Outside a path there is no figure to go on with, so one is started here for the changed
        // first verb to continue.
        figure.moveTo(pixelCentre(context->state.position));
        figure.append(arc);
        drawn = context->canvas->outline(context->state, figure, false, true);
    }
    context->state.position = pixelOf(end);
    return drawn;
}

int FillRect(HDC dc, const RECT* rect, HBRUSH brush) {
    const auto context = findDc(dc);
    const auto found = findHandle<Brush>(brush);
    if (!context || !found || !rect) return 0;
    const RECT area = ordered(rect->left, rect->top, rect->right, rect->bottom);
    // Uses the brush that was passed in, not the selected one, and replaces what is there whatever
    // SetROP2 has set.
    return isEmpty(area) || context->canvas->fillRect(context->state, area, *found, R2_COPYPEN);
}

int InvertRect(HDC dc, const RECT* rect) {
    const auto context = findDc(dc);
    if (!context || !rect) return 0;
    const RECT area = ordered(rect->left, rect->top, rect->right, rect->bottom);
    // R2_NOT inverts the pixels that are there and takes nothing from the brush, so a default one
    // will do.
    return isEmpty(area) || context->canvas->fillRect(context->state, area, Brush(), R2_NOT);
}

int SetPixelV(HDC dc, int x, int y, COLORREF colour) {
    const auto context = findDc(dc);
    if (!context) return 0;
    Brush brush;
    brush.colour = colour & 0xFFFFFF;
    // Clamped before 1 is added below, which would overflow for the largest int.
    x = near(x);
    y = near(y);
    return context->canvas->fillRect(context->state, {x, y, x + 1, y + 1}, brush, R2_COPYPEN);
}

COLORREF GetPixel(HDC dc, int x, int y) {
    const auto context = findDc(dc);
    if (!context) return CLR_INVALID;
    const PixelView pixels = context->canvas->pixelsOf({x, y, x + 1, y + 1});
    if (x < 0 || y < 0 || x >= pixels.width || y >= pixels.height) return CLR_INVALID;
    // Pixels have red in the high byte, a COLORREF has it in the low one: 0xFF0000 becomes
    // 0x0000FF.
    return swapRedBlue(pixels.row(y)[x]);
}

// Starts collecting: while pathOpen is set, the calls above that build figures add to the path
// instead of drawing. EndPath swaps that flag for pathReady, which usePath asks for. An earlier
// path is dropped, whether it was ended or not.
int BeginPath(HDC dc) {
    const auto context = findDc(dc);
    if (!context) return 0;
    context->path.clear();
    context->pathOpen = true;
    context->pathReady = false;
    return 1;
}

int EndPath(HDC dc) {
    const auto context = findDc(dc);
    // Ending twice fails, since the first call has cleared the flag.
    if (!context || !context->pathOpen) return 0;
    context->pathOpen = false;
    context->pathReady = true;
    return 1;
}

// Works at any stage and also succeeds when there is no path.
int AbortPath(HDC dc) {
    const auto context = findDc(dc);
    if (!context) return 0;
    context->path.clear();
    context->pathOpen = context->pathReady = false;
    return 1;
}

int CloseFigure(HDC dc) {
    const auto context = findDc(dc);
    if (!context || !context->pathOpen) return 0;
    // Closing an empty path or a closed figure again changes nothing but still succeeds.
    if (!context->path.empty() && context->path.verbs.back() != Outline::Verb::close)
        context->path.close();
    return 1;
}

int FillPath(HDC dc) {
    return usePath(dc, true, false);
}

int StrokePath(HDC dc) {
    return usePath(dc, false, true);
}

int StrokeAndFillPath(HDC dc) {
    return usePath(dc, true, true);
}

}  // namespace platform::inline oxlayer
