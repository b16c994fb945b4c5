// Two users who change the same data, here in a text file.
#include "designer/reports/data_changes.h"

#include <QAbstractButton>
#include <QDir>
#include <QMenu>
#include <QProcess>
#include <QTest>
#include <QTimer>
#include <algorithm>
#include <random>

#include "designer/reports/data_commands.h"
#include "designer/reports/registration_window.h"
#include "designer/reports/test_reports.h"

namespace designer {
namespace {

using Answer = Questions::Answer;

// Two sessions on one document with the same settings. Tests type into session, while the file is
// changed behind its back with write; colleague reads the same file.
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
    // Puts both sessions on the same state of the file. Questions asked up to then are forgotten,
    // so that tests count only their own. A failed ASSERT leaves this function but not the test
    // that called it.
    void readBoth(const QByteArray& content) {
        write("data.csv", content);
        for (ReportSession* user : {&session, &colleague})
            ASSERT_TRUE(user->readData(progress)) << told();
        questions.asked.clear();
    }
    ReportSession colleague{*document};
};

TEST_F(SharedData, TakesWhatWasTypedWhereItWasRead) {
    // Each line as its program wrote it; the last value belongs to no field.
    readBoth("1,\"Ito\",x,,,\xC9,rest\r\n2,Abe,y\r\n3,\",z\r\n4,Abe,y\r\n");
    // The quote in the new value forces quoting: it is written as "x""" with the inner quote
    // doubled.
    session.data().setText(0, 2, "x\"");
    session.data().setText(3, 4, "new");
    session.data().removeRecord(1);
    // Of the two new records only the second gets a value. The first stays empty and must leave no
    // line in the file.
    session.data().addRecord();
    session.data().addRecord();
    session.data().setText(4, 0, "5");
    EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
    // A new line is written with all the columns of the report, so one value is followed by a
    // comma for each of the others.
    const QByteArray rest = QByteArray(session.data().columnCount() - 1, ',') + "\r\n";
    // Untouched values keep their bytes, among them the quotes around Ito, the lone quote in the
    // third line and the value behind the last field. The line of 4 was short and grows only as
    // far as its new value, with an empty one between.
    const QByteArray saved =
        "1,\"Ito\",\"x\"\"\",,,\xC9,rest\r\n3,\",z\r\n4,Abe,y,,new\r\n5" + rest;
    EXPECT_EQ(contentOf(at("data.csv")), saved);

    // The same again, with nothing to save and with a record that was added.
    EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
    EXPECT_EQ(contentOf(at("data.csv")), saved);
    // The first save gave this record a line of its own, so the new text has to replace the 5
    // there and not add another line.
    session.data().setText(4, 0, "6");
    EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
    EXPECT_EQ(contentOf(at("data.csv")), QByteArray(saved).replace("\r\n5", "\r\n6"));
}

TEST_F(SharedData, RefusesByNameWhatSomebodyElseHasMoved) {
    readBoth("1,a\r\n2,b\r\n3,c\r\n4,d\r\n5,e\r\n");
    // The line x,y pushes 3, 4 and 5 down by one. Records 0 and 1 still find their lines as they
    // were read, while the third record now meets x,y and the fourth meets 3,c.
    write("data.csv", "1,a\r\n2,b\r\nx,y\r\n3,c\r\n4,d\r\n5,e\r\n");
    session.data().setText(0, 1, "mine");
    // An emptied cell is a change as well; the message names it with （空欄）.
    session.data().setText(2, 1, "");
    session.data().removeRecord(3);
    questions.told.clear();
    EXPECT_FALSE(session.saveTextFile(at("data.csv")));
    const QByteArray saved = "1,mine\r\n2,b\r\nx,y\r\n3,c\r\n4,d\r\n5,e\r\n";
    EXPECT_EQ(contentOf(at("data.csv")), saved);
    ASSERT_EQ(questions.told.size(), 1);
    // Changes come before removals in the message, each under the texts that its record had when
    // it was read.
    EXPECT_TRUE(questions.told[0].endsWith("\n3件目「3 c」 " + session.data().columns()[1].header +
                                           "（空欄）\n「4 d」の削除"))
        << told();
    // They stay in the window, and refused until the data are read anew.
    EXPECT_EQ(session.data().text(2, 0) + session.data().text(2, 1) + session.data().text(3, 0),
              "34");
    // Declines to drop the unsaved changes, so reading has to stop and leave the data alone.
    questions.answers = {Answer::kNo};
    EXPECT_FALSE(session.readData(progress)) << "they are unsaved";
    EXPECT_FALSE(session.saveTextFile(at("data.csv")));
    EXPECT_EQ(contentOf(at("data.csv")), saved);

    // This record still matches its line, with the text that the first save put there, so its
    // removal goes through although the others are refused again.
    session.data().removeRecord(0);
    questions.told.clear();
    EXPECT_FALSE(session.saveTextFile(at("data.csv")));
    // Only the first line is gone from the file.
    EXPECT_EQ(contentOf(at("data.csv")), saved.mid(saved.indexOf('\n') + 1));
    // Something was saved this time, so the message has to say that as well, and once only.
    EXPECT_EQ(questions.told.filter("ほかの変更は保存しました。").size(), 1) << told();
}

TEST_F(SharedData, ARecordWhoseLineIsGoneGetsNoOther) {
    readBoth("1,a\r\n2,b\r\n");
    // The second line is gone. The changed record that was read there has no place any more, and
    // the new record is put at that same position in the file.
    write("data.csv", "1,a\r\n");
    session.data().setText(1, 1, "mine");
    session.data().addRecord();
    session.data().setText(2, 0, "3");
    EXPECT_FALSE(session.saveTextFile(at("data.csv")));
    const QByteArray saved = contentOf(at("data.csv"));
    EXPECT_TRUE(saved.startsWith("1,a\r\n3,")) << saved.constData();
    // The position of this record is now taken by the line of 3. Removing the record must be
    // refused and must not delete that line in its stead.
    session.data().removeRecord(1);
    questions.told.clear();
    EXPECT_FALSE(session.saveTextFile(at("data.csv")));
    EXPECT_TRUE(told().ends_with("\n「2 b」の削除")) << told();
    EXPECT_EQ(contentOf(at("data.csv")), saved);
}

// Writes each text, reads the file anew and expects the same text. A separator inside a value,
// quotes and characters outside ASCII must all survive the round trip, with either separator.
TEST_F(SharedData, GivesEveryValueBackOrRefusesIt) {
    for (const int separator : {TextFileSource::kTab, TextFileSource::kComma}) {
        ReportSettings report = session.settings();
        report.text.separator = separator;
        session.setSettings(report);
        const char between = separator == TextFileSource::kComma ? ',' : '\t';
        // Some of these hold quotes or a separator, the others test the encoding. The character 𠮷
        // takes two units in a QString.
        for (const char* const text : {"\"", "\"a\"", "a,\"b\",", "¥1,500", "¥", "25°C", "°", "É",
                                       "é", "ﾃｽ", "ﾂｰ", "～", "𠮷", "\\"}) {
            // Alone in their file, where nothing else tells its encoding.
            for (const char* const before : {"1\tx\r\n2\ty\r\n", "1\t\xE9\x96\x93\r\n2\ty\r\n"}) {
                // The contents are noted with tabs, which are replaced by the separator of this
                // round.
                readBoth(QByteArray(before).replace('\t', between));
                session.data().setText(0, 1, text);
                EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
                ASSERT_TRUE(session.readData(progress)) << told();
                EXPECT_EQ(session.data().text(0, 1).toStdString(), text)
                    << contentOf(at("data.csv")).constData();
                // The neighbour shows that a new quote or separator has not swallowed the line
                // behind it.
                EXPECT_EQ(session.data().text(1, 1).toStdString(), "y") << text;
            }
        }
    }
    readBoth("1,x\r\n2,y\r\n");
    // Once into the file that was read and once into a new one.
    for (const char* const name : {"data.csv", "new.csv"}) {
        // A line break inside a value would cut its line in two. This one value stops the whole
        // save: the harmless 3 in the other record is not written either, and no new file appears.
        session.data().setText(1, 1, "a\nb");
        session.data().setText(0, 0, "3");
        questions.told.clear();
        EXPECT_FALSE(session.saveTextFile(at(name)));
        EXPECT_TRUE(told().find("2件目「2 y」 ") != std::string::npos) << told();
        EXPECT_EQ(contentOf(at("data.csv")), "1,x\r\n2,y\r\n");
        EXPECT_FALSE(QFile::exists(at("new.csv")));
    }
}

// A new record stands in front of what fills up the file, in a line of its own.
TEST_F(SharedData, AFileStaysFilledUp) {
    const QByteArray rest = QByteArray(session.data().columnCount() - 1, ',');
    // The tilde stands in because a null character would end the literal when a QByteArray is made
    // from it.
    struct Case {
        QByteArray file, saved;  // "~" is a null character
    };
    // In the first case only the changed value loses its nulls, and the new line goes in front of
    // the last byte. In the second the nulls move behind the new line, and 2,b gets a line end. In
    // the third the lone \n does not end its line for the writer, so \r\n follows it before the
    // new line.
    const Case cases[] = {
        {"1~~,a~~,x~\r\n2,b~~\r\n\x1A", "1~~,c,x~\r\n2,b~~\r\n3" + rest + "\r\n\x1A"},
        {"1,a\r\n2,b~~~", "1,c\r\n2,b\r\n3" + rest + "\r\n~~~"},
        {"1,a\r\n2,b\n", "1,c\r\n2,b\n\r\n3" + rest + "\r\n"},
    };
    for (const auto& [file, saved] : cases) {
        readBoth(QByteArray(file).replace('~', '\0'));
        // What fills up the file must not be read as a record.
        ASSERT_EQ(session.data().recordCount(), 2);
        session.data().setText(0, 1, "c");
        session.data().addRecord();
        session.data().setText(2, 0, "3");
        EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
        EXPECT_EQ(contentOf(at("data.csv")).replace('\0', '~'), saved);
    }
}

// The empty records behind them are there to be typed in, and are none of the file.
TEST_F(SharedData, TypedRecordsFollowEachOther) {
    const QByteArray rest = QByteArray(session.data().columnCount() - 1, ',') + "\r\n";
    QByteArray saved;
    // Ten empty records, none of them with a line in a file.
    session.data().clear(10);
    // Types two records and then one at a time, saving after each group. The file has to grow from
    // two lines to three and then four.
    for (const int records : {2, 1, 1}) {
        for (int i = 0; i < records; ++i) {
            // As many lines as are expected so far, and so also the index of the next empty
            // record.
            const auto line = static_cast<int>(saved.count('\n'));
            session.data().setText(line, 0, QString::number(line));
            saved += QByteArray::number(line) + rest;
        }
        EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
        EXPECT_EQ(contentOf(at("data.csv")), saved) << told();
    }
    // The typed records were taken from the ten empty ones, and saving has added none.
    EXPECT_EQ(session.data().recordCount(), 10);
}

// As after a report was chosen from the list, before its data are read.
TEST_F(SharedData, AnEmptyWindowWipesOutNoFile) {
    readBoth("1,a\r\n2,b\r\n");
    session.data().clear(4);
    // All records are empty and none was removed, so writing them would only destroy the file.
    EXPECT_FALSE(session.saveTextFile(at("data.csv")));
    EXPECT_EQ(told(), "保存するデータがありません。");
    EXPECT_EQ(contentOf(at("data.csv")), "1,a\r\n2,b\r\n");
    // Who has removed what was read means it.
    ASSERT_TRUE(session.readData(progress)) << told();
    // Index 0 both times, since the second record moves up when the first is gone.
    for (int i = 0; i < 2; ++i) session.data().removeRecord(0);
    EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
    // The same empty content is right here, because both lines were removed one by one.
    EXPECT_EQ(contentOf(at("data.csv")), "");

    // Nothing says what separates its values, so that none were read.
    ReportSettings report = session.settings();
    report.text.separator = TextFileSource::kAutomatic;
    session.setSettings(report);
    write("data.csv", "1,a\tb\r\n");
    EXPECT_FALSE(session.readData(progress));
    // The failed reading must also block the save, or the file would be overwritten with nothing.
    EXPECT_FALSE(session.saveTextFile(at("data.csv")));
    EXPECT_EQ(contentOf(at("data.csv")), "1,a\tb\r\n");
}

TEST_F(SharedData, AFileThatCannotBeReadIsNamed) {
    readBoth("1,a\r\n2,b\r\n");
    session.data().setText(0, 1, "c");
    // A directory of the same name: the path exists but cannot be opened as a file.
    ASSERT_TRUE(QFile::remove(at("data.csv")) && QDir().mkdir(at("data.csv")));
    const std::string message = "ファイルオープンエラー " + at("data.csv").toStdString();
    EXPECT_FALSE(session.saveTextFile(at("data.csv")));
    EXPECT_EQ(told(), message);
    EXPECT_FALSE(colleague.readData(progress));
    // told() joins what both sessions have reported, so the message stands there twice.
    EXPECT_EQ(told(), message + "\n" + message);
    // A failed save keeps what was typed, whereas the failed reading leaves its session without
    // records.
    EXPECT_EQ(session.data().text(0, 1), "c");
    EXPECT_EQ(colleague.data().recordCount(), 0) << "what was read before is not in the file";
}

// A user and, in between, somebody else who works on the same file, both at random.
class RandomWork : public SharedData {
  protected:
    static constexpr int kValues = 4;  // of a line; the first one names it
    using Line = QByteArrayList;
    // One change that the message or the file must account for. The key finds its line wherever
    // that has moved, since fresh() never gives the same text twice.
    struct Typed {
        QByteArray key;  // of the record; empty: it is new
        int value = 0;   // kRemoved: the record was removed
        QByteArray text;
    };
    static constexpr int kRemoved = -1;

    // The same seed repeats the same work. The counter behind fresh() is not reset, so texts
    // differ between runs as well.
    void begin(unsigned seed) {
        random.seed(seed);
        lines.clear();
        typed.clear();
        // From 3 to 12 lines.
        for (std::size_t i = 3 + upTo(10); i-- > 0;) lines.push_back(newLine());
        readBoth(content());
    }
    // From 0 to count - 1. A count of 0 would divide by zero, so callers test for that first.
    std::size_t upTo(std::size_t count) { return random() % count; }
    // The closing letter keeps one text from being the beginning of another: v1w is not found in
    // v12w, though v1 would be found in v12. isRefused relies on that.
    QByteArray fresh() { return "v" + QByteArray::number(++texts) + "w"; }
    // The first value is always filled because it names the line. One in four of the others is
    // empty.
    Line newLine() {
        Line line{fresh()};
        while (line.size() < kValues) line += upTo(4) == 0 ? QByteArray() : fresh();
        return line;
    }
    QByteArray content() const {
        QByteArray text;
        for (const Line& line : lines) text += line.join(',') + "\r\n";
        return text;
    }

    // Changes cells, removes records and adds some, and notes each step in typed. New records come
    // last, so that the steps before meet only records whose key is in the notes.
    void type() {
        for (std::size_t i = upTo(4); i-- > 0 && data.recordCount() > 0;) {
            const int record = static_cast<int>(upTo(data.recordCount()));
            // From 1 to 3: the key is never changed, or the notes could not find the record again.
            const int value = 1 + static_cast<int>(upTo(kValues - 1));
            const QByteArray key = data.text(record, 0).toUtf8();
            const QByteArray text = upTo(4) == 0 ? QByteArray() : fresh();
            // A cell with a change still pending is left alone, since two notes would expect two
            // different texts in it. Typing the text that is already there would be no change at
            // all.
            const bool isAgain = std::ranges::any_of(
                typed, [&](const Typed& one) { return one.key == key && one.value == value; });
            if (isAgain || data.text(record, value).toUtf8() == text) continue;
            typed.push_back({key, value, text});
            data.setText(record, value, text);
        }
        for (std::size_t i = upTo(3); i-- > 0 && data.recordCount() > 0;) {
            const int record = static_cast<int>(upTo(data.recordCount()));
            const QByteArray key = data.text(record, 0).toUtf8();
            // Once the record is removed, its earlier changes are neither saved nor reported, so
            // only the removal is expected.
            std::erase_if(typed, [&](const Typed& one) { return one.key == key; });
            typed.push_back({key, kRemoved, {}});
            data.removeRecord(record);
        }
        for (std::size_t i = upTo(3); i-- > 0;) {
            typed.push_back({{}, 0, fresh()});
            data.addRecord();
            data.setText(data.recordCount() - 1, 0, typed.back().text);
        }
    }
    // The other user works on lines, the expected content, and then writes it over the file. The
    // session learns of it only when it saves.
    void workElsewhere() {
        for (std::size_t i = upTo(3); i-- > 0 && !lines.empty();) {
            // Picked anew in each round, since sorting, erasing and inserting move the lines.
            const auto line = lines.begin() + static_cast<std::ptrdiff_t>(upTo(lines.size()));
            // One in six each for sorting, removing and inserting; the other half change one
            // value, never the key.
            const std::size_t what = upTo(6);
            if (what == 0)
                std::sort(lines.begin(), lines.end());
            else if (what == 1)
                lines.erase(line);
            else if (what == 2)
                lines.insert(line, newLine());
            else
                (*line)[1 + static_cast<qsizetype>(upTo(kValues - 1))] = fresh();
        }
        write("data.csv", content());
    }

    // Looks for a line of the message that has the key right behind an opening bracket and ends
    // with the change. Long records are cut in messages, but the key comes first in them and
    // stays. Needs a message, which save() makes sure of.
    bool isRefused(const Typed& one) const {
        const QString text = one.text.isEmpty() ? "（空欄）" : "「" + one.text + "」";
        const QString end =
            one.value == kRemoved ? "の削除" : data.columns()[one.value].header + text;
        return std::ranges::any_of(questions.told[0].split('\n'), [&](const QString& line) {
            return line.contains("「" + one.key) && line.endsWith(end);
        });
    }
    // What is not in the message is in its line.
    void save() {
        questions.told.clear();
        const bool isSaved = session.saveTextFile(at("data.csv"));
        // One message is due for each save, whether it succeeded or not.
        ASSERT_EQ(questions.told.size(), 1);
        std::vector<Typed> refused;
        for (const Typed& one : typed) {
            // Searched by key and not by position, because the other user may have sorted the
            // lines.
            const auto line =
                std::ranges::find_if(lines, [&](const Line& other) { return other[0] == one.key; });
            if (isRefused(one)) {
                refused.push_back(one);
            } else if (one.key.isEmpty()) {
                // New lines have all the columns of the report, while those made by newLine have
                // only kValues.
                Line& added = lines.emplace_back(data.columnCount());
                added[0] = one.text;
            } else {
                // A change that was not refused must have a line to go to; if there is none, it
                // was lost without a word.
                ASSERT_NE(line, lines.end()) << one.key.constData() << told();
                if (one.value == kRemoved)
                    lines.erase(line);
                else
                    (*line)[one.value] = one.text;
            }
        }
        EXPECT_EQ(isSaved, refused.empty()) << told();
        // Compares the whole file, so that damage to a line of the other user shows as well.
        ASSERT_EQ(contentOf(at("data.csv")), content()) << told();
        // A refused removal brings its record back, so nothing is pending for it. Refused texts
        // stay in the data and have to be accounted for at the next save.
        std::erase_if(refused, [](const Typed& one) { return one.value == kRemoved; });
        typed = std::move(refused);
    }

    ReportData& data = session.data();
    std::mt19937 random;
    int texts = 0;
    std::vector<Line> lines;
    std::vector<Typed> typed;  // and not saved yet
};

TEST_F(RandomWork, LosesNothing) {
    // Google Test gives 0 here unless it shuffles, so plain runs repeat the same work; the trace
    // names the flags that bring back a failing one.
    const int seed = testing::UnitTest::GetInstance()->random_seed();
    for (int run = 0; run < 30 && !HasFailure(); ++run) {
        SCOPED_TRACE(testing::Message()
                     << "--gtest_shuffle --gtest_random_seed=" << seed << ", run " << run);
        // Seed 7 and run 12 give 7012. With fewer than a thousand runs no two seeds share a
        // number.
        begin(static_cast<unsigned>(seed * 1000 + run));
        // The second save shows whether the first one left each record with its right line.
        for (int saves = 0; saves < 2 && !HasFailure(); ++saves) {
            type();
            workElsewhere();
            save();
        }
    }
}

// Lets session work on rows 1 to 6 of a sheet in data.xlsx, without a row of field names;
// colleague stays with the text file. Each test makes its own workbook with a Python script.
class SharedWorkbook : public SharedData {
  protected:
    void SetUp() override {
        // Skipping in SetUp also keeps the test itself from running.
        if (!QFile::exists("/usr/bin/soffice")) GTEST_SKIP() << "needs LibreOffice Calc";
        SharedData::SetUp();
        ReportSettings report = session.settings();
        report.source = DataSource::kWorkbook;
        report.workbook.path = at("data.xlsx");
        report.workbook.sheet = "売上・明細";
        report.workbook.rows = {kNoFieldNames, "1", "6"};
        session.setSettings(report);
    }
    // Runs a script that finds the path of the workbook in sys.argv[1], and returns what it prints
    // without white space at the ends. A script that fails marks the test as failed but does not
    // stop it.
    std::string python(const QString& script) {
        QProcess run;
        run.start("/usr/bin/python3", {"-c", script, at("data.xlsx")});
        run.waitForFinished();
        EXPECT_EQ(run.exitCode(), 0) << run.readAllStandardError().toStdString();
        return run.readAllStandardOutput().trimmed().toStdString();
    }
    // In the registration window, from the menu of the sheets that there are.
    std::string chooseSheet(int index) {
        ReportSettings report = session.settings();
        // Emptied first, so that the sheet used afterwards can only come from the menu.
        report.workbook.sheet.clear();
        session.setSettings(report);
        RegistrationWindow window(session, nullptr);
        window.show();
        QTest::mouseMove(&window);  // menus ask where the mouse was when they opened
        QStringList sheets;
        QTimer untilItIsOpen;
        // The click below may not return before the menu is closed, so the choice has to be made
        // from a timer that is started ahead of it. It fires again and again until a menu is open.
        QObject::connect(&untilItIsOpen, &QTimer::timeout, [&] {
            auto* const menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            if (!menu) return;
            untilItIsOpen.stop();
            for (const QAction* sheet : menu->actions()) sheets += sheet->text();
            QTest::mouseClick(menu, Qt::LeftButton, {},
                              menu->actionGeometry(menu->actions().value(index)).center());
        });
        untilItIsOpen.start(0);
        window.findChild<QAbstractButton*>("CommandWorkSheet")->click();
        return sheets.join(' ').toStdString();
    }
    // What the cells have, and with a colon what formulas gave last.
    std::string shown() {
        // Opens the workbook twice, for the formulas and for their stored results, and prints both
        // where they differ: =B1*2:2 is a formula with the result 2. A formula without a result
        // ends in None.
        return python(R"py(
import sys, openpyxl
books = [openpyxl.load_workbook(sys.argv[1], data_only=only) for only in (False, True)]
for sheet in books[0]:
    for cells in zip(sheet, books[1][sheet.title]):
        print(*("" if one.value is None else one.value if one.value == two.value else
                "%s:%s" % (one.value, two.value) for one, two in zip(*cells)), sep=",")
)py");
    }
};

TEST_F(SharedWorkbook, KeepsItsRowsAndGetsTheRightResults) {
    // Row 5 has formulas and a remark but no item yet. The results are stored by hand, since
    // nothing works them out here, and UNITPRICE is a function that LibreOffice does not know.
    python(R"py(
import sys, xlsxwriter
book = xlsxwriter.Workbook(sys.argv[1])
book.calc_on_load = False  # as spreadsheets save them
sheet, sums = book.add_worksheet("売上・明細"), book.add_worksheet("計")
for row in range(1, 6):
    if row < 5: sheet.write_row(row - 1, 0, ["A-%d" % row, row])
    sheet.write(row - 1, 2, "=B%d*2" % row, None, row * 2 if row < 5 else 0)
    sheet.write(row - 1, 3, "=UNITPRICE(A%d)" % row, None, row * 100)
    sheet.write(row - 1, 4, '=IFERROR(D%d*B%d,"")' % (row, row), None, row * row * 100)
    sheet.write(row - 1, 9, "remark %d" % row)
sums.write(0, 0, "=SUM(合計)", None, 20)
book.define_name("合計", "='売上・明細'!$C$1:$C$6")
book.close())py");
    EXPECT_EQ(chooseSheet(0), "売上・明細 計");
    ASSERT_TRUE(session.readData(progress)) << told();
    // Changes B3, so that C3, E3 and the total on the other sheet have to follow.
    session.data().setText(2, 1, "30");
    session.data().removeRecord(1);
    session.data().addRecord();
    session.data().setText(4, 0, "A-5");
    EXPECT_TRUE(session.saveWorkbook(progress)) << told();
    // What has no result is told, and no amount.
    EXPECT_EQ(questions.told,
              (QStringList{"削除した件の行は、シートに残っています。"
                           "表計算ソフトで削除して下さい。\n「A-2 2 4 200 400」",
                           "エラーになっているセルがあります。表計算ソフトで直すか、開いて保存し"
                           "直して下さい。\nD5 #NAME?\nE5 #NAME?"}));
    // The removed row 2 stays. D3 keeps its stored 300 because A3 has not changed, and E3 becomes
    // 300 * 30 = 9000. D5 depends on the new A5 and cannot be worked out, so D5 and E5 lose their
    // results. The total is 2 + 4 + 60 + 8 + 0 = 74.
    const std::string saved =
        "A-1,1,=B1*2:2,=UNITPRICE(A1):100,=IFERROR(D1*B1,\"\"):100,,,,,remark 1\n"
        "A-2,2,=B2*2:4,=UNITPRICE(A2):200,=IFERROR(D2*B2,\"\"):400,,,,,remark 2\n"
        "A-3,30,=B3*2:60,=UNITPRICE(A3):300,=IFERROR(D3*B3,\"\"):9000,,,,,remark 3\n"
        "A-4,4,=B4*2:8,=UNITPRICE(A4):400,=IFERROR(D4*B4,\"\"):1600,,,,,remark 4\n"
        "A-5,,=B5*2:0,=UNITPRICE(A5):None,=IFERROR(D5*B5,\"\"):None,,,,,remark 5\n"
        "=SUM(合計):74";
    EXPECT_EQ(shown(), saved);
    // Record 1 is the former third one since the removal; it shows the new result without being
    // read again.
    EXPECT_EQ(session.data().text(1, 2), "60");

    EXPECT_TRUE(session.saveWorkbook(progress)) << told();
    // Still the two messages from before: a save with nothing to do repeats neither.
    EXPECT_EQ(questions.told.size(), 2);
    ASSERT_TRUE(session.readData(progress)) << told();
    EXPECT_EQ(session.data().text(4, 4), "#NAME?");
    EXPECT_TRUE(questions.told.last().endsWith("\nD5 #NAME?\nE5 #NAME?")) << told();
    EXPECT_EQ(shown(), saved);
}

// As the readings of names, copied down to where there are none yet.
TEST_F(SharedWorkbook, KeepsEmptyResultsThatLibreOfficeCannotWorkOut) {
    // Only rows 1 and 2 have names. The formulas go down to row 6, with empty stored results from
    // row 3 on.
    python(R"py(
import sys, xlsxwriter
book = xlsxwriter.Workbook(sys.argv[1])
book.calc_on_load = False
sheet = book.add_worksheet("売上・明細")
for row in range(1, 7):
    if row < 3: sheet.write(row - 1, 0, "A-%d" % row)
    sheet.write(row - 1, 1, "=PHONETIC(A%d)" % row, None, "a" if row < 3 else "")
    sheet.write(row - 1, 2, '=IF(B%d="","",B%d)' % (row, row), None, "a" if row < 3 else "")
book.close())py");
    ASSERT_TRUE(session.readData(progress)) << told();
    // Rows whose formulas give empty texts are no records.
    EXPECT_EQ(session.data().recordCount(), 2);
    EXPECT_EQ(told(), "");
    session.data().addRecord();
    session.data().setText(2, 0, "A-3");
    EXPECT_TRUE(session.saveWorkbook(progress));
    // Row 3 got a name, so its old empty results are no longer right. Rows 4 to 6 did not change
    // and must not be reported.
    EXPECT_TRUE(told().ends_with("\nB3 #NAME?\nC3 #NAME?")) << told();
    ASSERT_TRUE(session.readData(progress)) << told();
    // One more than before: rows 4 to 6 still have their empty results and do not turn into
    // records with errors.
    EXPECT_EQ(session.data().recordCount(), 3);
}

// As exports and pasted values leave them, here on a sheet whose name LibreOffice has already.
TEST_F(SharedWorkbook, KeepsEmptyTextsThatFormulasReferTo) {
    ReportSettings report = session.settings();
    report.workbook.sheet = "sheet1";
    session.setSettings(report);
    // Four ways in which the XML of a sheet can hold an empty text: as a shared string, as an
    // inline one with or without its text element, and as a string value.
    for (const char* const cell : {R"(t="s"><v>1</v>)", R"(t="inlineStr"><is><t></t></is>)",
                                   R"(t="inlineStr"><is/>)", R"(t="str"><v></v>)"}) {
        SCOPED_TRACE(cell);
        // Writes an ordinary workbook first and then swaps the XML of B1 in the zip archive. B1 is
        // the one that refers to shared string 1, as the name in A1 comes first.
        python(QString(R"py(
import sys, xlsxwriter, zipfile
book = xlsxwriter.Workbook(sys.argv[1])
book.calc_on_load = False
sheet = book.add_worksheet("sheet1")
sheet.write(0, 0, "高橋")
sheet.write_string(0, 1, "")
sheet.write(0, 2, "=B1", None, "")
sheet.write(0, 3, "=sheet1!A1&C1", None, "高橋")
book.close()
old = zipfile.ZipFile(sys.argv[1])
parts = {name: old.read(name) for name in old.namelist()}
with zipfile.ZipFile(sys.argv[1], "w") as new:
    for name, part in parts.items(): new.writestr(name, part.replace(b't="s"><v>1</v>', b'%1')))py")
                   .arg(cell));
        ASSERT_TRUE(session.readData(progress)) << told();
        EXPECT_EQ(session.data().text(0, 2), "");
        session.data().setText(0, 0, "伊藤");
        EXPECT_TRUE(session.saveWorkbook(progress)) << told();
        // A reference to a cell without anything gives 0, so if the empty text in B1 were lost, C1
        // would become 0 and D1 would read 伊藤0. The None for C1 is how openpyxl gives an empty
        // result.
        EXPECT_EQ(shown(), "伊藤,,=B1:None,=sheet1!A1&C1:伊藤");
    }
}

// LibreOffice would lay it out anew, with another name for the total.
TEST_F(SharedWorkbook, KeepsItsPivotTableAsItStands) {
    // Adds the parts of a pivot table to the archive by hand: a cache, the table over A1:B3 and
    // the relations that lead to both. C1 asks the table for the amount of the department in D1.
    python(R"py(
import sys, xlsxwriter, zipfile
book = xlsxwriter.Workbook(sys.argv[1])
book.calc_on_load = False
sheet, sales = book.add_worksheet("売上・明細"), book.add_worksheet("元")
for row, cells in enumerate([["部門", "合計"], ["営業", 3], ["総計", 3]]): sheet.write_row(row, 0, cells)
sheet.write(0, 2, '=GETPIVOTDATA("合計",A1,"部門",D1)', None, 3)
sheet.write(0, 3, "営業")
for row, cells in enumerate([["部門", "数"], ["営業", 1], ["営業", 2]]): sales.write_row(row, 0, cells)
book.close()
old = zipfile.ZipFile(sys.argv[1])
parts = {name: old.read(name).decode() for name in old.namelist()}
kinds = "http://schemas.openxmlformats.org/officeDocument/2006/relationships"
relation = '<Relationship Id="p" Type="' + kinds + '/%s" Target="/xl/%s.xml"/></Relationships>'
parts["xl/_rels/workbook.xml.rels"] = parts["xl/_rels/workbook.xml.rels"].replace(
    "</Relationships>", relation % ("pivotCacheDefinition", "cache"))
parts["xl/worksheets/_rels/sheet1.xml.rels"] = (
    '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">' +
    relation % ("pivotTable", "pivot"))
parts["xl/workbook.xml"] = parts["xl/workbook.xml"].replace(
    "</workbook>", '<pivotCaches><pivotCache cacheId="1" r:id="p"/></pivotCaches></workbook>')
space = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"'
parts["xl/cache.xml"] = """<pivotCacheDefinition %s>
<cacheSource type="worksheet"><worksheetSource ref="A1:B3" sheet="元"/></cacheSource>
<cacheFields><cacheField name="部門"><sharedItems><s v="営業"/></sharedItems></cacheField>
<cacheField name="数"><sharedItems containsNumber="1"/></cacheField></cacheFields>
</pivotCacheDefinition>""" % space
parts["xl/pivot.xml"] = """<pivotTableDefinition %s name="p" cacheId="1" dataCaption="値">
<location ref="A1:B3" firstHeaderRow="1" firstDataRow="1" firstDataCol="1"/>
<pivotFields><pivotField axis="axisRow"><items><item x="0"/><item t="default"/></items></pivotField>
<pivotField dataField="1"/></pivotFields><rowFields><field x="0"/></rowFields>
<dataFields><dataField name="合計" fld="1"/></dataFields></pivotTableDefinition>""" % space
with zipfile.ZipFile(sys.argv[1], "w") as new:
    for name, part in parts.items(): new.writestr(name, part)
)py");
    ASSERT_TRUE(session.readData(progress)) << told();
    // The label of the total and the stored amount in C1, both as the file has them.
    EXPECT_EQ(session.data().text(2, 0) + session.data().text(0, 2), "総計3");
    // The table has no such department, so the old amount of 3 must not stay in C1.
    session.data().setText(0, 3, "総務");
    EXPECT_TRUE(session.saveWorkbook(progress)) << told();
    EXPECT_TRUE(told().ends_with("\nC1 #NAME?")) << told();  // no amount of another department
    // C1 has no result now, the cells of the table read as before, and the sheet still refers to
    // one pivot table.
    EXPECT_EQ(python(R"py(
import sys, zipfile, openpyxl
print(*[cell.value for cell in openpyxl.load_workbook(sys.argv[1], data_only=True).worksheets[0][1]])
print(zipfile.ZipFile(sys.argv[1]).read("xl/worksheets/_rels/sheet1.xml.rels").count(b"/pivotTable")))py"),
              "部門 合計 None 総務\n1");
}

TEST_F(SharedWorkbook, TakesNewRecordsAsFarAsItHasRoom) {
    python(R"py(
import sys, openpyxl
book = openpyxl.Workbook()
book.active.title = "売上・明細"
for row in range(1, 6): book.active.append(["A-%d" % row, row])
book.save(sys.argv[1]))py");
    ASSERT_TRUE(session.readData(progress)) << told();
    // Somebody else inserts an empty row 4, so that A-4 and A-5 move down to rows 5 and 6, the
    // last of the range.
    python(R"py(
import sys, openpyxl
book = openpyxl.load_workbook(sys.argv[1])
book.active.insert_rows(4)
book.save(sys.argv[1]))py");
    session.data().setText(0, 1, "");
    // This record was read from row 5, where A-4 stands now, so the change is refused.
    session.data().setText(4, 1, "50");
    // The empty row 4 is not used for it: new records go behind the last value, and behind row 6
    // the range ends.
    session.data().addRecord();
    session.data().setText(5, 0, "new");
    EXPECT_FALSE(session.saveWorkbook(progress));
    const QString header = session.data().columns()[1].header;
    ASSERT_EQ(questions.told.size(), 1);
    EXPECT_TRUE(questions.told[0].contains("\n5件目「A-5 5」 " + header + "「50」\n")) << told();
    EXPECT_TRUE(
        questions.told[0].endsWith("\n6件目 " + session.data().columns()[0].header + "「new」"))
        << told();
    // Of the three changes only the emptied B1 has reached the sheet.
    EXPECT_EQ(shown(), "A-1,\nA-2,2\nA-3,3\n,\nA-4,4\nA-5,5");

    // With a wider range there is.
    session.data().setText(4, 1, "5");
    ReportSettings report = session.settings();
    // One more row is enough. The new record is still waiting in the data and goes to row 7
    // without being typed again.
    report.workbook.rows.last = "7";
    session.setSettings(report);
    EXPECT_TRUE(session.saveWorkbook(progress)) << told();
    EXPECT_EQ(shown(), "A-1,\nA-2,2\nA-3,3\n,\nA-4,4\nA-5,5\nnew,");

    // Data from elsewhere replace all in the range.
    session.data().setRecords({{"x", "1"}, {"y", "2"}});
    session.data().takeSource(2);
    EXPECT_TRUE(session.saveWorkbook(progress)) << told();
    // Two records for seven rows: the other five are emptied, so that nothing old is left among
    // the new data.
    EXPECT_EQ(shown(), "x,1\ny,2\n,\n,\n,\n,\n,");
}

TEST_F(SharedWorkbook, TypedRecordsFollowEachOther) {
    // Only column C is filled, with formulas in rows 1 to 4. These rows have to count as free.
    python(R"py(
import sys, openpyxl
book = openpyxl.Workbook()
book.active.title = "売上・明細"
for row in range(1, 5): book.active.cell(row, 3, "=B%d*2" % row)
book.save(sys.argv[1]))py");
    session.data().clear(10);
    session.data().setText(0, 0, "A-1");
    session.data().setText(1, 1, "5");
    // Declines the first save, so the data still do not count as coming from the workbook and the
    // second call has to ask again.
    questions.answers = {Answer::kNo};
    saveDataInWorkbook(session, nullptr);
    EXPECT_FALSE(session.cameFromWorkbook());
    saveDataInWorkbook(session, nullptr);
    EXPECT_EQ(questions.asked.size(), 2);
    session.data().setText(2, 0, "A-3");
    EXPECT_TRUE(session.saveWorkbook(progress)) << told();
    // The three records follow each other in rows 1 to 3, although they came with two saves and
    // the second has no item. Row 4 keeps its formula.
    EXPECT_EQ(shown(), "A-1,,=B1*2:0\n,5,=B2*2:10\nA-3,,=B3*2:0\n,,=B4*2:0");
    // Only record 1 adds anything: record 3 has no row yet and must not show the 0 from the
    // formula in row 4.
    EXPECT_EQ(session.data().text(1, 2) + session.data().text(3, 2), "10");
}

TEST_F(SharedWorkbook, KnowsWhatItHasSavedWhateverComesThen) {
    python(R"py(
import sys, openpyxl
book = openpyxl.Workbook()
book.active.title = "売上・明細"
for row in range(1, 4): book.active.append(["A-%d" % row, row])
book.save(sys.argv[1]))py");
    ASSERT_TRUE(session.readData(progress)) << told();
    // The user cancels when the file is written already.
    struct : TestProgress {
        std::function<bool()> goesOn;
        bool advance(int) override { return goesOn(); }
    } late;
    // Goes on as long as the file has its old content, which is captured before the save begins,
    // and cancels at the first step after the write.
    late.goesOn = [this, before = contentOf(at("data.xlsx"))] {
        return contentOf(at("data.xlsx")) == before;
    };
    session.data().setText(0, 1, "10");
    // The cancel comes too late to undo anything, so the save has to count as done.
    EXPECT_TRUE(session.saveWorkbook(late)) << told();
    EXPECT_EQ(shown(), "A-1,10\nA-2,2\nA-3,3");
    EXPECT_EQ(session.data().text(0, 1), "10");

    // Data will come from elsewhere next time.
    ReportSettings report = session.settings();
    report.source = DataSource::kOdbc;
    session.setSettings(report);
    // Twice, because the second save is accepted only if the first one has noted 20 as the text
    // that the row has now.
    for (const char* const text : {"20", "30"}) {
        session.data().setText(0, 1, text);
        EXPECT_TRUE(session.saveWorkbook(progress)) << told();
        EXPECT_EQ(session.data().text(0, 1), text);
    }
    EXPECT_EQ(shown(), "A-1,30\nA-2,2\nA-3,3");
}

TEST_F(SharedWorkbook, HidesNothingAndTakesTruthForAValue) {
    // Merges A2 and A3, so that only A2 is visible, although the range still has a record for row
    // 3.
    python(R"py(
import sys, xlsxwriter
book = xlsxwriter.Workbook(sys.argv[1])
book.calc_on_load = False
sheet = book.add_worksheet("売上・明細")
for row in range(3):
    sheet.write(row, 0, "A")
    sheet.write_formula(row, 1, "=TRUE()", None, True)  # as LibreOffice writes it
sheet.merge_range("A2:A3", "A")
book.close())py");
    ASSERT_TRUE(session.readData(progress)) << told();
    session.data().setText(0, 0, "B");
    // Would go into the covered A3, where nobody could see it, and so has to be refused by name.
    session.data().setText(2, 0, "hidden");
    EXPECT_FALSE(session.saveWorkbook(progress));
    EXPECT_TRUE(questions.told.value(0).endsWith("「hidden」")) << told();
    // B is saved all the same, since the records are judged one by one.
    EXPECT_EQ(shown(), "B,=TRUE():True\nA,=TRUE():True\n,=TRUE():True");

    // Else data from elsewhere would get it.
    session.data().setRecords({{"y", "False"}});
    session.data().takeSource(1);
    EXPECT_TRUE(session.saveWorkbook(progress)) << told();
    // Data from elsewhere replace the formula in B1 with a plain value and clear the other rows,
    // formulas included.
    EXPECT_EQ(shown(), "y,False\n,\n,");
}

}  // namespace
}  // namespace designer
