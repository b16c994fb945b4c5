/*
 * Draws symbols into pictures and checks them from outside: ZXingReader and zbarimg have to read
 * the data back, and zint has to produce the same modules. Other tests look at single pixels or at
 * the result of drawSymbol, which is a size, 0 or the error -66. The tests with a reader or zint
 * depend on the output of those programs. Most of them build their parameters with a helper and
 * then change what the case is about.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/barcode/test_symbol_picture.h"
#include "tests/support/temp_folder.h"

namespace ox {
namespace {

// Pixels left light around a symbol, since readers need a quiet zone.
constexpr std::int32_t kMargin = 60;

BarcodeParams drawingParams(std::int32_t kind, std::int32_t angle = 0) {
    BarcodeParams params;
    params.kind = kind;
    params.paints = true;
    params.x = params.y = kMargin;
    params.barHeight = 120;
    params.angle = angle;
    return params;
}

// A page for the symbol in its direction, as wide as measuring says. A QR code is a square.
SymbolPicture pageFor(BarcodeParams params, const std::string& data) {
    // The extent across the bars; the one along them has to be measured first, except for a QR
    // code.
    const std::int32_t height = params.barHeight + 2 * kMargin;
    if (params.kind == kBarcodeQr) return {height, height};
    SymbolPicture none(0, 0);
    std::string text;
    // `params` is a copy, so the caller's own still paint. With painting off, the empty picture is
    // enough for measuring.
    params.paints = false;
    const std::int32_t width = drawSymbol(none, params, data, text) + 2 * kMargin;
    // At odd angles the symbol lies on its side, so width and height change places.
    return params.angle % 2 == 0 ? SymbolPicture(width, height) : SymbolPicture(height, width);
}

// `text` is what drawSymbol must give back, with the check digit where there is one, and `decoded`
// what the reader tells, which may lack the start and stop characters.
struct LinearCase {
    const char* name;
    std::int32_t kind;
    std::int32_t checkDigit;
    std::string data;
    std::string text;
    std::string format;  // of the reader
    std::string decoded;
};

class LinearSymbols : public testing::TestWithParam<LinearCase> {};

TEST_P(LinearSymbols, AreReadInAllDirections) {
    const LinearCase& c = GetParam();
    for (std::int32_t angle = 0; angle < 4; ++angle) {
        BarcodeParams params = drawingParams(c.kind, angle);
        params.checkDigit = c.checkDigit;
        SymbolPicture picture = pageFor(params, c.data);
        std::string text;
        // The text goes to the reader only if something was drawn, so a failure here ends the
        // case.
        ASSERT_GT(drawSymbol(picture, params, c.data, text), 0);
        EXPECT_EQ(text, c.text);
        // Some releases of the reader tell the start and stop letters of NW7.
        EXPECT_THAT(picture.readBy("ZXingReader -noscale -format " + c.format + " -bytes {}"),
                    testing::AnyOf(c.decoded, c.text))
            << "angle " << angle;
    }
}

// The names become parts of the test names, so they must be unique and hold only letters, digits
// and underscores. Check digits can be worked out by hand. Code39Rest: the values 23 to 42 add up
// to 650, which is 5 modulo 43. Itf: 95 with weights 3 and 1, so 5 is missing to 100. Code128: 103
// + 1 * 33 + 2 * 34 and so on to 8 * 40 is 1459, which is 17 modulo 103. The two lengths of UPC
// data, 11 and 7 digits, select UPC-A and UPC-E.
INSTANTIATE_TEST_SUITE_P(
    Kinds, LinearSymbols,
    testing::Values(
        LinearCase{"Jan13", kBarcodeJan13, 0, "490123456789", "4901234567894", "EAN-13",
                   "4901234567894"},
        LinearCase{"Jan8", kBarcodeJan8, 0, "4901234", "49012347", "EAN-8", "49012347"},
        LinearCase{"UpcA", kBarcodeUpc, 0, "01234567890", "012345678905", "UPC-A", "012345678905"},
        LinearCase{"UpcE", kBarcodeUpc, 0, "0123456", "01234565", "UPC-E", "01234565"},
        LinearCase{"UpcE1", kBarcodeUpc, 0, "1123456", "11234562", "UPC-E", "11234562"},
        LinearCase{"Code39", kBarcodeCode39, 0, "BARCODE39", "*BARCODE39*", "Code39", "BARCODE39"},
        LinearCase{"Code39All", kBarcodeCode39, 0, "0123456789ABCDEFGHIJKLM",
                   "*0123456789ABCDEFGHIJKLM*", "Code39", "0123456789ABCDEFGHIJKLM"},
        LinearCase{"Code39Rest", kBarcodeCode39, 1, "NOPQRSTUVWXYZ-. $/+%",
                   "*NOPQRSTUVWXYZ-. $/+%5*", "Code39", "NOPQRSTUVWXYZ-. $/+%5"},
        LinearCase{"Nw7", kBarcodeNw7, 1, "A12345A", "A123451A", "Codabar", "123451"},
        LinearCase{"Nw7All", kBarcodeNw7, 0, "B0123456789-$:/.+C", "B0123456789-$:/.+C", "Codabar",
                   "0123456789-$:/.+"},
        LinearCase{"Itf", kBarcodeItf, 0, "123456789", "1234567895", "ITF", "1234567895"},
        LinearCase{"Code128", kBarcodeCode128, 1, "103,33,34,35,36,37,38,39,40", "17", "Code128",
                   "ABCDEFGH"},
        LinearCase{"Code128Precise", kBarcodeCode128Precise, 1, "105,12,34,56,78,90", "85",
                   "Code128", "1234567890"}),
    [](const auto& info) { return info.param.name; });

// The parameterized test accepts NW7 without its start and stop letters, so they are checked here
// with a reader that tells them. The two letters differ within each case, so that swapped ones
// would show as well.
TEST(LinearSymbols, KeepStartAndStopOfNw7) {
    for (const std::string data : {"A12345B", "C12345D"}) {
        SymbolPicture picture(1200, 300);
        BarcodeParams params = drawingParams(kBarcodeNw7);
        std::string text;
        ASSERT_GT(drawSymbol(picture, params, data, text), 0);
        // zbarimg ends each symbol with a line feed; its messages are dropped so that only the
        // data are compared.
        EXPECT_EQ(picture.readBy("zbarimg -q --raw {} 2>/dev/null"), data + "\n");
    }
}

// 0.25 mm is 0.94 pixels.
TEST(LinearSymbols, KeepNarrowElementsOnAScreen) {
    // Cut down to whole pixels, such an element would have a width of 0 and vanish, and the symbol
    // could not be read.
    SymbolPicture picture(400, 240);
    BarcodeParams params = drawingParams(kBarcodeCode39);
    params.dpi = 96;
    ASSERT_EQ(readBarcodeOptions("25,62,0,0,25,62,0,0", params), 0);
    std::string text;
    ASSERT_GT(drawSymbol(picture, params, "AB-12", text), 0);
    EXPECT_EQ(picture.readBy("zbarimg -q --raw {} 2>/dev/null"), "AB-12\n");
}

// Draws 154 symbols into one folder and has them read by a single run of the reader, which is much
// quicker than a run for each.
TEST(QrCode, IsReadInEveryVersionAndLevel) {
    const std::string data = "Ox 123456, ABC/9\x93\xFA\x96\x7B\x8C\xEA";  // ends in kanji
    const test::TempFolder folder;
    std::string expected;
    for (std::int32_t version = 2; version <= 40; ++version)
        for (std::int32_t level = 0; level < 4; ++level) {
            // The data need more bits than version 2 has at levels 2 and 3.
            if (version == 2 && level > 1) continue;
            BarcodeParams params = drawingParams(kBarcodeQr);
            // Three pixels for each module: version 2 has 25 modules and is 75 pixels wide.
            params.barHeight = 3 * (4 * version + 17);
            params.qrVersion = version;
            params.qrLevel = level;
            // Runs through all values from 0 to 8 as version and level change.
            params.qrMask = (version + level) % 9;
            SymbolPicture picture = pageFor(params, data);
            std::string text;
            ASSERT_EQ(drawSymbol(picture, params, data, text), 4 * version + 17);
            // Adding 100 gives all versions three digits. The shell sorts *.pgm by name, so the
            // reader meets the files in the order in which `expected` grows, from 102-0.pgm to
            // 140-3.pgm.
            const std::string name =
                std::to_string(100 + version) + "-" + std::to_string(level) + ".pgm";
            picture.save(folder.path() + "/" + name);
            expected += name + " QRCode \"Ox 123456, ABC/9日本語\"\n";
        }
    // The reader prints text in UTF-8, so the kanji are expected in that form although the data
    // are Shift-JIS.
    EXPECT_EQ(SymbolPicture::symbolsIn(folder.path(), "-fast -format QRCode -1 *.pgm"), expected);
}

// The result is the side in modules, 4 * version + 17: 21 is version 1, 25 version 2 and 177
// version 40. Data that no version can hold give -66, and so do empty data.
TEST(QrCode, ChoosesTheSmallestVersion) {
    const std::string kanji = "\x93\xFA\x96\x7B\x8C\xEA";
    std::string longKanji;
    for (int i = 0; i < 600; ++i) longKanji += kanji;
    // Mostly pairs on both sides of a limit. Version 1 has 152 bits at level 0: 41 digits take 14
    // + 130 + 7 = 151, while 42 take 154. With capitals it is 151 for 25 and 156 for 26, with
    // bytes 148 for 17 and 156 for 18.
    const struct {
        std::string data;
        std::int32_t level;
        std::int32_t result;
    } cases[] = {{"1234567890", 0, 21},
                 {std::string(41, '7'), 0, 21},
                 {std::string(42, '7'), 0, 25},
                 {std::string(25, 'A'), 0, 21},
                 {std::string(26, 'A'), 0, 25},
                 {std::string(17, 'a'), 0, 21},
                 {std::string(18, 'a'), 0, 25},
                 {std::string(7, 'a'), 3, 21},
                 {std::string(7089, '7'), 0, 177},
                 {std::string(7090, '7'), 0, -66},
                 {std::string(4296, 'A'), 0, 177},
                 {std::string(4297, 'A'), 0, -66},
                 {std::string(2953, 'a'), 0, 177},
                 {std::string(2954, 'a'), 0, -66},
                 {longKanji, 0, 177},  // 1800 of 1817
                 {std::string(1273, 'a'), 3, 177},
                 {std::string(1274, 'a'), 3, -66},
                 {"", 0, -66}};
    for (const auto& c : cases) {
        SymbolPicture picture(1, 1);
        BarcodeParams params;
        params.kind = kBarcodeQr;
        params.qrLevel = c.level;
        std::string text;
        // The first character tells the mode of a failed case. For empty data it is the
        // terminating zero, which may be read.
        EXPECT_EQ(drawSymbol(picture, params, c.data, text), c.result)
            << c.data.size() << " of " << c.data[0];
    }
}

TEST(QrCode, HoldsMixedDataAtItsLargest) {
    // A piece has 22 bytes in four modes. 132 whole pieces make 2904 bytes and 528 runs, so no
    // kanji is cut in half and the joining has much to do.
    std::string data;
    while (data.size() < 2900) data += "1234567ABCDEFGHabc\x93\xFA\x96\x7B";
    SymbolPicture picture(1300, 1300);
    BarcodeParams params = drawingParams(kBarcodeQr);
    // Six pixels for each of the 177 modules of version 40.
    params.barHeight = 1062;
    params.qrMask = 8;
    std::string text;
    ASSERT_GT(drawSymbol(picture, params, data, text), 0);
    EXPECT_EQ(picture.readBy("ZXingReader -fast -format QRCode -bytes {}"), data);
}

// A pixel for a module: whether a finder pattern stands at a corner.
bool hasFinder(const SymbolPicture& picture, std::int32_t left, std::int32_t top) {
    for (std::int32_t y = 0; y < 7; ++y)
        for (std::int32_t x = 0; x < 7; ++x) {
            // The distance from the centre: 0 and 1 are the dark core, 2 is the light ring and 3
            // the dark border.
            const std::int32_t ring = std::max(std::abs(x - 3), std::abs(y - 3));
            if (picture.isBlack(left + x, top + y) != (ring != 2)) return false;
        }
    return true;
}

// Three corners of a QR code have a finder pattern, so the place of the fourth tells the
// direction. It is at the bottom right for angle 0 and at the top right for angle 1.
TEST(QrCode, IsTurned) {
    // The corner without a finder pattern.
    constexpr std::array<std::pair<std::int32_t, std::int32_t>, 4> kEmptyCorner = {
        {{14, 14}, {14, 0}, {0, 0}, {0, 14}}};
    for (std::int32_t angle = 0; angle < 4; ++angle) {
        SymbolPicture picture(21, 21);
        BarcodeParams params = drawingParams(kBarcodeQr, angle);
        // Without a margin the 21 modules fill the picture exactly, and the corners start at 0 and
        // 14 = 21 - 7.
        params.x = params.y = 0;
        params.barHeight = 21;
        std::string text;
        ASSERT_EQ(drawSymbol(picture, params, "12345", text), 21);
        // All four corners are looked at, so a missing pattern in a wrong place fails too.
        for (const auto& [x, y] : kEmptyCorner)
            EXPECT_EQ(hasFinder(picture, x, y), (kEmptyCorner[angle] != std::pair{x, y}))
                << "angle " << angle << " corner " << x << ' ' << y;
    }
}

TEST(QrCode, WidensAndNarrowsDarkModules) {
    for (const std::int32_t kind : {kBarcodeQr, kBarcodeMicroQr})
        for (const std::int32_t correction : {100, -100}) {
            SymbolPicture picture(2300, 2300);
            BarcodeParams params = drawingParams(kind);
            // 21 modules for the QR code and 11 for the Micro QR code, which "12345" fits in its
            // smallest version.
            params.barHeight = kind == kBarcodeQr ? 2100 : 1100;
            params.moduleBleed = correction;
            std::string text;
            ASSERT_GT(drawSymbol(picture, params, "12345", text), 0);
            // Modules of 100 pixels; 5 % on each side. The first two of the finder pattern:
            const std::int32_t first = kMargin - correction / 20;
            // The corner of the symbol moves out to 55 when widened and in to 65 when narrowed;
            // the pixel before it must still be light.
            EXPECT_TRUE(picture.isBlack(first, first));
            EXPECT_FALSE(picture.isBlack(first - 1, first));
            // The seam between two dark modules. Narrowed ones end at 94 and start again at 105,
            // counted from the margin, so the seam is light; widened ones overlap.
            EXPECT_EQ(picture.isBlack(kMargin + 100, kMargin + 50), correction > 0);
            EXPECT_TRUE(picture.isBlack(kMargin + 105, kMargin + 50));
        }
}

TEST(Pdf417, IsReadInAllDirections) {
    // The cases cover long digits, text with mixed characters, and kanji alone and beside ASCII.
    // The 101 digits are two full groups of 44 and a rest of 13.
    const struct {
        std::string data;
        std::int32_t level, columns, rows;
    } cases[] = {{"1234567890", 9, 0, 0},
                 {std::string(100, '3') + "7", 2, 4, 30},
                 {"PDF417 text, mixed: 12,34 (a) {b} Xyz\r\n\"quoted\" `;<>@[]` AB ab ABC\t1+2=3^4",
                  9, 0, 0},
                 {"\x93\xFA\x96\x7B\x8C\xEA", 0, 0, 0},
                 {"\x93\xFA\x96\x7B\x8C\xEA 1", 5, 30, 90}};
    for (const auto& c : cases)
        for (std::int32_t angle = 0; angle < 4; ++angle) {
            BarcodeParams params = drawingParams(kBarcodePdf417, angle);
            params.pdfLevel = c.level;
            params.pdfColumns = c.columns;
            params.pdfRows = c.rows;
            params.barHeight = 480;
            params.heightRatio = c.columns == 30 ? 20 : 33;
            SymbolPicture picture = pageFor(params, c.data);
            std::string text;
            // Unlike the linear symbols, a PDF417 that was drawn gives 0.
            ASSERT_EQ(drawSymbol(picture, params, c.data, text), 0);
            // With -bytes the reader gives the data as they were encoded, so kanji are compared in
            // Shift-JIS here.
            EXPECT_EQ(picture.readBy("ZXingReader -noscale -format PDF417 -bytes {}"), c.data)
                << "angle " << angle;
        }
}

// The data stand in single quotes for the shell and must not contain one themselves.
std::string dumpByZint(const std::string& options, const std::string& data) {
    return SymbolPicture::outputOf("zint --dump " + options + " -d '" + data + "'");
}

// Data that fills the half codewords of M1 and M3: encoders differ in how they pad these.
TEST(MicroQr, HasTheModulesOfAnotherEncoder) {
    // "12345" takes 3 + 10 + 7 = 20 bits, all that M1 has; the 23 digits take 2 + 5 + 77 = 84, all
    // that M3 has at its lower level.
    const struct {
        std::int32_t version, level;
        std::string data;
    } cases[] = {{1, 0, "12345"},
                 {2, 0, "1234567890"},
                 {2, 0, "ABC"},
                 {2, 1, "12345678"},
                 {3, 0, "12345678901234567890123"},
                 {3, 0, "ABCDEFGHIJKLMN"},
                 {3, 1, "abcdefg"},
                 {4, 0, "abcdefghijklmno"},
                 {4, 1, "ABC123"},
                 {4, 2, "123456789012345678901"}};
    for (const auto& c : cases) {
        // From 11 modules for M1 to 17 for M4. With one pixel for a module the picture can be
        // compared with the dump directly.
        const std::int32_t side = 2 * c.version + 9;
        SymbolPicture picture(side, side);
        BarcodeParams params;
        params.kind = kBarcodeMicroQr;
        params.paints = true;
        params.barHeight = side;
        params.qrVersion = c.version;
        params.qrLevel = c.level;
        params.qrMask = 8;
        std::string text;
        ASSERT_EQ(drawSymbol(picture, params, c.data, text), side) << c.data;
        // zint counts the levels from 1, the parameters from 0.
        EXPECT_EQ(picture.dump(side, side),
                  dumpByZint("-b 97 --vers=" + std::to_string(c.version) +
                                 " --secure=" + std::to_string(c.level + 1),
                             c.data))
            << c.data;
    }
}

TEST(MicroPdf417, HasTheModulesOfAnotherEncoderInEverySize) {
    // Columns and rows of each size, and the codewords it accepts.
    const std::array<std::array<std::int32_t, 3>, 34> sizes = {
        {{1, 11, 3},  {1, 14, 6},  {1, 17, 9},  {1, 20, 11}, {1, 24, 15},  {1, 28, 19}, {2, 8, 7},
         {2, 11, 12}, {2, 14, 18}, {2, 17, 23}, {2, 20, 28}, {2, 23, 32},  {2, 26, 36}, {3, 6, 5},
         {3, 8, 9},   {3, 10, 13}, {3, 12, 17}, {3, 15, 23}, {3, 20, 33},  {3, 26, 45}, {3, 32, 57},
         {3, 38, 69}, {3, 44, 81}, {4, 4, 7},   {4, 6, 11},  {4, 8, 17},   {4, 10, 23}, {4, 12, 29},
         {4, 15, 38}, {4, 20, 53}, {4, 26, 71}, {4, 32, 89}, {4, 38, 107}, {4, 44, 125}}};
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        const auto [columns, rows, accepted] = sizes[i];
        // 17 modules for each data column, 10 for the row indicator on either side and 1 for the
        // stop bar; from three columns on there is another indicator of 10 in the middle. This
        // gives 38, 55, 82 and 99.
        const std::int32_t width = 17 * columns + 21 + (columns > 2 ? 10 : 0);
        SymbolPicture picture(width, rows);
        BarcodeParams params;
        params.kind = kBarcodeMicroPdf417;
        params.paints = true;
        params.barHeight = rows;
        params.microPdfSize = static_cast<std::int32_t>(i) + 1;
        params.heightRatio = 100;
        std::string text;
        // Two capitals are one codeword, the latch is another.
        const std::string data(2 * (accepted - 1), 'Q');
        // The first size accepts 3 codewords: the latch and two pairs, so four letters.
        ASSERT_EQ(drawSymbol(picture, params, data, text), 0);
        // zint is told the columns but not the rows, so the data must fill the size for it to
        // arrive at the same one.
        EXPECT_EQ(picture.dump(width, rows),
                  dumpByZint("-b 84 --cols=" + std::to_string(columns), data))
            << "size " << i + 1;
        // One letter more needs a further codeword, which the chosen size has no room for.
        EXPECT_EQ(drawSymbol(picture, params, data + "Q", text), -66);
    }
}

// Bars of one pixel in a band of three: long, timing, bar and space of 3, 1, 1 and 1 pixels.
BarcodeParams customerParams(std::int32_t angle) {
    BarcodeParams params;
    params.kind = kBarcodeCustomer;
    params.paints = true;
    params.angle = angle;
    params.barWidths = {3, 1, 1, 1};
    return params;
}

TEST(CustomerBarcode, HasTheBarsOfAnotherEncoder) {
    for (const std::string data : {"12345672-15-3A", "46000011-22-30-504", "9876543-KZ8"}) {
        // 67 bars and the 66 spaces between them, one pixel each: 2 bars to start, 20 characters
        // and a check character of 3 bars each, and 2 bars to stop.
        SymbolPicture picture(133, 3);
        BarcodeParams params = customerParams(0);
        std::string text;
        ASSERT_EQ(drawSymbol(picture, params, data, text), 73 + 72);
        // Only the first seven characters come from the input; the rest is the text that
        // drawSymbol gave back, so a wrong text fails here as well.
        EXPECT_EQ(picture.dump(133, 3), dumpByZint("-b 76", data.substr(0, 7) + text)) << data;
    }
}

// Draws the same data at all four angles and compares each pixel of the turned pictures with the
// upright one.
TEST(CustomerBarcode, IsTurned) {
    constexpr std::int32_t kWidth = 73 + 72;
    std::array<SymbolPicture, 4> pictures = {SymbolPicture(kWidth, 3), SymbolPicture(3, kWidth),
                                             SymbolPicture(kWidth, 3), SymbolPicture(3, kWidth)};
    for (std::int32_t angle = 0; angle < 4; ++angle) {
        BarcodeParams params = customerParams(angle);
        std::string text;
        ASSERT_EQ(drawSymbol(pictures[angle], params, "46000011-22-30-504", text), kWidth);
    }
    for (std::int32_t y = 0; y < 3; ++y)
        for (std::int32_t x = 0; x < kWidth; ++x) {
            const bool black = pictures[0].isBlack(x, y);
            // The pixel at the top left, 0, 0, must turn up at 2, 0 for angle 1, at 144, 2 for
            // angle 2 and at 0, 144 for angle 3.
            EXPECT_EQ(pictures[1].isBlack(2 - y, x), black);
            EXPECT_EQ(pictures[2].isBlack(kWidth - 1 - x, 2 - y), black);
            EXPECT_EQ(pictures[3].isBlack(y, kWidth - 1 - x), black);
        }
}

}  // namespace
}  // namespace ox
