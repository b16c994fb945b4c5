// Making one object and replacing the selected one.
#pragma once

#include <cstdint>

#include "designer-engine/document.h"
#include "designer-engine/new_object.h"

namespace ox {

// On top of everything else, as the selection. kRefused when the undo buffer is too small.
std::int32_t createObject(Document& document, const NewObject& object);

// The new object takes the place of the selected one in the drawing order. The object must be the
// only one selected and of the same kind.
std::int32_t replaceSelected(Document& document, const NewObject& object);

}  // namespace ox
