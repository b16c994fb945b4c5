// Grids, barcodes, pictures, buttons and groups leave their mark on the page. Shapes, texts and
// charts have files of their own.
#include "engine/form/field_values.h"
#include "engine/output/context.h"
#include "tests/support/marks.h"

namespace ox {
namespace {

using test::all, test::at, test::in, test::only;
using test::Cell, test::Mark, test::MarkRow, test::MarkTable;
using test::kBlack, test::kBlue, test::kGreen, test::kPaper, test::kRed;

// Gives the grids and buttons of a page the values that the marks below expect. The character \x07
// parts the text of a row into its two columns. Rows of the value count from 0, but the attribute
// takes column and row from 1: 2, 1 is the second column of the first row, which the plain grid
// expects in blue from x 16 to 18.
void fillFields(OutputContext& job) {
    const SectionSlot& page = job.form.section();
    for (std::int32_t i = 0; i < page.count(GRID); ++i) {
        if (!page.record<GridRecord>(GRID, i)) continue;
        job.fieldValues->editGrid(i).rows[0] = {u"■\x07■", TextSource::kUnits};
        job.fieldValues->setAttribute(GRID, FieldAttributeId::kTextColour, i, 2, 1, kBlue);
    }
    for (std::int32_t i = 0; i < page.count(DATA2); ++i)
        job.fieldValues->editData(DATA2, i) = {u"1", TextSource::kUnits};
}

enum class GridLook { kPlain, kInOneFont, kRaised, kVertical };

// Two columns and two rows, with values in the first row, of which a program made one blue. One in
// one font has it in its record.
auto grid(GridLook look) {
    // The look is captured by value because the function has returned, and its parameter is gone,
    // by the time a cell is handed in.
    return only([look](Cell& cell) {
        const bool vertical = look == GridLook::kVertical;
        std::string text = "\t2\t2";
        // A vertical grid stacks its columns downwards. The frame begins at y 4, so widths of 6
        // put the line between them at y 10 and the end at y 16; two upright columns of 10 go from
        // x 5 over 15 to 25.
        for (int column = 0; column < 2; ++column)
            text.append("\t\t")
                .append(std::to_string(Cell::twips(vertical ? 6 : 10)))
                .append("\t0\t0\t0");
        text += "\t10\t11\t3\t\t";  // a frame of 1 mm, dashes between the rows
        text += look == GridLook::kRaised ? "2\t0" : vertical ? "0\t1" : "0\t0";
        for (int column = 0; column < 2; ++column) text += "\t\t0\t90\t100\t0\t0\t3\t128\t128\t0";
        // Without a font of its own the record gets -1.
        const int font = look == GridLook::kInOneFont ? cell.font : -1;
        cell.place(cell.page.grid(0, 0, 0, 0, font, 90, text)).fc = kRed;
    });
}

// The capture by value copies the string itself, although the parameter is a reference, so a
// caller may pass a temporary one.
auto fixed(std::int32_t kind, const std::string& text) {
    return only([=](Cell& cell) { cell.place(cell.page.big(0, 0, 0, 0, kind, true, text)); });
}

auto checkedButton(std::uint8_t style) {
    return only([style](Cell& cell) {
        Data2Record& r = cell.place(cell.page.data(0, 0, 0, 0, cell.font, 105, "checked"));
        r.wordWrap = style;
        r.strikeout = r.kinsoku = 12;  // in the middle of the frame
        r.lineFeed = 15;               // the largest
        r.outline = 12;
        r.fc = kRed;
    });
}

TEST(ObjectMarks, OfEveryKind) {
    // Two rows share these marks: a grid must look the same whether its record names the font or
    // not.
    const std::vector<Mark> cells{at(4.6, 8, kRed),          at(25, 16, kRed),
                                  at(15, 13, kRed),          in(16, 9.8, 24, 10.2, kRed),
                                  in(6, 5, 8, 9, kRed),      in(16, 5, 18, 9, kBlue),
                                  all(6, 11, 14, 15, kPaper)};
    constexpr platform::COLORREF kLeaf = platform::RGB(9, 138, 39);
    const std::string jan = "\t2\t0\t80\t36\t71\t106\t142\t36\t71\t106\t142\t0\t1\t4901234";
    std::vector<MarkRow> rows{
        {"grid", grid(GridLook::kPlain), cells},
        {"grid in one font", grid(GridLook::kInOneFont), cells},
        {"raised grid",
         grid(GridLook::kRaised),
         {at(5, 10, kLeaf), at(15, 7, kLeaf), at(20, 10, kLeaf), at(25.7, 10, 0x808080),
          in(6, 5, 9, 9, kRed)}},
        {"vertical grid",
         grid(GridLook::kVertical),
         {at(4.6, 8, kRed), at(10, 10, kRed), in(14.8, 5, 15.2, 9, kRed), in(18, 5, 21, 9, kRed),
          in(18, 11, 21, 15, kBlue), all(6, 5, 14, 9, kPaper)}},
        {"barcode", fixed(kBarcode, jan), {at(5.2, 8, kBlack), at(28.5, 8, kBlack)}},
        {"QR code",  // with a square in three corners
         fixed(kBarcode, "\t11\t0\t0\t0\t120\tABC"),
         {at(7, 6, kBlack), at(15, 6, kBlack), at(7, 14, kBlack)}},
        {"picture",
         fixed(kImage, "\t2\t0\ttests/data/pictures/colours-24.bmp"),
         {at(6, 5, kBlack), at(6, 8, kBlue), at(6, 11, kGreen), at(16.5, 5, kRed),
          at(21.5, 8, kPaper)}},
        {"group",
         only([](Cell& cell) {
             // last() tells the newest object, so the number of the box has to be kept before the
             // line is added. The line runs from corner to corner: halfway between (5, 4) and (25,
             // 16) is (15, 10).
             cell.place(cell.page.box(0, 0, 0, 0));
             const auto box = cell.page.last();
             cell.place(cell.page.line(0, 0, 0, 0));
             cell.page.group({box, cell.page.last()});
         }),
         {at(25, 4, kBlack), at(15, 10, kBlack)}},
    };
    // All nine styles have red as their colour, yet 11 to 16 are expected in black and 0x404040.
    // The rings from 17 on show the red and leave the middle as paper.
    for (std::uint8_t style = 11; style < 17; ++style)
        rows.push_back({"button " + std::to_string(style),
                        checkedButton(style),
                        {in(14, 9, 16, 11, kBlack), in(11, 9, 13, 11, 0x404040)}});
    for (std::uint8_t style = 17; style < 20; ++style)
        rows.push_back({"ring " + std::to_string(style),
                        checkedButton(style),
                        {in(10, 9, 13, 11, kRed), all(14, 9, 16, 11, kPaper)}});
    MarkTable(rows).expectMarks("marks-objects", fillFields);
}

}  // namespace
}  // namespace ox
