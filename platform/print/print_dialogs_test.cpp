/*
 * Tests PrintDlg without anybody to ask, which must count as a cancel, and then with a handler
 * that stands in for the user.
 */
#include "platform/print_dialogs.h"

#include <gtest/gtest.h>

#include "platform/gdi.h"

namespace platform::inline oxlayer {
namespace {

TEST(PrintDialog, ReturnsAContextForTheChoice) {
    PRINTDLG dialog;
    dialog.deviceName = "OxelReport PDF";
    dialog.Flags = PD_RETURNDC;
    // Keeps the message about the missing dialog out of the test's output.
    testing::internal::CaptureStderr();
    EXPECT_FALSE(PrintDlg(dialog));  // nobody there to ask
    EXPECT_EQ(CommDlgExtendedError(), 0u);
    testing::internal::GetCapturedStderr();

    setPrintDialogHandler([](PRINTDLG& shown) {
        EXPECT_EQ(shown.devMode.dmPaperSize, DMPAPER_A4);
        shown.devMode.dmOrientation = DMORIENT_LANDSCAPE;
        shown.nCopies = 3;
        return true;
    });
    EXPECT_TRUE(PrintDlg(dialog));
    // The handler holds for the whole process and would answer in later tests too.
    setPrintDialogHandler(nullptr);
    EXPECT_EQ(dialog.nCopies, 1) << "the printer makes them";
    EXPECT_EQ(dialog.devMode.dmCopies, 3);
    // Wider than high, so the handler's landscape reached the context.
    EXPECT_GT(GetDeviceCaps(dialog.hDC, PHYSICALWIDTH), GetDeviceCaps(dialog.hDC, PHYSICALHEIGHT));
    DeleteDC(dialog.hDC);
}

}  // namespace
}  // namespace platform::inline oxlayer
