// The same calls give the same pages on every kind of output, in whatever order they come. More
// orders are tried with OX_SEEDS=first,count.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <random>

#include "include/oxrapi101.h"
#include "tests/support/form_writer.h"
#include "tests/support/print_service.h"
#include "tests/support/rendered_page.h"
#include "tests/support/tiff_pages.h"

namespace ox::test {
namespace {

// Measures of one test form. The version decides where makeForm stores them: 901 puts them in the
// form's header, any other in the header of the page.
struct Paper {
    const char* name;
    int version;
    std::int16_t kind, orientation;
    std::int32_t width, height;  // twips
    bool highSpeed;
};
// Order and number of entries matter. An entry's index sets how far its boxes are shifted, and run
// picks entries by remainder, so adding or moving one changes what each seed does.
constexpr Paper kPapers[] = {
    {"a4", 801, 5, 1, 11906, 16838, false},       {"a3-across", 801, 3, 2, 23811, 16838, false},
    {"b5-across", 801, 6, 2, 14570, 10318, true}, {"own-size", 801, 11, 1, 8000, 12000, false},
    {"sections", 901, 5, 2, 16838, 11906, false},
};

class SamePages : public testing::Test {
  protected:
    // Every test gets its own folder with settings, forms and picture. The stream is a temporary,
    // closed at the end of its statement, so the settings are fully written before the variable
    // points to them.
    SamePages() {
        std::ofstream(path("settings.ini")) << "[Printing]\nDefaultPrinter=OxelReport PDF\n";
        ::setenv("OXELREPORT_SETTINGS", path("settings.ini").c_str(), 1);
        for (const Paper& paper : kPapers) makeForm(paper);
        outputOf("convert -size 40x40 gradient:red-blue " + path("picture.png"));
    }
    // The environment belongs to the whole process, so the variable must not outlive the folder it
    // points into. The folder itself goes after this body, as a member.
    ~SamePages() override { ::unsetenv("OXELREPORT_SETTINGS"); }

    std::string path(const std::string& name) const { return folder_.path() + "/" + name; }

    // A box and a shadowed one, at places of the form's own.
    void makeForm(const Paper& paper) const {
        FormWriter form(paper.version);
        form.header.highSpeedPrint = paper.highSpeed;
        FormPage& page = form.addPage("part");
        PageParameters& size = paper.version == 901 ? form.header.page : page.header.page;
        size.paperKind = paper.kind;
        size.orientation = paper.orientation;
        size.paperWidth = paper.width;
        size.paperHeight = paper.height;
        // 567 twips are one centimetre, taken off on both sides: a4 keeps 11906 - 1134 = 10772 of
        // its width.
        size.areaWidth = paper.width - 2 * 567;
        size.areaHeight = paper.height - 2 * 567;
        page.header.labelHeight = 4000;
        // The index comes from the address, so the argument must be a reference into kPapers and
        // never a copy. The first entry gives 0, b5-across 2 * 900 = 1800, so no two forms have
        // their boxes at the same place.
        const auto place = static_cast<std::int32_t>(&paper - kPapers) * 900;
        page.box(300 + place, 1500, 700, 700).fpat = 1;
        Box2Record& shaded = page.box(300 + place, 2600, 700, 700);
        shaded.fpat = 1;
        shaded.fc = 0xFF8000;
        // Both fields become 1, or 0 for the high speed form, which therefore has its second box
        // without a shadow.
        shaded.attributes.shadowOn = shaded.attributes.shadowType = !paper.highSpeed;
        page.text(300 + place, 600, 3000, 500, form.addFont("ＭＳ ゴシック"), 200, "見積書");
        form.save(path(paper.name));
    }

    // Calls of a program in an order of their own, and what each answered.
    std::string run(std::int32_t kind, unsigned seed, const std::string& output) const {
        // Everything random comes from this one generator, whose sequence the standard fixes, so a
        // seed gives the same calls for each kind as long as oxEndPage answers alike. A draw that
        // depended on the kind would shift all later ones.
        std::minstd_rand random(seed);
        std::string answers;
        std::int32_t job = oxCreate(kind, 0, 0, 0, 0, 0, output.c_str());
        const auto note = [&](const char* call, std::int32_t answer) {
            answers += std::string(call) + ' ' + std::to_string(answer) + '\n';
            return answer;
        };
        // Picks one of the five papers and notes its name with the answer, so a failure shows
        // which form was in use.
        const auto setForm = [&] {
            const Paper& paper = kPapers[random() % std::size(kPapers)];
            note(paper.name, oxSetForm(job, path(paper.name).c_str(), 1, "", 100, 0, 0));
        };
        // Three seeds in four or so begin with a form; a remainder of 0 starts the document
        // without one.
        if (random() % 4) setForm();
        // Printer jobs get the path of their output here as well, while the other kinds rely on
        // the one given to oxCreate.
        note("start", oxStartDoc(job, "Pages", kind == OX_KIND_PRINTER ? output.c_str() : ""));
        int pages = 0;
        while (pages < 4) {
            // Drawn on each turn, even where the case does not use it, and ranges from 0 to 5500
            // in steps of 500.
            const auto at = static_cast<std::int32_t>(random() % 12) * 500;
            // Twelve outcomes: 0 and 1 both change the form, and only 11 reaches the default. A
            // page thus ends about once in twelve turns, which leaves room for several changes and
            // drawings on it.
            switch (random() % 12) {
                case 0:
                case 1:
                    setForm();
                    break;
                case 2:
                    note("colour", oxSetLong(job, OX_LONG_FORE_COLOUR, 0x0000C0));
                    break;
                case 3:
                    note("fill", oxSetLong(job, OX_LONG_FILL, 1));
                    break;
                case 4:
                    note("draw", oxDrawForm(job, OX_DRAW_ALL));
                    break;
                case 5:
                    // "part" is the name makeForm gives the page of each form. Without a form the
                    // calls may fail, and then the answers must still agree between the kinds.
                    note("section", oxSetSection(job, "part"));
                    note("draw section", oxDrawSection(job, OX_DRAW_ALL));
                    break;
                case 6:
                    note("box", oxDrawBox(job, at, 500, at + 800, 1300, 0, 0));
                    break;
                case 7:
                    // No file of this name is written to the folder, so this tries a form that
                    // cannot be opened in the middle of a document.
                    note("no form", oxSetForm(job, path("none").c_str(), 1, "", 100, 0, 0));
                    break;
                case 8:
                    // The job is left without a form.
                    note("no page", oxSetForm(job, path("a4").c_str(), 9, "", 100, 0, 0));
                    break;
                case 9:
                    note("picture", oxDrawImage(job, at, 2000, at + 900, 2900, 0, 2,
                                                path("picture.png").c_str()));
                    break;
                case 10:
                    note("text", oxDrawText(job, at, 3500, at + 5000, 4500, 0, 0, 0, 0, 0, 0, 0,
                                            "Total 1,234"));
                    break;
                default:
                    // Only an end that answers 0 counts towards the four pages; a refused one is
                    // noted and the loop goes on.
                    if (note("end page", oxEndPage(job)) == 0) ++pages;
            }
        }
        note("end", oxEndDoc(job));
        oxClose(job);
        return answers;
    }

    // The pages of a finished document at 96 dots an inch.
    std::vector<RenderedPage> pagesOf(std::int32_t kind, const std::string& output) const {
        std::vector<RenderedPage> pages;
        if (kind == OX_KIND_TIFF) {
            const auto file = platform::readFile(output);
            // A missing file is passed on as no bytes at all.
            for (const TiffPage& from : readTiffPages(file ? *file : std::vector<std::uint8_t>())) {
                RenderedPage& page = pages.emplace_back();
                page.width = static_cast<std::int32_t>(from.width);
                page.height = static_cast<std::int32_t>(from.height);
                // Three bytes a pixel, lowest first, and the top byte is dropped: 0x00C08040
                // becomes 40, 80, C0. This matches the layout of the pixmaps the other branch
                // reads.
                for (const std::uint32_t pixel : from.pixels)
                    for (const int shift : {0, 8, 16})
                        page.pixels += static_cast<char>(pixel >> shift);
            }
            return pages;
        }
        std::string pdf = output;
        // The assignment inside the command also redirects the loop below, so pages.xps is read
        // from pages.xps.pdf.
        if (kind == OX_KIND_XPS) outputOf("xpstopdf " + output + " " + (pdf = output + ".pdf"));
        // The number of pages is not known beforehand. Asking for one past the last yields no
        // picture and so a width of 0: four pages take five runs of pdftoppm. A document that
        // cannot be read gives an empty list.
        for (int number = 1;; ++number) {
            const std::string one = std::to_string(number);
            RenderedPage page =
                readPixmap("pdftoppm -r 96 -f " + one + " -l " + one + " " + pdf + " 2>/dev/null");
            if (page.width == 0) return pages;
            pages.push_back(std::move(page));
        }
    }

  private:
    const TempFolder folder_;
};

TEST_F(SamePages, OnEveryKindOfOutput) {
    unsigned first = 1, count = 5;
    // Numbers that are not given keep their defaults: "10,3" runs seeds 10 to 12, and "7" alone
    // runs 7 to 11.
    if (const char* seeds = std::getenv("OX_SEEDS")) std::sscanf(seeds, "%u,%u", &first, &count);
    for (unsigned seed = first; seed < first + count; ++seed) {
        std::string answers;
        std::vector<RenderedPage> expected;
        for (const auto& [kind, name] :
             {std::pair{OX_KIND_TIFF, "pages.tif"}, std::pair{OX_KIND_PDF, "pages.pdf"},
              std::pair{OX_KIND_PRINTER, "printed.pdf"}, std::pair{OX_KIND_XPS, "pages.xps"}}) {
            const std::string output = path(name);
            const std::string given = run(kind, seed, output);
            const std::vector<RenderedPage> pages = pagesOf(kind, output);
            // Kept before anything is checked, so the file is there after a failure too. The seed
            // is part of the name because the next seed writes over the same outputs.
            if (const auto file = platform::readFile(output))
                keepPicture(std::to_string(seed) + name, std::string(file->begin(), file->end()));
            // True for the first kind only, so TIFF sets the answers and pages for the rest. The
            // assertion on four pages also guarantees that expected is not empty afterwards.
            if (expected.empty()) {
                answers = given;
                expected = pages;
                ASSERT_EQ(pages.size(), 4U) << answers;
                continue;
            }
            EXPECT_EQ(given, answers) << name << " of seed " << seed;
            ASSERT_EQ(pages.size(), expected.size()) << name << " of seed " << seed;
            for (std::size_t i = 0; i < pages.size(); ++i) {
                // A lambda, because the message is built only when a check fails.
                const auto where = [&] {
                    return std::string(name) + ", page " + std::to_string(i + 1) + " of seed " +
                           std::to_string(seed) + "\n" + answers;
                };
                // Readers round up, and papers are known in tenths of a millimetre.
                EXPECT_NEAR(pages[i].width, expected[i].width, 3) << where();
                EXPECT_NEAR(pages[i].height, expected[i].height, 3) << where();
                // The square covers the largest paper: 23811 twips at 96 dots an inch are about
                // 1587 pixels.
                const PageDifference found =
                    differenceOf(pages[i], expected[i], {0, 0, 2000, 2000});
                EXPECT_LE(found.most, 40)
                    << "at " << found.square.left << ", " << found.square.top << " of " << where();
            }
        }
    }
}

// A page without a form waits for its paper, and a chart takes up what lies under it.
TEST_F(SamePages, WithoutAFormButWithChartsOverTexts) {
    std::vector<RenderedPage> expected;
    for (const std::int32_t kind : {OX_KIND_PDF, OX_KIND_PRINTER, OX_KIND_XPS}) {
        // Each kind writes over the same file, so its pages have to be read before the next pass.
        const std::string output = path("charts.output");
        const std::int32_t job = oxCreate(kind, 0, 0, 0, 0, 0, output.c_str());
        EXPECT_EQ(oxStartDoc(job, "Charts", output.c_str()), 0);
        EXPECT_EQ(oxSetFont(job, "Arial", 200, 0, 1, 100, 0), 0);
        // Eleven rows, from 1000 to 11000, so that both charts below come to lie over some of
        // them.
        for (std::int32_t y = 1000; y < 12000; y += 1000)
            EXPECT_EQ(oxDrawText(job, 1000, y, 10000, y + 600, 0, 0, 0, 0, 0, 0, 0, "Total 1,234"),
                      0);
        const auto draw = [&](std::int32_t chart, std::int32_t y, const char* data,
                              const char* first, const char* second) {
            return oxDrawGraph(job, chart, 2000, y, 7000, 4000, data, "Arial,8", "0,50,10,0,",
                               first, second);
        };
        EXPECT_EQ(draw(6, 1500, "90,90,95,95", "0,50,10,0,", "1,0"), 0);
        // The refused chart must not spoil the page: ending the page and the document still has to
        // succeed, and the kinds must agree on what is left there.
        EXPECT_EQ(draw(7, 7000, "1", "a", "x,0"), OX_ERR_DRAW_GRAPH);  // a line of one point
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
        const std::vector<RenderedPage> pages = pagesOf(kind, output);
        ASSERT_EQ(pages.size(), 1U);
        // PDF comes first and is the measure for the other two.
        if (expected.empty()) expected = pages;
        const PageDifference found = differenceOf(pages[0], expected[0], {0, 0, 2000, 2000});
        EXPECT_LE(found.most, 40) << kind << " at " << found.square.left << ", "
                                  << found.square.top;
    }
}

// Their letters are bars, of 320 and 620 thousandths of an em; the file as it stands has thin ones.
TEST_F(SamePages, InTheWeightsOfVariableFonts) {
    // Only the test fonts can be found, and the cache lies in the test's own folder. The directory
    // is relative to where the test is started, so it has to run from the root of the sources. The
    // variable is also inherited by the readers pagesOf starts.
    std::ofstream(path("fonts.conf"))
        << "<fontconfig><dir>" << std::filesystem::absolute("tests/data/fonts").string()
        << "</dir><cachedir>" << path("cache") << "</cachedir></fontconfig>";
    ::setenv("FONTCONFIG_FILE", path("fonts.conf").c_str(), 1);
    std::vector<RenderedPage> expected;
    for (const std::int32_t kind : {OX_KIND_TIFF, OX_KIND_PDF, OX_KIND_PRINTER, OX_KIND_XPS}) {
        const std::string output = path("weights.output");
        const std::int32_t job = oxCreate(kind, 0, 0, 0, 0, 0, output.c_str());
        EXPECT_EQ(oxSetString(job, OX_TEXT_PDF_EMBED, "*"), 0);
        EXPECT_EQ(oxStartDoc(job, "Weights", output.c_str()), 0);
        std::int32_t y = 0;
        for (const std::int32_t isBold : {0, 1})
            for (const char* face : {"BarsTrueType", "BarsCff2"}) {
                // The rows lie at 3000 and 6000 for the regular faces, then at 9000 and 12000 for
                // the bold ones.
                y += 3000;
                EXPECT_EQ(oxSetFont(job, face, 720, 0, isBold, 100, 0), 0) << face;
                EXPECT_EQ(oxDrawText(job, 1000, y, 19000, y + 3000, 0, 0, 0, 0, 0, 0, 0, "A AA"),
                          0);
            }
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
        if (const auto file = platform::readFile(output))
            keepPicture("weights" + std::to_string(kind), std::string(file->begin(), file->end()));
        const std::vector<RenderedPage> pages = pagesOf(kind, output);
        ASSERT_EQ(pages.size(), 1U);
        if (expected.empty()) expected = pages;
        // PDF jobs make letters of every face bold by themselves.
        const std::int32_t bottom = kind == OX_KIND_PDF ? 330 : 2000;
        // For PDF the comparison stops at 330 pixels, which leaves out the bold rows further down;
        // the other kinds are compared over the whole page.
        const PageDifference found = differenceOf(pages[0], expected[0], {0, 0, 2000, bottom});
        EXPECT_LE(found.most, 40) << kind << " at " << found.square.left << ", "
                                  << found.square.top;
    }
    ::unsetenv("FONTCONFIG_FILE");
}

// What a printer had on an earlier page is not made again, so a page must not depend on those
// before.
TEST_F(SamePages, WithEffectsWhateverPagesCameBefore) {
    FormWriter form;
    const int font = form.addFont("ＭＳ ゴシック");
    FormPage& page = form.addPage();
    // Fields go in at the left edges of the boxes made below, at 1000, 3000, 5000 and 7000. The
    // first three are added before the boxes and "over" after them, so the order of these steps is
    // part of the test. "under" is used twice, so one value shows in two places.
    const auto addField = [&](std::int32_t x, const char* name) {
        page.data(x, 1100, 1500, 400, font, 200, name, "&&&&&");
    };
    addField(1000, "under");
    addField(3000, "under");
    addField(5000, "hidden");
    for (int i = 0; i < 4; ++i) {
        Box2Record& box = page.box(1000 + i * 2000, 1000, 1800, 700);
        // Box 1 has no pattern but a shadow; the others have pattern 103 and no shadow, and box 2
        // differs from them in its mode.
        box.fpat = static_cast<std::int16_t>(i == 1 ? 0 : 103);
        box.bmode = i == 2 ? 2 : 1;
        box.attributes.gradColor1 = 0xF0A060;
        box.attributes.shadowOn = i == 1;
        box.attributes.shadowType = 4;
        box.attributes.shadowSoftEdge = 60;
    }
    addField(7000, "over");
    page.big(1000, 2000, 1500, 1500, 12, true, "logo\t2\t0\t" + path("picture.png"));
    form.save(path("effects"));

    const std::string output = path("effects.output");
    // Prints one page for each letter of values, with all fields set to that letter three times,
    // such as "BBB".
    const auto print = [&](std::int32_t kind, const std::string& values) {
        const std::int32_t job = oxCreate(kind, 0, 0, 0, 0, 0, output.c_str());
        EXPECT_EQ(oxSetForm(job, path("effects").c_str(), 1, "", 100, 0, 0), 0);
        EXPECT_EQ(oxStartDoc(job, "Pages", output.c_str()), 0);
        for (const char value : values) {
            for (const char* field : {"under", "hidden", "over"})
                EXPECT_EQ(oxSetFieldText(job, field, std::string(3, value).c_str()), 0);
            EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
            EXPECT_EQ(oxEndPage(job), 0);
        }
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
        return pagesOf(kind, output);
    };
    // Covers a page repeated at once, a changed one, a return to an earlier one after a change,
    // and one not seen before.
    const std::string values = "AABAC";
    for (const std::int32_t kind : {OX_KIND_XPS, OX_KIND_PRINTER}) {
        const std::vector<RenderedPage> together = print(kind, values);
        ASSERT_EQ(together.size(), values.size());
        for (std::size_t i = 0; i < values.size(); ++i) {
            // Writes over the file of the long document, whose pages are already in memory.
            const std::vector<RenderedPage> alone = print(kind, values.substr(i, 1));
            ASSERT_EQ(alone.size(), 1U);
            // Equality is exact here, without a tolerance, since both pages come from the same
            // kind of output and the same reader. A plain truth check keeps whole pictures out of
            // the message.
            EXPECT_TRUE(together[i].pixels == alone[0].pixels)
                << "page " << i + 1 << " of " << kind;
        }
    }
    // Skips the two heading lines and counts distinct object numbers, so a picture shared by
    // several pages counts once.
    const auto countPictures = [&] {  // lines of the list, each with its object
        return outputOf("pdfimages -list " + output +
                        " | tail -n +3 | awk '{print $11}' | sort -u | wc -l");
    };
    // The output still holds the last document of the loop above, the single page "C" from the
    // printer. Three such pages must then need no more picture objects than one, so the printer
    // has to stay last in that loop.
    const std::string once = countPictures();
    print(OX_KIND_PRINTER, "CCC");
    EXPECT_EQ(countPictures(), once);
}

}  // namespace
}  // namespace ox::test
