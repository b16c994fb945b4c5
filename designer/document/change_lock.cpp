#include "designer/document/change_lock.h"

#include <sys/file.h>

#include <QDeadlineTimer>
#include <QThread>

namespace designer {
namespace {

constexpr int kWait = 5000;  // ms; a change takes some of them
constexpr int kPause = 50;

}  // namespace

ChangeLock::ChangeLock(const QString& path) : lock_(path + ".lock") {
    const std::string name = lock_.fileName().toStdString();
    const auto seen = platform::fileTime(name);
    if (lock_.tryLock(kWait)) return;
    // A lock that nobody has given back or renewed in all that time is that of a designer that is
    // gone, maybe on another machine or of another user, whose file only its name can be taken of.
    const auto now = platform::fileTime(name);
    const bool isAbandoned =
        seen && now && seen->tv_sec == now->tv_sec && seen->tv_nsec == now->tv_nsec;
    if (lock_.error() == QLockFile::LockFailedError) {
        if (!isAbandoned) return;
        if (platform::deleteFile(name)) {
            lock_.tryLock(kWait);
            return;
        }
    }
    lockFile(path);
}

void ChangeLock::lockFile(const QString& path) {
    platform::File file(path.toStdString(), platform::FileMode::Read);
    for (QDeadlineTimer end(kWait); file; QThread::msleep(kPause)) {
        if (::flock(file.handle(), LOCK_EX | LOCK_NB) == 0) {
            file_ = std::move(file);
            return;
        }
        if (end.hasExpired()) return;
    }
}

void ChangeLock::unlock() {
    lock_.unlock();
    file_.close();
}

}  // namespace designer
