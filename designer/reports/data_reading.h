// Filling the records of a report from where its data are. Each source has a file of its own
// (*_source.cpp), which also says which of its columns a field takes.
#pragma once

#include <cstdint>
#include <vector>

#include "designer/document/questions.h"
#include "designer/reports/progress.h"
#include "designer/reports/report_data.h"
#include "designer/reports/report_settings.h"
#include "designer/reports/reserved_words.h"

namespace designer {

struct DataReading {
    const ReportSettings& report;
    const QString& folder;  // of the form: findFile()
    const std::vector<ReportColumn>& columns;
    const std::int32_t form;  // its grids and graphs say more than their columns
    const bool quiet;         // "ﾃﾞｰﾀ取得時のｴﾗｰを表示しない"
    Questions& questions;
    Progress& progress;

    std::vector<ReportRecord> records{};  // those read, after a failure too
    bool cancelled = false;               // there are more
    QChar separator{};                    // of a text file
};

// False, and told: the source was refused or failed. A cancelled reading is a success.
bool readTextFile(DataReading& reading);
bool readWorkbook(DataReading& reading);
bool readDatabase(DataReading& reading);

// Ends the progress however a reading ends.
class ProgressScope {
  public:
    ProgressScope(Progress& progress, const QString& caption, int total) : progress_(progress) {
        progress_.begin(caption, total);
    }
    ~ProgressScope() { progress_.end(); }
    ProgressScope(const ProgressScope&) = delete;
    ProgressScope& operator=(const ProgressScope&) = delete;

  private:
    Progress& progress_;
};

inline const QString kReadingCaption = QStringLiteral("データ取得中");

}  // namespace designer
