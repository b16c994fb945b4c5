/*
 * Drives a PropertyPanel as a user would and checks what reaches the document. The fixture shows a
 * panel over the document of DialogTest; put() adds an object through the document, edit() opens a
 * row and returns its editor, and type() only fills that editor. A typed value counts after
 * commitPendingEdit() or a key that leaves the row. Results are read from two sides: the record in
 * the document, and the second column of the table, which value() finds by caption.
 */
#include "designer/properties/property_panel.h"

#include <QClipboard>
#include <QFile>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScrollBar>
#include <QTest>

#include "designer/document/property_apply.h"
#include "designer/properties/field_edits.h"
#include "designer/properties/test_dialogs.h"
#include "designer/widgets/value_controls.h"

namespace designer {
namespace {

class Panel : public DialogTest {
  protected:
    void SetUp() override {
        panel.emplace(*document);
        panel->show();
        view = panel->findChild<QTableView*>();
    }

    // The look, the words and the mask are set after beginNewObject, so they hold whatever that
    // call fills in. Later tests count on these numbers, such as height 2000 and back colour
    // 0x00C0FF.
    void put(ObjectKind kind) {
        ObjectRecord record;
        record.sx = record.sy = 1000;
        record.width = 4000;
        record.height = 2000;
        record.x1 = 4000;
        record.y1 = 1000;
        record.x2 = 2000;
        record.y2 = 0;
        beginNewObject(record, kind, "F1");
        record.look.backColour = 0x00C0FF;
        record.look.fillPattern = 11;
        record.words = "見本 Sample";
        record.field.mask = "&&&&";
        // Three corners as pairs of x and y: i = 1 reads 4000 and 1500 and passes 2 as its number.
        // For other kinds the loop's condition is false at once and no point is pushed.
        const int corners[] = {1000, 1000, 4000, 1500, 2000, 3000};
        for (int i = 0; kind == ObjectKind::kPolygon && i < 3; ++i)
            blyPushPolygonPoint(document->handle(), corners[2 * i], corners[2 * i + 1], i + 1, 0,
                                0);
        ASSERT_EQ(document->edit([&](std::int32_t form, bool) { return putObject(form, record); }),
                  0);
    }

    QStringList captions() const {
        QStringList captions;
        for (int row = 0; row < view->model()->rowCount(); ++row)
            captions += view->model()->index(row, 0).data().toString().trimmed();
        return captions;
    }
    // Rows differ by kind and have no fixed place, so the row is looked up by its caption. It has
    // to be among the rows shown: indexOf gives -1 otherwise.
    QString value(PanelRow row) const {
        const int at =
            static_cast<int>(captions().indexOf(QString::fromUtf16(infoOf(row).caption)));
        return view->model()->index(at, 1).data().toString();
    }
    template <class Editor>
    Editor& edit(PanelRow row) {
        const int at =
            static_cast<int>(captions().indexOf(QString::fromUtf16(infoOf(row).caption)));
        // An editor that was left may still wait for its deferred deletion, which a test without
        // an event loop does not reach by itself; find() could then return the old one of the same
        // name.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);  // the last editor
        Q_EMIT view->clicked(view->model()->index(at, 0));
        return find<Editor>(*panel, infoOf(row).editorName);
    }
    void type(PanelRow row, const QString& text) { edit<QLineEdit>(row).setText(text); }
    static void press(QWidget& editor, Qt::Key key, const QString& text = {}) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
        QApplication::sendEvent(&editor, &event);
    }

    std::optional<PropertyPanel> panel;
    QTableView* view = nullptr;
};

TEST_F(Panel, HasTheRowsOfWhatIsSelected) {
    EXPECT_EQ(captions().join(' '), "ﾌﾟﾛﾊﾟﾃｨﾍﾟｰｼﾞ ｸｴﾘｰ");
    EXPECT_FALSE(view->model()->data({}).isValid());  // Ctrl+C before a row is chosen
    const struct {
        ObjectKind tool;
        const char* captions;
    } cases[] = {
        {ObjectKind::kLine,
         "ﾌﾟﾛﾊﾟﾃｨﾍﾟｰｼﾞ 前景色 背景色 特殊効果 背景モード 線種 線幅:ﾄﾞｯﾄ 線幅:mm Left Top Width "
         "Height"},
        {ObjectKind::kPolygon,
         "ﾌﾟﾛﾊﾟﾃｨﾍﾟｰｼﾞ 前景色 背景色 塗り潰し効果 特殊効果 背景モード 線種 線幅:ﾄﾞｯﾄ 線幅:mm "
         "多角形/ﾍﾞｼﾞｪ ｵｰﾌﾟﾝ/ｸﾛｰｽﾞ"},
        {ObjectKind::kField,
         "ﾌﾟﾛﾊﾟﾃｨﾍﾟｰｼﾞ 前景色 背景色 塗り潰し効果 特殊効果 ﾌｨｰﾙﾄﾞ名称 計算式 ｸｴﾘｰ ﾌｫﾝﾄ名称 "
         "ﾌｫﾝﾄｻｲｽﾞ "
         "ﾌｫﾝﾄ横幅拡大率 文字配置 背景モード ｲﾀﾘｯｸ ﾎﾞｰﾙﾄﾞ Left Top Width Height"},
        {ObjectKind::kGrid, "ﾌﾟﾛﾊﾟﾃｨﾍﾟｰｼﾞ 前景色 ﾌｨｰﾙﾄﾞ名称 ｸｴﾘｰ Left Top Width Height"}};
    // No object exists here; the rows follow from the tool alone, as for the object to be drawn
    // next.
    for (const auto& [tool, expected] : cases) {
        document->setTool(tool);
        EXPECT_EQ(captions().join(' '), expected);
    }
    document->setTool(ObjectKind::kNone);
    document->newForm(FormKind::kVariable);
    EXPECT_EQ(captions().join(' '), "ﾌﾟﾛﾊﾟﾃｨﾍﾟｰｼﾞ Height(mm)");
}

// Look and size carry over to the next object, the name does not. 0x00C0FF reads as &H0000C0FF&,
// padded to eight digits.
TEST_F(Panel, TheNextObjectHasOnlyTheLookOfTheLast) {
    put(ObjectKind::kField);
    EXPECT_EQ(value(PanelRow::kFieldName), "F1");
    document->unselect();
    document->setTool(ObjectKind::kField);
    EXPECT_EQ(value(PanelRow::kFieldName), "");
    EXPECT_EQ(value(PanelRow::kHeight), "2000");
    EXPECT_EQ(value(PanelRow::kBackColour), "&H0000C0FF&");
}

// Place and value differ in several rows: bold at place 0 stores 1, size 200 is shown as 20, and
// 0.50 millimetres is 50 on top of 65536, which sets such widths apart from those in dots.
TEST_F(Panel, AChosenValueIsTheObjectsAndPrints) {
    const struct {
        ObjectKind kind;
        PanelRow row;
        int choice;  // its place in the list
        int value;
        const char* shown;
    } cases[] = {{ObjectKind::kText, PanelRow::kFont, 4, 4, "ＭＳ ゴシック"},
                 {ObjectKind::kText, PanelRow::kFontSize, 19, 200, "20"},
                 {ObjectKind::kText, PanelRow::kFontScale, 5, 50, "50"},
                 {ObjectKind::kText, PanelRow::kTextAlign, 2, 2, "中央揃え"},
                 {ObjectKind::kBox, PanelRow::kBackMode, 0, 1, "透過"},
                 {ObjectKind::kText, PanelRow::kItalic, 0, 1, "True"},
                 {ObjectKind::kText, PanelRow::kBold, 0, 1, "True"},
                 {ObjectKind::kBox, PanelRow::kLineStyle, 0, 5, "なし"},
                 {ObjectKind::kBox, PanelRow::kLineDots, 4, 5, "5"},
                 {ObjectKind::kLine, PanelRow::kLineMm, 9, 65536 + 50, "0.50"},
                 {ObjectKind::kArc, PanelRow::kArcMode, 1, 2, "扇"},
                 {ObjectKind::kPolygon, PanelRow::kPolyClose, 0, 0, "オープン"},
                 {ObjectKind::kPolygon, PanelRow::kPolyMode, 0, 0, "ベジェ"}};
    // The bytes of the printed picture are compared as a whole, so a value that is stored but not
    // drawn fails the test.
    const auto printed = [&] {
        print(at("page.png"));
        QFile file(at("page.png"));
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        return file.readAll();
    };
    for (const auto& change : cases) {
        SCOPED_TRACE(change.shown);
        document->newForm(FormKind::kFixed);
        put(change.kind);
        const QByteArray before = printed();
        selectAll();
        auto& list = edit<ChoiceList>(change.row);
        list.setCurrentIndex(change.choice);
        // setCurrentIndex() from code does not emit activated(), so the signal of a user's choice
        // is sent by hand.
        Q_EMIT list.activated(change.choice);
        EXPECT_EQ(propertyValue(document->record(), infoOf(change.row).property), change.value);
        EXPECT_EQ(value(change.row), change.shown);
        EXPECT_NE(printed(), before);
    }
}

// The leading number counts, rounded and held between 0 and the width of the cell: 1234.6 gives
// 1235, 700+50 gives 700, -500 gives 0. Full-width digits are read too. The order of the cases
// matters, since the empty text and "x" expect the width that the case before them left.
TEST_F(Panel, TypedNumbersStayOnThePage) {
    put(ObjectKind::kBox);
    const QSize cell = document->canvasPage().cell;
    const struct {
        const char* typed;
        int width;
    } cases[] = {{"-500", 0},        {"1234.6 twips", 1235}, {"999999999999", cell.width()},
                 {"", cell.width()}, {"x", cell.width()},    {"2000", 2000},
                 {"2000-", 2000},    {"700+50", 700},        {"1e3", 1000},
                 {"１,２００", 1200}};
    for (const auto& [typed, width] : cases) {
        SCOPED_TRACE(typed);
        type(PanelRow::kWidth, typed);
        EXPECT_TRUE(panel->commitPendingEdit());
        EXPECT_EQ(document->record().width, width);
        EXPECT_EQ(value(PanelRow::kWidth), QString::number(width));
    }
}

TEST_F(Panel, AFieldIsChosenInTheListAboveIt) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    auto& list = find<QComboBox>(*panel, "ComboFieldName");
    ASSERT_GT(list.count(), 2);
    // The first Down lands on item 0, so the list has to start with nothing chosen.
    for (const int row : {0, 1, 2}) {
        QTest::keyClick(&list, Qt::Key_Down);
        EXPECT_EQ(document->selection().count, 1);
        EXPECT_EQ(document->record().field.fieldName, list.itemText(row));
        EXPECT_EQ(value(PanelRow::kFieldName), list.itemText(row));
    }
}

// A comment in SQL ends with its line, so losing the break would swallow FROM t. The bare line
// feed of the clipboard has to arrive as carriage return and line feed, like the break already
// there.
TEST_F(Panel, QueriesKeepTheirLines) {
    put(ObjectKind::kField);
    changeQuery(*document, "SELECT a -- a name\r\nFROM t");
    auto& query = edit<QLineEdit>(PanelRow::kQuery);
    // Moves behind the last character and drops any selection, so that the paste adds to the query
    // and does not replace it.
    query.end(false);
    QGuiApplication::clipboard()->setText("\nWHERE id = 1");
    query.paste();
    QTest::keyClicks(&query, "2");
    EXPECT_TRUE(panel->commitPendingEdit());
    EXPECT_EQ(document->record().field.query, "SELECT a -- a name\r\nFROM t\r\nWHERE id = 12");
}

TEST_F(Panel, BeginsAtItsTopWithAnotherObject) {
    // Too low for all rows of a field; otherwise the scroll bar would stay at 0 and prove nothing.
    panel->resize(250, 200);
    addBox(100);
    put(ObjectKind::kField);
    edit<QLineEdit>(PanelRow::kHeight).setText("500");
    EXPECT_TRUE(panel->commitPendingEdit());
    EXPECT_GT(view->verticalScrollBar()->value(), 0);  // where the user is at work
    document->undo();
    EXPECT_EQ(view->verticalScrollBar()->value(), 0);
}

// Each row is opened and left unchanged, and a name is typed and given up. Had one of these made a
// step, the first undo below would take that back instead of the field, and the last one would
// still find something.
TEST_F(Panel, OnlyWhatWasTypedIsAStep) {
    put(ObjectKind::kField);
    document->undo();
    document->redo();
    selectAll();
    for (const PanelRow row : panelRows(ObjectKind::kField, FormKind::kFixed))
        press(edit<QWidget>(row), Qt::Key_Tab);
    auto& name = edit<QLineEdit>(PanelRow::kFieldName);
    name.setText("LOST");
    press(name, Qt::Key_Escape);
    EXPECT_TRUE(panel->commitPendingEdit());
    EXPECT_EQ(document->record().field.fieldName, "F1");

    type(PanelRow::kX, "500");
    EXPECT_TRUE(document->undo());  // of the field, not of what was not taken over
    EXPECT_EQ(document->selection().count, 0);
    EXPECT_FALSE(document->undo());
}

TEST_F(Panel, WhatIsTypedOnARowReplacesItsValue) {
    put(ObjectKind::kBox);
    // Escape closes the editor, so the 7 reaches the table and not a text box. It replaces the
    // width of 4000 instead of being added to it.
    press(edit<QLineEdit>(PanelRow::kWidth), Qt::Key_Escape);
    QKeyEvent digit(QEvent::KeyPress, Qt::Key_7, Qt::NoModifier, "7");
    QApplication::sendEvent(view, &digit);
    EXPECT_TRUE(panel->commitPendingEdit());
    EXPECT_EQ(document->record().width, 7);
}

TEST_F(Panel, SeveralObjectsTakeAnyTypedValue) {
    addBox(100);
    addBox(900);
    selectAll();
    // Different values show as an empty cell. Therefore 100 has to count as typed although it is
    // the left edge of the selection as a whole; a comparison with that edge would drop it.
    EXPECT_EQ(value(PanelRow::kX), "");
    type(PanelRow::kX, "100");  // where the selection begins already
    EXPECT_TRUE(panel->commitPendingEdit());
    EXPECT_EQ(document->record().frame(), QRect(100, 1000, 2000, 1000));
}

TEST_F(Panel, AGroupShowsWhatItsObjectsHave) {
    ObjectRecord next = document->record();
    next.look.fillPattern = 5;  // of the shapes that are drawn afterwards
    document->setNextObject(next);
    put(ObjectKind::kText);
    put(ObjectKind::kLine);
    selectAll();
    document->edit(blyObjectsGroup);
    const auto look = [&] {
        return QStringList{value(PanelRow::kLineDots), value(PanelRow::kBold),
                           value(PanelRow::kFontSize), value(PanelRow::kForeColour)}
            .join(' ');
    };
    EXPECT_EQ(look(), "1 False 12 &H00000000&");
    // edited() carries the stored value and not the place in the list: 200 becomes 20. Three
    // emissions make three steps, so the undo after them takes back the size alone.
    Q_EMIT edit<ChoiceList>(PanelRow::kBold).edited(1);
    Q_EMIT edit<ChoiceList>(PanelRow::kLineDots).edited(7);
    Q_EMIT edit<ChoiceList>(PanelRow::kFontSize).edited(200);
    EXPECT_EQ(look(), "7 True 20 &H00000000&");
    EXPECT_TRUE(document->undo());
    EXPECT_EQ(look(), "7 True 12 &H00000000&");
    EXPECT_TRUE(document->undo() && document->undo());
    EXPECT_EQ(look(), "1 False 12 &H00000000&");
    EXPECT_TRUE(document->redo());
    EXPECT_EQ(look(), "1 True 12 &H00000000&");
    document->unselect();
    EXPECT_EQ(document->record().look.fillPattern, 5);  // letters have fills of their own
}

TEST_F(Panel, AFieldTakesFreeNamesOnly) {
    put(ObjectKind::kField);
    put(ObjectKind::kBarcode);
    type(PanelRow::kFieldName, " 金額 ");
    EXPECT_TRUE(panel->commitPendingEdit());
    EXPECT_EQ(document->record().field.fieldName, "金額");
    EXPECT_TRUE(document->isModified());
    type(PanelRow::kFieldName, "F1");
    // Another object has this name already. The refusal lasts for the event being handled: the
    // second call is false too, and the result is true again once processEvents() has run.
    EXPECT_FALSE(panel->commitPendingEdit());
    EXPECT_FALSE(panel->commitPendingEdit());  // the click behind it
    EXPECT_EQ(told(), "ﾌｨｰﾙﾄﾞ名称が重複しています。");
    EXPECT_EQ(value(PanelRow::kFieldName), "金額");
    qApp->processEvents();
    EXPECT_TRUE(panel->commitPendingEdit());
}

TEST_F(Panel, ATypedSizeIsOneStepAndAnExactEntryWinsOverLongerOnes) {
    put(ObjectKind::kText);
    const int before = document->record().text.fontSize;
    // Digits gather in the list and change nothing before Return. 10 then means the entry 10,
    // stored as 100, and not one that only begins with 10; a single undo takes back both digits.
    auto& sizes = edit<ChoiceList>(PanelRow::kFontSize);
    press(sizes, Qt::Key_1, "1");
    press(sizes, Qt::Key_0, "0");
    EXPECT_EQ(document->record().text.fontSize, before);
    press(sizes, Qt::Key_Return);
    EXPECT_EQ(document->record().text.fontSize, 100);
    document->undo();
    selectAll();
    EXPECT_EQ(document->record().text.fontSize, before);
}

TEST_F(Panel, ASizeTypedIntoTheOpenListCountsUnlessEscapeEndsIt) {
    put(ObjectKind::kText);
    // Keys go to the view of the open list, not to the box. The calls build on each other: 7 with
    // Tab stores 70, 8 with a click outside stores 80, and 9 with Escape leaves that 80.
    const auto sizeAfter = [&](Qt::Key digit, const QString& text, auto end) {
        selectAll();  // which ends the last row
        auto& sizes = edit<ChoiceList>(PanelRow::kFontSize);
        EXPECT_TRUE(sizes.view()->isVisible());
        press(*sizes.view(), digit, text);
        end(sizes);
        EXPECT_FALSE(sizes.view()->isVisible());
        panel->commitPendingEdit();
        return document->record().text.fontSize;
    };
    EXPECT_EQ(sizeAfter(Qt::Key_7, "7", [](auto& list) { press(*list.view(), Qt::Key_Tab); }), 70);
    EXPECT_EQ(sizeAfter(Qt::Key_8, "8",
                        [](auto& list) {
                            QTest::mouseClick(list.view()->window(), Qt::LeftButton, {}, {-9, -9});
                        }),
              80);
    EXPECT_EQ(sizeAfter(Qt::Key_9, "9", [](auto& list) { press(*list.view(), Qt::Key_Escape); }),
              80);
}

TEST_F(Panel, AQueryForATextFieldToComeIsNotThePagesOwn) {
    changeQuery(*document, "SELECT 1");
    document->setTool(ObjectKind::kField);
    changeQuery(*document, "SELECT 2");
    EXPECT_THROW(edit<QLineEdit>(PanelRow::kQuery), std::runtime_error);  // where it would be lost
    // Between effects and font lie name, expression and query. None of them opens here, so Backtab
    // lands on the effects, whose editor has a tool button.
    press(edit<ChoiceList>(PanelRow::kFont), Qt::Key_Backtab);            // over the rows of names
    EXPECT_TRUE(panel->findChild<QToolButton*>());
    document->setTool(ObjectKind::kNone);
    EXPECT_EQ(document->pageSettings().query, "SELECT 1");
}

TEST_F(Panel, RowsOpenTheirDialogs) {
    put(ObjectKind::kField);
    for (const auto& [row, button, title] :
         {std::tuple{PanelRow::kObject, "btnPropPup(0)", "文字プロパティ"},
          {PanelRow::kForeColour, "btnPropPup(1)", "前景色"},
          {PanelRow::kBackColour, "btnPropPup(2)", "背景色"},
          {PanelRow::kFill, "btnPropPup(3)", "塗りつぶし効果"},
          {PanelRow::kEffects, "btnPropPup(4)", "特殊効果"},
          {PanelRow::kFieldName, "btnFieldName", "ﾌｨｰﾙﾄﾞ名称の指定"},
          {PanelRow::kExpression, "btnFieldCalc", "計算式:F1"}}) {
        // The button belongs to the editor of its row, so the row is opened before it can be
        // clicked.
        edit<QWidget>(row);
        open([&] { click(*panel, button); },
             [&](QWidget& dialog) { EXPECT_EQ(dialog.windowTitle(), title); });
    }
}

TEST_F(Panel, TheTabKeyTakesAValueAndGoesOn) {
    addBox(1000);
    type(PanelRow::kX, "2000");
    const int before = document->record().sx;
    // find() takes the editor that is open; edit() would click the row again.
    press(find<QLineEdit>(*panel, infoOf(PanelRow::kX).editorName), Qt::Key_Tab);
    EXPECT_NE(document->record().sx, before);
    EXPECT_EQ(panel->focusWidget()->objectName(), infoOf(PanelRow::kY).editorName);
    press(*panel->focusWidget(), Qt::Key_Backtab);
    EXPECT_EQ(panel->focusWidget()->objectName(), infoOf(PanelRow::kX).editorName);
}

}  // namespace
}  // namespace designer
