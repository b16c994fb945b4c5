// Drawing a page of a form: the time grows with its objects and with nothing else.
#include <benchmark/benchmark.h>

#include <functional>
#include <string>
#include <vector>

#include "engine/api/draw_form.h"
#include "engine/api/field_setters.h"
#include "engine/job/job_context.h"
#include "engine/objects/dispatcher.h"
#include "tests/support/test_job.h"

namespace {

using namespace ox;

using AddObject = std::function<void(test::FormPage&, std::int32_t x, std::int32_t y, int i)>;

// Builds a form with as many objects as the argument says and times blyDrawAllObj alone: the job
// is made and finished while the clock stands. Each round has a new job, so none draws on a page
// that is already full.
void drawPage(benchmark::State& state, OutputKind kind, const AddObject& add) {
    test::FormWriter form;
    form.addFont("ＭＳ ゴシック");
    test::FormPage& page = form.addPage();
    const int objects = static_cast<int>(state.range(0));
    // Cells of 250 by 240, 40 in a row and 60 rows. Object 2400 is at 0, 0 again, so with 8000
    // objects the page is covered more than three times.
    for (int i = 0; i < objects; ++i) add(page, i % 40 * 250, i / 40 % 60 * 240, i);
    for (auto _ : state) {
        state.PauseTiming();
        TestJob job(kind, form, 150);
        state.ResumeTiming();
        if (blyDrawAllObj(job.context()) != 0) state.SkipWithError("not drawn");
        state.PauseTiming();
        job.finish();
        state.ResumeTiming();
    }
    // The number of objects is what Complexity() fits the times against.
    state.SetComplexityN(state.range(0));
}

// Four kinds of objects in turn. Boxes come at multiples of 4, so their fpat is 0, 4 or 8; lines
// take the styles 0, 1 and 2 one after the other, as i = 5 gives 5 / 4 % 3 = 1.
void invoice(test::FormPage& page, std::int32_t x, std::int32_t y, int i) {
    switch (i % 4) {
        case 0:
            page.box(x, y, 240, 200).fpat = static_cast<std::int16_t>(i % 12);
            break;
        case 1:
            page.line(x, y, x + 240, y).lstyle = static_cast<std::uint8_t>(i / 4 % 3);
            break;
        case 2:
            page.text(x, y, 240, 200, 0, 90, "明細");
            break;
        default:
            page.circle(x, y, 240, 200).fc = 0x0000FF;
    }
}

// Neighbouring boxes differ in their pattern, 205 for even and 301 for odd numbers, so a texture
// kept from the last box alone would not serve the next.
void textured(test::FormPage& page, std::int32_t x, std::int32_t y, int i) {
    Box2Record& box = page.box(x, y, 240, 200);
    box.fpat = static_cast<std::int16_t>(i % 2 ? 301 : 205);
    // The value of platform::OPAQUE: the gaps of the pattern are painted as well.
    box.bmode = 2;
    box.fc = 0xC04000;
}

// All boxes have the same size and colours and differ only in their place, so the number is not
// needed.
void graded(test::FormPage& page, std::int32_t x, std::int32_t y, int) {
    Box2Record& box = page.box(x, y, 240, 200);
    box.fpat = 103;
    box.attributes.gradColor1 = 0xC04000;
}

// Pages of a printed document, each with other values over or under a box with a gradient: what
// repeats costs next to nothing after the first page.
struct Graded {
    // Covers all fields: the last row ends at 19 * 780 + 400 = 15220. The heading of 570 reaches
    // only the first row, as the second begins at 780.
    std::int32_t height = 15700;
    bool overFields = false;
    bool isOpaque = false;
    bool hasShadow = false;
    platform::COLORREF fieldColour = 0;  // black alone stays as it is under a gradient
};

// Prints documents of as many pages as the argument says, with a hundred fields in five columns
// and one box with a gradient. The box is added before the fields or after them, which decides
// what lies on top.
void printPages(benchmark::State& state, const Graded& look) {
    test::FormWriter form;
    const int font = form.addFont("ＭＳ ゴシック");
    test::FormPage& page = form.addPage();
    std::vector<std::string> names;
    for (int i = 0; i < 100; ++i) names.push_back(std::to_string(i));
    const auto addHeading = [&] {
        Box2Record& box = page.box(0, 0, 10700, look.height);
        box.fpat = 103;
        box.bmode = look.isOpaque ? platform::OPAQUE : platform::TRANSPARENT;
        box.attributes.shadowOn = look.hasShadow;
        box.attributes.gradColor1 = 0xC04000;
    };
    if (!look.overFields) addHeading();
    for (int i = 0; i < 100; ++i)
        page.data(i % 5 * 2100, i / 5 * 780, 2000, 400, font, 100, names[i], "&&&&&&&&").fc =
            look.fieldColour;
    if (look.overFields) addHeading();
    for (auto _ : state) {
        // One job prints all pages of a document, so what it keeps from the first page can serve
        // the others. The next document starts with a new job.
        TestJob job(OutputKind::kPrinter, form);
        for (std::int64_t number = 0; number < state.range(0); ++number) {
            // Every value differs from that of the same field a page before: field 3 is "3" on
            // page 0 and "7922" on page 1. The longest has six digits and fits the mask of eight.
            for (int i = 0; i < 100; ++i)
                setFieldText(job.job(), names[i], std::to_string(number * 7919 + i));
            if (drawForm(job.job(), 1) != kOk || endPage(job.job()) != kOk)
                state.SkipWithError("not printed");
        }
        job.finish();
    }
}

BENCHMARK_CAPTURE(drawPage, picture, OutputKind::kPng, invoice)
    ->Arg(500)
    ->Arg(2000)
    ->Arg(8000)
    ->Complexity()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(drawPage, pdf, OutputKind::kPdf, invoice)
    ->Arg(500)
    ->Arg(2000)
    ->Arg(8000)
    ->Complexity()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(drawPage, printer, OutputKind::kPrinter, invoice)
    ->Arg(500)
    ->Arg(2000)
    ->Arg(8000)
    ->Complexity()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(drawPage, textures, OutputKind::kPng, textured)
    ->Arg(500)
    ->Arg(2000)
    ->Complexity()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(drawPage, printedTextures, OutputKind::kPrinter, textured)
    ->Arg(100)
    ->Arg(400)
    ->Complexity()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(drawPage, gradients, OutputKind::kPdf, graded)
    ->Arg(100)
    ->Arg(400)
    ->Complexity()
    ->Unit(benchmark::kMillisecond);

// The settings come as variable arguments because their commas would otherwise split them into
// several parameters. Without settings, as for page, the defaults of Graded hold. One page against
// twenty shows what the later pages cost.
#define PRINTED(name, ...)                                   \
    BENCHMARK_CAPTURE(printPages, name, Graded{__VA_ARGS__}) \
        ->Arg(1)                                             \
        ->Arg(20)                                            \
        ->Unit(benchmark::kMillisecond)
PRINTED(heading, .height = 570);
PRINTED(page);
PRINTED(opaquePage, .isOpaque = true);
PRINTED(pageWithShadow, .hasShadow = true);
PRINTED(pageOverFields, .overFields = true);
PRINTED(pageOverRedFields, .overFields = true, .fieldColour = 0x0000FF);

}  // namespace
