/*
 * Tests reading and writing of registry values against real files. The fixture points
 * OXELREPORT_SETTINGS to a file in a temporary folder; the test of ownership uses XDG_CONFIG_HOME
 * instead. Tests that need other accounts run only as the superuser, and change to such an account
 * in a forked process, since the change cannot be taken back.
 */
#include "platform/registry.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "platform/account.h"
#include "platform/files.h"
#include "tests/support/temp_folder.h"
namespace platform::inline oxlayer {
namespace {

constexpr char kService[] = "Software\\Oxel\\OxrSvc";

class Registry : public testing::Test {
  protected:
    Registry() { ::setenv("OXELREPORT_SETTINGS", path.c_str(), 1); }
    ~Registry() override { ::unsetenv("OXELREPORT_SETTINGS"); }
    std::string text() const {
        std::ostringstream all;
        all << std::ifstream(path).rdbuf();
        return all.str();
    }

    // Declared before path, which is built from it. The folder "new" does not exist at first, so
    // the first write has to make it.
    const ox::test::TempFolder temp;
    const std::string path = temp.path() + "/new/settings.ini";
};

TEST_F(Registry, ValuesAreWrittenBesideWhatPeopleWroteThemselves) {
    EXPECT_FALSE(registryValue(HKEY_LOCAL_MACHINE, kService, "MemSize"));
    ASSERT_TRUE(setRegistryValue(HKEY_LOCAL_MACHINE, kService, "MemSize", "4"));
    // Replaces the file with one as typed by hand: other case, spaces around the sign, no newline
    // at the end.
    std::ofstream(path) << "# Ours\n[HKEY_LOCAL_MACHINE\\software\\oxel\\oxrsvc]\nmemsize = 4\n\n"
                           "[Printing]\nFolder=/srv/pdf";
    EXPECT_EQ(registryValue(HKEY_LOCAL_MACHINE, kService, "MemSize"), "4");
    ASSERT_TRUE(setRegistryValue(HKEY_LOCAL_MACHINE, kService, "MemSize", "16"));
    ASSERT_TRUE(setRegistryValue(HKEY_LOCAL_MACHINE, kService, "MaxRdfNum", "50"));
    // The changed value keeps its place but takes the spelling of the call; the new one follows it
    // in the same section, ahead of the blank line. The comment and the other section stay.
    EXPECT_EQ(text(),
              "# Ours\n[HKEY_LOCAL_MACHINE\\software\\oxel\\oxrsvc]\nMemSize=16\nMaxRdfNum=50\n\n"
              "[Printing]\nFolder=/srv/pdf\n");
    EXPECT_EQ(registryValue(HKEY_LOCAL_MACHINE, kService, "maxrdfnum"), "50");
    EXPECT_FALSE(registryValue(HKEY_CURRENT_USER, kService, "MemSize"));
}

TEST_F(Registry, WaitsForWhoeverWritesTheFileInItsPlace) {
    ASSERT_TRUE(setRegistryValue(HKEY_CURRENT_USER, kService, "MemSize", "4"));
    const std::string all = text();
    File file(path, FileMode::Update);
    file.keepForWriting();
    // The file is empty while the writer sleeps, so a reader that did not wait would find no
    // value.
    ASSERT_EQ(::ftruncate(file.handle(), 0), 0);
    std::thread writer([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        file.write(all.data(), all.size());
        file.close();
    });
    EXPECT_EQ(registryValue(HKEY_CURRENT_USER, kService, "MemSize"), "4");
    writer.join();
}

// As containers make it for a file that is not there.
TEST_F(Registry, AFolderInPlaceOfTheFileHasNoValues) {
    // Makes a folder with the very name of the settings file.
    std::filesystem::create_directories(path);
    EXPECT_FALSE(registryValue(HKEY_LOCAL_MACHINE, kService, "MemSize"));
}

TEST_F(Registry, AValueCannotBringLinesOfItsOwn) {
    // The line break would otherwise start a section of its own. The refusal comes before the file
    // is made.
    EXPECT_FALSE(setRegistryValue(HKEY_CURRENT_USER, "A", "B", "1\n[Printing]"));
    EXPECT_FALSE(std::filesystem::exists(path));
}

// Whoever can write settings chooses programs that are run.
TEST_F(Registry, TakesNothingFromOtherUsers) {
    if (::geteuid() != 0) GTEST_SKIP() << "needs other users";
    ::unsetenv("OXELREPORT_SETTINGS");
    ::setenv("XDG_CONFIG_HOME", temp.path().c_str(), 1);
    const auto memory = [] { return registryValue(HKEY_LOCAL_MACHINE, kService, "MemSize"); };
    const std::string folder = temp.path() + "/oxelreport", file = folder + "/settings.ini";
    // Owners of the folder and of the file, and whether the settings count: one foreign owner of
    // either is enough to refuse them.
    for (const auto& [folderOwner, fileOwner, isTaken] :
         {std::tuple{0u, 0u, true}, {0u, 1u, false}, {1u, 0u, false}}) {
        ASSERT_TRUE(setRegistryValue(HKEY_LOCAL_MACHINE, kService, "MemSize", "4"));
        ASSERT_EQ(::chown(folder.c_str(), folderOwner, 0), 0);
        ASSERT_EQ(::chown(file.c_str(), fileOwner, 0), 0);
        std::ofstream(file, std::ios::app) << "\n";  // looked at again
        EXPECT_EQ(memory().has_value(), isTaken);
        // Writing has to follow the same verdict as reading.
        EXPECT_EQ(setRegistryValue(HKEY_CURRENT_USER, "A", "B", "1"), isTaken);
        // The next round starts with a folder and file made anew by the superuser.
        std::filesystem::remove_all(folder);
    }
    ::unsetenv("XDG_CONFIG_HOME");

    // Without HOME and without an account there is no home folder, hence neither a value to read
    // nor a file to write. The child reports through its exit status and leaves by _exit(), so it
    // does not run the rest of the tests.
    const pid_t service = ::fork();
    if (service == 0) {
        ::unsetenv("HOME");
        constexpr uid_t kWithoutAccount = 54321;
        ::_exit(::setuid(kWithoutAccount) == 0 && homeFolder().empty() && !memory() &&
                        !setRegistryValue(HKEY_CURRENT_USER, "A", "B", "1")
                    ? 0
                    : 1);
    }
    int status = 1;
    ::waitpid(service, &status, 0);
    EXPECT_EQ(status, 0);
}

// As an administrator's file that holds names of printers, or one that a user's installation left
// with the superuser.
TEST_F(Registry, AFileThatThisAccountMayNotReadCountsAsAbsentAndIsTold) {
    if (::geteuid() != 0) GTEST_SKIP() << "needs other users";
    ASSERT_TRUE(setRegistryValue(HKEY_LOCAL_MACHINE, kService, "MemSize", "4"));
    ASSERT_TRUE(registryValue(HKEY_LOCAL_MACHINE, kService, "MemSize"));
    // Opens the way to the inner folder for the other account, so that only the modes set below
    // decide.
    ASSERT_EQ(::chmod(temp.path().c_str(), 0755), 0);
    const std::string folder = temp.path() + "/new";
    // First a file that cannot be read in an open folder, then a readable file in a folder that
    // cannot be entered.
    for (const auto& [folderMode, fileMode] : {std::pair{0755u, 0600u}, {0700u, 0644u}}) {
        ASSERT_EQ(::chmod(folder.c_str(), folderMode), 0);
        ASSERT_EQ(::chmod(path.c_str(), fileMode), 0);
        // Begins before the fork, so that the child's messages are caught as well.
        testing::internal::CaptureStderr();
        const pid_t other = ::fork();
        if (other == 0) {
            bool isAbsent = ::setuid(54321) == 0;
            // Three looks, yet the text expected below holds the message once: it must not be
            // repeated by each reading.
            for (int look = 0; look < 3; ++look)
                isAbsent &= !registryValue(HKEY_LOCAL_MACHINE, kService, "MemSize");
            ::_exit(isAbsent ? 0 : 1);
        }
        int status = 1;
        ::waitpid(other, &status, 0);
        EXPECT_EQ(status, 0);
        EXPECT_EQ(testing::internal::GetCapturedStderr(),
                  path + " is not used: this account may not read it.\n");
    }
}

}  // namespace
}  // namespace platform::inline oxlayer
