// What the menus and toolbars offer, chosen with the mouse.
#include <QClipboard>
#include <QLabel>
#include <QToolBar>
#include <QTreeWidget>
#include <deque>

#include "designer/canvas/test_pane.h"
#include "designer/window/test_window.h"

namespace designer {
namespace {

using Answer = Questions::Answer;

// Fixture for tests that reach the window through its menu entries. Its two helpers turn what they
// see into plain strings, so a test can list entries beside the text it expects.
class Menus : public TestWindow {
  protected:
    // The title of the window that an entry opens and that of its help. Both are closed then.
    std::string opened(const char* entry) {
        std::string title;
        // Sets the title before asking for the help, because a title that is no longer empty tells
        // the timer below that the window has been dealt with. The help window itself has no help
        // title added, so ID_Help1 yields a title without a colon.
        const auto take = [&](QWidget* window) {
            title = window->windowTitle().toStdString();
            if (window->objectName() != "Help") title += ": " + helpOf(*window).toStdString();
            window->close();
        };
        // A modal dialog runs its own event loop, so choose() does not return until the dialog is
        // closed. A timer with no interval fires inside that loop and can read and close the
        // dialog from there.
        QTimer untilItIsOpen;
        QObject::connect(&untilItIsOpen, &QTimer::timeout, [&] {
            QWidget* const dialog = QApplication::activeModalWidget();
            if (dialog && title.empty()) take(dialog);
        });
        untilItIsOpen.start(0);
        choose(entry);
        // Still empty here means that no modal dialog came up. The entry then opened an ordinary
        // window, which is the active one by now.
        if (title.empty()) take(QApplication::activeWindow());
        return title;
    }
    // As the panel lists them, with brackets around the current one.
    std::string pages() {
        const auto& tree = find<QTreeWidget>(*window, "TreeView1");
        const QTreeWidgetItem& form = *tree.topLevelItem(0);
        QStringList all;
        // The first top-level item stands for the form and its children are the pages. With A and
        // B there and B current, the result is "A [B]"; if the form item itself is current,
        // nothing gets brackets.
        for (int i = 0; i < form.childCount(); ++i) {
            const QString key = form.child(i)->text(0);
            all += form.child(i) == tree.currentItem() ? "[" + key + "]" : key;
        }
        return all.join(' ').toStdString();
    }
};

TEST_F(Menus, OpenTheirWindowsAndThoseTheirHelp) {
    settings->set(keys::kLabelDefineFile, at("labels.txt"));
    ASSERT_TRUE(document->openForm(at("invoice.oxf"))) << told();
    // The text before the colon is the title of the window, the text after it that of its help.
    // Several entries can share one window or one help page.
    for (const auto& [entry, title] :
         {std::pair{"ID_Print", "印刷: 印刷とPDFファイル"},
          {"ID_FileWiz", "フォーム設定ウィザード: フォーム設定ウィザード"},
          {"ID_ChohyoRDF", "RDFﾌｧｲﾙ作成: 印刷とPDFファイル"},
          {"ID_ChohyoPDF", "PDFﾌｧｲﾙ作成: 印刷とPDFファイル"},
          {"ID_File6", "環境設定: 環境設定"},
          {"ID_Form7", "ファイル情報: ファイル情報の設定"},
          {"ID_FilePass", "パスワード登録: ファイル情報の設定"},
          {"ID_GaijiFile", "外字ファイルの作成: 環境設定"},
          {"ID_Edit13", "ｵﾌﾞｼﾞｪｸﾄを揃える: オブジェクトのサイズや位置を揃える"},
          {"ID_DispParts", "パーツ: パーツ登録"},
          {"ID_Paper", "フォーム情報: 用紙の設定"},
          {"ID_Label", "フォーム情報: 用紙の設定"},
          {"ID_Form8", "ﾌｨｰﾙﾄﾞ順指定: フィールドの並べ替え"},
          {"ID_Form9", "ﾌｨｰﾙﾄﾞ情報: フィールドの並べ替え"},
          {"ID_PageKeyChange", "ページキーの指定: ページとセクション"},
          {"ID_Help1", "OXEL REPORTの概要 - ヘルプ"},
          {"ID_Help2", "ﾊﾞｰｼﾞｮﾝ情報: OXEL REPORTの概要"}})
        EXPECT_EQ(opened(entry), title);
    choose("ID_DispFormPrint");
    // The entries below belong to the report side, so the test lets events run until that toolbar
    // is enabled.
    QTRY_VERIFY(widget(kReportToolbar).isEnabled());
    for (const auto& [entry, title] :
         {std::pair{"ID_ChohyoWiz", "帳票登録ウィザード: 帳票登録ウィザード"},
          {"ID_DispRegistWindow", "帳票登録: 帳票登録の方法"},
          {"ID_ChohyoWin", "帳票データ: 帳票データウィンドウ"},
          {"ID_ChohyoDel", "帳票の削除: 帳票登録の方法"}})
        EXPECT_EQ(opened(entry), title);
    EXPECT_EQ(told(), "");
}

// The status bar tells what the entry says: paper, how it lies, the canvas grid and the zoom.
TEST_F(Menus, SetUpThePage) {
    const auto& summary = find<QLabel>(*window, "paper");
    // Index of the word in the status bar that the current menu governs: ID_Form1 changes word 0,
    // ID_DispScale word 4. The order of the menus must therefore match that of the words.
    int place = 0;
    for (const char* const list :
         {"ID_Form1", "ID_Form2", "ID_Form3", "ID_Form4", "ID_DispScale"}) {
        for (QAction* const entry : window->workspace().tools.menu(list).actions()) {
            if (entry->objectName() == "ID_Paper9") continue;  // no size of the user's own
            entry->trigger();
            // The zoom waits for the place that comes into the middle.
            QTest::mouseClick(&canvasOf(*window), Qt::LeftButton, {}, {5, 5});
            const QString shown = summary.text().simplified().split(' ')[place];
            // The status bar is split at spaces, so those in the entry's text are taken out before
            // comparing. The entry may go on after the word shown, hence only its start has to
            // match.
            EXPECT_TRUE(entry->text().remove(' ').startsWith(shown))
                << entry->text().toStdString() << ": " << summary.text().toStdString();
            EXPECT_TRUE(entry->isChecked());
        }
        ++place;
    }
}

TEST_F(Menus, EditWhatIsSelected) {
    for (const int x : {1000, 1500, 2000}) addBox(x, 1000, true);
    // One entry, the objects expected after it, and the answer to give if it asks. Objects are
    // named by their x, in stacking order, with brackets around the selected ones.
    struct Step {
        const char* entry;
        const char* objects;
        Answer answer = Answer::kYes;
    };
    // Each step starts from what the one before left. ID_Back puts the selected 2000 first in the
    // list, and the paste lands 120 further on, at 2120. An answer of kNo to either lock entry
    // changes nothing, which the ID_Edit7 after it proves: it selects all three while they are
    // unlocked and none while they are locked.
    for (const auto& [entry, left, answer] :
         {Step{"ID_Back", "[2000] 1000 1500"},
          {"ID_Cut", "1000 1500"},
          {"ID_Paste", "1000 1500 [2120]"},
          {"ID_Undo", "1000 1500"},
          {"ID_Redo", "1000 1500 [2120]"},
          {"ID_Edit8", "1000 1500 2120"},
          {"ID_Lock1", "1000 1500 2120", Answer::kNo},
          {"ID_Edit7", "[1000] [1500] [2120]"},
          {"ID_Lock1", "1000 1500 2120"},
          {"ID_Edit7", "1000 1500 2120"},  // none can be selected
          {"ID_Lock3", "1000 1500 2120", Answer::kNo},
          {"ID_Edit7", "1000 1500 2120"},
          {"ID_Lock3", "1000 1500 2120"},
          {"ID_Edit7", "[1000] [1500] [2120]"},
          {"ID_Edit6", ""}}) {
        // Replaces the whole queue, so an answer that no question used up can't reach a later
        // step.
        questions.answers = {answer};
        choose(entry);
        // Stops at the first mismatch, since the later steps would only repeat the error.
        ASSERT_EQ(objects(), left) << entry;
    }
}

TEST_F(Menus, WorkOnPagesAndSections) {
    questions.answers = {Answer::kNo};
    for (const bool isVariable : {false, true}) {
        if (isVariable) choose("ID_NewVar");
        // The entry toggles the panel, so choosing it while the panel is visible would hide it.
        if (widget("SSPanelPage").isHidden()) choose("ID_DispPage");
        ASSERT_TRUE(document->setPageKey("A"));
        addBox(1000);
        const QString page = isVariable ? "ID_Section" : "ID_Page";
        const QString key = isVariable ? "ID_SectionName" : "ID_PageKey";
        struct Step {
            const char* entry;
            const char* pages;
            const char* key = "";  // that the page gets then
            std::deque<Answer> answers = {};
        };
        // Drops whatever was asked while the form was being set up, so that the count after the
        // loop covers the steps alone.
        questions.asked.clear();
        // Copy duplicates A with its box, and the copy is renamed B; New adds an empty page,
        // renamed C. Deleting C asks nothing. Deleting B asks both times: kNo keeps it, and the
        // second time it goes.
        for (const auto& [entry, left, name, answers] :
             {Step{"Copy", "A [B]", "B"}, Step{"New", "A B [C]", "C"}, Step{"Up", "A [C] B"},
              Step{"Down", "A B [C]"}, Step{"Delete", "A [B]"},  // with nothing on it
              Step{"Delete", "A [B]", "", {Answer::kNo}}, Step{"Delete", "[A]"}}) {
            questions.answers = answers;
            choose(page + entry);
            // Only steps that add a page carry a name; the others leave the keys as they are.
            if (*name)
                open([&] { choose(key + "Change"); },
                     [&](QWidget& dialog) {
                         type(dialog, "TextPageKey", name);
                         click(dialog, "CommandOk");
                     });
            EXPECT_EQ(pages(), left) << entry;
            choose(key + "Copy");
            // The copied text has one key per line in page order, the last line ended too: "A [C]
            // B" becomes A, C and B, each followed by a newline.
            EXPECT_EQ(QApplication::clipboard()->text(),
                      QString(left).remove('[').remove(']').replace(' ', '\n') + '\n');
        }
        // The two attempts to delete B, which has a box on it.
        EXPECT_EQ(questions.asked.size(), 2);
        EXPECT_EQ(objects(), "1000");
        // The steps used the queue for themselves, so the answer has to be set again before
        // ID_NewVar in the second pass.
        questions.answers = {Answer::kNo};
    }
}

TEST_F(Menus, ShowAndHide) {
    for (const auto& [entry, part] : {std::pair{"ID_DispRuler", "PictureHrulerFrame"},
                                      {"ID_DispStatus", "paper"},
                                      {"ID_DispPage", "SSPanelPage"},
                                      {"ID_DispField", "SSPanelField"},
                                      {"ID_DispProp", "SSPanelProp"},
                                      {"ID_DispToolBarDraw", kDrawingToolbar},
                                      {"ID_DispToolBarForm", kDesignToolbar}})
        for (int i = 0; i < 2; ++i) {
            const bool before = widget(part).isVisible();
            choose(entry);
            EXPECT_NE(widget(part).isVisible(), before) << entry;
            // The check mark must agree with the new visibility, so it too differs from the state
            // before.
            EXPECT_NE(tool(entry).isChecked(), before) << entry;
        }
    // Toggles first and grabs the canvas afterwards. Two calls thus give pictures of both states,
    // whichever came first, and leave the grid as it was.
    const auto grid = [&] {
        choose("ID_DispGrid");
        return canvasOf(*window).grab().toImage();
    };
    const QImage other = grid();
    EXPECT_NE(grid(), other);
    // The first choice turns the mode off and the second turns it on again, so the test relies on
    // its being on at the start.
    for (const bool on : {false, true}) {
        choose("ID_PrintMode");
        EXPECT_EQ(document->fileInfo().highSpeedPrint, on);
    }
}

// Fields are asked about in their dialogs.
TEST_F(Menus, DrawWithTheToolThatWasPressed) {
    QToolBar& toolbar = find<QToolBar>(*window, kDrawingToolbar);
    struct Case {
        const char* tool;
        ObjectKind kind;
        const char* dialog = "";
    };
    // The basic shapes name no dialog and are checked by the kind of the current record. The
    // others are checked by the name of their dialog, which is closed without any input.
    for (const auto& [id, kind, expected] : {Case{"ID_Line", ObjectKind::kLine},
                                             {"ID_Rect", ObjectKind::kBox},
                                             {"ID_Circle", ObjectKind::kCircle},
                                             {"ID_Arc", ObjectKind::kArc},
                                             {"ID_Image", ObjectKind::kImage, "ImageForm"},
                                             {"ID_TextField", ObjectKind::kField, "textForm"},
                                             {"ID_Grid", ObjectKind::kGrid, "gridForm"},
                                             {"ID_Barcode", ObjectKind::kBarcode, "barForm"},
                                             {"ID_Graph", ObjectKind::kGraph, "graphForm"},
                                             {"ID_Check", ObjectKind::kSelectButton, "checkBox"}}) {
        QString opened;
        // Lives for one round only, as its handler writes to the local name of that round.
        QTimer dialogs;
        QObject::connect(&dialogs, &QTimer::timeout, [&] {
            QWidget* const dialog = QApplication::activeModalWidget();
            if (!dialog) return;
            opened = dialog->objectName();
            dialog->close();
        });
        dialogs.start(0);
        QTest::mouseClick(toolbar.widgetForAction(&tool(id)), Qt::LeftButton);
        FormCanvas& canvas = canvasOf(*window);
        QTest::mousePress(&canvas, Qt::LeftButton, {}, {100, 100});
        QTest::mouseMove(&canvas, {300, 250});
        QTest::mouseRelease(&canvas, Qt::LeftButton, {}, {300, 250});
        // Gives events still queued after the release a chance to run while the timer can close a
        // dialog.
        qApp->processEvents();
        EXPECT_EQ(opened, expected) << id;
        // Once a dialog has opened, the kind is not compared.
        EXPECT_TRUE(!opened.isEmpty() || document->record().kind == kind) << id;
    }
}

}  // namespace
}  // namespace designer
