// How panel and dialogs hand over what the user changed: to the selected objects, or to the look of
// the next one when none is selected. What the form refuses is told to the user, and nothing has
// changed then.
#pragma once

#include <vector>

#include "designer/document/document.h"
#include "designer/document/property_apply.h"

namespace designer {

// Everything that the record says of the one selected object, or its values of `properties` for a
// group or several objects, as one step. False: refused. failure: what the user is told then, if
// not the general message with the number of the fault.
bool storeObject(Document& document, const ObjectRecord& changed,
                 const std::vector<PropertyId>& properties = {}, const QString& failure = {});

}  // namespace designer
