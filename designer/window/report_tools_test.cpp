// Reports in the main window, as a clerk works with them.
#include <QClipboard>
#include <QComboBox>
#include <QPlainTextEdit>
#include <QTableView>
#include <QTreeWidget>

#include "designer/canvas/test_pane.h"
#include "designer/reports/report_definitions.h"
#include "designer/window/test_window.h"

namespace designer {
namespace {

// Reports are registered, and the form is filled with data.
class ReportTools : public TestWindow {
  protected:
    // The definitions' file is set before the first report is stored, and the data file is closed
    // so that all its bytes can be read. Checks are EXPECT here, since ASSERT returns a value
    // expression, which a constructor does not allow.
    ReportTools() {
        QFile data(at("data.txt"));
        EXPECT_TRUE(data.open(QIODevice::WriteOnly));
        data.write("INV-1,2026/4/30\nINV-2,2026/5/31\nINV-3,2026/6/30\n");
        data.close();
        report.formPath = at("invoice.oxf");
        report.source = DataSource::kTextFile;
        report.text.path = data.fileName();
        report.keyField = "number";
        settings->set(keys::kReportDefineFile, at("reports.txt"));
        add(QStringLiteral("請求書"));
        use("ID_DispFormPrint");
    }
    // Stores past the window, with definitions of its own, so the view must be refreshed for the
    // list to follow. The name stays in the report, and add(report.name) stores changed settings
    // under it again.
    void add(const QString& name) {
        report.name = name;
        ASSERT_TRUE(ReportDefinitions(*settings, questions).store(report));
        document->refreshView();
    }
    QComboBox& list() { return find<QComboBox>(*window, "ID_ChohyoSelect"); }

    ReportSettings report;
};

// From an empty count, before anything is read, to three records on three pages, moved through by
// buttons and by the page panel.
TEST_F(ReportTools, ChooseReadAndPageThroughAReport) {
    QTRY_VERIFY(widget(kReportToolbar).isEnabled());
    ASSERT_EQ(list().count(), 1);
    list().setCurrentIndex(0);
    // Setting the index in code does not emit this signal, which Qt keeps for choices of the user.
    Q_EMIT list().activated(0);
    EXPECT_EQ(document->path(), report.formPath);
    const auto& count = find<QLineEdit>(*window, "ID_ChohyoPageCount");
    EXPECT_EQ(count.text(), "");
    use("ID_ChohyoRead");
    EXPECT_EQ(count.text(), QStringLiteral("全3ﾍﾟｰｼﾞ"));
    auto& page = find<QLineEdit>(*window, "ID_ChohyoPage");
    use("ID_ChohyoBottom");
    EXPECT_EQ(page.text(), "3");
    // On page 3 of 3 this must do nothing: had it counted on to 4, the step back would show 3 and
    // not 2.
    use("ID_ChohyoNext");
    use("ID_ChohyoPrev");
    EXPECT_EQ(page.text(), "2");
    auto& pages = find<QTreeWidget>(*window, "TreeView1");
    EXPECT_EQ(pages.currentItem()->text(0), "INV-2");
    // The other direction: a choice in the panel reaches the session, and from there the page box.
    pages.setCurrentItem(pages.topLevelItem(0)->child(0));
    EXPECT_EQ(page.text(), "1");
}

// Arrow keys change the list without a popup. Reading must then take the report they reached, with
// no message to the user.
TEST_F(ReportTools, WorkOnWhatKeysFindInTheList) {
    QTRY_VERIFY(widget(kReportToolbar).isEnabled());
    list().setCurrentIndex(0);
    Q_EMIT list().activated(0);
    const QString other = QStringLiteral("控え");
    // Keeps the first path in data while the report turns to a copy, so that the two reports read
    // different files.
    const QString data = std::exchange(report.text.path, at("copy.txt"));
    ASSERT_TRUE(QFile::copy(data, report.text.path));
    add(other);
    ASSERT_EQ(list().count(), 2);
    list().setFocus();
    QTest::keyClick(&list(), Qt::Key_Down);
    use("ID_ChohyoRead");
    EXPECT_EQ(list().currentText(), other);
    EXPECT_EQ(told(), "");
    // The key leaves the second report, but storing a third fills the list again, and it then
    // names the session's choice, wherever the key had left it.
    QTest::keyClick(&list(), Qt::Key_Up);
    report.text.path = data;
    add(QStringLiteral("見積書"));
    EXPECT_EQ(list().count(), 3);
    EXPECT_EQ(list().currentText(), other);

    // Nothing was stored in this file, so the list must lose the reports of the old one.
    settings->set(keys::kReportDefineFile, at("others.txt"));
    document->refreshView();  // as the options do
    EXPECT_EQ(list().count(), 0);
}

// The data of a report were read and stand in their window.
class DataTools : public ReportTools {
  protected:
    // Runs after the constructor has stored the report. The order counts: a report is chosen, its
    // data are read, and only then does their window open, in which the helpers below look for
    // everything.
    void SetUp() override {
        QTRY_VERIFY(widget(kReportToolbar).isEnabled());
        list().setCurrentIndex(0);
        Q_EMIT list().activated(0);
        choose("ID_ChohyoRead");
        choose("ID_ChohyoWin");
    }
    QMainWindow& data() { return find<QMainWindow>(*window, "DataForm"); }
    QTableView& table() { return find<QTableView>(data(), "GridExcel"); }
    QAction& entry(const char* name) { return find<QAction>(data(), name); }
    // The viewport gets the mouse events of a table, and the cell's rectangle is in its
    // coordinates. Rows count from 0.
    void clickRow(int row) {
        QTest::mouseClick(table().viewport(), Qt::LeftButton, {},
                          table().visualRect(table().model()->index(row, 0)).center());
    }
    // Where the cursor stands.
    void type(const char* text) {
        // The focus is asked for again at each key, as the first one can open an editor that takes
        // the others.
        for (; *text; ++text) QTest::keyClick(data().focusWidget(), *text);
        QTest::keyClick(data().focusWidget(), Qt::Key_Return);
        qApp->processEvents();
    }
    // What the first field has.
    std::string records() {
        QStringList all;
        for (int row = 0; row < table().model()->rowCount(); ++row)
            all += table().model()->index(row, 0).data().toString();
        return all.join(' ').toStdString();
    }
    // Reads the disk and not the table, so it shows whether a save really happened.
    std::string saved() const {
        QFile file(at("data.txt"));
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return file.readAll().toStdString();
    }
};

// Pages must follow the rows: three records and a new one make four pages, and without the first
// there are three again.
TEST_F(DataTools, RecordsComeAndGoWithTheirPages) {
    const auto& page = find<QLineEdit>(*window, "ID_ChohyoPage");
    const auto& count = find<QLineEdit>(*window, "ID_ChohyoPageCount");
    choose(entry("mnuOptionInsert"));
    type("INV-4");
    EXPECT_EQ(records(), "INV-1 INV-2 INV-3 INV-4");
    EXPECT_EQ(count.text(), "全4ﾍﾟｰｼﾞ");
    // Row 2 counts from 0, so its page is 3.
    clickRow(2);
    choose(entry("mnuFilePreview"));
    EXPECT_EQ(page.text(), "3");
    // The first round goes from 3 to 4, the second must stay there.
    for (int i = 0; i < 2; ++i) {
        choose("ID_ChohyoNext");
        EXPECT_EQ(page.text(), "4");  // there is none behind it
    }
    // Page 4 was shown until now. With the first row gone the window must show page 1, not a
    // number behind the last page.
    clickRow(0);
    choose(entry("mnuOptionDelete"));
    EXPECT_EQ(records(), "INV-2 INV-3 INV-4");
    EXPECT_EQ(count.text(), "全3ﾍﾟｰｼﾞ");
    EXPECT_EQ(page.text(), "1");
}

// For the file that data will come from.
TEST_F(DataTools, NamesOfTheFieldsAreCopied) {
    for (const auto& [name, separator] :
         {std::pair{"mnuOptionField(0)", '\t'}, {"mnuOptionField(1)", '\n'}}) {
        // Split at a wrong separator, the text would stay one piece, so comparing its size with
        // the columns also checks which separator was used.
        choose(entry(name));
        const QStringList names = QApplication::clipboard()->text().split(separator);
        ASSERT_EQ(names.size(), table().model()->columnCount());
        EXPECT_EQ(names[0], "number");
        EXPECT_TRUE(names.contains("items(B2)"));
    }
}

// The same file is saved to from the data window and from the page. A No must leave its bytes as
// they were, a Yes must change the one field and nothing behind it.
TEST_F(DataTools, WhatIsTypedInAWindowIsSavedFromThere) {
    const auto save = [&](QAction& entry, Questions::Answer answer) {
        // The answer is laid ready before the entry is chosen, because the question comes while
        // the command still runs.
        questions.answers = {answer};
        open([&] { choose(entry); }, [&](QWidget& dialog) { chooseFile(dialog, at("data.txt")); });
        return saved();
    };
    const std::string before = saved();
    clickRow(0);
    type("A-1");
    EXPECT_EQ(save(entry("mnuFileSave"), Questions::Answer::kNo), before);
    const std::string after = save(entry("mnuFileSave"), Questions::Answer::kYes);
    // "INV-1" has five characters, so substr(5) is all from the first comma on: the rest of that
    // record and the other two.
    EXPECT_EQ(after, "A-1" + before.substr(5));

    // On the page.
    choose("ID_ChohyoMode");
    // Selects the field by its name only to learn where its frame lies.
    document->select([](std::int32_t form) {
        std::int32_t kind = 0, index = 0;
        return blyFieldGetObjectInfo(form, "number", &kind, &index);
    });
    FormCanvas& canvas = canvasOf(*window);
    const QPoint field = placeOn(canvas, document->record().frame().center());
    // The click must meet the page with nothing selected, so that the box comes from entry alone.
    document->unselect();
    QTest::mouseClick(&canvas, Qt::LeftButton, {}, field);
    qApp->processEvents();
    auto& box = find<QPlainTextEdit>(*window, "TextInputBox");
    // What was typed in the data window has reached the page.
    EXPECT_EQ(box.toPlainText(), "A-1");
    // No key ends this entry. Writing must still take the text of the open box, which replaces the
    // old one as a whole.
    QTest::keyClicks(&box, "B-1");
    EXPECT_EQ(save(tool("ID_ChohyoWrite"), Questions::Answer::kNo), after);
    EXPECT_EQ(save(tool("ID_ChohyoWrite"), Questions::Answer::kYes), "B-1" + before.substr(5));
}

// A workbook is saved to only after a question, and a database not at all. Each round stores the
// report again with another source and activates it anew.
TEST_F(ReportTools, OnlyFilesTakeTheirDataBack) {
    QTRY_VERIFY(widget(kReportToolbar).isEnabled());
    report.workbook.path = at("data.xlsx");
    report.odbc.place = "DSN=sales";
    for (const auto& [source, says] :
         {std::pair{DataSource::kWorkbook, "Excelファイルにデータを保存します。"},
          {DataSource::kOdbc, "データ保存は、データの取得先がテキストファイル"}}) {
        report.source = source;
        add(report.name);
        Q_EMIT list().activated(0);
        questions.answers = {Questions::Answer::kNo};
        // Otherwise the second round would still begin with the first one's question.
        questions.asked.clear();
        choose("ID_ChohyoWrite");
        // One source asks and the other only tells, so both kinds of message are put together
        // before the beginning is compared.
        const std::string message = (questions.asked + questions.told).join('\n').toStdString();
        EXPECT_TRUE(message.starts_with(says)) << message;
    }
    // The workbook's question was answered with No, so no file may have been made.
    EXPECT_FALSE(QFile::exists(report.workbook.path));
}

}  // namespace
}  // namespace designer
