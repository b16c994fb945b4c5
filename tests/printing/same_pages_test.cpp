// The same calls give the same pages on every kind of output, in whatever order they come. More
// orders are tried with OX_SEEDS=first,count.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <random>

#include "include/oxrapi101.h"
#include "tests/support/form_writer.h"
#include "tests/support/print_service.h"
#include "tests/support/rendered_page.h"
#include "tests/support/tiff_pages.h"

namespace ox::test {
namespace {

struct Paper {
    const char* name;
    int version;
    std::int16_t kind, orientation;
    std::int32_t width, height;  // twips
    bool highSpeed;
};
constexpr Paper kPapers[] = {
    {"a4", 801, 5, 1, 11906, 16838, false},       {"a3-across", 801, 3, 2, 23811, 16838, false},
    {"b5-across", 801, 6, 2, 14570, 10318, true}, {"own-size", 801, 11, 1, 8000, 12000, false},
    {"sections", 901, 5, 2, 16838, 11906, false},
};

class SamePages : public testing::Test {
  protected:
    SamePages() {
        std::ofstream(path("settings.ini")) << "[Printing]\nDefaultPrinter=OxelReport PDF\n";
        ::setenv("OXELREPORT_SETTINGS", path("settings.ini").c_str(), 1);
        for (const Paper& paper : kPapers) makeForm(paper);
        outputOf("convert -size 40x40 gradient:red-blue " + path("picture.png"));
    }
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
        size.areaWidth = paper.width - 2 * 567;
        size.areaHeight = paper.height - 2 * 567;
        page.header.labelHeight = 4000;
        const auto place = static_cast<std::int32_t>(&paper - kPapers) * 900;
        page.box(300 + place, 1500, 700, 700).fpat = 1;
        Box2Record& shaded = page.box(300 + place, 2600, 700, 700);
        shaded.fpat = 1;
        shaded.fc = 0xFF8000;
        shaded.attributes.shadowOn = shaded.attributes.shadowType = !paper.highSpeed;
        page.text(300 + place, 600, 3000, 500, form.addFont("ＭＳ ゴシック"), 200, "見積書");
        form.save(path(paper.name));
    }

    // Calls of a program in an order of their own, and what each answered.
    std::string run(std::int32_t kind, unsigned seed, const std::string& output) const {
        std::minstd_rand random(seed);
        std::string answers;
        std::int32_t job = oxCreate(kind, 0, 0, 0, 0, 0, output.c_str());
        const auto note = [&](const char* call, std::int32_t answer) {
            answers += std::string(call) + ' ' + std::to_string(answer) + '\n';
            return answer;
        };
        const auto setForm = [&] {
            const Paper& paper = kPapers[random() % std::size(kPapers)];
            note(paper.name, oxSetForm(job, path(paper.name).c_str(), 1, "", 100, 0, 0));
        };
        if (random() % 4) setForm();
        note("start", oxStartDoc(job, "Pages", kind == OX_KIND_PRINTER ? output.c_str() : ""));
        int pages = 0;
        while (pages < 4) {
            const auto at = static_cast<std::int32_t>(random() % 12) * 500;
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
                    note("section", oxSetSection(job, "part"));
                    note("draw section", oxDrawSection(job, OX_DRAW_ALL));
                    break;
                case 6:
                    note("box", oxDrawBox(job, at, 500, at + 800, 1300, 0, 0));
                    break;
                case 7:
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
            for (const TiffPage& from : readTiffPages(file ? *file : std::vector<std::uint8_t>())) {
                RenderedPage& page = pages.emplace_back();
                page.width = static_cast<std::int32_t>(from.width);
                page.height = static_cast<std::int32_t>(from.height);
                for (const std::uint32_t pixel : from.pixels)
                    for (const int shift : {0, 8, 16})
                        page.pixels += static_cast<char>(pixel >> shift);
            }
            return pages;
        }
        std::string pdf = output;
        if (kind == OX_KIND_XPS) outputOf("xpstopdf " + output + " " + (pdf = output + ".pdf"));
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
            if (const auto file = platform::readFile(output))
                keepPicture(std::to_string(seed) + name, std::string(file->begin(), file->end()));
            if (expected.empty()) {
                answers = given;
                expected = pages;
                ASSERT_EQ(pages.size(), 4U) << answers;
                continue;
            }
            EXPECT_EQ(given, answers) << name << " of seed " << seed;
            ASSERT_EQ(pages.size(), expected.size()) << name << " of seed " << seed;
            for (std::size_t i = 0; i < pages.size(); ++i) {
                const auto where = [&] {
                    return std::string(name) + ", page " + std::to_string(i + 1) + " of seed " +
                           std::to_string(seed) + "\n" + answers;
                };
                // Readers round up, and papers are known in tenths of a millimetre.
                EXPECT_NEAR(pages[i].width, expected[i].width, 3) << where();
                EXPECT_NEAR(pages[i].height, expected[i].height, 3) << where();
                const PageDifference found =
                    differenceOf(pages[i], expected[i], {0, 0, 2000, 2000});
                EXPECT_LE(found.most, 40)
                    << "at " << found.square.left << ", " << found.square.top << " of " << where();
            }
        }
    }
}

}  // namespace
}  // namespace ox::test
