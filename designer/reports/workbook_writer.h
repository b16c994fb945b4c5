// Puts the data of a report back into the cells of the worksheet that they came from. folder: of
// the form, for findFile().
#pragma once

#include <optional>

#include "designer/document/questions.h"
#include "designer/reports/progress.h"
#include "designer/reports/report_data.h"
#include "designer/reports/report_settings.h"

namespace designer {

// Where data were read from. Without it they were typed.
struct DataOrigin {
    ReportSettings report;
    int records = 0;
    bool cancelled = false;  // there are more
    bool leftOut = false;    // see DataReading
};

// Records of the worksheet that were never read stay as they are, and so do cells for which nothing
// was read or typed.
enum class WorkbookWrite { kDone, kCancelled, kFailed };  // the last was told
WorkbookWrite writeWorkbook(const ReportSettings& report, const QString& folder,
                            const ReportData& data, const std::optional<DataOrigin>& origin,
                            Questions& questions, Progress& progress);

}  // namespace designer
