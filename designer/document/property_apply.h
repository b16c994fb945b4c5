// The ways from the record of the current object into the form. All are calls for Document::edit():
//
//     ObjectRecord changed = document.record();
//     changed.look.foreColour = red;
//     document.edit([&](std::int32_t form, bool recordUndo) {
//         return changeObject(form, changed, {PropertyId::kForeColour}, recordUndo);
//     });
//
// Results: 0 done; -1 nothing to change, which is no error; others below 0 are told to the user.
// Nothing has changed then.
#pragma once

#include <cstdint>
#include <vector>

#include "designer/document/object_record.h"
#include "designer/document/property_values.h"

namespace designer {

// Makes the selected object all that the record says, its text and data included, in one step. A
// group or several objects take its values of `properties`, each object those that it has.
// record.kind must be the kind of the selection. The points of a polygon stay; for new ones there
// is blyPolygonChangeInfo2 with toPolygon().
std::int32_t changeObject(std::int32_t form, const ObjectRecord& record,
                          const std::vector<PropertyId>& properties = {}, bool recordUndo = true);

// Makes a new object of record.kind, see beginNewObject(). It becomes the selection. Fields get the
// next free number; the points of a polygon have been pushed before.
std::int32_t putObject(std::int32_t form, const ObjectRecord& record);

// The text that the object has in the form when it is stored: what the user did not change is as it
// was read.
QByteArray storedText(const ObjectRecord& record);

}  // namespace designer
