/*
 * Goes through the effects dialog in one sitting and checks that shadow, fade-out and soft edge
 * switch each other off, while the slant of a shadow that is off is kept. The document is compared
 * only after CommandUpdate or CommandOk, since the dialog changes its own copy until then.
 */
#include <QCheckBox>
#include <QScrollBar>

#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"

namespace designer {
namespace {

TEST_F(DialogTest, EffectsExcludeEachOther) {
    // With high-speed printing the dialog disables its settings, and the clicks would have no
    // effect.
    FileInfo info = document->fileInfo();
    info.highSpeedPrint = false;
    document->setFileInfo(info);
    addBox(1000);
    const ExtendedDrawAttributes& effects = document->record().look.effects;
    open([&] { showEffectsDialog(*document, nullptr); },
         [&](QWidget& dialog) {
             auto& slant = find<QScrollBar>(dialog, "HScrollEscapement");
             click(dialog, "chkShadow");
             click(dialog, "rbnShadowType(0)");
             EXPECT_FALSE(slant.isEnabled());
             // Option 4 is shadow type 5, the first slanted one.
             click(dialog, "rbnShadowType(4)");
             EXPECT_TRUE(slant.isEnabled());
             slant.setValue(70);
             click(dialog, "CommandUpdate");
             EXPECT_EQ(effects.shadowOn, 1);
             EXPECT_EQ(effects.shadowType, 5);

             click(dialog, "chkFadeout");
             EXPECT_FALSE(find<QCheckBox>(dialog, "chkShadow").isChecked());
             click(dialog, "CommandUpdate");
             // No direction was chosen yet, so it is the first. Option 2 below then gives 21 + 2 =
             // 23.
             EXPECT_EQ(effects.effectKind, 21);
             click(dialog, "rbn3D(2)");
             click(dialog, "CommandUpdate");
             EXPECT_EQ(effects.shadowOn, 0);
             EXPECT_EQ(effects.shadowSlant, 70);  // for the next time
             EXPECT_EQ(effects.effectKind, 23);

             click(dialog, "chkSoftedge");
             EXPECT_FALSE(find<QCheckBox>(dialog, "chkFadeout").isChecked());
             click(dialog, "CommandOk");
         });
    EXPECT_EQ(effects.effectOn, 1);
    EXPECT_EQ(effects.effectKind, 25);
}

}  // namespace
}  // namespace designer
