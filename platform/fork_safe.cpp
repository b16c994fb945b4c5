#include "platform/fork_safe.h"

#include <pthread.h>

#include <atomic>
#include <chrono>
#include <mutex>
#include <shared_mutex>
#include <thread>

namespace platform::inline oxlayer {

// All locks there are, in a list that needs no memory.
struct ForkLocks {
    std::mutex guard;
    std::shared_mutex pauses;
    bool pausesTaken = false;
    std::atomic<bool> forking{false};
    ForkLock* first = nullptr;
    bool watching = false;

    void add(ForkLock& lock);
    void remove(ForkLock& lock);

    bool tryAll();
    void takeAll();
    void giveBackAll();
    void endFork();
    void renewAll();
};

namespace {

constinit ForkLocks locks;

}  // namespace

void ForkLocks::add(ForkLock& lock) {
    const std::lock_guard held(guard);
    if (!watching)
        watching = ::pthread_atfork([] { locks.takeAll(); }, [] { locks.endFork(); },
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
    if (!pausesTaken) pausesTaken = pauses.try_lock();
    bool all = pausesTaken;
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
    forking = true;
    guard.lock();
    while (!tryAll() && Clock::now() < end) {
        giveBackAll();
        std::this_thread::sleep_for(std::chrono::microseconds(20));
        guard.lock();
    }
}

void ForkLocks::giveBackAll() {
    if (pausesTaken) pauses.unlock();
    pausesTaken = false;
    for (ForkLock* lock = first; lock; lock = lock->next_)
        if (lock->taken_) {
            lock->taken_ = false;
            lock->giveBack();
        }
    guard.unlock();
}

void ForkLocks::endFork() {
    forking = false;
    giveBackAll();
}

void ForkLocks::renewAll() {
    forking = false;
    new (&pauses) std::shared_mutex;
    pausesTaken = false;
    for (ForkLock* lock = first; lock; lock = lock->next_) {
        lock->taken_ = false;
        lock->renew();
    }
    guard.unlock();
}

namespace {

thread_local int pausesOfThread = 0;

}  // namespace

// Threads that print all the time would leave no moment for a fork. Nobody waits long for one that
// comes: it may wait for a lock that this thread holds.
ForkPause::ForkPause() {
    constexpr int kMostTries = 20;
    if (pausesOfThread++ == 0)
        for (int tries = 0; locks.forking && tries < kMostTries; ++tries)
            std::this_thread::sleep_for(std::chrono::microseconds(100));
    locks.pauses.lock_shared();
}

ForkPause::~ForkPause() {
    --pausesOfThread;
    locks.pauses.unlock_shared();
}

void ForkLock::enlist() {
    locks.add(*this);
}

void ForkLock::strikeOff() {
    locks.remove(*this);
}

}  // namespace platform::inline oxlayer
