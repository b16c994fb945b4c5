// Drawers of grid fields, by the index of the grid's first record. Always 0.
#pragma once

#include <cstdint>

namespace ox {

struct OutputContext;

// One font and one set of text attributes for all cells.
std::int32_t drawSimpleGridObject(OutputContext&, std::int32_t index);
// Each column with its own; the grid may be vertical, shortened to its filled rows, framed in 3-D.
std::int32_t drawGridObject(OutputContext&, std::int32_t index);

}  // namespace ox
