// Deleting, ordering, grouping and locking the selection. Aligning: change_selection.h.
#pragma once

#include <cstdint>

#include "designer-engine/form_document.h"

namespace ox {

std::int32_t deleteSelection(FormDocument& document, bool record);
std::int32_t bringToFront(FormDocument& document);
std::int32_t sendToBack(FormDocument& document);
// The group becomes the selection; it lies on top.
std::int32_t groupSelection(FormDocument& document, bool record);
// The members become the selection; they lie on top, in their order.
std::int32_t ungroupSelection(FormDocument& document, bool record);

void lockAll(FormDocument& document);
void lockSelection(FormDocument& document);
void unlockAll(FormDocument& document);

}  // namespace ox
