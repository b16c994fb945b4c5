// The font, size, colours and lines that a new object begins with: those that were chosen last,
// also before the program was started.
#pragma once

#include "designer/document/font_names.h"
#include "designer/document/object_record.h"
#include "designer/document/settings.h"

namespace designer {

void loadNextObjectLook(const Settings& settings, const FontNames& fonts, ObjectRecord& record);
void storeNextObjectLook(const ObjectRecord& record, const FontNames& fonts, Settings& settings);

}  // namespace designer
