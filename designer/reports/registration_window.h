// Registers the open form as a report, or changes a registered one, and tries out where its data
// come from. It stands beside the main window.
#pragma once

#include "designer/reports/source_dialog.h"

class QTabWidget;

namespace designer {

class RegistrationWindow : public SourceDialog {
    Q_OBJECT

  public:
    RegistrationWindow(ReportSession& session, QWidget* parent);

  protected:
    void showState() override;
    HelpTopic helpTopic() const override { return HelpTopic::kRegistration; }

  private:
    QWidget* newPage(const QString& caption, QFormLayout*& form);
    void addTextPage();
    void addWorkbookPage();
    void addDatabasePage(const QString& caption, int index, DatabaseSource& database);
    void addWindowButtons();
    void takeSettings();
    void showSource();
    void store();

    QTabWidget* pages_;
    QWidget* rows_ = nullptr;
    QWidget* columns_ = nullptr;
    QString name_;  // as typed; that of the session is the loaded report's
};

}  // namespace designer
