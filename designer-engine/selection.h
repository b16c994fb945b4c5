// Which objects of the current page are selected: those in the drawing order whose record says so.
// Members of groups are never selected on their own.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "designer-engine/form_document.h"
#include "designer-engine/objects.h"

namespace ox {

struct PlacedObject {
    std::int32_t place;  // in the drawing order
    ObjectRef object;
};
std::vector<PlacedObject> selectedObjects(const SectionSlot& section);

// Selects the object that a menu at the place is for and gives its kind. Refused, with the
// selection as it was, where a selected object lies, be it behind others, or none at all.
std::int32_t selectForMenu(FormDocument& document, std::int32_t x, std::int32_t y);
// Selects what lies there behind the one selected object and gives its kind. Refused: nothing.
std::int32_t selectBelow(FormDocument& document, std::int32_t x, std::int32_t y);

void unselectAll(FormDocument& document);
// The document has no selection; the records' flags stay.
void forgetSelection(FormDocument& document);
void dropSelection(FormDocument& document);   // unselects, fast when it is one object
void countSelection(FormDocument& document);  // after the records' flags have changed
void selectOnly(FormDocument& document, ObjectRef object);
// Makes an object one more of the selection.
void addToSelection(FormDocument& document, ObjectRef object);

// The one selected object when it is of the kind; null else.
template <class Record>
Record* onlySelected(FormDocument& document, RecordKind kind) {
    const DesignerState& designer = document.designer;
    if (designer.selectionCount != 1 || designer.selectedKind != kind) return nullptr;
    return document.form.section().record<Record>(kind, designer.selectedIndex);
}

// The box around the selection. Empty when its width or height is 0, as for one level line.
struct SelectionBox : Box {
    bool found = false;
    bool empty() const { return !found || width <= 0 || height <= 0; }
};
SelectionBox selectionBox(const SectionSlot& section);

// The selections below pass over locked objects and give the number of selected objects.
std::int32_t selectInside(FormDocument& document, const Box& area);
std::int32_t selectAll(FormDocument& document);

// The first field of that name: data fields, then grids, then others. Null without one.
std::optional<ObjectRef> findUnlockedField(const SectionSlot& section, std::string_view name);

}  // namespace ox
