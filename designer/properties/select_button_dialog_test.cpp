/*
 * Checks the select button dialog by clicking its boxes by name while it is open. draw() leaves a
 * new button in the document's record with nothing selected, the state in which the dialog makes
 * an object; open() runs the given steps inside the dialog.
 */
#include <QComboBox>
#include <QSpinBox>

#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"

namespace designer {
namespace {

class SelectButtonDialogTest : public DialogTest {
  protected:
    // The frame of a new button was drawn.
    void draw(const QString& name) {
        document->unselect();
        ObjectRecord& record = document->record();
        record.width = record.height = 800;
        beginNewObject(record, ObjectKind::kSelectButton, name);
    }
    void open(const std::function<void(QWidget&)>& act) {
        DialogTest::open([&] { showSelectButtonDialog(*document, nullptr); }, act);
    }
    const SelectButton& button() const { return document->record().button; }
};

TEST_F(SelectButtonDialogTest, ANewButtonExistsFromTheFirstOk) {
    draw("CHECK1");
    open([](QWidget&) {});  // given up
    EXPECT_TRUE(fieldList(document->handle()).isEmpty());
    open([&](QWidget& dialog) {
        // Option 7 is style 17, the first that needs a line width; none is chosen yet, so OK only
        // brings the message.
        click(dialog, "optStyle(7)");
        click(dialog, "CommandOk");
        EXPECT_EQ(told(), "線の幅を選択して下さい。");
        auto& width = find<QComboBox>(dialog, "cmbLwidth");
        Q_EMIT width.activated(2);
        click(dialog, "chkOptionType");
        // 適用 makes the button, and OK after the next click only changes it, so a single field is
        // left.
        click(dialog, "CommandUpdate");
        click(dialog, "optSize(4)");
        click(dialog, "CommandOk");
    });
    EXPECT_EQ(fieldList(document->handle()).size(), 1);
    EXPECT_EQ(document->selection().count, 1);
    EXPECT_EQ(button(), (SelectButton{12, 12, 17, 15, 13, 1}));
}

TEST_F(SelectButtonDialogTest, TheFirstOfAGroupHasTheLimit) {
    draw("CHECK_1");
    open([&](QWidget& dialog) {
        auto& limit = find<QSpinBox>(dialog, "spinSelMax");
        EXPECT_FALSE(limit.isEnabled());
        click(dialog, "chkOptionType");
        EXPECT_EQ(limit.value(), 1);
        // Stepping down stops at 1, as 0 would mean no limit; two steps up give 3.
        limit.stepDown();
        EXPECT_EQ(limit.value(), 1);
        limit.stepBy(2);
        click(dialog, "CommandOk");
    });
    EXPECT_EQ(button().selectLimit, 3);
}

}  // namespace
}  // namespace designer
