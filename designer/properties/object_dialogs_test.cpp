/*
 * Opens the dialogs on new or sample forms, works their controls by name and then looks at the
 * document. The tests whose names begin with Ok check that pressing OK alone leaves the form as it
 * was, comparing a key of its records from before and after. The other two check that picked
 * colours reach the right property and that aligning asks for what is missing.
 */
#include "designer/properties/object_dialogs.h"

#include <QColorDialog>

#include "designer-engine/selection.h"
#include "designer-engine/test_form.h"
#include "designer/document/property_apply.h"
#include "designer/document/test_records.h"
#include "designer/properties/panel_rows.h"
#include "designer/properties/test_dialogs.h"

namespace designer {
namespace {

// One expectNoChange tries a given dialog; the other calls it for the dialogs that belong to the
// selected object.
class ObjectDialogs : public DialogTest {
  protected:
    // ASSERT_EQ leaves the function it stands in, so this one has to return void, and a failure
    // ends put but not the test that called it.
    void put(const ObjectRecord& record) {
        ASSERT_EQ(document->edit([&](std::int32_t form, bool) { return putObject(form, record); }),
                  0);
    }
    // Computed from the records behind the handle, not from what the dialogs or the document
    // object show.
    platform::ContentKey page() const {
        return ox::recordsKey(ox::findDocument(document->handle())->form.section());
    }
    // Opens the dialog of the selected object and presses OK.
    void expectNoChange(void (*show)(Document&, QWidget*)) {
        // Taken before the dialog opens, to be compared once it has closed.
        const platform::ContentKey before = page();
        open([&] { show(*document, nullptr); },
             [](QWidget& dialog) { click(dialog, "CommandOk"); });
        EXPECT_EQ(page(), before);
        EXPECT_EQ(told(), "");
        // Holds only when the form was saved or opened just before, as the callers do with saveAs
        // and openForm.
        EXPECT_FALSE(document->isModified());
    }
    // In all dialogs that the panel offers for it.
    void expectNoChange() {
        // showObjectDialog has a third parameter, and its default value is not part of the
        // function's type. The lambda gives it the signature that the other overload takes.
        expectNoChange([](Document& open, QWidget* parent) { showObjectDialog(open, parent); });
        // Follows the rows of the panel, so a line, which has no fill row, is not tried with the
        // fill dialog.
        for (const PanelRow row : panelRows(document->record().kind, FormKind::kFixed)) {
            if (row == PanelRow::kFill) expectNoChange(showFillDialog);
            if (row == PanelRow::kEffects) expectNoChange(showEffectsDialog);
        }
    }
};

TEST_F(ObjectDialogs, OkWithoutAChangeChangesNothing) {
    for (const ObjectKind kind :
         {ObjectKind::kLine, ObjectKind::kBox, ObjectKind::kCircle, ObjectKind::kArc,
          ObjectKind::kPolygon, ObjectKind::kText, ObjectKind::kField, ObjectKind::kSelectButton,
          ObjectKind::kBarcode, ObjectKind::kImage, ObjectKind::kGraph, ObjectKind::kGrid}) {
        SCOPED_TRACE(static_cast<int>(kind));
        // A fresh form for each kind, so that selectAll below finds just the object under test.
        document->newForm(FormKind::kFixed);
        ObjectRecord record = oddRecord(kind);
        // The blank at the end is there to be lost if a dialog trims the mask.
        record.field.mask = "!@@@ ";
        // The points are pushed before the record is put: (0, 0), (100, 70) and (200, 280), which
        // do not lie on one line.
        if (kind == ObjectKind::kPolygon)
            for (int i = 0; i < 3; ++i)
                blyPushPolygonPoint(document->handle(), 100 * i, 70 * i * i, i + 1, 1, 1);
        put(record);
        FileInfo info = document->fileInfo();
        info.highSpeedPrint = false;  // which disables effects
        document->setFileInfo(info);
        // Saving clears the modified state left by building the form, which expectNoChange relies
        // on.
        ASSERT_TRUE(document->saveAs(at("form.oxf")));
        selectAll();
        expectNoChange();
    }
}

TEST_F(ObjectDialogs, OkKeepsEveryObjectOfAForm) {
    for (const char* name : {"samples/forms/invoice.oxf", "samples/forms/labels.oxf"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(document->openForm(name)) << told();
        const auto form = ox::findDocument(document->handle());
        int opened = 0;
        for (const ox::DrawListEntry& entry : form->form.section().drawList()) {
            // Makes this entry the whole selection, so the dialogs show one object at a time.
            document->select([&](std::int32_t) {
                ox::selectOnly(*form, {static_cast<ox::RecordKind>(entry.obj), entry.nptr});
                return 0;
            });
            SCOPED_TRACE(entry.nptr);
            expectNoChange();
            ++opened;
        }
        // With an empty draw list the loop would pass without having tried a dialog.
        EXPECT_GT(opened, 0);
    }
}

// What old designers wrote, and values that no control can show.
TEST_F(ObjectDialogs, OkKeepsOddSettings) {
    // The two loops have to run equally often, since both add one piece of text per column.
    QByteArray manyColumns = "G\t60\t120\t";
    for (int i = 0; i < 60; ++i) manyColumns += "##0.0#\t50\t1\t0\t0\t";
    manyColumns += "25\t0\t0\t select *\t0\t0\t";
    for (int i = 0; i < 60; ++i) manyColumns += "\t0777\t105\t100\t0\t0\t2\t128\t\t1\t";
    // kind decides which function stores the text: 9 goes to the grid's, the others to the common
    // one. fixed is not used for the grid.
    const struct {
        const char* name;
        int kind;
        int fixed;
        QByteArray text;
    } objects[] = {
        {"no widths", 11, 0, "B\t3\t0\t20\t30\t75\t0\t0\t30\t75\t0\t0\t0\t0\tselect\t"},
        {"fixed, with a name", 11, 1, "B\t1\t0\t900\t5\t5\t5\t5\t5\t5\t5\t5\t0\t2\t 49 \t"},
        {"old QR", 11, 0, "B\t10\t3\t77\t8\t100\t\t"},
        {"short", 11, 0, "B\t13"},
        {"any resolution", 12, 1, "\t0\t5\tnone.bmp"},
        {"old layout", 13, 0,
         "G\t9\t0\t5\t0\t5\t0\t99\t100\t1000\t300\t0\tx\t1\tA\t2\t1\t2\t0\t0\t0\t0\tquery\t"},
        {"scatter", 13, 1,
         "\t6\t0\t5\t0\t5\t0\t5\t100\t1000\t300\t0\tx\t1\t9\t1\t0\tu\t4\t0\t1\t1234.5\t07\t"},
        {"60 columns", 9, 0, manyColumns}};
    for (const auto& object : objects) {
        SCOPED_TRACE(object.name);
        document->newForm(FormKind::kFixed);
        // The length in bytes, without the closing zero; it has to match the text passed along
        // with it.
        const auto length = static_cast<int>(object.text.size());
        ASSERT_EQ(document->edit([&](std::int32_t form, bool) {
            return object.kind == 9 ? blyGridPutInfo(form, 100, 100, 40000, 900, length, 1, 128, 0,
                                                     0, -1, 105, 100, 0, 0, object.text)
                                    : blyBigPutInfo(form, 100, 100, 3000, 900, object.fixed,
                                                    object.kind, length, 1, object.text);
        }),
                  0);
        ASSERT_TRUE(document->saveAs(at("form.oxf")));
        selectAll();
        expectNoChange();
    }
}

TEST_F(ObjectDialogs, APickedColourIsTheObjects) {
    addBox(100);
    // Stored before the dialog opens; the button with index 6 is expected to offer it.
    document->settings().set(keys::kColorPalette, "8", 0x123456);
    open([&] { showColourDialog(*document, nullptr, ColourOf::kFore); },
         [](QWidget& dialog) { click(dialog, "btnColor(6)"); });
    EXPECT_EQ(document->record().look.foreColour, 0x123456);
    open([&] { showColourDialog(*document, nullptr, ColourOf::kBack); },
         [](QWidget& dialog) { click(dialog, "btnColor(14)"); });
    // Picking a back colour must leave the fore colour of the first round alone.
    EXPECT_EQ(document->record().look.foreColour, 0x123456);
    EXPECT_EQ(document->record().look.backColour, 0xF0CAA6);

    // One of the user's own, made with the right button and there the next time.
    for (const bool isMade : {false, true})
        open(
            [&] {
                showColourDialog(*document, nullptr, isMade ? ColourOf::kBack : ColourOf::kFore);
            },
            [&](QWidget& dialog) {
                auto& own = find<QWidget>(dialog, "btnVarColor(3)");
                // In the first round a right click opens the colour dialog on top of this one, and
                // the left click below then picks the new colour. The second round only clicks
                // left, so it passes only if the colour was remembered between the dialogs.
                if (!isMade)
                    open([&] { QTest::mouseClick(&own, Qt::RightButton); },
                         [](QWidget& colours) {
                             auto& colour = dynamic_cast<QColorDialog&>(colours);
                             colour.setCurrentColor(QColor(1, 2, 3));
                             colour.accept();
                         });
                QTest::mouseClick(&own, Qt::LeftButton);
            });
    // Red is in the lowest byte: red 1, green 2 and blue 3 give 0x030201.
    EXPECT_EQ(document->record().look.foreColour, 0x030201);
    EXPECT_EQ(document->record().look.backColour, 0x030201);
}

TEST_F(ObjectDialogs, AlignsWhatIsOfOneKind) {
    addBox(100);
    addBox(900);
    selectAll();
    open([&] { showAlignDialog(*document, nullptr); },
         [](QWidget& dialog) {
             // OK is pressed three times. The first lacks a kind of object, the second a property,
             // and the third has both.
             click(dialog, "CommandOk");
             click(dialog, "OptionObject(3)");
             click(dialog, "CommandOk");
             click(dialog, "OptionProperty(0)");
             click(dialog, "CommandOk");
             // Neither a refused nor an accepted OK closes this dialog.
             EXPECT_TRUE(dialog.isVisible());
         });
    // Both messages in the order in which they came; the last OK adds none.
    EXPECT_EQ(told(), "オブジェクトの種類を選択して下さい。\nプロパティを選択して下さい。");
    EXPECT_EQ(document->record().width, 2000);
}

}  // namespace
}  // namespace designer
