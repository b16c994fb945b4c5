// The data of the open report: a row for each page, or for each label of a sheet of labels, and a
// column for each value that a field of the form takes. It is a model for tables; rows and columns
// count from 0.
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
    // The same columns as before keep all data; others begin with so many empty rows.
    void setColumns(std::vector<ReportColumn> columns, int emptyRows);

    int rowCount() const { return static_cast<int>(records_.size()); }
    int columnCount() const { return static_cast<int>(columns_.size()); }
    const QString& text(int row, int column) const;  // empty outside
    // Typed by the user, as all changes but those of setColumns() and setRecords().
    void setText(int row, int column, const QString& text);
    void addRow();
    void removeRow(int row);

    const std::vector<ReportRecord>& records() const { return records_; }
    void setRecords(std::vector<ReportRecord> records);
    void clear(int emptyRows) { setRecords(std::vector<ReportRecord>(emptyRows)); }

    // The records as they stand where they were read from or saved last; empty when they were only
    // typed.
    const std::vector<ReportRecord>& source() const { return source_; }
    int sourceRecord(int row) const { return origins_[row]; }  // -1: it was added since
    const QString& sourceText(int row, int column) const;      // empty for a new row
    // So they stand there now: a record for each row.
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
    std::vector<int> origins_;  // of the rows in source_
};

}  // namespace designer
