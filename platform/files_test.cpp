#include "platform/files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <filesystem>
#include <string>
#include <string_view>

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
    static std::string load(const std::string& name) {
        const auto content = readFile(name);
        return content ? std::string(content->begin(), content->end()) : "(missing)";
    }
    std::size_t entries() const {
        return static_cast<std::size_t>(
            std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
    }

    const ox::test::TempFolder temp;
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
    for (const std::string& name :
         {path("forms/表示.frm"), path("FORMS\\表示.Frm"), "C:" + backslashes, codePage932})
        EXPECT_EQ(load(name), "form") << name;
    EXPECT_EQ(load(path("forms/表.frm")), "(missing)");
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
    EXPECT_EQ(load(path("Out/Invoice.pdf")), "second") << "the first in order of their bytes";
    ASSERT_TRUE(save(resolvePath(path("out/Invoice.PDF")), "third"));
    EXPECT_EQ(load(path("Out/INVOICE.PDF")), "third") << "saved where it was found";
}

TEST_F(Files, NamesInOtherLettersAreFoundInAFolderThatChanges) {
    const std::string wanted = path("LOGO.PNG");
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
    fs::create_symlink("a", path("link"));
    {
        FileReplacer abandoned(path("link"));
        ASSERT_TRUE(abandoned.write("half", 4));
        EXPECT_EQ(entries(), 2u) << "nothing that a killed process would leave";
    }
    EXPECT_EQ(load(path("a")), "old content");
    ASSERT_TRUE(save(path("link"), "new"));
    EXPECT_EQ(load(path("a")), "new");
    EXPECT_TRUE(fs::is_symlink(path("link")));
    struct stat info {};
    ::stat(path("a").c_str(), &info);
    EXPECT_EQ(info.st_mode & 07777, 0640u);
    EXPECT_EQ(entries(), 2u);
}

TEST_F(Files, AFullDiskLeavesTheOldContent) {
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
        ASSERT_TRUE(save(folderOfDescriptors + std::to_string(ends[1]), "page"));
        EXPECT_EQ(::read(ends[0], read.data(), read.size()), 4);
        EXPECT_EQ(std::string_view(read.data(), read.size()), "page");
    }
    for (const int end : ends) ::close(end);
}

TEST_F(Files, AReadOnlyFileIsNotReplaced) {
    ASSERT_TRUE(save(path("a"), "kept"));
    ::chmod(path("a").c_str(), 0444);
    EXPECT_TRUE(isReadOnly(path("a")));  // for the superuser too
    EXPECT_FALSE(save(path("a"), "lost"));
    EXPECT_EQ(GetLastError(), 5u);
    EXPECT_EQ(load(path("a")), "kept");
    ASSERT_TRUE(copyFile(path("a"), path("b")));
    EXPECT_FALSE(isReadOnly(path("b")));
}

TEST_F(Files, TemporaryFilesBelongToTheirUserAlone) {
    const std::string first = createTemporaryFile("OXPRN", folder);
    const std::string second = createTemporaryFile("OXPRN", folder);
    EXPECT_NE(first, second);
    struct stat info {};
    ASSERT_EQ(::stat(first.c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 07777, 0600u);
}

}  // namespace
}  // namespace platform::inline oxlayer
