// How the coordinates of a metafile become pixels.
#pragma once

#include <cmath>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer::emf {

// x' = xx * x + yx * y + dx; the fields lie as in the records.
struct Matrix {
    float xx = 1, xy = 0, yx = 0, yy = 1, dx = 0, dy = 0;
};

class Transform {
  public:
    double xx = 1, xy = 0, yx = 0, yy = 1, dx = 0, dy = 0;

    Transform() = default;
    Transform(double xx, double xy, double yx, double yy, double dx, double dy)
        : xx(xx), xy(xy), yx(yx), yy(yy), dx(dx), dy(dy) {}
    explicit Transform(const Matrix& m) : Transform(m.xx, m.xy, m.yx, m.yy, m.dx, m.dy) {}

    // First this one, then the next.
    Transform then(const Transform& next) const {
        return {xx * next.xx + xy * next.yx,           xx * next.xy + xy * next.yy,
                yx * next.xx + yy * next.yx,           yx * next.xy + yy * next.yy,
                dx * next.xx + dy * next.yx + next.dx, dx * next.xy + dy * next.yy + next.dy};
    }

    PointF operator()(PointF p) const {
        return {xx * p.x + yx * p.y + dx, xy * p.x + yy * p.y + dy};
    }
    POINT operator()(POINT p) const {
        const PointF to = (*this)(PointF{double(p.x), double(p.y)});
        return {rounded(to.x), rounded(to.y)};
    }

    double widthScale() const { return std::hypot(xx, xy); }
    double heightScale() const { return std::hypot(yx, yy); }
    // Rectangles stay upright and unmirrored.
    bool isPlain() const { return xy == 0 && yx == 0 && xx > 0 && yy > 0; }
    // Rectangles stay such, though a quarter turn may change their sides. Its cosine is seldom
    // quite 0; what is left of it moves no pixel of a page.
    bool keepsRectangles() const {
        const auto none = [](double value, double beside) {
            return std::abs(value) <= 1e-5 * std::abs(beside);
        };
        return (none(xy, xx) && none(yx, yy)) || (none(xx, xy) && none(yy, yx));
    }
    bool isUsable() const {
        return std::isfinite(xx + xy + yx + yy + dx + dy) && xx * yy != xy * yx;
    }

    static std::int32_t rounded(double value) {
        constexpr double kFar = 1 << 27;
        return static_cast<std::int32_t>(std::lround(std::fmin(std::fmax(value, -kFar), kFar)));
    }
};

}  // namespace platform::inline oxlayer::emf
