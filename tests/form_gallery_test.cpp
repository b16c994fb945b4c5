// Every kind of object, fill, pen, line end and grid on a form.
#include "engine/form/field_values.h"
#include "engine/output/context.h"
#include "tests/support/gallery.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;

constexpr std::int32_t kMm = 57;  // twips, near enough for a layout

// Red is in the lowest byte: orange is 0x3C8CF0, with red 240, green 140 and blue 60.
struct Colours {
    static constexpr platform::COLORREF blue = 0x8A4B1E, orange = 0x3C8CF0, pale = 0xF0E4D8;
};

void addShapes(FormPage& page) {
    // Boxes with every fill up to the patterns.
    for (int fill = 0; fill < 40; ++fill) {
        // Twenty to a row and 9 mm apart: fill 25 is in column 5 of the second row, at 55 and 19
        // mm.
        Box2Record& box =
            page.box(10 * kMm + fill % 20 * 9 * kMm, (10 + fill / 20 * 9) * kMm, 8 * kMm, 8 * kMm);
        box.fpat = static_cast<std::int16_t>(fill);
        // An opaque ground, so the gaps of a hatch show the pale colour and not the paper.
        box.bmode = 2;
        box.fc = Colours::blue;
        box.bc = Colours::pale;
        box.lwidth = 0x10000 + 10;
    }
    for (int i = 0; i < 20; ++i) {  // gradients in two variants, then textures
        Box2Record& box = page.box(10 * kMm + i * 9 * kMm, 28 * kMm, 8 * kMm, 8 * kMm);
        // Two neighbours share one of the numbers 101 to 107 and differ in their variant. Then
        // come 213, 225 and 237, and the last three are 318 to 320.
        box.fpat = static_cast<std::int16_t>(i < 14   ? 101 + i / 2
                                             : i < 17 ? 213 + (i - 14) * 12
                                                      : 301 + i);
        box.fc = Colours::blue;
        box.bc = 0xFFFFFF;
        box.attributes.gradColors = 2;
        box.attributes.gradColor1 = Colours::blue;
        box.attributes.gradColor2 = 0xFFFFFF;
        box.attributes.gradVariant = static_cast<std::uint8_t>(i % 2 + 1);
    }
    // The mask has one bit for each corner, so 0 to 15 are all the mixtures of round and square
    // ones. Odd masks are orange, which makes the first bit easy to follow.
    for (int mask = 0; mask < 16; ++mask) {
        Box2Record& box = page.box((10 + mask * 11) * kMm, 40 * kMm, 9 * kMm, 8 * kMm);
        box.round = 250;
        box.cornerMask = static_cast<std::int16_t>(mask);
        box.fpat = 1;
        box.fc = mask % 2 ? Colours::orange : Colours::blue;
    }
    // Pens: styles at two widths, caps and joins.
    for (int style = 0; style < 5; ++style)
        for (int width = 0; width < 2; ++width) {
            // Both widths of a style lie 2 mm apart and the styles 5 mm, so the ten lines run from
            // 52 to 74 mm without touching.
            const std::int32_t y = (52 + style * 5 + width * 2) * kMm;
            Line2Record& line = page.line(10 * kMm, y, 60 * kMm, y);
            line.lstyle = static_cast<std::uint8_t>(style);
            line.lwidth = width ? 0x10000 + 50 : 0x10000 + 10;
            line.cap = static_cast<std::uint8_t>(2);
        }
    for (int style = 1; style <= 5; ++style)
        for (int size = 1; size <= 9; ++size) {
            // A row for each style and a column for each size. The lines also tilt in turn: sizes
            // 1, 4 and 7 are level, 2, 5 and 8 fall by 1 mm and 3, 6 and 9 rise by 1 mm. The ends
            // must turn with them.
            const std::int32_t x = (66 + size * 13) * kMm, y = (49 + style * 5) * kMm;
            Line2Record& line = page.line(x, y, x + 11 * kMm, y + (size % 3 - 1) * kMm);
            line.lwidth = 0x10000 + 35;
            line.fc = Colours::blue;
            line.startArrow = line.endArrow = static_cast<std::uint8_t>(style);
            line.startArrowSize = line.endArrowSize = static_cast<std::uint8_t>(size);
        }
    // Round things.
    for (int i = 0; i < 3; ++i) {
        Circle2Record& circle = page.circle((10 + i * 22) * kMm, 80 * kMm, 20 * kMm, 14 * kMm);
        // Empty, plain and gradient. The gradient colours are set on all three, although the first
        // two do not need them.
        circle.fpat = static_cast<std::int16_t>(i == 0 ? 0 : i == 1 ? 1 : 107);
        circle.fc = Colours::orange;
        circle.attributes.gradColors = 1;
        circle.attributes.gradColor1 = Colours::orange;
        // The writer is given a finished record here, so a field that is not set below stays zero.
        Arc2Record arc{};
        arc.bmode = 1;
        arc.lwidth = 0x10000 + 35;
        arc.arcMode = static_cast<std::int16_t>(i + 1);
        arc.sx = (80 + i * 22) * kMm;
        arc.sy = 80 * kMm;
        arc.width = 20 * kMm;
        arc.height = 14 * kMm;
        // Start and end count from the corner of the frame and not from the page. The arc starts
        // in the middle of the right side and ends in the middle of the lower one, and only the
        // mode differs among the three.
        arc.startX = 20 * kMm;
        arc.startY = 7 * kMm;
        arc.endX = 10 * kMm;
        arc.endY = 14 * kMm;
        arc.fpat = 6;
        arc.fc = Colours::blue;
        arc.bc = 0xFFFFFF;
        page.add<ARC2>(arc);
    }
    // Straight and smooth, closed and open.
    for (int i = 0; i < 4; ++i) {
        const std::int32_t x = (10 + i * 45) * kMm, y = 98 * kMm;
        Polygon2Record& polygon = page.polygon({{x, y + 8 * kMm},
                                                {x + 8 * kMm, y},
                                                {x + 18 * kMm, y + 10 * kMm},
                                                {x + 28 * kMm, y},
                                                {x + 38 * kMm, y + 14 * kMm}},
                                               i < 2);
        // Together with the closing of the first two, this gives the four pairs of open or closed
        // and straight or smooth. Both ends get an arrow, also on the closed shapes.
        polygon.curveKind = i % 2 ? 2 : 1;
        polygon.fpat = 1;
        polygon.fc = i < 2 ? Colours::orange : Colours::blue;
        polygon.startArrow = 5;
        polygon.startArrowSize = 1;
        polygon.endArrow = 1;
        polygon.endArrowSize = 5;
    }
    // First generation and a group.
    BoxRecord old{};
    old.bmode = 2;
    old.fpat = 37;
    old.lwidth = 2;
    old.sx = 10 * kMm;
    old.sy = 118 * kMm;
    old.width = 20 * kMm;
    old.height = 10 * kMm;
    old.fc = Colours::blue;
    old.bc = Colours::pale;
    page.add<BOX>(old);
    // Taken before the line is added, for last() then names the line. The group needs both.
    const auto box = page.last();
    LineRecord diagonal{};
    diagonal.bmode = 1;
    diagonal.lwidth = -1;
    // The line has the frame of the box, so it runs from corner to corner.
    diagonal.sx = old.sx;
    diagonal.sy = old.sy;
    diagonal.width = old.width;
    diagonal.height = old.height;
    diagonal.fc = 0x0000FF;
    page.add<LINE>(diagonal);
    page.group({box, page.last()});
}

// The parameters are read by their place between the tabs, so a field may be empty but never left
// out. Columns of 25 mm fill the width of 75 mm. In the vertical grid they are 20 mm and fill its
// height of 60 mm, because there they lie on top of each other.
std::string gridParameters(bool vertical) {
    std::string text = "items\t3\t5";
    const int size = vertical ? 20 * kMm : 25 * kMm;
    // The columns are headed A, B and C and differ in the number after their width, which is 0, 2
    // and 1.
    for (int k = 0; k < 3; ++k)
        text += "\t" + std::string(1, static_cast<char>('A' + k)) + "\t" + std::to_string(size) +
                "\t" +
                std::to_string(k == 0   ? 0
                               : k == 1 ? 2
                                        : 1) +
                "\t0\t0";
    text += "\t7\t3\t12\t\t" + std::string(vertical ? "0\t1" : "1\t0");
    // A second round over the same columns, since their further settings stand behind those of the
    // whole grid.
    for (int k = 0; k < 3; ++k)
        text += "\tk\t" + std::to_string(k % 2) + "\t90\t100\t0\t" + std::to_string(k == 2) +
                "\t3\t128\t128\t0";
    return text + "\t10\t10\t10";
}

void addFields(FormPage& page, int gothic, int mincho) {
    page.text(40 * kMm, 116 * kMm, 60 * kMm, 10 * kMm, mincho, 180, "御見積書 Estimate").bold = 1;
    Text2Record& pattern =
        page.text(110 * kMm, 116 * kMm, 80 * kMm, 12 * kMm, gothic, 280, "模様文字");
    pattern.fpat = 101;
    pattern.fc = Colours::blue;
    pattern.attributes.gradColors = 2;
    pattern.attributes.gradColor1 = 0x0000C0;
    pattern.attributes.gradColor2 = 0xC00000;
    // fillFields finds the fields by the start of their names, so the names here and there must
    // agree. The one named empty gets no value, to show a field that was left alone.
    page.data(10 * kMm, 132 * kMm, 50 * kMm, 6 * kMm, gothic, 105, "customer");
    page.data(70 * kMm, 132 * kMm, 50 * kMm, 6 * kMm, gothic, 105, "empty");
    for (int style = 11; style <= 19; ++style) {
        Data2Record& button = page.data((10 + (style - 11) * 15) * kMm, 140 * kMm, 12 * kMm,
                                        10 * kMm, gothic, 105, "check" + std::to_string(style));
        // A check field takes its style from here, one of the nine numbers from 11 to 19.
        button.wordWrap = static_cast<std::uint8_t>(style);
        button.strikeout = button.kinsoku = 12;
        button.lineFeed = 13;
        button.outline = 12;
    }
    // The first grid has a font of the form, the other two have -1 in its place.
    page.grid(10 * kMm, 155 * kMm, 75 * kMm, 35 * kMm, gothic, 100, gridParameters(false));
    page.grid(95 * kMm, 155 * kMm, 75 * kMm, 35 * kMm, -1, 100, gridParameters(false));
    page.grid(10 * kMm, 196 * kMm, 70 * kMm, 60 * kMm, -1, 100, gridParameters(true));
    // This code has no name and brings its own digits. The one below is named and gets its data
    // from fillFields.
    page.big(95 * kMm, 200 * kMm, 60 * kMm, 15 * kMm, 11, true,
             "\t1\t0\t150\t-1\t0\t0\t0\t0\t0\t0\t0\t0\t1\t490123456789");
    page.big(95 * kMm, 220 * kMm, 30 * kMm, 30 * kMm, 11, false, "code\t11\t1\t8\t0\t250\t\t0");
}

// Handed to drawForm for both the picture and the PDF. The values must be the same in the two
// jobs, or the pages could not be compared.
void fillFields(OutputContext& job) {
    const SectionSlot& page = job.form.section();
    for (std::int32_t i = 0; i < page.count(DATA2); ++i) {
        if (page.text(DATA2, i).starts_with("customer"))
            job.fieldValues->editData(DATA2, i) = {u"株式会社山田商事 御中", TextSource::kUnits};
        // Switches some of the checks on and others off: odd places and those above 8 get 1. The
        // place counts all data fields of the page, not just the checks.
        if (page.text(DATA2, i).starts_with("check"))
            job.fieldValues->editData(DATA2, i).text = i % 2 || i > 8 ? u"1" : u"0";
    }
    for (std::int32_t i = 0; i < page.count(GRID); ++i) {
        // A place in the count may be without a record, and such a place gets no value.
        if (!page.record<GridRecord>(GRID, i)) continue;
        GridValue& grid = job.fieldValues->editGrid(i);
        // The cells of a row are parted by the character 7. Rows 4 and 5 of the grid stay empty.
        grid.rows[0] = {u"品名\x07数量\x07金額", TextSource::kUnits};
        // The literals are split because \x takes in all hexadecimal digits that follow: in one
        // piece, \x0712 would be a single character instead of the mark and the number 12.
        grid.rows[1] = {
            u"用紙A4\x07"
            u"12\x07"
            u"4,800",
            TextSource::kUnits};
        grid.rows[2] = {
            u"インク\x07"
            u"3\x07"
            u"9,900",
            TextSource::kUnits};
    }
    // The code without a name is passed over and keeps the digits in its parameters.
    for (std::int32_t i = 0; i < page.count(BIG); ++i)
        if (page.text(BIG, i).starts_with("code")) job.fieldValues->editBig(i).data = "ABC-123";
}

TEST(FormGallery, IsDrawnOnPicturesAndInPdf) {
    FormWriter form;
    const int gothic = form.addFont("ＭＳ ゴシック");
    const int mincho = form.addFont("ＭＳ 明朝");
    FormPage& page = form.addPage("gallery");
    addShapes(page);
    addFields(page, gothic, mincho);
    const test::RenderedPage picture =
        test::renderPng(test::drawForm(OutputKind::kPng, form, "gallery.png", fillFields));
    const test::RenderedPage pdf =
        test::renderPdf(test::drawForm(OutputKind::kPdf, form, "gallery.pdf", fillFields));
    // Lines have whole pixels on a picture and their own width in a PDF. Readers draw bold letters
    // and the bars of codes in widths of their own.
    test::expectSameLook(picture, pdf, {0, 0, 1190, 720}, 27);
    // A wider tolerance than above, for the fields and their letters.
    test::expectSameLook(picture, pdf, {0, 720, 1190, 1176}, 55);
    // Stops at column 576 of 1190. That takes in the vertical grid at the lower left and keeps
    // clear of most of the codes beside it.
    test::expectSameLook(picture, pdf, {0, 1176, 576, 1680}, 40);
}

// Places are given in millimetres, but the line width goes into the record as it is. The ground is
// transparent, so the pale colour is not meant to show between the lines of a hatch.
BoxRecord oldShape(std::int32_t x, std::int32_t y, std::int32_t lineWidth, std::int32_t fill) {
    BoxRecord shape{};
    shape.bmode = 1;
    shape.lwidth = lineWidth;
    shape.fpat = static_cast<std::int16_t>(fill);
    shape.sx = x * kMm;
    shape.sy = y * kMm;
    shape.width = 22 * kMm;
    shape.height = 14 * kMm;
    shape.fc = Colours::orange;
    shape.bc = Colours::pale;
    return shape;
}

// The same place, line and colours for another kind of record.
template <class Record>
Record oldShapeAs(const BoxRecord& box) {
    // The kinds of record have no common base, so the fields are copied one by one. What a kind
    // has beyond them stays zero for the caller to fill in.
    Record shape{};
    shape.bmode = box.bmode;
    shape.lwidth = box.lwidth;
    shape.sx = box.sx;
    shape.sy = box.sy;
    shape.width = box.width;
    shape.height = box.height;
    shape.fc = box.fc;
    shape.bc = box.bc;
    // A line has no fill. The test for the field lets one template serve it as well.
    if constexpr (requires { shape.fpat; }) shape.fpat = box.fpat;
    return shape;
}

void addOlderShapes(FormPage& page) {
    // Both lists are read with the same index, so each column of shapes shares one width and one
    // fill. The third column, with fill 7, is the one the test later measures on the printed page.
    // Moving it means moving the rectangle there too.
    constexpr std::int32_t kWidths[] = {0, 1, 3, 0x10000 + 60, -1, -2, -3};
    constexpr std::int32_t kFills[] = {1, 0, 7, 15, 11, 4, 0};
    for (int i = 0; i < 7; ++i) {
        const int x = 10 + i * 26;
        BoxRecord box = oldShape(x, 10, kWidths[i], kFills[i]);
        // Odd columns have round corners of 300, the others square ones. From the fifth column on,
        // the mask leaves only two corners round.
        box.round = i % 2 * 300;
        box.cornerMask = i < 4 ? 15 : 6;
        page.add<BOX>(box);
        page.add<CIRCLE>(oldShapeAs<CircleRecord>(oldShape(x, 28, kWidths[i], kFills[i])));
        auto arc = oldShapeAs<ArcRecord>(oldShape(x, 46, kWidths[i], kFills[i]));
        arc.arcMode = static_cast<std::int16_t>(i % 3 + 1);
        // Counted from the corner of the frame: the arc starts at the upper right, as startY stays
        // zero, and ends in the middle of the lower side.
        arc.startX = arc.width;
        arc.endX = arc.width / 2;
        arc.endY = arc.height;
        page.add<ARC>(arc);
        page.add<LINE>(oldShapeAs<LineRecord>(oldShape(x, 64, kWidths[i], 0)));

        auto polygon = oldShapeAs<PolygonRecord>(oldShape(x, 82, kWidths[i], kFills[i]));
        // Closed and open shapes take turns while the first four are smooth and the rest straight.
        // The first and the fourth have one point less, so smooth curves occur with both counts,
        // closed as well as open.
        polygon.closed = i % 2 == 0;
        polygon.curveKind = i < 4 ? 2 : 1;
        polygon.pointCount = i == 0 || i == 3 ? 4 : 5;
        const platform::POINT points[] = {{0, polygon.height},
                                          {5 * kMm, 0},
                                          {11 * kMm, 9 * kMm},
                                          {17 * kMm, 0},
                                          {22 * kMm, 14 * kMm}};
        for (int p = 0; p < polygon.pointCount; ++p) {
            // The first point is a place on the page and the others are distances from it. It lies
            // at the lower left of the frame, so the second point, 14 mm higher, is stored as 5 mm
            // and -14 mm.
            polygon.pointX[p] = p == 0 ? polygon.sx : points[p].x - points[0].x;
            polygon.pointY[p] = p == 0 ? polygon.sy + polygon.height : points[p].y - points[0].y;
        }
        page.add<POLYGON>(polygon);
    }
}

// Three columns and four rows with a frame of raised bands.
std::string raisedGrid(int frame, bool vertical, bool lines) {
    // As in gridParameters, the places between the tabs carry the meaning. Three columns of 18 mm
    // fill the width of 54 mm, and three of 16 mm fill the height of 48 mm when the grid is
    // vertical.
    std::string text = "raised\t3\t4";
    for (int k = 0; k < 3; ++k)
        text += "\tcol\t" + std::to_string((vertical ? 16 : 18) * kMm) + "\t" + std::to_string(k) +
                "\t0\t0";
    // The frame number comes first, then two switches for the lines that are turned on or off
    // together.
    text += "\t" + std::to_string(frame) + (lines ? "\t1\t1" : "\t0\t0") + "\t\t2\t" +
            (vertical ? "1" : "0");
    for (int k = 0; k < 3; ++k)
        text += "\tk\t0\t90\t100\t0\t0\t3\t128\t128\t" + std::to_string(k == 1);
    return text + "\t5\t5\t5";
}

// The raised grids have the frames 0 to 2 and 7 to 9, the second one without lines, and a vertical
// one follows with frame 2. The small grids take three line numbers each, i * 3 and the next two,
// so seven of them cover 0 to 20.
void addGrids(FormPage& page) {
    for (int i = 0; i < 6; ++i)
        page.grid((12 + i % 3 * 62) * kMm, (106 + i / 3 * 34) * kMm, 54 * kMm, 28 * kMm, -1, 90,
                  raisedGrid(i < 3 ? i : i + 4, false, i != 1));
    page.grid(12 * kMm, 176 * kMm, 54 * kMm, 48 * kMm, -1, 90, raisedGrid(2, true, true));
    // Every kind of line: each grid shows three.
    for (int i = 0; i < 7; ++i)
        page.grid((74 + i % 4 * 31) * kMm, (176 + i / 4 * 26) * kMm, 28 * kMm, 22 * kMm, 0, 90,
                  "lines\t2\t3\ta\t" + std::to_string(14 * kMm) + "\t0\t0\t0\tb\t" +
                      std::to_string(14 * kMm) + "\t0\t0\t0\t" + std::to_string(i * 3) + "\t" +
                      std::to_string(i * 3 + 1) + "\t" + std::to_string(i * 3 + 2));
}

// The same texts go into each grid, whatever its columns. Those named lines have two columns, so
// the third cell and the font size set for column 3 have no place there.
void fillGrids(OutputContext& job) {
    for (std::int32_t i = 0; i < job.form.section().count(GRID); ++i) {
        if (!job.form.section().record<GridRecord>(GRID, i)) continue;
        GridValue& grid = job.fieldValues->editGrid(i);
        grid.rows[0] = {u"あ\x07い\x07う", TextSource::kUnits};
        // Given as bytes while the row above is given in units, so both sources of text are drawn.
        // The literals are split again to end the \x before the digits.
        grid.rows[2] = {
            u"12\x07"
            u"34\x07"
            u"56",
            TextSource::kBytes};
        // Columns are counted from one here, so 3 is the last of three, while the rows of the
        // value above start at zero.
        const auto set = [&](FieldAttributeId id, std::int32_t column, std::int32_t row,
                             std::int32_t value) {
            job.fieldValues->setAttribute(GRID, id, i, column, row, value);
        };
        set(FieldAttributeId::kBackgroundColour, 2, 0, 0x80FFFF);
        set(FieldAttributeId::kTextColour, 2, 3, 0x0000FF);
        set(FieldAttributeId::kFontSize, 3, 3, 140);
        set(FieldAttributeId::kBold, 1, 1, 1);
        set(FieldAttributeId::kUnderline, 1, 1, 1);
    }
}

TEST(FormGallery, OlderShapesAndGridsAreDrawnOnPicturesAndInPdf) {
    FormWriter form;
    form.addFont("ＭＳ ゴシック");
    FormPage& page = form.addPage("grids");
    addOlderShapes(page);
    addGrids(page);
    const std::string picture = test::drawForm(OutputKind::kPng, form, "grids.png", fillGrids);
    const std::string pdf = test::drawForm(OutputKind::kPdf, form, "grids.pdf", fillGrids);
    test::expectSameLook(test::renderPng(picture), test::renderPdf(pdf), {0, 0, 1190, 1680}, 35);
    // The finest hatch on paper keeps its colour.
    const test::RenderedPage printed = test::renderPdf(
        test::drawForm(OutputKind::kPrinter, form, "grids-printed.pdf", fillGrids, 100));
    // A page that could not be read would make the two measurements below meaningless.
    ASSERT_GT(printed.width, 0);
    const platform::RECT hatched{440, 130, 500, 170};
    // Channel 0 is red and channel 2 blue. Orange has red 240 and blue 60, so where it covers a
    // share c of white paper the means are 255 - 15c and 255 - 195c. The limits ask for a share
    // between about 0.13 and 0.47: a hatch that has neither vanished nor closed up, and that is
    // not grey.
    EXPECT_GT(printed.mean(hatched, 0), 248);
    EXPECT_LT(printed.mean(hatched, 2), 230);

    // Drawn with the field names and no values, as the grids are not filled here. The picture is
    // kept to be looked at and is not compared.
    test::drawForm(OutputKind::kPng, form, "grids-designer.png", [](OutputContext& job) {
        job.printMode = 0;
        job.aids = {.showFieldNames = true, .highlightKeywordFields = true};
    });
}

// Letters with a hatch, a pattern, a gradient or an outline, stretched ones and vertical lines, and
// a shape that crosses itself.
void addSpecialLetters(FormWriter& form, FormPage& page) {
    const int gothic = form.addFont("ＭＳ ゴシック"), western = form.addFont("Arial");
    // A leading @ asks for the face with wide characters turned on their side. With the angle of
    // 270 below they stand upright in a line that runs down.
    const int vertical = form.addFont("@ＭＳ ゴシック");
    // Added first, so that the letters of the top row lie over it and show whether their gaps let
    // it through.
    Box2Record& band = page.box(2 * kMm, 2 * kMm, 130 * kMm, 16 * kMm);
    band.fpat = 1;
    band.fc = 0xF0E4D8;
    // Gives back the record for further changes. The callers finish with it before they add the
    // next one.
    const auto add = [&](int x, int y, int fill) -> Text2Record& {
        Text2Record& text = page.text(x * kMm, y * kMm, 60 * kMm, 14 * kMm, gothic, 400, "斜線字");
        text.fpat = static_cast<std::int16_t>(fill);
        text.fc = 0x0000C0;
        return text;
    };
    add(4, 3, 11);
    // The counterpart of the text before it: an opaque ground of its own has to cover the band in
    // the gaps of the hatch.
    Text2Record& onGround = add(66, 3, 6);
    onGround.bmode = platform::OPAQUE;
    onGround.bc = 0x80FFFF;
    Text2Record& gradient = add(4, 98, 102);
    // Widened after it was made, since add() gives each text 60 mm.
    gradient.width = 180 * kMm;
    gradient.attributes.gradColors = 2;
    gradient.attributes.gradColor1 = 0x0000FF;
    gradient.attributes.gradColor2 = 0xFF0000;
    add(66, 20, 14);
    for (int x : {4, 66}) {
        Text2Record& outlined = add(x, 36, 1);
        outlined.outline = 1;
        // The left text is normal and the right one bold, as outlines follow the thicker letters.
        outlined.bold = x > 4;
        outlined.fc = 0x80FFFF;
        outlined.outlineColor = 0x800000;
        outlined.outlineWidth = 20;
    }
    // The same word at 60, 105 and 150 percent of its width, in a western font.
    for (int i = 0; i < 3; ++i)
        page.text((4 + i * 44) * kMm, 52 * kMm, 44 * kMm, 8 * kMm, western, 200, "MWMW")
            .widthRatio = static_cast<std::int16_t>(60 + 45 * i);
    Text2Record& downwards =
        page.text(120 * kMm, 62 * kMm, 14 * kMm, 80 * kMm, vertical, 400, "９－８：７；");
    downwards.direction = 1;
    downwards.angle = 270;
    // The corners are joined in the order of a five-pointed star, so the lines cross and go round
    // the middle twice. Filling by turns would leave a hole there and filling by winding would
    // not; the picture and the PDF must agree on it.
    Polygon2Record& star = page.polygon({{20 * kMm, 66 * kMm},
                                         {30 * kMm, 96 * kMm},
                                         {5 * kMm, 77 * kMm},
                                         {35 * kMm, 77 * kMm},
                                         {10 * kMm, 96 * kMm}});
    star.fpat = 1;
    star.fc = 0x3C8CF0;
}

TEST(FormGallery, SpecialLettersAreTheSameInAPdf) {
    FormWriter form;
    addSpecialLetters(form, form.addPage());
    const test::RenderedPage picture =
        test::renderPng(test::drawForm(OutputKind::kPng, form, "letters.png"));
    const test::RenderedPage pdf =
        test::renderPdf(test::drawForm(OutputKind::kPdf, form, "letters.pdf"));
    test::expectSameLook(picture, pdf, {0, 0, 1190, 1680}, 30);
    // The minus between the digits runs along the line.
    const auto inkAcross = [](const test::RenderedPage& page) {
        std::int32_t columns = 0;
        for (std::int32_t x = 700; x < 850; ++x)
            columns += page.mean({x, 470, x + 1, 540}, 0) < 250;
        return columns;
    };
    // Each page is measured for itself, because the comparison above would also pass if both had
    // the minus turned the wrong way.
    EXPECT_LT(inkAcross(picture), 20);
    EXPECT_LT(inkAcross(pdf), 20);
}

}  // namespace
}  // namespace ox
