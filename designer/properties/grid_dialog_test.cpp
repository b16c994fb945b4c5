/*
 * Drives the grid's settings dialog through its named boxes, bars and keys, then checks what
 * reached the document. The fixture puts one new grid on a form, and open() shows the dialog while
 * a test's function works on it. Choices stay in the dialog until CommandUpdate or CommandOk
 * stores them, so a test that reads grid() inside that function has to click CommandUpdate first.
 * One test goes on to print a row and compares the text of the PDF.
 */
#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QSpinBox>
#include <QTest>

#include "designer/document/property_apply.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"
#include "engine/barcode/test_symbol_picture.h"

namespace designer {
namespace {

class GridDialogTest : public DialogTest {
  protected:
    // The frame comes first: its width of 6000 and height of 1000 are the sums that the column
    // widths are checked against below.
    GridDialogTest() {
        ObjectRecord& record = document->record();
        record.sx = record.sy = 600;
        record.width = 6000;
        record.height = 1000;
        beginNewObject(record, ObjectKind::kGrid, "G");
        document->edit([&](std::int32_t form, bool) { return putObject(form, record); });
    }

    void open(const std::function<void(QWidget&)>& act) {
        selectAll();
        DialogTest::open([&] { showGridDialog(*document, nullptr); }, act);
    }
    // setValue() holds the value within the bar's range and sends no signal when it is already
    // shown, so a move to the present value does nothing.
    static void move(QWidget& dialog, const char* bar, int value) {
        find<QScrollBar>(dialog, bar).setValue(value);
    }
    // setCurrentText() does not send activated(), which Qt keeps for a user's choice, so it is
    // sent by hand. In a list that cannot be edited, an unknown caption leaves the old row current
    // and that row is activated again, so captions must match exactly.
    static void choose(QWidget& dialog, const char* list, const char* caption) {
        auto& box = find<QComboBox>(dialog, list);
        box.setCurrentText(caption);
        Q_EMIT box.activated(box.currentIndex());
    }
    static void showColumns(QWidget& dialog) {
        find<QTabWidget>(dialog, "SSActiveTabs1").setCurrentIndex(1);
    }
    // Reads the document's record and not the dialog's boxes, so what has been set but not applied
    // does not show here.
    const GridContent& grid() const { return document->record().grid; }
};

TEST_F(GridDialogTest, KeysReachEverythingInOrder) {
    const auto columns = std::ssize(grid().columns);
    // Asks for the focus widget at each key, so that a key after Tab goes to the box that Tab has
    // reached.
    const auto press = [](QWidget& dialog, Qt::Key key) {
        QTest::keyClick(dialog.focusWidget(), key);
    };
    // Right raises the number of columns by one, and Tab must then lead to the bar for the rows.
    const auto moveOn = [&](QWidget& dialog) {
        find<QWidget>(dialog, "HScrollCols").setFocus();
        press(dialog, Qt::Key_Right);
        press(dialog, Qt::Key_Tab);
        EXPECT_EQ(dialog.focusWidget()->objectName(), "HScrollRows");
    };
    open([&](QWidget& dialog) {
        moveOn(dialog);
        // Return on the focused Cancel button closes the dialog and must drop the added column.
        find<QWidget>(dialog, "CommandCancel").setFocus();
        press(dialog, Qt::Key_Return);
        EXPECT_FALSE(dialog.isVisible());
    });
    EXPECT_EQ(std::ssize(grid().columns), columns);
    open([&](QWidget& dialog) {
        moveOn(dialog);
        // The focus is still on the bar for the rows here, so Return has to work as OK from there
        // and keep the added column.
        press(dialog, Qt::Key_Return);
        EXPECT_FALSE(dialog.isVisible());
    });
    EXPECT_EQ(std::ssize(grid().columns), columns + 1);
}

TEST_F(GridDialogTest, AColumnKeepsItsKindWhileOthersAreShown) {
    open([&](QWidget& dialog) {
        showColumns(dialog);
        // One box serves the columns in turn, so the same reference is read again after each move
        // of HScrollColNo.
        const auto& kind = find<QComboBox>(dialog, "cmbFormat");
        choose(dialog, "cmbFormat", "文字型");
        find<QSpinBox>(dialog, "txtTextCols").setValue(3);
        move(dialog, "HScrollColNo", 2);
        EXPECT_EQ(kind.currentText(), "数値型");
        move(dialog, "HScrollColNo", 1);
        EXPECT_EQ(kind.currentText(), "文字型");
    });
}

TEST_F(GridDialogTest, PagesTurnByKeysFromAList) {
    open([&](QWidget& dialog) {
        dialog.activateWindow();
        // Focus changes need an active window. ASSERT_TRUE returns from this lambda alone, not
        // from the test around it.
        ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
        const auto& pages = find<QTabWidget>(dialog, "SSActiveTabs1");
        auto* const list = pages.currentWidget()->findChild<QComboBox*>();
        list->setFocus();
        QTest::keyClick(list, Qt::Key_Tab, Qt::ControlModifier);
        EXPECT_EQ(pages.currentIndex(), 1);
        // The list is now on a hidden page, so the key goes to whatever has the focus on the new
        // one.
        QTest::keyClick(dialog.focusWidget(), Qt::Key_Backtab,
                        Qt::ControlModifier | Qt::ShiftModifier);
        EXPECT_EQ(pages.currentIndex(), 0);
    });
}

TEST_F(GridDialogTest, PrintsWhatWasSetUp) {
    open([&](QWidget& dialog) {
        move(dialog, "HScrollCols", 4);
        choose(dialog, "ListLineType(0)", "実線(0.1mm)");
        showColumns(dialog);
        move(dialog, "HScrollColNo", 2);
        choose(dialog, "cmbFormat", "数値型");
        find<QSpinBox>(dialog, "txtSeisu").setValue(4);
        find<QSpinBox>(dialog, "txtShosu").setValue(2);
        click(dialog, "chkComma");
        click(dialog, "chkZeroHide");
        // Columns 1 and 3 are left as they came, so their 12 and 34 should print unchanged.
        move(dialog, "HScrollColNo", 4);
        choose(dialog, "cmbFormat", "日付型");
        click(dialog, "chkFormatDate");
        choose(dialog, "cmbDate", "08/31");
        click(dialog, "CommandOk");
        EXPECT_FALSE(dialog.isVisible());
    });
    EXPECT_EQ(told(), "");
    ASSERT_EQ(grid().columns.size(), 4u);
    EXPECT_EQ(grid().lineType[0], 15);
    // Four integer digits with a comma give #,##0 and two decimals add .00, so 1234.5 prints as
    // 1,234.50.
    EXPECT_EQ(grid().columns[1].format, "#,##0.00");
    EXPECT_EQ(grid().columns[3].format, "MM/DD");
    EXPECT_EQ(grid().columns[3].width, 1000);

    // Commas part the cells of the row, so 1234.5 is passed without a comma of its own and the
    // mask has to add it.
    print(at("grid.pdf"),
          [](int job) { EXPECT_EQ(oxSetFieldGrid(job, "G", 1, "12,1234.5,34,2024/02/29"), 0); });
    // tr turns each run of blanks, line ends and form feeds into one blank. The gaps between
    // columns then no longer matter, and the end of the page leaves the blank that closes the
    // expected text.
    const std::string text = ox::SymbolPicture::outputOf(
        "pdftotext -layout " + at("grid.pdf").toStdString() + " - | tr -s ' \\n\\f' ' '");
    EXPECT_EQ(text, "12 1,234.50 34 02/29 ");
}

TEST_F(GridDialogTest, ColumnsShareTheFrame) {
    open([&](QWidget& dialog) {
        showColumns(dialog);
        // The frame is 6000 wide, so 5999 is the most the first column can take: it leaves 1 for
        // the second.
        move(dialog, "HScrollColWidth", 5999);
        EXPECT_EQ(find<QScrollBar>(dialog, "HScrollColWidth").value(), 5999);
        move(dialog, "HScrollColWidth", 6000);  // would leave nothing
        EXPECT_EQ(find<QScrollBar>(dialog, "HScrollColWidth").value(), 5999);
        move(dialog, "HScrollColNo", 2);
        // The second column gets what the first leaves, so its width is not for the user to set.
        EXPECT_FALSE(find<QScrollBar>(dialog, "HScrollColWidth").isEnabled());
        click(dialog, "CommandUpdate");
        EXPECT_EQ(grid().columns[1].width, 1);
        // Columns now divide the frame's height of 1000 in place of its width, and the uneven 5999
        // and 1 give way to 500 each.
        click(dialog, "chkVertical");
        click(dialog, "CommandOk");
    });
    EXPECT_EQ(grid().columns[0].width, 500);
    EXPECT_EQ(grid().columns[1].width, 500);
}

TEST_F(GridDialogTest, SolidRulesAreChosenAnew) {
    using Lines = std::array<int, 3>;
    open([&](QWidget& dialog) {
        choose(dialog, "ListLineType(1)", "破線");
        click(dialog, "chk3D");
        click(dialog, "CommandUpdate");
        // Turning chk3D on has dropped the broken line chosen just before, and nothing takes its
        // place until a list is used.
        EXPECT_EQ(grid().lineType, (Lines{0, 0, 0}));
        EXPECT_EQ(grid().lineMode, 2);
        choose(dialog, "ListLineType3D", "約1.9mm");
        choose(dialog, "ListLineType(2)", "あり");
        click(dialog, "CommandUpdate");
        // The 3D list fills the first entry with 3 and ListLineType(2) the third with 1.
        EXPECT_EQ(grid().lineType, (Lines{3, 0, 1}));
        click(dialog, "chk3D");
        choose(dialog, "ListLineType(1)", "破線");
        click(dialog, "CommandOk");
    });
    // Turning chk3D off drops the 3 and the 1 as well, so the line chosen afterwards stands alone.
    EXPECT_EQ(grid().lineType, (Lines{0, 11, 0}));
    EXPECT_EQ(grid().lineMode, 0);
}

TEST_F(GridDialogTest, AMaskAndItsBoxesFollowEachOther) {
    open([&](QWidget& dialog) {
        showColumns(dialog);
        auto& mask = find<QPlainTextEdit>(dialog, "TextGridFormat");
        auto& digits = find<QSpinBox>(dialog, "txtSeisu");
        // End puts the cursor behind the mask, so that Backspace takes its last character.
        QTest::keyClick(&mask, Qt::Key_End);
        QTest::keyClick(&mask, Qt::Key_Backspace);
        EXPECT_EQ(mask.toPlainText(), "##");
        EXPECT_EQ(digits.value(), 2);

        choose(dialog, "cmbFormat", "文字型");
        auto& columns = find<QSpinBox>(dialog, "txtTextCols");
        columns.setValue(25);
        columns.selectAll();
        QTest::keyClick(&columns, Qt::Key_Delete);
        EXPECT_EQ(columns.text(), "");
        EXPECT_EQ(mask.toPlainText(), "");
        // One step up from the emptied box counts as one column, hence a single &, and the earlier
        // 25 does not come back.
        columns.stepUp();
        EXPECT_EQ(mask.toPlainText(), "&");
        move(dialog, "HScrollColNo", 2);
        find<QTabWidget>(dialog, "SSActiveTabs1").setCurrentIndex(0);
        showColumns(dialog);
        // Leaving the page and returning to it starts at column 1 again, although column 2 was on
        // show.
        EXPECT_EQ(find<QScrollBar>(dialog, "HScrollColNo").value(), 1);
    });
}

// Old forms have such masks.
TEST_F(GridDialogTest, AMaskOutsideTheRulesCanBeChanged) {
    // A copy is changed and put back through edit(), so the dialog opens on a mask that its own
    // boxes did not make.
    ObjectRecord old = document->record();
    old.grid.columns[0].format = "000-0000";
    document->edit([&](std::int32_t form, bool) { return changeObject(form, old); });
    questions.answers = {Questions::Answer::kNo};  // not to be corrected
    open([&](QWidget& dialog) {
        showColumns(dialog);
        auto& mask = find<QPlainTextEdit>(dialog, "TextGridFormat");
        QTest::keyClick(&mask, Qt::Key_End);
        QTest::keyClicks(&mask, "0");
        click(dialog, "CommandOk");
    });
    EXPECT_EQ(grid().columns[0].format, "000-00000");
}

TEST_F(GridDialogTest, EachColumnNeedsAMask) {
    open([&](QWidget& dialog) {
        showColumns(dialog);
        move(dialog, "HScrollColNo", 2);
        choose(dialog, "cmbFormat", "日付型");
        // Column 2 is left with a kind but no mask, and column 1 is on show when OK is clicked.
        // The check must therefore look beyond the visible column, and it brings the faulty one
        // back into view.
        move(dialog, "HScrollColNo", 1);
        click(dialog, "CommandOk");
        EXPECT_TRUE(dialog.isVisible());
        EXPECT_EQ(find<QScrollBar>(dialog, "HScrollColNo").value(), 2);
    });
    EXPECT_EQ(told(), "2列目の編集子を設定して下さい。");
}

}  // namespace
}  // namespace designer
