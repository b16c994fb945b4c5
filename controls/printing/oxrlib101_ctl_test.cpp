/*
 * Plays the host: puts properties, runs Start(), the drawing calls, NewPage() and End(), then
 * checks the returned codes and reads the files back with tools such as pdftotext, pdfinfo and
 * identify. The fixture gives a test its own folder, a form of two pages and an output file that
 * already holds "old", so a test can tell whether a job has touched it. Tests that install a
 * handler for a dialog remove it again, since it is not part of the control.
 */
#include "include/oxrlib101.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QFile>
#include <fstream>
#include <vector>

#include "platform/files.h"
#include "platform/gdi.h"
#include "platform/print_dialogs.h"
#include "tests/printing/two_trays.h"
#include "tests/support/form_writer.h"
#include "tests/support/print_service.h"
#include "tests/support/temp_folder.h"

namespace ox::test {
namespace {

// The error numbers lie above the largest int, and the control returns them as negative ones:
// 0x800A042A is 2148140074 and becomes -2146827222.
constexpr int code(std::uint32_t number) {
    return static_cast<int>(number);
}

// Starts with PDF output (9). The form has a field "name" on its page "first", while "second" has
// just a line, so tests can ask for a field that the current page lacks.
class PrintingControl : public testing::Test {
  protected:
    PrintingControl() {
        FormWriter form;
        const int font = form.addFont("ＭＳ 明朝");
        form.addPage("first").data(1200, 3000, 3000, 400, font, 105, "name", "&&&&&&&&&&");
        form.addPage("second").line(1000, 1000, 5000, 1000);
        form.save(path("form.oxf").toStdString());
        std::ofstream(path("out").toStdString()) << "old";
        control.setOutDevice(9);
        control.setFormName(path("form.oxf"));
        control.setOutFileName(path("out"));
    }

    QString path(const char* name) const {
        return QString::fromStdString(folder.path() + '/' + name);
    }
    std::string output() const {
        const auto bytes = platform::readFile(path("out").toStdString());
        // An absent file reads as "missing", which differs from an empty file and from "old".
        return bytes ? std::string(bytes->begin(), bytes->end()) : "missing";
    }
    void expectOk(int result) const {
        EXPECT_EQ(result, 0) << control.errorDescription().toStdString();
    }
    // Of one page with the form: what a command tells of its file.
    std::string tellOfPage(const std::string& command, const std::string& filter = "") {
        // Overwrites the output file on each call, so a test can change properties and ask again.
        // The path stands in single quotes for the shell, and filter is put behind it, for
        // instance as a pipe.
        expectOk(control.Start());
        expectOk(control.DrawForm());
        expectOk(control.NewPage());
        expectOk(control.End());
        return outputOf(command + " '" + path("out").toStdString() + "'" + filter);
    }
    // grep keeps just the paper's name in brackets and ends it with a line feed, hence the
    // "(A3)\n" in the comparisons.
    std::string paperOfPage() { return tellOfPage("pdfinfo", " | grep -o '(A.)'"); }

    // Declared before the control and so destroyed after it.
    const TempFolder folder;
    COxrlib101Ctl control;
};

// For each end of a range, the last allowed value must be taken and the next one refused, with the
// allowed one still in place afterwards. Copies takes 1 and refuses 0, then takes 10000 and
// refuses 10001.
TEST_F(PrintingControl, RefusesWhatLiesBeyondARange) {
    struct Range {
        const char* name;
        int low, high;
        std::uint32_t error;
        const char* text;
    };
    constexpr char kPages[] = "[1～10000]の範囲で設定してください";
    constexpr int kMost = std::numeric_limits<int>::max();
    const Range kRanges[] = {
        {"Copies", 1, 10000, 0x800A042A, kPages},
        {"FromPage", 1, 10000, 0x800A0429, kPages},
        {"ToPage", 1, 10000, 0x800A0429, kPages},
        {"MinPage", 0, 10000, 0x800A0429, kPages},
        {"MaxPage", 0, 10000, 0x800A0429, kPages},
        {"PageNo", 0, 10000, 0x800A041D, "値が不正です"},
        {"DrawFormMode", 1, 3, 0x800A0425, "[1～3]の範囲で設定してください"},
        {"FillPattern", 0, 39, 0x800A0424, "[0～39]の範囲で設定してください"},
        {"FontAngle", 0, 359, 0x800A0421, "[0～359]の範囲で設定してください"},
        {"FontScale", 1, 1000, 0x800A0420, "[1～1000]の範囲で設定してください"},
        {"FontSize", 1, 2000, 0x800A041F, "[1～2000]の範囲で設定してください"},
        {"FormScale", 1, 1000, 0x800A041E, "[1～1000]の範囲で設定してください"},
        {"LeftMargin", -100000, 100000, 0x800A0427, "左マージン設定エラー[-100000～100000]"},
        {"TopMargin", -100000, 100000, 0x800A0428, "上マージン設定エラー[-100000～100000]"},
        {"LineStyle", 0, 4, 0x800A0423, "[0～4]の範囲で設定してください"},
        {"LineWidth", 0, kMost, 0x800A0422, "0以上の値を設定してください"},
        {"SetPrinter", 0, 3, 0x800A042B, "[0～3]の範囲で設定してください"},
        {"Collate", 0, 1, 0x800A0468, "[0～1]の範囲で設定してください"},
        {"AllowSelection", 0, 1, 0x800A0469, "[0～1]の範囲で設定してください"},
        {"JpegQuality", 1, 100, 0x800A0470, "[1～100]の範囲で設定してください"},
        {"PrintMode", 0, 2, 0x800A042F, "パラメータエラー"},
        {"CharacterSet", 0, 1, 0x800A042F, "パラメータエラー"},
        {"JpegProgressive", 0, 1, 0x800A042F, "パラメータエラー"},
        {"TiffCompression", 0, 1, 0x800A042F, "パラメータエラー"},
        {"OutDevice", 1, 13, 0x800A041C,
         "[1:ｳｨﾝﾄﾞｳ,2:ﾌﾟﾘﾝﾀ,3:ﾋﾞｯﾄﾏｯﾌﾟ形式,5:RDF形式,7:RDFｻｰﾋﾞｽ,9:PDF形式]から選択してください"},
    };
    std::pair<int, QString> told;
    // The signal must carry the same number and text that the control answers when asked
    // afterwards.
    QObject::connect(&control, &COxrlib101Ctl::failed, [&](int number, const QString& text) {
        told = {number, text};
    });
    for (const Range& range : kRanges) {
        SCOPED_TRACE(range.name);
        // Held in 64 bits because one above the largest int, the upper end of LineWidth, would
        // overflow. That value cannot be passed as an int either, so the loop skips it.
        const std::int64_t beyond[] = {std::int64_t{range.low} - 1, std::int64_t{range.high} + 1};
        for (const int end : {0, 1}) {
            const int good = end ? range.high : range.low;
            expectOk(control.invoke(range.name, {good}).toInt());
            if (beyond[end] > kMost) continue;
            EXPECT_EQ(control.invoke(range.name, {int(beyond[end])}), code(range.error));
            EXPECT_EQ(control.errorNumber(), code(range.error));
            EXPECT_EQ(control.errorDescription(), range.text);
            EXPECT_EQ(told, std::pair(control.errorNumber(), control.errorDescription()));
            EXPECT_EQ(control.property(range.name), good);
        }
    }
    // These lie between 1 and 13 but are not among the kinds offered, so a check of the two ends
    // would not be enough.
    for (const int kind : {4, 6, 8}) EXPECT_EQ(control.setOutDevice(kind), code(0x800A041C));
    // The refusals above come from the control itself, and none of them leaves an engine error
    // behind.
    EXPECT_EQ(control.LastDllError(), 0);
}

// Follows one job from start to end: the old file must stay until End(), and the document must
// stay available after it.
TEST_F(PrintingControl, WritesADocumentWhenItHasEnded) {
    expectOk(control.Start());
    // A second Start() is refused but leaves the running job usable, as the calls after it show.
    EXPECT_EQ(control.Start(), code(0x800A0463));
    expectOk(control.SetFieldText("name", "𠮷野"));  // which no code page has
    // An unknown field fails with engine error -70, and the job still goes on.
    EXPECT_EQ(control.SetFieldText("nobody", "x"), code(0x800A0414));
    EXPECT_EQ(control.LastDllError(), -70);
    expectOk(control.SetFieldString("name", 1, "山田"));  // without effect, as SaveFile
    expectOk(control.DrawForm());
    expectOk(control.NewPage());
    expectOk(control.SaveFile());
    // None of these opens another page, and the kind of the job stays.
    expectOk(control.setFrColor(255));
    expectOk(control.setPageNo(2));
    expectOk(control.setOutDevice(2));
    // Output was switched to 2 just before, yet End() still writes a PDF, as a job keeps the kind
    // it started with.
    EXPECT_EQ(output(), "old");
    expectOk(control.End());
    EXPECT_TRUE(output().starts_with("%PDF"));
    EXPECT_THAT(outputOf("pdftotext " + path("out").toStdString() + " -"),
                testing::HasSubstr("𠮷野"));
    // The kind is still 2, which offers no document data. Putting 9 back makes the same bytes
    // available without another print.
    EXPECT_EQ(control.DocumentData(), "");
    EXPECT_EQ(control.errorNumber(), code(0x800A046D));
    control.setOutDevice(9);
    EXPECT_EQ(control.PdfData().toStdString(), output());
    // The job is over, and its document has been written, so there is nothing left to end.
    EXPECT_EQ(control.End(), code(0x800A0405));
}

// Covers a page left open, an aborted job, a picture file that cannot be written and a form that
// is missing. Neither the old file nor the data of the document before may be mistaken for a
// result.
TEST_F(PrintingControl, AJobThatFailsLeavesNothingButTheOldFile) {
    const auto makeDocument = [&] {
        // Without a file name the document stays in memory. That gives the failing job after it
        // something to clear, and without it the check for empty data would prove nothing.
        control.setOutFileName("");
        expectOk(control.Start());
        expectOk(control.DrawForm());
        expectOk(control.NewPage());
        expectOk(control.End());
        EXPECT_FALSE(control.DocumentData().isEmpty());
        control.setOutFileName(path("out"));
    };
    for (const int kind : {5, 9, 11}) {
        control.setOutDevice(kind);
        makeDocument();
        expectOk(control.Start());
        expectOk(control.DrawForm());
        // DrawForm() has opened a page and NewPage() was left out. End() must refuse the document
        // and must not write it without that page.
        EXPECT_EQ(control.End(), code(0x800A03EA)) << "a page is open";
        EXPECT_EQ(control.LastDllError(), -34);
        EXPECT_EQ(output(), "old");
        EXPECT_EQ(control.DocumentData(), "") << "that of the customer before";

        // Here the page is complete, so it is the abort alone that keeps the file from being
        // written.
        expectOk(control.Start());
        expectOk(control.DrawForm());
        expectOk(control.NewPage());
        expectOk(control.AbortDoc());
        EXPECT_EQ(output(), "old");
    }
    control.setOutDevice(12);
    // One name leads to a folder that does not exist; the other has a zero character inside, where
    // a C string would end and so name the existing file "out".
    for (const QString& name : {path("no folder/page.png"), path("out") + QChar() + ".png"}) {
        control.setOutFileName(name);
        expectOk(control.Start());
        // Kind 12 reports the bad name when the page ends, and End() fails as well, so a host that
        // overlooks the first error still learns of it.
        EXPECT_EQ(control.NewPage(), code(0x800A03EB));
        EXPECT_EQ(control.End(), code(0x800A03EA)) << "of a document that lacks a page";
    }
    makeDocument();
    // A Start() that fails leaves no job for NewPage(), and it also clears the document that
    // makeDocument() has just made.
    control.setFormName("missing");
    EXPECT_EQ(control.Start(), code(0x800A040D));
    EXPECT_EQ(control.LastDllError(), -42);
    EXPECT_EQ(control.NewPage(), code(0x800A0405));
    EXPECT_EQ(output(), "old");
    EXPECT_EQ(control.DocumentData(), "");
}

// The name is put after the page has ended but before End(), which is early enough for the file to
// be written there.
TEST_F(PrintingControl, APictureMayBeNamedAfterItsPage) {
    control.setOutDevice(12);
    control.setOutFileName("");
    expectOk(control.Start());
    expectOk(control.DrawForm());
    expectOk(control.NewPage());
    expectOk(control.setOutFileName(path("out")));
    expectOk(control.End());
    EXPECT_EQ(control.DocumentData().toStdString(), output());
}

TEST_F(PrintingControl, XpsFilesHaveAPrinterOfTheirOwn) {
    control.setOutDevice(13);
    control.setPrinterName(control.PrinterDefaultName());  // as a print leaves it behind
    control.setPrinterDevMode("1,9,,,,,,,,,,,");
    // Both ways of choosing a printer have to yield an XPS file despite the printer name and
    // settings put above. XPS is a ZIP package, and those begin with "PK".
    for (const int printer : {1, 3}) {
        control.setSetPrinter(printer);
        expectOk(control.Start());
        expectOk(control.DrawForm());
        expectOk(control.NewPage());
        expectOk(control.End());
        EXPECT_TRUE(output().starts_with("PK"));
    }
    // A driver name that is not known stops Start() with one error, and a folder for temporary
    // files that does not exist with another. The driver name is emptied in between so that the
    // second error can show.
    control.setXpsDriverName("nobody");
    EXPECT_EQ(control.Start(), code(0x800A03FF));
    control.setXpsDriverName("");
    control.setTempPathName("/no/such/folder");
    EXPECT_EQ(control.Start(), code(0x800A0402));
}

// U+FFFE is no character, so no font can have it. The call reports it, with its code in the
// description, but draws the characters around it and leaves the job fit to finish.
TEST_F(PrintingControl, TellsWhichCharacterNoFontHas) {
    expectOk(control.Start());
    EXPECT_EQ(control.DrawText(1000, 1000, 9000, 2000, 0, 0, 0, 0, 0, 0, 0, "合計\uFFFE12"),
              code(0x800A0465));
    EXPECT_EQ(control.errorDescription(), "フォント埋め込みができないコードがある fffe");
    EXPECT_EQ(control.DrawGraph(11, 0, 0, 5000, 5000, "1", "", "0,9,3", "a", ""), code(0x800A03F3));
    EXPECT_EQ(control.LastDllError(), -2);
    // Putting the field succeeds; the characters are looked up when the form is drawn, so the
    // error comes from DrawForm().
    expectOk(control.SetFieldText("name", "\uFFFD\uFFFE"));
    EXPECT_EQ(control.DrawForm(), code(0x800A0465));
    expectOk(control.NewPage());
    expectOk(control.End());
    const std::string text = outputOf("pdftotext " + path("out").toStdString() + " -");
    EXPECT_THAT(text, testing::HasSubstr("合計")) << "the rest is drawn";
    EXPECT_THAT(text, testing::HasSubstr("12"));
}

// Data of hosts are filled up with them.
TEST_F(PrintingControl, AZeroCharacterEndsACellAndNotItsRow) {
    // The grid has three columns: a text and two numbers with the format #,##0, which turns 1200
    // into 1,200.
    FormWriter form;
    form.addPage().grid(
        1000, 1000, 6000, 1000, form.addFont("ＭＳ 明朝"), 100,
        "items\t3\t2\t&&&&\t2000\t0\t0\t0\t#,##0\t2000\t0\t0\t0\t#,##0\t2000\t0\t0\t0");
    form.save(path("grid.oxf").toStdString());
    control.setFormName(path("grid.oxf"));
    for (const QString separator : {",", "\t"}) {
        control.setGridSeparator(separator);
        expectOk(control.Start());
        // A bar stands for the zero character and a semicolon for the separator under test. The
        // first cell ends at its zero, so the "x" is lost, and 1200 loses the zeros behind it,
        // while 34 still arrives in the third column.
        QString cells("ねじ|x;1200||;34");
        cells.replace('|', QChar()).replace(";", separator);
        expectOk(control.SetFieldGrid("items", 1, cells));
        expectOk(control.DrawForm());
        expectOk(control.NewPage());
        expectOk(control.End());
        EXPECT_THAT(outputOf("pdftotext -raw " + path("out").toStdString() + " -"),
                    testing::HasSubstr("ねじ 1,200 34"));
    }
    // A value in quotes is refused, wherever it stands.
    expectOk(control.Start());
    // The quoted value stands behind two zero characters, so the refusal with -67 shows that
    // reading goes on past them.
    const QString values = QString("1||,\"2\"").replace('|', QChar());
    control.DrawGraph(1, 0, 0, 5000, 5000, values, "", "0,9,3", "a", "b,0,c,0");
    EXPECT_EQ(control.LastDllError(), -67);
}

// The document is complete when its file cannot be written, so it is kept. The host may put
// another name and call End() once more without drawing again.
TEST_F(PrintingControl, WritesADocumentToAnotherFileWhenTheFirstFails) {
    control.setOutFileName(path("no folder/out"));
    expectOk(control.Start());
    expectOk(control.NewPage());
    EXPECT_EQ(control.End(), code(0x800A040D));
    EXPECT_FALSE(control.DocumentData().isEmpty());
    control.setOutFileName(path("out"));
    expectOk(control.End());
    EXPECT_EQ(control.DocumentData().toStdString(), output());
}

TEST_F(PrintingControl, ADocumentWithoutAFileNeverEndsUpInTheNextOne) {
    // Puts options and a font anew on each call and returns what End() gives, so the same steps
    // serve for a document that fails and for one that succeeds.
    const auto write = [&](const QString& customer, const QString& file) {
        expectOk(control.setOutFileName(file));
        expectOk(control.Key(1, "PDF_TITLE:" + customer));
        expectOk(control.EmbedFont("ＭＳ 明朝"));
        expectOk(control.Start());
        expectOk(control.SetFieldText("name", customer));
        expectOk(control.DrawForm());
        expectOk(control.NewPage());
        return control.End();
    };
    EXPECT_EQ(write("first", path("no folder/out")), code(0x800A040D));
    expectOk(write("second", path("out")));
    // The first document never got a file. Its text must be absent here, which a search for
    // "second" alone would not show, so the whole text is compared.
    EXPECT_EQ(outputOf("pdftotext " + path("out").toStdString() + " -"), "second\n\n\f");

    EXPECT_EQ(write("third", path("no folder/out")), code(0x800A040D));
    // The third document still waits for a file when a new Start() fails. After that, End() must
    // find no job, or it would write the third customer's data into the file "fourth".
    control.setFormName("missing");
    control.setOutFileName(path("fourth"));
    EXPECT_EQ(control.Start(), code(0x800A040D));
    EXPECT_EQ(control.End(), code(0x800A0405));
    EXPECT_FALSE(QFile::exists(path("fourth")));
}

// Options put once must shape the first document and be gone for the second, which the loop makes
// in the same way without putting them again.
TEST_F(PrintingControl, OptionsCountForOneDocument) {
    expectOk(control.SetParam(20, "owner"));
    expectOk(control.Key(1, "PDF_TITLE:月報:rest"));
    EXPECT_EQ(control.Key(6, ""), code(0x800A0436));
    // Setting 20 holds 20 bytes at most, so 21 letters are refused and the "owner" put above
    // stays.
    EXPECT_EQ(control.SetParam(20, QString(21, 'x')), code(0x800A042F));
    // A password that no reader can take, or that would be cut, is none.
    for (const QString& password :
         {QString("𠮷𠮷"), QString("ひみつ"), QString("a%1b").arg(QChar())})
        EXPECT_EQ(control.SetParam(21, password), code(0x800A042F));
    // The value ends at the second colon and would be empty here. For a password that is refused,
    // while the title above merely loses its "rest".
    EXPECT_EQ(control.Key(1, "PDF_USER_PASSWORD::abc"), code(0x800A042F));
    EXPECT_EQ(control.SetParam(52, "101"), code(0x800A042F));
    // Three eras fit, even equal ones; the fourth is refused.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(control.SetParam(54, "20190501：R:令:令和"), i < 3 ? 0 : code(0x800A042F));
    expectOk(control.EmbedFont("ＭＳ 明朝"));
    for (const bool isFirst : {true, false}) {
        expectOk(control.Start());
        // Setting 20 is refused once the job runs, while 52, in the next line, is still taken.
        EXPECT_EQ(control.SetParam(20, "late"), code(0x800A0463));
        expectOk(control.SetParam(52, "3"));
        control.setBookMark("表紙");
        expectOk(control.SetFieldText("name", "見本"));
        expectOk(control.DrawForm());
        expectOk(control.NewPage());
        expectOk(control.End());
        EXPECT_EQ(output().find("/Encrypt") != std::string::npos, isFirst);
        // The bytes after the mark FEFF are 表紙 in UTF-16, the title of the bookmark. Both
        // documents have it, but in the first it is encrypted and cannot be found as plain text.
        EXPECT_EQ(output().find("/Title <FEFF88687D19>") != std::string::npos, !isFirst);
        const std::string fonts = outputOf("pdffonts " + path("out").toStdString());
        // pdffonts tells in these two columns whether a font is embedded and whether it is a
        // subset, so both must be yes for the first document and no for the second.
        EXPECT_THAT(fonts, testing::HasSubstr(isFirst ? "yes yes" : "no  no"));
    }
}

// While a job runs, a property goes to the engine as it is put, so a bad value is refused by the
// engine and the property keeps its former value.
TEST_F(PrintingControl, ARunningJobTakesChangesAtOnce) {
    expectOk(control.Start());
    EXPECT_EQ(control.setBackMode(5), code(0x800A03F0));
    EXPECT_EQ(control.LastDllError(), -2);
    EXPECT_EQ(control.BackMode(), 2);
    control.setLineWidth(50);
    expectOk(control.setLineStyle(2));
    // Style 2 brings the width back from 50 to 1.
    EXPECT_EQ(control.LineWidth(), 1);
    EXPECT_EQ(control.setPrintMode(0), code(0x800A03F0));
    EXPECT_EQ(control.PrintMode(), 0);
    expectOk(control.setFontName(""));
    expectOk(control.setFontSize(200));
    // The form has two pages, so page 3 is refused and the current page stays.
    EXPECT_EQ(control.setPageNo(3), code(0x800A03FB));
    EXPECT_EQ(control.PageNo(), 1);
    expectOk(control.setPageKey("second"));
    control.setFieldName("name");
    // The page "second" has no field "name". The position reads 0, which alone could be a real
    // one, so the error number has to be checked too.
    EXPECT_EQ(control.FieldSx(), 0);
    EXPECT_EQ(control.errorNumber(), code(0x800A03F1));
    control.setPageKey("");
    EXPECT_GT(control.FieldEx(), control.FieldSx());
    // The field is no grid, and the engine's error number comes back in place of a count.
    EXPECT_EQ(control.GridCols(), -70);
    EXPECT_EQ(control.PageCount(), 2);
    EXPECT_EQ(control.DrawImageData(0, 0, 100, 100, 0, 1, 4, "abc"), code(0x800A046C));

    // Ends the running job without writing its document, so End() finds no job and the old file
    // remains.
    control.RefreshProperties();
    EXPECT_EQ(control.End(), code(0x800A0405));
    EXPECT_EQ(output(), "old");
}

// CharacterSet returns to 1, the first value put here, and not to the later 0, while Copies
// returns to 1 although just 3 was put.
TEST_F(PrintingControl, ReturnsToTheFirstPropertiesPutInRunMode) {
    control.setCharacterSet(1);
    control.setCopies(3);
    control.setCharacterSet(0);
    const QByteArray saved = control.saveProperties();
    control.RefreshProperties();
    EXPECT_EQ(control.CharacterSet(), 1);
    EXPECT_EQ(control.Copies(), 1);

    // The bytes were saved before the refresh, with Copies at 3. In a control loaded from them, a
    // refresh leads back to that 3, whatever was put since.
    COxrlib101Ctl loaded;
    ASSERT_TRUE(loaded.loadProperties(saved));
    EXPECT_EQ(loaded.saveProperties(), saved);
    loaded.setCopies(1);
    loaded.RefreshProperties();
    EXPECT_EQ(loaded.Copies(), 3);
}

// In design mode, calls that need a printer or a form give a neutral answer, while properties are
// kept without being checked.
TEST_F(PrintingControl, DoesNothingButKeepWhileAFormIsDesigned) {
    control.setDesignMode(true);
    EXPECT_EQ(control.Key(9, "x"), 1);
    EXPECT_EQ(control.invoke("FormTitle"), QVariant());
    EXPECT_EQ(control.setBookMark("x"), 0);
    control.setPrinterDevMode("1,9");
    EXPECT_EQ(control.PrinterDevMode(), "1,9");
    // The same property gives the kept text in design mode but an error and nothing in run mode.
    // Going back shows that the kept text was not lost by asking.
    control.setDesignMode(false);
    EXPECT_EQ(control.PrinterDevMode(), "");
    EXPECT_EQ(control.errorNumber(), code(0x800A042D));
    control.setDesignMode(true);
    EXPECT_EQ(control.PrinterDevMode(), "1,9");
    EXPECT_EQ(control.valueText("OutDevice"), "9 - PDF形式で出力");
    EXPECT_EQ(control.valueTexts("PrintMode").size(), 2);
    // In run mode the engine refuses 5. Here it is kept, and having no description it reads as an
    // empty text.
    control.setBackMode(5);
    EXPECT_EQ(control.valueText("BackMode"), "");
}

TEST_F(PrintingControl, DrawsOnAWindowInMemory) {
    control.setOutDevice(1);
    // Window output has no place to draw on until WinHdc is put, so Start() refuses.
    EXPECT_EQ(control.Start(), code(0x800A0430));
    const int window = control.newWindow(300, 200);
    control.setWinHdc(window);
    expectOk(control.Start());
    // Colours have red in their lowest byte, as in Windows, so 0x0000FF is red and not blue.
    control.setFrColor(0x0000FF);
    expectOk(control.DrawBox(1000, 1000, 3000, 3000, 0, 0));
    expectOk(control.NewPage());
    expectOk(control.End());
    const QImage image = control.windowImage(window);
    // At 96 dpi and 2540 units to the inch, 1000 and 3000 come to about pixels 38 and 113. The
    // first point then lies in the middle of the box and the second one outside it.
    EXPECT_EQ(image.pixelColor(75, 75), QColor(255, 0, 0));
    EXPECT_EQ(image.pixelColor(200, 150), QColor(255, 255, 255));
}

TEST_F(PrintingControl, APageThatIsPutAfterTheStartHasItsPaper) {
    FormWriter form;
    // 16838 by 23811 twentieths of a point are 297 by 420 mm, and each margin of 567 is about 1
    // cm.
    form.addPage("large").header.page = {
        3, 1, 16838, 23811, 16838 - 2 * 567, 23811 - 2 * 567, 567, 567, 5669, 5669, 1, 1};  // A3
    form.addPage("small");
    form.save(path("large.oxf").toStdString());
    control.setOutDevice(2);
    control.setSetPrinter(1);
    expectOk(control.Start());
    // The job has started with the small form, so the paper of the first page must come from the
    // form put afterwards. Switching by number and by key then has to change the paper in the
    // middle of the document.
    expectOk(control.setFormName(path("large.oxf")));
    const auto print = [&] {
        expectOk(control.DrawForm());
        expectOk(control.NewPage());
    };
    print();
    expectOk(control.setPageNo(2));
    print();
    expectOk(control.setPageKey("large"));
    print();
    expectOk(control.End());
    // pdfinfo lists the pages up to the ninth, so a surplus page would show as well. tr joins the
    // lines into one text.
    EXPECT_EQ(
        outputOf("pdfinfo -l 9 '" + path("out").toStdString() + "' | grep -o '(A.)' | tr -d '\n'"),
        "(A3)(A4)(A3)");
}

TEST_F(PrintingControl, ThePaperOfAFormIsKeptForThosePrintsOnlyThatSetNone) {
    FormWriter form;
    form.addPage().header.page = {
        3, 1, 16838, 23811, 16838 - 2 * 567, 23811 - 2 * 567, 567, 567, 5669, 5669, 1, 1};  // A3
    form.save(path("large.oxf").toStdString());
    const auto paper = [&](const char* name, int setPrinter) {
        control.setOutDevice(2);
        control.setTemporary(0);
        control.setSetPrinter(setPrinter);
        expectOk(control.setFormName(path(name)));
        return paperOfPage();
    };
    // SetPrinter 1 takes the paper from the form, and a print with 0 afterwards still has that A3,
    // even with a form of A4. Once a print with 3 has used the settings text, it is A4 that
    // remains, and the large form no longer changes it under 0.
    EXPECT_EQ(paper("large.oxf", 1), "(A3)\n");
    EXPECT_EQ(paper("form.oxf", 0), "(A3)\n");
    control.setPrinterDevMode(",,,,,1");
    EXPECT_EQ(paper("form.oxf", 3), "(A4)\n");
    EXPECT_EQ(paper("form.oxf", 1), "(A4)\n");
    EXPECT_EQ(paper("large.oxf", 0), "(A4)\n");
}

TEST_F(PrintingControl, PrintsWithASettingsFileOrOnADeviceContext) {
    // Stands in for the settings dialog. Paper size 8 is A3 in Windows, and the size counts only
    // when DM_PAPERSIZE is set among the fields.
    const auto chooseA3 = [](platform::HWND, const std::string&, platform::DEVMODE& settings) {
        settings.dmPaperSize = 8;
        settings.dmFields |= platform::DM_PAPERSIZE;
        return true;
    };
    platform::setPrinterSettingsHandler(chooseA3);
    control.setOutDevice(2);
    control.setPrinterName("OxelReport PDF");
    expectOk(control.MakeDevFile(path("a3.dev")));
    platform::setPrinterSettingsHandler(nullptr);
    // PrinterDevMode takes the path of a settings file as well as the text with commas. SetPrinter
    // 3 uses it, and 0 further down leaves it aside, which gives A4.
    control.setPrinterDevMode(path("a3.dev"));
    control.setSetPrinter(3);
    EXPECT_EQ(paperOfPage(), "(A3)\n");
    control.setSetPrinter(0);
    EXPECT_EQ(paperOfPage(), "(A4)\n");

    platform::DEVMODE settings;
    chooseA3(0, "", settings);
    const platform::HDC dc = platform::CreateDC("WINSPOOL", "OxelReport PDF", nullptr, &settings);
    // SetPrinter is still 0, so the A3 has to come from the settings the device context was
    // created with.
    control.setPrnHdc(dc);
    EXPECT_EQ(paperOfPage(), "(A3)\n");
    // The context belongs to the host. That it can still be deleted shows that the control has not
    // done so after printing.
    EXPECT_TRUE(platform::DeleteDC(dc));
}

TEST_F(PrintingControl, StoresPicturesAsTheHostWants) {
    struct Case {
        int kind;
        std::vector<std::pair<const char*, int>> settings;
        const char* question;
        const char* before;
        const char* after;
    };
    // Makes the page once with the settings as they are and once with those of the case, so a
    // property without effect fails. The last case has 2540 units to the inch at 96 dpi: 5080 by
    // 2540 gives 192 by 96 pixels.
    for (const Case& c :
         {Case{10,
               {{"JpegQuality", 20}, {"JpegProgressive", 1}},
               "%Q %[interlace]",
               "100 None",
               "20 JPEG"},
          Case{11, {{"TiffCompression", 1}}, "%C", "Zip", "None"},
          Case{3, {{"ImageWidth", 5080}, {"ImageHeight", 2540}}, "%w %h", "793 1122", "192 96"}}) {
        const std::string command = std::string("identify -format '") + c.question + "'";
        control.setOutDevice(c.kind);
        EXPECT_EQ(tellOfPage(command), c.before);
        for (const auto& [property, value] : c.settings) control.setProperty(property, value);
        EXPECT_EQ(tellOfPage(command), c.after);
    }
}

TEST_F(PrintingControl, AsksForThePrinterThatTheHostNames) {
    platform::PRINTDLG shown;
    // Keeps a copy of what the dialog was offered, then answers as a user who confirms without
    // choosing a range of pages.
    platform::setPrintDialogHandler([&](platform::PRINTDLG& dialog) {
        shown = dialog;
        dialog.Flags &= ~platform::PD_PAGENUMS;
        dialog.nCopies = 2;
        return true;
    });
    control.setOutDevice(2);
    control.setSetPrinter(2);
    control.setPrinterName("OxelReport PDF");
    control.setToPage(9);
    control.setMaxPage(5);
    expectOk(control.Start());
    EXPECT_EQ(shown.deviceName, "OxelReport PDF");
    // The 9 put for ToPage is cut to MaxPage before the dialog sees it. As no range was chosen
    // there, ToPage reads 0 afterwards.
    EXPECT_EQ(shown.nToPage, 5);
    EXPECT_EQ(control.ToPage(), 0);
    expectOk(control.NewPage());
    expectOk(control.End());
    EXPECT_TRUE(output().starts_with("%PDF"));

    // A user who cancels makes Start() fail, with an error number of its own.
    platform::setPrintDialogHandler([](platform::PRINTDLG&) { return false; });
    EXPECT_EQ(control.Start(), code(0x800A0460));
    platform::setPrintDialogHandler(nullptr);

    // That a printer is missing is known only where somebody answers.
    PrintService service;
    ASSERT_TRUE(!PrintService::isInstalled() || service.start()) << service.log();
    control.setSetPrinter(0);
    control.setPrinterName("no such printer");
    EXPECT_EQ(control.Start(), code(0x800A0401));
    // SetPrinter 1 takes its paper from the form, so without a form Start() has to refuse.
    control.setFormName("");
    control.setSetPrinter(1);
    EXPECT_EQ(control.Start(), code(0x800A03FA));
}

// A dialog lets the host's code run while Start() waits, and that code may delete the control.
// Start() must then return without touching its members, with the same number whether the user
// confirmed or not.
TEST_F(PrintingControl, MayBeDeletedWhileItsPrintDialogIsOpen) {
    for (const bool isConfirmed : {false, true}) {
        // Owned by no smart pointer, because the handler deletes it and a second deletion would
        // follow.
        auto* const owned = new COxrlib101Ctl;
        platform::setPrintDialogHandler([&](platform::PRINTDLG&) {
            delete owned;
            return isConfirmed;
        });
        owned->setSetPrinter(2);
        owned->setPrinterName("OxelReport PDF");
        EXPECT_EQ(owned->Start(), code(0x800A0460));
    }
    // The handler refers to variables of the loop that are gone by now, so it must not stay
    // installed.
    platform::setPrintDialogHandler(nullptr);
}

TEST_F(PrintingControl, CommandsDocumentsAtThePrinter) {
    if (!PrintService::isInstalled()) GTEST_SKIP() << "cupsd is not installed";
    PrintService service(kTwoTrays);
    ASSERT_TRUE(service.start()) << service.log();
    control.setOutDevice(2);
    control.setOutFileName("");
    control.setDocName("order");
    // No printer has been named and no job started, so both questions fail, each with its own
    // error.
    EXPECT_EQ(control.AllJobInfo(), "");
    EXPECT_EQ(control.errorNumber(), code(0x800A042D));
    EXPECT_EQ(control.JobStatus(), 0);
    EXPECT_EQ(control.errorNumber(), code(0x800A03F5));

    expectOk(control.Start());
    // Start() has filled in the default printer, which the questions about jobs further down rely
    // on.
    EXPECT_EQ(control.PrinterName(), "office");
    const int job = control.JobId();
    EXPECT_GT(job, 0);
    expectOk(control.NewPage());
    // Put before End(), so the job should still be there to be asked about; its lowest status bit
    // is checked after the end.
    expectOk(control.setJobStatus(1));
    expectOk(control.End());
    EXPECT_EQ(control.LastJobId(), job);
    EXPECT_EQ(control.JobStatus() & 1, 1);
    EXPECT_TRUE(control.JobInfo().startsWith("office,")) << control.JobInfo().toStdString();
    EXPECT_TRUE(control.AllJobInfo().startsWith(QString::number(job) + ",office,"));
    EXPECT_EQ(control.setJobStatus(5), code(0x800A042C));
    // Command 3 works once. The second time it fails, and with another number than the unknown
    // command 5.
    expectOk(control.setJobStatus(3));
    EXPECT_EQ(control.setJobStatus(3), code(0x800A0400));
    // A host may ask about a job by number. LastJobId follows it, and a job that does not exist
    // gives -1 and engine error -92.
    control.setJobId(9999);
    EXPECT_EQ(control.LastJobId(), 9999);
    EXPECT_EQ(control.JobStatus(), -1);
    EXPECT_EQ(control.LastDllError(), -92);

    EXPECT_EQ(control.AllPrinterNames().section(',', 0, 0), "office");
    EXPECT_EQ(control.PrinterDefaultName(), "office");
    // Twelve commas make thirteen fields, and empty ones keep their place.
    EXPECT_EQ(control.PrinterDevMode().count(','), 12);
    EXPECT_EQ(control.setPrinterSpoolType(0), code(0x800A042F));
    expectOk(control.setPrinterSpoolType(3));
    EXPECT_EQ(control.PrinterSpoolType(), 3);
    EXPECT_EQ(control.setPrinterProcessorName("none"), code(0x800A046F));
    control.setPrinterName("");
    // Without a printer name, reading gives a negative number in place of a value, while putting
    // fails with an error.
    EXPECT_EQ(control.PrinterSpoolType(), -2);
    EXPECT_EQ(control.setPrinterSpoolType(1), code(0x800A042D));
    EXPECT_FALSE(control.PrinterAllDataType().isEmpty());
}

// With kind 7, drawing succeeds although no service is there, and the failure comes with End().
// JobId, 0 before the job, then gives -3, so a host must not take just any number for a job.
TEST_F(PrintingControl, TellsThatNoSpoolServiceTakesAReport) {
    control.setOutDevice(7);
    EXPECT_EQ(control.JobId(), 0);
    expectOk(control.Start());
    expectOk(control.DrawForm());
    expectOk(control.NewPage());
    EXPECT_EQ(control.End(), code(0x800A03EA));
    EXPECT_EQ(control.LastDllError(), -111);
    EXPECT_EQ(control.JobId(), -3);
}

}  // namespace
}  // namespace ox::test
