#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "designer-engine/test_form.h"
#include "platform/files.h"
#include "platform/gdi.h"
#include "platform/print_dialogs.h"
#include "tests/support/temp_folder.h"

namespace ox {
namespace {

class DesignPrinting : public testing::Test {
  protected:
    ~DesignPrinting() override { platform::setPrintDialogHandler(nullptr); }

    const test::TempFolder folder_;
    TestForm form_;
    char settings_[500] = "";
};

TEST_F(DesignPrinting, TheDialogStartsFromTheDocumentsPrinter) {
    const std::int32_t first = blyGetPrinterDC(form_, "OxelReport PDF", 2, 8, 0, 0);
    platform::setPrintDialogHandler([](platform::PRINTDLG& dialog) {
        EXPECT_EQ(dialog.deviceName, "OxelReport PDF");
        EXPECT_EQ(dialog.devMode.dmPaperSize, platform::DMPAPER_A3);
        dialog.devMode.dmOrientation = platform::DMORIENT_PORTRAIT;
        return true;
    });
    char values[1024];
    const std::int32_t dc = blyPrintDialog(form_, 0, first, settings_, values);
    ASSERT_GT(dc, 0);
    EXPECT_STREQ(settings_, "OxelReport PDF,0,0,1");
    EXPECT_STREQ(values, "1,8,,,,1,,,,,,,");
    EXPECT_EQ(platform::GetDeviceCaps(dc, platform::PHYSICALWIDTH), 7016);

    platform::setPrintDialogHandler([](platform::PRINTDLG&) { return false; });
    EXPECT_EQ(blyPrintDialog(form_, 0, dc, settings_, values), 0);
    EXPECT_EQ(form_.document().designer.printerSettings->dmOrientation, 1);
    for (const std::int32_t each : {first, dc}) EXPECT_EQ(oxDeletePrintDC(each), 0);
}

TEST_F(DesignPrinting, AChosenTrayIsThatOfAllPages) {
    const std::int32_t first = blyGetPrinterDC(form_, "OxelReport PDF", 1, 8, 0, 0);
    platform::setPrintDialogHandler([](platform::PRINTDLG& dialog) {
        dialog.devMode.dmDefaultSource = 2;
        dialog.devMode.dmFields |= platform::DM_DEFAULTSOURCE;
        return true;
    });
    char values[1024];
    EXPECT_EQ(oxDeletePrintDC(blyPrintDialog(form_, 0, first, settings_, values)), 0);
    for (const std::int32_t paper : {9, 8}) {
        EXPECT_EQ(oxDeletePrintDC(blyGetPrinterDC(form_, "OxelReport PDF", 1, paper, 0, 0)), 0);
        EXPECT_EQ(form_.document().designer.printerSettings->dmDefaultSource, 2);
    }
    EXPECT_EQ(oxDeletePrintDC(first), 0);
}

TEST_F(DesignPrinting, TheOtherDialogKeepsASettingsFile) {
    platform::setPrintDialogHandler([](platform::PRINTDLG&) { return true; });
    const std::string file = folder_.path() + "/printer.dev";
    const std::int32_t dc = blyPrintDialogExt(form_, 0, 0, settings_, file.c_str());
    ASSERT_GT(dc, 0);
    EXPECT_EQ(platform::fileLength(file), 512);
    EXPECT_EQ(oxDeletePrintDC(dc), 0);
    EXPECT_EQ(blyPrintDialogExt(form_, 0, 0, settings_, "/none/printer.dev"), 0);
}

TEST_F(DesignPrinting, NothingIsPrintedOfWhatIsAborted) {
    const std::string printed = folder_.path() + "/printed";
    std::ofstream(folder_.path() + "/settings") << "[Printing]\nFolder=" << printed << "\n";
    ::setenv("OXELREPORT_SETTINGS", (folder_.path() + "/settings").c_str(), 1);
    form_.addBox(1000, 1000, 1000, 1000);
    for (const std::int32_t files : {0, 1}) {
        const std::int32_t dc = blyGetPrinterDC(form_, "OxelReport PDF", 1, 9, 0, 0);
        blyPutVbInfo(form_, 2, 0, 0, dc, 0, 100, 1, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0,
                     1, 1);
        EXPECT_GT(blyStartDoc(dc, "design"), 0);
        EXPECT_GT(blyStartPage(form_), 0);
        EXPECT_EQ(blyDrawAllObj(form_), 0);
        EXPECT_GT(blyEndPage(form_), 0);
        EXPECT_GT(files == 0 ? blyAbortDoc(dc) : blyEndDoc(dc), 0);
        EXPECT_EQ(oxDeletePrintDC(dc), 0);
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(printed), {}), files);
    }
    ::unsetenv("OXELREPORT_SETTINGS");
}

}  // namespace
}  // namespace ox
