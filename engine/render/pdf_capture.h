// Objects that the PDF writer cannot show as they are: they are drawn on the shadow page and reach
// the document as a picture.
#pragma once

#include "engine/job/context.h"

namespace ox {

constexpr std::int32_t kLastPdfFill = 11;  // the writer has no patterns beyond the hatches

// Captures one object of a PDF job, whatever happens while it is drawn.
class PdfCapture {
  public:
    PdfCapture(OutputContext& context, bool wanted) : context_(context) {
        context_.pdfCapture = wanted && context.outputKind == OutputKind::kPdf;
    }
    ~PdfCapture() { context_.pdfCapture = 0; }
    PdfCapture(const PdfCapture&) = delete;
    PdfCapture& operator=(const PdfCapture&) = delete;

  private:
    OutputContext& context_;
};

}  // namespace ox
