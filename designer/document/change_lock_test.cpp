/*
 * Checks ChangeLock between real users of the system, once against a mark that its owner left
 * behind and once with several processes that write the same file. Both tests change the user they
 * run as, so they need the superuser and are skipped for anybody else. Each repeats its check with
 * different rights on the folder, because these decide who may make, replace or delete files
 * beside the shared one.
 */
#include "designer/document/change_lock.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QElapsedTimer>
#include <vector>

#include "tests/support/temp_folder.h"

namespace designer {
namespace {

constexpr char kForAllUsers[] = "/tmp";  // a TMPDIR may be for its owner alone

TEST(ChangeLock, OfAColleagueWhoIsGoneStopsNobody) {
    if (::geteuid() != 0) GTEST_SKIP() << "needs other users";
    constexpr uid_t kGone = 1, kHere = 2;
    const ox::test::TempFolder folder(kForAllUsers);
    const std::string file = folder.path() + "/definitions", lock = file + ".lock";
    for (const mode_t mode : {0777, 01777}) {  // in the second only its owner can delete a file
        ASSERT_TRUE(platform::replaceFile(file, std::string_view("a")));
        ASSERT_TRUE(platform::replaceFile(lock, std::string_view("999999\noffice\nelsewhere\n")));
        // Gives the mark an access and modification time far in the past, since one just written
        // would look like that of a colleague still at work.
        constexpr timespec kLongAgo[2] = {{1'700'000'000, 0}, {1'700'000'000, 0}};
        ::utimensat(AT_FDCWD, lock.c_str(), kLongAgo, 0);
        ASSERT_EQ(::chown(lock.c_str(), kGone, kGone), 0);
        ::chmod(folder.path().c_str(), mode);
        // Only the effective user changes, so the superuser can be taken back below; the next
        // round needs that for its chown.
        ASSERT_EQ(::seteuid(kHere), 0);
        QElapsedTimer time;
        time.start();
        // The lock is a temporary that ends with its statement, so the second pass has to get it
        // anew. Both together must stay below 2000 ms.
        for (int change = 0; change < 2; ++change)
            EXPECT_TRUE(ChangeLock(QString::fromStdString(file)));
        ASSERT_EQ(::seteuid(0), 0);
        EXPECT_LT(time.elapsed(), 2000);
    }
}

// The owner of the folder puts a new file in the place of the old one, the others can only write
// the one that is there.
TEST(ChangeLock, ColleaguesWithDifferentRightsLoseNoEntry) {
    if (::geteuid() != 0) GTEST_SKIP() << "needs other users";
    // User 2 comes twice, so two processes with equal rights compete as well as those with
    // different ones.
    constexpr uid_t kUsers[] = {1, 2, 2, 3};
    constexpr int kEntries = 30;
    const ox::test::TempFolder folder(kForAllUsers);
    const std::string file = folder.path() + "/definitions";
    // With 0777 everybody may make files in the folder. With 0755 only user 1, its owner, may, and
    // the others depend on the 0666 of the file itself.
    for (const mode_t mode : {0777, 0755}) {
        ASSERT_TRUE(platform::replaceFile(file, std::string_view()));
        ::chmod(file.c_str(), 0666);
        ASSERT_EQ(::chown(folder.path().c_str(), kUsers[0], 0), 0);
        ::chmod(folder.path().c_str(), mode);
        const auto addEntries = [&] {
            for (int i = 0; i < kEntries; ++i) {
                // Held until the end of the pass, over reading and writing. Without it two
                // children could read the same content and one 'x' would be lost.
                const ChangeLock lock(QString::fromStdString(file));
                auto content = lock ? platform::readFile(file) : std::nullopt;
                if (!content) return false;
                content->push_back('x');
                if (!platform::replaceFile(file, *content, platform::FileUse::Output)) return false;
            }
            return true;
        };
        std::vector<pid_t> children;
        for (const uid_t user : kUsers) {
            children.push_back(::fork());
            if (children.back() == 0) {
                ::unsetenv("TMPDIR");  // that of the superuser
                ::_exit(::setgid(user) == 0 && ::setuid(user) == 0 && addEntries() ? 0 : 1);
            }
        }
        for (const pid_t child : children) {
            int status = 1;
            ::waitpid(child, &status, 0);
            EXPECT_EQ(status, 0);
        }
        // One byte for each entry: 30 entries of 4 processes give 120. Anything less means that
        // one overwrote another's.
        EXPECT_EQ(platform::fileLength(file), kEntries * std::ssize(kUsers));
        EXPECT_FALSE(platform::fileExists(file + ".lock"));
        ::unlink(file.c_str());
    }
}

}  // namespace
}  // namespace designer
