/*
 * Tests of the exported calls from creation to closing, judged by the files and pictures that come
 * out and by the codes returned. A test usually creates a job, sets a form, starts a document,
 * draws, ends page and document and closes. The readers at the top turn BMP, PNG and TIFF bytes
 * into one layout of pixels, so that results of different kinds can be compared directly. Some
 * tests reach past the calls with findJob, to draw in device pixels or to look at the state of the
 * job. Others run programs such as qpdf and pdftoppm, which must be installed.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <png.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/job/job_context.h"
#include "engine/job/job_table.h"
#include "engine/output/device.h"
#include "engine/output/shadow_page.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/picture/picture_io.h"
#include "include/oxrapi101.h"
#include "platform/window_surface.h"
#include "tests/support/form_writer.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/support/tiff_pages.h"

namespace ox {
namespace {

using Bytes = std::vector<std::uint8_t>;

// Upright RGB pixels.
struct Picture {
    std::int32_t width = 0;
    std::int32_t height = 0;
    // Three bytes a pixel, top row first, with no padding between rows. The comparison below
    // relies on this, as the readers must give equal bytes for equal pages.
    Bytes pixels;
    bool operator==(const Picture&) const = default;

    // There is no check of the range, so callers make sure of the size first. In a page 793 wide
    // the point (100, 100) begins at byte (100 * 793 + 100) * 3 = 238200.
    std::array<int, 3> at(int x, int y) const {
        const std::uint8_t* p = pixels.data() + (y * width + x) * 3;
        return {p[0], p[1], p[2]};
    }
};

// Bytes that are no PNG give an empty picture of width 0, which the size checks of the tests then
// catch.
Picture pictureOfPng(const Bytes& file) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return {};
    // Must be set before the buffer is made, because PNG_IMAGE_SIZE counts the bytes a pixel from
    // the format.
    image.format = PNG_FORMAT_RGB;
    Picture picture{static_cast<std::int32_t>(image.width), static_cast<std::int32_t>(image.height),
                    Bytes(PNG_IMAGE_SIZE(image))};
    png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr);
    return picture;
}

// Reads the layout that the tests expect: 24 bits a pixel, uncompressed, with the bottom row
// first. The numbers in the header are little-endian, which word puts together byte by byte.
Picture pictureOfBmp(const Bytes& file) {
    const auto word = [&](std::size_t at) {
        return static_cast<std::int32_t>(file[at] | file[at + 1] << 8 | file[at + 2] << 16 |
                                         file[at + 3] << 24);
    };
    // The two headers take 14 + 40 bytes. The check comes before the first use of word, which
    // would otherwise read past the end of a short or empty file.
    if (file.size() < 54 || file[0] != 'B' || file[1] != 'M') return {};
    Picture picture{word(18), word(22), {}};
    // Rows are filled up to a multiple of four bytes: 793 pixels take 2379 bytes, so the stride is
    // 2382 / 4 * 4 = 2380.
    const int stride = (picture.width * 3 + 3) / 4 * 4;
    // The last row of the file is the top of the picture, so going backwards gives upright pixels.
    // The three bytes are turned round from blue, green, red.
    for (int y = picture.height - 1; y >= 0; --y) {
        const std::uint8_t* row = file.data() + word(10) + stride * y;
        for (int x = 0; x < picture.width; ++x, row += 3)
            picture.pixels.insert(picture.pixels.end(), {row[2], row[1], row[0]});
    }
    return picture;
}

std::vector<Picture> picturesOfTiff(const Bytes& file) {
    std::vector<Picture> pictures;
    for (const test::TiffPage& page : test::readTiffPages(file)) {
        Picture& picture = pictures.emplace_back(Picture{
            static_cast<std::int32_t>(page.width), static_cast<std::int32_t>(page.height), {}});
        // The lowest byte of a pixel is red, then come green and blue. The highest byte is
        // dropped.
        for (const std::uint32_t p : page.pixels)
            picture.pixels.insert(picture.pixels.end(),
                                  {std::uint8_t(p), std::uint8_t(p >> 8), std::uint8_t(p >> 16)});
    }
    return pictures;
}

// A file that cannot be opened gives no bytes, so comparing with it fails instead of throwing.
Bytes contentOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Asks for the size with key 22 first, since oxGetDocument is given no length and the buffer must
// be large enough. A size of 0 or an error code gives an empty result.
Bytes documentOf(int job) {
    const int size = oxGetLong(job, 22);
    if (size <= 0) return {};
    Bytes document(static_cast<std::size_t>(size));
    EXPECT_EQ(oxGetDocument(job, reinterpret_cast<char*>(document.data())), 0);
    return document;
}

// Each test has a folder of its own with a form of two pages in it. "first" has the paper that the
// writer gives by default, A4, and "second" is narrower. Its 8000 are twentieths of a point: 8000
// / 1440 * 96 makes 533 pixels at 96 dpi.
class JobCalls : public testing::Test {
  protected:
    void SetUp() override {
        test::FormWriter form;
        form.addPage("first");
        form.addPage("second").header.page.paperWidth = 8000;
        form.save(path("a4.oxf"));
    }

    std::string path(const std::string& name) const { return folder_ + "/" + name; }
    int create(int kind, const std::string& output = "") const {
        return oxCreate(kind, 0, 0, 0, 0, 0, output.c_str());
    }
    // A failed step is recorded but does not stop the test, and the handle is returned even then.
    int createWithForm(int kind, const std::string& output = "") const {
        const int job = create(kind, output);
        EXPECT_GT(job, 0) << oxGetOpenError();
        EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 1, "", 100, 0, 0), 0);
        return job;
    }
    // A box whose place and colour tell the pages of jobs apart.
    static void draw(int job, int seed) {
        // Red is the lowest byte of a colour. Seed 3 gives 0x10203 * 4 = 0x4080C, which is red 12,
        // green 8, blue 4.
        EXPECT_EQ(oxSetLong(job, 7, 0x10203 * (seed + 1)), 0);
        EXPECT_EQ(oxSetLong(job, 3, 1), 0);
        const auto context = findJob(job);
        // Device pixels, not units of the form, so tests can look up points directly. For seed 3
        // the box reaches from 13 to 203 across.
        devRectangle(*context, 10 + seed, 20, 200 + seed, 300);
    }

  private:
    // Must stand before folder_, which is initialised from it.
    const test::TempFolder temp_;
    const std::string folder_ = temp_.path();
};

TEST_F(JobCalls, APageHasTheSamePixelsInEveryLosslessKind) {
    Picture pages[3];
    for (const int kind : {OX_KIND_BITMAP, OX_KIND_PNG, OX_KIND_TIFF}) {
        const std::string output = path("page" + std::to_string(kind));
        const int job = createWithForm(kind, output);
        // An empty output file here leaves the path that was given to oxCreate in force, as the
        // comparison with its content shows.
        ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
        draw(job, 3);
        ASSERT_EQ(oxEndPage(job), 0);
        ASSERT_EQ(oxEndDoc(job), 0);
        const Bytes document = documentOf(job);
        // What the caller takes from the job and what lies on the disk must be the same bytes. The
        // document is taken before oxClose, after which the handle is refused.
        EXPECT_EQ(document, contentOf(output));
        EXPECT_EQ(oxClose(job), 0);
        if (kind == OX_KIND_BITMAP) pages[0] = pictureOfBmp(document);
        if (kind == OX_KIND_PNG) pages[1] = pictureOfPng(document);
        if (kind == OX_KIND_TIFF) pages[2] = picturesOfTiff(document).at(0);
    }
    // A4 at 96 dpi: the printer's 600 dpi at 16 percent.
    EXPECT_EQ(pages[0].width, 793);
    // 297 mm at 96 dpi are 1122.5 pixels, and the part of a pixel is cut off.
    EXPECT_EQ(pages[0].height, 1122);
    EXPECT_EQ(pages[0].at(100, 100), (std::array<int, 3>{12, 8, 4}));
    // Right of the box, which ends at 203, so this is bare paper.
    EXPECT_EQ(pages[0].at(400, 100), (std::array<int, 3>{255, 255, 255}));
    EXPECT_TRUE(pages[0] == pages[1]);
    EXPECT_TRUE(pages[0] == pages[2]);
}

TEST_F(JobCalls, OtherProgramsAcceptTheFilesOfEveryKind) {
    struct Case {
        int kind;
        std::string name, check;
    };
    // The checkers report through their exit status. For identify the option turns warnings into
    // failures as well, so a file that is merely odd does not pass.
    for (const auto& [kind, name, check] :
         {Case{OX_KIND_BITMAP, "page.bmp", "identify -regard-warnings"},
          Case{OX_KIND_PNG, "page.png", "pngcheck"},
          Case{OX_KIND_JPEG, "page.jpg", "djpeg -outfile /dev/null"},
          Case{OX_KIND_TIFF, "page.tif", "identify -regard-warnings"},
          Case{OX_KIND_PDF, "page.pdf", "qpdf --check"}}) {
        const int job = createWithForm(kind, path(name));
        EXPECT_EQ(oxStartDoc(job, "Test", ""), 0);
        // Two pages, so that the kinds that hold several in one file are checked with more than
        // one.
        for (int page = 0; page < 2; ++page) {
            draw(job, page);
            EXPECT_EQ(oxEndPage(job), 0);
        }
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
        // Is 0 only if the program was found and accepted the file, so a missing checker fails the
        // test too.
        EXPECT_EQ(std::system((check + " " + path(name) + " >/dev/null").c_str()), 0) << name;
    }
}

TEST_F(JobCalls, ATiffGrowsByPagesAndANewFormStartsAPageOfItsSizeAndResolution) {
    const int job = createWithForm(OX_KIND_TIFF);
    ASSERT_EQ(oxStartDoc(job, "Test", path("pages.tif").c_str()), 0);
    // The first page is ended without any drawing and still counts, with the size of the form set
    // before the start.
    ASSERT_EQ(oxEndPage(job), 0);
    // Zooms work on the 16 percent and are cut to whole percents: 208 makes 16 * 2.08 = 33.28, so
    // 33, and 600 dpi at 33 percent are 198. A zoom of 50 makes 8 percent and 48 dpi.
    for (const auto& [page, zoom] : {std::pair{"second", 100}, {"first", 208}, {"second", 50}}) {
        ASSERT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 0, page, zoom, 0, 0), 0);
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        // Another form on the same page.
        EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 0, "first", 150, 0, 0), 0);
        ASSERT_EQ(oxEndPage(job), 0);
    }
    // Nothing came after the last page ended, so there is no page to end.
    EXPECT_EQ(oxEndPage(job), OX_ERR_NO_PAGE);
    ASSERT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
    std::vector<std::array<float, 3>> pages;
    for (const test::TiffPage& page : test::readTiffPages(contentOf(path("pages.tif"))))
        pages.push_back({static_cast<float>(page.width), page.dpiX, page.dpiY});
    // The printer's 600 dpi at 16, 16, 33 and 8 percent.
    EXPECT_EQ(pages, (std::vector<std::array<float, 3>>{
                         {793, 96, 96}, {533, 96, 96}, {1636, 198, 198}, {266, 48, 48}}));
}

TEST_F(JobCalls, APictureKeepsWhatWasDrawnBeforeAnotherForm) {
    const int job = createWithForm(OX_KIND_PNG);
    ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    ASSERT_EQ(oxSetLong(job, OX_LONG_FILL, 1), 0);
    int left = 0;
    // The form changes after each box, the last one included, so all three boxes have to survive a
    // change. The page keeps the size of the form it began with, hence the width of 793 below.
    for (const char* page : {"second", "first", "first"}) {  // another size, and the same
        EXPECT_EQ(oxDrawBox(job, left, 0, left + 1000, 1000, 0, 0), 0);
        EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 0, page, 100, 0, 0), 0);
        left += 2000;
    }
    ASSERT_EQ(oxEndPage(job), 0);
    const Picture picture = pictureOfPng(documentOf(job));
    EXPECT_EQ(oxClose(job), 0);
    ASSERT_EQ(picture.width, 793);
    // The margin is 567 twentieths of a point, 10 mm. At 96 dpi one pixel is 15 of them, which
    // gives 37.
    const int margin = 567 / 15;
    // The middles of the three boxes, in 0.01 mm. For 2500 the pixel is 37 + 2500 * 96 / 2540 = 37
    // + 94 = 131.
    for (const int x : {500, 2500, 4500})
        EXPECT_EQ(picture.at(margin + x * 96 / 2540, margin + 9)[0], 0) << x;
    // Between the first box, which ends at 1000, and the second, which begins at 2000. It must
    // have stayed white.
    EXPECT_EQ(picture.at(margin + 1500 * 96 / 2540, margin + 9)[0], 255);
}

TEST_F(JobCalls, FailuresGiveTheirCodesAndTheJobCanBeClosed) {
    // Linux lets this device be opened but fails every write to it as if the disk were full.
    const int job = create(OX_KIND_PNG, "/dev/full");
    EXPECT_EQ(oxSetForm(job, path("none.oxf").c_str(), 1, "", 100, 0, 0), OX_ERR_OPEN_FILE);
    EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 3, "", 100, 0, 0), OX_ERR_PAGE_INDEX);
    EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 0, "third", 100, 0, 0), OX_ERR_PAGE_KEY);
    // One above the largest zoom that is accepted.
    EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 1, "", 1001, 0, 0), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxEndPage(job), OX_ERR_NOT_STARTED);
    // No form could be set so far, and a document can be started all the same.
    EXPECT_EQ(oxStartDoc(job, "Test", ""), 0);
    EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 1, "", 100, 0, 0), 0);
    EXPECT_EQ(oxStartDoc(job, "Test", ""), OX_ERR_STARTED);
    // The document cannot end while a page is open, so the page has to be ended or the document
    // aborted first.
    EXPECT_EQ(oxEndDoc(job), OX_ERR_PAGE_OPEN);
    EXPECT_EQ(oxEndPage(job), OX_ERR_OUTPUT) << "disk full";
    // Key 53 changes the output path while the document is running, and the next page already goes
    // there.
    EXPECT_EQ(oxSetString(job, 53, path("no/such/folder.png").c_str()), 0);
    EXPECT_EQ(oxSetLong(job, 1, 10), 0);
    EXPECT_EQ(oxEndPage(job), OX_ERR_OUTPUT) << "no such folder";
    EXPECT_EQ(oxGetLong(job, 22), 0);
    EXPECT_EQ(oxSetLong(job, 1, 10), 0);
    EXPECT_EQ(oxAbortDoc(job), 0);
    // After the abort the same handle takes a new document, and the path given here replaces the
    // bad one from key 53.
    EXPECT_EQ(oxStartDoc(job, "Again", path("page.png").c_str()), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
    // A closed handle is refused with a code, both for closing it again and for other calls, and
    // so is 0.
    EXPECT_EQ(oxClose(job), OX_ERR_HANDLE);
    EXPECT_EQ(oxGetLong(job, 1), OX_ERR_HANDLE);
    EXPECT_EQ(oxSetLong(0, 1, 1), OX_ERR_HANDLE);
}

TEST_F(JobCalls, WhatWasNotFinishedIsTold) {
    char buffer[10];
    const int pdf = createWithForm(OX_KIND_PDF);
    EXPECT_EQ(oxStartDoc(pdf, "Test", ""), 0);
    // A PDF has no bytes to give before its document has ended, and none of its pages was ended
    // either.
    EXPECT_EQ(oxGetDocument(pdf, buffer), OX_ERR_DOCUMENT);
    EXPECT_EQ(oxClose(pdf), OX_ERR_EMPTY_PDF);
    const int tiff = createWithForm(OX_KIND_TIFF, path("lost.tif"));
    EXPECT_EQ(oxStartDoc(tiff, "Test", ""), 0);
    EXPECT_EQ(oxEndPage(tiff), 0);
    EXPECT_EQ(oxGetDocument(tiff, buffer), OX_ERR_DOCUMENT);
    // The page was ended but the document was not. Closing reports the loss, and no half-made TIFF
    // stays at the path.
    EXPECT_EQ(oxClose(tiff), OX_ERR_OUTPUT);
    EXPECT_FALSE(std::filesystem::exists(path("lost.tif")));
}

TEST_F(JobCalls, APageThatWasDrawnOnIsMissedWhenNobodyEndsIt) {
    // The code expected from oxClose depends on two things: lost drawing is an error, unless the
    // caller gave it up with oxAbortDoc, and an open page without drawing is no loss.
    struct Case {
        bool draws, aborts;
        int closed;
    };
    // PDF is not among the kinds, as closing one without pages has its own code, OX_ERR_EMPTY_PDF.
    for (const int kind : {OX_KIND_PRINTER, OX_KIND_BITMAP, OX_KIND_METAFILES, OX_KIND_JPEG,
                           OX_KIND_TIFF, OX_KIND_PNG, OX_KIND_XPS})
        for (const Case& c :
             {Case{true, false, OX_ERR_OUTPUT}, Case{true, true, 0}, Case{false, false, 0}}) {
            const int job = createWithForm(kind, path("open"));
            EXPECT_EQ(oxStartDoc(job, "Test", path("open").c_str()), 0);
            EXPECT_EQ(c.draws ? oxDrawLine(job, 1000, 1000, 5000, 5000) : 0, 0);
            // Setting a form after the line must not make the job forget that something was drawn.
            // In the last case it must not count as drawing either.
            EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 0, "first", 100, 0, 0), 0);
            EXPECT_EQ(c.aborts ? oxAbortDoc(job) : 0, 0);
            EXPECT_EQ(oxClose(job), c.closed) << kind << c.draws << c.aborts;
        }
}

TEST_F(JobCalls, AFullDiskLeavesTheOutputOfTheRunBefore) {
    for (const int kind : {OX_KIND_BITMAP, OX_KIND_PNG, OX_KIND_TIFF, OX_KIND_PDF}) {
        const std::string output = path("kept" + std::to_string(kind));
        // Gives the first code that is not 0 in the order of the calls. The job is closed in any
        // case, so a failed run leaves no open job behind.
        const auto run = [&] {
            const int job = createWithForm(kind, output);
            EXPECT_EQ(oxStartDoc(job, "Test", ""), 0);
            const int page = oxEndPage(job);
            const int document = oxEndDoc(job);
            const int closed = oxClose(job);
            return page ? page : document ? document : closed;
        };
        EXPECT_EQ(run(), 0);
        const Bytes before = contentOf(output);
        {
            // Holds only inside these braces, so the file is read back under normal conditions.
            const test::FullDisk disk(100);
            // The kinds tell it differently: a PDF gives the code for a file that cannot be
            // written, the pictures the one for output.
            EXPECT_EQ(run(), kind == OX_KIND_PDF ? OX_ERR_WRITE_FILE : OX_ERR_OUTPUT) << kind;
        }
        EXPECT_EQ(contentOf(output), before) << kind;
    }
}

TEST_F(JobCalls, WithoutAFormThePaperIsThatOfTheCallElseA4) {
    // Sizes follow from the units: 10000 are 100 mm, and 10000 * 96 / 2540 is 377.95, cut to 377.
    // A size of 0 stands for not given and leads to A4.
    struct Case {
        int width, height;  // 0.01 mm
        int wide, high;     // pixels of 96 dpi
    };
    for (const Case& c : {Case{0, 0, 793, 1122}, Case{10000, 20000, 377, 755}})
        for (const int kind : {OX_KIND_BITMAP, OX_KIND_PNG, OX_KIND_PDF}) {
            const int job = oxCreate(kind, 0, 0, 0, c.width, c.height, path("free").c_str());
            EXPECT_EQ(oxStartDoc(job, "Test", ""), 0);
            EXPECT_EQ(oxSetLong(job, OX_LONG_FILL, 1), 0);
            EXPECT_EQ(oxDrawBox(job, 1000, 1000, 5000, 5000, 0, 0), 0);
            EXPECT_EQ(oxEndPage(job), 0);
            EXPECT_EQ(oxEndDoc(job), 0);
            EXPECT_EQ(oxClose(job), 0);
            Picture page;
            // A PDF has no pixels, so pdftoppm makes a PNG of it at the same 96 dpi. It adds the
            // ending .png to the name itself.
            if (kind == OX_KIND_PDF) {
                const std::string command =
                    "pdftoppm -r 96 -singlefile -png " + path("free") + " " + path("free");
                ASSERT_EQ(std::system(command.c_str()), 0);
                page = pictureOfPng(contentOf(path("free.png")));
            } else {
                const Bytes file = contentOf(path("free"));
                page = kind == OX_KIND_PNG ? pictureOfPng(file) : pictureOfBmp(file);
            }
            // The tolerance is for the PDF, whose size in pixels is rounded by another program.
            EXPECT_NEAR(page.width, c.wide, 2) << kind;
            EXPECT_NEAR(page.height, c.high, 2) << kind;
            // Guards the look at x = 200 below, which would lie outside an empty or narrow
            // picture.
            ASSERT_GT(page.width, 200);
            EXPECT_EQ(page.at(100, 100), (std::array<int, 3>{0, 0, 0})) << kind;
            // The box ends at 5000 * 96 / 2540 = 188 pixels. With no form its place counts from
            // the corner of the paper, without a margin.
            EXPECT_EQ(page.at(200, 100), (std::array<int, 3>{255, 255, 255})) << kind;
        }
}

TEST_F(JobCalls, MetafilesHaveTheSizeOfTheCallElseOfTheirPaper) {
    for (const auto& [width, height, wide, high] :
         {std::array{0, 0, 21001, 29700}, std::array{10000, 20000, 10000, 20000}}) {
        const int job = oxCreate(OX_KIND_METAFILES, 0, 0, 0, width, height, path("pages").c_str());
        EXPECT_EQ(oxStartDoc(job, "Test", ""), 0);
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
        const Bytes file = contentOf(path("pages"));
        std::array<std::int32_t, 2> size{};
        // Keeps the copy below inside the file.
        ASSERT_GT(file.size(), 16U);
        // Two 32-bit numbers from byte 8 on are the width and the height of the page in 0.01 mm.
        // They are copied because the bytes need not be aligned for integers.
        std::memcpy(size.data(), &file[8], sizeof size);
        EXPECT_NEAR(size[0], wide, 2);
        EXPECT_NEAR(size[1], high, 2);
    }
}

TEST_F(JobCalls, TheWordsOfAPdfHoldAnyCharacter) {
    const int job = createWithForm(OX_KIND_PDF, path("words.pdf"));
    // From here on the texts of the caller are read as UTF-8, which the source strings are in.
    oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8);
    EXPECT_EQ(oxSetString(job, OX_TEXT_PDF_AUTHOR, "𠮷田 José"), 0);
    // This key refuses characters that the one for the author takes.
    EXPECT_EQ(oxSetString(job, OX_TEXT_PDF_USER, "𠮷𠮷"), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxStartDoc(job, "", ""), 0);
    // Belongs to the document that is aborted next and must not turn up in the one after it, which
    // the last line checks.
    EXPECT_EQ(oxSetString(job, OX_TEXT_BOOKMARK, "another customer"), 0);
    EXPECT_EQ(oxAbortDoc(job), 0);
    EXPECT_EQ(oxStartDoc(job, "𠮷野", ""), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    EXPECT_EQ(oxSetString(job, OX_TEXT_BOOKMARK, "𠮷川"), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
    // In its JSON qpdf marks text with "u:". The pattern has the quotes at both ends, so the words
    // must be the whole string and not a part of a longer one.
    const std::string text = "qpdf --json " + path("words.pdf") + " | grep -q '\"u:";
    for (const char* words : {"𠮷田 José", "𠮷野", "𠮷川"})
        EXPECT_EQ(std::system((text + words + "\"'").c_str()), 0) << words;
    EXPECT_NE(std::system((text + "another customer\"'").c_str()), 0);
}

// A form of two kilobytes must not take all memory.
TEST_F(JobCalls, APageThatIsTooLargeIsRefused) {
    test::FormWriter form;
    PageParameters& page = form.addPage().header.page;
    // In twentieths of a point, so the page would be about 666,666 pixels wide and as many high at
    // 96 dpi, more than 400 billion pixels.
    page.paperWidth = page.paperHeight = 10'000'000;
    form.save(path("huge.oxf"));
    for (const int kind : {OX_KIND_PNG, OX_KIND_TIFF, OX_KIND_PDF}) {
        int job = create(kind);
        // Setting the form succeeds, as no page is needed before the document starts. The refusal
        // comes from oxStartDoc here, and from oxSetForm when the document is already running.
        EXPECT_EQ(oxSetForm(job, path("huge.oxf").c_str(), 1, "", 100, 0, 0), 0);
        EXPECT_EQ(oxStartDoc(job, "Test", ""), OX_ERR_MEMORY) << kind;
        // The result is not checked, because it depends on the kind: a PDF without pages closes
        // with an error.
        oxClose(job);
        job = createWithForm(kind);
        EXPECT_EQ(oxStartDoc(job, "Test", ""), 0);
        EXPECT_EQ(oxSetForm(job, path("huge.oxf").c_str(), 1, "", 100, 0, 0), OX_ERR_MEMORY);
        oxClose(job);
    }
    const int job = create(OX_KIND_BITMAP);
    EXPECT_EQ(oxCreateBitmap(job, 10'000'000, 10'000'000), OX_ERR_MEMORY);
    oxClose(job);
}

TEST_F(JobCalls, CreationTellsWhyItRefuses) {
    // Creation gives -1 for any refusal, and the reason has to be fetched with oxGetOpenError:
    // -100 for a kind that cannot be created, -101 for a window job without a window.
    for (const int kind : {0, 4, 5, 6, 7, 8, 14, 21}) {
        EXPECT_EQ(create(kind), -1) << kind;
        EXPECT_EQ(oxGetOpenError(), -100) << kind;
    }
    EXPECT_EQ(create(OX_KIND_WINDOW), -1);
    EXPECT_EQ(oxGetOpenError(), -101);
    EXPECT_EQ(oxClose(create(OX_KIND_BITMAP)), 0);
    // A creation that succeeds clears the reason left by the failed one before.
    EXPECT_EQ(oxGetOpenError(), 0);
}

TEST_F(JobCalls, AFormIsLookedForInTheFormFolderFirst) {
    const int job = create(OX_KIND_PNG);
    EXPECT_EQ(oxSetForm(job, "C:\\forms\\a4.oxf", 1, "", 100, 0, 0), OX_ERR_OPEN_FILE);
    // With a form folder set, only the name after the last backslash counts, so a path from
    // another machine finds a4.oxf in the folder of the test.
    EXPECT_EQ(oxSetString(job, 1, path("").c_str()), 0);
    EXPECT_EQ(oxSetForm(job, "C:\\forms\\a4.oxf", 1, "", 100, 0, 0), 0);
    // The form is not in this folder, so the path is tried as it was given.
    EXPECT_EQ(oxSetString(job, 1, "/no/such/folder"), 0);
    EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 1, "", 100, 0, 0), 0);
    EXPECT_EQ(oxClose(job), 0);
}

TEST_F(JobCalls, AMonochromePageIsGreyWhateverTheCallerColoured) {
    const int job = createWithForm(OX_KIND_PNG);
    ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    {
        const auto context = findJob(job);
        // Red is the lowest byte, so this is pure red. The brush is held only inside the braces
        // and is given back before the page ends.
        const SelectedObject brush{*context, platform::CreateSolidBrush(0x0000FF)};
        devRectangle(*context, 0, 0, 50, 50);
    }
    // Switched to monochrome after the drawing, so the finished page is made grey and not the
    // colours as they are set. Red counts 0.299 in the brightness: 0.299 * 255 is 76.
    oxSetLong(job, 6, 0);
    ASSERT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(pictureOfPng(documentOf(job)).at(20, 20), (std::array<int, 3>{76, 76, 76}));
    EXPECT_EQ(oxAbortDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
}

TEST_F(JobCalls, AWindowJobDrawsOnTheWindowOrOnABitmapOfItsOwn) {
    const platform::HWND window = platform::createWindowSurface(300, 200);
    const int job = oxCreate(OX_KIND_WINDOW, window, 0, 0, 0, 0, "");
    ASSERT_GT(job, 0) << oxGetOpenError();
    ASSERT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 1, "", 50, 0, 0), 0);
    ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    draw(job, 0);
    EXPECT_EQ(oxEndPage(job), 0);
    const auto pixelOfWindow = [&] {
        const platform::WindowPixels pixels = platform::windowPixels(window);
        // The mask drops the highest byte. What remains has red on top, the reverse of the order
        // that draw uses: 0x10203 is seen as 0x030201.
        return pixels.data.get()[100 * pixels.stride + 100] & 0xFFFFFF;
    };
    EXPECT_EQ(pixelOfWindow(), 0x030201U);

    // From here on the job draws on the bitmap. Key 7 gives its handle, and the window must keep
    // the colour of the first box.
    ASSERT_EQ(oxCreateBitmap(job, 5080, 2540), 0);
    draw(job, 2);
    // GetPixel answers in the same order of bytes that colours are set in, so 0x10203 * 3 appears
    // unchanged as 0x030609.
    EXPECT_EQ(platform::GetPixel(oxGetLong(job, 7), 100, 50), 0x030609U);
    EXPECT_EQ(pixelOfWindow(), 0x030201U);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxClose(job), 0);
    platform::destroyWindowSurface(window);
}

TEST_F(JobCalls, SettingsAreCheckedAndAnswered) {
    const int job = createWithForm(OX_KIND_PNG);
    struct Number {
        int key, value, result;
    };
    // Values are mostly taken from both sides of a limit: key 3 refuses 200 and takes 201, and key
    // 35 refuses 0 and 101. Refusals give -2.
    for (const auto& [key, value, result] :
         {Number{1, -1, -2},   Number{1, 0, 0},     Number{2, 5, -2},  Number{2, 14, 0},
          Number{3, 41, -2},   Number{3, 200, -2},  Number{3, 201, 0}, Number{3, 1000, 0},
          Number{4, 2, -2},    Number{5, 0, -2},    Number{13, 99, 0}, Number{35, 0, -2},
          Number{35, 101, -2}, Number{38, 10, -2},  Number{41, 2, 0},  Number{41, 4, -2},
          Number{46, 3, -2},   Number{52, -100, 0}, Number{17, 1, -2}, Number{70, 12345, 0}})
        EXPECT_EQ(oxSetLong(job, key, value), result) << key << " " << value;
    struct Text {
        int key;
        const char* text;
        int result;
    };
    // A null text is accepted for key 3, while an empty one is refused for keys 1 and 34. The
    // bytes above 0x7F are escaped, so they do not depend on the encoding of the source.
    for (const auto& [key, text, result] :
         {Text{1, "", -2}, Text{1, "/tmp", 0}, Text{3, nullptr, 0}, Text{4, "|", -2},
          Text{4, "\t", 0}, Text{20, "secret", 0}, Text{34, "", -2}, Text{53, "/tmp/x.png", 0},
          Text{54, "20190501:R:x:abcd", -2}, Text{54, "20190501:R:\x97\xDF:\x97\xDF\x98\x61", 0},
          Text{99, "x", -2}})
        EXPECT_EQ(oxSetString(job, key, text), result) << key;
    EXPECT_EQ(oxSetStringW(job, 19, u"Page"), 0);
    // Key 1 is accepted by oxSetString but not in the wide form.
    EXPECT_EQ(oxSetStringW(job, 1, u"Page"), -2);
    // The numbers of the keys mean other things for reading than for setting: key 3 was set to
    // 1000 above and answers the width of the paper, 2100 in 0.1 mm. Keys 26 and 27 are that paper
    // less 10 mm on each side: 2100 - 200 and 2970 - 200.
    const std::pair<int, int> answers[] = {{1, 1},     {2, 9},     {3, 2100}, {4, 2970},
                                           {6, 2},     {8, 100},   {12, 0},   {24, 0},
                                           {26, 1900}, {27, 2770}, {28, -2}};
    for (const auto& [key, value] : answers) EXPECT_EQ(oxGetLong(job, key), value) << key;
    EXPECT_EQ(oxClose(job), 0);
}

TEST_F(JobCalls, ALineThatIsWiderThanAPixelIsSolidAndAStyledOneIsThin) {
    for (const int kind : {OX_KIND_PNG, OX_KIND_PDF}) {
        const int job = createWithForm(kind, path("line"));
        const auto context = findJob(job);
        // Style and width push each other out: choosing a style sets the width to 1, and choosing
        // a width above that sets the style back to 0.
        oxSetLong(job, 2, 3);
        EXPECT_EQ(context->attributes.lineWidth, 1);
        oxSetLong(job, 1, 30);
        EXPECT_EQ(context->attributes.lineStyle, 0) << kind;
        oxSetLong(job, 6, 0);
        // Red is set after the change to monochrome, and the text colour stays black.
        oxSetLong(job, 7, 0x0000FF);
        EXPECT_EQ(context->attributes.textColour, 0U) << "monochrome";
        // Not checked, as the PDF job was never started and closes with an error.
        oxClose(job);
    }
}

TEST_F(JobCalls, TheCellsOfALabelSheetAreFilledInTurn) {
    test::FormWriter form;
    SectionHeader& sheet = form.addPage().header;
    sheet.labelMode = 1;
    // Two across and three down make six cells, so key 13 takes 1 to 6 for this form. A form
    // without labels accepts 99, as the test of the settings shows.
    sheet.labelsAcross = 2;
    sheet.labelsDown = 3;
    sheet.labelWidth = 3000;
    sheet.labelHeight = 2000;
    sheet.labelGapX = 100;
    sheet.labelGapY = 50;
    form.save(path("label.oxf"));
    const int job = create(OX_KIND_PNG);
    ASSERT_EQ(oxSetForm(job, path("label.oxf").c_str(), 1, "", 100, 0, 0), 0);
    EXPECT_EQ(oxSetLong(job, 13, 0), -2);
    EXPECT_EQ(oxSetLong(job, 13, 7), -2);
    // Cells count along the row first. Cell 4 has index 3, column 3 % 2 = 1 and row 3 / 2 = 1, so
    // it lies one width and gap to the right, 3000 + 100, and one height and gap down, 2000 + 50.
    EXPECT_EQ(oxSetLong(job, 13, 4), 0);
    const auto context = findJob(job);
    EXPECT_EQ(context->view.printOffsetX, 3100);
    EXPECT_EQ(context->view.printOffsetY, 2050);
    EXPECT_EQ(oxClose(job), 0);
}

TEST_F(JobCalls, ADocumentKeepsTheFormThatItBeganWith) {
    // The new version has its sections in the other order, and nothing in them.
    const auto save = [&](std::initializer_list<const char*> keys, bool filled) {
        test::FormWriter form(901);
        form.header.page.areaHeight = 4300;
        for (const char* const key : keys) {
            test::FormPage& section = form.addPage(key);
            section.header.labelHeight = 2000;
            if (filled && std::string_view(key) == "line") section.box(0, 0, 1000, 500).fpat = 1;
        }
        form.save(path("list.oxf"));
    };
    // Saves the full form, sets it, lets meanwhile change the file, and only then starts the
    // document. Saving it anew on each call undoes what the call before did to the file, so the
    // two runs compared below can come in either order.
    const auto draw = [&](std::int32_t kind, const std::function<void()>& meanwhile) {
        save({"head", "line", "total"}, true);
        const int job = create(kind);
        EXPECT_EQ(oxSetForm(job, path("list.oxf").c_str(), 1, "", 100, 0, 0), 0);
        meanwhile();
        EXPECT_EQ(oxStartDoc(job, "List", ""), 0);
        // Chosen after the file was replaced. Taking the section from the new version would give
        // an empty one, or another one by its place, and the box would be missing.
        EXPECT_EQ(oxSetSection(job, "line"), 0);
        EXPECT_EQ(oxDrawSection(job, 1), 0);
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        const auto document = documentOf(job);
        EXPECT_EQ(oxClose(job), 0);
        return document;
    };
    for (const std::int32_t kind : {OX_KIND_PNG, OX_KIND_REPORT})
        EXPECT_EQ(draw(kind, [&] { save({"total", "line"}, false); }), draw(kind, [] {})) << kind;
}

TEST_F(JobCalls, SectionsFollowEachOtherDownThePage) {
    test::FormWriter form(901);
    // Room for two sections of 2000 but not for a third, which would need 6000.
    form.header.page.areaHeight = 4300;
    for (const char* key : {"head", "line"}) {
        test::FormPage& section = form.addPage(key);
        section.header.labelHeight = 2000;
        section.box(0, 0, 1000, 500).fpat = 1;
    }
    form.save(path("list.oxf"));
    const int job = create(OX_KIND_PNG);
    // The number 5 is beyond the two sections and is accepted all the same, since the section is
    // chosen by its name later.
    ASSERT_EQ(oxSetForm(job, path("list.oxf").c_str(), 5, "", 100, 0, 0), 0);
    ASSERT_EQ(oxStartDoc(job, "List", ""), 0);
    EXPECT_EQ(oxSetSection(job, ""), OX_ERR_SECTION_NAME);
    EXPECT_EQ(oxSetSection(job, "foot"), OX_ERR_PAGE_INDEX);
    EXPECT_EQ(oxSetSection(job, "line"), 0);
    EXPECT_EQ(oxDrawSection(job, 4), OX_ERR_ARGUMENT);  // and takes no room
    EXPECT_EQ(oxDrawSection(job, 1), 0);
    // The second section is still drawn. The 1 tells the caller to end the page before the next
    // one, and both drawing and choosing a section are refused until then.
    EXPECT_EQ(oxDrawSection(job, 1), 1) << "no room for a third";
    EXPECT_EQ(oxDrawSection(job, 1), OX_ERR_SECTION_ROOM);
    EXPECT_EQ(oxSetSection(job, "head"), OX_ERR_SECTION_ROOM);
    EXPECT_EQ(oxEndPage(job), 0);
    const Picture page = pictureOfPng(documentOf(job));
    // The area begins 10 mm from the corner, a section is 133 pixels high.
    for (const int y : {50, 183}) EXPECT_EQ(page.at(60, y)[0], 0) << y;
    for (const int y : {20, 90, 316}) EXPECT_EQ(page.at(60, y)[0], 255) << y;
    EXPECT_EQ(oxGetLong(job, 25), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
}

TEST_F(JobCalls, APrinterJobPrintsIntoAFile) {
    const int job = createWithForm(OX_KIND_PRINTER);
    // For a printer job the file is named here and not at the creation.
    ASSERT_EQ(oxStartDoc(job, "Test", path("printed.pdf").c_str()), 0);
    draw(job, 1);
    EXPECT_GT(oxGetLong(job, 5), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
    EXPECT_EQ(std::system(("qpdf --check " + path("printed.pdf") + " >/dev/null").c_str()), 0);

    const int gone = createWithForm(OX_KIND_PRINTER);
    ASSERT_EQ(oxStartDoc(gone, "Test", path("aborted.pdf").c_str()), 0);
    EXPECT_EQ(oxAbortDoc(gone), 0);
    EXPECT_EQ(oxClose(gone), 0);
    // An aborted print leaves nothing at the path, not even an empty file.
    EXPECT_FALSE(std::filesystem::exists(path("aborted.pdf")));
}

TEST_F(JobCalls, AnXpsJobLeavesItsDocumentAtTheOutputPath) {
    const int job = createWithForm(OX_KIND_XPS, path("out.xps"));
    // Settings may name the printer that they come from.
    ASSERT_EQ(oxSetDevMode(job, 1, "OxelReport PDF", "1,9"), 0);
    ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    draw(job, 1);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    // Read while the job is still open: the file is complete once the document has ended.
    EXPECT_EQ(documentOf(job), contentOf(path("out.xps")));
    EXPECT_EQ(oxClose(job), 0);
    const Bytes file = contentOf(path("out.xps"));
    ASSERT_GT(file.size(), 4U);
    // An XPS document is a zip archive, and those begin with these two letters.
    EXPECT_EQ(std::string(file.begin(), file.begin() + 2), "PK");
}

TEST_F(JobCalls, AKilledJobLeavesNoWorkFile) {
    std::filesystem::create_directory(path("work"));
    for (const int kind : {OX_KIND_XPS, OX_KIND_METAFILES}) {
        const pid_t child = ::fork();
        // The child changes only its own environment, so work files of its job go to the folder
        // that the parent looks into afterwards. It leaves without ending the document, without
        // oxClose and without destructors, so nothing gets the chance to tidy up.
        if (child == 0) {
            ::setenv("TMPDIR", path("work").c_str(), 1);
            const int job = createWithForm(kind, path("work/output"));
            oxStartDoc(job, "", "");
            draw(job, 1);
            oxEndPage(job);
            ::_exit(HasFailure() ? 1 : 0);
        }
        int status = -1;
        ::waitpid(child, &status, 0);
        // Checks that failed in the child are known only there and come back through its exit
        // status. Without this, a job that was never made would pass as one that left nothing.
        EXPECT_EQ(status, 0) << kind;
        EXPECT_TRUE(std::filesystem::is_empty(path("work"))) << kind;
    }
}

TEST_F(JobCalls, EachPageOfAnXpsDocumentHasThePaperOfItsForm) {
    test::FormWriter form;
    form.addPage();
    // The second page lies on its side: width and height are swapped along with the orientation.
    PageParameters& lying = form.addPage().header.page;
    lying.orientation = 2;
    std::swap(lying.paperWidth, lying.paperHeight);
    form.save(path("turned.oxf"));
    const int job = create(OX_KIND_XPS, path("out.xps"));
    ASSERT_EQ(oxSetForm(job, path("turned.oxf").c_str(), 1, "", 100, 0, 0), 0);
    ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    ASSERT_EQ(oxEndPage(job), 0);
    // The form of the second page is set after the first page has ended, so the new paper must
    // hold for that page alone.
    ASSERT_EQ(oxSetForm(job, path("turned.oxf").c_str(), 2, "", 100, 0, 0), 0);
    draw(job, 1);
    ASSERT_EQ(oxEndPage(job), 0);
    ASSERT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
    // Sizes in XPS are in 1/96 inch, so a lying A4 sheet is 1122 wide and 793 high. The pattern
    // wants both in the same tag.
    const std::string command =
        "unzip -p " + path("out.xps") +
        " Documents/1/Pages/2.fpage | grep -q 'Width=\"1122[^>]*Height=\"793'";
    EXPECT_EQ(std::system(command.c_str()), 0);
}

// Readers would smooth a picture of them.
TEST_F(JobCalls, BarsInAnXpsDocumentArePathsWhicheverJobMakesIt) {
    for (const int kind : {OX_KIND_XPS, OX_KIND_PRINTER}) {
        const int job = create(kind, path("bars.xps"));
        if (kind == OX_KIND_PRINTER) {
            // A printer job writes XPS if its settings name this printer, so both kinds can be
            // checked in the same way.
            ASSERT_EQ(oxSetDevMode(job, 1, "Microsoft XPS Document Writer", ","), 0);
        }
        ASSERT_EQ(oxStartDoc(job, "Bars", path("bars.xps").c_str()), 0);
        char text[100];
        // Twelve digits are given. The thirteenth of a JAN code is the check digit.
        EXPECT_EQ(oxDrawBarcode(job, 1000, 1000, 1000, "", 0, OX_BARCODE_JAN13, 0, 0,
                                "490123456789", text),
                  0);
        ASSERT_EQ(oxEndPage(job), 0);
        ASSERT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
        const std::string page = "unzip -p " + path("bars.xps") + " Documents/1/Pages/1.fpage";
        EXPECT_EQ(std::system((page + " | grep -q '<Path'").c_str()), 0) << kind;
        // grep ends with a status other than 0 when it finds nothing, which is what is wanted
        // here.
        EXPECT_NE(std::system((page + " | grep -q ImageBrush").c_str()), 0) << kind;
    }
}

TEST_F(JobCalls, APictureMadeBeforeTheDocumentGivesWayToItsPages) {
    const int job = createWithForm(OX_KIND_PNG);
    // Has another size than a page of the form, so the width of 793 below tells which of the two
    // was drawn on.
    ASSERT_EQ(oxCreateBitmap(job, 5080, 2540), 0);
    ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    for (int page = 0; page < 2; ++page) {
        draw(job, 1);
        ASSERT_EQ(oxEndPage(job), 0);
        const Picture picture = pictureOfPng(documentOf(job));
        EXPECT_EQ(picture.width, 793);
        // Seed 1 gives 0x10203 * 2 = 0x20406, with red in the lowest byte.
        EXPECT_EQ(picture.at(100, 100), (std::array<int, 3>{6, 4, 2}));
    }
    ASSERT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
}

TEST_F(JobCalls, PagesOfTheSmallestAndTheLargestZoomAreMade) {
    const int picture = create(OX_KIND_PNG);
    ASSERT_EQ(oxSetForm(picture, path("a4.oxf").c_str(), 1, "", 1, 0, 0), 0);
    ASSERT_EQ(oxStartDoc(picture, "Test", ""), 0);
    EXPECT_EQ(oxEndPage(picture), 0);
    // One percent of the zoom would leave nothing of the 16 percent, so the scale is held at 1
    // percent: the 4960 pixels of A4 at 600 dpi become 49.
    EXPECT_EQ(pictureOfPng(documentOf(picture)).width, 49);
    EXPECT_EQ(oxClose(picture), 0);

    const int printer = create(OX_KIND_PRINTER);
    ASSERT_EQ(oxSetForm(printer, path("a4.oxf").c_str(), 1, "", 1000, 0, 0), 0);
    ASSERT_EQ(oxStartDoc(printer, "Test", path("printed.pdf").c_str()), 0);
    // A zoom of 1000 must not make the page ten times as wide. It stays near the 4960 pixels that
    // the sheet has at 600 dpi.
    EXPECT_LT(findJob(printer)->shadow.width, 5000) << "gigabytes for what no sheet can show";
    EXPECT_EQ(oxEndPage(printer), 0);
    EXPECT_EQ(oxEndDoc(printer), 0);
    EXPECT_EQ(oxClose(printer), 0);
}

TEST_F(JobCalls, AFileThatIsNoFormLeavesTheFormThatWasSet) {
    const int job = createWithForm(OX_KIND_PNG);
    std::ofstream(path("text.oxf")) << std::string(1000, 'x');
    EXPECT_EQ(oxSetForm(job, path("text.oxf").c_str(), 1, "", 100, 0, 0), OX_ERR_NOT_A_FORM);
    // Page number 0 asks for the page by its key, and an empty key matches none.
    EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 0, "", 100, 0, 0), OX_ERR_PAGE_KEY);
    // Still the width of A4, so neither failure took the form away.
    EXPECT_EQ(oxGetLong(job, 3), 2100);
    EXPECT_EQ(oxSetForm(job, path("a4.oxf").c_str(), 3, "", 100, 0, 0), OX_ERR_PAGE_INDEX);
    // A page number that is too high does drop the form, unlike the two failures before, and the
    // paper has no width any more.
    EXPECT_EQ(oxGetLong(job, 3), 0);
    EXPECT_EQ(oxClose(job), 0);
}

TEST_F(JobCalls, APdfIsWrittenAtTheEndOrTakenByTheCaller) {
    const int job = createWithForm(OX_KIND_PDF, path("out.pdf"));
    ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    // This setting is accepted before a document starts, but not while one is running.
    EXPECT_EQ(oxSetLong(job, 41, 2), OX_ERR_STARTED);
    draw(job, 1);
    ASSERT_EQ(oxEndPage(job), 0);
    ASSERT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
    const Bytes file = contentOf(path("out.pdf"));
    EXPECT_EQ(std::string(file.begin(), file.begin() + 5), "%PDF-");

    const int kept = createWithForm(OX_KIND_PDF);
    ASSERT_EQ(oxStartDoc(kept, "Test", ""), 0);
    EXPECT_EQ(oxEndPage(kept), 0);
    EXPECT_EQ(oxEndDoc(kept), 0);
    // Without a path the PDF stays with the job, and closing gives no error although it was
    // written nowhere.
    EXPECT_FALSE(documentOf(kept).empty());
    EXPECT_EQ(oxClose(kept), 0);
    EXPECT_EQ(oxClose(createWithForm(OX_KIND_PDF)), OX_ERR_EMPTY_PDF);
    const int lost = createWithForm(OX_KIND_PDF, path("no/such/folder.pdf"));
    oxStartDoc(lost, "Test", "");
    oxEndPage(lost);
    oxEndDoc(lost);
    // The path cannot be written, and closing the job still tells the caller so, even one who
    // ignored the results of the calls before.
    EXPECT_EQ(oxClose(lost), OX_ERR_WRITE_FILE);
}

TEST_F(JobCalls, AnObjectCapturedForAPdfBringsTheShapesUnderItAlong) {
    const int job = createWithForm(OX_KIND_PDF, path("out.pdf"));
    ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    {
        const auto context = findJob(job);
        const auto box = [&](platform::COLORREF colour, int left, int top, int right, int bottom) {
            const SelectedObject brush{*context, platform::CreateSolidBrush(colour)};
            devRectangle(*context, left, top, right, bottom);
        };
        // Puts the red box into the PDF as a shape. The green one is then drawn while capturing
        // and reaches the PDF as a picture.
        context->pdfWriter->setFill({1, platform::RGB(255, 0, 0)});
        box(platform::RGB(255, 0, 0), 100, 100, 300, 300);
        context->pdfCapture = true;
        // Must stay in a named variable: what it changed is put back when it goes at the end of
        // the braces.
        const Restored raster = beginObjectRaster(*context, BOX2, 101, true, nullptr);
        box(platform::RGB(0, 255, 0), 150, 150, 200, 200);
        growDirtyRect(*context, {150, 150, 200, 200}, 20);
        // Has to come before the capture is switched off, while the green box is still only in the
        // raster.
        flushDirtyRect(*context);
        context->pdfCapture = false;
    }
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);
    // At 144 dpi the pixels of the picture match the device pixels that the boxes were drawn in,
    // so the same numbers can be looked up.
    const std::string command =
        "pdftoppm -r 144 -png -singlefile " + path("out.pdf ") + path("out");
    ASSERT_EQ(std::system(command.c_str()), 0);
    const Picture page = pictureOfPng(contentOf(path("out.png")));
    EXPECT_EQ(page.at(175, 175), (std::array<int, 3>{0, 255, 0}));
    // Outside the green box but within 20 pixels of it, so inside the part that was captured. Red
    // here shows that the shape underneath was not covered by white.
    EXPECT_EQ(page.at(140, 140), (std::array<int, 3>{255, 0, 0}));
    EXPECT_EQ(page.at(50, 50), (std::array<int, 3>{255, 255, 255}));
}

TEST_F(JobCalls, JobsOfManyThreadsDoNotMeet) {
    constexpr int kThreads = 8;
    test::FormWriter form;
    const int fonts[] = {form.addFont("ＭＳ 明朝"), form.addFont("ＭＳ ゴシック")};
    for (int i = 0; i < kThreads; ++i) {
        test::FormPage& page = form.addPage();
        page.text(500, 500, 8000, 1500, fonts[i % 2], 120 + i, "見積書 No. " + std::to_string(i));
        Box2Record& box = page.box(500 + 100 * i, 3000, 4000, 2000);
        // Neighbouring pages differ in font, size and fill, so a mix-up between threads shows in
        // the result. Pages 0 and 2 get 6 and 8, pages 1 and 3 get 101 and 102.
        box.fpat = static_cast<std::int16_t>(i % 2 ? 101 + i / 2 : 6 + i);
        box.attributes.shadowOn = 1;
    }
    form.save(path("pages.oxf"));

    const auto makePages = [&](int thread) {
        const int kinds[] = {OX_KIND_BITMAP, OX_KIND_PDF, OX_KIND_PNG};
        Bytes document;
        for (const int kind : kinds) {
            const int job = create(kind);
            EXPECT_EQ(oxSetForm(job, path("pages.oxf").c_str(), thread + 1, "", 100, 0, 0), 0);
            EXPECT_EQ(oxStartDoc(job, "Test", ""), 0);
            EXPECT_EQ(oxDrawForm(job, 1), 0);
            EXPECT_EQ(oxEndPage(job), 0);
            EXPECT_EQ(oxEndDoc(job), 0);
            // Overwritten for each kind, so the PNG, the last one, is what gets compared. The
            // others are only checked for not being empty.
            document = documentOf(job);
            EXPECT_FALSE(document.empty());
            EXPECT_EQ(oxClose(job), 0);
        }
        return document;
    };
    // Has its full size before the threads start. Each thread writes to its own element, so no
    // lock is needed.
    std::vector<Bytes> documents(kThreads);
    std::vector<std::thread> threads;
    for (int i = 0; i < kThreads; ++i)
        threads.emplace_back([&, i] { documents[static_cast<std::size_t>(i)] = makePages(i); });
    for (std::thread& thread : threads) thread.join();
    // The same pages are made again one after the other, with no other thread at work, and serve
    // as the measure.
    for (int i = 0; i < kThreads; ++i)
        EXPECT_TRUE(documents[static_cast<std::size_t>(i)] == makePages(i)) << i;
    // Shows that the comparison can tell the pages apart at all.
    EXPECT_NE(documents[0], documents[1]);
}

TEST_F(JobCalls, ThreadsThatShareAJobWaitForEachOther) {
    for (int round = 0; round < 5; ++round) {
        const int job = createWithForm(OX_KIND_PDF);
        EXPECT_EQ(oxStartDoc(job, "Test", ""), 0);
        std::vector<std::thread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&] {
                // Until another thread has closed the job.
                while (oxDrawBox(job, 1000, 1000, 5000, 5000, 0, 0) != OX_ERR_HANDLE) {
                    // The results are not checked, since another thread may end the page, or the
                    // main one abort the document, between any two calls.
                    oxSetForm(job, path("a4.oxf").c_str(), 1, "", 100, 0, 0);
                    oxEndPage(job);
                }
            });
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_EQ(oxAbortDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
        // Joining has to follow oxClose, because the loops end only when the handle is refused. It
        // also has to happen within the round, as the threads refer to its job variable.
        for (std::thread& thread : threads) thread.join();
    }
}

}  // namespace
}  // namespace ox
