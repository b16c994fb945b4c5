// Deleting, ordering, grouping and locking the selection.
#pragma once

#include <cstdint>

#include "engine/output/context.h"

namespace ox {

std::int32_t deleteSelection(OutputContext& document, bool record);
std::int32_t bringToFront(OutputContext& document);
std::int32_t sendToBack(OutputContext& document);
// The group becomes the selection; it lies on top.
std::int32_t groupSelection(OutputContext& document, bool record);
// The members become the selection; they lie on top, in their order.
std::int32_t ungroupSelection(OutputContext& document, bool record);

void lockAll(FormModel& form);
void lockSelection(FormModel& form);
void unlockAll(FormModel& form);

}  // namespace ox
