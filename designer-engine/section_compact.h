// Rebuilds a section so that it holds exactly the objects that its draw list reaches, in drawing
// order and without free records between them.
#pragma once

#include "engine/form/section_slot.h"

namespace ox {

// Records in use that neither the draw list nor a group names.
enum class Orphans {
    kRefuse,  // leave the section as it is
    kDrop,
};

// Follows one object to its new index when given. False when the draw list does not agree with the
// records; the section is then unchanged.
bool compactSection(SectionSlot& section, Orphans orphans, ObjectRef* follow = nullptr);

}  // namespace ox
