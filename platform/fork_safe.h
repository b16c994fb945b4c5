// Locks that a forked process can take. It has the one thread that forked: what another one held at
// that moment, nobody there would ever give back. All locks of this kind are therefore taken before
// a fork, and the new process begins with free ones.
#pragma once

#include <new>

namespace platform::inline oxlayer {

class ForkLock {
  public:
    ForkLock(const ForkLock&) = delete;
    ForkLock& operator=(const ForkLock&) = delete;

  protected:
    ForkLock();
    ~ForkLock();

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

}  // namespace platform::inline oxlayer
