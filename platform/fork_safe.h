// Locks that a forked process can take. It has the one thread that forked: what another one held at
// that moment, nobody there would ever give back. All locks of this kind are therefore taken before
// a fork, and the new process begins with free ones.
#pragma once

#include <atomic>
#include <mutex>
#include <new>
#include <type_traits>

namespace platform::inline oxlayer {

class ForkLock {
  public:
    ForkLock(const ForkLock&) = delete;
    ForkLock& operator=(const ForkLock&) = delete;

  protected:
    ForkLock() = default;
    ~ForkLock() = default;
    // For the constructor and the destructor of the whole lock: another thread may fork at once.
    void enlist();
    void strikeOff();

  private:
    friend struct ForkLocks;
    virtual bool take() = 0;
    virtual void giveBack() = 0;
    virtual void renew() = 0;

    ForkLock* previous_ = nullptr;
    ForkLock* next_ = nullptr;
    bool taken_ = false;
};

// For mutexes of objects that threads share, and that are held for moments only.
template <typename Mutex>
class ForkSafe final : public ForkLock {
  public:
    ForkSafe() { enlist(); }
    ~ForkSafe() { strikeOff(); }
    void lock() { mutex_.lock(); }
    bool try_lock() { return mutex_.try_lock(); }
    void unlock() { mutex_.unlock(); }
    void lock_shared() { mutex_.lock_shared(); }
    void unlock_shared() { mutex_.unlock_shared(); }

  private:
    bool take() override { return mutex_.try_lock(); }
    void giveBack() override { mutex_.unlock(); }
    void renew() override { new (&mutex_) Mutex; }  // some know their holder by its thread

    Mutex mutex_;
};

// While one lives no process is forked, for a second at most: for what the new process could
// neither find done nor do again, as is the loading of a library, and for libraries with locks of
// their own. A thread may have several.
class ForkPause {
  public:
    ForkPause();
    ~ForkPause();
    ForkPause(const ForkPause&) = delete;
    ForkPause& operator=(const ForkPause&) = delete;
};

// As std::call_once with its flag. A forked process finds it done or not begun.
class ForkSafeOnce {
  public:
    template <typename Call>
    void operator()(Call&& call) {
        if (done_.load(std::memory_order_acquire)) return;
        const ForkPause pause;
        std::call_once(flag_, [&] {
            call();
            done_.store(true, std::memory_order_release);
        });
    }

  private:
    std::atomic<bool> done_{false};
    std::once_flag flag_;
};

// What make() gives at the first call, in place of a static variable of a function: the same holds
// for it. It is never destroyed, as other threads may still work while the process ends.
template <typename Make>
auto& madeOnce(Make make) {
    using Value = std::remove_const_t<std::invoke_result_t<Make>>;
    static_assert(std::is_empty_v<Make>, "functions of one type would share the value");
    static constinit ForkSafeOnce once;
    static constinit Value* value = nullptr;
    once([&] { value = new Value(make()); });
    return *value;
}

}  // namespace platform::inline oxlayer
