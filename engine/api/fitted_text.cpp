/*
 * Draws one line of text in a box with a font whose character cells are stretched or narrowed
 * until the text fits. The box becomes dots, fitHeight looks for a cell by the height of the text,
 * fitWidth then changes only the cell width, and the result goes to the device and, for a PDF, to
 * its writer as well. Both searches work by trial: FittedFont makes a font for a cell and measures
 * the text with it. FittedFont holds just the font of the latest trial, so the chosen cell has to
 * be measured once more before its font is used.
 */
#include <algorithm>

#include "engine/api/free_text.h"
#include "engine/form/units.h"
#include "engine/job/free_attributes.h"
#include "engine/job/job_context.h"
#include "engine/job/page_cycle.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/text_state.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/fonts.h"
#include "engine/text/measure.h"
#include "engine/text/text_chars.h"
#include "platform/codepage.h"
#include "platform/font.h"

namespace ox {
namespace {

// Ends either search when the measured sizes never settle; the cell reached by then is used.
constexpr int kMostTrials = 1000;

enum class Trend { kNone, kGrowing, kShrinking };

// A PDF is measured in tenths of a point, which is about as fine as printers are.
constexpr std::int32_t kPdfDots = 5;  // to a device unit

// Character cells of the font, in dots.
struct CellSize {
    std::int32_t width = 0;
    std::int32_t height = 0;
    bool flattest = false;  // may not become wider without becoming higher
};

// Each measure() replaces the font, so a handle from get() belongs to the latest measured cell and
// must not be kept across another measure().
class FittedFont {
  public:
    FittedFont(Job& job, std::u16string_view text) : job_(job), text_(text) {}

    platform::SIZE measure(const CellSize& cell) {
        font_ = OwnedFont(create(cell));
        // A font that cannot be made measures as 0 by 0. The searches take that for a text that is
        // too small and run to their limits; drawFittedText then finds get() empty.
        if (!font_) return {};
        return platform::FontRuler(font_.get()).extent(text_);
    }
    platform::HFONT get() const { return font_.get(); }

  private:
    platform::HFONT create(const CellSize& cell) const {
        const FreeFont& free = job_.attributes.font;
        return platform::CreateFontA(
            cell.height, cell.width, 0, 0, free.bold ? platform::FW_BOLD : platform::FW_NORMAL,
            free.italic, 0, 0, platform::DEFAULT_CHARSET, 0, 0, 0, 0, free.face.c_str());
    }

    Job& job_;
    std::u16string_view text_;
    OwnedFont font_;
};

// Finds the height first: from a square full-width character up to the box's height or maxPercent,
// or down to minPercent and then with narrower characters.
CellSize fitHeight(FittedFont& font, std::int32_t width, std::int32_t boxHeight,
                   std::int32_t maxPercent, std::int32_t minPercent) {
    // A full-width character is two cells wide, so a height of twice the cell width makes it
    // square. That is 100 percent.
    const std::int32_t square = 2 * width;
    CellSize cell{width, square};
    std::int32_t percent = 100;
    Trend trend = Trend::kNone;
    // Widened to 64 bits because base times percent, up to 10000, may pass 32 bits. The height
    // stays at least 1, since CreateFontA takes 0 as a request for its default height.
    const auto stretch = [&](std::int32_t base) {
        cell.height = std::max(static_cast<std::int32_t>(std::int64_t{base} * percent / 100), 1);
    };
    // With cell width 20, maxPercent 300 and a box of 100, and if the text measures as high as its
    // cell, the heights run 40, 60, 78, 82 and on by 4 to 102. That is too high, so one step back
    // gives 98 and the search ends.
    for (int trial = 0; trial < kMostTrials; ++trial) {
        const std::int64_t height = font.measure(cell).cy;
        if (height == boxHeight) break;
        if (height < boxHeight) {
            // Once the search has been shrinking, the first cell that is lower than the box is the
            // answer; growing again would go back and forth between two sizes.
            if (trend == Trend::kShrinking || percent >= maxPercent) break;
            if (3 * height < boxHeight)
                percent = std::min(2 * percent, maxPercent);
            else if (2 * height < boxHeight)
                percent = std::min(150 * percent / 100, maxPercent);
            else if (150 * height < 100 * std::int64_t{boxHeight})
                percent = std::min(130 * percent / 100, maxPercent);
            else
                percent += 10;
            stretch(square);
            trend = Trend::kGrowing;
            continue;
        }
        // The tests below run from the coarsest step to the finest, so that a text far too high
        // needs few trials. The cell width keeps its first value as long as percent is above
        // minPercent.
        const bool farTooHigh = height >= std::int64_t{boxHeight} * maxPercent / 100;
        if (farTooHigh && percent > minPercent) {
            percent = minPercent;
            stretch(2 * cell.width);
        } else if (farTooHigh && height >= 3 * std::int64_t{boxHeight}) {
            // Height is at least three times the box here, so parts is at least 2. A text of 400
            // in a box of 100 gives 4 * 3 / 4 = 3 and a third of the width.
            const auto parts = static_cast<std::int32_t>(height / boxHeight * 3 / 4);
            cell.width = std::max(cell.width / parts, 1);
            stretch(2 * cell.width);
        } else if (height >= 2 * std::int64_t{boxHeight} && percent == minPercent) {
            cell.width = std::max(2 * cell.width / 3, 1);
            stretch(2 * cell.width);
        } else if (10 * height >= 13 * std::int64_t{boxHeight} && cell.height >= 8 &&
                   percent == minPercent) {
            cell.width = std::max(9 * cell.width / 10, 1);
            stretch(2 * cell.width);
        } else if (percent > minPercent) {
            percent -= 10;
            stretch(square);
        } else {
            if (cell.width <= 1) break;
            --cell.width;
            stretch(2 * cell.width);
        }
        // After growing, this was the single step back from a cell that was too high. The new cell
        // is returned without being measured.
        if (trend == Trend::kGrowing) break;
        trend = Trend::kShrinking;
    }
    // At minPercent a wider cell of the same height would fall below the permitted proportion, so
    // fitWidth may only narrow it.
    cell.flattest = percent == minPercent;
    return cell;
}

// Moves the cell width one dot at a time and leaves the height alone. Growing stops one dot before
// the text became too wide, shrinking at the first width that fits. A cell of width 1 is kept even
// if the text is still wider than the box.
void fitWidth(FittedFont& font, CellSize& cell, std::int32_t boxWidth) {
    Trend trend = Trend::kNone;
    for (int trial = 0; trial < kMostTrials; ++trial) {
        const std::int32_t width = font.measure(cell).cx;
        if (width == boxWidth) return;
        if (width < boxWidth) {
            if (trend == Trend::kShrinking || cell.flattest) return;
            ++cell.width;
            trend = Trend::kGrowing;
            continue;
        }
        if (cell.width <= 1) return;
        --cell.width;
        if (trend == Trend::kGrowing) return;
        trend = Trend::kShrinking;
    }
}

void writeToPdf(Job& job, PdfWriter& pdf, const CellSize& cell, platform::HFONT font, double x,
                double y, std::u16string_view text) {
    const FreeFont& free = job.attributes.font;
    // Divides the stretch below, so it must not be 0. With a cell width of 50, an em of 100 and a
    // factor of 1000 the stretch is 200000 * 50 / 100 / 1000 = 100.
    const std::int32_t natural = std::max(fontWidthFactor(job, free.face), 1);
    const platform::FontRuler ruler(font);
    const platform::TEXTMETRIC metrics = ruler.metrics();
    const std::int32_t em = std::max(metrics.tmHeight - metrics.tmInternalLeading, 1);
    pdf.selectFont(job.view.targetDc, free.face,
                   {job.text->sizeBasedFontWidth ? cell.height : em, free.italic != 0,
                    free.bold != 0, 200'000.0 * cell.width / em / natural});
    pdf.textOutByChars(ruler, x, y, text, kPdfDots);
}

}  // namespace

std::int32_t drawFittedText(Job& job, const FreeBox& box, std::int32_t align,
                            std::int32_t maxPercent, std::int32_t minPercent,
                            std::u16string_view text) {
    if (text.empty() || box.ex <= box.sx || align < 0 || align > 2) return kBadArgument;
    if (const std::int32_t error = openPageToDraw(job)) return error;
    PdfWriter* const pdf = pdfOf(job);
    // For a PDF the box, the cell and the excess are all counted in fifths of a device unit; they
    // must be divided by dots before they meet device coordinates.
    const std::int32_t dots = pdf ? kPdfDots : 1;
    const auto pixels = [&](std::int32_t value) {
        return twipsToPixels(hundredthMmToTwips(value), job.view.targetDpi * dots);
    };
    const std::int32_t width = (pixels(box.ex) - pixels(box.sx)) * job.view.zoom / 100;
    const std::int32_t height = (pixels(box.ey) - pixels(box.sy)) * job.view.zoom / 100;
    // Also refuses a box whose bottom is not below its top, which the first test lets through.
    if (height < 1) return kBadArgument;
    const auto cellWidth = width / std::max(widthOfW(text), 1);
    // The box has less than one dot for each unit of text width: 30 dots for 40 units give 0.
    if (cellWidth < 1) return kNoFont;

    applyDrawAttributes(job);
    FittedFont font(job, text);
    constexpr std::int32_t kTallest = 10000;
    CellSize cell = fitHeight(font, cellWidth, height, std::clamp(maxPercent, 1, kTallest),
                              std::clamp(minPercent, 1, kTallest));
    fitWidth(font, cell, width);
    // fitWidth may return right after narrowing the cell, so this measures the final cell and
    // makes the font that is drawn with.
    const std::int32_t excess = font.measure(cell).cx - width;
    if (!font.get()) return kNoFont;
    forgetLacks(*job.text);
    noteLacks(*job.text, platform::FontRuler(font.get()), text);

    const platform::POINT at =
        pageTransform(job).point(hundredthMmToTwips(box.sx), hundredthMmToTwips(box.sy));
    // A text 30 dots too narrow has an excess of -30: align 1 moves it 30 to the right, against
    // the right edge, and align 2 moves it 15, to the middle.
    const std::int32_t shift = align == 1 ? excess : align == 2 ? excess / 2 : 0;
    devSetBkMode(job, platform::TRANSPARENT);
    if (pdf) {
        writeToPdf(job, *pdf, cell, font.get(), at.x - static_cast<double>(shift) / dots, at.y,
                   text);
        // Called for the font it makes: the device needs the cell in its own units, not in fifths.
        // The PDF must have been written by then, as the finer font is gone afterwards.
        font.measure({cell.width / dots, cell.height / dots});
    }
    const ObjectPair saved = devSelectObjectSave(job, font.get());
    devTextOutW(job, at.x - shift / dots, at.y, text);
    devRestoreObject(job, saved);
    if (job.attributes.bkMode) devSetBkMode(job, job.attributes.bkMode);
    return lackOfFonts(job);
}

}  // namespace ox
