// Objects of the first generation as the second-generation objects that look like them.
#pragma once

#include "engine/form/records.h"

namespace ox {

// LINE to DATA and LINE2 to DATA2 stand in the same order.
constexpr std::int32_t kGenerationStep = LINE2 - LINE;
constexpr std::int32_t secondGenerationKind(std::int32_t kind) {
    return kind >= LINE && kind <= DATA ? kind + kGenerationStep : kind;
}

Line2Record secondGeneration(const LineRecord& old);
Box2Record secondGeneration(const BoxRecord& old);
Circle2Record secondGeneration(const CircleRecord& old);
Arc2Record secondGeneration(const ArcRecord& old);
Polygon2Record secondGeneration(const PolygonRecord& old);
// characterFill: the form's switch that lets old texts show their fill style.
Text2Record secondGeneration(const TextRecord& old, bool characterFill);
Data2Record secondGeneration(const DataRecord& old, bool characterFill);

}  // namespace ox
