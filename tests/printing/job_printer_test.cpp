// The printer of a job, on the built-in printer that writes PDF files.
#include <gtest/gtest.h>

#include <fstream>

#include "engine/barcode/test_symbol_picture.h"
#include "include/oxrapi101.h"
#include "platform/gdi.h"
#include "platform/print_dialogs.h"
#include "tests/support/form_writer.h"
#include "tests/support/print_service.h"
#include "tests/support/rendered_page.h"

namespace ox::test {
namespace {

// Has to be the same name as DefaultPrinter in the settings file below, because the tests reach
// this printer both by its name and by an empty one.
constexpr char kPrinter[] = "OxelReport PDF";

// Gives each test a folder, a settings file, an A3 form that lies across, an upright A4 form and
// an open printer job. Requests go through the C interface, and what comes out is judged by the
// PDF file in the folder.
class JobPrinter : public testing::Test {
  protected:
    // The socket named here does not exist, so queues of the machine that runs the tests play no
    // part.
    JobPrinter() {
        ::cupsSetServer(path("none").c_str());
        // The stream is a temporary object, so the file is written and closed at the end of this
        // statement, before its path goes into the environment. Folder is where a document without
        // a file name of its own ends up.
        std::ofstream(path("settings.ini"))
            << "[Printing]\nDefaultPrinter=OxelReport PDF\nFolder=" << folder_.path() << "\n";
        ::setenv("OXELREPORT_SETTINGS", path("settings.ini").c_str(), 1);
        // Sizes are in twips, 20 to a point: 23811 / 20 = 1190.55 and 16838 / 20 = 841.9, which
        // print() tells as 1191x842. Forms number their papers otherwise than printer settings do:
        // A3 is 3 here and 8 there, A4 is 5 here and 9 there.
        makeForm("a3.oxf", 3, 2, 23811, 16838);
        makeForm("a4.oxf", 5, 1, 11906, 16838);
        job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
    }
    ~JobPrinter() override {
        oxClose(job);
        // Some handlers hold references to variables of a test that has ended by now, so none may
        // stay behind for the next one.
        platform::setPrintDialogHandler(nullptr);
        platform::setPrinterSettingsHandler(nullptr);
        ::unsetenv("OXELREPORT_SETTINGS");
        ::cupsSetServer(nullptr);
    }

    // Returns a new string, so c_str() of it is good until the end of the full expression. Keep
    // the string itself where the pointer has to live longer.
    std::string path(const std::string& name) const { return folder_.path() + "/" + name; }

    void makeForm(const char* name, std::int16_t kind, std::int16_t orientation, std::int32_t width,
                  std::int32_t height) const {
        FormWriter form;
        auto& page = form.addPage("page").header.page;
        page.paperKind = kind;
        page.orientation = orientation;
        page.paperWidth = width;
        page.paperHeight = height;
        form.save(path(name));
    }

    // The sizes in points of pages with these forms, or of one without a form.
    std::string print(std::initializer_list<const char*> forms) const {
        // Each form is set before the document starts or its page is drawn, so that the page can
        // take its paper. The result has one entry for every printed page, copies included, with a
        // blank after each: "1191x842 595x842 ".
        bool started = false;
        if (forms.size() == 0) {
            EXPECT_EQ(oxStartDoc(job, "Pages", path("out.pdf").c_str()), 0);
            EXPECT_EQ(oxEndPage(job), 0);
        }
        for (const char* form : forms) {
            EXPECT_EQ(oxSetForm(job, path(form).c_str(), 1, "", 100, 0, 0), 0);
            // exchange returns the old value, so the document starts in the first pass and not
            // again.
            if (!std::exchange(started, true)) {
                EXPECT_EQ(oxStartDoc(job, "Pages", path("out.pdf").c_str()), 0);
            }
            EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
            EXPECT_EQ(oxEndPage(job), 0);
        }
        // The file is read after the end of the document. pdfinfo tells "Page 1 size: 1190.55 x
        // 841.89 pts", of which fields 4 and 6 are the width and height; it stops after page 9, so
        // longer documents would seem shorter than they are.
        EXPECT_EQ(oxEndDoc(job), 0);
        return outputOf("pdfinfo -l 9 " + path("out.pdf") +
                        " | LC_ALL=C awk '/ x .* pts/{printf \"%.0fx%.0f \", $4, $6}'");
    }

    // A test may close this job and put another in its place, but has to leave an open one for the
    // destructor.
    std::int32_t job = 0;
    const TempFolder folder_;
};

TEST_F(JobPrinter, ThePaperOfTheFormCounts) {
    EXPECT_EQ(print({"a3.oxf", "a4.oxf", "a3.oxf"}), "1191x842 595x842 1191x842 ");
}

TEST_F(JobPrinter, AChosenPaperCountsMore) {
    // The first field is the orientation, the second the paper and the sixth the number of copies;
    // quotes keep a comma inside a field. An empty field leaves the matter to the form, so ",9" is
    // A4 across. Paper 256 has its own length and width in tenths of a millimetre: 1000 are 100 mm
    // or 283 points, 2000 are 567. Requests do not add up: "1" is on A3 again after ",9", and in
    // one copy.
    for (const auto& [settings, sizes] : {std::pair{",,,,,2", "1191x842 1191x842 "},
                                          {",9", "842x595 "},
                                          {"1", "842x1191 "},
                                          {"1,9", "595x842 "},
                                          {"2,\"9,1\"", "842x595 "},
                                          {"1,256,2000,1000", "283x567 "}}) {
        EXPECT_EQ(oxSetDevMode(job, 1, kPrinter, settings), 0) << settings;
        EXPECT_EQ(print({"a3.oxf"}), sizes) << settings;
    }
}

TEST_F(JobPrinter, DefaultsChangeOnlyWhenAsked) {
    // With 1 as second argument a request is for this job, with 0 it changes what is stored for
    // the printer. That is why the same "2,11" leaves the stored text alone at first and then
    // shows up in it.
    char before[100], after[100];
    ASSERT_EQ(oxGetPrinterDevMode(kPrinter, sizeof before, before), 0);
    EXPECT_EQ(oxSetDevMode(job, 1, "", "2,11"), 0);
    ASSERT_EQ(oxGetPrinterDevMode(kPrinter, sizeof after, after), 0);
    EXPECT_STREQ(after, before);
    EXPECT_EQ(oxSetDevMode(job, 0, "", "2,11"), 0);
    ASSERT_EQ(oxGetPrinterDevMode(kPrinter, sizeof after, after), 0);
    // The comma belongs to the comparison, or a paper such as 110 would pass for 11.
    EXPECT_EQ(std::string(after).substr(0, 5), "2,11,");
    EXPECT_EQ(oxSetDevMode(job, 0, "", "1"), 0);  // the paper stays
    ASSERT_EQ(oxGetPrinterDevMode(kPrinter, sizeof after, after), 0);
    EXPECT_EQ(std::string(after).substr(0, 5), "1,11,");
}

TEST_F(JobPrinter, FormsKeepTheirPaperWhateverIsStoredForThePrinter) {
    // Stores upright A5 and two copies. The text that is read back is then stored again, so what
    // the printer tells must be valid as a request too.
    EXPECT_EQ(oxSetDevMode(job, 0, "", "1,11,,,,2"), 0);
    char stored[100];
    ASSERT_EQ(oxGetPrinterDevMode(kPrinter, sizeof stored, stored), 0);
    EXPECT_EQ(oxSetDevMode(job, 0, "", stored), 0);
    // The old job has to be closed here, as its number is lost with the assignment. The new one
    // starts from what is stored now.
    oxClose(job);
    job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
    // Without a form the stored A5 counts. With one the paper comes from the form, but the two
    // copies remain until a request asks for one.
    EXPECT_EQ(print({}), "420x595 420x595 ");
    EXPECT_EQ(print({"a3.oxf"}), "1191x842 1191x842 ");
    EXPECT_EQ(oxSetDevMode(job, 1, "", ",,,,,1"), 0);
    EXPECT_EQ(print({"a3.oxf"}), "1191x842 ");
}

TEST_F(JobPrinter, BadRequestsChangeNothing) {
    EXPECT_EQ(oxSetDevMode(job, 1, "", "1,9"), 0);
    // An unknown printer, an empty request and a settings file that is not there are refused in
    // turn. The page is still upright A4 afterwards, as the request before them wanted.
    EXPECT_EQ(oxSetDevMode(job, 1, "nobody", "2"), OX_ERR_NO_PRINTER);
    EXPECT_EQ(oxSetDevMode(job, 1, "", ""), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxSetDevMode(job, 0, "", "D:\\set\\a.dev"), OX_ERR_ARGUMENT);
    EXPECT_EQ(print({"a3.oxf"}), "595x842 ");
}

TEST_F(JobPrinter, SettingsChangeBetweenPages) {
    oxSetForm(job, path("a3.oxf").c_str(), 1, "", 100, 0, 0);
    ASSERT_EQ(oxStartDoc(job, "Pages", path("out.pdf").c_str()), 0);
    oxDrawForm(job, OX_DRAW_ALL);
    EXPECT_EQ(oxEndPage(job), 0);
    // While a document runs, an unknown name is no error, unlike between documents.
    EXPECT_EQ(oxSetDevMode(job, 1, "nobody", "1,9"), 0);  // the printer stays
    oxDrawForm(job, OX_DRAW_ALL);
    EXPECT_EQ(oxSetDevMode(job, 1, "", "1,11"), 0);  // of the next page: this one has its form
    EXPECT_EQ(oxEndPage(job), 0);
    oxDrawForm(job, OX_DRAW_ALL);
    EXPECT_EQ(oxEndPage(job), 0);
    // This page has a line but no form, so a change of paper still reaches it after something was
    // drawn: it comes out as upright A3, 842x1191.
    EXPECT_EQ(oxDrawLine(job, 0, 0, 5000, 5000), 0);
    EXPECT_EQ(oxSetDevMode(job, 1, "", "1,8"), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(outputOf("pdfinfo -l 9 " + path("out.pdf") +
                       " | LC_ALL=C awk '/ x .* pts/{printf \"%.0fx%.0f \", $4, $6}'"),
              "1191x842 595x842 420x595 842x1191 ");
}

TEST_F(JobPrinter, NamesItsFileAfterTheDocument) {
    // The names below are UTF-8, so the job has to be told before it gets them.
    ASSERT_EQ(oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8), 0);
    // The first name begins with a character beyond 16 bits and must come through whole. The
    // second has 22 characters, of which the file keeps 20 and then gets its ending.
    for (const auto& [name, file] :
         {std::pair{"𠮷田様 請求書", "𠮷田様 請求書.pdf"},
          {"㈱髙﨑 請求書 2026年4月分 第三営業所", "㈱髙﨑 請求書 2026年4月分 第三営.pdf"}}) {
        // Without a file name the printer makes one from the title, in the folder of the settings
        // file.
        ASSERT_EQ(oxStartDoc(job, name, ""), 0);
        EXPECT_EQ(oxDrawLine(job, 0, 0, 5000, 5000), 0);
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_TRUE(std::ifstream(path(file)).is_open()) << file;
    }
}

// A printed file is often read with other dots than it was made for.
TEST_F(JobPrinter, MatrixCodesScanInOtherDotsToo) {
    // The eighth field is the resolution, here 300 dots per inch.
    EXPECT_EQ(oxSetDevMode(job, 1, kPrinter, "1,9,,,,,,300"), 0);
    ASSERT_EQ(oxStartDoc(job, "Codes", path("out.pdf").c_str()), 0);
    constexpr int kColumns = 4, kRows = 5;
    // Spreads 20 codes over A4 in hundredths of a millimetre, so that each lies in its own tile.
    // Number 6 is in column 2 and row 1: x = 700 + 2 * 21000 / 4 = 11200, y = 700 + 1 * 29700 / 5
    // = 6640. Their sizes grow from 1300 to 2440, so their edges fall differently on the dots.
    for (int i = 0; i < kColumns * kRows; ++i)
        EXPECT_EQ(oxDrawBarcode(job, 700 + i % kColumns * 21000 / kColumns,
                                700 + i / kColumns * 29700 / kRows, 1300 + 60 * i, "1,0,8", 0,
                                OX_BARCODE_QR, 0, 0, "A 12345", nullptr),
                  0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    for (const char* dpi : {"180", "203"}) {
        // The 4x5 of the tiles has to agree with kColumns and kRows. The second resolution writes
        // over the pictures of the first, which have the same names.
        outputOf("cd " + folder_.path() + " && pdftoppm -mono -r " + dpi +
                 " out.pdf > page.pbm && convert page.pbm -crop 4x5@ +repage code-%02d.png");
        const std::string read = SymbolPicture::symbolsIn(folder_.path(), "-1 code-*.png");
        int found = 0;
        // Moving on by one character after a hit keeps find from returning the same one for ever.
        for (std::size_t at = 0; (at = read.find("\"A 12345\"", at)) != read.npos; ++at) ++found;
        EXPECT_EQ(found, kColumns * kRows) << dpi << '\n' << read;
    }
}

TEST_F(JobPrinter, ASettingsFileSetsTheJob) {
    platform::setPrinterSettingsHandler(
        [](platform::HWND, const std::string&, platform::DEVMODE& settings) {
            // A value in these settings counts when its flag is set too, so both are changed.
            settings.dmPaperSize = 11;
            settings.dmFields |= platform::DM_PAPERSIZE;
            return true;
        });
    // Success is 1 here, not 0. The two calls that fail afterwards leave the file as it was, for
    // the job still takes A5 from it.
    EXPECT_EQ(oxMakeDevFile(kPrinter, path("a5.dev").c_str()), 1);
    EXPECT_EQ(oxMakeDevFile("nobody", path("a5.dev").c_str()), OX_ERR_OPEN_PRINTER);
    platform::setPrinterSettingsHandler(nullptr);
    EXPECT_EQ(oxMakeDevFile(kPrinter, path("a5.dev").c_str()), OX_ERR_SETTINGS_DIALOG);
    EXPECT_EQ(oxSetDevMode(job, 1, "", path("a5.dev").c_str()), 0);
    // The form lies across and the page is upright: the file carries an orientation as well, where
    // a request with the paper alone would leave that to the form.
    EXPECT_EQ(print({"a3.oxf"}), "420x595 ");
}

TEST_F(JobPrinter, TheDialogStartsFromRequestAndForm) {
    platform::PRINTDLG shown;
    platform::setPrintDialogHandler([&](platform::PRINTDLG& dialog) {
        // Copied before the answer is filled in, so the checks below see what the dialog was
        // opened with: 2 copies, not 3.
        shown = dialog;
        dialog.nCopies = 3;
        dialog.devMode.dmCollate = 1;
        return true;
    });
    oxSetForm(job, path("a3.oxf").c_str(), 1, "", 100, 0, 0);
    // The first page is asked for as 1 but comes back as 3, the third number of the request; the
    // last page stays 10, which is below the 12. The answer ends with 1 copy although 3 were
    // chosen, because the program shall draw its pages once.
    char text[300] = "1,10,3,12,2,0,1";
    const std::string expected = std::string(kPrinter) + ",3,10,1";
    // On success the length of the answer is returned.
    EXPECT_EQ(oxPrintDialog(job, text), static_cast<std::int32_t>(expected.size()));
    EXPECT_EQ(text, expected);
    EXPECT_EQ(shown.nToPage, 10);
    EXPECT_EQ(shown.nCopies, 2);
    EXPECT_EQ(shown.devMode.dmPaperSize, platform::DMPAPER_A3);
    EXPECT_TRUE(shown.Flags & platform::PD_COLLATE);
    EXPECT_FALSE(shown.Flags & platform::PD_NOPAGENUMS);
    // The first dialog gave the job its printer, and a second one is refused from then on.
    EXPECT_EQ(oxPrintDialog(job, text), OX_ERR_HAS_PRINTER);
    // The user left the paper to the form, and the printer makes the copies.
    EXPECT_EQ(print({"a4.oxf"}), "595x842 595x842 595x842 ");
}

TEST_F(JobPrinter, TheSizedDialogAnswersCollateToo) {
    platform::PRINTDLG shown;
    platform::setPrintDialogHandler([&](platform::PRINTDLG& dialog) {
        shown = dialog;
        return false;
    });
    char text[100] = "";
    // A cancelled dialog gives the job no printer, so the same job may ask again below. An empty
    // request has no pages to choose from, which the flag shows.
    EXPECT_EQ(oxPrintDialogEx(job, "", sizeof text, text), OX_ERR_CANCELLED);
    EXPECT_TRUE(shown.Flags & platform::PD_NOPAGENUMS);
    platform::setPrintDialogHandler([&](platform::PRINTDLG& dialog) {
        dialog.devMode.dmPaperSize = platform::DMPAPER_A4;
        dialog.devMode.dmFields |= platform::DM_PAPERSIZE;
        return true;
    });
    oxSetForm(job, path("a3.oxf").c_str(), 1, "", 100, 0, 0);
    EXPECT_EQ(oxPrintDialogEx(job, "0,0,0,0,1,1,1", sizeof text, text), 0);
    // The number after the copies is the collating, which the other dialog does not tell.
    EXPECT_EQ(text, std::string(kPrinter) + ",0,0,1,1");
    EXPECT_EQ(print({"a3.oxf"}), "842x595 ");  // the user chose A4
}

TEST_F(JobPrinter, ADialogWithoutAJobGivesItsContext) {
    char text[300] = "";
    // With no handler set there is no dialog, and 0 is returned instead of a context.
    EXPECT_EQ(oxGetPrintDC(text), 0);  // nobody there
    platform::setPrintDialogHandler([](platform::PRINTDLG&) { return true; });
    const std::int32_t dc = oxGetPrintDC(text);
    ASSERT_GT(dc, 0);
    EXPECT_EQ(text, std::string(kPrinter) + ",0,0,1");
    // The context belongs to the caller. Its number is no longer valid after the first deletion,
    // so the second one fails.
    EXPECT_EQ(oxDeletePrintDC(dc), 0);
    EXPECT_EQ(oxDeletePrintDC(dc), OX_ERR_DELETE_DC);
}

TEST_F(JobPrinter, PrintersAnswerByNumber) {
    char text[100] = "as it was";
    // Success does not mean that there is a text: this number leaves the buffer as it was.
    EXPECT_EQ(oxGetPrinterString(kPrinter, 1, sizeof text, text), 0);
    EXPECT_STREQ(text, "as it was");
    EXPECT_EQ(oxGetPrinterString("", 2, sizeof text, text), 0);
    EXPECT_STREQ(text, "winprint");
    // A buffer that is too small makes the call return the size it needs: 8 characters of
    // "RAW,TEXT" and the closing null are 9.
    EXPECT_EQ(oxGetPrinterString(",winprint", 6, 3, text), 9);
    EXPECT_EQ(oxGetPrinterString(",winprint", 6, sizeof text, text), 0);
    EXPECT_STREQ(text, "RAW,TEXT");
    EXPECT_EQ(oxGetPrinterString("nobody", 2, sizeof text, text), OX_ERR_READ_PRINTER);
    EXPECT_EQ(oxSetPrinterString(kPrinter, 1, "x"), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxSetPrinterString(kPrinter, 2, "x"), OX_ERR_WRITE_PRINTER);
    EXPECT_EQ(oxSetPrinterString(kPrinter, 3, "TEXT"), 0);

    EXPECT_EQ(oxGetPrinterLong(kPrinter, 1), 2);
    EXPECT_EQ(oxGetPrinterLong(kPrinter, 5), 1);
    // Number 1 ends as 1, so the check after the loop shows whether setting 2 and 5 has touched
    // it.
    for (const auto& [id, value] : {std::pair{1, 3}, {1, 1}, {2, 1}, {5, 0}, {5, 1}}) {
        EXPECT_EQ(oxSetPrinterLong(kPrinter, id, value), 0);
        EXPECT_EQ(oxGetPrinterLong(kPrinter, id), value);
    }
    EXPECT_EQ(oxGetPrinterLong(kPrinter, 1), 1);  // untouched by the others
    EXPECT_EQ(oxSetPrinterLong(kPrinter, 1, 0), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxSetPrinterLong(kPrinter, 2, 2), OX_ERR_ARGUMENT);
    // An empty name is refused for numbers, though it is accepted for strings above.
    EXPECT_EQ(oxGetPrinterLong("", 1), OX_ERR_ARGUMENT);
}

TEST_F(JobPrinter, PagesOfADocumentThatNobodyEndedAreMissed) {
    for (const std::int32_t kind : {OX_KIND_PRINTER, OX_KIND_METAFILES, OX_KIND_XPS, OX_KIND_TIFF})
        for (const bool ends : {false, true}) {
            const std::int32_t each = oxCreate(kind, 0, 0, 0, 21000, 29700, path("pages").c_str());
            EXPECT_EQ(oxStartDoc(each, "Pages", ""), 0);
            EXPECT_EQ(oxEndPage(each), 0);
            // oxEndDoc is not called at all in the pass without an end. oxClose is then the last
            // chance to tell that the pages were lost.
            EXPECT_EQ(ends ? oxEndDoc(each) : 0, 0);
            EXPECT_EQ(oxClose(each), ends ? 0 : OX_ERR_OUTPUT) << kind;
        }
}

TEST_F(JobPrinter, MetafilesArePrintedOnTheirPaperAsTheyWereDrawn) {
    FormWriter form;
    FormPage& page = form.addPage();
    page.header.page = {3, 2, 23811, 16838, 23811, 16838, 0, 0, 5669, 5669, 1, 1};  // A3 across
    // The black box is 2880 twips wide, which are 144 points, and the gradient begins at the same
    // corner but is twice as wide. At 72 dots per inch x 200 is where both lie and must be black;
    // x 360 is where the gradient lies alone.
    page.box(2880, 2880, 2880, 2880).fpat = 1;
    Box2Record& gradient = page.box(2880, 2880, 5760, 2880);  // lets the black one show through
    gradient.fpat = 101;
    // The highest byte of a colour is blue, so this is full blue and green without red. The check
    // of channel 2 below reads that blue.
    gradient.attributes.gradColor1 = gradient.attributes.gradColor2 = 0xFFFF00;
    form.save(path("gradient.oxf"));
    FormWriter upright;
    upright.addPage().header.page = {5, 1, 11906, 16838, 11906, 16838, 0, 0, 5669, 5669, 1, 1};
    upright.save(path("upright.oxf"));
    const std::int32_t drawn = oxCreate(OX_KIND_METAFILES, 0, 0, 0, 0, 0, path("pages").c_str());
    EXPECT_EQ(oxStartDoc(drawn, "Gradient", ""), 0);  // its page takes the paper of the first form
    for (const char* const name : {"gradient.oxf", "upright.oxf"}) {
        EXPECT_EQ(oxSetForm(drawn, path(name).c_str(), 1, "", 100, 0, 0), 0);
        EXPECT_EQ(oxDrawForm(drawn, OX_DRAW_ALL), 0);
        EXPECT_EQ(oxEndPage(drawn), 0);
    }
    EXPECT_EQ(oxEndDoc(drawn), 0);
    EXPECT_EQ(oxClose(drawn), 0);
    std::int32_t failed = 0;
    // The title also names the file, hence metafiles.pdf.
    EXPECT_EQ(oxPrintCMF(100, 0, 0, 1, kPrinter, "metafiles", path("pages").c_str(), &failed), 0);
    const RenderedPage printed = readPixmap("pdftoppm -r 72 -singlefile " + path("metafiles.pdf"));
    EXPECT_NEAR(printed.width, 1191, 1);
    EXPECT_NEAR(printed.height, 842, 1);
    EXPECT_EQ(printed.colour(200, 200), 0U);
    EXPECT_EQ(printed.at(360, 200, 2), 255);
    // pdfinfo puts the name of the paper behind each size. The second page has to be A4 and not
    // the paper of the first.
    EXPECT_EQ(outputOf("pdfinfo -l 9 " + path("metafiles.pdf") + " | grep -o '(A.)' | tr -d '\n'"),
              "(A3)(A4)");
}

// A picture of them would let it fade for readers with fewer dots.
TEST_F(JobPrinter, AThinLineAboveChartsAndTextsWithEffectsStaysBlack) {
    FormWriter form;
    const int font = form.addFont("ＭＳ ゴシック");
    FormPage& sheet = form.addPage();
    // The lines are 35 and 95 mm down, and with a margin of 10 mm they are looked for at 45 and
    // 105 mm. One is just above the title, the other crosses the chart, which begins at 100 mm.
    for (const std::int32_t y : {1984, 5386}) sheet.line(0, y, 10772, y).lwidth = 1;
    Text2Record& title = sheet.text(5000, 2300, 5000, 800, font, 360, "見積書");
    title.fpat = 101;
    title.attributes.gradColor1 = 0x0000FF;
    form.save(path("title.oxf"));
    EXPECT_EQ(oxSetForm(job, path("title.oxf").c_str(), 1, "", 100, 0, 0), 0);
    ASSERT_EQ(oxStartDoc(job, "Line", path("line.pdf").c_str()), 0);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    EXPECT_EQ(oxDrawGraph(job, 2, 9000, 10000, 9000, 5000, "10,20,30", "Arial,8", "0,40,10",
                          "A,255,,,1,,,B,0,,,1,,,C,0,,,1", ""),
              0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    const RenderedPage page = readPixmap("pdftoppm -r 100 -singlefile " + path("line.pdf"));
    ASSERT_GT(page.width, 800);
    for (const std::int32_t y : {4500, 10500}) {  // with the margin
        // Takes the darkest of eight rows, so a line that is a few dots off is still found. x 100
        // is about 25 mm, beside title and chart; x 600 is about 152 mm, in their range. The line
        // must be equally dark at both.
        const auto darkest = [&](std::int32_t x) {
            std::uint8_t least = 255;
            for (std::int32_t row = -4; row < 4; ++row)
                least = std::min(least, page.at(x, y * 100 / 2540 + row));
            return least;
        };
        EXPECT_LT(darkest(100), 100) << y;
        EXPECT_EQ(darkest(600), darkest(100)) << y;
    }
}

TEST_F(JobPrinter, ThinDashesAreAsLongAsInAPdf) {
    // Counts the places where paper turns into ink along the line. Three rows are looked at
    // together, since the line may fall one row higher or lower: 5000 * 150 / 2540 is 295.
    const auto dashesIn = [&](const std::string& file) {
        const RenderedPage page = readPixmap("pdftoppm -r 150 -gray -singlefile " + path(file));
        const std::int32_t row = 5000 * 150 / 2540;
        int dashes = 0;
        for (std::int32_t x = 1; x < page.width; ++x) {
            const auto isInk = [&](std::int32_t at) {
                return std::min({page.at(at, row - 1), page.at(at, row), page.at(at, row + 1)}) <
                       128;
            };
            dashes += isInk(x) && !isInk(x - 1);
        }
        return dashes;
    };
    // The PDF job got its file when it was created, the printer job gets it with the document.
    const auto drawn = [&](std::int32_t to, std::int32_t style, const std::string& file) {
        EXPECT_EQ(oxSetLong(to, OX_LONG_LINE_STYLE, style), 0);
        EXPECT_EQ(oxStartDoc(to, "Dashes", to == job ? path(file).c_str() : ""), 0);
        EXPECT_EQ(oxDrawLine(to, 1000, 5000, 20000, 5000), 0);
        EXPECT_EQ(oxEndPage(to), 0);
        EXPECT_EQ(oxEndDoc(to), 0);
    };
    for (const std::int32_t style : {1, 2, 3, 4}) {
        const std::int32_t pdf = oxCreate(OX_KIND_PDF, 0, 0, 0, 0, 0, path("job.pdf").c_str());
        drawn(pdf, style, "");
        EXPECT_EQ(oxClose(pdf), 0);
        const int expected = dashesIn("job.pdf");
        // Without this a line that has no dashes in either file would pass the comparison.
        EXPECT_GT(expected, 25) << style;
        for (const char* dpi : {"180", "300", "600"}) {
            EXPECT_EQ(oxSetDevMode(job, 1, kPrinter, (std::string("1,9,,,,,,") + dpi).c_str()), 0);
            drawn(job, style, "printed.pdf");
            // A tenth of the count, rounded down, may be missing or too many.
            EXPECT_NEAR(dashesIn("printed.pdf"), expected, expected / 10) << style << ' ' << dpi;
        }
    }
}

TEST_F(JobPrinter, RawFilesArriveAsTheyAre) {
    // The length has to be given, because the text begins with a null and would be empty without
    // it.
    const std::string bytes("\0\1\x1b%raw", 7);
    std::ofstream(path("raw.bin")) << bytes;
    // A printer name of 300 characters is passed over and the file still printed, whereas a short
    // unknown one gives -5.
    EXPECT_EQ(oxPrintFile(path("raw.bin").c_str(), std::string(300, 'x').c_str()), 0);
    std::ifstream printed(path("raw.bin.prn"));
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(printed), {}), bytes);
    EXPECT_EQ(oxPrintFile(path("none").c_str(), ""), -4);
    EXPECT_EQ(oxPrintFile(path("raw.bin").c_str(), "nobody"), -5);
}

}  // namespace
}  // namespace ox::test
