#include "designer/reports/report_data.h"

#include <numeric>
#include <utility>

#include "designer/document/text_bytes.h"

namespace designer {

void ReportData::setColumns(std::vector<ReportColumn> columns, int emptyRecords) {
    if (columns == columns_) return;
    beginResetModel();
    columns_ = std::move(columns);
    replaceRecords(std::vector<ReportRecord>(emptyRecords));
    endResetModel();
}

namespace {

const QString& textOf(const std::vector<ReportRecord>& records, int record, int column) {
    static const QString kEmpty;
    if (record < 0 || record >= static_cast<int>(records.size()) || column < 0) return kEmpty;
    const ReportRecord& values = records[record];
    return column < static_cast<int>(values.size()) ? values[column] : kEmpty;
}

}  // namespace

const QString& ReportData::text(int record, int column) const {
    return textOf(records_, record, column);
}

const QString& ReportData::sourceText(int record, int column) const {
    return textOf(source_, origins_[record], column);
}

void ReportData::setText(int record, int column, const QString& text) {
    if (record < 0 || record >= recordCount() || column < 0 || column >= columnCount()) return;
    ReportRecord& values = records_[record];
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
    origins_.push_back(-1);
    endInsertRows();
    Q_EMIT edited();
}

void ReportData::removeRecord(int record) {
    if (record < 0 || record >= recordCount()) return;
    beginRemoveRows({}, record, record);
    records_.erase(records_.begin() + record);
    origins_.erase(origins_.begin() + record);
    endRemoveRows();
    Q_EMIT edited();
}

void ReportData::setRecords(std::vector<ReportRecord> records) {
    beginResetModel();
    replaceRecords(std::move(records));
    endResetModel();
}

void ReportData::replaceRecords(std::vector<ReportRecord> records) {
    records_ = std::move(records);
    source_.clear();
    origins_.assign(records_.size(), -1);
}

void ReportData::takeSource(std::vector<ReportRecord> records) {
    records_ = source_ = std::move(records);
    origins_.resize(records_.size());
    std::iota(origins_.begin(), origins_.end(), 0);
    if (recordCount() > 0 && columnCount() > 0)
        Q_EMIT dataChanged(index(0, 0), index(recordCount() - 1, columnCount() - 1));
}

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
    if (orientation == Qt::Vertical) return section + 1;
    return section >= 0 && section < columnCount() ? columns_[section].header : QString();
}

Qt::ItemFlags ReportData::flags(const QModelIndex& index) const {
    return QAbstractTableModel::flags(index) | Qt::ItemIsEditable;
}

bool ReportData::setData(const QModelIndex& index, const QVariant& value, int role) {
    if (!index.isValid() || role != Qt::EditRole) return false;
    setText(index.row(), index.column(), value.toString());
    return true;
}

}  // namespace designer
