/*
 * Sends clicks of chosen delay and place to windows lying over each other, and checks which of
 * them the guard drops. The first test goes back and forth between a list and a dialog on top of
 * it, and reads from the dialog's visibility whether a click counted. The second checks that a
 * double click within one window and a click on a window that is no dialog still work. Clicks
 * after 1000 ms begin a new pair.
 */
#include "desktop/double_click.h"

#include <gtest/gtest.h>

#include <QDialog>
#include <QListWidget>
#include <QPushButton>

#include "tests/support/application.h"
#include "tests/support/window_click.h"

namespace ox {
namespace {

using test::clickWindow;

// A list whose entry opens a dialog, and the dialog's button, both under the mouse.
TEST(DoubleClick, DoesNothingInTheWindowThatItsFirstClickBroughtUp) {
    const test::Application application;
    guardDoubleClicks();
    QListWidget list;
    list.addItem("2026-03");
    QDialog dialog;
    QPushButton close("OK", &dialog);
    int opened = 0;
    QObject::connect(&list, &QListWidget::itemClicked, &dialog, &QDialog::show);
    QObject::connect(&list, &QListWidget::itemDoubleClicked, [&] { ++opened; });
    QObject::connect(&close, &QPushButton::clicked, &dialog, &QDialog::accept);
    // With equal geometry, one place in either window is the same point on the screen. The button
    // fills the dialog, so a click 40 pixels to the side still hits it.
    for (QWidget* const widget : {static_cast<QWidget*>(&list), static_cast<QWidget*>(&dialog)})
        widget->setGeometry(100, 100, 200, 200);
    close.resize(200, 200);
    list.show();

    const QPoint place = list.visualItemRect(list.item(0)).center();
    // {2, -3} is 3 away on its longer axis and 350 ms is soon enough, so that click is dropped.
    // 700 ms is too late and 40 too far, so these count.
    const struct {
        int after;  // milliseconds
        QPoint way;
        bool counts;
    } cases[] = {{80, {}, false}, {350, {2, -3}, false}, {700, {}, true}, {80, {40, 0}, true}};
    for (const auto& [after, way, counts] : cases) {
        clickWindow(list, place, 1000);
        ASSERT_TRUE(dialog.isVisible());
        clickWindow(dialog, place + way, after);
        EXPECT_EQ(!dialog.isVisible(), counts) << after;
        dialog.show();
        // Now the other way round: the first click closes the dialog and the second lands on the
        // list below.
        clickWindow(dialog, place, 1000);
        ASSERT_FALSE(dialog.isVisible());
        clickWindow(list, place + way, after);
        EXPECT_EQ(dialog.isVisible(), counts) << after;
        dialog.hide();
    }
    EXPECT_EQ(opened, 0);
    clickWindow(list, place, 1000);
    clickWindow(dialog, place, 100);
    // A dropped press is still remembered as the last one, with no dialog changed since, so this
    // one counts.
    clickWindow(dialog, place, 100);
    EXPECT_FALSE(dialog.isVisible()) << "the third click counts";
}

TEST(DoubleClick, CountsEverywhereElse) {
    const test::Application application;
    guardDoubleClicks();
    QListWidget list;
    list.addItem("2026-03");
    list.show();
    // Opens away from the mouse: the second press meets the same window and stays a double click.
    QDialog beside(&list);
    beside.move(500, 500);
    // Not a QDialog, so showing it is no change of dialogs for the guard.
    QPushButton above("no dialog");
    above.setGeometry(list.geometry());
    int opened = 0, pressed = 0;
    QObject::connect(&list, &QListWidget::itemClicked, &beside, &QDialog::show);
    QObject::connect(&list, &QListWidget::itemDoubleClicked, &above, &QWidget::show);
    QObject::connect(&list, &QListWidget::itemDoubleClicked, [&] { ++opened; });
    QObject::connect(&above, &QPushButton::clicked, [&] { ++pressed; });
    const QPoint place = list.visualItemRect(list.item(0)).center();
    clickWindow(list, place, 1000);
    ASSERT_TRUE(beside.isVisible());
    clickWindow(list, place, 100);
    EXPECT_EQ(opened, 1);
    clickWindow(above, place, 100);
    EXPECT_EQ(pressed, 1);
}

}  // namespace
}  // namespace ox
