/*
 * Builds a help folder with one page, names it in a settings file, and checks which topics
 * showHelp passes to a handler and which it refuses.
 */
#include "platform/help.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <fstream>

#include "platform/codepage.h"
#include "tests/support/temp_folder.h"

namespace platform::inline oxlayer {
namespace {

TEST(Help, OpensAPageAtAPlace) {
    const ox::test::TempFolder folder;
    const std::string settings = folder.path() + "/settings.ini";
    std::ofstream(settings) << "[Help]\nFolder=" << folder.path() << "\n";
    std::filesystem::create_directory(folder.path() + "/REPORT");
    std::ofstream(folder.path() + "/REPORT/文字.htm") << "page";
    ::setenv("OXELREPORT_SETTINGS", settings.c_str(), 1);
    std::string opened;
    setHelpHandler([&](HWND, const HelpPage& page) {
        opened = std::filesystem::path(page.path).filename().string() + "|" + page.place;
        return true;
    });
    for (const auto& [topic, expected] : {std::pair{"文字.htm", "文字.htm|"},
                                          {"文字.htm#５．タブ", "文字.htm|５．タブ"},
                                          {"なし.htm#５．タブ", ""},
                                          {"#５．タブ", ""}}) {
        // Cleared each round, so that for a refused topic, whose expected text is empty, the
        // comparison shows that the handler was not called.
        opened.clear();
        EXPECT_EQ(showHelp(0, "REPORT.chm", cp932FromUtf8(topic)), *expected != '\0') << topic;
        EXPECT_EQ(opened, expected);
    }
    // The handler refers to a local string, so it must be gone before the test ends.
    setHelpHandler({});
    ::unsetenv("OXELREPORT_SETTINGS");
}

}  // namespace
}  // namespace platform::inline oxlayer
