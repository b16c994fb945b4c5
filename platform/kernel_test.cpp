/*
 * Exercises the named mutex, the shared memory and the conversion of UTC to local time with real
 * threads, forked processes and files in the shared folder. Object names carry the number of the
 * process that builds them, so that test runs side by side do not meet; a forked child uses the
 * name built before the fork. Children end by _exit, which runs no destructors, and so stand for
 * holders that crash. The test with other users changes the effective user and needs the
 * superuser.
 */
#include "platform/kernel.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <mutex>
#include <string>
#include <thread>

namespace platform::inline oxlayer {
namespace {

std::string ownName(const char* what) {
    return what + std::to_string(::getpid());
}

// Runs the body in a process of its own that ends without any clean-up.
template <typename Body>
int inChild(Body&& body) {
    const pid_t child = ::fork();
    if (child == 0) ::_exit(body());
    int status = -1;
    ::waitpid(child, &status, 0);
    return WEXITSTATUS(status);
}

TEST(NamedMutex, KeepsOthersOutAndComesBackFromADeadHolder) {
    const std::string name = ownName("mutex");
    // Nothing unlocks here: the lock goes because the system closes the descriptors of a process
    // that ended. The 7 shows that the child got past lock().
    EXPECT_EQ(inChild([&] {
                  (new NamedMutex(name))->lock();
                  return 7;
              }),
              7);
    NamedMutex mutex(name);
    ASSERT_TRUE(mutex.try_lock());
    const auto takenByOther = [&] {
        bool taken = true;
        // Has to be another thread: the mutex is recursive and would let this one in again.
        std::thread([&] {
            NamedMutex other(name);
            taken = other.try_lock();
            if (taken) other.unlock();
        }).join();
        return taken;
    };
    EXPECT_FALSE(takenByOther());
    // Shares its state with the first object, so the depth goes from 1 to 2 and back to 1, and the
    // file stays locked.
    NamedMutex again(name);
    EXPECT_TRUE(again.lock());  // the same thread
    again.unlock();
    EXPECT_FALSE(takenByOther());
    mutex.unlock();
    mutex.unlock();  // one too many changes nothing
    EXPECT_TRUE(takenByOther());
}

TEST(NamedMutex, CountsRightAcrossProcesses) {
    const std::string name = ownName("count");
    SharedMemory memory(name, sizeof(long));
    ASSERT_TRUE(memory.data());
    volatile long& count = *static_cast<long*>(memory.data());
    const auto work = [&] {
        NamedMutex mutex(name);
        for (int i = 0; i < 5000; ++i) {
            const std::lock_guard lock(mutex);
            count = count + 1;
        }
        return 0;
    };
    // Each worker makes its mutex after the fork, so the child opens the lock file itself; an
    // inherited descriptor would share the parent's lock and keep nobody out.
    const pid_t child = ::fork();
    if (child == 0) ::_exit(work());
    std::thread thread(work);
    work();
    thread.join();
    ::waitpid(child, nullptr, 0);
    // Three workers, the child, the thread and this one, add 5000 each; an unguarded read and
    // write would lose some.
    EXPECT_EQ(count, 15000);
}

TEST(SharedMemory, LivesAsLongAsSomeoneHoldsIt) {
    const std::string name = ownName("Global\\section");
    {
        SharedMemory first(name, 100);
        ASSERT_TRUE(first.data());
        EXPECT_FALSE(first.existed());
        std::strcpy(static_cast<char*>(first.data()), "hello");
        // 28 is less than the 100 there are, so this opens the section as it is.
        SharedMemory second(name, 28);
        ASSERT_TRUE(second.data());
        EXPECT_TRUE(second.existed());
        EXPECT_STREQ(static_cast<char*>(second.data()), "hello");
        EXPECT_EQ(SharedMemory(name, 101).data(), nullptr);  // claims more than there is
    }
    // A holder that crashes leaves its file; nobody serves it, so it counts as new.
    inChild([&] {
        auto* lost = new SharedMemory(name, 100);
        std::strcpy(static_cast<char*>(lost->data()), "stale");
        return 0;
    });
    // Gets the exclusive lock, as the dead child holds none, and empties the file before it
    // reserves 100 zero bytes.
    SharedMemory fresh(name, 100);
    EXPECT_FALSE(fresh.existed());
    EXPECT_STREQ(static_cast<char*>(fresh.data()), "");
}

TEST(SharedMemory, OfAnotherUserIsNotUsed) {
    if (::geteuid() != 0) GTEST_SKIP() << "needs other users";
    // OXELREPORT_SHARED must be set for this test; the default folder is not tried here.
    const std::string name = ownName("foreign"),
                      file = std::getenv("OXELREPORT_SHARED") + ("/oxel." + name);
    const SharedMemory made(name, 100);
    ASSERT_TRUE(made.data());
    EXPECT_TRUE(SharedMemory(name).existed());
    NamedMutex mutex(name);
    const auto giveAway = [&] {
        for (const char* kind : {"", ".lock"}) ASSERT_EQ(::chown((file + kind).c_str(), 1, 1), 0);
    };
    giveAway();
    EXPECT_EQ(SharedMemory(name).data(), nullptr);
    // User 2 neither owns the files nor may remove them, so both calls have to fail.
    ASSERT_EQ(::seteuid(2), 0);
    EXPECT_EQ(SharedMemory(name, 100).data(), nullptr);
    EXPECT_FALSE(mutex.lock());
    ASSERT_EQ(::seteuid(0), 0);
    // The superuser serves all, whatever they left there.
    const SharedMemory served(name, 100);
    EXPECT_TRUE(served.data());
    EXPECT_FALSE(served.existed());
    ASSERT_TRUE(mutex.lock());
    mutex.unlock();
    // One that would wait for its writer.
    const std::string pipe = file + ".pipe.lock";
    // Belongs to the superuser and is therefore not cleared away, but refused for not being a
    // regular file.
    ASSERT_EQ(::mkfifo(pipe.c_str(), 0666), 0);
    EXPECT_FALSE(NamedMutex(name + ".pipe").lock());
    ::unlink(pipe.c_str());
}

TEST(Clock, TurnsUtcIntoLocalTime) {
    ::setenv("TZ", "JST-9", 1);
    // The third field is the day of the week and is not read. 15:30 on 28 February plus 9 hours is
    // 0:30 on the 29th, a Thursday, hence 4.
    const auto local = utcToLocal({2024, 2, 0, 28, 15, 30, 5, 7});
    ::setenv("TZ", "UTC0", 1);  // a server changes it for each of its users
    const auto elsewhere = utcToLocal({2024, 2, 0, 28, 15, 30, 5, 7});
    ::unsetenv("TZ");
    ASSERT_TRUE(local && elsewhere);
    EXPECT_EQ(elsewhere->wHour, 15);
    EXPECT_EQ(local->wDay, 29);
    EXPECT_EQ(local->wHour, 0);
    EXPECT_EQ(local->wDayOfWeek, 4);
    // timegm makes 1 March of it, and the changed month gives it away.
    EXPECT_FALSE(utcToLocal({2023, 2, 0, 29, 0, 0, 0, 0}));
    EXPECT_FALSE(utcToLocal({}));
}

}  // namespace
}  // namespace platform::inline oxlayer
