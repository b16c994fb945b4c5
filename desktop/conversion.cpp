#include "desktop/conversion.h"

#include <QCoreApplication>
#include <QEvent>
#include <QGuiApplication>
#include <QInputMethod>

namespace ox {

void endConversion() {
    // Without a focus some window systems have no input method to ask.
    if (!QGuiApplication::focusObject()) return;
    QInputMethod* const method = QGuiApplication::inputMethod();
    method->commit();
    method->reset();  // fcitx does nothing at commit() and hands the text over here
}

ConversionGuard::ConversionGuard() {
    QCoreApplication::instance()->installEventFilter(this);
}

bool ConversionGuard::eventFilter(QObject* object, QEvent* event) {
    // Mouse events come to the window first, then to the widgets under the mouse. The wheel turns
    // lists, tabs and sliders too, and with them what the text belongs to.
    const bool byMouse =
        event->type() == QEvent::MouseButtonPress || event->type() == QEvent::Wheel;
    if (event->type() == QEvent::FocusAboutToChange || (byMouse && object->isWindowType()))
        endConversion();
    return false;
}

}  // namespace ox
