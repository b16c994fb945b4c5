#include "engine/job/free_attributes.h"

#include "engine/form/error_codes.h"
#include "engine/form/units.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/paint/fill.h"
#include "engine/paint/pens.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

namespace {

constexpr platform::COLORREF kBlack = 0;
constexpr platform::COLORREF kWhite = 0xFFFFFF;
constexpr std::int32_t kFirstStyledPen = 11;
constexpr std::int32_t kPdfLineDpi = 14400;  // its widths are hundredths of a unit of 1/144 inch

platform::COLORREF foreColour(const OutputContext& context) {
    return context.colourMode ? context.attributes.textColour : kBlack;
}

platform::COLORREF backColour(const OutputContext& context) {
    return context.colourMode ? context.attributes.bkColour : kWhite;
}

}  // namespace

std::int32_t freePenWidth(const OutputContext& context) {
    return pagePixels(context, context.attributes.lineWidth);
}

std::int32_t selectFreePen(OutputContext& context) {
    const FreeAttributes& attributes = context.attributes;
    const std::int32_t style = attributes.lineStyle;
    const std::int32_t width = freePenWidth(context);
    const platform::COLORREF colour = foreColour(context);
    const platform::HPEN pen =
        style < kFirstStyledPen ? platform::CreatePen(style, width, colour)
                                : createStyledPen(context, width, style - kFirstStyledPen + 1,
                                                  colour, attributes.lineEnd, attributes.lineJoin);
    if (!pen) return kNoPen;
    devSelectObject(context, pen);
    devSetBkColor(context, backColour(context));
    if (PdfWriter* pdf = pdfOf(context))
        pdf->setPen({colour, hundredthMmToPixels(attributes.lineWidth, kPdfLineDpi),
                     style < kFirstStyledPen ? style : style - kFirstStyledPen + 1, 0, kAsBefore});
    return kOk;
}

std::int32_t selectFreeBrush(OutputContext& context) {
    std::int32_t style = context.attributes.fillPattern;
    if (style == kSolidInBackColour) style = 1;
    if (context.highSpeedPrint == 1) style = simpleFillStyle(style);
    const platform::COLORREF colour = foreColour(context);
    const platform::HBRUSH brush =
        style < kFirstTexture ? createFillBrush(context, style, colour)
                              : createTextureBrush(context, style, colour, backColour(context));
    if (!brush) return kNoBrush;
    devSelectObject(context, brush);
    devSetBkColor(context, backColour(context));
    if (PdfWriter* pdf = pdfOf(context)) pdf->setFill({nearestHatch(style), colour});
    return kOk;
}

void applyDrawAttributes(OutputContext& context) {
    const FreeAttributes& attributes = context.attributes;
    if (attributes.bkMode) devSetBkMode(context, attributes.bkMode);
    devSetBkColor(context, attributes.bkColour);
    devSetTextColor(context, attributes.textColour);
    selectFreePen(context);
    selectFreeBrush(context);
}

}  // namespace ox
