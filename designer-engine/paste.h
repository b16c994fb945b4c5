// Copying the selection to the clipboard and pasting it into a page.
#pragma once

#include <cstdint>
#include <string_view>

#include "designer-engine/form_document.h"

namespace ox {

// view: viewId() of the document.
std::int32_t copySelection(FormDocument& document, std::int32_t view);

// The number of pasted top-level objects, which become the selection. Beside where they were when
// they come from the same page of the same view, else in the middle of what is seen or of the
// label.
std::int32_t pasteObjects(FormDocument& document, std::int32_t view, bool record, bool inPlace);
// The same with a text that need not be on the clipboard.
std::int32_t pasteText(FormDocument& document, std::string_view text, std::int32_t view,
                       bool record, bool inPlace);

// Names a document: positive and unlike those of other processes. The window does not count, for
// one shows many forms in turn.
std::int32_t viewId(std::int32_t form);

}  // namespace ox
