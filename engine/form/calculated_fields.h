// Data fields whose value is an expression over other fields of the section: which of them an
// expression means, and the order that they are worked out in. The arithmetic is in formula.h.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "engine/form/field_values.h"
#include "engine/form/form_model.h"
#include "engine/form/formula.h"

namespace ox {

// The TAB-separated text of a data field has an expression.
bool hasFormula(std::string_view fieldText);
// Writes the new names of fields into the expression of such a text, and into a query that sums up
// a grid. False when it has none of them.
bool renameInFormula(std::string& fieldText, const FieldRenames& renames);

// Takes a result, which is to be checked and formatted by the field's mask. A field without a value
// must not go on showing that of the page before.
using StoreResult = std::function<void(std::string_view name, const FormulaResult& result)>;

// Evaluates the calculated fields of a kind, DATA or DATA2, by ascending order number, but for
// those that use a later one: they follow it. Fields that use each other in a circle fail. Of
// several with the same number only the first is evaluated. Names mean fields of the same kind.
// Order numbers outside 1 to 3000 become 0 in the records.
void calculateFields(FormModel& form, RecordKind kind, const FieldValues& values,
                     const StoreResult& store);

// Fills form.namesElsewhere for the current page. pageAt gives the section of another page, or
// null; pages are asked only while formulas have names that nobody has found.
void findNamesElsewhere(FormModel& form,
                        const std::function<const SectionSlot*(std::int32_t page)>& pageAt);

}  // namespace ox
