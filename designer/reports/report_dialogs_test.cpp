/*
 * Drives the dialogs for reports as a user would, by clicks and typed text, and checks what
 * reaches the session, the document and the file of definitions. The fixture opens a copy of a
 * sample form in report mode beside a small data file. A dialog is opened by one function and
 * worked on by a second one that is handed its widget. Messages and questions end in a test object
 * that also holds the answers, so answers must be set before the step that asks. Some tests need
 * no dialog and call the session directly, for the rules on when typed data may be lost.
 */
#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QStackedWidget>
#include <QTest>
#include <QTreeWidget>
#include <cstring>

#include "designer/properties/test_dialogs.h"
#include "designer/reports/connection_dialog.h"
#include "designer/reports/data_commands.h"
#include "designer/reports/delete_dialog.h"
#include "designer/reports/progress_window.h"
#include "designer/reports/registration_window.h"
#include "designer/reports/report_commands.h"
#include "designer/reports/report_wizard.h"
#include "designer/reports/test_reports.h"

namespace designer {
namespace {

// The session is a member, so it is built after both bases and is gone before them.
class ReportDialogs : private TestPlace, public DialogTest {
  protected:
    ReportDialogs() : session(*document) {
        // The tests save and turn pages, so they work on a copy and the sample stays as it is.
        QFile::copy("samples/forms/invoice.oxf", at("invoice.oxf"));
        EXPECT_TRUE(document->openForm(at("invoice.oxf"))) << told();
        EXPECT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
        QFile data(at("data.txt"));
        EXPECT_TRUE(data.open(QIODevice::WriteOnly));
        // Two records of two fields, whose first fields serve as the record names below.
        data.write("INV-1,2026/4/30\nINV-2,2026/5/31\n");
    }

    // Sends the text as an input method does, which also works for Japanese. What was in the box
    // is selected first and so replaced. A combo box is typed into through its line edit, and a
    // name that is neither is looked for as a box of several lines.
    static void type(QWidget& dialog, const char* name, const QString& text) {
        QInputMethodEvent event;
        event.setCommitString(text);
        auto* box = dialog.findChild<QLineEdit*>(name);
        if (const auto* const choice = dialog.findChild<QComboBox*>(name)) box = choice->lineEdit();
        if (box) {
            box->selectAll();
            QApplication::sendEvent(box, &event);
        } else {
            // This name hides the parameter, whose text is in the event already.
            auto& text = find<QPlainTextEdit>(dialog, name);
            text.selectAll();
            QApplication::sendEvent(&text, &event);
        }
    }
    // Named A, with the data of a text file.
    ReportSettings reportWith(const char* form) {
        ReportSettings report;
        report.name = "A";
        report.formPath = at(form);
        report.source = DataSource::kTextFile;
        report.text = {TextFileSource::kComma, at("data.txt")};
        return report;
    }
    // Makes the form and then goes back to the invoice in report mode, so the caller's document is
    // where the fixture left it. Opening another form ends typed data, so call it before any are
    // typed.
    QString formOfVariableLength() {
        EXPECT_TRUE(document->newForm(FormKind::kVariable)) << told();
        EXPECT_TRUE(document->saveAs(at("sections.oxf"))) << told();
        EXPECT_TRUE(document->openForm(at("invoice.oxf"))) << told();
        EXPECT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
        return at("sections.oxf");
    }
    // Forgets what it returns, so the next call gives the messages since this one.
    QString toldNow() {
        const QString all = questions.told.join('|');
        questions.told.clear();
        return all;
    }

    ReportSession session;
};

TEST_F(ReportDialogs, TheWizardRegistersATextFileAndLoadsTheReport) {
    open([&] { showReportWizard(session, nullptr, false); },
         [&](QWidget& wizard) {
             auto& pages = find<QStackedWidget>(wizard, "SSActiveTabs1");
             // Pages count from 0 here. A step that is refused is written as the page it stays on
             // together with the message: next(2, ...) on page 2 means that btnNext did not lead
             // on.
             const auto next = [&](int page, const char* told = "") {
                 click(wizard, "btnNext");
                 EXPECT_EQ(pages.currentIndex(), page);
                 EXPECT_EQ(toldNow(), told);
                 keepPictures(wizard);
             };
             EXPECT_FALSE(find<QAbstractButton>(wizard, "btnNext").isEnabled());
             click(wizard, "optFile(0)");
             next(1);
             next(2);
             next(2, "データ取得先を選択して下さい。");
             click(wizard, "OptionInput(0)");
             next(3);
             next(3, "テキストファイル名を入力して下さい。");
             type(wizard, "TextFileName", at("data.txt"));
             next(3, "区切り記号を選択して下さい。");
             click(wizard, "OptionSeparator(0)");
             // A text file leads from page 3 straight to 12, and btnPrev must go back the same way
             // and not to 11.
             next(12);
             click(wizard, "btnPrev");
             EXPECT_EQ(pages.currentIndex(), 3);
             next(12);
             type(wizard, "cmbKeyField", "number");
             next(13);
             click(wizard, "btnOk");
             EXPECT_EQ(toldNow(), "帳票名を入力して下さい。");
             // The blanks around the name are dropped, as the settings show after the wizard has
             // closed.
             type(wizard, "TextChouhyou", " 請求書 ");
             click(wizard, "btnOk");
             EXPECT_EQ(toldNow(), "登録が完了しました。");
         });
    EXPECT_EQ(session.settings().name, "請求書");
    EXPECT_EQ(session.page(), 1);
    TestProgress progress;
    EXPECT_TRUE(session.readData(progress)) << told();
    // The records are named by the key field that was typed into the wizard.
    EXPECT_EQ(session.recordNames(), (QStringList{"INV-1", "INV-2"}));

    // Without this the name checked below could be left from the registration.
    session.setSettings({});
    open([&] { showReportWizard(session, nullptr, true); },
         [&](QWidget& wizard) {
             click(wizard, "optFile(1)");
             click(wizard, "btnOk");
             EXPECT_EQ(toldNow(), "帳票名を選択して下さい。");
             find<QListWidget>(wizard, "lstSelChohyo").setCurrentRow(0);
             // Turns off the setting that is checked after the wizard has closed.
             click(wizard, "chkDispDialog");
             click(wizard, "btnOk");
         });
    EXPECT_EQ(session.settings().name, "請求書");
    EXPECT_FALSE(settings->get(keys::kDispChohyoWizard));
}

TEST_F(ReportDialogs, TheWizardTakesThePageThatIsChosenInItsTree) {
    ASSERT_TRUE(document->setMode(Mode::kFormDesign));
    // The page must be saved before the wizard reads the form for its tree, which is to show two
    // pages.
    ASSERT_TRUE(document->copyPage() && document->turnPage(1) && document->save()) << told();
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
    session.data().setText(0, 0, "INV-9");
    open([&] { showReportWizard(session, nullptr, false); },
         [&](QWidget& wizard) {
             click(wizard, "optFile(0)");
             click(wizard, "btnNext");
             auto& tree = find<QTreeWidget>(wizard, "TreeView1");
             // Clicks where a user would, in the viewport, since the positions of the items are
             // relative to it. Pages count from 1 and the children of the form from 0.
             const auto press = [&](int page) {
                 const QTreeWidgetItem& form = *tree.topLevelItem(0);
                 ASSERT_EQ(form.childCount(), 2);
                 QTest::mouseClick(tree.viewport(), Qt::LeftButton, {},
                                   tree.visualItemRect(form.child(page - 1)).center());
             };
             const auto chosen = [&] {
                 return tree.topLevelItem(0)->indexOfChild(tree.currentItem()) + 1;
             };
             // With No the tree must go back to page 1 too, or it would show a page that the
             // document is not on. The second press then goes through and the typed data are gone.
             questions.answers = {Questions::Answer::kNo};  // the data are wanted still
             press(2);
             EXPECT_EQ(questions.asked.size(), 1);
             EXPECT_EQ(chosen(), 1);
             EXPECT_EQ(document->page(), 1);
             EXPECT_EQ(session.data().text(0, 0), "INV-9");
             press(2);
             EXPECT_EQ(chosen(), 2);
             EXPECT_EQ(document->page(), 2);
             EXPECT_EQ(session.data().text(0, 0), "");

             click(wizard, "btnNext");
             click(wizard, "OptionInput(0)");
             click(wizard, "btnNext");
             type(wizard, "TextFileName", at("data.txt"));
             click(wizard, "OptionSeparator(1)");
             click(wizard, "btnNext");
             click(wizard, "btnNext");
             type(wizard, "TextChouhyou", "控え");
             click(wizard, "btnOk");
             EXPECT_EQ(toldNow(), "登録が完了しました。");
         });
    // The document stands on page 2 after the wizard, so it is turned back first. Otherwise load()
    // could pass without turning the page.
    ASSERT_TRUE(document->turnPage(1));
    ASSERT_TRUE(session.load("控え")) << told();
    EXPECT_EQ(document->page(), 2);
}

TEST_F(ReportDialogs, TheWizardRefusesAFormOfVariableLength) {
    const QString sections = formOfVariableLength();
    open([&] { showReportWizard(session, nullptr, false); },
         [&](QWidget& wizard) {
             click(wizard, "optFile(0)");
             click(wizard, "btnNext");
             // The path is accepted as text and refused at btnNext, where the wizard stays on page
             // 1.
             type(wizard, "txtFormFile", sections);
             click(wizard, "btnNext");
             EXPECT_EQ(find<QStackedWidget>(wizard, "SSActiveTabs1").currentIndex(), 1);
             EXPECT_TRUE(toldNow().startsWith("可変長フォームは登録できません。"));
         });
    // The refused form must not have taken the place of the open one, nor changed the mode.
    EXPECT_EQ(document->path(), at("invoice.oxf"));
    EXPECT_EQ(document->mode(), Mode::kReportPrinting);
}

// To give data up is no leave for what comes later, when they are still there.
TEST_F(ReportDialogs, TypedDataAreAskedAboutUntilTheyAreGone) {
    // Checks whether the data may go and gives whether a question was asked for it, since a yes
    // without a question is right only when there is nothing to lose.
    const auto asks = [&](bool goes) {
        const auto before = questions.asked.size();
        EXPECT_EQ(document->mayDiscardReportData(), goes);
        return questions.asked.size() > before;
    };
    session.data().setText(0, 0, "INV-9");
    EXPECT_FALSE(document->openForm(at("missing.oxf")));
    EXPECT_EQ(session.data().text(0, 0), "INV-9");
    // The data outlived the failed opening, so they are asked about here although openForm() came
    // before.
    EXPECT_TRUE(asks(true));
    // Leaving report mode really drops the data, so the next call has nothing to ask.
    EXPECT_TRUE(document->setMode(Mode::kFormDesign));
    EXPECT_FALSE(asks(true));
}

TEST_F(ReportDialogs, AnotherFormEndsTheChoiceAndTheData) {
    ReportSettings report = reportWith("invoice.oxf");
    // A margin other than the default shows below that the print options are reset along with the
    // rest.
    report.print.marginX = 5;
    ASSERT_TRUE(session.definitions().store(report));
    ASSERT_TRUE(session.load(session.definitions().names()[0])) << told();
    TestProgress progress;
    ASSERT_TRUE(session.readData(progress)) << told();
    EXPECT_EQ(session.choice(), "A");
    EXPECT_EQ(session.data().text(0, 0), "INV-1");

    // With the same fields.
    ASSERT_TRUE(QFile::copy(at("invoice.oxf"), at("other.oxf")));
    ASSERT_TRUE(document->openForm(at("other.oxf"))) << told();
    // The joined text is empty only when the choice, the name and the data all are.
    EXPECT_EQ(session.choice() + session.settings().name + session.data().text(0, 0), "");
    EXPECT_EQ(session.settings().print, PrintOptions());
}

TEST_F(ReportDialogs, AReportWhoseFormWasMovedIsRegisteredAnew) {
    ReportSettings report = reportWith("gone.oxf");
    report.print.marginX = 5;
    report.keyField = "number";
    ASSERT_TRUE(session.definitions().store(report));
    const QStringList before = session.definitions().lines();

    using Answers = std::deque<Questions::Answer>;
    constexpr auto kYes = Questions::Answer::kYes;
    constexpr auto kNo = Questions::Answer::kNo;
    const QString moved = at("moved.oxf");
    ASSERT_TRUE(QFile::copy(at("invoice.oxf"), moved));
    const QString sections = formOfVariableLength();
    session.data().setText(0, 0, "INV-9");
    // Each round ends the search for the form in another way: a form of variable length is chosen,
    // no file is chosen, the search is declined, and a good file is found but the second question
    // is answered with No. None may change the form, the typed data, the settings or the
    // definitions.
    for (const auto& [answers, chosen] : {std::pair(Answers{kYes}, sections),
                                          {Answers{kYes}, ""},
                                          {Answers{kNo}, moved},
                                          {Answers{kYes, kNo}, moved}}) {
        questions.answers = answers;
        questions.openPath = chosen;
        EXPECT_FALSE(session.load("A"));
        EXPECT_EQ(document->path() + session.data().text(0, 0), at("invoice.oxf") + "INV-9");
        EXPECT_EQ(session.settings(), ReportSettings());
        EXPECT_EQ(session.definitions().lines(), before);
    }

    // No answers are set for this load, and openPath is still the moved form from the last round.
    ASSERT_TRUE(session.load("A")) << told();
    report.formPath = moved;
    EXPECT_EQ(session.settings(), report);
    questions.asked.clear();
    // The new place was stored by the first load, so the second has nothing to ask. The joined
    // text below equals the path alone only when the typed data are gone and no question came.
    ASSERT_TRUE(session.load("A")) << told();
    EXPECT_EQ(session.settings(), report);
    EXPECT_EQ(document->path() + session.data().text(0, 0) + questions.asked.join('|'), moved);
}

TEST_F(ReportDialogs, TheWindowShowsWhatIsRegisteredAndCostsNoData) {
    ReportSettings report = reportWith("invoice.oxf");
    ASSERT_TRUE(session.definitions().store(report));
    ASSERT_TRUE(session.load("A")) << told();
    TestProgress progress;
    ASSERT_TRUE(session.readData(progress)) << told();
    session.data().setText(0, 0, "INV-9");
    // Leaves the given settings behind as an unfinished edit and restores them. The typed text
    // must survive, and the path that comes back tells which settings won.
    const auto reopen = [&](const ReportSettings& left) {
        session.setSettings(left);
        session.restoreSettings();
        EXPECT_EQ(session.data().text(0, 0), "INV-9");
        return session.settings().text.path;
    };
    ReportSettings other = report;
    other.text.path = at("other.txt");
    // The edit named another file but read nothing from it, so the registered path returns.
    EXPECT_EQ(reopen(other), report.text.path);
    session.setChoice({});  // as after the registration of a new report
    EXPECT_EQ(reopen(report), report.text.path);
    EXPECT_EQ(questions.asked.join('|') + toldNow(), "");

    // Data that were tried out go back to where they came from.
    ASSERT_TRUE(QFile::copy(at("data.txt"), at("other.txt")));
    // Now the data do come from the other file. The settings must keep naming it even with A
    // chosen, or the data would be taken for those of the registered file.
    session.setSettings(other);
    ASSERT_TRUE(session.readData(progress)) << told();
    session.data().setText(0, 0, "INV-9");
    session.setChoice("A");
    EXPECT_EQ(reopen(other), other.text.path);
}

TEST_F(ReportDialogs, NoOtherDataAreOfferedTheFileOfAReport) {
    // Gives the file name that the save dialog proposes. The folder is checked as well: it is the
    // one of the data file even when no name is proposed.
    const auto offered = [&] {
        QString name;
        open([&] { saveDataAsText(session, nullptr); },
             [&](QWidget& dialog) {
                 EXPECT_TRUE(static_cast<QFileDialog&>(dialog).directory().exists("data.txt"));
                 name = find<QLineEdit>(dialog, "fileNameEdit").text();
             });
        return name;
    };
    ASSERT_TRUE(session.definitions().store(reportWith("invoice.oxf")));
    ASSERT_TRUE(session.load("A")) << told();
    session.data().setText(0, 0, "INV-9");
    // The report is loaded but its file was not read, and saving typed data under that name would
    // replace records that were never seen.
    EXPECT_EQ(offered(), "") << "its own data were not read";
    TestProgress progress;
    ASSERT_TRUE(session.readData(progress)) << told();
    // After readData() the data are those of the file, so its name may be offered.
    EXPECT_EQ(offered(), "data.txt");
    ASSERT_TRUE(QFile::copy(at("invoice.oxf"), at("other.oxf")));
    ASSERT_TRUE(document->openForm(at("other.oxf"))) << told();
    session.data().setText(0, 0, "INV-9");
    EXPECT_EQ(offered(), "");

    ReportSettings fresh = session.settings();
    fresh.text.path = at("new.txt");
    session.setSettings(fresh);
    // No file of this name exists yet, so it is offered although nothing was read from it.
    EXPECT_EQ(offered(), "new.txt") << "there is nothing to lose";
}

TEST_F(ReportDialogs, TheWizardAsksForEverySource) {
    open([&] { showReportWizard(session, nullptr, false); },
         [&](QWidget& wizard) {
             auto& pages = find<QStackedWidget>(wizard, "SSActiveTabs1");
             // Presses btnNext the given number of times and gives the pages it met, counted from
             // 1. Then it goes back to index 2, where the source is chosen, so that the next road
             // starts at the same place. The way back is limited by the steps and ends even if
             // btnPrev should not move.
             const auto road = [&](int steps) {
                 QStringList road;
                 for (int i = 0; i < steps; ++i) {
                     click(wizard, "btnNext");
                     keepPictures(wizard);
                     road += QString::number(pages.currentIndex() + 1);
                 }
                 for (int i = 0; i < steps && pages.currentIndex() > 2; ++i)
                     click(wizard, "btnPrev");
                 EXPECT_EQ(pages.currentIndex(), 2);
                 return road.join(' ');
             };
             click(wizard, "optFile(0)");
             click(wizard, "btnNext");
             click(wizard, "btnNext");
             // Filled in ahead, so that the pages with these boxes do not hold up the road.
             type(wizard, "TextSSFileName", "a.xls");
             type(wizard, "TextWorkSheet", "b");
             click(wizard, "OptionInput(1)");
             click(wizard, "OptionPageData(0)");
             // The second 7 is a refused step: the page waits for its rows, and the message below
             // says so.
             EXPECT_EQ(road(4), "5 6 7 7");
             EXPECT_EQ(toldNow(), "データ取得行を入力して下さい。");
             // A spin box is typed into through its inner line edit, which Qt gives this name.
             for (const auto& [name, text] : {std::pair{"TextH(2)", "500"}, {"TextV(2)", "Z"}})
                 type(find<QAbstractSpinBox>(wizard, name), "qt_spinbox_lineedit", text);
             EXPECT_EQ(road(4), "5 6 7 13");
             click(wizard, "OptionPageData(1)");
             // The other way to lay out the data takes page 8 in place of 7 and needs no more
             // input here.
             EXPECT_EQ(road(4), "5 6 8 13");
             click(wizard, "OptionInput(2)");
             type(wizard, "txtAccessDbName", "a.mdb");
             EXPECT_EQ(road(5), "9 11 12 13 14");
             click(wizard, "OptionInput(3)");
             type(wizard, "txtMdbName(1)", "DSN=a");
             EXPECT_EQ(road(5), "10 11 12 13 14");
             // Empty also means that none of the roads since the message about the rows was
             // refused.
             EXPECT_EQ(toldNow(), "");
         });
}

TEST_F(ReportDialogs, TheWindowChangesTriesAndRegisters) {
    // The window works on the session itself, so the settings can be checked between clicks
    // without closing it.
    RegistrationWindow window(session, nullptr);
    window.show();
    keepPictures(window);
    click(window, "OptionInput(0)");
    type(window, "TextFileName", "data.txt");  // beside the form
    click(window, "btnDataGet");
    // Text field 0 of the second record: the whole file was read, not just its first line.
    EXPECT_EQ(session.data().text(1, 0), "INV-2") << told();
    click(window, "CommandTouroku");
    EXPECT_EQ(toldNow(), "帳票名を入力して下さい。");
    type(window, "TextChouhyou", "a");
    // The typed name belongs to the window until the report is registered.
    EXPECT_EQ(session.settings().name, "");  // nothing of that name is loaded
    click(window, "CommandTouroku");
    EXPECT_EQ(toldNow(), "登録完了");
    // Registering the same name again asks first. With No there is no message of success, so the
    // joined text holds the question alone.
    questions.answers = {Questions::Answer::kNo};
    click(window, "CommandTouroku");
    EXPECT_EQ(questions.asked.last() + toldNow(), "上書きしてもよろしいですか？");

    click(window, "OptionInput(1)");
    click(window, "CommandWorkSheet");
    EXPECT_EQ(toldNow(), "先にファイル名を指定して下さい。");

    // Columns change between letters and numbers.
    click(window, "OptionPageData(1)");
    // Small letters are taken as columns: aa is 26 + 1 = 27 and b is 2. The empty third column
    // stays empty in both notations.
    for (const auto& [name, text] : {std::pair{"TextV(0)", "aa"}, {"TextV(1)", "b"}}) {
        auto& box = find<QAbstractSpinBox>(window, name);
        type(box, "qt_spinbox_lineedit", text);
    }
    click(window, "CheckR1C1");
    EXPECT_EQ(session.settings().workbook.columns, (WorkbookSource::Range{"27", "2", ""}));
    auto& first = find<QAbstractSpinBox>(window, "TextV(1)");
    // Five steps down from 2 stop at 1, the first column, which becomes A when the letters return.
    first.stepBy(-5);
    EXPECT_EQ(first.text(), "1");
    click(window, "CheckR1C1");
    EXPECT_EQ(session.settings().workbook.columns, (WorkbookSource::Range{"AA", "A", ""}));

    DeleteDialog dialog(session, nullptr);
    dialog.show();
    keepPictures(dialog);
    // The one registered report goes with the first click. The second finds an empty list and must
    // ask for a choice instead of deleting.
    click(dialog, "CommandDelete");
    EXPECT_TRUE(session.definitions().lines().isEmpty());
    click(dialog, "CommandDelete");
    EXPECT_EQ(toldNow(), "削除する帳票を選択して下さい。");
}

TEST_F(ReportDialogs, WhatIsTypedForARegistrationOutlivesAChangeOfTheForm) {
    QWidget main;
    ReportCommands reports(*document, main);
    // The window is opened through its command, as from the menu, so that ReportCommands owns the
    // session and follows the changes of mode.
    for (const ReportCommands::Command& command : reports.commands())
        if (!std::strcmp(command.id, "ID_DispRegistWindow")) command.run();
    auto* const window = main.findChild<RegistrationWindow*>();
    ASSERT_TRUE(window);
    type(*window, "TextChouhyou", "請求書");
    click(*window, "OptionInput(0)");
    type(*window, "TextFileName", "data.txt");
    ASSERT_TRUE(document->setMode(Mode::kFormDesign));
    // The window is hidden and not closed, which is why the pointer can still be used afterwards.
    EXPECT_FALSE(window->isVisible());
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting));
    EXPECT_TRUE(window->isVisible());
    EXPECT_EQ(find<QLineEdit>(*window, "TextChouhyou").text(), "請求書");
    EXPECT_EQ(reports.session().settings().text.path, "data.txt");

    // Without the window nothing is left of the report.
    delete window;
    ASSERT_TRUE(document->setMode(Mode::kFormDesign));
    EXPECT_EQ(reports.session().settings(), ReportSettings());
}

TEST_F(ReportDialogs, LongWorkIsSeenAndCanBeCancelled) {
    ProgressWindow progress(nullptr);
    // The pause makes the work long enough for the window to appear. The advance() before it comes
    // right after begin() and must show none.
    const auto work = [&](int done) {
        QTest::qSleep(60);
        return progress.advance(done);
    };
    progress.begin(QStringLiteral("データ取得中"), 0);
    EXPECT_TRUE(progress.advance(1));
    EXPECT_FALSE(QApplication::activeModalWidget());  // short work needs no window
    // The end given to begin() was 0, and the count still runs on without cancelling.
    EXPECT_TRUE(work(1234));
    QWidget* const window = QApplication::activeModalWidget();
    ASSERT_TRUE(window);
    keepPictures(*window);
    // A second begin() goes on in the window that is open, so the pointer stays good.
    progress.begin(QStringLiteral("データ保存中"), 100);
    EXPECT_TRUE(work(40));
    keepPictures(*window);
    window->close();                   // as its button does
    EXPECT_TRUE(window->isVisible());  // or commands could run inside the work
    // Closing is a request: the next advance() gives false and the work has to stop by itself. The
    // window goes at end().
    EXPECT_FALSE(work(41));
    progress.end();
    EXPECT_FALSE(QApplication::activeModalWidget());
}

TEST_F(ReportDialogs, AConnectionIsMadeForAServer) {
    std::optional<QString> made;
    open([&] { made = askConnection("DSN=old", questions, nullptr); },
         [&](QWidget& dialog) {
             type(dialog, "txtServerName", "db1");
             type(dialog, "txtUserID", "ito");
             type(dialog, "txtPassword", "a;b");
             // The button builds the text from the boxes, so it comes after the typing. CommandOk
             // then gives back that text in place of the old one.
             click(dialog, "btnMakeText");
             keepPictures(dialog);
             click(dialog, "CommandOk");
         });
    // The semicolon would end the password, so the value is put in braces. The database was left
    // empty and its key is still written.
    EXPECT_EQ(made, "UID=ito;PWD={a;b};DATABASE=;SERVER=db1;DRIVER={SQL Server};");
}

TEST_F(ReportDialogs, AConnectionIsMadeForADataSourceOfThisUser) {
    QFile file(at("odbc.ini"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("[stock]\nDriver=SQLite3\n[売上 2026]\nDriver=SQLite3\n");
    file.close();
    // unixODBC takes the data sources of the user from the file named here, so the list does not
    // depend on the machine. It must be set before the dialog fills the list.
    setenv("ODBCINI", file.fileName().toUtf8(), 1);
    const auto choose = [&](const char* button) {
        std::optional<QString> made;
        open([&] { made = askConnection("DSN=old", questions, nullptr); },
             [&](QWidget& dialog) {
                 // The list of sources is a dialog inside the dialog. It has to be closed by its
                 // own button before CommandOk of the outer one can be clicked.
                 open([&] { click(dialog, "btnMakeDSN"); },
                      [&](QWidget& list) {
                          auto& sources = find<QListWidget>(list, "LstDataSource");
                          const auto found = sources.findItems("売上 2026", Qt::MatchExactly);
                          ASSERT_EQ(found.size(), 1);
                          sources.setCurrentItem(found[0]);
                          type(list, "txtUserID", "ito");
                          type(list, "txtPassword", "a;b");
                          click(list, button);
                      });
                 click(dialog, "CommandOk");
             });
        return made;
    };
    // Cancelling the list leaves the old text, which the outer CommandOk then gives back
    // unchanged.
    EXPECT_EQ(choose("CommandCancel"), "DSN=old");
    EXPECT_EQ(choose("CommandOk"), "DSN=売上 2026; UID=ito; PWD={a;b}; ");
    EXPECT_EQ(told(), "");
    // The environment belongs to the whole process, so later tests would otherwise see this file.
    unsetenv("ODBCINI");
}

}  // namespace
}  // namespace designer
