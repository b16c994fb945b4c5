/*
 * Checks the output on standard error without a handler, then the text and the answer that pass
 * through one.
 */
#include "platform/message_box.h"

#include <gtest/gtest.h>

namespace platform::inline oxlayer {
namespace {

TEST(MessageBox, GoesToTheHostOrToStandardError) {
    testing::internal::CaptureStderr();
    EXPECT_EQ(MessageBox(0, "FormInfo Error", "OxelReport", MB_OK), IDOK);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "OxelReport: FormInfo Error\n");
    std::string shown;
    setMessageBoxHandler([&](HWND, const std::string& text, const std::string&, std::uint32_t) {
        shown = text;
        return IDCANCEL;
    });
    // Code page 932; a first byte of 0x92 cannot begin a character in UTF-8.
    EXPECT_EQ(MessageBox(0, "\x92\xA0\x95\x5B", "", MB_OK), IDCANCEL);
    // The handler refers to a local variable and must not outlive it.
    setMessageBoxHandler(nullptr);
    EXPECT_EQ(shown, "帳票");
}

}  // namespace
}  // namespace platform::inline oxlayer
