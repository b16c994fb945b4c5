// What the designer's canvas shows over data fields. Names and markers only where context.aids asks
// for them.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/form/records.h"
#include "platform/types.h"

namespace ox {

struct OutputContext;

void drawFieldNameLabel(OutputContext&, RecordKind, std::int32_t index, std::int32_t x,
                        std::int32_t y);
bool isKeywordField(std::string_view fieldText);
void highlightRect(OutputContext&, const platform::RECT& pixels);
void drawFieldMarker(OutputContext&, std::int32_t x, std::int32_t y, std::int32_t width,
                     std::int32_t height);

}  // namespace ox
