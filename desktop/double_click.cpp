#include "desktop/double_click.h"

#include <algorithm>
#include <cmath>

#include <QDialog>
#include <QEnterEvent>
#include <QGuiApplication>
#include <QPointer>
#include <QStyleHints>
#include <QWindow>

namespace ox {
namespace {

// Hears all windows, those of a host program too. Their other double clicks are left alone, such as
// one on a list whose first click shows a preview beside it.
class DoubleClickGuard : public QObject {
  public:
    using QObject::QObject;

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    bool isSecond(const QObject* window, const QMouseEvent& press) const;

    // Of the last press.
    QPointer<QObject> window_;
    QPointF place_;  // on the screen
    quint64 time_ = 0;
    bool dropped_ = false;

    bool dialogsChanged_ = false;  // since then
};

bool DoubleClickGuard::eventFilter(QObject* object, QEvent* event) {
    switch (event->type()) {
        case QEvent::Show:
        case QEvent::Hide: {
            const auto* const dialog = qobject_cast<const QDialog*>(object);
            if (dialog && dialog->isWindow() && dialog->windowType() != Qt::Popup)
                dialogsChanged_ = true;
            return false;
        }
        case QEvent::Enter:
            // Wayland tells places in the window alone. The one that comes under the mouse tells
            // where that is in it.
            if (object->isWindowType() && QGuiApplication::platformName().startsWith("wayland"))
                place_ = static_cast<const QEnterEvent&>(*event).globalPosition();
            return false;
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
        case QEvent::MouseButtonRelease: {
            // They come to the window first. Some widgets pass them on to a window of their own.
            const auto& mouse = static_cast<const QMouseEvent&>(*event);
            if (!object->isWindowType() || !event->spontaneous() ||
                mouse.button() != Qt::LeftButton)
                return false;
            if (event->type() == QEvent::MouseButtonPress) {
                // Widgets may have windows within the one that the user sees.
                QObject* window = object;
                while (window->parent() && window->parent()->isWindowType())
                    window = window->parent();
                dropped_ = isSecond(window, mouse);
                window_ = window;
                place_ = mouse.globalPosition();
                time_ = mouse.timestamp();
                dialogsChanged_ = false;
            }
            return dropped_;
        }
        default:
            return false;
    }
}

bool DoubleClickGuard::isSecond(const QObject* window, const QMouseEvent& press) const {
    const QStyleHints& hints = *QGuiApplication::styleHints();
    const QPointF way = press.globalPosition() - place_;
    return dialogsChanged_ && window != window_ &&
           press.timestamp() - time_ < static_cast<quint64>(hints.mouseDoubleClickInterval()) &&
           std::max(std::abs(way.x()), std::abs(way.y())) <= hints.mouseDoubleClickDistance();
}

}  // namespace

void guardDoubleClicks() {
    // One for all, as others would miss what it drops. The designer and its viewer's library each
    // have this code, so it is found by its name.
    const auto name = QStringLiteral("OxelReportDoubleClickGuard");
    QCoreApplication* const program = QCoreApplication::instance();
    if (program->findChild<QObject*>(name, Qt::FindDirectChildrenOnly)) return;
    auto* const guard = new DoubleClickGuard(program);
    guard->setObjectName(name);
    program->installEventFilter(guard);
}

}  // namespace ox
