// Charts of every kind show their values, names and scales.
#include "tests/support/marks.h"

namespace ox {
namespace {

using test::at, test::in, test::only;
using test::Cell, test::MarkTable;
using test::kBlack, test::kBlue, test::kGreen, test::kPaper, test::kRed;

// Draws small charts of known values and checks the colours at chosen points, which shows where
// bars, slices, lines and names have landed. chart() writes a graph as tokens with tabs and gives
// back a drawing of it, and the test lists such drawings with their marks in one table. A COLORREF
// has red in its lowest byte, so 0xFFFF00 is blue with green, and the 0x000082 below is a dark
// red.
constexpr platform::COLORREF kMagenta = 0xFF00FF, kCyan = 0xFFFF00;

std::string tokens(std::initializer_list<std::string> list) {
    std::string text;
    // The tab comes before a token, not between two, so that results can be joined with + as they
    // are.
    for (const std::string& token : list) text += '\t' + token;
    return text;
}

// Values of up to 100 in red and blue, 56 mm wide from (2, 2). Names are squares, which have dots
// of their full colour: those of series are green, of categories cyan, and the scale is magenta.
auto chart(int kind, int categories, const std::string& data, double height = 38) {
    // The lambda copies what it uses, because it is handed back and the parameters of chart() end
    // with this call.
    return only([=](Cell& cell) {
        const std::string font = tokens({"0", "4"});
        std::string text = tokens({std::to_string(kind)}) + font + font + font +
                           tokens({"0", "100", "50", "6", "■"}) +
                           tokens({"2", "■", "2", "1", "3", "0", "0", "1"}) +
                           tokens({"■", "4", "1", "3", "0", "0", "2", std::to_string(categories)});
        // The names must be as many as the count written just before them. With a count of 0
        // nothing is added, and the data follow the count directly.
        for (int i = 0; i < categories; ++i) text += tokens({"■", "7"});
        cell.place(cell.page.big(0, 0, 0, 0, kGraph, true, text + tokens({data})), 2, 2, 56,
                   height);
    });
}

// Marks in pairs fix where a shape ends. Among the bars, the blue one for 50 has paper at 24 and
// ink at 26, so its top lies between them. The lines agree: 100 is at 11.3 and 50 at 25.2, which
// puts 0 at 39.1.
TEST(ChartMarks, OfEveryKind) {
    // Values go category by category, one for each series. The radar shows it: red has 100 four
    // times and is met 6.5 from the centre at (17.6, 14.3), blue has 50 and is met 3.2 from it.
    // Areas are stacked: blue is still there at 22, above the 50 of red, though its own value is
    // only 20.
    MarkTable(
        {
            {"bars across",
             chart(1, 0, "100,50"),
             {at(53, 26, kRed), at(32, 12, kBlue), at(35, 12, kPaper), at(6.3, 26, kGreen),
              at(6.3, 12, kGreen), at(58.5, 35.5, kMagenta), in(52, 33.5, 57, 37, kMagenta)}},
            {"bars across of categories",
             chart(1, 2, "100,50,50,100"),
             {at(30, 28, kRed), at(30, 10.5, kBlue), at(20, 13.8, kRed), at(23, 13.8, kPaper),
              at(6.5, 12, kCyan), at(6.5, 26, kCyan)}},
            {"bars",
             chart(2, 0, "100,50"),
             {at(23, 12, kRed), at(44, 26, kBlue), at(44, 24, kPaper), at(23, 41.5, kGreen),
              at(44, 41.5, kGreen), at(8.5, 8, kMagenta), in(7, 10, 12, 12.5, kMagenta)}},
            {"bars of categories",
             chart(2, 2, "100,50,50,100"),
             {at(16, 12, kRed), at(18.5, 26, kBlue), at(25.7, 26, kRed), at(25.7, 24, kPaper),
              at(17, 41.5, kCyan), at(27, 41.5, kCyan), at(37, 18.7, kRed), at(41, 18.7, kGreen),
              at(37, 22.7, kBlue), at(41, 22.7, kGreen)}},
            {"pie",
             chart(3, 0, "60,40", 28),
             {at(25, 20.5, kRed), at(16, 16, kBlue), in(7, 12, 11, 16, kMagenta),
              at(43.7, 13.6, kRed), at(47.7, 13.6, kGreen)}},
            {"radar",
             chart(4, 4, "100,50,100,50,100,50,100,50"),
             {at(17.6, 7.8, kRed), at(11.1, 14.3, kRed), at(24.1, 14.3, kRed), at(17.6, 20.8, kRed),
              at(17.6, 11.1, kBlue), at(17.6, 4.6, kCyan), at(26.2, 15.9, kCyan),
              at(10.2, 7.8, kMagenta), at(44.8, 12.2, kGreen)}},
            {"areas",
             chart(5, 2, "50,50,50,20"),
             {at(31, 26, kRed), at(31, 22, kBlue), at(31, 15, kPaper), at(12.5, 41.5, kCyan),
              at(31.8, 41.5, kCyan)}},
            {"line",
             chart(7, 0, "50,50"),
             {at(12.6, 25.2, kRed), at(33.7, 25.2, kRed), at(12.6, 41.5, kGreen),
              at(54.8, 41.5, kGreen)}},
            {"lines of categories",
             chart(7, 2, "100,50,50,100"),
             {at(12.5, 11.3, kRed), at(31.8, 25.2, kRed), at(12.5, 25.2, kBlue),
              at(32.2, 11.3, kBlue), at(38.6, 18.8, kRed), at(44.2, 18.8, kGreen),
              at(12.5, 41.5, kCyan)}},
            {"deep bars across",
             chart(8, 2, "100,50,50,100"),
             {at(30, 28, kRed), at(30, 10.6, kBlue), at(6.5, 12, kCyan)}},
            {"deep bars",
             chart(9, 2, "100,50,50,100"),
             {at(16, 12, kRed), at(17.6, 15, 0x000082), at(18.5, 27, kBlue), at(17, 41.5, kCyan)}},
            {"deep pie",
             chart(10, 0, "60,40", 28),
             {at(23, 15, kRed), at(15, 15, kBlue), at(20, 20.7, 0x000099), at(41.2, 13.6, kGreen)}},
            {"scattered points",
             only([](Cell& cell) {
                 // Written out because chart() has no place for a second group of 0, 100 and 50.
                 // The empty token between two tabs counts, too.
                 cell.place(
                     cell.page.big(0, 0, 0, 0, kGraph, true,
                                   "\t6\t0\t4\t0\t4\t0\t4\t0\t100\t50\t6\t■\t0\t100\t50\t7\t■\t1\t2"
                                   "\t\t25000\t75000"),
                     2, 2, 56, 38);
             }),
             {at(23, 12, kBlack), at(58.8, 35.2, kCyan)}},
            {"pie of one value",
             chart(3, 0, "100,0", 28),
             {at(16, 16, kRed), at(25, 20.5, kRed), at(22.5, 9, kRed)}},
        },
        60, 45)
        .expectMarks("marks-charts");
}

}  // namespace
}  // namespace ox
