// Making one object, and replacing or changing the selected one.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "designer-engine/form_document.h"
#include "designer-engine/new_object.h"
#include "designer-engine/selection.h"
#include "include/oxedit101.h"

namespace ox {

// On top of everything else, as the selection. kRefused when the undo buffer is too small.
std::int32_t createObject(FormDocument& document, const NewObject& object);

// The new object takes the place of the selected one in the drawing order. The object must be the
// only one selected and of the same kind. Formulas follow a field or grid that gets a new name,
// but for the one that UndoHistory::newField tells of.
std::int32_t replaceSelected(FormDocument& document, const NewObject& object);

// Either of them; nothing is refused. A selected object of another kind stays.
template <class Record>
std::int32_t putObject(FormDocument& document, bool replace, RecordKind kind,
                       const std::optional<NewObject>& object) {
    if (replace) {
        if (!onlySelected<Record>(document, kind) || !object) return BLY_REFUSED;
        return replaceSelected(document, *object);
    }
    dropSelection(document);  // even when the object is then refused
    return object ? createObject(document, *object) : BLY_REFUSED;
}

// change() on the records of the selected object, as one step.
std::int32_t changeSelected(FormDocument& document, bool moveOnly,
                            const std::function<void()>& change);

}  // namespace ox
