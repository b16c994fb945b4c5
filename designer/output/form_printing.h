// Prints the pages of the open form as they are designed, without data.
#pragma once

#include "designer/document/document.h"
#include "designer/output/page_range.h"
#include "designer/reports/progress.h"
#include "designer/reports/report_settings.h"

namespace designer {

// False, and told: refused, failed or cancelled. Nothing is printed then.
bool printForm(Document& document, const PageRange& pages, const PrintOptions& options,
               Progress& progress);

}  // namespace designer
