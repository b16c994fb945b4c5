// Whole documents: files, pages, fields, fonts, printing and the services around them.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "designer-engine/test_form.h"
#include "engine/form/field_values.h"
#include "platform/clipboard.h"
#include "platform/codepage.h"
#include "platform/gdi.h"
#include "platform/print.h"
#include "platform/window_surface.h"
#include "tests/support/temp_folder.h"
#include "tests/support/user_font.h"

namespace ox {
namespace {

// Drives the exported bly and ox calls on whole forms and checks their exact answers, from turning
// pages and saving to fonts, user characters, pictures, printing and debug listings. Each test
// gets a fresh form whose work file lies in a temporary folder of its own. The members depend on
// their order: the folder is made first, then its path, then the form, and they go in reverse, so
// the form is gone before its folder is removed. Tests that need a screen make a window surface
// and release its context before destroying it.
class FormDocument : public testing::Test {
  protected:
    FormDocument() { form_.useWorkFile(folder_ + "work"); }

    void write(const std::string& name, const std::string& content) {
        std::ofstream(folder_ + name, std::ios::binary) << content;
    }

    const test::TempFolder temp_;
    const std::string folder_ = temp_.path() + "/";
    TestForm form_;
};

TEST_F(FormDocument, OnlyAPageChangeTurnsThePage) {
    ASSERT_EQ(blyPageInsert(form_, 2), 0);
    form_.addBox(200, 0, 50, 50);
    // Names page 1 while page 2 is showing. The box at 200 must still be listed afterwards, since
    // these settings alone turn no page.
    blyPutVbInfo(form_, 1, 0, 0, 0, 96, 100, /* page */ 1, 100, 100, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0,
                 0, 0, 0, 0, 0, 0);
    EXPECT_EQ(form_.places()[0].x, 200);
    EXPECT_EQ(blyPageChange(form_, 1), 1);
    // Page 1 never got a box, so an empty list proves that the page was turned.
    EXPECT_TRUE(form_.places().empty());
}

TEST_F(FormDocument, PagesComeBackFromAFile) {
    for (int page = 1; page <= 4; ++page) {
        // A new form already has page 1, so only pages 2 to 4 are inserted. The boxes stand at
        // 100, 200, 300 and 400, which tells the pages apart after reading.
        if (page > 1) {
            ASSERT_EQ(blyPageInsert(form_, page), 0);
        }
        form_.addBox(page * 100, 0, 50, 50);
    }
    // Only page 2 gets locks, so the check after reading can tell a kept lock from one spread to
    // other pages.
    ASSERT_EQ(blyPageChange(form_, 2), 0);
    blyAllObjectsLock(form_);
    const std::string path = folder_ + "form.oxf";
    ASSERT_EQ(blyFormFileWrite(form_, path.c_str()), 0);
    // The save leaves nothing to undo, although boxes were added and locked before it.
    EXPECT_EQ(form_.undo(), -1);
    EXPECT_EQ(blyCheckFormFileVersion(path.c_str()), BLY_FIXED_FORM);

    // A second form with its own work file, so what it shows can only come from the saved file.
    TestForm read;
    read.useWorkFile(folder_ + "other");
    // Starts at 1 so that the 0 expected below shows that the call wrote it.
    std::int32_t readOnly = 1;
    ASSERT_GE(blyFormFileRead(read, path.c_str(), &readOnly), 0);
    EXPECT_EQ(readOnly, 0);
    for (int page = 1; page <= 4; ++page) {
        ASSERT_GE(blyPageChange(read, page), 0);
        ASSERT_EQ(read.places().size(), 1u);
        EXPECT_EQ(read.places()[0].x, page * 100);
        EXPECT_EQ(read.selectAll(), page == 2 ? 0 : 1);  // locks are kept
    }
    // The parent folder does not exist, so the file cannot be created and the save must answer
    // with an error.
    EXPECT_EQ(blyFormFileWrite(read, (folder_ + "no/such/folder").c_str()), -1);
}

TEST_F(FormDocument, NothingIsSelectedOnAPageThatComesBack) {
    form_.addBox(0, 0, 10, 10);
    ASSERT_EQ(blyPageInsert(form_, 2), 0);
    ASSERT_GE(blyPageChange(form_, 1), 0);
    // The box was there before the page was left, but its selection is gone, so there is nothing
    // to delete.
    EXPECT_EQ(blyObjectsDelete(form_, 1), -1);
    EXPECT_EQ(form_.selectAll(), 1);
    // Asking for the page already shown answers 0 and keeps the selection, which the successful
    // delete below proves.
    EXPECT_EQ(blyPageChange(form_, 1), 0);  // turns nothing
    EXPECT_EQ(blyObjectsDelete(form_, 1), 0);
}

TEST_F(FormDocument, ASaveKeepsWhatAPageStillShows) {
    form_.addBox(0, 0, 10, 10);
    form_.addBox(100, 0, 10, 10);
    form_.page().records<BOX2>()[1].lock = 1;
    // This line record is marked valid but no object refers to it. The save drops it, so the count
    // is back at 0, while both boxes and the lock remain.
    form_.page().resize(LINE2, 1);
    form_.page().records<LINE2>()[0].valid = 1;  // in use, but nowhere on the page
    // The save must leave the user's clipboard as it was.
    platform::setClipboardText(0, "mine");
    ASSERT_EQ(blyFormFileWrite(form_, (folder_ + "form.oxf").c_str()), 0);
    EXPECT_EQ(form_.places().size(), 2u);
    EXPECT_EQ(form_.page().count(LINE2), 0);
    EXPECT_EQ(form_.page().records<BOX2>()[1].lock, 1);
    EXPECT_EQ(platform::clipboardText(0), "mine");
}

TEST_F(FormDocument, FieldsTakeValuesWithoutAPrintedPage) {
    // Tabs separate the parts of a field: name, pattern, formula and so on. Counted from 0, the
    // formula is part 2, which oxGetFieldString fetches below.
    const std::string sum = "sum\t###,##0\ta+b\t\t0";
    form_.addField(0, 0, "a\t####");
    form_.addField(0, 500, "b\t####");
    DataInfo info{};
    info.fieldNo = 3;
    info.textLen = static_cast<std::int32_t>(sum.size());
    ASSERT_EQ(blyDataPutInfo(form_, &info, &kPlainLook, sum.c_str()), 0);
    // Three fields take 30 bytes each, so the third name begins at 2 * 30 = 60. The buffer has one
    // byte more for the end of the string.
    ASSERT_EQ(blyFieldNameGetLength(form_), 90);
    char names[91];
    ASSERT_EQ(blyFieldNameGetSorted(form_, names, 0), 0);
    EXPECT_STREQ(names + 60, "*sum");
    // Filled with question marks, so that an end written too late would show in the comparison.
    std::string described(blyFieldInfoGetLength(form_), '?');
    ASSERT_EQ(blyFieldInfoGetString(form_, described.data()), 0);
    EXPECT_STREQ(described.c_str(), "TEXT\ta\t####\r\nTEXT\tb\t####\r\nTEXT\tsum\t###,##0\r\n");

    EXPECT_EQ(oxSetFieldText(form_, "a", "1200"), 0);
    EXPECT_EQ(oxSetFieldText(form_, "b", "34"), 0);
    EXPECT_EQ(oxSetFieldText(form_, "c", "5"), -70);
    ASSERT_EQ(blyCalcDataField2(form_), 0);
    // Fields count from 0 here, so 2 is the sum, the third one added.
    const DataValue* value = form_.document().values.data(DATA2, 2);
    ASSERT_TRUE(value);
    // 1200 + 34 = 1234, written as 1,234. The pattern ###,##0 is seven characters wide, so two
    // blanks fill the front.
    EXPECT_EQ(value->text, u"  1,234");
    char text[100];
    EXPECT_EQ(oxGetFieldString(form_, "sum", 2, sizeof text, text), 0);
    EXPECT_STREQ(text, "a+b");
    // The name a is taken, so the next one offered is a_2.
    EXPECT_EQ(blyGetNextFieldName(form_, "a", text), 3);
    EXPECT_STREQ(text, "a_2");
}

TEST_F(FormDocument, ListsEveryFontOnce) {
    const platform::HWND window = platform::createWindowSurface(10, 10);
    const platform::HDC dc = platform::GetDC(window);
    blyPutVbInfo(form_, 1, window, dc, 0, 96, 100, 1, 100, 100, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0,
                 0, 0, 1, 1);
    std::int32_t count = 0;
    std::int32_t length = 0;
    // The list of printer fonts ends at the empty name between the two commas. The text must
    // therefore end with Printer Font, and the shorter list below must give the same count.
    ASSERT_EQ(blyGetEnumFonts(form_, &count, &length, "Printer Font,,never"), 0);
    std::vector<char> names(length, '?');
    ASSERT_EQ(blyGetFontName(form_, names.data()), 0);
    EXPECT_EQ(names.back(), '\0');
    const std::string all = names.data();
    // The length includes the terminating null.
    EXPECT_EQ(static_cast<std::int32_t>(all.size()) + 1, length);
    EXPECT_TRUE(all.ends_with(",-Printer Font,"));
    std::int32_t again = 0;
    ASSERT_EQ(blyGetEnumFonts(form_, &again, &length, "Printer Font"), 0);
    EXPECT_EQ(again, count);
    EXPECT_EQ(blyAddFontRead(form_, 1, names.data()), 0);
    EXPECT_STREQ(names.data(), "Printer Font,");
    // The fonts are numbered from 1, so count + 1 is the first number past the end.
    EXPECT_EQ(blyAddFontRead(form_, count + 1, names.data()), -1);

    const std::string widths = folder_ + "widths";
    // Courier New has one width for its characters, and 96 bytes are enough. Arial's widths
    // differ, so its file may grow by whole blocks of 254 * 2 = 508 bytes.
    EXPECT_EQ(blyMakeFontInfo(form_, widths.c_str(), "Courier New"), 1);
    EXPECT_EQ(std::filesystem::file_size(widths), 96u);
    EXPECT_EQ(blyMakeFontInfo(form_, widths.c_str(), "Arial"), 2);
    // Two styles of the face are as wide as the normal one, or not: 2 bytes for each that differs.
    EXPECT_EQ((std::filesystem::file_size(widths) - 96) % (254 * 2), 0u);
    platform::ReleaseDC(window, dc);
    platform::destroyWindowSurface(window);
}

TEST_F(FormDocument, ShowsTheCharactersOfAFile) {
    // One character of two by two pixels, its left column black.
    std::string file("\1\0\1\0\2\0\x40\xF0", 8);
    // A row fills four bytes. In 0x40, binary 01000000, the first pixel's bit is 0 for black and
    // the second one's is 1 for white.
    file += std::string("\x40\0\0\0\x40\0\0\0", 8);
    write("gaiji", file);
    const std::string path = folder_ + "gaiji";
    EXPECT_EQ(blyGetGaijiNum(path.c_str()), 1);
    std::uint16_t code = 0;
    EXPECT_EQ(blyGetGaijiList(path.c_str(), &code), 0);
    // The code is stored low byte first: 40 F0 reads as 0xF040.
    EXPECT_EQ(code, 0xF040);

    const platform::HWND window = platform::createWindowSurface(10, 10);
    const platform::HDC dc = platform::GetDC(window);
    // Two columns stretched to 6 pixels are 3 wide each, so x = 2 is the last black pixel and x =
    // 3 the first white one.
    EXPECT_EQ(blyDrawGaiji(dc, 6, 4, path.c_str(), code), 0);
    EXPECT_EQ(platform::GetPixel(dc, 2, 1), 0u);
    EXPECT_EQ(platform::GetPixel(dc, 3, 1), 0xFFFFFFu);
    EXPECT_EQ(platform::GetPixel(dc, 2, 3), 0xFFFFFFu);
    EXPECT_EQ(blyDrawGaiji(dc, 6, 4, path.c_str(), 0xF041), -7);
    // Each length cuts the file in another part: before the first number, inside the second, the
    // third and the code, and inside the pixels, which begin at byte 8. Each cut has its own
    // error.
    for (const auto& [length, error] : {std::pair{0, -3}, {3, -4}, {5, -5}, {7, -6}, {12, -8}}) {
        write("short", file.substr(0, length));
        EXPECT_EQ(blyDrawGaiji(dc, 6, 4, (folder_ + "short").c_str(), code), error) << length;
    }
    EXPECT_EQ(blyDrawGaiji(dc, 6, 4, "", code), -1);
    EXPECT_EQ(blyDrawGaiji(dc, 6, 4, (folder_ + "none").c_str(), code), -2);
    platform::ReleaseDC(window, dc);
    platform::destroyWindowSurface(window);
}

TEST_F(FormDocument, KeepsTheUsersCharactersInAFile) {
    const std::string path = folder_ + "gaiji";
    // Makes the file, checks its codes, then compares each stored character pixel by pixel with
    // the same one drawn by the font. The window is 200 wide so that both squares of 100 fit side
    // by side.
    const auto keeps = [&](const std::vector<std::uint16_t>& characters) {
        const platform::HWND window = platform::createWindowSurface(200, 100);
        const platform::HDC dc = platform::GetDC(window);
        EXPECT_EQ(blyMakeGaijiFile(dc, path.c_str()), std::ssize(characters));
        // Without user characters no file is left behind, and counting the characters of the
        // absent file must give 0.
        EXPECT_EQ(std::filesystem::exists(path), !characters.empty());
        std::vector<std::uint16_t> codes(blyGetGaijiNum(path.c_str()));
        blyGetGaijiList(path.c_str(), codes.data());
        EXPECT_EQ(codes, characters);

        const platform::HFONT font =
            platform::CreateFontA(100, 0, 0, 0, 400, 0, 0, 0, platform::SHIFTJIS_CHARSET, 0, 0, 0,
                                  0, platform::cp932FromUtf8("ＭＳ 明朝").c_str());
        const platform::HGDIOBJ before = platform::SelectObject(dc, font);
        for (const std::uint16_t code : codes) {
            EXPECT_EQ(blyDrawGaiji(dc, 100, 100, path.c_str(), code), 0);
            // U+E000 is the Unicode place of code 0xF040, the only code these checks draw.
            platform::TextOutW(dc, 100, 0, u"\uE000", 1);
            int ink = 0;
            for (int y = 0; y < 100; ++y)
                for (int x = 0; x < 100; ++x) {
                    const platform::COLORREF pixel = platform::GetPixel(dc, x, y);
                    EXPECT_EQ(pixel, platform::GetPixel(dc, 100 + x, y));
                    ink += pixel == 0;
                }
            // Two blank squares would also be equal, so a minimum of black pixels proves that a
            // character was drawn.
            EXPECT_GT(ink, 500);
        }
        // The former font goes back first, because a font must not be deleted while it is
        // selected.
        platform::SelectObject(dc, before);
        platform::DeleteObject(font);
        platform::ReleaseDC(window, dc);
        platform::destroyWindowSurface(window);
        // The child process can report only through its exit code, so failed expectations are
        // turned into a result here.
        return !HasFailure();
    };
    const auto keepsOne = [&] {
        const test::TempFolder folder;  // which goes before the process exits
        const std::string settings =
            test::settingsWithUserFont(folder.path(), "Courier New", 'H' - 29);
        ::setenv("OXELREPORT_SETTINGS", settings.c_str(), 1);
        return keeps({0xF040});
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // the setting is read once in a process
    EXPECT_EXIT(std::exit(keepsOne() ? 0 : 1), testing::ExitedWithCode(0), "");
    // Runs in the parent process, which the child's settings never reach, so no user characters
    // are expected.
    EXPECT_TRUE(keeps({}));
}

TEST_F(FormDocument, TellsTheSizeOfPictures) {
    // 54 bytes are the two headers of a bitmap, 14 + 40, with no pixels behind them. The 40 at
    // byte 14 is the second header's own size.
    std::string bitmap(54, '\0');
    bitmap[0] = 'B';
    bitmap[1] = 'M';
    bitmap[14] = 40;
    bitmap[18] = 7;
    // Low byte first, FB FF FF FF is -5. A negative height means that the top row comes first, and
    // the size is still reported as 5.
    for (int i = 22; i < 26; ++i)
        bitmap[i] = i == 22 ? '\xFB' : '\xFF';  // five rows, the top one first
    write("a.bmp", bitmap);
    bitmap[14] = 108;
    write("long.bmp", bitmap);
    bitmap[0] = 'G';
    write("x.gif", bitmap);
    write("short.bmp", "BM");
    std::int32_t width = 0;
    std::int32_t height = 0;
    EXPECT_EQ(blyCheckImageFile((folder_ + "a.bmp").c_str(), &width, &height), 0);
    EXPECT_EQ(width, 7);
    EXPECT_EQ(height, 5);
    EXPECT_EQ(blyCheckImageFile((folder_ + "long.bmp").c_str(), &width, &height), -5);
    EXPECT_EQ(blyCheckImageFile((folder_ + "x.gif").c_str(), &width, &height), -3);
    EXPECT_EQ(blyCheckImageFile((folder_ + "short.bmp").c_str(), &width, &height), -2);
    EXPECT_EQ(blyCheckImageFile((folder_ + "none.bmp").c_str(), &width, &height), -1);
    // A metafile is accepted by its ending, without a file being there, and its width is given as
    // 0.
    EXPECT_EQ(blyCheckImageFile("C:\\nowhere\\a.EMF", &width, &height), 0);
    EXPECT_EQ(width, 0);
}

TEST_F(FormDocument, IsPrintedWithoutData) {
    // Sends the printed document into this test's folder, where it is counted at the end.
    write("settings", "[Printing]\nDefaultPrinter=OxelReport PDF\nFolder=" + folder_ + "\n");
    ::setenv("OXELREPORT_SETTINGS", (folder_ + "settings").c_str(), 1);
    const std::string printer = platform::defaultPrinterName();
    const std::int32_t dc = blyGetPrinterDC(form_, printer.c_str(), 1, 9, 0, 0);
    ASSERT_GT(dc, 0);
    EXPECT_EQ(blyGetPrinterDC(form_, "no such printer", 1, 9, 0, 0), 0);
    char text[100];
    // Without a buffer the call only tells how many bytes are needed. The second call fills them
    // with 13 parts, separated by 12 commas.
    const std::int32_t needed = oxGetPrinterDevMode(printer.c_str(), 0, nullptr);
    EXPECT_GT(needed, 12);
    EXPECT_EQ(oxGetPrinterDevMode(printer.c_str(), needed, text), 0);
    EXPECT_EQ(std::count(text, text + needed, ','), 12);

    form_.addText(1000, 1000, "printed");
    blyPutVbInfo(form_, 2, 0, 0, dc, 0, 100, 1, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 1,
                 1);
    // Document and page are opened and closed in strict nesting, and the context is deleted only
    // after the document has ended.
    ASSERT_GT(blyStartDoc(dc, "design"), 0);
    EXPECT_GT(blyStartPage(form_), 0);
    EXPECT_EQ(blyDrawAllObj(form_), 0);
    EXPECT_GT(blyEndPage(form_), 0);
    EXPECT_GT(blyEndDoc(dc), 0);
    platform::DeleteDC(dc);
    int documents = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder_))
        documents += file.path().extension() == ".pdf";
    EXPECT_EQ(documents, 1);
    ::unsetenv("OXELREPORT_SETTINGS");
}

TEST_F(FormDocument, BadArgumentsAreAnswered) {
    std::int32_t kind = 0;
    EXPECT_EQ(blyObjectsSelectAll(0, &kind), BLY_FAULT);
    EXPECT_EQ(blyObjectsSelectAll(form_, nullptr), BLY_FAULT);
    EXPECT_EQ(blyLinePutInfo(form_, nullptr, &kPlainLook), BLY_FAULT);
    EXPECT_EQ(blyFormFileRead(form_, nullptr, &kind), BLY_FAULT);
    TextInfo info{};
    // A length of 5 without a text must be refused.
    info.textLen = 5;
    EXPECT_EQ(blyTextPutInfo(form_, &info, &kPlainLook, nullptr, 0, nullptr), BLY_FAULT);
    // A handle that has been freed must be recognized as such, by a second free as well as by
    // other calls.
    const std::int32_t closed = blyInitMemAlloc();
    EXPECT_EQ(blyTermMemFree(closed), 0);
    EXPECT_EQ(blyTermMemFree(closed), BLY_FAULT);
    EXPECT_EQ(blyObjectsUnselect(closed), BLY_FAULT);
}

TEST_F(FormDocument, ItsTablesAreShownToDevelopers) {
    form_.addLine(1, 2, 3, 4);
    ASSERT_EQ(blyDbgPrintObj(form_), 0);
    EXPECT_EQ(platform::clipboardText(0), "SEQ 0 valid=1 obj=14 nptr=0 sF=0 sS=0\r\n");
    ASSERT_EQ(blyDbgPrintUndo(form_), 0);
    // Adding one line makes two undo entries with the same no=2, one for obj 0 and one for obj 14,
    // the line's number in the listing above.
    EXPECT_EQ(platform::clipboardText(0),
              "UNDO 0 no=2 sousa=6 obj=0 ptr=0\r\nUNDO 1 no=2 sousa=6 obj=14 ptr=0\r\n");
    form_.undo();
    EXPECT_EQ(blyDbgUndoGet(form_, 0), 2);
    EXPECT_EQ(blyDbgUndoGet(form_, 1), 0);
    blyClearUndoBuffer(form_);
    EXPECT_EQ(blyDbgUndoGet(form_, 2), 0);
}

}  // namespace
}  // namespace ox
