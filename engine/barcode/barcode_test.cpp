/*
 * Draws barcodes through the whole output path, renders the pages to pictures and has a barcode
 * reader tell what they hold. The parameterised fixture writes one symbol to a page, as PNG or as
 * two variants of PDF, and compares the readings of the whole run with the expected lines in page
 * order. A further test renders one printed file with two programs at 203 dpi. The last two tests
 * need no pictures: they check measured sizes and the codes for refused arguments. The picture
 * tests call pdftoppm, gs and sed through the shell.
 */
#include "engine/barcode/barcode.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/barcode/test_symbol_picture.h"
#include "engine/output/context.h"
#include "platform/codepage.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_job.h"

namespace ox {
namespace {

enum class Output { kPng, kPdf, kOldPdf };

// Of a page of 100 mm.
test::FormWriter squareForm() {
    test::FormWriter form;
    // 100 mm in twips: 100 / 25.4 * 1440 = 5669.
    constexpr std::int32_t kSide = 5669;
    auto& page = form.addPage("page").header.page;
    page.paperKind = 11;
    page.paperWidth = page.paperHeight = page.areaWidth = page.areaHeight = kSide;
    return form;
}

class BarcodePages : public testing::TestWithParam<Output> {
  protected:
    void addPage(const BarcodeCall& call) {
        std::string text;
        std::int32_t width = 0;
        ASSERT_EQ(ensurePageOpen(job_.job()), 0);
        EXPECT_GE(blyDrawBarcode(&job_.context(), call, text, width, true), 0);
        EXPECT_EQ(endPage(job_.job()), 0);
        // Counting from 10 keeps the names at two digits, so that the shell's page-*.png lists
        // them in drawing order. The 64 pages of the test below end at page-73; beyond 90 pages
        // the order would break.
        if (isPng()) write("page-" + std::to_string(10 + pages_++) + ".png", job_.document());
    }

    // A line for each page: its symbology and data.
    std::string finishAndRead() {
        const std::string enter = "cd " + folder_.path() + " && ";
        // PNG pages were written one by one in addPage. A PDF is complete only after finish(), and
        // is then split into one picture per page.
        if (!isPng()) {
            write("output", job_.finish());
            SymbolPicture::outputOf(enter + "pdftoppm -r 300 -gray -png output page");
        }
        // sed cuts off the file name that leads each line, which leaves the symbology and the data
        // to compare.
        return SymbolPicture::symbolsIn(folder_.path(),
                                        "-noscale -1 page-*.png | sed 's/^page-[0-9]*.png //'");
    }

  private:
    static bool isPng() { return GetParam() == Output::kPng; }

    static test::FormWriter form() {
        test::FormWriter form = squareForm();
        // The two PDF outputs differ in this flag alone.
        form.header.optionFlags = GetParam() == Output::kOldPdf ? 0 : 1;
        return form;
    }

    void write(const std::string& name, const std::string& document) {
        std::ofstream(folder_.path() + "/" + name, std::ios::binary) << document;
    }

    const test::TempFolder folder_;
    // These initialisers run before the test body and use static helpers, which take the output
    // from GetParam().
    TestJob job_{isPng() ? OutputKind::kPng : OutputKind::kPdf, form(), isPng() ? 300 : 100};
    int pages_ = 0;
};

TEST_P(BarcodePages, AreReadInAllDirections) {
    // `read` is what the reader reports, which can differ from `data`. 490123456789 gains its
    // check digit 4, the Codabar letters A are start and stop and are not reported, and the Code
    // 128 values 33 to 37 after start code 103 stand for the letters A to E.
    const struct {
        std::int32_t kind;
        std::string barSize;
        std::string data;
        std::string read;
    } cases[] = {
        {kBarcodeJan13, "", "490123456789", "EAN-13 \"4901234567894\"\n"},
        {kBarcodeJan13, "39,78,117,156,39,78,117,156", "490123456789",
         "EAN-13 \"4901234567894\"\n"},
        {kBarcodeJan8, "", "4901234", "EAN-8 \"49012347\"\n"},
        {kBarcodeCode39, "", "AB12", "Code39 \"AB12\"\n"},
        {kBarcodeNw7, "", "A12345A", "Codabar \"12345\"\n"},
        {kBarcodeItf, "", "12345678", "ITF \"12345678\"\n"},
        {kBarcodeCode128, "", "103,33,34,35,36,37", "Code128 \"ABCDE\"\n"},
        {kBarcodeCode128Precise, "330,660,990,1320,330,660,990,1320", "103,33,34,35,36,37",
         "Code128 \"ABCDE\"\n"},
        {kBarcodeUpc, "", "01234567890", "UPC-A \"012345678905\"\n"},
        {kBarcodeUpc, "", "0123456", "UPC-E \"01234565\"\n"},
        {kBarcodeQr, "1,0,8", "QR Code 12345", "QRCode \"QR Code 12345\"\n"},
        {kBarcodeQr, "", platform::markedFromUtf16(u"𠮷田123"), "QRCode \"𠮷田123\"\n"},
        {kBarcodeQr, "", platform::cp932FromUtf8("髙﨑濵Ⅳ"), "QRCode \"髙﨑濵Ⅳ\"\n"},
        {kBarcodePdf417, "2,0,0,33", "PDF417 12345", "PDF417 \"PDF417 12345\"\n"},
        {kBarcodePdf417, "", platform::markedFromUtf16(u"𠮷田123"), "PDF417 \"𠮷田123\"\n"},
        {kBarcodePdf417, "", platform::cp932FromUtf8("髙﨑濵Ⅳ"), "PDF417 \"髙﨑濵Ⅳ\"\n"},
    };
    std::string expected;
    for (const auto& c : cases)
        for (std::int32_t angle = 0; angle < 4; ++angle) {
            BarcodeCall call;
            // The symbol starts 10 mm from both edges, which leaves it a quiet zone on the page.
            call.sx = call.sy = 1000;
            call.barHeight = 2000;
            call.barSize = c.barSize;
            call.kind = c.kind;
            // Readers require the check symbol of Code 128, so both of its kinds ask for it. JAN
            // and UPC values get theirs without asking.
            call.checkDigit = c.kind == kBarcodeCode128 || c.kind == kBarcodeCode128Precise;
            call.angle = angle;
            call.data = c.data;
            addPage(call);
            expected += c.read;
        }
    // The readings are compared as one text, so a symbol that is missed or read twice fails the
    // test as well as a wrong one.
    EXPECT_EQ(finishAndRead(), expected);
}

INSTANTIATE_TEST_SUITE_P(Outputs, BarcodePages,
                         testing::Values(Output::kPng, Output::kPdf, Output::kOldPdf));

// Print filters render a page at the printer's resolution, which need not be the job's.
TEST(Barcode, IsReadInPrintedFilesAtOtherResolutions) {
    const std::string data = "ABC 12345 ABC 12345 ABC 12345 ABC 12345 ABC 12345 ABC 12345 abc/678";
    const std::string widths = "29,58,87,116,29,58,87,116";  // two dots at 203 dpi
    // `read` leaves out the closing quote, which is added with the line end below.
    const struct {
        std::int32_t kind, height;
        std::string barSize, data, read;
        int times;
    } cases[] = {
        {kBarcodeQr, 800, "0,0,8", data, "QRCode \"" + data, 8},
        {kBarcodePdf417, 700, "9,0,0,100", data, "PDF417 \"" + data, 2},
        {kBarcodeJan13, 1000, widths, "490123456789", "EAN-13 \"4901234567894", 4},
        {kBarcodeUpc, 1000, widths, "0123456", "UPC-E \"01234565", 4},
        {kBarcodeCode128, 1000, widths, "103,33,34,35,36,37", "Code128 \"ABCDE", 4},
        {kBarcodeCode128Precise, 1000, "290,580,870,1160,290,580,870,1160", "103,33,34,35,36,37",
         "Code128 \"ABCDE", 4},
        {kBarcodeCode39, 1000, "29,72,0,0,29,72", "AB12", "Code39 \"AB12", 4},
        {kBarcodeItf, 1000, "29,72,0,0,29,72", "12345678", "ITF \"12345678", 4},
    };
    const test::TempFolder folder;
    TestJob job(OutputKind::kPrinter, squareForm());
    std::string expected;
    for (const auto& c : cases)
        for (std::int32_t i = 0; i < c.times; ++i) {
            BarcodeCall call;
            // Each repeat moves the symbol by 0.13 mm and makes it 0.11 mm higher, so its edges
            // meet the dots of the renderer at other offsets.
            call.sx = call.sy = 1000 + 13 * i;
            call.kind = c.kind;
            call.barHeight = c.height + 11 * i;
            call.barSize = c.barSize;
            call.checkDigit = c.kind == kBarcodeCode128 || c.kind == kBarcodeCode128Precise;
            // Four repeats take a linear kind through each direction once; the two-dimensional
            // kinds stay at direction 0.
            call.angle = isMatrixKind(c.kind) ? 0 : i % 4;
            call.data = c.data;
            std::string text;
            std::int32_t width = 0;
            ASSERT_EQ(ensurePageOpen(job.job()), 0);
            EXPECT_GE(blyDrawBarcode(&job.context(), call, text, width, true), 0);
            EXPECT_EQ(endPage(job.job()), 0);
            expected += c.read + "\"\n";
        }
    std::ofstream(folder.path() + "/printed", std::ios::binary) << job.finish();
    // Both programs render the same file. The pages of the first are removed before the second
    // runs, or leftovers could be read again; the file "printed" does not match page* and stays.
    for (const std::string renderer : {"pdftoppm -r 203 -mono -png printed page",
                                       "gs -q -r203 -sDEVICE=pnggray -o page-%02d.png printed"}) {
        SymbolPicture::outputOf("cd " + folder.path() + " && rm -f page* && " + renderer);
        EXPECT_EQ(
            SymbolPicture::symbolsIn(folder.path(), "-1 page-*.png | sed 's/^page-[0-9]*.png //'"),
            expected)
            << renderer;
    }
}

TEST(Barcode, IsMeasuredWithoutDrawing) {
    TestJob job;
    BarcodeCall call;
    call.barHeight = 1000;
    call.kind = kBarcodeJan13;
    call.data = "490123456789";
    std::string text;
    std::int32_t width = 0;
    // An EAN-13 symbol has 95 modules, here of 5 pixels each at 300 dpi: 475 pixels, or 475 * 1440
    // / 300 = 2280 twips.
    EXPECT_EQ(blyDrawBarcode(&job.context(), call, text, width, false), 475);
    EXPECT_EQ(width, 2280);
    EXPECT_EQ(text, "4901234567894");
    // Without a resolution a request to draw falls back to measuring and gives the same size.
    job.context().view.targetDpi = 0;  // a form that no device was chosen for yet
    EXPECT_EQ(blyDrawBarcode(&job.context(), call, text, width, true), 475);

    // Twelve characters are a valid length, so it is the X that gets the error. The width is reset
    // to 0 instead of keeping 2280.
    call.data = "49012345678X";
    EXPECT_EQ(blyDrawBarcode(&job.context(), call, text, width, false), -65);
    EXPECT_EQ(width, 0);
}

TEST(Barcode, RefusesArgumentsOutOfRange) {
    const BarcodeCall good{0, 0, 1000, "", 0, kBarcodeCode39, 0, 0, "A"};
    EXPECT_FALSE(settledBarcodeCall(good));
    // Changes one field of a copy of the good call, so that each refusal has a single cause.
    const auto with = [&](auto change) {
        BarcodeCall call = good;
        change(call);
        return settledBarcodeCall(call);
    };
    EXPECT_EQ(with([](auto& c) { c.sx = -1; }), -2);
    EXPECT_EQ(with([](auto& c) { c.kind = 15; }), -2);
    EXPECT_EQ(with([](auto& c) { c.kind = 0; }), -2);
    EXPECT_EQ(with([](auto& c) { c.barHeight = 0; }), -2);
    EXPECT_EQ(with([](auto& c) { c.angle = 4; }), -2);
    EXPECT_EQ(with([](auto& c) { c.charGap = -1; }), -2);
    EXPECT_EQ(with([](auto& c) { c.checkDigit = 2; }), -2);
    EXPECT_EQ(with([](auto& c) { c.data = ""; }), 0);
    // A height of 0, refused above for Code 39, is accepted for QR Code.
    EXPECT_FALSE(with([](auto& c) {
        c.kind = kBarcodeQr;
        c.barHeight = 0;
    }));
    std::string text;
    std::int32_t width = 0;
    // The arguments are good, so the result comes from the missing context.
    EXPECT_EQ(blyDrawBarcode(nullptr, good, text, width, true), -3);
}

}  // namespace
}  // namespace ox
