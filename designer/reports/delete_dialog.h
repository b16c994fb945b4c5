// Takes reports out of the file of definitions. Forms and data stay.
#pragma once

#include "designer/reports/report_session.h"
#include "designer/widgets/dialog.h"

class QListWidget;

namespace designer {

class DeleteDialog : public Dialog {
    Q_OBJECT

  public:
    DeleteDialog(ReportSession& session, QWidget* parent);

  protected:
    HelpTopic helpTopic() const override { return HelpTopic::kDeleteReport; }

  private:
    void list();
    void removeChosen();

    ReportSession& session_;
    QListWidget* reports_;
};

}  // namespace designer
