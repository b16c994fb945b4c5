/*
 * Makes the shadows of objects as pictures in device pixels and hands them to the effect page. An
 * outer shadow passes through a fixed order of steps: find the part that the page shows, render
 * the object's mask, slant it, soften and colour it, then scale and move the result. ShadowPlace
 * does that last step and also its inverse, by which the shown part is found. An inner shadow
 * softens the inverse of the object's silhouette instead and multiplies it into the object's own
 * picture.
 */
#include <algorithm>
#include <cmath>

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
// The two types that use shadowSlant; the others get a lean of 0. Types count from 1, so type 5
// takes kSides[4] and lies left and up.
constexpr std::int32_t kLeaningLeft = 5;
constexpr std::int32_t kLeaningRight = 6;

// Fades each channel towards white. The transparency is capped at 99, which is also the divisor,
// so 99 gives plain white and a larger value cannot pass 255. Black at 50 becomes 255 * 50 / 99 =
// 128.
COLORREF shadowColour(const ExtendedDrawAttributes& a) {
    const COLORREF colour = a.shadowColor;
    const std::int32_t transparency = std::min<std::int32_t>(a.shadowTransparency, 99);
    const auto lighter = [&](std::int32_t c) {
        return static_cast<std::uint8_t>(c + (255 - c) * transparency / 99);
    };
    return platform::RGB(lighter(platform::GetRValue(colour)), lighter(platform::GetGValue(colour)),
                         lighter(platform::GetBValue(colour)));
}

// Moves and scales a shadow about the corner that points back to the object.
class ShadowPlace {
  public:
    ShadowPlace(POINT corner, std::int32_t size, POINT offset)
        : corner_(corner), size_(size), offset_(offset) {}

    // Each edge moves away from the corner by (size - 100) percent of its distance, then by the
    // offset. With corner 100, size 150 and offset 5, an edge at 300 goes to 300 + 200 * 50 / 100
    // + 5 = 405. The 64-bit terms keep the product from overflowing.
    RECT onPage(const RECT& r) const {
        const auto place = [&](std::int64_t value, std::int64_t corner, std::int64_t offset) {
            return static_cast<std::int32_t>(value + (value - corner) * (size_ - 100) / 100 +
                                             offset);
        };
        return {place(r.left, corner_.x, offset_.x), place(r.top, corner_.y, offset_.y),
                place(r.right, corner_.x, offset_.x), place(r.bottom, corner_.y, offset_.y)};
    }
    // What a part of the page shows, and a little more.
    RECT before(const RECT& r) const {
        // Undoes onPage: 405 goes back to 100 + (405 - 5 - 100) * 100 / 150 = 300. A size below 1
        // counts as 1, so nothing is divided by zero.
        const auto place = [&](std::int64_t value, std::int64_t corner, std::int64_t offset) {
            // A tiny size throws the edges very far out; the limit keeps them within 32 bits, with
            // room to grow the result.
            constexpr std::int64_t kFar = 1 << 29;
            return static_cast<std::int32_t>(std::clamp(
                corner + (value - offset - corner) * 100 / std::max(size_, 1), -kFar, kFar));
        };
        // Integer division drops fractions both ways, so two spare pixels keep the rim of the
        // shown part.
        return platform::grown(
            {place(r.left, corner_.x, offset_.x), place(r.top, corner_.y, offset_.y),
             place(r.right, corner_.x, offset_.x), place(r.bottom, corner_.y, offset_.y)},
            2);
    }

  private:
    POINT corner_;
    std::int32_t size_;  // percent
    POINT offset_;
};

// A shadow leans and grows about its own ink. Where only a part of it is made, this tells the rest.
struct ShadowInk {
    std::int32_t end = 0;  // below the object's lowest row, device pixels of the page
    RECT shadow{};         // around the whole shadow before it is moved
};

// Finds the box of the whole leaning shadow from the rectangles of the object's ink, without
// making the shadow itself. It is needed when only a part is made, because the bounds of a partial
// picture would give a wrong corner and a wrong lowest row. Without ink the result is empty, and
// outerShadow stops there.
ShadowInk measureShadow(OutputContext& context, const EffectObject& object, const RECT& whole,
                        std::int32_t lean, std::int32_t soft) {
    const EffectView view = fineView(context, whole);
    const std::vector<RECT> ink = inkOfObject(context, object, view, EffectInk::kShadow);
    if (ink.empty()) return {};
    // Relies on the list ending with the lowest rectangle. Row end - 1 is the one that the lean
    // leaves in place.
    const std::int32_t end = ink.back().bottom;
    // slantWidth ignores the sign of the angle, so the direction is put back here.
    const auto slanted = [&](const RECT& part, std::int32_t y) {
        return platform::moved(part, {slantWidth(lean, end - 1 - y) * (lean < 0 ? -1 : 1), 0});
    };
    RECT all = slanted(ink.back(), end - 1);
    // The shift changes steadily from row to row, so the top and bottom rows of a rectangle bound
    // those between them.
    for (const RECT& part : ink)
        all = united(all, united(slanted(part, part.top), slanted(part, part.bottom - 1)));
    const RECT shadow = view.onPage(platform::intersection(all, {0, 0, view.width, view.height}));
    return {shadow.bottom, grown(shadow, soft / 2)};
}

EffectPictures outerShadow(OutputContext& context, const EffectObject& object,
                           const ExtendedDrawAttributes& a) {
    const RECT extent = object.extent(context);
    const std::int32_t lean = a.shadowType == kLeaningLeft    ? -a.shadowSlant
                              : a.shadowType == kLeaningRight ? a.shadowSlant
                                                              : 0;
    const std::int32_t soft = pagePixels(context, std::max<std::int32_t>(a.shadowSoftEdge, 0));
    // Room for the lean is needed on one side only, for the full height of the extent.
    RECT whole = extent;
    (lean < 0 ? whole.left : whole.right) +=
        slantWidth(lean, heightOf(extent)) * (lean < 0 ? -1 : 1);
    whole = grown(whole, soft + 1);

    // The type must be 1 to 10 here, since it indexes the table unchecked.
    const POINT side = kSides[a.shadowType - 1];
    const POINT offset{side.x * pagePixels(context, a.shadowDx),
                       side.y * pagePixels(context, a.shadowDy)};
    // A shadow lying to the left is scaled from its right edge, and one lying upwards from its
    // bottom edge.
    const auto placeOf = [&](const RECT& shadow) {
        return ShadowPlace(
            {side.x < 0 ? shadow.right : shadow.left, side.y < 0 ? shadow.bottom : shadow.top},
            a.shadowSize, offset);
    };
    // Takes soft + 1 pixels more than the page shows, because ink just outside the shown part
    // still darkens it through the soft edge.
    const auto shownPartOf = [&](const RECT& shadow) {
        return intersection(whole, grown(placeOf(shadow).before(effectArea(context)), soft + 1));
    };
    RECT part = shownPartOf(whole);
    const bool isCut = part != whole;
    ShadowInk ink;
    RECT source = part;
    if (isCut) {
        ink = measureShadow(context, object, whole, lean, soft);
        if (isEmpty(ink.shadow)) return {};
        // The first cut took its corner from the roomy box; the measured box gives the real
        // corner, so the part is found again.
        source = part = shownPartOf(ink.shadow);
        if (isEmpty(part)) return {};
        // A row of a leaning shadow lies beside the one that it is made of.
        const std::int32_t most = slantWidth(lean, std::max(ink.end - part.top, 0));
        // Rows near the bottom shift least. Leaning right by 45 degrees with end 200, rows 100 to
        // 150 shift by 100 down to 50 pixels, so columns 300 to 400 of the part come from columns
        // 200 to 350 of the object.
        const std::int32_t least = slantWidth(lean, std::max(ink.end - part.bottom, 0));
        source.left += lean < 0 ? least : -most;
        source.right += lean < 0 ? most : -least;
        source = intersection(source, grown(extent, soft + 1));
        if (isEmpty(source)) return {};
    }

    // A soft edge needs no fine picture.
    const auto viewOf = [&](const RECT& region) {
        return soft > 1 ? effectView(context, region) : object.view(context, region);
    };
    const EffectView view = viewOf(part), sourceView = viewOf(source);
    Mask mask = renderObject(context, object, sourceView, EffectInk::kShadow).ink();
    if (mask.empty()) return {};
    if (lean != 0) {
        // A cut mask may stop above the true lowest row, so that row then comes from measureShadow
        // and can lie below the mask.
        const std::int32_t lowest =
            isCut ? static_cast<std::int32_t>((ink.end - 1 - part.top) * view.scale)
                  : mask.bounds().bottom - 1;
        // The mask column at which the part begins, negative where the source starts further right
        // than the part.
        const auto left =
            static_cast<std::int32_t>(std::lround((part.left - source.left) * view.scale));
        mask = slantedMask(mask, lean, lowest, left, view.width);
    }
    const Raster shade = shadeSoftEdge(mask, view.pixels(a.shadowSoftEdge), shadowColour(a));
    const RECT drawn = shade.inkBounds();
    if (isEmpty(drawn)) return {};
    const RECT place = view.onPage(drawn);
    EffectPicture picture{shade.part(view.inPicture(place)),
                          {},
                          placeOf(isCut ? ink.shadow : place).onPage(place),
                          a.shadowTransparency};
    clearBehind(context, object, picture);
    return onlyPicture(std::move(picture));
}

// The object with the shade on it, and the shade alone where the page shows through the object.
EffectPictures innerShadow(OutputContext& context, const EffectObject& object,
                           const ExtendedDrawAttributes& a) {
    const std::int32_t soft = pagePixels(context, std::max<std::int32_t>(a.shadowSoftEdge, 0));
    const std::int32_t offsetX = pagePixels(context, a.shadowDx);
    const std::int32_t offsetY = pagePixels(context, a.shadowDy);
    // The edge of the shade is displaced by the offset and fades over the soft width, so the
    // surroundings must be known that far out.
    const POINT reach{soft + std::abs(offsetX) + 1, soft + std::abs(offsetY) + 1};
    const RECT whole = grown(object.extent(context), reach.x, reach.y);
    // No offset here: the pixel lookup below applies it as dx and dy.
    const ShadowPlace size({whole.left, whole.top}, a.shadowSize, {});
    const RECT part =
        intersection(whole, grown(size.before(effectArea(context)), reach.x, reach.y));
    if (isEmpty(part)) return {};
    const EffectView view = object.view(context, part);
    Raster own = renderObject(context, object, view, EffectInk::kOwn);
    Mask covering = renderObject(context, object, view, EffectInk::kCovering).ink();
    const Mask body = renderObject(context, object, view, EffectInk::kSilhouette).ink();
    if (own.empty() || covering.empty() || body.empty()) return {};

    Mask outside(view.width, view.height);
    for (std::int32_t y = 0; y < view.height; ++y)
        std::transform(body.row(y), body.row(y) + view.width, outside.row(y),
                       [](std::uint8_t inside) { return !inside; });
    const COLORREF colour = shadowColour(a);
    const POINT side = kSides[a.shadowType - 1];
    const std::int32_t dx = side.x * view.pixels(a.shadowDx);
    const std::int32_t dy = side.y * view.pixels(a.shadowDy);
    // A letter is small beside the room that its shadow may take.
    const RECT inside = body.bounds();
    // Body pixel (x, y) reads the shade at (x - dx, y - dy), so only the body's box moved back by
    // that much is shaded.
    const Raster shade = shadeSoftEdge(outside, view.pixels(a.shadowSoftEdge), colour,
                                       platform::moved(inside, {-dx, -dy}));
    // In the blue, green, red order of the raster. It serves lookups that leave the picture, where
    // all counts as outside the body.
    const std::uint8_t full[3] = {platform::GetBValue(colour), platform::GetGValue(colour),
                                  platform::GetRValue(colour)};

    Raster between(view.width, view.height);
    for (std::int32_t y = inside.top; y < inside.bottom; ++y)
        for (std::int32_t x = inside.left; x < inside.right; ++x) {
            if (!body.row(y)[x]) continue;
            const bool known = x >= dx && x - dx < view.width && y >= dy && y - dy < view.height;
            // White leaves the object's pixel as it is and darker shades scale it down: 200 under
            // 128 becomes 200 * 128 / 255 = 100.
            const std::uint8_t* dark = known ? shade.at(x - dx, y - dy) : full;
            if (covering.row(y)[x])
                for (int i = 0; i < 3; ++i)
                    own.at(x, y)[i] = static_cast<std::uint8_t>(own.at(x, y)[i] * dark[i] / 255);
            else
                std::copy_n(dark, 3, between.at(x, y));
        }

    const RECT place = size.onPage(part);
    // The shade for see-through pixels comes first, then the shaded object with its covering mask.
    EffectPictures pictures = onlyPicture({std::move(between), {}, place, a.shadowTransparency});
    pictures.push_back({std::move(own), std::move(covering), place});
    return pictures;
}

}  // namespace

void drawShapeShadow(EffectPage& page, const EffectObject& object, const ExtendedDrawAttributes& a,
                     std::int32_t part) {
    if (!hasShadow(a)) return;
    const bool inner = hasInnerShadow(a);
    // The lambda holds references to this function's locals, so it must run before page.draw
    // returns.
    page.draw(
        inner ? EffectKind::kInnerShadow : EffectKind::kShadow, part,
        [&] {
            return inner ? innerShadow(page.context(), object, a)
                         : outerShadow(page.context(), object, a);
        },
        &object);
}

}  // namespace ox
