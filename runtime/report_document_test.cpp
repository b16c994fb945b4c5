// Report documents, from the calls that make them to pages that look the same.
#include <fstream>
#include <functional>
#include <random>

#include "engine/form/units.h"
#include "engine/job/job_context.h"
#include "engine/job/job_table.h"
#include "engine/recording/field_items.h"
#include "engine/recording/metafile_document.h"
#include "engine/recording/player.h"
#include "engine/recording/record_file.h"
#include "engine/recording/recorded_job.h"
#include "engine/recording/recorder.h"
#include "engine/text/test_page.h"
#include "platform/kernel.h"
#include "platform/print.h"
#include "runtime/test_job.h"
#include "tests/support/print_service.h"
#include "tests/support/rendered_page.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;
using test::sjis;

using Bytes = std::vector<std::uint8_t>;

// Output kinds handed to Player directly. PNG pages can be compared byte by byte, and XPS is used
// where the print mode of the played job matters.
constexpr std::int32_t kPng = 12, kXps = 13;

// Fixture whose constructor writes two forms, two pictures and a file of external characters into
// the test's own folder. A test calls open(), draws through the handle in job, ends the document
// and takes its bytes with document() before it closes the job, because the bytes are fetched
// through that handle. Tests close with std::exchange(job, 0), so that the fixture keeps no handle
// that has already been closed. The pattern behind many of them is to draw the same calls once on
// a PNG job and once on a report job, then to play the recording and compare the two.
class ReportDocuments : public test::JobTest {
  protected:
    ReportDocuments() {
        FormWriter form;
        const int font = form.addFont("ＭＳ 明朝");
        FormPage& page = form.addPage();
        page.box(600, 600, 9000, 900);
        page.text(700, 700, 4000, 500, font, 160, "見積書").bold = 1;
        // Two private use characters, which have a shape only through user.dat. Code page 932 maps
        // F040 to U+E000 and F041 to U+E001, so this text uses both entries of that file, the
        // second one first.
        page.text(5000, 700, 3000, 500, font, 160, "\uE001\uE000");
        page.data(700, 1800, 3000, 400, font, 105, "price", "##,##0");
        page.data(4000, 1800, 3000, 400, font, 105, "氏名", "&&&&&&&&&&");
        // A computed field. With the price 1234 that makeCalls() sets, it comes to 3702, and no
        // call sets it directly.
        page.data(7000, 1800, 3000, 400, font, 105, "total", "##,##0", "price*3");
        page.grid(700, 2400, 6000, 1200, font, 100,
                  "items\t2\t3\t@@@@@\t3000\t0\t0\t0\t#,##0\t3000\t0\t0\t0\t1\t1\t1\t0");
        page.big(700, 4000, 3000, 800, 11, false,
                 "code\t1\t0\t900\t-1\t0\t0\t0\t0\t0\t0\t0\t0\t1\t");
        // This picture field names no file and is filled by calls, while the logo below carries
        // its file name in the form itself. Together they cover both ways for a picture to get
        // into a document.
        page.big(4500, 4000, 1500, 1500, 12, false, "photo\t2\t0\t");
        page.big(6500, 4000, 1500, 1500, 12, true, "logo\t2\t0\tlogo.bmp");
        form.save(path("form.oxf"));

        FormWriter list(901);
        for (const char* key : {"head", "line"}) {
            FormPage& section = list.addPage(key);
            section.header.labelHeight = 2000;
            // The box starts at 0 in the section "head" and at 700 in "line", so a page that was
            // drawn with the wrong section looks different.
            section.box(0, key[0] == 'h' ? 0 : 700, 5000, 900);
            section.data(0, 0, 3000, 400, list.addFont("ＭＳ ゴシック"), 105, "name", "&&&&&&&&");
        }
        list.save(path("list.oxf"));

        savePicture("logo.bmp", 0x2040C0);
        savePicture("photo.bmp", 0x20C040);
        std::ofstream(path("user.dat"), std::ios::binary) << externalCharFile({0xF040, 0xF041});
    }

    void savePicture(const std::string& name, std::uint32_t colour) const {
        Bytes bits(std::size_t{16} * 3 * 16);
        // The lowest byte of the colour comes first: 0x20C040 gives 40 C0 20 for each pixel, which
        // is the blue, green, red order of a bitmap. A row is 16 * 3 = 48 bytes, a multiple of
        // four, so it needs no padding.
        for (std::size_t i = 0; i < bits.size(); ++i)
            bits[i] = static_cast<std::uint8_t>(colour >> i % 3 * 8);
        const Bytes bmp = encodeBmp({16, 16, bits});
        std::ofstream(path(name), std::ios::binary)
            .write(reinterpret_cast<const char*>(bmp.data()), std::ssize(bmp));
    }

    // Puts the new handle into job, which the other helpers use. A failed ASSERT leaves this
    // function but not the test that called it. An earlier job has to be closed first, because its
    // handle is overwritten here.
    void open(std::int32_t kind, const std::string& output = "") {
        job = oxCreate(kind, 0, 0, 0, 0, 0, output.c_str());
        ASSERT_GT(job, 0) << oxGetOpenError();
    }

    Bytes document() const {
        // A negative size is an error code. Without the lower bound of 0 it would turn into a huge
        // unsigned length.
        Bytes bytes(static_cast<std::size_t>(std::max(oxGetLong(job, OX_GET_DOCUMENT_SIZE), 0)));
        EXPECT_EQ(oxGetDocument(job, reinterpret_cast<char*>(bytes.data())), 0);
        return bytes;
    }

    // Every kind of call at least once. The second page draws with what the first one has set.
    void makeCalls(const std::function<void()>& pageEnded) {
        // Accepts positive results as well as 0, so only negative codes fail.
        const auto ok = [](std::int32_t result) { EXPECT_GE(result, 0); };
        const Bytes photo = *platform::readFile(path("photo.bmp"));
        const auto size = static_cast<std::int32_t>(photo.size());
        // The strings and the form are set before oxStartDoc, so they belong to the document and
        // not to its first page. In the listing of AnotherReaderFindsEveryCallToTheExactEnd they
        // stand in the first line, ahead of the first page.
        ok(oxSetString(job, OX_TEXT_KEY, "key one"));
        ok(oxSetString(job, OX_TEXT_PICTURE_FOLDER, path("").c_str()));
        ok(oxSetString(job, OX_TEXT_EXTERNAL_CHARS, path("user.dat").c_str()));
        ok(oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 200, 300));
        ok(oxStartDoc(job, "Test", ""));

        ok(oxSetLong(job, OX_LONG_FORE_COLOUR, 0x0000C0));
        ok(oxSetLong(job, OX_LONG_BACK_COLOUR, 0x00FFFF));
        ok(oxSetLong(job, OX_LONG_LINE_WIDTH, 50));
        ok(oxSetLong(job, OX_LONG_FILL, 9));
        ok(oxSetLong(job, OX_LONG_OUTLINE, 1));
        ok(oxSetLong(job, OX_LONG_PICTURE_FIT, 0));
        ok(oxSetFont(job, sjis("ＭＳ ゴシック").c_str(), 200, 1, 1, 80, 0));
        // With this separator "abc;12" fills two cells of row 1.
        // ReadersFillInFieldsAndTotalsFollow relies on it when it expects that row to begin with
        // just "abc".
        ok(oxSetString(job, OX_TEXT_CELL_SEPARATOR, ";"));
        ok(oxSetStringW(job, OX_TEXT_BOOKMARK, u"栞"));
        ok(oxSetFieldText(job, "price", "1234"));
        ok(oxSetFieldTextW(job, u"氏名", u"髙橋 \uE000"));
        ok(oxSetFieldGrid(job, "items", 1, "abc;12"));
        ok(oxSetFieldGridW(job, u"items", 2, u"漢字;7"));
        ok(oxSetFieldLong(job, "price", OX_FIELD_COLOUR, 0xC00000));
        ok(oxSetFieldLong(job, "price", OX_FIELD_LINE_DISTANCE, 30));
        ok(oxSetFieldBarcode(job, "code", "490123456789", nullptr));
        ok(oxSetFieldImage(job, "photo", "photo.bmp"));
        ok(oxDrawForm(job, OX_DRAW_ALL));
        ok(oxDrawLine(job, 1500, 12000, 9000, 12500));
        ok(oxDrawBox(job, 9000, 14000, 6000, 12800, 300, 15));
        ok(oxDrawEllipse(job, 10000, 12800, 13000, 14000));
        ok(oxDrawArc(job, 14000, 12000, 17000, 15000, 17000, 13500, 15500, 12000, 2));
        ok(oxDrawPolygon(job, 1, 0, "1500,15000,3000,13000,4500,15000,3000,16000"));
        ok(oxDrawImage(job, 6000, 15000, 8000, 17000, 0, 2, "photo.bmp"));
        ok(oxDrawImageData(job, 9000, 15000, 12000, 17000, 0, 2, photo.data(), size));
        ok(oxDrawText(job, 1500, 18000, 12000, 19500, 0, 0, 0, 0, 0, 0, 0,
                      sjis("自由な文字 \uE000").c_str()));
        ok(oxDrawTextW(job, 1500, 19500, 12000, 21000, 2, 0, 0, 0, 0, 0, 0, u"髙い文字"));
        ok(oxDrawGraph(job, 2, 1500, 21000, 6000, 4000, "10,20,30", "", "0,40,10,0,,1",
                       "a,255,65280,0,6", "x,0,y,0,z,0"));
        char text[201];
        // Twelve digits go in and thirteen come back in text, the last being the EAN-13 check
        // digit. The digits in odd places add up to 24 and those in even places to 34; 24 + 3 * 34
        // = 126, and 4 are missing to 130, which gives 4901234567894.
        ok(oxDrawBarcode(job, 9000, 21000, 900, "", 0, 1, 0, 0, "490123456789", text));
        EXPECT_STREQ(text, "4901234567894");
        ok(oxDrawBarcodeEx(job, 9000, 23000, 500, "M,2", 0, 11, 0, 0, "ABC", sizeof text, text));
        ok(oxEndPage(job));
        // Runs after oxEndPage and before the next page draws, so a callback that calls document()
        // on a PNG job gets the picture of the page that has just ended.
        pageEnded();

        // The photo now comes from memory instead of a file, and row 3 of the grid joins rows 1
        // and 2. Colours, font, price and the other fields are not set again, so a recording has
        // to carry them over to this page.
        ok(oxSetFieldImageData(job, "photo", size, photo.data()));
        ok(oxSetFieldGrid(job, "items", 3, "x;99"));
        ok(oxDrawForm(job, OX_DRAW_ALL));
        ok(oxDrawEllipse(job, 10000, 12800, 13000, 14000));
        ok(oxDrawText(job, 1500, 18000, 12000, 19500, 0, 0, 0, 0, 0, 0, 0, "abc"));
        ok(oxEndPage(job));
        pageEnded();

        // Replaces form.oxf by a form of named sections. Two different sections are drawn on one
        // page, with the field "name" filled anew for the second.
        ok(oxSetForm(job, path("list.oxf").c_str(), 1, "", 100, 0, 0));
        ok(oxSetSection(job, "head"));
        ok(oxSetFieldText(job, "name", "first"));
        ok(oxDrawSection(job, OX_DRAW_ALL));
        ok(oxSetSection(job, "line"));
        ok(oxSetFieldText(job, "name", "second"));
        ok(oxDrawSection(job, OX_DRAW_ALL));
        ok(oxEndPage(job));
        pageEnded();

        ok(oxSetSection(job, "line"));  // of the form that the page before has set
        ok(oxDrawSection(job, OX_DRAW_ALL));
        ok(oxEndPage(job));
        pageEnded();
        // Ends the document but leaves the job open, so that the caller can still fetch the bytes
        // with document() before oxClose.
        ok(oxEndDoc(job));
    }

    // Records makeCalls() and reads the result back. The bytes are taken while the job is open,
    // and the job is closed before returning, so what callers get depends on no open job. The
    // pointer is null if reading failed.
    std::shared_ptr<const ReportDocument> recorded() {
        open(OX_KIND_REPORT);
        makeCalls([] {});
        ReadError error{};
        auto read = ReportDocument::read(document(), "", error);
        EXPECT_EQ(error, ReadError::kNone);
        EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
        return read;
    }
};

// Plays one page, counted from 1, with a Player of its own, so nothing that another page has set
// can help it. The picture is copied out of the played job before finish() ends that job.
Bytes playedPage(const std::shared_ptr<const ReportDocument>& document, std::int32_t page) {
    Player player(document, {.output = {.kind = kPng}});
    EXPECT_EQ(player.begin(), 0);
    EXPECT_EQ(player.playPage(page), 0) << player.failedCall();
    Bytes picture = player.job().image.imageOutput;
    EXPECT_EQ(player.finish(), 0);
    return picture;
}

// The PNG job supplies the expected picture of each page, and the same calls are then recorded and
// played. Forms, pictures and external characters are deleted in between, so the pages can draw
// them only from the document.
TEST_F(ReportDocuments, EachPageAloneLooksAsItWasDrawn) {
    std::vector<Bytes> drawn;
    open(OX_KIND_PNG);
    makeCalls([&] { drawn.push_back(document()); });
    EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);

    const auto document = recorded();
    ASSERT_TRUE(document);
    EXPECT_EQ(document->key(1), "key one");
    ASSERT_EQ(document->pageCount(), 4);
    // Nothing of this machine is needed any more.
    for (const char* name : {"form.oxf", "list.oxf", "logo.bmp", "photo.bmp", "user.dat"})
        std::filesystem::remove(path(name));
    // From the last page to the first, each with a fresh Player, so a page must bring along
    // everything that earlier pages have set. Page 4 is compared with drawn[3].
    for (std::int32_t page = 4; page >= 1; --page) {
        const Bytes played = playedPage(document, page);
        // Both pictures are kept before they are compared, so they are there to look at when the
        // comparison fails.
        const auto keep = [&](const char* name, const Bytes& picture) {
            test::keepPicture(name + std::to_string(page) + ".png",
                              {reinterpret_cast<const char*>(picture.data()), picture.size()});
        };
        keep("report_drawn", drawn[static_cast<std::size_t>(page) - 1]);
        keep("report_played", played);
        EXPECT_TRUE(played == drawn[static_cast<std::size_t>(page) - 1]) << page;
    }
}

// The top that was set before the start is for the first page alone, and a form begins at the top
// of its page whatever stands above it.
TEST_F(ReportDocuments, FormsAndSectionsStandWhereTheirPageHasThem) {
    // Makes the same two pages on either kind of job and leaves the job open, because the caller
    // still needs document() from the report job. The caller has to close it before the next
    // draw() opens another.
    const auto draw = [&](std::int32_t kind, const std::function<void()>& pageEnded) {
        open(kind);
        oxSetString(job, OX_TEXT_PICTURE_FOLDER, path("").c_str());
        oxSetString(job, OX_TEXT_EXTERNAL_CHARS, path("user.dat").c_str());
        oxSetForm(job, path("list.oxf").c_str(), 1, "", 100, 0, 0);
        oxSetSection(job, "line");
        // The value counts in tenths of a millimetre: 500 is 50 mm, which is why the field of page
        // 1 is expected 5000 hundredths below the margin.
        oxSetLong(job, OX_LONG_TOP, 500);
        oxStartDoc(job, "Test", "");
        for (int page = 0; page < 2; ++page) {
            EXPECT_EQ(oxDrawSection(job, OX_DRAW_ALL), 0);
            // The second page has a section at its top first and then a whole form, which must not
            // be pushed down by that section.
            if (page == 1) {
                oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 5000);
                EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
            }
            EXPECT_EQ(oxEndPage(job), 0);
            pageEnded();
        }
        EXPECT_EQ(oxEndDoc(job), 0);
    };
    std::vector<Bytes> drawn;
    draw(OX_KIND_PNG, [&] { drawn.push_back(document()); });
    oxClose(std::exchange(job, 0));
    draw(OX_KIND_REPORT, [] {});
    ReadError error{};
    const auto read = ReportDocument::read(document(), "", error);
    ASSERT_TRUE(read);
    // Page 2 is played first, without page 1 before it, so the top of 50 mm must not show up there
    // through the recording either.
    EXPECT_TRUE(playedPage(read, 2) == drawn[1]);
    EXPECT_TRUE(playedPage(read, 1) == drawn[0]);

    // Gives the top of the first field with this name on the page, in twips, or -1 when the page
    // has none. No expected value below is negative, so a missing field fails the comparison.
    const auto topOf = [&](std::int32_t page, std::u16string_view name) {
        for (const FieldItem& item : fieldItemsOf(*read, page))
            if (item.name == name) return item.top;
        return -1;
    };
    // 10 mm in twips: 1440 / 25.4 * 10 is about 567. The 50 mm are about 2835 twips more, so the
    // name of page 1 lies near 3402 and that of page 2 at 567. The price has its own 1800 twips
    // within the form on top of that.
    constexpr std::int32_t kMargin = 567;
    EXPECT_EQ(topOf(1, u"name"), kMargin + hundredthMmToTwips(5000));
    EXPECT_EQ(topOf(2, u"name"), kMargin);
    EXPECT_EQ(topOf(2, u"price"), kMargin + hundredthMmToTwips(5000) + 1800);
}

// Each section names a picture that does not exist, so drawing it gives a negative code, while a
// full page is told with 1. The recording job must give the same codes in the same order as the
// job that draws, or a caller's loop over sections would break pages elsewhere.
TEST_F(ReportDocuments, AFullPageIsToldWhateverItsSectionsLack) {
    FormWriter form(901);
    FormPage& row = form.addPage("row");
    row.header.labelHeight = 4000;
    row.big(0, 0, 1500, 1500, 12, true, "logo\t2\t0\tnone.bmp");
    form.save(path("rows.oxf"));
    const auto drawUntilFull = [&](std::int32_t kind) {
        open(kind);
        oxSetForm(job, path("rows.oxf").c_str(), 1, "", 100, 0, 0);
        oxSetSection(job, "row");
        oxStartDoc(job, "Test", "");
        std::vector<std::int32_t> results;
        // Stops at the first 1. The bound of 20 ends the loop even if that never comes; a section
        // is 4000 twips or about 71 mm high, so 20 of them would need 1.4 metres.
        while (results.size() < 20 && (results.empty() || results.back() != 1))
            results.push_back(oxDrawSection(job, OX_DRAW_ALL));
        oxClose(std::exchange(job, 0));
        return results;
    };
    const std::vector<std::int32_t> drawn = drawUntilFull(OX_KIND_PNG);
    EXPECT_LT(drawn.front(), 0);
    // Shows that the loop ended because the page was full and not because of the bound.
    EXPECT_EQ(drawn.back(), 1);
    EXPECT_EQ(drawUntilFull(OX_KIND_REPORT), drawn);
}

// The print mode is set once, before the start, and must hold on the pages that follow. One Player
// goes to page 2 and back to page 1, so the mode has to survive the change between pages in both
// directions.
TEST_F(ReportDocuments, PagesArePrintedInTheModeThatWasSet) {
    open(OX_KIND_REPORT);
    ASSERT_EQ(oxSetForm(job, path("list.oxf").c_str(), 1, "", 100, 0, 0), 0);
    ASSERT_EQ(oxSetSection(job, "head"), 0);
    ASSERT_EQ(oxSetLong(job, OX_LONG_PRINT_MODE, 2), 0);
    ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    for (const char* const section : {"line", "head"}) {
        ASSERT_EQ(oxSetSection(job, section), 0);
        EXPECT_EQ(oxDrawSection(job, OX_DRAW_ALL), 0);
        EXPECT_EQ(oxEndPage(job), 0);
    }
    EXPECT_EQ(oxEndDoc(job), 0);
    ReadError error{};
    Player player(ReportDocument::read(document(), "", error), {.output = {.kind = kXps}});
    ASSERT_EQ(player.begin(), 0);
    for (const std::int32_t page : {1, 2, 1}) {
        EXPECT_EQ(player.playPage(page), 0);
        EXPECT_TRUE(player.job().highSpeedPrint) << page;
    }
    EXPECT_EQ(player.finish(), 0);
}

// Both rounds first give the barcode and the photo good values. One round then sets them to empty
// and the other sets values that are refused with an error. The played pages must be equal: a
// refused value clears the field and does not leave the good one standing.
TEST_F(ReportDocuments, ARefusedValueIsEmptyForReadersToo) {
    Bytes pages[2];
    for (const bool refused : {false, true}) {
        open(OX_KIND_REPORT);
        ASSERT_EQ(oxSetString(job, OX_TEXT_PICTURE_FOLDER, path("").c_str()), 0);
        ASSERT_EQ(oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0), 0);
        ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
        const auto set = [&](const char* code, const std::string& photo) {
            return std::pair(oxSetFieldBarcode(job, "code", code, nullptr),
                             oxSetFieldImage(job, "photo", photo.c_str()));
        };
        EXPECT_EQ(set("490123456789", path("photo.bmp")), std::pair(0, 0));
        if (refused)
            EXPECT_EQ(set("x", "none.bmp"), std::pair(OX_ERR_BARCODE_LENGTH, OX_ERR_NO_PICTURE));
        else
            EXPECT_EQ(set("", ""), std::pair(0, 0));
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        ReadError error{};
        // The flag is the index: pages[0] is the round with empty values and pages[1] the one with
        // refused values.
        pages[refused] = playedPage(ReportDocument::read(document(), "", error), 1);
        EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
    }
    EXPECT_TRUE(pages[0] == pages[1]);
}

// A bitmap cut to 100 bytes is accepted when it is set, and the error comes from the draw. The
// recording job must tell it at the same call and with the same code as the PNG job.
TEST_F(ReportDocuments, APictureThatCannotBeReadIsToldAsOnOtherJobs) {
    const Bytes photo = *platform::readFile(path("photo.bmp"));
    std::ofstream(path("cut.bmp"), std::ios::binary)
        .write(reinterpret_cast<const char*>(photo.data()), 100);
    for (const std::int32_t kind : {OX_KIND_PNG, OX_KIND_REPORT}) {
        open(kind);
        oxSetString(job, OX_TEXT_PICTURE_FOLDER, path("").c_str());
        oxSetString(job, OX_TEXT_EXTERNAL_CHARS, path("user.dat").c_str());
        ASSERT_EQ(oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0), 0);
        ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
        // The setting call is this function's argument, so it has run before the form is drawn.
        // Its result must be 0 even for the cut picture.
        const auto drawn = [&](std::int32_t set) {
            EXPECT_EQ(set, 0);
            return oxDrawForm(job, OX_DRAW_ALL);
        };
        EXPECT_EQ(drawn(oxSetFieldImage(job, "photo", "cut.bmp")), OX_ERR_SHORT_FILE) << kind;
        // A whole picture between the two cut ones shows that the error does not stick to the
        // field.
        EXPECT_EQ(drawn(oxSetFieldImage(job, "photo", "photo.bmp")), 0) << kind;
        EXPECT_EQ(drawn(oxSetFieldImageData(job, "photo", 100, photo.data())), OX_ERR_SHORT_FILE)
            << kind;
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
    }
}

// Fill 40 is unknown. A PNG job takes it with 0 before the start and refuses it with OX_ERR_BRUSH
// after it, while a report job returns 0 at both times. Whatever the result, the recorded box must
// play as the PNG job drew it.
TEST_F(ReportDocuments, AFillThatNobodyHasIsStoredAndLeavesTheOneBefore) {
    for (const bool beforeStart : {false, true}) {
        open(OX_KIND_PNG);
        // Captured by reference and written anew by each draw(), so it has to be checked before
        // the next one.
        std::int32_t result = 0;
        const auto draw = [&] {
            EXPECT_EQ(oxSetLong(job, OX_LONG_FILL, 9), 0);
            if (beforeStart) result = oxSetLong(job, OX_LONG_FILL, 40);
            EXPECT_EQ(oxStartDoc(job, "Test", ""), 0);
            if (!beforeStart) result = oxSetLong(job, OX_LONG_FILL, 40);
            EXPECT_EQ(oxDrawBox(job, 1000, 1000, 9000, 5000, 0, 0), 0);
            EXPECT_EQ(oxEndPage(job), 0);
            EXPECT_EQ(oxEndDoc(job), 0);
            const Bytes made = document();
            EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
            return made;
        };
        const Bytes drawn = draw();
        EXPECT_EQ(result, beforeStart ? 0 : OX_ERR_BRUSH);
        open(OX_KIND_REPORT);
        ReadError error{};
        // draw() works on the report job opened just above and closes it, so the bytes it returns
        // are read after the job has gone.
        EXPECT_TRUE(playedPage(ReportDocument::read(draw(), "", error), 1) == drawn);
        EXPECT_EQ(result, 0);
    }
}

// Runs the script through a path relative to the working directory. Its error output is joined to
// the normal one, so a message from Python shows up in the compared text.
std::string python(const std::string& arguments) {
    return test::outputOf("python3 runtime/test/report_document.py " + arguments + " 2>&1");
}

// Each number stands for one recorded call, and each line after the first is a page until the
// last, which closes the document. On the first page 22 to 26 are the line, box, ellipse, arc and
// polygon in the order of makeCalls(), and 18 is oxEndPage. Six times 6, then 10, 7 and 41 are its
// first six oxSetLong, oxSetFont, oxSetString and oxSetStringW; the numbers before them restate
// what was set earlier. A new kind of call in makeCalls() changes this list.
TEST_F(ReportDocuments, AnotherReaderFindsEveryCallToTheExactEnd) {
    open(OX_KIND_REPORT, path("report"));
    makeCalls([] {});
    EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
    // A page begins with what has been set before it.
    EXPECT_EQ(
        python("read " + path("report")),
        "11 7 7 7 14 17\n"
        "6 6 6 6 6 6 6 6 7 6 6 6 6 6 6 10 7 41 1 43 2 44 31 31 3 4 21 22 23 24 25 26 27 48 28 42"
        " 29 30 30 18\n"
        "6 6 6 6 6 6 6 10 6 7 6 47 2 21 24 28 18\n"
        "14 50 45 14 45 6 6 6 6 6 6 6 10 6 7 6 1 46 50 45 1 46 18\n"
        "50 45 14 45 6 6 6 6 6 6 6 10 6 7 6 46 18\n"
        "19 13\n");
}

TEST_F(ReportDocuments, DocumentsOfAnotherWriterPlay) {
    // The script prints nothing when it succeeds, so an empty output is the check that the file
    // was written.
    ASSERT_EQ(python("write " + path("report")), "");
    ReadError error{};
    const auto document = ReportDocument::read(*platform::readFile(path("report")), "", error);
    ASSERT_TRUE(document);
    const Bytes picture = playedPage(document, 1);
    test::keepPicture("report_python.png",
                      {reinterpret_cast<const char*>(picture.data()), picture.size()});
    Picture page;
    ASSERT_EQ(decodePng(picture, page), DecodeResult::kOk);
    // Takes hundredths of a millimetre and reads the pixel at 96 dpi: 2000 * 96 / 2540 gives
    // column 75. The division must come before the factor of 3, or the pointer could land inside a
    // pixel. The bytes lie as blue, green, red, so red reads as 0x0000FF.
    const auto colour = [&](std::int32_t x, std::int32_t y) {
        const std::uint8_t* const pixel = page.row(y * 96 / 2540) + x * 96 / 2540 * 3;
        return pixel[0] << 16 | pixel[1] << 8 | pixel[2];
    };
    constexpr int kRed = 0x0000FF, kBlue = 0xFF0000, kWhite = 0xFFFFFF;
    EXPECT_EQ(colour(2000, 2000), kRed);   // the box
    EXPECT_EQ(colour(6000, 2000), kBlue);  // the picture
    EXPECT_EQ(colour(1450, 5450), kRed) << "the character: 5 mm of ink";
    // One point on either side of the character, at 10.5 and 18 mm across, where its ink of 5 mm
    // must have ended.
    for (const std::int32_t place : {1050, 1800})
        EXPECT_EQ(colour(place, place + 4000), kWhite) << place;
}

TEST_F(ReportDocuments, ReadersFillInFieldsAndTotalsFollow) {
    const auto document = recorded();
    // Finds a field by name, page and row; row 0 is the default for fields outside a grid. It
    // returns a copy, because the list is local, and an empty item if there is no such field.
    const auto item = [&](std::u16string_view name, std::int32_t page, std::int32_t row = 0) {
        const std::vector<FieldItem> items = fieldItemsOf(*document, page);
        const auto found = std::ranges::find_if(items, [&](const FieldItem& field) {
            return field.name == name && field.page == page && field.row == row;
        });
        return found == items.end() ? FieldItem{} : *found;
    };
    const FieldItem price = item(u"price", 1);
    EXPECT_EQ(price.value, u"1234");
    EXPECT_TRUE(price.enabled && price.numeric);
    // The form's margin of 10 mm and the 2 and 3 mm that its caller gave.
    EXPECT_EQ(price.left, 700 + 567 + hundredthMmToTwips(200));
    EXPECT_EQ(price.top, 1800 + 567 + hundredthMmToTwips(300));
    // The total is computed from the price, so a reader cannot fill it in.
    EXPECT_FALSE(item(u"total", 1).enabled);
    EXPECT_EQ(item(u"items", 1, 1).value, u"abc");
    EXPECT_EQ(item(u"@BOOKMARK", 1).value, u"栞");
    EXPECT_EQ(item(u"name", 3).value, u"first");

    PlayRequest request{.output = {.kind = kPng}};
    // Called while the page is played, with the job that draws it. The new price goes into that
    // job and not into the document, so playedPage() below still shows 1234 and the two pictures
    // must differ.
    request.fillFields = [&](Job& played, const PlayedLabel&) {
        EXPECT_EQ(setFieldTextW(played, u"price", u"2"), 0);
    };
    Player player(document, request);
    ASSERT_EQ(player.begin(), 0);
    ASSERT_EQ(player.playPage(1), 0);
    EXPECT_NE(player.job().image.imageOutput, playedPage(document, 1));
}

// Drawing a form again at the same place must not list its fields again. The number of forms on a
// page has a limit, which the job keeps while recording and the reader checks again in the bytes.
TEST_F(ReportDocuments, AFormDrawnOverItselfHasItsFieldsOnce) {
    ReadError error{};
    // Leaves the page open, so that one more form can be tried on it. finished() has to follow; it
    // ends the page and the document and closes the job.
    const auto drawn = [&](int times) {
        open(OX_KIND_REPORT);
        oxSetString(job, OX_TEXT_PICTURE_FOLDER, path("").c_str());
        oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0);
        oxStartDoc(job, "Test", "");
        while (times-- > 0) EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    };
    const auto finished = [&] {
        oxEndPage(job);
        oxEndDoc(job);
        auto read = ReportDocument::read(document(), "", error);
        oxClose(std::exchange(job, 0));
        return read;
    };
    drawn(1);
    const auto once = finished();
    // Fills the page exactly to the limit, so the next call is the first that is refused.
    drawn(kMostFormsOnPage);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), -111) << "no page has room for more";
    const auto often = finished();
    ASSERT_TRUE(once && often);
    EXPECT_GT(fieldItemsOf(*once, 1).size(), 0U);
    EXPECT_EQ(fieldItemsOf(*often, 1).size(), fieldItemsOf(*once, 1).size());

    // Two more in the place of a setting: a writer who means harm.
    Bytes image(often->image().begin(), often->image().end());
    constexpr std::uint8_t kSetting[] = {6, 0, 4, 0};
    // 21 is the number that oxDrawForm has in the listing above. Two such calls go over a setting
    // on a page that already holds the permitted number, which makes the page exceed it without
    // changing the length of the image.
    constexpr std::uint8_t kForms[] = {21, 0, 1, 0, 21, 0, 1, 0, 0xFF, 0xFF};
    const auto place = std::ranges::search(image, kSetting).begin();
    // A failed search gives end(), and copying ten bytes there would write past the image.
    ASSERT_NE(place, image.end());
    std::ranges::copy(kForms, place);
    EXPECT_FALSE(ReportDocument::read(std::move(image), "", error));
    EXPECT_EQ(error, ReadError::kDamaged);
}

// The first chart differs from the third just in its size and is too small, and the second has
// nothing but zeros to show. Both must give -67 at the call itself, on the PDF job and on the
// recording job alike, while the third is accepted.
TEST_F(ReportDocuments, AChartThatNoOutputCanDrawIsRefusedAtOnce) {
    struct Chart {
        std::int32_t kind, width, height;
        const char* data;
        const char* numbers;
        std::int32_t result;
    };
    const Chart kCharts[] = {{2, 2900, 2600, "10,20,30", "0,40,10,0,,1", -67},
                             {3, 6000, 4000, "0,0,0", "0,40,10,0,,1", -67},
                             {2, 6000, 4000, "10,20,30", "0,40,10,0,,1", 0}};
    for (const std::int32_t kind : {OX_KIND_PDF, OX_KIND_REPORT}) {
        open(kind);
        oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0);
        oxStartDoc(job, "Charts", "");
        for (const Chart& chart : kCharts)
            EXPECT_EQ(oxDrawGraph(job, chart.kind, 1500, 1500, chart.width, chart.height,
                                  chart.data, "", chart.numbers, "a,255,65280,0,6", "x,0,y,0,z,0"),
                      chart.result)
                << kind;
        oxEndPage(job);
        oxEndDoc(job);
        if (kind == OX_KIND_PDF) document();
        // The report job stays open after the loop, because its document is read below.
        if (kind == OX_KIND_PDF) oxClose(std::exchange(job, 0));
    }
    ReadError error{};
    const auto read = ReportDocument::read(document(), "", error);
    ASSERT_TRUE(read);
    EXPECT_FALSE(playedPage(read, 1).empty());
}

// The form has one page, so asking for page 9 fails with -21. The form set before is then gone
// too: oxDrawForm still returns 0, and the recording must play to the same picture as the PNG job
// gives.
TEST_F(ReportDocuments, ARefusedFormLeavesNone) {
    const auto draw = [&](std::int32_t kind) {
        open(kind);
        EXPECT_EQ(oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0), 0);
        oxStartDoc(job, "Test", "");
        EXPECT_EQ(oxSetForm(job, path("form.oxf").c_str(), 9, "", 100, 0, 0), -21);
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        oxEndPage(job);
        oxEndDoc(job);
        const Bytes bytes = document();
        oxClose(std::exchange(job, 0));
        return bytes;
    };
    ReadError error{};
    const auto read = ReportDocument::read(draw(OX_KIND_REPORT), "", error);
    ASSERT_TRUE(read);
    EXPECT_TRUE(playedPage(read, 1) == draw(OX_KIND_PNG));
}

// A few kilobytes that would keep their reader busy for minutes.
TEST_F(ReportDocuments, PagesShareNoCalls) {
    open(OX_KIND_REPORT);
    oxSetString(job, OX_TEXT_PICTURE_FOLDER, path("").c_str());
    oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0);
    oxStartDoc(job, "Test", "");
    // Makes one page expensive to go through. Pointing 30000 page entries at it would ask for
    // 3,000,000,000 calls from a file that grows by those entries alone.
    for (int i = 0; i < 100000; ++i) oxDrawLine(job, 0, 0, 100, 100);
    oxEndPage(job);
    oxEndDoc(job);
    ReadError error{};
    const auto honest = ReportDocument::read(document(), "", error);
    ASSERT_TRUE(honest);
    Bytes image(honest->image().begin(), honest->image().end());
    ReportHeader header;
    // Copied out and later back in with memcpy, because the bytes of a vector need not be aligned
    // for the header type.
    std::memcpy(&header, image.data(), sizeof header);
    constexpr std::ptrdiff_t kEntry = sizeof(PageEntry);
    // The tables follow the short header: first the entries of forms and pictures, then those of
    // the pages. This points at the last page entry, which stays last when the copies go in before
    // it.
    const auto last = image.begin() + kShortHeader +
                      std::ptrdiff_t{sizeof(PartEntry)} * (header.formCount + header.pictureCount) +
                      kEntry * (header.pageEntryCount - 1);
    // Has to fit, together with the entries already there, into the 16 bits of pageEntryCount,
    // whose largest value is 32767.
    constexpr int kPages = 30000;
    Bytes pages;
    // Copies the entry before the last one, so the new pages all refer to the same calls. They are
    // gathered in a vector of their own, because inserting into image would make the iterator last
    // invalid.
    for (int i = 0; i < kPages; ++i) pages.insert(pages.end(), last - kEntry, last);
    image.insert(last, pages.begin(), pages.end());
    header.pageEntryCount = static_cast<std::int16_t>(header.pageEntryCount + kPages);
    // Writes back just kShortHeader bytes, since the tables begin right behind them and a longer
    // copy could overwrite their start.
    std::memcpy(image.data(), &header, kShortHeader);
    EXPECT_FALSE(ReportDocument::read(std::move(image), "", error));
    EXPECT_EQ(error, ReadError::kDamaged);
}

// Damages a good document by cutting it, by removing its start and by changing bytes. Cut
// documents and one without a start must be refused. Changed ones may still be readable, so there
// the test is that reading, listing fields and playing come to an end.
TEST_F(ReportDocuments, DamageEndsWithACode) {
    open(OX_KIND_REPORT);
    makeCalls([] {});
    const Bytes good = document();
    ReadError error{};
    const auto whole = ReportDocument::read(good, "", error);
    const Bytes image(whole->image().begin(), whole->image().end());

    // The steps grow with the size, one byte at a time below 20 and about a twentieth later, so
    // short lengths are tried closely and long ones in few rounds.
    for (std::size_t size = 0; size < good.size(); size += 1 + size / 20)
        EXPECT_FALSE(ReportDocument::read(Bytes(good.data(), good.data() + size), "", error));
    constexpr std::uint8_t kStart[] = {17, 0, 4, 0, 'T', 'e', 's', 't'};
    Bytes neverStarted = image;
    const auto start = std::ranges::search(neverStarted, kStart).begin();
    ASSERT_NE(start, neverStarted.end());
    std::fill_n(start, std::size(kStart), 0xFF);
    EXPECT_FALSE(ReportDocument::read(std::move(neverStarted), "", error));
    EXPECT_EQ(error, ReadError::kDamaged);
    // Each number of the header and the tables, too large and below 0; then single bytes anywhere.
    std::minstd_rand chance(7);
    for (int i = 0; i < 1500; ++i) {
        Bytes damaged = image;
        // The first 300 rounds go through the offsets from 4 to 1000 in steps of four and then
        // begin again at 4; round 3 puts 0x7FFFFF00 at offset 16. Later rounds pick a random
        // place. The generator has a constant seed, so a failure can be repeated.
        const std::size_t at =
            i < 300 ? 4 + static_cast<std::size_t>(i) * 4 % 1000 : chance() % (damaged.size() - 4);
        const std::uint32_t value = i % 2 ? 0x7FFFFF00 : 0xFFFFFF00;
        if (i < 300)
            std::memcpy(&damaged[at], &value, sizeof value);
        else
            damaged[at] = static_cast<std::uint8_t>(chance());
        const auto read = ReportDocument::read(std::move(damaged), "", error);
        if (!read || read->pageCount() < 1) continue;
        fieldItemsOf(*read, 1);
        if (i % 10) continue;  // pages take longer
        Player player(read, {.output = {.kind = kPng}});
        if (player.begin() == 0) player.playPage(1);
    }
    EXPECT_FALSE(playedPage(whole, 1).empty());
}

// The settings file is given by its bare name and found through the form folder. It is set before
// the form and must be stored in the document as part 1 with its 512 bytes.
TEST_F(ReportDocuments, TakeInTheSettingsFileOfTheFormFolder) {
    std::ofstream(path("tray.dev")) << std::string(512, 'x');
    open(OX_KIND_REPORT);
    EXPECT_EQ(oxSetString(job, OX_TEXT_FORM_FOLDER, path("").c_str()), 0);
    EXPECT_EQ(oxSetDevMode(job, 1, "", "tray.dev"), 0);
    EXPECT_EQ(oxSetForm(job, "form.oxf", 1, "", 100, 0, 0), 0);
    EXPECT_EQ(oxStartDoc(job, "Tray", ""), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    ReadError error{};
    const auto read = ReportDocument::read(document(), "", error);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->formBytes(1).size(), 512u);
}

// Two open jobs write to the same path, and both have ended a page before either ends its
// document. The file is measured between the two oxEndDoc calls: it must grow when the job with
// 500 lines follows the one with a single line. These handles are not in job, so the test closes
// them itself.
TEST_F(ReportDocuments, MetafilesOfTwoJobsStayApart) {
    std::int32_t jobs[2];
    for (std::int32_t& each : jobs) {
        each = oxCreate(OX_KIND_METAFILES, 0, 0, 0, 21000, 29700, path("pages.cmf").c_str());
        EXPECT_EQ(oxStartDoc(each, "Pages", ""), 0);
    }
    const auto endPage = [&](std::int32_t of, std::int32_t lines) {
        for (std::int32_t i = 0; i < lines; ++i) oxDrawLine(of, 0, 0, i, 1000);
        EXPECT_EQ(oxEndPage(of), 0);
    };
    endPage(jobs[0], 1);
    endPage(jobs[1], 500);
    EXPECT_EQ(oxEndDoc(jobs[0]), 0);
    const std::int64_t small = platform::fileLength(path("pages.cmf"));
    EXPECT_EQ(oxEndDoc(jobs[1]), 0);
    EXPECT_GT(platform::fileLength(path("pages.cmf")), small);
    std::int32_t failed = 0;
    EXPECT_EQ(oxPrintCMF(100, 0, 0, 1, "", "x", path("pages.cmf").c_str(), &failed), 0);
    for (const std::int32_t each : jobs) EXPECT_EQ(oxClose(each), 0);
}

TEST_F(ReportDocuments, MetafilesKeepWhatWasDrawn) {
    job = oxCreate(OX_KIND_METAFILES, 0, 0, 0, 21000, 29700, path("pages.cmf").c_str());
    ASSERT_GT(job, 0) << oxGetOpenError();
    makeCalls([] {});
    EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);

    // Hands the document to use() only if reading gave one, and returns the result code. The
    // source is built on a view of bytes, and the document ends within this call, before the
    // caller's bytes can go.
    const auto read = [&](const Bytes& bytes, auto&& use) {
        std::unique_ptr<MetafileDocument> document;
        const std::int32_t result = MetafileDocument::read(
            std::make_unique<FormMemorySource>(std::as_bytes(std::span(bytes))), document);
        if (document) use(*document);
        return result;
    };
    const Bytes file = *platform::readFile(path("pages.cmf"));
    // 210 by 297 mm at 96 dpi are 794 by 1123 pixels.
    const MemoryDc canvas(platform::CreateCompatibleDC(0),
                          platform::CreateBitmap(794, 1123, 1, 32, nullptr));
    TextState lacks;
    // Plays from the last page to the first on a canvas made white each time, so page 1 is what
    // remains at the end. The pixel checked afterwards is on that page: the photo's middle lies at
    // 4500 + 567 + 113 + 750 = 5930 twips across, and with 15 twips to a pixel that is column 395.
    const auto play = [&](const MetafileDocument& document) {
        fillBitmapWhite(canvas.dc(), 794, 1123);
        for (std::int32_t page = document.pageCount(); page >= 1; --page) {
            fillBitmapWhite(canvas.dc(), 794, 1123);
            document.play(page, canvas.dc(), {0, 0, 794, 1123}, lacks);
        }
    };
    EXPECT_EQ(read(file,
                   [&](const MetafileDocument& document) {
                       EXPECT_EQ(document.pageCount(), 4);
                       EXPECT_EQ(document.pageSize(1).cx, 21000);
                       EXPECT_EQ(document.key(1), "key one");
                       play(document);
                   }),
              0);
    // In the middle of the field's picture, whose blue-green-red is 40 C0 20.
    EXPECT_EQ(platform::GetPixel(canvas.dc(), 395, 365), platform::RGB(0x20, 0xC0, 0x40));

    // Changes bytes near the start of the file. The results are not compared, since a changed file
    // may still be readable; reading and playing just have to come to an end.
    std::minstd_rand chance(3);
    for (int i = 0; i < 200; ++i) {
        Bytes damaged = file;
        damaged[chance() % 400] = static_cast<std::uint8_t>(chance());
        read(damaged, play);
    }
    std::ofstream(path("settings.ini"))
        << "[Printing]\nDefaultPrinter=OxelReport PDF\nFolder=" << path("printed") << "\n";
    ::setenv("OXELREPORT_SETTINGS", path("settings.ini").c_str(), 1);
    std::int32_t failed = 0;
    // A tab separates the files to print. The same four pages twice must make one PDF of eight.
    const std::string twice = path("pages.cmf") + "\t" + path("pages.cmf");
    const std::string printer = platform::defaultPrinterName();
    EXPECT_EQ(oxPrintCMF(50, 1000, 0, 1, printer.c_str(), "x", twice.c_str(), &failed), 0);
    EXPECT_EQ(failed, 0);
    // The line end is removed, because the name goes into further shell commands between quotes.
    const std::string pdf = test::outputOf("ls " + path("printed") + "/*.pdf | tr -d '\\n'");
    EXPECT_NE(test::outputOf("pdfinfo '" + pdf + "'").find("Pages:           8"),
              std::string::npos);
    test::keepPicture("report_metafiles.pdf", test::outputOf("cat '" + pdf + "'"));
    ::unsetenv("OXELREPORT_SETTINGS");
    // A bitmap under the name of a metafile document. It is refused with -116, and failed, which
    // was 0 after the good print, becomes 1.
    savePicture("none.cmf", 0);
    EXPECT_EQ(oxPrintCMF(100, 0, 0, 1, "", "x", path("none.cmf").c_str(), &failed), -116);
    EXPECT_EQ(failed, 1);
}

TEST_F(ReportDocuments, RecordFilesGrowFromJobToJob) {
    // Gives an open job a Recorder that writes into jobs.erf. It has to run before the first
    // drawing call and after the record strings are set, because it copies them from the job. If
    // the file cannot be opened, the job keeps the recorder it had.
    const auto recordInFile = [&](Job& to, const char* text) {
        const ReportOutput& report = to.report;
        auto file = std::make_unique<RecordFile>(
            path("jobs.erf"),
            RecordTexts{text, report.recordName, report.recordKey, report.recordAccess});
        if (const std::int32_t error = file->open()) return error;
        to.report.recorder = std::make_shared<Recorder>(to, std::move(file));
        return 0;
    };
    const auto record = [&](const char* name, const char* text) -> std::int32_t {
        open(OX_KIND_REPORT);
        EXPECT_EQ(oxSetString(job, 16, name), 0);
        EXPECT_EQ(oxSetString(job, 17, "key"), 0);
        EXPECT_EQ(oxSetString(job, 18, "RWN"), 0);
        const std::int32_t result = recordInFile(*findJob(job), text);
        if (result == 0) makeCalls([] {});
        EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
        return result;
    };
    // Gives the text, or the result code as a string if it is not 0, so one comparison covers both
    // cases.
    const auto field = [&](std::int32_t kind, std::int32_t size) {
        char text[40] = "untouched";
        const std::int32_t result = oxGetErfString(path("jobs.erf").c_str(), kind, size, text);
        return result ? std::to_string(result) : std::string(text);
    };
    EXPECT_EQ(record("orders", "2026"), 0);
    EXPECT_EQ(oxGetErfLong(path("jobs.erf").c_str(), 1), 4);
    EXPECT_EQ(record("orders", "2026"), 0);
    // Another name or another text does not match the file and is refused. The count of 8 pages
    // below shows that these two attempts have added nothing.
    EXPECT_EQ(record("other", "2026"), -113);
    EXPECT_EQ(record("orders", "2027"), -112);
    std::filesystem::create_directory(path("folder.erf"));
    EXPECT_EQ(RecordFile(path("folder.erf"), {}).open(), -42) << "there, but not to be read";
    EXPECT_EQ(oxGetErfLong(path("jobs.erf").c_str(), 1), 8);
    // The name is padded with spaces to 20 characters and needs one more for the closing zero. A
    // buffer of 20 is therefore too small, and the call answers with the size it needs, 21.
    EXPECT_EQ(field(1, 20), "21");
    EXPECT_EQ(field(1, 21), "orders" + std::string(14, ' '));
    EXPECT_EQ(field(2, 31), "2026" + std::string(26, ' '));
    EXPECT_EQ(field(3, 4), "RWN");
    EXPECT_EQ(field(4, 20).size(), 19U);
    EXPECT_EQ(field(5, 40), "-2");
    EXPECT_EQ(oxGetErfLong(path("none.erf").c_str(), 1), -42);
    EXPECT_EQ(oxGetErfLong(path("logo.bmp").c_str(), 1), -115);

    const Bytes good = *platform::readFile(path("jobs.erf"));
    std::minstd_rand chance(5);
    for (int i = 0; i < 100; ++i) {
        Bytes damaged = good;
        // Leaves the first four bytes as they are, so the damage lies behind them. Every third
        // copy is also cut at a random length.
        damaged[4 + chance() % 3000] = static_cast<std::uint8_t>(chance());
        if (i % 3 == 0) damaged.resize(chance() % damaged.size());
        platform::replaceFile(path("damaged.erf"), damaged);
        // The same texts as in the good file, so a refusal comes from the damage and not from
        // texts that do not match. If the file still opens, adding a form and a picture to it must
        // come to an end as well.
        RecordFile file(path("damaged.erf"), {"2026", "orders", "key", "RWN"});
        if (file.open() != 0) continue;
        file.addForm("form.oxf", good, std::nullopt);
        file.addPicture("photo.bmp", good);
    }
    platform::replaceFile(path("jobs.erf"), good);
    EXPECT_EQ(record("orders", "2026"), 0);
    // Four more pages on top of the 8, so the file still grows after the refused attempts.
    EXPECT_EQ(oxGetErfLong(path("jobs.erf").c_str(), 1), 12);
}

// The recorded calls succeed without a service, and the missing one is told with -111 by oxClose,
// which is where the document is handed over. In the second part the test plays the service by
// creating the shared memory.
TEST_F(ReportDocuments, ASpooledDocumentGoesToTheService) {
    open(OX_KIND_SPOOL);
    makeCalls([] {});
    EXPECT_EQ(oxClose(std::exchange(job, 0)), -111) << "no service runs";

    constexpr std::uint32_t kRoom = 100000, kSlots = 2;
    const platform::SharedMemory header("Global\\OXRSVCIDXNUM", 28);
    const platform::SharedMemory slots("Global\\OXRSVCINFO", kSlots * 20);
    const platform::SharedMemory data("Global\\OXRSVCDATA", kRoom);
    // Tells the job how much room the data has and how many slots there are. It must be in place
    // before the job is closed.
    const std::uint32_t sizes[] = {kRoom, 0, kSlots};
    std::memcpy(header.data(), sizes, sizeof sizes);
    open(OX_KIND_SPOOL);
    makeCalls([] {});
    EXPECT_GT(oxClose(std::exchange(job, 0)), 0);
    const auto* const taken = static_cast<const std::uint8_t*>(data.data());
    // The fourth number of the first slot is the length of the document, whose bytes begin at the
    // start of the data. They are read while the shared memory objects still exist.
    const std::uint32_t size = static_cast<const std::uint32_t*>(slots.data())[3];
    ReadError error{};
    const auto read = ReportDocument::read(Bytes(taken, taken + size), "", error);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->pageCount(), 4);
}

}  // namespace
}  // namespace ox
