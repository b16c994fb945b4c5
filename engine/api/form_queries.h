// What a caller asks about the form of a job, its fields and its label sheet. Texts are in code
// page 932, places in 0.01 mm. All answers are about the current section.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ox {

struct OutputContext;

enum GetStringKey : std::int32_t {
    kFormTitle = 1,
    kFormCreator = 2,
    kFormComment = 3,
    kJobPrinter = 4,
    kPdfDocument = 5,  // bytes, see copyDocument
    kDefaultPrinter = 6,
    kRefusedFace = 11,  // the first that a PDF could not take
};
// kNoPrinter; kBadArgument for an unknown key and for kPdfDocument.
std::int32_t getString(OutputContext&, std::int32_t key, std::string& text);

// Item 1 is the edit mask of a data field, 2 its expression, 3 the query. kBadArgument, kNoField.
std::int32_t getFieldString(const OutputContext&, std::string_view name, std::int32_t item,
                            std::string& text);
// The number of columns (11) or rows (12) of a grid; kBadArgument, kNoField.
std::int32_t getFieldLong(const OutputContext&, std::string_view name, std::int32_t item);
// Columns count from 1.
std::int32_t getGridColumnName(const OutputContext&, std::string_view name, std::int32_t column,
                               std::string& text);

// Names in the order that the author gave the fields, each with a TAB behind and its kind before
// it: 1 data field, 2(columns,rows) grid, 3 barcode, 4 picture, 5(series,items) graph. Order
// numbers outside 1 to 3000 become 0 in the form.
std::string fieldNamesWithKinds(OutputContext&);
// Room for that list, and the number of fields.
std::int32_t fieldNamesRoom(const OutputContext&, std::int32_t& count);

// One line for each field: its kind in a word, its name, and masks, size or kind of barcode.
std::string fieldDescriptions(const OutputContext&);
// Room for them; 60 without fields.
std::int32_t fieldDescriptionsRoom(const OutputContext&);

std::string formQuery(const OutputContext&);

// "left,top,right,bottom"; kNoField.
std::int32_t getFieldPlace(const OutputContext&, std::string_view name, std::string& text);

}  // namespace ox
