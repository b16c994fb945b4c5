/*
 * Drives the fill dialog through its widgets and checks what reaches the record of the object. The
 * fixture puts a box into the document, and fill() opens the dialog, clicks the named widgets and
 * presses OK. Later cases build on what earlier ones stored, so their order matters within a test.
 * Covered are the choice between kinds, the two ways to count texture shifts, and storing to
 * several objects at once.
 */
#include "designer/properties/fill_dialog.h"

#include <QScrollBar>

#include "designer-engine/selection.h"
#include "designer-engine/test_form.h"
#include "designer/document/property_apply.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"

namespace designer {
namespace {

class FillDialogTest : public DialogTest {
  protected:
    FillDialogTest() {
        FileInfo info = document->fileInfo();
        // With high speed printing the gradients, textures and custom brushes would be disabled
        // and could not be clicked.
        info.highSpeedPrint = false;
        document->setFileInfo(info);
        put(ObjectKind::kBox, 0x111111);
    }
    void put(ObjectKind kind, int colour) {
        ObjectRecord record;
        record.width = record.height = 3000;
        beginNewObject(record, kind, "G");
        record.look.foreColour = colour;
        document->edit([&](std::int32_t form, bool) { return putObject(form, record); });
    }
    // Clicks and closes with OK.
    void fill(std::initializer_list<const char*> clicks,
              const std::function<void(QWidget&)>& more = {}) {
        open([&] { showFillDialog(*document, nullptr); },
             [&](QWidget& dialog) {
                 for (const char* name : clicks) click(dialog, name);
                 if (more) more(dialog);
                 click(dialog, "CommandOk");
             });
    }
    const Look& look() const { return document->record().look; }
};

// The cases run on the same box, one after the other. The third starts with variant 4 from the
// second and must fall back to 1. In the fourth, variant 3 is given up with its gradient. The last
// keeps the 308 of the fifth, as the check box drops the brush clicked before it.
TEST_F(FillDialogTest, TheKindTouchedLastCounts) {
    const struct {
        std::initializer_list<const char*> clicks;
        int fill, variant;
    } cases[] = {{{"btnPattern2(10)"}, 211, 1},
                 {{"optGrdType(1)", "pictGrdVar(3)"}, 102, 4},
                 {{"optGrdType(6)"}, 107, 1},  // which has no fourth variant
                 {{"optGrdType(1)", "pictGrdVar(2)", "btnPattern(3)"}, 3, 1},
                 {{"btnPattern(4)", "ListView1(7)"}, 308, 1},
                 {{"btnPattern(4)", "chkImage"}, 308, 1}};
    for (const auto& c : cases) {
        fill(c.clicks);
        EXPECT_EQ(look().fillPattern, c.fill);
        EXPECT_EQ(look().effects.gradVariant, c.variant) << c.fill;
    }
}

// The same slider positions, -50, 0 and 50, are stored as 0, 50 and 100 in an object, but
// unchanged in the wall of a graph. The floor must stay at its defaults, as only the wall was
// edited.
TEST_F(FillDialogTest, TexturesOfObjectsAndGraphsCountTheirShiftsDifferently) {
    const auto shift = [](QWidget& dialog) {
        find<QScrollBar>(dialog, "scrTex(0)").setValue(-50);
        find<QScrollBar>(dialog, "scrTex(2)").setValue(50);
    };
    fill({"ListView1(39)"}, shift);
    EXPECT_EQ(look().fillPattern, 340);
    EXPECT_EQ(look().effects.texHue, 0);
    EXPECT_EQ(look().effects.texLightness, 50);
    EXPECT_EQ(look().effects.texSaturation, 100);

    put(ObjectKind::kGraph, 0);
    open([&] { showGraphDialog(*document, nullptr); },
         [&](QWidget& dialog) {
             open([&] { click(dialog, "btn3DColor(0)"); },
                  [&](QWidget& fills) {
                      click(fills, "ListView1(39)");
                      shift(fills);
                      click(fills, "CommandOk");
                  });
             click(dialog, "CommandOk");
         });
    const GraphFill& wall = document->record().graph.wall;
    EXPECT_EQ(wall.fill, 340);
    EXPECT_EQ(wall.hue, -50);
    EXPECT_EQ(wall.saturation, 50);
    EXPECT_EQ(document->record().graph.floor, GraphFill());
}

TEST_F(FillDialogTest, SeveralObjectsTakeOnlyWhatWasTouched) {
    put(ObjectKind::kBox, 0x222222);
    selectAll();
    fill({"btnPattern(8)"});
    const auto form = ox::findDocument(document->handle());
    int colour = 0;
    for (const ox::DrawListEntry& entry : form->form.section().drawList()) {
        document->select([&](std::int32_t) {
            ox::selectOnly(*form, {static_cast<ox::RecordKind>(entry.obj), entry.nptr});
            return 0;
        });
        EXPECT_EQ(look().fillPattern, 8);
        // The boxes come in the order in which they were put, so the expected colour grows by
        // 0x111111 each time: 0x111111, then 0x222222. The check after the loop proves that both
        // were visited.
        EXPECT_EQ(look().foreColour, colour += 0x111111);
    }
    EXPECT_EQ(colour, 0x222222);
}

}  // namespace
}  // namespace designer
