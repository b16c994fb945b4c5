// The places of calculated fields in the order of fields, in which formulas are worked out.
#pragma once

#include <string>
#include <unordered_set>

#include "designer-engine/page_edit.h"

namespace ox {

// After the fields of these names were added, or one got its name, or another formula than before:
// results that formulas name for the first time, or that were none before, come in front of them.
// Any other is read as before, worked out or that of the drawing before. All others stay in their
// order, so that data keep their columns.
// before: the formula that the one field had. nameBefore: what formulas that know it still call it.
void orderResults(PageEdit& edit, SectionSlot& section,
                  const std::unordered_set<std::string>& changed, std::string_view before = {},
                  std::string_view nameBefore = {});

}  // namespace ox
