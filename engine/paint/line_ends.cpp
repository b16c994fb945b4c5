/*
 * Builds the outline of a line end around a tip at the origin, turns and moves it to its end of
 * the line, and draws it. The last point of a shape is no part of the outline but the place where
 * the line stops; it is turned along with the others and left off when filling. Drawing goes in a
 * fixed order: both ends are placed, the line is drawn between their last points, the arms of open
 * arrows are stroked, and the rest is filled.
 */
#include "engine/paint/line_ends.h"

#include <algorithm>
#include <cmath>

#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

using platform::POINT;

namespace {

constexpr int kOpenArrow = 2;
constexpr int kOval = 5;

// In these sizes the width step equals the length step: size 5 has step 1 for both. A circle is
// held as two corners of its box instead of an outline, so callers must ask here before they turn
// or fill a shape.
bool isCircle(std::int32_t style, std::int32_t size) {
    return style == kOval && (size == 1 || size == 5 || size == 9);
}

// Steps 0, 1 and 2 give 1, 1.5 and 2.5 times the base, rounded down: a base of 5 gives 5, 7 and
// 12. Other steps would read outside the table.
std::int32_t magnitude(std::int32_t base, std::int32_t step) {
    constexpr std::int32_t kThirtySeconds[] = {32, 48, 80};
    return base * kThirtySeconds[step] / 32;
}

// By size, in 64ths of the base.
struct OpenArrow {
    int length, spread, thickness;
};
// A row shares one length step. Along a row the spread grows while the thickness shrinks.
constexpr OpenArrow kOpenArrows[9] = {{110, 112, 31}, {104, 144, 24}, {100, 192, 20},
                                      {152, 112, 41}, {144, 144, 32}, {136, 192, 24},
                                      {220, 112, 60}, {204, 144, 43}, {192, 192, 32}};
// By size, in 32nds of the base.
constexpr int kNotches[9] = {25, 22, 20, 41, 38, 36, 66, 60, 55};

// Ovals in 216ths, wider than long.
constexpr POINT kOvals[3][13] = {{{0, -96},
                                  {88, -96},
                                  {144, -40},
                                  {144, 0},
                                  {144, 40},
                                  {88, 96},
                                  {0, 96},
                                  {-88, 96},
                                  {-144, 40},
                                  {-144, 0},
                                  {-144, -40},
                                  {-88, -96},
                                  {0, -96}},
                                 {{0, -96},
                                  {106, -96},
                                  {240, -56},
                                  {240, 0},
                                  {240, 56},
                                  {106, 96},
                                  {0, 96},
                                  {-106, 96},
                                  {-240, 56},
                                  {-240, 0},
                                  {-240, -56},
                                  {-106, -96},
                                  {0, -96}},
                                 {{0, -144},
                                  {106, -144},
                                  {240, -88},
                                  {240, 0},
                                  {240, 88},
                                  {106, 144},
                                  {0, 144},
                                  {-106, 144},
                                  {-240, 88},
                                  {-240, 0},
                                  {-240, -88},
                                  {-106, -144},
                                  {0, -144}}};

// An even shape has a tip two pixels wide, at x 0 and 1, and is mirrored about the middle between
// them: half 4 and length 9 give corners at -3 and 4. The line ends one pixel short of the base,
// so that it overlaps the triangle and leaves no gap.
std::vector<POINT> triangle(std::int32_t half, std::int32_t length, bool even) {
    if (even) return {{0, 0}, {1 - half, length - 1}, {half, length - 1}, {1, 0}, {0, length - 2}};
    return {{0, 0}, {-half, length}, {half, length}, {0, 0}, {0, length - 1}};
}

// The order of the points matters to drawArms and fillEnds. Points 0 to 4 outline the filled tip,
// 5 and 6 are one arm, 7 and 8 the other, and 9 is where the line stops. Once cut to six points,
// the shape has point 5 in last place, which filling leaves off.
std::vector<POINT> openArrow(std::int32_t cap, std::int32_t size, std::int32_t base,
                             std::int32_t width, bool even) {
    const OpenArrow& arrow = kOpenArrows[size - 1];
    const std::int32_t half = width / 2;
    // The arms are stroked with a pen as wide as the line, so half that width is taken off their
    // length and off both sides of the spread. Base 32, size 5 and width 4 give an arm of 72 - 2 =
    // 70.
    const std::int32_t arm = base * arrow.length / 64 - half;
    const std::int32_t spread = base * arrow.spread / 64;
    const std::int32_t left = half - spread / 2 + 1;
    const std::int32_t right = spread / 2 - half;
    const std::int32_t thickness = width < 2 ? 0 : width < 4 ? 1 : base * arrow.thickness / 64;
    const std::int32_t e = even ? 1 : 0;
    // A square cap reaches beyond the end of the line, so the line stops half a thickness further
    // from the tip: at 25 instead of 17 for a thickness of 16.
    const std::int32_t attach = cap == 1 ? thickness / 2 + thickness + 1 : thickness + 1;
    return {{0, 0},         {left, arm - thickness},
            {0, thickness}, {right, arm - thickness},
            {e, 0},         {0, thickness},
            {left, arm},    {e, thickness},
            {right, arm},   {0, attach}};
}

std::vector<POINT> notchedArrow(std::int32_t cap, std::int32_t size, std::int32_t base,
                                std::int32_t half, std::int32_t length, std::int32_t width,
                                bool even) {
    // The notch is cut as wide as the line and lies nearer the tip than the back corners. Base 32
    // and size 5 put it at 38.
    const std::int32_t notch = base * kNotches[size - 1] / 32;
    const std::int32_t stem = width / 2;
    std::vector<POINT> points;
    if (even)
        points = {{0, 0},
                  {1 - half, length - 1},
                  {1 - stem, notch - 1},
                  {stem, notch - 1},
                  {half, length - 1},
                  {1, 0},
                  {0, notch - 1}};
    else
        points = {{0, 0},         {-half, length}, {-stem, notch - 1}, {stem, notch - 1},
                  {half, length}, {0, 0},          {0, notch}};
    // A flat cap does not reach beyond its end, so the line runs a quarter deeper into the shape:
    // from 38 to 38 - 9 = 29.
    if (cap == 2) points.back().y -= notch / 4;
    return points;
}

// Unlike the arrows, a diamond is centred on the end of the line, and the line runs to that
// centre. With an even p the side corners become two pixels high: length 6 gives p 8, with y from
// -3 to 4 and the sides at 0 and 1.
std::vector<POINT> diamond(std::int32_t across, std::int32_t length, bool even) {
    const std::int32_t p = length + 2;
    const std::int32_t h = p / 2;
    const std::int32_t u = (across + 2) / 2;
    const std::int32_t t = u - 1;
    const std::int32_t v = 1 - h;
    if (p % 2 == 0 && !even)
        return {{0, v}, {-t, 0}, {-t, 1}, {0, h}, {t, 1}, {t, 0}, {0, v}, {0, 0}};
    if (!even) return {{0, v}, {-t, 0}, {0, h}, {t, 0}, {0, v}, {0, 0}};
    if (p % 2 == 0)
        return {{0, v}, {-t, 0}, {-t, 1}, {0, h}, {1, h}, {u, 1}, {u, 0}, {1, v}, {0, 0}};
    return {{0, v}, {-t, 0}, {0, h}, {1, h}, {u, 0}, {1, v}, {0, 0}};
}

std::vector<POINT> oval(std::int32_t size, std::int32_t base) {
    const std::int32_t p = base + 2;
    // The points start out as zeros and the last is never written, so the line meets an oval at
    // its centre.
    std::vector<POINT> points(14);
    if (isCircle(kOval, size)) {
        // Halving comes before scaling: base 32 and size 5 give p 34, then 17 * 150 / 100 = 25.
        const std::int32_t r = p / 2 * (size == 1 ? 100 : size == 5 ? 150 : 250) / 100;
        points[0] = {-r, -r};
        points[1] = {r, r};
        return points;
    }
    const auto& shape = kOvals[size == 2 || size == 4 ? 0 : size == 3 || size == 7 ? 1 : 2];
    // The tables hold shapes wider than long. Their long counterparts swap x and y, so size 4 is
    // size 2 lying the other way.
    const bool longer = size == 4 || size == 7 || size == 8;
    for (std::size_t i = 0; i < std::size(shape); ++i) {
        const POINT point{shape[i].x * p / 216, shape[i].y * p / 216};
        points[i] = longer ? POINT{point.y, point.x} : point;
    }
    return points;
}

}  // namespace

std::vector<POINT> lineEndShape(bool endOfLine, std::int32_t cap, std::int32_t style,
                                std::int32_t size, std::int32_t base, std::int32_t width,
                                bool even) {
    // Keeps the table lookups in range. The remainder by 3 then gives the width step and the
    // quotient the length step: size 6 is step 2 across and step 1 long.
    size = std::clamp(size, 1, 9);
    const std::int32_t across = magnitude(base, (size - 1) % 3);
    const std::int32_t length = magnitude(base, (size - 1) / 3);
    std::vector<POINT> points;
    switch (style) {
        case 1:
            points = triangle(across / 2, length, even);
            break;
        case kOpenArrow:
            points = openArrow(cap, size, base, width, even);
            break;
        case 3:
            points = notchedArrow(cap, size, base, across / 2, length, width, even);
            break;
        case 4:
            points = diamond(across, length, even);
            break;
        case kOval:
            points = oval(size, base);
            break;
        default:
            // No shape: the line runs to its very end, and fillEnds skips a single point.
            points = {{0, 0}};
    }
    // The end shape faces the opposite way to the start shape, which would put its extra column on
    // the other side of the line. Moving it by one brings both to the same side.
    if (endOfLine && even)
        for (POINT& point : points) --point.x;
    return points;
}

namespace {

constexpr double kPi = 3.141593;

// Turns a shape so that its body points from `from` to `to`, and puts its tip at `from`.
void place(std::vector<POINT>& points, bool turn, POINT from, POINT to) {
    double sine = 0, cosine = 1;
    // Without a direction, when both points are equal, the body stays along +y.
    if (turn && (from.x != to.x || from.y != to.y)) {
        // The body lies along +y, a quarter turn from the +x axis where atan2 starts counting. For
        // a line to the right the angle is -90 degrees, and (0, 6) becomes (6, 0).
        const double angle = std::atan2(double(to.y) - from.y, double(to.x) - from.x) - kPi / 2;
        sine = std::sin(angle);
        cosine = std::cos(angle);
    }
    const auto rounded = [](double value) { return static_cast<std::int32_t>(std::round(value)); };
    for (POINT& point : points)
        point = {from.x + rounded(cosine * point.x - sine * point.y),
                 from.y + rounded(sine * point.x + cosine * point.y)};
}

struct End {
    std::int32_t style;
    std::int32_t size;
    std::vector<POINT> shape;
};

// Each with its tip at its end of the line.
std::array<End, 2> placeEnds(const OutputContext& context, POINT from, POINT to,
                             const LineEnds& ends, const LineEndPen& pen) {
    // A cosmetic line has no width of its own: its ends are those of a line of one pixel.
    const std::int32_t width96 = std::max(pen.width96, 0);
    // Thin lines get a minimum so that their ends stay visible: widths 1, 2, 3 and 4 give 5, 6, 7
    // and 8. From there on it is twice the width.
    const std::int32_t smallest = width96 < 2 ? 5 : width96 < 4 ? width96 + 4 : width96 * 2;
    const std::int32_t base = pagePixelsOf96(context, smallest);
    const bool even = width96 == 2 || base % 4 == 0;
    const std::int32_t width = pagePixelsOf96(context, width96);

    std::array<End, 2> placed = {End{ends.startStyle, ends.startSize, {}},
                                 End{ends.endStyle, ends.endSize, {}}};
    for (int i = 0; i < 2; ++i) {
        End& end = placed[i];
        end.shape = lineEndShape(i == 1, pen.cap, end.style, end.size, base, width, even);
        // Both ends look towards the other one. Circles are moved but not turned, as turning the
        // two corners would distort their box.
        place(end.shape, !isCircle(end.style, end.size), i == 0 ? from : to, i == 0 ? to : from);
    }
    return placed;
}

void drawSegment(OutputContext& context, POINT from, POINT to) {
    devMoveToEx(context, from.x, from.y);
    devLineTo(context, to.x, to.y);
    if (PdfWriter* pdf = pdfOf(context)) pdf->strokePath();
}

// The arms of open arrows, which leaves their tips to be filled like the other shapes.
void drawArms(OutputContext& context, std::array<End, 2>& ends, const LineEndPen& pen) {
    if (ends[0].style != kOpenArrow && ends[1].style != kOpenArrow) return;
    if (PdfWriter* pdf = pdfOf(context))
        pdf->setPen({pen.colour, pen.width100, pen.style, kAsBefore, kAsBefore});
    const SelectedObject armPen(context, platform::CreatePen(pen.style, pen.width, pen.colour));
    for (End& end : ends) {
        if (end.style != kOpenArrow) continue;
        // Strokes 6 to 5 and 8 to 7, from the outer end of an arm inwards.
        for (const int arm : {6, 8}) drawSegment(context, end.shape[arm], end.shape[arm - 1]);
        end.shape.resize(6);
    }
}

// Expects open arrows already cut down by drawArms; otherwise their arm points would become part
// of the polygon.
void fillEnds(OutputContext& context, const std::array<End, 2>& ends, platform::COLORREF colour) {
    if (PdfWriter* pdf = pdfOf(context)) {
        pdf->setPen({colour, 0, 0, kAsBefore, kAsBefore});
        pdf->setFill({1, colour});
    }
    const SelectedObject outline(context, platform::CreatePen(platform::PS_SOLID, 0, colour));
    const SelectedObject fill(context, platform::CreateSolidBrush(colour));
    for (const End& end : ends) {
        const std::span<const POINT> points(end.shape);
        if (isCircle(end.style, end.size)) {
            devEllipse(context, points[0].x, points[0].y, points[1].x, points[1].y);
        } else if (end.style == kOval) {
            devBeginPath(context);
            // A start point and four curves of three points each; the fourteenth point is the
            // line's.
            devPolyBezier(context, points.first(13));
            devEndPath(context);
            devStrokeAndFillPath(context);
        } else if (points.size() > 1) {
            devPolygon(context, points.first(points.size() - 1));
        }
    }
}

}  // namespace

std::array<POINT, 2> drawLineWithEnds(OutputContext& context, POINT from, POINT to,
                                      const LineEnds& ends, const LineEndPen& pen, bool drawLine) {
    std::array<End, 2> placed = placeEnds(context, from, to, ends, pen);
    // Must be read before drawArms, which cuts the last point off open arrows.
    const std::array<POINT, 2> attach = {placed[0].shape.back(), placed[1].shape.back()};
    // Drawn before a pen is chosen here, so it takes the one the caller has selected.
    if (drawLine) drawSegment(context, attach[0], attach[1]);
    drawArms(context, placed, pen);
    if (ends.any()) fillEnds(context, placed, pen.colour);
    return attach;
}

}  // namespace ox
