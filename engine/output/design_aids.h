// What the designer's canvas shows over data fields, where context.aids asks for it. highlightRect
// does not ask.
#pragma once

#include <cstdint>

#include "engine/form/records.h"
#include "platform/types.h"

namespace ox {

struct OutputContext;

void drawFieldNameLabel(OutputContext&, RecordKind, std::int32_t index, std::int32_t x,
                        std::int32_t y);
void highlightKeywordField(OutputContext&, RecordKind, std::int32_t index, const TextRecord&);
void highlightRect(OutputContext&, const platform::RECT& pixels);
void drawFieldMarker(OutputContext&, std::int32_t x, std::int32_t y, std::int32_t width,
                     std::int32_t height);

}  // namespace ox
