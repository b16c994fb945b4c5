/*
 * Walks a window's widgets depth first and links each one that takes the Tab key to the one before
 * it. add() handles a widget and goes down into tabs, scroll areas or layouts; addItems() sorts a
 * layout's items and calls add() for the widgets, or itself for nested layouts.
 */
#include "designer/widgets/tab_order.h"

#include <QAbstractButton>
#include <QGridLayout>
#include <QScrollArea>
#include <QTabBar>
#include <QTabWidget>
#include <algorithm>
#include <utility>
#include <vector>

namespace designer {
namespace {

class Order {
  public:
    void add(QWidget* widget) {
        if (!widget) return;
        // Of a group of options Tab reaches the chosen one only, which may be another one later.
        const auto* const button = qobject_cast<QAbstractButton*>(widget);
        const Qt::FocusPolicy least =
            button && button->isCheckable() ? Qt::ClickFocus : Qt::TabFocus;
        // A widget with a focus proxy is left out, but its contents are still visited.
        if (widget->focusPolicy() & (least | Qt::TabFocus) && !widget->focusProxy()) {
            if (last_) QWidget::setTabOrder(last_, widget);
            last_ = widget;
        }
        if (const auto* tabs = qobject_cast<QTabWidget*>(widget)) {
            add(tabs->tabBar());
            for (int page = 0; page < tabs->count(); ++page) add(tabs->widget(page));
        } else if (const auto* area = qobject_cast<QScrollArea*>(widget)) {
            add(area->widget());
        } else if (widget->layout()) {
            addItems(*widget->layout());
        }
    }

  private:
    void addItems(QLayout& layout) {
        std::vector<std::pair<std::pair<int, int>, QLayoutItem*>> items;
        const auto* const grid = qobject_cast<QGridLayout*>(&layout);
        for (int i = 0; i < layout.count(); ++i) {
            std::pair<int, int> place(i, 0);
            int rows = 0;
            int columns = 0;
            if (grid) grid->getItemPosition(i, &place.first, &place.second, &rows, &columns);
            items.emplace_back(place, layout.itemAt(i));
        }
        // In a grid the key is row, then column: items added at (1,0), (0,1), (0,0) come as (0,0),
        // (0,1), (1,0). Elsewhere it is the index, so the order stays.
        std::ranges::stable_sort(items, {}, [](const auto& item) { return item.first; });
        // A spacer has neither layout nor widget, and add() skips its null.
        for (const auto& [place, item] : items)
            if (item->layout())
                addItems(*item->layout());
            else
                add(item->widget());
    }

    QWidget* last_ = nullptr;
};

}  // namespace

void orderTabs(QWidget& window) {
    Order().add(&window);
}

}  // namespace designer
