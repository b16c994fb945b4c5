// The values of all fields as XML, in the viewer's own small subset of it:
//
//     <page no="1">
//     <label no="1">
//     <text fieldname="customer" >
//     株式会社サンプル
//     </text>
//     <check fieldname="paid" value="1" />
//     </label>
//     </page>
//
// Elements are read line by line, blanks before a line do not count.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "controls/viewer/input_fields.h"

namespace ox::controls {

// Empty when there is more than anybody could read.
std::u16string writeXmlFields(InputFields& fields, std::int32_t pageCount, bool isUnicode);

// Gives the fields what the text says. Faults never stop the reading; each gives a line of the
// result.
std::u16string readXmlFields(std::u16string_view text, InputFields& fields);

// The text of a data file: UTF-16, UTF-8 where it says so, else code page 932; or stored as
// documents are.
std::optional<std::u16string> xmlTextOf(ByteView file);

}  // namespace ox::controls
