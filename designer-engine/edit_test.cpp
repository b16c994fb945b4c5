// What the calls of the editing library do to a page.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <ctime>
#include <functional>
#include <limits>

#include "designer-engine/test_form.h"
#include "engine/form/calculated_fields.h"
#include "engine/form/field_order.h"

namespace ox {
namespace {

using testing::ElementsAre;
using Places = std::vector<platform::POINT>;

// Tests pass a copy of this, since a put call may write into its argument, as the turned box in
// the first test shows.
constexpr LineInfo kLine{0, 0, 100, 100, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0};

// Called for its effect on the selection; what was hit is thrown away. It adds to what is selected
// already, so tests that want one object alone call blyObjectsUnselect first.
void selectAt(const TestForm& form, std::int32_t x, std::int32_t y) {
    std::int32_t kind = 0;
    std::int32_t index = 0;
    blyCursorGetObjectInfo(form, x, y, &kind, &index);
}

TEST(Create, TurnsBoxesRoundAndKeepsTheDirectionOfLines) {
    TestForm form;
    // A width of -100 from 500 covers 400 to 500. The put call stores that as left 400 and width
    // 100 and writes it back into the caller's struct.
    BoxInfo box{500, 0, -100, 50, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0};
    ASSERT_EQ(blyBoxPutInfo(form, &box, &kPlainLook), 0);
    EXPECT_EQ(box.sx, 400);
    EXPECT_EQ(box.width, 100);
    LineInfo line = kLine;
    // The sign of a line's extent must survive: turned round like a box, a line that falls to the
    // left would become the other diagonal.
    line.width = -100;
    ASSERT_EQ(blyLinePutInfo(form, &line, &kPlainLook), 0);
    LineInfo stored;
    ExtendedDrawAttributes look;
    ASSERT_EQ(blyLineGetInfo(form, &stored, &look), 0);
    EXPECT_EQ(stored.width, -100);
    EXPECT_EQ(look.shadowSoftEdge, 200);
}

TEST(Create, SelectsOnlyTheNewObject) {
    TestForm form;
    LineInfo line = kLine;
    BoxInfo box{500, 0, 100, 50, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0};
    ASSERT_EQ(blyLinePutInfo(form, &line, &kPlainLook), 0);
    ASSERT_EQ(blyBoxPutInfo(form, &box, &kPlainLook), 0);
    ASSERT_EQ(form.addText(0, 0, "x"), 0);
    // Were the line or the box still selected, this would delete it too, and selecting all would
    // find fewer than 2 objects.
    ASSERT_EQ(blyObjectsDelete(form, 1), 0);
    std::int32_t kind = 0;
    EXPECT_EQ(blyObjectsSelectAll(form, &kind), 2);
}

TEST(Create, NumbersOfCallersPassTheLimitsOfFiles) {
    constexpr std::int32_t kLeast = std::numeric_limits<std::int32_t>::min();
    constexpr std::int32_t kMost = std::numeric_limits<std::int32_t>::max();
    constexpr std::int32_t kFar = 10'000'000;
    TestForm form;
    // The numbers are cut to 10,000,000 either way before the box is turned round. The left
    // becomes 10,000,000 and the width -10,000,000, which together make a box from 0 that is
    // 10,000,000 wide.
    BoxInfo box{kMost, kLeast, kLeast, kMost, 65536 + 100, 1, 1, 500, 15, 0, 0, 0, 0, 0};
    ASSERT_EQ(blyBoxPutInfo(form, &box, &kPlainLook), 0);
    const auto& stored = form.page().records<BOX2>()[0];
    EXPECT_EQ(stored.sx, 0);
    EXPECT_EQ(stored.width, kFar);
    EXPECT_EQ(stored.sy, -kFar);
    // Property 50 is the left edge, and a later change obeys the same limit as creation. The
    // reference taken above sees the new value in the record.
    EXPECT_EQ(blyObjectsChangeInfo(form, 50, kMost, 0, 1), 0);
    EXPECT_EQ(stored.sx, kFar);

    // At a resolution that no device has, a pixel has no length.
    blyPutVbInfo(form, 1, 0, 0, 0, 3'000'000, kMost, 1, kMost, kMost, kLeast, kMost, 0, 0, 0, 0, 1,
                 0, 0, 0, 0, 0, 0, 0, 0, 0);
    EXPECT_EQ(blyDrawAllObj(form), 0);
}

TEST(Create, CutsTextsIntoRecords) {
    TestForm form;
    // The counts add up, because all texts go onto one page. A record takes 32 characters, so the
    // texts need 1, 2 and 1024 records: 1, then 3, then 1027.
    for (const auto& [length, records] : {std::pair{32, 1}, {33, 3}, {32767, 1027}}) {
        ASSERT_EQ(form.addText(0, 0, std::string(length, 'x')), 0);
        EXPECT_EQ(form.page().count(TEXT2), records);
    }
    // Lengths from 1 to 32767 are accepted above; these lie just outside that range or below zero
    // and must be refused.
    for (const std::int32_t length : {0, -5, 32768}) {
        TextInfo info{};
        info.textLen = length;
        EXPECT_EQ(blyTextPutInfo(form, &info, &kPlainLook, "x", 0, nullptr), -1);
    }
}

TEST(Create, TakesUtf16AndRichText) {
    TestForm form;
    struct Case {
        const char* rich;
        const char16_t* text;
    };
    for (const auto& [rich, text] :
         {Case{"{\\u0065?\\u0066?}", u"AB"},
          Case{"{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}\\pard\\'82\\'a0 b\\par\r\nc\\tab d\\par\r\n}",
               u"\u3042 b\r\nc\td"},
          Case{"{\\rtf1\\uc1 \\u12354?\\u-10179?\\u-8704?\\{x\\}}", u"\u3042\U0001F600{x}"}}) {
        TextInfo info{};
        info.unicode = 1;
        // This length does not match the rich text. The call works out the real one and writes it
        // back in bytes, two for each UTF-16 unit, so AB gives 4.
        info.textLen = 1;
        ASSERT_EQ(blyTextPutInfo(form, &info, &kPlainLook, rich, 0, nullptr), 0);
        const std::u16string expected = text;
        EXPECT_EQ(info.textLen, 2 * static_cast<std::int32_t>(expected.size()));
        // Room for eight characters for each UTF-16 unit and three more; for AB, with a textLen of
        // 4, that is 19.
        std::vector<char> braces(4 * info.textLen + 3);
        // The extra unit starts as a question mark, so the comparison below also proves that a
        // terminating zero was written.
        std::u16string wide(info.textLen / 2 + 1, u'?');
        ASSERT_EQ(blyTextGetString(form, braces.data(), wide.data(), 0), 0);
        EXPECT_EQ(wide, expected + u'\0');
        // What was read makes the same text again.
        ASSERT_EQ(blyTextChangeInfo2(form, &info, &kPlainLook, braces.data(), 0, nullptr), 0);
        ASSERT_EQ(blyTextGetString(form, braces.data(), wide.data(), 0), 0);
        EXPECT_EQ(wide, expected + u'\0');
    }
}

TEST(Create, CollectsThePointsOfAPolygon) {
    TestForm form;
    // Index 0 starts a new collection, and the points themselves count from 1.
    EXPECT_EQ(blyPushPolygonPoint(form, 0, 0, 0, 1, 1), 0);
    EXPECT_EQ(blyPushPolygonPoint(form, 1000, 500, 1, 1, 1), 0);
    // A point on the same place as the one before it is refused with a code of its own, and the
    // index stays free: the next call uses 2 again.
    EXPECT_EQ(blyPushPolygonPoint(form, 1000, 500, 2, 1, 1), -2);
    EXPECT_EQ(blyPushPolygonPoint(form, 1100, 500, 2, 1, 1), 0);
    EXPECT_EQ(blyPushPolygonPoint(form, 0, 0, 10001, 1, 1), -1);
    EXPECT_EQ(blyPushPolygonPoint(form, 0, 0, 4, 1, 1), -1);  // point 3 is missing
    const PolygonInfo info{1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    // Two points do not make a polygon. The refusal keeps what was collected, so the loop below
    // can go on with point 3.
    EXPECT_EQ(blyPolygonPutInfo(form, &info, &kPlainLook), -1);
    for (int i = 3; i <= 8; ++i) EXPECT_EQ(blyPushPolygonPoint(form, 900, 500 + i, i, 1, 1), 0);
    ASSERT_EQ(blyPolygonPutInfo(form, &info, &kPlainLook), 0);
    EXPECT_EQ(form.page().count(POLYGON2), 2);
    // Eight points need a second record, whose first entry is a distance: x 900 less the 1000 of
    // the first point.
    EXPECT_EQ(form.page().records<POLYGON2>()[1].pointX[0], -100);  // from the first point

    // Starting a new collection first shows that the eight points read below come from the page
    // and are not left over from the drawing.
    blyPushPolygonPoint(form, 0, 0, 0, 1, 1);
    std::int32_t x, y, width, height, count;
    PolygonInfo read;
    ExtendedDrawAttributes look;
    ASSERT_EQ(blyPolygonGetInfo(form, &x, &y, &width, &height, &count, &read, &look), 0);
    EXPECT_EQ(count, 8);
    // The points reach from 900 to 1100.
    EXPECT_EQ(width, 200);
    // A point on the upper edge, then the whole polygon moved.
    EXPECT_EQ(blyPolygonCut(form, 1050, 580), -1);
    // The numbers are a distance and not a place: the leftmost point was at 900, and the record
    // ends up with 910.
    EXPECT_EQ(blyPolygonChangeStartPtr(form, 10, 20), 0);
    ASSERT_EQ(blyPolygonChangeInfo(form, 8, &read, &look), 0);
    EXPECT_EQ(form.page().records<POLYGON2>()[0].sx, 910);
}

// A drag reads the polygon between the click on a point and the first movement.
TEST(Change, DragsThePointThatWasClicked) {
    TestForm form;
    blyPushPolygonPoint(form, 0, 0, 0, 1, 1);
    for (const auto& [i, x, y] : {std::tuple{1, 0, 0}, {2, 1000, 0}, {3, 1000, 1000}})
        blyPushPolygonPoint(form, x, y, i, 1, 1);
    PolygonInfo info{1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    ASSERT_EQ(blyPolygonPutInfo(form, &info, &kPlainLook), 0);
    std::int32_t x, y, width, height, count;
    // The click is 10 off the second point in both directions and still takes hold of it. The
    // three results are only needed as arguments here; the next call overwrites them.
    EXPECT_EQ(blyCursorCheckSelectObject(form, 1010, 10, &x, &y, &width), 52);
    ExtendedDrawAttributes look;
    // This read supplies the count and the attributes for writing back. It must not forget which
    // point was clicked, because the call after it is told only the new place.
    ASSERT_EQ(blyPolygonGetInfo(form, &x, &y, &width, &height, &count, &info, &look), 0);
    ASSERT_EQ(blyPolygonChangeMidPtr(form, 2000, 300), 0);
    ASSERT_EQ(blyPolygonChangeInfo(form, count, &info, &look), 0);
    // Callers count points from 1, this list from 0, so entry 1 is the second point.
    EXPECT_EQ(form.page().points(POLYGON2, 0)[1], (platform::POINT{2000, 300}));
}

TEST(Change, WritingBackWhatWasReadIsNoChange) {
    TestForm form;
    form.addBox(100, 100, 200, 200);
    BoxInfo info;
    ExtendedDrawAttributes look;
    ASSERT_EQ(blyBoxGetInfo(form, &info, &look), 0);
    // The result -1 stands for nothing having changed, which a caller has to tell apart from a
    // real edit.
    EXPECT_EQ(blyBoxChangeInfo(form, &info, &look), -1);
    look.gradColor1 = 5;
    EXPECT_EQ(blyBoxChangeInfo(form, &info, &look), 0);

    LineInfo line = kLine;
    blyLinePutInfo(form, &line, &kPlainLook);
    // The attributes still hold what was read from the box. Starting again from those the line was
    // made with leaves the gradient colour as the one difference.
    look = kPlainLook;
    look.gradColor1 = 5;  // a line shows no gradient
    EXPECT_EQ(blyLineChangeInfo(form, &line, &look), -1);
    // A shadow does show on a line, so the same call now counts as a change.
    look.shadowOn = 1;
    EXPECT_EQ(blyLineChangeInfo(form, &line, &look), 0);
}

TEST(Change, ANewTextKeepsItsPlaceInTheOrder) {
    TestForm form;
    form.addText(0, 0, "below");
    form.addBox(0, 5000, 100, 100);
    // The box was made last and is therefore selected; without this the click would add the text
    // to it.
    blyObjectsUnselect(form);
    selectAt(form, 10, 10);
    TextInfo info;
    ExtendedDrawAttributes look;
    ASSERT_EQ(blyTextGetInfo(form, &info, &look), 0);
    const std::string longer(100, 'y');
    info.textLen = 100;
    // This call gets no string, so it cannot make the text longer than the five characters it has,
    // and it refuses.
    EXPECT_EQ(blyTextChangeInfo(form, &info, &look), -1);
    ASSERT_EQ(blyTextChangeInfo2(form, &info, &look, longer.c_str(), 0, nullptr), 0);
    // The longer text needs four records in place of one, but it has to stay below the box, at the
    // first place of the draw order.
    EXPECT_EQ(form.page().drawList()[0].obj, TEXT2);
    char text[101];
    ASSERT_EQ(blyTextGetString(form, text, nullptr, 0), 0);
    EXPECT_EQ(text, longer);
}

// One edit of a box and a line: code, a and b go straight to blyObjectsChangeInfo, and the
// expected places follow the draw order.
struct Change {
    const char* what;
    std::int32_t snapMode;
    std::int32_t code, a, b;
    Places expected;
};

TEST(Change, MovesAndSetsPlaces) {
    // Code 1 moves by a distance. In snap mode 3 the result goes to the nearest multiple of 144:
    // 110 and 100 both become 144, 1010 becomes 1008 and 500 becomes 432. Code 50 sets the left
    // edge of each object and leaves its top alone.
    for (const Change& change : {Change{"move", 2, 1, 10, 0, {{110, 100}, {1010, 500}}},
                                 Change{"onto the grid", 3, 1, 10, 0, {{144, 144}, {1008, 432}}},
                                 Change{"same left edge", 1, 50, 70, 0, {{70, 100}, {70, 500}}}}) {
        TestForm form;
        form.document().designer.snapMode = change.snapMode;
        form.addBox(100, 100, 200, 200);
        form.addLine(1000, 500, 100, 100);
        form.selectAll();
        EXPECT_EQ(blyObjectsChangeInfo(form, change.code, change.a, change.b, 1), 0);
        EXPECT_EQ(form.places(), change.expected) << change.what;
    }
}

TEST(Change, ASelectButtonStaysOneAmongTexts) {
    TestForm form;
    form.addField(0, 0, "text");
    form.addField(0, 500, "button");
    Data2Record* fields = form.page().records<DATA2>().data();
    // A wordWrap of 12 is what makes this field a select button. The values go directly into the
    // record, because the property call below would not set them on a text.
    fields[1].wordWrap = 12;
    fields[1].outline = 3;
    form.selectAll();
    // Property 34 is wordWrap and 37 is outline. The text takes the 1 and the button keeps both of
    // its values, yet the call succeeds.
    for (const std::int32_t code : {34, 37})
        ASSERT_EQ(blyObjectsChangeInfo(form, code, 1, 0, 1), 0);
    EXPECT_EQ(std::tuple(fields[0].wordWrap, fields[0].outline), std::tuple(1, 1));
    EXPECT_EQ(std::tuple(fields[1].wordWrap, fields[1].outline), std::tuple(12, 3));
    // The way back is closed too: 12 does not turn a text into a button.
    ASSERT_EQ(blyObjectsChangeInfo(form, 34, 12, 0, 1), 0);
    EXPECT_EQ(fields[0].wordWrap, 1);
}

TEST(Change, AnArcKeepsItsSizeWhenItMovesOntoTheGrid) {
    TestForm form;
    form.document().designer.snapMode = 4;
    // Neither 1010 nor 510 is a multiple of 144, so an arc whose far corner was snapped as well
    // would change its size.
    ArcInfo arc{100, 100, 1010, 510, 505, 0, 1010, 255, 1, 1, 1, 0, 0, 0, 0, 0, 0};
    ASSERT_EQ(blyArcPutInfo(form, &arc, &kPlainLook), 0);
    ASSERT_EQ(blyObjectsChangeInfo(form, 1, 10, 0, 1), 0);
    ExtendedDrawAttributes look;
    ASSERT_EQ(blyArcGetInfo(form, &arc, &look), 0);
    // The corner moves to 110, 100 and from there to 144, 144. The end point stays 505, 0 because
    // it is kept relative to that corner.
    EXPECT_EQ(std::tuple(arc.sx, arc.sy, arc.width, arc.height), std::tuple(144, 144, 1010, 510));
    EXPECT_EQ(std::tuple(arc.x1, arc.y1), std::tuple(505, 0));
}

TEST(Change, ScalesFromBoxToBox) {
    TestForm form;
    form.addBox(100, 100, 200, 200);
    // The first four numbers are the box to scale from. With a width of 0 there is no factor, so
    // the call refuses.
    EXPECT_EQ(blyObjectsChangeSize(form, 0, 0, 0, 1000, 0, 0, 500, 2000, 1), -2);
    // Widths are halved and heights doubled, and places scale with them: left 100 becomes 50, top
    // 100 becomes 200, and the size of 200 by 200 becomes 100 by 400.
    ASSERT_EQ(blyObjectsChangeSize(form, 0, 0, 1000, 1000, 0, 0, 500, 2000, 1), 0);
    const Box2Record& box = form.page().records<BOX2>()[0];
    EXPECT_EQ(std::tuple(box.sx, box.sy, box.width, box.height), std::tuple(50, 200, 100, 400));
    // The factor is 2 across and 1 down, so the width of 100 becomes 200, with extents beyond the
    // range of 16 bits.
    ASSERT_EQ(blyObjectsChangeSize(form, 0, 0, 60000, 60000, 0, 0, 120000, 60000, 1), 0);
    EXPECT_EQ(box.width, 200);
}

TEST(Change, AlignsToTheTopmostOrLeftmost) {
    // In the first case the box with top 0 sets the left edge, although another lies further left.
    // In the second, two boxes share the top 50, and the one at 200 wins over the one at 300.
    for (const auto& [boxes, left] : {std::pair{Places{{100, 0}, {50, 100}, {200, 50}}, 100},
                                      std::pair{Places{{300, 50}, {100, 80}, {200, 50}}, 200}}) {
        TestForm form;
        for (const platform::POINT& place : boxes) form.addBox(place.x, place.y, 10, 10);
        form.selectAll();
        ASSERT_EQ(blyObjectsResize(form, BLY_BOX, 50), 0);
        for (const platform::POINT& place : form.places()) EXPECT_EQ(place.x, left);
        // The selection holds no line, so there is nothing to align.
        EXPECT_EQ(blyObjectsResize(form, BLY_LINE, 50), -1);
    }
}

TEST(Change, AGroupMovesAndGrowsAsAWhole) {
    TestForm form;
    form.addBox(1000, 1000, 100, 100);
    form.addBox(1900, 1900, 100, 100);
    form.selectAll();
    ASSERT_EQ(blyObjectsGroup(form, 1), 0);
    form.document().designer.snapMode = 3;
    ASSERT_EQ(blyObjectsChangeInfo(form, 1, 3, 3, 1), 0);  // its corner goes onto the grid
    const auto boxes = form.page().records<BOX2>();
    EXPECT_EQ(boxes[0].sx, 1008);
    // The corner goes from 1000 to 1003 and on to 1008. Both members move by those 8, although
    // 1908 is no multiple of 144: members are not snapped one by one.
    EXPECT_EQ(boxes[1].sx, 1908);
    ASSERT_EQ(blyObjectsChangeInfo(form, 50, 0, 0, 1), 0);
    // The group is 1000 wide at this point, so 2000 doubles it: the second box goes from 900 to
    // 1800 and its width from 100 to 200.
    ASSERT_EQ(blyObjectsChangeInfo(form, 52, 2000, 0, 1), 0);
    EXPECT_EQ(boxes[0].sx, 0);
    EXPECT_EQ(boxes[1].sx, 1800);
    EXPECT_EQ(boxes[1].width, 200);
}

TEST(Change, AGroupKeepsAnExtent) {
    TestForm form;
    form.addBox(1000, 1000, 100, 100);
    form.addBox(1900, 1900, 100, 100);
    form.selectAll();
    ASSERT_EQ(blyObjectsGroup(form, 1), 0);
    // With a width of 0 all members would fall onto one edge, and no later widening could tell
    // them apart again.
    EXPECT_EQ(blyObjectsChangeInfo(form, 52, 0, 0, 1), BLY_REFUSED);
    form.addBox(3000, 1000, 100, 100);
    form.selectAll();
    // In a mixed selection the group is passed over and the single box takes the 0; the call
    // succeeds because something was changed.
    for (const int property : {52, 53}) EXPECT_EQ(blyObjectsChangeInfo(form, property, 0, 0, 1), 0);
    const auto boxes = form.page().records<BOX2>();
    EXPECT_EQ(boxes[1].sx, 1900);
    EXPECT_EQ(boxes[1].height, 100);
    EXPECT_EQ(boxes[2].width, 0);

    // One that has none already, as older forms may, can be widened.
    form.page().records<GROUP>()[0].width = 0;
    // No factor leads from 0 to 500, so the members cannot be scaled. They go to the left edge of
    // the group and take its whole new width.
    ASSERT_EQ(blyObjectsChangeInfo(form, 52, 500, 0, 1), 0);
    EXPECT_EQ(boxes[1].sx, 1000);
    EXPECT_EQ(boxes[1].width, 500);
}

TEST(Arrange, OrdersTheSelection) {
    struct Case {
        std::int32_t (*move)(std::int32_t);
        std::vector<int> selected;
        Places order;
    };
    // Forward puts the selected boxes at the end of the order, where they are drawn last, and
    // backward puts them at the start. Both keep their order among themselves, so 0 and 2 forward
    // gives the same result as 1 and 3 backward.
    for (const auto& [move, selected, order] :
         {Case{blyObjectsForward, {0, 2}, {{1000, 0}, {3000, 0}, {0, 0}, {2000, 0}}},
          Case{blyObjectsBackward, {1, 3}, {{1000, 0}, {3000, 0}, {0, 0}, {2000, 0}}}}) {
        TestForm form;
        for (int i = 0; i < 4; ++i) form.addBox(1000 * i, 0, 500, 500);
        blyObjectsUnselect(form);
        // The middle of a box that is 500 wide and starts at a multiple of 1000.
        for (int i : selected) selectAt(form, 1000 * i + 250, 250);
        ASSERT_EQ(move(form), 0);
        EXPECT_EQ(form.places(), order);
        form.undo();
        form.redo();
        EXPECT_EQ(form.places(), order);
    }
}

TEST(Rename, IsFollowedByFormulas) {
    TestForm form;
    // The name net occurs alone, inside network and inside 8%net, which is a field of its own
    // below. Only the first kind may be renamed. The 300 digits put the last occurrence far behind
    // the others.
    const std::string longFormula = "T[1:1]+net*2+8%net+network+" + std::string(300, '1') + "+net";
    form.addField(1000, 3000, "grouped\t#\tnet+tax");
    form.addBox(0, 2900, 3000, 1000);
    form.selectAll();
    ASSERT_EQ(blyObjectsGroup(form, 1), 0);
    form.addField(1000, 2000, "total\t#\t" + longFormula);
    form.addField(1000, 5000, "8%net");
    form.addField(1000, 1000, "net");
    const auto places = form.places();
    // Takes the part between the tab behind the # and the next tab. The order of the names is that
    // of the expected list, so entry 1 is the formula of total.
    const auto formulas = [&] {
        std::vector<std::string> texts;
        for (const char* name : {"grouped", "total"}) {
            const auto field = findFieldHead(form.page(), DATA2, name);
            const std::string text = form.page().text(DATA2, field.value());
            const std::size_t begin = text.find('#') + 2;
            texts.push_back(text.substr(begin, text.find('\t', begin) - begin));
        }
        return texts;
    };
    const auto before = formulas();

    const std::string renamed = "net_amount_of_this_month\t#\t\t\t0";
    // The field net was added last and is still selected, so the change goes to it; the place is
    // its own and nothing moves.
    const auto info = textAt<DataInfo>(1000, 1000, renamed);
    ASSERT_EQ(blyDataChangeInfo2(form, &info, &kPlainLook, renamed.c_str()), 0);
    const std::string after = "net_amount_of_this_month";
    const std::vector<std::string> expected = {
        after + "+tax",
        "T[1:1]+" + after + "*2+8%net+network+" + std::string(300, '1') + "+" + after};
    EXPECT_EQ(formulas(), expected);
    EXPECT_EQ(form.places(), places);
    // The group refers to its members by index, so it has to follow when a longer formula gives
    // the field other records.
    EXPECT_EQ(form.page().members(0)[0].index, *findFieldHead(form.page(), DATA2, "grouped"));
    const platform::ContentKey done = form.contents();
    const auto selectedName = [&] {  // of the one object that is
        std::string text(1000, '\0');
        EXPECT_EQ(blyDataGetString(form, text.data()), 0);
        return text.substr(0, text.find('\t'));
    };
    // One undo takes back the new name and the formulas that followed it, and selects the renamed
    // field again.
    EXPECT_EQ(form.undo(), 1);
    EXPECT_EQ(selectedName(), "net");
    EXPECT_EQ(formulas(), before);
    EXPECT_EQ(form.places(), places);
    EXPECT_EQ(form.redo(), 1);
    EXPECT_EQ(selectedName(), after);
    EXPECT_EQ(form.contents(), done);

    // Putting and changing a grid take the same arguments, so the call itself is a parameter.
    const auto putGrid = [&](auto put, const std::string& text) {
        return put(form, 5000, 5000, 1000, 500, static_cast<std::int32_t>(text.size()), 0, 128, 0,
                   0, -1, 100, 100, 0, 0, text.c_str());
    };
    form.addField(1000, 4000, "sum\t#\t\tsum[t:1]");  // as it is read
    ASSERT_EQ(putGrid(blyGridPutInfo, "T\t1\t1\t#"), 0);
    // The grid is still selected from being put. Its new name reaches cell references in both
    // columns of a field, and t matches T, so case does not count.
    ASSERT_EQ(putGrid(blyGridChangeInfo2, "prices\t1\t1\t#"), 0);
    EXPECT_TRUE(formulas()[1].starts_with("prices[1:1]+net_amount_of_this_month*2+"));
    const auto sum = findFieldHead(form.page(), DATA2, "sum");
    EXPECT_EQ(form.page().text(DATA2, sum.value()), "sum\t#\t\tsum[prices:1]\t\t\t\t0");
}

TEST(Rename, ARunningTotalGoesOnAddingToItself) {
    TestForm form;
    const std::string number = "the_amounts_of_all_pages";
    form.addField(0, 0, number + "\t#\t" + number + "+amount");
    form.addField(0, 0, "double\t#\t" + number + "*2");
    // Renames the selected field and types its formula along with the name, as a dialog that shows
    // both would do.
    const auto rename = [&](const std::string& field) {
        const std::string text = field + "\t\t0";
        const auto info = textAt<DataInfo>(0, 0, text);
        return blyDataChangeInfo2(form, &info, &kPlainLook, text.c_str());
    };
    // A missing field gives an empty text, so the comparison fails instead of reading a field that
    // is not there.
    const auto text = [&](const char* name) {
        const auto field = findFieldHead(form.page(), DATA2, name);
        return field ? form.page().text(DATA2, *field) : "";
    };
    const auto selected = [&] {
        std::string name(1000, '\0');
        EXPECT_EQ(blyDataGetString(form, name.data()), 0);
        return name.substr(0, name.find('\t'));
    };
    std::int32_t kind, index;
    // The field added last is the selected one, so the running total has to be selected by its
    // name.
    blyFieldGetObjectInfo(form, number.c_str(), &kind, &index);
    // The formula is typed just as it is stored, still with the old name. It counts as unchanged
    // and follows, or the total would go on to miss itself.
    ASSERT_EQ(rename("sum\t#\t" + number + "+amount"), 0);
    EXPECT_EQ(selected(), "sum");
    EXPECT_EQ(form.undo(), 1);
    EXPECT_EQ(selected(), number);
    EXPECT_EQ(form.redo(), 1);
    EXPECT_EQ(selected(), "sum");
    EXPECT_EQ(text("sum"), "sum\t#\tsum+amount\t\t0");
    EXPECT_EQ(text("double"), "double\t#\tsum*2\t\t\t\t0");

    // Here the formula is edited together with the name, so sum stays although no field is called
    // that any more.
    ASSERT_EQ(rename("all\t#\tsum+amount*2"), 0);
    EXPECT_EQ(text("all"), "all\t#\tsum+amount*2\t\t0") << "as it was typed with the name";
}

// The name that a field gets by itself was typed by nobody.
TEST(Rename, OfANewFieldChangesNoFormula) {
    const auto select = [](const TestForm& form, const char* name) {
        std::int32_t kind, index;
        blyFieldGetObjectInfo(form, name, &kind, &index);
    };
    const auto copy = [&](const TestForm& form, const char* name) {
        select(form, name);
        blyObjectsCopy(form);
    };
    // Renames whatever is selected, so the steps of each case must end with net_2 selected.
    const auto name = [](const TestForm& form, const std::string& field) {
        const std::string text = field + "\t#\t\t\t0";
        const auto info = textAt<DataInfo>(0, 0, text);
        EXPECT_EQ(blyDataChangeInfo2(form, &info, &kPlainLook, text.c_str()), 0);
    };
    // The flag marks the name as one that the field got by itself; adding a field without it
    // counts as naming it.
    const auto draw = [](const TestForm& form, const char* field) {  // as users do
        form.document().designer.namesFieldsLater = true;
        form.addField(0, 0, field);
    };
    // The total tells what became of net+net_2 once net_2 is called tax: unchanged if that name
    // was made up by the designer, net+tax if somebody chose it.
    const struct {
        const char* what;
        std::function<void(const TestForm&)> steps;  // until the field is selected
        std::string_view total;
    } cases[] = {{"drawn", [&](const TestForm& form) { draw(form, "net_2"); }, "net+net_2"},
                 {"made by a program", [&](const TestForm& form) { form.addField(0, 0, "net_2"); },
                  "net+tax"},
                 {"a label, undo and redo in between",
                  [&](const TestForm& form) {
                      draw(form, "net_2");
                      form.addText(0, 0, "label");
                      select(form, "net_2");
                      name(form, "tax");
                      // The last undo takes the name tax away again. The field must then count as
                      // newly drawn, as it did before the first renaming.
                      for (const auto step : {&TestForm::undo, &TestForm::redo, &TestForm::undo})
                          (form.*step)();
                  },
                  "net+net_2"},
                 {"pasted alone",
                  [&](const TestForm& form) {
                      // The copy cannot be called net as well and gets the name net_2 by itself.
                      copy(form, "net");
                      form.paste();
                  },
                  "net+net_2"},
                 {"pasted with others",
                  [&](const TestForm& form) {
                      // All originals are gone when the copies arrive, so these keep their names,
                      // and net_2 is then a name like the others.
                      draw(form, "net_2");
                      form.selectAll();
                      blyObjectsCopy(form);
                      blyObjectsDelete(form, 1);
                      form.paste();
                      select(form, "net_2");
                  },
                  "net+tax"},
                 {"typed into another formula since",
                  [&](const TestForm& form) {
                      draw(form, "net_2");
                      // Writing the formula again, even word for word, means that its author typed
                      // net_2 and meant this field.
                      form.changeField("total\t#\tnet+net_2");
                      select(form, "net_2");
                  },
                  "net+tax"},
                 {"an older one that came back",
                  [&](const TestForm& form) {
                      draw(form, "net_2");
                      form.addField(0, 0, "other");
                      select(form, "net_2");
                      blyObjectsDelete(form, 1);
                      draw(form, "net_2");
                      // The first undo removes the second net_2, the next one brings back the
                      // deleted field, which is no longer the newest.
                      for (int i = 0; i < 2; ++i) form.undo();
                  },
                  "net+tax"}};
    for (const auto& [what, steps, expected] : cases) {
        TestForm form;
        form.addField(0, 0, "total\t#\tnet+net_2");
        form.addField(0, 0, "net");
        steps(form);
        name(form, "tax");
        const auto total = findFieldHead(form.page(), DATA2, "total");
        EXPECT_EQ(expressionOf(form.page().text(DATA2, total.value())), expected) << what;
    }
    TestForm form;  // nor its own one
    // Unlike the running total above, this field keeps the old name in its own formula when it is
    // renamed.
    draw(form, "net_2\t#\tnet+net_2");
    std::string text = "total\t#\tnet+net_2\t\t0";
    const auto info = textAt<DataInfo>(0, 0, text);
    EXPECT_EQ(blyDataChangeInfo2(form, &info, &kPlainLook, text.c_str()), 0);
    EXPECT_EQ(blyDataGetString(form, text.data()), 0);
    EXPECT_TRUE(text.starts_with("total\t#\tnet+net_2"));
}

// Such a formula would have another result; one that misses its field has none, and tells so.
TEST(Rename, ToWhatFormulasDoNotReadAsAName) {
    // Rewritten, net*2 would be 2024*2, which is 4048, or a-b*2, which subtracts twice b from a.
    for (const char* const name : {"2024", "a-b"}) {
        TestForm form;
        form.addField(1000, 2000, "total\t#\tnet*2");
        form.addField(1000, 1000, "net");
        const std::string renamed = std::string(name) + "\t#\t\t\t0";
        const auto info = textAt<DataInfo>(1000, 1000, renamed);
        ASSERT_EQ(blyDataChangeInfo2(form, &info, &kPlainLook, renamed.c_str()), 0);
        const auto total = findFieldHead(form.page(), DATA2, "total");
        EXPECT_EQ(form.page().text(DATA2, total.value()), "total\t#\tnet*2\t\t\t\t0") << name;
    }
}

// Their names select them, so that they can be looked at.
TEST(Arrange, FieldsStayInTheirGroup) {
    TestForm form;
    form.addField(1000, 1000, "amount");
    form.addBox(0, 0, 3000, 3000);
    form.selectAll();
    ASSERT_EQ(blyObjectsGroup(form, 1), 0);
    std::int32_t kind = 0, index = 0;
    // Finding a field by its name selects it alone, even inside a group, where a click takes the
    // group.
    ASSERT_EQ(blyFieldGetObjectInfo(form, "amount", &kind, &index), DATA2);
    DataInfo info;
    ExtendedDrawAttributes look;
    ASSERT_EQ(blyDataGetInfo(form, &info, &look), 0);
    info.sx += 5000;
    EXPECT_EQ(blyDataChangeInfo(form, &info, &look), -1);
    // Reading again drops the refused place from the struct; with it the next change would be
    // refused as well.
    ASSERT_EQ(blyDataGetInfo(form, &info, &look), 0);
    EXPECT_EQ(info.sx, 1000);
    info.bold = 1;  // which moves nothing
    EXPECT_EQ(blyDataChangeInfo(form, &info, &look), 0);
    ASSERT_EQ(blyDataGetInfo(form, &info, &look), 0);
    EXPECT_EQ(info.bold, 1);
}

TEST(Arrange, GroupsHoldGroups) {
    TestForm form;
    for (int i = 0; i < 11; ++i) form.addBox(1000 * i, 0, 500, 500);
    form.selectAll();
    ASSERT_EQ(blyObjectsGroup(form, 1), 0);
    EXPECT_EQ(form.page().count(GROUP), 2);  // ten members in a record
    form.addLine(0, 1000, 500, 500);
    form.selectAll();
    ASSERT_EQ(blyObjectsGroup(form, 1), 0);
    // Only the outer group is in the draw order; its members are reached through it.
    EXPECT_EQ(form.page().drawListUsed, 1);
    ASSERT_EQ(blyObjectsUngroup(form, 1), 0);
    // Ungrouping opens one level: the inner group and the line are selected, and the eleven boxes
    // stay together.
    EXPECT_EQ(form.document().designer.selectionCount, 2);
    EXPECT_EQ(form.page().drawList()[0].obj, GROUP);
    form.selectAll();
    ASSERT_EQ(blyObjectsDelete(form, 1), 0);
    EXPECT_EQ(GabageCollection(form), 0);
    // Deleting a group takes its members with it, also those that belonged to it through another
    // level.
    EXPECT_EQ(form.page().count(BOX2), 0);

    form.addLine(0, 0, 500, 0);
    form.addLine(1000, 0, 500, 0);
    form.selectAll();
    EXPECT_EQ(blyObjectsGroup(form, 1), -1);  // a box without height
}

TEST(Arrange, LockedObjectsAreNotSelected) {
    TestForm form;
    form.addBox(0, 0, 500, 500);
    // The new box is selected, so this locks it. From then on neither selecting all nor a click
    // finds it.
    EXPECT_EQ(blySelectObjectsLock(form), 0);
    EXPECT_EQ(form.selectAll(), 0);
    std::int32_t kind = 0;
    std::int32_t index = 0;
    EXPECT_EQ(blyCursorGetObjectInfo(form, 250, 250, &kind, &index), -1);
    EXPECT_EQ(blyAllObjectsLock(form), 0);
    form.addBox(0, 0, 500, 500);  // is born free
    EXPECT_EQ(form.selectAll(), 1);
    // Works on locked objects without their being selected, which they could not be.
    EXPECT_EQ(blyObjectsUnlock(form), 0);
    EXPECT_EQ(form.selectAll(), 2);
}

TEST(Speed, ClicksAndEditsOnAFullPageAreNotNoticed) {
    TestForm form;
    for (int i = 0; i < 5000; ++i) form.addBox(i % 100 * 100, i / 100 * 100, 90, 90);
    // Filling the page is not measured. The clock counts processor time, so waiting for other
    // programs does not add to it.
    const std::clock_t start = std::clock();
    constexpr int kRounds = 20;
    for (int i = 0; i < kRounds; ++i) {
        blyObjectsUnselect(form);
        // The first box is 90 wide and moves by 1 in each of the 20 rounds, so it still lies under
        // this point at the end.
        selectAt(form, 45, 45);
        ASSERT_EQ(blyObjectsChangeInfo(form, 1, 1, 0, 1), 0);
    }
    // The average of a round in milliseconds, so the limit of 10 allows 200 for all twenty.
    const double time = 1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC / kRounds;
    EXPECT_LT(time, 10);
    RecordProperty("milliseconds", std::to_string(time));
}

}  // namespace
}  // namespace ox
