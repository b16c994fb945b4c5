/*
 * Checks that the font list comes out the same however it was obtained: made anew, read from the
 * cache file, with that file damaged, or with no place to keep one. The second test takes the font
 * files away between two looks and expects the later list to match one made without the cache
 * file. Both steer the code through environment variables, set before the calls that should see
 * them, and compare lists by the tuples of facts().
 */
#include "platform/font/listed_fonts.h"

#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <tuple>

#include "platform/font/font_catalog.h"
#include "platform/font/installed_fonts.h"
#include "tests/support/temp_folder.h"

namespace platform::inline oxlayer {
namespace {

namespace fs = std::filesystem;

auto facts() {
    std::vector<std::tuple<std::string, int, int, int, int, std::uint32_t, bool>> facts;
    for (const auto& [font, metrics, type, measured] : listedFonts())
        facts.emplace_back(font.lfFaceName, font.lfHeight, font.lfCharSet, font.lfPitchAndFamily,
                           metrics.tmMaxCharWidth, type, measured);
    return facts;
}

TEST(ListedFonts, AreTheSameFromTheCacheAndWithADamagedOne) {
    const ox::test::TempFolder temp;
    ::setenv("XDG_CACHE_HOME", temp.path().c_str(), 1);
    const auto made = facts();
    ASSERT_GT(made.size(), 10U);
    const std::string kept = temp.path() + "/oxelreport/listed-fonts";
    ASSERT_TRUE(fs::exists(kept));
    const auto written = fs::last_write_time(kept);
    EXPECT_EQ(facts(), made);
    EXPECT_EQ(fs::last_write_time(kept), written);
    // Opened for reading and writing, so the other bytes stay. The length is given because the
    // literal begins with a 0, which would end a C string.
    std::fstream(kept, std::ios::in | std::ios::out).seekp(1000).write("\0\1\0\1", 4);
    EXPECT_EQ(facts(), made);
    EXPECT_NE(fs::last_write_time(kept), written);
    ::setenv("XDG_CACHE_HOME", "/proc/none", 1);
    EXPECT_EQ(facts(), made);
    ::unsetenv("XDG_CACHE_HOME");
}

// In a process that has asked for no font yet.
TEST(ListedFonts, LookAgainForAFileThatWasAway) {
    const ox::test::TempFolder temp;
    const std::string& folder = temp.path();
    fs::create_directory(folder + "/fonts");
    const InstalledFonts installed;
    for (const char16_t* key : {u"ipagothic", u"liberationsans"}) {
        const FontFamily* const family = installed.find(key);
        ASSERT_TRUE(family);
        const fs::path file = family->members.front().path;
        fs::copy_file(file, folder + "/fonts/" + file.filename().string());
    }
    std::ofstream(folder + "/fonts.conf")
        << "<fontconfig><dir>" << folder << "/fonts</dir><cachedir>" << folder
        << "/cache</cachedir></fontconfig>";
    const auto lookTwice = [&] {
        ::setenv("FONTCONFIG_FILE", (folder + "/fonts.conf").c_str(), 1);
        ::setenv("XDG_CACHE_HOME", folder.c_str(), 1);
        // Asked while the files are still there; the next facts() runs with them gone.
        installedFontNames();
        fs::rename(folder + "/fonts", folder + "/away");
        facts();
        fs::rename(folder + "/away", folder + "/fonts");
        const auto later = facts();
        // Keeps the last facts() from answering out of this file.
        fs::remove(folder + "/oxelreport/listed-fonts");
        ::_exit(later == facts() && std::get<bool>(later.back()) ? 0 : 1);
    };
    // A child process runs this, so its environment does not reach later tests.
    EXPECT_EXIT(lookTwice(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace platform::inline oxlayer
