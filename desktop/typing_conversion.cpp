#include "desktop/typing_conversion.h"

#include <xcb/xproto.h>

#include <chrono>
#include <utility>

#include <QAbstractItemDelegate>
#include <QAbstractItemView>
#include <QCoreApplication>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QTimer>

namespace ox {

namespace {

// Told to the text in focus, where the guard hears it.
const auto kConversionEnded = static_cast<QEvent::Type>(QEvent::registerEventType());

std::chrono::steady_clock::time_point lastEnd;

// Input methods then hand over what was taken or deleted before. At other times the same text is
// a new one: typed again, or chosen from a list of what was copied.
bool hasJustEnded() {
    constexpr std::chrono::seconds kMoment(1);
    return std::chrono::steady_clock::now() - lastEnd < kMoment;
}

bool opensMenus(const QKeyEvent& event) {
    return event.key() == Qt::Key_Alt || event.key() == Qt::Key_F10 ||
           event.modifiers().testFlag(Qt::AltModifier);
}

}  // namespace

void endConversion() {
    // Without a focus some window systems have no input method to ask.
    QObject* const focus = QGuiApplication::focusObject();
    if (!focus) return;
    lastEnd = std::chrono::steady_clock::now();
    QInputMethod* const method = QGuiApplication::inputMethod();
    method->commit();
    method->reset();  // fcitx does nothing at commit() and hands the text over here
    QEvent ended(kConversionEnded);
    QCoreApplication::sendEvent(focus, &ended);
}

ConversionGuard::ConversionGuard() {
    QCoreApplication::instance()->installEventFilter(this);
    QCoreApplication::instance()->installNativeEventFilter(this);
}

bool ConversionGuard::eventFilter(QObject* object, QEvent* event) {
    switch (event->type()) {
        case QEvent::MouseButtonPress:
        case QEvent::Wheel:
            // They come to the window first, then to the widgets under the mouse. The wheel turns
            // lists, tabs and sliders, too, and with them what the text belongs to.
            if (object->isWindowType()) {
                forgetHidden();
                endConversion();
            }
            return false;
        case QEvent::ShortcutOverride:  // comes before each key
            forgetHidden();
            // Input methods take the letter behind Alt for themselves as long as they convert.
            if (opensMenus(static_cast<const QKeyEvent&>(*event))) endConversion();
            return false;
        case QEvent::FocusAboutToChange:
            endConversion();
            if (object->isWindowType()) takeHidden();
            return false;
        case QEvent::InputMethod:
            // Tables pass on to a cell's editor, which is not in focus yet, what they get for it.
            return object == QGuiApplication::focusObject() &&
                   wasTaken(static_cast<QInputMethodEvent&>(*event));
        default:
            // Wayland's own protocol hands over nothing; its method goes on converting.
            if (event->type() == kConversionEnded) take(shown_);
            return false;
    }
}

// Under X, Qt tells only a while later that another program took the focus.
bool ConversionGuard::nativeEventFilter(const QByteArray& type, void* message,
                                        qintptr* /*result*/) {
    if (type != "xcb_generic_event_t") return false;
    const auto& focus = *static_cast<const xcb_focus_out_event_t*>(message);
    constexpr int kKind = 0x7f;
    if ((focus.response_type & kKind) == XCB_FOCUS_OUT && focus.mode != XCB_NOTIFY_MODE_GRAB) {
        endConversion();
        takeHidden();
    }
    return false;
}

// Another program gets the input method with the focus, and that may have dropped the text before
// ours knows.
void ConversionGuard::takeHidden() {
    take(std::exchange(hidden_, {}));
}

void ConversionGuard::take(const QString& text) {
    QObject* const focus = QGuiApplication::focusObject();
    if (text.isEmpty() || !focus) return;
    QInputMethodEvent taken;
    taken.setCommitString(text);
    QCoreApplication::sendEvent(focus, &taken);
}

// The user has gone on: it was deleted.
void ConversionGuard::forgetHidden() {
    if (!hidden_.isEmpty()) over_ = std::exchange(hidden_, {});
}

bool ConversionGuard::wasTaken(QInputMethodEvent& input) {
    const QString text = input.commitString();
    const QString before = std::exchange(shown_, input.preeditString());
    if (!text.isEmpty()) {
        if (before.isEmpty() && text == over_ && hasJustEnded()) {
            input.setCommitString({});  // what is typed next may come with it
            return shown_.isEmpty();
        }
        over_ = before.isEmpty() ? QString() : text;  // signs typed unconverted may come again
        hidden_.clear();
    } else if (shown_.isEmpty() && !before.isEmpty() && before != over_) {
        // Deleted, unless it is handed over right after.
        constexpr std::chrono::milliseconds kMoment(100);
        hidden_ = before;
        QTimer::singleShot(kMoment, this, &ConversionGuard::forgetHidden);
    }
    if (!shown_.isEmpty()) {
        hidden_.clear();
        // The same text may be shown once more before it is handed over again.
        if (shown_ != over_) over_.clear();
    }
    return false;
}

CellTyping::CellTyping(QAbstractItemView& view) : QObject(&view), view_(view) {
    view.installEventFilter(this);
}

// The words to choose from stand below the cell. The view would leave out its headers.
bool CellTyping::tellPlace(QInputMethodQueryEvent& query) {
    if (query.queries() != Qt::ImCursorRectangle) return false;
    const QRect cell = view_.visualRect(view_.currentIndex());
    query.setValue(Qt::ImCursorRectangle, cell.translated(view_.viewport()->pos()));
    return true;
}

bool CellTyping::eventFilter(QObject* /*object*/, QEvent* event) {
    if (event->type() == QEvent::InputMethodQuery)
        return tellPlace(static_cast<QInputMethodQueryEvent&>(*event));
    if (event->type() == QEvent::InputMethod)
        QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle);
    QWidget* editor = view_.indexWidget(view_.currentIndex());
    if (editor && editor->focusProxy()) editor = editor->focusProxy();
    if (!editor || editor->hasFocus()) return false;
    const bool hasText = editor->focusPolicy() == Qt::NoFocus;
    if (event->type() == QEvent::InputMethod) {
        if (hasText) return QCoreApplication::sendEvent(editor, event);
        const auto& input = static_cast<const QInputMethodEvent&>(*event);
        if (input.preeditString().isEmpty()) editor->setFocusPolicy(Qt::NoFocus);
        return false;
    }
    if (hasText && event->type() == QEvent::KeyPress) {
        editor->setFocusPolicy(Qt::StrongFocus);
        editor->setFocus();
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
