#include <algorithm>

#include "engine/output/draw_state.h"
#include "engine/paint/object_effects.h"
#include "engine/paint/soft_edge.h"
#include "platform/rect.h"

namespace ox {

using platform::COLORREF;
using platform::POINT;
using platform::RECT;

namespace {

// The side to which a shadow lies: 1 right or down, -1 left or up.
constexpr POINT kSides[10] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1},  {-1, -1},
                              {1, -1},  {1, 1},  {-1, 1}, {1, -1}, {-1, -1}};
constexpr std::int32_t kLeaningLeft = 5;
constexpr std::int32_t kLeaningRight = 6;

COLORREF shadowColour(const OutputContext& context, const ExtendedDrawAttributes& a) {
    const COLORREF colour = effectColour(context, a.shadowColor);
    const std::int32_t transparency = std::min<std::int32_t>(a.shadowTransparency, 99);
    const auto lighter = [&](std::int32_t c) {
        return static_cast<std::uint8_t>(c + (255 - c) * transparency / 99);
    };
    return platform::RGB(lighter(platform::GetRValue(colour)), lighter(platform::GetGValue(colour)),
                         lighter(platform::GetBValue(colour)));
}

EffectPictures outerShadow(OutputContext& context, const EffectObject& object,
                           const ExtendedDrawAttributes& a) {
    RECT region = object.extent(context);
    const std::int32_t height = heightOf(region);
    if (a.shadowType == kLeaningLeft) region.left -= slantWidth(a.shadowAngle, height);
    if (a.shadowType == kLeaningRight) region.right += slantWidth(a.shadowAngle, height);
    const std::int32_t soft = pagePixels(context, std::max<std::int32_t>(a.shadowSoftEdge, 0));
    region = grown(region, soft + 1);
    // A soft edge needs no fine picture.
    const EffectView view = soft > 1 ? effectView(context, region) : object.view(context, region);

    Mask mask = renderObject(context, object, view, EffectInk::kCovering).ink();
    if (mask.empty()) return {};
    if (a.shadowType == kLeaningLeft) slantMask(mask, -a.shadowAngle);
    if (a.shadowType == kLeaningRight) slantMask(mask, a.shadowAngle);
    const Raster shade =
        shadeSoftEdge(mask, view.pixels(a.shadowSoftEdge), shadowColour(context, a));
    const RECT drawn = shade.ink().bounds();
    if (isEmpty(drawn)) return {};

    // A larger or smaller shadow keeps the corner that points back to the object.
    const POINT side = kSides[a.shadowType - 1];
    RECT place = view.onPage(drawn);
    const std::int32_t dw = widthOf(place) * (a.shadowSize - 100) / 100;
    const std::int32_t dh = heightOf(place) * (a.shadowSize - 100) / 100;
    (side.x < 0 ? place.left : place.right) += side.x * dw;
    (side.y < 0 ? place.top : place.bottom) += side.y * dh;
    const std::int32_t dx = side.x * pagePixels(context, a.shadowOffsetX);
    const std::int32_t dy = side.y * pagePixels(context, a.shadowOffsetY);
    EffectPicture picture{shade.part(view.inPicture(view.onPage(drawn))),
                          {},
                          {place.left + dx, place.top + dy, place.right + dx, place.bottom + dy},
                          a.shadowTransparency};
    clearBehind(context, object, picture);
    return {std::move(picture)};
}

// The object with the shade on it, and the shade alone where the page shows through the object.
EffectPictures innerShadow(OutputContext& context, const EffectObject& object,
                           const ExtendedDrawAttributes& a) {
    const std::int32_t soft = pagePixels(context, std::max<std::int32_t>(a.shadowSoftEdge, 0));
    const std::int32_t offsetX = pagePixels(context, a.shadowOffsetX);
    const std::int32_t offsetY = pagePixels(context, a.shadowOffsetY);
    const EffectView view = object.view(
        context,
        grown(object.extent(context), soft + std::abs(offsetX) + 1, soft + std::abs(offsetY) + 1));
    Raster own = renderObject(context, object, view, EffectInk::kOwn);
    const Mask covering = renderObject(context, object, view, EffectInk::kCovering).ink();
    const Mask body = renderObject(context, object, view, EffectInk::kSilhouette).ink();
    if (own.empty() || covering.empty() || body.empty()) return {};

    Mask outside(view.width, view.height);
    for (std::int32_t y = 0; y < view.height; ++y)
        std::transform(body.row(y), body.row(y) + view.width, outside.row(y),
                       [](std::uint8_t inside) { return !inside; });
    const COLORREF colour = shadowColour(context, a);
    const Raster shade = shadeSoftEdge(outside, view.pixels(a.shadowSoftEdge), colour);
    const std::uint8_t full[3] = {platform::GetBValue(colour), platform::GetGValue(colour),
                                  platform::GetRValue(colour)};

    const POINT side = kSides[a.shadowType - 1];
    const std::int32_t dx = side.x * view.pixels(a.shadowOffsetX);
    const std::int32_t dy = side.y * view.pixels(a.shadowOffsetY);
    Raster between(view.width, view.height);
    for (std::int32_t y = 0; y < view.height; ++y)
        for (std::int32_t x = 0; x < view.width; ++x) {
            if (!body.row(y)[x]) continue;
            const bool known = x >= dx && x - dx < view.width && y >= dy && y - dy < view.height;
            const std::uint8_t* dark = known ? shade.at(x - dx, y - dy) : full;
            if (covering.row(y)[x])
                for (int i = 0; i < 3; ++i)
                    own.at(x, y)[i] = static_cast<std::uint8_t>(own.at(x, y)[i] * dark[i] / 255);
            else
                std::copy_n(dark, 3, between.at(x, y));
        }

    RECT place = view.page;
    place.right = place.left + widthOf(place) * a.shadowSize / 100;
    place.bottom = place.top + heightOf(place) * a.shadowSize / 100;
    return {{std::move(between), {}, place, a.shadowTransparency},
            {std::move(own), covering, place}};
}

}  // namespace

void drawShapeShadow(EffectPage& page, const EffectObject& object, const ExtendedDrawAttributes& a,
                     std::int32_t part) {
    if (!hasShadow(a)) return;
    const bool inner = hasInnerShadow(a);
    page.draw(inner ? EffectKind::kInnerShadow : EffectKind::kShadow, part, [&] {
        return inner ? innerShadow(page.context(), object, a)
                     : outerShadow(page.context(), object, a);
    });
}

}  // namespace ox
