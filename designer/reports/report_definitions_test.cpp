/*
 * Tests the list of reports against real files, mostly with two lists over the same settings that
 * stand for two designers. A change through one must keep what the other wrote, and a file that
 * fails must leave both the names and its own content as they were. The later tests look at the
 * bytes of the file, for its encoding and for passwords, and at how TextLines splits a text into
 * lines.
 */
#include "designer/reports/report_definitions.h"

#include <QFileInfo>

#include "designer/reports/test_reports.h"
#include "designer/reports/text_lines.h"

namespace designer {
namespace {

class Definitions : public TestReports {
  protected:
    static ReportSettings report(const QString& name) {
        ReportSettings report;
        report.name = name;
        report.source = DataSource::kTextFile;
        return report;
    }
    // The list of the session and a second one share settings and questions, so they use the same
    // file and their messages arrive in one place.
    ReportDefinitions& here = session.definitions();
    ReportDefinitions there{*settings, questions};  // another designer
};

TEST_F(Definitions, OfTwoDesignersAreAllKept) {
    EXPECT_TRUE(here.store(report(" 請求書 ")));
    EXPECT_TRUE(there.store(report("納品書")));
    EXPECT_TRUE(here.store(report("見積書")));
    // The name was stored with blanks around it and is found without them.
    EXPECT_TRUE(there.storePrintOptions("請求書", {-5, 10, 95, true}));
    // The list here was last read at its own store(), which had already brought in the line that
    // was written there.
    EXPECT_EQ(here.names(), (QStringList{"請求書", "納品書", "見積書"}));

    // Here the margins are not known yet, and the report is found all the same.
    EXPECT_TRUE(here.remove(here.lines()[0]));
    there.refresh();
    EXPECT_EQ(there.names(), (QStringList{"納品書", "見積書"}));
    EXPECT_EQ(told(), "");
}

TEST_F(Definitions, ReplaceTheReportOfTheSameNameInItsPlace) {
    // The names 0 to 99 fill the list to its limit, and the index of each is its number.
    for (int i = 0; i < ReportDefinitions::kMaxReports; ++i) here.store(report(QString::number(i)));
    EXPECT_FALSE(here.store(report("one more")));
    EXPECT_EQ(questions.told, QStringList("登録は１００件まで可能です。"));
    ReportSettings changed = report("7");
    changed.text.path = "new";
    EXPECT_TRUE(here.store(changed));
    EXPECT_EQ(here.lines()[7], *reportLine(changed));
    EXPECT_TRUE(here.storePrintOptions("7", {1, 2, 50, false}));
    // The four options follow one another, false as 0, and the field after them is left alone.
    EXPECT_TRUE(here.lines()[7].contains("\t1\t2\t50\t0\t11\t"));
}

TEST_F(Definitions, TellReportsOfOneNameApart) {
    const QString first = *reportLine(report("請求書"));
    // The blank makes two different lines with the same trimmed name. They are written straight to
    // the file, since store() would put the second in the place of the first.
    QString second = first;
    second.replace("請求書", "請求書 ");
    ASSERT_EQ(writeTextLines(here.path(), {first, second}), TextWrite::kDone);
    here.refresh();
    EXPECT_EQ(here.names(), (QStringList{"請求書", "請求書 (2)"}));
    EXPECT_TRUE(here.storePrintOptions("請求書 (2)", {1, 2, 50, false}));
    EXPECT_EQ(here.lines()[0], first);
    EXPECT_TRUE(here.lines()[1].contains("\t1\t2\t50\t"));
}

TEST_F(Definitions, ThatCannotBeReadOrWrittenStayAsTheyAre) {
    here.store(report("a"));
    const QByteArray before = contentOf(here.path());
    // The file can still be read, so this failure comes from the writing and not from the reading
    // before it.
    QFile::setPermissions(here.path(), QFile::ReadOwner);
    EXPECT_FALSE(here.store(report("b")));
    EXPECT_EQ(questions.told, QStringList("ファイルの書き込みに失敗しました。"));
    EXPECT_EQ(here.names(), QStringList("a"));
    EXPECT_EQ(contentOf(here.path()), before);
    // A folder in its place: what cannot be read is no empty list, and nothing is written.
    settings->set(keys::kReportDefineFile, QFileInfo(here.path()).path());
    EXPECT_FALSE(here.store(report("b")));
}

TEST_F(Definitions, StayWhenTheirFolderFailsForAMoment) {
    ASSERT_TRUE(here.store(report("a")));
    // No answer but "no such file" means that there is none: here the name cannot even be asked
    // for.
    const QString link = here.path();
    const QByteArray before = contentOf(link);
    ASSERT_TRUE(QFile::rename(link, link + ".away"));
    // A link to itself cannot be followed, so the way to the file fails although its folder is
    // there.
    ASSERT_TRUE(QFile::link(link, link));
    EXPECT_FALSE(here.store(report("b")));
    here.refresh();
    // The second refresh() adds no message, because told_ stays set until the file can be read
    // again. The failed store() told its own and does not count for this.
    here.refresh();
    EXPECT_EQ(here.names(), QStringList("a"));
    EXPECT_EQ(questions.told, (QStringList{"ファイルの書き込みに失敗しました。",
                                           "帳票定義ファイルを読み込めません。\n" + link}));
    ASSERT_TRUE(QFile::remove(link) && QFile::rename(link + ".away", link));
    EXPECT_EQ(contentOf(link), before);
    EXPECT_TRUE(here.store(report("b")));
    EXPECT_EQ(here.names(), (QStringList{"a", "b"}));
}

TEST_F(Definitions, KeepCharactersThatTheCodePageLacks) {
    // Stores here, reads back there and gives the raw bytes, so that one call checks both the name
    // and the encoding.
    const auto stored = [&](const char* name) {
        here.store(report(name));
        there.refresh();
        EXPECT_EQ(there.names().last(), name);
        return contentOf(here.path());
    };
    EXPECT_TRUE(stored("請求書").startsWith("\x90\xBF\x8B\x81\x8F\x91\t"));
    // One name outside the code page turns the whole file into UTF-8 with a byte order mark, the
    // older line included.
    EXPECT_TRUE(stored("José 𠮷野").startsWith("\xEF\xBB\xBF請求書\t"));
}

TEST_F(Definitions, KeepNoPasswordInTheClear) {
    ReportSettings odbc = report("売上");
    odbc.source = DataSource::kOdbc;
    // Both spellings of the key must be found, in small letters too. In braces a value may hold a
    // semicolon, and a doubled closing brace stands for one, so a plain split at semicolons would
    // leave part of the password behind.
    odbc.odbc.place = "DSN=sales;UID=ito;pwd={p;w}}d{1};DATABASE=a;Password=himitsu";
    ASSERT_TRUE(here.store(odbc));
    ASSERT_TRUE(here.store(odbc));  // sealed once only
    const QByteArray file = contentOf(here.path());
    for (const char* secret : {"p;w", "}d{1", "himitsu"}) EXPECT_FALSE(file.contains(secret));
    EXPECT_TRUE(file.contains("\tDSN=sales;UID=ito;pwd=sealed:"));
}

TEST(TextLines, EndWithCrOrCrLfAndWithoutAnyCrWithLf) {
    const ox::test::TempFolder folder;
    const QString path = QString::fromStdString(folder.path()) + "/a.txt";
    // Once a text has a CR, a lone LF belongs to the line, as in the last line of the first case.
    // A break at the end starts no further line, and an empty file has none. The last cases give
    // the same kind of text in the code page, in UTF-8 and with a byte order mark, which is not
    // part of the line.
    for (const auto& [content, lines] :
         {std::pair{"a\r\nb\r\r\nc\nd", QStringList{"a", "b", "", "c\nd"}},
          {"a\n\nb\n", {"a", "", "b"}},
          {"", {}},
          {"\x88\xC0,\x83\x5C\r\n", {"安,ソ"}},
          {"安,ソ\n", {"安,ソ"}},
          {"\xEF\xBB\xBFé\n", {"é"}}}) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
        file.close();
        TextLines text;
        ASSERT_TRUE(text.open(path));
        QStringList read;
        for (QString line; text.next(line);) read += line;
        EXPECT_EQ(read, lines) << content;
    }
}

}  // namespace
}  // namespace designer
