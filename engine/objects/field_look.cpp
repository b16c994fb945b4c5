/*
 * Lays what a caller has set for a field over a copy of its record, leaving the stored record
 * unchanged. The copy comes from inked and the overrides follow, so a colour that was set replaces
 * the one inked gave. Fields and grid cells share one routine for text attributes, a field passing
 * 0 for column and row. A background colour goes into no record: it is painted at once as a box
 * without an outline.
 */
#include "engine/objects/field_look.h"

#include "engine/form/field_values.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/paint/figures.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

namespace {

bool applyTextLook(const FieldValues& values, RecordKind kind, std::int32_t index, TextRecord& text,
                   std::int32_t column, std::int32_t row) {
    // With nothing set, the eight lookups are skipped, and false tells the caller that the font
    // already selected still fits.
    if (!values.hasAttributes()) return false;
    const auto apply = [&](FieldAttributeId id, auto& member) {
        return values.applyOverride(kind, id, index, member, column, row);
    };
    bool isOtherFont = apply(FieldAttributeId::kFontSize, text.fontSize);
    // Joined with |= because || would skip the later calls once one had succeeded. Size, bold and
    // italic alone decide the result, as the other attributes need no new font.
    isOtherFont |= apply(FieldAttributeId::kBold, text.bold);
    isOtherFont |= apply(FieldAttributeId::kItalic, text.italic);
    apply(FieldAttributeId::kAlignment, text.align);
    apply(FieldAttributeId::kUnderline, text.underline);
    apply(FieldAttributeId::kStrikeOut, text.strikeout);
    apply(FieldAttributeId::kLineDistance, text.lineSpacing);
    apply(FieldAttributeId::kTextColour, text.fc);
    return isOtherFont;
}

}  // namespace

DataRecord shownField(const OutputContext& context, std::int32_t index, const DataRecord& stored) {
    DataRecord record = inked(context, stored);
    context.fieldValues->applyOverride(DATA, FieldAttributeId::kTextColour, index, record.fc);
    return record;
}

Data2Record shownField(const OutputContext& context, std::int32_t index,
                       const Data2Record& stored) {
    Data2Record record = inked(context, stored);
    const FieldValues& values = *context.fieldValues;
    // The answer about the font is dropped: nothing is selected here, and the caller gets the
    // whole record.
    applyTextLook(values, DATA2, index, record, 0, 0);
    values.applyOverride(DATA2, FieldAttributeId::kOutlineColour, index, record.outlineColor);
    return record;
}

bool applyCellLook(const OutputContext& context, std::int32_t index, std::int32_t column,
                   std::int32_t row, TextRecord& text) {
    return applyTextLook(*context.fieldValues, GRID, index, text, column, row);
}

void fillFieldBackground(OutputContext& context, RecordKind kind, std::int32_t index,
                         std::int32_t column, std::int32_t row, std::int32_t x, std::int32_t y,
                         std::int32_t width, std::int32_t height) {
    const auto colour = context.fieldValues->attribute(kind, FieldAttributeId::kBackgroundColour,
                                                       index, column, row);
    // Without a colour nothing is painted, so what lies beneath stays visible.
    if (!colour) return;
    const auto fill = static_cast<platform::COLORREF>(*colour);
    const platform::RECT box = pageTransform(context).box(x, y, width, height);
    // The PDF writer keeps a fill and pen of its own, which must match the brush and null pen
    // selected below. It is left with kNoPdfPen, so whoever draws next has to set a pen.
    if (PdfWriter* pdf = pdfOf(context)) {
        constexpr std::int32_t kSolid = 1;
        pdf->setFill({kSolid, fill});
        pdf->setPen(kNoPdfPen);
    }
    const SelectedObject pen(context, platform::GetStockObject(platform::NULL_PEN));
    const SelectedObject brush(context, platform::CreateSolidBrush(fill));
    drawBox(context, box);
}

}  // namespace ox
