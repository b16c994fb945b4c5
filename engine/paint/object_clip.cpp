/*
 * Keeps a clip rectangle in the context, in twips, and confines drawing to it. clipCanvas stores
 * and selects it, objectInClip tells callers which objects can be skipped, and InnerClip narrows
 * it to a pixel box for as long as it lives. The last two read the stored fields, so clipCanvas
 * has to come first for a rectangle to count.
 */
#include "engine/paint/object_clip.h"

#include <algorithm>

#include "engine/form/units.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/paint/line_width.h"

namespace ox {

namespace {

// A stored line width as a margin in twips.
std::int32_t lineWidthTwips(const OutputContext& context, std::int32_t width) {
    if (context.outputKind == OutputKind::kPrinter || width <= 0) return 0;
    if (width >= kFirstMetricWidth) return hundredthMmToTwips(width - kFirstMetricWidth);
    if (context.designDpi <= 0) return 0;
    return hundredthMmToTwips(pixelsToHundredthMm(
        width * context.view.targetDpi / context.designDpi, context.view.targetDpi));
}

}  // namespace

bool objectInClip(const OutputContext& context, const TwipsBox& box, std::int32_t lineWidth,
                  bool lineEnds, const ExtendedDrawAttributes& attributes) {
    // Without a clip rectangle, and on a printer, nothing is skipped.
    if (context.clipWidth <= 0 || context.outputKind == OutputKind::kPrinter) return true;
    // Line ends are wider than the line, so they get six times its width as margin.
    const std::int32_t line = lineWidthTwips(context, lineWidth) * (lineEnds ? 6 : 1);
    // Width and height may be negative, as for a line drawn leftwards: x 100 and width -40 give 60
    // to 100.
    std::int32_t left = std::min(box.x, box.x + box.width) - line;
    std::int32_t top = std::min(box.y, box.y + box.height) - line;
    std::int32_t right = std::max(box.x, box.x + box.width) + line;
    std::int32_t bottom = std::max(box.y, box.y + box.height) + line;
    if (attributes.shadowOn) {
        const std::int32_t dx = hundredthMmToTwips(attributes.shadowDx);
        const std::int32_t dy = hundredthMmToTwips(attributes.shadowDy);
        // A slanted shadow reaches sideways in proportion to the object's height, taken here as
        // three times that height with its margins.
        const std::int32_t cast = 3 * (bottom - top);
        // Shadows inside the object, types 7 to 10, need no more room.
        switch (attributes.shadowType) {
            case 1:
                left -= dx, top -= dy;
                break;
            case 2:
                right += dx, top -= dy;
                break;
            case 3:
                left -= dx, bottom += dy;
                break;
            case 4:
                right += dx, bottom += dy;
                break;
            case 5:
                left -= cast;
                break;
            case 6:
                right += cast;
                break;
        }
    }
    if (attributes.effectOn) {
        const std::int32_t dx = hundredthMmToTwips(attributes.extrudeDx);
        const std::int32_t dy = hundredthMmToTwips(attributes.extrudeDy);
        // Grows to all four sides, whatever direction the effect takes.
        left -= dx, right += dx, top -= dy, bottom += dy;
    }
    return intersectsClip(context, left, top, right - left, bottom - top);
}

void clipCanvas(OutputContext& context, std::int32_t x, std::int32_t y, std::int32_t width,
                std::int32_t height) {
    context.clipX = nearForm(x);
    context.clipY = nearForm(y);
    context.clipWidth = nearForm(width);
    context.clipHeight = nearForm(height);
    if (width <= 0) {
        // A null region removes the clip from the device context.
        platform::SelectClipRgn(context.view.targetDc, 0);
        return;
    }
    const platform::RECT box = pageTransform(context).box(x, y, width, height);
    const platform::HRGN region = platform::CreateRectRgn(box.left, box.top, box.right, box.bottom);
    platform::SelectClipRgn(context.view.targetDc, region);
    // SelectClipRgn works with a copy, so the region can go at once.
    platform::DeleteObject(region);
}

InnerClip::InnerClip(OutputContext& context, platform::RECT box) : context_(context) {
    const std::int32_t right = context.clipX + context.clipWidth;
    const std::int32_t bottom = context.clipY + context.clipHeight;
    if (context.clipX || context.clipY || right || bottom) {
        // A right or bottom edge at or below 0 counts as open and is put far out.
        const auto edge = [](std::int32_t twips) { return twips > 0 ? twips : 32767; };
        const PageTransform page = pageTransform(context);
        page_ = {page.x(context.clipX), page.y(context.clipY), page.x(edge(right)),
                 page.y(edge(bottom))};
        box = {std::max(box.left, page_->left), std::max(box.top, page_->top),
               std::min(box.right, page_->right), std::min(box.bottom, page_->bottom)};
        // Boxes that do not meet would come out inverted; this makes them empty: left 50 and right
        // 30 become 50 and 50.
        box.right = std::max(box.right, box.left);
        box.bottom = std::max(box.bottom, box.top);
    }
    select(box);
}

// Goes back to the page's rectangle, not to the clip selected before, so the end of a nested
// object also lifts the outer one's limits.
InnerClip::~InnerClip() {
    if (page_)
        select(*page_);
    else
        devSelectClipRgn(context_, 0);
}

void InnerClip::select(const platform::RECT& box) {
    const platform::HRGN region = platform::CreateRectRgn(box.left, box.top, box.right, box.bottom);
    devSelectClipRgn(context_, region);
    platform::DeleteObject(region);
}

}  // namespace ox
