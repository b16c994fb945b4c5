#include "designer/window/log_out.h"

#include <QApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QEvent>
#include <utility>

namespace designer {

LogOut::LogOut(MainWindow& window)
    : window_(window), document_(window.workspace().document), pane_(window.workspace().pane) {
    connect(qApp, &QGuiApplication::commitDataRequest, this, &LogOut::ask, Qt::DirectConnection);
    qApp->installEventFilter(this);
    // GNOME asks no programs of Wayland, but shows its user what holds the log-out.
    if (QGuiApplication::platformName().startsWith("wayland")) {
        connect(&document_, &Document::modifiedChanged, this, &LogOut::hold);
        connect(&pane_, &EditPane::statusChanged, this, &LogOut::hold);
    }
}

void LogOut::ask(QSessionManager& session) {
    agreed_ = false;
    // While others are asked, the user may close the window.
    if (!session.allowsInteraction() || !window_.isVisible()) return;
    agreed_ = window_.mayEnd();
    if (!agreed_) session.cancel();
}

bool LogOut::eventFilter(QObject* receiver, QEvent* event) {
    switch (event->type()) {
        case QEvent::MouseButtonPress:
        case QEvent::KeyPress:
        case QEvent::ShortcutOverride:  // all that comes of keys like Delete
        case QEvent::InputMethod:
            agreed_ = false;
            break;
        case QEvent::Quit:
            document_.questions().mayLoseWork = agreed_;
            receiver->event(event);  // closes the windows
            document_.questions().mayLoseWork = false;
            return true;
        default:
            break;
    }
    return QObject::eventFilter(receiver, event);
}

// Ends with its connection, also when GNOME is slow to answer.
void LogOut::hold() {
    const QString name = "log-out";
    const bool unsaved =
        document_.isModified() || document_.isReportDataModified() || pane_.isTyping();
    if (std::exchange(holds_, unsaved) == unsaved) return;
    if (!unsaved) return QDBusConnection::disconnectFromBus(name);
    auto call =
        QDBusMessage::createMethodCall("org.gnome.SessionManager", "/org/gnome/SessionManager",
                                       "org.gnome.SessionManager", "Inhibit");
    constexpr uint kLogOut = 1;
    call << QGuiApplication::desktopFileName() << 0U
         << QStringLiteral("修正分が保存されていません。") << kLogOut;
    call.setAutoStartService(false);  // other desktops have none
    QDBusConnection::connectToBus(QDBusConnection::SessionBus, name).send(call);
}

}  // namespace designer
