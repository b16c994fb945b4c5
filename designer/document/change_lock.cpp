#include "designer/document/change_lock.h"

#include <sys/file.h>

#include <QDeadlineTimer>
#include <QThread>
#include <ctime>

namespace designer {
namespace {

constexpr int kWait = 5000;  // ms; a change takes some of them
constexpr int kPause = 50;

bool isOlderThan(const std::timespec& time, int seconds) {
    return std::time(nullptr) - time.tv_sec > seconds;
}

}  // namespace

ChangeLock::ChangeLock(const QString& path) : lock_(path + ".lock") {
    const std::string name = lock_.fileName().toStdString();
    const auto seen = platform::fileTime(name);
    // A lock that nobody has given back or renewed in all that time is that of a designer that is
    // gone, maybe on another machine or of another user, whose file only its name can be taken of.
    const bool isOld = seen && isOlderThan(*seen, lock_.staleLockTime() / 1000);
    if (!isOld) {
        if (lock_.tryLock(kWait)) return;
        const auto now = platform::fileTime(name);
        const bool isSame =
            seen && now && seen->tv_sec == now->tv_sec && seen->tv_nsec == now->tv_nsec;
        if (lock_.error() == QLockFile::LockFailedError && !isSame) return;
    }
    if (platform::deleteFile(name))
        lock_.tryLock(kWait);
    else
        lockFile(path);
}

void ChangeLock::lockFile(const QString& path) {
    for (QDeadlineTimer end(kWait); !end.hasExpired(); QThread::msleep(kPause)) {
        // Who had it may have put another file in its place.
        platform::File file(path.toStdString(), platform::FileMode::Read);
        if (!file) return;
        if (::flock(file.handle(), LOCK_EX | LOCK_NB) == 0) {
            file_ = std::move(file);
            return;
        }
    }
}

void ChangeLock::unlock() {
    lock_.unlock();
    file_.close();
}

}  // namespace designer
