/*
 * Drives the whole main window as a user would, by command ids, keys and clicks, and compares
 * document, settings and widgets with what should follow. The fixture finds tools and widgets by
 * name, starts the designer anew with restart(), and supplies answers to questions while it
 * collects messages. open() takes two callables: the first brings up a dialog, the second works on
 * it while it is there. Since much of the window settles through timers and the event loop,
 * several checks wait or process events before they look.
 */
#include <QComboBox>
#include <QDialog>
#include <QListWidget>
#include <QTableView>
#include <QTableWidget>
#include <QTest>
#include <QTreeWidget>
#include <csignal>
#include <random>
#include <utility>

#include "designer/canvas/test_pane.h"
#include "designer/output/data_window.h"
#include "designer/parts/parts_window.h"
#include "designer/properties/form_tools.h"
#include "designer/reports/report_session.h"
#include "designer/window/end_requests.h"
#include "designer/window/message_questions.h"
#include "designer/window/options_dialog.h"
#include "designer/window/test_window.h"
#include "tests/support/window_click.h"

namespace designer {
namespace {

using MainWindowTest = TestWindow;

// The windows that are no dialogs have the key in their own ways.
TEST_F(MainWindowTest, F1OpensThePageOfItsWindow) {
    ASSERT_TRUE(document->openForm(at("invoice.oxf"))) << told();
    EXPECT_EQ(helpOf(*window), "OXEL REPORTの概要");
    PartsWindow parts(*document, window.get());
    // The window lives on the stack, so closing it must not delete it.
    parts.setAttribute(Qt::WA_DeleteOnClose, false);
    EXPECT_EQ(helpOf(parts), "パーツ登録");
    parts.close();
    ReportSession session(*document);
    DataWindow data(session, window.get());
    EXPECT_EQ(helpOf(data), "帳票データウィンドウ");
    data.close();
    open([&] { showFieldInfo(*document, window.get()); },
         [&](QWidget& fields) { EXPECT_EQ(helpOf(fields), "フィールドの並べ替え"); });
}

TEST_F(MainWindowTest, AFormIsOpenedChangedSavedAndFoundAgain) {
    ASSERT_TRUE(document->openForm(at("invoice.oxf"))) << told();
    use("ID_PageCopy");
    EXPECT_EQ(document->pageCount(), 2);
    auto& pages = find<QTreeWidget>(*window, "TreeView1");
    use("ID_DispPage");
    // The pages hang below the one top item, and child n is page n + 1. Choosing an item turns the
    // document to its page.
    pages.setCurrentItem(pages.topLevelItem(0)->child(0));
    EXPECT_EQ(document->page(), 1);
    pages.setCurrentItem(pages.topLevelItem(0)->child(1));
    EXPECT_EQ(document->page(), 2);
    use("ID_Edit7");
    const int objects = document->selection().count;
    use("ID_Copy");
    use("ID_Edit6");
    EXPECT_EQ(selectAll(), 0);
    use("ID_Undo");
    // Undo must bring back every object that ID_Edit6 removed, in one step.
    EXPECT_EQ(selectAll(), objects);
    EXPECT_TRUE(window->isWindowModified());
    use("ID_Save");
    EXPECT_FALSE(window->isWindowModified());
    Settings kept;  // though the designer still runs
    EXPECT_EQ(RecentFiles(kept, keys::kGlbLastFiles).list(), QStringList(at("invoice.oxf")));

    // A new start has to find the saved form in its list of recent files. That list has one entry,
    // so the second command stays hidden. The page panel was open and is open again.
    restart();
    EXPECT_TRUE(tool("ID_LastFile1").isVisible());
    EXPECT_FALSE(tool("ID_LastFile2").isVisible());
    use("ID_LastFile1");
    EXPECT_EQ(document->pageCount(), 2);
    EXPECT_TRUE(widget("SSPanelPage").isVisible());
    EXPECT_EQ(told(), "");
}

TEST_F(MainWindowTest, ADoubleClickOnADialogsButtonLeavesTheSelection) {
    addBox(1000);
    selectAll();
    const FormCanvas& canvas = canvasOf(*window);
    // The spot lies on the canvas beside the box, and the dialog is moved so that its corner
    // covers it. All clicks thus hit the same place on the screen.
    const QPoint beside = canvas.mapTo(window.get(), placeOn(canvas, {5000, 5000}));
    QDialog dialog(window.get());
    dialog.move(window->mapToGlobal(beside));
    dialog.show();
    ox::test::clickWindow(dialog, {}, 1000);
    dialog.accept();
    // The second half of the double click reaches the canvas, as the dialog is gone. It must not
    // count, so the box stays selected, which the brackets show. The click after it does count and
    // clears the selection, which proves that the spot is a live one.
    ox::test::clickWindow(*window, beside, 100);
    EXPECT_EQ(objects(), "[1000]");
    ox::test::clickWindow(*window, beside, 100);
    EXPECT_EQ(objects(), "1000");
}

// The help belongs to what is open, so nothing may belong to the help.
TEST_F(MainWindowTest, MessagesBelongToTheWindowBehindTheHelp) {
    MessageQuestions asking;
    showHelp(window.get(), HelpTopic::kContents);
    const auto helpIsActive = [] {
        const QWidget* const active = QApplication::activeWindow();
        return active && active->objectName() == "Help";
    };
    ASSERT_TRUE(QTest::qWaitFor(helpIsActive));
    QWidget* const help = QApplication::activeWindow();
    // The help is the active window both times, yet it must not become the parent. The first
    // question belongs to the main window, and the file dialog above it to that question, the
    // frontmost window that is not the help.
    open([&] { static_cast<Questions&>(asking).confirm("?"); },
         [&](QWidget& question) {
             EXPECT_EQ(question.parentWidget(), window.get());
             help->activateWindow();
             EXPECT_TRUE(QTest::qWaitFor(helpIsActive));
             open([&] { asking.askSavePath({}); },
                  [&](QWidget& above) { EXPECT_EQ(above.parentWidget(), &question); });
         });
    help->close();
}

TEST_F(MainWindowTest, WhatIsTypedInAToolbarCountsBeforeTheNextTool) {
    ASSERT_TRUE(document->openForm(at("invoice.oxf"))) << told();
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
    auto& start = find<QLineEdit>(*window, "ID_ChohyoPageStart");
    // setText() does not emit editingFinished, so the 7 is taken over only by the commit that
    // run() makes before the command. Without it the field would fall back to the old number. A
    // start page of 0 comes back as 1.
    start.setText("7");
    use("ID_ChohyoTop");
    EXPECT_EQ(start.text(), "7");
    start.setText("0");
    use("ID_ChohyoTop");
    EXPECT_EQ(start.text(), "1");
}

TEST_F(MainWindowTest, KeysWorkOnObjectsAndInTextsOnTheText) {
    addBox(1000);
    const auto press = [&](Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::ControlModifier) {
        QTest::keyClick(window->focusWidget(), key, modifiers);
    };
    press(Qt::Key_A);
    EXPECT_EQ(document->selection().count, 1);
    press(Qt::Key_Delete, Qt::NoModifier);
    EXPECT_EQ(selectAll(), 0);
    press(Qt::Key_Z);
    EXPECT_EQ(selectAll(), 1);

    // With the focus in the zoom list, Ctrl+X and Delete must not reach the selected box, which
    // the count shows to be still there.
    find<QComboBox>(*window, "ID_Zoom").setFocus();
    press(Qt::Key_X);
    press(Qt::Key_Delete, Qt::NoModifier);
    EXPECT_EQ(selectAll(), 1);

    auto& rows = find<QTableView>(*window, "pictPropFrame");
    rows.setFocus();
    press(Qt::Key_Delete, Qt::NoModifier);  // not meant for the object
    // Not every property is edited in a line of text. The loop opens row after row with Return and
    // leaves other editors with Escape, until one has a QLineEdit; the assertion ends it if none
    // has.
    for (int row = 0; !window->focusWidget()->inherits("QLineEdit"); ++row) {
        ASSERT_LT(row, rows.model()->rowCount());
        press(Qt::Key_Escape, Qt::NoModifier);
        rows.setCurrentIndex(rows.model()->index(row, 1));
        press(Qt::Key_Return, Qt::NoModifier);
    }
    auto& text = dynamic_cast<QLineEdit&>(*window->focusWidget());
    const QString before = text.text();
    QTest::keyClicks(&text, "5");
    // From here on undo and redo belong to the text. Ctrl+Y gets there through MainWindow::event,
    // which calls the editor's redo() slot.
    press(Qt::Key_Z);
    EXPECT_EQ(text.text(), before);
    press(Qt::Key_Y);
    EXPECT_EQ(text.text(), "5");
    press(Qt::Key_A);
    press(Qt::Key_X);
    EXPECT_EQ(text.text(), "");
    press(Qt::Key_Escape, Qt::NoModifier);
    // Cutting in the editor and leaving it must not have touched the box itself.
    EXPECT_EQ(selectAll(), 1);
}

// Whatever the window does in between, a page keeps its own paper, key and objects.
TEST_F(MainWindowTest, PagesKeepWhatIsTheirsWhileTheWindowMoves) {
    struct Page {
        QString key;
        int paper;
        int left;  // of its box
    };
    // Mirrors the document: the entry at index n describes page n + 1, and each command on pages
    // below is repeated here.
    std::vector<Page> pages;
    const auto fill = [&](int number) {
        // The number makes each page recognisable. Number 8 gives paper 3 + 8 % 6 = 5 and a box at
        // 800, and odd numbers lie on their side. Since no number is used twice, an object on the
        // wrong page shows in its left edge.
        const Page page{QStringLiteral("頁%1").arg(number), 3 + number % 6, 100 * number};
        EXPECT_TRUE(document->setPaper(page.paper, number % 2));
        EXPECT_TRUE(document->setPageKey(page.key));
        EXPECT_GE(addBox(page.left), 0);
        return page;
    };
    use("ID_DispPage");
    pages.push_back(fill(1));
    // The fixed seed gives the same series of moves in each run, so a failure can be repeated.
    std::mt19937 random(21);
    // It goes on until there are twelve pages and the number has come to 60, which makes at least
    // 58 rounds.
    for (int number = 2; pages.size() < 12 || number < 60; ++number) {
        // The iterator is taken anew in each round, as an insertion makes older ones invalid and
        // the current page moves.
        const auto current = pages.begin() + document->page() - 1;
        const int action = static_cast<int>(random() % 5);
        window->resize(500 + static_cast<int>(random() % 300),
                       400 + static_cast<int>(random() % 200));
        if (action == 0 && pages.size() < 12) {
            // The new page follows the current one: from page 3, at index 2, it goes in at index 3
            // and is page 4.
            const auto at = current - pages.begin() + 1;
            use("ID_PageNew");
            EXPECT_EQ(selectAll(), 0);
            pages.insert(pages.begin() + at, fill(number));
        } else if (action == 1 && current != pages.begin()) {
            // The document stays on the page that it moves, so the next round finds the same entry
            // one place earlier.
            std::iter_swap(current, current - 1);
            use("ID_PageUp");
        } else if (action == 2 && current + 1 != pages.end()) {
            std::iter_swap(current, current + 1);
            use("ID_PageDown");
        } else {
            // Besides its own share of the random numbers, this takes the moves that are not
            // possible, such as the first page up, the last page down or a thirteenth page.
            auto& tree = find<QTreeWidget>(*window, "TreeView1");
            const int page = static_cast<int>(random() % pages.size());
            tree.setCurrentItem(tree.topLevelItem(0)->child(page));
            EXPECT_EQ(document->page(), page + 1);
        }
        qApp->processEvents();
    }
    // Saving and opening again makes sure that the comparison is with what the file holds, not
    // with what the document still had in memory.
    ASSERT_TRUE(document->saveAs(at("pages.oxf")));
    ASSERT_TRUE(document->openForm(at("pages.oxf")));
    ASSERT_EQ(document->pageCount(), 12);
    for (int page = 1; page <= 12; ++page) {
        ASSERT_TRUE(document->turnPage(page));
        const Page& expected = pages[page - 1];
        EXPECT_EQ(document->pageSettings().key, expected.key);
        EXPECT_EQ(document->pageSettings().paperCode, expected.paper);
        EXPECT_EQ(selectAll(), 1);
        EXPECT_EQ(document->record().sx, expected.left);
    }
    EXPECT_EQ(told(), "");
}

TEST_F(MainWindowTest, TheLowestPanelTakesWhatRoomThereIs) {
    for (const char* const panel : {"ID_DispPage", "ID_DispField", "ID_DispProp"})
        if (!tool(panel).isChecked()) use(panel);
    const auto& pages = find<QTreeWidget>(*window, "TreeView1");
    ASSERT_TRUE(pages.currentItem());
    EXPECT_EQ(pages.currentItem()->text(0), "1");
    // The layout follows a change only through the event loop, so it gets its turn before a height
    // is read.
    const auto height = [this](const char* panel) {
        qApp->processEvents();
        return widget(panel).height();
    };
    const int page = height("SSPanelPage");
    const int field = height("SSPanelField");
    const int room = height("SSPanelProp");
    window->resize(window->width(), window->height() + 60);
    // The 60 new pixels go to the lowest panel alone; those above keep the height that was chosen
    // for them.
    EXPECT_EQ(height("SSPanelProp"), room + 60);
    EXPECT_EQ(height("SSPanelPage"), page);
    EXPECT_EQ(height("SSPanelField"), field);
    tool("ID_DispFormPrint").trigger();
    // In printing, the page panel stands without the other two and is the lowest itself, so it
    // gets more than its own height and that of the properties together.
    EXPECT_GT(height("SSPanelPage"), room + page);
    // After a change of mode the toolbars are disabled for a moment, and the next command has to
    // wait until they are back.
    QTRY_VERIFY(widget(kReportToolbar).isEnabled());
    use("ID_DispFormCreate");
    // The height that it had as the lowest was not taken for the user's choice.
    EXPECT_EQ(height("SSPanelPage"), page);
    EXPECT_EQ(height("SSPanelField"), field);
    click(*window, "btnPageEnd");
    EXPECT_EQ(height("SSPanelField"), field);
    EXPECT_GT(height("SSPanelProp"), room + page);
    click(*window, "btnPropEnd");
    // With the properties closed, the field panel is the lowest and takes the room that the other
    // two had.
    EXPECT_GT(height("SSPanelField"), field + room + page);
}

TEST_F(MainWindowTest, ThereIsAStepBackOnlyAfterOneForth) {
    EXPECT_FALSE(tool("ID_Undo").isEnabled());
    addBox(1000);
    EXPECT_TRUE(tool("ID_Undo").isEnabled());
    EXPECT_FALSE(tool("ID_Redo").isEnabled());
    use("ID_Undo");
    EXPECT_FALSE(tool("ID_Undo").isEnabled());
    EXPECT_TRUE(tool("ID_Redo").isEnabled());
}

TEST_F(MainWindowTest, EachSituationHasItsTools) {
    struct Case {
        const char* name;
        Situation situation;
        const char* usable;
        const char* disabled;
        const char* hidden;
    };
    // A situation names only what differs from the default, which is plain form design. Usable
    // means shown and enabled; a tool listed as disabled may still be shown, and nothing is said
    // of whether a hidden one is enabled.
    const Case cases[] = {
        {"design",
         {},
         "ID_Save ID_PageNew ID_Select ID_Copy ID_DispProp ID_Main2",
         "ID_ChohyoWin",
         "ID_Main7 ID_SectionNew ID_ChohyoWiz ID_DispRegistWindow ID_Main5"},
        {"sections",
         {.form = FormKind::kVariable},
         "ID_SectionNew ID_DispSection",
         "ID_DispFormPrint",
         "ID_PageNew ID_DispPage ID_Label"},
        {"read-only",
         {.readOnly = true},
         "ID_GridC3 ID_PageKeyCopy ID_Open",
         "ID_Save ID_File4 ID_FilePass ID_Copy ID_Select ID_Undo ID_Paper1 ID_PageNew",
         "ID_Main7"},
        {"nothing done yet", {.steps = {false, false}}, "ID_Copy", "ID_Undo ID_Redo", ""},
        {"typing", {.typing = true}, "ID_Undo ID_Front", "ID_Copy ID_Cut ID_Paste ID_Edit6", ""},
        {"printing",
         {.mode = Mode::kReportPrinting},
         "ID_Open ID_Print ID_ChohyoWiz ID_Main7",
         "ID_DispProp ID_DispToolBarDraw",
         "ID_New ID_NewVar ID_Save ID_Main2 ID_Main4 ID_FilePass"},
        {"registration",
         {.mode = Mode::kReportRegistration},
         "ID_Open ID_DispRegistWindow",
         "ID_ChohyoWin",
         "ID_Print ID_Main7 ID_New"},
    };
    const auto state = [](const QString& id, const Situation& situation) {
        for (const Tool& tool : allTools())
            if (id == tool.id) return toolState(tool, situation);
        // An id that no tool has fails the test. Otherwise a misspelt one might pass as disabled
        // or hidden.
        ADD_FAILURE() << id.toStdString();
        return ToolState{};
    };
    const auto list = [](const char* ids) { return QString(ids).split(' ', Qt::SkipEmptyParts); };
    for (const Case& c : cases) {
        for (const QString& id : list(c.usable)) {
            EXPECT_TRUE(state(id, c.situation).shown) << c.name << " " << id.toStdString();
            EXPECT_TRUE(state(id, c.situation).enabled) << c.name << " " << id.toStdString();
        }
        for (const QString& id : list(c.disabled))
            EXPECT_FALSE(state(id, c.situation).enabled) << c.name << " " << id.toStdString();
        for (const QString& id : list(c.hidden))
            EXPECT_FALSE(state(id, c.situation).shown) << c.name << " " << id.toStdString();
    }
}

TEST_F(MainWindowTest, LeavingLosesNoWork) {
    addBox(1000);
    questions.answers = {Questions::Answer::kCancel};
    EXPECT_FALSE(window->close());
    // Yes is no leave to close by itself: the folder is missing, the saving fails, and both the
    // window and the unsaved state must remain. Only the saving that works lets the window go.
    questions.answers = {Questions::Answer::kYes};
    questions.savePath = at("missing/form.oxf");  // which fails
    EXPECT_FALSE(window->close());
    EXPECT_TRUE(document->isModified());
    questions.savePath = at("form.oxf");
    EXPECT_TRUE(window->close());
    EXPECT_TRUE(QFile::exists(at("form.oxf")));
}

TEST_F(MainWindowTest, TheEndOfASessionLosesNoWork) {
    addBox(1000);
    questions.answers = {Questions::Answer::kYes};
    questions.savePath = at("form.oxf");
    // Must exist before the signal is raised, or SIGTERM would end the test program.
    const EndRequests requests(*window);
    open([&] { OptionsDialog(*document, window.get()).exec(); },
         [&](QWidget& dialog) {
             // The signal comes while a modal dialog is open. The dialog has to go before the
             // window can, and both happen in the event loop, hence the waiting instead of a plain
             // check.
             std::raise(SIGTERM);
             QTRY_VERIFY(!dialog.isVisible());
         });
    QTRY_VERIFY(!window->isVisible());
    EXPECT_TRUE(QFile::exists(at("form.oxf")));
}

TEST_F(MainWindowTest, PanelsFollowModeAndUser) {
    use("ID_DispField");
    EXPECT_TRUE(widget("SSPanelField").isVisible());
    EXPECT_TRUE(widget("SSPanelProp").isVisible());
    tool("ID_DispFormPrint").trigger();
    EXPECT_FALSE(widget(kReportToolbar).isEnabled());  // for a moment
    // This waits for the end of the pause that restTools makes.
    QTRY_VERIFY(widget(kReportToolbar).isEnabled());
    EXPECT_FALSE(widget("SSPanelField").isVisible());
    EXPECT_FALSE(widget("SSPanelProp").isVisible());
    EXPECT_TRUE(widget(kReportToolbar).isVisible());
    EXPECT_FALSE(widget(kDrawingToolbar).isVisible());
    use("ID_DispFormCreate");
    EXPECT_TRUE(widget("SSPanelField").isVisible());
    EXPECT_TRUE(widget(kDrawingToolbar).isVisible());
    click(*window, "btnFieldEnd");
    EXPECT_FALSE(widget("SSPanelField").isVisible());
    // The panel's own button and the command must agree, which is what showTools after closePanel
    // is for.
    EXPECT_FALSE(tool("ID_DispField").isChecked());

    // Splitters stay where the user left them.
    use("ID_DispPage");
    window->workspace().panels.setSizes({600, 200});
    const int width = widget("SSPanelProp").width();
    const auto height = [this] { return widget("SSPanelPage").height(); };
    const int high = height();
    use("ID_DispToolBarDraw");
    // Three starts in a row let small errors add up: a panel that lost a few pixels at each would
    // leave the tolerance of 8.
    for (int i = 0; i < 3; ++i) restart();
    EXPECT_FALSE(widget(kDrawingToolbar).isVisible());
    EXPECT_TRUE(widget(kDesignToolbar).isVisible());
    EXPECT_NEAR(widget("SSPanelProp").width(), width, 8);
    EXPECT_NEAR(height(), high, 8);
    window->showMaximized();
    for (int i = 0; i < 3; ++i) restart();
    EXPECT_TRUE(window->isMaximized());
    EXPECT_NEAR(widget("SSPanelProp").width(), width, 8);
    EXPECT_NEAR(height(), high, 8);

    // On a lower screen the page panel leaves room for the properties until the higher one is back.
    for (const int lastScreen : {2000, 0}) {
        restart([&] {
            settings->set(keys::kScreenHeight, lastScreen);
            settings->set(keys::kPanelPageHeightRatio, 150);
            settings->save();
        });
        EXPECT_GT(widget("SSPanelProp").height(), 150);
    }
    restart();
    // The lowering was for that screen only. The stored ratio is still 150 and serves again on the
    // higher one.
    EXPECT_EQ(settings->get(keys::kPanelPageHeightRatio), 150);
    window->showNormal();

    // Asks for almost no width for the panels. The splitter must not make them narrower than what
    // they contain.
    window->workspace().panels.setSizes({2000, 1});
    EXPECT_GE(widget("SSPanelProp").width(), widget("pictPropFrame").width());

    // With changes form design stays, and so does its tool.
    addBox(1000);
    QTRY_VERIFY(widget(kDrawingToolbar).isEnabled());
    use("ID_DispFormPrint");
    // The unsaved form keeps the mode from changing, with one message. Clicking has already moved
    // the check mark, so it must be put back to form design.
    EXPECT_TRUE(tool("ID_DispFormCreate").isChecked());
    EXPECT_EQ(questions.told.size(), 1);
}

TEST_F(MainWindowTest, FieldsAreRenamedInTheirList) {
    ASSERT_TRUE(document->openForm(at("invoice.oxf")));
    use("ID_DispField");
    auto& sheet = find<QTableWidget>(*window, "spsField");
    ASSERT_GT(sheet.rowCount(), 2);
    const auto type = [&](int row, const QString& name) {
        // Only a double click creates the editor. The text is set from code and so sends no
        // signal; commitPending() takes it over, as a following command would.
        Q_EMIT sheet.cellDoubleClicked(row, 1);
        auto* const editor = sheet.findChild<QLineEdit*>("txtFieldName");
        ASSERT_TRUE(editor);
        editor->setText(name);
        document->commitPending();
        qApp->processEvents();
    };
    const QString second = sheet.item(1, 1)->text();
    type(0, QStringLiteral("伝票番号"));
    EXPECT_EQ(sheet.item(0, 1)->text(), QStringLiteral("伝票番号"));
    EXPECT_EQ(document->record().field.fieldName, QStringLiteral("伝票番号"));
    EXPECT_EQ(told(), "");
    // A name that is already in use is refused: the cell keeps the former one, a message is told,
    // and the row stays selected.
    type(0, second);  // which another field has
    EXPECT_EQ(sheet.item(0, 1)->text(), QStringLiteral("伝票番号"));
    EXPECT_EQ(questions.told.size(), 1);
    EXPECT_EQ(sheet.selectedRanges().size(), 1);
    addBox(1000);
    // The selection is made past the list, directly in the form. The box has no row there, so the
    // list must give up its own selection.
    document->select([](std::int32_t form) {
        std::int32_t kind = 0;
        return blyObjectsSelect(form, &kind, 990, 990, 2020, 1020);
    });
    EXPECT_EQ(document->selection().count, 1);
    EXPECT_EQ(sheet.selectedRanges().size(), 0);
}

TEST_F(MainWindowTest, UndoHasItsStepAlsoWhenWhatIsHalfTypedIsRefused) {
    addBox(1000);
    // From now on every commit is refused. run() lets ID_Undo through all the same, because the
    // pane is not typing.
    document->setCommitPending([] { return false; });
    use("ID_Undo");
    EXPECT_EQ(selectAll(), 0);
}

TEST_F(MainWindowTest, PaperGridAndZoomAreChosenInMenus) {
    use("ID_Paper1");
    use("ID_Orient1");
    use("ID_GridC8");
    use("ID_EditGrid4");
    EXPECT_EQ(document->pageSettings().paperCode, 3);
    EXPECT_FALSE(document->pageSettings().landscape);
    EXPECT_EQ(document->pageSettings().canvasGridIndexX, 8);
    EXPECT_EQ(settings->get(keys::kGridAttachMode), 4);
    EXPECT_TRUE(tool("ID_GridC8").isChecked());
    EXPECT_FALSE(tool("ID_GridC2").isChecked());
    // The choice of paper has changed the form, so making a new one asks about saving.
    questions.answers = {Questions::Answer::kNo};
    use("ID_NewVar");
    EXPECT_TRUE(tool("ID_SectionNew").isVisible());
    use("ID_Scale200");
    EXPECT_EQ(document->zoom(), 200);
    auto& zooms = find<QComboBox>(*window, "ID_Zoom");
    EXPECT_EQ(zooms.currentText(), "200%");
    // Emitting activated is what a choice by the user does; setting the index from code would not
    // change the zoom.
    Q_EMIT zooms.activated(2);
    EXPECT_EQ(document->zoom(), 50);
    zooms.setFocus();
    // The keys find an entry in the list but do not yet choose it: the zoom stays at 50 until
    // Return, which also gives the focus back to the canvas.
    QTest::keyClicks(&zooms, "10");  // before "100%"
    EXPECT_EQ(document->zoom(), 50);
    QTest::keyClick(&zooms, Qt::Key_Return);
    EXPECT_EQ(document->zoom(), 10);
    EXPECT_EQ(window->focusWidget(), &window->workspace().pane);
}

TEST_F(MainWindowTest, OptionsKeepWhatWasNotTouched) {
    settings->set(keys::kPrintAreaMargin, "400", 577);
    const DesignerOptions before = readOptions(*settings);
    open([&] { OptionsDialog(*document, window.get()).exec(); },
         [&](QWidget& dialog) {
             click(dialog, "CheckFieldName");
             click(dialog, "CommandFreeAdd");
             // The base class is named so that the number goes into the box as shown, in its unit,
             // past any setValue of LengthBox.
             dialog.findChildren<LengthBox*>("TextFree")[0]->QDoubleSpinBox::setValue(100);
             type(dialog, "TextEraName", QStringLiteral("2019:R"));
             click(dialog, "CommandOk");
             // The era is refused, so OK only tells a message and leaves the dialog open for a
             // correction. The folder below is refused in the same way and makes the second
             // message.
             EXPECT_TRUE(dialog.isVisible());
             EXPECT_EQ(questions.told.size(), 1);
             type(dialog, "TextEraName", QStringLiteral("20300401:X:新:新元"));
             const QString folder = find<QLineEdit>(dialog, "TextWorkDir").text();
             type(dialog, "TextWorkDir", "/proc");  // whatever its permissions tell
             click(dialog, "CommandOk");
             EXPECT_TRUE(dialog.isVisible());
             EXPECT_EQ(questions.told.size(), 2);
             type(dialog, "TextWorkDir", folder);
             click(dialog, "CheckPrinterInfo");
             click(dialog, "CommandOk");
         });
    const DesignerOptions after = readOptions(*settings);
    EXPECT_TRUE(after.fieldNames);
    EXPECT_EQ(settings->get(keys::kPrinterInfoGet), 1);
    EXPECT_EQ(after.era, QStringLiteral("20300401:X:新:新元"));
    EXPECT_EQ(after.freeSizes.size(), before.freeSizes.size() + 1);
    // In hundredths of a millimetre: a width of 100 mm less 10 mm on each side is 8000, and a
    // height of 297 mm less the same is 27700.
    EXPECT_EQ(after.freeSizes.back().area, QSize(8000, 27700));  // 1 cm beside it, as on A4
    EXPECT_EQ(after.areas[4][0].margin, before.areas[4][0].margin);
    EXPECT_EQ(after.canvasGridColour, before.canvasGridColour);
    use("ID_Paper9");
    EXPECT_TRUE(isFreePaper(document->pageSettings().paperCode));
}

TEST_F(MainWindowTest, SizesOfTheUsersOwnAreMadeAndDeleted) {
    const std::vector<FreeSize> before = freeSizes(*settings);
    open([&] { OptionsDialog(*document, window.get()).exec(); },
         [&](QWidget& dialog) {
             for (const char* const name : {"封筒", "伝票"}) {
                 click(dialog, "CommandFreeAdd");
                 type(dialog, "TextFreeName", name);
             }
             auto& width = *dialog.findChildren<LengthBox*>("TextFree")[0];
             width.QDoubleSpinBox::setValue(254);
             // Changes the unit from millimetres to inches and must convert what is already
             // entered: 254 mm are 10 inches.
             Q_EMIT find<QComboBox>(dialog, "ComboFreeUnit").activated(1);
             EXPECT_EQ(width.value(), 10);
             // Rows count from 0, so this is the first of the two new sizes. Deleting it must
             // leave the second with its name, width and unit.
             find<QListWidget>(dialog, "ListFreeSize").setCurrentRow(int(before.size()));
             click(dialog, "CommandFreeDelete");
             click(dialog, "CommandOk");
         });
    const std::vector<FreeSize> after = freeSizes(*settings);
    ASSERT_EQ(after.size(), before.size() + 1);
    EXPECT_EQ(after.back().name, "伝票");
    EXPECT_FALSE(after.back().inMm);
    // Sizes in inches are kept in hundredths of an inch, so 10 inches are 1000.
    EXPECT_EQ(after.back().paper.width(), 1000);
}

TEST_F(MainWindowTest, AWizardHelpsToBegin) {
    // The wizard may open from a timer after begin() has returned. The wait keeps the event loop
    // going until the second callable has noted the title.
    const auto offeredAfter = [&](const std::function<void()>& begin) {
        QString title;
        open(
            [&] {
                begin();
                EXPECT_TRUE(QTest::qWaitFor([&] { return !title.isEmpty(); }));
            },
            [&](QWidget& wizard) { title = wizard.windowTitle(); });
        return title;
    };
    settings->set(keys::kDispFormWizard, true);
    EXPECT_EQ(offeredAfter([&] { window->offerWizard(); }), "フォーム設定ウィザード");
    settings->set(keys::kDispChohyoWizard, true);
    EXPECT_EQ(offeredAfter([&] { use("ID_DispFormPrint"); }), "帳票登録ウィザード");
}

TEST_F(MainWindowTest, ADoubleClickInAPanelOpensTheDialog) {
    ASSERT_TRUE(document->openForm(at("invoice.oxf"))) << told();
    use("ID_DispPage");
    use("ID_DispField");
    const auto opened = [&](QAbstractItemView& list, const QModelIndex& place) {
        QString title;
        const QPoint at = list.visualRect(place).center();
        open(
            [&] {
                // A real double click begins with a single one, which may select or start
                // something of its own, so both are sent.
                QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, at);
                QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, at);
            },
            [&](QWidget& dialog) { title = dialog.windowTitle(); });
        return title;
    };
    auto& pages = find<QTreeWidget>(*window, "TreeView1");
    // The inner index is the top item and the outer one its first child, the first page.
    EXPECT_EQ(opened(pages, pages.model()->index(0, 0, pages.model()->index(0, 0))),
              "ページキーの指定");
    auto& fields = find<QTableWidget>(*window, "spsField");
    EXPECT_EQ(opened(fields, fields.model()->index(0, 0)), "文字プロパティ");
}

TEST_F(MainWindowTest, DamagedPlacesCostNothing) {
    // The damage is done between two runs, in the stored state. The width of -5 twips becomes 0
    // pixels, so the rectangle is empty and the centred place is taken, whatever the other three
    // say. Half a toolbar file must not hide the toolbars.
    restart([&] {
        QFile toolbars(at("work/oxedit101.Atb"));
        ASSERT_TRUE(toolbars.open(QIODevice::ReadWrite));
        toolbars.resize(toolbars.size() / 2);
        settings->set(keys::kFormLeft, 999999);
        settings->set(keys::kFormTop, -999999);
        settings->set(keys::kFormWidth, -5);
        settings->set(keys::kFormHeight, 99999999);
        settings->save();
    });
    EXPECT_TRUE(widget(kDesignToolbar).isVisible());
    EXPECT_TRUE(widget(kDrawingToolbar).isVisible());
    const QRect place = window->geometry();
    EXPECT_GT(place.width(), window->minimumWidth());  // it has no size to keep
    EXPECT_TRUE(window->screen()->availableGeometry().contains(place))
        << place.x() << " " << place.y() << " " << place.width() << " " << place.height();
}

}  // namespace
}  // namespace designer
