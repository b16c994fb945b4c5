#include "platform/font/installed_fonts.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "tests/support/temp_folder.h"

namespace platform::inline oxlayer {
namespace {

namespace fs = std::filesystem;

bool has(const std::vector<InstalledFont>& fonts, const std::string& family) {
    return std::ranges::any_of(fonts, [&](const InstalledFont& font) {
        return std::ranges::find(font.families, family, &InstalledFont::Name::text) !=
               font.families.end();
    });
}

TEST(InstalledFonts, AreTheSameFromTheCacheUntilOneComes) {
    const ox::test::TempFolder temp;
    const std::string folder = temp.path();
    const std::vector<InstalledFont> all = installedFonts();
    ASSERT_TRUE(has(all, "IPAGothic"));
    ASSERT_TRUE(has(all, "IPAMincho"));
    const auto copy = [&](const std::string& family) {
        const auto found = std::ranges::find_if(
            all, [&](const InstalledFont& font) { return font.families.front().text == family; });
        fs::copy_file(found->path, folder + "/fonts/" + family + ".ttf");
    };

    fs::create_directory(folder + "/fonts");
    std::ofstream(folder + "/fonts.conf")
        << "<fontconfig><dir>" << folder << "/fonts</dir><dir>" << folder
        << "/later</dir><cachedir>" << folder << "/cache</cachedir></fontconfig>";
    ::setenv("FONTCONFIG_FILE", (folder + "/fonts.conf").c_str(), 1);
    ::setenv("XDG_CACHE_HOME", folder.c_str(), 1);
    copy("IPAGothic");
    const std::vector<InstalledFont> one = installedFonts();
    ASSERT_EQ(one.size(), 1U);
    EXPECT_TRUE(fs::exists(folder + "/oxelreport/fonts"));
    EXPECT_EQ(installedFonts(), one);
    copy("IPAMincho");
    EXPECT_TRUE(has(installedFonts(), "IPAMincho"));
    fs::rename(folder + "/fonts", folder + "/later");
    const std::vector<InstalledFont> moved = installedFonts();
    ASSERT_EQ(moved.size(), 2U);
    EXPECT_TRUE(moved[0].path.starts_with(folder + "/later/"));
    ::unsetenv("FONTCONFIG_FILE");
    ::unsetenv("XDG_CACHE_HOME");
}

}  // namespace
}  // namespace platform::inline oxlayer
