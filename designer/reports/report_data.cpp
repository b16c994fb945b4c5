/*
 * Holds the records of the open report as a table model and remembers for each where it stands in
 * its source. records_ and origins_ run in parallel: whatever adds, removes or replaces a record
 * has to do the same to its origin. After reading, setRecords() comes first and takeSource() then
 * notes the lines; removed records with a line are collected until a save hands its result to
 * takeSaved(). Changes by the user send edited(), replacing the records does not.
 */
#include "designer/reports/report_data.h"

#include <algorithm>
#include <utility>

#include "designer/document/text_bytes.h"

namespace designer {

void ReportData::setColumns(std::vector<ReportColumn> columns, int emptyRecords) {
    if (columns == columns_) return;
    beginResetModel();
    columns_ = std::move(columns);
    // Not setRecords(), which would begin a second reset inside this one.
    replaceRecords(std::vector<ReportRecord>(emptyRecords));
    endResetModel();
}

// Returns a reference, so a missing value needs an empty text that outlives the call. Records may
// be shorter than the columns.
const QString& textOf(const ReportRecord& record, int column) {
    static const QString kEmpty;
    return column >= 0 && column < static_cast<int>(record.size()) ? record[column] : kEmpty;
}

// Also true for a record without values, and for one that has nothing but white space.
bool hasNoText(const ReportRecord& record) {
    return std::all_of(record.begin(), record.end(),
                       [](const QString& text) { return text.trimmed().isEmpty(); });
}

const QString& ReportData::text(int record, int column) const {
    static const ReportRecord kNone;
    return textOf(record >= 0 && record < recordCount() ? records_[record] : kNone, column);
}

void ReportData::setText(int record, int column, const QString& text) {
    if (record < 0 || record >= recordCount() || column < 0 || column >= columnCount()) return;
    ReportRecord& values = records_[record];
    // A short record grows to the full width at the first access beyond its end: with 5 columns,
    // typing into column 3 of an empty record gives it 5 texts.
    if (static_cast<int>(values.size()) <= column) values.resize(columns_.size());
    if (values[column] == text) return;
    values[column] = trimBreaks(text);  // copied cells bring the end of their line along
    const QModelIndex cell = index(record, column);
    Q_EMIT dataChanged(cell, cell);
    Q_EMIT edited();
}

void ReportData::addRecord() {
    beginInsertRows({}, recordCount(), recordCount());
    records_.emplace_back();
    origins_.emplace_back();
    endInsertRows();
    Q_EMIT edited();
}

void ReportData::removeRecord(int record) {
    if (record < 0 || record >= recordCount()) return;
    beginRemoveRows({}, record, record);
    // A record that was added since has no line in the source, so there is nothing to remember for
    // a save to remove.
    if (origins_[record].line >= 0) removed_.push_back(std::move(origins_[record]));
    records_.erase(records_.begin() + record);
    origins_.erase(origins_.begin() + record);
    endRemoveRows();
    Q_EMIT edited();
}

// Of 5 records, 3 of them read, the last two empty, 3 are counted, even if the third has no text
// either. With text in the fifth all 5 count, including the empty fourth.
int ReportData::filledCount() const {
    int count = recordCount();
    while (count > 0 && origins_[count - 1].line < 0 && hasNoText(records_[count - 1])) --count;
    return count;
}

void ReportData::setRecords(std::vector<ReportRecord> records) {
    beginResetModel();
    replaceRecords(std::move(records));
    endResetModel();
}

void ReportData::replaceRecords(std::vector<ReportRecord> records) {
    records_ = std::move(records);
    // The new records have no line until takeSource() gives them one.
    origins_.assign(records_.size(), {});
    removed_.clear();
}

void ReportData::takeSource(int lines) {
    for (int record = 0; record < recordCount(); ++record)
        origins_[record] = {record < lines ? record : -1, records_[record]};
    removed_.clear();
}

void ReportData::takeSaved(std::vector<ReportRecord> records, std::vector<RecordOrigin> origins,
                           const std::vector<RecordOrigin>& kept) {
    // The views are told of changed cells, not of changed rows. So records must have as many
    // entries as there were before, and origins as many as records.
    records_ = std::move(records);
    origins_ = std::move(origins);
    removed_.clear();
    if (recordCount() > 0 && columnCount() > 0)
        Q_EMIT dataChanged(index(0, 0), index(recordCount() - 1, columnCount() - 1));
    for (const RecordOrigin& origin : kept) {
        const auto behind = std::find_if(origins_.begin(), origins_.end(), [&](const auto& other) {
            return other.line < 0 || other.line > origin.line;
        });
        const auto place = behind - origins_.begin();
        beginInsertRows({}, static_cast<int>(place), static_cast<int>(place));
        records_.insert(records_.begin() + place, origin.texts);
        // behind is still valid here, since the insertion above changed records_ and not origins_.
        origins_.insert(behind, origin);
        endInsertRows();
    }
}

// A table has no rows below a cell, so a valid parent has none.
int ReportData::rowCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : recordCount();
}

int ReportData::columnCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : columnCount();
}

QVariant ReportData::data(const QModelIndex& index, int role) const {
    if (!index.isValid() || (role != Qt::DisplayRole && role != Qt::EditRole)) return {};
    return text(index.row(), index.column());
}

QVariant ReportData::headerData(int section, Qt::Orientation orientation, int role) const {
    if (role != Qt::DisplayRole) return {};
    // Records count from 0, but the user sees them numbered from 1.
    if (orientation == Qt::Vertical) return section + 1;
    return section >= 0 && section < columnCount() ? columns_[section].header : QString();
}

Qt::ItemFlags ReportData::flags(const QModelIndex& index) const {
    return QAbstractTableModel::flags(index) | Qt::ItemIsEditable;
}

bool ReportData::setData(const QModelIndex& index, const QVariant& value, int role) {
    if (!index.isValid() || role != Qt::EditRole) return false;
    // Goes through setText(), so typing in a table also trims line ends and sends edited() if the
    // text differs.
    setText(index.row(), index.column(), value.toString());
    return true;
}

}  // namespace designer
