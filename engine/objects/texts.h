// Drawers of fixed texts and data fields, by the index of an object's first record in the current
// section. Always 0.
#pragma once

#include <cstdint>

namespace ox {

struct OutputContext;

std::int32_t drawTextObject(OutputContext&, std::int32_t index);
std::int32_t drawDataObject(OutputContext&, std::int32_t index);
std::int32_t drawText2Object(OutputContext&, std::int32_t index);
std::int32_t drawData2Object(OutputContext&, std::int32_t index);

}  // namespace ox
