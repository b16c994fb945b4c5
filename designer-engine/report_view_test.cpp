// Reports on the canvas: forms with their data, and barcodes that a program draws.
#include <functional>

#include "designer-engine/test_canvas.h"

namespace ox {
namespace {

class ReportView : public Canvas {};

TEST_F(ReportView, ABarcodeStandsWhereItWasAskedFor) {
    show(100);
    std::int32_t width = 0;
    char text[100] = "";
    // With draw at 0 the barcode is measured and not drawn, so the ink stays empty; with 1 it is
    // drawn and measured in pixels of the canvas.
    const auto barcode = [&](std::int32_t angle, std::int32_t draw) {
        return blyDrawBarcode(form_, 1500, 1000, 1200, "", 0, 1, 1, angle, "490123456789", text,
                              &width, draw);
    };
    EXPECT_EQ(barcode(0, 0), 475);  // at 300 dpi
    // The width is in 1440ths of an inch: 475 pixels at 300 dpi are 475 * 4.8 = 2280. On the
    // canvas a pixel is 15 of them, hence 95 * 15 below.
    EXPECT_EQ(width, 2280);
    // The thirteenth digit is the check digit: 24 + 3 * 34 is 126, and 4 are missing to 130.
    EXPECT_STREQ(text, "4901234567894");
    EXPECT_EQ(ink(), (platform::RECT{}));
    EXPECT_EQ(barcode(0, 1), 95);
    EXPECT_EQ(width, 95 * 15);
    EXPECT_EQ(ink(), (platform::RECT{56, 37, 56 + 95, 82}));
    // Without this, ink() would span both barcodes. The turned one keeps the corner 56, 37 and
    // swaps its sides: 45 across and 95 down.
    blyClearPicture(form_);
    EXPECT_EQ(barcode(1, 1), 95);
    EXPECT_EQ(ink(), (platform::RECT{56, 37, 101, 37 + 95}));

    std::string address = "1000001";
    for (int i = 0; i < 20; ++i) address += "\x90\xE7-";  // 千- becomes 1000-
    // Filled with '?', so the first zero found is the one that the call wrote. The address has 7 +
    // 20 * 3 = 67 bytes, which puts that zero at 76.
    std::string room(200, '?');
    EXPECT_GE(blyDrawBarcode(form_, 0, 0, 0, "360,120,60,60", 0, 8, 0, 0, address.c_str(),
                             room.data(), &width, 0),
              0);
    EXPECT_EQ(room.find('\0'), address.size() + 9);
}

TEST_F(ReportView, ShowsTheFixedPartsOrTheDataOfAReport) {
    form_.addBox(300, 300, 600, 600);
    const std::string text = "name\t&&&&\t\t\t0";
    auto field = textAt<DataInfo>(3000, 300, text);
    field.fpat = 1;
    ASSERT_EQ(blyDataPutInfo(form_, &field, &kPlainLook, text.c_str()), 0);
    for (const auto& [part, hasBox, hasData] :
         {std::tuple{1, true, true}, {2, true, false}, {3, false, true}}) {
        show(100, 1);
        EXPECT_EQ(oxSetFieldText(form_, "name", "HHH"), 0);
        EXPECT_EQ(blyPutFormDrawMode(form_, part), 0);
        ASSERT_EQ(blyDrawAllObj(form_), 0);
        // Column 200 parts the two objects: at 15 units to a pixel the box lies between 20 and 60,
        // while the data field begins at 3000 / 15 = 200.
        EXPECT_EQ(ink().left < 200, hasBox) << part;
        EXPECT_EQ(ink().right > 200, hasData) << part;
    }
}

TEST_F(ReportView, ShowsTheValueOfEachKindOfField) {
    const auto length = [](const std::string& text) {
        return static_cast<std::int32_t>(text.size());
    };
    const std::string text = "text\t&&&&\t\t\t0";
    auto field = textAt<DataInfo>(75, 75, text);
    field.width = 900;
    field.fpat = 1;
    blyDataPutInfo(form_, &field, &kPlainLook, text.c_str());
    const std::string grid =
        "grid\t1\t2\t&&&\t900\t0\t0\t0\t0\t0\t0\t\t0\t0\tname\t0\t100\t100\t0\t0\t0\t128\t128\t0";
    blyGridPutInfo(form_, 1125, 75, 900, 900, length(grid), 2, 128, 0, 0, -1, 100, 100, 0, 0,
                   grid.c_str());
    // Takes the box by its edges, while the call wants width and height. The kind is passed twice,
    // as subtype and as field number.
    const auto addBig = [&](std::int32_t kind, platform::RECT box, const std::string& content) {
        blyBigPutInfo(form_, box.left, box.top, box.right - box.left, box.bottom - box.top, 0, kind,
                      length(content), kind, content.c_str());
    };
    addBig(11, {2175, 75, 3075, 975}, "code\t11\t0\t0\t8\t150\t\t0");
    addBig(12, {3225, 75, 4125, 975}, "photo\t1\t0\t");
    addBig(13, {75, 1125, 4125, 2925},
           "chart\t2\t0\t4\t0\t4\t0\t4\t0\t10\t5\t0\t\t2\tA\t2\t1\t0\t0\t0\t1\tB\t4\t1\t0\t0\t0\t2"
           "\t2\tC\t0\tD\t2\t");

    char readable[100];
    struct Case {
        std::function<std::int32_t()> set;
        // The units of the object divided by 15: 75 and 975 become 5 and 65. The grid's frame
        // starts at 35, half-way down, because its value is set with number 2 and belongs in the
        // lower half.
        platform::RECT frame;  // that of the field, in pixels
    };
    for (const auto& [set, frame] :
         {Case{[&] { return oxSetFieldText(form_, "text", "HHH"); }, {5, 5, 65, 65}},
          Case{[&] { return oxSetFieldGrid(form_, "grid", 2, "HH"); }, {75, 35, 135, 65}},
          Case{[&] { return oxSetFieldBarcode(form_, "code", "123", readable); },
               {145, 5, 205, 65}},
          Case{
              [&] { return oxSetFieldImage(form_, "photo", "tests/data/pictures/colours-24.bmp"); },
              {215, 5, 275, 65}},
          Case{[&] { return oxSetFieldGraph(form_, "chart", "9,8,7,6"); }, {5, 75, 275, 195}}}) {
        // Every round begins anew and sets a single field, since the check below takes all ink on
        // the canvas for that of this field.
        show(100, 1);
        blyInitFieldObjInfo(form_);
        EXPECT_EQ(set(), 0);
        ASSERT_EQ(blyDrawAllObj(form_), 0);
        const platform::RECT shown = ink();
        // The middle is compared rather than the edges, so the test does not depend on the exact
        // size of letters, bars or pictures.
        const platform::POINT middle{(shown.left + shown.right) / 2,
                                     (shown.top + shown.bottom) / 2};
        EXPECT_TRUE(middle.x > frame.left && middle.x < frame.right) << frame.left;
        EXPECT_TRUE(middle.y > frame.top && middle.y < frame.bottom) << frame.left;
    }
}

}  // namespace
}  // namespace ox
