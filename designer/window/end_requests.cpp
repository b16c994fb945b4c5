#include "designer/window/end_requests.h"

#include <fcntl.h>
#include <unistd.h>

#include <QApplication>
#include <QThread>
#include <QTimer>
#include <cerrno>
#include <csignal>
#include <utility>

namespace designer {
namespace {

constexpr int kSignals[] = {SIGTERM, SIGHUP, SIGINT};

// A handler may do no more than write; the event loop reads.
int pipeEnds[2] = {-1, -1};

void pass(int) {
    const int error = errno;
    const char request = 0;
    [[maybe_unused]] const ssize_t written = write(pipeEnds[1], &request, 1);
    errno = error;
}

}  // namespace

EndRequests::EndRequests(QWidget& window) {
    if (pipe2(pipeEnds, O_CLOEXEC | O_NONBLOCK) != 0) return;
    requested_ = std::make_unique<QSocketNotifier>(pipeEnds[0], QSocketNotifier::Read);
    QObject::connect(requested_.get(), &QSocketNotifier::activated, &window, [&window] {
        char requests[16];
        while (read(pipeEnds[0], requests, sizeof requests) > 0) {
        }
        closeWithAllAbove(window);
    });
    struct sigaction action {};
    action.sa_handler = pass;
    action.sa_flags = SA_RESTART;
    for (const int signal : kSignals) {
        struct sigaction before {};
        // Who starts a program with nohup wants it to stay.
        if (sigaction(signal, nullptr, &before) == 0 && before.sa_handler != SIG_IGN)
            sigaction(signal, &action, nullptr);
    }
}

EndRequests::~EndRequests() {
    if (!requested_) return;
    for (const int signal : kSignals) std::signal(signal, SIG_DFL);
    requested_.reset();
    for (int& end : pipeEnds) close(std::exchange(end, -1));
}

void closeWithAllAbove(QWidget& window) {
    constexpr int kPause = 10;  // ms
    const auto goOn = [&window] {
        QTimer::singleShot(kPause, &window, [&window] { closeWithAllAbove(window); });
    };
    QWidget* above = QApplication::activePopupWidget();
    if (!above) above = QApplication::activeModalWidget();
    if (above) {
        // Disabled: a task that is being cancelled.
        if (above->close() || !above->isEnabled()) goOn();
    } else if (QThread::currentThread()->loopLevel() > 1) {
        goOn();  // what waited for the answer has not ended yet
    } else {
        window.close();
    }
}

}  // namespace designer
