// The values of a report's fields that the user types where they stand on the page. The box and its
// keys are in canvas/inline_editor.h.
#pragma once

#include "designer/canvas/edit_pane.h"
#include "designer/reports/report_session.h"

namespace designer {

class DataEntry : public QObject {
    Q_OBJECT

  public:
    DataEntry(ReportSession& session, EditPane& pane);

    void setOn(bool on) { on_ = on; }

  Q_SIGNALS:
    void noticeWanted(const QString& text);  // for the status bar

  private:
    struct Hit {
        ObjectRecord field;  // where its label lies
        int label = 0;
    };
    std::optional<Hit> fieldAt(QPoint place);
    void edit(QPoint place);
    void type(const ObjectRecord& field, int record, int column);

    ReportSession& session_;
    EditPane& pane_;
    bool on_ = false;
};

}  // namespace designer
