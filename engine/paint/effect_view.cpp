/*
 * Chooses the part of the page that effects are made for, and works out how the pixels of their
 * pictures relate to those of the page. The three kinds of view differ only in the resolution and
 * zoom that they hand to viewAt(), which derives size, scale and transform from them. onPage() and
 * inPicture() then go between picture and page by that one scale. Nothing is kept between calls.
 */
#include "engine/paint/effect_view.h"

#include <algorithm>
#include <cmath>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/page_size.h"
#include "engine/output/shadow_page.h"

namespace ox {

using platform::RECT;

namespace {

EffectView viewAt(const OutputContext& context, const RECT& page, std::int32_t dpi,
                  std::int32_t zoom) {
    EffectView view;
    view.page = page;
    view.dpi = dpi;
    view.zoom = zoom;
    // Equal resolutions take whole numbers through unrounded. A page of 600 dpi with a picture of
    // 144 at the same zoom gives a scale of 0.24, so 1000 pixels become 240.
    const bool same = dpi == context.view.targetDpi && zoom == context.view.zoom;
    if (!same && context.view.targetDpi > 0 && context.view.zoom > 0)
        view.scale =
            static_cast<double>(dpi) * zoom / (double(context.view.targetDpi) * context.view.zoom);
    const auto scaled = [&](std::int32_t value) {
        return same ? value : static_cast<std::int32_t>(std::lround(value * view.scale));
    };
    view.width = std::max(scaled(widthOf(page)), 1);
    view.height = std::max(scaled(heightOf(page)), 1);

    PageTransform& transform = view.toPicture;
    transform = pageTransform(context);
    // Scroll and origin are measured at the zoom.
    for (std::int32_t* value :
         {&transform.scrollX, &transform.scrollY, &transform.originX, &transform.originY})
        if (context.view.zoom > 0)
            *value = static_cast<std::int32_t>(std::int64_t{*value} * zoom / context.view.zoom);
    transform.dpi = dpi;
    transform.zoom = zoom;
    transform.cornerX = scaled(page.left);
    transform.cornerY = scaled(page.top);
    return view;
}

}  // namespace

// Edges go outwards so that no touched pixel is missed: at a scale of 0.24, picture columns 1 to 2
// are 4.17 to 8.33 on the page and give 4 to 9.
RECT EffectView::onPage(const RECT& picture) const {
    // A little less than a whole pixel must not count as one more.
    const auto down = [&](std::int32_t value) {
        return static_cast<std::int32_t>(std::floor(value / scale + 0.001));
    };
    const auto up = [&](std::int32_t value) {
        return static_cast<std::int32_t>(std::ceil(value / scale - 0.001));
    };
    return {page.left + down(picture.left), page.top + down(picture.top),
            page.left + up(picture.right), page.top + up(picture.bottom)};
}

// Edges go to the nearest pixel and stay within the picture, so a part that lies outside it comes
// out empty.
RECT EffectView::inPicture(const RECT& onPage) const {
    const auto pixel = [&](std::int32_t place, std::int32_t size) {
        return std::clamp(static_cast<std::int32_t>(std::lround(place * scale)), 0, size);
    };
    return {pixel(onPage.left - page.left, width), pixel(onPage.top - page.top, height),
            pixel(onPage.right - page.left, width), pixel(onPage.bottom - page.top, height)};
}

bool drawsEffects(const OutputContext& context) {
    return !context.highSpeedPrint;
}

bool effectsAreKept(const OutputContext& context) {
    return context.printMode != 1 && !context.shadow.dc;
}

RECT effectArea(const OutputContext& context) {
    if (readablePage(context) && !effectsAreKept(context)) return visiblePage(context);
    const PaperSize size = paperSize(context);
    const RECT paper = ordered(pageTransform(context).box(0, 0, size.width, size.height));
    return grown(paper, widthOf(paper), heightOf(paper));
}

EffectView effectView(const OutputContext& context, const RECT& page) {
    return viewAt(context, page, effectResolution(context), effectiveZoom(context));
}

EffectView pixelView(const OutputContext& context, const RECT& page) {
    return viewAt(context, page, context.view.targetDpi, context.view.zoom);
}

EffectView fineView(const OutputContext& context, const RECT& page, const RECT& drawn) {
    constexpr std::int32_t kFineDpi = 400;
    constexpr std::int32_t kMostPixels = 4;
    constexpr double kMostArea = 1 << 23;
    const std::int32_t dpi = std::max(context.view.targetDpi * context.view.zoom / 100, 1);
    // At 96 dpi it would take 5 pixels to reach 400, which is cut to 4; 150 dpi gets 3, and 600
    // dpi gets 1.
    const std::int32_t pixels = std::clamp((kFineDpi + dpi - 1) / dpi, 1, kMostPixels);
    // The factor at which the drawn part fills 2^23 pixels. 2000 by 1000 allows 2.05, taken as 2;
    // 4000 by 4000 allows 0.72 and becomes coarser than the page.
    const double most =
        std::sqrt(kMostArea / std::max(double(widthOf(drawn)) * heightOf(drawn), 1.0));
    const double scale = most >= pixels ? pixels : most >= 1 ? std::floor(most) : most;
    return viewAt(context, page,
                  std::max(static_cast<std::int32_t>(context.view.targetDpi * scale), 1),
                  context.view.zoom);
}

}  // namespace ox
