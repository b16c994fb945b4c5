/*
 * Renders a shape as an EffectObject, so that an EffectPage can make pictures of it. drawFreeShape
 * lays down the shadow and the 3D effect, finishes the page and then tells the caller whether the
 * shape itself is still to be drawn. drawRasterFilledShape puts only the fill on the page, as one
 * picture. Both wrap the parameters in a ShapeObject that lives no longer than the call.
 */
#include "engine/paint/free_shape.h"

#include <algorithm>

#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/paint/fill.h"
#include "engine/paint/object_effects.h"
#include "engine/paint/pens.h"
#include "platform/rect.h"

namespace ox {

using platform::RECT;

namespace {

class ShapeObject : public EffectObject {
  public:
    ShapeObject(const ShapeParams& shape, const ExtendedDrawAttributes& attributes)
        : shape_(shape), attributes_(attributes) {}

    RECT extent(const OutputContext& context) const override {
        return shapeExtent(context, shape_);
    }

    // Only the shape's own ink uses its colours and background mode. The others draw in black on a
    // transparent background, and kFill drops the outline by a null pen.
    void draw(OutputContext& context, const EffectView& view, EffectInk ink) const override {
        const bool own = ink == EffectInk::kOwn;
        devSetBkMode(context, own ? shape_.bkMode : std::int32_t{platform::TRANSPARENT});
        const SelectedObject pen(
            context, createStyledPen(shapePenWidth(context, shape_),
                                     ink == EffectInk::kFill ? std::int32_t{platform::PS_NULL}
                                                             : shape_.lineStyle,
                                     own ? shape_.foreColour : 0, shape_.cap, shape_.join));
        const SelectedObject brush(
            context,
            createInkBrush(context, ink, attributes_, shape_.bkMode,
                           {shape_.fillStyle, shape_.foreColour, shape_.backColour,
                            view.toPicture.box(shape_.x, shape_.y, shape_.width, shape_.height)}));
        ShapeParams shape = shape_;
        if (!own) shape.foreColour = 0;
        drawShapeObject(context, shape, view.toPicture);
    }

    bool hidesItsShadow() const override {
        return shape_.fillStyle > kLastBrushFill && shape_.bkMode == platform::TRANSPARENT;
    }

  private:
    // Held by reference: shape and attributes must outlive the object.
    const ShapeParams& shape_;
    const ExtendedDrawAttributes& attributes_;
};

}  // namespace

bool drawFreeShape(OutputContext& context, const ShapeParams& shape,
                   const ExtendedDrawAttributes& attributes) {
    // False leaves the whole drawing to the caller.
    if (!drawsEffects(context) || (!hasShadow(attributes) && !hasFade(attributes))) return false;
    const ShapeObject object(shape, attributes);
    EffectPage page(context);
    drawShapeShadow(page, object, attributes);
    draw3dEffect(page, object, attributes, shape.foreColour);
    page.finish();
    // A line is still drawn over its soft edge.
    return hasInnerShadow(attributes) || (hasSoftEdge(attributes) && !shape.isLine());
}

void drawRasterFilledShape(OutputContext& context, const ShapeParams& shape,
                           const ExtendedDrawAttributes& attributes) {
    // Only the copy loses its outline; the caller's shape keeps its line style and width.
    ShapeParams filled = shape;
    filled.lineStyle = platform::PS_NULL;
    filled.lineWidth = 0;
    filled.fillsEdge = true;
    const ShapeObject object(filled, attributes);
    EffectPage page(context);
    page.draw(EffectKind::kFill, 0, [&]() -> EffectPictures {
        if (!object.hidesItsShadow()) return coveringPicture(context, object);
        // Rendered only as far as it shows; with nothing to show, the empty result saves the
        // rendering.
        const EffectView view = effectView(context, shownPart(context, object.extent(context)));
        if (platform::isEmpty(view.page)) return {};
        return onlyPicture({renderObject(context, object, view, EffectInk::kOwn), {}, view.page});
    });
    page.finish();
}

}  // namespace ox
