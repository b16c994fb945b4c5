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
const QString& textOf(const ReportRecord& record, int column);
bool hasNoText(const ReportRecord& record);

// The line of a source where a record was read or saved last, and what it had there.
struct RecordOrigin {
    int line = -1;  // from 0; -1: the record was added since
    ReportRecord texts;
};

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
    // Without those at the end that are there to be typed in: they were not read and have no text.
    int filledCount() const;
    void setRecords(std::vector<ReportRecord> records);
    void clear(int emptyRecords) { setRecords(std::vector<ReportRecord>(emptyRecords)); }

    // They were read from or saved into so many lines of a source, as they are.
    void takeSource(int lines);
    const RecordOrigin& origin(int record) const { return origins_[record]; }
    // Of records that the user has removed since they were read.
    const std::vector<RecordOrigin>& removed() const { return removed_; }
    // What a save has made of all records, and those that it could not remove.
    void takeSaved(std::vector<ReportRecord> records, std::vector<RecordOrigin> origins,
                   const std::vector<RecordOrigin>& kept);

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
    std::vector<RecordOrigin> origins_;  // of the records
    std::vector<RecordOrigin> removed_;
};

}  // namespace designer
