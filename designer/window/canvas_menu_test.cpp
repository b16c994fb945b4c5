// The menu of the right mouse button, chosen from with the mouse.
#include "designer/window/canvas_menu.h"

#include "designer/canvas/new_object.h"
#include "designer/canvas/test_pane.h"
#include "designer/window/test_window.h"

namespace designer {
namespace {

// Opens the menu by a right click at `mouse` and acts on it while it is open, because exec() does
// not return before it closes. choose() builds on open(), and opened() wraps choose() in a second
// wait, for the dialog.
class CanvasMenu : public TestWindow {
  protected:
    void open(const std::function<void(QMenu&)>& act) {
        DialogTest::open(
            [&] {
                FormCanvas& canvas = canvasOf(*window);
                QTest::mouseClick(&canvas, Qt::RightButton, {}, placeOn(canvas, mouse));
            },
            [&](QWidget& menu) { act(dynamic_cast<QMenu&>(menu)); },
            QApplication::activePopupWidget);
    }
    // An entry by its name or, where several share one, by what it says.
    void choose(const QString& entry) {
        open([&](QMenu& menu) {
            for (QAction* const action : menu.actions())
                if (action->objectName() == entry || action->text() == entry)
                    return press(menu, *action);
            // Reached only if no entry matched, as a match leaves the function after the first
            // press.
            ADD_FAILURE() << entry.toStdString();
        });
    }
    // The dialog that an entry opens, by its help.
    std::string opened(const char* entry) {
        QString page;
        // The dialog appears while choose() is still at work, so choose() has to be the action of
        // the outer open().
        DialogTest::open([&] { choose(entry); }, [&](QWidget& dialog) { page = helpOf(dialog); });
        return page.toStdString();
    }
    QPoint mouse{2500, 1500};  // on the form
};

TEST_F(CanvasMenu, EditsWhatIsSelected) {
    for (const int x : {1000, 1500, 2000}) addBox(x, 1000, true);
    struct Step {
        const char* entry;
        const char* objects;
    };
    // Each step starts from what the last one left; brackets mark what is selected. Pasting 1500
    // puts the copy at 1620, 120 further on. After the deletion nothing is selected, so the click
    // that opens the menu for the cut must itself pick 2000, whose copy then comes back at 2120.
    for (const auto& [entry, left] : {Step{"mnuToolNext", "1000 [1500] 2000"},
                                      {"mnuToolFoward", "1000 2000 [1500]"},
                                      {"mnuTookBack", "[1500] 1000 2000"},
                                      {"mnuToolCopy", "[1500] 1000 2000"},
                                      {"mnuToolPaste", "1500 1000 2000 [1620]"},
                                      {"mnuToolDelete", "1500 1000 2000"},
                                      {"mnuToolCut", "1500 1000"},
                                      {"mnuToolPaste", "1500 1000 [2120]"}}) {
        choose(entry);
        ASSERT_EQ(objects(), left) << entry;
    }
    selectAll();
    // A keyboard request enters through the pane instead of a click and must lead to the same
    // menu.
    QContextMenuEvent key(QContextMenuEvent::Keyboard, {}, {});
    DialogTest::open([&] { QApplication::sendEvent(&window->workspace().pane, &key); },
                     [](QWidget& menu) { EXPECT_EQ(menu.objectName(), "mnuToolMain"); },
                     QApplication::activePopupWidget);
    choose("mnuToolGroup");
    EXPECT_EQ(document->record().kind, ObjectKind::kGroup);
    choose("mnuToolUngroup");
    EXPECT_EQ(document->record().kind, ObjectKind::kSeveral);
    EXPECT_EQ(told(), "");
}

TEST_F(CanvasMenu, OffersAndOpensWhatTheObjectHas) {
    struct Case {
        ObjectKind kind;
        const char* entries;  // of its own
        const char* help;     // of its dialog
    };
    const char* const shape = "プロパティ 塗りつぶし効果 特殊効果";
    for (const auto& [kind, entries, help] :
         {Case{ObjectKind::kLine, "プロパティ 特殊効果", "図形のプロパティ"},
          {ObjectKind::kBox, shape, "図形のプロパティ"},
          {ObjectKind::kCircle, shape, "図形のプロパティ"},
          {ObjectKind::kArc, "プロパティ 塗りつぶし効果 特殊効果 弧 扇 弓", "図形のプロパティ"},
          {ObjectKind::kText, shape, "文字のプロパティ"},
          {ObjectKind::kField, shape, "テキストフィールド"},
          {ObjectKind::kSelectButton, "プロパティ", "セレクトボタン"},
          {ObjectKind::kImage, "プロパティ", "イメージ"},
          {ObjectKind::kBarcode, "プロパティ", "バーコード"},
          {ObjectKind::kGraph, "プロパティ", "グラフ"},
          {ObjectKind::kGrid, "プロパティ", "グリッドフィールド"}}) {
        SCOPED_TRACE(entries);
        auto object = drawnObject(*document, kind, {{1000, 1000}, {4000, 3000}});
        ASSERT_TRUE(object);
        object->words = "1";
        ASSERT_TRUE(makeObject(*document, *object)) << told();
        QStringList offered;
        open([&](QMenu& menu) {
            for (const QAction* const entry : menu.actions()) offered += entry->text();
        });
        // The entries before the separator are the same for these kinds, so only what follows it
        // is compared, order included.
        EXPECT_EQ(offered.mid(offered.indexOf("") + 1).join(' '), entries);
        EXPECT_EQ(opened("mnuToolProperty"), help);
        // Takes the object away again, so that the next kind does not share the form with it.
        document->undo();
    }
    addBox(1000);
    EXPECT_EQ(opened("mnuToolGrd"), "塗り潰し効果");
    EXPECT_EQ(opened("mnuToolShadow"), "特殊効果");
}

TEST_F(CanvasMenu, ChangesArcsAndPolygons) {
    // The arc begins at y 5000 and the click falls at 1500, so the entries must act on what is
    // selected and not on what is under the mouse.
    auto arc = drawnObject(*document, ObjectKind::kArc, {{1000, 5000}, {4000, 7000}});
    ASSERT_TRUE(arc && makeObject(*document, *arc)) << told();
    for (const auto& [kind, mode] : {std::pair{"弓", 3}, {"弧", 1}, {"扇", 2}}) {
        choose(kind);
        EXPECT_EQ(document->record().look.arcMode, mode);
    }
    ASSERT_TRUE(makePolygon(*document, {{1000, 1000}, {4000, 1000}, {4000, 3000}})) << told();
    const Look& polygon = document->record().look;
    // 0 comes first since both properties start as something else; the second round sets them to 1
    // again, so both directions are tried.
    for (const int on : {0, 1}) {
        choose("mnuPupPolyMode");
        EXPECT_EQ(polygon.polyMode, on);
        choose("mnuPupPolyClose");
        EXPECT_EQ(polygon.polyClose, on);
    }
    choose("mnuPupPolyCut");
    FormCanvas& canvas = canvasOf(*window);
    // (2500, 1000) is on the side from (1000, 1000) to (4000, 1000), so the cut adds a fourth
    // point to the three.
    QTest::mouseClick(&canvas, Qt::LeftButton, {}, placeOn(canvas, {2500, 1000}));
    EXPECT_EQ(document->record().pointCount, 4);
}

}  // namespace
}  // namespace designer
