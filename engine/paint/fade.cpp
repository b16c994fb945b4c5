// A fade-out repeats an object's silhouette step by step towards one corner, in colours that change
// with each step, as if the object were drawn out of the page.
#include <algorithm>
#include <map>
#include <utility>

#include "engine/output/context.h"
#include "engine/output/draw_state.h"
#include "engine/paint/gradient.h"
#include "engine/paint/object_effects.h"
#include "engine/paint/soft_edge.h"
#include "platform/rect.h"

namespace ox {

using platform::COLORREF;
using platform::POINT;
using platform::RECT;

namespace {

// Both tables of this kind are indexed with the kind less 21. y grows downwards, so 21 goes up and
// to the left and 24 down and to the right.
constexpr POINT kDirections[4] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};  // of effects 21 to 24

// The whole effect is moved on by shares of a pixel of 96 dpi, so that none of it looks out behind
// the object on the other side.
POINT fadeShift(const OutputContext& context, std::int32_t kind) {
    struct Share {
        std::int32_t x, y;  // tenths
    };
    constexpr Share kShares[4] = {{15, 3}, {12, 5}, {10, 10}, {12, 3}};
    // The dpi is divided first, in whole numbers: 600 dpi at a zoom of 100 gives 6 * 100 = 600.
    // Kind 21 then moves the effect by 600 * 15 / 1000 = 9 pixels to the left and 600 * 3 / 1000 =
    // 1 pixel up.
    const std::int32_t pixels = context.view.targetDpi / 96 * context.view.zoom;  // hundredths
    const Share& share = kShares[kind - 21];
    return {kDirections[kind - 21].x * (pixels * share.x / 1000),
            kDirections[kind - 21].y * (pixels * share.y / 1000)};
}

// Where the silhouette lies at each step, the nearest one first.
std::vector<POINT> extrusionSteps(POINT direction, std::int32_t reachX, std::int32_t reachY) {
    // The longer reach sets the number of steps, so that no step moves more than one pixel along
    // either axis.
    const std::int32_t count = std::max(reachX, reachY);
    std::vector<POINT> steps;
    // Both reaches are at least 1, so this product means one pixel each way. No step is made then,
    // and only the object itself gets painted.
    if (reachX * reachY == 1) return steps;
    steps.reserve(count);
    for (std::int32_t i = 1; i <= count; ++i) {
        // The shorter reach is spread over the steps and starts at 1. Reaches of 6 and 3 give
        // (1,1), (2,1), (3,1), (4,2), (5,2) and (6,3), before the signs of the direction.
        const auto part = [&](std::int32_t reach) {
            return std::clamp(static_cast<std::int32_t>(std::int64_t{reach} * i / count), 1, reach);
        };
        steps.push_back({direction.x * part(reachX), direction.y * part(reachY)});
    }
    return steps;
}

// A stretch of set pixels in row y, from first up to but not including end.
struct Run {
    std::int32_t y, first, end;
};

std::vector<Run> runsOf(const Mask& mask) {
    std::vector<Run> runs;
    for (std::int32_t y = 0; y < mask.height(); ++y) {
        const std::uint8_t* row = mask.row(y);
        const std::uint8_t* end = row + mask.width();
        // The search looks for a 1 and a 0 in turn, so the mask may hold no other values. The row
        // 0 1 1 0 1 gives the runs 1 to 3 and 4 to 5; a run that touches the right edge ends at
        // the width.
        for (const std::uint8_t* first = std::find(row, end, 1); first != end;) {
            const std::uint8_t* last = std::find(first, end, 0);
            runs.push_back(
                {y, static_cast<std::int32_t>(first - row), static_cast<std::int32_t>(last - row)});
            first = std::find(last, end, 1);
        }
    }
    return runs;
}

// What a silhouette that is moved by a pixel or two shows beside the one that covers it.
class UncoveredEdges {
  public:
    // Only a reference is kept, so the mask must outlive this object and stay unchanged while
    // edges are remembered.
    explicit UncoveredEdges(const Mask& mask) : mask_(mask) {}

    // `move` is the farther position less the nearer one. The reference returned stays valid when
    // later moves are added, since a map does not move its entries.
    const std::vector<Run>& beside(POINT move) {
        const auto [edge, isNew] = edges_.try_emplace({move.x, move.y});
        if (isNew) {
            // A pixel is dropped when the nearer silhouette covers the place it is moved to. Of a
            // bar over columns 2 to 5, a move by (1, 0) leaves only column 5.
            Mask rest = mask_;
            for (std::int32_t y = 0; y < mask_.height(); ++y)
                for (std::int32_t x = 0; x < mask_.width(); ++x)
                    if (mask_.has(x + move.x, y + move.y)) rest.row(y)[x] = 0;
            edge->second = runsOf(rest);
        }
        return edge->second;
    }

  private:
    const Mask& mask_;
    // Steps repeat the same few moves, so the mask is searched once for each different move and
    // not once per step.
    std::map<std::pair<std::int32_t, std::int32_t>, std::vector<Run>> edges_;
};

Raster paintExtrusion(const Mask& mask, const std::vector<POINT>& steps, COLORREF nearColour,
                      COLORREF farColour) {
    // Without steps the count is still 1, and the object is painted at depth 1 of 1.
    const auto count = std::max<std::int32_t>(static_cast<std::int32_t>(steps.size()), 1);
    Raster picture(mask.width(), mask.height());
    // Depth 1 is the farthest silhouette and `count` the nearest. With three steps the depths are
    // 1, 2 and 3, and the object itself is painted at 3 again.
    const auto paint = [&](const std::vector<Run>& runs, POINT step, std::int32_t depth) {
        const auto channel = [&](auto part) {
            return static_cast<std::uint8_t>(
                gradientStep(part(farColour), part(nearColour), depth, count));
        };
        // Pixels of the picture are stored blue first.
        const std::uint8_t colour[3] = {channel(platform::GetBValue), channel(platform::GetGValue),
                                        channel(platform::GetRValue)};
        for (const Run& run : runs) {
            const std::int32_t y = run.y + step.y;
            // A moved run can leave the picture on any side, so rows are skipped and columns cut
            // here before anything is written.
            if (y < 0 || y >= mask.height()) continue;
            const std::int32_t end = std::min(run.end + step.x, mask.width());
            for (std::int32_t x = std::max(run.first + step.x, 0); x < end; ++x)
                std::copy_n(colour, 3, picture.at(x, y));
        }
    };
    // From the farthest to the nearest, each but for what the next one covers.
    UncoveredEdges edges(mask);
    for (std::int32_t i = static_cast<std::int32_t>(steps.size()) - 1; i >= 0; --i) {
        // Before the first step lies the object itself, at no offset.
        const POINT step = steps[i], nearer = i > 0 ? steps[i - 1] : POINT{};
        // A thin slanted line would leave gaps where a step goes to the side and down at once.
        if (i > 0) paint(edges.beside({step.x - nearer.x, 0}), {step.x, nearer.y}, count - i);
        paint(edges.beside({step.x - nearer.x, step.y - nearer.y}), step, count - i);
    }
    // The object's own place comes last and whole, over what the steps have left there.
    paint(runsOf(mask), {0, 0}, count);
    return picture;
}

EffectPictures fadeOut(OutputContext& context, const EffectObject& object,
                       const ExtendedDrawAttributes& a) {
    const POINT direction = kDirections[a.effectKind - 21];
    const auto reach = [&](std::int32_t offset) {
        // At least one pixel, and one more to spare for rounding.
        return std::max(pagePixels(context, offset), 1) + 1;
    };
    RECT region = object.extent(context);
    (direction.x < 0 ? region.left : region.right) += direction.x * reach(a.extrudeDx);
    (direction.y < 0 ? region.top : region.bottom) += direction.y * reach(a.extrudeDy);
    const POINT shift = fadeShift(context, a.effectKind);
    // The margins include the shift because the finished picture is moved by it, which can bring
    // pixels into sight from farther out.
    const EffectView view =
        object.view(context, shownPart(context, region,
                                       {reach(a.extrudeDx) + std::abs(shift.x),
                                        reach(a.extrudeDy) + std::abs(shift.y)}));
    if (isEmpty(view.page)) return {};
    const Mask mask = renderObject(context, object, view, EffectInk::kBody).ink();
    if (mask.empty()) return {};
    // The steps are counted in pixels of the view, in which the mask was drawn, while the region
    // above is in page pixels.
    const std::vector<POINT> steps = extrusionSteps(
        direction, std::max(view.pixels(a.extrudeDx), 1), std::max(view.pixels(a.extrudeDy), 1));
    // With a single colour both ends are the same, so the steps do not change in colour.
    const COLORREF far = a.extrudeColors == 1 ? a.extrudeColor1 : a.extrudeColor2;
    EffectPicture picture{
        paintExtrusion(mask, steps, a.extrudeColor1, far), {}, platform::moved(view.page, shift)};
    // This needs the picture at its final, shifted place, and must come before the picture is
    // handed over.
    clearBehind(context, object, picture);
    return onlyPicture(std::move(picture));
}

EffectPictures softEdge(OutputContext& context, const EffectObject& object,
                        const ExtendedDrawAttributes& a, COLORREF colour) {
    // A negative size counts as 0, which still leaves a margin of one pixel.
    const std::int32_t soft = pagePixels(context, std::max<std::int32_t>(a.softEdgeSize, 0)) + 1;
    RECT region = object.extent(context);
    // Unlike the fade-out, a soft edge spreads to all four sides and is not shifted afterwards.
    region = {region.left - soft, region.top - soft, region.right + soft, region.bottom + soft};
    const EffectView view = effectView(context, shownPart(context, region, {soft, soft}));
    if (isEmpty(view.page)) return {};
    const Mask mask = renderObject(context, object, view, EffectInk::kSilhouette).ink();
    if (mask.empty()) return {};
    return onlyPicture({shadeSoftEdge(mask, view.pixels(a.softEdgeSize), colour), {}, view.page});
}

}  // namespace

void draw3dEffect(EffectPage& page, const EffectObject& object, const ExtendedDrawAttributes& a,
                  COLORREF objectColour, std::int32_t part) {
    if (!hasFade(a)) return;
    page.draw(
        EffectKind::kFade, part,
        [&] {
            // A soft edge goes before the fade-out when the attributes ask for both.
            return hasSoftEdge(a) ? softEdge(page.context(), object, a, objectColour)
                                  : fadeOut(page.context(), object, a);
        },
        &object);
}

}  // namespace ox
