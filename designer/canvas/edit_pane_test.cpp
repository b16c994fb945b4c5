/*
 * Plays mouse, keyboard and wheel gestures on an EditPane and checks what they make of the
 * document, the selection and the picture on the canvas. The fixture TestPane holds the pane, the
 * document, its settings and prepared answers to questions. Its helpers take places of the form in
 * twips; a gesture goes through the canvas to the document, and the test reads the outcome back
 * with document->record(), selected() or told(), which gives the message to the user. Snapping to
 * the grid hangs on the setting kGridAttachMode, so tests that need exact places set it before
 * their gestures.
 */
#include "designer/canvas/edit_pane.h"

#include <QLabel>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QSignalSpy>

#include "designer/canvas/test_pane.h"
#include "designer/canvas/view_texts.h"
#include "designer/document/property_apply.h"
#include "designer/document/setting_keys.h"

namespace designer {

// GoogleTest finds this by the namespace of ObjectKind, so it has to stand outside the unnamed
// namespace below. A failed comparison then tells the number of the kind instead of its bytes.
void PrintTo(ObjectKind kind, std::ostream* out) {
    *out << "kind " << static_cast<int>(kind);
}

namespace {

// Frames are compared as texts so that a failed test shows them readably. The last two numbers are
// width and height, not the right and bottom edge: "1134, 1134, 1984 x 1417".
std::string text(const QRect& r) {
    return std::to_string(r.x()) + ", " + std::to_string(r.y()) + ", " + std::to_string(r.width()) +
           " x " + std::to_string(r.height());
}

// 5 mm are 283.46 twips.
constexpr QPoint kFrom(1000, 1000);
constexpr QPoint kTo(3000, 2600);

// A drag with a tool makes one object, selects it and leaves the tool in force. Images, graphs and
// grids ask for their dialog as well. The grid comes out 2835 wide, ten steps of 5 mm, though the
// drag covers seven.
TEST_F(TestPane, EachToolDrawsItsObject) {
    struct Case {
        ObjectKind kind;
        const char* frame;
        bool dialog = false;
    };
    const char* drawn = "1134, 1134, 1984 x 1417";
    for (const auto& [kind, frame, dialog] :
         {Case{ObjectKind::kLine, drawn},
          {ObjectKind::kBox, drawn},
          {ObjectKind::kCircle, drawn},
          {ObjectKind::kArc, drawn},
          {ObjectKind::kImage, drawn, true},
          {ObjectKind::kGraph, drawn, true},
          {ObjectKind::kGrid, "1134, 1134, 2835 x 1417", true}}) {
        SCOPED_TRACE(static_cast<int>(kind));
        QSignalSpy dialogs(pane.get(), &EditPane::objectDialogWanted);
        pane->setTool(kind);
        drag(kFrom, kTo);
        EXPECT_EQ(document->record().kind, kind);
        EXPECT_EQ(document->selection().count, 1);
        EXPECT_EQ(text(selected()), frame);
        // Gives the request for the dialog time to arrive before it is counted. The bool is
        // compared as a number: one request or none.
        QApplication::processEvents();
        EXPECT_EQ(dialogs.count(), dialog);
        EXPECT_EQ(pane->tool(), kind);
        // One undo has to take back the whole object, so that selecting everything finds nothing
        // and the next tool starts on an empty page.
        document->undo();
        EXPECT_EQ(selectAll(), 0);
    }
    EXPECT_EQ(told(), "");
}

// Without a drag, lines, boxes and arcs would have no size, so nothing is made and the document
// stays unmodified. An image has a size of its own, 2835 x 1417, and is placed by a click alone.
TEST_F(TestPane, ClickWithAToolMakesFieldsOnly) {
    for (const ObjectKind kind : {ObjectKind::kLine, ObjectKind::kBox, ObjectKind::kArc}) {
        pane->setTool(kind);
        click(kFrom);
        EXPECT_EQ(document->selection().count, 0);
    }
    EXPECT_FALSE(document->isModified());
    pane->setTool(ObjectKind::kImage);
    // A frame that began near 15600 would reach over the edge, so it is pushed back to the left:
    // 12850 + 2835 ends at 15685. It therefore does not begin on a line of the grid.
    click({15600, 1000});  // at the right edge
    EXPECT_EQ(text(selected()), "12850, 1134, 2835 x 1417");
}

TEST_F(TestPane, ShiftDrawsLevelAndUprightLines) {
    // The longer direction of the drag decides, and the other one becomes zero. The last case is a
    // tie, 1000 both ways, and is drawn level: from 1134 to 1984 makes 850.
    for (auto [to, size] : {std::pair{QPoint(3000, 1300), QSize(1984, 0)},
                            {QPoint(1300, 3000), QSize(0, 1984)},
                            {QPoint(2000, 2000), QSize(850, 0)}}) {
        pane->setTool(ObjectKind::kLine);
        drag(kFrom, to, Qt::ShiftModifier);
        EXPECT_EQ(selected().size(), size);
    }
}

// A place that the mouse reaches exactly, at 100 %: whole pixels from the corner of the paper.
QPoint pixel(int x, int y) {
    // The distance from the corner of the paper to the zero point of the form, in twips. It is no
    // multiple of the 15 twips of a pixel, so round numbers such as 1000 are not met exactly:
    // pixel 100 is 1500 - 576 = 924.
    constexpr int kMargin = 576;
    return {x * kTwipsPerPixel - kMargin, y * kTwipsPerPixel - kMargin};
}

TEST_F(TestPane, ShiftLevelsALineThatIsDraggedByItsEnd) {
    // With this mode objects go where the mouse is and not to lines of the grid, so the results
    // below can be worked out from pixels.
    settings->set(keys::kGridAttachMode, 1);
    const QPoint from = pixel(100, 100), to = pixel(200, 160);
    struct Case {
        QPoint end, dropped;
        QRect line;
    };
    // The end that is not dragged stays, and the line is levelled through it. In the third case it
    // is (200, 160) in pixels: the drop at (140, 150) is 60 away across and 10 down, so the line
    // runs level at 160 and is 60 * 15 = 900 long. In the fourth, 20 across and 120 up make it
    // upright, 1800 high.
    for (const auto& [end, dropped, line] :
         {Case{to, pixel(260, 120), {from, QSize(2400, 0)}},
          {to, pixel(120, 260), {from, QSize(0, 2400)}},
          {from, pixel(140, 150), {pixel(140, 160), QSize(900, 0)}},
          {from, pixel(180, 40), {pixel(200, 40), QSize(0, 1800)}}}) {
        pane->setTool(ObjectKind::kLine);
        drag(from, to);
        ASSERT_EQ(text(selected()), text({from, QSize(1500, 900)}));
        drag(end, dropped, Qt::ShiftModifier);
        EXPECT_EQ(text(selected()), text(line));
        // Deletes the line, so that the next case does not grab it instead of drawing.
        selectAll();
        document->edit(blyObjectsDelete);
    }
}

TEST_F(TestPane, HandlesChangeABox) {
    settings->set(keys::kGridAttachMode, 1);
    struct Case {
        QPoint handle;
        QRect frame;
    };
    const QRect box(2000, 1000, 2000, 1000);
    const QPoint to = pixel(200, 120);  // (2424, 1224)
    // The edges that belong to a handle go to the drop, the opposite ones stay. For the upper left
    // corner the right edge remains at 4000 and the lower one at 2000: 4000 - 2424 = 1576 and 2000
    // - 1224 = 776. The last case begins inside the box and moves it by 20 pixels, 300 twips,
    // without changing its size.
    for (const auto& [handle, frame] : {Case{{2000, 1000}, {2424, 1224, 1576, 776}},
                                        {{2000, 2000}, {2424, 1000, 1576, 224}},
                                        {{4000, 2000}, {2000, 1000, 424, 224}},
                                        {{4000, 1000}, {2000, 1224, 424, 776}},
                                        {{3000, 1000}, {2000, 1224, 2000, 776}},
                                        {{3000, 2000}, {2000, 1000, 2000, 224}},
                                        {{2000, 1500}, {2424, 1000, 1576, 1000}},
                                        {{4000, 1500}, {2000, 1000, 424, 1000}},
                                        {pixel(220, 140), {2000 - 300, 1000 - 300, 2000, 1000}}}) {
        addBox(2000);
        drag(handle, to);
        EXPECT_EQ(text(selected()), text(frame));
        // The first undo takes back the drag and must keep the box selected, as its frame is read
        // next. The second one takes back the adding of the box.
        EXPECT_TRUE(document->undo());
        ASSERT_EQ(text(selected()), text(box));
        document->undo();
    }
}

TEST_F(TestPane, ClickChangesNothing) {
    addBox(2000);
    addBox(7001);
    // Saving resets the modified state; otherwise the added boxes would hide a change that a click
    // makes.
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    // Edges and corners of boxes that lie off the grid, where a click taken for a drag would snap
    // something to the next line. The second click meets the object when it is selected and shows
    // its handles.
    for (const QPoint place : {QPoint(2000, 1500), {2000, 1000}, {7001, 1000}, {9001, 2000}}) {
        click(place);
        EXPECT_EQ(document->selection().count, 1);
        click(place);
    }
    // The frame drawn here encloses both boxes. The click that follows lies on a corner of their
    // common frame and must not change them either.
    drag({1500, 500}, {9700, 2500});
    EXPECT_EQ(document->selection().count, 2);
    click({2000, 1000});
    EXPECT_FALSE(document->isModified());
    click({1200, 3500});
    EXPECT_EQ(document->selection().count, 0);
}

// A drag begins with the third pixel. Up to two pixels, 30 twips, are a click, whether they start
// on a selected object, an unselected one or a handle. This matters with the grid on, as a slight
// tremble would otherwise shift an object that lies off it.
TEST_F(TestPane, ATremblingHandMovesNoObject) {
    addBox(2004);
    const auto tremble = [&](QPoint from, int pixels) {
        drag(from, from + QPoint(pixels * kTwipsPerPixel, 0));
        return selected();
    };
    const QRect box = selected();
    EXPECT_EQ(text(tremble({3000, 1500}, 2)), text(box));
    document->unselect();
    EXPECT_EQ(text(tremble({2004, 1500}, 2)), text(box));
    EXPECT_EQ(text(tremble({4004, 2000}, 2)), text(box));  // a handle
    EXPECT_NE(tremble({3000, 1500}, 3), box);              // to the next line of the grid
    document->undo();
    EXPECT_NE(tremble({4004, 2000}, 3), box);
    document->undo();

    settings->set(keys::kGridAttachMode, 1);
    // Begins within reach of the lower right handle, which is at (4004, 2000); the pixel lies at
    // (3999, 1989). The mouse goes ten pixels down and comes back to one below the start. The
    // threshold counts only for the beginning, so the lower edge ends at 2004 and does not jump
    // back to 2000.
    const QPoint corner = pixel(305, 171);
    press(corner);
    move(corner + QPoint(0, 10 * kTwipsPerPixel));
    const QPoint back = corner + QPoint(0, kTwipsPerPixel);  // a drag that has begun is exact
    move(back);
    release(back);
    EXPECT_EQ(selected().y() + selected().height(), back.y());
}

TEST_F(TestPane, AFrameBeginsBesideThePage) {
    settings->set(keys::kGridAttachMode, 1);
    addBox(0);
    document->unselect();
    // The frame starts at the height of 1500, in the middle of the box, and touches it without
    // enclosing it. That selects nothing; the next one, from 500, holds the whole box.
    drag({-300, 1500}, {3000, 2500});
    EXPECT_EQ(document->selection().count, 0);
    drag({-300, 500}, {3000, 2500});
    EXPECT_EQ(text(selected()), "0, 1000, 2000 x 1000");
    // Its handles reach over the edge.
    drag({-30, 1000}, pixel(50, 100));
    EXPECT_EQ(selected().bottomRight(), QRect(0, 1000, 2000, 1000).bottomRight());
    EXPECT_LT(selected().width(), 2000);
}

// The right button selects what it meets before the menu opens, but keeps the selection if the
// place belongs to it or nothing lies there. It must neither begin a drag nor break up several
// selected objects when it meets one of them.
TEST_F(TestPane, TheMenuIsForWhatLiesUnderTheMouse) {
    for (const int x : {2004, 5004, 9004}) addBox(x);
    const auto open = [&](QPoint place) {
        QTest::mouseClick(&canvas(), Qt::RightButton, {}, TestPane::at(place));
        return selected().x();
    };
    EXPECT_EQ(open({5004, 1500}), 5004);
    EXPECT_EQ(open({6000, 1500}), 5004);   // inside it
    EXPECT_EQ(open({2000, 12000}), 5004);  // where nothing lies
    move({5504, 2500});
    EXPECT_EQ(selected().x(), 5004);  // no drag has begun

    click({2004, 1500});
    click({9004, 1500}, Qt::ShiftModifier);
    open({9004, 1500});
    EXPECT_EQ(document->selection().count, 2);
    EXPECT_EQ(open({5004, 1500}), 5004);  // between them
    EXPECT_EQ(document->selection().count, 1);

    // The new box covers part of the upper edge of the one at 9004. What is selected goes before
    // what lies in front, so both objects stay selected.
    addBox(9504);
    click({2004, 1500});
    click({9004, 1500}, Qt::ShiftModifier);
    open({10000, 1000});  // on one of them, behind the new box
    EXPECT_EQ(document->selection().count, 2);

    // While a polygon is being drawn, the right button neither selects the box beneath nor ends
    // the polygon: its band is still there.
    pane->setTool(ObjectKind::kPolygon);
    click({1000, 5000});
    open({5004, 1500});
    EXPECT_EQ(document->selection().count, 0);
    EXPECT_EQ(canvas().band().shape, RubberBand::Shape::kPolygon);
}

// Covers objects that touch or overlap, where the reach of the mouse around a line takes in more
// than one of them.
TEST_F(TestPane, TheMenuTellsNeighboursApart) {
    const auto open = [&](QPoint place) {
        QTest::mouseClick(&canvas(), Qt::RightButton, {}, TestPane::at(place));
        return selected().y();
    };
    addBox(3500, 5500);
    for (const int y : {6000, 7000}) addBox(3000, y, true);
    // The two boxes share the edge at 7000. From one pixel (15 twips) to four pixels away, the
    // side on which the mouse stands decides, though the upper box is selected and its line is in
    // reach.
    for (const int away : {15, 30, 60}) {
        click({4000, 6500});
        EXPECT_EQ(open({4000, 7000 + away}), 7000);
        EXPECT_EQ(open({4000, 7000 - away}), 6000);
    }
    // A frame keeps no more than its line from what lies on it.
    click({3500, 5700});
    // The selected frame ends at 6500, so this click lies on its line and keeps it. The next is 40
    // twips higher, inside the frame but off its line, and goes to the box at 6000 that lies on
    // it.
    EXPECT_EQ(open({4000, 6500}), 5500);
    EXPECT_EQ(open({4000, 6460}), 6000);

    // One of several is met as by a click.
    click({3500, 5700});
    click({4000, 7500}, Qt::ShiftModifier);
    // 40 twips beside the line of the frame, still near enough to count as a click on it, so both
    // remain selected.
    open({3460, 5700});
    EXPECT_EQ(document->selection().count, 2);

    // Inside a frame it is meant, however near the line of the next one.
    for (const int y : {9000, 10000}) addBox(3000, y);
    click({3000, 9500});
    // The upper frame ends and the lower one begins at 10000, 45 twips below the click. The
    // selected upper one is kept because the click is inside it.
    EXPECT_EQ(open({4000, 9955}), 9000);
    click({3500, 5700}, Qt::ShiftModifier);
    open({4000, 9955});
    EXPECT_EQ(document->selection().count, 2);
}

TEST_F(TestPane, BelowIsWhereTheMouseHasClickedLast) {
    // The box at 2000 is added last and lies on both others. It covers the one at 1000 where the
    // first click goes and the one at 3000 where the second goes.
    for (const int x : {1000, 3000, 2000}) addBox(x, 6000, true);
    document->unselect();
    for (const Qt::MouseButton button : {Qt::LeftButton, Qt::RightButton}) {
        click({2500, 6500});
        QTest::mouseClick(&canvas(), button, {}, TestPane::at({3500, 6500}));
        EXPECT_EQ(selected().x(), 2000);
        // Finding 3000 shows that the second click counts, with the left button as with the right;
        // the first place would give the box at 1000. Below that nothing is left: the answer is
        // false and the selection stays.
        EXPECT_TRUE(pane->selectBelow());
        EXPECT_EQ(selected().x(), 3000);
        EXPECT_FALSE(pane->selectBelow());
        EXPECT_EQ(selected().x(), 3000);
        document->unselect();
    }
}

TEST_F(TestPane, FirstDragMovesWhateverIsUnderTheMouse) {
    settings->set(keys::kGridAttachMode, 1);
    addBox(2004, 999);
    document->unselect();
    // The same corner does two things. On an unselected box it is part of the outline, and the
    // drag moves the box by 300. The box is selected afterwards, so the corner is a handle, and
    // the next drag takes 300 off the width: 1700.
    drag({2004, 999}, {2304, 999});
    EXPECT_EQ(text(selected()), "2304, 999, 2000 x 1000");
    drag({2304, 999}, {2604, 999});
    EXPECT_EQ(text(selected()), "2604, 999, 1700 x 1000");
}

TEST_F(TestPane, SeveralMoveAndGrowTogether) {
    settings->set(keys::kGridAttachMode, 1);
    addBox(2004);
    addBox(5004);
    click({5004, 1500});
    click({2004, 1500}, Qt::ShiftModifier);
    EXPECT_EQ(document->record().kind, ObjectKind::kSeveral);
    EXPECT_EQ(text(selected()), "2004, 1000, 5000 x 1000");
    // Begins in the gap between the two boxes, which belongs to their common frame, and moves both
    // by (300, 150).
    drag({4000, 1500}, {4300, 1650});
    EXPECT_EQ(text(selected()), "2304, 1150, 5000 x 1000");
    const QPoint corner = pixel(692, 182);
    drag({7304, 2150}, corner);
    EXPECT_EQ(text(selected()),
              text({QPoint(2304, 1150), QSize(corner.x() - 2304, corner.y() - 1150)}));
    EXPECT_TRUE(document->undo());
    EXPECT_EQ(text(selected()), "2304, 1150, 5000 x 1000");
    // Clicks on the edge of the common frame and into the gap between the boxes leave both
    // selected, also with Ctrl or Alt held.
    for (const auto key : {Qt::NoModifier, Qt::ControlModifier, Qt::AltModifier}) {
        click({2304, 1500}, key);
        click({4800, 1500}, key);
        EXPECT_EQ(text(selected()), "2304, 1150, 5000 x 1000");
    }
}

TEST_F(TestPane, AFieldOfAGroupIsNotDraggedOutWithoutAWord) {
    pane->setTool(ObjectKind::kGrid);
    drag({1000, 1000}, {3000, 2000});
    drag({1000, 3000}, {3000, 4000});
    selectAll();
    document->edit(blyObjectsGroup);
    // Picks a single grid out of the group by its name, which a click on the page would not do.
    // The drag then has to be refused with a message, and the frame stays where it was.
    document->select([](std::int32_t form) {
        std::int32_t kind = 0, index = 0;
        return blyFieldGetObjectInfo(form, "GRID", &kind, &index);
    });
    const QRect before = selected();
    drag(before.center(), before.center() + QPoint(1500, 1500));
    EXPECT_EQ(selected(), before);
    EXPECT_NE(told(), "");
    QTest::mouseClick(&canvas(), Qt::RightButton, {}, TestPane::at(before.center()));
    EXPECT_EQ(selected(), before);  // its menu is not that of the group
}

// Clicks set the points, and a double click sets the last one and closes the polygon.
TEST_F(TestPane, PolygonsGrowByClicks) {
    settings->set(keys::kGridAttachMode, 1);
    pane->setTool(ObjectKind::kPolygon);
    const QPoint a = pixel(100, 100), b = pixel(200, 100), c = pixel(200, 200);
    click(a);
    click(b);
    doubleClick(c);
    release(c);
    ASSERT_EQ(document->record().kind, ObjectKind::kPolygon) << told();
    EXPECT_EQ(document->record().pointCount, 3);
    EXPECT_EQ(text(selected()), text({a, QSize(1500, 1500)}));

    // From a point of the polygon the drag moves that point alone: 50 pixels add 750 to the width.
    // From an edge, as in the next drag, it moves the whole polygon, here by 10 pixels or 150
    // twips.
    drag(b, pixel(250, 100));
    EXPECT_EQ(text(selected()), text({a, QSize(2250, 1500)}));
    drag(pixel(200, 140), pixel(210, 150));
    EXPECT_EQ(text(selected()), text({a + QPoint(150, 150), QSize(2250, 1500)}));

    pane->startScissors();
    EXPECT_EQ(pane->prompt(), "切断したい辺をクリックして下さい。");
    // The upper edge runs at pixel 110 after the move, from 110 to 260, so this click lies on it.
    // It adds the fourth point and ends the scissors, and the prompt is empty again.
    click(pixel(180, 110));
    EXPECT_EQ(document->record().pointCount, 4);
    EXPECT_EQ(pane->prompt(), "");

    pane->setTool(ObjectKind::kPolygon);
    click(a);
    doubleClick(b);  // two points are none
    EXPECT_EQ(document->selection().count, 0);
}

TEST_F(TestPane, APolygonOutlivesColoursAndZoom) {
    settings->set(keys::kGridAttachMode, 1);
    pane->setTool(ObjectKind::kPolygon);
    const QPoint a = pixel(100, 100), b = pixel(200, 100), c = pixel(200, 200);
    click(a);
    click(b);
    ObjectRecord next = document->record();
    next.look.foreColour = 0xFF;
    document->setNextObject(next);
    pane->chooseZoom(200);
    // This click chooses the middle for the new zoom and must not count as a point. Hence three
    // points at the end, not four, and the frame that the clicks at 100 % and 200 % describe
    // together.
    click(b);
    EXPECT_EQ(document->zoom(), 200);
    EXPECT_EQ(canvas().band().shape, RubberBand::Shape::kPolygon);
    doubleClick(c);
    release(c);
    ASSERT_EQ(document->record().kind, ObjectKind::kPolygon) << told();
    EXPECT_EQ(document->record().pointCount, 3);
    EXPECT_EQ(document->record().look.foreColour, 0xFF);
    EXPECT_EQ(text(selected()), text({a, QSize(1500, 1500)}));
}

// The button is pressed at one place and released at another with no move between, so the release
// alone has to bring the end of the frame. With the selection tool the same gesture selects the
// box and leaves it where it is.
TEST_F(TestPane, TheMiddleButtonSelectsAndDraws) {
    const auto middle = [&](QPoint from, QPoint to) {
        QTest::mousePress(&canvas(), Qt::MiddleButton, {}, TestPane::at(from));
        QTest::mouseRelease(&canvas(), Qt::MiddleButton, {}, TestPane::at(to));
    };
    pane->setTool(ObjectKind::kBox);
    middle(kFrom, kTo);
    EXPECT_EQ(text(selected()), "1134, 1134, 1984 x 1417");
    pane->setTool(ObjectKind::kNone);
    middle({2000, 1134}, {4000, 4000});
    EXPECT_EQ(text(selected()), "1134, 1134, 1984 x 1417");
}

TEST_F(TestPane, ArcsTurnAndKeepTheirSizeWhenMoved) {
    for (const int snapMode : {1, 4}) {
        settings->set(keys::kGridAttachMode, snapMode);
        pane->setTool(ObjectKind::kArc);
        drag(pixel(100, 100), pixel(300, 200));
        const ObjectRecord arc = document->record();
        // The ends of an arc are kept relative to its frame. A new one runs from the middle of the
        // upper edge to the middle of the right edge, a quarter of the ellipse.
        EXPECT_EQ(QPoint(arc.x1, arc.y1), QPoint(rounded(arc.width / 2.0), 0));
        EXPECT_EQ(QPoint(arc.x2, arc.y2), QPoint(arc.width, rounded(arc.height / 2.0)));
        // By its middle, away from the outline.
        const QPoint middle = arc.frame().topLeft() + QPoint(arc.width / 2, arc.height / 2);
        drag(middle, middle + QPoint(600, 600));
        EXPECT_EQ(selected().size(), arc.frame().size());
        EXPECT_NE(selected().topLeft(), arc.frame().topLeft());
        EXPECT_EQ(document->record().x1, arc.x1);

        const QPoint start = selected().topLeft() + QPoint(arc.x1, 0);
        // Takes the start from the middle of the upper edge to a place far left of the frame,
        // level with its centre. The end follows the direction and stays on the ellipse, so it
        // arrives at the leftmost point, where x1 is 0. The other end does not move.
        drag(start, start + QPoint(-arc.width, arc.height / 2));
        EXPECT_NEAR(document->record().x1, 0, 3);
        EXPECT_EQ(document->record().x2, arc.x2);
    }
}

TEST_F(TestPane, GridLinesMoveBetweenTheirNeighbours) {
    pane->setTool(ObjectKind::kGrid);
    drag(kFrom, kTo);
    const ObjectRecord grid = document->record();
    // The place of the line between the first two columns, counted from the left side of the grid.
    // The press 700 twips below the top takes hold of the line and not of the whole grid.
    const int border = gridBorderPlace(grid.grid, 0);
    const QPoint line(grid.sx + border, grid.sy + 700);
    press(line);
    release(line + QPoint(567, 0), Qt::ShiftModifier);  // which moves nothing but lines
    EXPECT_EQ(document->record().grid.columns[0].width, border);
    // 567 twips are 10 mm, two steps of the grid. The first column gains them while the frame of
    // the grid stays, so the columns beside it have to give way.
    drag(line, line + QPoint(567, 0));
    EXPECT_NEAR(document->record().grid.columns[0].width, border + 567, 1);
    EXPECT_EQ(selected(), grid.frame());
    press(line + QPoint(567, 0));
    move(line + QPoint(700, 0));
    // A line cannot pass its neighbour: the column between them keeps some width however far the
    // mouse goes.
    move(line + QPoint(3000, 0));  // beyond the next column
    release(line + QPoint(3000, 0));
    EXPECT_GT(document->record().grid.columns[1].width, 0);
    EXPECT_EQ(selected(), grid.frame());
}

TEST_F(TestPane, NothingLeavesThePageOrVanishes) {
    addBox(2004);
    press({3000, 1500});
    move({3300, 1500});
    // The mouse leaves the page at the top, but the box stops at its edge. The drag below lays one
    // corner onto the opposite one, and some width and height have to remain.
    move({3300, -400});
    release({3300, -400});
    EXPECT_GT(selected().y(), 0);
    const QRect box = selected();
    drag(box.bottomRight(), box.topLeft());  // onto the other corner
    EXPECT_GT(selected().width(), 0);
    EXPECT_GT(selected().height(), 0);
}

TEST_F(TestPane, BandsLeaveNothingBehind) {
    settings->set(keys::kGridAttachMode, 1);
    for (const int zoom : {75, 100, 200}) {
        document->setZoom(zoom);
        for (const ObjectKind kind : {ObjectKind::kNone, ObjectKind::kLine, ObjectKind::kBox,
                                      ObjectKind::kCircle, ObjectKind::kPolygon}) {
            pane->setTool(kind);
            canvas().setCursor(Qt::ArrowCursor);
            const QImage before = canvas().grab().toImage();
            press(kFrom);
            for (int i = 1; i < 8; ++i) {
                move(kFrom + QPoint(211, 173) * i);
                ASSERT_NE(canvas().grab().toImage(), before)
                    << zoom << " " << int(kind) << " " << i;
            }
            // Putting the tool away in the middle of a gesture has to wipe the band at once. The
            // release that still follows must find nothing to finish, so the picture is compared a
            // second time.
            pane->setTool(ObjectKind::kNone);
            EXPECT_EQ(canvas().grab().toImage(), before) << zoom;
            release(kTo);
            EXPECT_EQ(canvas().grab().toImage(), before) << zoom;
        }
    }
    EXPECT_FALSE(document->isModified());
}

// The picture after a gesture is that of the whole page drawn anew.
TEST_F(TestPane, EditsLeaveThePictureOfTheForm) {
    addBox(2004);
    pane->setTool(ObjectKind::kPolygon);
    click(kFrom);
    click(kFrom + QPoint(3000, 0));
    doubleClick(kTo);
    pane->setTool(ObjectKind::kNone);
    drag({2004, 1500}, {5004, 2500});
    click({100, 100});
    const QImage shown = canvas().grab().toImage();
    // Draws everything again. A difference would show that the repainting after a single gesture
    // left out a region, such as the place from which the box was moved across the polygon.
    document->refreshView();
    EXPECT_EQ(canvas().grab().toImage(), shown);
}

TEST_F(TestPane, TypingOutlivesItsSection) {
    ASSERT_TRUE(document->newForm(FormKind::kVariable));
    ASSERT_TRUE(document->insertPage());
    // The second round types on the section that remains after the one with the first text is
    // deleted. The box for typing must not go down with the window in which it was last shown.
    for (int i = 0; i < 2; ++i) {
        pane->setTool(ObjectKind::kText);
        drag({300, 300}, {3000, 1000});
        ASSERT_TRUE(pane->isTyping());
        QTest::keyClicks(pane->findChild<QPlainTextEdit*>(), "abc");
        ASSERT_TRUE(pane->commitInlineEdit());
        EXPECT_EQ(document->record().words, "abc");
        if (i > 0) continue;
        ASSERT_TRUE(document->deletePage());
    }
    EXPECT_EQ(told(), "");
}

TEST_F(TestPane, TypedTextStandsOnThePage) {
    ObjectRecord oneLine = document->record();
    // A setting for the next object that typing must carry into the new text; it is read back
    // further down.
    oneLine.text.lineFeed = 3;  // of the text before
    document->setNextObject(oneLine);
    pane->setTool(ObjectKind::kText);
    drag(kFrom, {5000, 2000});
    EXPECT_TRUE(pane->isTyping());
    QInputMethodEvent input;
    input.setCommitString("請求書 №1");
    QWidget* box = pane->findChild<QPlainTextEdit*>();
    QApplication::sendEvent(box, &input);
    QTest::keyClick(box, Qt::Key_Return);
    QTest::keyClicks(box, "abc  ");
    // The click ends the first text and opens an empty one at its place. Putting the tool away
    // then closes that one without leaving an object behind.
    click({100, 5000});  // the next text begins
    EXPECT_TRUE(pane->isTyping());
    pane->setTool(ObjectKind::kNone);
    EXPECT_FALSE(pane->isTyping());
    click({2000, 1400});
    // Enter is stored as a carriage return and a line feed, and the spaces typed at the end are
    // dropped.
    EXPECT_EQ(document->record().words, "請求書 №1\r\nabc");
    EXPECT_EQ(document->record().text.lineFeed, 3);

    // Opened and left, it stays what it is.
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    doubleClick({2000, 1400});
    ASSERT_TRUE(pane->isTyping());
    ASSERT_TRUE(pane->commitInlineEdit());
    EXPECT_FALSE(document->isModified());

    // What code page 932 does not have makes it a UTF-16 text.
    doubleClick({2000, 1400});
    // Opening a text selects all of it, so the input replaces the old words. The pointer to the
    // box still holds, as the pane uses the same one again.
    input.setCommitString("中国：这");
    QApplication::sendEvent(box, &input);
    ASSERT_TRUE(pane->commitInlineEdit());
    EXPECT_EQ(document->record().words, "中国：这");
    EXPECT_TRUE(document->record().unicode);
    document->undo();
    EXPECT_EQ(document->record().words, "請求書 №1\r\nabc");
    EXPECT_EQ(told(), "");
}

// Of a double click that closes a menu, only the second press gets to the page.
TEST_F(TestPane, ADoubleClickOpensNoTextThatLiesElsewhere) {
    addBox(6000, 1000, true);
    pane->setTool(ObjectKind::kText);
    drag(kFrom, kTo);
    QTest::keyClicks(pane->findChild<QPlainTextEdit*>(), "abc");
    pane->setTool(ObjectKind::kNone);
    click({2000, 1500});
    ASSERT_EQ(document->record().words, "abc");
    // The text is still selected when the double click arrives at the other box. That one is
    // selected, and the text must not open, as the place is not on it.
    for (const int x : {7000, 7600}) {
        QTest::mouseDClick(&canvas(), Qt::LeftButton, {}, TestPane::at({x, 1500}));
        release({x, 1500});
        EXPECT_FALSE(pane->isTyping());
        EXPECT_EQ(document->record().kind, ObjectKind::kBox);
        document->unselect();
    }
}

// Whatever the button, also one that a box for text has no use for.
TEST_F(TestPane, AClickIntoTheTextIsNoneOnThePage) {
    addBox(1000);
    pane->setTool(ObjectKind::kText);
    drag(kFrom, {5000, 2000});
    auto& box = *pane->findChild<QPlainTextEdit*>();
    QTest::keyClicks(&box, "abcd");
    for (const Qt::MouseButton button : {Qt::MiddleButton, Qt::RightButton, Qt::LeftButton}) {
        // The start of the text plus the width of "ab" is the gap between b and c. The left button
        // comes last and sets the cursor there, which the typed "-" proves.
        const QPoint behindB = box.cursorRect(QTextCursor(box.document())).center() +
                               QPoint(box.fontMetrics().horizontalAdvance("ab"), 0);
        QTest::mouseClick(box.viewport(), button, {}, behindB);
        ASSERT_TRUE(pane->isTyping()) << button;
    }
    QTest::keyClicks(&box, "-");
    ASSERT_TRUE(pane->commitInlineEdit());
    EXPECT_EQ(document->record().words, "ab-cd");
    // The box and the text, no more: none of the clicks reached the page and began another text.
    EXPECT_EQ(selectAll(), 2);
}

TEST_F(TestPane, EmptyTextsAreNone) {
    pane->setTool(ObjectKind::kText);
    drag(kFrom, kTo);
    // Spaces alone count as empty. The commit still succeeds, but it adds no object and leaves the
    // document unmodified.
    QTest::keyClicks(pane->findChild<QPlainTextEdit*>(), "  ");
    ASSERT_TRUE(pane->commitInlineEdit());
    EXPECT_EQ(selectAll(), 0);
    EXPECT_FALSE(document->isModified());
}

TEST_F(TestPane, MasksTakeOnlyWhatMakesAMask) {
    // Stands in for the dialog. For a new field nothing is selected yet, and the record describes
    // what to make, so the field is put into the form here. For a field that exists there is
    // nothing to do.
    QObject::connect(pane.get(), &EditPane::objectDialogWanted, [&] {
        if (document->selection().count > 0) return;
        const ObjectRecord field = document->record();
        EXPECT_EQ(field.kind, ObjectKind::kField);
        document->edit([&](std::int32_t form, bool) { return putObject(form, field); });
    });
    pane->setTool(ObjectKind::kField);
    drag(kFrom, kTo);
    QApplication::processEvents();
    ASSERT_EQ(document->record().kind, ObjectKind::kField) << told();
    const QString name = document->record().field.fieldName;

    doubleClick({2000, 1500});
    ASSERT_TRUE(pane->isTyping());
    EXPECT_EQ(pane->prompt(), "ﾌｨｰﾙﾄﾞ編集子は ＠ ＆ ＃ ０ ， ．");
    auto* box = pane->findChild<QPlainTextEdit*>();
    box->selectAll();
    // The & is refused after the # signs, though the prompt names it. What a mask takes depends on
    // what it holds already: further down, "&&&" is accepted. The tab that is inserted next leaves
    // no trace either.
    QTest::keyClicks(box, "#,##&0");
    EXPECT_EQ(box->toPlainText(), "#,##0");
    box->insertPlainText("\t");
    ASSERT_TRUE(pane->commitInlineEdit());
    EXPECT_EQ(document->record().field.mask, "#,##0");
    EXPECT_EQ(document->record().field.fieldName, name);

    // Enter begins another line only where an old mask has some.
    const auto type = [&](const char* typed) {
        doubleClick({2000, 1500});
        QTest::keyClicks(box, typed);
        EXPECT_TRUE(pane->commitInlineEdit());
        return document->record().field.mask;
    };
    EXPECT_EQ(type("&&\r&\r"), "&&&");
    EXPECT_EQ(type("MM/DD\r"), "MM/DD");
    ObjectRecord old = document->record();
    old.field.mask = "##\r\n##";
    document->edit([&](std::int32_t form, bool) { return changeObject(form, old); });
    // The old mask has two lines, so the first Enter is kept. The one at the end would only add an
    // empty line and is dropped.
    EXPECT_EQ(type("#\r#0\r"), "#\r\n#0");
    EXPECT_EQ(told(), "");
}

TEST_F(TestPane, WhatWasChosenForANewFieldOutlivesAnAttempt) {
    ObjectRecord next = document->record();
    next.text.effects.textTransform = 3;
    pane->setTool(ObjectKind::kField);
    document->setNextObject(next);
    drag(kFrom, kTo);
    // With nothing connected to the signal, no field is made. The transform chosen before the drag
    // must still be set for the next attempt.
    QApplication::processEvents();  // nobody confirms a dialog
    EXPECT_EQ(document->selection().count, 0);
    EXPECT_EQ(document->record().kind, ObjectKind::kNone);
    EXPECT_EQ(document->record().text.effects.textTransform, 3);
}

TEST_F(TestPane, AValueOfOneLineTakesNoLineBreaks) {
    ObjectRecord field;
    field.width = field.height = 1000;
    // The same input is stored in two ways: lineFeed 2 turns the break inside into a space, 0
    // keeps it as a line break. The break at the end goes in both cases.
    for (const auto& [lineFeed, expected] : {std::pair(2, "AB C"), {0, "AB\r\nC"}}) {
        field.text.lineFeed = lineFeed;
        QString value;
        pane->typeValue(field, "", [&](const QString& typed) { value = typed; });
        pane->findChild<QPlainTextEdit*>()->insertPlainText("AB\nC\n");
        ASSERT_TRUE(pane->commitInlineEdit());
        EXPECT_EQ(value, expected);
    }
}

TEST_F(TestPane, ZoomWaitsForItsCentre) {
    pane->chooseZoom(200);
    // The zoom is only noted until the click says where the middle shall be. That click selects
    // nothing.
    EXPECT_EQ(document->zoom(), 100);
    click({9000, 6000});
    EXPECT_EQ(document->zoom(), 200);
    EXPECT_EQ(document->selection().count, 0);
    const QWidget* frame = pane->findChild<QWidget*>("PictureFrame");
    const QPoint middle = canvas().mapTo(frame, TestPane::at({9000, 6000}));
    EXPECT_NEAR(middle.x(), frame->width() / 2, 3);
    EXPECT_NEAR(middle.y(), frame->height() / 2, 3);

    // The page stays under the mouse wherever the canvas was scrolled to.
    settings->set(keys::kGridAttachMode, 1);
    pane->setTool(ObjectKind::kBox);
    drag({9000, 6000}, {9600, 6600});
    // At 200 % a pixel is 7.5 twips, so a place can be met only to within 8.
    EXPECT_NEAR(selected().x(), 9000, 8);
    EXPECT_NEAR(selected().height(), 600, 8);
}

TEST_F(TestPane, TheMarkOnTheRulerStaysAtItsPlaceOfTheForm) {
    constexpr QPoint kPlace(5670, 2835);  // 10 and 5 cm, where lines of the grid cross
    // The mouse moves just this once. Zooming and scrolling have to carry the mark along without
    // another move.
    move(kPlace);
    for (const int zoom : {100, 50, 400}) {
        document->setZoom(zoom);
        pane->scrollTo(kPlace);
        const QImage ruler = pane->findChild<QWidget*>("PictureHruler")->grab().toImage();
        const int edge = ruler.height() - 1;  // which no tick reaches
        // Walks along the lowest row of the ruler until the colour differs from that at its left
        // end; this is the mark. Its pixel is compared with that of the same place on the canvas.
        int mark = 0;
        while (mark < ruler.width() && ruler.pixel(mark, edge) == ruler.pixel(0, edge)) ++mark;
        EXPECT_NEAR(mark, at(kPlace).x(), 2) << zoom;
    }
}

TEST_F(TestPane, AnotherFormEndsThePickOfAPlace) {
    for (const FormKind kind : {FormKind::kVariable, FormKind::kFixed}) {
        // Leaves the pane waiting for a click. A new form must drop this, or its first click would
        // zoom instead of doing its work; prompt and cursor show that it is gone.
        pane->chooseZoom(200);
        ASSERT_TRUE(document->newForm(kind));
        EXPECT_EQ(pane->prompt(), "");
        EXPECT_EQ(canvas().cursor().shape(), Qt::ArrowCursor);
    }
}

TEST_F(TestPane, SectionsStandUnderEachOther) {
    ASSERT_TRUE(document->newForm(FormKind::kVariable));
    ASSERT_TRUE(document->insertPage());
    QApplication::processEvents();
    pane->setTool(ObjectKind::kBox);
    drag({300, 300}, {2000, 1000});
    EXPECT_EQ(document->record().kind, ObjectKind::kBox);

    // The first section shows its window still; a click makes it current and does nothing else.
    FormCanvas* first = nullptr;
    for (FormCanvas* section : pane->findChildren<FormCanvas*>("pictSpltWin"))
        if (!section->isCurrent()) first = section;
    ASSERT_TRUE(first);
    QTest::mouseClick(first, Qt::LeftButton, {}, {20, 20});
    EXPECT_EQ(document->page(), 1) << told();
    EXPECT_EQ(&canvas(), first);
    EXPECT_EQ(selectAll(), 0);
    addBox(300, 300);
    document->turnPage(2);
    // Even on an object, the click into a section that is not current only turns the page and
    // selects nothing.
    QTest::mouseClick(first, Qt::LeftButton, {}, {20, 30});  // on the box
    EXPECT_EQ(document->page(), 1);
    EXPECT_EQ(document->selection().count, 0);

    // A tool in the hand draws there only afterwards.
    document->turnPage(2);
    pane->setTool(ObjectKind::kCircle);
    QTest::mousePress(first, Qt::LeftButton, {}, {200, 20});
    QTest::mouseMove(first, {240, 60});
    QTest::mouseRelease(first, Qt::LeftButton, {}, {240, 60});
    EXPECT_EQ(document->page(), 1);
    // The press in the other section used up its whole gesture, so the circle is drawn with this
    // drag. Selecting everything finds it and the box, two objects.
    drag({3000, 300}, {3600, 900});
    EXPECT_EQ(document->record().kind, ObjectKind::kCircle);
    EXPECT_EQ(selectAll(), 2);
    pane->setTool(ObjectKind::kNone);

    const int height = document->pageSettings().sectionHeight;
    auto* bar = first->parentWidget()->findChild<QWidget*>("imgSplt");
    QTest::mousePress(bar, Qt::LeftButton, {}, {50, 3});
    QTest::mouseMove(bar, {50, 41});
    QTest::mouseRelease(bar, Qt::LeftButton, {}, {50, 41});
    // The bar was pulled down by 38 pixels of 15 twips, 570 in all. The height may snap to the
    // grid, hence the tolerance of 142, half a step of 5 mm.
    EXPECT_NEAR(document->pageSettings().sectionHeight, height + 38 * 15, 142);
    EXPECT_EQ(document->page(), 1);
}

TEST_F(TestPane, SectionsComeGoAndClose) {
    // Describes the visible sections from top to bottom, "#" for one that shows the red box and
    // "." for an empty one. The result is sorted by height on the pane because the windows are not
    // found in that order for certain.
    const auto shown = [&] {
        QApplication::processEvents();
        QList<std::pair<int, bool>> sections;  // from above, and whether something is on them
        for (FormCanvas* canvas : pane->findChildren<FormCanvas*>("pictSpltWin"))
            if (canvas->isVisible())
                sections += {canvas->mapTo(pane.get(), QPoint()).y(),
                             canvas->grab().toImage().pixelColor(60, 60) == QColor(Qt::red)};
        std::ranges::sort(sections);
        std::string marks;
        for (const auto& [y, marked] : sections) marks += marked ? '#' : '.';
        return marks;
    };
    ASSERT_TRUE(document->newForm(FormKind::kVariable));
    document->edit([&](std::int32_t form, bool) {
        BoxInfo box{300, 300, 2000, 1000, 1, 2, 1, 0, 0, 0xFF, 0xFFFFFF, 0, 0, 0};
        ExtendedDrawAttributes look{};
        look.gradColors = 1;
        return blyBoxPutInfo(form, &box, &look);
    });
    EXPECT_EQ(shown(), "#");
    ASSERT_TRUE(document->insertPage());
    EXPECT_EQ(shown(), "#.");
    // A section is inserted behind the current one. Turning to page 1 first puts the new one in
    // the middle, and it is current when it moves up, above the box.
    ASSERT_TRUE(document->turnPage(1));
    ASSERT_TRUE(document->insertPage());
    EXPECT_EQ(shown(), "#..");
    ASSERT_TRUE(document->movePage(-1));
    EXPECT_EQ(shown(), ".#.");
    document->setZoom(50);
    document->setZoom(100);
    EXPECT_EQ(shown(), ".#.");

    // The current window closes and the next one is current; the section stays.
    auto* close = canvas().parentWidget()->findChild<QWidget*>("btnSpltEnd");
    // Closing hides a window without deleting its section: the count stays 3 while two are shown.
    // Turning to page 1 further down opens it again.
    QTest::mouseClick(close, Qt::LeftButton);
    EXPECT_EQ(shown(), "#.");
    EXPECT_EQ(document->page(), 2);
    EXPECT_EQ(document->pageCount(), 3);
    ASSERT_TRUE(document->turnPage(3));
    ASSERT_TRUE(document->deletePage());
    EXPECT_EQ(shown(), "#");
    ASSERT_TRUE(document->turnPage(1));
    EXPECT_EQ(shown(), ".#");

    // Rulers come and go without turning a page.
    for (const bool rulers : {false, true}) {
        settings->set(keys::kDispRuler, rulers);
        document->refreshView();
        EXPECT_EQ(shown(), ".#");
        EXPECT_EQ(document->page(), 1);
    }
    // What was changed last is shown, though another section was current at once.
    document->turnPage(2);
    selectAll();
    // Changes page 2 and turns away directly. The window of page 2 still has to be repainted, so
    // no mark may remain.
    document->edit([](std::int32_t form, bool undo) { return blyObjectsDelete(form, undo); });
    document->turnPage(1);
    EXPECT_EQ(shown(), "..");
}

TEST_F(TestPane, FormsWithMoreSectionsOpenWhateverTheMode) {
    ASSERT_TRUE(document->newForm(FormKind::kVariable));
    while (document->pageCount() < 4) ASSERT_TRUE(document->insertPage());
    ASSERT_TRUE(document->saveAs(at("long.oxf")));
    ASSERT_TRUE(document->newForm(FormKind::kVariable));
    ASSERT_TRUE(document->setPaper(3, true));
    // The answer that waits for the question which newForm puts about the form left behind.
    questions.answers = {Questions::Answer::kNo};
    ASSERT_TRUE(document->newForm(FormKind::kFixed));
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting));
    // Opens four sections from the mode for printing and from a form of the fixed kind. The pane
    // has to go back to designing and make a window for each section.
    ASSERT_TRUE(document->openForm(at("long.oxf")));
    EXPECT_EQ(document->mode(), Mode::kFormDesign);
    EXPECT_EQ(pane->findChildren<FormCanvas*>("pictSpltWin").size(), 4);
}

TEST_F(TestPane, DraggingScrolls) {
    auto* bar = pane->findChild<QScrollBar*>("HScroll");
    addBox(2004);
    press({3000, 1500});
    for (int x = 3000; x < 13500; x += 300) move({x, 1500});
    EXPECT_GT(bar->value(), 0);
    release({13500, 1500});
    // The mouse travels 10500 twips from where it took hold, so the box should arrive at 2004 +
    // 10500 = 12504, give or take a step of the grid. Scrolling under the mouse must not add to
    // the way.
    EXPECT_NEAR(selected().x(), 12504, 300);
}

TEST_F(TestPane, TheWheelScrollsAndTheBarOfPagesTurns) {
    ASSERT_TRUE(document->insertPage());
    auto& pages = *pane->findChild<QScrollBar*>("VScrollPage");
    QTest::keyClick(&pages, Qt::Key_Home);
    EXPECT_EQ(document->page(), 1);
    QTest::keyClick(&pages, Qt::Key_Down);
    EXPECT_EQ(document->page(), 2);
    for (const FormKind kind : {FormKind::kFixed, FormKind::kVariable}) {
        questions.answers = {Questions::Answer::kNo};
        ASSERT_TRUE(document->newForm(kind));
        while (kind == FormKind::kVariable && document->pageCount() < 5) document->insertPage();
        document->turnPage(1);
        QApplication::processEvents();
        QWheelEvent turn({50, 50}, canvas().mapToGlobal(QPointF(50, 50)), {}, {0, -120}, {}, {},
                         Qt::NoScrollPhase, false);
        QSpontaneKeyEvent::setSpontaneous(&turn);  // it goes on to who scrolls
        const int top = canvas().mapTo(pane.get(), QPoint()).y();
        qApp->notify(&canvas(), &turn);
        // One notch towards the user moves the canvas up in the pane.
        EXPECT_LT(canvas().mapTo(pane.get(), QPoint()).y(), top);
    }
}

TEST_F(TestPane, TellsPaperGridAndPlace) {
    PageSettings page = document->pageSettings();
    setStandardPaper(page, 5, false, *settings);
    document->setPageSettings(page);
    EXPECT_EQ(viewSummary(*document), "A4 縦  5mm 5mm  100%");
    // 1417 twips are 25 mm, and a place above the zero point is told as 0.
    EXPECT_EQ(placeText(*document, {1417, -50}), "(25mm,0mm)");
    EXPECT_EQ(sizeText(*document), "190 x 277");
    page = document->pageSettings();
    setStandardPaper(page, 3, true, *settings);
    page.canvasGridIndexX = 9;
    page.canvasGridIndexY = 5;
    page.labels = {true, 2, 5, {4819, 2835}, {}};
    document->setPageSettings(page);
    EXPECT_EQ(viewSummary(*document), "A3 横  10CPI 6LPI  100%    ﾗﾍﾞﾙ印刷");
    EXPECT_EQ(placeText(*document, {99999, 240}), "(33,1)");
    // The size of the label in columns and lines, rounded: 2835 / 240 is 11.8, told as 12.
    EXPECT_EQ(pane->findChild<QLabel*>("LabelXY")->text(), "33 x 12");
}

}  // namespace
}  // namespace designer
