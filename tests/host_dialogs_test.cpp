// Hosts without Qt: their dialogs come from a program of their own, here on a display in memory.
#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <cstdlib>
#include <string>
#include <thread>

#include "platform/message_box.h"
#include "platform/print_dialogs.h"
#include "tests/support/memory_display.h"

namespace ox {
namespace {

// Presses a key in the window of a title, for as long as it is in scope. The window may be gone
// when the key is let go, so that is told to the display: a key that stays down repeats in the next
// window.
class Press {
  public:
    Press(const std::string& key, const std::string& title)
        : pressing_([this, command = "(window=$(xdotool search --onlyvisible --name '^" + title +
                                     "$') && xdotool windowfocus $window key " + key +
                                     ") >/dev/null 2>&1"] {
              while (!isDone_)
                  if (std::system(command.c_str()) != 0) ::usleep(50000);
          }) {}
    ~Press() {
        isDone_ = true;
        pressing_.join();
    }
    Press(const Press&) = delete;
    Press& operator=(const Press&) = delete;

  private:
    std::atomic<bool> isDone_ = false;
    std::thread pressing_;
};

class HostDialogs : public testing::Test {
  protected:
    HostDialogs() {
        ::setenv("DISPLAY", display_.name.c_str(), 1);
        ::setenv("QT_QPA_PLATFORM", "xcb", 1);
        ::setenv("LC_ALL", "C.UTF-8", 1);  // else xdotool cannot read the titles
    }
    ~HostDialogs() override {
        ::unsetenv("DISPLAY");
        ::setenv("QT_QPA_PLATFORM", "offscreen", 1);
    }

  private:
    const test::MemoryDisplay display_;
};

TEST_F(HostDialogs, GiveTheAnswerBack) {
    platform::PRINTDLG dialog;
    dialog.deviceName = "OxelReport PDF";
    dialog.Flags = platform::PD_PAGENUMS;
    dialog.nMinPage = dialog.nFromPage = 2;
    dialog.nMaxPage = dialog.nToPage = 9;
    dialog.nCopies = 3;
    {
        const Press press("Return", "印刷");
        ASSERT_TRUE(platform::PrintDlg(dialog));
    }
    EXPECT_EQ(dialog.deviceName, "OxelReport PDF");
    EXPECT_EQ(dialog.devMode.dmPaperSize, platform::DMPAPER_A4);
    EXPECT_EQ(dialog.nToPage, 9);
    EXPECT_EQ(dialog.devMode.dmCopies, 3);

    testing::internal::CaptureStderr();
    {
        const Press press("Escape", "OxelReport PDF の設定");
        EXPECT_FALSE(platform::editPrinterSettings(0, "OxelReport PDF", dialog.devMode));
    }
    {
        const Press press("Return", "Error");
        EXPECT_EQ(platform::MessageBox(0, "帳票", "Error", platform::MB_OK), platform::IDOK);
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");  // where what nobody sees would go
}

TEST_F(HostDialogs, AProgramThatFailsIsNobodyThere) {
    ::setenv("DISPLAY", ":none", 1);
    testing::internal::CaptureStderr();
    platform::PRINTDLG dialog;
    EXPECT_FALSE(platform::PrintDlg(dialog));
    EXPECT_EQ(platform::CommDlgExtendedError(), 0u);
    EXPECT_EQ(platform::MessageBox(0, "text", "Error", platform::MB_OK), platform::IDOK);
    EXPECT_NE(testing::internal::GetCapturedStderr().find("Error: text"), std::string::npos);
}

}  // namespace
}  // namespace ox
