#include "engine/text/text_bevel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "engine/output/context.h"
#include "engine/paint/bevel_light.h"
#include "platform/fork_safe.h"
#include "platform/rect.h"

namespace ox {

using platform::POINT;

namespace {

constexpr std::int32_t kFixedRings = 10;
constexpr std::size_t kMostExits = 10;

// First eighths of the rings of radius 1 to 10.
constexpr std::initializer_list<POINT> kOctants[kFixedRings] = {
    {{1, 0}, {1, 1}},
    {{2, 0}, {2, 1}},
    {{3, 0}, {3, 1}, {3, 2}, {2, 2}},
    {{4, 0}, {4, 1}, {4, 2}, {3, 3}},
    {{5, 0}, {5, 1}, {5, 2}, {4, 3}},
    {{6, 0}, {6, 1}, {6, 2}, {5, 3}, {5, 4}, {4, 4}},
    {{7, 0}, {7, 1}, {7, 2}, {6, 3}, {6, 4}, {5, 5}},
    {{8, 0}, {8, 1}, {8, 2}, {7, 3}, {7, 4}, {6, 5}},
    {{9, 0}, {9, 1}, {9, 2}, {9, 3}, {8, 3}, {8, 4}, {8, 5}, {7, 5}, {7, 6}, {6, 6}},
    {{10, 0}, {10, 1}, {10, 2}, {10, 3}, {9, 4}, {9, 5}, {8, 6}, {7, 7}},
};

double angleOf(double x, double y) {
    if (x == 0 && y == 0) return 0;
    const double degrees = std::atan2(y, x) * 180 / 3.14159;
    return degrees < 0 ? degrees + 360 : degrees;
}

struct Direction {
    double x;
    double y;
};

// By whole degrees. Rings have their pixels by this value of a full turn, not by the exact one.
const std::array<Direction, 360>& directions() {
    constexpr double kFullTurn = 6.28318;
    return platform::madeOnce([] {
        std::array<Direction, 360> all;
        for (std::size_t degrees = 0; degrees < all.size(); ++degrees) {
            const double angle = static_cast<double>(degrees) * kFullTurn / 360;
            all[degrees] = {std::cos(angle), std::sin(angle)};
        }
        return all;
    });
}

// Offsets by growing angle from (radius, 0), y up.
std::vector<POINT> makeRing(std::int32_t radius) {
    std::vector<POINT> ring;
    if (radius > kFixedRings) {
        const std::int32_t count = std::min(6 * radius, 360);
        POINT previous{};
        for (std::int32_t k = 0; k < count; ++k) {
            const Direction& direction = directions()[k * 360 / count];
            const POINT point{static_cast<std::int32_t>(std::lround(radius * direction.x)),
                              static_cast<std::int32_t>(std::lround(radius * direction.y))};
            if (point.x != previous.x || point.y != previous.y) ring.push_back(point);
            previous = point;
        }
        return ring;
    }
    std::map<double, POINT> sorted;
    for (const POINT& p : kOctants[radius - 1])
        for (const POINT& q : {p, POINT{p.y, p.x}})
            for (const std::int32_t sx : {1, -1})
                for (const std::int32_t sy : {1, -1})
                    sorted[angleOf(sx * q.x, sy * q.y)] = {sx * q.x, sy * q.y};
    for (const auto& [angle, point] : sorted) ring.push_back(point);
    return ring;
}

// A direction in which the text can be left: background pixels that follow each other on a ring.
struct Exit {
    std::int32_t count = 0;
    double x = 0;
    double y = 0;

    Exit& operator+=(const Exit& other) {
        count += other.count;
        x += other.x;
        y += other.y;
        return *this;
    }
};

class Exits {
  public:
    void add(const Exit& exit) { exits_[size_++] = exit; }
    void joinLastToFirst() { exits_[0] += exits_[--size_]; }
    std::size_t size() const { return size_; }
    bool isFull() const { return size_ == kMostExits; }
    const Exit* begin() const { return exits_.data(); }
    const Exit* end() const { return exits_.data() + size_; }
    Exit sum() const {
        Exit all;
        for (const Exit& exit : *this) all += exit;
        return all;
    }
    // Degrees that hold all of them.
    std::int32_t spread() const {
        std::array<std::int32_t, kMostExits> angles;
        angles.fill(360);
        std::transform(begin(), end(), angles.begin(), [](const Exit& exit) {
            return static_cast<std::int32_t>(angleOf(exit.x, exit.y));
        });
        std::sort(angles.begin(), angles.end());
        std::int32_t gap = angles[0] + 360 - angles[size_ - 1];
        for (std::size_t i = 1; i < size_; ++i) gap = std::max(gap, angles[i] - angles[i - 1]);
        return 360 - gap;
    }

  private:
    std::array<Exit, kMostExits> exits_;
    std::size_t size_ = 0;
};

double angleBetween(const Exit& a, const Exit& b) {
    const double difference = std::abs(angleOf(b.x, b.y) - angleOf(a.x, a.y));
    return std::min(difference, 360 - difference);
}

// Degrees up to which directions count as one. The more pixels of the background have been found,
// the less may others turn away from them.
struct Tolerance {
    std::int32_t atFirst;
    std::int32_t lessPerPixel;
    std::int32_t least;

    std::int32_t after(std::int32_t pixels) const {
        return std::max(atFirst - lessPerPixel * pixels, least);
    }
};

// Exits that lie on one side of the pixel, and those so far apart that slopes meet there.
constexpr std::int32_t kOneSideSpread = 60;
constexpr std::int32_t kRidgeSpread = 120;
// So many pixels of the background are enough for a direction; fewer where a ring has several
// exits.
constexpr std::int32_t kEnoughPixels = 50;
constexpr std::int32_t kEnoughAtCorners = 15;

class EdgeFinder {
  public:
    EdgeFinder(const Mask& ink, std::int32_t bevelWidth)
        : ink_(ink), bevelWidth_(bevelWidth), depths_(depthsOf(ink)) {
        for (std::int32_t radius = 1; radius <= bevelWidth; ++radius)
            rings_.push_back(makeRing(radius));
    }

    // False when the pixel lies deeper in the text than the bevel reaches.
    bool normalAt(std::int32_t x, std::int32_t y, std::int32_t& angle);
    // Where slopes meet.
    const std::vector<POINT>& ridges() const { return ridges_; }

  private:
    static std::vector<std::int32_t> depthsOf(const Mask&);
    Exits exitsAt(std::int32_t radius, std::int32_t x, std::int32_t y) const;

    const Mask& ink_;
    std::int32_t bevelWidth_;
    // The smallest ring about each pixel that can meet the background.
    std::vector<std::int32_t> depths_;
    std::vector<std::vector<POINT>> rings_;
    std::vector<POINT> ridges_;
};

std::vector<std::int32_t> EdgeFinder::depthsOf(const Mask& ink) {
    const std::int32_t width = ink.width(), height = ink.height();
    // First the distance to the background in the column, then the nearest place of the row by the
    // lower envelope of a parabola for each column. All around the picture is background.
    std::vector<std::int32_t> depths(std::size_t(width) * height);
    const auto row = [&](std::int32_t y) { return &depths[std::size_t(width) * y]; };
    for (std::int32_t y = 0; y < height; ++y)
        for (std::int32_t x = 0; x < width; ++x)
            row(y)[x] = ink.row(y)[x] ? 1 + (y > 0 ? row(y - 1)[x] : 0) : 0;
    for (std::int32_t y = height - 1; y >= 0; --y)
        for (std::int32_t x = 0; x < width; ++x)
            row(y)[x] = std::min(row(y)[x], 1 + (y + 1 < height ? row(y + 1)[x] : 0));

    struct Parabola {
        double x;
        double lowest;  // squared distance at x
        double from;    // the lowest of all from here on
    };
    std::vector<Parabola> envelope;
    for (std::int32_t y = 0; y < height; ++y) {
        envelope.clear();
        for (std::int32_t x = -1; x <= width; ++x) {
            const double column = x < 0 || x == width ? 0 : row(y)[x];
            Parabola next{double(x), column * column, -1};
            while (!envelope.empty()) {
                const Parabola& last = envelope.back();
                next.from = ((next.lowest + next.x * next.x) - (last.lowest + last.x * last.x)) /
                            (2 * (next.x - last.x));
                if (next.from > last.from) break;
                envelope.pop_back();
            }
            if (envelope.empty()) next.from = -1;
            envelope.push_back(next);
        }
        std::size_t at = 0;
        for (std::int32_t x = 0; x < width; ++x) {
            while (at + 1 < envelope.size() && envelope[at + 1].from <= x) ++at;
            const double dx = x - envelope[at].x;
            // The points of a ring lie up to that much beside its radius.
            constexpr double kRounding = 0.72;
            const double distance = std::sqrt(dx * dx + envelope[at].lowest);
            row(y)[x] = std::max(static_cast<std::int32_t>(std::ceil(distance - kRounding)), 1);
        }
    }
    return depths;
}

Exits EdgeFinder::exitsAt(std::int32_t radius, std::int32_t x, std::int32_t y) const {
    // Near exits weigh more.
    const double weight = double(bevelWidth_) * bevelWidth_ / ((radius + 2.0) * (radius + 2.0));
    const auto share = [&](std::int32_t d) {
        return d == 0 ? 0 : weight * (d > 0 ? d + 3 : d - 3);
    };
    Exits exits;
    Exit open;
    bool inkSeen = false, startsOutside = false;
    const std::vector<POINT>& ring = rings_[radius - 1];
    for (const POINT& offset : ring) {
        if (ink_.has(x + offset.x, y - offset.y)) {
            if (open.count > 0) exits.add(std::exchange(open, {}));
            if (exits.isFull()) return exits;
            inkSeen = true;
            continue;
        }
        startsOutside = startsOutside || &offset == ring.data();
        open += {1, share(offset.x), share(offset.y)};
    }
    if (open.count > 0 && inkSeen) {
        exits.add(open);
        if (exits.size() >= 2 && startsOutside) exits.joinLastToFirst();
    }
    return exits;
}

bool EdgeFinder::normalAt(std::int32_t x, std::int32_t y, std::int32_t& angle) {
    Exit total, first;  // `first` is what the nearest ring with an exit gave
    std::int32_t firstRadius = 0;
    std::size_t lastCount = 0;
    const auto add = [&](const Exit& exit) {
        total += exit;
        if (firstRadius == 0) first = total;
    };
    const auto addRidge = [&] { ridges_.push_back({x, y}); };
    const auto found = [&] {
        angle = static_cast<std::int32_t>(angleOf(total.x, total.y));
        return true;
    };

    for (std::int32_t radius = depths_[std::size_t(ink_.width()) * y + x]; radius < bevelWidth_;
         ++radius) {
        if (lastCount > 0 && firstRadius == 0) firstRadius = radius - 1;
        const Exits exits = exitsAt(radius, x, y);
        lastCount = exits.size();
        if (lastCount == 0) continue;
        if (radius + 1 == bevelWidth_ && total.count == 0) addRidge();
        const std::int32_t seen = total.count;

        if (lastCount == 1) {
            // Small rings are too coarse to tell another slope by its direction.
            constexpr std::int32_t kCoarseRings = 4, kCoarsePixels = 3;
            constexpr Tolerance kSameSlope{45, 3, 15};
            const Exit& exit = *exits.begin();
            if (seen > kCoarsePixels && radius > kCoarseRings &&
                angleBetween(first, exit) > kSameSlope.after(seen))
                return found();
            add(exit);
            if (total.count >= kEnoughPixels) return found();
            continue;
        }

        const std::int32_t spread = exits.spread();
        if (seen == 0) {
            if (spread >= kRidgeSpread) addRidge();
            if (spread < kOneSideSpread) {
                add(exits.sum());
                continue;
            }
            constexpr Tolerance kWiderRing{100, 3, 70};
            const Exits next = exitsAt(radius + 1, x, y);
            const std::int32_t count = exits.sum().count;
            if (next.size() == 1) {
                add(exits.sum());
                add(*next.begin());
                if (total.count < kEnoughPixels) continue;
            } else if (next.size() > 1 && next.spread() < kWiderRing.after(count)) {
                total = next.sum();
            } else {
                const auto byCount = [](const Exit& a, const Exit& b) { return a.count < b.count; };
                const Exit largest = *std::max_element(exits.begin(), exits.end(), byCount);
                const Exit smallest = *std::min_element(exits.begin(), exits.end(), byCount);
                total = largest;
                if (lastCount > 2 || 2 * smallest.count >= largest.count) addRidge();
            }
            return found();
        }
        if (seen < kEnoughAtCorners) {
            // The nearest exit alone, else all of them, else the nearest one if it is not too far.
            constexpr Tolerance kStraightOn{45, 2, 25}, kAllTogether{120, 5, 70}, kBent{60, 2, 40};
            const Exit nearest =
                *std::min_element(exits.begin(), exits.end(), [&](const Exit& a, const Exit& b) {
                    return angleBetween(total, a) < angleBetween(total, b);
                });
            const double turn = angleBetween(total, nearest);
            if (turn < kStraightOn.after(seen)) {
                add(nearest);
                continue;
            }
            if (spread < kAllTogether.after(seen)) {
                add(exits.sum());
                continue;
            }
            if (turn < kBent.after(seen)) {
                add(nearest);
                continue;
            }
        }
        if (firstRadius + 1 == radius && spread >= kRidgeSpread) addRidge();
        return found();
    }
    return total.count > 0 && found();
}

}  // namespace

void bevelTextBitmap(Raster& picture, const Mask& ink, std::int32_t bevelWidth, std::int32_t style,
                     std::int32_t depth) {
    constexpr std::int32_t kSunken = 2;
    // From counter-clockwise, 0 right, to clockwise, 0 up. A sunken edge faces the other way.
    const std::int32_t turn = 90 + 360 + (style == kSunken ? 180 : 0);
    EdgeFinder edges(ink, bevelWidth);
    BevelLight light(depth);
    for (std::int32_t y = 0; y < picture.height(); ++y)
        for (std::int32_t x = 0; x < picture.width(); ++x) {
            if (!ink.row(y)[x]) continue;
            std::int32_t angle = 0;
            const bool edge = edges.normalAt(x, y, angle);
            light.apply(picture.at(x, y), edge ? (turn - angle) % 360 : BevelLight::kFlat);
        }
    if (edges.ridges().empty()) return;
    const Raster before = picture;
    for (const POINT& ridge : edges.ridges()) smoothPixel3x3(picture, before, ridge.x, ridge.y, 1);
}

EffectPictures bevelledText(OutputContext& context, const EffectObject& object,
                            const ExtendedDrawAttributes& a, const StrokeWidth& stroke) {
    const auto widthAt = [&](std::int32_t dpi) {
        const std::int32_t pixels = stroke.pixels * dpi / stroke.dpi;
        return std::max(std::clamp<std::int32_t>(a.frameSize, 0, 100) * (pixels / 2) / 100, 1);
    };
    // The bevel looks for the edge of the ink within its own width.
    const std::int32_t reach = widthAt(context.view.targetDpi) + 1;
    const EffectView view =
        object.view(context, shownPart(context, object.extent(context), {reach, reach}));
    if (platform::isEmpty(view.page)) return {};
    Raster picture = renderObject(context, object, view, EffectInk::kOwn);
    Mask ink = renderObject(context, object, view, EffectInk::kBody).ink();
    if (picture.empty() || ink.empty()) return {};
    bevelTextBitmap(picture, ink, widthAt(view.dpi), a.frameStyle,
                    std::min<std::int32_t>(a.frameDepth, 50));
    return onlyPicture({std::move(picture), std::move(ink), view.page});
}

}  // namespace ox
