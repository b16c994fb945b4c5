#include "engine/job/free_attributes.h"

#include "engine/form/error_codes.h"
#include "engine/form/units.h"
#include "engine/job/job_context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/paint/fill.h"
#include "engine/paint/pens.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

namespace {

constexpr std::int32_t kFirstStyledPen = 11;
constexpr std::int32_t kPdfLineDpi = 14400;  // its widths are hundredths of a unit of 1/144 inch

platform::COLORREF foreColour(const Job& job) {
    return inkColour(job, job.attributes.textColour);
}

}  // namespace

platform::COLORREF freeBackColour(const Job& job) {
    return groundColour(job, job.attributes.bkColour);
}

std::int32_t freePenWidth(const Job& job) {
    return pagePixels(job, job.attributes.lineWidth);
}

std::int32_t selectFreePen(Job& job) {
    const FreeAttributes& attributes = job.attributes;
    const std::int32_t style = attributes.lineStyle;
    const std::int32_t width = freePenWidth(job);
    const platform::COLORREF colour = foreColour(job);
    const platform::HPEN pen = style < kFirstStyledPen
                                   ? platform::CreatePen(style, width, colour)
                                   : createStyledPen(width, style - kFirstStyledPen + 1, colour,
                                                     attributes.lineEnd, attributes.lineJoin);
    if (!pen) return kNoPen;
    devSelectObject(job, pen);
    devSetBkColor(job, freeBackColour(job));
    if (PdfWriter* pdf = pdfOf(job))
        pdf->setPen({colour, hundredthMmToPixels(attributes.lineWidth, kPdfLineDpi),
                     style < kFirstStyledPen ? style : style - kFirstStyledPen + 1, 0, kAsBefore});
    return kOk;
}

std::int32_t selectFreeBrush(Job& job) {
    std::int32_t style = job.attributes.fillPattern;
    if (style == kSolidInBackColour) style = 1;
    const platform::COLORREF colour = foreColour(job);
    const platform::HBRUSH brush =
        job.highSpeedPrint      ? createSimpleBrush(job, style, colour)
        : style < kFirstTexture ? createFillBrush(job, style, colour)
                                : createTextureBrush(job, style, colour, freeBackColour(job));
    if (!brush) return kNoBrush;
    devSelectObject(job, brush);
    devSetBkColor(job, freeBackColour(job));
    if (PdfWriter* pdf = pdfOf(job)) pdf->setFill({nearestHatch(style), colour});
    return kOk;
}

void applyDrawAttributes(Job& job) {
    const FreeAttributes& attributes = job.attributes;
    if (attributes.bkMode) devSetBkMode(job, attributes.bkMode);
    devSetBkColor(job, freeBackColour(job));
    selectFreePen(job);
    selectFreeBrush(job);
    // After the brush, which sets a text colour of its own.
    devSetTextColor(job, foreColour(job));
}

}  // namespace ox
