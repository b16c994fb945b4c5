#include "designer/properties/object_dialogs.h"

#include "designer-engine/test_form.h"
#include "designer/document/property_apply.h"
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
};

TEST_F(ObjectDialogs, OkWithoutAChangeChangesNothing) {
    ObjectRecord record;
    record.width = 4000;
    record.height = 2000;
    const struct {
        ObjectKind kind;
        void (*show)(Document&, QWidget*);
    } dialogs[] = {{ObjectKind::kBarcode, showBarcodeDialog},
                   {ObjectKind::kImage, showImageDialog},
                   {ObjectKind::kBox, showFillDialog},
                   {ObjectKind::kBox, showEffectsDialog},
                   {ObjectKind::kSelectButton, showSelectButtonDialog},
                   {ObjectKind::kGrid, showGridDialog},
                   {ObjectKind::kGraph, showGraphDialog}};
    FileInfo info = document->fileInfo();
    info.highSpeedPrint = false;
    document->setFileInfo(info);
    for (const auto& [kind, show] : dialogs) {
        SCOPED_TRACE(static_cast<int>(kind));
        beginNewObject(record, kind, "F1");
        put(record);
        const std::string before = page();
        open([&, show = show] { show(*document, nullptr); },
             [](QWidget& dialog) { click(dialog, "CommandOk"); });
        EXPECT_EQ(page(), before);
        EXPECT_EQ(told(), "");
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
