// What the designer's canvas shows over data fields, as context.aids tells.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/types.h"

namespace ox {

struct OutputContext;

void drawFieldNameLabel(OutputContext&, std::int32_t x, std::int32_t y, std::string_view fieldText);
bool isKeywordField(std::string_view fieldText);
void highlightRect(OutputContext&, const platform::RECT& pixels);
void drawFieldMarker(OutputContext&, std::int32_t x, std::int32_t y, std::int32_t width,
                     std::int32_t height);

}  // namespace ox
