#include "platform/fork_safe.h"

#include <pthread.h>

#include <chrono>
#include <mutex>
#include <thread>

namespace platform::inline oxlayer {

// All locks there are, in a list that needs no memory.
struct ForkLocks {
    std::mutex guard;
    ForkLock* first = nullptr;
    bool watching = false;

    void add(ForkLock& lock);
    void remove(ForkLock& lock);

    bool tryAll();
    void takeAll();
    void giveBackAll();
    void renewAll();
};

namespace {

constinit ForkLocks locks;

}  // namespace

void ForkLocks::add(ForkLock& lock) {
    const std::lock_guard held(guard);
    if (!watching)
        watching = ::pthread_atfork([] { locks.takeAll(); }, [] { locks.giveBackAll(); },
                                    [] { locks.renewAll(); }) == 0;
    lock.next_ = first;
    if (first) first->previous_ = &lock;
    first = &lock;
}

void ForkLocks::remove(ForkLock& lock) {
    const std::lock_guard held(guard);
    (lock.previous_ ? lock.previous_->next_ : first) = lock.next_;
    if (lock.next_) lock.next_->previous_ = lock.previous_;
}

bool ForkLocks::tryAll() {
    bool all = true;
    for (ForkLock* lock = first; lock; lock = lock->next_) {
        if (!lock->taken_) lock->taken_ = lock->take();
        all = all && lock->taken_;
    }
    return all;
}

// Threads take locks in orders of their own, and make new ones while they hold others: whoever
// waited for one here with the rest in hand would stop them for ever.
void ForkLocks::takeAll() {
    using Clock = std::chrono::steady_clock;
    // Whoever forks out of a call of this layer holds some of them itself.
    constexpr std::chrono::seconds kLongest{1};
    const auto end = Clock::now() + kLongest;
    guard.lock();
    while (!tryAll() && Clock::now() < end) {
        giveBackAll();
        std::this_thread::sleep_for(std::chrono::microseconds(20));
        guard.lock();
    }
}

void ForkLocks::giveBackAll() {
    for (ForkLock* lock = first; lock; lock = lock->next_)
        if (lock->taken_) {
            lock->taken_ = false;
            lock->giveBack();
        }
    guard.unlock();
}

void ForkLocks::renewAll() {
    for (ForkLock* lock = first; lock; lock = lock->next_) {
        lock->taken_ = false;
        lock->renew();
    }
    guard.unlock();
}

ForkLock::ForkLock() {
    locks.add(*this);
}

ForkLock::~ForkLock() {
    locks.remove(*this);
}

}  // namespace platform::inline oxlayer
