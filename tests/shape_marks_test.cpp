// Lines, boxes, ellipses, arcs and polygons of both generations leave their mark on the page, and
// so does each setting of their pens, ends, fills and effects.
#include "tests/support/marks.h"

namespace ox {
namespace {

using test::all, test::at, test::in, test::only;
using test::Cell, test::Mark, test::MarkRow, test::MarkTable;
using test::kBlue, test::kPaper, test::kRed;

// Draws shapes into cells of a test page and states which colours must appear where. A row of a
// MarkTable joins a name, a callable that adds a record to a cell, and the marks expected of it.
// addShape() prepares the record; shape() and setting() wrap it, the latter with a flag that tells
// whether the setting under test is applied. Positions are in millimetres inside the cell. The low
// part of a line width counts hundredths of a millimetre, so 400 is 4 mm.
constexpr std::int32_t kHalfMm = 0x10000 + 50, kFourMm = 0x10000 + 400;  // widths of lines

// Red, from (5, 4) to (25, 16).
template <RecordKind kind, class Set>
void addShape(Cell& cell, Set set) {
    // The size is zero because cell.place() comes next and gives the frame. The callable set runs
    // after that, so it can derive points from sx, width and height and override the line width
    // and colours given here.
    auto record = test::FormPage::shape<RecordOfKind<kind>>(0, 0, 0, 0);
    cell.place(record);
    record.lwidth = kHalfMm;
    record.fc = kRed;
    record.bc = kBlue;
    set(record);
    cell.page.add<kind>(record);
}

template <RecordKind kind, class Set>
auto shape(Set set) {
    return only([set](Cell& cell) { addShape<kind>(cell, set); });
}
template <RecordKind kind>
auto shape() {
    return shape<kind>([](auto&) {});
}

// With and without the settings.
template <RecordKind kind, class Set>
auto setting(Set set) {
    // The outer callable keeps its own copy of set, while the inner one may refer to locals
    // because addShape() runs it at once. With the flag off the same shape is still drawn, so the
    // two drawings differ by the setting alone.
    return [set](Cell& cell, bool with) {
        addShape<kind>(cell, [&](auto& record) {
            if (with) set(record);
        });
    };
}

template <RecordKind kind>
auto arcFromRightToTop(std::int16_t mode) {
    // Both points count from the frame's upper left corner: (20, 6) mm is the middle of the right
    // side, and (10, 0), with endY left at zero, the middle of the top. The rows expect ink at
    // (22.1, 5.8), where the ellipse passes at 45 degrees: 15 + 10 * 0.707 and 10 - 6 * 0.707.
    return shape<kind>([mode](auto& r) {
        r.arcMode = mode;
        r.startX = r.width;
        r.startY = r.height / 2;
        r.endX = r.width / 2;
    });
}

// Through the corners of its frame.
template <RecordKind kind>
auto polygon(bool closed, bool smooth) {
    // The first point is absolute and the others are offsets from it. Coordinates not set here
    // stay zero, which gives (width, 0), (width, height) and (0, height) for the other three.
    return shape<kind>([=](auto& r) {
        r.closed = closed;
        // The mark of the curve at (7.5, 10) is the middle of a cubic Bézier from (15, 4) to (15,
        // 16) with the corners (5, 4) and (5, 16) as control points: (15 + 3 * 5 + 3 * 5 + 15) / 8
        // = 7.5.
        r.curveKind = smooth ? 2 : 1;
        r.pointCount = 4;
        r.pointX[0] = r.sx;
        r.pointY[0] = r.sy;
        r.pointX[1] = r.pointX[2] = r.width;
        r.pointY[2] = r.pointY[3] = r.height;
    });
}

template <RecordKind line, RecordKind box, RecordKind ellipse, RecordKind arc, RecordKind points>
std::vector<MarkRow> everyShape() {
    // The record types differ between the generations, so the settings take auto& and may touch
    // only fields that both have. A colour asked for with in() may share its area with another, as
    // red and blue do in the hatched ellipse. The chord is checked at (20, 7), halfway between
    // (25, 10) and (15, 4).
    return {
        {"line", shape<line>(), {at(5.2, 4.2, kRed), at(15, 10, kRed), at(24.8, 15.8, kRed)}},
        {"box",
         shape<box>(),
         {at(5, 4, kRed), at(25, 4, kRed), at(5, 16, kRed), at(25, 16, kRed),
          all(6, 5, 24, 15, kPaper)}},
        {"two round corners",
         shape<box>([](auto& r) { r.round = 400, r.cornerMask = 1 | 8; }),
         {all(4.5, 3.5, 5.5, 4.5, kPaper), at(6.3, 5.3, kRed), at(15, 4, kRed), at(25, 4, kRed),
          at(5, 16, kRed), all(24.5, 15.5, 25.5, 16.5, kPaper)}},
        {"ellipse",
         shape<ellipse>(),
         {at(5, 10, kRed), at(25, 10, kRed), at(15, 4, kRed), at(15, 16, kRed),
          all(4, 3, 6.5, 5.5, kPaper), all(23.5, 14.5, 26, 17, kPaper), all(9, 7, 21, 13, kPaper)}},
        {"arc",
         arcFromRightToTop<arc>(1),
         {at(22.1, 5.8, kRed), all(4, 3, 14, 17, kPaper), all(4, 11, 26, 17, kPaper),
          all(15.5, 6.5, 20, 9.5, kPaper)}},
        {"pie",
         arcFromRightToTop<arc>(2),
         {at(22.1, 5.8, kRed), at(15, 7, kRed), at(20, 10, kRed)}},
        {"chord", arcFromRightToTop<arc>(3), {at(22.1, 5.8, kRed), at(20, 7, kRed)}},
        {"polygon",
         polygon<points>(true, false),
         {at(15, 4, kRed), at(25, 10, kRed), at(5, 10, kRed)}},
        {"polyline",
         polygon<points>(false, false),
         {at(15, 4, kRed), at(15, 16, kRed), all(4, 6, 6, 14, kPaper)}},
        {"curve",
         polygon<points>(true, true),
         {at(15, 4, kRed), at(15, 16, kRed), at(7.5, 10, kRed), at(22.5, 10, kRed),
          all(4, 3, 8, 5, kPaper)}},
        {"filled box",
         shape<box>([](auto& r) { r.fpat = 1, r.lwidth = 0; }),
         {all(5.5, 4.5, 24.5, 15.5, kRed)}},
        {"hatched ellipse",
         shape<ellipse>([](auto& r) { r.fpat = 8, r.bmode = 2; }),
         {in(10, 8, 20, 12, kRed), in(10, 8, 20, 12, kBlue), all(4, 3, 6.5, 5.5, kPaper)}},
    };
}

TEST(ShapeMarks, OfTheFirstGeneration) {
    MarkTable(everyShape<LINE, BOX, CIRCLE, ARC, POLYGON>()).expectMarks("marks-shapes");
}

TEST(ShapeMarks, OfTheSecondGeneration) {
    MarkTable(everyShape<LINE2, BOX2, CIRCLE2, ARC2, POLYGON2>()).expectMarks("marks-shapes2");
}

// From (5, 10) to (25, 10).
template <class Set>
auto line(Set set) {
    return [set](Cell& cell, bool with) {
        // The frame is flattened in both drawings, before the setting applies: sy moves from 4 to
        // 4 + 12 / 2 = 10 mm and the height becomes zero, so the line lies level.
        addShape<LINE2>(cell, [&](Line2Record& r) {
            r.sy += r.height / 2;
            r.height = 0;
            if (with) set(r);
        });
    };
}

TEST(ShapeMarks, OfPens) {
    const auto dashes = [](std::uint8_t style) {
        return line([style](auto& r) { r.lstyle = style; });
    };
    const auto cap = [](std::uint8_t cap) {
        return line([cap](auto& r) { r.lwidth = kFourMm, r.cap = cap; });
    };
    // The outer corner lies at (3, 2). A cut runs from (3, 4) to (5, 2), where x + y = 7: (4.3,
    // 3.3) gives 7.6 and is inked, (3.6, 2.6) gives 6.2 and is not. A round corner reaches 2 mm
    // from (5, 4), which takes in (3.8, 2.8) at 1.7 mm.
    const auto join = [](std::uint8_t join) {
        return setting<BOX2>([join](auto& r) { r.lwidth = kFourMm, r.join = join; });
    };
    // Along the middle of the line.
    const std::vector<Mark> gaps{in(6, 9.95, 24, 9.95, kRed), in(6, 9.95, 24, 9.95, kPaper)};
    MarkTable({
                  {"dashes", dashes(1), gaps},
                  {"dots", dashes(2), gaps},
                  {"dashes and dots", dashes(3), gaps},
                  {"dashes and two dots", dashes(4), gaps},
                  {"round cap", cap(0), {at(3.3, 10, kRed), all(2.9, 7.9, 3.2, 8.2, kPaper)}},
                  {"square cap", cap(1), {at(3.3, 8.3, kRed)}},
                  {"flat cap", cap(2), {at(5.3, 8.3, kRed), all(3, 8, 4.5, 12, kPaper)}},
                  {"round corner", join(0), {at(3.8, 2.8, kRed), all(2.9, 1.9, 3.2, 2.2, kPaper)}},
                  {"sharp corner", join(1), {at(3.3, 2.3, kRed)}},
                  {"cut corner", join(2), {at(4.3, 3.3, kRed), all(3, 2, 3.6, 2.6, kPaper)}},
              })
        .expectMarks("marks-pens");
}

TEST(ShapeMarks, OfLineEnds) {
    const auto ends = [](std::uint8_t style) {
        return line([style](auto& r) {
            r.startArrow = r.endArrow = style;
            r.startArrowSize = r.endArrowSize = 9;
        });
    };
    const auto polylineEnds = setting<POLYGON2>([](auto& r) {
        r.curveKind = 1;
        r.pointCount = 2;
        r.pointX[0] = r.sx;
        r.pointY[0] = r.sy + r.height / 2;
        r.pointX[1] = r.width;
        r.startArrow = r.endArrow = 1;
        r.startArrowSize = r.endArrowSize = 9;
    });
    // The line is 0.5 mm wide and covers y from 9.75 to 10.25, so ink at 9 or 11 can only come
    // from the heads.
    const std::vector<Mark> triangles{at(7.6, 9, kRed), at(7.6, 11, kRed), at(22.4, 9, kRed),
                                      at(22.4, 11, kRed), all(24, 8.5, 25, 9.2, kPaper)};
    MarkTable({
                  {"triangles", ends(1), triangles},
                  {"triangles of a polyline", polylineEnds, triangles},
                  {"open arrows",
                   ends(2),
                   {at(7.6, 9, kRed), at(22.4, 9, kRed), all(21.5, 9.2, 22, 9.5, kPaper)}},
                  {"notched arrows",
                   ends(3),
                   {at(7.6, 9, kRed), at(22.4, 9, kRed), all(21.5, 9.4, 22, 9.6, kPaper)}},
                  {"diamonds",
                   ends(4),
                   {at(5, 8.8, kRed), at(25, 8.8, kRed), at(26.2, 10, kRed),
                    all(25.9, 8.5, 26.5, 9.1, kPaper)}},
                  {"circles", ends(5), {at(5, 8.6, kRed), at(26.4, 10, kRed), at(26, 9, kRed)}},
              })
        .expectMarks("marks-line-ends");
}

TEST(ShapeMarks, OfFills) {
    std::vector<MarkRow> rows;
    const auto add = [&](std::initializer_list<std::int16_t> fills,
                         const std::vector<Mark>& marks) {
        for (const std::int16_t fill : fills)
            rows.push_back({"fill " + std::to_string(fill), shape<BOX2>([fill](auto& r) {
                                // An outline would be red like the fill, so it is switched off and
                                // the marks can only come from the fill. The number is captured by
                                // value because the rows are drawn after the loop has ended.
                                r.lstyle = platform::PS_NULL;
                                r.fpat = fill;
                                r.bmode = 2;
                                r.attributes.gradColors = 2;
                                r.attributes.gradColor1 = kRed;
                                r.attributes.gradColor2 = kBlue;
                            }),
                            marks});
    };
    add({1}, {all(6, 5, 24, 15, kRed)});
    add({2}, {all(6, 5, 24, 15, 0x404040)});
    add({3}, {all(6, 5, 24, 15, 0x808080)});
    add({4}, {all(6, 5, 24, 15, 0xC0C0C0)});
    // Hatches, patterns and textures in two colours.
    add({6, 7, 8, 9, 10, 11, 12, 20, 33, 34, 225, 235, 248},
        {in(6, 5, 24, 15, kRed), in(6, 5, 24, 15, kBlue)});
    // Gradients downwards, to the right, to the corners and outwards.
    add({101}, {at(15, 4.5, kRed), at(15, 15.5, kBlue)});
    add({102}, {at(5.5, 10, kRed), at(24.5, 10, kBlue)});
    add({103, 105}, {at(5.5, 4.5, kRed), at(24.5, 15.5, kBlue)});
    add({104}, {at(24.5, 4.5, kRed), at(5.5, 15.5, kBlue)});
    add({106, 107}, {at(15, 10, kRed), at(5.5, 4.5, kBlue), at(24.5, 15.5, kBlue)});
    // Blue cloth and dark wood.
    add({306}, {in(6, 5, 24, 15, platform::RGB(72, 104, 152))});
    add({313}, {in(6, 5, 24, 15, platform::RGB(116, 80, 56))});
    MarkTable(rows).expectMarks("marks-fills");
}

TEST(ShapeMarks, OfEffects) {
    constexpr platform::COLORREF kDark = 0x404040, kGrey = 0x909090, kLight = 0xD0D0D0;
    const auto of = [](auto set) {
        return [set](auto& r) {
            r.fpat = 1;
            r.lstyle = platform::PS_NULL;
            r.fc = kGrey;
            set(r.attributes);
        };
    };
    const auto effect = [&](auto set) { return setting<CIRCLE2>(of(set)); };
    const auto frame = [&](std::uint8_t style) {
        return of([style](auto& a) { a.frameStyle = style, a.frameSize = 200, a.frameDepth = 50; });
    };
    // The light comes from the upper left, and sunken shapes swap the two sides. One set of marks
    // serves both shapes, as (6, 9) lies just inside either edge: at that height the ellipse
    // begins at 15 - 10 * sqrt(1 - 1/36) = 5.14 and the box at 5.
    const std::vector<Mark> raised{at(6, 9, kLight), at(24, 11, kDark), at(15, 10, kGrey)};
    const std::vector<Mark> sunken{at(6, 9, kDark), at(24, 11, kLight), at(15, 10, kGrey)};
    MarkTable({
                  {"raised ellipse", setting<CIRCLE2>(frame(1)), raised},
                  {"sunken ellipse", setting<CIRCLE2>(frame(2)), sunken},
                  {"raised box", setting<BOX2>(frame(1)), raised},
                  {"sunken box", setting<BOX2>(frame(2)), sunken},
                  {"shadow", effect(test::castRedShadow), {at(15, 16.3, kRed)}},
                  {"gradient over its shadow",
                   setting<CIRCLE2>([](auto& r) {
                       r.fpat = 101;
                       r.attributes.gradColors = 2;
                       // Equal colours make the gradient flat, so the whole middle can be checked
                       // for one shade and a shadow showing through would be noticed.
                       r.attributes.gradColor1 = r.attributes.gradColor2 = kLight;
                       test::castRedShadow(r.attributes);
                   }),
                   {at(15, 16.3, kRed), all(9, 7, 21, 13, kLight)}},
                  {"extruded", effect(test::extrudeInRed), {at(22, 15.5, kRed)}},
                  {"soft edge",
                   effect([](auto& a) { a.effectOn = 1, a.effectKind = 25; }),
                   {at(15, 3.6, kLight), at(15, 10, kGrey)}},
              })
        .expectMarks("marks-effects");
}

}  // namespace
}  // namespace ox
