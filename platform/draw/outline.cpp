/*
 * Builds figures as a list of verbs and a list of points, and draws the basic shapes of a canvas
 * by handing such figures to its outline method. The two lists must be read in step: a move or
 * line takes one point, a curve three, and a close none. Ellipses and arcs are turned into cubic
 * curves of about a quarter turn at most. A canvas that overrides none of the shapes needs only
 * outline to draw them.
 */
#include <cmath>
#include <numbers>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;
// An ellipse stays so far inside the middles of its outer pixels. A pen of even width would else
// ink one more pixel where the ellipse touches their row or column.
constexpr double kBeforeMiddle = 1.0 / 64;

struct EllipseShape {
    PointF centre;
    double radiusX;
    double radiusY;

    explicit EllipseShape(const RECT& box)
        : centre{(double{1} * box.left + box.right) / 2, (double{1} * box.top + box.bottom) / 2},
          radiusX(radius(box.left, box.right)),
          radiusY(radius(box.top, box.bottom)) {}

    static double radius(int from, int to) {
        // A box from 0 to 10 gives 4.5 - 1/64 around the centre 5, just inside the pixel middles
        // 0.5 and 9.5. A box one pixel wide would give a negative radius and gets 0.
        return std::max((double{1} * to - from - 1) / 2 - kBeforeMiddle, 0.0);
    }
    PointF at(double angle) const {
        return {centre.x + radiusX * std::cos(angle), centre.y + radiusY * std::sin(angle)};
    }
    // The parameter of the ellipse where the ray through a point meets it; grows clockwise on the
    // screen.
    double angleOf(POINT p) const {
        // Each offset is multiplied by the other radius where one would divide by its own; the
        // angle is the same, and a radius of 0 does no harm. With radii 20 and 10, the offset (20,
        // 10) gives atan2(200, 200), an eighth of a turn.
        return std::atan2((p.y - centre.y) * radiusX, (p.x - centre.x) * radiusY);
    }
};

// Continues the open figure, which stands at `from`.
void addArc(Outline& outline, const EllipseShape& ellipse, double from, double sweep) {
    // A full turn makes 4 pieces and 100 degrees make 2. The small subtraction keeps a rounding
    // error from adding a piece to an exact number of quarters.
    const int pieces =
        std::max(1, static_cast<int>(std::ceil(std::abs(sweep) / (kTurn / 4) - 1e-9)));
    const double step = sweep / pieces;
    // The length of the control handles for a unit circle, about 0.5523 for a quarter turn. A
    // negative step makes it negative, which turns the handles the other way.
    const double handle = 4.0 / 3 * std::tan(step / 4);
    for (int i = 0; i < pieces; ++i) {
        const double a = from + i * step;
        const double b = a + step;
        const PointF p = ellipse.at(a);
        const PointF q = ellipse.at(b);
        const double hx = handle * ellipse.radiusX;
        const double hy = handle * ellipse.radiusY;
        // The handles follow the tangents, forward from p and backward from q, so neighbouring
        // pieces join without a corner.
        outline.curveTo({p.x - hx * std::sin(a), p.y + hy * std::cos(a)},
                        {q.x + hx * std::sin(b), q.y - hy * std::cos(b)}, q);
    }
}

}  // namespace

void Outline::moveTo(PointF p) {
    verbs.push_back(Verb::move);
    points.push_back(p);
}

void Outline::lineTo(PointF p) {
    verbs.push_back(Verb::line);
    points.push_back(p);
}

void Outline::curveTo(PointF c1, PointF c2, PointF p) {
    verbs.push_back(Verb::curve);
    points.insert(points.end(), {c1, c2, p});
}

void Outline::close() {
    verbs.push_back(Verb::close);
}

// Needs at least one point, as the first is read unchecked.
void Outline::addLines(std::span<const POINT> line) {
    moveTo(pixelCentre(line[0]));
    for (const POINT& p : line.subspan(1)) lineTo(pixelCentre(p));
}

void Outline::addCurves(std::span<const POINT> curve) {
    // Takes points in threes and ignores one or two left over. The figure must already stand at
    // the start of the first curve.
    for (std::size_t i = 0; i + 2 < curve.size(); i += 3)
        curveTo(pixelCentre(curve[i]), pixelCentre(curve[i + 1]), pixelCentre(curve[i + 2]));
}

void Outline::addPolygon(std::span<const PointF> corners) {
    moveTo(corners[0]);
    for (const PointF& p : corners.subspan(1)) lineTo(p);
    close();
}

void Outline::append(const Outline& other) {
    verbs.insert(verbs.end(), other.verbs.begin(), other.verbs.end());
    points.insert(points.end(), other.points.begin(), other.points.end());
}

void Outline::clear() {
    verbs.clear();
    points.clear();
}

Outline rectangleOutline(const RECT& rect) {
    // The right and bottom edges of a RECT lie outside it, so a width of 10 from 0 runs through
    // pixel 9.
    const int right = rect.right - 1;
    const int bottom = rect.bottom - 1;
    Outline outline;
    outline.moveTo(pixelCentre({rect.left, rect.top}));
    outline.lineTo(pixelCentre({right, rect.top}));
    outline.lineTo(pixelCentre({right, bottom}));
    outline.lineTo(pixelCentre({rect.left, bottom}));
    outline.close();
    return outline;
}

Outline ellipseOutline(const RECT& rect, int arcDirection) {
    const EllipseShape ellipse(rect);
    Outline outline;
    outline.moveTo(ellipse.at(0));
    addArc(outline, ellipse, 0, arcDirection == AD_CLOCKWISE ? kTurn : -kTurn);
    outline.close();
    return outline;
}

Outline arcOutline(const EllipseArc& arc, int arcDirection) {
    const EllipseShape ellipse(arc.box);
    const double from = ellipse.angleOf(arc.start);
    double sweep = ellipse.angleOf(arc.end) - from;
    // Brings the sweep to the sign of the direction: clockwise from 135 to -135 degrees is -270,
    // and a turn more makes it 90. Equal angles become a full turn.
    if (arcDirection == AD_CLOCKWISE && sweep <= 0) sweep += kTurn;
    if (arcDirection != AD_CLOCKWISE && sweep >= 0) sweep -= kTurn;
    Outline outline;
    outline.moveTo(ellipse.at(from));
    addArc(outline, ellipse, from, sweep);
    // A pie goes through the centre before it closes; without that line, closing draws the chord.
    if (arc.kind == EllipseArc::Kind::pie) outline.lineTo(ellipse.centre);
    if (arc.kind != EllipseArc::Kind::arc) outline.close();
    return outline;
}

// Moves the frame inwards so that a wide pen stays within the rectangle. A width of 4 takes 2 from
// the left and top but 1 from the right and bottom, as an even pen reaches one pixel further
// before its middle than after. If nothing would remain, the rectangle is used as it is.
RECT insideFrame(const RECT& rect, const Pen& pen) {
    if (pen.style != PS_INSIDEFRAME || pen.isCosmetic()) return rect;
    const int before = pen.width / 2;
    const int after = (pen.width - 1) / 2;
    const RECT inner{rect.left + before, rect.top + before, rect.right - after,
                     rect.bottom - after};
    return inner.left < inner.right && inner.top < inner.bottom ? inner : rect;
}

bool Canvas::polyline(const DcState& state, std::span<const POINT> points) {
    Outline line;
    line.addLines(points);
    return outline(state, line, false, true);
}

bool Canvas::polygon(const DcState& state, std::span<const POINT> points) {
    Outline figure;
    figure.addLines(points);
    figure.close();
    return outline(state, figure, true, true);
}

bool Canvas::polyBezier(const DcState& state, std::span<const POINT> points) {
    Outline curves;
    // The first point is only the start, so 7 points make two curves.
    curves.moveTo(pixelCentre(points[0]));
    curves.addCurves(points.subspan(1));
    return outline(state, curves, false, true);
}

bool Canvas::rectangle(const DcState& state, const RECT& rect) {
    return outline(state, rectangleOutline(insideFrame(rect, state.pen())), true, true);
}

bool Canvas::ellipse(const DcState& state, const RECT& rect) {
    return outline(state, ellipseOutline(insideFrame(rect, state.pen()), state.arcDirection), true,
                   true);
}

bool Canvas::arc(const DcState& state, const EllipseArc& arc) {
    // An open arc is only stroked; pies and chords are filled too.
    return outline(state, arcOutline(arc, state.arcDirection), arc.kind != EllipseArc::Kind::arc,
                   true);
}

}  // namespace platform::inline oxlayer
