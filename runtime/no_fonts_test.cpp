// A container without fonts: pages that would lack their letters are told, those without stay fine.
#include <gtest/gtest.h>
#include <stdlib.h>

#include <array>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>

#include "engine/recording/player.h"
#include "include/oxrapi101.h"
#include "platform/emf.h"
#include "platform/files.h"
#include "platform/gdi.h"
#include "tests/support/form_writer.h"
#include "tests/support/temp_folder.h"

namespace {

// Draws text in a process whose fontconfig setup leads to no fonts and checks which calls report
// it. The first test finds the variable unset, writes the setup and starts the same program again
// with it; the other tests return at once in the outer process. In the inner process all three run
// in the order they stand here. They share the folder named in the setup, and the last test puts a
// font there, so tests that need a process without fonts must come before it.
constexpr const char* kFonts = "FONTCONFIG_FILE";

// The test goes on in a process that knows no fonts yet.
void runAgainWithoutFonts(const std::string& folder) {
    // The setup names one folder, none, which does not exist until the last test creates it. The
    // stream is a temporary, so the file is closed and complete before the program starts.
    const std::string list = folder + "/fonts.conf";
    std::ofstream(list) << "<fontconfig><dir>" << folder << "/none</dir></fontconfig>";
    // Resolved here because in the command itself /proc/self would mean the shell.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    const std::string command =
        std::string(kFonts) + "=" + list + " '" + program + "' --gtest_filter=WithoutFonts.* >&2";
    // The inner run ends with 0 only if none of its tests failed, so its failures show up here as
    // one.
    EXPECT_EQ(std::system(command.c_str()), 0);
}

// Text is all that is drawn into the picture, so playing it depends on a font. The 4 is the number
// of characters in Logo.
void makeMetafile(const std::string& path) {
    const platform::RECT frame{0, 0, 2000, 2000};
    const platform::HDC dc = platform::CreateEnhMetaFile(0, path.c_str(), &frame, nullptr);
    platform::TextOutW(dc, 0, 0, u"Logo", 4);
    platform::DeleteEnhMetaFile(platform::CloseEnhMetaFile(dc));
}

TEST(WithoutFonts, TextsFailOnEveryOutputButReportDocuments) {
    const ox::test::TempFolder folder;
    // The inner process has the variable set and goes on below, which keeps it from starting
    // itself again. The folder lives until that process has ended, as the call waits for it.
    if (!::getenv(kFonts)) return runAgainWithoutFonts(folder.path());

    const std::string output = folder.path() + "/output";
    const std::string form = folder.path() + "/form.oxf";
    ox::test::FormWriter writer;
    writer.addPage("lines").box(500, 500, 2000, 2000);
    const int font = writer.addFont("ＭＳ ゴシック");
    writer.addPage("text").text(500, 3000, 4000, 400, font, 105, "請求書");
    writer.addPage("field").data(500, 3000, 4000, 400, font, 105, "name", "&&&&&");
    const std::string picture = folder.path() + "/logo.emf";
    makeMetafile(picture);
    writer.addPage("picture").big(500, 3000, 4000, 4000, 12, true, "logo\t1\t0\t" + picture);
    writer.save(form);

    struct Case {
        std::int32_t kind;
        std::array<std::int32_t, 2> errors;  // either of them
    };
    // A PDF may fail with either of two errors. The other kinds have one, written twice to fill
    // the pair, and for reports the pair of zeros makes expectError demand success.
    constexpr std::array kPdf = {OX_ERR_EMBED_FONT, OX_ERR_EMBED_CHARACTER};
    constexpr std::array kOther = {OX_ERR_FONT, OX_ERR_FONT};
    // What is recorded has its letters where it is shown.
    constexpr std::array kNone = {0, 0};
    for (const Case& c :
         {Case{OX_KIND_PDF, kPdf}, Case{OX_KIND_PNG, kOther}, Case{OX_KIND_TIFF, kOther},
          Case{OX_KIND_METAFILES, kOther}, Case{OX_KIND_XPS, kOther}, Case{OX_KIND_PRINTER, kOther},
          Case{OX_KIND_REPORT, kNone}}) {
        SCOPED_TRACE(c.kind);
        const std::int32_t job = oxCreate(c.kind, 0, 0, 0, 0, 0, output.c_str());
        ASSERT_GT(job, 0);
        const auto expectError = [&](std::int32_t result, const char* call) {
            EXPECT_TRUE(result == c.errors[0] || result == c.errors[1]) << call << ": " << result;
        };
        // Starts a document and leaves it open for the caller to end. The result of oxDrawForm is
        // handed back unchecked because it depends on the page: 0 for page 1, which has only a
        // box, and the error of the kind for pages 2 to 4.
        const auto drawPage = [&](std::int32_t page) {
            EXPECT_EQ(oxSetForm(job, form.c_str(), page, "", 100, 0, 0), 0);
            EXPECT_EQ(oxStartDoc(job, "", output.c_str()), 0);
            if (page == 3) {
                EXPECT_EQ(oxSetFieldText(job, "name", "ABC"), 0);
            }
            return oxDrawForm(job, OX_DRAW_ALL);
        };
        // The page and the document must end with 0 even after a call in them has failed.
        const auto end = [&] { return oxEndPage(job) == 0 && oxEndDoc(job) == 0; };
        // This document stays open for the direct calls below, so the barcode, text, chart and
        // picture share the page with the form.
        EXPECT_EQ(drawPage(1), 0);
        char digits[100];
        EXPECT_EQ(oxDrawBarcode(job, 1000, 5000, 1000, "", 0, OX_BARCODE_JAN13, 0, 0,
                                "4901234567894", digits),
                  0);
        expectError(oxDrawText(job, 1000, 1000, 9000, 2000, 0, 0, 0, 0, 0, 0, 0, "Total"), "text");
        expectError(
            oxDrawGraph(job, 2, 1000, 7000, 6000, 6000, "10,20", "Gothic,9,Gothic,9,Gothic,9",
                        "0,100,20,0,x,1", "a,0,16777215,0,1,0,1", "c,0,d,0"),
            "chart");
        expectError(oxDrawImage(job, 1000, 1000, 9000, 9000, 0, 1, picture.c_str()), "picture");
        EXPECT_TRUE(end());
        for (const std::int32_t page : {2, 3, 4}) {
            expectError(drawPage(page), ("page " + std::to_string(page)).c_str());
            EXPECT_TRUE(end());
        }
        oxClose(job);
        std::int32_t failed = 0;
        // The metafiles left at output are printed after the job is closed, and their text needs a
        // font again.
        if (c.kind == OX_KIND_METAFILES) {
            EXPECT_EQ(oxPrintCMF(100, 0, 0, 1, "", "", output.c_str(), &failed), OX_ERR_FONT);
        }
    }
}

// The tests below run in the process of the one above.
TEST(WithoutFonts, PagesOfReportDocumentsFailWhereTheyAreShown) {
    if (!::getenv(kFonts)) return;
    const ox::test::TempFolder folder;
    const std::string file = folder.path() + "/report";
    const std::string picture = folder.path() + "/logo.emf";
    makeMetafile(picture);
    const std::int32_t job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, file.c_str());
    EXPECT_EQ(oxStartDoc(job, "", ""), 0);
    EXPECT_EQ(oxDrawText(job, 1000, 1000, 9000, 2000, 0, 0, 0, 0, 0, 0, 0, "Total"), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxDrawImage(job, 1000, 1000, 9000, 9000, 0, 1, picture.c_str()), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    oxClose(job);

    ox::ReadError error{};
    const auto document = ox::ReportDocument::read(*platform::readFile(file), "", error);
    // Page 1 holds the text and page 2 the picture. Each gets a player of its own, so the failure
    // of the first cannot carry over to the second.
    for (const std::int32_t page : {1, 2}) {
        ox::Player player(document, {.output = {.kind = 12}});
        EXPECT_EQ(player.begin(), 0);
        EXPECT_EQ(player.playPage(page), OX_ERR_FONT) << page;
    }
}

TEST(WithoutFonts, AreFoundByTheNextDocumentOfTheSameJobWhenTheyCome) {
    if (!::getenv(kFonts)) return;
    const ox::test::TempFolder folder;
    const std::string output = folder.path() + "/output";
    // Both jobs stay open while the font arrives, as the test is about a later document of a job
    // that has already failed.
    std::array<std::int32_t, 2> jobs;
    for (std::size_t i = 0; i < jobs.size(); ++i) {
        jobs[i] = oxCreate(i ? OX_KIND_PDF : OX_KIND_PNG, 0, 0, 0, 0, 0, output.c_str());
        EXPECT_EQ(oxSetString(jobs[i], OX_TEXT_PDF_EMBED, "*"), 0);
    }
    // Makes a whole document of one page and returns only the result of the text, so it can be
    // repeated on the same job.
    const auto draw = [](std::int32_t job) {
        EXPECT_EQ(oxStartDoc(job, "", ""), 0);
        const std::int32_t drawn =
            oxDrawText(job, 1000, 1000, 9000, 2000, 0, 0, 0, 0, 0, 0, 0, "Total");
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        return drawn;
    };
    for (const std::int32_t job : jobs) EXPECT_NE(draw(job), 0);

    // Swapping the last part of the path turns fonts.conf into none, the folder that the setup
    // names.
    const std::filesystem::path fonts =
        std::filesystem::path(::getenv(kFonts)).replace_filename("none");
    std::filesystem::create_directory(fonts);
    for (const auto& file : std::filesystem::recursive_directory_iterator("/usr/share/fonts"))
        if (file.path().filename() == "ipag.ttf")
            std::filesystem::copy_file(file, fonts / "ipag.ttf");
    // One limit of 30 seconds serves both jobs. A job is drawn at least once even when the time is
    // used up, and drawn then keeps the last error for the check after the loop.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    for (const std::int32_t job : jobs) {
        std::int32_t drawn;
        while ((drawn = draw(job)) != 0 && std::chrono::steady_clock::now() < end)
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        EXPECT_EQ(drawn, 0);
        oxClose(job);
    }
}

}  // namespace
