#include "desktop/conversion.h"

#include <chrono>
#include <utility>

#include <QAbstractItemDelegate>
#include <QAbstractItemView>
#include <QCoreApplication>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QTimer>

namespace ox {

void endConversion() {
    // Without a focus some window systems have no input method to ask.
    if (!QGuiApplication::focusObject()) return;
    QInputMethod* const method = QGuiApplication::inputMethod();
    method->commit();
    method->reset();  // fcitx does nothing at commit() and hands the text over here
}

ConvertedOnce::ConvertedOnce() {
    QCoreApplication::instance()->installEventFilter(this);
}

bool ConvertedOnce::eventFilter(QObject* object, QEvent* event) {
    // Tables pass on to a cell's editor, which is not in focus yet, what they get for it.
    if (event->type() != QEvent::InputMethod || object != QGuiApplication::focusObject())
        return false;
    const auto& input = static_cast<const QInputMethodEvent&>(*event);
    const QString& text = input.commitString();
    const QString before = std::exchange(shown_, input.preeditString());
    if (!text.isEmpty()) {
        if (before.isEmpty() && text == over_) return true;
        over_ = before.isEmpty() ? QString() : text;  // signs typed unconverted may come again
    } else if (shown_.isEmpty() && !before.isEmpty()) {
        // Deleted, unless the input method hands it over right after hiding it.
        constexpr std::chrono::milliseconds kMoment(100);
        QTimer::singleShot(kMoment, this, [=, this] {
            if (shown_.isEmpty()) over_ = before;
        });
    }
    // The same text may be shown once more before it is handed over again.
    if (!shown_.isEmpty() && shown_ != over_) over_.clear();
    return false;
}

bool ConversionGuard::eventFilter(QObject* object, QEvent* event) {
    // Mouse events come to the window first, then to the widgets under the mouse. The wheel turns
    // lists, tabs and sliders too, and with them what the text belongs to.
    const bool byMouse =
        event->type() == QEvent::MouseButtonPress || event->type() == QEvent::Wheel;
    if (event->type() == QEvent::FocusAboutToChange || (byMouse && object->isWindowType()))
        endConversion();
    return ConvertedOnce::eventFilter(object, event);
}

CellTyping::CellTyping(QAbstractItemView& view) : QObject(&view), view_(view) {
    view.installEventFilter(this);
}

bool CellTyping::eventFilter(QObject* /*object*/, QEvent* event) {
    QWidget* const editor = view_.indexWidget(view_.currentIndex());
    if (!editor || editor->hasFocus()) return false;
    const bool hasText = editor->focusPolicy() == Qt::NoFocus;
    const auto enter = [=] {
        editor->setFocusPolicy(Qt::StrongFocus);
        editor->setFocus();
    };
    if (event->type() == QEvent::InputMethod) {
        const auto& input = static_cast<const QInputMethodEvent&>(*event);
        if (!hasText) {
            if (!input.commitString().isEmpty()) editor->setFocusPolicy(Qt::NoFocus);
            return false;
        }
        QCoreApplication::sendEvent(editor, event);
        if (input.preeditString().isEmpty() && input.commitString().isEmpty()) enter();
        return true;
    }
    if (hasText && event->type() == QEvent::KeyPress) {
        enter();
        QCoreApplication::sendEvent(editor, event);
        return true;
    }
    if (hasText && event->type() == QEvent::FocusOut) {
        Q_EMIT view_.itemDelegate()->commitData(editor);
        Q_EMIT view_.itemDelegate()->closeEditor(editor);
    }
    return false;
}

}  // namespace ox
