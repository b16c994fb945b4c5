// Shows one dialog for a program that has a display and no Qt, and ends with the user's answer.
#include <sys/resource.h>
#include <unistd.h>

#include <QApplication>
#include <QSocketNotifier>
#include <QUrl>
#include <QWindow>

#include <cstdio>
#include <cstdlib>

#include "desktop/handlers.h"
#include "desktop/help_window.h"
#include "desktop/print_dialog.h"
#include "desktop/user.h"
#include "platform/dialog_program.h"
#include "platform/message_box.h"

namespace {

constexpr int kHost = STDIN_FILENO;

// The host stands still while it waits, and its windows know nothing of this one: it must not get
// lost behind them.
class StayOnTop : public QObject {
  protected:
    bool eventFilter(QObject* object, QEvent* event) override {
        const auto* const widget = qobject_cast<QWidget*>(object);
        if (event->type() == QEvent::Show && widget && widget->isWindow() && widget->windowHandle())
            widget->windowHandle()->setFlag(Qt::WindowStaysOnTopHint);
        return false;
    }
};

bool show(platform::DialogMessage& message) {
    using enum platform::DialogKind;
    platform::PRINTDLG dialog;
    switch (message.kind) {
        case kPrint:
            return platform::takeDialog(message, dialog) && ox::askForPrinting(dialog) &&
                   platform::putDialog(message, dialog);
        case kPrinterSettings:
            return platform::takeDialog(message, dialog) &&
                   ox::askForPrinterSettings(0, dialog.deviceName, dialog.devMode) &&
                   platform::putDialog(message, dialog);
        case kMessage:
            return platform::MessageBox(0, platform::textOf(message.text).c_str(),
                                        platform::textOf(message.name).c_str(), message.flags) != 0;
        case kHelp:
            break;
    }
    return false;
}

// The host goes on while its user reads.
int showHelp(platform::DialogMessage& message) {
    QUrl page = QUrl::fromLocalFile(QString::fromStdString(platform::textOf(message.text)));
    const QUrl contents = page;
    page.setFragment(QString::fromStdString(platform::textOf(message.name)), QUrl::DecodedMode);
    ox::HelpWindow window;
    window.setAttribute(Qt::WA_QuitOnClose);
    window.open(page, contents);
    message.answer = 1;
    if (!platform::sendDialog(kHost, message)) return EXIT_FAILURE;
    ::close(kHost);
    return QApplication::exec();
}

}  // namespace

int main(int argc, char** argv) {
    platform::DialogMessage message;
    if (!platform::receiveDialog(kHost, message)) {
        std::fputs("Shows dialogs for programs that print reports, which start it by themselves.\n",
                   stderr);
        return EXIT_FAILURE;
    }
    // Qt aborts where the display cannot be reached, which is nothing to keep a memory image of.
    constexpr rlimit kNone{0, 0};
    ::setrlimit(RLIMIT_CORE, &kNone);
    QApplication application(argc, argv);
    if (!ox::userIsThere()) return EXIT_FAILURE;
    ox::installDesktopHandlers();
    if (message.kind == platform::DialogKind::kHelp) return showHelp(message);

    StayOnTop stayOnTop;
    application.installEventFilter(&stayOnTop);
    // Nothing more comes from the host but its end.
    QSocketNotifier hostEnded(kHost, QSocketNotifier::Read);
    QObject::connect(&hostEnded, &QSocketNotifier::activated, [] { std::_Exit(EXIT_FAILURE); });
    message.answer = show(message);
    return platform::sendDialog(kHost, message) ? EXIT_SUCCESS : EXIT_FAILURE;
}
