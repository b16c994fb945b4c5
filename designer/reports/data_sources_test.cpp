// The sample invoice from every source: all must give the same records.
#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <array>
#include <utility>

#include "designer/databases/database.h"
#include "designer/document/property_apply.h"
#include "designer/reports/data_reading.h"
#include "designer/reports/report_columns.h"
#include "designer/reports/test_reports.h"

namespace designer {
namespace {

// Two invoices; the grid of the form has room for 16 of the 18 items of the first one.
const char* const kTables[] = {
    "CREATE TABLE invoices (number TEXT, date DATE, customer TEXT, base10 NUMERIC(12,2))",
    "CREATE TABLE items (number TEXT, line INTEGER, item TEXT, amount DOUBLE)",
    "INSERT INTO invoices VALUES ('A-1', '2026-04-30', '𠮷野商店 御中', 1234.50)",
    "INSERT INTO invoices VALUES ('a'' OR 1=1 --', '2026-05-31', 'José', NULL)",
    "INSERT INTO items WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 18)"
    " SELECT 'A-1', i, '品 ' || i, i * 100.0 FROM n",
    "INSERT INTO items VALUES ('a'' OR 1=1 --', 1, 'x', 0.5)",
};
// Run with the number of an invoice in place of %number%. The quotes belong to the query; the
// number a' OR 1=1 -- shows that a quote in the value does not end them.
const QString kItems =
    "SELECT line, item, amount FROM items WHERE number = '%number%' ORDER BY line";

// Gives its tests a small SQLite database reached by ODBC and the sample invoice form, whose grid
// asks for the items of an invoice. A test changes report or, by setQuery(), the form, then calls
// read(), which registers and loads the report before reading. After that session.setSettings()
// and session.readData() are enough while the form stays the same.
class DataSources : public TestReports {
  protected:
    void SetUp() override {
        write("data.db", "");  // empty, but there
        Database database;
        ASSERT_TRUE(database.open(connection)) << database.error().toStdString();
        for (const char* statement : kTables)
            ASSERT_TRUE(database.run({statement, {}})) << database.error().toStdString();

        ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
        setQuery("items", kItems);
        report.source = DataSource::kOdbc;
        report.odbc = {connection, "SELECT * FROM invoices ORDER BY date", 1};
        report.keyField = "customer";
        // What the tables do not have is not asked for.
        settings->set(keys::kDataReadErrorHide, true);
    }

    // Gives one object of the form a new query and leaves the document in form design, by which
    // load() knows that the form has to be saved. In a grid just the first, second and seventh
    // column keep a name, so the values of kItems land in A, B and G. ITEM in capitals shows that
    // case does not count.
    void setQuery(const char* field, const QString& query) {
        ASSERT_TRUE(document->setMode(Mode::kFormDesign)) << told();
        document->select([&](std::int32_t form) {
            std::int32_t kind = 0, index = 0;
            return blyFieldGetObjectInfo(form, field, &kind, &index);
        });
        ObjectRecord record = document->record();
        ASSERT_EQ(record.field.fieldName, field);
        record.field.query = query;
        if (record.kind == ObjectKind::kGrid) {
            for (GridColumn& column : record.grid.columns) column.name.clear();
            record.grid.columns[0].name = "line";
            record.grid.columns[1].name = "ITEM";
            record.grid.columns[6].name = "amount";
        }
        document->edit([&](std::int32_t form, bool) { return changeObject(form, record); });
    }

    // Registers the report and takes it, as the wizard does.
    bool load() {
        // Form design means that a test has changed the form. It is saved before the report is
        // stored, since the report takes the form by its path. Back in printing mode, a second
        // load() without a change skips this.
        if (document->mode() == Mode::kFormDesign) {
            EXPECT_TRUE(document->saveAs(at("invoice.oxf")));
            EXPECT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
        }
        report.name = "請求書";
        report.formPath = document->path();
        EXPECT_TRUE(session.definitions().store(report)) << told();
        return session.load(session.definitions().names().last());
    }
    bool read() { return load() && session.readData(progress); }
    int column(const char* header) const {
        const auto& columns = session.data().columns();
        for (std::size_t i = 0; i < columns.size(); ++i)
            if (columns[i].header == header) return static_cast<int>(i);
        ADD_FAILURE() << header;
        return 0;
    }
    QString text(int row, const char* header) const {
        return session.data().text(row, column(header));
    }

    const QString connection = "DRIVER=SQLite3;Database=" + at("data.db");
    ReportSettings report;
};

TEST_F(DataSources, ADatabaseFillsFieldsAndGridsThatNeedMorePages) {
    ASSERT_TRUE(read()) << told();
    ASSERT_EQ(session.data().recordCount(), 3) << told();
    EXPECT_EQ(text(0, "date") + text(0, "base10"), "2026/04/301234.5");
    EXPECT_EQ(text(0, "items(B16)") + text(0, "items(G16)"), "品 161600");
    EXPECT_EQ(text(1, "customer") + text(1, "items(A2)") + text(1, "items(A3)"), "𠮷野商店 御中18");
    // A value is never read as part of a query, and finds its own items only.
    EXPECT_EQ(text(2, "items(B1)") + text(2, "items(G1)") + text(2, "items(B2)"), "x0.5");
    EXPECT_EQ(session.recordNames(), (QStringList{"𠮷野商店 御中", "𠮷野商店 御中", "José"}));
    EXPECT_EQ(session.page(), 1);
    EXPECT_EQ(session.pageCount(), 3);
    EXPECT_EQ(told(), "");
}

// With the number fixed to A-1 both invoices get the same 18 items, hence two pages each and four
// records. The sum is that of the invoice, not of the page: 100 * (1 + ... + 18) = 17100. PAGE
// counts on over all records, from 5 to 8.
TEST_F(DataSources, SumsAndPagesAreWorkedOut) {
    setQuery("base10", "sum[ITEMS:7]");
    setQuery("number", "PAGE");
    setQuery("items", QString(kItems).replace("%number%", "A-1"));
    session.setStartPage(5);
    for (const int sumPage : {1, 2, 3}) {
        // 1 shows the sum on both pages of an invoice, 2 on the first only, 3 on the last only;
        // the other page gets a single blank, not an empty text.
        report.odbc.sumPage = sumPage;
        ASSERT_TRUE(read()) << told();
        session.setStartPage(5);  // the mode has changed once
        ASSERT_TRUE(session.readData(progress));
        QStringList sums, pages;
        for (int row = 0; row < 4; ++row) {
            sums += text(row, "base10");
            pages += session.value(row, column("number"));
        }
        const QString sum = "17100";
        EXPECT_EQ(pages.join(','), "5,6,7,8");
        EXPECT_EQ(sums[0], sumPage == 3 ? " " : sum);
        EXPECT_EQ(sums[1], sumPage == 2 ? " " : sum);
    }
}

// 1,234 is 1234, 20,000円 is 20000, △500 is -500 and 別途 adds nothing, together 20734. With 50% as
// the last amount the result is 20784, so the percent sign is dropped and 50 added. Adding
// -20733.9 must give exactly 0.1, with no trace of binary fractions.
TEST_F(DataSources, SumsReadAmountsAsFieldsDo) {
    setQuery("base10", "SUM[ITEMS:7]");
    const auto sumWith = [&](const char* last) {
        EXPECT_TRUE(document->setMode(Mode::kFormDesign)) << told();
        QStringList lines;
        for (const char* amount : {"1,234", "20,000円", "△500", "別途", last})
            lines += QStringLiteral("SELECT 1 AS line, 'x' AS item, '%1' AS amount").arg(amount);
        setQuery("items", lines.join(" UNION ALL "));
        EXPECT_TRUE(read()) << told();
        return text(0, "base10").trimmed();
    };
    EXPECT_EQ(sumWith("50%"), "20784");
    EXPECT_EQ(sumWith("-20733.9"), "0.1") << "with no other digits behind it";
    EXPECT_EQ(sumWith("110000000000000"), "110000000020734");  // of a state
    // No amount is left out without a word.
    settings->set(keys::kDataReadErrorHide, false);
    // One amount that cannot be read empties the whole sum, and the message quotes it.
    EXPECT_EQ(sumWith("10万"), "");
    EXPECT_EQ(questions.told.filter("SUM[ITEMS:7] の列に、金額として読めない「10万」").size(), 1);
    setQuery("base10", "SUM[ITEM:7]");
    EXPECT_EQ(sumWith("50"), "");
    EXPECT_EQ(questions.told.filter("SUM[ITEM:7] の表か列がない").size(), 1) << told();
}

// Data from the database go into a text file and must come back unchanged, once for each way to
// separate them. The text set in record 1 has quotes, a comma and a blank at its end, so writer
// and reader have to agree on quoting and neither may trim it.
TEST_F(DataSources, ATextFileGivesTheSameAgain) {
    ASSERT_TRUE(read()) << told();
    session.data().setText(1, 1, "\"A\", ");
    const auto records = session.data().records();
    for (const int separator :
         {TextFileSource::kTab, TextFileSource::kAutomatic, TextFileSource::kComma}) {
        // Saving into a file that is there can keep lines of it, as the end of this test shows, so
        // each round begins without one.
        QFile::remove(at("data.txt"));
        session.data().setRecords(records);
        report.source = DataSource::kTextFile;
        report.text = {separator, at("data.txt")};
        session.setSettings(report);
        ASSERT_TRUE(session.saveTextFile(report.text.path)) << told();
        ASSERT_TRUE(read()) << told();
        EXPECT_EQ(session.data().records(), records);
    }
    // What was not read stays in its file.
    const QByteArray before = contentOf(report.text.path);
    // Cancelled after two of the three records. The save must then change just the value in record
    // 1 and keep the line of the third. In the file the old text has its quotes doubled; the new
    // one is quoted because of its comma.
    progress.cancelAt = 3;
    EXPECT_TRUE(session.readData(progress));
    EXPECT_EQ(session.data().recordCount(), 2);
    session.data().setText(1, 1, "1,001");
    EXPECT_TRUE(session.saveTextFile(report.text.path)) << told();
    EXPECT_EQ(contentOf(report.text.path),
              QByteArray(before).replace("\"\"\"A\"\", \"", "\"1,001\""));
}

// Each file gives the values 1, A and Z, the same in the next line. "~" is a null character.
TEST_F(DataSources, TextFilesAreReadAsOtherProgramsWriteThem) {
    // Gives the bytes of a text in the order of this machine, or with each pair swapped for the
    // other order. length() stops at a null character, which is why the cases write ~ and the loop
    // below puts the nulls in afterwards.
    const auto utf16 = [](const char16_t* text, bool swapped) {
        QByteArray bytes(reinterpret_cast<const char*>(text),
                         2 * static_cast<qsizetype>(std::char_traits<char16_t>::length(text)));
        for (qsizetype i = 0; swapped && i < bytes.size(); i += 2)
            std::swap(bytes[i], bytes[i + 1]);
        return bytes;
    };
    struct Case {
        QByteArray file;
        QString second;
    };
    // Quotes enclose a value only if they open and close it and quotes within are doubled;
    // otherwise they are text, as in "A" or B, and between tabs they stay as well. A bare LF
    // belongs to the value where lines end with CRLF. Bytes can fit two encodings: C3 BD is valid
    // UTF-8 but has to give ﾃｽ here, while José stays UTF-8. Nulls that pad a value go, and what
    // fills up the end of a file makes no record.
    const Case cases[] = {
        {"1,\"4,800\",Z\r\n1,\"2\",\"Z\"\r\n", "4,800"},
        {"1,\"say \"\"A4\"\", you\",Z\r\n1,2,Z\r\n", "say \"A4\", you"},
        {"1,\"\",Z\r\n1,2,Z\r\n", ""},
        {"1,\"two\nlines\",Z\r\n1,2,Z\r\n", "two\nlines"},
        {"1,\"A\" or B,Z\r\n1,2,Z\r\n", "\"A\" or B"},
        {"1,\"A\" or \"B\",Z\r\n1,2,Z\r\n", "\"A\" or \"B\""},
        {"1,two\nlines,Z\r\n1,2,Z\r\n", "two\nlines"},
        {"1,8\" disk,Z\r\n1,2,Z\r\n", "8\" disk"},
        {"1\t\"A\"\tZ\r\n1\t2\tZ\r\n", "\"A\""},
        {utf16(u"\uFEFF1\t𠮷野\tZ\r\n1\t2\tZ\r\n", false), "𠮷野"},
        {utf16(u"\uFEFF1\t𠮷野\tZ\r\n1\t2\tZ\r\n", true), "𠮷野"},
        {"1,𠮷,Z\r\n1,2,Z\r\n", "𠮷"},
        {"1,José,Z\r\n1,2,Z\r\n", "José"},
        {"1,¥500,Z\r\n1,2,Z\r\n", "¥500"},
        {"1,25°C,Z\r\n1,2,Z\r\n", "25°C"},
        {"1,CAFÉ,Z\r\n1,2,Z\r\n", "CAFÉ"},
        {"1,\",Z\r\n1,2,Z\r\n", "\""},
        {"1,\"2,Z\r\n1,2,Z\r\n", "\"2"},
        {"1,\xC3\xBD\xC4,Z\r\n1,2,Z\r\n", "ﾃｽﾄ"},
        {"1,\xC3\xBD,Z\r\n1,2,Z\r\n", "ﾃｽ"},
        // Fields of fixed length, and what fills up a file.
        {"1~~,\x8D\x82\x8B~~,Z~~\r\n1~~,2~~~~,Z~~\r\n\x1A\r\n", "高?"},
        {"1~~,\"4,800~~\",\"Z\"~~\r\n1,\"2\"~~,Z~~~", "4,800"},
        {utf16(u"\uFEFF1~\t𠮷野~\tZ\r\n1\t2\tZ\r\n~~~", false), "𠮷野"},
    };
    for (const auto& [file, second] : cases) {
        report.text = {TextFileSource::kAutomatic,
                       write("data.csv", QByteArray(file).replace('~', '\0'))};
        // The empty folder and the three columns are temporaries bound to reference members.
        // Braces on an aggregate keep them alive as long as reading itself.
        DataReading reading{report,    {},      std::vector<ReportColumn>(3), 0, false,
                            questions, progress};
        ASSERT_TRUE(readTextFile(reading)) << told();
        EXPECT_EQ(reading.records, (std::vector<ReportRecord>{{"1", second, "Z"}, {"1", "2", "Z"}}))
            << file.constData();
    }
}

// With the comma set, a file of single values is fine, and a field with the query PAGE takes
// nothing from it. Left to find the separator itself, the reading refuses a file without a clear
// answer: one whose first line has none, one with comma and tab, an empty one.
TEST_F(DataSources, TextFilesSayWhatSeparatesTheirValues) {
    ReportColumn name, page;
    page.query = "PAGE";
    // The path came with a blank.
    report.text = {TextFileSource::kComma, write("names.txt", "Yamada\r\nIto\r\n") + " "};
    DataReading reading{report, {}, {name, page}, 0, false, questions, progress};
    ASSERT_TRUE(readTextFile(reading)) << told();
    EXPECT_EQ(reading.records, (std::vector<ReportRecord>{{"Yamada", ""}, {"Ito", ""}}));

    // reading refers to report, so the change reaches it without a new DataReading.
    report.text.separator = TextFileSource::kAutomatic;
    // The last two are a workbook and a picture.
    for (const char* const file : {"Yamada\r\na,b\r\n", "a,b\tc\r\n", "",
                                   "PK\3\4\x14~\6~\b~~~!~,~~~\r\n", "~~~,ftypheic~~~~mif1\r\n"}) {
        write("names.txt", QByteArray(file).replace('~', '\0'));
        questions.told.clear();
        EXPECT_FALSE(readTextFile(reading)) << file;
        EXPECT_TRUE(questions.told.last().contains("「区切り記号」")) << told();
    }
}

// A line is a record, also where a spreadsheet has written a value of two lines.
TEST_F(DataSources, AQuoteThatItsLineDoesNotCloseIsToldByItsLine) {
    // All lines end with LF alone here, so the break between two and lines ends the record: both
    // halves become records and keep their quote. The quote in 8" disk does not open its value and
    // brings no message.
    report.text = {TextFileSource::kComma,
                   write("data.csv", "1,\"A\",Z\n2,\"two\nlines\",\"4,800\"\n3,8\" disk,Z\n")};
    DataReading reading{report, {}, std::vector<ReportColumn>(3), 0, false, questions, progress};
    ASSERT_TRUE(readTextFile(reading));
    EXPECT_EQ(reading.records, (std::vector<ReportRecord>{{"1", "A", "Z"},
                                                          {"2", "\"two", ""},
                                                          {"lines\"", "4,800", ""},
                                                          {"3", "8\" disk", "Z"}}));
    ASSERT_EQ(questions.told.size(), 1);
    EXPECT_TRUE(questions.told[0].endsWith("\n2行目")) << told();
}

// They run together, as a text of several lines is a part of its record.
TEST_F(DataSources, LinesThatEndWithLfAmongOthersAreTold) {
    // In the first three files the bare LF has three values on either side, enough for a record
    // each. In the others the parts fall short, or the LF stands between quotes, or, in the last
    // one, LF ends all lines and nothing is mixed.
    for (const auto& [file, isTold] : {std::pair{"1,A,Z\r\n2,B,Y\n3,C,X\r\n", true},
                                       {"1,A,Z\n2,B,Y\r\n", true},
                                       {"1,\"A\",\"Z\"\n2,\"B\",\"Y\"\r\n3,C,X\r\n", true},
                                       {"1,two\nlines,Z\r\n2,B,Y\r\n", false},
                                       {"1,two\nlines,Z\r\n2,\"a, b\nc, d\",Y\r\n", false},
                                       {"1,\"two\nlines\",Z,4,5\r\n", false},
                                       {"1,A,Z\n2,B,Y\n", false}}) {
        report.text = {TextFileSource::kComma, write("data.csv", file)};
        questions.told.clear();
        DataReading reading{report,    {},      std::vector<ReportColumn>(3), 0, false,
                            questions, progress};
        ASSERT_TRUE(readTextFile(reading));
        EXPECT_EQ(questions.told.size(), isTold) << file << told();
    }
}

// The same form, with the data in a workbook. The tests make and inspect it with openpyxl, so a
// mistake that the program makes alike in writing and reading still shows. Without LibreOffice the
// tests are skipped, while Python and openpyxl have to be there.
class Worksheets : public DataSources {
  protected:
    void SetUp() override {
        if (!QFile::exists("/usr/bin/soffice")) GTEST_SKIP() << "needs LibreOffice Calc";
        DataSources::SetUp();
        report.source = DataSource::kWorkbook;
        report.workbook.path = at("data.xlsx");
        report.workbook.sheet = "表 1";
    }

    // What a script prints that works with openpyxl's `book` and its first `sheet`.
    QString python(const QString& book, const QString& script) const {
        QProcess run;
        // script is put directly behind the code given here and has to start with a line break, as
        // the raw strings of the tests do. The path of the workbook is sys.argv[1].
        run.start(
            "/usr/bin/python3",
            {"-c", "import sys, openpyxl\nbook = " + book + "\nsheet = book.worksheets[0]" + script,
             at("data.xlsx")});
        run.waitForFinished();
        EXPECT_EQ(run.exitCode(), 0) << run.readAllStandardError().toStdString();
        return QString::fromUtf8(run.readAllStandardOutput()).trimmed();
    }
    void make(const QString& script) const {
        python("openpyxl.Workbook()",
               "\nsheet.title = '表 1'" + script + "\nbook.save(sys.argv[1])");
    }
    // load_workbook() without data_only gives formulas as written, not their results.
    QString show(const QString& script) const {
        return python("openpyxl.load_workbook(sys.argv[1])", script);
    }
};

// The number format of B2, the formula in F2, the comment on C2 and the chart have to outlast the
// save, while B2 receives 100, the first amount. The names in row 1 tell which field a column
// takes, so their order need not be that of the form.
TEST_F(Worksheets, GiveTheSameAgainAndKeepTheirChart) {
    make(R"py(
from openpyxl.chart import BarChart, Reference
for column, name in enumerate(["number", "items(G1)", "customer", "date"], 1):
    sheet.cell(1, column, name)
sheet["B2"].number_format = "#,##0.00"
sheet["F2"] = "=B2*2"
sheet["C2"].comment = openpyxl.comments.Comment("note", "a")
chart = BarChart()
chart.add_data(Reference(sheet, min_col=2, min_row=1, max_row=3))
sheet.add_chart(chart, "H2")
book.create_sheet("空"))py");
    report.source = DataSource::kOdbc;
    ASSERT_TRUE(read()) << told();
    const auto records = session.data().records();

    report.source = DataSource::kWorkbook;
    report.workbook.rows = {"1", "2", "4"};
    session.setSettings(report);
    // What lies beside the forms is not run.
    write("datetime.py", "raise SystemExit");
    const QString start = QDir::currentPath();
    // The save runs in the folder where datetime.py was written; a script that imported it would
    // end at once. EXPECT rather than ASSERT around the save makes sure that the current folder is
    // set back.
    QDir::setCurrent(at(""));
    EXPECT_TRUE(session.saveWorkbook(progress)) << told();
    QDir::setCurrent(start);
    ASSERT_TRUE(read()) << told();
    for (const char* name : {"number", "customer", "date", "items(G1)"})
        for (int row = 0; row < 3; ++row)
            EXPECT_EQ(text(row, name), records[row][column(name)]) << name;
    EXPECT_EQ(show(R"py(
print(sheet["B2"].value, sheet["B2"].number_format, sheet["F2"].value, len(sheet._charts),
      sheet["C2"].comment.text))py"),
              "100 #,##0.00 =B2*2 1 note");

    // By position, with the records side by side.
    report.workbook.sheet = "空";
    report.workbook.direction = WorkbookSource::kDown;
    report.workbook.columns = {kNoFieldNames, "B", "D"};
    // The reading above filled just the fields named in the sheet, so the full records are put
    // back. Without names the values go by position, and columns B to D take one record each.
    session.data().setRecords(records);
    session.setSettings(report);
    ASSERT_TRUE(session.saveWorkbook(progress)) << told();
    ASSERT_TRUE(read()) << told();
    EXPECT_EQ(session.data().records(), records);
}

// The data can know less than the sheet: nothing was read, or the reading was cancelled. An empty
// value does not blank its cell, so A1 keeps a0 while B1 is typed over, and rows behind the point
// of cancelling keep theirs.
TEST_F(Worksheets, KeepWhatWasNotReadOrTyped) {
    make(R"py(
for row in range(1000): sheet.append(["a%d" % row, "b"]))py");
    const auto cells = [&] {
        return show(R"py(
print(sheet.max_row, sheet["A1"].value, sheet["B1"].value, sheet["A999"].value))py");
    };
    report.workbook.rows = {kNoFieldNames, "1", "1000"};
    ASSERT_TRUE(load()) << told();
    session.data().clear(10);
    session.data().setText(0, 1, "typed");
    ASSERT_TRUE(session.saveWorkbook(progress)) << told();
    EXPECT_EQ(cells(), "1000 a0 typed a998");
    progress.cancelAt = 1;
    ASSERT_TRUE(session.readData(progress)) << told();
    progress.cancelAt = -1;
    ASSERT_LT(session.data().recordCount(), 1000);
    session.data().setText(0, 0, "changed");
    ASSERT_TRUE(session.saveWorkbook(progress)) << told();
    EXPECT_EQ(cells(), "1000 changed typed a998");

    // Nothing to write would wipe out everything.
    session.data().clear(10);
    EXPECT_FALSE(session.saveWorkbook(progress));
}

// Dates and times are just numbers; the format of the cell decides. 46027 is 2026/1/5 under a date
// format and stays 46027 under 0, and 25.5 hours give 25:30:00 instead of starting a new day.
// openpyxl stores no results for formulas, so the first two have to be worked out. The fifth cell
// gets no format, as zip() ends with the shorter list.
TEST_F(Worksheets, TellDatesTimesAndTruthByTheirFormats) {
    make(R"py(
sheet.append(["=DATE(2026,1,31)+1", "=25.5/24", 46027, 46027, True])
for cell, form in zip(sheet[1], ["yyyy/mm/dd", "[h]:mm", "ge.m.d", "0"]):
    cell.number_format = form)py");
    report.workbook.rows = {kNoFieldNames, "1", "1"};
    ASSERT_TRUE(read()) << told();
    const ReportRecord& dates = session.data().records()[0];
    EXPECT_EQ(QStringList(dates.begin(), dates.begin() + 5).join(' '),
              "2026/02/01 25:30:00 2026/1/5 46027 True");
}

// Formulas reach down to row 29, but the last row with data is 7, which makes 6 records. Formulas
// that give 0 or an empty text do not count, nor does the wide blank in A9 or F20, which has no
// name above it; the 0 typed into B7 does. Row 3 lies between rows with data and stays an empty
// record.
TEST_F(Worksheets, EndWithTheirLastValue) {
    setQuery("subject", "YEAR");
    make(R"py(
sheet.append(["number", "base10", "date", "person", "remark"])
for row in range(2, 30):
    sheet.append(["", "=E%d*2" % row, "=E%d" % row, '=IF(E%d="","","x")' % row])
    sheet.cell(row, 3).number_format = "yyyy/m/d"
sheet["A2"], sheet["A4"], sheet["B7"], sheet["F20"] = "A-1", "A-2", 0, "no field of the form"
sheet["A9"] = "　"
)py");
    report.workbook.rows = {"1", "2", "100"};
    ASSERT_TRUE(read()) << told();
    EXPECT_EQ(session.data().recordCount(), 6);
    EXPECT_EQ(text(0, "number") + text(1, "number") + text(2, "number"), "A-1A-2");
    EXPECT_EQ(text(5, "base10"), "0") << "as it was typed";

    report.workbook.rows.first = "10";
    session.setSettings(report);
    ASSERT_TRUE(session.readData(progress)) << told();
    EXPECT_EQ(session.data().recordCount(), 0);
}

// Names are read up to the first empty cell, B1, so customer stays empty although D1 names it. One
// message covers the gap and lists the fields behind it.
TEST_F(Worksheets, TellOfFieldsBehindAGapInTheirNames) {
    settings->set(keys::kDataReadErrorHide, false);
    make(R"py(
sheet.append(["number", "", "remark", "customer", "date"])
sheet.append(["A-1", "", "", "Ito", ""]))py");
    report.workbook.rows = {"1", "2", "9"};
    ASSERT_TRUE(read()) << told();
    EXPECT_EQ(text(0, "number") + text(0, "customer"), "A-1");
    const QString reason =
        "見出しのセル %1 が空のため、その先にあるフィールドは読み込みません。"
        "見出しを入力するか、空の%2を削除して下さい。\n";
    // In the order of the form.
    EXPECT_EQ(questions.told, QStringList(reason.arg("B1", "列") + "date\ncustomer"));

    // None is left, and the records lie side by side.
    report.workbook.direction = WorkbookSource::kDown;
    // Names now go down column D from D1, which is empty, so number in D2 is not reached. With no
    // field left the reading fails.
    report.workbook.columns = {"D", "E", "F"};
    make(R"py(
sheet["D2"], sheet["E2"] = "number", "A-1")py");
    session.setSettings(report);
    EXPECT_FALSE(session.readData(progress));
    EXPECT_EQ(questions.told.last(), reason.arg("D1", "行") + "number");
    EXPECT_EQ(session.pageCount(), 0) << "to be output";
}

// ALM is column 1001: 1 * 676 + 12 * 26 + 13. A thousand other names come before number in either
// direction, and both reading and saving have to search on for it. Each direction changes its own
// cell, and both are looked at in the end.
TEST_F(Worksheets, FindFieldsHoweverFarTheirNamesStand) {
    make(R"py(
for place in range(1, 1001):
    sheet.cell(1, place, "x")
    sheet.cell(place, 1, "x")
sheet["ALM1"] = sheet["A1001"] = "number"
sheet["ALM2"] = sheet["B1001"] = "A-1")py");
    report.workbook.rows = {"1", "2", "2"};
    report.workbook.columns = {"A", "B", "B"};
    for (const int direction : {WorkbookSource::kAcross, WorkbookSource::kDown}) {
        report.workbook.direction = direction;
        ASSERT_TRUE(read()) << told();
        EXPECT_EQ(text(0, "number"), "A-1");
        session.data().setText(0, column("number"), "A-2");
        EXPECT_TRUE(session.saveWorkbook(progress)) << told();
    }
    EXPECT_EQ(show(R"py(
print(sheet["ALM2"].value, sheet["B1001"].value))py"),
              "A-2 A-2");
}

// A row just behind the range is told if it looks like one more record. With the range ending at 2
// or 3 that is row 3 or 4, the former although its balance is empty. Behind 4 comes the line of
// the total, behind 5 a row of formulas that give 0; neither brings a message.
TEST_F(Worksheets, TellOfARecordBehindTheirRange) {
    settings->set(keys::kDataReadErrorHide, false);
    make(R"py(
# A new customer has no balance yet, and nothing was typed where the formulas give 0.
for line in (["number", "customer", "address", "base8", "base10"], ["A-1", "Ito", "Kita", 50, 50],
             ["A-2", "計測工業"], ["A-3", "Ono", "Ota", 30, 30],
             ["合　計", "3社", "", 80, 80], ["=Z1"] * 5):
    sheet.append(line))py");
    for (const auto& [last, next] :
         {std::pair{"2", "行（3）"}, {"3", "行（4）"}, {"4", ""}, {"5", ""}, {"9", ""}}) {
        questions.told.clear();
        report.workbook.rows = {"1", "2", last};
        ASSERT_TRUE(read()) << told();
        EXPECT_EQ(questions.told.size(), *next ? 1 : 0) << last;
        EXPECT_TRUE(questions.told.join("").contains(next)) << last;
    }
}

// The report takes an error as a text, #DIV/0!, and the reading succeeds; hiding errors drops the
// message only. The error in A2 is not told, as the report takes nothing from that column.
TEST_F(Worksheets, TellOfErrorsThatTheReportTakes) {
    make(R"py(
sheet.append(["remark", "number"])
sheet.append(["=1/0", "A-1"])
sheet.append(["", "=1/0"]))py");
    report.workbook.rows = {"1", "2", "2"};
    EXPECT_TRUE(read()) << told();
    EXPECT_EQ(text(0, "number"), "A-1");
    report.workbook.rows = {"1", "2", "3"};
    session.setSettings(report);
    EXPECT_TRUE(session.readData(progress));
    EXPECT_EQ(told(), "");
    settings->set(keys::kDataReadErrorHide, false);
    EXPECT_TRUE(session.readData(progress));
    EXPECT_EQ(text(1, "number"), "#DIV/0!");
    EXPECT_EQ(questions.told.last(),
              "エラーになっているセルがあります。"
              "表計算ソフトで直すか、開いて保存し直して下さい。\nB3 #DIV/0!");

    report.workbook.path = write("data.xls", QByteArray("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1\0", 9));
    session.setSettings(report);
    EXPECT_FALSE(session.readData(progress));
    EXPECT_EQ(questions.told.last().toStdString(),
              "ワークブックとして開けません。\n" + at("data.xls").toStdString());
}

// A database of Access with the table Users. None: it could not be read.
QByteArray accessFile() {
    // Without this program beside the tests the result is empty, and the callers skip.
    if (!QFile::exists(QApplication::applicationDirPath() + "/oxelaccess101")) return {};
    QProcess unpack;
    unpack.start("gunzip", {"-c", "tests/data/people.mdb.gz"});
    EXPECT_TRUE(unpack.waitForFinished());
    return unpack.readAllStandardOutput();
}

// As it has texts.
QByteArray inFile(const char* text) {
    // Two bytes for each UTF-16 unit in the order of this machine, without a null at the end.
    const QString characters(text);
    return QByteArray(reinterpret_cast<const char*>(characters.utf16()), characters.size() * 2);
}

// The query uses words of Access: TOP, names in brackets, dates between # signs, True, and & to
// join texts. The date that fills %date% in the query of notes stands between # signs too and has
// to find the same user again.
TEST_F(DataSources, AnAccessDatabaseIsAskedInItsOwnWords) {
    QByteArray people = accessFile();
    if (people.isEmpty()) GTEST_SKIP() << "needs mdbtools-dev";
    // The replacement has to be as long as what it replaces, or places noted in the file would no
    // longer fit: 张三 is two UTF-16 units and 𠮷 a surrogate pair, 4 bytes each.
    write("people.mdb", people.replace(inFile("张三"), inFile("𠮷")));
    setQuery("notes", "SELECT UserSex & \"!\" FROM Users WHERE UserBirthday = #%date%#");
    report.source = DataSource::kAccess;
    report.access = {
        at("people.mdb"),
        "SELECT TOP 1 UserId AS [number], UserName AS customer, UserBirthday AS [date],"
        " UserMarried AS subject FROM [Users] "
        "WHERE UserBirthday < #1/1/1988# AND UserMarried = True ORDER BY UserId",
        1};
    ASSERT_TRUE(read()) << told();
    QStringList texts;
    for (const char* name : {"number", "customer", "date", "subject", "notes"})
        texts += text(0, name);
    EXPECT_EQ(texts.join('|'), "3|𠮷|1986/12/18|True|男!");
    EXPECT_EQ(session.data().recordCount(), 1);

    // Queries that were saved there join tables and other queries, sum up and unite.
    report.access.query =
        "SELECT 氏名 AS customer, 相手 AS subject,"
        " (SELECT 人数 FROM 人数 WHERE UserMarried = Yes) AS [number] FROM 夫婦";
    ASSERT_TRUE(read()) << told();
    EXPECT_EQ(session.data().recordCount(), 2);
    EXPECT_EQ(text(0, "customer") + text(1, "subject") + text(0, "number"), "𠮷Nuintun2");
    report.access.query = "夫婦";
    ASSERT_TRUE(read()) << told();
    EXPECT_EQ(session.data().recordCount(), 2);
    // A record of the tables that are shown is there once, however many it was joined with.
    report.access.query =
        "SELECT DISTINCTROW a.UserName AS customer FROM Users AS a INNER JOIN Users AS b"
        " ON a.UserId <> b.UserId";
    // Three users, each joined with the two others, make 6 rows; each user is to come once.
    ASSERT_TRUE(read()) << told();
    EXPECT_EQ(session.data().recordCount(), 3);

    report.access.place = write("bad.mdb", "garbage");
    session.setSettings(report);
    EXPECT_FALSE(session.readData(progress));
    EXPECT_TRUE(questions.told.last().startsWith("データベースファイル " + at("bad.mdb") +
                                                 " をオープンできません。"));
}

TEST_F(DataSources, AnAccessDatabaseHasEmptyTextsAndNoCalculatedColumns) {
    QByteArray people = accessFile();
    if (people.isEmpty()) GTEST_SKIP() << "needs mdbtools-dev";
    // Again the length must not change: DefaultValue takes 24 bytes, Expression 20 and the nulls
    // 4. The new word makes UserMarried a calculated column, which the last query below is told
    // does not exist.
    people.replace(inFile("DefaultValue"), inFile("Expression") + QByteArray(4, '\0'));
    // Rows end with the places of their texts and a bit for each column that has a value.
    people.replace(QByteArray("\x1E\0\x16\0\x0E\0\x02\0\x0F", 9),
                   QByteArray("\x1E\0\x16\0\x0E\0\x02\0\x0B", 9));
    // Two neighbouring places become equal, which leaves the text between them empty. The change
    // before this one clears a bit instead, so there the value is gone altogether. The queries
    // below have to keep the two apart.
    people.replace(QByteArray("\x14\0\x12\0\x0E\0\x02\0\x1F", 9),
                   QByteArray("\x12\0\x12\0\x0E\0\x02\0\x1F", 9));
    report.source = DataSource::kAccess;
    report.access = {write("people.mdb", people),
                     "SELECT UserId AS [number] FROM Users WHERE UserSex <> 'Male'", 1};
    ASSERT_TRUE(read()) << told();
    // A value that is not there is neither equal nor unequal to another, so of the two changed
    // rows only the one with the empty text is found.
    EXPECT_EQ(session.data().recordCount(), 1);
    EXPECT_EQ(text(0, "number"), "3");
    // As numbers they are nothing, too.
    report.access.query =
        "SELECT IsNull(UserSex) AS [number], Left(UserSex, Len(UserSex) - 7) & UserSex * 2 AS"
        " customer FROM Users"
        " WHERE UserId > 1 AND (UserSex = 7) Is Null";
    ASSERT_TRUE(read()) << told();
    EXPECT_EQ(session.data().recordCount(), 2);
    // -1 for the row without a value, 0 for the one with the empty text, then the customer of the
    // second, which is empty.
    EXPECT_EQ(text(0, "number") + text(1, "number") + text(1, "customer"), "-10");
    report.access.query = "SELECT UserMarried AS [number] FROM Users";
    EXPECT_FALSE(read());
    EXPECT_TRUE(questions.told.last().contains("列 UserMarried がありません。")) << told();
}

// Each failure has to name its reason, leave no records and keep the password out of what is told.
// told is cleared before each reading, so the result holds the messages of that one alone.
TEST_F(DataSources, FailuresNameTheirReasonAndNoPassword) {
    settings->set(keys::kDataReadErrorHide, false);
    const auto failure = [&](const QString& place, const QString& query) {
        report.odbc = {place, query, 1};
        questions.told.clear();
        EXPECT_FALSE(read());
        EXPECT_EQ(session.data().recordCount(), 0);
        EXPECT_FALSE(told().find("himitsu") != std::string::npos) << told();
        return questions.told.join('|');
    };
    EXPECT_EQ(failure("", "SELECT 1"), "接続文字列を指定して下さい。");
    EXPECT_EQ(failure(connection, " "), "クエリーを指定して下さい。");
    EXPECT_EQ(failure(connection, "SELECT * FROM invoices WHERE number = 'B'"),
              "抽出できるレコードがありませんでした。");
    EXPECT_TRUE(failure(connection + ";PWD=himitsu", "SELECT nothing FROM invoices")
                    .contains("クエリー実行エラー"));
    EXPECT_TRUE(failure("DRIVER=SQLite3;Database=" + at("wrong.db"), "SELECT 1")
                    .endsWith("ファイル " + at("wrong.db") + " が見つかりません。"));
    // The attempt must not have made the file, as SQLite does by default when a database is not
    // there.
    EXPECT_FALSE(QFile::exists(at("wrong.db")));
    EXPECT_TRUE(
        failure("DRIVER={No Such};PWD=himitsu", "SELECT 1")
            .startsWith("データベースをオープンできません。ODBCドライバ No Such がありません"));
    EXPECT_TRUE(failure("DSN=nowhere;PWD=himitsu", "SELECT 1")
                    .startsWith("データベースをオープンできません。"));
}

// The first failure asks whether to go on; further ones are counted and told in a single message.
// The count goes by invoice, not by page: there are three records, yet a query that fails
// throughout is told with 2.
TEST_F(DataSources, AQueryThatFailsAsksOnceWhetherToReadOn) {
    settings->set(keys::kDataReadErrorHide, false);
    report.odbc.query =  // all other fields have a column
        "SELECT *, 1 AS [post code], 1 AS address, 1 AS building, 1 AS person, 1 AS subject, 1 AS "
        "due, 1 AS bank, 1 AS base8, 1 AS barcode, 1 AS [barcode text] FROM invoices ORDER BY date";
    // failure is a regular expression for the message without the query; records is how many
    // invoices the query fails for, not how many are read.
    struct Case {
        QString query, failure;
        int records;
    };
    for (const auto& [query, failure, records] : {
             Case{"SELECT nothing FROM items", "クエリー実行エラー .*nothing.*\n", 2},
             Case{"SELECT customer FROM invoices WHERE number = 'A-%line%'",
                  "m_strfunMakeQuery Error 列 line がありません。\n抽出できる.*\n", 2},
             // It counts nothing, and finds that.
             Case{"SELECT COUNT(*) FROM items WHERE number IN ('%number%', '%no%')",
                  "m_strfunMakeQuery Error 列 no がありません。\n", 2},
             Case{"SELECT item FROM items WHERE number = '%number%' AND line = 2",
                  "抽出できるレコードがありませんでした。\n", 1},
             Case{"SELECT json_extract('{}', '%number%')", "クエリー実行エラー .*'A-1'.*\n", 2},
             Case{"SELECT @a", "クエリー実行エラー クエリーの8文字目の @ は使えません。\n", 2},
             // Here "%" is no mistake.
             Case{"SELECT customer FROM invoices WHERE customer LIKE '%野商%'", "", 0},
             Case{"SELECT strftime('%Y年%m月', '%date%')", "", 0},
         }) {
        SCOPED_TRACE(query.toStdString());
        const QString message = failure + QRegularExpression::escape(query);
        // The whole of what was shown has to match, and an empty pattern means that nothing may be
        // shown. A dot does not match a line break, so each .* stays within its line.
        const auto expect = [](const QStringList& shown, const QString& wanted) {
            EXPECT_TRUE(QRegularExpression("^" + wanted + "$").match(shown.join('|')).hasMatch())
                << shown.join('|').toStdString();
        };
        setQuery("notes", query);
        questions.told.clear();
        questions.asked.clear();
        EXPECT_TRUE(read());
        EXPECT_EQ(session.data().recordCount(), 3);
        expect(questions.asked, records > 0 ? message + "\n続行しますか？" : "");
        expect(questions.told, records > 1 ? message + "（2件のレコード）" : "");
        // The answer No keeps the record at which the first failure came, customer and all, and
        // ends the reading without a further message. Cases with fewer than two failures are left
        // out, as they do not fail at the first invoice.
        if (records < 2) continue;
        questions.answers = {Questions::Answer::kNo};
        questions.told.clear();
        EXPECT_TRUE(read());
        EXPECT_EQ(text(0, "customer"), "𠮷野商店 御中");
        EXPECT_EQ(session.data().recordCount(), 1);
        EXPECT_EQ(told(), "");
    }
}

TEST_F(DataSources, EachReasonOfAFailureIsToldOnce) {
    settings->set(keys::kDataReadErrorHide, false);
    setQuery("notes",
             "SELECT item FROM items WHERE line = CASE '%number%' WHEN 'A-1' THEN 99"
             " ELSE abs(-9223372036854775807 - 1) END");
    ASSERT_TRUE(read());
    EXPECT_EQ(questions.asked.filter("抽出できるレコードがありませんでした。").size(), 1);
    EXPECT_EQ(questions.told.filter("overflow").size(), 1) << told();
}

// The names of its series and items come with the form.
TEST_F(DataSources, AChartTellsWhenItsNamesMayStandBesideOtherValues) {
    settings->set(keys::kDataReadErrorHide, false);
    ASSERT_TRUE(document->setMode(Mode::kFormDesign)) << told();
    struct Case {
        int items, series, rows;
        QString message;
    };
    // Without items a chart of 4 series takes 4 rows; 2 are too few and 5 too many. With 3 items
    // and 2 series there are 3 * 2 = 6 places: 6 rows fit, 3 pass without a message as well, 4 are
    // too few and 7 too many.
    const Case cases[] = {
        {0, 4, 4, ""},
        {0, 4, 2, "の系列は4個ですが、クエリーの結果は2件です。"},
        {0, 4, 5, "に入る値は4個ですが、クエリーの結果は5件です。"},
        {3, 2, 6, ""},
        {3, 2, 3, ""},
        {3, 2, 7, "に入る値は6個ですが、クエリーの結果は7件です。"},
        {3, 2, 4, "のデータが足りません。"},
    };
    const auto name = [](const Case& chart) {
        return QStringLiteral("売上%1-%2-%3").arg(chart.items).arg(chart.series).arg(chart.rows);
    };
    for (const Case& chart : cases) {
        ObjectRecord graph = document->record();
        beginNewObject(graph, ObjectKind::kGraph);
        graph.width = graph.height = 2000;
        graph.graph.setItemCount(chart.items);
        graph.graph.setSeriesCount(chart.series);
        graph.field.fieldName = name(chart);
        graph.field.query =
            QStringLiteral("SELECT amount FROM items ORDER BY line LIMIT %1").arg(chart.rows);
        ASSERT_GE(document->edit([&](std::int32_t form, bool) { return putObject(form, graph); }),
                  0);
        document->unselect();
    }
    // That of a chart, too, which fails for another reason.
    setQuery("items", "SELECT amount FROM items ORDER BY line LIMIT 4");
    report.odbc.query += " LIMIT 1";
    ASSERT_TRUE(read()) << told();
    EXPECT_EQ(questions.told.filter("line 抽出結果に列がありません。").size(), 1);
    for (const Case& chart : cases) {
        // The first failure goes into the question and later ones are told, so both lists are
        // searched.
        const QStringList shown = (questions.told + questions.asked).filter(name(chart));
        EXPECT_EQ(shown.size(), chart.message.isEmpty() ? 0 : 1) << name(chart).toStdString();
        EXPECT_TRUE(shown.join("").contains(chart.message)) << shown.join("").toStdString();
    }
}

// Saving a form whose query has changed names the reports that were stored with the query it had
// before: 請求書 and 控え, but not 一覧, which has another one. Saving with the same query says nothing.
TEST_F(DataSources, AFormTellsWhichReportsKeepItsOldQuery) {
    const auto saveWith = [&](const QString& query) {
        PageSettings page = document->pageSettings();
        page.query = query;
        EXPECT_TRUE(document->setPageSettings(page));
        questions.told.clear();
        EXPECT_TRUE(document->save()) << told();
        return questions.told.join('|');
    };
    ASSERT_TRUE(document->saveAs(at("invoice.oxf")));
    const QString november = "SELECT *\nFROM invoices WHERE date < '2026-12-01'";
    EXPECT_EQ(saveWith(november), "");
    report.formPath = document->path();
    for (const auto& [name, query] : {std::pair<const char*, QString>{"請求書", november},
                                      {"一覧", "SELECT * FROM invoices"},
                                      {"控え", november}}) {
        report.name = name;
        report.odbc.query = query;
        ASSERT_TRUE(session.definitions().store(report)) << told();
    }
    EXPECT_EQ(saveWith(november), "");
    EXPECT_TRUE(saveWith("SELECT * FROM invoices WHERE date > '2026-11-30'")
                    .endsWith("登録し直して下さい。\n\n請求書\n控え"))
        << told();
    EXPECT_EQ(saveWith("SELECT 1"), "");  // it was told
}

// A form may come from anybody.
TEST_F(DataSources, TheQueryOfAFieldOnlyReads) {
    settings->set(keys::kDataReadErrorHide, false);
    const QString made = at("made.db");
    Database file;
    ASSERT_TRUE(file.open(connection));
    // Views of full-text tables are honest ones.
    ASSERT_TRUE(file.run({"CREATE VIRTUAL TABLE words USING fts5(word)", {}}));
    ASSERT_TRUE(file.run({"CREATE VIEW found AS SELECT word FROM words", {}}));
    Database other;
    ASSERT_TRUE(other.open(connection));
    EXPECT_TRUE(other.run({"SELECT * FROM found", {}})) << other.error().toStdString();
    // To the driver that is one word.
    EXPECT_FALSE(other.run({"SELECT load_{fn}extension('x')", {}}));
    EXPECT_TRUE(other.error().contains("not authorized")) << other.error().toStdString();

    ASSERT_TRUE(file.run({"CREATE VIEW exporting AS SELECT blob_export('x', '" + made + "')", {}}));
    for (const QString& query : {
             QStringLiteral("DELETE FROM items"),
             QStringLiteral("WITH one AS (SELECT 1) DELETE FROM items"),
             QStringLiteral("SELECT 1; DELETE FROM items"), QStringLiteral("VACUUM INTO '%1'"),
             QStringLiteral("ATTACH '%1' AS other"),
             QStringLiteral("SELECT blob_export('x', '%1')"),
             QStringLiteral("SELECT /**/ [Blob_Export] ('x', '%1')"),
             QStringLiteral("SELECT load_extension('libsqlite3odbc.so', 'SQLDrivers')"),
             QStringLiteral("SELECT * FROM exporting"),  // a view of the database file
         }) {
        SCOPED_TRACE(query.toStdString());
        setQuery("notes", QString(query).replace("%1", made));
        questions.told.clear();
        // The result is not looked at: the failing query of a field leads to a question, and the
        // reading as a whole may still succeed.
        read();
        EXPECT_EQ(text(0, "notes"), "");
        EXPECT_FALSE(questions.told.isEmpty());
        EXPECT_FALSE(QFile::exists(made));
        QFile::remove(made);
        Database database;
        ASSERT_TRUE(database.open(connection));
        EXPECT_EQ(database.run({"SELECT * FROM items", {}})->rows.size(), 19u);
    }
}

// A registered report may come from anybody, too.
TEST_F(DataSources, AReportTouchesNoFile) {
    const QString made = at("made.db"), empty = write("empty.db", "");
    // word is what the message has to contain, so that a refusal for some other reason does not
    // pass. The last two put settings into the connection instead; made must still not appear and
    // empty must stay at 0 bytes.
    for (const auto& [place, query, word] : std::initializer_list<std::array<QString, 3>>{
             {connection, "VACUUM INTO '%1'", "VACUUM"},
             {connection, "/**/ ATTACH '%1' AS other", "ATTACH"},
             {connection, "SELECT blob_export('x', '%1')", "no such function: blob_export"},
             {connection, "SELECT blob_import('/etc/passwd')", "no such function: blob_import"},
             {connection, "SELECT fts3_tokenizer('x', x'4141414141414141')", "fts3_tokenizer"},
             {connection, "PRAGMA query_only=OFF", "not authorized"},
             {connection, "PRAGMA hard_heap_limit=1", "not authorized"},
             {connection, "WITH a AS (SELECT 1) DELETE FROM items RETURNING item", "readonly"},
             {"NoCreat=0;DRIVER=SQLite3;Database=" + made, "CREATE TABLE a (b)", made},
             {"JournalMode=WAL;DRIVER=SQLite3;Database=" + empty, "CREATE TABLE a (b)",
              "readonly"}}) {
        SCOPED_TRACE(query.toStdString());
        report.odbc = {place, QString(query).replace("%1", made), 1};
        questions.told.clear();
        EXPECT_FALSE(read());
        EXPECT_TRUE(questions.told.join("").contains(word)) << told();
        EXPECT_FALSE(QFile::exists(made));
        EXPECT_EQ(QFileInfo(empty).size(), 0);
    }
    Database database;
    ASSERT_TRUE(database.open(connection));
    EXPECT_EQ(database.run({"SELECT * FROM items", {}})->rows.size(), 19u);
}

// As a server that went silent: the driver waits for the lock of somebody else, and sees no cancel.
TEST_F(DataSources, ADatabaseThatDoesNotAnswerIsLeft) {
    ASSERT_TRUE(read());
    Database other;
    ASSERT_TRUE(other.open(connection));
    // Locks the database until other is closed at the end of the test.
    ASSERT_TRUE(other.run({"BEGIN EXCLUSIVE", {}}));
    progress.cancelAt = 0;
    // About 28 hours, so a reading that waited for the driver would hang the test.
    report.odbc.place = connection + ";Timeout=100000000";  // ms
    session.setSettings(report);
    EXPECT_TRUE(session.readData(progress));
    EXPECT_EQ(session.data().recordCount(), 0);
    EXPECT_EQ(told(), "");
}

TEST_F(DataSources, ALongQueryCanBeCancelled) {
    ASSERT_TRUE(read());
    progress.cancelAt = 0;
    // The recursion has no end, so this query never gives a result and only cancelling can end it.
    report.odbc.query =
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) "
        "SELECT max(i) FROM n";
    session.setSettings(report);
    EXPECT_TRUE(session.readData(progress));
    EXPECT_EQ(session.data().recordCount(), 0);
    EXPECT_EQ(told(), "");

    // Amid the second record: the first stays.
    struct : TestProgress {
        void begin(const QString&, int) override { last = 0; }
        // Looks at the value of the call before: calls with 1 and 2 still return true, and the
        // first one after 2 returns false. So the second record is begun, then cancelled while its
        // query runs.
        bool advance(int done) override { return std::exchange(last, done) < 2; }
        int last = 0;
    } second;
    setQuery("customer",
             "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < %top%) "
             "SELECT max(i) FROM n");
    // top fills %top% in the query of customer: the first record counts to 1 and is done, the
    // second would have to count to 1000000000000.
    report.odbc.query = "SELECT 1 AS number, 1 AS top UNION ALL SELECT 2, 1000000000000";
    ASSERT_TRUE(load()) << told();
    EXPECT_TRUE(session.readData(second)) << told();
    ASSERT_EQ(session.data().recordCount(), 1);
    EXPECT_EQ(text(0, "customer"), "1");
}

}  // namespace
}  // namespace designer
