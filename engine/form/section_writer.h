// The counterpart of readSection in form_reader.h.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/form/section_slot.h"

namespace ox {

// A page as a form file of the version stores it.
std::vector<std::byte> storedSection(const SectionSlot& section, std::int32_t version);

}  // namespace ox
