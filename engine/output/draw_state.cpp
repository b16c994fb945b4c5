#include "engine/output/draw_state.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "engine/form/token_list.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "platform/font.h"

namespace ox {

using platform::COLORREF;
using platform::HDC;

namespace {

constexpr COLORREF kWhite = 0xFFFFFF;
constexpr COLORREF kAidColour = 0x800000;  // dark blue

}  // namespace

PageTransform pageTransform(const View& view) {
    return {view.printOffsetX, view.printOffsetY, view.scrollX, view.scrollY,
            view.originX,      view.originY,      view.zoom,    view.targetDpi};
}

PageTransform pageTransform(const OutputContext& context) {
    return pageTransform(context.view);
}

std::int32_t pagePixels(const OutputContext& context, std::int32_t hundredthMm) {
    const std::int64_t pixels = hundredthMmToPixels(hundredthMm, context.view.targetDpi);
    return static_cast<std::int32_t>(pixels * context.view.zoom / 100);
}

std::int32_t pagePixelsOf96(const OutputContext& context, std::int64_t pixels96) {
    constexpr std::int64_t kWidest = 1 << 20;
    return static_cast<std::int32_t>(
        std::min(pixels96 * context.view.targetDpi / 96 * context.view.zoom / 100, kWidest));
}

std::int32_t lineWidthToPixels(const OutputContext& context, std::int32_t width) {
    if (width >= kFirstMetricWidth) return pagePixels(context, width - kFirstMetricWidth);
    std::int64_t pixels = std::max(width, 0);
    if (!isPagedKind(context.outputKind) && context.designDpi > 0)
        pixels = pixels * context.view.targetDpi / context.designDpi;
    return static_cast<std::int32_t>(pixels * context.view.zoom / 100);
}

std::int32_t lineWidthToPixels100(const OutputContext& context, std::int32_t width) {
    const std::int64_t pixels100 =
        width >= kFirstMetricWidth
            ? hundredthMmToPixels(width - kFirstMetricWidth, 100 * context.view.targetDpi)
            : std::int64_t{100} * std::max(width, 0);
    return static_cast<std::int32_t>(pixels100 * context.view.zoom / 100);
}

void resetPenAndBrush(OutputContext& context) {
    context.drawState.selectedPen.reset();
    context.drawState.selectedFill.reset();
    devSetBkMode(context, platform::TRANSPARENT);
    devSetTextColor(context, 0);
    devSetBkColor(context, kWhite);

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
    resetPenAndBrush(context);
}

void restoreDrawState(OutputContext& context) {
    const DrawState& state = context.drawState;
    devSetTextColor(context, state.savedTextColour);
    devSetBkColor(context, state.savedBkColour);
    devSetBkMode(context, state.savedBkMode);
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
        return std::max(start, start + size) >= clip - kMargin &&
               std::min(start, start + size) <= clip + clipSize + kMargin;
    };
    return meets(x, width, context.clipX, context.clipWidth) &&
           meets(y, height, context.clipY, context.clipHeight);
}

void drawFieldNameLabel(OutputContext& context, std::int32_t x, std::int32_t y,
                        std::string_view fieldText) {
    if (context.view.unitsPerPixel() <= 0) return;
    const TokenList tokens{std::string(fieldText)};
    // "ＭＳ ゴシック"
    const SelectedObject font(
        context,
        platform::CreateFontA(22000 / context.view.unitsPerPixel() * context.view.zoom / 100, 0, 0,
                              0, 400, 0, 0, 0, platform::SHIFTJIS_CHARSET, 0, 0, 0, 0,
                              "\x82\x6c\x82\x72 \x83\x53\x83\x56\x83\x62\x83\x4e"));
    const SavedColours saved(context);
    devSetBkMode(context, platform::OPAQUE);
    devSetTextColor(context, 0);
    devSetBkColor(context, kWhite);
    const PageTransform page = pageTransform(context);
    devTextOutA(context, page.x(x), page.y(y), tokens[0]);
}

bool isKeywordField(std::string_view fieldText) {
    const TokenList tokens{std::string(fieldText)};
    return tokens.size() > 1 && !tokens[4].starts_with('0');
}

namespace {

// Paints on the canvas itself, which only a designer document has.
void paintRect(HDC dc, platform::HBRUSH brush, const platform::RECT& box) {
    const platform::HPEN pen = platform::CreatePen(platform::PS_SOLID, 0, kAidColour);
    const platform::HGDIOBJ oldBrush = platform::SelectObject(dc, brush);
    const platform::HGDIOBJ oldPen = platform::SelectObject(dc, pen);
    platform::Rectangle(dc, box.left, box.top, box.right, box.bottom);
    platform::SelectObject(dc, oldPen);
    platform::SelectObject(dc, oldBrush);
    platform::DeleteObject(pen);
    platform::DeleteObject(brush);
}

}  // namespace

void highlightRect(OutputContext& context, const platform::RECT& pixels) {
    const HDC dc = context.view.targetDc;
    const auto previous = platform::SetROP2(dc, platform::R2_MERGEPENNOT);
    paintRect(dc, platform::CreateSolidBrush(kAidColour), pixels);
    platform::SetROP2(dc, previous);
}

void drawFieldMarker(OutputContext& context, std::int32_t x, std::int32_t y, std::int32_t width,
                     std::int32_t height) {
    const HDC dc = context.view.targetDc;
    const auto mode = platform::SetBkMode(dc, platform::TRANSPARENT);
    platform::RECT box = pageTransform(context).box(x, y, width, height);
    ++box.right;
    ++box.bottom;
    paintRect(dc, platform::CreateHatchBrush(platform::HS_BDIAGONAL, kAidColour), box);
    platform::SetBkMode(dc, mode);
}

}  // namespace ox
