/*
 * Finds the pixels of thin lines and curves and paints them with the pen, or with the gap painter
 * in the odd entries of the dash pattern. outline() turns points into pixels and hands them to
 * line() or curve(); curve() first gathers a trail of pixels, then paints it by dots and by lines
 * where it has jumps. The place in the pattern, dash_ and spent_, is shared by all of them and
 * runs on from piece to piece until a new figure starts. Pixels outside the clip are skipped where
 * possible, but still counted in the pattern.
 */
#include "platform/draw/pixel_line.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace platform::inline oxlayer {
namespace {

POINT pixelAt(PointF p) {
    // The limit keeps the conversion to int defined and lets curve() subtract two pixels without
    // overflow.
    constexpr double kFar = 1 << 27;
    // The ends of arcs often lie on the border of two pixels, a rounding error to either side of
    // it.
    constexpr double kError = 1e-6;
    // The error is added before rounding down, so 2.9999999999 gives pixel 3, as 3.0 does.
    return {static_cast<int>(std::floor(std::clamp(p.x, -kFar, kFar) + kError)),
            static_cast<int>(std::floor(std::clamp(p.y, -kFar, kFar) + kError))};
}

// Rounds towards minus infinity, where plain division would round towards zero: -5 / 4 gives -2. b
// must be positive.
std::int64_t floorDivide(std::int64_t a, std::int64_t b) {
    return a >= 0 ? a / b : -((b - 1 - a) / b);
}

// The row (or column) at each step along the longer side of a line. An exact half goes to the lower
// number, whatever the direction.
class Slope {
  public:
    // The length along the major axis must not be 0, as start() divides by it. Turning both signs
    // round keeps the slope, so a line drawn backwards has the same rows.
    Slope(int fromMajor, int fromMinor, int toMajor, int toMinor)
        : origin_(fromMajor), base_(fromMinor) {
        length_ = std::int64_t{toMajor} - fromMajor;
        rise_ = std::int64_t{toMinor} - fromMinor;
        if (length_ < 0) {
            length_ = -length_;
            rise_ = -rise_;
        }
    }
    void start(int major) {
        // Rounds rise * distance / length with halves going down, in whole numbers: the ceiling of
        // top / (2 * length). For a line from 0,0 to 4,2, major 1 gives top 0 and row 0, though
        // the exact value is 0.5; major 2 gives top 4 and row 1.
        const std::int64_t top = 2 * rise_ * (std::int64_t{major} - origin_) - length_;
        const std::int64_t steps = -floorDivide(-top, 2 * length_);
        minor = static_cast<int>(base_ + steps);
        rest_ = top - steps * 2 * length_;  // above -2 * length, up to 0
    }
    // Goes on to the next higher major, never back. One correction is enough because the rise is
    // at most the length, which isFlat sees to when the axes are chosen.
    void step() {
        rest_ += 2 * rise_;
        if (rest_ > 0) {
            rest_ -= 2 * length_;
            ++minor;
        } else if (rest_ <= -2 * length_) {
            rest_ += 2 * length_;
            --minor;
        }
    }
    int minor = 0;

  private:
    std::int64_t origin_;
    std::int64_t base_;
    std::int64_t length_;
    std::int64_t rise_;
    std::int64_t rest_ = 0;
};

// A diagonal counts as flat. The differences are taken in 64 bits, since two ints can lie further
// apart than an int holds.
bool isFlat(POINT from, POINT to) {
    return std::abs(std::int64_t{to.x} - from.x) >= std::abs(std::int64_t{to.y} - from.y);
}

}  // namespace

void PixelLine::line(POINT from, POINT to) {
    if (dashes_.empty())
        solid(from, to);
    else
        dashed(from, to);
}

// A line whose ends are the same pixel paints nothing, as its only pixel is the end.
void PixelLine::solid(POINT from, POINT to) {
    if (from.y == to.y) {
        // Leaves out the end at whichever side it lies.
        if (from.x < to.x) pen_.span(from.x, to.x, from.y);
        // From 5 back to 2 this paints 3, 4 and 5: the start is in, the end is out.
        if (from.x > to.x) pen_.span(to.x + 1, from.x + 1, from.y);
        return;
    }
    if (from.x == to.x) {
        if (from.y < to.y) pen_.rect({from.x, from.y, from.x + 1, to.y});
        if (from.y > to.y) pen_.rect({from.x, to.y + 1, from.x + 1, from.y + 1});
        return;
    }
    const RECT box{std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x) + 1,
                   std::max(from.y, to.y) + 1};
    const PixelView& target = pen_.target;
    const Ink& ink = pen_.ink;
    if (isFlat(from, to)) {
        // The range of columns without the end pixel, in rising order for either direction, as
        // step() only goes up.
        const int first = from.x < to.x ? from.x : to.x + 1;
        const int end = from.x < to.x ? to.x : from.x + 1;
        // Each part of the clip gets its own slope, started right at its first column, so nothing
        // outside is walked. The ink is used directly here, hence the test of the row against the
        // part.
        pen_.clip.each(box, [&](const RECT& part) {
            Slope slope(from.x, from.y, to.x, to.y);
            int x = std::max(first, part.left);
            const int stop = std::min(end, part.right);
            if (x >= stop) return;
            for (slope.start(x); x < stop; ++x, slope.step())
                if (slope.minor >= part.top && slope.minor < part.bottom)
                    ink.dot(target.row(slope.minor), x, slope.minor);
        });
    } else {
        const int first = from.y < to.y ? from.y : to.y + 1;
        const int end = from.y < to.y ? to.y : from.y + 1;
        pen_.clip.each(box, [&](const RECT& part) {
            Slope slope(from.y, from.x, to.y, to.x);
            int y = std::max(first, part.top);
            const int stop = std::min(end, part.bottom);
            if (y >= stop) return;
            for (slope.start(y); y < stop; ++y, slope.step())
                if (slope.minor >= part.left && slope.minor < part.right)
                    ink.dot(target.row(y), slope.minor, y);
        });
    }
}

void PixelLine::dot(POINT p) {
    if (dashes_.empty()) {
        pen_.span(p.x, p.x + 1, p.y);
        return;
    }
    // Even entries of the pattern are dashes, odd ones gaps. A gap without a painter still uses up
    // its pixel.
    const Painter* painter = dash_ % 2 == 0 ? &pen_ : gaps_;
    if (painter) painter->span(p.x, p.x + 1, p.y);
    advance(1);
}

void PixelLine::advance(std::int64_t pixels) {
    if (dashes_.empty()) return;
    // Whole periods change nothing, so only the remainder is walked: with dashes of 18 and 6, 50
    // pixels move the pattern on by 2. The sum must not be 0. Afterwards spent_ is again below the
    // length of the current dash.
    const std::int64_t period = std::accumulate(dashes_.begin(), dashes_.end(), std::int64_t{0});
    for (pixels %= period; pixels > 0;) {
        const std::int64_t now = std::min<std::int64_t>(pixels, dashes_[dash_] - spent_);
        spent_ += static_cast<int>(now);
        pixels -= now;
        if (spent_ == dashes_[dash_]) {
            spent_ = 0;
            dash_ = (dash_ + 1) % dashes_.size();
        }
    }
}

void PixelLine::dashed(POINT from, POINT to) {
    const bool flat = isFlat(from, to);
    const int start = flat ? from.x : from.y;
    const int end = flat ? to.x : to.y;
    if (start == end) return;
    const std::int64_t length = std::abs(std::int64_t{end} - start);
    const int direction = start < end ? 1 : -1;
    // Only the part beside the clip is walked; the dashes go on as if all of it were.
    const RECT& box = pen_.clip.box();
    const int low = flat ? box.left : box.top;
    const int high = flat ? box.right : box.bottom;
    // Pixels are counted from the start of the line. From 0 to 1000 with a clip of 100 to 200,
    // before is 100 and after is 200; drawn the other way they are 801 and 901, which are columns
    // 199 down to 100.
    const std::int64_t before =
        std::clamp<std::int64_t>(direction > 0 ? low - start : start - (high - 1), 0, length);
    const std::int64_t after =
        std::clamp<std::int64_t>(direction > 0 ? high - start : start - (low - 1), before, length);
    const std::int64_t crossLow = flat ? std::min(from.y, to.y) : std::min(from.x, to.x);
    const std::int64_t crossHigh = flat ? std::max(from.y, to.y) : std::max(from.x, to.x);
    // The line passes wholly to one side of the clip, so only the pattern moves.
    if (crossHigh < (flat ? box.top : box.left) || crossLow >= (flat ? box.bottom : box.right)) {
        advance(length);
        return;
    }
    advance(before);
    Slope slope = flat ? Slope(from.x, from.y, to.x, to.y) : Slope(from.y, from.x, to.y, to.x);
    for (std::int64_t i = before; i < after;) {
        // A level or upright line takes a dash at a time.
        const bool straight = flat ? from.y == to.y : from.x == to.x;
        const int major = static_cast<int>(start + i * direction);
        if (!straight) {
            // Computed afresh for each pixel because the line may run backwards, which step()
            // cannot.
            slope.start(major);
            dot(flat ? POINT{major, slope.minor} : POINT{slope.minor, major});
            ++i;
            continue;
        }
        // A run ends with the dash or with the visible part. It has at least one pixel as long as
        // no dash has length 0; otherwise the loop would not move on.
        const std::int64_t run = std::min<std::int64_t>(after - i, dashes_[dash_] - spent_);
        const int last = static_cast<int>(major + (run - 1) * direction);
        const auto [a, b] = std::minmax(major, last);
        if (const Painter* painter = dash_ % 2 == 0 ? &pen_ : gaps_)
            painter->rect(flat ? RECT{a, from.y, b + 1, from.y + 1}
                               : RECT{from.x, a, from.x + 1, b + 1});
        advance(run);
        i += run;
    }
    advance(length - after);
}

// Gathers the pixels under the curve. Parts beside the clip may be passed over with a straight
// line, so that a huge curve costs no more than what can be seen of it.
void PixelLine::addCurve(const std::array<PointF, 4>& p, int depth) {
    // A curve stays within the bounds of its four points, so if these miss the clip, the curve
    // does too, and so does the straight line between its ends.
    const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
    const auto [top, bottom] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
    const RECT& box = pen_.clip.box();
    const bool hidden = passesOver_ && (right < box.left - 1 || left > box.right ||
                                        bottom < box.top - 1 || top > box.bottom);
    if (hidden) {
        trail_.push_back(pixelAt(p[3]));
        return;
    }
    // The longest distance between neighbouring points, along either axis. Splitting at the middle
    // at least halves it: 1000 comes down to 62.5 after four levels. The depth is a last stop for
    // the recursion.
    double reach = 0;
    for (int i = 0; i < 3; ++i)
        reach = std::max({reach, std::abs(p[i + 1].x - p[i].x), std::abs(p[i + 1].y - p[i].y)});
    if (reach > 64 && depth < 40) {
        const auto middle = [](PointF a, PointF b) {
            return PointF{(a.x + b.x) / 2, (a.y + b.y) / 2};
        };
        const PointF a = middle(p[0], p[1]), b = middle(p[1], p[2]), c = middle(p[2], p[3]);
        const PointF d = middle(a, b), e = middle(b, c), f = middle(d, e);
        addCurve({p[0], a, d, f}, depth + 1);
        addCurve({f, e, c, p[3]}, depth + 1);
        return;
    }
    // No step is longer than a pixel: the speed along a curve is at most three times its reach.
    const int steps = std::max(1, static_cast<int>(std::ceil(3 * reach)));
    for (int i = 1; i <= steps; ++i) {
        const double t = static_cast<double>(i) / steps;
        const double s = 1 - t;
        const double w0 = s * s * s, w1 = 3 * s * s * t, w2 = 3 * s * t * t, w3 = t * t * t;
        const POINT pixel = pixelAt({w0 * p[0].x + w1 * p[1].x + w2 * p[2].x + w3 * p[3].x,
                                     w0 * p[0].y + w1 * p[1].y + w2 * p[2].y + w3 * p[3].y});
        // The trail must hold a pixel already, which curve() puts there. Pixels that repeat are
        // dropped, or a dash would count them twice.
        if (pixel.x != trail_.back().x || pixel.y != trail_.back().y) trail_.push_back(pixel);
    }
}

void PixelLine::curve(const std::array<PointF, 4>& points) {
    // The dashes that can be seen go on from those that cannot, so each of their pixels counts.
    constexpr double kLongest = 1 << 16;
    const auto [left, right] = std::minmax({points[0].x, points[1].x, points[2].x, points[3].x});
    const auto [top, bottom] = std::minmax({points[0].y, points[1].y, points[2].y, points[3].y});
    // Undashed curves may skip hidden parts freely. Dashed ones do so only if longer than kLongest
    // on a side, where the exact count of pixels gives way to speed.
    passesOver_ = dashes_.empty() || right - left > kLongest || bottom - top > kLongest;
    trail_.assign(1, pixelAt(points[0]));
    addCurve(points, 0);
    const auto besides = [](POINT a, POINT b) {
        return std::abs(a.x - b.x) <= 1 && std::abs(a.y - b.y) <= 1;
    };
    // The last pixel is not painted, as in line(). A jump comes from a part that was passed over
    // and is drawn as a line, which also moves the dashes on.
    for (std::size_t i = 0; i + 1 < trail_.size(); ++i) {
        const POINT here = trail_[i];
        if (!besides(here, trail_[i + 1])) {
            line(here, trail_[i + 1]);
            continue;
        }
        dot(here);
        // Of a step sideways and one up only the diagonal remains, so that the line stays thin.
        if (i + 2 < trail_.size() && besides(here, trail_[i + 2])) ++i;
    }
}

void PixelLine::outline(const Outline& outline) {
    using Verb = Outline::Verb;
    // The points are read in step with the verbs: one for a move or a line, three for a curve,
    // none for a close. They must match, as nothing checks the end.
    const PointF* p = outline.points.data();
    PointF start;
    PointF here;
    for (const Verb verb : outline.verbs) {
        switch (verb) {
            case Verb::move:
                start = here = *p++;
                // Each figure starts its dashes afresh; a close does not.
                dash_ = 0;
                spent_ = 0;
                break;
            case Verb::line:
                line(pixelAt(here), pixelAt(*p));
                here = *p++;
                break;
            case Verb::curve:
                curve({here, p[0], p[1], p[2]});
                here = p[2];
                p += 3;
                break;
            case Verb::close:
                line(pixelAt(here), pixelAt(start));
                here = start;
                break;
        }
    }
}

}  // namespace platform::inline oxlayer
