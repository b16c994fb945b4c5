/*
 * Opens files by the names that callers give, moves bytes through their descriptors and turns
 * errno into the thread's last system error. A File owns one descriptor, with -1 for none, and its
 * locks last until that descriptor is closed. The free functions resolve the name first and then
 * open a File or ask the system about the path. readFile() ties it together: it opens, waits for a
 * writer, reads to the end and refuses content whose writing was not finished.
 */
#include "platform/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <utility>

#include "platform/access_rights.h"
#include "platform/links.h"
#include "platform/rewriting.h"
#include "platform/system_error.h"
#include "platform/waiting.h"

namespace platform::inline oxlayer {

std::string folderOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    return slash == std::string::npos ? std::string() : path.substr(0, slash + 1);
}

namespace {

// The system reports ENOENT for a missing file and a missing folder alike. A look at the folder
// tells them apart: without "other/", opening "other/a.frm" becomes ENOTDIR. errno is kept first
// because access() overwrites it.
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
    // Gives the lowest free number from 3 up, so a file opened as 1 moves to 3 or above and number
    // 1 is closed again.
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
    // Shares that the desktop mounted read no further than a size that they remember for a second.
    struct statx now {};
    ::statx(descriptor, "", AT_EMPTY_PATH | AT_STATX_FORCE_SYNC, STATX_SIZE, &now);
    // Some devices have no end, and a pipe may never get one.
    const bool reads = (flags & O_ACCMODE) == O_RDONLY;
    struct stat info {};
    // For reading, whatever is not a regular file is refused; for writing only folders are, so
    // devices and pipes pass.
    if (::fstat(descriptor, &info) == 0 &&
        (reads ? !S_ISREG(info.st_mode) : S_ISDIR(info.st_mode))) {
        ::close(descriptor);
        setSystemError(EISDIR);
        return -1;
    }
    return descriptor;
}

}  // namespace

File::File(std::string_view name, FileMode mode) {
    // Opening a pipe would wait for its writer.
    constexpr int kFlags[] = {O_RDONLY | O_NONBLOCK, O_RDWR, O_RDWR | O_CREAT,
                              O_RDWR | O_CREAT | O_TRUNC};
    const std::string path = mode == FileMode::Create ? pathToWrite(name) : resolvePath(name);
    // Reading skips this check. Where it refuses, descriptor_ stays -1 and the File tests false.
    // The mode is the index into kFlags, whose order must therefore match FileMode.
    if (mode != FileMode::Read && !followLinks(path))
        setSystemError(EACCES);
    else
        descriptor_ = aboveStandard(openDescriptor(path, kFlags[static_cast<int>(mode)]));
}

File::File(int openDescriptor) : descriptor_(aboveStandard(openDescriptor)) {}

// The source is left with -1, so its destructor closes nothing.
File::File(File&& other) noexcept
    : descriptor_(std::exchange(other.descriptor_, -1)), broken_(other.broken_) {}

// The former descriptor goes to `other` and is closed with it: at the end of the statement for a
// temporary, later for a named File.
File& File::operator=(File&& other) noexcept {
    std::swap(descriptor_, other.descriptor_);
    std::swap(broken_, other.broken_);
    return *this;
}

File::~File() {
    close();
}

std::size_t File::read(void* data, std::size_t size) {
    return readBy(size, [&](std::size_t done) {
        return ::read(descriptor_, static_cast<char*>(data) + done, size - done);
    });
}

std::size_t File::readAt(std::int64_t position, void* data, std::size_t size) {
    // After a short read the rest is fetched further on: when 4 of 10 bytes at 100 have come, the
    // next call asks for 6 at 104.
    return readBy(size, [&](std::size_t done) {
        return ::pread(descriptor_, static_cast<char*>(data) + done, size - done,
                       position + static_cast<std::int64_t>(done));
    });
}

// Calls readRest with the number of bytes done until the request is filled, the file ends or a
// read fails. A count of 0 is the end and no failure. Bytes that came before an error still count,
// so callers need failed() to tell the two apart.
template <class ReadRest>
std::size_t File::readBy(std::size_t size, ReadRest readRest) {
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count = readRest(done);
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
        // A call that takes nothing and reports no error is treated as a full disk; otherwise the
        // loop might never end.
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
    // Not by fstat(), which tells on shares what the file was like up to a second ago.
    const off_t here = ::lseek(descriptor_, 0, SEEK_CUR);
    // Moves the descriptor's position for a moment and puts it back, so no other thread may read
    // or write through it meanwhile. What has no position, such as a pipe, gives -1.
    const off_t end = ::lseek(descriptor_, 0, SEEK_END);
    ::lseek(descriptor_, here, SEEK_SET);
    return end;
}

bool File::close() {
    if (descriptor_ < 0) return true;
    // The member is -1 before the call, so a second close() does nothing. On Linux the number is
    // free even after EINTR, and trying again could close a file that another thread has just
    // opened.
    if (::close(std::exchange(descriptor_, -1)) == 0 || errno == EINTR) return true;
    setSystemError(errno);
    return false;
}

namespace {

// Each lock is a byte beyond any content: on Windows shares nobody else can read or write what is
// locked. Of all locks, only those of open file descriptions reach the programs of other machines
// and stay when the process closes the file elsewhere.
struct flock rangeOf(File::Lock lock, bool alone) {
    struct flock range {};
    range.l_type = alone ? F_WRLCK : F_RDLCK;
    // Content is the byte at 2^40, Change the one after it.
    range.l_start = (off_t{1} << 40) + static_cast<off_t>(lock);
    range.l_len = 1;
    return range;
}

// False also where a share has no locks.
bool isTaken(int descriptor, struct flock range) {
    // Does not wait. On success the lock is held from here on.
    return ::fcntl(descriptor, F_OFD_SETLK, &range) != 0 && (errno == EAGAIN || errno == EACCES);
}

}  // namespace

bool File::tryLock(Lock lock, bool alone) {
    const struct flock range = rangeOf(lock, alone);
    if (!isTaken(descriptor_, range)) return true;
    // Office programs lock the whole file as long as they show it.
    struct flock other = range;
    // A conflicting lock that starts elsewhere, such as at 0 for a whole file, is ignored: the
    // answer is true though no lock is held here. If the other lock has gone in the meantime, the
    // start comes back unchanged and the answer is false, so that a waiting caller tries again.
    return ::fcntl(descriptor_, F_OFD_GETLK, &other) == 0 && other.l_start != range.l_start;
}

bool File::isLocked() const {
    struct flock both = rangeOf(Lock::Content, true);
    // Content and Change lie side by side, so one request covers both and fails if either is in
    // conflict.
    both.l_len = 2;
    return isTaken(descriptor_, both);
}

void File::waitForContent(bool alone) {
    // The outcome is dropped: who still has no lock when the time is up goes on without it.
    waitUntil([&] { return tryLock(Lock::Content, alone); }, std::chrono::seconds(5));
}

namespace {

// A beginning of zeros stands for writing that was not finished. Content shorter than
// kUnfinishedZeros is judged by the bytes it has, and empty content counts as finished.
bool isUnfinished(std::span<const std::uint8_t> content) {
    const auto beginning = content.first(std::min(content.size(), kUnfinishedZeros));
    return !content.empty() && std::ranges::all_of(beginning, [](int byte) { return byte == 0; });
}

}  // namespace

std::optional<std::vector<std::uint8_t>> readFile(std::string_view name) {
    File file(name, FileMode::Read);
    if (!file) return std::nullopt;
    file.keepForReading();
    std::vector<std::uint8_t> content;
    // Files of /proc say 0 and still have content, so the end is found by reading.
    const std::int64_t size = file.size();
    // One byte more than the size lets the first read come up short and end the loop: for 100
    // bytes it asks for 101.
    std::size_t room = size > 0 ? static_cast<std::size_t>(size) + 1 : 65536;
    for (std::size_t length = 0;;) {
        content.resize(length + room);
        const std::size_t count = file.read(content.data() + length, room);
        length += count;
        if (count < room) {
            content.resize(length);
            if (file.failed()) return std::nullopt;
            if (!isUnfinished(content)) return content;
            setSystemError(EIO);
            return std::nullopt;
        }
        // Doubles the buffer each time: without a known size it holds 65536 bytes, then 131072,
        // then 262144.
        room = length;
    }
}

std::int64_t fileLength(std::string_view name) {
    const File file(name, FileMode::Read);
    return file ? file.size() : -1;
}

std::optional<std::vector<std::uint8_t>> readFileIfAny(std::string_view name) {
    // Where existence is in doubt, readFile() is tried, and its failure stays distinct from empty
    // content.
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
    // Inode numbers are unique only within a device, so both are compared. If either file is
    // missing, the answer is false.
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

bool hasFreeDescriptors(std::size_t count) {
    // The vector keeps each descriptor open until the return, so `count` of them are held at the
    // same time.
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
    // Replaces the six X in path itself; 4 is the length of ".tmp" behind them.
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
    // Has to be opened before its name is removed; the content then lives until the descriptor is
    // closed.
    File file(path, FileMode::Update);
    ::unlink(path.c_str());
    return file;
}

}  // namespace platform::inline oxlayer
