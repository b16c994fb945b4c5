#include "engine/objects/field_look.h"

#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/paint/figures.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

DataRecord shownField(const OutputContext& context, std::int32_t index, const DataRecord& stored) {
    DataRecord record = inked(context, stored);
    applyOverride(context, DATA, index, FieldAttributeId::kTextColour, record.fc);
    return record;
}

Data2Record shownField(const OutputContext& context, std::int32_t index,
                       const Data2Record& stored) {
    Data2Record record = inked(context, stored);
    if (!context.fieldValues->hasAttributes()) return record;
    const auto apply = [&](FieldAttributeId id, auto& member) {
        applyOverride(context, DATA2, index, id, member);
    };
    apply(FieldAttributeId::kTextColour, record.fc);
    apply(FieldAttributeId::kFontSize, record.fontSize);
    apply(FieldAttributeId::kBold, record.bold);
    apply(FieldAttributeId::kItalic, record.italic);
    apply(FieldAttributeId::kAlignment, record.align);
    apply(FieldAttributeId::kUnderline, record.underline);
    apply(FieldAttributeId::kStrikeOut, record.strikeout);
    apply(FieldAttributeId::kLineDistance, record.lineSpacing);
    apply(FieldAttributeId::kOutlineColour, record.outlineColor);
    return record;
}

void fillFieldBackground(OutputContext& context, RecordKind kind, std::int32_t index,
                         std::int32_t column, std::int32_t row, std::int32_t x, std::int32_t y,
                         std::int32_t width, std::int32_t height) {
    const auto colour = context.fieldValues->attribute(kind, FieldAttributeId::kBackgroundColour,
                                                       index, column, row);
    if (!colour) return;
    const auto fill = static_cast<platform::COLORREF>(*colour);
    const platform::RECT box = pageTransform(context).box(x, y, width, height);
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
