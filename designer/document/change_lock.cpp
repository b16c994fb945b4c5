#include "designer/document/change_lock.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>

#include <QSysInfo>
#include <cerrno>
#include <ctime>

#include "platform/links.h"
#include "platform/waiting.h"

namespace designer {
namespace {

using platform::File;
using platform::FileMode;

constexpr auto kChange = File::Lock::Change;

// Whether the name means another file by now.
bool isReplaced(const std::string& path, const File& file) {
    const File now(path, FileMode::Read);
    struct stat a {};
    struct stat b {};
    return ::fstat(now.handle(), &a) == 0 && ::fstat(file.handle(), &b) == 0 &&
           a.st_ino != b.st_ino;
}

}  // namespace

ChangeLock::ChangeLock(const QString& path) : path_(platform::resolvePath(path.toStdString())) {
    path_ = platform::followLinks(path_).value_or(path_);
    markPath_ = path_ + ".lock";
    constexpr std::chrono::seconds kLongest(20);  // a change takes some of them
    locked_ = platform::waitUntil([this] { return tryLock(); }, kLongest);
    if (!locked_) unlock();
}

bool ChangeLock::tryLock() {
    const int error = makeMark();
    if (mark_) {
        // Whoever locks the file from now on sees the mark.
        File file(path_, FileMode::Read);
        return !file || file.tryLock(kChange, false);
    }
    if (error == EEXIST && !isLeftBehind()) return false;
    file_ = File(path_, FileMode::Update);
    if (!file_ && error != EEXIST)  // so it cannot be written either, unless a mark is just going
        return error != ENOENT || !platform::fileExists(platform::folderOf(path_));
    if (file_.tryLock(kChange, true) && makeMark() == error && !isReplaced(path_, file_) &&
        (error != EEXIST || (isLeftBehind() && !platform::deleteFile(markPath_))))
        return true;
    file_.close();
    return false;
}

// 0 when there is one of this lock, else what the system says.
int ChangeLock::makeMark() {
    if (mark_) return 0;
    // This look also makes Windows shares forget one that is gone, which they show for a second.
    const LastWrite now = lastWriteOf(QString::fromStdString(markPath_));
    if (now != others_) sinceOthers_.start();
    others_ = now;
    mark_ = File(::open(markPath_.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, 0666));
    if (!mark_) return errno;
    mark_.tryLock(kChange, true);  // before it says whose it is, see isLeftBehind()
    const QByteArray machine = QSysInfo::bootUniqueId();
    mark_.write(machine.data(), static_cast<std::size_t>(machine.size()));
    return 0;
}

// Whether the mark is that of a designer that is gone. One that is there has locked it, but not all
// shares have locks that other machines see.
bool ChangeLock::isLeftBehind() const {
    constexpr int kHere = 300, kElsewhere = 5000;  // ms
    constexpr std::time_t kDay = 24 * 60 * 60;     // the clocks of two machines differ by less
    const bool isOld = std::time(nullptr) - others_.seconds > kDay;
    if (others_ == LastWrite{} || !(isOld || sinceOthers_.hasExpired(kHere))) return false;
    File mark(markPath_, FileMode::Read);
    QByteArray machine(64, '\0');
    machine.truncate(static_cast<qsizetype>(mark.read(machine.data(), 64)));
    // Where each user's desktop mounts a share, nobody sees the locks of another one.
    struct statfs system {};
    const bool isOwnMount =
        ::fstatfs(mark.handle(), &system) == 0 && system.f_type == FUSE_SUPER_MAGIC;
    const bool isHere = machine == QSysInfo::bootUniqueId() && !isOwnMount;
    return (isOld || isHere || sinceOthers_.hasExpired(kElsewhere)) && mark.tryLock(kChange, false);
}

void ChangeLock::unlock() {
    file_.close();
    const bool isOwn = mark_ && !isReplaced(markPath_, mark_);
    mark_.close();  // shares keep the name of an open file in another form
    if (isOwn) platform::deleteFile(markPath_);
    locked_ = false;
}

LastWrite lastWriteOf(const QString& path) {
    struct statx file {};  // of the moment, where a share would tell what it was a while ago
    if (::statx(AT_FDCWD, platform::resolvePath(path.toStdString()).c_str(), AT_STATX_FORCE_SYNC,
                STATX_SIZE | STATX_MTIME, &file) != 0)
        return {};
    return {static_cast<std::int64_t>(file.stx_size), file.stx_mtime.tv_sec,
            file.stx_mtime.tv_nsec};
}

}  // namespace designer
