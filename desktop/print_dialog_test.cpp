/*
 * Drives the dialogs without showing them: a dialog test fills a request, builds a PrintDialog,
 * changes widgets found by their object names and compares what choice() returns. The fixture
 * gives each test an application and a folder of its own. Tests that need printers with certain
 * abilities start a print service with altered descriptions and are skipped where cupsd is
 * missing. The last two go through the installed handlers instead.
 */
#include "desktop/print_dialog.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QMimeData>
#include <QRadioButton>
#include <QSpinBox>

#include <fstream>

#include "desktop/handlers.h"
#include "desktop/plain_text_edit.h"
#include "platform/clipboard.h"
#include "platform/codepage.h"
#include "platform/gdi.h"
#include "tests/printing/two_trays.h"
#include "tests/support/application.h"
#include "tests/support/print_service.h"
#include "tests/support/temp_folder.h"

namespace ox {
namespace {

// The built-in printer alone, and an application without a display.
class Desktop : public testing::Test {
  protected:
    // Both members exist by now, so the folder's path can be used. Nothing here creates "none" in
    // it, which leaves CUPS no server to find.
    Desktop() {
        ::setenv("CUPS_SERVER", (folder_.path() + "/none").c_str(), 1);
        ::setenv("OXELREPORT_SETTINGS", (folder_.path() + "/settings.ini").c_str(), 1);
    }

    // dmFields names only paper and orientation, although colour, duplex and tray have values too.
    // So a test can see a field being marked when its value changes, as DM_COLOR is in
    // ChangesReachTheSettings.
    static platform::PRINTDLG request() {
        platform::PRINTDLG request;
        request.deviceName = "OxelReport PDF";
        request.devMode.dmFields = platform::DM_PAPERSIZE | platform::DM_ORIENTATION;
        request.devMode.dmPaperSize = platform::DMPAPER_A3;
        request.devMode.dmOrientation = platform::DMORIENT_LANDSCAPE;
        request.devMode.dmDefaultSource = 7;
        request.devMode.dmColor = platform::DMCOLOR_COLOR;
        request.devMode.dmDuplex = 1;
        request.hasDevMode = true;
        request.nMinPage = 1;
        request.nMaxPage = 10;
        return request;
    }

  private:
    // Declared first, so that it outlives the application.
    const test::TempFolder folder_;
    const test::Application application_;
};

TEST_F(Desktop, AnEmptyClipboardIsPastedAsNothing) {
    QApplication::clipboard()->setMimeData(new QMimeData);
    PlainTextEdit box("text");
    box.paste();
    EXPECT_EQ(box.toPlainText(), "text");
    // A new box has its cursor at the start, so the text lands before what is there.
    QApplication::clipboard()->setText("more ");
    box.paste();
    EXPECT_EQ(box.toPlainText(), "more text");
}

TEST_F(Desktop, TheDialogGivesBackWhatItShows) {
    platform::PRINTDLG shown = request();
    shown.Flags = platform::PD_PAGENUMS | platform::PD_COLLATE;
    shown.nFromPage = 3;
    shown.nToPage = 12;  // beyond the last one
    shown.nCopies = 2;
    const platform::PRINTDLG choice = PrintDialog(shown).choice();
    EXPECT_EQ(choice.deviceName, "OxelReport PDF");
    EXPECT_EQ(choice.nFromPage, 3);
    EXPECT_EQ(choice.nToPage, 10);
    EXPECT_EQ(choice.nCopies, 2);
    EXPECT_EQ(choice.devMode.dmCollate, 1);
    EXPECT_EQ(choice.devMode.dmPaperSize, platform::DMPAPER_A3);
    // Lists left alone mark no field; DM_COLLATE is added in any case.
    EXPECT_EQ(choice.devMode.dmFields, shown.devMode.dmFields | platform::DM_COLLATE);
}

TEST_F(Desktop, ChangesReachTheSettings) {
    PrintDialog dialog(request());
    const auto list = [&](const char* name) { return dialog.findChild<QComboBox*>(name); };
    list("paper")->setCurrentText("A4");
    list("orientation")->setCurrentText("縦");
    list("colour")->setCurrentText("モノクロ");
    dialog.findChild<QRadioButton*>("somePages")->setChecked(true);
    dialog.findChild<QSpinBox*>("fromPage")->setValue(4);
    const platform::PRINTDLG choice = dialog.choice();
    EXPECT_EQ(choice.devMode.dmPaperSize, platform::DMPAPER_A4);
    EXPECT_EQ(choice.devMode.dmOrientation, platform::DMORIENT_PORTRAIT);
    EXPECT_EQ(choice.devMode.dmColor, platform::DMCOLOR_MONOCHROME);
    EXPECT_TRUE(choice.devMode.dmFields & platform::DM_COLOR);
    EXPECT_TRUE(choice.Flags & platform::PD_PAGENUMS);
    EXPECT_EQ(choice.nFromPage, 4);
    EXPECT_EQ(choice.nToPage, 10);  // to the end where nobody said more
}

TEST_F(Desktop, AColourPrinterHasColoursUnlessTheUserChoseOtherwise) {
    if (!test::PrintService::isInstalled()) GTEST_SKIP() << "cupsd is not installed";
    std::string grey = test::kTwoTrays;
    // 17 is the length of the text replaced. Were that text missing, replace() would throw rather
    // than let the test go on with a colour printer.
    grey.replace(grey.find("ColorDevice: True"), 17, "ColorDevice: False");
    test::PrintService service(grey);
    service.addQueue("colours", test::kTwoTrays);
    service.addQueue("more", test::kTwoTrays);
    // This one offers colour and single sides but is set to grey and two sides, so its own
    // settings differ from what it is able to do.
    service.addQueue("economical", std::string(test::kTwoTrays) +
                                       "*OpenUI *ColorModel/Colours: PickOne\n"
                                       "*DefaultColorModel: Gray\n"
                                       "*ColorModel Gray/Grey: \"\"\n"
                                       "*ColorModel RGB/Colours: \"\"\n"
                                       "*CloseUI: *ColorModel\n"
                                       "*OpenUI *Duplex/Sides: PickOne\n"
                                       "*DefaultDuplex: DuplexNoTumble\n"
                                       "*Duplex None/One: \"\"\n"
                                       "*Duplex DuplexNoTumble/Two: \"\"\n"
                                       "*CloseUI: *Duplex\n");
    ASSERT_TRUE(service.start()) << service.log();
    platform::PRINTDLG shown = request();
    shown.deviceName = "office";
    shown.devMode.dmColor = platform::DMCOLOR_MONOCHROME;
    PrintDialog dialog(shown);
    const auto list = [&](const char* name) { return dialog.findChild<QComboBox*>(name); };
    list("printer")->setCurrentText("economical");
    // Grey is the printer's own setting here, not a choice of the user, so it must not follow to
    // the next printer, which starts in colour.
    EXPECT_EQ(dialog.choice().devMode.dmColor, platform::DMCOLOR_MONOCHROME);
    EXPECT_EQ(dialog.choice().devMode.dmDuplex, 2);
    EXPECT_TRUE(list("colour")->isEnabled());
    list("printer")->setCurrentText("colours");
    EXPECT_EQ(dialog.choice().devMode.dmColor, platform::DMCOLOR_COLOR);
    list("colour")->setCurrentText("モノクロ");
    // Now grey differs from what "colours" has by itself, so it goes along. On "office", which has
    // no colour, the list is disabled and the noted choice stays as it was; back at "colours" it
    // still applies.
    for (const char* printer : {"more", "office", "colours"}) {
        list("printer")->setCurrentText(printer);
        EXPECT_EQ(dialog.choice().devMode.dmColor, platform::DMCOLOR_MONOCHROME) << printer;
    }
}

TEST_F(Desktop, LookingAtAPrinterWithoutThePaperChangesNothing) {
    if (!test::PrintService::isInstalled()) GTEST_SKIP() << "cupsd is not installed";
    std::string small = test::kTwoTrays;
    // Each round goes back from the match to the start of its line and erases up to and including
    // the line break, until no line offers A3.
    for (std::size_t line; (line = small.find(" A3/A3: ")) != small.npos;) {
        line = small.rfind('\n', line) + 1;
        small.erase(line, small.find('\n', line) + 1 - line);
    }
    test::PrintService service(small);
    ASSERT_TRUE(service.start()) << service.log();
    PrintDialog dialog(request());
    const auto list = [&](const char* name) { return dialog.findChild<QComboBox*>(name); };
    // On "office" A3 is kept as an extra entry under the name it had before, so the paper is
    // unchanged on the way back.
    for (const char* printer : {"office", "OxelReport PDF"}) {
        list("printer")->setCurrentText(printer);
        EXPECT_EQ(dialog.choice().devMode.dmPaperSize, platform::DMPAPER_A3) << printer;
        EXPECT_EQ(list("paper")->currentText(), "A3");
    }
}

TEST_F(Desktop, APaperOfItsOwnSizeStays) {
    platform::PRINTDLG shown = request();
    // The lengths are in tenths of a millimetre: 123.4 by 234.5 mm. Their fields survive because
    // the paper size is DMPAPER_USER; with any other, choice() clears them.
    shown.devMode.dmFields |= platform::DM_PAPERWIDTH | platform::DM_PAPERLENGTH;
    shown.devMode.dmPaperSize = platform::DMPAPER_USER;
    shown.devMode.dmPaperWidth = 1234;
    shown.devMode.dmPaperLength = 2345;
    const platform::PRINTDLG choice = PrintDialog(shown).choice();
    EXPECT_EQ(choice.devMode.dmPaperWidth, 1234);
    EXPECT_TRUE(choice.devMode.dmFields & platform::DM_PAPERLENGTH);
}

TEST_F(Desktop, WithoutADisplayDialogsAreCancelledAtOnce) {
    installDesktopHandlers();
    platform::PRINTDLG dialog;
    dialog.deviceName = "OxelReport PDF";
    dialog.Flags = platform::PD_RETURNDC;
    EXPECT_FALSE(platform::PrintDlg(dialog));
    // 0 tells a cancel from a failure.
    EXPECT_EQ(platform::CommDlgExtendedError(), 0u);
    platform::DEVMODE settings;
    EXPECT_FALSE(platform::editPrinterSettings(0, "OxelReport PDF", settings));
}

TEST_F(Desktop, TheClipboardKeepsBytesAndOffersText) {
    installDesktopHandlers();
    const std::string text = platform::cp932FromUtf8("請求書") + "\x81";  // half a character
    EXPECT_TRUE(platform::setClipboardText(0, text));
    EXPECT_EQ(platform::clipboardText(0), text);
    // Half a character has no counterpart in Unicode, so only the beginning is compared here,
    // while the bytes above must come back whole.
    EXPECT_TRUE(QApplication::clipboard()->text().startsWith("請求書"));
    // Once other text is on the clipboard, the bytes set before must no longer be returned.
    QApplication::clipboard()->setText("見積書");
    EXPECT_EQ(platform::clipboardText(0), platform::cp932FromUtf8("見積書"));
}

}  // namespace
}  // namespace ox
