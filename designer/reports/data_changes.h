// What the user changed in the data of a report since they were read, and whether it can be put
// where they were read: somebody else may have changed that meanwhile.
#pragma once

#include <functional>
#include <vector>

#include "designer/reports/report_data.h"

namespace designer {

// The lines that a source has for records, as they are there at the moment of a save.
struct SourceLines {
    std::vector<ReportRecord> lines;  // with the columns of the report
    std::vector<bool> hasColumn;
    // Lines come behind the last one and go with their records; else there are always as many.
    bool isList = false;
    // Its result changes with other values: it does not tell one record from another.
    std::function<bool(int line, int column)> isFormula = [](int, int) { return false; };
    // Nobody would see what is typed there.
    std::function<bool(int line, int column)> isHidden = isFormula;
};

struct CellChange {
    int record = 0;  // of the data
    int line = 0;    // of the source
    int column = 0;  // of the report
    QString text;
};

struct DataChanges {
    std::vector<CellChange> cells;
    std::vector<int> removed;  // lines of removed records, in their order
    std::vector<int> lines;    // of all records; -1: it has none that reads as it did
    // What is not saved, by the reason.
    QStringList overtaken;           // the line reads otherwise
    std::vector<RecordOrigin> kept;  // of these: could not be removed
    QStringList homeless;            // no line is free
    QStringList hidden;              // somewhere nobody would see a value
    QStringList foreign;             // the source does not have the column
    // Removed records whose lines stay, which is no reason to save again.
    QStringList left;

    bool areAllSaved() const {
        return overtaken.isEmpty() && homeless.isEmpty() && hidden.isEmpty() && foreign.isEmpty();
    }
};

// What was typed belongs to the line where its record was read, as long as that reads as it did.
DataChanges findChanges(const ReportData& data, const SourceLines& source);

// After these changes were saved. source: the lines that the changes were found for, with what they
// have now.
void takeSaved(ReportData& data, const DataChanges& changes, const SourceLines& source);

// What is not saved and why, in words for the user; empty: all is.
QString unsavedText(const DataChanges& changes);
// A value of a record, as messages name it: 3件目「山田商店 千代田区」 住所「港区」
QString nameOf(const ReportData& data, int record, int column);

}  // namespace designer
