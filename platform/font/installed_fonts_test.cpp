/*
 * Takes one list of fonts through its life in a temporary folder: made by fontconfig, read back
 * from the cache file, outdated by a second font, moved and damaged on disk. Each step works on
 * the files that the earlier ones left, so their order matters.
 */
#include "platform/font/installed_fonts.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <fstream>

#include "tests/support/temp_folder.h"

namespace platform::inline oxlayer {
namespace {

namespace fs = std::filesystem;

TEST(InstalledFonts, AreTheSameFromTheCacheUntilOneComes) {
    const ox::test::TempFolder temp;
    const std::string folder = temp.path();
    // Made before the variables change, so it knows the machine's own fonts, from which copy()
    // takes its files.
    const InstalledFonts all;
    const auto copy = [&](const char16_t* key) {
        const FontFamily* const family = all.find(key);
        ASSERT_TRUE(family);
        const fs::path file = family->members.front().path;
        fs::copy_file(file, fs::path(folder) / "fonts" / file.filename());
        // As in system images where all files have the same time, and fontconfig's cache is made
        // with them.
        fs::last_write_time(folder + "/fonts", fs::file_time_type());
        // The folder's time is the same after each copy, so a cache left from the last one would
        // pass as up to date.
        fs::remove_all(folder + "/cache");
    };

    fs::create_directory(folder + "/fonts");
    fs::create_directory(folder + "/settings");  // a folder that nothing else changes
    std::ofstream(folder + "/settings/fonts.conf")
        << "<fontconfig><dir>" << folder << "/fonts</dir><dir>" << folder
        << "/later</dir><cachedir>" << folder << "/cache</cachedir></fontconfig>";
    ::setenv("FONTCONFIG_FILE", (folder + "/settings/fonts.conf").c_str(), 1);
    ::setenv("XDG_CACHE_HOME", folder.c_str(), 1);
    copy(u"ipagothic");
    const std::vector<FontFamily> one = InstalledFonts().families();
    ASSERT_EQ(one.size(), 1U);
    EXPECT_TRUE(fs::exists(folder + "/oxelreport/fonts"));
    EXPECT_EQ(InstalledFonts().families(), one);
    const InstalledFonts again;
    // Wide letters, the space and half-width kana all fold away: U+FF7A becomes コ, and the sign
    // U+FF9E after it adds 1, which gives ゴ.
    const FontFamily* const found = again.find(fontNameKey(u"ＩＰＡ ｺﾞｼｯｸ"));
    ASSERT_TRUE(found);
    EXPECT_EQ(*found, one.front());
    // The time of reading is left out of the edition, so reading the fonts again does not change
    // it.
    const std::string edition = InstalledFonts().edition();
    EXPECT_EQ(InstalledFonts().edition(), edition);
    copy(u"ipamincho");
    EXPECT_TRUE(InstalledFonts().find(u"ipamincho"));
    EXPECT_NE(InstalledFonts().edition(), edition);
    fs::rename(folder + "/fonts", folder + "/later");
    const std::vector<FontFamily> moved = InstalledFonts().families();
    ASSERT_EQ(moved.size(), 2U);
    EXPECT_TRUE(moved[0].members.front().path.starts_with(folder + "/later/"));

    // What a loss of power leaves, zeros in the middle of the list, and one wrong letter anywhere.
    const auto size = static_cast<std::streamoff>(fs::file_size(folder + "/oxelreport/fonts"));
    // At most 50 places however long the file is; the 1 keeps the step above zero for a short one.
    for (std::streamoff place = 0; place < size; place += 1 + size / 50)
        for (const std::string& damage : {std::string(8, '\0'), std::string("F")}) {
            std::fstream kept(folder + "/oxelreport/fonts", std::ios::in | std::ios::out);
            kept.seekp(place).write(damage.data(), static_cast<std::streamsize>(damage.size()));
            kept.close();
            // A list that is turned down is read anew and written back, so the next damage meets a
            // whole file.
            EXPECT_EQ(InstalledFonts().families(), moved) << place;
        }
    ::unsetenv("FONTCONFIG_FILE");
    ::unsetenv("XDG_CACHE_HOME");
}

}  // namespace
}  // namespace platform::inline oxlayer
