#include "engine/output/context.h"

#include "engine/form/field_values.h"
#include "engine/form/line_break_chars.h"
#include "engine/output/text_state.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/codepage.h"

namespace ox {

namespace {

void deleteDc(platform::HDC dc) {
    if (dc) platform::DeleteDC(dc);
}

}  // namespace

OutputContext::OutputContext()
    : fieldValues(std::make_unique<FieldValues>()), text(std::make_unique<TextState>()) {
    drawState.lineHeadCharsW = platform::utf16FromUtf8(kUsualLineHeadChars);
    drawState.lineEndCharsW = platform::utf16FromUtf8(kUsualLineEndChars);
}

OutputContext::~OutputContext() {
    deleteDc(shadowSheet);
    deleteDc(compatibleDc);
}

}  // namespace ox
