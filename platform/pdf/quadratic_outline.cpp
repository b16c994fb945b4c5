/*
 * Collects the contours of a glyph as rounded points and writes them as one "glyf" entry. The
 * points come either from HarfBuzz, through callbacks, or from the verbs of an Outline; both ways
 * feed the same Contours, which splits cubic curves into quadratic ones. A new contour ends the
 * one before, so both functions call end() once more after the last, and then bytes().
 */
#include "platform/pdf/quadratic_outline.h"

#include <hb.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/draw/canvas.h"
#include "platform/font_tables.h"

namespace platform::inline oxlayer {
namespace {

struct Vector {
    double x = 0, y = 0;
    Vector operator+(Vector other) const { return {x + other.x, y + other.y}; }
    Vector operator-(Vector other) const { return {x - other.x, y - other.y}; }
    Vector operator*(double factor) const { return {x * factor, y * factor}; }
};

class Contours {
  public:
    // Ending the contour before is done here, so the sources need not report that a contour
    // closes.
    void begin(Vector start) {
        end();
        add(start, true);
    }
    void lineTo(Vector to) { add(to, true); }
    void curveTo(Vector control, Vector to) {
        add(control, false);
        add(to, true);
    }
    // As quadratic curves of equal parts, so many that they leave it by less than half a unit.
    void curveTo(Vector first, Vector second, Vector to) {
        // A copy, as each part added below moves last_, while the polynomial has to keep its
        // starting point. The curve is ((a t + b) t + c) t + d, with slope 3 a t² + 2 b t + c.
        const Vector d = last_;
        const Vector c = (first - d) * 3;
        const Vector b = (second - first) * 3 - c;
        const Vector a = to - d - c - b;
        const auto at = [&](double t) { return ((a * t + b) * t + c) * t + d; };
        const auto slopeAt = [&](double t) { return (a * (3 * t) + b * 2) * t + c; };
        // A quadratic curve leaves a cubic part of width h by at most sqrt(3) / 36 * |a| * h³.
        // Setting that to half a unit gives this cube root: for |a| = 1000 it is about 4.6, so 5
        // parts. With a = 0 the curve is quadratic already and one part gives it back.
        const int parts = std::max(
            static_cast<int>(std::ceil(std::cbrt(std::hypot(a.x, a.y) * std::sqrt(3) / 18))), 1);
        for (int part = 0; part < parts; ++part) {
            const double start = static_cast<double>(part) / parts;
            const double end = static_cast<double>(part + 1) / parts;
            // The control point is the mean of the two that the tangents at both ends ask for,
            // each half a part's width along its slope.
            curveTo(
                (at(start) + at(end)) * 0.5 + (slopeAt(start) - slopeAt(end)) * ((end - start) / 4),
                at(end));
        }
    }
    void end() {
        const std::size_t start = ends_.empty() ? 0 : ends_.back() + 1u;
        // Nothing was added since the last end, so a second call, or the one from the first
        // begin(), changes nothing.
        if (points_.size() == start) return;
        const Point& first = points_[start];  // a contour is closed by itself
        const Point& last = points_.back();
        // Compared after rounding, since equal rounded points would leave an edge of no length. A
        // contour of a single point keeps it.
        if (points_.size() > start + 1 && last.onCurve && last.x == first.x && last.y == first.y)
            points_.pop_back();
        ends_.push_back(static_cast<std::uint16_t>(points_.size() - 1));
    }

    // Needs end() before it, or the points of the last contour belong to none. The box comes from
    // all points, control points included, so it can be larger than the ink.
    std::string bytes() const {
        if (points_.empty()) return {};
        const auto [left, right] = std::ranges::minmax(points_, {}, &Point::x);
        const auto [bottom, top] = std::ranges::minmax(points_, {}, &Point::y);
        std::string out;
        for (const int value : {static_cast<int>(ends_.size()), left.x, bottom.y, right.x, top.y})
            put16(out, static_cast<std::size_t>(value));
        for (const std::uint16_t end : ends_) put16(out, end);
        put16(out, 0);  // instructions
        // Without the flags for short or repeated coordinates, each point has one flag byte and
        // two 16-bit differences.
        for (const Point& point : points_) out.push_back(point.onCurve ? 1 : 0);
        for (int Point::*axis : {&Point::x, &Point::y}) {
            // Differences run on across contours and start from 0 on each axis: 100, 150, 120 is
            // written as 100, 50, -30.
            int before = 0;
            for (const Point& point : points_) {
                put16(out, static_cast<std::size_t>(point.*axis - before));
                before = point.*axis;
            }
        }
        return out;
    }

  private:
    struct Point {
        int x, y;
        bool onCurve;
    };
    void add(Vector point, bool onCurve) {
        points_.push_back({static_cast<int>(std::lround(point.x)),
                           static_cast<int>(std::lround(point.y)), onCurve});
        // Kept unrounded, so that the next curve is computed from the true point and rounding does
        // not add up.
        last_ = point;
    }

    std::vector<Point> points_;
    std::vector<std::uint16_t> ends_;  // the last point of each contour
    Vector last_;
};

Contours& of(void* contours) {
    return *static_cast<Contours*>(contours);
}

// The caller owns the result and has to destroy it. Quadratic curves have no callback here, and
// HarfBuzz then hands them over as cubic ones.
hb_draw_funcs_t* makeCalls() {
    hb_draw_funcs_t* const calls = hb_draw_funcs_create();
    hb_draw_funcs_set_move_to_func(
        calls,
        [](hb_draw_funcs_t*, void* contours, hb_draw_state_t*, float x, float y, void*) {
            of(contours).begin({x, y});
        },
        nullptr, nullptr);
    hb_draw_funcs_set_line_to_func(
        calls,
        [](hb_draw_funcs_t*, void* contours, hb_draw_state_t*, float x, float y, void*) {
            of(contours).lineTo({x, y});
        },
        nullptr, nullptr);
    hb_draw_funcs_set_cubic_to_func(
        calls,
        [](hb_draw_funcs_t*, void* contours, hb_draw_state_t*, float x1, float y1, float x2,
           float y2, float x, float y, void*) {
            of(contours).curveTo({x1, y1}, {x2, y2}, {x, y});
        },
        nullptr, nullptr);
    return calls;
}

}  // namespace

// Coordinates arrive in the scale set on the font, which therefore decides the units of the entry.
std::string quadraticOutline(hb_font_t* font, int glyph) {
    const std::unique_ptr<hb_draw_funcs_t, decltype(&hb_draw_funcs_destroy)> calls(
        makeCalls(), hb_draw_funcs_destroy);
    Contours contours;
#if HB_VERSION_ATLEAST(7, 0, 0)
    hb_font_draw_glyph(font, static_cast<hb_codepoint_t>(glyph), calls.get(), &contours);
#else
    hb_font_get_glyph_shape(font, static_cast<hb_codepoint_t>(glyph), calls.get(), &contours);
#endif
    contours.end();
    return contours.bytes();
}

std::string quadraticOutline(const Outline& outline) {
    Contours contours;
    // The verbs decide how many points are taken: one for a move or line, three for a curve, none
    // for a close. The outline must hold that many.
    const PointF* p = outline.points.data();
    const auto next = [&] {
        const PointF point = *p++;
        return Vector{point.x, -point.y};
    };
    for (const Outline::Verb verb : outline.verbs) switch (verb) {
            case Outline::Verb::move:
                contours.begin(next());
                break;
            case Outline::Verb::line:
                contours.lineTo(next());
                break;
            case Outline::Verb::curve: {
                // Taken in separate steps because the order in which arguments are evaluated is
                // not fixed, and the three points must be read in turn.
                const Vector first = next(), second = next();
                contours.curveTo(first, second, next());
                break;
            }
            case Outline::Verb::close:
                break;
        }
    contours.end();
    return contours.bytes();
}

}  // namespace platform::inline oxlayer
