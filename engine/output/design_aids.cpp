/*
 * Draws the designer's aids over data fields: a name label, a highlight and a hatched marker. The
 * label goes through the device layer, as other text does, while the two boxes are painted
 * straight on the target with paintRect(). Each drawer that depends on context.aids returns before
 * it touches the device when its aid is off, and puts the modes it changed back when done.
 */
#include "engine/output/design_aids.h"

#include <string>

#include "engine/form/token_list.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "platform/font.h"

namespace ox {

using platform::HDC;

namespace {

constexpr platform::COLORREF kWhite = 0xFFFFFF;
constexpr platform::COLORREF kAidColour = 0x800000;  // dark blue

// Paints on the canvas itself, which only a designer document has.
void paintRect(HDC dc, platform::HBRUSH brush, const platform::RECT& box) {
    const platform::HPEN pen = platform::CreatePen(platform::PS_SOLID, 0, kAidColour);
    const platform::HGDIOBJ oldBrush = platform::SelectObject(dc, brush);
    const platform::HGDIOBJ oldPen = platform::SelectObject(dc, pen);
    platform::Rectangle(dc, box.left, box.top, box.right, box.bottom);
    // The old tools go back first, because GDI does not delete a pen or brush that is still
    // selected. The brush is used up here, so callers pass a new one for each call.
    platform::SelectObject(dc, oldPen);
    platform::SelectObject(dc, oldBrush);
    platform::DeleteObject(pen);
    platform::DeleteObject(brush);
}

bool isKeywordField(const std::string& fieldText) {
    const TokenList tokens(fieldText);
    return tokens.size() > 1 && !tokens[4].starts_with('0');
}

}  // namespace

void drawFieldNameLabel(OutputContext& context, RecordKind kind, std::int32_t index, std::int32_t x,
                        std::int32_t y) {
    // The scale is a divisor below, so zero has to be turned away here.
    if (!context.aids.showFieldNames || context.view.unitsPerPixel() <= 0) return;
    const SavedColours saved(context);
    devSetBkMode(context, platform::OPAQUE);
    devSetTextColor(context, 0);
    devSetBkColor(context, kWhite);
    // "ＭＳ ゴシック"
    const SelectedObject font(
        context,
        platform::CreateFontA(22000 / context.view.unitsPerPixel() * context.view.zoom / 100, 0, 0,
                              0, 400, 0, 0, 0, platform::SHIFTJIS_CHARSET, 0, 0, 0, 0,
                              "\x82\x6c\x82\x72 \x83\x53\x83\x56\x83\x62\x83\x4e"));
    const TokenList tokens(context.form.section().text(kind, index));
    const PageTransform page = pageTransform(context);
    devTextOutA(context, page.x(x), page.y(y), tokens[0]);
}

void highlightRect(OutputContext& context, const platform::RECT& pixels) {
    const HDC dc = context.view.targetDc;
    // The mode joins the pen's or brush's colour with the inverse of the page: white turns into
    // 0x800000 and black into white, so text stays readable in the highlight.
    const auto previous = platform::SetROP2(dc, platform::R2_MERGEPENNOT);
    paintRect(dc, platform::CreateSolidBrush(kAidColour), pixels);
    platform::SetROP2(dc, previous);
}

void highlightKeywordField(OutputContext& context, RecordKind kind, std::int32_t index,
                           const TextRecord& field) {
    if (!context.aids.highlightKeywordFields) return;
    if (isKeywordField(context.form.section().text(kind, index)))
        highlightRect(context, pageTransform(context).box(field));
}

void drawFieldMarker(OutputContext& context, std::int32_t x, std::int32_t y, std::int32_t width,
                     std::int32_t height) {
    if (!context.aids.markFields || context.printMode != 1) return;
    const HDC dc = context.view.targetDc;
    const auto mode = platform::SetBkMode(dc, platform::TRANSPARENT);
    platform::RECT box = pageTransform(context).box(x, y, width, height);
    // Rectangle() leaves out the right and bottom edge, so the box grows by one pixel to cover the
    // field's last column and row.
    ++box.right;
    ++box.bottom;
    paintRect(dc, platform::CreateHatchBrush(platform::HS_BDIAGONAL, kAidColour), box);
    platform::SetBkMode(dc, mode);
}

}  // namespace ox
