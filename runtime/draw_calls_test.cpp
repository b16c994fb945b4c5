/*
 * Draws shapes, texts, pictures, barcodes and graphs through the ox calls and checks both the
 * return codes and the painted page. Tests that look at colours hand their calls to pageOf, which
 * starts a job with the form, runs them, closes the job, turns a PDF into a PNG and returns a
 * PagePicture to be sampled. The other tests start the job themselves, because they look at codes,
 * buffers or the text of a PDF. They share the job handle: it must be open while a call draws, and
 * it is set to 0 as it is closed, before the next start.
 */
#include <png.h>

#include <array>
#include <cstdlib>
#include <fstream>
#include <vector>

#include "runtime/test_job.h"
#include "tests/support/print_service.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;

// Red is in the low byte and blue in the high one. PagePicture::at puts its pixels together in the
// same order, so the two can be compared directly.
constexpr std::int32_t kRed = 0x0000FF, kBlue = 0xFF0000, kYellow = 0x00FFFF, kWhite = 0xFFFFFF;

// A page as people see it, read at places in 0.01 mm.
class PagePicture {
  public:
    // A file that cannot be read leaves the width at 0 and the pixels empty, so at() answers -1
    // and a comparison with a colour fails.
    explicit PagePicture(const std::string& png) {
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        if (!png_image_begin_read_from_file(&image, png.c_str())) return;
        // Must be set before the pixels are sized, because PNG_IMAGE_SIZE counts the channels from
        // it: three bytes a pixel, with no padding between rows.
        image.format = PNG_FORMAT_RGB;
        width_ = image.width;
        pixels_.resize(PNG_IMAGE_SIZE(image));
        png_image_finish_read(&image, nullptr, pixels_.data(), 0, nullptr);
    }
    std::int32_t at(std::int32_t x, std::int32_t y) const {
        // 2540 units are an inch and the picture has 96 pixels to the inch, so a pixel is about
        // 26.5 units wide: place 2000 is pixel 2000 * 96 / 2540 = 75. Loops that must not miss a
        // pixel step by 20 or 25.
        const auto pixel = [](std::int32_t place) { return std::size_t(place) * 96 / 2540; };
        const std::size_t at = (pixel(y) * width_ + pixel(x)) * 3;
        // Past the last pixel the answer is -1, which equals none of the colours. x must stay
        // within the page, as a place beyond the right edge falls into a lower row.
        return at + 2 < pixels_.size() ? pixels_[at] | pixels_[at + 1] << 8 | pixels_[at + 2] << 16
                                       : -1;
    }

  private:
    std::size_t width_ = 0;
    std::vector<std::uint8_t> pixels_;
};

class DrawCalls : public test::JobTest {
  protected:
    // A form with a red box over the lower half of an A4 page, without margins.
    FormWriter form() {
        FormWriter form;
        FormPage& page = form.addPage();
        page.header.page.marginLeft = page.header.page.marginTop = 0;
        // The form counts in twips: the box begins at 8400, about 148 mm down, and ends at 16800,
        // close to the lower edge. Tests that need white paper therefore draw above 14800 in units
        // of 0.01 mm.
        Box2Record& box = page.box(0, 8400, 11906, 8400);
        box.fpat = 1;
        box.fc = kRed;
        return form;
    }

    // The page that draw() makes, from a PNG or from a PDF that another program has painted.
    template <typename Draw>
    PagePicture pageOf(std::int32_t kind, Draw draw) {
        start(form(), kind);
        draw();
        // Page, document and job are finished in this order before the file is read. The exchange
        // leaves 0 in job, so the closed handle cannot be used again.
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
        std::string png = path("output");
        if (kind == OX_KIND_PDF) {
            // The 96 must match the resolution that PagePicture::at reckons with. With -singlefile
            // pdftoppm adds just .png to the given name and no page number, so the result is
            // output.png.
            const std::string command = "pdftoppm -r 96 -singlefile -png " + png + " " + png;
            EXPECT_EQ(std::system(command.c_str()), 0);
            png += ".png";
        }
        return PagePicture(png);
    }
};

TEST_F(DrawCalls, ShapesTakeTheirSettingsOnEveryOutput) {
    for (const std::int32_t kind : {OX_KIND_PNG, OX_KIND_PDF}) {
        const PagePicture page = pageOf(kind, [&] {
            // What the form selects must not show in the shapes after it.
            EXPECT_EQ(oxSetLong(job, OX_LONG_FORE_COLOUR, kBlue), 0);
            EXPECT_EQ(oxSetLong(job, OX_LONG_BACK_COLOUR, kYellow), 0);
            EXPECT_EQ(oxSetLong(job, OX_LONG_FILL, 1), 0);
            EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
            // The corners may come in either order: this box runs from 3000 back to 1000, and its
            // middle at 2000, 2000 must be blue.
            EXPECT_EQ(oxDrawBox(job, 3000, 3000, 1000, 1000, 0, 0), 0);
            // The centre is 5000, 2000 and the radius 1000, so place 4150, 1150 is about 1202 away
            // and stays white.
            EXPECT_EQ(oxDrawEllipse(job, 4000, 1000, 6000, 3000), 0);
            // The upper right quarter.
            EXPECT_EQ(oxDrawArc(job, 7000, 1000, 9000, 3000, 9000, 2000, 8000, 1000, 2), 0);
            // Six numbers make the triangle, and the seventh, which has no partner, is ignored.
            // Place 10200, 1500 is within the triangle's outer rectangle but left of its edge,
            // which is at x = 10750 there.
            EXPECT_EQ(oxDrawPolygon(job, 1, 1, "10000,3000,12000,3000,11000,1000,7"), 0);
            EXPECT_EQ(oxDrawPolygon(job, 1, 0, "13000,3000,15000,3000,15000,1000,13000,1000"), 0);
            // With this fill the next two shapes are yellow, the back colour, where fill 1 gave
            // the blue fore colour.
            EXPECT_EQ(oxSetLong(job, OX_LONG_FILL, 1000), 0);
            // Two places, each 60 units inside an upper corner, tell the corners apart: the left
            // one is rounded and white there, the right one stays square and yellow.
            EXPECT_EQ(oxExtDrawBox(job, 1000, 4000, 3000, 6000, 500, 1), 0);
            EXPECT_EQ(oxExtDrawEllipse(job, 4000, 4000, 6000, 6000), 0);
            EXPECT_EQ(oxSetLong(job, OX_LONG_LINE_WIDTH, 300), 0);
            EXPECT_EQ(oxDrawLine(job, 7000, 5000, 9000, 5000), 0);
            // A pattern that a PDF shows as a picture.
            EXPECT_EQ(oxSetLong(job, OX_LONG_FILL, 236), 0);
            EXPECT_EQ(oxDrawBox(job, 10000, 4000, 12000, 6000, 0, 0), 0);
        });
        struct Point {
            std::int32_t x;
            std::int32_t y;
            std::int32_t colour;
        };
        // The arc's centre is 8000, 2000. Place 8400, 1600 lies between that centre and the chord
        // from 9000, 2000 to 8000, 1000, so it is blue only if the arc is closed through the
        // centre. Places 7600, 1600 and 8400, 2400 lie in the neighbouring quarters.
        for (const auto& [x, y, colour] : {
                 Point{2000, 2000, kBlue},
                 Point{5000, 2000, kBlue},
                 Point{4150, 1150, kWhite},
                 Point{8400, 1600, kBlue},
                 Point{7600, 1600, kWhite},
                 Point{8400, 2400, kWhite},
                 Point{11000, 2500, kBlue},
                 Point{10200, 1500, kWhite},
                 Point{14000, 2000, kBlue},
                 Point{2000, 5000, kYellow},
                 Point{1060, 4060, kWhite},  // rounded away
                 Point{2940, 4060, kYellow},
                 Point{5000, 5000, kYellow},
                 Point{8000, 5100, kBlue},
                 Point{8000, 5300, kWhite},
                 Point{5000, 20000, kRed},
             })
            EXPECT_EQ(page.at(x, y), colour) << kind << ": " << x << ", " << y;
        int covered = 0;
        // Which pixels the pattern covers is left open: 60 places on the diagonal of the box are
        // sampled, and more than 10 must have ink.
        for (std::int32_t place = 100; place < 1900; place += 30)
            covered += page.at(10000 + place, 4000 + place) != kWhite;
        EXPECT_GT(covered, 10) << kind;
    }
}

TEST_F(DrawCalls, TextsStayInTheirBoxes) {
    for (const std::int32_t kind : {OX_KIND_PNG, OX_KIND_PDF}) {
        const PagePicture page = pageOf(kind, [&] {
            // Size 400 is 40 pt, about 1411 units, so the two squares span about 2822. Set to the
            // right they end at 15000, with the middle of the last near 14300; set to the left,
            // the middle of the first is near 1750. The opposite end of each box must be white.
            EXPECT_EQ(oxSetFont(job, "ＭＳ ゴシック", 400, 0, 1, 100, 0), 0);
            EXPECT_EQ(oxDrawText(job, 1000, 1000, 15000, 3000, 0, 0, 1, 0, 0, 0, 0, "■■"), 0);
            EXPECT_EQ(oxDrawTextW(job, 1000, 4000, 15000, 6000, 0, 0, 0, 0, 0, 0, 0, u"■■"), 0);
            EXPECT_EQ(oxExtDrawText(job, 1000, 7000, 9000, 8000, 0, 100, 50, "HHHHHHHH"), 0);
            EXPECT_EQ(oxExtDrawText(job, 1000, 9500, 9000, 10500, 0, 100, 100, "HHH"), 0);
        });
        EXPECT_EQ(page.at(14300, 1750), 0) << kind;
        EXPECT_EQ(page.at(2000, 1750), kWhite) << kind;
        EXPECT_EQ(page.at(1750, 4750), 0) << kind;
        EXPECT_EQ(page.at(14300, 4750), kWhite) << kind;
        // The strokes of a letter are thin, so no single place is sure to be dark. The row is
        // searched in steps finer than a pixel.
        const auto hasInk = [&](std::int32_t left, std::int32_t right) {
            for (std::int32_t x = left; x < right; x += 20)
                if (page.at(x, 7500) != kWhite) return true;
            return false;
        };
        EXPECT_TRUE(hasInk(1000, 2000)) << kind;
        EXPECT_TRUE(hasInk(8000, 9000)) << kind;  // stretched to the far end
        EXPECT_FALSE(hasInk(9100, 12000)) << kind;
        // The lower box ends at 10500. Its whole width is searched just below that, and ASSERT
        // stops at the first dark place instead of reporting up to 400.
        for (std::int32_t x = 1000; x < 9000; x += 20)
            ASSERT_EQ(page.at(x, 10600), kWhite) << kind << ": higher than its box";
    }
}

TEST_F(DrawCalls, PicturesFitTheirBoxOrKeepTheirSize) {
    const char* picture = "tests/data/pictures/greys-grey.jpg";
    const PagePicture page = pageOf(OX_KIND_PNG, [&] {
        // Corners in reverse order give the rectangle from 1000, 1000 to 5000, 4000, which the
        // count at the end crosses at y = 2500.
        EXPECT_EQ(oxDrawImage(job, 5000, 4000, 1000, 1000, 0, 2, picture), 0);
        // A box without width is refused while the sixth argument is 0. With 96 in the next call
        // the picture keeps its own size, so a box with neither width nor height is accepted.
        EXPECT_EQ(oxDrawImage(job, 1000, 1000, 1000, 2000, 0, 2, picture), OX_ERR_ARGUMENT);
        EXPECT_EQ(oxDrawImage(job, 1000, 6000, 1000, 6000, 96, 2, picture), 0);
        EXPECT_EQ(oxDrawImage(job, 0, 0, 9, 9, 0, 3, picture), OX_ERR_ARGUMENT);
        EXPECT_EQ(oxDrawImage(job, 0, 0, 9, 9, 0, 2, "/no/such.png"), OX_ERR_OPEN_FILE);
        // 17 is the length of the text. Bytes that are no picture and a missing pointer get
        // different codes.
        EXPECT_EQ(oxDrawImageData(job, 0, 0, 9, 9, 0, 2, "no picture at all", 17),
                  OX_ERR_SHORT_FILE);
        EXPECT_EQ(oxDrawImageData(job, 0, 0, 9, 9, 0, 2, nullptr, 17), OX_ERR_ARGUMENT);
    });
    int covered = 0;
    // These are 39 places across the box. The picture may be white at some of them, so more than
    // 20 are enough.
    for (std::int32_t x = 1100; x < 5000; x += 100) covered += page.at(x, 2500) != kWhite;
    EXPECT_GT(covered, 20);
}

TEST_F(DrawCalls, ABarcodeTextKeepsToTheRoomOfItsCaller) {
    start(form(), OX_KIND_PNG);
    std::string address = "1000001";
    // 7 characters and 99 times 2 make 205, more than the text may take in the caller's room.
    for (int i = 0; i < 99; ++i) address += "1-";
    for (const std::int32_t strings : {OX_STRINGS_932, OX_STRINGS_UTF8}) {
        oxSetLong(job, OX_LONG_STRING_MODE, strings);
        // The question marks show how far the call writes: the text ends with its zero at 99, so
        // 100 bytes are used and the other 100 must be untouched.
        std::string text(200, '?');
        EXPECT_EQ(oxDrawBarcode(job, 0, 0, 400, "360,120,60,60", 0, OX_BARCODE_CUSTOMER, 0, 0,
                                address.c_str(), text.data()),
                  0);
        EXPECT_EQ(text.find('\0'), 99U);
        EXPECT_EQ(text.substr(100), std::string(100, '?'));
    }
}

TEST_F(DrawCalls, AnUnreadablePictureHasOneCodeOnEveryOutput) {
    // The same words stand under five endings, so the code has to be the same whatever the ending
    // promises.
    for (const char* name : {"junk.png", "junk.jpg", "junk.tif", "junk.emf", "junk.bmp"})
        std::ofstream(path(name)) << "this is no picture";
    for (const std::int32_t kind :
         {OX_KIND_PRINTER, OX_KIND_PNG, OX_KIND_METAFILES, OX_KIND_REPORT, OX_KIND_PDF}) {
        start(form(), kind);
        for (const char* name : {"junk.png", "junk.jpg", "junk.tif", "junk.emf", "junk.bmp"})
            EXPECT_EQ(oxDrawImage(job, 0, 0, 99, 99, 0, 2, path(name).c_str()), OX_ERR_SHORT_FILE)
                << kind << name;
        EXPECT_EQ(oxDrawImageData(job, 0, 0, 99, 99, 0, 2, "this is no picture", 18),
                  OX_ERR_SHORT_FILE);
        EXPECT_EQ(oxDrawImage(job, 0, 0, 99, 99, 0, 2, "/no/such.png"), OX_ERR_OPEN_FILE) << kind;
        // The document is given up, not ended, and job is set to 0 for the start of the next kind.
        oxAbortDoc(job);
        oxClose(std::exchange(job, 0));
    }
}

TEST_F(DrawCalls, AFittedTextIsBoldInAPdfToo) {
    // Counts the places with ink in a document of its own, 100 rows of 320 places, in steps just
    // under a pixel.
    const auto ink = [&](std::int32_t bold) {
        const PagePicture page = pageOf(OX_KIND_PDF, [&] {
            oxSetFont(job, "Arial", 100, 0, bold, 100, 0);
            EXPECT_EQ(oxExtDrawText(job, 1000, 1000, 9000, 3000, 0, 200, 50, "Total"), 0);
        });
        int dark = 0;
        for (std::int32_t y = 1000; y < 3500; y += 25)
            for (std::int32_t x = 1000; x < 9000; x += 25) dark += page.at(x, y) != kWhite;
        return dark;
    };
    // Bold must add more than a tenth: 1000 dark places in the normal weight call for at least
    // 1101. A page that could not be read gives the same count for both and fails.
    EXPECT_GT(ink(1), ink(0) * 11 / 10);
}

TEST_F(DrawCalls, AWhiteFillLeavesTextsTheirColour) {
    for (const std::int32_t kind : {OX_KIND_PNG, OX_KIND_PDF}) {
        const PagePicture page = pageOf(kind, [&] {
            EXPECT_EQ(oxSetFont(job, "MS Gothic", 1000, 0, 0, 100, 0), 0);
            EXPECT_EQ(oxSetLong(job, OX_LONG_FORE_COLOUR, kBlue), 0);
            // The fill is set after the fore colour and must not replace it in a text. At 100 pt
            // the square is about 3528 wide, so 1750, 1750 is near its middle and must be blue.
            EXPECT_EQ(oxSetLong(job, OX_LONG_FILL, 5), 0);
            const char16_t text[] = u"■";
            EXPECT_EQ(oxDrawTextW(job, 0, 0, 4000, 4000, 0, 0, 0, 0, 0, 0, 0, text), 0);
        });
        EXPECT_EQ(page.at(1750, 1750), kBlue) << kind;
    }
}

TEST_F(DrawCalls, AnotherFaceShowsWhatTheChosenOneLacks) {
    // Holds a character beyond U+FFFF, which takes two UTF-16 units, and a variation selector that
    // belongs to the character before it.
    const std::string names = "𠮷野 葛\U000E0102城 髙﨑";
    const auto draw = [&](const std::string& text) {
        EXPECT_EQ(oxSetFont(job, "Arial", 100, 0, 0, 100, 0), 0);
        // Braces make the first call run before the second, so each draw tries the text twice and
        // gives both codes in that order.
        return std::array{
            oxDrawText(job, 1000, 1000, 9000, 2000, 0, 0, 0, 0, 0, 0, 0, text.c_str()),
            oxExtDrawText(job, 1000, 3000, 9000, 4000, 0, 200, 50, text.c_str())};
    };
    constexpr std::array kAllThere = {0, 0};
    constexpr std::array kMissing = {OX_ERR_EMBED_CHARACTER, OX_ERR_EMBED_CHARACTER};
    // The PDF must come last: pdftotext reads the output after the loop and needs the file of the
    // final round.
    for (const std::int32_t kind : {OX_KIND_PNG, OX_KIND_PDF}) {
        start(form(), kind);
        if (kind == OX_KIND_PDF) {
            EXPECT_EQ(oxSetString(job, OX_TEXT_PDF_EMBED, "*"), 0);
        }
        EXPECT_EQ(draw(names + " か\u3099\u200B"), kAllThere) << kind;
        EXPECT_EQ(oxDrawGraph(job, 2, 1000, 7000, 6000, 6000, "10,20", "Arial,9,Arial,9,Arial,9",
                              "0,100,20,0,x,1", "𠮷田,0,16777215,0,1,0,1", "c,0,d,0"),
                  0);
        EXPECT_EQ(draw("\uE000"), kAllThere) << kind;  // nobody has defined it
        EXPECT_EQ(draw("\uFFFE"), kMissing) << kind;
        // The job remembers the character that could not be shown. With two of them in the PNG
        // case below it is 0xFFFE, not 0xFFFF.
        EXPECT_EQ(oxGetLong(job, OX_GET_CHARACTER), 0xFFFE);
        if (kind == OX_KIND_PNG) {
            oxDrawText(job, 1000, 1000, 9000, 2000, 0, 0, 0, 0, 0, 0, 0, "\uFFFE\uFFFF");
            EXPECT_EQ(oxGetLong(job, OX_GET_CHARACTER), 0xFFFE);  // the first one
        }
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
    }
    std::string text = test::outputOf("pdftotext -layout " + path("output") + " -");
    // The names contain spaces and the layout mode adds more, so the search is made without them.
    std::erase(text, ' ');
    std::size_t found = 0;
    for (std::size_t at = 0; (at = text.find("𠮷野葛\U000E0102城髙﨑が", at)) != text.npos; ++at)
        ++found;
    EXPECT_EQ(found, 2U) << text;
    EXPECT_NE(text.find("𠮷田"), text.npos) << text;
}

TEST_F(DrawCalls, WrongArgumentsAreRefused) {
    start(form());
    char text[200];
    // The calls run while the list is built, and the loop then compares their results. Among them
    // are a polygon of two corners, a number too large for 32 bits, a font name of 129 characters
    // and a box without height.
    for (const std::int32_t result :
         {oxDrawArc(job, 0, 0, 9, 9, 0, 0, 9, 9, 4), oxDrawPolygon(job, 1, 1, "1,2,3,4,5"),
          oxDrawPolygon(job, 1, 1, "1,2,3,4,12345678901,5"),
          oxDrawPolygon(job, 2, 1, "1,1,2,2,3,3"), oxDrawPolygon(job, 0, 1, nullptr),
          oxSetFont(job, "Arial", 0, 0, 0, 100, 0), oxSetFont(job, "Arial", 100, 0, 0, 100, 360),
          oxSetFont(job, std::string(129, 'a').c_str(), 100, 0, 0, 100, 0),
          oxDrawText(job, 0, 0, 9, 9, 0, 0, 4, 0, 0, 0, 0, "x"),
          oxExtDrawText(job, 0, 0, 999, 0, 0, 100, 100, "x"),
          oxExtDrawText(job, 0, 0, 999, 999, 0, 100, 100, nullptr), oxDrawForm(job, 4),
          oxDrawBarcode(job, 0, 0, 900, "", 0, 15, 0, 0, "1", text),
          oxDrawBarcode(job, 0, 0, 900, "", 0, 1, 0, 0, nullptr, text),
          oxDrawBarcode(job, 0, 0, 900, "", 0, 1, 0, 0, "490123456789", nullptr),
          oxDrawGraph(job, 2, 0, 0, 900, 900, nullptr, "", "", "", "")})
        EXPECT_EQ(result, OX_ERR_ARGUMENT);
    EXPECT_EQ(oxExtDrawText(job, 0, 0, 30, 999, 0, 100, 100, "too narrow"), OX_ERR_FONT);
    EXPECT_EQ(oxDrawLine(0, 0, 0, 9, 9), OX_ERR_HANDLE);
    for (const char* data : {"", "103,33"})
        for (const bool isEx : {false, true}) {
            text[0] = '4';  // of the symbol before
            EXPECT_EQ(isEx ? oxDrawBarcodeEx(job, 0, 0, 900, "", 0, 7, 0, 0, data, 20, text)
                           : oxDrawBarcode(job, 0, 0, 900, "", 0, 7, 0, 0, data, text),
                      0);
            // The call must write an empty text even when there is nothing to read; otherwise the
            // 4 would stay and be taken for an answer.
            EXPECT_STREQ(text, "");
        }
    // The check digit makes 13 digits and the closing zero 14, so a room of 13 is too small and
    // the call answers with the size it needs. Room 0 without a buffer asks for the same number.
    EXPECT_EQ(oxDrawBarcodeEx(job, 0, 0, 900, "", 0, 1, 0, 0, "490123456789", 13, text), 14);
    EXPECT_EQ(oxDrawBarcodeEx(job, 0, 0, 900, "", 0, 1, 0, 0, "490123456789", 0, nullptr), 14);
}

}  // namespace
}  // namespace ox
