// Workbooks as offices have them, looked at from outside.
#include "designer/workbooks/workbook.h"

#include <QDir>
#include <QFileInfo>
#include <QProcess>

#include "designer/databases/test_place.h"
#include "platform/files.h"

namespace designer {
namespace {

// As spreadsheets of today write them: one with all that saving once lost.
const char* const kMake = R"py(
import re, sys, xlsxwriter, zipfile
made = sys.argv[1] + ".made"
book = xlsxwriter.Workbook(made)
sheet, prices = book.add_worksheet("売上 "), book.add_worksheet("単価")
text = book.add_format({"font_name": "游ゴシック"})
amount = book.add_format({"font_name": "ＭＳ 明朝", "num_format": "#,##0", "border": 1})
era = book.add_format({"num_format": '[$-ja-JP-x-gannen]ggge"年"m"月"d"日"', "font_name": "メイリオ"})
sheet.write_row(0, 0, ["code", "date", "quantity", "price", "total"], text)
for row in range(1, 5):
    prices.write_row(row, 0, ["A-%d" % row, 100 + row])
    sheet.write(row, 0, "A-%d" % row, text)
    sheet.write(row, 1, 43585 + row, era)
    sheet.write(row, 2, row * 10, amount)
    # Only the macros have the function, as that of I2.
    sheet.write_formula(row, 3, "=UNITPRICE(A%d)" % (row + 1), amount, 100 + row)
    sheet.write_formula(row, 4, "=C%d*D%d" % (row + 1, row + 1), amount, row * (1000 + row * 10))
sheet.write_dynamic_array_formula("G2:G3", "=_xlfn._xlws.SORT(A2:A3,1,-1)", text, "A-2")
sheet.write_formula("I2", "=TWICE(C2)", None, 20)
sheet.write_formula("H2", "=1/0", None, "#DIV/0!")
sheet.write_array_formula("J9:J9", '{=SUM((A2:A5="A-1")*C2:C5)*UNITPRICE(A2)}', None, 1010)
sheet.freeze_panes(1, 2)
sheet.set_zoom(85)
sheet.hide_gridlines(2)
sheet.write_url("K2", "external:Z:\\共有\\単価表.xlsx", string="単価表")
sheet.write_comment("C2", "note")
chart = book.add_chart({"type": "column"})
chart.add_series({"values": "='売上 '!$E$2:$E$5"})
sheet.insert_chart("M2", chart)
book.close()
# One formula for each column, and results that are up to date, but later only when the user asks.
old, new = zipfile.ZipFile(made), zipfile.ZipFile(sys.argv[1], "w", zipfile.ZIP_DEFLATED)
for entry in old.infolist():
    part = old.read(entry).decode()
    if entry.filename == "xl/workbook.xml": part = part.replace('fullCalcOnLoad="1"', 'calcMode="manual"')
    if entry.filename == "xl/worksheets/sheet1.xml":
        part = part.replace("<f>C2*D2<", '<f t="shared" ref="E2:E5" si="0">C2*D2<')
        part = re.sub(r"<f>C\d\*D\d</f>", '<f t="shared" si="0"/>', part)
        part = part.replace("<f>UNITPRICE(A2)<", '<f t="shared" ref="D2:D5" si="1">UNITPRICE(A2)<')
        part = re.sub(r"<f>UNITPRICE\(A\d\)</f>", '<f t="shared" si="1"/>', part)
        # Where a control of the form lies.
        part = part.replace("</worksheet>", '<controls xmlns:xdr="http://schemas.openxmlformats.org/'
            'drawingml/2006/spreadsheetDrawing"><xdr:col>0</xdr:col></controls></worksheet>')
    if entry.filename == "[Content_Types].xml":
        part = part.replace("</Types>", '<Override PartName="/xl/calcChain.xml" ContentType="'
            'application/vnd.openxmlformats-officedocument.spreadsheetml.calcChain+xml"/></Types>')
    if entry.filename == "xl/_rels/workbook.xml.rels":
        part = part.replace("</Relationships>", '<Relationship Id="rId99" Target="calcChain.xml" Type="'
            'http://schemas.openxmlformats.org/officeDocument/2006/relationships/calcChain"/></Relationships>')
    new.writestr(entry, part)
new.writestr("xl/calcChain.xml", '<calcChain xmlns="http://schemas.openxmlformats.org/spreadsheetml/'
             '2006/main"><c r="E2" i="1"/><c r="E3"/></calcChain>')
)py";

// What differs between two files, in lines of one tag each.
const char* const kCompare = R"py(
import difflib, sys, zipfile
old, new = map(zipfile.ZipFile, sys.argv[1:3])
assert old.namelist() == new.namelist() and not new.testzip()
for name in old.namelist():
    lines = [book.read(name).replace(b"<", b"\n<").splitlines() for book in (old, new)]
    if lines[0] != lines[1]:
        for line in difflib.unified_diff(*([line.decode() for line in part] for part in lines), n=0):
            if line[:2] not in ("--", "++", "@@"): print(line)
)py";

// Files are made, and in part checked, by Python with libraries of its own, so that a mistake in
// Workbook does not confirm itself. save() uses a Workbook that is destroyed on return, which
// closes the file before the test looks at it.
class Workbooks : protected TestPlace, public testing::Test {
  protected:
    void SetUp() override {
        // The skip returns from here and keeps the body of the test from running.
        if (!QFile::exists("/usr/bin/soffice")) GTEST_SKIP() << "needs LibreOffice Calc";
        // The server inherits this environment and has to replace LC_ALL in it; the Japanese names
        // of files and sheets below depend on that.
        setenv("LC_ALL", "C", 1);  // which has no Japanese
    }
    QString at(const char* name) const {
        return QString::fromStdString(folder.path() + '/' + name);
    }
    QString write(const char* name, const QByteArray& content) const {
        const QString path = at(name);
        // ASSERT_TRUE is not possible in a function that returns a value, so the test goes on
        // after a failure.
        EXPECT_TRUE(platform::replaceFile(path.toStdString(), content.toStdString()));
        return path;
    }
    // Gives what the script prints, without white space at its ends. After -c the arguments begin
    // at sys.argv[1]. An assert that fails in the script ends it with a code other than 0, which
    // fails the test here.
    QString python(const char* script, const QStringList& arguments) {
        QProcess run;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("LC_ALL", "C.UTF-8");
        run.setProcessEnvironment(environment);
        run.start("/usr/bin/python3", QStringList{"-c", script} + arguments);
        // Waits without a limit; by default Qt would give up after 30 seconds.
        run.waitForFinished(-1);
        EXPECT_EQ(run.exitCode(), 0) << run.readAllStandardError().toStdString();
        return QString::fromUtf8(run.readAllStandardOutput()).trimmed();
    }
    // Writes a block of texts, the first of them into the given cell, and saves. Empty texts are
    // written as well. A failed assertion returns from this function, but not from the test that
    // called it.
    void save(const QString& path, const QString& sheet, QPoint cell,
              const Workbook::Texts& texts) {
        Workbook book;
        ASSERT_TRUE(book.open(path, true)) << book.error().toStdString();
        std::vector<Workbook::Change> changes;
        for (std::size_t row = 0; row < texts.size(); ++row)
            for (std::size_t column = 0; column < texts[row].size(); ++column)
                changes.push_back({cell + QPoint(static_cast<int>(column), static_cast<int>(row)),
                                   texts[row][column]});
        ASSERT_TRUE(book.write(sheet, changes)) << book.error().toStdString();
        ASSERT_TRUE(book.save()) << book.error().toStdString();
    }
};

std::string joined(const std::vector<QString>& line) {
    return QStringList(line.begin(), line.end()).join('|').toStdString();
}

TEST_F(Workbooks, SavingChangesTheCellAndNothingElse) {
    const QString path = at("売上.xlsx"), before = at("before.xlsx");
    python(kMake, {path});
    ASSERT_TRUE(QFile::copy(path, before));
    // Column 2 of row 1 is C2, which held 10. The blank at the end belongs to the name of the
    // sheet and must survive the way to the script.
    save(path, "売上 ", {2, 1}, {{"1,500"}});
    // E2 is C2 times the 101 of D2, so 1010 becomes 151500. I2 and J9 depend on C2 through
    // functions that LibreOffice does not have: their old results, 20 and 1010, are taken out
    // along with the closing tag, which kCompare puts on a line of its own. D2 depends on A2 alone
    // and keeps its result.
    EXPECT_EQ(python(kCompare, {before, path}).toStdString(),
              "-<v>10\n+<v>1500\n-<v>1010\n+<v>151500\n-<v>20\n-</v>\n-<v>1010\n-</v>");

    // Results that depend on the change stand in the file, but for one that LibreOffice cannot work
    // out. What it has no function for keeps its result otherwise.
    Workbook book;
    ASSERT_TRUE(book.open(path)) << book.error().toStdString();
    // Columns A to H of rows 2 and 3.
    const auto texts = book.read("売上 ", {0, 1, 8, 2});
    ASSERT_TRUE(texts);
    // B2 holds 43586, the serial number of 1 May 2019, and is read as a plain date in spite of its
    // era format. F2 has no content and gives an empty text between two bars.
    EXPECT_EQ(joined((*texts)[0]), "A-1|2019/5/1|1500|101|151500||A-2|#DIV/0!");
    // H2, counted from the corner of the sheet and not from that of the block that was read.
    EXPECT_TRUE(book.hasError({7, 1}));

    // The formula of the column stands in its first cell; the results of one formula go together.
    save(path, "売上 ", {4, 1}, {{"7"}});
    // openpyxl gives the formulas here, not their results. E2 held the text of the formula shared
    // by E2:E5, so E3 to E5 need one of their own once E2 is 7. The calculation chain listed E2 as
    // a cell with a formula and has to be gone.
    EXPECT_EQ(python("import sys, openpyxl, zipfile\n"
                     "assert 'xl/calcChain.xml' not in zipfile.ZipFile(sys.argv[1]).namelist()\n"
                     "sheet = openpyxl.load_workbook(sys.argv[1])['売上 ']\n"
                     "print(*(sheet.cell(row, 5).value for row in range(2, 6)))",
                     {path}),
              "7 =C3*D3 =C4*D4 =C5*D5");
    // A LibreOffice that knows SORT refuses to take the value already.
    ASSERT_TRUE(book.open(path, true)) << book.error().toStdString();
    // Column 6 of row 2 is G3, the second cell of the array G2:G3, which cannot be changed in
    // part.
    EXPECT_FALSE(book.write("売上 ", {{{6, 2}, "x"}}) && book.save());
    EXPECT_TRUE(book.error().startsWith("保護されたセルか配列数式があるため、書き込めません。\n" +
                                        path))
        << book.error().toStdString();
}

TEST_F(Workbooks, ACancelledSaveLeavesTheFileAsItWasAndFreeForTheNext) {
    const QString path = at("在庫.ods");
    python(R"py(
import sys, zipfile
space = "urn:oasis:names:tc:opendocument:xmlns:"
kind = "application/vnd.oasis.opendocument.spreadsheet"
with zipfile.ZipFile(sys.argv[1], "w") as book:
    book.writestr("mimetype", kind)
    book.writestr("META-INF/manifest.xml", '<m:manifest xmlns:m="%smanifest:1.0"><m:file-entry '
                  'm:full-path="/" m:media-type="%s"/><m:file-entry m:full-path="content.xml" '
                  'm:media-type="text/xml"/></m:manifest>' % (space, kind))
    book.writestr("settings.xml", '<o:document-settings xmlns:o="%soffice:1.0"/>' % space)
    book.writestr("content.xml", '<o:document-content xmlns:o="%soffice:1.0" xmlns:t="%stable:1.0">'
                  '<o:body><o:spreadsheet><t:table t:name="在庫"/></o:spreadsheet></o:body>'
                  '</o:document-content>' % (space, space)))py",
           {path});
    // Hidden files count too, since temporary files and locks have names that begin with a dot.
    const auto folder = [&] {
        return QDir(QFileInfo(path).path()).entryList(QDir::Files | QDir::Hidden).join(' ');
    };
    const auto before = platform::readFile(path.toStdString());
    // Listed before the workbook is opened, so that a lock or temporary file left behind shows up
    // as a difference at the end.
    const QString files = folder();
    bool goesOn = true;
    {
        // Takes goesOn by reference: the test lets opening and writing pass and then withdraws its
        // consent.
        Workbook book([&] { return goesOn; });
        ASSERT_TRUE(book.open(path, true)) << book.error().toStdString();
        ASSERT_TRUE(book.write(book.sheets()[0], {{{1, 1}, "2"}}));
        // The first wait within save() now ends in a stop, even if the answer arrives during that
        // wait. LibreOffice is killed and cannot tidy up after itself.
        goesOn = false;
        EXPECT_FALSE(book.save());
    }
    EXPECT_EQ(platform::readFile(path.toStdString()), before);
    // This needs a new server, as the old one was killed, and a file that no leftover lock keeps
    // closed.
    save(path, QStringLiteral("在庫"), {1, 1}, {{"3"}});
    EXPECT_EQ(folder(), files);
}

TEST_F(Workbooks, TypedTextsBecomeWhatASpreadsheetMakesOfThem) {
    struct Case {
        const char* typed;
        const char* cell;  // its kind and format
        const char* read;
    };
    // Separators, decimals and percent signs select a format, while the cell gets the plain
    // number: 8.5％ is read back as 0.085. What would suffer as a number stays a text: 001 would
    // lose its zeros, and 1,50 is not grouped by threes. 2026/02/30 is no day of the calendar, and
    // 25:30:00 needs [h], which counts on past 24 hours.
    const Case cases[] = {
        {"1,500", "n #,##0", "1500"},
        {"-2,000.50", "n #,##0.00", "-2000.5"},
        {"12.50", "n General", "12.5"},
        {"0.00001", "n General", "0.00001"},
        {"001", "s General", "001"},
        {"1234567890123456", "s General", "1234567890123456"},
        {"¥1,500", "n #,##0", "1500"},
        {"１２３", "n General", "123"},
        {"20%", "n 0%", "0.2"},
        {"8.5％", "n 0.00%", "0.085"},
        {"△500", "s General", "△500"},
        {"25個", "s General", "25個"},
        {"True", "b General", "True"},
        {"1,50", "s General", "1,50"},
        {"=1+1", "s General", "=1+1"},
        {"　字下げ<&>", "s General", "　字下げ<&>"},
        {"至急\r\n電話済", "s General", "至急\n電話済"},
        {"\t品名\t数量\n計", "s General", "\t品名\t数量\n計"},
        {"2026/01/05", "d yyyy/mm/dd", "2026/01/05"},
        {"2026/1/5", "d mm-dd-yy", "2026/1/5"},
        {"令和8年1月5日", "d mm-dd-yy", "2026/1/5"},
        {"2026/02/30", "s General", "2026/02/30"},
        {"2026/01/05 9:05:00", "d yyyy/mm/dd h:mm", "2026/01/05 9:05:00"},
        {"9:30", "d h:mm:ss", "9:30:00"},
        {"25:30:00", "d [h]:mm:ss", "25:30:00"},
    };
    const QString path = at("typed.xlsx");
    // Column B and the cell D1 have @, the format for texts. B is empty, but D1 already holds an
    // amount as a text.
    python(
        "import sys, xlsxwriter\nbook = xlsxwriter.Workbook(sys.argv[1])\n"
        "sheet = book.add_worksheet('a')\n"
        "sheet.set_column(1, 1, None, book.add_format({'num_format': '@'}))\n"
        "sheet.write(0, 3, '1,000', book.add_format({'num_format': '@'}))\n"
        "book.close()",
        {path});
    Workbook::Texts texts;
    // Every case is written twice: into A, which has no format, and into B, which has that for
    // texts.
    for (const Case& row : cases) texts.push_back({row.typed, row.typed});
    // Makes room for D1; C1, in between, is written as an empty text.
    texts[0].resize(4);
    texts[0][3] = "1,200";  // where a text was written for an amount
    save(path, "a", {0, 0}, texts);
    // Takes the first cell of each row, that of column A, and prints one line for it.
    const QStringList cells = python(
                                  "import sys, openpyxl\n"
                                  "for cell, *_ in openpyxl.load_workbook(sys.argv[1])['a']:\n"
                                  "    print(cell.data_type, cell.number_format)",
                                  {path})
                                  .split('\n');
    // The loop below uses cells[i] for each case, so a wrong count has to end the test here.
    ASSERT_EQ(cells.size(), std::size(cases));
    Workbook book;
    ASSERT_TRUE(book.open(path)) << book.error().toStdString();
    const auto read = book.read("a", {0, 0, 4, static_cast<int>(std::size(cases))});
    ASSERT_TRUE(read);
    // The comma is gone, so D1 was taken as an amount in spite of its format for texts. B1, with
    // the same format but no content before, keeps its text as typed.
    EXPECT_EQ((*read)[0][3], "1200");
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        EXPECT_EQ(cells[i], cases[i].cell) << cases[i].typed;
        EXPECT_EQ((*read)[i][0], cases[i].read);
        EXPECT_EQ((*read)[i][1], QString(cases[i].typed).remove('\r')) << "in a cell for texts";
    }
}

TEST_F(Workbooks, FormatsOfDatesAreReadByTheirMeaning) {
    // The cells all hold 46027 + 9.5 / 24, which is 5 January 2026 at 9:30, and the format decides
    // whether the day, the time or both are read. A format with an era, or with no year at all,
    // still gives the whole date. [h] counts all hours of the serial number: 46027 * 24 + 9 =
    // 1104657. A format for amounts gives the number itself, in 15 digits.
    const char* const cases[][2] = {
        {"[$-ja-JP-x-gannen]ggge\"年\"m\"月\"d\"日\";@", "2026/1/5"},
        {"[$-411]ge.m.d", "2026/1/5"},
        {"m\"月\"d\"日\"", "2026/1/5"},
        {"yyyy/mm/dd", "2026/01/05"},
        {"yyyy/m/d h:mm", "2026/1/5 9:30:00"},
        {"h:mm", "9:30:00"},
        {"[$-409]h:mm AM/PM", "9:30:00"},
        {"[h]:mm", "1104657:30:00"},
        {"#,##0.0", "46027.3958333333"},
    };
    const QString path = at("dates.xlsx");
    QStringList formats;
    for (const auto& [format, text] : cases) formats += format;
    // The formats go as arguments and not into the source of the script, so their quotes need no
    // escaping there. The row is the index of the case.
    python(
        "import sys, xlsxwriter\nbook = xlsxwriter.Workbook(sys.argv[1])\n"
        "sheet = book.add_worksheet('a')\n"
        "for row, form in enumerate(sys.argv[2:]):\n"
        "    sheet.write(row, 0, 46027 + 9.5 / 24, book.add_format({'num_format': form}))\n"
        "book.close()",
        QStringList{path} + formats);
    Workbook book;
    ASSERT_TRUE(book.open(path)) << book.error().toStdString();
    const auto texts = book.read("a", {0, 0, 1, static_cast<int>(std::size(cases))});
    ASSERT_TRUE(texts);
    for (std::size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ((*texts)[i][0], cases[i][1]) << cases[i][0];
}

TEST_F(Workbooks, CodesAreReadAsTheirCellsShowThem) {
    struct Case {
        const char* format;
        const char* number;
        const char* read;
        const char* typed;
    };
    // Zeros, hyphens and words of a format are part of a code: 600001 fills seven places as
    // 0600001 and is read as 060-0001. The typed 1234-5678 is below the limit of 99999999 and so
    // falls to the first section, without the brackets. Amounts and percentages are read as plain
    // numbers, without separators or signs.
    const Case cases[] = {
        {"00000;[Red]-00000", "123", "00123", "00456"},
        {"[<=999]000;[<=9999]000-00;000-0000", "600001", "060-0001", "105-0011"},
        {"[<=99999999]####-####;\\(00\\) ####-####", "312345678", "(03) 1234-5678", "1234-5678"},
        {"\"No.\"000", "7", "No.007", "No.012"},
        {"#,##0", "1500", "1500", "2000"},
        {"0%", "0.08", "0.08", "1.6"},
        {"0", "1234567890123456", "1234567890123456", "3"},
    };
    const QString path = at("codes.xlsx");
    QStringList arguments{path};
    // Formats and numbers alternate after the path; the script separates them again with slices of
    // step 2, from argv[2] and argv[3].
    for (const Case& row : cases) arguments << row.format << row.number;
    python(
        "import sys, xlsxwriter\nbook = xlsxwriter.Workbook(sys.argv[1])\n"
        "sheet = book.add_worksheet('a')\n"
        "for row, (form, number) in enumerate(zip(sys.argv[2::2], sys.argv[3::2])):\n"
        "    sheet.write(row, 0, float(number), book.add_format({'num_format': form}))\n"
        "book.close()",
        arguments);
    // One column, so each row is a list of one text, in the shape that read() gives.
    Workbook::Texts shown, typed;
    for (const Case& row : cases) {
        shown.push_back({row.read});
        typed.push_back({row.typed});
    }
    const QRect cells(0, 0, 1, static_cast<int>(std::size(cases)));
    {
        // Closed at the end of this block, before save() opens the file to change it.
        Workbook book;
        ASSERT_TRUE(book.open(path)) << book.error().toStdString();
        EXPECT_EQ(book.read("a", cells), shown);
    }
    save(path, "a", {0, 0}, typed);
    // The cells hold bare numbers: No.012 is stored as 12, and 105-0011 as 1050011.
    EXPECT_EQ(python("import sys, openpyxl\n"
                     "print(*(cell.value for cell, in openpyxl.load_workbook(sys.argv[1])['a']))",
                     {path}),
              "456 1050011 12345678 12 2000 1.6 3");
    Workbook book;
    ASSERT_TRUE(book.open(path)) << book.error().toStdString();
    // The formats have to survive the save, or else 456 would not come back as 00456.
    EXPECT_EQ(book.read("a", cells), typed);
}

TEST_F(Workbooks, RefusalsNameTheirCause) {
    const QString path = at("book.xlsx");
    python("import sys, xlsxwriter\nxlsxwriter.Workbook(sys.argv[1]).close()", {path});
    // The name in UTF-16, 16 letters of 2 bytes each, without the zero that ends the literal. The
    // rest of a workbook is absent, so the refusal has to rest on these bytes.
    const QByteArray sealed = QByteArray::fromHex("d0cf11e0a1b11ae1") +
                              QByteArray(reinterpret_cast<const char*>(u"EncryptedPackage"), 32);
    // The files are written while this list is built. The last case is a sound workbook, refused
    // because of the ~$ file that is made further down, before the loop.
    const std::pair<QString, QString> cases[] = {
        {at("none.xlsx"), "ファイルが見つかりません。"},
        {write("sealed.xlsx", sealed), "パスワードで保護されたワークブックは開けません。"},
        {write("text.xls", "a\tb\r\n"), "ワークブックではなくテキストファイルです。"},
        {write("page.xls", "<html><table><tr><td>1</td></tr></table></html>"),
         "この形式のファイルには書き込めません。"},
        {path, "ファイルが他のプログラムで開かれているため、書き込めません。"},
    };
    // A lock in the manner of LibreOffice, with this machine as its host. It is opened because
    // setFileTime works on an open file.
    QFile left(write(".~lock.book.xlsx#",
                     ",gone," + QSysInfo::machineHostName().toUtf8() + ",,;"));
    // Before any LibreOffice that runs now was started, those of other tests included.
    ASSERT_TRUE(left.open(QIODevice::ReadWrite) &&
                left.setFileTime(QDateTime::currentDateTime().addDays(-1),
                                 QFileDevice::FileModificationTime));
    // The unnamed Workbook is destroyed at the end of this statement and closes the file again.
    EXPECT_TRUE(Workbook().open(path, true)) << "its owner has crashed";
    // Excel keeps a file of this name beside a workbook that it has open.
    write("~$book.xlsx", "");
    Workbook book;
    // One Workbook meets all the refusals in turn, so a failed open() must leave it fit for the
    // next.
    for (const auto& [file, words] : cases) {
        EXPECT_FALSE(book.open(file, true));
        // The words come first; the path follows on a line of its own, and hints may come after
        // it.
        EXPECT_TRUE(book.error().startsWith(words)) << book.error().toStdString();
        // Nothing is open, so save() returns before it asks the script.
        EXPECT_FALSE(book.save());
    }
    EXPECT_TRUE(book.open(path));  // to read it is no matter
}

}  // namespace
}  // namespace designer
