// Where the record of the current object has the properties that panel, menus and dialogs change
// one by one.
#pragma once

#include "designer-engine/property_id.h"
#include "designer/document/object_record.h"

namespace designer {

using ox::PropertyId;

// Of texts, lines and other shapes by record.kind.
int propertyValue(const ObjectRecord& record, PropertyId id);
void setPropertyValue(ObjectRecord& record, PropertyId id, int value);

}  // namespace designer
