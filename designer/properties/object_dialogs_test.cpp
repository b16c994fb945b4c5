#include "designer/properties/object_dialogs.h"

#include "designer-engine/selection.h"
#include "designer-engine/test_form.h"
#include "designer/document/property_apply.h"
#include "designer/document/test_records.h"
#include "designer/properties/panel_rows.h"
#include "designer/properties/test_dialogs.h"

namespace designer {
namespace {

class ObjectDialogs : public DialogTest {
  protected:
    void put(const ObjectRecord& record) {
        ASSERT_EQ(document->edit([&](std::int32_t form, bool) { return putObject(form, record); }),
                  0);
    }
    std::string page() const {
        return ox::recordBytes(ox::findDocument(document->handle())->form.section());
    }
    // Opens the dialog of the selected object and presses OK.
    void expectNoChange(void (*show)(Document&, QWidget*)) {
        const std::string before = page();
        open([&] { show(*document, nullptr); },
             [](QWidget& dialog) { click(dialog, "CommandOk"); });
        EXPECT_EQ(page(), before);
        EXPECT_EQ(told(), "");
        EXPECT_FALSE(document->isModified());
    }
    // In all dialogs that the panel offers for it.
    void expectNoChange() {
        expectNoChange([](Document& open, QWidget* parent) { showObjectDialog(open, parent); });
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
          ObjectKind::kBarcode, ObjectKind::kImage}) {
        SCOPED_TRACE(static_cast<int>(kind));
        document->newForm(FormKind::kFixed);
        ObjectRecord record = oddRecord(kind);
        record.field.mask = "!@@@ ";
        if (kind == ObjectKind::kPolygon)
            for (int i = 0; i < 3; ++i)
                blyPushPolygonPoint(document->handle(), 100 * i, 70 * i * i, i + 1, 1, 1);
        put(record);
        FileInfo info = document->fileInfo();
        info.highSpeedPrint = false;  // which disables effects
        document->setFileInfo(info);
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
            document->select([&](std::int32_t) {
                ox::selectOnly(*form, {static_cast<ox::ObjectKind>(entry.obj), entry.nptr});
                return 0;
            });
            const ObjectKind kind = document->record().kind;
            if (kind == ObjectKind::kGrid || kind == ObjectKind::kGraph) continue;
            SCOPED_TRACE(entry.nptr);
            expectNoChange();
            ++opened;
        }
        EXPECT_GT(opened, 0);
    }
}

TEST_F(ObjectDialogs, APickedColourIsTheObjects) {
    addBox(100);
    document->settings().set(keys::kColorPalette, "8", 0x123456);
    open([&] { showColourDialog(*document, nullptr, ColourOf::kFore); },
         [](QWidget& dialog) { click(dialog, "btnColor(6)"); });
    EXPECT_EQ(document->record().look.foreColor, 0x123456);
    open([&] { showColourDialog(*document, nullptr, ColourOf::kBack); },
         [](QWidget& dialog) { click(dialog, "btnColor(14)"); });
    EXPECT_EQ(document->record().look.foreColor, 0x123456);
    EXPECT_EQ(document->record().look.backColor, 0xF0CAA6);
}

TEST_F(ObjectDialogs, AlignsWhatIsOfOneKind) {
    addBox(100);
    addBox(900);
    selectAll();
    open([&] { showAlignDialog(*document, nullptr); },
         [](QWidget& dialog) {
             click(dialog, "CommandOk");
             click(dialog, "OptionObject(15)");
             click(dialog, "CommandOk");
             click(dialog, "OptionProperty(50)");
             click(dialog, "CommandOk");
             EXPECT_TRUE(dialog.isVisible());
         });
    EXPECT_EQ(told(), "オブジェクトの種類を選択して下さい。\nプロパティを選択して下さい。");
    EXPECT_EQ(document->record().width, 2000);
}

}  // namespace
}  // namespace designer
