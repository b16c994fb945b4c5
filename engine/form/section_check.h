// Takes the damage out of a section that came from a file, so that it can be drawn and edited.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "engine/form/section_slot.h"

namespace ox {

constexpr std::int32_t kMaxGroupNesting = 100;

// Whether objects of the drawing order are nothing but zeros. So is the end of a file that was
// being written when the machine stopped; repairing it would leave a good form with half of its
// objects.
bool hasLostRecords(const SectionSlot& section);

// Afterwards every entry of the draw list and every member of a group names an object in use whose
// records lie within their array, each object is named once and knows whether it is in a group, and
// no group holds itself. References that fail this are dropped; an object that runs past its array
// becomes free. Objects that nothing names stay: fields among them take values. Nothing stays
// selected, and no place or length is beyond what drawing can count with.
void repairSection(SectionSlot& section);

// That last part alone: for records that come from elsewhere, and for the page of a variable-length
// form, which stands in the form's header.
void limitLengths(std::int32_t kind, std::span<std::byte> records);
void limitPage(PageParameters& page);
// The last label of a sheet is as far away as all of them are wide.
void limitLabels(SectionHeader& header);

}  // namespace ox
