/*
 * Sets the edit pane beside a column of panels, and decides which of them are seen and how high
 * they are. A panel needs its setting and a mode that allows it; each change of these goes through
 * showPanels, which also picks the panel that takes spare height. Heights are first dealt out in
 * fixed shares, then restore puts the user's own page height over them. It remembers what it set,
 * and keep compares with that, so that a height lowered only for a small screen is not saved as
 * the user's choice.
 */
#include "designer/window/side_panels.h"

#include <QScreen>
#include <cmath>
#include <numeric>

#include "designer/document/setting_keys.h"

namespace designer {
namespace {

// Indexed by Panel, so the order must be that of the enum.
constexpr const SwitchKey* kKeys[] = {&keys::kDispPage, &keys::kDispField, &keys::kDispProp};

constexpr int kLowestColumn = 100;
constexpr int kLowestPanel = 47;
constexpr int kLowestFields = 114;  // between the two others
constexpr int kUsableProperties = 250;

// Shares of the height in percent, by which panels are there.
std::array<int, 3> sharesOf(bool pages, bool fields, bool properties) {
    if (pages && fields && properties) return {25, 25, 50};
    // Pages and fields both have 33, as either may be the one that is there: with the 67 of the
    // properties it makes 100.
    if (properties) return {33, 33, 67};
    return {50, 50, 0};
}

int sumOf(const QList<int>& sizes) {
    return std::accumulate(sizes.begin(), sizes.end(), 0);
}

}  // namespace

SidePanels::SidePanels(Document& document, QWidget* pane, std::array<QWidget*, kPanels> panels)
    : document_(document), column_(Qt::Vertical), panels_(panels) {
    setObjectName("SSPanelMainFrame");
    setChildrenCollapsible(false);
    setOpaqueResize(false);
    column_.setChildrenCollapsible(false);
    column_.setOpaqueResize(false);
    pane->setMinimumWidth(kLowestColumn);
    // A width set for the column would count in place of what its panels need.
    for (QWidget* const panel : panels_) {
        panel->setMinimumWidth(qMax(kLowestColumn, panel->minimumSizeHint().width()));
        column_.addWidget(panel);
    }
    addWidget(pane);
    // The column is a member and becomes a child too. Members are destroyed before the base class,
    // so it has left its parent by the time that deletes its children.
    addWidget(&column_);
    // A wider window gives its room to the pane, and the column keeps its width.
    setStretchFactor(0, 1);
    setStretchFactor(1, 0);
    connect(&document, &Document::modeChanged, this, &SidePanels::showPanels);
    showPanels();
}

bool SidePanels::isWanted(Panel panel) const {
    return document_.settings().get(*kKeys[panel]);
}

bool SidePanels::isShown(Panel panel) const {
    return isWanted(panel) && (panel == kPages || document_.mode() == Mode::kFormDesign);
}

// Outside form design a wish for fields or properties is dropped, and heights are not dealt out
// again, since the shares are those of form design.
void SidePanels::setWanted(Panel panel, bool wanted) {
    const bool designs = document_.mode() == Mode::kFormDesign;
    if (panel != kPages && !designs) return;
    document_.settings().set(*kKeys[panel], wanted);
    showPanels();
    if (designs) stack();
}

// Calls no stack(), which would deal out all heights anew.
void SidePanels::closePanel(Panel panel) {
    document_.settings().set(*kKeys[panel], false);
    showPanels();
}

void SidePanels::showPanels() {
    int lowest = 0;
    for (int i = 0; i < kPanels; ++i) {
        const bool shown = isShown(static_cast<Panel>(i));
        panels_[i]->setVisible(shown);
        if (shown) lowest = i;
    }
    // It takes what is left: the others keep their heights when the window or its panels change.
    for (int i = 0; i < kPanels; ++i) column_.setStretchFactor(i, i == lowest);
    // Fields need their greater height only between the two others. All are set back to the low
    // one first, so that it does not outlast a closed panel.
    const bool all = isShown(kPages) && isShown(kFields) && isShown(kProperties);
    for (QWidget* const panel : panels_) panel->setMinimumHeight(kLowestPanel);
    if (all) panels_[kFields]->setMinimumHeight(kLowestFields);
    // Asks isShown, as isVisible is false for every child until the window itself is shown.
    column_.setVisible(isShown(kPages) || isShown(kFields) || isShown(kProperties));
}

// Of form design, also while another mode shows only one of them.
void SidePanels::stack() {
    const auto shares = sharesOf(isWanted(kPages), isWanted(kFields), isWanted(kProperties));
    QList<int> heights;
    // With all three in a height of 800 this gives 200, 200 and 400.
    for (const int share : shares) heights += height() * share / 100;
    column_.setSizes(heights);
}

// That shares are of: panels keep their pixels when the window is maximised.
int SidePanels::normalWidth() const {
    return window()->normalGeometry().width() - handleWidth();
}
int SidePanels::normalHeight() const {
    // Takes off what the window has above and below the splitter: with 1000 for the window, 900
    // here and a normal height of 700, it is 600.
    return window()->normalGeometry().height() - (window()->height() - height());
}
int SidePanels::screenHeight() const {
    return screen()->geometry().height();
}

// The page panel's height: as it was chosen, or less, for the others, in a maximised window on a
// lower screen than then.
int SidePanels::pageHeight(int chosen, int usual) const {
    const int bars = window()->height() - height();
    // The screen cannot have been lower than the chosen height and the bars together, so a smaller
    // stored value is raised to that.
    const int lastScreen = std::max(document_.settings().get(keys::kScreenHeight), chosen + bars);
    if (!window()->isMaximized() || lastScreen <= screenHeight()) return chosen;
    const int others = kUsableProperties + (isWanted(kFields) ? kLowestFields : 0);
    const int room = screen()->availableGeometry().height() - bars - others;
    // With 768 available, bars of 150 and fields wanted, the room is 768 - 150 - 364 = 254. A
    // chosen 500 becomes 254, a chosen 200 stays. When the room is below the usual share, that
    // share is the limit.
    return std::min(chosen, std::max(room, usual));
}

void SidePanels::restore() {
    const Settings& settings = document_.settings();
    const int normal = normalWidth();
    // The ratio is the pane's share of the normal width: 80 of 1000 leaves 200 for the column. The
    // pane then gets the rest of the real width, so a maximised window widens only the pane.
    const int column = normal - settings.get(keys::kPanelMainWidthRatio) * normal / 100;
    setSizes({width() - handleWidth() - column, column});
    stack();
    if (!isWanted(kPages) || !isWanted(kProperties) || !settings.has("PanelPageHeightRatio"))
        return;
    QList<int> heights = column_.sizes();
    const int chosen = normalHeight() * settings.get(keys::kPanelPageHeightRatio) / 100;
    restored_ = pageHeight(chosen, heights[kPages]);
    // 0 means not lowered, as no window has that normal height.
    loweredIn_ = restored_ < chosen ? window()->normalGeometry().height() : 0;
    // The properties give or take the difference, so the sum and the height of the fields stay.
    heights[kProperties] += heights[kPages] - restored_;
    heights[kPages] = restored_;
    column_.setSizes(heights);
}

bool SidePanels::isPageLowered() const {
    // A height other than the restored one means that the user moved the splitter, which makes it
    // a choice again.
    const bool isMoved =
        isShown(kPages) && isShown(kProperties) && panels_[kPages]->height() != restored_;
    return loweredIn_ == window()->normalGeometry().height() && window()->isMaximized() && !isMoved;
}

void SidePanels::keep() {
    Settings& settings = document_.settings();
    const auto firstShare = [](const QList<int>& sizes) {
        // The lower limit of 1 keeps an empty column from dividing by zero.
        return static_cast<int>(std::lround(100.0 * sizes[0] / std::max(sumOf(sizes), 1)));
    };
    if (column_.isVisible()) {
        const int width = normalWidth();
        settings.set(keys::kPanelMainWidthRatio,
                     firstShare({std::max(width - column_.width(), 0), column_.width()}));
    }
    if (isShown(kPages) && isShown(kProperties)) {
        const int high = panels_[kPages]->height();
        // A lowered height is not stored, so the ratio chosen on the higher screen is there for
        // the next start.
        if (!isPageLowered())
            settings.set(keys::kPanelPageHeightRatio, firstShare({high, normalHeight() - high}));
        // The screen's height belongs to the chosen page height. In a maximised window where that
        // is as restored, the old value stays, so that the next start can still tell that this
        // screen is lower.
        if (!window()->isMaximized() || high != restored_ || !settings.has("ScreenHeight"))
            settings.set(keys::kScreenHeight, screenHeight());
    }
}

}  // namespace designer
