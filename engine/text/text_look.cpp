/*
 * Sets up the output device, and the PDF writer if the job has one, for drawing the text of one
 * record. A plain TextRecord brings no extended attributes and gets an empty set and a fixed pen,
 * while Text2Record and Data2Record bring their own and share one template. In both cases the
 * device state comes first; the PDF writer then gets colours, outline, fill and pen from the same
 * record.
 */
#include "engine/text/text_look.h"

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/paint/fill.h"
#include "engine/paint/line_width.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/fonts.h"

namespace ox {
namespace {

constexpr std::int32_t kSolidFill = 1;

void prepareText(OutputContext& context, const TextRecord& record,
                 const ExtendedDrawAttributes& attributes, bool fillsCharacters) {
    // The device ignores record.bmode; only the PDF writer is told that mode.
    devSetBkMode(context, platform::TRANSPARENT);
    if (fillsCharacters)
        selectShapeFill(context, attributes,
                        {record.fpat, record.fc, record.bc, pageTransform(context).box(record)});
    // After the brush, which sets a text colour of its own.
    devSetTextColor(context, record.fc);
    selectTextFonts(context, textFontOf(context, record));
}

void setPdfText(PdfWriter& pdf, const TextRecord& record, const PdfPen& pen, bool fillsCharacters) {
    pdf.setTextColor(record.fc);
    pdf.setBkColor(record.bc);
    pdf.setTextOutline(record.outline);
    pdf.setBkMode(record.bmode);
    // A hatch that the characters may not take becomes a solid fill here, so they are still
    // painted.
    pdf.setTextFill(fillsCharacters ? nearestHatch(record.fpat) : kSolidFill);
    pdf.setPen(pen);
}

bool isTrueType(const OutputContext& context, const TextRecord& record) {
    const FontEntry* font = context.form.fontOfText(record.fontNo);
    return font && font->trueType != 0;
}

// Of the second generation, whose characters take every fill. An outlined text is filled as well.
template <class Record>
void selectOutlined(OutputContext& context, const Record& record) {
    // An outlined text needs the brush even if its pattern is solid.
    prepareText(context, record, record.attributes,
                record.fpat != kSolidFill || record.outline == 1);
    if (PdfWriter* pdf = pdfOf(context))
        setPdfText(*pdf, record,
                   {record.outlineWidth != 0 ? record.outlineColor : record.fc,
                    lineWidthToPixels100(context, kFirstMetricWidth + record.outlineWidth),
                    record.outlineStyle, record.outlineCap, record.outlineJoin},
                   true);
}

}  // namespace

// A hatch needs all three: a TrueType font, the form's characterFill and a pattern that is not
// solid. A font number without an entry counts as not TrueType.
void selectTextLook(OutputContext& context, const TextRecord& record) {
    const bool fillsCharacters = isTrueType(context, record) &&
                                 context.form.header.characterFill != 0 &&
                                 record.fpat != kSolidFill;
    prepareText(context, record, {}, fillsCharacters);
    if (PdfWriter* pdf = pdfOf(context))
        setPdfText(*pdf, record, {record.fc, 100, 0, 0, 2}, fillsCharacters);
}

void selectTextLook(OutputContext& context, const Text2Record& record) {
    selectOutlined(context, record);
}

void selectTextLook(OutputContext& context, const Data2Record& record) {
    selectOutlined(context, record);
}

}  // namespace ox
