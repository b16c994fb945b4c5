/*
 * Draws objects into pictures of their own and builds on that. The context is pointed at a memory
 * bitmap or a recording sheet, the object draws as it would on the page, and the context gets its
 * old kind and view back. One way gives pixels, the other only the rectangles with ink, which
 * needs no bitmap. Covering pictures and the hidden parts of shadows are made from these two.
 */
#include "engine/paint/effect.h"

#include <new>

#include "engine/output/context.h"
#include "engine/output/page_size.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "platform/page_sheet.h"
#include "platform/rect.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

// While it lives, the drawers draw into a picture as if it were the page.
class PictureTarget {
  public:
    PictureTarget(OutputContext& context, const EffectView& view, platform::HDC dc)
        : kind_(context.outputKind, OutputKind::kBitmap),
          view_(context.view, viewOf(context.view, dc, view)) {}

  private:
    // The page's view is taken by value, so what is not set here stays as the page has it.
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

Raster renderPicture(OutputContext& context, const EffectView& view,
                     const std::function<void()>& draw) {
    MemoryDc memory = createWhiteDc(view.width, view.height);
    if (!memory) return {};
    // Declared after the bitmap and so destroyed first: the context has left the bitmap before
    // that goes.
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
        // Also frees the sheet when drawing throws.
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
    // A second drawing, because white parts of the object leave no ink in its own colours. Here
    // they are black and get into the mask.
    Mask mask = renderObject(context, object, view, EffectInk::kCovering).ink();
    if (own.empty() || mask.empty()) return {};
    return onlyPicture({std::move(own), std::move(mask), view.page});
}

void clearBehind(OutputContext& context, const EffectObject& object, EffectPicture& effect) {
    if (!object.hidesItsShadow()) return;
    const EffectView view = pixelView(context, effect.place);
    // Without the rectangles the shadow would show through the object, so it is dropped
    // altogether; inkOfObject() then returns none for the same size.
    if (!isPossiblePage(view.width, view.height)) effect.picture = {};
    effect.hidden = inkOfObject(context, object, view, EffectInk::kFill);
    // From the picture's corner to the page's: 5 in a picture placed at 100 becomes 105.
    for (RECT& part : effect.hidden) part = moved(part, {effect.place.left, effect.place.top});
}

}  // namespace ox
