// What users of the viewer do with the mouse: its menu, the wheel, dragging, lists to choose from.
#include <QComboBox>
#include <QFileDialog>
#include <QMenu>
#include <QPointer>
#include <QTest>
#include <QTimer>
#include <QWheelEvent>

#include "controls/viewer/test_viewer.h"
#include "platform/print_dialogs.h"
#include "tests/support/print_service.h"
#include "tests/support/window_click.h"

namespace ox::test {
namespace {

class ViewerCommands : public ViewerControl {
  protected:
    // As the desktop does it: Qt has more to do with the window after a press.
    static void clickRight(const QWidget& window) {
        // The events go to the window's handle and not to the widget, so Qt finds the widget under
        // the mouse and makes the request for a menu itself.
        for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const QPoint place(300, 300);
            // An event tells which buttons are down after it: the right one after the press, none
            // after the release.
            const auto held = type == QEvent::MouseButtonPress ? Qt::RightButton : Qt::NoButton;
            QMouseEvent event(type, place, window.mapToGlobal(place), Qt::RightButton, held, {});
            QCoreApplication::sendEvent(window.windowHandle(), &event);
        }
    }

    // A right click on the page, and a click on each of the words.
    static void choose(COxrvw101Ctrl& viewer, const QStringList& words) {
        // A menu may run an event loop of its own and keep clickRight() from returning, so a timer
        // started beforehand does the clicking. Each word is looked for in a menu of its own: for
        // "ｽｹｰﾙ" and "50%", the first click opens the submenu, which is then the active popup.
        int chosen = 0;
        const QWidget* last = nullptr;
        QTimer clicks;
        QObject::connect(&clicks, &QTimer::timeout, [&] {
            auto* const menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            if (!menu || menu == last || chosen == words.size()) return;
            // A menu is tried once, even if the word is not in it. The pointer is only compared
            // later, so it does no harm that the menu may be gone by then.
            last = menu;
            for (QAction* const action : menu->actions())
                if (action->text() == words[chosen]) {
                    // Counted before the click, because the click may run the whole command, with
                    // dialogs and further ticks of this timer, before it returns.
                    ++chosen;
                    QTest::mouseClick(menu, Qt::LeftButton, {},
                                      menu->actionGeometry(action).center());
                    // The next word belongs to another menu, and after the last one words[chosen]
                    // would be out of range.
                    break;
                }
        });
        clicks.start(1);
        QTest::mouseMove(&viewer);  // menus ask where the mouse was when they opened
        clickRight(viewer);
        EXPECT_TRUE(QTest::qWaitFor([&] { return chosen == words.size(); }));
    }

    // Of the sheet with its shadow, which stands on a red desk.
    static QSize sheetSize(COxrvw101Ctrl& viewer) {
        // Counts the pixels that are not red along row 300 and column 450. The desk must have been
        // made red and the viewer must be large enough to hold both lines. The strips left out at
        // the edges, 20 pixels on the right, do not count as sheet.
        const QImage shown = viewer.grab().toImage();
        const auto isSheet = [&](int x, int y) { return shown.pixelColor(x, y) != Qt::red; };
        QSize size;
        for (int x = 2; x < shown.width() - 20; ++x) size.rwidth() += isSheet(x, 300);
        for (int y = 2; y < shown.height() - 2; ++y) size.rheight() += isSheet(450, y);
        return size;
    }
};

TEST_F(ViewerCommands, TheMenuOpensPrintsAndScales) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setPopupMenu(1);
    // The lowest byte is red here, which is the colour sheetSize() takes for the desk.
    viewer.setOuterColor(0x0000FF);
    viewer.resize(900, 700);
    viewer.show();
    QTimer dialogs;
    // The file dialog is modal and holds up choose() until somebody answers it, so this timer has
    // to run before the menu is opened.
    QObject::connect(&dialogs, &QTimer::timeout, [&] {
        auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
        if (!dialog) return;
        // Stopped before the dialog is accepted, so no later tick can answer it again.
        dialogs.stop();
        // The name of a child in Qt's own file dialog; a native one would have no such widget to
        // fill in.
        dialog->findChild<QLineEdit*>("fileNameEdit")->setText(name("order.rdf"));
        // QFileDialog makes accept() protected, but it can be called through its base class and
        // still runs the override.
        static_cast<QDialog*>(dialog)->accept();
    });
    dialogs.start(1);
    choose(viewer, {"開く"});
    EXPECT_EQ(viewer.PageCount(), 1);
    constexpr int kShadow = 4, kWidth = 793, kHeight = 1122;
    EXPECT_NEAR(sheetSize(viewer).width(), kWidth + kShadow, 2);
    choose(viewer, {"ｽｹｰﾙ", "50%"});
    // Half of 793 is 396, and the shadow stays 4 wide at this scale: 400 in all.
    EXPECT_NEAR(sheetSize(viewer).width(), kWidth / 2 + kShadow, 2);
    EXPECT_NEAR(sheetSize(viewer).height(), kHeight / 2 + kShadow, 2);
    choose(viewer, {"ｽｹｰﾙ", "枠に合わせる"});
    // The sheet is to fill 660 of the 700 pixels. That is 58.8% of 1122, and as one percent is 11
    // pixels, rounding the scale can miss by that much.
    EXPECT_NEAR(sheetSize(viewer).height(), 700 - 40, kHeight / 100) << "in whole percent";

    // What is seen smaller is not printed so.
    platform::setPrintDialogHandler([](platform::PRINTDLG&) { return true; });
    choose(viewer, {"印刷"});
    // With -bbox the words come with their places in points, so the heading's line tells how large
    // the page was printed.
    const std::string text =
        outputOf("pdftotext -bbox '" + path("printed/order.pdf") + "' - | grep 注文書");
    const auto place = text.find("xMin=\"");
    ASSERT_NE(place, text.npos) << text;
    // The 6 skips xMin=" and the number ends at the closing quote. The heading stands 1267
    // twentieths of a point from the edge, about 63 points; at the 58% on the screen it would be
    // near 37.
    EXPECT_NEAR(std::stod(text.substr(place + 6)), (567 + 700) / 20.0, 2);
}

TEST_F(ViewerCommands, ClicksThatHadToWaitOpenOneMenu) {
    COxrvw101Ctrl viewer;
    viewer.setPopupMenu(1);
    viewer.show();
    // Nothing handles events between the two clicks, and no document is open: the menu has to come
    // without one.
    clickRight(viewer);
    clickRight(viewer);
    int menus = 0;
    QTimer closing;
    QObject::connect(&closing, &QTimer::timeout, [&] {
        QWidget* const menu = QApplication::activePopupWidget();
        // A closed menu is no longer the active popup, so the next tick does not count it again.
        if (menu) menu->close();
        menus += menu != nullptr;
    });
    closing.start(20);
    EXPECT_TRUE(QTest::qWaitFor([&] { return menus > 0; }));
    EXPECT_EQ(menus, 1);
}

TEST_F(ViewerCommands, TheMenuOpensWhereTheHostHasOneOfItsOwn) {
    struct : QWidget {
        // It needs no Q_OBJECT, as it only overrides a virtual method. Its exec() returns when the
        // timer below closes the menu.
        void contextMenuEvent(QContextMenuEvent* event) override {
            QMenu menu(this);
            menu.addAction("host");
            menu.exec(event->globalPos());
        }
    } window;
    COxrvw101Ctrl viewer(&window);
    viewer.setPopupMenu(1);
    viewer.resize(640, 480);
    window.show();
    QStringList opened;
    QTimer closing;
    QObject::connect(&closing, &QTimer::timeout, [&] {
        auto* const menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        if (!menu) return;
        // The first entry tells whose menu it is.
        opened += menu->actions()[0]->text();
        menu->close();
    });
    closing.start(20);
    // The click is at 300, 300 of the host's window, which the viewer covers from its corner to
    // 640, 480.
    clickRight(window);
    EXPECT_TRUE(QTest::qWaitFor([&] { return opened.size() == 2; }, 30000));
    // One click opens both menus, the viewer's first and then the host's.
    EXPECT_EQ(opened, QStringList({"開く", "host"}));
}

TEST_F(ViewerCommands, ADoubleClickOnADialogsButtonOpensNoField) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    open(viewer, name("order.rdf"));
    // In the middle of the quantity field, which reaches from 6500 to 7500 and from 1800 to 2200.
    const QPoint field = placeOf(7000, 2000);
    QDialog dialog(&viewer);
    // The dialog's corner lies over the field, so the click on it and the next one on the viewer
    // hit the same place of the screen, as the two halves of a double click would.
    dialog.move(viewer.mapToGlobal(field));
    dialog.show();
    clickWindow(dialog, {}, 1000);
    dialog.accept();
    clickWindow(viewer, field, 100);
    EXPECT_FALSE(isTypedInto(viewer));
    // The click before this one was the first that the viewer itself got, so this one completes a
    // double click and opens the field.
    clickWindow(viewer, field, 100);
    EXPECT_TRUE(isTypedInto(viewer));
}

TEST_F(ViewerCommands, AHostMayDeleteItWhileWhatWasChosenRuns) {
    makePages(OX_KIND_REPORT, "order.rdf");
    auto* const viewer = new COxrvw101Ctrl;
    viewer->setPopupMenu(1);
    open(*viewer, name("order.rdf"));
    // The handler runs in the midst of the print command, so the viewer is destroyed while its own
    // methods are still to return.
    platform::setPrintDialogHandler([&](platform::PRINTDLG&) {
        delete viewer;
        return false;
    });
    // Becomes null when the viewer is destroyed, which the plain pointer would not show.
    const QPointer<COxrvw101Ctrl> there(viewer);
    choose(*viewer, {"印刷"});
    EXPECT_FALSE(there);
}

// The focus goes on by itself when its widget hides, as by the key Tab.
TEST_F(ViewerCommands, NobodyTypesIntoAHiddenViewer) {
    makePages(OX_KIND_REPORT, "order.rdf");
    QWidget window;
    // This hides the fixture's name(), which is why it is called through this below.
    QLineEdit name(&window);
    COxrvw101Ctrl viewer(&window);
    viewer.setLocked(0);
    window.show();
    open(viewer, this->name("order.rdf"));
    viewer.setFocus();
    // The window becomes active through events, and until then the viewer does not have the focus.
    ASSERT_TRUE(QTest::qWaitFor([&] { return viewer.hasFocus(); }));
    // Widgets join the focus chain as they are made, so the viewer's own line edit comes after it
    // and before the chain is back at name. The focus must pass over it.
    viewer.hide();
    EXPECT_TRUE(name.hasFocus());
}

TEST_F(ViewerCommands, ButtonsTurnPagesAndScale) {
    makePages(OX_KIND_REPORT, "order.rdf", 3);
    COxrvw101Ctrl viewer;
    viewer.setToolBar(1);
    open(viewer, name("order.rdf"));
    // The viewer is 700 high. The lowest 100 pixels, where the bar stands, are left out, so a new
    // text in its boxes cannot pass for a change of the page.
    const QRect pages(0, 0, 900, 600);
    struct Case {
        const char* button;
        int page, scale;
    };
    // The cases depend on their order, as each goes on from where the last one ended: pages 1, 2,
    // 3, 2, 1 and then 125% and back to 100%.
    for (const auto& [button, page, scale] :
         {Case{"NextPage", 2, 100}, Case{"LastPage", 3, 100}, Case{"PrevPage", 2, 100},
          Case{"FirstPage", 1, 100}, Case{"ZoomIn", 1, 125}, Case{"ZoomOut", 1, 100}}) {
        const QImage before = viewer.grab(pages).toImage();
        QTest::mouseClick(viewer.findChild<QWidget*>(button), Qt::LeftButton);
        EXPECT_EQ(viewer.Page(), page) << button;
        EXPECT_EQ(viewer.Scale(), scale) << button;
        EXPECT_NE(viewer.grab(pages).toImage(), before) << button;
    }
}

TEST_F(ViewerCommands, WheelAndMouseMoveThePage) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setLayoutTypes(0);
    open(viewer, name("order.rdf"));
    // Smaller than the sheet of 793 by 1122, so there is room to move it both ways.
    viewer.resize(500, 400);
    const QRect heading(60, 60, 200, 100);  // with the corner of its box
    const QImage before = viewer.grab(heading).toImage();
    // Takes a picture of the same size from a place moved by x and y. It equals the first one only
    // if the page has moved by just as much.
    const auto isMovedBy = [&](int x, int y) {
        return viewer.grab(heading.translated(x, y)).toImage() == before;
    };
    const auto turn = [&](int angle) {
        QWheelEvent wheel({200, 200}, viewer.mapToGlobal(QPointF(200, 200)), {}, {0, angle},
                          Qt::NoButton, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(viewer.windowHandle(), &wheel);
    };
    turn(-120);
    EXPECT_TRUE(isMovedBy(0, -20));
    // Without this, a picture that looks the same in both places would pass the check above.
    EXPECT_FALSE(isMovedBy(0, 0));
    // Twelve turns of 10 make up one of 120, so the small ones have to add up to the 20 pixels
    // that the first turn moved the page.
    for (int i = 0; i < 12; ++i) turn(10);  // as touchpads do
    EXPECT_TRUE(isMovedBy(0, 0));

    const auto drag = [&](Qt::KeyboardModifiers keys) {
        QTest::mousePress(&viewer, Qt::LeftButton, keys, {200, 200});
        for (const QPoint place : {QPoint(190, 195), QPoint(170, 150)}) {
            // Made by hand, as QTest::mouseMove takes no keys. No button causes a move, but the
            // left one is held during it.
            QMouseEvent move(QEvent::MouseMove, place, viewer.mapToGlobal(place), Qt::NoButton,
                             Qt::LeftButton, keys);
            QCoreApplication::sendEvent(&viewer, &move);
        }
        QTest::mouseRelease(&viewer, Qt::LeftButton, keys, {170, 150});
    };
    drag({});
    EXPECT_TRUE(isMovedBy(0, 0)) << "nobody asked for it";
    viewer.setFormDrag(1);
    drag(Qt::ShiftModifier);
    EXPECT_TRUE(isMovedBy(0, 0));
    // From 200, 200 over 190, 195 to 170, 150 is 30 to the left and 50 up in all, however many
    // steps it takes.
    drag({});
    EXPECT_TRUE(isMovedBy(-30, -50));
}

TEST_F(ViewerCommands, AChosenEntryHandsItsValueOn) {
    makePages(OX_KIND_REPORT, "order.rdf");
    struct Case {
        const char* reference;
        const char* field;
    };
    // The value goes to a plain field in the first case and to a cell of the grid in the second,
    // whose name gives the row before the column: refcol 2 and refrow 3 are R3C2.
    for (const auto& [reference, field] :
         {Case{"refname=\"price\"", "price"},
          Case{"refname=\"items\" refcol=\"2\" refrow=\"3\"", "items@R3C2"}}) {
        SCOPED_TRACE(field);
        COxrvw101Ctrl viewer;
        viewer.setLocked(0);
        // In each line of the list the text before the colon is for the field itself and the one
        // after it for the field that the reference names.
        viewer.setXmlData(QString("<page no=\"1\"><label no=\"1\"><list fieldname=\"customer\" "
                                  "value=\"\" %1 >\n並:800\n上:1500\n特上:3000\n</list></label>"
                                  "</page>")
                              .arg(reference));
        open(viewer, name("order.rdf"));
        QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(900, 1900));
        auto* const list = viewer.findChild<QComboBox*>("FieldList");
        ASSERT_TRUE(list->isVisible());
        // The first key goes to 並 and the second to 上, as the list opens with nothing chosen.
        // Return then hands over 上 and 1500.
        QTest::keyClick(list, Qt::Key_Down);
        QTest::keyClick(list, Qt::Key_Down);
        QTest::keyClick(list, Qt::Key_Return);
        EXPECT_EQ(viewer.FieldData("customer"), "上");
        EXPECT_EQ(viewer.FieldData(field), "1500");
        viewer.setOutDevice(9);
        viewer.setSaveFileName(name("order.pdf"));
        ASSERT_EQ(viewer.SaveFile(), 0);
        const std::string text = outputOf("pdftotext '" + path("order.pdf") + "' -");
        // The field holds 1500, and the comma comes from the formats of the form, ##,##0 for the
        // price and #,##0 in the grid. So the value has reached the saved document too, and not
        // just the screen.
        EXPECT_NE(text.find("1,500"), text.npos) << text;
    }
}

}  // namespace
}  // namespace ox::test
