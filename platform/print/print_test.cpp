/*
 * Drives the printing calls the way a program would, from device context through document and page
 * to the finished output, and then reads the result with outside tools such as qpdf, pdftotext,
 * pdfimages and gs. The first fixture keeps the machine's own print service out of reach, so
 * documents go to the built-in printers and end as files in a temporary folder. The second one
 * adds a print service of its own and a network printer whose received bytes can be read back.
 * Some tests answer the service's questions themselves, to try replies that a real service seldom
 * gives. The server in use, the settings variable and the remembered list of printers outlive a
 * single call, so the order of set-up, first question and change matters in many tests.
 */
#include "platform/print.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>
#include <random>
#include <thread>

#include "platform/codepage.h"
#include "platform/emf.h"
#include "platform/files.h"
#include "platform/font.h"
#include "platform/gdi.h"
#include "platform/page_sheet.h"
#include "platform/print/paper.h"
#include "platform/print/printers.h"
#include "platform/print/service_jobs.h"
#include "platform/print/service_printers.h"
#include "platform/printed_file.h"
#include "platform/registry.h"
#include "tests/support/answering_service.h"
#include "tests/support/print_service.h"
#include "tests/support/temp_folder.h"

namespace platform::inline oxlayer {
namespace {

namespace fs = std::filesystem;

using ox::test::outputOf;
using ox::test::waitFor;

constexpr const char* kXpsPrinter = "Microsoft XPS Document Writer";

// The built-in printer, without the machine's own print service and settings.
class Printing : public testing::Test {
  protected:
    Printing() {
        ::chmod(folder.c_str(), 0755);  // the print service has a user of its own
        // The default has to be named here: with a server set that does not answer, and no name in
        // the settings, there is no default printer, and a CreateDC without a name would fail.
        configure("DefaultPrinter=OxelReport PDF\n");
        ::cupsSetServer((folder + "/none.sock").c_str());
    }
    // The server and the environment variable would outlive the test, and the next one would look
    // for a socket and a settings file in a folder that is gone.
    ~Printing() override {
        ::cupsSetServer(nullptr);
        ::unsetenv("OXELREPORT_SETTINGS");
    }

    // Writes the whole settings file anew, so a second call drops what the first one added:
    // configure("") also removes the default printer that the constructor named. The text lands in
    // the [Printing] section, and each entry in it needs its own line end.
    void configure(const std::string& more) {
        // The stream is a temporary, so the file is written and closed at the end of this
        // statement, before anything can read it through the variable.
        std::ofstream(folder + "/settings.ini") << "[Printing]\nFolder=" << folder << "/out\n"
                                                << more;
        ::setenv("OXELREPORT_SETTINGS", (folder + "/settings.ini").c_str(), 1);
    }

    // A page with a text and a box; the result is the job id.
    static std::int32_t printPage(HDC dc, const char* title, const char* output = nullptr) {
        const std::int32_t job = StartDoc(dc, {title, output, nullptr});
        // EXPECT and not ASSERT, since a failing ASSERT leaves by a plain return and does not
        // compile in a function with a result.
        EXPECT_GT(job, 0);
        EXPECT_GT(StartPage(dc), 0);
        const HFONT font = CreateFontA(200, 0, 0, 0, 400, 0, 0, 0, 128, 0, 0, 0, 0,
                                       "\x82\x6C\x82\x72 \x96\xBE\x92\xA9");
        const HGDIOBJ old = SelectObject(dc, font);
        // TextOutA takes bytes of the code page, not UTF-8. The tests look for the same words in
        // UTF-8 afterwards, so both conversions are checked, the one here and the one into the
        // document.
        const std::string text = cp932FromUtf8("請求書 Invoice 42");
        TextOutA(dc, 500, 500, text.data(), static_cast<std::int32_t>(text.size()));
        // The inner call puts the old font back and returns the one made above, which is then no
        // longer in use and can be deleted.
        DeleteObject(SelectObject(dc, old));
        Rectangle(dc, 400, 400, 3000, 900);
        EXPECT_GT(EndPage(dc), 0);
        EXPECT_GT(EndDoc(dc), 0);
        return job;
    }

    // Blank ones, to the open document.
    static void addPages(HDC dc, std::initializer_list<std::int16_t> papers) {
        for (const std::int16_t paper : papers) {
            // Only the fields named in dmFields count, so a fresh structure with the paper alone
            // leaves orientation, copies and the rest to the printer.
            DEVMODE settings;
            settings.dmFields = DM_PAPERSIZE;
            settings.dmPaperSize = paper;
            // On success the result is the same context. It has to come between pages, as it gives
            // 0 while one is open. With a print service a change of paper also begins another job:
            // A4, A3, A4 become three.
            EXPECT_EQ(ResetDC(dc, &settings), dc);
            EXPECT_GT(StartPage(dc), 0);
            EXPECT_GT(EndPage(dc), 0);
        }
    }

    const ox::test::TempFolder temp;
    // Takes its value from temp and therefore has to be declared after it.
    const std::string folder = temp.path();
};

TEST_F(Printing, TheBuiltInPrinterTakesA4In600Dots) {
    const auto start = std::chrono::steady_clock::now();
    const HDC dc = CreateDC("WINSPOOL", "OxelReport PDF", nullptr, nullptr);
    // The server set by the fixture does not answer. Making the context must not wait for it, as
    // the built-in printer needs nothing from there.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(200));
    ASSERT_TRUE(dc);
    EXPECT_EQ(GetDeviceCaps(dc, LOGPIXELSX), 600);
    EXPECT_EQ(GetDeviceCaps(dc, PLANES), 1);
    // The value for a device with more colours than a palette holds.
    EXPECT_EQ(GetDeviceCaps(dc, NUMCOLORS), -1);
    // A4 is 210 x 297 mm: 210 / 25.4 * 600 = 4960.6 and 297 / 25.4 * 600 = 7015.7, both rounded to
    // the nearest dot.
    EXPECT_EQ(GetDeviceCaps(dc, PHYSICALWIDTH), 4961);
    EXPECT_EQ(GetDeviceCaps(dc, PHYSICALHEIGHT), 7016);
    DeleteDC(dc);
}

// It must not take what is meant for paper while the service is away for a moment.
TEST_F(Printing, OnlyAServiceWithoutPrintersHasTheBuiltInOne) {
    if (!ox::test::PrintService::isInstalled()) GTEST_SKIP() << "cupsd is not installed";
    // Drops the default that the fixture named, so that the name can only come from what the
    // service says.
    configure("");
    EXPECT_EQ(defaultPrinterName(), "");
    EXPECT_FALSE(CreateDC("WINSPOOL", nullptr, nullptr, nullptr));
    ox::test::PrintService service;
    // Has to go before the start, when the service reads its queues. It then answers, but has no
    // printers, which is different from not answering.
    fs::remove(service.folder() + "/printers.conf");
    ASSERT_TRUE(service.start()) << service.log();
    EXPECT_EQ(defaultPrinterName(), "OxelReport PDF");
    // With the built-in printer switched off and no queue in the service, no default is left at
    // all.
    configure("BuiltInPrinter=0\n");
    EXPECT_EQ(defaultPrinterName(), "");
}

// Whether queues were set up is read from printers.conf in the folder of CUPS_SERVERROOT, as the
// service itself does not answer. The order false, true is needed because the file stays once it
// is written. The port given with the server name would stay set as well, hence the reset at the
// end.
TEST_F(Printing, WithoutAServiceTheBuiltInOneStandsInUntilQueuesWereSetUp) {
    configure("");
    ::setenv("CUPS_SERVERROOT", folder.c_str(), 1);
    for (const bool hasQueues : {false, true}) {
        if (hasQueues) std::ofstream(folder + "/printers.conf") << "<Printer office>\n";
        ::cupsSetServer((folder + "/none.sock").c_str());
        // Empty in both rounds: what printers another server has cannot be told from the files of
        // this machine.
        EXPECT_EQ(defaultPrinterName(), "") << "another server that is away";
        ::cupsSetServer("localhost:9");  // where nobody answers
        EXPECT_EQ(defaultPrinterName(), hasQueues ? "" : "OxelReport PDF");
        std::vector<PRINTER_INFO> printers;
        // The built-in printer is listed in both rounds, also in the one where it does not stand
        // in as the default. Only the choice of the default depends on the queues.
        EnumPrinters(PRINTER_ENUM_LOCAL, printers);
        ASSERT_FALSE(printers.empty());
        EXPECT_EQ(printers[0].pPrinterName, "OxelReport PDF");
    }
    ::unsetenv("CUPS_SERVERROOT");
    ::ippSetPort(631);
}

TEST_F(Printing, TheHostProgramKeepsItsSignals) {
    // The question has to come first, because it makes libcups set itself up, and libcups then
    // ignores SIGPIPE for the whole process. Only after that does it mean something to find the
    // handler at its default.
    defaultPrinterName();
    struct sigaction ofHost;
    ::sigaction(SIGPIPE, nullptr, &ofHost);
    EXPECT_EQ(ofHost.sa_handler, SIG_DFL);
}

TEST_F(Printing, TheBuiltInPrinterWritesPagesThatCanBeSearched) {
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    printPage(dc, "Bill");
    printPage(dc, "Bill");  // never over another document
    // Tells the file of the last document. The first had taken Bill.pdf, so the second of the same
    // title moved on to a name with a number.
    EXPECT_EQ(printedFileOf(dc), folder + "/out/Bill (2).pdf");
    DeleteDC(dc);
    const std::string pdf = folder + "/out/Bill.pdf";
    EXPECT_TRUE(fileExists(folder + "/out/Bill (2).pdf"));
    // The shell prints the exit code of qpdf, where 0 means neither errors nor warnings. Its own
    // output is thrown away, so the text compared is the code and a line end.
    EXPECT_EQ(outputOf("qpdf --check " + pdf + " >/dev/null 2>&1; echo $?"), "0\n");
    EXPECT_NE(outputOf("pdftotext " + pdf + " -").find("請求書 Invoice 42"), std::string::npos);
    EXPECT_NE(outputOf("pdfinfo " + pdf).find("A4"), std::string::npos);
    // The list begins with two lines of heading, so a count of 2 means that text and box were
    // written as text and lines and not as a picture.
    EXPECT_EQ(outputOf("pdfimages -list " + pdf + " | wc -l"), "2\n");  // the heading alone
}

TEST_F(Printing, ALetterWithItsMarkIsFoundAsOneCharacter) {
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    const std::string file = folder + "/mark.pdf";
    ASSERT_GT(StartDoc(dc, {"Mark", file.c_str(), nullptr}), 0);
    ASSERT_GT(StartPage(dc), 0);
    // The length counts UTF-16 units: the letter, the combining mark and the second letter make 3.
    // The search below is for the composed character, so the pair must come back from the document
    // as one.
    TextOutW(dc, 500, 500, u"か\u3099き", 3);
    ASSERT_GT(EndPage(dc), 0);
    ASSERT_GT(EndDoc(dc), 0);
    DeleteDC(dc);
    EXPECT_NE(outputOf("pdftotext " + file + " -").find("がき"), std::string::npos);
}

// In one image or in several, with as few colours as there are.
TEST_F(Printing, PicturesArriveWithTheirPixels) {
    constexpr int kWidth = 700, kHeight = 400;
    // Multiplying a level by kGrey puts it into all three colour bytes: 7 * 0x010101 = 0x070707.
    // kWhite serves as a colour and as the mask that cuts a random number to 24 bits.
    constexpr std::uint32_t kWhite = 0xFFFFFF, kGrey = 0x010101;
    // Seeded from the test run, so that a failure can be repeated with the same seed.
    std::mt19937 random(static_cast<unsigned>(GTEST_FLAG_GET(random_seed)));
    // Each kind asks for another way of storing: two colours at random; up to 256 greys; black but
    // for 149 random pixels at the end of the first row; a grey ramp above and noise below; at
    // most two colours a row but many in all; noise everywhere. The third and fourth show whether
    // a picture is judged by all of its rows and not by a few.
    const std::function<std::uint32_t(int, int)> colours[] = {
        [&](int, int) { return random() % 2 * kWhite; },
        [&](int x, int y) { return (x / 100 + y) % 256 * kGrey; },
        [&](int x, int y) { return y == 0 && x > kWidth - 150 ? random() & kWhite : 0; },
        [&](int x, int y) { return y < 100 ? x / 3 * kGrey : random() & kWhite; },
        [&](int x, int y) { return static_cast<std::uint32_t>(y * 0x020103 + x / 650); },
        [&](int, int) { return random() & kWhite; }};
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    const std::string file = folder + "/pictures.pdf";
    for (const auto& colour : colours) {
        std::vector<std::uint32_t> pixels;
        std::string expected;
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x) {
                const std::uint32_t pixel = pixels.emplace_back(colour(x, y));
                // Red, green and blue in this order, as the rgb: output below gives them. The byte
                // above them is left out and may hold something: in the fifth kind row 399 gives
                // 399 * 0x020103, which is more than 24 bits.
                for (const int shift : {16, 8, 0}) expected += static_cast<char>(pixel >> shift);
            }
        BITMAPINFO info;
        info.bmiHeader.biWidth = kWidth;
        // A negative height means that the first row in memory is the top one, which is the order
        // in which the loop filled the pixels.
        info.bmiHeader.biHeight = -kHeight;
        info.bmiHeader.biPlanes = 1;
        info.bmiHeader.biBitCount = 32;
        ASSERT_GT(StartDoc(dc, {"Pictures", file.c_str(), nullptr}), 0);
        ASSERT_GT(StartPage(dc), 0);
        EXPECT_GT(StretchDIBits(dc, 0, 0, kWidth, kHeight, 0, 0, kWidth, kHeight, pixels.data(),
                                &info, DIB_RGB_COLORS, SRCCOPY),
                  0);
        ASSERT_GT(EndPage(dc), 0);
        ASSERT_GT(EndDoc(dc), 0);
        // The old images have to go first, since the round before may have left more of them than
        // this one makes. Several images are stacked in the order of their names and compared as
        // raw bytes. The comparison is within EXPECT_TRUE, so a failure does not print 840,000
        // bytes twice but only the number of the kind.
        EXPECT_TRUE(outputOf("cd " + folder +
                             " && rm -f *.png && qpdf --check pictures.pdf >/dev/null"
                             " && pdfimages -png pictures.pdf p"
                             " && convert *.png -append -depth 8 rgb:-") == expected)
            << &colour - colours;
    }
    DeleteDC(dc);
}

TEST_F(Printing, PartsOfASheetArriveWithTheirPixels) {
    constexpr int kSide = 1100;
    const HDC sheet = createPageSheet(0, kSide, kSide);
    setRepeated(sheet, true);
    for (const std::string kind : {"pdf", "xps"}) {
        const HDC dc =
            CreateDC("WINSPOOL", kind == "pdf" ? nullptr : kXpsPrinter, nullptr, nullptr);
        const std::string file = folder + "/parts." + kind;
        // The title reads like PDF source that names an image filter. The pages have to come out
        // intact with it in the file.
        ASSERT_GT(StartDoc(dc, {"x /Filter /DCTDecode", file.c_str(), nullptr}), 0);
        std::string expected;
        for (const COLORREF colour : {RGB(0, 0, 0), RGB(90, 90, 90), RGB(200, 0, 30)}) {
            const HBRUSH brush = CreateSolidBrush(colour);
            // Right and bottom do not belong to a rectangle, so this is 5 x 2 pixels in the lower
            // left corner. It is all that changes from page to page, and a page that reused the
            // picture of the one before would differ from what is expected just there.
            const RECT last{0, kSide - 2, 5, kSide};
            FillRect(sheet, &last, brush);
            DeleteObject(brush);
            for (int y = 0; y < kSide; ++y)
                for (int x = 0; x < kSide; ++x) {
                    const COLORREF pixel = y >= last.top && x < last.right ? colour : 0xFFFFFF;
                    // A COLORREF has red in its lowest byte, so on a little-endian machine its
                    // first three bytes in memory are red, green and blue, as convert writes them.
                    expected.append(reinterpret_cast<const char*>(&pixel), 3);
                }
            ASSERT_GT(StartPage(dc), 0);
            EXPECT_TRUE(BitBlt(dc, 0, 0, kSide, kSide, sheet, 0, 0, SRCCOPY));
            ASSERT_GT(EndPage(dc), 0);
        }
        ASSERT_GT(EndDoc(dc), 0);
        DeleteDC(dc);
        // The images of an XPS file are taken straight from the archive, without its folders. They
        // are checked under names of a single character, and the three pages are stacked in that
        // order.
        const std::string take =
            kind == "pdf" ? "qpdf --check parts.pdf >/dev/null && pdfimages -png parts.pdf pdf"
                          : "unzip -qj parts.xps '*.png' && pngcheck -q ?.png";
        EXPECT_TRUE(outputOf("cd " + folder + " && rm -f *.png && " + take +
                             " && convert *.png -append -depth 8 rgb:-") == expected)
            << kind;
    }
    DeleteDC(sheet);
}

TEST_F(Printing, AnEnlargedSealOverATextHasSmoothEdges) {
    const HDC seal = CreateCompatibleDC(0);
    // One bit a pixel, and each row fills up to 16 bits, so every second byte is padding: 12 bytes
    // for 6 rows of 8 pixels. 0xC3 is 11000011, which leaves the corners white and the middle
    // black.
    const std::uint8_t rows[] = {0xC3, 0, 0x81, 0, 0, 0, 0, 0, 0x81, 0, 0xC3, 0};
    const HBITMAP picture = CreateBitmap(8, 6, 1, 1, rows);
    SelectObject(seal, picture);
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    const std::string file = folder + "/seal.pdf";
    ASSERT_GT(StartDoc(dc, {"Seal", file.c_str(), nullptr}), 0);
    ASSERT_GT(StartPage(dc), 0);
    SetStretchBltMode(dc, HALFTONE);
    // A hundred times as wide and as high. With SRCAND the white corners leave the page as it is
    // and only the black darkens it.
    EXPECT_TRUE(StretchBlt(dc, 500, 500, 800, 600, seal, 0, 0, 8, 6, SRCAND));
    ASSERT_GT(EndPage(dc), 0);
    ASSERT_GT(EndDoc(dc), 0);
    DeleteDC(dc);
    DeleteDC(seal);
    // Only after its context is gone, as it was still selected there.
    DeleteObject(picture);
    // %k counts the different colours of the page. Hard edges would give black and white, that is
    // 2; more than 8 means that there are steps between them.
    const std::string greys =
        outputOf("gs -q -dBATCH -dNOPAUSE -sDEVICE=pgmraw -r300 -sOutputFile=- " + file +
                 " | convert - -format %k info:");
    EXPECT_GT(std::atoi(greys.c_str()), 8) << greys;
}

// Plain above and a photograph below, in a size that some readers divide badly.
TEST_F(Printing, AnEnlargedPictureHasNoWhiteLines) {
    constexpr int kWidth = 600, kHeight = 400;
    std::vector<std::uint32_t> pixels;
    // The photograph has x in the bits from 6 upwards and y / 8, at most 49, in the six below. The
    // largest value is 599 * 64 + 49 = 38385, less than 0x10000, so red stays 0 and no pixel comes
    // near white.
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x)
            pixels.push_back(y < 150 ? 0x406080 : static_cast<std::uint32_t>(x << 6 | y / 8));
    BITMAPINFO info;
    info.bmiHeader.biWidth = kWidth;
    info.bmiHeader.biHeight = -kHeight;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    const std::string file = folder + "/enlarged.pdf";
    ASSERT_GT(StartDoc(dc, {"Enlarged", file.c_str(), nullptr}), 0);
    ASSERT_GT(StartPage(dc), 0);
    SetStretchBltMode(dc, HALFTONE);
    // 3762 / 600 = 6.27 and 2228 / 400 = 5.57 dots a pixel, so the borders of pixels and of image
    // parts do not fall on whole dots. It begins outside the page on the left and above.
    EXPECT_GT(StretchDIBits(dc, -29, -29, 3762, 2228, 0, 0, kWidth, kHeight, pixels.data(), &info,
                            DIB_RGB_COLORS, SRCCOPY),
              0);
    ASSERT_GT(EndPage(dc), 0);
    ASSERT_GT(EndDoc(dc), 0);
    DeleteDC(dc);
    // The part looked at, from 200 to 3200 across and from 200 to 2000 down, lies within the
    // picture. A single white line between two parts would raise the maximum to 1.
    const std::string lightest =
        outputOf("gs -q -dBATCH -dNOPAUSE -sDEVICE=pgmraw -r600 -sOutputFile=- " + file +
                 " | convert - -crop 3000x1800+200+200 -format '%[fx:maxima]' info:");
    EXPECT_LT(std::atof(lightest.c_str()), 0.9) << lightest;
}

TEST_F(Printing, InvertedColoursOfAMetafileStandAlikeAtEveryResolution) {
    // In 0.01 mm: 5080 are 50.8 mm or two inches, as large as the box into which it is played
    // later.
    const RECT frame{0, 0, 5080, 5080};
    const HDC recording = CreateEnhMetaFile(0, nullptr, &frame, nullptr);
    SetROP2(recording, R2_XORPEN);
    Rectangle(recording, 0, 0, 97, 49);  // white on white is black
    const HENHMETAFILE metafile = CloseEnhMetaFile(recording);
    // Prints the metafile at the given resolution and tells where its black lands, as width,
    // height and offset in pixels of 20 to the inch. The string is the same for two resolutions
    // only if size and place on the paper are.
    const auto placeAt = [&](std::int16_t dpi) {
        DEVMODE settings;
        settings.dmFields = DM_PRINTQUALITY;
        settings.dmPrintQuality = dpi;
        const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, &settings);
        const std::string file = folder + "/inverted.pdf";
        EXPECT_GT(StartDoc(dc, {"Inverted", file.c_str(), nullptr}), 0);
        EXPECT_GT(StartPage(dc), 0);
        // The resolution serves as an inch: the box begins one inch from the left and two from the
        // top, and is two inches wide and high.
        const RECT box{dpi, 2 * dpi, 3 * dpi, 4 * dpi};
        EXPECT_TRUE(PlayEnhMetaFile(dc, metafile, &box));
        EXPECT_GT(EndPage(dc), 0);
        EXPECT_GT(EndDoc(dc), 0);
        DeleteDC(dc);
        return outputOf("pdftoppm -r 20 " + file +
                        " | convert - -threshold 50% -trim -format '%wx%h%O' info:");
    };
    const std::string place = placeAt(600);
    // 20 pixels at 20 to the inch are one inch, half the width of the box. This also rules out
    // that two empty pages are found alike.
    EXPECT_EQ(place.substr(0, 3), "20x");
    EXPECT_EQ(placeAt(1200), place);
    DeleteEnhMetaFile(metafile);
}

TEST_F(Printing, HatchesAreAsDarkEverywhere) {
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    const std::string file = folder + "/hatch.pdf";
    ASSERT_GT(StartDoc(dc, {"Hatch", file.c_str(), nullptr}), 0);
    ASSERT_GT(StartPage(dc), 0);
    SetBkMode(dc, TRANSPARENT);
    const HGDIOBJ old = SelectObject(dc, CreateHatchBrush(HS_DIAGCROSS, 0x2020E0));
    Rectangle(dc, 0, 0, 2000, 2000);
    DeleteObject(SelectObject(dc, old));
    ASSERT_GT(EndPage(dc), 0);
    ASSERT_GT(EndDoc(dc), 0);
    DeleteDC(dc);
    // Cuts 512 x 512 dots from inside the hatched area into 256 tiles of 32 x 32 and prints the
    // mean of each. One line after sort -u means that all are equally dark, so the pattern repeats
    // evenly within a tile.
    const std::string parts =
        outputOf("gs -q -dBATCH -dNOPAUSE -sDEVICE=pgmraw -r600 -sOutputFile=- " + file +
                 " | convert - -crop 512x512+400+400 +repage -crop 32x32 +repage"
                 " -format '%[fx:mean]\n' info: | sort -u");
    EXPECT_EQ(std::count(parts.begin(), parts.end(), '\n'), 1) << parts;
}

TEST_F(Printing, AnAbandonedDocumentLeavesNothing) {
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    ASSERT_GT(StartDoc(dc, {"Lost", nullptr, nullptr}), 0);
    ASSERT_GT(StartPage(dc), 0);
    // Given up while a page is open. The second document is not even ended: deleting the context
    // has to clear it away as well.
    EXPECT_GT(AbortDoc(dc), 0);
    ASSERT_GT(StartDoc(dc, {"Lost", nullptr, nullptr}), 0);
    DeleteDC(dc);
    // Also needs the folder to be there, as is_empty throws for a missing one.
    EXPECT_TRUE(fs::is_empty(folder + "/out"));
}

TEST_F(Printing, AFullDiskIsToldAtTheEndOfThePage) {
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    // /dev/full can be opened, but each write to it fails as on a full disk, so the error shows up
    // while the page is written and not at the start.
    ASSERT_GT(StartDoc(dc, {"Full", "/dev/full", nullptr}), 0);
    ASSERT_GT(StartPage(dc), 0);
    Rectangle(dc, 0, 0, 100, 100);
    EXPECT_EQ(EndPage(dc), SP_OUTOFDISK);
    EXPECT_EQ(EndDoc(dc), SP_OUTOFDISK);  // and is not forgotten
    DeleteDC(dc);
}

// 200 points at 1000 % and 2400 dpi: more pixels than a font file is scaled to.
TEST_F(Printing, OversizedLettersPrintAndHarmNoOthers) {
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    const std::string file = folder + "/large.pdf";
    // 200 points ten times enlarged are 2000 points, and 2000 / 72 * 2400 = 66667 dots. The second
    // height is near the limit of 32 bits and may draw nothing, but must not make the page fail.
    // The ordinary one comes last, to show that the others have spoilt nothing for it; its file is
    // also the one searched at the end.
    for (const std::int32_t height : {66667, 2000000000, 200}) {
        ASSERT_GT(StartDoc(dc, {"Large", file.c_str(), nullptr}), 0);
        ASSERT_GT(StartPage(dc), 0);
        const HFONT font = CreateFontA(-height, 0, 0, 0, 400, 0, 0, 0, 128, 0, 0, 0, 0,
                                       "\x82\x6C\x82\x72 \x96\xBE\x92\xA9");
        const HGDIOBJ old = SelectObject(dc, font);
        // Begins half a letter outside the page on the left and above, so that the black of the
        // letter and not its empty border covers the corner of the page.
        TextOutA(dc, -height / 2, -height / 2, "\x81\xA1", 2);  // a black square
        DeleteObject(SelectObject(dc, old));
        EXPECT_GT(EndPage(dc), 0) << height;
        EXPECT_GT(EndDoc(dc), 0) << height;
        // The mean is 1 only for a page that is white all over, so any other value shows that the
        // letter left ink.
        const std::string light =
            outputOf("pdftoppm -r 20 " + file + " | convert - -format '%[fx:mean]' info:");
        EXPECT_TRUE(height == 2000000000 || light != "1") << height;
    }
    DeleteDC(dc);
    EXPECT_NE(outputOf("pdftotext " + file + " -").find("■"), std::string::npos);
}

// More fonts than the drawing library keeps open at once.
TEST_F(Printing, ThreadsPrintWhatOneAloneDoes) {
    constexpr int kThreads = 4, kDocuments = 20;
    // The content depends on the remainder by 4 alone: height 100 to 103, and slanted for odd
    // numbers. Four kinds with 7 faces in 2 weights make 56 fonts. The result is the finished file
    // as text, ready to be compared.
    const auto print = [&](int number, const std::string& file) {
        const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
        StartDoc(dc, {"Fonts", file.c_str(), nullptr});
        StartPage(dc);
        int place = 0;
        for (const char* face : {"Liberation Sans", "Liberation Serif", "Liberation Mono",
                                 "DejaVu Sans", "DejaVu Serif", "IPAGothic", "IPAMincho"})
            for (const int weight : {400, 700}) {
                const HFONT font = CreateFontA(100 + number % 4, 0, 0, 0, weight, number % 2, 0, 0,
                                               0, 0, 0, 0, 0, face);
                const HGDIOBJ old = SelectObject(dc, font);
                TextOutA(dc, 500, 500 + 200 * ++place, "Invoice", 7);
                DeleteObject(SelectObject(dc, old));
            }
        EXPECT_GT(EndPage(dc), 0);
        EXPECT_GT(EndDoc(dc), 0);
        DeleteDC(dc);
        const auto bytes = readFile(file);
        std::string pdf(bytes->begin(), bytes->end());
        // The time of creation differs between runs. It is cut out up to the end of its line, and
        // the rest has to be equal byte for byte.
        const std::size_t date = pdf.find("/CreationDate");
        return pdf.erase(date, pdf.find('\n', date) - date);
    };
    std::vector<std::string> alone;
    // Made before any thread starts. Afterwards the threads only read these strings, so they need
    // no lock.
    for (int kind = 0; kind < 4; ++kind) alone.push_back(print(kind, folder + "/alone.pdf"));
    std::vector<std::thread> threads;
    // Each thread has a file name of its own, held by value, since the loop variable is gone when
    // it runs. The rest is held by reference and therefore needs the join before the function
    // ends.
    for (int thread = 0; thread < kThreads; ++thread)
        threads.emplace_back([&, file = folder + '/' + std::to_string(thread) + ".pdf"] {
            for (int i = 0; i < kDocuments; ++i) EXPECT_TRUE(print(i, file) == alone[i % 4]) << i;
        });
    for (std::thread& thread : threads) thread.join();
}

TEST_F(Printing, SettingsChangeThePaperBetweenPages) {
    DEVMODE settings;
    // The settings also carry a bit beyond the two named fields, and ResetDC has to accept them
    // all the same.
    settings.dmFields = DM_ORIENTATION | DM_PAPERSIZE | 0x40000000;
    settings.dmOrientation = DMORIENT_LANDSCAPE;
    settings.dmPaperSize = DMPAPER_A3;
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    const std::string file = folder + "/own.pdf";
    ASSERT_GT(StartDoc(dc, {"Mixed", file.c_str(), nullptr}), 0);
    EXPECT_GT(StartPage(dc), 0);
    EXPECT_GT(EndPage(dc), 0);
    EXPECT_EQ(ResetDC(dc, &settings), dc);
    // A3 lying on its side is 420 mm wide: 420 / 25.4 * 600 = 9921.3.
    EXPECT_EQ(GetDeviceCaps(dc, PHYSICALWIDTH), 9921);
    EXPECT_GT(StartPage(dc), 0);
    // Being refused must not harm the document: the open page and the document still end well
    // below.
    EXPECT_EQ(ResetDC(dc, &settings), 0);  // not while a page is open
    EXPECT_GT(EndPage(dc), 0);
    EXPECT_GT(EndDoc(dc), 0);
    DeleteDC(dc);
    const std::string sizes = outputOf("pdfinfo -l 2 " + file + " | grep size: ");
    // 210 mm are 595.3 points and 420 mm are 1190.6. The first page keeps the paper it was drawn
    // on, and the second has the new one, in a single file.
    EXPECT_NE(sizes.find("595.2"), std::string::npos) << sizes;
    EXPECT_NE(sizes.find("1190.5"), std::string::npos) << sizes;
}

TEST_F(Printing, AFileHoldsItsCopies) {
    struct Case {
        const char* printer;
        const char* ending;
        std::int16_t collate;
        const char* pages;
    };
    // Pages 1 and 2 ask for three copies and page 3 for one. Collated, the run of equal settings
    // is repeated as a set: 1 2, 1 2, 1 2, then 3. Uncollated, each page is repeated where it
    // stands.
    for (const auto& [printer, ending, collate, pages] :
         {Case{"OxelReport PDF", ".pdf", 1, "1 2 1 2 1 2 3"},
          Case{"OxelReport PDF", ".pdf", 0, "1 1 1 2 2 2 3"},
          Case{"Microsoft XPS Document Writer", ".xps", 1, "1 2 1 2 1 2 3"}}) {
        const HDC dc = CreateDC("WINSPOOL", printer, nullptr, nullptr);
        std::string file = folder + "/copies" + ending;
        ASSERT_GT(StartDoc(dc, {"Copies", file.c_str(), nullptr}), 0);
        const HFONT font = CreateFontA(800, 0, 0, 0, 400, 0, 0, 0, 128, 0, 0, 0, 0, "Arial");
        for (const char* page : {"1", "2", "3"}) {
            DEVMODE settings;
            settings.dmFields = DM_COPIES | DM_COLLATE;
            settings.dmCopies = *page == '3' ? 1 : 3;
            settings.dmCollate = collate;
            EXPECT_EQ(ResetDC(dc, &settings), dc);
            EXPECT_GT(StartPage(dc), 0);
            SelectObject(dc, font);
            TextOutA(dc, 500, 500, page, 1);
            EXPECT_GT(EndPage(dc), 0);
        }
        EXPECT_GT(EndDoc(dc), 0);
        DeleteDC(dc);
        // Not before the context is deleted, as the font is still selected in it.
        DeleteObject(font);
        if (file.ends_with(".xps")) {
            outputOf("xpstopdf " + file + " " + file + ".pdf");
            file += ".pdf";
        }
        EXPECT_EQ(outputOf("qpdf --check " + file + " >/dev/null 2>&1; echo $?"), "0\n");
        // pdftotext ends each page with a form feed. Without these, xargs joins the remaining
        // lines with single blanks, which leaves just the order of the pages.
        EXPECT_EQ(outputOf("pdftotext " + file + " - | tr -d '\\f' | xargs | tr -d '\\n'"), pages);
    }
}

TEST_F(Printing, StoredSettingsAreThePrintersDefaults) {
    HANDLE printer = 0;
    ASSERT_TRUE(OpenPrinter("OxelReport PDF", &printer));
    PRINTER_INFO info;
    ASSERT_TRUE(GetPrinter(printer, info));
    // Only the paper is named, so the orientation asked for below still has to be the printer's
    // own.
    info.devMode.dmFields = DM_PAPERSIZE;
    info.devMode.dmPaperSize = 13;
    info.Attributes = PRINTER_ATTRIBUTE_QUEUED;
    EXPECT_TRUE(SetPrinter(printer, info));
    PRINTER_INFO again;
    ASSERT_TRUE(GetPrinter(printer, again));
    EXPECT_EQ(again.Attributes, PRINTER_ATTRIBUTE_QUEUED);
    EXPECT_EQ(again.devMode.dmOrientation, DMORIENT_PORTRAIT);
    // A print processor cannot be changed here, and SetPrinter has to say so instead of dropping
    // the wish silently.
    info.pPrintProcessor = "other";
    EXPECT_FALSE(SetPrinter(printer, info));
    EXPECT_TRUE(ClosePrinter(printer));
    EXPECT_FALSE(ClosePrinter(printer));
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    // The context was made without settings, so the paper comes from what was stored: 182 / 25.4 *
    // 600 = 4299.2.
    EXPECT_EQ(GetDeviceCaps(dc, PHYSICALWIDTH), 4299);  // B5
    DeleteDC(dc);
}

TEST_F(Printing, APaperWithoutACodeIsToldByItsSize) {
    // Sizes are in 0.1 mm: 2 x 1 inch is 508 x 254. They are given only with the code for a size
    // of one's own, 256; a paper with a code leaves both at 0. Without a name it is A4, code 9.
    for (const auto& [media, code, width, length] : {std::tuple{"iso_a3_297x420mm", 8, 0, 0},
                                                     {"custom_2x1in_2x1in", 256, 508, 254},
                                                     {"", 9, 0, 0}}) {
        DEVMODE settings;
        setPaper(media, settings);
        EXPECT_EQ(settings.dmPaperSize, code);
        EXPECT_EQ(settings.dmPaperWidth, width);
        EXPECT_EQ(settings.dmPaperLength, length);
    }
}

TEST_F(Printing, APaperIsAskedForAsItLiesInThePrinter) {
    // Each range is the smallest and the largest sheet, width before height, in points: 283 x 420
    // is 100 x 148 mm and 283 x 142 is 100 x 50 mm. Where both are equal it is one fixed size.
    const SheetRange postcard{{283, 420}, {283, 420}}, label{{283, 142}, {283, 142}};
    const SheetRange narrow{{142, 283}, {142, 283}}, anySize{{250, 250}, {612, 1008}};
    const SheetRange inkjet{{252, 360}, {612, 1008}}, anyLabel{{72, 72}, {306, 842}};
    // The three numbers are orientation, width and length in 0.1 mm. 1500 x 1100 is 425 x 312
    // points: `anySize` takes it as it is, while `inkjet` needs a height of at least 360, so it is
    // turned to 110 x 150 mm. A fixed size wins over a range that would fit too, so the postcard
    // gets its standard name. What fits neither way falls back to A4.
    for (const auto& [sheets, text, media] : std::initializer_list<
             std::tuple<std::vector<SheetRange>, std::array<std::int16_t, 3>, std::string>>{
             {{postcard}, {1, 1480, 1000}, "jpn_hagaki_100x148mm"},
             {{anySize, postcard}, {1, 1480, 1000}, "jpn_hagaki_100x148mm"},
             {{anySize}, {1, 1480, 1000}, "custom_148x100mm_148x100mm"},
             {{inkjet}, {1, 1500, 1100}, "custom_110x150mm_110x150mm"},
             {{anySize}, {1, 1500, 1100}, "custom_150x110mm_150x110mm"},
             {{anySize}, {2, 1100, 1500}, "custom_110x150mm_110x150mm"},
             {{narrow, label}, {1, 1000, 500}, "custom_100x50mm_100x50mm"},
             {{narrow, anyLabel}, {1, 1000, 500}, "custom_100x50mm_100x50mm"},
             {{label}, {2, 500, 1000}, "custom_100x50mm_100x50mm"},
             {{}, {1, 1480, 1000}, "jpn_hagaki_100x148mm"},
             {{}, {1, 1000, 500}, "custom_100x50mm_100x50mm"},
             {{label}, {1, 1480, 1000}, "iso_a4_210x297mm"}}) {
        ServicePrinter printer;
        printer.sheets = sheets;
        DEVMODE settings;
        settings.dmFields = DM_ORIENTATION | DM_PAPERSIZE | DM_PAPERWIDTH | DM_PAPERLENGTH;
        settings.dmPaperSize = DMPAPER_USER;
        settings.dmOrientation = text[0];
        settings.dmPaperWidth = text[1];
        settings.dmPaperLength = text[2];
        EXPECT_EQ(mediaName(sheetInPrinter(printer, settings)), media) << text[1];
        // Empty where the printer needs no sheet of one's own. Otherwise its page has to be as
        // large as the settings ask, however the paper lies in the printer.
        const auto own = ownSheet(printer, settings);
        if (!own) continue;
        const SheetSize page = sheetOf(settings);
        // From 0.1 mm to points: 1480 * 72 / 254 = 419.5. The two points allowed make up for
        // rounding.
        EXPECT_NEAR(own->page.width, page.width * 72 / 254.0, 2);
        EXPECT_NEAR(own->page.height, page.height * 72 / 254.0, 2);
    }
}

// What a print service says of its printer "office" and of any job there. `add` gives the others.
using AddAnswer = std::function<void(ipp_t*, ipp_tag_t group, const char* name)>;
// Builds the answer from the question: only attributes asked for are given. The two that tie a
// printer or job to "office" are proper at all times, as otherwise nothing would be found and the
// odd ones would not be looked at. `add` is held by value, so the result may outlive the argument.
ox::test::AnsweringService::Answer answersOf(const AddAnswer& add) {
    return [=](ipp_t* question, ipp_t* answer) {
        const bool isOfPrinters = ippGetOperation(question) == IPP_OP_CUPS_GET_PRINTERS;
        const ipp_tag_t group = isOfPrinters ? IPP_TAG_PRINTER : IPP_TAG_JOB;
        // May be null when nothing particular is asked for. ippGetCount gives 0 for that, and the
        // answer stays without attributes.
        ipp_attribute_t* const wanted =
            ippFindAttribute(question, "requested-attributes", IPP_TAG_KEYWORD);
        for (int i = 0; i < ippGetCount(wanted); ++i) {
            const std::string name = ippGetString(wanted, i, nullptr);
            if (name == "printer-name")
                ippAddString(answer, group, IPP_TAG_NAME, name.c_str(), nullptr, "office");
            else if (name == "job-printer-uri")
                ippAddString(answer, group, IPP_TAG_URI, name.c_str(), nullptr,
                             "ipp://localhost/printers/office");
            else
                add(answer, group, name.c_str());
        }
    };
}

TEST_F(Printing, AnswersOfAnyKindEndNoProgram) {
    // The same attribute once without a value, then as a number, a text, a range and an empty
    // collection. Whatever type the reader expects, most of these are something else.
    const AddAnswer kinds[] = {[](ipp_t* answer, ipp_tag_t group, const char* name) {
                                   ippAddOutOfBand(answer, group, IPP_TAG_NOVALUE, name);
                               },
                               [](ipp_t* answer, ipp_tag_t group, const char* name) {
                                   ippAddInteger(answer, group, IPP_TAG_INTEGER, name, 1);
                               },
                               [](ipp_t* answer, ipp_tag_t group, const char* name) {
                                   ippAddString(answer, group, IPP_TAG_TEXT, name, nullptr, "text");
                               },
                               [](ipp_t* answer, ipp_tag_t group, const char* name) {
                                   ippAddRange(answer, group, name, 1, 2);
                               },
                               [](ipp_t* answer, ipp_tag_t group, const char* name) {
                                   ipp_t* const empty = ippNew();
                                   ippAddCollection(answer, group, name, empty);
                                   // The answer has its own hold on the collection, so this gives
                                   // up only the one from ippNew.
                                   ippDelete(empty);
                               }};
    for (const AddAnswer& add : kinds) {
        SCOPED_TRACE(&add - kinds);
        const ox::test::AnsweringService service(answersOf(add));
        HANDLE printer = 0;
        ASSERT_TRUE(OpenPrinter("office", &printer));
        JOB_INFO_1 job;
        // The result is left open: with such answers a job may be found or not, as long as the
        // call returns.
        GetJob(printer, 1, job);
        std::vector<JOB_INFO_1> jobs;
        EXPECT_TRUE(EnumJobs(printer, 0, 10, jobs));
        EXPECT_EQ(jobs.size(), 1u);
        ClosePrinter(printer);
        EXPECT_GE(DeviceCapabilities("office", DC_COPIES), 1);
        EXPECT_TRUE(findPrinter("office")->facts.sheets.empty());
        const HDC dc = CreateDC("WINSPOOL", "office", nullptr, nullptr);
        // Without a usable paper or resolution in the answer the page is A4 in 600 dots, 4961
        // wide.
        EXPECT_EQ(GetDeviceCaps(dc, PHYSICALWIDTH), 4961);
        DeleteDC(dc);
    }
}

TEST_F(Printing, APrinterWithoutADefaultPaperTakesA4IfItHasIt) {
    using Papers = std::vector<const char*>;
    // The default is once a word that is no paper and once left out, since an empty `told` adds no
    // attribute. A4 is chosen even behind another paper and also in its borderless form. Without
    // A4 the first paper counts: 100 / 25.4 * 600 = 2362.
    for (const auto& [told, papers, width] :
         {std::tuple{"unknown", Papers{"na_index-4x6_4x6in", "iso_a4_210x297mm"}, 4961},
          {"unknown", Papers{"na_index-4x6_4x6in", "om_a-4-borderless_210x297mm"}, 4961},
          {"unknown", Papers{"custom_100x50mm_100x50mm"}, 2362},
          {"", Papers{"na_index-4x6_4x6in", "iso_a4_210x297mm"}, 4961}}) {
        const ox::test::AnsweringService service(
            answersOf([&](ipp_t* answer, ipp_tag_t group, const char* name) {
                if (std::string_view(name) == "media-default" && *told)
                    ippAddString(answer, group, IPP_TAG_KEYWORD, name, nullptr, told);
                if (std::string_view(name) == "media-supported")
                    ippAddStrings(answer, group, IPP_TAG_KEYWORD, name,
                                  static_cast<int>(papers.size()), nullptr, papers.data());
                if (std::string_view(name) == "media-size-supported") {
                    ipp_t* const size = ippNew();
                    // 100 x 100 mm in units of 0.01 mm, which is none of the named papers. The
                    // width expected above therefore shows that the names decide and not this list
                    // of sizes.
                    for (const char* const side : {"x-dimension", "y-dimension"})
                        ippAddInteger(size, IPP_TAG_ZERO, IPP_TAG_INTEGER, side, 10000);
                    ippAddCollection(answer, group, name, size);
                    ippDelete(size);
                }
            }));
        const HDC dc = CreateDC("WINSPOOL", "office", nullptr, nullptr);
        EXPECT_EQ(GetDeviceCaps(dc, PHYSICALWIDTH), width) << papers[0];
        DeleteDC(dc);
    }
}

TEST_F(Printing, PrintedDocumentsAreKeptOnDemand) {
    HANDLE printer = 0;
    ASSERT_TRUE(OpenPrinter("OxelReport PDF", &printer));
    PRINTER_INFO info;
    ASSERT_TRUE(GetPrinter(printer, info));
    const HDC dc = CreateDC("WINSPOOL", "OxelReport PDF", nullptr, nullptr);
    for (const std::uint32_t kept : {0u, 1u}) {
        // 0 or 1 times the flag, so the first round switches keeping off and the second on. The
        // number of jobs listed afterwards is the same 0 or 1.
        info.Attributes = kept * PRINTER_ATTRIBUTE_KEEPPRINTEDJOBS;
        ASSERT_TRUE(SetPrinter(printer, info));
        printPage(dc, "Bill");
        std::vector<JOB_INFO_1> jobs;
        ASSERT_TRUE(EnumJobs(printer, 0, 10, jobs));
        ASSERT_EQ(jobs.size(), kept);
        if (!kept) continue;
        EXPECT_EQ(jobs[0].Status, JOB_STATUS_PRINTED);
        EXPECT_EQ(jobs[0].PagesPrinted, 1u);
        // Cancelling a job that has printed takes it out of the list, so asking for it again
        // fails.
        EXPECT_TRUE(SetJob(printer, jobs[0].JobId, JOB_CONTROL_CANCEL));
        EXPECT_FALSE(GetJob(printer, jobs[0].JobId, jobs[0]));
    }
    DeleteDC(dc);
    ClosePrinter(printer);
}

TEST_F(Printing, DocumentsForXpsBecomeXps) {
    const HDC dc = CreateDC("WINSPOOL", kXpsPrinter, nullptr, nullptr);
    const std::string file = folder + "/page.xps";
    printPage(dc, "Page", file.c_str());
    DeleteDC(dc);
    const std::string text =
        outputOf("xpstopdf " + file + " " + file + ".pdf && pdftotext " + file + ".pdf -");
    EXPECT_NE(text.find("請求書 Invoice 42"), std::string::npos) << text;
}

#ifndef __SANITIZE_ADDRESS__  // which needs more room than there is
// Limits the address space of the process to what it has now and `bytes` more. The soft and the
// hard limit are both lowered, which an ordinary process cannot undo, so it is called only in the
// children that EXPECT_EXIT makes.
void leaveMemory(rlim_t bytes) {
    rlim_t pages = 0;
    // The first number in statm is the whole size of the program in pages, hence the
    // multiplication by the page size below.
    std::ifstream("/proc/self/statm") >> pages;
    const rlim_t room = pages * static_cast<rlim_t>(::sysconf(_SC_PAGESIZE)) + bytes;
    const rlimit limit{room, room};
    ::setrlimit(RLIMIT_AS, &limit);
}

TEST_F(Printing, AScanOfAWholeSheetNeedsNoPixels) {
    constexpr int kSide = 6400;  // 160 MB of them
    // The result becomes the exit code of the child: true is 1. Running out of memory ends it with
    // an exception or a signal instead, and an error from the calls gives 0, so 1 stands for
    // success alone.
    const auto print = [&](const char* printer, std::uint32_t rop) {
        const HDC dc = CreateDC("WINSPOOL", printer, nullptr, nullptr);
        StartDoc(dc, {"scan", (folder + "/scan").c_str(), nullptr});
        StartPage(dc);
        // 200 words a row times 6400 rows are 5 MB, against 6400 * 6400 * 4 bytes = 164 MB with 32
        // bits a pixel.
        std::vector<std::uint32_t> bits(std::size_t{kSide} / 32 * kSide, 0xF0F00FFF);
        // BITMAPINFO has room for one colour, but a picture of one bit a pixel needs two right
        // behind the header.
        struct {
            BITMAPINFOHEADER header;
            std::uint32_t colours[2] = {0, 0xFFFFFF};
        } info;
        info.header.biWidth = info.header.biHeight = kSide;
        info.header.biPlanes = info.header.biBitCount = 1;
        // Comes after context, page and bits are made, so the 80 MB are for the drawing and the
        // end of the document. That is half of what the full pixels would take.
        leaveMemory(80 << 20);
        StretchDIBits(dc, 0, 0, 3200, 3200, 0, 0, kSide, kSide, bits.data(),
                      reinterpret_cast<const BITMAPINFO*>(&info), DIB_RGB_COLORS, rop);
        return EndPage(dc) > 0 && EndDoc(dc) > 0;
    };
    for (const char* const printer : {"OxelReport PDF", kXpsPrinter})
        for (const std::uint32_t rop : {SRCCOPY, SRCAND})
            EXPECT_EXIT(std::_Exit(print(printer, rop)), testing::ExitedWithCode(1), "") << printer;
}

TEST_F(Printing, AnXpsDocumentWithoutMemoryForItsFontsFails) {
    // Both an error from EndDoc and an exception for lack of memory count as a proper failure. A
    // document that is reported as printed gives 0, and the test fails.
    const auto end = [&] {
        const HDC dc = CreateDC("WINSPOOL", kXpsPrinter, nullptr, nullptr);
        StartDoc(dc, {"short", (folder + "/short.xps").c_str(), nullptr});
        StartPage(dc);
        TextOutA(dc, 500, 500, "Invoice", 7);
        EndPage(dc);
        leaveMemory(200'000);
        try {
            return EndDoc(dc) <= 0;
        } catch (const std::bad_alloc&) {
            return true;
        }
    };
    EXPECT_EXIT(std::_Exit(end()), testing::ExitedWithCode(1), "");
    // The child left without deleting its context, so nothing tidied up afterwards: an unfinished
    // document must not be found under its final name at any rate.
    EXPECT_FALSE(fs::exists(folder + "/short.xps"));
}
#endif

// A print service of this test alone with one queue.
class PrintService : public Printing {
  protected:
    // The built-in default is dropped first, so that the name "office" can only come from the
    // service. A skip or a failed ASSERT here also keeps the body of the test from running.
    void SetUp() override {
        if (!ox::test::PrintService::isInstalled()) GTEST_SKIP() << "cupsd is not installed";
        configure("");
        // A second queue beside "office", needed to show that the jobs of one are not those of the
        // other.
        service.addQueue("store");
        ASSERT_TRUE(service.start()) << log();
        ASSERT_EQ(defaultPrinterName(), "office") << log();
    }
    std::string log() const { return service.log(); }
    // Jobs that have printed are hidden unless the printer has this attribute. The settings are
    // read first so that the others are written back as they were.
    static void keepPrinted(HANDLE printer) {
        PRINTER_INFO info;
        ASSERT_TRUE(GetPrinter(printer, info));
        info.Attributes = PRINTER_ATTRIBUTE_KEEPPRINTEDJOBS;
        ASSERT_TRUE(SetPrinter(printer, info));
    }

    ox::test::PrintService service;
    // A reference into the service, which therefore has to be declared before it.
    const ox::test::NetworkPrinter& device = service.device;
};

TEST_F(PrintService, ADocumentArrivesWithItsPage) {
    const HDC dc = CreateDC("WINSPOOL", "office", nullptr, nullptr);
    ASSERT_TRUE(dc);
    const auto id = static_cast<std::uint32_t>(printPage(dc, "Bill"));
    DeleteDC(dc);
    std::ofstream(folder + "/printed") << device.receive();
    EXPECT_NE(outputOf("pdftotext " + folder + "/printed -").find("請求書 Invoice 42"),
              std::string::npos)
        << log();
    HANDLE printer = 0;
    // Names are found without regard to capitals.
    ASSERT_TRUE(OpenPrinter("OFFICE", &printer));
    JOB_INFO_1 job;
    // Without keeping, a printed job disappears from view. It is still known to the service, and
    // so the same id is found again as soon as keeping is switched on.
    EXPECT_TRUE(waitFor([&] { return !GetJob(printer, id, job); })) << log();
    keepPrinted(printer);
    ASSERT_TRUE(GetJob(printer, id, job)) << log();
    EXPECT_EQ(job.Status, JOB_STATUS_PRINTED);
    EXPECT_EQ(job.pDocument, "Bill");
    // Restarting works only because the service still has the document. The printer then receives
    // it a second time.
    EXPECT_TRUE(SetJob(printer, id, JOB_CONTROL_RESTART));
    EXPECT_EQ(device.receive().substr(0, 4), "%PDF") << log();
    ClosePrinter(printer);
}

TEST_F(PrintService, JobsAreListedAndSteered) {
    HANDLE printer = 0;
    ASSERT_TRUE(OpenPrinter("office", &printer));
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    // The job is there from StartDoc on, before there is any page, so it can be listed, paused and
    // given up while it grows.
    const std::int32_t id = StartDoc(dc, {"Growing", nullptr, nullptr});
    ASSERT_GT(id, 0) << log();
    std::vector<JOB_INFO_1> jobs;
    ASSERT_TRUE(EnumJobs(printer, 0, 10, jobs));
    ASSERT_EQ(jobs.size(), 1u);
    EXPECT_EQ(jobs[0].JobId, static_cast<std::uint32_t>(id));
    EXPECT_EQ(jobs[0].pDocument, "Growing");
    EXPECT_GE(jobs[0].Submitted.wYear, 2024);
    EXPECT_TRUE(SetJob(printer, jobs[0].JobId, JOB_CONTROL_PAUSE)) << log();
    JOB_INFO_1 job;
    ASSERT_TRUE(GetJob(printer, jobs[0].JobId, job));
    EXPECT_TRUE(job.Status & JOB_STATUS_PAUSED);
    EXPECT_GT(AbortDoc(dc), 0);
    ASSERT_TRUE(EnumJobs(printer, 0, 10, jobs));
    EXPECT_TRUE(jobs.empty());
    // No job has this id, and steering it must not pass for a success.
    EXPECT_FALSE(SetJob(printer, 4711, JOB_CONTROL_CANCEL));
    DeleteDC(dc);
    ClosePrinter(printer);
}

// The service gives up a job that is released before it has its document.
TEST_F(PrintService, ADocumentHeldAndReleasedOnItsWayIsPrinted) {
    HANDLE printer = 0;
    ASSERT_TRUE(OpenPrinter("office", &printer));
    keepPrinted(printer);
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    ASSERT_GT(StartDoc(dc, {"Held", nullptr, nullptr}), 0) << log();
    // Kept under its own name, since the number changes: the released job is given up for want of
    // a document, and EndDoc sends the pages as another job. The question after EndDoc therefore
    // asks printJobOf again.
    const int first = printJobOf(dc);
    EXPECT_TRUE(SetJob(printer, static_cast<std::uint32_t>(first), JOB_CONTROL_PAUSE));
    EXPECT_TRUE(SetJob(printer, static_cast<std::uint32_t>(first), JOB_CONTROL_RESUME));
    EXPECT_GT(StartPage(dc), 0);
    EXPECT_GT(EndPage(dc), 0);
    EXPECT_GT(EndDoc(dc), 0);
    EXPECT_EQ(device.receive().substr(0, 4), "%PDF") << log();
    JOB_INFO_1 job;
    EXPECT_TRUE(GetJob(printer, static_cast<std::uint32_t>(printJobOf(dc)), job));
    EXPECT_EQ(job.TotalPages, 1u);
    DeleteDC(dc);
    ClosePrinter(printer);
}

// It may as well have waited too long: who printed it must hear that nothing comes.
TEST_F(PrintService, WhatIsCancelledWhileItIsDrawnIsLostWithoutHistory) {
    service.stop();
    // Appended while the service is stopped, as it reads its configuration at the start.
    std::ofstream(service.folder() + "/cupsd.conf", std::ios::app) << "PreserveJobHistory No\n";
    ASSERT_TRUE(service.start()) << log();
    HANDLE printer = 0;
    ASSERT_TRUE(OpenPrinter("office", &printer));
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    ASSERT_GT(StartDoc(dc, {"Cancelled", nullptr, nullptr}), 0) << log();
    EXPECT_TRUE(SetJob(printer, static_cast<std::uint32_t>(printJobOf(dc)), JOB_CONTROL_CANCEL));
    EXPECT_GT(StartPage(dc), 0);
    EXPECT_GT(EndPage(dc), 0);
    // Without history the service no longer knows the job, so a cancelled one looks like one that
    // was lost. The document is not sent again; it is reported as failed.
    EXPECT_EQ(EndDoc(dc), SP_ERROR);
    EXPECT_EQ(outputOf("lpstat -o"), "");
    // The same context has to be usable again. The cancelled page was blank, so finding this text
    // shows that the printer received the new document.
    printPage(dc, "Next");
    std::ofstream(folder + "/printed") << device.receive();
    EXPECT_NE(outputOf("pdftotext " + folder + "/printed -").find("Invoice 42"), std::string::npos)
        << log();
    DeleteDC(dc);
    ClosePrinter(printer);
}

TEST_F(PrintService, TwoDocumentsNeverShareANumber) {
    const HDC dcs[] = {CreateDC("WINSPOOL", nullptr, nullptr, nullptr),
                       CreateDC("WINSPOOL", nullptr, nullptr, nullptr)};
    const std::int32_t first = StartDoc(dcs[0], {"First", nullptr, nullptr});
    ASSERT_GT(first, 0) << log();
    // A service that is killed loses the jobs that it has not written down yet.
    service.stop();
    // Removing the files of the spool and the cache takes away the jobs and the last number given,
    // so the service starts counting anew.
    const fs::path own = service.folder();
    for (const char* const part : {"spool", "cache"})
        for (const auto& file : fs::directory_iterator(own / part))
            if (file.is_regular_file()) fs::remove(file);
    ASSERT_TRUE(service.start()) << log();
    // The number is the same on purpose. The first document is ended first, when its old number
    // already belongs to the second, and both must still arrive whole and apart.
    ASSERT_EQ(StartDoc(dcs[1], {"Second", nullptr, nullptr}), first) << log();
    for (const HDC dc : dcs) {
        EXPECT_GT(StartPage(dc), 0);
        EXPECT_GT(EndPage(dc), 0);
        EXPECT_GT(EndDoc(dc), 0) << log();
        EXPECT_EQ(device.receive().substr(0, 4), "%PDF") << log();
        DeleteDC(dc);
    }
}

TEST_F(PrintService, PrintsAgainSoonAfterItHung) {
    const auto seconds = [](auto&& call) {
        const auto start = std::chrono::steady_clock::now();
        call();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    ::cupsSetServer((folder + "/none.sock").c_str());
    defaultPrinterName();  // forgets what is known of the service
    ::cupsSetServer(service.socket().c_str());
    service.hang();
    EXPECT_EQ(defaultPrinterName(), "");
    // Whoever asks meanwhile is not held up each time.
    EXPECT_LT(seconds([] {
                  // 30 pauses of 0.1 s take 3 s by themselves, so less than 1 s is left for all
                  // the questions together. This holds only if a service that hung is not waited
                  // for at each call.
                  for (int i = 0; i < 30; ++i) {
                      EXPECT_EQ(defaultPrinterName(), "");
                      std::this_thread::sleep_for(std::chrono::milliseconds(100));
                  }
              }),
              4);
    service.goOn();
    EXPECT_LT(seconds([] { waitFor([] { return defaultPrinterName() == "office"; }); }), 2);
}

TEST_F(PrintService, APrinterThatCannotBeAskedForIsRefusedAtOnce) {
    EXPECT_TRUE(findPrinter("office"));
    std::this_thread::sleep_for(std::chrono::milliseconds(1100));  // the answer is old by then
    rlimit before;
    ::getrlimit(RLIMIT_NOFILE, &before);
    // dup gives the lowest free number. With n as that number and the limit at n + 2, just two
    // more files can be opened, too few to ask the service. The hard limit stays, so that the soft
    // one can be raised again.
    const int firstFree = ::dup(0);
    ::close(firstFree);
    const rlimit tooFew{static_cast<rlim_t>(firstFree + 2), before.rlim_max};
    ::setrlimit(RLIMIT_NOFILE, &tooFew);
    ::alarm(20);  // or it would ask for ever
    // The printer was known a moment ago, but the answer is too old to be used and a new one
    // cannot be had.
    EXPECT_FALSE(findPrinter("office"));
    ::alarm(0);
    ::setrlimit(RLIMIT_NOFILE, &before);
    EXPECT_TRUE(findPrinter("office"));
}

TEST_F(PrintService, PagesOfOneSettingAreOneJob) {
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    ASSERT_GT(StartDoc(dc, {"Mixed", nullptr, nullptr}), 0) << log();
    std::string jobs;
    for (const std::int16_t paper : {DMPAPER_A4, DMPAPER_A4, DMPAPER_A3}) {
        DEVMODE settings;
        settings.dmFields = DM_PAPERSIZE;
        settings.dmPaperSize = paper;
        EXPECT_EQ(ResetDC(dc, &settings), dc);
        EXPECT_GT(StartPage(dc), 0);
        EXPECT_GT(EndPage(dc), 0);
        // The number of the job that the page went to. A fresh service counts from 1, so two pages
        // of A4 and one of A3 give "112".
        jobs += std::to_string(printJobOf(dc));
    }
    EXPECT_GT(EndDoc(dc), 0);
    DeleteDC(dc);
    EXPECT_EQ(jobs, "112");
    // Pages and width in points: A4 is 595 wide and A3 841.9, of which %d keeps 841.
    for (const char* pages : {"2 595", "1 841"}) {
        std::ofstream(folder + "/printed") << device.receive();
        EXPECT_EQ(outputOf("pdfinfo " + folder +
                           "/printed | awk '/^Pages/{printf \"%s\", $2} "
                           "/^Page size/{printf \" %d\", $3}'"),
                  pages);
    }
}

// Whoever cancels a job that he sees in the list means the document: while it is drawn, with any
// program, and later with this one.
TEST_F(PrintService, ADocumentOfSeveralJobsIsCancelledWhole) {
    // The queue still takes jobs but prints none, so each part stays in the list until it is
    // cancelled.
    ASSERT_EQ(std::system("cupsdisable office"), 0);
    HANDLE printer = 0;
    ASSERT_TRUE(OpenPrinter("office", &printer));
    std::string others;
    // The three rounds without cancelling come first and fill the list. What it holds then is
    // `others`, and the six rounds after them must leave it exactly so, whichever of the three
    // parts was cancelled.
    for (const char* cancelled : {"none", "drawn", "sent"})
        for (const std::uint32_t part : {0u, 1u, 2u}) {
            const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
            const std::int32_t first = StartDoc(dc, {"Mixed", nullptr, nullptr});
            ASSERT_GT(first, 0) << log();
            addPages(dc, {DMPAPER_A4, DMPAPER_A3, DMPAPER_A4});
            // Nobody else prints here, so the parts have consecutive numbers and the first plus 0,
            // 1 or 2 names each of them.
            const std::uint32_t job = static_cast<std::uint32_t>(first) + part;
            if (*cancelled == 'd') {
                EXPECT_EQ(std::system(("cancel " + std::to_string(job)).c_str()), 0);
            }
            // A document that somebody cancelled still ends without an error, unlike one that the
            // service has lost.
            EXPECT_GT(EndDoc(dc), 0);
            DeleteDC(dc);
            if (*cancelled == 's') {
                EXPECT_TRUE(SetJob(printer, job, JOB_CONTROL_CANCEL));
            }
            const std::string waiting = outputOf("lpstat -o");
            if (*cancelled == 'n') others = waiting;
            EXPECT_EQ(waiting, others) << cancelled << part;
        }
    ClosePrinter(printer);
}

TEST_F(PrintService, ADocumentOfSeveralJobsIsThereUntilTheLastHasPrinted) {
    ASSERT_EQ(std::system("cupsdisable office"), 0);
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    const std::int32_t first = StartDoc(dc, {"Mixed", nullptr, nullptr});
    ASSERT_GT(first, 0) << log();
    addPages(dc, {DMPAPER_A4, DMPAPER_A3});
    EXPECT_GT(EndDoc(dc), 0);
    const std::string second = std::to_string(printJobOf(dc));
    DeleteDC(dc);
    // The second part has to be held before the queue goes on, or both would print. After that
    // only the held one is left.
    ASSERT_EQ(std::system(("lp -i " + second + " -H hold && cupsenable office").c_str()), 0);
    EXPECT_EQ(device.receive().substr(0, 4), "%PDF") << log();
    EXPECT_TRUE(waitFor([] { return outputOf("lpstat -o | wc -l") == "1\n"; }));

    HANDLE printer = 0;
    ASSERT_TRUE(OpenPrinter("office", &printer));
    const auto id = static_cast<std::uint32_t>(first);
    JOB_INFO_1 job;
    // Asked by the number of the first part, which has printed. The answer is for the document as
    // a whole: paused, since its other part is held, and still under the number asked for.
    ASSERT_TRUE(GetJob(printer, id, job));
    EXPECT_EQ(job.JobId, id);
    EXPECT_EQ(job.Status, JOB_STATUS_PAUSED);
    EXPECT_EQ(job.Position, 1u);
    EXPECT_TRUE(SetJob(printer, id, JOB_CONTROL_CANCEL));
    EXPECT_EQ(outputOf("lpstat -o"), "");
    EXPECT_FALSE(GetJob(printer, id, job));
    ClosePrinter(printer);
}

TEST_F(PrintService, ADocumentThatLostAPartHasFailedByAllItsNumbers) {
    HANDLE printer = 0;
    ASSERT_TRUE(OpenPrinter("office", &printer));
    // ~0u stands for a job that is not found and is equal to no status the tests wait for.
    const auto statusOf = [&](std::int32_t job) {
        JOB_INFO_1 info;
        return GetJob(printer, static_cast<std::uint32_t>(job), info) ? info.Status : ~0u;
    };
    File document = createNamelessFile();
    document.write("%PDF-1.5", 8);
    ServiceJob first("office", "Parts", {});
    ASSERT_TRUE(first.send(document, "application/pdf", 1)) << log();
    EXPECT_EQ(device.receive(), "%PDF-1.5");
    // The number of the first job makes both of them one document, and so the failure of one shows
    // under the numbers of both.
    ServiceJob second("office", "Parts", {}, first.id());
    // The service gives up a job that is released before it has its document.
    const std::string id = std::to_string(second.id());
    outputOf("lp -i " + id + " -H hold; lp -i " + id + " -H resume");
    for (const std::int32_t job : {first.id(), second.id()})
        EXPECT_TRUE(waitFor([&] { return statusOf(job) == JOB_STATUS_ERROR; })) << log();
    // Sent again, it is not lost.
    ASSERT_TRUE(second.send(document, "application/pdf", 1)) << log();
    EXPECT_NE(statusOf(first.id()), JOB_STATUS_ERROR) << log();
    EXPECT_EQ(device.receive(), "%PDF-1.5");
    ClosePrinter(printer);
}

TEST_F(PrintService, CopiesOfSeveralPapersComeAsSets) {
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    ASSERT_GT(StartDoc(dc, {"Sets", nullptr, nullptr}), 0) << log();
    for (const std::int16_t paper : {DMPAPER_A4, DMPAPER_A3}) {
        DEVMODE settings;
        settings.dmFields = DM_PAPERSIZE | DM_COPIES | DM_COLLATE;
        settings.dmPaperSize = paper;
        settings.dmCopies = 2;
        settings.dmCollate = 1;
        EXPECT_EQ(ResetDC(dc, &settings), dc);
        EXPECT_GT(StartPage(dc), 0);
        EXPECT_GT(EndPage(dc), 0);
    }
    EXPECT_GT(EndDoc(dc), 0);
    DeleteDC(dc);
    std::string widths;
    // Two papers in two collated copies are four jobs: A4, A3, A4, A3. Leaving the copies to each
    // job would bring both A4 sheets first.
    for (int part = 0; part < 4; ++part) {
        std::ofstream(folder + "/printed") << device.receive();
        widths +=
            outputOf("pdfinfo " + folder + "/printed | awk '/^Page size/{printf \"%d \", $3}'");
    }
    EXPECT_EQ(widths, "595 841 595 841 ");
}

TEST_F(PrintService, AnAbandonedDocumentTakesItsWaitingPartsBack) {
    ASSERT_EQ(std::system("cupsdisable office"), 0);
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    ASSERT_GT(StartDoc(dc, {"Mixed", nullptr, nullptr}), 0) << log();
    addPages(dc, {DMPAPER_A4, DMPAPER_A3});
    // Makes sure that parts are waiting, as otherwise the empty list after AbortDoc would prove
    // nothing.
    EXPECT_NE(outputOf("lpstat -o"), "");
    EXPECT_GT(AbortDoc(dc), 0);
    EXPECT_EQ(outputOf("lpstat -o"), "");
    DeleteDC(dc);
}

// Who gives up several parts waits for it once.
TEST_F(PrintService, AnAbandonedDocumentIsSoonLeftToAServiceThatHangs) {
    ASSERT_EQ(std::system("cupsdisable office"), 0);
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    ASSERT_GT(StartDoc(dc, {"Mixed", nullptr, nullptr}), 0) << log();
    // Four changes of paper make four jobs to take back. Waiting for the service once for each of
    // them would exceed the time allowed.
    addPages(dc, {DMPAPER_A4, DMPAPER_A3, DMPAPER_A4, DMPAPER_A3});
    service.hang();
    const auto start = std::chrono::steady_clock::now();
    EXPECT_GT(AbortDoc(dc), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(6));
    DeleteDC(dc);
}

TEST_F(PrintService, AFurtherCopyThatFailsOnItsWayIsTakenBack) {
    ASSERT_EQ(std::system("cupsdisable office"), 0);
    {
        ServiceJob job("office", "Copies", {});
        File document = createNamelessFile();
        document.write("%PDF-1.5", 8);
        ASSERT_TRUE(job.send(document, "application/pdf", 1)) << log();
        document.close();
        // Sending again makes a further job, which cannot be completed because the file is closed.
        // It is taken back by the end of the block, before the list is read, while the first and
        // complete one stays.
        EXPECT_FALSE(job.send(document, "application/pdf", 1));
    }
    EXPECT_EQ(outputOf("lpstat -o | wc -l"), "1\n");
}

TEST_F(PrintService, WhatFailedWhileItWasAwayIsNotPrintedLater) {
    ASSERT_EQ(std::system("cupsdisable office"), 0);
    const HDC dc = CreateDC("WINSPOOL", nullptr, nullptr, nullptr);
    ASSERT_GT(StartDoc(dc, {"Lost", nullptr, nullptr}), 0) << log();
    addPages(dc, {DMPAPER_A4, DMPAPER_A3});
    service.stop();
    ::cupsSetServer(service.socket().c_str());
    // The A4 part is already waiting in the service and cannot be taken back while that is away,
    // so it has to be remembered.
    EXPECT_EQ(EndDoc(dc), SP_ERROR);
    ASSERT_TRUE(service.start()) << log();
    // Still there after the start, and lpstat is another program, so its question does not clear
    // away what this process owes.
    EXPECT_NE(outputOf("lpstat -o"), "");
    // The next document is the first contact of this process with the service, and the parts left
    // over are taken back with it.
    EXPECT_GT(StartDoc(dc, {"Again", nullptr, nullptr}), 0) << log();
    EXPECT_GT(AbortDoc(dc), 0);
    EXPECT_EQ(outputOf("lpstat -o"), "");
    DeleteDC(dc);
}

TEST_F(PrintService, APrinterIsThereAsSoonAsItIsSetUp) {
    // A name that is not in the remembered list is asked for anew only when the last answer has
    // some age. Right after the set-up the new queue would not be found yet.
    std::this_thread::sleep_for(std::chrono::milliseconds(1100));  // since it was last asked
    ASSERT_EQ(std::system("lpadmin -p new -v socket://127.0.0.1:9 -E"), 0) << log();
    HANDLE printer = 0;
    EXPECT_TRUE(OpenPrinter("new", &printer));
    ClosePrinter(printer);
}

TEST_F(PrintService, JobsBelongToTheirQueue) {
    HANDLE printer = 0, other = 0;
    ASSERT_TRUE(OpenPrinter("office", &printer));
    ASSERT_TRUE(OpenPrinter("store", &other));
    const std::uint32_t id = StartDocPrinter(printer, "raw", "RAW");
    JOB_INFO_1 job;
    EXPECT_TRUE(GetJob(printer, id, job));
    EXPECT_FALSE(GetJob(other, id, job));
    // The number exists, but in the other queue. Being refused here keeps a handle from steering
    // jobs that are not its own.
    EXPECT_FALSE(SetJob(other, id, JOB_CONTROL_CANCEL));
    ClosePrinter(printer);
    ClosePrinter(other);
}

TEST_F(PrintService, RawBytesArriveUnchanged) {
    std::string bytes;
    // 7 and 256 have no common factor, so each 256 bytes in a row hold every value once, among
    // them zeros and line ends, which must not be changed on the way.
    for (int i = 0; i < 100000; ++i) bytes += static_cast<char>(i * 7);
    HANDLE printer = 0;
    ASSERT_TRUE(OpenPrinter("office", &printer));
    ASSERT_GT(StartDocPrinter(printer, "raw", "RAW"), 0u);
    std::uint32_t written = 0;
    EXPECT_TRUE(
        WritePrinter(printer, bytes.data(), static_cast<std::uint32_t>(bytes.size()), &written));
    EXPECT_EQ(written, bytes.size());
    EXPECT_TRUE(EndDocPrinter(printer));
    ClosePrinter(printer);
    EXPECT_TRUE(device.receive() == bytes) << log();
}

}  // namespace
}  // namespace platform::inline oxlayer
