// Two users who change the same data, here in a text file.
#include "designer/reports/data_changes.h"

#include <QProcess>

#include "designer/reports/test_reports.h"

namespace designer {
namespace {

using Answer = Questions::Answer;

class SharedData : public TestReports {
  protected:
    void SetUp() override {
        ASSERT_TRUE(document->openForm("samples/forms/labels.oxf")) << told();
        ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
        ReportSettings report;
        report.source = DataSource::kTextFile;
        report.text = {TextFileSource::kComma, at("data.csv")};
        for (ReportSession* user : {&session, &colleague}) user->setSettings(report);
    }
    void readBoth(const QByteArray& content) {
        write("data.csv", content);
        for (ReportSession* user : {&session, &colleague})
            ASSERT_TRUE(user->readData(progress)) << told();
        questions.asked.clear();
    }
    // What the user saves after the colleague has saved.
    QByteArray saved() {
        EXPECT_TRUE(colleague.saveTextFile(at("data.csv"))) << told();
        EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
        return contentOf(at("data.csv"));
    }

    ReportSession colleague{*document};
};

TEST_F(SharedData, KeepsWhatBothHaveChanged) {
    // Each line as its program wrote it; the last value belongs to no field.
    const QByteArray lines =
        "1,\"Ito\",x,,,\xC9,rest\r\n2,Abe,y\r\n3,\",\"\",\",z\r\n4,Abe,y\r\n5,\"\",w\r\n";
    readBoth(lines);
    colleague.data().removeRecord(1);
    colleague.data().setText(1, 1, "Kato");
    colleague.data().addRecord();
    colleague.data().setText(4, 0, "6");
    session.data().setText(0, 2, "a\nb");
    session.data().setText(3, 1, "Oda");
    session.data().setText(4, 4, "new");
    session.data().addRecord();
    session.data().setText(5, 0, "7");
    const QByteArray rest = QByteArray(session.data().columnCount() - 1, ',') + "\r\n";
    EXPECT_EQ(saved(),
              "1,\"Ito\",\"a\nb\",,,\xC9,rest\r\n3,Kato,z\r\n4,Oda,y\r\n5,\"\",w,,new\r\n6" + rest +
                  "7" + rest);
    EXPECT_EQ(questions.asked, QStringList());
    EXPECT_EQ(session.data().text(2, 1), "Kato");

    // Nothing more was changed.
    const QByteArray before = contentOf(at("data.csv"));
    EXPECT_EQ(saved(), before);
}

// Alone in their file, where nothing else tells its encoding.
TEST_F(SharedData, GivesEveryValueBack) {
    for (const char* const text : {"a\nb", "\"", "\",", ",b", "¥1,500", "¥", "25°C", "°", "É", "é",
                                   "ﾃｽ", "ﾂｰ", "～", "𠮷", "\\"}) {
        for (const char* const before : {"1,x\r\n2,y\r\n", "1,\xE9\x96\x93\r\n2,y\r\n"}) {
            readBoth(before);
            session.data().setText(0, 1, text);
            EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
            ASSERT_TRUE(session.readData(progress)) << told();
            EXPECT_EQ(session.data().text(0, 1).toStdString(), text)
                << contentOf(at("data.csv")).constData();
            EXPECT_EQ(session.data().text(1, 1).toStdString(), "y") << text;
        }
        for (const int separator : {TextFileSource::kComma, TextFileSource::kAutomatic}) {
            QFile::remove(at("data.csv"));
            ReportSettings report = session.settings();
            report.text.separator = separator;
            session.setSettings(report);
            session.data().clear(1);
            session.data().setText(0, 0, text);
            session.data().setText(0, 1, text);
            EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
            ASSERT_TRUE(session.readData(progress)) << told();
            EXPECT_EQ(session.data().text(0, 1).toStdString(), text)
                << contentOf(at("data.csv")).constData();
        }
    }
}

TEST_F(SharedData, AsksWhereBothHaveChangedTheSame) {
    for (const auto& [answer, now] : {std::pair{Answer::kYes, "1,theirs\r\n3,theirs\r\n"},
                                      {Answer::kNo, "1,mine\r\n2,mine,,,,\r\n"}}) {
        readBoth("1,a\r\n2,b\r\n3,c\r\n");
        colleague.data().setText(0, 1, "theirs");
        colleague.data().setText(2, 1, "theirs");
        colleague.data().removeRecord(1);
        session.data().setText(0, 1, "mine");
        session.data().setText(1, 1, "mine");
        session.data().removeRecord(2);
        questions.answers = {answer};
        EXPECT_EQ(saved(), now);
        EXPECT_EQ(questions.asked.size(), 1);
        EXPECT_TRUE(questions.asked.value(0).contains("「theirs」")) << told();
    }
    readBoth("1,a\r\n");
    colleague.data().setText(0, 1, "theirs");
    session.data().setText(0, 1, "mine");
    questions.answers = {Answer::kCancel};
    EXPECT_EQ(saved(), "1,theirs\r\n");
    EXPECT_EQ(session.data().text(0, 1), "mine");
}

TEST_F(SharedData, IsOneWorkbookForBoth) {
    if (!QFile::exists("/usr/bin/soffice")) GTEST_SKIP() << "needs LibreOffice Calc";
    const auto python = [&](const char* script) {
        QProcess run;
        run.start("/usr/bin/python3", {"-c", script, at("data.xlsx")});
        run.waitForFinished();
        EXPECT_EQ(run.exitCode(), 0) << run.readAllStandardError().toStdString();
        return run.readAllStandardOutput().trimmed().toStdString();
    };
    python(R"py(
import sys, xlsxwriter
book = xlsxwriter.Workbook(sys.argv[1])
sheet, sums = book.add_worksheet("a"), book.add_worksheet("b")
for row in range(1, 7):
    if row < 5: sheet.write_row(row - 1, 0, ["A-%d" % row, row])
    sheet.write(row - 1, 2, "=B%d*2" % row, None, row * 2 if row < 5 else 0)
    sheet.write(row - 1, 3, "=PRICE(A%d)" % row, None, row * 100)
    if row < 5: sheet.write(row - 1, 4, "remark %d" % row)
sums.write(0, 0, "=SUM(a!C1:C6)", None, 20)
book.close())py");
    ReportSettings report;
    report.source = DataSource::kWorkbook;
    report.workbook.path = at("data.xlsx");
    report.workbook.sheet = "a";
    report.workbook.rows = {kNoFieldNames, "1", "6"};
    for (ReportSession* user : {&session, &colleague}) {
        user->setSettings(report);
        ASSERT_TRUE(user->readData(progress)) << told();
    }
    questions.told.clear();
    colleague.data().removeRecord(1);
    colleague.data().setText(3, 0, "theirs");
    session.data().setText(2, 1, "30");
    session.data().setText(3, 0, "A-9");
    session.data().setText(4, 0, "mine");
    ASSERT_TRUE(colleague.saveWorkbook(progress)) << told();
    ASSERT_TRUE(session.saveWorkbook(progress)) << told();
    EXPECT_EQ(told(), "");
    EXPECT_EQ(questions.asked, QStringList());
    const char* const kShow = R"py(
import sys, openpyxl
formulas, values = (openpyxl.load_workbook(sys.argv[1], data_only=only) for only in (False, True))
for cells in zip(formulas["a"], values["a"]):
    print(*(one.value if one.value == two.value else "%s:%s" % (one.value, two.value)
            for one, two in zip(*cells)), sep=",")
print(values["b"]["A1"].value))py";
    EXPECT_EQ(python(kShow),
              "A-1,1,=B1*2:2,=PRICE(A1):100,remark 1\n"
              "A-3,30,=B2*2:60,=PRICE(A2):None,remark 3\n"
              "A-9,4,=B3*2:8,=PRICE(A3):None,remark 4\n"
              "theirs,None,=B4*2:0,=PRICE(A4):None,None\n"
              "mine,None,=B5*2:0,=PRICE(A5):None,None\n"
              "None,None,=B6*2:0,=PRICE(A6):600,None\n70");
    EXPECT_EQ(session.data().text(2, 2), "60");

    // What cannot be worked out is told, and no amount.
    ASSERT_TRUE(session.readData(progress)) << told();
    EXPECT_TRUE(
        questions.told.value(0).endsWith("\nD2 #VALUE!\nD3 #VALUE!\nD4 #VALUE!\n"
                                         "D5 #VALUE!"))
        << told();
    EXPECT_EQ(session.data().text(0, 3) + session.data().text(1, 3), "100#VALUE!");

    // A wider range changes nothing of that.
    ASSERT_TRUE(colleague.readData(progress)) << told();
    colleague.data().setText(1, 1, "31");
    ASSERT_TRUE(colleague.saveWorkbook(progress)) << told();
    report.workbook.rows.last = "9";
    session.setSettings(report);
    for (const char* const text : {"7", "8"}) {
        session.data().addRecord();
        session.data().setText(session.data().recordCount() - 1, 1, text);
    }
    ASSERT_TRUE(session.saveWorkbook(progress)) << told();
    EXPECT_EQ(session.data().text(1, 1), "31");
    ASSERT_TRUE(session.readData(progress)) << told();
    EXPECT_EQ(session.data().text(5, 1) + session.data().text(6, 1), "78");
    EXPECT_EQ(session.data().text(5, 2), "14");
}

}  // namespace
}  // namespace designer
