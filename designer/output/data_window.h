// The data of the report as a table, a row for each record.
#pragma once

#include <QMainWindow>
#include <QTableView>

#include "designer/output/form_print_dialog.h"
#include "designer/reports/report_session.h"

namespace designer {

class DataWindow : public QMainWindow {
  public:
    DataWindow(ReportSession& session, QWidget* parent);

    RecordRange markedRecords() const;
    // What is being typed in a cell belongs to what is shown, saved or asked about next.
    void closeCell();

  protected:
    void closeEvent(QCloseEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void addMenus();
    void fitColumns();
    void copyFieldNames(const QString& separator);
    void showRecord();
    void addRecord();
    void removeRecord();
    bool formIsOpen();
    void refuse(const QString& message);

    ReportSession& session_;
    QTableView* table_;
};

}  // namespace designer
