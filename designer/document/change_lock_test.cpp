#include "designer/document/change_lock.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QElapsedTimer>

#include "tests/support/temp_folder.h"

namespace designer {
namespace {

TEST(ChangeLock, OfAColleagueWhoIsGoneStopsNobody) {
    if (::geteuid() != 0) GTEST_SKIP() << "needs other users";
    constexpr uid_t kGone = 1, kHere = 2;
    const ox::test::TempFolder folder;
    const std::string file = folder.path() + "/definitions", lock = file + ".lock";
    for (const mode_t mode : {0777, 01777}) {  // in the second only its owner can delete a file
        ASSERT_TRUE(platform::replaceFile(file, std::string_view("a")));
        ASSERT_TRUE(platform::replaceFile(lock, std::string_view("999999\noffice\nelsewhere\n")));
        constexpr timespec kLongAgo[2] = {{1'700'000'000, 0}, {1'700'000'000, 0}};
        ::utimensat(AT_FDCWD, lock.c_str(), kLongAgo, 0);
        ASSERT_EQ(::chown(lock.c_str(), kGone, kGone), 0);
        ::chmod(folder.path().c_str(), mode);
        ASSERT_EQ(::seteuid(kHere), 0);
        QElapsedTimer time;
        time.start();
        for (int change = 0; change < 2; ++change)
            EXPECT_TRUE(ChangeLock(QString::fromStdString(file)));
        ASSERT_EQ(::seteuid(0), 0);
        EXPECT_LT(time.elapsed(), 2000);
    }
}

// They cannot make a lock file, and have to see all the same that somebody is at it.
TEST(ChangeLock, IsSeenByThoseWhoMayMakeNoFileThere) {
    const ox::test::TempFolder folder;
    const platform::File other(::open(folder.path().c_str(), O_RDONLY | O_DIRECTORY));
    ChangeLock lock(QString::fromStdString(folder.path()) + "/definitions");
    ASSERT_TRUE(lock);
    EXPECT_NE(::flock(other.handle(), LOCK_EX | LOCK_NB), 0);
    lock.unlock();
    EXPECT_EQ(::flock(other.handle(), LOCK_EX | LOCK_NB), 0);
}

}  // namespace
}  // namespace designer
