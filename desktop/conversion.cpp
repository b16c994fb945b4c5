#include "desktop/conversion.h"

#include <xcb/xproto.h>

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

ConversionGuard::ConversionGuard() {
    QCoreApplication::instance()->installEventFilter(this);
    QCoreApplication::instance()->installNativeEventFilter(this);
}

bool ConversionGuard::eventFilter(QObject* object, QEvent* event) {
    switch (event->type()) {
        case QEvent::MouseButtonPress:
        case QEvent::Wheel:  // turns lists, tabs and sliders, and with them what the text belongs
                             // to
            // Mouse events come to the window first, then to the widgets under the mouse.
            if (object->isWindowType()) endConversion();
            return false;
        case QEvent::FocusAboutToChange:
            endConversion();
            return false;
        case QEvent::InputMethod:
            // Tables pass on to a cell's editor, which is not in focus yet, what they get for it.
            return object == QGuiApplication::focusObject() &&
                   wasTaken(static_cast<const QInputMethodEvent&>(*event));
        default:
            return false;
    }
}

// Under X another program that takes the focus gets the input method with it, and the text is gone
// when Qt tells of that.
bool ConversionGuard::nativeEventFilter(const QByteArray& type, void* message,
                                        qintptr* /*result*/) {
    if (type != "xcb_generic_event_t") return false;
    const auto& focus = *static_cast<const xcb_focus_out_event_t*>(message);
    constexpr int kKind = 0x7f;
    if ((focus.response_type & kKind) == XCB_FOCUS_OUT && focus.mode != XCB_NOTIFY_MODE_GRAB)
        endConversion();
    return false;
}

bool ConversionGuard::wasTaken(const QInputMethodEvent& input) {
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
