#include "engine/text/decoration.h"

#include "engine/output/device.h"
#include "engine/output/pdf_calls.h"
#include "engine/text/line_pens.h"
#include "engine/text/text_frame.h"

namespace ox {
namespace {

constexpr std::int32_t kDouble = 6;
constexpr std::int32_t kDoubleGap = 50;  // 0.01 mm

class DecorationPen {
  public:
    DecorationPen(OutputContext& context, const TextRecord& record, const LineKindPen& kind)
        : context_(context),
          vertical_(isVerticalDirection(record.direction)),
          pdf_(context.outputKind == OutputKind::kPdf && context.pdfCapture == 0),
          pen_(0) {
        const std::int32_t pixels = hundredthMmToPixels(kind.width, context.targetDpi);
        const std::int32_t width = (pixels * context.zoom + 99) / 100;
        pen_ = platform::CreatePen(kind.style, width, context.colourMode != 0 ? record.fc : 0);
        if (!pen_) return;
        saved_ = devSelectObjectSave(context, context.targetDc, pen_);
        if (!pdf_) return;
        pdfSetPenColor(context, record.fc);
        pdfSetLineWidth(context, width * 100);
        pdfSetDash(context, kind.style);
    }
    ~DecorationPen() {
        if (pen_) devRestoreObjectDelete(context_, context_.targetDc, saved_);
    }
    DecorationPen(const DecorationPen&) = delete;
    DecorationPen& operator=(const DecorationPen&) = delete;

    explicit operator bool() const { return pen_ != 0; }

    // Along the text, at a place across it.
    void draw(const platform::RECT& box, std::int32_t across) {
        const platform::HDC dc = context_.targetDc;
        devMoveToEx(context_, dc, vertical_ ? across : box.left, vertical_ ? box.top : across);
        devLineTo(context_, dc, vertical_ ? across : box.right, vertical_ ? box.bottom : across);
        if (pdf_) pdfStrokePath(context_);
    }

  private:
    OutputContext& context_;
    bool vertical_;
    bool pdf_;
    platform::HPEN pen_;
    ObjectPair saved_;
};

}  // namespace

std::int32_t drawDecorations(OutputContext& context, const TextRecord& record,
                             std::span<const platform::RECT> boxes) {
    const PixelScale scale(context);
    const bool vertical = isVerticalDirection(record.direction);
    const std::int32_t gap = scale.fromHundredthMm(kDoubleGap);

    if (const auto kind = lineKindPenStyle(record.underline); kind && record.underline != 0) {
        DecorationPen pen(context, record, *kind);
        if (!pen) return kNoPen;
        const std::int32_t offset = scale.fromHundredthMm((record.lineSpacing - 50) * 10);
        for (const platform::RECT& box : boxes) {
            const std::int32_t at = vertical ? box.left - offset : box.bottom + offset;
            pen.draw(box, at);
            if (record.underline == kDouble) pen.draw(box, vertical ? at - 2 * gap : at + 2 * gap);
        }
    }
    if (const auto kind = lineKindPenStyle(record.strikeout); kind && record.strikeout != 0) {
        DecorationPen pen(context, record, *kind);
        if (!pen) return kNoPen;
        for (const platform::RECT& box : boxes) {
            const std::int32_t middle =
                vertical ? (box.left + box.right) / 2 : (box.top + box.bottom) / 2;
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
