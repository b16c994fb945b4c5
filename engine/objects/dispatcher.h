// The one drawing pass of the engine: every object of the current section, in drawing order.
#pragma once

#include <cstdint>
#include <functional>

#include "engine/form/records.h"

namespace ox {

struct OutputContext;

// 0, or -2 when the pass broke off. A report has only the parts that context.formDrawMode names.
std::int32_t blyDrawAllObj(OutputContext&);

// The same objects, visited in place of drawn. Groups are not visited, their members are.
using ObjectVisitor = std::function<void(RecordKind, std::int32_t index)>;
void visitDrawnObjects(OutputContext&, const ObjectVisitor&);

}  // namespace ox
