// The values of a fixed graph as a table.
#pragma once

#include <QTableWidget>

#include "designer/document/document.h"
#include "designer/widgets/dialog.h"

namespace designer {

class GraphDataDialog : public Dialog {
  public:
    // "更新" writes the table into the graph and calls store().
    GraphDataDialog(Document& document, QWidget* parent, GraphInfo& graph,
                    std::function<bool()> store);

  protected:
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kGraph; }
    bool mayDiscard() override;  // asks when there is something to lose

  private:
    bool isScatter() const { return graph_.kind == kScatterGraph; }
    QString value(int row, int column) const;

    Document& document_;
    GraphInfo& graph_;
    const std::function<bool()> store_;
    QTableWidget* table_;
    bool edited_ = false;
};

}  // namespace designer
