/*
 * Chains widgets so that Enter in one moves the focus to the next, by an event filter on each
 * widget but the last.
 */
#include "designer/widgets/enter_order.h"

#include <QKeyEvent>

namespace designer {
namespace {

class Leader : public QObject {
  public:
    // Owned by the widget it watches, and deleted with it. to_ is a plain pointer, so the target
    // must exist as long as Enter can arrive here.
    Leader(QWidget* from, QWidget* to, Qt::FocusReason reason)
        : QObject(from), to_(to), reason_(reason) {
        from->installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::KeyPress) return false;
        const auto* key = static_cast<QKeyEvent*>(event);
        // With Ctrl it breaks the line in boxes of several lines.
        if ((key->key() != Qt::Key_Return && key->key() != Qt::Key_Enter) ||
            key->modifiers().testFlag(Qt::ControlModifier))
            return false;
        to_->setFocus(reason_);
        // The key ends here; otherwise the box or the dialog's default button would act on it too.
        return true;
    }

  private:
    QWidget* to_;
    Qt::FocusReason reason_;
};

}  // namespace

void leadEnter(const std::vector<QWidget*>& widgets, Qt::FocusReason reason) {
    for (std::size_t i = 1; i < widgets.size(); ++i) new Leader(widgets[i - 1], widgets[i], reason);
}

}  // namespace designer
