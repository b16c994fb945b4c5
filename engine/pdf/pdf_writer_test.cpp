/*
 * Draws documents with PdfWriter, saves them and judges the result through command line tools:
 * qpdf for the structure, pdftotext, pdfinfo and pdffonts for what a reader finds, pdftoppm for
 * the look. A test in the fixture calls startDoc, then beginPage, drawing and endPage for its
 * pages, then save; only after that do the helpers that run a tool have a file to read. One writer
 * may make several documents in a test, which also shows that startDoc leaves nothing behind. The
 * tools and the named fonts have to be installed on the machine.
 */
#include "engine/pdf/pdf_writer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <stdio.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <random>
#include <sstream>
#include <thread>
#include <vector>

#include "engine/pdf/pdf_settings.h"
#include "engine/pdf/test_device.h"
#include "platform/codepage.h"
#include "platform/emf.h"
#include "tests/support/rendered_page.h"

namespace ox {
namespace {

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

// Raster operations for drawDib. The same bitmap drawn with both counts as two stored pictures in
// the test of pictures below.
constexpr std::uint32_t kCopy = 0x00CC0020;
constexpr std::uint32_t kAnd = 0x008800C6;

// Writes documents and looks at them with tools of others.
class PdfDocuments : public testing::Test {
  protected:
    // The size is in points, while drawing is in units of 1/144 inch: the page is 1190 units wide
    // and 1684 high.
    PdfDocuments() { writer.setPageSize(595, 842); }
    ~PdfDocuments() override { std::filesystem::remove(path); }

    // A new writer has fill 0, with which plain characters are not painted at all, and a test may
    // leave a hatch behind. So a page begins with a solid fill and black text.
    void beginPage() {
        writer.startPage();
        writer.beginPageContent();
        writer.setFill({1});
        writer.setTextColor(0);
    }
    void endPage() {
        writer.endPageContent();
        writer.endPage();
    }

    // Half-width characters advance by half as much. False when a character cannot be written.
    bool drawText(int x, int y, std::u16string_view text, bool multibyte = false) {
        // A character that fails does not stop the rest; failed then holds the last one that could
        // not be written.
        bool all = true;
        while (!text.empty()) {
            // May be two units long, so that a surrogate pair is passed on as one character.
            const auto character = text.substr(0, platform::firstCharLength(text));
            const int result =
                multibyte ? writer.textOut(x, y, platform::cp932FromUtf16(character), failed)
                          : writer.textOutW(x, y, character, failed);
            all = all && result == 0;
            // One byte in code page 932 means half-width. The 24 units of the others are 12
            // points, the em of a font of height 120, which most tests select.
            x += platform::cp932FromUtf16(character).size() == 1 ? 12 : 24;
            text.remove_prefix(character.size());
        }
        return all;
    }

    // The file also gets the zero byte that ends the document. A failed ASSERT leaves only this
    // helper, and the test goes on with whatever file there is.
    void save() {
        writer.endDoc();
        std::vector<char> bytes(writer.documentSize());
        ASSERT_TRUE(writer.copyDocument(bytes.data()));
        std::ofstream(path, std::ios::binary)
            .write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    }

    // What a tool says about the saved document; "%" stands for its file.
    std::string tell(std::string command) const {
        // Only the first "%" is replaced, and a command without one makes replace throw.
        command.replace(command.find('%'), 1, path);
        // Errors are read along with the output, because the tests look for warnings and for the
        // refusal of a password. In a pipeline this applies to the last command.
        FILE* pipe = popen((command + " 2>&1").c_str(), "r");
        std::string text;
        char part[4096];
        // Appending by count keeps zero bytes, which occur in the rendered images that are read
        // this way.
        while (const std::size_t count = fread(part, 1, sizeof part, pipe))
            text.append(part, count);
        pclose(pipe);
        return text;
    }
    // The options stand before --check, which is how a protected document gets its password.
    void expectSound(const std::string& options = "") const {
        const std::string report = tell("qpdf " + options + " --check %");
        EXPECT_THAT(report, HasSubstr("No syntax or stream encoding errors found"));
        EXPECT_THAT(report, Not(HasSubstr("WARNING")));
    }
    // All objects, streams unpacked.
    std::string unpacked() const { return tell("qpdf --qdf --object-streams=disable % -"); }
    // The first page's operators.
    std::string content() const {
        // In its QDF form qpdf puts this remark before a page's stream. The same form ends the
        // lines of the operators with a line feed alone, so the tests expect "\n" where the writer
        // puts "\r\n".
        const std::string all = unpacked();
        const std::size_t start = all.find("\nstream\n", all.find("%% Contents for page 1"));
        return all.substr(start, all.find("endstream", start) - start);
    }

    // Named after the test, so that tests running side by side do not overwrite each other's
    // document.
    const std::string path = testing::TempDir() + "ox_pdf_" +
                             testing::UnitTest::GetInstance()->current_test_info()->name() + ".pdf";
    TestDevice device;
    PdfWriter writer;
    char16_t failed = 0;
};

// The first document has no page at all, so its catalog has no page to open at and its outlines
// stay empty. The second shows the state that a page sets up before anything is drawn: filled
// text, black for lines and areas, a line of half a point without dashes.
TEST_F(PdfDocuments, BlankPagesAndNoPagesAreSound) {
    writer.startDoc("");
    save();
    expectSound();

    writer.startDoc("");
    beginPage();
    endPage();
    save();
    expectSound();
    EXPECT_THAT(content(), HasSubstr("q\n0 Tr\n0 0 0 RG\n0 0 0 rg\n0 Ts 0 j 2 J\n"
                                     "0.5 w\n[] 0 d\n"));
}

// The letters of an italic face are squeezed as they are; others are slanted when they are narrow.
TEST_F(PdfDocuments, NarrowItalicsSlantAsOnPaper) {
    writer.startDoc("");
    beginPage();
    for (const char* face : {"Arial", "IPAGothic"}) {
        // Half the width gives the factor 0.5, the first number of the text matrix. Arial brings
        // its own slant, which is multiplied by that factor to about 0.106, while IPAGothic gets
        // the fixed 0.33 at any width.
        writer.selectFont(device.dc, face, {.italic = true, .widthPercent = 50});
        drawText(100, 100, u"H");
    }
    endPage();
    save();
    EXPECT_THAT(content(), AllOf(HasSubstr("0.5 0 0.106"), HasSubstr("0.5 0 0.33 1")));
}

// Page by page the same text, a long one that repeats and another of its own.
TEST_F(PdfDocuments, PartsThatRepeatAreStoredOnceAndShownOnAllPages) {
    // Long enough, together with the line drawn after it, to be stored apart from the page; short
    // parts are not.
    const std::u16string form =
        u"御請求書 株式会社東京商事 営業部 御中 下記の通り御請求申し上げます";
    writer.startDoc("");
    for (const char16_t* number : {u"No.1", u"No.2", u"No.3"}) {
        beginPage();
        writer.selectFont(device.dc, "IPAGothic", {120});
        // Text before and after the repeated part shows that the page's own operators keep their
        // place around it.
        drawText(100, 100, u"先頭");
        writer.setRepeated(true);
        drawText(100, 200, form);
        drawText(100, 230, u"品名 数量 単価 金額 消費税 合計 振込先 備考 担当 検印");
        writer.setRepeated(false);
        drawText(100, 300, number);
        endPage();
    }
    save();
    expectSound();
    const std::string text = tell("pdftotext -layout % -");
    for (const char* shown : {"No.1", "No.2", "No.3"}) EXPECT_THAT(text, HasSubstr(shown));
    const auto count = [](const std::string& all, std::string_view part) {
        int found = 0;
        for (std::size_t at = 0; (at = all.find(part, at)) != all.npos; ++at) ++found;
        return found;
    };
    EXPECT_EQ(count(text, "東京商事"), 3);
    EXPECT_EQ(count(text, "先頭"), 3);
    const std::string glyph = "<8acb>";  // 請, twice in the form
    // The form's two characters would be found six times if its operators stood in each of the
    // three pages.
    EXPECT_EQ(count(unpacked(), glyph), 2);
}

// The first one is compressed piece by piece while it is drawn, around the parts that repeat.
TEST_F(PdfDocuments, LongPagesLookTheSameWhereverTheyStand) {
    writer.startDoc("");
    for (int page = 0; page < 2; ++page) {
        beginPage();
        writer.selectFont(device.dc, "IPAGothic", {120});
        for (int line = 0; line < 40; ++line) {
            writer.setRepeated(line % 10 > 5);
            writer.setTextColor(line % 3 ? 0 : 0xFF);
            drawText(60 + line, 40 + 40 * line, u"御請求書 No.12345 下記の通り御請求申し上げます");
            writer.rectangle(20, 40 + 40 * line, 40, 60 + 40 * line);
        }
        endPage();
    }
    save();
    expectSound();
    // Only the sums are compared, so a single pixel that differs between the two pages fails the
    // test.
    const std::string first = tell("pdftoppm -r 72 -f 1 -l 1 % | md5sum");
    EXPECT_EQ(first, tell("pdftoppm -r 72 -f 2 -l 2 % | md5sum"));
    const std::string text = tell("pdftotext -layout -l 1 % -");
    // The text of a line holds one 5, so the count is that of the 40 lines.
    EXPECT_EQ(std::ranges::count(text, '5'), 40);
}

// The faces are shared by all of them, and so is what is worked out late.
TEST(PdfThreads, EmbedTheSameFacesAtTheSameTime) {
    // Device and writer belong to the thread, so what the threads can disturb is state shared
    // behind them, such as the faces.
    const auto write = [](std::string& document) {
        const TestDevice device;
        PdfWriter writer;
        writer.embedFont(device.dc, "*");
        writer.setPageSize(595, 842);
        writer.startDoc("");
        writer.startPage();
        writer.beginPageContent();
        writer.setFill({1});
        // The upright, the vertical and the Latin face are each asked for letters, signs and a
        // kanji, including some that a face has to take from another.
        for (const char* face : {"IPAMincho", "@IPAMincho", "DejaVu Sans"}) {
            writer.selectFont(device.dc, face, {120});
            char16_t failed = 0;
            for (const char16_t c : std::u16string_view(u"A1。ー「字"))
                writer.textOutW(100, 100, {&c, 1}, failed);
        }
        writer.endPageContent();
        writer.endPage();
        writer.endDoc();
        writer.writeDocument([&](std::string_view piece) {
            document.append(piece);
            return true;
        });
        // Times and the document's identity follow the objects.
        document.resize(document.find("/CreationDate"));
    };
    // Has its full size before the threads start, as they keep references to the elements.
    std::vector<std::string> documents(8);
    {
        // Leaving the block joins the threads, so the documents are complete before they are
        // compared.
        std::vector<std::jthread> threads;
        for (std::string& document : documents) threads.emplace_back(write, std::ref(document));
    }
    for (const std::string& document : documents) EXPECT_EQ(document, documents[0]);
}

// documentSize stays 0 because only endDoc marks the document complete, however much has been
// drawn.
TEST_F(PdfDocuments, AnUnfinishedDocumentHasNoBytes) {
    writer.startDoc("half");
    beginPage();
    EXPECT_EQ(writer.documentSize(), 0U);
}

TEST_F(PdfDocuments, CarriesInformationAndOutlines) {
    writer.setInfoString(PdfSetting::kTitle, platform::cp932FromUtf16(u"請求書 (1)"));
    writer.setInfoString(PdfSetting::kAuthor, "Sales");
    writer.startDoc("invoices");
    // The page without a title gets no outline item, so the items of the first and the third page
    // become neighbours below the root item "invoices".
    for (const char16_t* title : {u"東京", u"", u"大阪"}) {
        beginPage();
        writer.setPageTitle(title);
        endPage();
    }
    save();
    expectSound();
    const std::string info = tell("pdfinfo %");
    EXPECT_THAT(info, HasSubstr("請求書 (1)"));
    EXPECT_THAT(info, HasSubstr("Sales"));
    EXPECT_THAT(info, HasSubstr("OXEL REPORT PDF LIBRARY 10.0"));
    EXPECT_THAT(info, HasSubstr("595 x 842"));
    const std::string outlines = tell("qpdf --json --json-key=outlines %");
    for (const char* title : {"invoices", "東京", "大阪"}) EXPECT_THAT(outlines, HasSubstr(title));
    EXPECT_THAT(outlines, Not(HasSubstr("\"title\": \"\"")));
}

TEST_F(PdfDocuments, TextComesBackFromEveryKindOfFont) {
    EXPECT_EQ(writer.embedFont(device.dc, "DejaVu Sans"), 0);
    writer.startDoc("text");
    beginPage();
    ASSERT_EQ(writer.selectFont(device.dc, "IPAGothic", {120}), 0);
    EXPECT_TRUE(drawText(100, 100, u"請求書 No.12 ｱｲｳ"));
    // Goes through textOut as bytes, the line before through textOutW as units. That is why
    // pdffonts lists the same face with two encodings below.
    EXPECT_TRUE(drawText(100, 150, u"合計 12,300円 ｴｵ", true));
    ASSERT_EQ(writer.selectFont(device.dc, "DejaVu Sans", {120}), 0);
    EXPECT_TRUE(drawText(100, 200, u"Ünïcode(0123456789)"));
    ASSERT_EQ(writer.selectFont(device.dc, "Helvetica", {120}), 0);
    EXPECT_TRUE(drawText(100, 250, u"€5 漢字"));
    endPage();
    save();
    expectSound();

    const std::string text = tell("pdftotext -layout % -");
    for (const char* line : {"請求書 No.12 ｱｲｳ", "合計 12,300円 ｴｵ", "€5 漢字"})
        EXPECT_THAT(text, HasSubstr(line));
    // drawText advances by fixed steps and not by the widths of this face, so pdftotext may see
    // gaps between the letters; the spaces are taken out before comparing.
    std::string joined = text;
    std::erase(joined, ' ');
    EXPECT_THAT(joined, HasSubstr("Ünïcode(0123456789)"));
    const std::string fonts = tell("pdffonts %");
    for (const char* encoding : {"90ms-RKSJ-H", "UniJIS-UCS2-H", "+DejaVuSans", "Helvetica"})
        EXPECT_THAT(fonts, HasSubstr(encoding));
    // The columns are the font, its type and encoding, and whether it is embedded.
    EXPECT_THAT(fonts, ContainsRegex("IPAGothic +CID TrueType +90ms-RKSJ-H +no "));
    // The plus sign follows the prefix that marks an embedded subset of a font, and "yes" is the
    // column for embedding.
    EXPECT_THAT(fonts, ContainsRegex("[+]DejaVuSans +TrueType +[A-Za-z]+ +yes "));
}

TEST_F(PdfDocuments, WhatCannotBeEmbeddedIsReported) {
    EXPECT_EQ(writer.embedFont(device.dc, "No Such Face"), -1);
    EXPECT_EQ(writer.embedFont(device.dc, "*"), 0);
    writer.startDoc("embedded");
    beginPage();
    // Once all faces are to be embedded, an unknown name is no failure: another face stands in and
    // its glyphs are embedded.
    EXPECT_EQ(writer.selectFont(device.dc, "No Such Face", {120}), 0);
    EXPECT_TRUE(drawText(100, 50, u"A鬱"));  // in another one
    ASSERT_EQ(writer.selectFont(device.dc, "DejaVu Sans", {120}), 0);
    // The tab is shown as a space, and a wide space counts as written even where the face has no
    // glyph for it.
    EXPECT_TRUE(drawText(100, 100, u"A\tB\u3000C"));
    EXPECT_TRUE(drawText(100, 150, u"鬱"));  // by another face
    EXPECT_TRUE(drawText(100, 150, u"紬", true));
    EXPECT_FALSE(drawText(100, 100, u"A\uFFFF"));  // which no face has
    EXPECT_EQ(failed, u'\uFFFF');
    // In code page 932 the character is F0 40. textOut reports the first byte as a signed char, so
    // 0xF0 becomes 0xFFF0.
    EXPECT_FALSE(drawText(100, 100, u"\uE000", true));
    EXPECT_EQ(failed, 0xFFF0);  // the first byte of F040
    endPage();
    save();
    expectSound();
    const std::string text = tell("pdftotext % -");
    EXPECT_THAT(text, HasSubstr("鬱"));
    EXPECT_THAT(text, HasSubstr("紬"));
}

TEST_F(PdfDocuments, AUserPasswordAloneProtects) {
    // A recorded text, to see that what a metafile brings into the document is readable with the
    // password too.
    const platform::HDC recorder = platform::CreateEnhMetaFile(0, nullptr, nullptr, nullptr);
    platform::TextOutW(recorder, 0, 0, u"写", 1);
    const platform::HENHMETAFILE metafile = platform::CloseEnhMetaFile(recorder);
    // The second round uses the same writer, whose settings are still those of the first; only the
    // revision changes.
    for (const char* revision : {"2", "3"}) {
        writer.setInfoString(PdfSetting::kUserPassword, "secret");
        writer.setInfoString(PdfSetting::kRevision, revision);
        writer.setInfoString(PdfSetting::kMayChange, "0");
        writer.setInfoString(PdfSetting::kTitle, "Plan");
        writer.startDoc("protected");
        beginPage();
        writer.setFill({8});
        writer.rectangle(0, 0, 100, 100);
        // Characters are painted with the current fill, so the hatch has to be taken back before
        // the text.
        writer.setFill({1});
        writer.selectFont(device.dc, "IPAGothic", {120});
        drawText(100, 100, u"社外秘");
        writer.selectFont(device.dc, "@IPAGothic", {120});  // embedded
        drawText(100, 200, u"縦");
        EXPECT_TRUE(writer.drawMetafile(metafile, 100, 300, 100, 50));
        endPage();
        save();

        EXPECT_THAT(tell("qpdf --check %"), HasSubstr("invalid password"));
        expectSound("--password=secret");
        EXPECT_THAT(tell("pdftotext -upw secret % -"), AllOf(HasSubstr("社外秘"), HasSubstr("写")));
        const std::string info = tell("pdfinfo -upw secret %");
        EXPECT_THAT(info, HasSubstr("Plan"));
        EXPECT_THAT(info, HasSubstr("change:no"));
        EXPECT_THAT(tell("qpdf --password=secret --show-encryption %"),
                    HasSubstr(std::string("R = ") + revision));
    }
    platform::DeleteEnhMetaFile(metafile);
}

TEST_F(PdfDocuments, PicturesAreStoredOnceForNameAndContent) {
    // Both are plain greys whatever their names: 0x40 or 0x80 in all three bytes of a pixel. A row
    // of 192 bytes needs no padding.
    const std::vector<std::uint8_t> red(64 * 64 * 3, 0x40);
    const std::vector<std::uint8_t> blue(64 * 64 * 3, 0x80);
    Dib first{64, 64, 24, 0, {}, red};
    Dib second{64, 64, 24, 0, {}, blue};
    writer.startDoc("pictures");
    for (int page = 0; page < 3; ++page) {
        beginPage();
        EXPECT_EQ(writer.drawDib("logo", 0, 0, 100, 100, first, kCopy), 1);
        EXPECT_EQ(writer.drawDib("logo", 0, 0, 100, 100, second, kCopy), 1);
        EXPECT_EQ(writer.drawDib("logo", 0, 0, 100, 100, first, kAnd), 1);
        endPage();
    }
    first.bitCount = 16;
    EXPECT_EQ(writer.drawDib("other", 0, 0, 100, 100, first, kCopy), -2);
    save();
    expectSound();
    const std::string pdf = unpacked();
    std::size_t stored = 0;
    for (std::size_t at = 0; (at = pdf.find("/Subtype /Image", at)) != std::string::npos; ++at)
        ++stored;
    // Nine drawings on three pages leave three pictures: one for each content when copied, and one
    // more for the first content under the other raster operation. The name alone does not make
    // them the same.
    EXPECT_EQ(stored, 3U);
    EXPECT_THAT(pdf, HasSubstr("/Mask ["));
}

TEST_F(PdfDocuments, ShapesAreOperatorsInPoints) {
    writer.startDoc("shapes");
    beginPage();
    writer.setFill({0});
    // The corners are given the wrong way round and still yield a rectangle from the top left: 200
    // by 100 units are 100 by 50 points, downwards from 842.
    writer.rectangle(200, 100, 0, 0);
    // The expected 1 by 2 points are 2000 by 4000 thousandths of a unit, 14 less than given on
    // each side.
    writer.rectangle1000(0, 0, 2014, 4014);
    writer.setPen(kNoPdfPen);
    // From 1.5 to 2.5 units, thus 0.75 and 0.5 in points. With neither fill nor pen the path is
    // ended by "n" and paints nothing.
    writer.rectangle100(150, 0, 250, 100);
    const platform::POINT points[] = {{0, 0}, {101, 0}, {100, 100}};
    writer.setFill({1});
    writer.polygon(points);
    writer.setPen({.width100 = 100, .style = 1});
    writer.polyline(points);
    endPage();
    save();
    const std::string page = content();
    EXPECT_THAT(page, HasSubstr("q\n0 842 100 -50 re\ns\nQ\n"));
    EXPECT_THAT(page, HasSubstr("q\n0 842 1 -2 re\ns\nQ\n"));
    EXPECT_THAT(page, HasSubstr("q\n0.75 842 0.5 -0.5 re\nn\nQ\n"));
    EXPECT_THAT(page, HasSubstr("q\n0 842 m 50.5 842 l 50 792 l 0 842 l f*\nQ\n"));
    EXPECT_THAT(page, HasSubstr("[0.833 0.833] 0 d"));
}

// Lines with round ends are longer by their width.
TEST_F(PdfDocuments, DashesOfRoundLinesLeaveGaps) {
    writer.startDoc("dashes");
    beginPage();
    for (int width = 100; width <= 300; width += 10) {
        writer.setPen({.width100 = width, .style = 1});
        const platform::POINT line[] = {{0, width}, {1000, width}};
        writer.polyline(line);
    }
    endPage();
    save();
    std::istringstream lines(content());
    // Starts with the width a page opens with. The first pen of 100 hundredths is the same half
    // point, so no new width need be written for it.
    double width = 0.5, dash = 0, gap = 0;
    int dashes = 0;
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with(" w")) width = std::stod(line);
        // Skips the other lines and also "[] 0 d", the solid line, which yields no numbers.
        if (std::sscanf(line.c_str(), "[%lf %lf] 0 d", &dash, &gap) != 2) continue;
        // A round end adds half the width to either end of a dash, so a gap no wider than the line
        // would close.
        EXPECT_GT(gap, width + 0.2) << width;
        ++dashes;
    }
    EXPECT_EQ(dashes, 21);
}

// A rendered page, one pixel for each device unit.
class Pixels {
  public:
    // The image begins with three lines of text, for the format, the size and the largest value;
    // the pixels follow as three bytes each, row by row from the top.
    explicit Pixels(const std::string& ppm) {
        std::size_t start = 0;
        for (int line = 0; line < 3; ++line) start = ppm.find('\n', start) + 1;
        std::sscanf(ppm.c_str(), "P6 %d", &width_);
        bytes_ = ppm.substr(start);
    }
    std::string at(int x, int y) const {
        const auto place = static_cast<std::size_t>(y * width_ + x) * 3;
        // Masking with 255 undoes the sign of a char, which would otherwise print as more than two
        // digits. x and y are not checked against the size.
        char text[8];
        std::snprintf(text, sizeof text, "%02x%02x%02x", bytes_[place] & 255,
                      bytes_[place + 1] & 255, bytes_[place + 2] & 255);
        return text;
    }

  private:
    int width_ = 0;
    std::string bytes_;
};

TEST_F(PdfDocuments, RenderedShapesStandWhereTheyWereDrawn) {
    writer.startDoc("rendered");
    beginPage();
    writer.setPen(kNoPdfPen);
    writer.setFill({1, platform::RGB(255, 0, 0)});
    writer.rectangle(100, 100, 200, 150);
    // A quarter from the right to the top, and one of half a degree, which must not fill the disc.
    writer.arc(PdfWriter::ArcKind::Pie, false, {300, 100, 500, 300}, {500, 200}, {400, 100});
    // The centre is (700, 200) and both points lie 10000 units to its right, 20 and 110 above it:
    // angles of about 0.1 and 0.6 degrees.
    writer.arc(PdfWriter::ArcKind::Pie, false, {600, 100, 800, 300}, {10700, 180}, {10700, 90});
    // Equal ends are the whole disc.
    writer.arc(PdfWriter::ArcKind::Pie, false, {900, 100, 1100, 300}, {1100, 200}, {1100, 200});
    // Rows run from the bottom up, with blue first in a pixel, and the 6 bytes of a row are padded
    // to 8.
    const std::vector<std::uint8_t> corners{255, 0, 0, 0, 255, 0, 0, 0, 0, 0, 255, 0, 0, 0, 0, 0};
    Dib picture{2, 2, 24, 0, {}, corners};  // below: blue, green; above: red, black
    writer.drawDib("corners", 100, 400, 100, 100, picture, kCopy);
    // One bit for a pixel, the highest being the leftmost, and two bytes for a row. These rows run
    // from the top down, unlike those of the picture.
    const std::vector<std::uint8_t> upperLeftAndLowerRight{0x80, 0, 0x40, 0};
    picture.opaque = upperLeftAndLowerRight;
    writer.drawDib("corners", 300, 400, 100, 100, picture, kCopy);
    // After the clip the pen and the colour of before are known again.
    writer.beginClip({500, 400, 550, 450});
    writer.setFill({1, platform::RGB(0, 0, 255)});
    writer.rectangle(500, 400, 600, 500);
    writer.endClip();
    // The same blue as inside the clip. It has to be written again, because the end of the clip
    // brings back the colour from before it; otherwise this rectangle would not come out blue.
    writer.setFill({1, platform::RGB(0, 0, 255)});
    writer.rectangle(700, 400, 800, 500);
    endPage();
    save();

    // At 144 dots per inch a pixel is a device unit, so the points below are in the coordinates
    // used for drawing.
    const Pixels page(tell("pdftoppm -r 144 %"));
    struct Case {
        int x;
        int y;
        const char* colour;
    };
    for (const auto& [x, y, colour] :
         {Case{99, 125, "ffffff"}, {101, 101, "ff0000"}, {198, 148, "ff0000"}, {201, 125, "ffffff"},
          {440, 160, "ff0000"},    {360, 160, "ffffff"}, {440, 240, "ffffff"}, {650, 200, "ffffff"},
          {950, 200, "ff0000"},    {110, 410, "ff0000"}, {190, 410, "000000"}, {110, 490, "0000ff"},
          {190, 490, "00ff00"},    {310, 410, "ff0000"}, {390, 410, "ffffff"}, {310, 490, "ffffff"},
          {390, 490, "00ff00"},    {545, 445, "0000ff"}, {555, 425, "ffffff"}, {525, 455, "ffffff"},
          {790, 490, "0000ff"}})
        EXPECT_EQ(page.at(x, y), colour) << x << ", " << y;
}

TEST_F(PdfDocuments, HatchedTextLeavesTheNextOneSolid) {
    writer.startDoc("hatched");
    beginPage();
    writer.selectFont(device.dc, "IPAGothic", {960});
    writer.setFill({8});
    drawText(100, 100, u"■");
    writer.setFill({1});
    drawText(400, 100, u"■");
    endPage();
    save();
    const Pixels page(tell("pdftoppm -r 144 %"));
    int white = 0;
    // Column 500 runs through the second square, which begins at 400 and is 192 units wide. A
    // hatch still in effect would let white through.
    for (int y = 130; y < 240; ++y) white += page.at(500, y) == "ffffff";
    EXPECT_EQ(white, 0);
}

TEST_F(PdfDocuments, FiveHundredPagesAreSound) {
    writer.startDoc("long");
    for (int number = 0; number < 500; ++number) {
        beginPage();
        writer.selectFont(device.dc, "IPAMincho", {100});
        for (int row = 0; row < 20; ++row) drawText(100, 100 + row * 30, u"品名 12,345 円");
        writer.moveTo(0, number);
        writer.lineTo(1000, number);
        writer.strokePath();
        endPage();
    }
    save();
    expectSound();
    EXPECT_THAT(tell("pdfinfo %"), HasSubstr("Pages:           500"));
}

// Such a document waits in a file, or in memory where no file can be made.
TEST_F(PdfDocuments, LargeOnesAreTheSameWithAndWithoutATemporaryFolder) {
    constexpr int kSide = 1000, kPages = 4;
    std::mt19937 random(1);
    const auto write = [&] {
        // Both documents must hold the same noise, or their sizes and pictures could not be
        // compared.
        random.seed(1);
        writer.startDoc("large");
        for (int page = 0; page < kPages; ++page) {
            std::vector<std::uint8_t> noise(3 * kSide * kSide);
            // Passed by reference, so that the generator goes on from page to page and the four
            // pictures differ. Noise hardly compresses, which keeps the file above 12,000,000
            // bytes.
            std::ranges::generate(noise, std::ref(random));
            Dib dib;
            dib.width = dib.height = kSide;
            dib.bitCount = 24;
            dib.bits = noise;
            beginPage();
            EXPECT_EQ(writer.drawDib("", 100, 100, 800, 800, dib, kCopy), 1);
            endPage();
        }
        save();
    };
    const char* const folder = std::getenv("TMPDIR");
    // Copied, because the pointer from getenv may no longer hold the old value once setenv has
    // run.
    const std::string before = folder ? folder : "/tmp";
    write();
    expectSound();
    const std::string pictures = tell("pdftoppm -r 20 % | md5sum");
    const auto size = std::filesystem::file_size(path);
    EXPECT_GT(size, 3U * kSide * kSide * kPages);
    setenv("TMPDIR", "/nowhere", 1);
    write();
    // Set back at once, so that the tools started below find a temporary folder again.
    setenv("TMPDIR", before.c_str(), 1);
    EXPECT_EQ(std::filesystem::file_size(path), size);
    EXPECT_EQ(tell("pdftoppm -r 20 % | md5sum"), pictures);
}

// Down a line letters lie along it, signs turn or take their vertical forms, and points rise.
TEST_F(PdfDocuments, VerticalTextStandsAsOnADevice) {
    constexpr int kSide = 100, kEm = 80;
    constexpr std::u16string_view kText = u"漢A－ー「、";
    const platform::HBITMAP bitmap = platform::CreateBitmap(kSide, kSide, 1, 32, nullptr);
    platform::SelectObject(device.dc, bitmap);
    const platform::RECT all{0, 0, kSide, kSide};
    // The box around the ink of a square.
    const auto boxOf = [](auto isInk) {
        // Begins inside out, so the first pixel of ink sets all four sides. Right and bottom are
        // the last pixels with ink and not one beyond.
        platform::RECT box{kSide, kSide, 0, 0};
        for (int y = 0; y < kSide; ++y)
            for (int x = 0; x < kSide; ++x)
                if (isInk(x, y))
                    box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x),
                           std::max(box.bottom, y)};
        return box;
    };
    for (const char* face : {"@IPAPGothic", "@IPAMincho", "@No such face"}) {
        SCOPED_TRACE(face);
        writer.startDoc("");
        beginPage();
        // 400 tenths of a point are 80 device units, the em of the device font made below. At 270
        // degrees the line runs down the page.
        ASSERT_EQ(writer.selectFont(device.dc, face, {.height = kEm * 5, .angle = 270}), 0);
        // With the line turned downwards the corner of the cell is at the upper right and the
        // glyph reaches to the left of it. So x is 90 in the first square, 190 in the second and
        // so on.
        for (std::size_t i = 0; i < kText.size(); ++i)
            writer.textOutW(static_cast<double>(i + 1) * kSide - 10, 10, kText.substr(i, 1),
                            failed);
        endPage();
        save();
        const test::RenderedPage page = test::readPixmap("pdftoppm -r 144 -gray " + path);

        // The negative height asks for the em instead of the cell, and the angle is in tenths of a
        // degree here.
        const platform::HFONT font =
            platform::CreateFontA(-kEm, 0, 2700, 0, platform::FW_NORMAL, 0, 0, 0,
                                  platform::DEFAULT_CHARSET, 0, 0, 0, 0, face);
        const platform::HGDIOBJ before = platform::SelectObject(device.dc, font);
        for (std::size_t i = 0; i < kText.size(); ++i) {
            SCOPED_TRACE(i);
            platform::FillRect(device.dc, &all, platform::GetStockObject(platform::WHITE_BRUSH));
            platform::TextOutW(device.dc, kSide - 10, 10, &kText[i], 1);
            const auto shown = boxOf(
                [&](int x, int y) { return platform::GetPixel(device.dc, x, y) != 0xFFFFFF; });
            // Smoothed edges are grey on the rendered page, so ink begins at half darkness; a
            // pixel of tolerance covers the rest.
            const auto written = boxOf(
                [&](int x, int y) { return page.at(x + static_cast<int>(i) * kSide, y) < 128; });
            EXPECT_NEAR(written.left, shown.left, 1);
            EXPECT_NEAR(written.top, shown.top, 1);
            EXPECT_NEAR(written.right, shown.right, 1);
            EXPECT_NEAR(written.bottom, shown.bottom, 1);
        }
        // The font must not be selected any more when it is deleted.
        platform::SelectObject(device.dc, before);
        platform::DeleteObject(font);
    }
    platform::DeleteObject(bitmap);
}

// Encodings of fonts that a viewer supplies have their gaps; such characters bring their own font.
TEST_F(PdfDocuments, EveryCharacterOfAPlainFaceCanBeReadAndCopied) {
    // Neither text holds a space, since spaces are dropped before comparing. The backslash stands
    // in the Arial text, as a Japanese face shows a yen sign for it.
    const std::pair<const char16_t*, std::u16string_view> texts[] = {
        {u"ＭＳ 明朝", u"taro_y@x.jp|10~20“引用”é鷗𩸽"},
        {u"Arial", u"C:\\temp_čΩЖ“x”漢字"},
    };
    writer.startDoc("");
    beginPage();
    int y = 100;
    std::string expected;
    for (const auto& [face, text] : texts) {
        ASSERT_EQ(writer.selectFont(device.dc, platform::cp932FromUtf16(face), {}), 0);
        // The second text stands below the first, so pdftotext returns them in the order in which
        // expected is put together.
        EXPECT_TRUE(drawText(100, y += 100, text));
        expected += platform::utf8FromUtf16(text);
    }
    endPage();
    save();
    expectSound();
    std::string copied = tell("pdftotext -layout % -");
    std::erase_if(copied, [](char c) { return c == ' ' || c == '\n' || c == '\f'; });
    EXPECT_EQ(copied, expected);
}

}  // namespace
}  // namespace ox
