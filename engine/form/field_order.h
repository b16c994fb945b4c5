// The fields of a section and the order that the user gave them. A field is the first record of a
// data field, a grid or a big object that is not fixed.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/form/section_slot.h"

namespace ox {

constexpr std::int32_t kMaxFieldOrder = 3000;

// An object with a text: not free, not a continuation record. Big objects count fixed or not.
bool isFieldHead(const SectionSlot& section, RecordKind kind, std::int32_t index);

// The first field of an exact name.
std::optional<std::int32_t> findFieldHead(const SectionSlot& section, RecordKind kind,
                                          std::string_view name);

// Order number of a DATA, DATA2, GRID or BIG record, 0 unset.
std::int32_t fieldOrder(const SectionSlot& section, RecordKind kind, std::int32_t index);
void setFieldOrder(SectionSlot& section, RecordKind kind, std::int32_t index, std::int32_t order);

// Numbers outside 1 to 3000 become 0, in the records.
void clearInvalidOrders(SectionSlot& section, RecordKind kind);

}  // namespace ox
