/*
 * Paints boxes and ellipses with a raised or sunken frame: the shape is rendered with its fill
 * into a picture, then the pixels of that picture are lit anew. Drawing goes through EffectPage,
 * whose callback cuts the shape to the visible part, renders fill and mask, and hands the picture
 * to one of two shading functions. These work out on which face and ring of the frame a pixel
 * lies, and BevelLight turns the resulting direction into a colour. The mask tells which of the
 * lit pixels belong to the shape.
 */
#include "engine/paint/bevel_frame.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/paint/bevel_light.h"
#include "engine/paint/figures.h"
#include "engine/paint/fill.h"
#include "engine/paint/object_effects.h"
#include "platform/rect.h"

namespace ox {

using platform::RECT;

namespace {

// Styles 1 and 2 have a single ring, which counts as kOuter throughout.
enum class Ring { kOuter, kFlat, kInner };

bool isRaised(std::int32_t style, Ring ring) {
    return style == 1 || (style == 3 && ring == Ring::kOuter) ||
           (style == 4 && ring == Ring::kInner);
}

class FrameGeometry {
  public:
    // Width 10 with a flat band of 4 gives an outer ring to depth 3, the band up to 7 and the
    // inner ring from there. The frame is kept by reference and must outlive this object.
    explicit FrameGeometry(const BevelFrame& frame)
        : frame_(frame),
          twoRings_(frame.style >= 3),
          // Without a flat band the frame falls into two equal rings.
          outerFrom_((frame.width - frame.flatWidth) / 2.0),
          innerFrom_(outerFrom_ + frame.flatWidth) {}

    // By the distance from the outer edge.
    Ring ring(double depth) const {
        if (!twoRings_ || depth <= outerFrom_) return Ring::kOuter;
        return depth < innerFrom_ ? Ring::kFlat : Ring::kInner;
    }
    std::int32_t faceDirection(std::int32_t degrees, Ring ring) const {
        if (ring == Ring::kFlat) return BevelLight::kFlat;
        // A sunken face is lit like a raised one that looks the other way: the top face, 0,
        // becomes 180.
        return isRaised(frame_.style, ring) ? degrees : (degrees + 180) % 360;
    }
    // Of a rounded part, by the vector from the centre of its circle.
    std::int32_t roundDirection(double dx, double dy, Ring ring) const {
        if (ring == Ring::kFlat) return BevelLight::kFlat;
        // Six degrees set it apart from the straight face that it joins.
        const double turn = isRaised(frame_.style, ring) ? -6 : 174;
        // The vector's y points down, so -dy puts 0 at the top and angles run clockwise: (5, 0) is
        // 90, and 84 on a raised ring. The 720 keeps fmod from giving a negative result.
        const double degrees = std::atan2(dx, -dy) * 180 / 3.141593 + turn;
        return static_cast<std::int32_t>(std::fmod(degrees + 720, 360));
    }

  private:
    const BevelFrame& frame_;
    bool twoRings_;
    // Must stay declared before innerFrom_, which is initialised from it.
    double outerFrom_;
    double innerFrom_;
};

constexpr std::int32_t kNoCorner = 0;

// The rounded corner that a pixel lies in; (x, y) becomes the vector from its centre.
std::int32_t cornerOf(std::int32_t mask, std::int32_t frame, std::int32_t width,
                      std::int32_t height, std::int32_t& x, std::int32_t& y) {
    const bool left = x <= frame, right = x >= width - frame;
    const bool top = y <= frame, bottom = y >= height - frame;
    // Mask bits: 1 top left, 2 top right, 4 bottom left, 8 bottom right. In a small box the corner
    // areas meet, and the first match wins.
    const std::int32_t corner = (mask & 8) && right && bottom  ? 8
                                : (mask & 2) && right && top   ? 2
                                : (mask & 4) && left && bottom ? 4
                                : (mask & 1) && left && top    ? 1
                                                               : kNoCorner;
    if (corner == kNoCorner) return corner;
    // In a box 100 wide with frame 10, pixel (95, 3) at the top right becomes (5, -7).
    x -= corner & (2 | 8) ? width - frame : frame;
    y -= corner & (4 | 8) ? height - frame : frame;
    return corner;
}

}  // namespace

void bevelShadeBox(Raster& picture, const RECT& box, const BevelFrame& frame,
                   std::int32_t cornerMask) {
    const std::int32_t width = widthOf(box), height = heightOf(box);
    // The faces of a wide frame meet in the middle.
    const std::int32_t f = std::min({frame.width, width / 2, height / 2});
    const FrameGeometry geometry(frame);
    BevelLight light(frame.depth);
    const auto directionAt = [&](std::int32_t x, std::int32_t y) {
        // cornerOf rewrites its arguments, and the mitred faces below still need x and y.
        std::int32_t dx = x, dy = y;
        if (cornerOf(cornerMask, f, width, height, dx, dy) != kNoCorner)
            return geometry.roundDirection(dx, dy, geometry.ring(f - std::hypot(dx, dy)));
        if (x > f && x < width - f && y > f && y < height - f) return BevelLight::kFlat;
        // Corners that are not rounded are mitred.
        if (y <= f && x > y && y < width - x) return geometry.faceDirection(0, geometry.ring(y));
        // The diagonals bound this face as they do the top one, so what is left after it is the
        // right or the left side. With frame 10, (3, 5) falls to the left at depth 3 and (5, 3) to
        // the top.
        if (y >= height - f && y >= height - x && y - height > x - width)
            return geometry.faceDirection(180, geometry.ring(height - y));
        if (x > f) return geometry.faceDirection(90, geometry.ring(width - x));
        return geometry.faceDirection(270, geometry.ring(x));
    };
    // The picture may begin inside the box when part of the shape is not shown; box.left is then
    // negative, and x - box.left still counts from the true edge.
    for (std::int32_t y = 0; y < picture.height(); ++y)
        for (std::int32_t x = 0; x < picture.width(); ++x)
            light.apply(picture.at(x, y), directionAt(x - box.left, y - box.top));
}

void bevelShadeEllipse(Raster& picture, const RECT& box, const BevelFrame& frame) {
    const std::int32_t width = widthOf(box), height = heightOf(box);
    const FrameGeometry geometry(frame);
    BevelLight light(frame.depth);
    const auto isInside = [&](double inset, double dx, double dy) {
        // Each half-axis shrinks by the inset. Once one is used up nothing is inside, and the
        // whole ellipse belongs to the frame.
        const double rx = width / 2.0 - inset, ry = height / 2.0 - inset;
        return rx > 0 && ry > 0 && dx * dx / (rx * rx) + dy * dy / (ry * ry) < 1;
    };
    const double outerEnd = (frame.width - frame.flatWidth) / 2.0;
    const auto ringAt = [&](double dx, double dy) {
        if (frame.style < 3 || !isInside(outerEnd, dx, dy)) return Ring::kOuter;
        return isInside(outerEnd + frame.flatWidth, dx, dy) ? Ring::kInner : Ring::kFlat;
    };
    for (std::int32_t y = 0; y < picture.height(); ++y)
        for (std::int32_t x = 0; x < picture.width(); ++x) {
            const double dx = x - box.left - width / 2, dy = y - box.top - height / 2;
            light.apply(picture.at(x, y), isInside(frame.width, dx, dy)
                                              ? BevelLight::kFlat
                                              : geometry.roundDirection(dx, dy, ringAt(dx, dy)));
        }
}

namespace {

EffectPictures framedShape(OutputContext& context, const ShapeParams& shape,
                           const ExtendedDrawAttributes& attributes, const RECT& place) {
    const EffectView view = pixelView(context, shownPart(context, place));
    if (isEmpty(view.page)) return {};
    // In the picture.
    const RECT all{place.left - view.page.left, place.top - view.page.top,
                   place.right - view.page.left, place.bottom - view.page.top};

    BevelFrame frame;
    frame.width = std::max(view.pixels(attributes.frameSize), 0);
    // From width 2 on, each ring keeps at least one pixel: width 6 with a flat band of 8 gives 4,
    // so rings of 1. The inner max keeps the upper bound from falling below 0, which std::clamp
    // does not allow.
    frame.flatWidth =
        std::clamp(view.pixels(attributes.frameFlat), 0, std::max(frame.width - 2, 0));
    frame.style = attributes.frameStyle;
    frame.depth = std::min<std::int32_t>(attributes.frameDepth, 50);

    // Runs with the pattern brush and, for shapes with curves, once more in black, so that picture
    // and mask share one outline. The corner radius is computed as in bevelShadeBox, so light and
    // arc meet. GDI draws a rectangle without a pen one pixel smaller, hence the + 1.
    const auto fill = [&](const std::function<platform::HBRUSH()>& makeBrush) {
        return renderPicture(context, view, [&] {
            const SelectedObject pen(context, platform::GetStockObject(platform::NULL_PEN));
            const SelectedObject brush(context, makeBrush());
            devSetBkMode(context, platform::OPAQUE);
            if (shape.type == ShapeType::kEllipse)
                devEllipse(context, all.left, all.top, all.right, all.bottom);
            else if (shape.cornerMask != 0)
                drawRoundedBox(context, all,
                               std::min({frame.width, widthOf(all) / 2, heightOf(all) / 2}),
                               shape.cornerMask);
            else
                devRectangle(context, all.left, all.top, all.right + 1, all.bottom + 1);
        });
    };
    Raster picture = fill([&] {
        FillRequest request;
        request.style = shape.fillStyle;
        request.fillColour = shape.foreColour;
        // The background is painted opaque, so the gaps of a transparent hatch get white instead
        // of backColour.
        const bool clearHatch = isHatch(shape.fillStyle) && shape.bkMode == platform::TRANSPARENT;
        request.backColour = clearHatch ? 0xFFFFFF : shape.backColour;
        request.box = {all.left, all.top, all.right - 1, all.bottom - 1};
        return selectPatternBrush(context, attributes, request);
    });
    const bool isWhole = shape.type != ShapeType::kEllipse && shape.cornerMask == 0;
    // A box with square corners fills its outline completely, so a full mask saves the second
    // rendering.
    Mask mask = isWhole
                    ? Mask::full(picture.width(), picture.height())
                    : fill([] { return platform::GetStockObject(platform::BLACK_BRUSH); }).ink();
    if (picture.empty() || mask.empty()) return {};
    if (shape.type == ShapeType::kEllipse)
        bevelShadeEllipse(picture, all, frame);
    else
        bevelShadeBox(picture, all, frame, shape.cornerMask);
    return onlyPicture({std::move(picture), std::move(mask), view.page});
}

}  // namespace

void drawFrameShape(OutputContext& context, const ShapeParams& shape,
                    const ExtendedDrawAttributes& attributes) {
    EffectPage page(context);
    const RECT place =
        withEdges(ordered(pageTransform(context).box(shape.x, shape.y, shape.width, shape.height)));
    page.draw(EffectKind::kBevel, 0,
              [&] { return framedShape(context, shape, attributes, place); });
    page.finish();
}

}  // namespace ox
