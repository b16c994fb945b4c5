/*
 * Turns a figure into a region by painting it white on zeroed pixels and reading back where the
 * ink landed. The outline's box, cut to the limit, is walked in strips that share one buffer. Each
 * unbroken run of nonzero pixels in a row becomes a rectangle one pixel high, and cairo joins
 * these to the region.
 */
#include "platform/draw/outline_region.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>

#include "platform/draw/coverage.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

namespace {

// Needs at least one point. Rounds outwards: x from 1.2 to 3.5 gives left 1 and right 4.
RECT boxAround(std::span<const PointF> points) {
    double left = points[0].x;
    double top = points[0].y;
    double right = left;
    double bottom = top;
    for (const PointF& p : points) {
        left = std::min(left, p.x);
        top = std::min(top, p.y);
        right = std::max(right, p.x);
        bottom = std::max(bottom, p.y);
    }
    // Casting a double that does not fit the integer is undefined, hence the clamp; with this
    // bound right minus left fits an int too.
    static constexpr double kFar = 1 << 27;
    const auto whole = [](double value) {
        return static_cast<std::int32_t>(std::clamp(value, -kFar, kFar));
    };
    return {whole(std::floor(left)), whole(std::floor(top)), whole(std::ceil(right)),
            whole(std::ceil(bottom))};
}

}  // namespace

std::shared_ptr<const Region> regionOfOutline(const Outline& outline, int polyFillMode,
                                              const RECT& limit) {
    if (outline.points.empty()) return std::make_shared<Region>(RECT{});
    const RECT box = intersection(boxAround(outline.points), limit);
    if (isEmpty(box)) return std::make_shared<Region>(RECT{});

    // Painted in strips, so that a whole printed page needs little memory.
    constexpr int kStrip = 256;
    const int width = widthOf(box);
    const auto strip = PixelBuffer::create(width, std::min(kStrip, heightOf(box)), true);
    if (!strip) return std::make_shared<Region>(box);
    const PixelView& pixels = strip->view;
    const DcState plain;
    const Clip clip(pixels, plain);
    const Ink white(pixels, RGB(255, 255, 255), R2_COPYPEN);
    std::vector<cairo_rectangle_int_t> spans;
    for (int top = box.top; top < box.bottom; top += pixels.height) {
        // The buffer still holds the strip before.
        std::fill_n(pixels.data, pixels.stride * pixels.height, 0);
        Outline moved = outline;
        for (PointF& p : moved.points) p = {p.x - box.left, p.y - top};
        fillOutline({pixels, clip, white}, moved, polyFillMode);
        // A box of 600 rows takes strips of 256, 256 and 88; the last leaves rows of the buffer
        // that lie below the box.
        for (int y = 0; y < std::min(pixels.height, box.bottom - top); ++y) {
            const std::uint32_t* row = pixels.row(y);
            const std::uint32_t* end = row + width;
            // With box.left 10, a row of 0 0 w w 0 w gives x 12 with width 2 and x 15 with width
            // 1.
            for (const std::uint32_t* at = row;
                 (at = std::find_if(at, end, [](std::uint32_t p) { return p != 0; })) != end;) {
                const std::uint32_t* stop = std::find(at, end, 0u);
                spans.push_back({box.left + static_cast<int>(at - row), top + y,
                                 static_cast<int>(stop - at), 1});
                at = stop;
            }
        }
    }
    return std::make_shared<Region>(Region::Owned(
        cairo_region_create_rectangles(spans.data(), static_cast<int>(spans.size()))));
}

}  // namespace platform::inline oxlayer
