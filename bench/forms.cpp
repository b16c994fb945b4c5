// Opening forms and listing their fields. The time of one page must not depend on the number of
// pages, and lists may grow a little more than their fields.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "designer-engine/document_file.h"
#include "engine/api/field_setters.h"
#include "engine/form/calculated_fields.h"
#include "engine/form/field_names.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_reader.h"
#include "engine/job/job_context.h"
#include "engine/output/context.h"
#include "tests/support/test_job.h"

namespace {

using namespace ox;

// Writes forms to this one path in the temporary folder and times what is done with them: reading
// a page as the runtime does, opening the form as the designer does, listing field names, setting
// values and calculating. Each benchmark that reads the path saves its own form there first,
// outside the timed loop. Two runs at the same time would overwrite each other's form.
const std::string kPath = std::filesystem::temp_directory_path() / "forms_bench.oxf";

// All fields of a page lie on the same spot, as only their number matters here. Each has a formula
// of its own, such as "other+7" for "field 7", so that there is something to list and calculate.
void makeForm(int pages, int fields) {
    test::FormWriter form;
    form.addFont("Arial");
    for (int i = 0; i < pages; ++i) {
        test::FormPage& page = form.addPage("page " + std::to_string(i));
        for (int f = 0; f < fields; ++f)
            page.data(0, 0, 100, 100, 0, 105, "field " + std::to_string(f), "0",
                      "other+" + std::to_string(f));
    }
    form.save(kPath);
}

// Reads one page without the others. The header must come first, since the directory, the fonts
// and the section are found through it. The section count serves as the number of the last page,
// which would take longest if the pages before it had to be walked through.
FormModel openLastPage() {
    FormFileSource source(kPath);
    FormModel form;
    std::vector<FontEntry> fonts;
    readRuntimeFormHeader(source, form.header);
    readSectionDirectory(source, form.header, form.directory);
    readFontTable(source, form.header, fonts);
    form.fontTable = indexFontsById(fonts);
    readRuntimeSection(source, form.header.sectionCount, form);
    return form;
}

void openRuntimePage(benchmark::State& state) {
    makeForm(static_cast<int>(state.range(0)), 100);
    for (auto _ : state) benchmark::DoNotOptimize(openLastPage());
}
BENCHMARK(openRuntimePage)->Arg(2)->Arg(200)->Arg(2000);

void openDesignerForm(benchmark::State& state) {
    makeForm(static_cast<int>(state.range(0)), 100);
    OutputContext context;
    FormDocument document(context);
    // Set before opening, beside the form itself. The same document is opened into again in each
    // round.
    document.pages.workFilePath = kPath + ".work";
    bool readOnly = false;
    for (auto _ : state) benchmark::DoNotOptimize(openDocument(document, kPath, readOnly));
}
// The fields of a page stay at 100 while the pages grow, so the times should stay close together.
BENCHMARK(openDesignerForm)->Arg(2)->Arg(200);

void listFieldNames(benchmark::State& state) {
    makeForm(1, static_cast<int>(state.range(0)));
    FormModel form = openLastPage();
    for (auto _ : state)
        benchmark::DoNotOptimize(sortedFieldNameList(form.section(), FieldPrefix::kCalculated));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(listFieldNames)->Arg(300)->Arg(3000)->Arg(30000)->Complexity();

// Each field of a page once, as a program fills in page after page.
void setFields(benchmark::State& state) {
    const auto fields = static_cast<int>(state.range(0));
    test::FormWriter form;
    form.addFont("Arial");
    test::FormPage& page = form.addPage();
    std::vector<std::string> names;
    for (int i = 0; i < fields; ++i) {
        names.push_back("field " + std::to_string(i));
        page.data(0, 0, 100, 100, 0, 105, names.back(), "&&&&&");
    }
    TestJob job(OutputKind::kPdf, form);
    for (auto _ : state) {
        for (const std::string& name : names)
            if (setFieldText(job.job(), name, "12345") != kOk) state.SkipWithError("not set");
        // Emptied within the timed loop, so that every round sets fields without a value, as on a
        // new page, and does not replace old ones.
        job.job().fieldValues->clear();
    }
    state.SetComplexityN(fields);
}
BENCHMARK(setFields)->Arg(300)->Arg(3000)->Arg(9000)->Complexity();

void calculate(benchmark::State& state) {
    makeForm(1, static_cast<int>(state.range(0)));
    FormModel form = openLastPage();
    FieldValues values;
    // The callback only answers true, so the time is that of the calculation. The values are kept
    // from round to round.
    for (auto _ : state)
        calculateFields(form.section(), DATA2, values,
                        [](std::string_view, const auto&) { return true; });
    state.SetComplexityN(state.range(0));
}
BENCHMARK(calculate)->Arg(300)->Arg(3000)->Complexity();

}  // namespace
