// Puts the data of a report back into the cells of the worksheet that they came from.
#pragma once

#include "designer/document/questions.h"
#include "designer/reports/progress.h"
#include "designer/reports/report_data.h"
#include "designer/reports/report_settings.h"

namespace designer {

enum class WorkbookWrite { kDone, kCancelled, kFailed };  // the last was told
WorkbookWrite writeWorkbook(const ReportSettings& report, const ReportData& data,
                            Questions& questions, Progress& progress);

}  // namespace designer
