/*
 * Drives a real window of parts by menu actions, mouse and keys, and judges it by the pixels in
 * its tiles, the clipboard, the files it writes and the questions it asks. Boxes are added to the
 * form of the document and copied, which puts real objects on the clipboard for the window to
 * paste. Answers are set before the step that asks, and messages are read back with told().
 */
#include "designer/parts/parts_window.h"

#include <QAction>
#include <QClipboard>
#include <QMenuBar>
#include <QTest>

#include "designer/properties/test_dialogs.h"
#include "platform/clipboard.h"

namespace designer {
namespace {

// Gives each test a fresh window with one empty place, and helpers that reach its widgets by
// object name.
class PartsWindowTest : public DialogTest {
  protected:
    PartsWindowTest() {
        window = std::make_unique<PartsWindow>(*document, nullptr);
        // The unique_ptr owns the window, so closing must not delete it as well.
        window->setAttribute(Qt::WA_DeleteOnClose, false);
        window->resize(320, 300);  // three tiles across, two down
        window->show();
        // Tiles are made on the first resize event, which has to arrive before a test looks for
        // PartsPicture(0).
        qApp->processEvents();
    }

    // Runs the action without moving the focus, unlike useFromMenu.
    void use(const char* name) { find<QAction>(*window, name).trigger(); }
    // As a user does, since menus take the focus and give it back.
    void useFromMenu(const char* menu, const char* name) {
        QMenuBar& bar = *window->menuBar();
        auto& list = find<QMenu>(*window, menu);
        window->activateWindow();
        EXPECT_TRUE(QTest::qWaitFor([&] { return window->isActiveWindow(); }));
        QTest::mouseClick(&bar, Qt::LeftButton, {}, bar.actionGeometry(list.menuAction()).center());
        list.setActiveAction(&find<QAction>(*window, name));
        QTest::keyClick(&list, Qt::Key_Return);
    }
    void choose(int tile) { QTest::mouseClick(&picture(tile), Qt::LeftButton); }
    QLabel& picture(int tile) {
        return find<QLabel>(*window, qPrintable(QStringLiteral("PartsPicture(%1)").arg(tile)));
    }
    void name(int tile, const QString& text) {
        auto& box =
            find<ByteLimitedText>(*window, qPrintable(QStringLiteral("PartsText(%1)").arg(tile)));
        // The window takes this as an edit: it stores the name and counts as changed.
        box.setPlainText(text);
    }
    // The part of the picture that is not white, in pixels.
    QRect drawn(int tile) {
        // Bounds of the pixels with a gray below 200; a blank picture gives an empty rectangle.
        const QImage image = picture(tile).pixmap().toImage();
        QRect found;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (qGray(image.pixel(x, y)) < 200) found |= QRect(x, y, 1, 1);
        return found;
    }
    std::string clipboard() { return platform::clipboardText(0).value_or(""); }

    std::unique_ptr<PartsWindow> window;
};

// A box has to survive the window, a file and the way back to the form with its frame unchanged.
TEST_F(PartsWindowTest, PartsComeFromTheCanvasAndGoBack) {
    ASSERT_GE(addBox(5000, 7000), 0);
    selectAll();
    ASSERT_EQ(blyObjectsCopy(document->handle()), 0);
    const std::string copied = clipboard();
    use("mnuEditPaste");  // into the free place
    // 2000 × 1000 twips at 49 % in the middle.
    const QRect frame = drawn(0);
    // At 96 dots per inch a pixel is 15 twips: 2000 / 15 * 0.49 is about 65 and 1000 / 15 * 0.49
    // about 33. The centre is that of a picture of 81 by 73.
    EXPECT_NEAR(frame.width(), 65, 2);
    EXPECT_NEAR(frame.height(), 33, 2);
    EXPECT_NEAR(frame.center().x(), 40, 2);
    EXPECT_NEAR(frame.center().y(), 36, 2);
    EXPECT_EQ(clipboard(), copied);
    QTest::keyClicks(&find<ByteLimitedText>(*window, "PartsText(0)"), "Title 1");
    name(0, "枠");
    ASSERT_TRUE(window->saveFile(at("parts.oxp")));

    use("mnuEditCut");
    EXPECT_TRUE(drawn(0).isEmpty());
    use("mnuEditCopy");
    // Removing a part also ends its choice, so copying yields an empty text.
    EXPECT_EQ(clipboard(), "");
    ASSERT_TRUE(window->openFile(at("parts.oxp")));
    use("mnuEditPaste");  // nothing is free, and no part is replaced unasked
    // The clipboard is empty by now, but the missing place is reported before it is read.
    EXPECT_EQ(told(), "貼り付け先を指定して下さい。");
    choose(0);
    use("mnuEditCopy");
    const std::int32_t pasted = document->edit([](std::int32_t form, bool undo) {
        std::int32_t kind = 0;
        return blyObjectsPaste(form, undo, 1, &kind);
    });
    EXPECT_EQ(pasted, 1);
    EXPECT_EQ(document->record().frame(), QRect(5000, 7000, 2000, 1000));
    const auto asked = questions.asked.size();
    EXPECT_TRUE(window->close());  // copying has changed nothing
    EXPECT_EQ(questions.asked.size(), asked);
}

TEST_F(PartsWindowTest, PartsReplaceEachOtherOnlyWhereThatWasChosen) {
    use("mnuInsertParts");
    const auto copyBoxes = [&](int x) {  // one more each time, which makes them lower in the tile
        addBox(x);
        selectAll();
        ASSERT_EQ(blyObjectsCopy(document->handle()), 0);
    };
    // One box is about 33 pixels high. Two that lie 6000 twips apart are scaled down much further.
    const auto isOneBox = [&](int tile) { return drawn(tile).height() > 20; };
    auto& box = find<ByteLimitedText>(*window, "PartsText(0)");
    copyBoxes(1000);
    use("mnuEditPaste");
    // A click in the name selects tile 0 without allowing a replacement, so the next paste goes to
    // tile 1.
    QTest::mouseClick(box.viewport(), Qt::LeftButton);  // to give it a name
    copyBoxes(7000);
    use("mnuEditPaste");
    EXPECT_TRUE(isOneBox(0));
    EXPECT_FALSE(drawn(1).isEmpty() || isOneBox(1));
    use("mnuEditPaste");
    EXPECT_EQ(told(), "貼り付け先を指定して下さい。");

    // The keys mean the part, also in its name, unless text is selected there or comes.
    const auto press = [&](Qt::Key key) { QTest::keyClick(&box, key, Qt::ControlModifier); };
    choose(0);
    press(Qt::Key_V);
    EXPECT_FALSE(isOneBox(0));
    questions.told.clear();
    // The paste by key has used up the choice, and the focus coming back from the menu must not
    // renew it.
    useFromMenu("mnuEditMain", "mnuEditPaste");
    EXPECT_EQ(told(), "貼り付け先を指定して下さい。");
    choose(0);
    useFromMenu("mnuEditMain", "mnuEditPaste");
    // Still only the message from before: a choice made by a click outlasts the way through the
    // menu.
    EXPECT_EQ(questions.told.size(), 1);
    platform::setClipboardText(0, "name");
    QGuiApplication::clipboard()->setText("name");  // which is the same one in the program
    press(Qt::Key_V);
    EXPECT_EQ(box.toPlainText(), "name");
    press(Qt::Key_C);
    // Nothing is selected in the name, so Ctrl+C copies the part.
    EXPECT_NE(clipboard(), "name");
    box.selectAll();
    press(Qt::Key_X);
    EXPECT_EQ(box.toPlainText(), "");
}

TEST_F(PartsWindowTest, ScrollsByRowsAndAsksBeforeItCloses) {
    for (int i = 0; i < 6; ++i) use("mnuInsertParts");
    auto& scroll = find<QScrollBar>(*window, "PartsScroll");
    // Six places added to the first make seven; in three columns they take three rows, of which
    // two fit.
    EXPECT_EQ(scroll.maximum(), 1);
    scroll.setValue(1);
    // Scrolled by one row, slots 3 to 6 are left and fill tiles 0 to 3.
    EXPECT_TRUE(picture(3).isVisible());
    EXPECT_FALSE(picture(4).isVisible());
    choose(3);
    name(3, "七番");
    ASSERT_TRUE(window->saveFile(at("parts.oxp")));
    // Only the named place is read back, not the six empty ones.
    EXPECT_EQ(readParts(at("parts.oxp"), *document)->size(), 1U);

    EXPECT_FALSE(window->openFile(at("missing.oxp")));
    EXPECT_EQ(told(), "指定されたファイルにはパーツが登録されていません。");
    // The failed opening has left all seven places in the window.
    EXPECT_EQ(scroll.maximum(), 1);
    name(3, "別名");
    questions.answers = {Questions::Answer::kNo, Questions::Answer::kYes};
    EXPECT_FALSE(window->close());
    EXPECT_TRUE(window->close());
}

// With unsaved parts a change of mode hides the window without a question; the question waits for
// a real close, which the hidden window still asks.
TEST_F(PartsWindowTest, UnsavedPartsWaitForFormDesign) {
    use("mnuInsertParts");
    name(0, "枠");
    document->setMode(Mode::kReportPrinting);
    EXPECT_FALSE(window->isVisible());
    document->setMode(Mode::kFormDesign);
    EXPECT_TRUE(window->isVisible());
    document->setMode(Mode::kReportPrinting);
    questions.answers = {Questions::Answer::kNo, Questions::Answer::kYes};
    EXPECT_FALSE(window->close());  // as the program's end does
    EXPECT_TRUE(window->close());
}

TEST_F(PartsWindowTest, PartsThatWentAreNeverWrittenTo) {
    for (int i = 0; i < 5; ++i) use("mnuInsertParts");
    addBox(5000, 7000);
    selectAll();
    ASSERT_EQ(blyObjectsCopy(document->handle()), 0);
    auto& box = find<ByteLimitedText>(*window, "PartsText(4)");
    // The focus sits on a tile that is about to be hidden and passes on from there, which must not
    // leave a hidden tile selected.
    box.setFocus();
    window->resize(320, 100);  // no tile has room
    questions.answers = {Questions::Answer::kYes};
    use("mnuFileNew");
    use("mnuEditPaste");
    // The new list has a free place, but its tile is hidden, and pasting fills only places in
    // sight.
    EXPECT_EQ(told(), "貼り付け先を指定して下さい。");
    QInputMethodEvent late;
    late.setCommitString("名");
    // Tile 4 would mean slot 4, but the list has one slot now, so the text is dropped.
    QApplication::sendEvent(&box, &late);
    ASSERT_TRUE(window->saveFile(at("parts.oxp")));
    // The one place has neither objects nor a name, so the file yields no parts.
    EXPECT_FALSE(readParts(at("parts.oxp"), *document));
}

TEST_F(PartsWindowTest, FilesAreSavedAndOpenedAgain) {
    ASSERT_GE(addBox(5000, 7000), 0);
    selectAll();
    blyObjectsCopy(document->handle());
    use("mnuEditPaste");
    const QRect box = drawn(0);
    EXPECT_FALSE(box.isEmpty());
    open([&] { use("mnuFileSave"); }, [&](QWidget& dialog) { chooseFile(dialog, at("部品")); });
    EXPECT_TRUE(QFile::exists(at("部品.oxp"))) << told();
    use("mnuFileNew");
    EXPECT_TRUE(drawn(0).isEmpty());
    open([&] { use("mnuFileOpen"); }, [&](QWidget& dialog) { chooseFile(dialog, at("部品.oxp")); });
    EXPECT_EQ(drawn(0), box);

    // Another one of that name replaces it only with the user's word.
    const auto saved = [&] { return QFileInfo(at("部品.oxp")).size(); };
    const qint64 before = saved();
    name(0, "印鑑");
    for (const auto answer : {Questions::Answer::kNo, Questions::Answer::kYes}) {
        // In the second round this shows that the answer no has left the file alone.
        EXPECT_EQ(saved(), before);
        questions.answers = {answer};
        open([&] { use("mnuFileSave"); }, [&](QWidget& dialog) { chooseFile(dialog, at("部品")); });
    }
    // The file has grown by the name given above.
    EXPECT_GT(saved(), before);
    EXPECT_EQ(told(), "");
}

}  // namespace
}  // namespace designer
