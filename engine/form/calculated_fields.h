// Data fields whose value is an expression over other fields of the section: which of them an
// expression means, and the order that they are worked out in. The arithmetic is in formula.h.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/form/field_values.h"
#include "engine/form/formula.h"
#include "engine/form/section_slot.h"

namespace ox {

// Of the TAB-separated text of a data field; empty without one.
std::string_view expressionOf(std::string_view fieldText);
inline bool hasFormula(std::string_view fieldText) {
    return !expressionOf(fieldText).empty();
}
// Writes the new names of fields into the expression of such a text, and into a query that sums up
// a grid. False when it has none of them.
bool renameInFormula(std::string& fieldText, const FieldRenames& renames);

// Takes a result, which is to be checked and formatted by the field's mask. False when it has no
// room there.
using StoreResult = std::function<bool(std::string_view name, const FormulaResult& result)>;

// Evaluates the calculated fields of a kind, DATA or DATA2, by ascending order number; of several
// with the same number only the first. Each reads what stands in the fields at that moment: of
// itself and of those behind it that is what the drawing before left there, which makes running
// totals. One that fails shows nothing and counts as 0 until the next drawing, which finds its last
// result again; what reads itself goes on showing that, and what the caller gave stays. Over a
// refused value it is refused too until it has a value again, as sums would be too low.
// Names mean fields of the same kind. Order numbers outside 1 to 3000 become 0 in the records.
// Gives the names of those that have no result, though there is something to calculate.
std::vector<std::string> calculateFields(SectionSlot& section, RecordKind kind, FieldValues& values,
                                         const StoreResult& store);

}  // namespace ox
