// What the next object looks like, from one run of the designer to the next.
#pragma once

#include "designer/document/font_names.h"
#include "designer/document/object_record.h"
#include "designer/document/settings.h"

namespace designer {

// Once the fonts have been read: they have other numbers in each run.
void loadRecord(const Settings& settings, const FontNames& fonts, ObjectRecord& record);
// Before the settings are saved at the end.
void storeRecord(const ObjectRecord& record, const FontNames& fonts, Settings& settings);

}  // namespace designer
