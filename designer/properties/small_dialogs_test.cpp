// Shapes, names, formulas, order and keys.
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QScreen>
#include <QTest>
#include <QToolTip>

#include "designer/document/property_apply.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"

namespace designer {
namespace {

// Each test puts objects into a form, works in one dialog through open() by the names of its
// widgets, and then checks what the document holds, so a change that never gets past the dialog is
// noticed.
class SmallDialogs : public DialogTest {
  protected:
    // The object gets a fixed size of 2000 by 600. A test that needs one of several objects
    // selects it itself; otherwise it goes on with the object put in last.
    void put(ObjectKind kind, const char* name = "", const char* expression = "") {
        ObjectRecord record;
        record.width = 2000;
        record.height = 600;
        beginNewObject(record, kind, name);
        record.field.mask = "##0";
        record.field.expression = expression;
        // A failed ASSERT leaves only this helper, so the calling test still runs on with the
        // objects it has.
        ASSERT_EQ(document->edit([&](std::int32_t form, bool) { return putObject(form, record); }),
                  0);
    }
    // The names in the order of the document's field list, joined with blanks, so that one
    // comparison checks both the names and their order.
    QString fields() const {
        QStringList names;
        for (const FieldEntry& field : fieldList(document->handle())) names += field.name;
        return names.join(' ');
    }
};

// Option 7 of the sizes is expected to give size 8. Style 0 comes in between, and the size must
// still be 8 when style 1 is chosen. The width becomes 65536 + 1: the mark of the other unit plus
// 1, the width that unit starts with.
TEST_F(SmallDialogs, AnArrowKeepsItsSizeWhenItComesBack) {
    put(ObjectKind::kLine);
    open([&] { showShapeDialog(*document, nullptr); },
         [](QWidget& dialog) {
             click(dialog, "optStyleR(4)");
             click(dialog, "optSizeR(7)");
             click(dialog, "optStyleR(0)");
             click(dialog, "optStyleR(1)");
             click(dialog, "OptionLineWidth2(1)");
             click(dialog, "CommandOk");
         });
    const LineLook& line = document->record().line;
    EXPECT_EQ(line.endArrowStyle, 1);
    EXPECT_EQ(line.endArrowSize, 8);
    EXPECT_EQ(line.stroke.width, 65536 + 1);
}

// Old forms have such radii and line ends. The ends are drawn round.
TEST_F(SmallDialogs, OddCornersAndEndsReadAsTheyAreDrawn) {
    // Both radii lie halfway between two tenths of a millimetre, and the even tenth is expected:
    // 10.5 reads as 1.0 and 11.5 as 1.2.
    for (const auto& [radius, reading] : {std::pair{105, "1.0ﾐﾘ"}, {115, "1.2ﾐﾘ"}}) {
        ObjectRecord box;
        box.width = box.height = 2000;
        beginNewObject(box, ObjectKind::kBox);
        box.look.roundSize = radius;
        // The dialog has options for 0 to 2 only. A 7 must show as option 0, the round one, and
        // not leave the group without a checked option.
        box.look.stroke.cap = box.look.stroke.join = 7;
        document->edit([&](std::int32_t form, bool) { return putObject(form, box); });
        // The lambda takes reading by an init-capture, because a structured binding cannot be
        // captured directly before C++20.
        open([&] { showShapeDialog(*document, nullptr); },
             [&, reading = reading](QWidget& dialog) {
                 EXPECT_EQ(find<QLabel>(dialog, "LabelRound").text(), reading);
                 for (const char* end : {"optLineCap(0)", "optLineJoin(0)"})
                     EXPECT_TRUE(find<QAbstractButton>(dialog, end).isChecked()) << end;
             });
    }
}

// The contents are 5000 pixels high, more than common screens offer, so the dialog has to limit
// its own height and still keep its buttons within reach.
TEST_F(SmallDialogs, ButtonsStayOnASmallScreen) {
    struct Tall : Dialog {
        Tall() : Dialog(nullptr, "tall", "") {
            auto* contents = new QWidget;
            contents->setFixedSize(300, 5000);
            body()->addWidget(contents);
            addButtons({kOk});
        }
        using Dialog::setNotice;
    };
    Tall dialog;
    dialog.show();
    // The notice comes after show(), so the dialog must also keep to the screen when it grows
    // while it is open. The events are processed before the geometry is read, since layouts settle
    // only then.
    dialog.setNotice("高速印刷モードの場合は設定できません");
    QApplication::processEvents();
    const QRect room = dialog.screen()->availableGeometry();
    EXPECT_TRUE(room.contains(dialog.geometry()));
    EXPECT_LT(find<QPushButton>(dialog, "CommandOk").geometry().bottom(), room.height());
}

TEST_F(SmallDialogs, SeveralShapesGetWidthAndStyleInOneStep) {
    addBox(0);
    addBox(3000);
    selectAll();
    open([&] { showShapeDialog(*document, nullptr); },
         [](QWidget& dialog) {
             click(dialog, "OptionLineWidth(2)");
             click(dialog, "OptionLineWidth2(1)");
             click(dialog, "CommandOk");
         });
    // The area is selected anew on each call, so the same box is read before and after undo(),
    // whatever the selection was by then.
    const auto first = [&] {
        document->select([](std::int32_t form) {
            std::int32_t kind = 0;
            return blyObjectsSelect(form, &kind, 0, 900, 2500, 1200);
        });
        return document->record().look.stroke;
    };
    // The numbers are width, style, cap and join. One undo() must bring back both the old width 1
    // and the old style 0, which shows that the dialog made a single step of them.
    EXPECT_EQ(first(), (Stroke{65536 + 1, 2, 0, 0}));
    EXPECT_TRUE(document->undo());
    EXPECT_EQ(first(), (Stroke{1, 0, 0, 0}));
}

TEST_F(SmallDialogs, AFormulaIsPutTogether) {
    put(ObjectKind::kField, "売上");
    put(ObjectKind::kField, "合計", "売上*2");
    put(ObjectKind::kField, "単価");
    open([&] { showCalculatedFieldDialog(*document, nullptr); },
         [](QWidget& dialog) {
             // Three fields exist but two are listed: the one being edited is missing. The star
             // marks a field that has a formula itself, and it must not get into the expression.
             auto& list = find<QComboBox>(dialog, "cmbDataField");
             EXPECT_EQ(list.count(), 2);
             EXPECT_EQ(list.itemText(1), "*合計");
             click(dialog, "btnCalc(0)");
             // A combo box emits activated() only when a user chooses, not when its index is set
             // by code, so the test emits it. The five steps give "(", "合計", "+", "売上" and ")".
             Q_EMIT list.activated(1);
             click(dialog, "btnCalc(2)");
             Q_EMIT list.activated(0);
             click(dialog, "btnCalc(1)");
             click(dialog, "CommandOk");
         });
    EXPECT_EQ(document->record().field.expression, "(合計+売上)");
    EXPECT_TRUE(document->isModified());
}

TEST_F(SmallDialogs, FieldsGetTheirOrder) {
    for (const char* name : {"A", "B", "C"}) put(ObjectKind::kField, name);
    const auto show = [&] { showFieldOrderDialog(*document, nullptr); };
    // Row 0 goes down twice, which works only if the selection follows the moved row. A B C
    // becomes B C A.
    const auto moveFirst = [](QWidget& dialog) {
        find<QListWidget>(dialog, "ListField").setCurrentRow(0);
        click(dialog, "CommandDown");
        click(dialog, "CommandDown");
    };
    open(show, [&](QWidget& dialog) {
        moveFirst(dialog);
        click(dialog, "CommandCancel");
    });
    EXPECT_EQ(questions.asked.join(""), "保存しないで終了してもよろしいですか。");
    EXPECT_EQ(fields(), "A B C");
    open(show, [&](QWidget& dialog) {
        moveFirst(dialog);
        // Without a selected row the Up button must change nothing, so B C A is what gets stored.
        find<QListWidget>(dialog, "ListField").clearSelection();
        click(dialog, "CommandUp");
        click(dialog, "CommandOk");
    });
    EXPECT_EQ(fields(), "B C A");
    open(show, [&](QWidget& dialog) {
        auto& list = find<QListWidget>(dialog, "ListField");
        // The place is worked out at each call from the rows as they are laid out. Dragging row 0
        // onto row 2 turns B C A into C A B.
        const auto place = [&](int row) { return list.visualItemRect(list.item(row)).center(); };
        QTest::mousePress(list.viewport(), Qt::LeftButton, {}, place(0));
        QTest::mouseMove(list.viewport(), place(2));
        QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, place(2));
        click(dialog, "CommandOk");
    });
    EXPECT_EQ(fields(), "C A B");
}

TEST_F(SmallDialogs, SectionsHaveKeysOfTheirOwn) {
    document->newForm(FormKind::kVariable);
    ASSERT_TRUE(document->setPageKey("見出し"));
    ASSERT_TRUE(document->insertPage());
    ASSERT_TRUE(document->turnPage(2));
    open([&] { showPageKeyDialog(*document, nullptr); },
         [&](QWidget& dialog) {
             auto& key = find<QLineEdit>(dialog, "TextPageKey");
             key.clear();
             // The blank at the end does not make the key a different one: it still counts as a
             // duplicate of the first page's key. insert() is used because it passes the validator
             // as typing does, which setText() does not.
             key.insert("見出し ");
             click(dialog, "CommandOk");
             EXPECT_EQ(told(), "セクションキーが重複しています。");
             key.clear();
             key.insert("明細明細明細明細明細明細明細明細明細");
             click(dialog, "CommandOk");
         });
    // A key that is too long is cut to what fits and then accepted, not refused.
    EXPECT_EQ(document->pageKey(2), "明細明細明細明細明細明細明細明細");
}

TEST_F(SmallDialogs, ANameTellsWhatItCannotHold) {
    put(ObjectKind::kField, "A");
    put(ObjectKind::kGrid, "B");
    open([&] { showFieldNameDialog(*document, nullptr); },
         [&](QWidget& dialog) {
             auto& name = find<QLineEdit>(dialog, "TextFieldName");
             name.selectAll();
             name.insert("A");
             click(dialog, "CommandOk");
             EXPECT_TRUE(dialog.isVisible());
             // The text is added after the "A" that is still in the box. The hyphen, the character
             // beyond the basic plane, the tab and the line breaks are dropped, which leaves
             // "A金_1"; the tooltip names only the dropped characters that can be seen.
             name.insert("-金𠮷\t_\n1\n");
             EXPECT_TRUE(QToolTip::text().endsWith("- 𠮷")) << QToolTip::text().toStdString();
             click(dialog, "CommandOk");
         });
    // The joined text equals one question, so the second OK, with a name that is free, asked
    // nothing.
    EXPECT_EQ(questions.asked.join(""), "ﾌｨｰﾙﾄﾞ名称が重複しています。再入力しますか？");
    EXPECT_EQ(document->record().field.fieldName, "A金_1");

    ObjectRecord fixed = document->record();
    beginNewObject(fixed, ObjectKind::kBarcode, "");
    fixed.field.fixed = true;
    document->edit([&](std::int32_t form, bool) { return putObject(form, fixed); });
    open([&] { showFieldNameDialog(*document, nullptr); },
         [](QWidget& dialog) { click(dialog, "CommandOk"); });
    EXPECT_EQ(told(), "固定バーコードのため、フィールド名称を変更することはできません。");
    EXPECT_EQ(questions.titles.last(), "フィールド名称の指定");

    put(ObjectKind::kField, "C");  // after a fixed object
    open([&] { showFieldNameDialog(*document, nullptr); },
         [](QWidget& dialog) {
             find<QLineEdit>(dialog, "TextFieldName").selectAll();
             find<QLineEdit>(dialog, "TextFieldName").insert("A");
             click(dialog, "CommandOk");
             // "A" belongs to the first field, so the dialog must stay open. This shows that the
             // name is checked again and that nothing of the fixed barcode before it is left over.
             EXPECT_TRUE(dialog.isVisible());
         });
}

}  // namespace
}  // namespace designer
