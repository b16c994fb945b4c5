// How panel and dialogs hand over what the user changed: to the selected objects, or to the look of
// the next one when none is selected. What the form refuses is told to the user, and nothing has
// changed then.
#pragma once

#include <vector>

#include "designer/document/document.h"
#include "designer/document/property_apply.h"

namespace designer {

// What the user is told when the form refuses a change; without a message the general one with the
// number of the fault.
struct Refusal {
    QString message;
    QString title = kProgramTitle;
};

// Everything that the record says of the one selected object, or its values of `properties` for a
// group or several objects, as one step. False: refused.
bool storeObject(Document& document, const ObjectRecord& changed,
                 const std::vector<PropertyId>& properties = {}, const Refusal& refusal = {});

}  // namespace designer
