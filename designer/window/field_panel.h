// The panel that lists the fields of the page in their order. A name is edited in place, which
// renames the field.
#pragma once

#include <QTableWidget>

#include "designer/document/document.h"
#include "designer/widgets/panel_head.h"

namespace designer {

class FieldPanel : public QWidget {
    Q_OBJECT

  public:
    explicit FieldPanel(Document& document);

    // Takes over the name that is being typed. False: refused, and the old one stands there again.
    bool commitPendingEdit();

  Q_SIGNALS:
    void closeWanted();
    void fieldChosen();   // it is selected now
    void dialogWanted();  // for the selected field

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    void refill();
    void followSelection();
    bool choose(int row);
    void rename(int row, const QString& name);

    Document& document_;
    PanelHead* head_;
    QTableWidget* sheet_;
    bool accepted_ = true;  // the last name
};

}  // namespace designer
