// What a new form begins with, and how the user's choices get there.
#pragma once

#include "designer/document/page_settings.h"
#include "designer/document/settings.h"

namespace designer {

PageSettings newPage(FormKind kind, const Settings& settings);
QString sectionKey(int number);  // of the new ones
FileInfo newFileInfo(const Settings& settings);

// The next new form begins like this one.
void keepForNewForms(const PageSettings& page, Settings& settings);
void keepForNewForms(const FileInfo& info, Settings& settings);

}  // namespace designer
