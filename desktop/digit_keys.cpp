#include "desktop/digit_keys.h"

#include <QInputMethodQueryEvent>

namespace ox {
namespace {

// Qt asks the box itself, whatever its attribute WA_InputMethodEnabled says.
class NoInputMethod : public QObject {
  public:
    using QObject::QObject;

    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::InputMethodQuery) return false;
        static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
        event->accept();
        return true;
    }
};

}  // namespace

void typeDigits(QWidget* box) {
    box->installEventFilter(new NoInputMethod(box));
}

}  // namespace ox
