// Making one object and replacing the selected one.
#pragma once

#include <cstdint>

#include "designer-engine/new_object.h"
#include "engine/output/context.h"

namespace ox {

// On top of everything else, as the selection. kRefused when the undo buffer is too small.
std::int32_t createObject(OutputContext& document, const NewObject& object);

// The new object takes the place of the selected one in the drawing order. The object must be the
// only one selected and of the same kind.
std::int32_t replaceSelected(OutputContext& document, const NewObject& object);

}  // namespace ox
