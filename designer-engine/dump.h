// The tables of a document as text, for its developers.
#pragma once

#include <string>

#include "designer-engine/form_document.h"

namespace ox {

std::string dumpObjects(const SectionSlot& section);
std::string dumpUndo(const UndoHistory& history);

}  // namespace ox
