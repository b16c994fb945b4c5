// What a caller asks about a form, its fields and its label sheet. Texts are in code
// page 932, places in 0.01 mm. All answers are about the current section.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ox {

class FormModel;

// Item 1 is the edit mask of a data field, 2 its expression, 3 the query. kBadArgument, kNoField.
std::int32_t getFieldString(const FormModel&, std::string_view name, std::int32_t item,
                            std::string& text);
// The number of columns (11) or rows (12) of a grid; kBadArgument, kNoField.
std::int32_t getFieldLong(const FormModel&, std::string_view name, std::int32_t item);
// Columns count from 1.
std::int32_t getGridColumnName(const FormModel&, std::string_view name, std::int32_t column,
                               std::string& text);

// Names in the order that the author gave the fields, each with a TAB behind and its kind before
// it: 1 data field, 2(columns,rows) grid, 3 barcode, 4 picture, 5(series,items) graph. Order
// numbers outside 1 to 3000 become 0 in the form.
std::string fieldNamesWithKinds(FormModel&);
// Room for that list, and the number of fields.
std::int32_t fieldNamesRoom(const FormModel&, std::int32_t& count);

// One line for each field: its kind in a word, its name, and masks, size or kind of barcode.
std::string fieldDescriptions(const FormModel&);
// Room for them; 60 without fields.
std::int32_t fieldDescriptionsRoom(const FormModel&);

std::string formQuery(const FormModel&);

// "left,top,right,bottom"; kNoField.
std::int32_t getFieldPlace(const FormModel&, std::string_view name, std::string& text);

}  // namespace ox
