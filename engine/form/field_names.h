// The named fields of a section, as lists and as the texts that callers get of them: data fields,
// grids and big objects that are not fixed. Sorted lists follow the order numbers; within one
// number data fields come first, then grids, then big objects. Every sorting call first sets order
// numbers outside 1 to 3000 to 0 in the records.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "engine/form/section_slot.h"

namespace ox {

constexpr std::size_t kMaxFieldName = 30;

struct FieldRef {
    RecordKind kind;
    std::int32_t index;
    std::int32_t order;
};
enum class DataFields { kSecondGeneration, kAll };  // DATA2 alone, or DATA before it
std::vector<FieldRef> listFields(const SectionSlot& section,
                                 DataFields data = DataFields::kSecondGeneration);
std::vector<FieldRef> listSortedFields(SectionSlot& section,
                                       DataFields data = DataFields::kSecondGeneration);
// At most 30 bytes.
std::string_view nameOf(const SectionSlot& section, const FieldRef& field);

// The numbers are those of callers.
enum class FieldType : std::uint8_t {
    kData = 1,
    kGrid,
    kBarcode,
    kImage,
    kGraph,
    kSelectButton,
};
struct FieldSummary {
    std::string name;
    FieldType type;
    bool calculated;
};
std::vector<FieldSummary> sortedFields(SectionSlot& section);

// A field as the data sheet has it: a grid or graph with a column for each cell, others with one.
// Calculated fields take no data, and a grid or graph without a whole number of cells is left out.
struct SheetField {
    std::string name;
    FieldType type;  // a select button is a data field here
    std::string query;
    std::int32_t across = 0;  // cells of a grid or graph
    std::int32_t down = 0;

    bool hasCells() const { return type == FieldType::kGrid || type == FieldType::kGraph; }
    std::string cellName(std::int32_t column, std::int32_t row) const;  // from 0: "name(A1)"
};
std::vector<SheetField> sheetFields(SectionSlot& section);

// Lists of entries of one size, each padded with zeros.
std::string fieldNameList(const SectionSlot& section);  // 30 bytes each
enum class FieldPrefix {
    kCalculated,  // "*" before a calculated field; 30 bytes each
    kType,        // 1 data, 2 grid, 3 barcode, 4 image, 5 graph, 6 select button; 31 bytes each
};
std::string sortedFieldNameList(SectionSlot& section, FieldPrefix prefix);
std::string sortedDataFieldNameList(SectionSlot& section);  // "*" likewise

// Lists of names that each end with a TAB when the separator is 9, else with CR LF.
std::string dataFieldNames(SectionSlot& section, std::int32_t separator);
std::int32_t dataFieldNamesLength(const SectionSlot& section, std::int32_t& count);

// The columns of the data sheet. With codes each name follows a digit that tells what it is.
std::string sheetFieldNames(SectionSlot& section, std::int32_t separator, bool withCodes);
// Twice this length holds any such list.
std::int32_t sheetFieldNamesLength(const SectionSlot& section, std::int32_t& cells);

// Numbers the fields 1, 2, 3 ... in the order of their names, which an empty one ends.
void setFieldOrders(SectionSlot& section, const std::vector<std::string>& names);
std::int32_t nextFieldNumber(SectionSlot& section);  // 0 without fields

// The names of a section's fields while others are added to it.
class TakenNames {
  public:
    explicit TakenNames(const SectionSlot& section);

    // As makeUniqueFieldName, the second one for the name that begins a record's text; the name is
    // taken from then on.
    bool makeUnique(std::string& name);
    bool makeUniqueText(std::string& text);
    const std::unordered_set<std::string>& all() const { return names_; }

  private:
    std::unordered_set<std::string> names_;
    std::string lastResort_;
};

// Gives the name a number that no field of the section has: Field09 becomes Field10, Field becomes
// Field_2. False when it was free.
bool makeUniqueFieldName(const SectionSlot& section, std::string& name);

// What a field's definition says. Callers use the same numbers.
struct DefinitionItem {
    enum : std::int32_t {
        kMask = 1,  // of a grid: that of its first column
        kExpression = 2,
        kQuery = 3,
        kKeyword = 4,
        kColumnCount = 11,
        kRowCount = 12,
        kColumnName = 13,
        kGraphKind = 21,
        kSeriesCount = 22,
        kCategoryCount = 23,
    };
};
// One of them, by the field's name and kind (0 any). kBadArgument for a bad
// name, kNoField.
std::int32_t fieldItem(const SectionSlot& section, std::int32_t kind, std::string_view name,
                       std::int32_t item, std::int32_t column, std::string& text);
// The same for a caller's buffer: gives 0, or the length when size is too small; in mode 1 the size
// that the item needs, 0 for an empty one.
std::int32_t fieldDataInfo(const SectionSlot& section, std::int32_t mode, std::int32_t kind,
                           std::int32_t item, std::int32_t column, std::int32_t size,
                           std::string_view name, char* buffer);

}  // namespace ox
