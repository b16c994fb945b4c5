// What the tools of the main window do with the data of reports and with output: the data window,
// typing on the page, printing and files.
#pragma once

#include <QPointer>
#include <functional>
#include <vector>

#include "designer/canvas/edit_pane.h"
#include "designer/output/data_entry.h"
#include "designer/output/data_window.h"
#include "designer/output/file_dialog.h"
#include "designer/output/form_print_dialog.h"

namespace designer {

class OutputCommands : public QObject {
    Q_OBJECT

  public:
    OutputCommands(ReportSession& session, EditPane& pane, QWidget& window);

    DataEntry& entry() { return entry_; }
    void commitTyping();  // in the data window
    void showDataWindow();
    void showPrintDialog();
    void showFileDialog(ox::OutputKind target);

  Q_SIGNALS:
    void noticeWanted(const QString& text);  // for the status bar

  private:
    ReportSession& session_;
    EditPane& pane_;
    QWidget& window_;
    DataEntry entry_;
    QPointer<DataWindow> data_;
    QPointer<FormPrintDialog> print_;
    QPointer<FileDialog> file_;
};

}  // namespace designer
