// The window's middle: the edit pane, and beside it up to three panels above each other, for pages,
// fields and properties.
#pragma once

#include <QSplitter>
#include <array>

#include "designer/document/document.h"

namespace designer {

class SidePanels : public QSplitter {
    Q_OBJECT

  public:
    enum Panel { kPages, kFields, kProperties, kPanels };

    SidePanels(Document& document, QWidget* pane, std::array<QWidget*, kPanels> panels);

    // What the user wants to see in form design. Elsewhere only the page panel is ever there.
    bool isWanted(Panel panel) const;
    void setWanted(Panel panel, bool wanted);
    // By its own button: one neighbour takes its room, the other keeps its height.
    void closePanel(Panel panel);
    bool isShown(Panel panel) const;

    // The places of the splitters, from the settings once the window has its size, and into them.
    void restore();
    void keep();
    // In a maximised window on a lower screen, as long as the user changes no heights.
    bool isPageLowered() const;

  private:
    void showPanels();
    void stack();
    int normalWidth() const;
    int normalHeight() const;
    int screenHeight() const;
    int pageHeight(int chosen, int usual) const;

    Document& document_;
    QSplitter column_;
    const std::array<QWidget*, kPanels> panels_;
    int restored_ = 0;   // the page panel's height at the start
    int loweredIn_ = 0;  // a window of this normal height, when it is lower than it was chosen
};

}  // namespace designer
