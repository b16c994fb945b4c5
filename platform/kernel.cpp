#include "platform/kernel.h"

#include <fcntl.h>
#include <grp.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <ctime>
#include <exception>
#include <map>
#include <mutex>
#include <utility>

#include "platform/files.h"
#include "platform/fork_safe.h"
#include "platform/owners.h"
#include "platform/settings_file.h"
#include "platform/system_error.h"

namespace platform::inline oxlayer {

namespace {

// Names like "Global\X" hold characters that a file name cannot.
std::string objectPath(std::string_view name) {
    const char* const folder = std::getenv("OXELREPORT_SHARED");
    std::string path = folder && *folder ? folder : "/dev/shm";
    path += "/oxel.";
    for (char c : name) path += c == '/' || c == '\\' ? '_' : c;
    return path;
}

bool lockFile(int descriptor, int operation) {
    while (::flock(descriptor, operation) != 0)
        if (errno != EINTR) return false;
    return true;
}

// Anybody may have made a file of this name, and would read what is shared or keep others waiting.
bool isUsable(const struct stat& file) {
    return S_ISREG(file.st_mode) && isTrusted(file);
}

// Of the user and of the group that the settings name.
bool giveToGroup(int descriptor, mode_t mode) {
    const auto name = layerSetting("Shared", "Group");
    if (name) {
        const ForkPause pause;
        constexpr std::size_t kOpenAtOnce = 3;
        if (!hasFreeDescriptors(kOpenAtOnce)) {
            errno = EMFILE;
            return false;
        }
        const group* const entry = ::getgrnam(name->c_str());
        if (entry && ::fchown(descriptor, static_cast<uid_t>(-1), entry->gr_gid) != 0) return false;
    }
    return ::fchmod(descriptor, mode) == 0;  // whatever the mode mask says
}

// What a user left under the name, whatever it is, must not shut out who serves all of them.
bool removeForeign(const std::string& path) {
    struct stat left {};
    return ::geteuid() == 0 && ::lstat(path.c_str(), &left) == 0 && !isTrusted(left) &&
           ::unlink(path.c_str()) == 0;
}

// Opened and created apart: the system refuses O_CREAT on another user's file in a shared folder.
int openShared(const std::string& path, int access, mode_t mode) {
    for (;;) {
        int descriptor = ::open(path.c_str(), access | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK);
        struct stat info {};
        bool usable = descriptor >= 0 && ::fstat(descriptor, &info) == 0 && isUsable(info);
        if (descriptor < 0 && errno == ENOENT) {
            descriptor = ::open(path.c_str(), access | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
            if (descriptor < 0 && errno == EEXIST) continue;
            usable = descriptor >= 0 && giveToGroup(descriptor, mode);
            // The next one would take it as it is, and shut the group out for good.
            if (descriptor >= 0 && !usable) ::unlink(path.c_str());
        }
        if (usable) return descriptor;
        const int error = descriptor < 0 ? errno : EACCES;
        if (descriptor >= 0) ::close(descriptor);
        if (removeForeign(path)) continue;
        errno = error;
        return -1;
    }
}

}  // namespace

// One per name in this process. The lock on the file keeps other processes out, the mutex the other
// threads; the file is open only while the mutex is held, so that a child process started at
// another time does not inherit the lock.
struct NamedMutex::State {
    std::string path;
    std::recursive_mutex threads;
    int depth = 0;
    int descriptor = -1;

    // Called with the mutex held, which is given up when the file cannot be locked.
    bool enter(int operation) {
        if (depth == 0) {
            // Reading is enough to lock: who may not use what it guards may not read it either.
            descriptor = openShared(path, O_RDONLY, 0640);
            if (descriptor < 0 || !lockFile(descriptor, operation)) {
                const int error = errno;
                if (descriptor >= 0) ::close(descriptor);
                descriptor = -1;
                threads.unlock();
                errno = error;
                return false;
            }
        }
        ++depth;
        return true;
    }
};

NamedMutex::NamedMutex(std::string_view name) {
    struct States {
        ForkSafe<std::mutex> guard;
        std::map<std::string, std::weak_ptr<State>> states;
    };
    auto& [guard, states] = madeOnce([] { return States(); });
    const std::string path = objectPath(name) + ".lock";
    const std::lock_guard lock(guard);
    std::weak_ptr<State>& state = states[path];
    state_ = state.lock();
    if (state_) return;
    state_ = std::make_shared<State>();
    state_->path = path;
    state = state_;
    // Made now and not when it is first taken: who serves others has it before they ask, and it is
    // not the file of the first of them.
    File(openShared(path, O_RDONLY, 0640));
}

NamedMutex::~NamedMutex() = default;

bool NamedMutex::lock() {
    state_->threads.lock();
    if (state_->enter(LOCK_EX)) return true;
    setSystemError(errno);
    return false;
}

bool NamedMutex::try_lock() {
    return state_->threads.try_lock() && state_->enter(LOCK_EX | LOCK_NB);
}

void NamedMutex::unlock() {
    // Only the holder gets past try_lock with a depth; a call without a lock changes nothing.
    if (!state_->threads.try_lock()) return;
    if (state_->depth > 0) {
        if (--state_->depth == 0) {
            ::close(state_->descriptor);
            state_->descriptor = -1;
        }
        state_->threads.unlock();
    }
    state_->threads.unlock();
}

// Every holder keeps a shared lock on the section's file: who gets an exclusive one is alone with
// it. Opening and closing happen under a mutex of their own, since changing a lock's kind is not
// one step.
SharedMemory::SharedMemory(std::string_view name, std::size_t size) : name_(name) {
    open(size);
}

SharedMemory::SharedMemory(std::string_view name) : name_(name) {
    // Not even a lock is made where nobody is: it would belong to the first who asked.
    struct stat info {};
    if (::lstat(objectPath(name_).c_str(), &info) == 0 && isUsable(info)) open(std::nullopt);
}

void SharedMemory::open(std::optional<std::size_t> size) {
    NamedMutex door(name_ + ".door");
    if (!door.lock()) return;
    const std::lock_guard guard(door, std::adopt_lock);

    const std::string path = objectPath(name_);
    descriptor_ = openShared(path, O_RDWR, 0660);
    if (descriptor_ < 0) {
        setSystemError(errno);
        return;
    }
    found_ = !lockFile(descriptor_, LOCK_EX | LOCK_NB);
    int error = 0;
    if (found_) {
        struct stat info {};
        if (::fstat(descriptor_, &info) != 0 ||
            static_cast<std::size_t>(info.st_size) < size.value_or(1))
            error = EACCES;
        length_ = static_cast<std::size_t>(info.st_size);
    } else if (!size) {
        error = ENOENT;
    } else {
        // Emptied first: a crashed holder's content must not come back. Reserved at once: a full
        // memory file system would otherwise end the process at the first write.
        if (::ftruncate(descriptor_, 0) != 0) error = errno;
        if (!error && *size > 0)
            error = ::posix_fallocate(descriptor_, 0, static_cast<off_t>(*size));
        length_ = *size;
    }
    if (!error && !lockFile(descriptor_, LOCK_SH)) error = errno;
    if (!error) {
        void* mapped = ::mmap(nullptr, length_, PROT_READ | PROT_WRITE, MAP_SHARED, descriptor_, 0);
        if (mapped == MAP_FAILED)
            error = errno;
        else
            view_ = mapped;
    }
    if (error) {
        if (!found_) ::unlink(path.c_str());
        ::close(descriptor_);
        descriptor_ = -1;
        length_ = 0;
        setSystemError(error);
    }
}

SharedMemory::~SharedMemory() {
    if (view_) ::munmap(view_, length_);
    if (descriptor_ < 0) return;
    try {
        leave();
    } catch (const std::exception&) {
        // The section stays as after a crash.
    }
    if (descriptor_ >= 0) ::close(descriptor_);
}

void SharedMemory::leave() {
    const std::string path = objectPath(name_);
    NamedMutex door(name_ + ".door");
    if (!door.lock()) return;
    const std::lock_guard guard(door, std::adopt_lock);
    if (lockFile(descriptor_, LOCK_EX | LOCK_NB)) ::unlink(path.c_str());
    ::close(std::exchange(descriptor_, -1));
}

std::uint32_t GetTickCount() {
    std::timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<std::uint32_t>(std::uint64_t(now.tv_sec) * 1000 +
                                      std::uint64_t(now.tv_nsec) / 1000000);
}

namespace {
SYSTEMTIME systemTime(const std::tm& time, std::uint16_t milliseconds) {
    const auto word = [](int value) { return static_cast<std::uint16_t>(value); };
    return {word(time.tm_year + 1900), word(time.tm_mon + 1), word(time.tm_wday),
            word(time.tm_mday),        word(time.tm_hour),    word(time.tm_min),
            word(time.tm_sec),         milliseconds};
}
}  // namespace

std::optional<std::tm> localTime(std::time_t time) {
    const ForkPause pause;  // the time zone has a lock
    ::tzset();              // and may be another one by now, which the next call does not notice
    std::tm local{};
    if (!::localtime_r(&time, &local)) return std::nullopt;
    return local;
}

SYSTEMTIME GetLocalTime() {
    std::timespec now{};
    ::clock_gettime(CLOCK_REALTIME, &now);
    return systemTime(localTime(now.tv_sec).value_or(std::tm{}),
                      static_cast<std::uint16_t>(now.tv_nsec / 1000000));
}

SYSTEMTIME utcTime(std::int64_t seconds) {
    const std::time_t time = seconds;
    const ForkPause pause;
    std::tm utc{};
    ::gmtime_r(&time, &utc);
    return systemTime(utc, 0);
}

std::optional<SYSTEMTIME> utcToLocal(const SYSTEMTIME& utc) {
    std::tm time{};
    time.tm_year = utc.wYear - 1900;
    time.tm_mon = utc.wMonth - 1;
    time.tm_mday = utc.wDay;
    time.tm_hour = utc.wHour;
    time.tm_min = utc.wMinute;
    time.tm_sec = utc.wSecond;
    const std::tm asked = time;
    const std::time_t seconds = ::timegm(&time);
    // A date that does not exist is moved to another day by timegm.
    if (utc.wYear < 1601 || time.tm_mon != asked.tm_mon || time.tm_mday != asked.tm_mday ||
        time.tm_hour != asked.tm_hour || time.tm_min != asked.tm_min || time.tm_sec != asked.tm_sec)
        return std::nullopt;
    const std::optional<std::tm> local = localTime(seconds);
    if (!local) return std::nullopt;
    return systemTime(*local, utc.wMilliseconds);
}

}  // namespace platform::inline oxlayer
