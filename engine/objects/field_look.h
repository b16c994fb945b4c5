// How a field looks: as its record says, but for what a caller has set by setFieldLong().
#pragma once

#include <cstdint>

#include "engine/form/records.h"

namespace ox {

struct OutputContext;

// A field's record with what the caller has set for it.
DataRecord shownField(const OutputContext&, std::int32_t index, const DataRecord& stored);
Data2Record shownField(const OutputContext&, std::int32_t index, const Data2Record& stored);

// The text of a cell, with column and row from 1. True when that gives it another font.
bool applyCellLook(const OutputContext&, std::int32_t index, std::int32_t column, std::int32_t row,
                   TextRecord& text);

// Paints the background colour that a caller has set for a field or grid cell over a box in twips.
void fillFieldBackground(OutputContext&, RecordKind, std::int32_t index, std::int32_t column,
                         std::int32_t row, std::int32_t x, std::int32_t y, std::int32_t width,
                         std::int32_t height);

}  // namespace ox
