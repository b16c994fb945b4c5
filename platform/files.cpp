#include "platform/files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <functional>
#include <utility>

#include "platform/access_rights.h"
#include "platform/links.h"
#include "platform/owners.h"
#include "platform/rewriting.h"
#include "platform/system_error.h"

namespace platform::inline oxlayer {

std::string folderOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    return slash == std::string::npos ? std::string() : path.substr(0, slash + 1);
}

namespace {

void setOpenError(const std::string& path) {
    const int error = errno;
    const std::string folder = folderOf(path);
    setSystemError(error == ENOENT && !folder.empty() && ::access(folder.c_str(), F_OK) != 0
                       ? ENOTDIR
                       : error);
}

// The numbers of standard input and output are free where the host closed them. What it prints goes
// there all the same, and must not land in a document.
int aboveStandard(int descriptor) {
    if (descriptor < 0 || descriptor > STDERR_FILENO) return descriptor;
    const int moved = ::fcntl(descriptor, F_DUPFD_CLOEXEC, STDERR_FILENO + 1);
    const int error = errno;
    ::close(descriptor);
    errno = error;
    if (moved < 0) setSystemError(error);
    return moved;
}

int openDescriptor(const std::string& path, int flags, mode_t mode = 0666) {
    int descriptor;
    do {
        descriptor = ::open(path.c_str(), flags | O_CLOEXEC, mode);
    } while (descriptor < 0 && errno == EINTR);
    if (descriptor < 0) {
        setOpenError(path);
        return -1;
    }
    // Some devices have no end, and a pipe may never get one.
    const bool reads = (flags & O_ACCMODE) == O_RDONLY;
    struct stat info {};
    if (::fstat(descriptor, &info) == 0 &&
        (reads ? !S_ISREG(info.st_mode) : S_ISDIR(info.st_mode))) {
        ::close(descriptor);
        setSystemError(EISDIR);
        return -1;
    }
    return descriptor;
}

// Asked of the mode bits too, since the superuser passes every check.
bool mayWrite(const std::string& path, const struct stat& file) {
    return (file.st_mode & 0222) && ::faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) == 0;
}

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

File::File(std::string_view name, FileMode mode) {
    // Opening a pipe would wait for its writer.
    constexpr int kFlags[] = {O_RDONLY | O_NONBLOCK, O_RDWR, O_RDWR | O_CREAT,
                              O_RDWR | O_CREAT | O_TRUNC};
    const std::string path = mode == FileMode::Create ? pathToWrite(name) : resolvePath(name);
    if (mode != FileMode::Read && !followLinks(path))
        setSystemError(EACCES);
    else
        descriptor_ = aboveStandard(openDescriptor(path, kFlags[static_cast<int>(mode)]));
}

File::File(int openDescriptor) : descriptor_(aboveStandard(openDescriptor)) {}

File::File(File&& other) noexcept
    : descriptor_(std::exchange(other.descriptor_, -1)), broken_(other.broken_) {}

File& File::operator=(File&& other) noexcept {
    std::swap(descriptor_, other.descriptor_);
    std::swap(broken_, other.broken_);
    return *this;
}

File::~File() {
    close();
}

std::size_t File::read(void* data, std::size_t size) {
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count = ::read(descriptor_, static_cast<char*>(data) + done, size - done);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) {
            broken_ = true;
            setSystemError(errno);
        }
        if (count <= 0) break;
        done += static_cast<std::size_t>(count);
    }
    return done;
}

std::size_t File::write(const void* data, std::size_t size) {
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count =
            ::write(descriptor_, static_cast<const char*>(data) + done, size - done);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) {
            broken_ = true;
            setSystemError(count < 0 ? errno : ENOSPC);
            break;
        }
        done += static_cast<std::size_t>(count);
    }
    return done;
}

bool File::seek(std::int64_t position) {
    if (::lseek(descriptor_, position, SEEK_SET) >= 0) return true;
    setSystemError(errno);
    return false;
}

std::int64_t File::position() const {
    return ::lseek(descriptor_, 0, SEEK_CUR);
}

std::int64_t File::size() const {
    struct stat info {};
    return ::fstat(descriptor_, &info) == 0 ? info.st_size : -1;
}

bool File::close() {
    if (descriptor_ < 0) return true;
    if (::close(std::exchange(descriptor_, -1)) == 0 || errno == EINTR) return true;
    setSystemError(errno);
    return false;
}

void File::lock(bool alone) {
    constexpr int kTries = 100;
    constexpr timespec kPause{0, 50'000'000};
    for (int i = 0; i < kTries; ++i) {
        if (::flock(descriptor_, (alone ? LOCK_EX : LOCK_SH) | LOCK_NB) == 0) return;
        if (errno != EWOULDBLOCK) return;
        ::nanosleep(&kPause, nullptr);
    }
}

std::optional<std::vector<std::uint8_t>> readFile(std::string_view name) {
    File file(name, FileMode::Read);
    if (!file) return std::nullopt;
    file.keepForReading();
    std::vector<std::uint8_t> content;
    // Files of /proc say 0 and still have content, so the end is found by reading.
    const std::int64_t size = file.size();
    std::size_t room = size > 0 ? static_cast<std::size_t>(size) + 1 : 65536;
    for (std::size_t length = 0;;) {
        content.resize(length + room);
        const std::size_t count = file.read(content.data() + length, room);
        length += count;
        if (count < room) {
            content.resize(length);
            if (file.failed()) return std::nullopt;
            return content;
        }
        room = length;
    }
}

std::int64_t fileLength(std::string_view name) {
    const File file(name, FileMode::Read);
    return file ? file.size() : -1;
}

std::optional<std::vector<std::uint8_t>> readFileIfAny(std::string_view name) {
    if (!fileExists(name)) return std::vector<std::uint8_t>();
    return readFile(name);
}

bool fileExists(std::string_view name) {
    if (::access(resolvePath(name).c_str(), F_OK) == 0) return true;
    // To find the name in other letter case takes a look into the folder.
    return (errno != ENOENT && errno != ENOTDIR) || !hasFreeDescriptors(1);
}

bool deleteFile(std::string_view name) {
    const std::string path = resolvePath(name);
    if (::unlink(path.c_str()) == 0) return true;
    setOpenError(path);
    return false;
}

bool isSameFile(std::string_view first, std::string_view second) {
    struct stat a {};
    struct stat b {};
    return ::stat(resolvePath(first).c_str(), &a) == 0 &&
           ::stat(resolvePath(second).c_str(), &b) == 0 && a.st_dev == b.st_dev &&
           a.st_ino == b.st_ino;
}

bool isReadOnly(std::string_view name) {
    struct stat info {};
    const std::string path = resolvePath(name);
    return ::stat(path.c_str(), &info) == 0 && !mayWrite(path, info);
}

std::optional<std::timespec> fileTime(std::string_view name) {
    struct stat info {};
    const std::string path = resolvePath(name);
    if (::stat(path.c_str(), &info) == 0) return info.st_mtim;
    setOpenError(path);
    return std::nullopt;
}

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
        setOpenError(target_);
        return;
    }
    if (present && !S_ISREG(info.st_mode)) {
        // A device or a pipe keeps its place and takes the bytes as they come. Links to it are left
        // to the system: that of /dev/stdout names no path.
        file_ = File(openDescriptor(target_, O_WRONLY));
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
        setOpenError(target_);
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
    if (::rename(temporary_.c_str(), target_.c_str()) == 0) {
        temporary_.clear();
        return true;
    }
    setSystemError(errno);
    if (isNew || !isForbidden(errno)) return false;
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
    if (place_ == Place::Elsewhere ||
        (present && !AccessRights(target_, old).giveTo(file_.handle())))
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

bool hasFreeDescriptors(std::size_t count) {
    std::vector<File> taken(count);
    return std::ranges::all_of(taken, [](File& file) {
        file = File(::open("/", O_PATH | O_CLOEXEC));
        return static_cast<bool>(file);
    });
}

std::string temporaryFolder() {
    const char* folder = std::getenv("TMPDIR");
    std::string path = folder && *folder ? folder : "/tmp";
    if (path.back() != '/') path += '/';
    return path;
}

std::string createTemporaryFile(std::string_view prefix, std::string_view folder) {
    std::string path = folder.empty() ? temporaryFolder() : resolvePath(folder);
    if (path.back() != '/') path += '/';
    path += std::string(prefix) + "XXXXXX.tmp";
    const int descriptor = ::mkostemps(path.data(), 4, O_CLOEXEC);
    if (descriptor < 0) {
        setOpenError(path);
        return {};
    }
    ::close(descriptor);
    return path;
}

File createNamelessFile(std::string_view folder) {
    const std::string place = folder.empty() ? temporaryFolder() : resolvePath(folder);
    if (File file(::open(place.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0600)); file) return file;
    // Many network folders have none.
    const std::string path = createTemporaryFile("oxwork", folder);
    if (path.empty()) return {};
    File file(path, FileMode::Update);
    ::unlink(path.c_str());
    return file;
}

}  // namespace platform::inline oxlayer
