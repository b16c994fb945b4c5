// The one drawing pass of the engine: every object of the current section, in drawing order.
#pragma once

#include <cstdint>

namespace ox {

struct OutputContext;

// 0, or -2 when the pass broke off. In print mode context.formDrawMode leaves out data (2) or fixed
// parts (3).
std::int32_t blyDrawAllObj(OutputContext&);

}  // namespace ox
