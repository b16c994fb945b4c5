// Putting the data of a report back where they belong. Of those that were read or saved there, only
// what the user has changed since is written; see data_changes.h.
#pragma once

#include "designer/document/questions.h"
#include "designer/reports/progress.h"
#include "designer/reports/report_data.h"
#include "designer/reports/report_settings.h"

namespace designer {

// kFailed: something was not saved, and that was told.
enum class DataWrite { kDone, kCancelled, kFailed };

// Of a report that was just loaded, whose empty records would wipe out its own data.
inline const QString kNothingToSave = QStringLiteral("保存するデータがありません。");

// folder: of the form, for findFile(). readFrom: the range that the data came from; null: they are
// from elsewhere. Read ones replace all in the range but formulas, typed ones only what they meet.
DataWrite writeWorkbook(const ReportSettings& report, const QString& folder, ReportData& data,
                        const WorkbookSource* readFrom, Questions& questions, Progress& progress);
// separator: of the file that the data came from; null: they are from elsewhere and replace the
// file, which gets one then.
DataWrite writeTextFile(const ReportSettings& report, const QString& path, ReportData& data,
                        QChar& separator, Questions& questions);

}  // namespace designer
