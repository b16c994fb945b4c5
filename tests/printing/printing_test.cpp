/*
 * Prints through a CUPS service that the fixture starts for itself, and judges what arrives at the
 * printer's end. Jobs are made with the C interface or by whole programs, go through a queue and
 * its driver, and are read back with service.device.receive(). That data is then searched for
 * options or turned into pictures with Ghostscript and ImageMagick, to measure ink or read
 * barcodes. Queues have to be known before a job names them, and a document is ended before its
 * data is awaited in the same thread. Without cupsd the tests are skipped.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "engine/api/print_jobs.h"
#include "engine/barcode/test_symbol_picture.h"
#include "include/oxrapi101.h"
#include "platform/gdi.h"
#include "platform/print.h"
#include "tests/printing/two_trays.h"
#include "tests/support/form_writer.h"
#include "tests/support/print_service.h"

namespace ox::test {
namespace {

// Owns the service and its folder, where the forms and all results are kept. Besides the queues
// added below there is "office", which has the driver with two trays.
class PrintQueue : public testing::Test {
  protected:
    PrintQueue() { ::setenv("OXELREPORT_SETTINGS", path("settings.ini").c_str(), 1); }
    ~PrintQueue() override { ::unsetenv("OXELREPORT_SETTINGS"); }

    // This is not done in the constructor because skipping and ASSERT return from the function
    // they stand in, which a constructor does not allow.
    void SetUp() override {
        if (!PrintService::isInstalled()) GTEST_SKIP() << "cupsd is not installed";
        // These queues are registered before the service starts; addListener adds its own to the
        // running service.
        service.addQueue("grey", greyPrinter());
        service.addQueue("inkjet", inkjetPrinter());
        service.addQueue("label", labelPrinter());
        service.addQueue("thrifty", thriftyPrinter());
        ASSERT_TRUE(service.start()) << service.log();
        FormWriter form;
        FormPage& page = form.addPage("order");
        page.header.page.paperKind = 3;
        page.header.page.orientation = 2;
        page.header.page.paperWidth = 23811;  // A3 across
        page.header.page.paperHeight = 16838;
        const int font = form.addFont("ＭＳ 明朝");
        // In points the text begins at 1050, 750 on a sheet of 1191 by 842, so near the lower
        // right corner that a wrongly turned page is noticed.
        page.text(21000, 15000, 2000, 400, font, 105, "右下");
        form.save(path("order.oxf"));
    }

    std::string path(const char* name) const { return service.folder() + "/" + name; }
    // What the printer gets of a blank page.
    std::string printedWith(const char* queue, const char* settings) const {
        const std::int32_t job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
        EXPECT_EQ(oxSetDevMode(job, 1, queue, settings), 0);
        EXPECT_EQ(oxStartDoc(job, "Blank", ""), 0);
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
        return service.device.receive();
    }
    // Another queue, which prints the options that its driver hears.
    void addListener(const std::string& name, const std::string& driver) const {
        // CUPS hands a filter the options as its fifth argument. The script reads the document to
        // its end without using it and prints the options instead. The blank after them lets a
        // search for "PageSize=A4 " match the last option as well.
        std::ofstream(path("options")) << "#!/bin/sh\ncat >/dev/null\necho \"$5 \"\n";
        ::chmod(path("options").c_str(), 0755);
        // The added line makes the script the filter of the driver, so it runs in place of a real
        // conversion.
        std::ofstream(path("listener.ppd"))
            << driver << "*cupsFilter: \"application/vnd.cups-pdf 0 " << path("options") << "\"\n";
        // The queue sends to the device of the fixture. It neither waits for the other end to
        // close nor asks it for its state by SNMP.
        outputOf("lpadmin -p " + name +
                 " -E -v 'socket://127.0.0.1:" + std::to_string(service.device.port) +
                 "/?waiteof=false&snmp=false' -P " + path("listener.ppd") + " 2>&1");
    }

    PrintService service{kTwoTrays};
};

// Puts code and name together with a blank after each, as in "9A4 8A3 ", so that a whole list, its
// order included, is compared at once.
std::string namesOf(const std::vector<platform::PrinterChoice>& choices) {
    std::string names;
    for (const platform::PrinterChoice& choice : choices)
        names += std::to_string(choice.code) + choice.name + " ";
    return names;
}

constexpr const char* kPrograms[] = {
    C_PROGRAM,
#ifdef JAVA_PROGRAM
    JAVA_PROGRAM,
#endif
};

// The programs have to print exactly these lines in this order. After the first document they
// pause the queue, start a second one, cancel it and look at it again.
constexpr char kResults[] =
    "unknown printer -10\n"
    "no settings -2\n"
    "settings 0\n"
    "form 0\n"
    "start 0\n"
    "draw 0\n"
    "page 0\n"
    "end 0\n"
    "close 0\n"
    "pause 0\n"
    "second end 0\n"
    "paused 1\n"
    "cancel 0\n"
    "cancelled -92\n"
    "cancel again -93\n"
    "no such job -92\n";

// The service knows it a moment after the printer has everything.
bool isCompleted(int job) {
    return test::waitFor([&] {
        // The blank after the number keeps job 1 from being found in "office-12".
        return outputOf("lpstat -W completed -o").find("office-" + std::to_string(job) + " ") !=
               std::string::npos;
    });
}

TEST_F(PrintQueue, ProgramsPrintAnA3FormFromTheSecondTray) {
    int lastJob = 0;
    for (const std::string program : kPrograms) {
        SCOPED_TRACE(program);
        std::string results;
        // The program runs beside the test, because the device has to take the data while the
        // program goes on. results may be read after join and not before.
        std::thread running(
            [&] { results = outputOf(program + " " + path("order.oxf") + " office 2>&1"); });
        const std::string printed = service.device.receive();
        running.join();
        EXPECT_EQ(results, kResults) << service.log();

        std::ofstream(path("printed.ps")) << printed;
        // PostScript counts the trays from 0, so 1 is the second.
        EXPECT_NE(printed.find("MediaPosition 1"), std::string::npos);
        EXPECT_NE(printed.find("NumCopies 2"), std::string::npos);
        // At 72 dots per inch a pixel is a point, and upright A3 is 842 by 1191 pixels.
        outputOf("gs -q -dNOPAUSE -dBATCH -r72 -sDEVICE=pnggray -sOutputFile=" + path("page.png") +
                 " " + path("printed.ps") + " 2>&1");
        // The sheet is upright in the printer; the text in the corner of the form lies on it.
        int width = 0, height = 0, left = 0, top = 0;
        // The first command gives the size of the page, the second how far the ink is from the
        // left and upper edges once the paper around it is cut off.
        const std::string ink =
            outputOf("identify -format '%w %h ' " + path("page.png") + "; convert " +
                     path("page.png") + " -fuzz 20% -trim -format '%X %Y' info:");
        EXPECT_EQ(std::sscanf(ink.c_str(), "%d %d %d %d", &width, &height, &left, &top), 4) << ink;
        EXPECT_EQ(width, 842);
        EXPECT_EQ(height, 1191);
        // The turn brings a point x, y of the form to 842 - y, x on the sheet. The text at 1050,
        // 750 is then near 92, 1050, in the lower left corner.
        EXPECT_LT(left, 150);
        EXPECT_GT(top, 1000);
        // Each program makes two jobs, one printed and one cancelled, and both must end up among
        // the completed ones.
        lastJob += 2;
    }
    for (; lastJob > 0; --lastJob) EXPECT_TRUE(isCompleted(lastJob)) << service.log();
    EXPECT_EQ(outputOf("lpstat -o"), "");
}

#ifdef PYTHON_PROGRAM
TEST_F(PrintQueue, AScriptMakesAndPrintsAnInvoice) {
    std::string results;
    // As above, the script needs its own thread while the device takes the document.
    std::thread running([&] {
        results = outputOf(PYTHON_PROGRAM " samples/forms/invoice.oxf samples/data/invoices.csv " +
                           service.folder() + " office 2>&1");
    });
    const std::string printed = service.device.receive();
    running.join();
    EXPECT_EQ(results, "") << service.log();
    EXPECT_EQ(printed.substr(0, 4), "%!PS");
    EXPECT_TRUE(isCompleted(1));

    const std::string invoice = path("INV-2026-0412");
    EXPECT_NE(outputOf("pdftotext -layout " + invoice + ".pdf - 2>&1").find("609,496"),
              std::string::npos);
    EXPECT_EQ(outputOf("identify -format '%m %wx%h' " + invoice + ".png"), "PNG 1587x2244");
    // Stays 0 if the file is missing or too short, and the comparison then fails.
    std::int32_t kind = 0;
    std::ifstream(invoice + ".rdf").read(reinterpret_cast<char*>(&kind), sizeof kind);
    EXPECT_EQ(kind, 31238);
}
#endif

// A pale box with a gradient beside it, which needs the page as a picture.
TEST_F(PrintQueue, APrinterWithoutColoursMakesGreys) {
    FormWriter form;
    FormPage& page = form.addPage("pale");
    // Without margins the places of the boxes are those on the paper: 1440 twips are 72 points.
    // The first box goes from x 72 to 288 with its middle at 180, the second from 288 to 504 with
    // its middle at 396.
    page.header.page.marginLeft = page.header.page.marginTop = 0;
    Box2Record* box = &page.box(1440, 1440, 4320, 2880);
    box->fpat = 1;
    box->fc = 0xF0E0E0;
    box = &page.box(5760, 1440, 4320, 2880);
    box->fpat = 101;
    box->attributes.gradColor1 = box->attributes.gradColor2 = 0xF0E0E0;
    form.save(path("pale.oxf"));
    const std::int32_t job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
    EXPECT_EQ(oxSetDevMode(job, 1, "grey", "1,9"), 0);
    EXPECT_EQ(oxSetForm(job, path("pale.oxf").c_str(), 1, "", 100, 0, 0), 0);
    EXPECT_EQ(oxStartDoc(job, "Pale", ""), 0);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
    std::ofstream(path("printed.ps")) << service.device.receive();
    // Brightness is in percent. The colour 0xF0E0E0 is about 88 as a grey, so the limits keep out
    // both white paper, which is 100, and a box that came out dark.
    for (const char* middle : {"180,150", "396,150"}) {  // at 72 dpi
        const std::string light = outputOf(
            "gs -q -dNOPAUSE -dBATCH -r72 -sDEVICE=pnggray -sOutputFile=- " + path("printed.ps") +
            " | convert - -format '%[fx:int(100*p{" + middle + "})]' info:");
        EXPECT_GT(std::atoi(light.c_str()), 80) << middle << ' ' << light;
        EXPECT_LT(std::atoi(light.c_str()), 98) << middle << ' ' << light;
    }
}

TEST_F(PrintQueue, CopiesOfMetafilesShareNoSheet) {
    const std::int32_t pages =
        oxCreate(OX_KIND_METAFILES, 0, 0, 0, 21000, 29700, path("pages").c_str());
    EXPECT_EQ(oxStartDoc(pages, "Pages", ""), 0);
    EXPECT_EQ(oxEndPage(pages), 0);
    EXPECT_EQ(oxEndDoc(pages), 0);
    EXPECT_EQ(oxClose(pages), 0);
    const std::int32_t job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
    // The tenth field asks for both sides. It is stored for the printer and not for the job, since
    // oxPrintCMF gets no job to take it from.
    EXPECT_EQ(oxSetDevMode(job, 0, "office", ",,,,,1,,,,2"), 0);  // both sides from now on
    EXPECT_EQ(oxClose(job), 0);
    std::int32_t failed = 0;
    EXPECT_EQ(oxPrintCMF(100, 0, 0, 2, "office", "Pages", path("pages").c_str(), &failed), 0);
    // One page in two copies makes four sides, as each copy is followed by an empty back. Two
    // sides would mean that the second copy lies on the back of the first.
    EXPECT_EQ(sidesOf(service.device.receive()), 4);
}

TEST_F(PrintQueue, AQueueSetToGreyPrintsTheColoursThatWereAskedFor) {
    // The ninth field asks for colour. The queue itself is set to grey, so 18 is what it gives
    // unasked and 19 shows that the request has won.
    for (const auto& [settings, space] : {std::pair{"1,9", 18}, {"1,9,,,,,,,2", 19}}) {
        const std::string raster = printedWith("thrifty", settings);
        constexpr std::size_t kColourSpace = 404;  // in the head of the first page
        // The size has to be checked first, since reading beyond the end of the string is
        // undefined.
        ASSERT_GT(raster.size(), kColourSpace) << service.log();
        EXPECT_EQ(raster[kColourSpace], space) << settings;
    }
}

// The printer behind a driverless queue hears only what the service has put into the words of the
// driver that it made for it.
TEST_F(PrintQueue, ADriverlessPrinterHearsOfTrayAndPaper) {
    // The two trays and the papers A4 and A3 of the office driver serve here as well.
    addListener("driverless", kTwoTrays);
    // A2 and B5 are not among its papers, and own sizes may lie across in it.
    for (const auto& [settings, options] :
         {std::pair{",8,,,,,2", "PageSize=A3 InputSlot=Tray2 print-scaling=none"},
          {",256,2970,4200,,,2", "PageSize=A3 InputSlot=Tray2 print-scaling=none"},
          {",256,2970,4200", "PageSize=A3 print-scaling=none"},
          {",66,,,,,1", "PageSize=A4 InputSlot=Tray1 print-scaling=auto-fit"},
          {",13", "PageSize=A4 print-scaling=none"}}) {
        const std::string heard = printedWith("driverless", settings);
        std::istringstream wanted(options);
        for (std::string option; wanted >> option;)
            EXPECT_NE(heard.find(option + ' '), std::string::npos) << option << " in " << heard;
    }
}

// Settings keep the numbers of trays. Office machines have those that are fed by hand before their
// cassettes or among them.
TEST_F(PrintQueue, CassettesAreCountedWhereverTraysByHandStand) {
    // The slots take the place of everything from the first tray to the end of that group in the
    // driver. Both marks have to be in kTwoTrays: replace throws if the first is not found.
    std::string driver = kTwoTrays, slots;
    for (const char* tray : {"Default", "Auto", "ManualFeed", "Bypass", "Tray1", "Tray2", "Tray3",
                             "Tray4", "MF1", "Deck"})
        slots += "*InputSlot " + std::string(tray) + ": \"\"\n";
    const std::size_t first = driver.find("*InputSlot Tray1");
    driver.replace(first, driver.find("*CloseUI: *InputSlot") - first, slots);
    addListener("machine", driver);
    const auto choices = platform::printerChoices("machine");
    ASSERT_TRUE(choices) << service.log();
    // Default and Auto share one entry. The trays fed by hand get 4, 512 and 513 in their order;
    // the first two cassettes get 1 and 2. The others get 255 plus their place among all slots
    // counted from 0: Tray3 is at 6, which makes 261, and Deck at 9, which makes 264.
    EXPECT_EQ(namesOf(choices->trays),
              "7自動選択 4手差し 512手差し 2 1トレイ 1 2トレイ 2 261トレイ 3 262トレイ 4 "
              "513手差し 3 264deck ");
    // 263 is the place of its tray among all.
    for (const auto& [number, slot] : {std::pair{"1", "Tray1"},
                                       {"4", "ManualFeed"},
                                       {"261", "Tray3"},
                                       {"262", "Tray4"},
                                       {"263", "MF1"},
                                       {"264", "Deck"},
                                       {"512", "Bypass"}}) {
        // Five commas after the paper lead to the seventh field, the tray.
        const std::string heard = printedWith("machine", (",9,,,,," + std::string(number)).c_str());
        EXPECT_THAT(heard, testing::HasSubstr("InputSlot=" + std::string(slot) + ' ')) << number;
    }
}

// With dots this large a bar that is one of them too wide cannot be read any more.
TEST_F(PrintQueue, BarcodesOnLabelsAreRead) {
    // The 8 entries fix the rows of the page: both 29700 / 8 and the 2x8 of the tiles below have
    // to change with them. Twelve digits are given for an EAN-13 and thirteen read, because the
    // last is the check digit: 24 + 3 * 34 = 126, and 4 are missing to 130. Code128 gets the
    // numbers of its symbols, 103 to start in set A and 33 to 35 for ABC.
    const struct {
        std::int32_t kind;
        const char* widths;
        const char* data;
        const char* read;
    } symbols[] = {
        {OX_BARCODE_JAN13, "25,50,75,100,25,50,75,100", "490123456789",
         "EAN-13 \"4901234567894\"\n"},
        {OX_BARCODE_JAN13, "26,52,78,104,26,52,78,104", "490123456789",
         "EAN-13 \"4901234567894\"\n"},
        {OX_BARCODE_CODE39, "25,63,0,0,25,63", "AB12", "Code39 \"AB12\"\n"},
        {OX_BARCODE_NW7, "25,63,0,0,25,63", "A12345A", "Codabar \"12345\"\n"},
        {OX_BARCODE_ITF, "25,63,0,0,25,63", "12345678", "ITF \"12345678\"\n"},
        {OX_BARCODE_CODE128, "25,50,75,100,25,50,75,100", "103,33,34,35", "Code128 \"ABC\"\n"},
        {OX_BARCODE_QR, "1,0,8", "A 12345", "QRCode \"A 12345\"\n"},
        {OX_BARCODE_PDF417, "", "A 12345", "PDF417 \"A 12345\"\n"},
    };
    // The printer's own resolution, then one that was chosen.
    for (const auto& [settings, dpi] :
         {std::pair{"1,9", "203"}, {"1,9,,,,,,180", "180"}, {"1,9,,,,,,300", "300"}}) {
        const std::int32_t job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
        EXPECT_EQ(oxSetDevMode(job, 1, "label", settings), 0);
        EXPECT_EQ(oxStartDoc(job, "Labels", ""), 0);
        std::string expected;
        std::int32_t y = 400;
        for (const auto& symbol : symbols) {
            // The left column has the symbol at angle 0, the right one at angle 1, 105 mm further
            // on.
            for (const std::int32_t angle : {0, 1}) {
                char text[100];
                // The check symbol is asked for where the data are bare symbol numbers.
                const std::int32_t check = symbol.kind == OX_BARCODE_CODE128;
                EXPECT_GE(oxDrawBarcode(job, 1000 + 10500 * angle, y, 1000, symbol.widths, 0,
                                        symbol.kind, check, angle, symbol.data, text),
                          0);
                // Tiles are cut row by row and from left to right, the same order as here, and two
                // digits in their names keep them sorted.
                expected += symbol.read;
            }
            y += 29700 / 8;
        }
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
        std::ofstream(path("printed.ps")) << service.device.receive();
        outputOf("cd " + service.folder() +
                 " && gs -q -dNOPAUSE -dBATCH -sDEVICE=pngmono -sOutputFile=page.png -r" + dpi +
                 " printed.ps && convert page.png -crop 2x8@ +repage label-%02d.png");
        EXPECT_EQ(SymbolPicture::symbolsIn(
                      service.folder(), "-noscale -1 label-*.png | sed 's/^label-[0-9]*.png //'"),
                  expected)
            << dpi;
    }
}

TEST_F(PrintQueue, TheNumberOfTheRunningJobIsTold) {
    FormWriter form;
    form.addPage("A4");
    form.save(path("a4.oxf"));
    const std::int32_t job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
    std::string jobs;
    for (const char* name : {"a4.oxf", "order.oxf"}) {
        EXPECT_EQ(oxSetForm(job, path(name).c_str(), 1, "", 100, 0, 0), 0);
        // The document starts once, in the pass where no number has been noted yet.
        EXPECT_EQ(jobs.empty() ? oxStartDoc(job, "Mixed", "") : 0, 0);
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        jobs += std::to_string(oxGetLong(job, OX_GET_PRINT_JOB));
        EXPECT_EQ(oxEndPage(job), 0);
    }
    EXPECT_EQ(oxEndDoc(job), 0);
    // The first page is in job 1. The second form needs another paper, for which a new job 2 is
    // begun, and that number is still told after the end.
    EXPECT_EQ(jobs + std::to_string(oxGetLong(job, OX_GET_PRINT_JOB)), "122");
    oxClose(job);
}

TEST_F(PrintQueue, TheNewestDocumentOfANameIsFound) {
    // A stopped queue keeps its jobs, so all four are still there to be looked up.
    outputOf("cupsdisable office");
    for (const char* const name : {"A", "B", "B", "A"}) {
        std::ofstream(path("text")) << name;
        // The pause gives each job a different second. They get the numbers 1 to 4, so the newest
        // A is 4 and the newest B is 3.
        outputOf("sleep 1.1; lp -d office -t " + std::string(name) + " " + path("text"));
    }
    EXPECT_EQ(findJobId("office", "A"), 4);
    EXPECT_EQ(findJobId("office", "B"), 3);
    // Names are compared with their case, and an empty one finds nothing.
    for (const char* const none : {"a", ""}) EXPECT_EQ(findJobId("office", none), -1);
    EXPECT_EQ(findJobId("nobody", "A"), -1);

    char info[200], all[1000], printers[200];
    EXPECT_EQ(oxGetJobInfo("office", 3, sizeof info, info), 0);
    EXPECT_THAT(info, testing::StartsWith("office,"));
    EXPECT_THAT(info, testing::HasSubstr(",B,text/plain,,0,50,3,0,0,"));
    EXPECT_EQ(oxGetAllJobInfo("office", sizeof all, all), 0);
    // The list has the same text for a job as the single question, with the number before it and a
    // line end after it.
    EXPECT_THAT(all, testing::HasSubstr("\n3," + std::string(info) + "\r\n4,office,"));
    EXPECT_EQ(oxGetPrinterName(sizeof printers, printers), 0);
    EXPECT_THAT(printers, testing::StartsWith("grey,inkjet,label,office,thrifty,"));
}

TEST_F(PrintQueue, AStoppedServiceIsTold) {
    const std::int32_t job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
    // This has to happen while the service runs, so that the printer is known and the start below
    // is what fails.
    EXPECT_EQ(oxSetDevMode(job, 1, "office", ",8"), 0);
    // With no buffer the size that is needed comes back: an empty list takes 1 for the closing
    // null. After the stop the same call is an error and not an empty list.
    EXPECT_EQ(oxGetAllJobInfo("office", 0, nullptr), 1);
    service.stop();
    ::cupsSetServer(service.socket().c_str());
    EXPECT_EQ(oxStartDoc(job, "Lost", ""), OX_ERR_START_DOC);
    EXPECT_NE(oxGetOpenError(), 0);
    EXPECT_EQ(oxGetAllJobInfo("office", 0, nullptr), OX_ERR_NO_PRINT_JOB);
    EXPECT_EQ(oxGetJobStatus("office", 1), OX_ERR_NO_PRINT_JOB);
    EXPECT_EQ(oxSetJobStatus("office", 1, 3), OX_ERR_JOB_COMMAND);
    oxClose(job);

    // Nor does a printer that nobody named become a file.
    ::cupsSetServer(path("away.sock").c_str());
    const std::int32_t other = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
    EXPECT_EQ(oxSetDevMode(other, 1, "", "1,9"), OX_ERR_NO_PRINTER);
    EXPECT_EQ(oxStartDoc(other, "Lost", ""), OX_ERR_NO_PRINTER);
    oxClose(other);
    ::cupsSetServer(nullptr);
}

TEST_F(PrintQueue, PrintersTellWhatTheyOffer) {
    const auto choices = platform::printerChoices("office");
    ASSERT_TRUE(choices);
    // The papers come in the order of the driver and the trays after them.
    EXPECT_EQ(namesOf(choices->papers) + namesOf(choices->trays), "9A4 8A3 1トレイ 1 2トレイ 2 ");
    EXPECT_TRUE(choices->colour);
    EXPECT_TRUE(choices->duplex);
    EXPECT_GT(choices->copies, 1);
}

// As inkjets have it, which hold the sheet there. Forms keep their place all the same.
TEST_F(PrintQueue, AnEdgeThatIsOnlyWideBelowCountsAsNarrow) {
    const platform::HDC dc = platform::CreateDC("WINSPOOL", "inkjet", nullptr, nullptr);
    // 12 points are a sixth of an inch, which is 50 dots at 300 to the inch.
    EXPECT_EQ(platform::GetDeviceCaps(dc, platform::PHYSICALOFFSETX), 50);  // 12 points
    platform::DeleteDC(dc);
}

}  // namespace
}  // namespace ox::test
