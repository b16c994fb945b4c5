#include "engine/paint/effect.h"

#include <algorithm>
#include <cmath>
#include <new>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/page_size.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "engine/paint/effect_cache.h"
#include "platform/page_sheet.h"
#include "platform/rect.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

EffectView viewAt(const OutputContext& context, const RECT& page, std::int32_t dpi,
                  std::int32_t zoom) {
    EffectView view;
    view.page = page;
    view.dpi = dpi;
    view.zoom = zoom;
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

// While it lives, the drawers draw into a picture as if it were the page.
class PictureTarget {
  public:
    PictureTarget(OutputContext& context, const EffectView& view, platform::HDC dc)
        : kind_(context.outputKind, OutputKind::kBitmap),
          view_(context.view, viewOf(context.view, dc, view)) {}

  private:
    static View viewOf(View page, platform::HDC dc, const EffectView& picture) {
        page.targetDc = dc;
        page.targetDpi = picture.dpi;
        page.zoom = picture.zoom;
        return page;
    }

    Restored<OutputKind> kind_;
    Restored<View> view_;
};

}  // namespace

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
    const std::int32_t pixels = std::clamp((kFineDpi + dpi - 1) / dpi, 1, kMostPixels);
    const double most =
        std::sqrt(kMostArea / std::max(double(widthOf(drawn)) * heightOf(drawn), 1.0));
    const double scale = most >= pixels ? pixels : most >= 1 ? std::floor(most) : most;
    return viewAt(context, page,
                  std::max(static_cast<std::int32_t>(context.view.targetDpi * scale), 1),
                  context.view.zoom);
}

Raster renderPicture(OutputContext& context, const EffectView& view,
                     const std::function<void()>& draw) {
    MemoryDc memory = createWhiteDc(view.width, view.height);
    if (!memory) return {};
    const PictureTarget target(context, view, memory.dc());
    draw();
    return readBitmap(memory, view.width, view.height);
}

Raster renderObject(OutputContext& context, const EffectObject& object, const EffectView& view,
                    EffectInk ink) {
    return renderPicture(context, view, [&] { object.draw(context, view, ink); });
}

std::vector<RECT> inkOfObject(OutputContext& context, const EffectObject& object,
                              const EffectView& view, EffectInk ink) {
    if (!isPossiblePage(view.width, view.height)) return {};
    struct Sheet {
        const platform::HDC dc;
        ~Sheet() { platform::DeleteDC(dc); }
    } const sheet{platform::createPageSheet(0, view.width, view.height)};
    if (!sheet.dc) throw std::bad_alloc();
    const PictureTarget target(context, view, sheet.dc);
    object.draw(context, view, ink);
    return platform::inkOf(sheet.dc);
}

RECT shownPart(const OutputContext& context, const RECT& region, POINT reach) {
    return intersection(region, grown(effectArea(context), reach.x, reach.y));
}

EffectPictures coveringPicture(OutputContext& context, const EffectObject& object) {
    return coveringPicture(context, object,
                           object.view(context, shownPart(context, object.extent(context))));
}

EffectPictures coveringPicture(OutputContext& context, const EffectObject& object,
                               const EffectView& view) {
    if (isEmpty(view.page)) return {};
    Raster own = renderObject(context, object, view, EffectInk::kOwn);
    Mask mask = renderObject(context, object, view, EffectInk::kCovering).ink();
    if (own.empty() || mask.empty()) return {};
    return onlyPicture({std::move(own), std::move(mask), view.page});
}

void clearBehind(OutputContext& context, const EffectObject& object, EffectPicture& effect) {
    if (!object.hidesItsShadow()) return;
    const EffectView view = pixelView(context, effect.place);
    if (!isPossiblePage(view.width, view.height)) effect.picture = {};
    effect.hidden = inkOfObject(context, object, view, EffectInk::kFill);
    for (RECT& part : effect.hidden) part = moved(part, {effect.place.left, effect.place.top});
}

}  // namespace ox
