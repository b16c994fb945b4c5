#include "platform/fork_safe.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

#include "platform/font.h"
#include "platform/gdi.h"
#include "platform/settings_file.h"

namespace platform::inline oxlayer {
namespace {

// Takes the locks that threads share: settings, handles, typefaces and their letters.
void drawSomeText(int size) {
    layerSetting("Fonts", "UserCharacters");
    const HDC dc = CreateCompatibleDC(0);
    const HFONT font = CreateFontA(size, 0, 0, 0, FW_NORMAL, 0, 0, 0, SHIFTJIS_CHARSET, 0, 0, 0, 0,
                                   size % 2 ? "MS Mincho" : "MS Gothic");
    const HGDIOBJ before = SelectObject(dc, font);
    const std::u16string text = {static_cast<char16_t>(0x4E00 + size), u'a'};
    TextOutW(dc, 0, 0, text.data(), 2);
    SelectObject(dc, before);
    DeleteObject(font);
    DeleteDC(dc);
}

TEST(Fork, AChildOfAThreadedProcessDraws) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "The sanitizer forks while other threads hold the locks of its own memory.";
#endif
    drawSomeText(10);
    std::atomic<bool> ends{false};
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&ends, i] {
            for (int size = 10 + i; !ends; size = 10 + (size + 7) % 2000) drawSomeText(size);
        });
    // Some locks are held so seldom that it takes hundreds of children to meet them. A machine that
    // is busy with other things sees fewer.
    constexpr std::chrono::seconds kLongest{60};
    const auto latest = std::chrono::steady_clock::now() + kLongest;
    int hung = 0;
    for (int child = 0; child < 300 && std::chrono::steady_clock::now() < latest; ++child) {
        const pid_t process = ::fork();
        if (process == 0) {
            ::alarm(10);
            drawSomeText(10 + child);
            ::_exit(0);
        }
        int status = 0;
        ASSERT_EQ(::waitpid(process, &status, 0), process);
        if (status != 0 && ++hung == 3) break;
    }
    ends = true;
    EXPECT_EQ(hung, 0);
}

}  // namespace
}  // namespace platform::inline oxlayer
