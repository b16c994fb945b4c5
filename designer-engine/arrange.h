// Deleting, ordering, grouping and locking the selection.
#pragma once

#include <cstdint>

#include "designer-engine/document.h"

namespace ox {

std::int32_t deleteSelection(Document& document, bool record);
std::int32_t bringToFront(Document& document);
std::int32_t sendToBack(Document& document);
// The group becomes the selection; it lies on top.
std::int32_t groupSelection(Document& document, bool record);
// The members become the selection; they lie on top, in their order.
std::int32_t ungroupSelection(Document& document, bool record);

void lockAll(Document& document);
void lockSelection(Document& document);
void unlockAll(Document& document);

}  // namespace ox
