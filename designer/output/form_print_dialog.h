// The print dialog: with a report it prints the data, in form design the form without them.
#pragma once

#include <QEvent>

#include "designer/output/page_range.h"
#include "designer/reports/report_session.h"
#include "designer/widgets/dialog.h"

namespace designer {

// Records of the data window that the user has marked, from 1; -1: none.
struct RecordRange {
    int first = -1;
    int last = -1;
};

class FormPrintDialog : public Dialog {
    Q_OBJECT

  public:
    FormPrintDialog(ReportSession& session, const RecordRange& marked, QWidget* parent);

  Q_SIGNALS:
    void fileWritten(const QString& path);  // by a printer that makes files

  protected:
    HelpTopic helpTopic() const override { return HelpTopic::kPrint; }
    // A double click on the print button prints once.
    bool eventFilter(QObject*, QEvent* event) override {
        return event->type() == QEvent::MouseButtonDblClick;
    }

  private:
    bool hasReport() const { return document_.mode() != Mode::kFormDesign; }
    PageChoice firstChoice(const RecordRange& marked) const;
    QWidget* placeBox();
    QWidget* printerBox();
    bool findPrinter();
    void showPrinter();
    bool mayPrint();  // else told
    void choosePrinter();
    void print();
    void printReport();

    ReportSession& session_;
    Document& document_;
    PrintOptions options_;
    PageChoice pages_;
    PageBox* pageBox_ = nullptr;
    QLabel* printer_ = nullptr;
    QPushButton* print_ = nullptr;
    bool printing_ = false;
};

}  // namespace designer
