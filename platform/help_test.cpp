#include "platform/help.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "tests/support/temp_folder.h"

namespace platform {
namespace {

TEST(Help, ATopicMayNameAPlaceOnItsPage) {
    const ox::test::TempFolder folder;
    const std::string settings = folder.path() + "/settings.ini";
    std::ofstream(settings) << "[Help]\nFolder=" << folder.path() << "\n";
    ::setenv("OXELREPORT_SETTINGS", settings.c_str(), 1);
    std::filesystem::create_directory(folder.path() + "/FORMS");
    std::ofstream(folder.path() + "/FORMS/a b.html") << "help";

    std::string shown;
    setHelpHandler([&](HWND, const std::string& page) {
        shown = page;
        return true;
    });
    EXPECT_TRUE(showHelp(0, "FORMS.chm", "a b.html#width"));
    EXPECT_EQ(shown, "file://" + folder.path() + "/FORMS/a%20b.html#width");
    EXPECT_FALSE(showHelp(0, "FORMS.chm", "none.html#width"));
    EXPECT_FALSE(showHelp(0, "FORMS.chm", "#width"));
    setHelpHandler(nullptr);
    ::unsetenv("OXELREPORT_SETTINGS");
}

}  // namespace
}  // namespace platform
