/*
 * Creates and frees what a context owns here, where the types that its header only declares are
 * complete.
 */
#include "engine/output/context.h"

#include "engine/form/field_values.h"
#include "engine/output/text_state.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

ShadowPage::~ShadowPage() {
    if (sheet) platform::DeleteDC(sheet);
}

OutputContext::OutputContext()
    : fieldValues(std::make_unique<FieldValues>()), text(std::make_unique<TextState>()) {}

OutputContext::~OutputContext() = default;

}  // namespace ox
