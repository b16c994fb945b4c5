// Changes of every selected object at once, what groups hold included.
#pragma once

#include <cstdint>

#include "designer-engine/objects.h"
#include "engine/output/context.h"

namespace ox {

// Codes as of blyObjectsChangeInfo.
std::int32_t changeSelection(OutputContext& document, std::int32_t code, std::int32_t a,
                             std::int32_t b, bool record);

std::int32_t scaleSelection(OutputContext& document, const Box& from, const Box& to, bool record);

// Gives the selected objects of a kind the place or size of one of them.
std::int32_t alignSelection(OutputContext& document, std::int32_t kind, std::int32_t code);

}  // namespace ox
