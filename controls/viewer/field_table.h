// Documents as a reader saves them: the recorded calls as they were, and behind them a table of all
// fields with their values.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "controls/viewer/input_fields.h"

namespace ox::controls {

// Readers take no larger one.
constexpr std::size_t kLongestFieldTable = 0xA00000;

// Of all fields; where they would be too many, of those that are not as the document was made.
// Nothing when a name, value or number is larger than the table can hold.
std::optional<std::vector<std::uint8_t>> writeFieldTable(InputFields& fields);

// What the table says of fields, for the document's InputFields. Nothing when it is damaged.
std::optional<std::vector<InputField>> readFieldTable(ByteView table);

// The bytes of the whole file. The password is in code page 932; an empty one is none. Nothing when
// it is too long, or something does not fit.
std::optional<std::vector<std::uint8_t>> savedDocument(const ReportDocument& document,
                                                       InputFields& fields,
                                                       std::string_view password);

}  // namespace ox::controls
