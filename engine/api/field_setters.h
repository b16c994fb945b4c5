// What a caller puts into the fields of the current section for the next page or label. Every call
// opens the page where none is open. Texts are checked and formatted by the field's edit mask on
// the way in, so what is kept is what will be printed.
//
// A value that is refused leaves its field empty, not with the value of the record before.
//
// Names are 1 to 30 bytes and exact; texts without W are in code page 932. Results: kOk,
// kBadArgument, kNoField, kBadMask, kTooLong (a text that was cut, or filled for a number, is kept
// all the same), or what opening the page gives.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/form/field_values.h"

namespace ox {

struct OutputContext;

std::int32_t setFieldText(OutputContext&, std::string_view name, std::string_view text);
std::int32_t setFieldTextW(OutputContext&, std::u16string_view name, std::u16string_view text);

// Works out the calculated fields of a kind, DATA or DATA2, see engine/form/calculated_fields.h.
// Gives the names of those that have no result.
std::vector<std::string> calculateFields(OutputContext&, RecordKind);

// One row of a grid, from 1. The job's separator stands between the cells.
std::int32_t setFieldGrid(OutputContext&, std::string_view name, std::int32_t row,
                          std::string_view text);
std::int32_t setFieldGridW(OutputContext&, std::u16string_view name, std::int32_t row,
                           std::u16string_view text);
// For hosts whose texts may hold zero characters, as columns do that were filled up with them: one
// ends its cell, as it ends a single value, and not the row.
std::u16string endCellsAtZeros(std::u16string row, char separator);

// Checks data for a barcode field and gives the text that people read below it: also
// kBarcodeCharacter or kBarcodeLength. Nothing is kept until setFieldBarcode.
std::int32_t fieldBarcodeText(OutputContext&, std::string_view name, std::string_view data,
                              std::string& text);
std::int32_t setFieldBarcode(OutputContext&, std::string_view name, std::string_view data);

// An empty path takes the picture away. kNoPicture when there is no such file.
std::int32_t setFieldImage(OutputContext&, std::string_view name, std::string_view path);
std::int32_t setFieldImageData(OutputContext&, std::string_view name,
                               std::span<const std::uint8_t> data);
std::int32_t setFieldGraph(OutputContext&, std::string_view name, std::string_view data);

// Overrides an attribute (FieldAttributeId) of a data field, a grid or some of its cells:
// "items@R2" is row 2, "items@C3" column 3, "items@R2C3" one cell.
std::int32_t setFieldLong(OutputContext&, std::string_view name, std::int32_t id,
                          std::int32_t value);

// Callers whose cells are separated by commas write those inside a cell as the character that keeps
// the cells apart here.
template <typename Text>
Text withCommas(Text cell) {
    std::ranges::replace(cell, typename Text::value_type{kCellSeparator},
                         typename Text::value_type{','});
    return cell;
}

}  // namespace ox
