/*
 * Keeps the caller's font in the job's attributes and writes text in free boxes with it. A drawing
 * call checks the format, opens the page, selects the stored font and turns box and format into a
 * Text2Record, the input of drawTextBlock. The font outlives the call, while the record is built
 * anew for each text.
 */
#include "engine/api/free_text.h"

#include "engine/form/is_within.h"
#include "engine/form/units.h"
#include "engine/job/free_attributes.h"
#include "engine/job/job_context.h"
#include "engine/job/page_cycle.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/output/shadow_page.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/fonts.h"
#include "engine/text/text.h"

namespace ox {
namespace {

constexpr std::size_t kLongestFace = 128;
constexpr std::int32_t kDefaultSize = 105;

TextFont textFont(const FreeFont& free) {
    TextFont font;
    font.face = free.face;
    // setFreeFont refuses a size of 0, so the default serves a job whose font did not come through
    // it.
    font.size = free.size ? free.size : kDefaultSize;
    font.widthPercent = free.widthPercent;
    font.angle = free.angle;
    font.bold = free.bold != 0;
    font.italic = free.italic != 0;
    return font;
}

bool isFormat(const FreeTextFormat& format) {
    return isWithin(format.align, 0, 3) && isWithin(format.direction, 0, 3) &&
           isWithin(format.lineFeed, 0, 2) && isWithin(format.kinsoku, 0, 1) &&
           isWithin(format.wordWrap, 0, 1);
}

Text2Record recordOf(const Job& job, const FreeBox& box, const FreeTextFormat& format) {
    const TextFont font = freeTextFont(job);
    Text2Record record{};
    record.valid = 1;
    record.bmode = platform::TRANSPARENT;
    record.fpat = 1;
    record.align = static_cast<std::int16_t>(format.align);
    record.widthRatio = static_cast<std::int16_t>(font.widthPercent);
    record.angle = static_cast<std::int16_t>(font.angle);
    record.direction = static_cast<std::int16_t>(format.direction);
    record.fontSize = static_cast<std::int16_t>(font.size);
    // Both pitches are stored with 128 added, so that negative ones fit an unsigned byte: -3
    // becomes 125.
    record.linePitch = static_cast<std::uint8_t>(format.linePitch + 128);
    record.charPitch = static_cast<std::uint8_t>(format.charPitch + 128);
    record.bold = font.bold;
    record.italic = font.italic;
    record.kinsoku = static_cast<std::uint8_t>(format.kinsoku);
    record.wordWrap = static_cast<std::uint8_t>(format.wordWrap);
    record.lineFeed = static_cast<std::uint8_t>(format.lineFeed);
    record.columns = 1;
    record.sx = hundredthMmToTwips(box.sx);
    record.sy = hundredthMmToTwips(box.sy);
    // The difference of the converted edges, not the converted width: the right edge then falls
    // where ex converts to, and boxes that share an edge still meet after rounding.
    record.width = hundredthMmToTwips(box.ex) - record.sx;
    record.height = hundredthMmToTwips(box.ey) - record.sy;
    record.fc = inkColour(job, job.attributes.textColour);
    record.bc = freeBackColour(job);
    return record;
}

}  // namespace

TextFont freeTextFont(const Job& job) {
    return textFont(job.attributes.font);
}

std::int32_t setFreeFont(Job& job, const FreeFont& font) {
    job.text->refusedFace.clear();
    if (!isWithin(font.italic, 0, 1) || !isWithin(font.bold, 0, 1) ||
        !isWithin(font.widthPercent, 1, 1000) || !isWithin(font.angle, 0, 359) ||
        !isWithin(font.size, 1, 2000) || font.face.size() > kLongestFace)
        return kBadArgument;
    // Without an open page the font is just stored; drawFreeText selects it again anyway.
    const std::int32_t result =
        job.pageOpen ? selectTextFonts(job, textFont(font)) : std::int32_t{kOk};
    // kNoFont leaves the previous font in force.
    if (result != kNoFont) job.attributes.font = font;
    return result;
}

std::int32_t checkFreeText(Job& job, const FreeTextFormat& format) {
    // A good format opens the page as a side effect; a bad one is refused before that.
    return isFormat(format) ? openPageToDraw(job) : std::int32_t{kBadArgument};
}

std::int32_t drawFreeText(Job& job, const FreeBox& box, const FreeTextFormat& format,
                          std::u16string_view text, TextSource source) {
    if (const std::int32_t error = checkFreeText(job, format)) return error;
    applyDrawAttributes(job);
    // Must come before the fonts are selected, so that lackOfFonts below tells of this text and
    // not of earlier ones.
    forgetLacks(*job.text);
    selectTextFonts(job, freeTextFont(job));
    if (PdfWriter* pdf = pdfOf(job)) {
        pdf->setPen(kNoPdfPen);
        pdf->setTextFill(1);
        pdf->setTextOutline(false);
    }
    devSetBkMode(job, platform::TRANSPARENT);
    drawTextBlock(job, recordOf(job, box, format), text, source);
    if (job.attributes.bkMode) devSetBkMode(job, job.attributes.bkMode);
    return lackOfFonts(job);
}

}  // namespace ox
