#include "designer/document/change_lock.h"

#include <fcntl.h>
#include <sys/file.h>

#include <QDeadlineTimer>
#include <QFile>
#include <QFileInfo>
#include <QThread>
#include <ctime>

namespace designer {
namespace {

constexpr int kWait = 5000;  // ms; a change takes some of them
constexpr int kPause = 50;

// Whether the file is there for longer than any change takes, by the clock of the share: those of
// the machines may be minutes off.
bool isLeftBehind(const std::string& name) {
    const auto made = platform::fileTime(name);
    if (!made) return false;
    const std::string probe = platform::createTemporaryFile("oxtime", platform::folderOf(name));
    const auto now = platform::fileTime(probe);
    platform::deleteFile(probe);
    constexpr int kLongest = 30;  // seconds
    return now && now->tv_sec - made->tv_sec > kLongest;
}

}  // namespace

ChangeLock::ChangeLock(const QString& path) : lock_(path + ".lock") {
    lock_.setStaleLockTime(0);  // which would be counted by this machine's clock
    locked_ = lockName() && lockFolder(QFileInfo(path).absolutePath());
    if (!locked_) unlock();
}

// False: others are at it. Where this user can have no lock file, the folder's lock has to do.
bool ChangeLock::lockName() {
    const std::string name = lock_.fileName().toStdString();
    const LastWrite seen = lastWriteOf(lock_.fileName());
    // A lock that nobody has given back or renewed in all that time is that of a designer that is
    // gone, maybe on another machine or of another user, whose file only its name can be taken of.
    if (!isLeftBehind(name)) {
        if (lock_.tryLock(kWait)) return true;
        const bool wasThere = seen != LastWrite();
        const bool isSame = wasThere && lastWriteOf(lock_.fileName()) == seen;
        if (lock_.error() == QLockFile::LockFailedError && !isSame) return false;
    }
    if (!platform::deleteFile(name) && platform::fileExists(name)) return true;
    return lock_.tryLock(kWait) || lock_.error() != QLockFile::LockFailedError;
}

// False: others are at it. Not all shares have such locks, or tell other machines of them.
bool ChangeLock::lockFolder(const QString& path) {
    folder_ = platform::File(
        ::open(QFile::encodeName(path).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    for (QDeadlineTimer end(kWait); !end.hasExpired(); QThread::msleep(kPause))
        if (::flock(folder_.handle(), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return true;
    return false;
}

void ChangeLock::unlock() {
    folder_.close();
    lock_.unlock();
    locked_ = false;
}

LastWrite lastWriteOf(const QString& path) {
    const std::string name = path.toStdString();
    const std::int64_t length = platform::fileLength(name);  // a share then tells its time anew
    const std::timespec time = platform::fileTime(name).value_or(std::timespec{});
    return {length, time.tv_sec, time.tv_nsec};
}

}  // namespace designer
