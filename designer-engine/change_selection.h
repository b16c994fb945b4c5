// Changes of every selected object at once, what groups hold included.
#pragma once

#include <cstdint>

#include "designer-engine/document.h"
#include "designer-engine/objects.h"

namespace ox {

// Codes as of blyObjectsChangeInfo.
std::int32_t changeSelection(Document& document, std::int32_t code, std::int32_t a, std::int32_t b,
                             bool record);

std::int32_t scaleSelection(Document& document, const Box& from, const Box& to, bool record);

// Gives the selected objects of a kind the place or size of one of them.
std::int32_t alignSelection(Document& document, std::int32_t kind, std::int32_t code);

}  // namespace ox
