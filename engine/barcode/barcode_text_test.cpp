/*
 * Checks, without any drawing, how barcode input is read: values completed to their text, option
 * lists checked and converted to widths, and info strings turned into calls. The tests are tables
 * or single examples with the exact results, many of them at the edge of a range. Error codes are
 * -65 for a character, -66 for a length and -2 for an option out of range.
 */
#include <gtest/gtest.h>

#include "engine/barcode/barcode.h"
#include "engine/barcode/params.h"

namespace ox {
namespace {

// Gives `count` Code 128 values: the start code 103, then ones. The list ends in a comma, which
// the reader of the values accepts.
std::string codeValues(int count) {
    std::string list = "103,";
    for (int i = 1; i < count; ++i) list += "1,";
    return list;
}

TEST(BarcodeText, CompletesAndChecksValues) {
    // Each check digit can be recomputed. BARCODE39 sums to 123 and 123 % 43 = 37 is the full
    // stop; A12345A sums to 47, which lacks 1 to a multiple of 16. Code 128 weights each value by
    // its position: 199 ones give (103 + 19900) % 103 = 21. Fifty-one small letters give -66 and
    // not -65, because the length is checked first.
    const struct {
        std::int32_t kind;
        std::int32_t checkDigit;
        std::string data;
        std::int32_t result;
        std::string text;
    } cases[] = {
        {kBarcodeJan13, 0, "490123456789", 0, "4901234567894"},
        {kBarcodeJan13, 0, "4901234567890", 0, "4901234567890"},
        {kBarcodeJan13, 0, "49012345678", -66, "-"},
        {kBarcodeJan13, 0, "49012345678A", -65, "-"},
        {kBarcodeJan8, 0, "4901234", 0, "49012347"},
        {kBarcodeMicro, 0, "4901234", 0, "49012347"},
        {kBarcodeMicro, 0, "", -66, "-"},
        {kBarcodeCode39, 0, "BARCODE39", 0, "*BARCODE39*"},
        {kBarcodeCode39, 1, "BARCODE39", 0, "*BARCODE39.*"},
        {kBarcodeCode39, 0, "", 0, "**"},
        {kBarcodeCode39, 0, "*AB*", 0, "*AB*"},
        {kBarcodeCode39, 0, "A*B", -65, "-"},
        {kBarcodeCode39, 0, "abc", -65, "-"},
        {kBarcodeCode39, 0, std::string(50, 'A'), 0, "*" + std::string(50, 'A') + "*"},
        {kBarcodeCode39, 0, std::string(51, 'a'), -66, "-"},
        {kBarcodeNw7, 1, "A12345A", 0, "A123451A"},
        {kBarcodeNw7, 0, "A12345A", 0, "A12345A"},
        {kBarcodeNw7, 1, "a12345d", 0, "A12345.D"},
        {kBarcodeNw7, 0, "12345", -65, ""},
        {kBarcodeItf, 1, "1234567890", 0, "1234567890"},
        {kBarcodeItf, 0, "123456789", 0, "1234567895"},
        {kBarcodeCode128, 1, "103,33,34,35,36,37,38,39,40", 0, "17"},
        {kBarcodeCode128, 0, "103,33", 0, "-"},
        {kBarcodeCode128, 1, "D-2026001", -65, "-"},
        {kBarcodeCode128, 1, ",5", -65, "-"},
        {kBarcodeCode128, 0, "33,34", -65, "-"},
        {kBarcodeCode128, 0, "103,3A", -65, "-"},
        {kBarcodeCode128Precise, 0, "103,106", -65, "-"},
        {kBarcodeCode128, 0, "103,-1", -65, "-"},
        {kBarcodeCode128, 1, codeValues(200), 0, std::to_string((103 + 199 * 200 / 2) % 103)},
        {kBarcodeCode128, 1, codeValues(201), -66, "-"},
        {kBarcodeCustomer, 0, "46000011-22-30-504", 0, "1-22-30-504"},
        {kBarcodeCustomer, 0, "460000", -66, "-"},
        {kBarcodeUpc, 0, "0123456", 0, "01234565"},
        {kBarcodeUpc, 0, "0425261", 0, "04252614"},
        {kBarcodeUpc, 0, "01234567890", 0, "012345678905"},
        {kBarcodeUpc, 0, "123456789", -66, "-"},
        {kBarcodeQr, 0, "anything", 0, "-"},
    };
    for (const auto& c : cases) {
        // The dash shows whether the text was touched. It stays on most errors and for a Code 128
        // value without check digit; an NW-7 value without its letters leaves an empty text, as
        // that is cleared before the letters are checked.
        std::string text = "-";
        EXPECT_EQ(makeBarcodeText(c.kind, c.checkDigit, c.data, text), c.result)
            << c.kind << ' ' << c.data;
        EXPECT_EQ(text, c.text) << c.kind << ' ' << c.data;
    }
}

TEST(BarcodeOptions, AreCheckedByKind) {
    // Accepted and refused rows stand next to each other at the limits: for QR Code 3, 40 and 8
    // pass while 4, 41 and 9 do not. An empty list means the defaults, but a list that is begun
    // must be complete. The Micro QR rows 2,4,3 and 2,3,3 show that values are also checked
    // against each other.
    const struct {
        std::int32_t kind;
        const char* options;
        std::int32_t result;
    } cases[] = {
        {kBarcodeQr, "", 0},
        {kBarcodeQr, "3,40,8", 0},
        {kBarcodeQr, "4,0,0", -2},
        {kBarcodeQr, "0,41,0", -2},
        {kBarcodeQr, "0,0,9", -2},
        {kBarcodeMicroQr, "2,4,3", 0},
        {kBarcodeMicroQr, "2,3,3", -2},
        {kBarcodeMicroQr, "0,0,4", -2},
        {kBarcodePdf417, "9,0,0,33", 0},
        {kBarcodePdf417, "9,0,2,33", -2},
        {kBarcodePdf417, "", 0},
        {kBarcodePdf417, "9", -2},
        {kBarcodeMicroPdf417, "", 0},
        {kBarcodeMicroPdf417, "34,1000", 0},
        {kBarcodeMicroPdf417, "34", -2},
    };
    for (const auto& c : cases) {
        BarcodeParams params;
        // The kind decides how the list is read, so it is set first.
        params.kind = c.kind;
        EXPECT_EQ(readBarcodeOptions(c.options, params), c.result) << c.kind << ' ' << c.options;
    }
}

TEST(BarcodeOptions, ConvertWidths) {
    using Widths = std::array<std::int32_t, 4>;
    // Widths are in 0.01 mm. 33 at 600 dpi is 7.795 dots and is cut to 7, and 66 becomes 14, twice
    // the module, not 15. At 203 dpi 75 is 5.99 dots: it gives 6 as three modules of 25, but 5
    // beside 30, of which it is no whole multiple. No width falls below one dot.
    const struct {
        const char* options;
        std::int32_t zoom, dpi;
        Widths bars;
    } cases[] = {
        {"33,66", 100, 600, {7, 14, 0, 0}},
        {"25,50,75,100", 100, 203, {2, 4, 6, 8}},  // 1.998 dots
        {"17,34,51,68", 100, 300, {2, 4, 6, 8}},   // 2.008
        {"30,60,90,120", 16, 600, {1, 2, 3, 4}},   // on page pictures
        {"10,20,30,40", 16, 600, {1, 2, 3, 4}},    // a third of a dot
        {"30,75", 100, 203, {2, 5, 0, 0}},         // wide ones need not be whole modules
    };
    for (const auto& c : cases) {
        BarcodeParams params;
        params.kind = kBarcodeJan13;
        params.zoom = c.zoom;
        params.dpi = c.dpi;
        EXPECT_EQ(readBarcodeOptions(c.options, params), 0);
        EXPECT_EQ(params.barWidths, c.bars) << c.options;
    }
    BarcodeParams params;
    params.kind = kBarcodeJan13;
    params.dpi = 600;
    params.fine = true;
    readBarcodeOptions("33,66,99,132,30", params);
    // Fine widths are hundredths of a dot, each cut by itself: 66 gives 1559, not 2 * 779. The
    // fifth number is the first space.
    EXPECT_EQ(params.barWidths, (std::array<std::int32_t, 4>{779, 1559, 2338, 3118}));
    EXPECT_EQ(params.spaceWidths, (std::array<std::int32_t, 4>{708, 0, 0, 0}));
    params.fine = false;
    params.kind = kBarcodeCode128Precise;
    readBarcodeOptions("330", params);
    // The precise kind takes 0.001 mm and gives thousandths of a dot, with or without `fine`: 0.33
    // mm at 600 dpi is 7.795 dots.
    EXPECT_EQ(params.barWidths[0], 7795);

    BarcodeParams defaults;
    defaults.kind = kBarcodeJan13;
    readBarcodeOptions("-1,5,5,5", defaults);
    // A negative first width is kept, as givenModule takes it for a request that the drawer choose
    // the module.
    EXPECT_EQ(defaults.barWidths[0], -1);
}

TEST(BarcodeInfo, BecomesACall) {
    // The tokens are name, kind, direction, height, four bars, four spaces, gap, check digit and
    // data. Heights are in 0.1 mm here and in 0.01 mm in the call: 150 becomes 1500.
    const BarcodeCall jan =
        barcodeCallFromInfo("price\t1\t3\t150\t33\t66\t99\t132\t34\t67\t100\t133\t7\t1\t4901234\t");
    EXPECT_EQ(jan.kind, kBarcodeJan13);
    EXPECT_EQ(jan.angle, 3);
    EXPECT_EQ(jan.barHeight, 1500);
    EXPECT_EQ(jan.barSize, "33,66,99,132,34,67,100,133,");
    EXPECT_EQ(jan.charGap, 7);
    EXPECT_EQ(jan.checkDigit, 1);
    EXPECT_EQ(jan.data, "4901234");

    const BarcodeCall customer =
        barcodeCallFromInfo("zip\t8\t0\t0\t360\t120\t0\t0\t60\t61\t0\t0\t0\t0\t1234567", "7654321");
    // This kind uses two bars and two spaces, so 60 and 61 move up behind 360 and 120. The given
    // field value replaces the stored 1234567.
    EXPECT_EQ(customer.barSize, "360,120,60,61,0,0,0,0,");
    EXPECT_EQ(customer.data, "7654321");

    // Two-dimensional kinds have their own token orders: options first, then the height, and for
    // the PDF417 kinds the direction. This one names no direction and gets 0.
    const BarcodeCall qr = barcodeCallFromInfo("q\t11\t1\t5\t8\t200\tdata\t\t");
    EXPECT_EQ(qr.barSize, "1,5,8,");
    EXPECT_EQ(qr.barHeight, 2000);
    EXPECT_EQ(qr.data, "data");
    EXPECT_EQ(qr.angle, 0);

    const BarcodeCall pdf = barcodeCallFromInfo("p\t13\t9\t0\t0\t33\t100\t2\tdata");
    EXPECT_EQ(pdf.barSize, "9,0,0,33,");
    EXPECT_EQ(pdf.barHeight, 1000);
    EXPECT_EQ(pdf.angle, 2);
    EXPECT_EQ(pdf.data, "data");

    const BarcodeCall micro = barcodeCallFromInfo("m\t14\t0\t33\t50\t1\tdata");
    EXPECT_EQ(micro.barSize, "0,33,");
    EXPECT_EQ(micro.barHeight, 500);
    EXPECT_EQ(micro.angle, 1);
    EXPECT_EQ(micro.data, "data");
}

}  // namespace
}  // namespace ox
