// Colours, fill, outline and fonts of an object's text, as its record says, for the draw functions
// of object_text.h and text.h.
#pragma once

#include "engine/form/records.h"

namespace ox {

struct OutputContext;

void selectTextLook(OutputContext&, const TextRecord&);  // TEXT and DATA
void selectTextLook(OutputContext&, const Text2Record&);
void selectTextLook(OutputContext&, const Data2Record&);

}  // namespace ox
