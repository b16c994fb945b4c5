#pragma once

#include <cstdint>

#include "engine/form/records.h"
#include "platform/types.h"

namespace ox {

// The pen of the character outlines of texts on the target; 0 when it cannot be made.
platform::HPEN createTextLinePen(const Text2Record&, std::int32_t dpi, std::int32_t zoom);

}  // namespace ox
