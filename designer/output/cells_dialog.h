// The values of a grid or graph in one record of the report, as a table.
#pragma once

#include <QTableWidget>

#include "designer/document/object_record.h"
#include "designer/reports/report_data.h"
#include "designer/widgets/dialog.h"

namespace designer {

class CellsDialog : public Dialog {
  public:
    // column: the first one of the field.
    CellsDialog(ReportData& data, int record, int column, const ObjectRecord& field,
                QWidget* parent);

  protected:
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kDataWindow; }
    void showEvent(QShowEvent* event) override;

  private:
    void showPoints(const QString& text);
    QString points() const;
    void setText(int row, int column, const QString& text);
    QString text(int row, int column) const;

    ReportData& data_;
    const int record_;
    const int column_;
    const bool scatter_;
    QTableWidget* table_;
};

}  // namespace designer
