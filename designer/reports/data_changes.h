// What the user changed in the data of a report since they were read, and where that belongs in
// their source as it is now: somebody else may have changed it meanwhile.
#pragma once

#include <optional>
#include <vector>

#include "designer/document/questions.h"
#include "designer/reports/report_data.h"

namespace designer {

struct CellChange {
    int record = 0;  // of the source as it is now
    int column = 0;  // of the report
    QString text;
};

struct DataChanges {
    std::vector<CellChange> cells;
    std::vector<int> removed;  // records of the source as it is now, in their order
    std::vector<int> added;    // records of the data
    std::vector<int> places;   // of all records in the source as it is now; -1: they have none

    bool isEmpty() const { return cells.empty() && removed.empty() && added.empty(); }
};

// What a source has for a column of the report.
enum class ColumnUse {
    kNone,
    kResults,  // of formulas, which change with other values
    kValues,
};

// What tells records from each other: values that stay until somebody changes them, all where a
// source has nothing else.
std::vector<QStringList> valuesOf(const std::vector<ReportRecord>& records,
                                  const std::vector<ColumnUse>& columns);

// now: the records of the source, with the columns of the report. Where somebody else has changed
// the same, the user is asked; none: nothing is to be saved.
std::optional<DataChanges> findChanges(const ReportData& data, const std::vector<ReportRecord>& now,
                                       const std::vector<ColumnUse>& columns, Questions& questions);

// After these changes were saved: the data are now what their source has. now: its records, as
// places count them.
void takeSaved(ReportData& data, const std::vector<int>& places,
               const std::vector<ReportRecord>& now, const std::vector<ColumnUse>& columns);

}  // namespace designer
