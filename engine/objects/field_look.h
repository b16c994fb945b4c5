// How a field looks: as its record says, but for what a caller has set by setFieldLong().
#pragma once

#include <cstdint>

#include "engine/form/field_values.h"
#include "engine/form/records.h"
#include "engine/output/context.h"

namespace ox {

// Puts what a caller has set for a field or grid cell (column and row from 1, 0 for a field) in the
// place of a record's member. False when nothing is set.
template <class Member>
bool applyOverride(const OutputContext& context, RecordKind kind, std::int32_t index,
                   FieldAttributeId id, Member& member, std::int32_t column = 0,
                   std::int32_t row = 0) {
    const auto value = context.fieldValues->attribute(kind, id, index, column, row);
    if (value) member = static_cast<Member>(*value);
    return value.has_value();
}

// A field's record with what the caller has set for it.
DataRecord shownField(const OutputContext&, std::int32_t index, const DataRecord& stored);
Data2Record shownField(const OutputContext&, std::int32_t index, const Data2Record& stored);

// Paints the background colour that a caller has set for a field or grid cell over a box in twips.
void fillFieldBackground(OutputContext&, RecordKind, std::int32_t index, std::int32_t column,
                         std::int32_t row, std::int32_t x, std::int32_t y, std::int32_t width,
                         std::int32_t height);

}  // namespace ox
