// Named objects that the processes of one machine share, and the system's clocks. The objects lie
// in /dev/shm; OXELREPORT_SHARED names another folder for processes that keep to themselves. Only
// those of the same user and of the superuser are used: a process that serves several users runs as
// the superuser, and gives them access by the group of the setting [Shared] Group.
#pragma once

#include <cstddef>
#include <cstdint>
#include <ctime>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace platform::inline oxlayer {

// A mutex by name. The thread that holds it may take it again, also through another object of the
// same name; what a process holds when it ends is free for the next one. Fits std::lock_guard where
// a mutex that cannot be had does not matter.
class NamedMutex {
  public:
    explicit NamedMutex(std::string_view name);
    ~NamedMutex();
    NamedMutex(const NamedMutex&) = delete;
    NamedMutex& operator=(const NamedMutex&) = delete;

    bool lock();  // waits without limit; false: the system refuses, do not touch what it guards
    bool try_lock();
    void unlock();

  private:
    struct State;
    std::shared_ptr<State> state_;
};

// Memory by name, zeroed when it is made. It goes with its last holder, also when that one crashes,
// so existed() says whether someone else holds it now.
class SharedMemory {
  public:
    // Creates or opens. An existing section keeps its size; a smaller one is refused.
    SharedMemory(std::string_view name, std::size_t size);
    // Opens what somebody holds, and makes nothing.
    explicit SharedMemory(std::string_view name);
    ~SharedMemory();
    SharedMemory(const SharedMemory&) = delete;
    SharedMemory& operator=(const SharedMemory&) = delete;

    void* data() const { return view_; }  // null on failure
    std::size_t size() const { return length_; }
    bool existed() const { return found_; }

  private:
    void open(std::optional<std::size_t> size);  // none: only what is there
    void leave();

    std::string name_;
    int descriptor_ = -1;
    void* view_ = nullptr;
    std::size_t length_ = 0;
    bool found_ = false;
};

std::uint32_t GetTickCount();  // ms since the machine started, the same in every process; wraps

struct SYSTEMTIME {
    std::uint16_t wYear = 0;
    std::uint16_t wMonth = 0;
    std::uint16_t wDayOfWeek = 0;  // 0 Sunday
    std::uint16_t wDay = 0;
    std::uint16_t wHour = 0;
    std::uint16_t wMinute = 0;
    std::uint16_t wSecond = 0;
    std::uint16_t wMilliseconds = 0;
};
std::optional<std::tm> localTime(std::time_t);  // none outside the calendar
SYSTEMTIME GetLocalTime();
SYSTEMTIME utcTime(std::int64_t seconds);                     // since 1970
std::optional<SYSTEMTIME> utcToLocal(const SYSTEMTIME& utc);  // none for no real date

}  // namespace platform::inline oxlayer
