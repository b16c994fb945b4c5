// The data of the open report: a record for each page, or for each label of a sheet of labels,
// with a column for each value that a field of the form takes. Both count from 0. It is a model for
// tables, whose rows are the records.
#pragma once

#include <QAbstractTableModel>
#include <QString>
#include <vector>

namespace designer {

// A grid has a column for each cell, row by row, a graph one for each value, series by series. The
// first of them stands for the field.
enum class ColumnKind { kText = 1, kGrid, kBarcode, kImage, kGraph, kGridCell, kGraphCell };

struct ReportColumn {
    ColumnKind kind = ColumnKind::kText;
    QString field;
    QString header;  // the field's name, with "(A1)" behind it for cells and values
    QString query;   // of the field; empty for further cells and values
    int across = 0;  // kGrid: cells of a row; kGraph: values of a series
    int down = 0;    // kGrid: rows; kGraph: series

    bool operator==(const ReportColumn&) const = default;
};

// Shorter than the columns when the rest is empty.
using ReportRecord = std::vector<QString>;

class ReportData : public QAbstractTableModel {
    Q_OBJECT

  public:
    using QAbstractTableModel::QAbstractTableModel;

    const std::vector<ReportColumn>& columns() const { return columns_; }
    // The same columns as before keep all data; others begin with so many empty records.
    void setColumns(std::vector<ReportColumn> columns, int emptyRecords);

    int recordCount() const { return static_cast<int>(records_.size()); }
    int columnCount() const { return static_cast<int>(columns_.size()); }
    const QString& text(int record, int column) const;  // empty outside
    // Typed by the user, as all changes but those of setColumns() and setRecords().
    void setText(int record, int column, const QString& text);
    void addRecord();
    void removeRecord(int record);

    const std::vector<ReportRecord>& records() const { return records_; }
    void setRecords(std::vector<ReportRecord> records);
    void clear(int emptyRecords) { setRecords(std::vector<ReportRecord>(emptyRecords)); }

    // The records as they stand where they were read from or saved last; empty when they were only
    // typed.
    const std::vector<ReportRecord>& source() const { return source_; }
    int sourceRecord(int record) const { return origins_[record]; }  // -1: it was added since
    const QString& sourceText(int record, int column) const;         // empty for a new one
    // So they stand there now.
    void takeSource(std::vector<ReportRecord> records);

    int rowCount(const QModelIndex& parent) const override;
    int columnCount(const QModelIndex& parent) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;

  Q_SIGNALS:
    void edited();

  private:
    void replaceRecords(std::vector<ReportRecord> records);

    std::vector<ReportColumn> columns_;
    std::vector<ReportRecord> records_;
    std::vector<ReportRecord> source_;
    std::vector<int> origins_;  // of the records in source_
};

}  // namespace designer
