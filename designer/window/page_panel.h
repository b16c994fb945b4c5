// The panel of the form's pages, or sections, as a tree; while a report is printed, of its data.
#pragma once

#include <QTreeWidget>

#include "designer/document/document.h"
#include "designer/widgets/panel_head.h"

namespace designer {

class PagePanel : public QWidget {
    Q_OBJECT

  public:
    explicit PagePanel(Document& document);

    // While a report is printed: a node for each record; on label sheets (labelsOfPage above 0) one
    // for each sheet with its records below.
    void showDataPages(const QStringList& records, int labelsOfPage);
    void selectDataPage(int page);

  Q_SIGNALS:
    void closeWanted();
    void keyDialogWanted();
    void dataPageWanted(int page);

  private:
    QTreeWidgetItem* addForm();
    void refill();
    void select(int page);

    Document& document_;
    PanelHead* head_;
    QTreeWidget* tree_;
};

}  // namespace designer
