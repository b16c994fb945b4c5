/*
 * Exercises opening, saving, locking and name lookup on real files in a temporary folder. Most
 * checks go through save() and load() of the fixture, which wrap replaceFile() and readFile(), and
 * then look at modes, owners or the number of entries left. Where a test needs another user,
 * closed standard descriptors or a killed writer, it forks: the child does the work and reports by
 * its exit code, while the parent inspects the files. The tests with other users run only as the
 * superuser and are skipped otherwise.
 */
#include "platform/files.h"

#include <fcntl.h>
#include <grp.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <thread>

#include "platform/rewriting.h"
#include "platform/types.h"
#include "tests/support/temp_folder.h"

namespace platform::inline oxlayer {
namespace {

namespace fs = std::filesystem;

class Files : public testing::Test {
  protected:
    std::string path(const std::string& name) const { return folder + "/" + name; }
    static bool save(const std::string& name, std::string_view text) {
        return replaceFile(name, {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
    }
    // Gives "(missing)" for a failure of whatever kind, so tests that care about the reason ask
    // GetLastError() next.
    static std::string load(const std::string& name) {
        const auto content = readFile(name);
        return content ? std::string(content->begin(), content->end()) : "(missing)";
    }
    // Counts the direct entries of the folder, hidden ones included, which shows whether a save
    // left a file behind.
    std::size_t entries() const {
        return static_cast<std::size_t>(
            std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
    }

    const ox::test::TempFolder temp{"/tmp"};  // where other users may enter, too
    // Must be declared after temp, since members are initialized in the order of their declaration
    // and this one asks temp for its path.
    const std::string folder = temp.path();
};

TEST_F(Files, NamesFromElsewhereFindTheirFile) {
    fs::create_directory(path("Forms"));
    ASSERT_TRUE(save(path("Forms/表示.FRM"), "form"));
    std::string backslashes = path("Forms/表示.FRM");
    for (char& c : backslashes)
        if (c == '/') c = '\\';
    // The second byte of the first character is a backslash in code page 932.
    const std::string codePage932 = path("forms\\\x95\x5C\x8E\xA6.frm");
    // One stored file is reached by other letter case, by backslashes, with a drive letter and in
    // code page 932. Taking the 0x5C inside the first character for a separator would look for a
    // folder that does not exist.
    for (const std::string& name :
         {path("forms/表示.frm"), path("FORMS\\表示.Frm"), "C:" + backslashes, codePage932})
        EXPECT_EQ(load(name), "form") << name;
    EXPECT_EQ(load(path("forms/表.frm")), "(missing)");
    // 2 means that the folder is there but not the file, 3 that the folder itself is missing.
    EXPECT_EQ(GetLastError(), 2u);
    EXPECT_EQ(load(path("other/a.frm")), "(missing)");
    EXPECT_EQ(GetLastError(), 3u);
    // A new file goes into the folder that exists and keeps its own letters.
    EXPECT_EQ(resolvePath(path("FORMS\\New.frm")), path("Forms/New.frm"));
}

TEST_F(Files, AWrittenFileHasExactlyTheNameGiven) {
    fs::create_directory(path("Out"));
    ASSERT_TRUE(replaceFile(path("out\\invoice.pdf"), "first", FileUse::Output));
    ASSERT_TRUE(replaceFile(path("OUT/INVOICE.PDF"), "second", FileUse::Output));
    EXPECT_EQ(load(path("Out/invoice.pdf")), "first");
    EXPECT_EQ(load(path("Out/INVOICE.PDF")), "second");
    // Neither stored name matches exactly, so the order of bytes decides: "I" is 0x49 and comes
    // before "i" with 0x69, which makes it INVOICE.PDF.
    EXPECT_EQ(load(path("Out/Invoice.pdf")), "second") << "the first in order of their bytes";
    // resolvePath() turns the name into that of the existing file first. Without it the save would
    // create a third file, Invoice.PDF.
    ASSERT_TRUE(save(resolvePath(path("out/Invoice.PDF")), "third"));
    EXPECT_EQ(load(path("Out/INVOICE.PDF")), "third") << "saved where it was found";
}

TEST_F(Files, NamesAreWrittenInUtf8OrCodePage932) {
    // The bytes of the last two names are valid UTF-8 as well, so validity alone cannot decide how
    // a name is to be read.
    for (const auto& [given, written] : {std::pair{"Müller", "Müller"},
                                         {"José García", "José García"},
                                         {"Größe 3×4", "Größe 3×4"},
                                         {"表示", "表示"},
                                         {"\x95\x5C\x8E\xA6", "表示"},
                                         {"\xCA\xB2\xC4\xB3-1", "ﾊｲﾄｳ-1"},
                                         {"\xC5\xBC-1", "ﾅｼ-1"}}) {
        ASSERT_TRUE(replaceFile(path(given), written, FileUse::Output));
        EXPECT_TRUE(fs::exists(path(written))) << written;
    }
}

TEST_F(Files, WhatTheHostPrintsWithoutStandardOutputStaysOutOfThem) {
    const pid_t child = ::fork();
    if (child == 0) {
        // With 0, 1 and 2 closed, the next files opened would get these numbers, as open() takes
        // the lowest free one.
        for (const int standard : {0, 1, 2}) ::close(standard);
        FileReplacer replaced(path("replaced"));
        File created(path("created"), FileMode::Create);
        // Each write must fail because the number is still closed. Exit code 1 tells that one of
        // them went through, 2 that writing or commit() failed.
        for (const int standard : {0, 1, 2})
            if (::write(standard, "noise", 5) >= 0) ::_exit(1);
        const bool written = replaced.write("text", 4) && created.write("text", 4) == 4;
        ::_exit(written && replaced.commit() ? 0 : 2);
    }
    // Differs from the status of a clean exit, so a failed waitpid() cannot pass for success.
    int status = -1;
    ::waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(load(path("replaced")), "text");
    EXPECT_EQ(load(path("created")), "text");
}

TEST_F(Files, NamesInOtherLettersAreFoundInAFolderThatChanges) {
    const std::string wanted = path("LOGO.PNG");
    // Each round looks before the file exists, after it was saved and, through the next round or
    // the last line, after it was deleted. A lookup that kept an old listing would miss the new
    // file or find the name from the round before.
    for (const char* name : {"logo.png", "Logo.png"}) {
        EXPECT_EQ(load(wanted), "(missing)");
        ASSERT_TRUE(save(path(name), name));
        EXPECT_EQ(load(wanted), name);
        ASSERT_TRUE(deleteFile(path(name)));
    }
    EXPECT_EQ(load(wanted), "(missing)");
}

TEST_F(Files, ASaveReplacesTheWholeFileOrNothing) {
    ASSERT_TRUE(save(path("a"), "old content"));
    ::chmod(path("a").c_str(), 0640);
    // The target is relative, so it means "a" in the folder of the link.
    fs::create_symlink("a", path("link"));
    {
        FileReplacer abandoned(path("link"));
        ASSERT_TRUE(abandoned.write("half", 4));
        // The two are "a" and "link": the content written so far has no name in the folder.
        EXPECT_EQ(entries(), 2u) << "nothing that a killed process would leave";
    }
    EXPECT_EQ(load(path("a")), "old content");
    // Saves through the link. The checks below tell that its target got the content and kept mode
    // 0640, and that the link is still a link.
    ASSERT_TRUE(save(path("link"), "new"));
    EXPECT_EQ(load(path("a")), "new");
    EXPECT_TRUE(fs::is_symlink(path("link")));
    struct stat info {};
    ::stat(path("a").c_str(), &info);
    EXPECT_EQ(info.st_mode & 07777, 0640u);
    EXPECT_EQ(entries(), 2u);
}

TEST_F(Files, AFullDiskLeavesTheOldContent) {
    // This device takes no byte and answers each write with ENOSPC, which arrives as system error
    // 112. It can be opened, so the failure shows at write(), and commit() has to remember it.
    FileReplacer full("/dev/full");
    ASSERT_TRUE(full);
    EXPECT_FALSE(full.write("x", 1));
    EXPECT_EQ(GetLastError(), 112u);
    EXPECT_FALSE(full.commit());
}

TEST_F(Files, APipeTakesTheContentByItsDescriptor) {
    std::array<int, 2> ends;
    ASSERT_EQ(::pipe(ends.data()), 0);
    for (const char* const folderOfDescriptors : {"/dev/fd/", "/proc/self/fd/"}) {
        std::array<char, 4> read{};
        // The name leads to the write end of the pipe. Four bytes fit into its buffer, so the save
        // ends before somebody reads, and the read below finds them waiting.
        ASSERT_TRUE(save(folderOfDescriptors + std::to_string(ends[1]), "page"));
        EXPECT_EQ(::read(ends[0], read.data(), read.size()), 4);
        EXPECT_EQ(std::string_view(read.data(), read.size()), "page");
    }
    for (const int end : ends) ::close(end);
}

TEST_F(Files, APipeIsWaitedForButNotForEver) {
    const std::string pipe = path("report.pdf");
    ASSERT_EQ(::mkfifo(pipe.c_str(), 0666), 0);
    // Without a reader the save has to give up by itself; if it waited without limit, the test
    // would hang here.
    EXPECT_FALSE(save(pipe, "nobody reads it"));
    std::string text(4, ' ');
    // Opens the pipe only after 100 ms, when the save is expected to be waiting already. The text
    // may be compared only after join(), as this thread writes to it.
    std::thread reader([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        std::ifstream(pipe).read(text.data(), 4);
    });
    EXPECT_TRUE(save(pipe, "page"));
    reader.join();
    EXPECT_EQ(text, "page");
}

// As another user of the machine, who has an account and works with the groups given.
template <typename Work>
bool succeedsAs(uid_t user, std::initializer_list<gid_t> groups, Work work) {
    const pid_t child = ::fork();
    if (child == 0) {
        ::unsetenv("TMPDIR");  // that of the superuser
        // The user comes last: after setuid() the process may no longer choose its groups.
        const bool changed = ::setgroups(groups.size(), groups.begin()) == 0 &&
                             ::setgid(*groups.begin()) == 0 && ::setuid(user) == 0;
        ::_exit(changed && work() ? 0 : 1);
    }
    int status = 1;
    ::waitpid(child, &status, 0);
    return status == 0;
}

TEST_F(Files, ColleaguesKeepAccessToWhatOneOfThemSaves) {
    if (::geteuid() != 0) GTEST_SKIP() << "needs other users";
    constexpr uid_t kDaemon = 1, kBin = 2, kNobodyKnown = 54321;  // users whom every system has
    struct Case {
        const char* what;
        uid_t owner;
        gid_t group;
        mode_t mode, folderMode;
        bool stays;  // the file itself, with its owner
    };
    // User kBin saves and is in the groups kBin and kDaemon. A new file would belong to kBin. In
    // the third case this would shut out the old owner, who is not in the group; in the fourth
    // kBin cannot hand a file to a group it is not in. The last two folders do not let kBin put a
    // file in the place of another's: one has the sticky bit, the other takes no files from it. In
    // these four the file itself must be written anew.
    constexpr Case kCases[] = {
        {"of the same group", kDaemon, kDaemon, 0660, 0777, false},
        {"for everybody", kDaemon, kDaemon, 0666, 0777, false},
        {"of an owner outside the group", kNobodyKnown, kDaemon, 0660, 0777, true},
        {"of a group that the owner alone is in", kDaemon, kNobodyKnown, 0646, 0777, true},
        {"in a folder where others' files stay", kDaemon, kDaemon, 0660, 01777, true},
        {"in a folder that takes no files", kDaemon, kDaemon, 0660, 0755, true},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.what);
        const std::string file = path("form");
        // Saved by the superuser, then given its mode and owner. The folder follows last.
        ASSERT_TRUE(save(file, "old content"));
        ::chmod(file.c_str(), c.mode);
        ASSERT_EQ(::chown(file.c_str(), c.owner, c.group), 0);
        ::chmod(folder.c_str(), c.folderMode);
        const auto saveAs = [&](std::string_view text) {
            return succeedsAs(kBin, {kBin, kDaemon}, [&] { return save(file, text); });
        };
        EXPECT_TRUE(saveAs("new"));
        EXPECT_EQ(load(file), "new");
        struct stat info {};
        ::stat(file.c_str(), &info);
        EXPECT_EQ(info.st_uid, c.stays ? c.owner : kBin);
        // With mode 0666 everybody keeps access whatever the group is, so there it may change.
        EXPECT_TRUE(info.st_gid == c.group || c.mode == 0666);
        EXPECT_EQ(info.st_mode & 07777, c.mode);

        // Made before the fork, so the child inherits the open descriptor and needs no rights to
        // the file.
        File tooLong = createNamelessFile();
        ASSERT_EQ(tooLong.write(std::string(5000, 'x').data(), 5000), 5000u);
        EXPECT_FALSE(succeedsAs(kBin, {kBin, kDaemon}, [&] {
            // The 5000 bytes exceed the limit of 4096, so rewriting has to fail. With SIGXFSZ
            // ignored the write returns an error instead of ending the process. The old content
            // must still be whole, with no second file beside it.
            const rlimit room{4096, 4096};
            ::signal(SIGXFSZ, SIG_IGN);
            return ::setrlimit(RLIMIT_FSIZE, &room) == 0 && rewriteFile(file, tooLong);
        }));
        EXPECT_EQ(load(file), "new");
        EXPECT_EQ(entries(), 1u);
        ::unlink(file.c_str());
    }
}

TEST_F(Files, NobodyElseChoosesWhatIsOverwritten) {
    if (::geteuid() != 0) GTEST_SKIP() << "needs other users";
    constexpr uid_t kDaemon = 1, kBin = 2;
    struct Case {
        const char* what;
        uid_t linkOwner, folderOwner;
        mode_t folderMode;
        bool ofFile, ofFolder;  // whether the link to one is followed
    };
    // User kBin saves through links that lead to its own notes. A link of kBin or the superuser is
    // followed. One made by kDaemon is not, except that a link to a folder is followed where
    // kDaemon also owns the folder that holds it.
    constexpr Case kCases[] = {
        {"in the folder for temporary files", kDaemon, 0, 01777, false, false},
        {"in a folder of a group", kDaemon, 0, 0775, false, false},
        {"that the owner of a shared folder made", kDaemon, kDaemon, 0777, false, true},
        {"that the owner of a folder made", kDaemon, kDaemon, 0755, false, true},
        {"of the user's own", kBin, 0, 01777, true, true},
        {"of the system's", 0, 0, 01777, true, true},
    };
    ::chmod(folder.c_str(), 0755);
    const std::string own = path("own/"), shared = path("shared/");
    fs::create_directory(own);
    ASSERT_TRUE(save(own + "notes", "notes"));
    for (const std::string& name : {own, own + "notes"})
        ASSERT_EQ(::chown(name.c_str(), kBin, kBin), 0);
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.what);
        fs::create_directory(shared);
        fs::create_symlink(own + "notes", shared + "file");
        // Relative to shared/, so it leads to own/ beside it. The other link is absolute.
        fs::create_symlink("../own", shared + "folder");
        // lchown() changes the link itself; chown() would follow it and give away the notes.
        for (const char* name : {"file", "folder"})
            ASSERT_EQ(::lchown((shared + name).c_str(), c.linkOwner, c.linkOwner), 0);
        ASSERT_EQ(::chown(shared.c_str(), c.folderOwner, 0), 0);
        ::chmod(shared.c_str(), c.folderMode);
        const auto saveAs = [&](const std::string& name) {
            return succeedsAs(kBin, {kBin}, [&] { return save(name, "report"); });
        };
        EXPECT_EQ(saveAs(shared + "file"), c.ofFile);
        EXPECT_EQ(load(own + "notes"), c.ofFile ? "report" : "notes");
        EXPECT_EQ(saveAs(shared + "folder/notes"), c.ofFolder);
        // Both saves write the same text, so "report" is found if either link was followed.
        EXPECT_EQ(load(own + "notes"), c.ofFile || c.ofFolder ? "report" : "notes");
        // Puts the first content back for the next case.
        ASSERT_TRUE(save(own + "notes", "notes"));
        fs::remove_all(shared);
    }

    // Nor does a file of theirs that waits for a report get it.
    const std::string waiting = path("waiting");
    ASSERT_TRUE(save(waiting, "nothing"));
    ASSERT_EQ(::chown(waiting.c_str(), kDaemon, kDaemon), 0);
    ::chmod(waiting.c_str(), 0666);
    ::chmod(folder.c_str(), 01777);
    const auto replace = [&] {
        return replaceFile(waiting, std::string_view("report"), FileUse::Output);
    };
    EXPECT_FALSE(succeedsAs(kBin, {kBin}, replace));
    EXPECT_EQ(load(waiting), "nothing");
    // A service may put its own in the place of what it gave to a user.
    EXPECT_TRUE(replace());
    EXPECT_EQ(load(waiting), "report");
}

TEST_F(Files, WrittenInItsPlaceAFileIsReadWhole) {
    const std::string file = path("form");
    ASSERT_TRUE(save(file, "old content"));
    std::optional<File> reader(std::in_place, file, FileMode::Read);
    // This lock makes the writer wait until the reader is closed.
    reader->keepForReading();
    // "old content" has 11 characters, read as 3 and 8. The twelfth stays zero and ends the string
    // for the comparison.
    std::array<char, 12> text{};
    ASSERT_EQ(reader->read(text.data(), 3), 3u);
    std::thread writer([&] {
        File content = createNamelessFile();
        content.write("new, and longer", 15);
        EXPECT_TRUE(rewriteFile(file, content));
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(reader->read(&text[3], 8), 8u);
    EXPECT_STREQ(text.data(), "old content");
    // Closing the reader frees its lock. It has to come before join(), or the test would wait for
    // a writer that is waiting for the reader.
    reader.reset();
    writer.join();
    EXPECT_EQ(load(file), "new, and longer");
}

TEST_F(Files, WhoIsKilledWhileWritingInItsPlaceLeavesNoHalfThatPassesForWhole) {
    // Large enough that the writer can be caught halfway.
    constexpr std::size_t kSize = 50'000'000;
    const std::string file = path("form");
    ASSERT_TRUE(save(file, std::string(kSize, 'o')));
    const pid_t writer = ::fork();
    if (writer == 0) {
        File content = createNamelessFile(folder);
        const std::string text(kSize, 'n');
        content.write(text.data(), text.size());
        ::_exit(rewriteFile(file, content) ? 0 : 1);
    }
    // Opened without a lock, as one would hold up the writer.
    const File reader(::open(file.c_str(), O_RDONLY | O_CLOEXEC));
    // Watches the byte at 5,000,000 until it is no longer the old one, or can no longer be read,
    // and kills the writer at that moment.
    char middle = 'o';
    while (middle == 'o' && ::pread(reader.handle(), &middle, 1, kSize / 10) == 1) continue;
    ::kill(writer, SIGKILL);
    ::waitpid(writer, nullptr, 0);
    const std::string left = load(file);
    // If the writer was faster than the kill, the new content is whole. Otherwise readFile() must
    // refuse the file; a mixture of both contents fails the test.
    EXPECT_TRUE(left == "(missing)" || left == std::string(kSize, 'n')) << left[0] << left.back();
}

// As office programs do for as long as they show it.
TEST_F(Files, AFileThatAnotherProgramHasLockedIsReadAtOnce) {
    const std::string file = path("table.csv");
    ASSERT_TRUE(save(file, "values"));
    const File other(file, FileMode::Update);
    // A length of 0 reaches to the end however far the file grows, so it also covers the bytes
    // beyond the content that File locks. As the lock starts at 0 and not at one of these, the
    // reader goes on at once. It belongs to the process and goes when load() closes its own
    // descriptor, so a second load() here would prove nothing.
    struct flock whole {};
    whole.l_type = F_WRLCK;
    ASSERT_EQ(::fcntl(other.handle(), F_SETLK, &whole), 0);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(load(file), "values");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
}

TEST_F(Files, ANameMeansTheFolderOfTheCall) {
    const fs::path before = fs::current_path();
    fs::create_directory(path("other"));
    fs::current_path(folder);
    // The relative name has to be bound to the folder of this moment; the process moves elsewhere
    // before commit().
    FileReplacer file("report");
    fs::current_path(path("other"));
    EXPECT_TRUE(file.write("page", 4) && file.commit());
    // The working folder belongs to the whole process, so the tests that follow need it back.
    fs::current_path(before);
    EXPECT_EQ(load(path("report")), "page");
}

TEST_F(Files, AccessListsStayWithTheirFile) {
    // The owner and user 1 may write, the group nothing: version, then tag, permissions and id of
    // each entry.
    constexpr char kList[] =
        "\2\0\0\0"
        "\1\0\6\0\377\377\377\377"
        "\2\0\6\0\1\0\0\0"
        "\4\0\0\0\377\377\377\377"
        "\20\0\6\0\377\377\377\377"
        "\40\0\0\0\377\377\377\377";
    // Leaves out the zero that ends the literal: 4 bytes of version and five entries of 8 make 44.
    constexpr std::size_t kSize = sizeof kList - 1;
    const auto give = [&](const std::string& name, const char* attribute) {
        return ::setxattr(name.c_str(), attribute, kList, kSize, 0) == 0;
    };
    const auto listOf = [&](const std::string& name) {
        std::array<char, 100> list;
        const ssize_t size =
            ::getxattr(name.c_str(), "system.posix_acl_access", list.data(), list.size());
        // A missing list makes getxattr() return -1, which becomes an empty string.
        return std::string(list.data(), static_cast<std::size_t>(std::max<ssize_t>(size, 0)));
    };
    ASSERT_TRUE(save(path("without"), "old"));
    ASSERT_TRUE(save(path("with"), "old"));
    // The folder gets its default list only after both files exist, so "without" starts with none.
    // New files in the folder inherit that list, also one that is to replace "without", and the
    // save must not let it through.
    if (!give(path("with"), "system.posix_acl_access") || !give(folder, "system.posix_acl_default"))
        GTEST_SKIP() << "the file system has no lists";
    // 0 if the attribute was set, -1 where the file system has none. Reading the empty value gives
    // the same two numbers, so the comparison below holds either way.
    const int flag = ::setxattr(path("with").c_str(), "user.flag", "", 0, 0);
    for (const char* const name : {"with", "without", "new"}) ASSERT_TRUE(save(path(name), "new"));
    EXPECT_EQ(::getxattr(path("with").c_str(), "user.flag", nullptr, 0), flag);
    EXPECT_EQ(listOf(path("with")), std::string(kList, kSize));
    EXPECT_EQ(listOf(path("without")), "");
    EXPECT_EQ(listOf(path("new")), std::string(kList, kSize)) << "that of its folder";
}

TEST_F(Files, AReadOnlyFileIsNotReplaced) {
    ASSERT_TRUE(save(path("a"), "kept"));
    ::chmod(path("a").c_str(), 0444);
    EXPECT_TRUE(isReadOnly(path("a")));  // for the superuser too
    // The superuser could write the file in spite of its mode, so the refusal has to come from the
    // check of the mode. Error 5 is that of denied access.
    EXPECT_FALSE(save(path("a"), "lost"));
    EXPECT_EQ(GetLastError(), 5u);
    EXPECT_EQ(load(path("a")), "kept");
    ASSERT_TRUE(copyFile(path("a"), path("b")));
    // The copy does not take over mode 0444, or its owner could not change it.
    EXPECT_FALSE(isReadOnly(path("b")));
}

TEST_F(Files, TemporaryFilesBelongToTheirUserAlone) {
    const std::string first = createTemporaryFile("OXPRN", folder);
    // The same prefix twice: the part in between has to keep the names apart.
    const std::string second = createTemporaryFile("OXPRN", folder);
    EXPECT_NE(first, second);
    struct stat info {};
    ASSERT_EQ(::stat(first.c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 07777, 0600u);
}

}  // namespace
}  // namespace platform::inline oxlayer
