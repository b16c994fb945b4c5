/*
 * Implements clip regions on top of Cairo's regions, together with the GDI calls that create them,
 * select them into a context and ask for the visible box. Regions are shared as const: combining
 * makes a new one, so a handle and several contexts may hold the same region. The rectangles are
 * read from Cairo once, at construction, and their number decides the type. A context whose clip
 * is null is not clipped.
 */
#include <cairo.h>

#include <algorithm>
#include <new>
#include <utility>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {
namespace {

// Far outside any device, yet safe to subtract.
constexpr int kFar = 1 << 29;

// Corners in the wrong order are swapped: left 30 and right 10 become x 10 and width 20. After the
// clamp a width is at most 2^30 and fits an int.
cairo_rectangle_int_t fromRect(const RECT& r) {
    const auto near = [](int v) { return std::clamp(v, -kFar, kFar); };
    const auto [left, right] = std::minmax({near(r.left), near(r.right)});
    const auto [top, bottom] = std::minmax({near(r.top), near(r.bottom)});
    return {left, top, right - left, bottom - top};
}

Region::Owned makeRegion(std::span<const RECT> rects) {
    std::vector<cairo_rectangle_int_t> rectangles(rects.size());
    std::transform(rects.begin(), rects.end(), rectangles.begin(), fromRect);
    return Region::Owned(
        cairo_region_create_rectangles(rectangles.data(), static_cast<int>(rectangles.size())));
}

RECT toRect(const cairo_rectangle_int_t& r) {
    return {r.x, r.y, r.x + r.width, r.y + r.height};
}

class RegionObject : public GdiObject {
  public:
    static constexpr HandleKind kKind = HandleKind::region;
    explicit RegionObject(std::shared_ptr<const Region> region)
        : GdiObject(kKind), region(std::move(region)) {}

    const std::shared_ptr<const Region> region;
};

// Puts a new region in place of the old one instead of changing it, so other holders of the old
// clip notice nothing. Without a clip, RGN_AND yields the given region itself, which is then
// shared.
int combineClip(DcState& state, std::shared_ptr<const Region> region, int mode) {
    auto& clip = state.clip;
    if (mode == RGN_COPY || (!clip && mode == RGN_AND)) {
        clip = std::move(region);
    } else {
        // The remaining modes need a first operand, so no clip becomes a rectangle larger than any
        // device. RGN_DIFF then leaves everything except the region.
        if (!clip) clip = std::make_shared<const Region>(RECT{-kFar, -kFar, kFar, kFar});
        clip = Region::combine(*clip, *region, mode);
    }
    return clip->type();
}

}  // namespace

Region::Region(const RECT& rect) : Region(std::span(&rect, 1)) {}

Region::Region(std::span<const RECT> rects) : Region(makeRegion(rects)) {}

void Region::Destroy::operator()(cairo_region_t* region) const {
    cairo_region_destroy(region);
}

// The other constructors end here. Cairo reports lack of memory through the status of the region,
// and throwing on it means that a finished Region has usable contents.
Region::Region(Owned own) : region_(std::move(own)) {
    if (cairo_region_status(region_.get()) != CAIRO_STATUS_SUCCESS) throw std::bad_alloc();
    rects_.resize(cairo_region_num_rectangles(region_.get()));
    for (std::size_t i = 0; i < rects_.size(); ++i) {
        cairo_rectangle_int_t r;
        cairo_region_get_rectangle(region_.get(), static_cast<int>(i), &r);
        rects_[i] = toRect(r);
    }
}

// RGN_COPY starts from b and needs no further step; RGN_DIFF takes b away from a. The results of
// the Cairo calls can be ignored, since a failure stays in the region's status and the constructor
// throws on it.
std::shared_ptr<const Region> Region::combine(const Region& a, const Region& b, int mode) {
    Owned result(cairo_region_copy((mode == RGN_COPY ? b : a).region_.get()));
    switch (mode) {
        case RGN_AND:
            cairo_region_intersect(result.get(), b.region_.get());
            break;
        case RGN_OR:
            cairo_region_union(result.get(), b.region_.get());
            break;
        case RGN_XOR:
            cairo_region_xor(result.get(), b.region_.get());
            break;
        case RGN_DIFF:
            cairo_region_subtract(result.get(), b.region_.get());
            break;
        default:
            break;
    }
    return std::make_shared<const Region>(std::move(result));
}

RECT Region::box() const {
    cairo_rectangle_int_t r;
    cairo_region_get_extents(region_.get(), &r);
    return toRect(r);
}

int Region::type() const {
    return rects_.empty() ? NULLREGION : rects_.size() == 1 ? SIMPLEREGION : COMPLEXREGION;
}

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    return openObject(std::make_shared<RegionObject>(
        std::make_shared<const Region>(RECT{left, top, right, bottom})));
}

int SelectClipRgn(HDC dc, HRGN region) {
    return ExtSelectClipRgn(dc, region, RGN_COPY);
}

int ExtSelectClipRgn(HDC dc, HRGN region, int mode) {
    const auto context = findDc(dc);
    // The modes are consecutive numbers from RGN_AND to RGN_COPY. Others must stop here, as
    // Region::combine would answer them with a plain copy of its first operand.
    if (!context || mode < RGN_AND || mode > RGN_COPY) return ERROR;
    // Handle 0 stands for no region: RGN_COPY removes the clip, while the other modes would have
    // nothing to combine with.
    if (region == 0) {
        if (mode != RGN_COPY) return ERROR;
        context->state.clip = nullptr;
        return SIMPLEREGION;
    }
    const auto object = findHandle<RegionObject>(region);
    return object ? combineClip(context->state, object->region, mode) : ERROR;
}

int GetClipBox(HDC dc, RECT* box) {
    const auto context = findDc(dc);
    if (!context || !box) return ERROR;
    const PixelView pixels = context->canvas->paintedPixels();
    const Region device(pixels.data ? RECT{0, 0, pixels.width, pixels.height}
                                    : RECT{0, 0, context->device.width, context->device.height});
    const auto& clip = context->state.clip;
    // Without a clip the device is intersected with itself. On a device of 100 by 50, a clip from
    // (80, 0) to (200, 50) gives the box (80, 0) to (100, 50).
    const auto visible = Region::combine(device, clip ? *clip : device, RGN_AND);
    *box = visible->box();
    return visible->type();
}

}  // namespace platform::inline oxlayer
