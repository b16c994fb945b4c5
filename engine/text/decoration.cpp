/*
 * Draws straight lines under and through the placed lines of a text, after the line boxes are
 * known. One pen is made for the underlines and another for the strike-throughs; each stays
 * selected while its lines are drawn and is restored and deleted at the end of its block. Every
 * stroke goes to the device, widens the dirty rectangle and, on a PDF job, is stroked by the
 * writer too.
 */
#include "engine/text/decoration.h"

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/shadow_page.h"
#include "engine/paint/line_width.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/text_frame.h"

namespace ox {
namespace {

// Kinds of underline and strike-through: 1 dashed, 2 dotted, 3 dash-dot, 4 dash-dot-dot, as pens
// have them, then these. All others are none.
constexpr std::int32_t kSingle = 5;
constexpr std::int32_t kDouble = 6;
constexpr std::int32_t kThick = 7;

constexpr std::int32_t kThickWidth = 50;  // 0.01 mm
constexpr std::int32_t kDoubleGap = 50;

constexpr bool isLineKind(std::int32_t kind) {
    return kind >= 1 && kind <= kThick;
}

class DecorationPen {
  public:
    DecorationPen(OutputContext& context, const TextRecord& record, std::int32_t kind)
        : context_(context),
          vertical_(isVerticalDirection(record.direction)),
          pdf_(pdfOf(context)),
          pen_(0) {
        // Kinds 1 to 4 serve directly as pen styles; single, double and thick lines are solid.
        const std::int32_t style = kind < kSingle ? kind : platform::PS_SOLID;
        const std::int32_t stored = kind == kThick ? kFirstMetricWidth + kThickWidth : 0;
        const std::int32_t pixels =
            kind == kThick ? hundredthMmToPixels(kThickWidth, context.view.targetDpi) : 0;
        // Zoom is applied rounding up, so a thick line never shrinks to nothing: 2 pixels at 30
        // percent give (60 + 99) / 100 = 1. Other kinds stay at 0, which the device draws one
        // pixel wide.
        width_ = (pixels * context.view.zoom + 99) / 100;
        pen_ = platform::CreatePen(style, width_, record.fc);
        if (!pen_) return;
        saved_ = devSelectObjectSave(context, pen_);
        if (!pdf_) return;
        pdf_->setPen(
            {record.fc, lineWidthToPixels100(context, stored), style, kAsBefore, kAsBefore});
    }
    ~DecorationPen() {
        if (pen_) devRestoreObjectDelete(context_, saved_);
    }
    DecorationPen(const DecorationPen&) = delete;
    DecorationPen& operator=(const DecorationPen&) = delete;

    explicit operator bool() const { return pen_ != 0; }

    // Along the text, at a place across it.
    void draw(const platform::RECT& box, std::int32_t across) {
        const platform::POINT from{vertical_ ? across : box.left, vertical_ ? box.top : across};
        const platform::POINT to{vertical_ ? across : box.right, vertical_ ? box.bottom : across};
        devMoveToEx(context_, from.x, from.y);
        devLineTo(context_, to.x, to.y);
        growDirtyRect(context_, {from.x, from.y, to.x, to.y}, width_ + 1);
        if (pdf_) pdf_->strokePath();
    }

  private:
    OutputContext& context_;
    bool vertical_;
    PdfWriter* pdf_;
    std::int32_t width_ = 0;
    platform::HPEN pen_;
    ObjectPair saved_;
};

}  // namespace

std::int32_t drawDecorations(OutputContext& context, const TextRecord& record,
                             std::span<const PlacedLine> lines) {
    const PixelScale scale(context.view);
    const bool vertical = isVerticalDirection(record.direction);
    const std::int32_t gap = scale.fromHundredthMm(kDoubleGap);

    if (isLineKind(record.underline)) {
        DecorationPen pen(context, record, record.underline);
        if (!pen) return kNoPen;
        // A spacing of 50 puts the line on the edge of the box, and 70 puts it (70 - 50) * 10 =
        // 200, or 2 mm, outside. Less than 50 moves it into the box.
        const std::int32_t offset = scale.fromHundredthMm((record.lineSpacing - 50) * 10);
        for (const PlacedLine& line : lines) {
            const platform::RECT& box = line.box;
            // In vertical text the underline runs down the left side, so moving away from the text
            // means a smaller x.
            const std::int32_t at = vertical ? box.left - offset : box.bottom + offset;
            pen.draw(box, at);
            if (record.underline == kDouble) pen.draw(box, vertical ? at - 2 * gap : at + 2 * gap);
        }
    }
    if (isLineKind(record.strikeout)) {
        DecorationPen pen(context, record, record.strikeout);
        // Underlines drawn above stay on the page when this pen fails.
        if (!pen) return kNoPen;
        for (const PlacedLine& line : lines) {
            const platform::RECT& box = line.box;
            const std::int32_t middle =
                vertical ? (box.left + box.right) / 2 : (box.top + box.bottom) / 2;
            // Both lines keep half a millimetre from the middle, so they lie 1 mm apart, like a
            // double underline.
            if (record.strikeout == kDouble) {
                pen.draw(box, middle - gap);
                pen.draw(box, middle + gap);
            } else {
                pen.draw(box, middle);
            }
        }
    }
    return kOk;
}

}  // namespace ox
