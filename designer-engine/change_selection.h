// Every selected object at once, what groups hold included: what they have, and changes of it.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "designer-engine/form_document.h"
#include "designer-engine/objects.h"
#include "designer-engine/property_id.h"

namespace ox {

struct PropertyValue {
    PropertyId id{};
    std::int32_t value = 0;
};

// One step of all properties, or none of them; not for kMove.
std::int32_t changeSelection(FormDocument& document, std::span<const PropertyValue> properties,
                             bool record);
std::int32_t moveSelection(FormDocument& document, std::int32_t dx, std::int32_t dy, bool record);

// Each property as the first object that has it, shapes before texts; none of the frame.
struct SelectionLook {
    std::vector<PropertyValue> values;
    std::optional<ExtendedDrawAttributes> fillEffects;  // of the object that tells the fill
};
SelectionLook lookOfSelection(const FormDocument& document);

std::int32_t scaleSelection(FormDocument& document, const Box& from, const Box& to, bool record);

// Gives the selected objects of a kind the place or size of one of them; id: of the frame.
std::int32_t alignSelection(FormDocument& document, std::int32_t kind, PropertyId id);

}  // namespace ox
