// Lists of the named fields of a section, as texts for the designer: data fields, grids and big
// objects that are not fixed. Sorted lists follow the order numbers; within one number data fields
// come first, then grids, then big objects. Every sorting call first sets order numbers outside 1
// to 3000 to 0 in the records.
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
    ObjectKind kind;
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

// The columns of the data sheet: every field but the calculated ones, with a name for each cell of
// a grid or graph. With codes each name follows a digit that tells what it is. A grid or graph
// without a whole number of cells is left out.
std::string sheetFieldNames(SectionSlot& section, std::int32_t separator, bool withCodes);
// Twice this length holds any such list.
std::int32_t sheetFieldNamesLength(const SectionSlot& section, std::int32_t& cells);

// Numbers the fields 1, 2, 3 ... in the order of their TAB-separated names.
void setFieldOrders(SectionSlot& section, std::string_view names);
std::int32_t nextFieldNumber(SectionSlot& section);  // 0 without fields

// The names of a section's fields while others are added to it.
class TakenNames {
  public:
    explicit TakenNames(const SectionSlot& section);

    // As makeUniqueFieldName and uniqueFieldText; the name is taken from then on.
    bool makeUnique(std::string& name);
    bool makeUniqueText(std::string& text);

  private:
    std::unordered_set<std::string> names_;
    std::string lastResort_;
};

// Gives the name a number that no field of the section has: Field09 becomes Field10, Field becomes
// Field_2. False when it was free. uniqueFieldText does so for the name that begins a record's
// text.
bool makeUniqueFieldName(const SectionSlot& section, std::string& name);
bool uniqueFieldText(const SectionSlot& section, std::string& text);

// One item of a field's definition, by the field's name and kind (0 any). Copies it into buffer and
// returns 0, or its length when size is too small; in mode 1 returns the size it needs, 0 for an
// empty item. -2 bad name, -70 no such field.
std::int32_t fieldDataInfo(const SectionSlot& section, std::int32_t mode, std::int32_t kind,
                           std::int32_t item, std::int32_t column, std::int32_t size,
                           std::string_view name, char* buffer);

}  // namespace ox
