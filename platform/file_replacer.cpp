#include <dirent.h>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <ctime>
#include <functional>
#include <utility>

#include "platform/access_rights.h"
#include "platform/files.h"
#include "platform/links.h"
#include "platform/owners.h"
#include "platform/rewriting.h"
#include "platform/system_error.h"
#include "platform/waiting.h"

namespace platform::inline oxlayer {

namespace {

// Whether somebody else may have put the file where everybody does, to read what is written there.
// The system protects such files in its own way, but not from a program that writes them anew,
// which is all that is left to whoever may not put another file in their place.
bool isWaiting(const std::string& path, const struct stat& file) {
    const std::string folder = folderOf(path);
    struct stat around {};
    if (isTrusted(file) || ::geteuid() == 0 ||
        ::stat(folder.empty() ? "." : folder.c_str(), &around) != 0)
        return false;
    return (around.st_mode & S_ISVTX) && (around.st_mode & S_IWOTH) &&
           around.st_uid != file.st_uid && around.st_uid != ::geteuid();
}

// A pipe is waited for until somebody reads it, but not for ever.
File openStream(const std::string& path, bool isPipe) {
    int descriptor = -1;
    waitUntil(
        [&] {
            descriptor = ::open(path.c_str(), O_WRONLY | O_CLOEXEC | (isPipe ? O_NONBLOCK : 0));
            return descriptor >= 0 || !(errno == EINTR || (isPipe && errno == ENXIO));
        },
        std::chrono::seconds(2));
    if (descriptor < 0)
        setSystemError(errno);
    else if (isPipe)
        ::fcntl(descriptor, F_SETFL, 0);  // its reader may be slow
    return File(descriptor);
}

// Whether a folder allows no new file, or no other one in the place of this one.
bool isForbidden(int error) {
    return error == EACCES || error == EPERM || error == EBUSY;
}

void syncFolder(const std::string& path) {
    const std::string folder = folderOf(path);
    const int descriptor =
        ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    ::fsync(descriptor);
    ::close(descriptor);
}

// Windows shares let no other file take the place of one that somebody has open. When they refuse,
// Linux deletes the old one, which then goes with its last reader, and both would be lost.
bool isOnWindowsShare(const File& file) {
    struct statfs system {};
    if (::fstatfs(file.handle(), &system) != 0) return false;
    const auto type = static_cast<std::uint32_t>(system.f_type);
    return type == CIFS_SUPER_MAGIC || type == SMB2_SUPER_MAGIC;
}

bool isGone(const std::string& path) {
    // Shares go on to show it for a while, and open it for those who only read.
    const File file(::open(path.c_str(), O_RDWR | O_CLOEXEC));
    return !file && errno == ENOENT;
}

constexpr const char* kOpenFiles = "/proc/self/fd/";
constexpr const char* kSaving = ".oxsave-";

// Files of saves that were killed. One that is being written is younger. Not for each of many
// files that go into one folder: it may be a full one.
void removeAbandoned(const std::string& folder) {
    static std::atomic<std::size_t> last;
    const std::size_t thisOne = std::hash<std::string>()(folder);
    if (last.exchange(thisOne) == thisOne) return;
    constexpr std::time_t kDay = 24 * 60 * 60;
    DIR* entries = ::opendir(folder.empty() ? "." : folder.c_str());
    if (!entries) return;
    while (const dirent* entry = ::readdir(entries)) {
        if (!std::string_view(entry->d_name).starts_with(kSaving)) continue;
        const std::string path = folder + entry->d_name;
        struct stat info {};
        if (::lstat(path.c_str(), &info) == 0 && std::time(nullptr) - info.st_mtime > kDay)
            ::unlink(path.c_str());
    }
    ::closedir(entries);
}

}  // namespace

FileReplacer::FileReplacer(std::string_view name, FileUse use)
    : target_(pathToWrite(name)), synced_(use == FileUse::Kept) {
    std::optional<std::string> place = followLinks(target_);
    if (!place) {
        setSystemError(EACCES);
        return;
    }
    // The system itself may refuse links that are followed here, and a descriptor's name in /proc
    // leads to a file that has none.
    struct stat info {};
    const bool present = ::stat(target_.c_str(), &info) == 0 || ::stat(place->c_str(), &info) == 0;
    if (!present && errno != ENOENT) {
        setSystemError(errno);
        return;
    }
    if (present && !S_ISREG(info.st_mode)) {
        // A device or a pipe keeps its place and takes the bytes as they come. Links to it are left
        // to the system: that of /dev/stdout names no path.
        file_ = openStream(target_, S_ISFIFO(info.st_mode));
        return;
    }
    target_ = *std::move(place);
    // A new name in the folder would also replace a file that this user may not write.
    if (present &&
        (!mayWrite(target_, info) || (use == FileUse::Output && isWaiting(target_, info)))) {
        setSystemError(EACCES);
        return;
    }
    if (openBeside(present)) {
        place_ = Place::Beside;
    } else if (present && isForbidden(errno)) {
        file_ = createNamelessFile();
        place_ = Place::Elsewhere;
    } else {
        setSystemError(errno == ENOENT ? ENOTDIR : errno);  // only the folder can be missing
    }
}

bool FileReplacer::openBeside(bool present) {
    const std::string folder = folderOf(target_);
    struct stat self {};
    const bool canGiveName = ::lstat("/proc/self", &self) == 0;
    // Nobody else can open it before it has a name, and the system knows the rights of a new file.
    int descriptor = canGiveName ? ::open(folder.empty() ? "." : folder.c_str(),
                                          O_TMPFILE | O_RDWR | O_CLOEXEC, 0666)
                                 : -1;
    if (descriptor < 0) {
        // Many network folders have no files without a name. What replaces a file gets its rights
        // at the end, and is nobody else's until then.
        removeAbandoned(folder);
        temporary_ = nameBeside([&](const std::string& name) {
            descriptor =
                ::open(name.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, present ? 0600 : 0666);
            return descriptor >= 0;
        });
    }
    file_ = File(descriptor);
    return static_cast<bool>(file_);
}

// The first free name that can be made; empty after another failure.
std::string FileReplacer::nameBeside(const std::function<bool(const std::string& name)>& make) {
    static std::atomic<unsigned> counter;
    for (;;) {
        std::string name = folderOf(target_) + kSaving + std::to_string(::getpid()) + '-' +
                           std::to_string(++counter);
        if (make(name)) return name;
        if (errno != EEXIST) return {};
    }
}

bool FileReplacer::takePlace(bool isNew) {
    const std::string content = kOpenFiles + std::to_string(file_.handle());
    const auto giveName = [&](const std::string& name) {
        // The short way is for the superuser, on newer systems for everybody.
        return ::linkat(file_.handle(), "", AT_FDCWD, name.c_str(), AT_EMPTY_PATH) == 0 ||
               (errno != EEXIST && ::linkat(AT_FDCWD, content.c_str(), AT_FDCWD, name.c_str(),
                                            AT_SYMLINK_FOLLOW) == 0);
    };
    if (temporary_.empty() && isNew && giveName(target_)) return file_.close();
    // Only a file with a name can take the place of another one.
    if (temporary_.empty()) {
        if (synced_) removeAbandoned(folderOf(target_));
        temporary_ = nameBeside(giveName);
        if (temporary_.empty()) {
            setSystemError(errno);
            return false;
        }
    }
    // Network folders tell of a full disk only now.
    if (!file_.close()) return false;
    const auto rename = [&](const std::string& name) {
        if (::rename(temporary_.c_str(), name.c_str()) != 0) return errno;
        temporary_.clear();
        return 0;
    };
    int error = 0;
    // On a Windows share, of a program that locks nothing: it is waited for. Where the desktop
    // mounted the share, the old file is deleted first and called present until it is gone.
    const auto isDeleted = [&] {
        return !isNew && (error == EEXIST || (isForbidden(error) && isGone(target_)));
    };
    const auto isOver = [&] {
        error = rename(target_);
        return !isDeleted();
    };
    waitUntil(isOver, std::chrono::seconds(5));
    if (error == 0) return true;
    if (isDeleted()) rename(target_ + ".new");  // it is all that there is
    setSystemError(error);
    if (isNew || !isForbidden(error) || temporary_.empty()) return false;
    // Others' files keep their names in some folders.
    File written(temporary_, FileMode::Read);
    return written && rewriteFile(target_, written);
}

FileReplacer::~FileReplacer() {
    if (!temporary_.empty()) ::unlink(temporary_.c_str());
}

bool FileReplacer::write(const void* data, std::size_t size) {
    return file_ && file_.write(data, size) == size;
}

bool FileReplacer::commit() {
    if (!file_ || file_.failed()) return false;
    if (place_ == Place::Target) return file_.close();
    struct stat old {};
    const bool present = ::stat(target_.c_str(), &old) == 0;
    if (!present && errno != ENOENT) {
        setSystemError(errno);
        return false;
    }
    // These programs lock what they read, and office programs do.
    const auto isInUse = [&] {
        return isOnWindowsShare(file_) && File(target_, FileMode::Update).isLocked();
    };
    if (place_ == Place::Elsewhere ||
        (present && (!AccessRights(target_, old).giveTo(file_.handle()) || isInUse())))
        return rewriteFile(target_, file_);
    if (synced_ && ::fsync(file_.handle()) != 0) {
        setSystemError(errno);
        return false;
    }
    if (!takePlace(!present)) return false;
    if (synced_) syncFolder(target_);
    return true;
}

bool FileReplacer::commitAs(const std::string& path) {
    target_ = path;
    return commit();
}

bool replaceFile(std::string_view name, std::span<const std::uint8_t> content, FileUse use) {
    FileReplacer saved(name, use);
    return saved && saved.write(content.data(), content.size()) && saved.commit();
}

bool replaceFile(std::string_view name, std::string_view content, FileUse use) {
    return replaceFile(
        name, {reinterpret_cast<const std::uint8_t*>(content.data()), content.size()}, use);
}

bool copyFile(std::string_view source, std::string_view target, FileUse use) {
    File from(source, FileMode::Read);
    return from && copyFile(from, target, use);
}

bool copyFile(File& source, std::string_view target, FileUse use) {
    FileReplacer copy(target, use);
    return copy && copyContent(source, copy.content()) && copy.commit();
}

}  // namespace platform::inline oxlayer
