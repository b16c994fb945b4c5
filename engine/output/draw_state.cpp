/*
 * Turns lengths into device pixels, tests rectangles against the clip, and keeps the device's pen,
 * brush and colours around a pass over a form. saveDrawState notes the colours in
 * context.drawState and then resets the device; restoreDrawState puts everything back from there,
 * so the two belong in pairs. SavedColours does the same for colours and background mode alone,
 * within a scope.
 */
#include "engine/output/draw_state.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "engine/output/context.h"
#include "engine/output/device.h"

namespace ox {

using platform::COLORREF;
using platform::HDC;

namespace {

constexpr COLORREF kWhite = 0xFFFFFF;

}  // namespace

PageTransform pageTransform(const View& view) {
    return {view.printOffsetX, view.printOffsetY, view.scrollX, view.scrollY,
            view.originX,      view.originY,      view.zoom,    view.targetDpi};
}

PageTransform pageTransform(const OutputContext& context) {
    return pageTransform(context.view);
}

// Whole pixels are taken before the zoom is applied, in 64 bits so that the product does not
// overflow.
std::int32_t pagePixels(const OutputContext& context, std::int32_t hundredthMm) {
    const std::int64_t pixels = hundredthMmToPixels(hundredthMm, context.view.targetDpi);
    return static_cast<std::int32_t>(pixels * context.view.zoom / 100);
}

std::int32_t pagePixelsOf96(const OutputContext& context, std::int64_t pixels96) {
    constexpr std::int64_t kWidest = 1 << 20;
    // Both divisions drop fractions in turn: 1 pixel at 144 dpi and zoom 200 becomes 1, then 2,
    // not 3.
    return static_cast<std::int32_t>(
        std::min(pixels96 * context.view.targetDpi / 96 * context.view.zoom / 100, kWidest));
}

void resetPenAndBrush(OutputContext& context) {
    context.drawState.selectedPen.reset();
    context.drawState.selectedFill.reset();
    devSetBkMode(context, platform::TRANSPARENT);
    devSetTextColor(context, 0);
    devSetBkColor(context, kWhite);

    // A pair left from an earlier reset is put back first. Overwriting it would lose the objects
    // selected originally and leak the pen made last time.
    const auto replace = [&](ObjectPair& saved, platform::HGDIOBJ object) {
        if (saved.first || saved.second) devRestoreObjectDelete(context, saved);
        saved = devSelectObjectSave(context, object);
    };
    replace(context.drawState.savedBrush, platform::GetStockObject(platform::HOLLOW_BRUSH));
    replace(context.drawState.savedPen, platform::CreatePen(platform::PS_SOLID, 1, 0));
}

void saveDrawState(OutputContext& context) {
    const HDC dc = drawingDc(context);
    DrawState& state = context.drawState;
    state.savedBkMode = platform::GetBkMode(dc);
    state.savedTextColour = platform::GetTextColor(dc);
    state.savedBkColour = platform::GetBkColor(dc);
    // Has to follow the three reads, because it overwrites those colours on the device.
    resetPenAndBrush(context);
}

void restoreDrawState(OutputContext& context) {
    const DrawState& state = context.drawState;
    devSetTextColor(context, state.savedTextColour);
    devSetBkColor(context, state.savedBkColour);
    devSetBkMode(context, state.savedBkMode);
    // Each pair is emptied as it is handed over, so a second restore does not give up the same
    // objects twice.
    for (ObjectPair* saved : {&context.drawState.savedPen, &context.drawState.savedBrush})
        if (saved->first || saved->second)
            devRestoreObjectDelete(context, std::exchange(*saved, {}));
}

SavedColours::SavedColours(OutputContext& context)
    : context_(context),
      mode_(platform::GetBkMode(drawingDc(context))),
      back_(platform::GetBkColor(drawingDc(context))),
      text_(platform::GetTextColor(drawingDc(context))) {}

SavedColours::~SavedColours() {
    devSetBkMode(context_, mode_);
    devSetBkColor(context_, back_);
    devSetTextColor(context_, text_);
}

bool intersectsClip(const OutputContext& context, std::int32_t x, std::int32_t y,
                    std::int32_t width, std::int32_t height) {
    if (context.clipWidth <= 0) return true;
    constexpr std::int64_t kMargin = 100;
    const auto meets = [](std::int64_t start, std::int64_t size, std::int64_t clip,
                          std::int64_t clipSize) {
        // Width and height may be negative, so the ends are put in order first. With a clip of
        // 1000 to 1500, a start of 950 and a size of -100 cover 850 to 950, which meets the
        // widened 900 to 1600.
        return std::max(start, start + size) >= clip - kMargin &&
               std::min(start, start + size) <= clip + clipSize + kMargin;
    };
    return meets(x, width, context.clipX, context.clipWidth) &&
           meets(y, height, context.clipY, context.clipHeight);
}

}  // namespace ox
