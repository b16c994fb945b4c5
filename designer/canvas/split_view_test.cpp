// The sections of a form of variable length, one under the other.
#include "designer/canvas/split_view.h"

#include "designer/canvas/test_pane.h"
#include "designer/document/setting_keys.h"

namespace designer {
namespace {

// Each case drags the border of a section of 1500 twips and compares the stored height. A pixel is
// 15 twips at zoom 100 and 30 at zoom 50, so -20 pixels give 1500 - 300 = 1200 or 1500 - 600 =
// 900. With -99 pixels 15 twips or less would be left, and the height stops at 300. In the last
// case 1650 snaps to the third grid line, 3 * 566.93 = 1701.
TEST_F(TestPane, TheBorderOfASectionComesWhereTheBarWasDragged) {
    ASSERT_TRUE(document->newForm(FormKind::kVariable)) << told();
    PageSettings page = document->pageSettings();
    page.canvasGridPitch = {56693, 56693};  // 1 cm
    ASSERT_TRUE(document->setPageSettings(page));
    struct Case {
        int snapMode, zoom, pixels, height;
    };
    for (const auto& [snapMode, zoom, pixels, height] : {Case{1, 100, -20, 1200},
                                                         {1, 100, 40, 2100},
                                                         {1, 100, -99, 300},
                                                         {1, 50, -20, 900},
                                                         {1, 50, -99, 300},
                                                         {4, 100, 10, 1701}}) {
        settings->set(keys::kGridAttachMode, snapMode);
        document->setZoom(zoom);
        // The case before has left its own height behind, so each one starts from 1500 again.
        ASSERT_TRUE(document->setSectionHeight(1500));
        QApplication::processEvents();
        QWidget& border = *pane->findChild<QWidget*>("imgSplt");
        const QWidget& bar = *pane->findChild<QWidget*>("pictSpltBar");
        // Measured in the pane, so that widgets with different parents can be compared; -1 stands
        // for a hidden one.
        const auto top = [&](const QWidget& widget) {
            return widget.isVisible() ? widget.mapTo(pane.get(), QPoint()).y() : -1;
        };
        const QPoint grip(50, 3);
        QTest::mousePress(&border, Qt::LeftButton, {}, grip);
        EXPECT_EQ(top(bar), top(border));
        QTest::mouseMove(&border, grip + QPoint(0, pixels));
        // Read before the release, as the bar is hidden after it.
        const int wanted = top(bar);
        QTest::mouseRelease(&border, Qt::LeftButton, {}, grip + QPoint(0, pixels));
        EXPECT_EQ(document->pageSettings().sectionHeight, height);
        EXPECT_EQ(top(border), wanted);
        EXPECT_FALSE(bar.isVisible());
    }
}

// At zoom 200 a section of 9000 twips is 1200 pixels high, more than the 640 of the pane, so these
// places reach the middle only by scrolling. The second place lies higher than the first and needs
// a way back up.
TEST_F(TestPane, APlaceOfALowSectionComesToTheMiddle) {
    ASSERT_TRUE(document->newForm(FormKind::kVariable)) << told();
    ASSERT_TRUE(document->setSectionHeight(9000));
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(document->copyPage());
    document->setZoom(200);
    for (const int page : {2, 1}) {
        ASSERT_TRUE(document->turnPage(page));
        QApplication::processEvents();
        for (const QPoint place : {QPoint(6000, 7000), QPoint(7000, 5000)}) {
            pane->scrollTo(place);
            const QPoint shown = canvas().mapTo(pane.get(), TestPane::at(place));
            EXPECT_NEAR(shown.x(), pane->width() / 2, 20) << page;
            EXPECT_NEAR(shown.y(), pane->height() / 2, 20) << page;
        }
    }
}

}  // namespace
}  // namespace designer
