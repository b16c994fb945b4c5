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

    // While a report is printed: a node for each page and, on label sheets, one for each of its
    // records below it. They are numbered from 1.
    void showDataPages(int records, int labelsOfPage);

  Q_SIGNALS:
    void closeWanted();
    void keyDialogWanted();
    void dataPageWanted(int page);

  private:
    void refill();
    void select(int page);

    Document& document_;
    PanelHead* head_;
    QTreeWidget* tree_;
};

}  // namespace designer
