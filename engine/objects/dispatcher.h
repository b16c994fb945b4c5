// The one drawing pass of the engine: every object of the current section, in drawing order.
#pragma once

#include <cstdint>

namespace ox {

struct OutputContext;

// 0, or -2 when the pass broke off. A report has only the parts that context.formDrawMode names.
std::int32_t blyDrawAllObj(OutputContext&);

}  // namespace ox
