/*
 * Tells whether a dialog can be seen and hands calls to the thread of the QApplication. A call
 * from another thread is queued there, and an Errand that both threads share records how far it
 * has come. Its state settles the race at the time limit: the call has begun and is waited for, or
 * it is given up and will not begin.
 */
#include "desktop/user.h"

#include <QApplication>
#include <QThread>

#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>

namespace ox {

namespace {

constexpr std::chrono::seconds kAnswerTime{5};

// A call on its way from another thread to that of the application.
struct Errand {
    enum class State { kWaiting, kRunning, kDone, kGivenUp };

    // False when the other side has given up, or has begun already.
    bool move(State from, State to) {
        const std::lock_guard lock(guard);
        if (state != from) return false;
        state = to;
        changed.notify_all();
        return true;
    }

    std::mutex guard;
    std::condition_variable changed;
    State state = State::kWaiting;
};

}  // namespace

bool userIsThere() {
    if (!qobject_cast<QApplication*>(QCoreApplication::instance())) return false;
    const QString display = QGuiApplication::platformName();
    return display != "offscreen" && display != "minimal";
}

bool runOnDesktop(const std::function<void()>& call) {
    using State = Errand::State;
    QCoreApplication* const application = QCoreApplication::instance();
    if (!qobject_cast<QApplication*>(application)) return false;
    if (QThread::currentThread() == application->thread()) {
        call();
        return true;
    }
    // Shared, since the queued function may come up after the caller has given up and returned. It
    // then finds kGivenUp and leaves before it touches call, a reference that may be dead by then.
    const auto errand = std::make_shared<Errand>();
    QMetaObject::invokeMethod(application, [errand, &call] {
        if (!errand->move(State::kWaiting, State::kRunning)) return;
        call();
        errand->move(State::kRunning, State::kDone);
    });
    std::unique_lock lock(errand->guard);
    if (!errand->changed.wait_for(lock, kAnswerTime,
                                  [&] { return errand->state != State::kWaiting; })) {
        // Set directly: the lock is held here, and move would lock the same mutex again.
        errand->state = State::kGivenUp;
        return false;
    }
    // No time limit from here on, because the running call still uses the caller's reference.
    errand->changed.wait(lock, [&] { return errand->state == State::kDone; });
    return true;
}

}  // namespace ox
