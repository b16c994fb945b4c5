// Putting the data of a report back where they belong. Of those that were read or saved there, only
// what the user has changed since is written, into what is there now.
#pragma once

#include "designer/document/questions.h"
#include "designer/reports/progress.h"
#include "designer/reports/report_data.h"
#include "designer/reports/report_settings.h"

namespace designer {

enum class DataWrite { kDone, kCancelled, kFailed };  // the last was told

// folder: of the form, for findFile(). Data from elsewhere fill the records of the worksheet in
// their order, but for formulas.
DataWrite writeWorkbook(const ReportSettings& report, const QString& folder, ReportData& data,
                        bool cameFromHere, Questions& questions, Progress& progress);
// source: how the file was read; null: the data are from elsewhere and replace it.
DataWrite writeTextFile(const ReportSettings& report, const QString& path, ReportData& data,
                        const TextFileSource* source, Questions& questions);

}  // namespace designer
