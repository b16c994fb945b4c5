// Reads what is selected on the current page into the record of the current object: after a click
// just as after undo, paste or "select all".
#pragma once

#include <cstdint>

#include "designer/document/object_record.h"

namespace designer {

// `form`: a document of the editing library. Sets record.kind, to kNone when nothing is selected;
// everything that the selected object does not have stays as it was, for the next new object.
// Changes nothing in the form but the points of the selected polygon, which are ready to be edited.
void readSelection(std::int32_t form, ObjectRecord& record);

// Gives the record of a group or several objects the look that they have: each property is that of
// the first one that has it.
void readSharedLook(std::int32_t form, ObjectRecord& record);

}  // namespace designer
