// Report documents: recording pages and drawing them again.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/job/job_context.h"
#include "engine/job/job_table.h"
#include "engine/recording/player.h"
#include "engine/recording/recorded_job.h"
#include "engine/recording/recorder.h"

namespace {

using namespace ox;

// Found from the place of this source, two steps up, so the benchmark may start in any folder; the
// source tree has to be there when it runs.
const std::string kForm = std::filesystem::path(__FILE__).parent_path().parent_path().string() +
                          "/samples/forms/invoice.oxf";

// Records a document in which each page has the form, its number in a field and the same number as
// a text. The bytes are moved out before the job is closed, since job refers to what the handle
// stands for.
std::vector<std::uint8_t> record(std::int64_t pages) {
    const std::int32_t handle = createAnyJob({5, 0, 0, 0, 0, 0, {}});
    Job& job = *findJob(handle);
    perform(job, SetForm{{0, 1, {}, 100, 0, 0, kForm}});
    perform(job, StartDoc{"bench", {}});
    for (std::int64_t page = 0; page < pages; ++page) {
        const std::string number = std::to_string(page);
        perform(job, SetFieldText{"number", number});
        perform(job, DrawForm{1});
        perform(job, DrawText{{{1000, 1000, 9000, 3000}, {}}, number});
        perform(job, EndPage{});
    }
    perform(job, EndDoc{});
    std::vector<std::uint8_t> document = std::move(job.report.document);
    closeAnyJob(handle);
    return document;
}

void RecordPages(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(record(state.range(0)));
    state.SetComplexityN(state.range(0));
}

// Recording is done once, ahead of the loop. Each round reads the bytes anew and plays every page,
// so the cost of reading is part of the result.
void PlayPages(benchmark::State& state) {
    const auto bytes = record(state.range(0));
    for (auto _ : state) {
        ReadError error{};
        const auto document = ReportDocument::read(bytes, "", error);
        Player player(document, {.output = {.kind = 12}});
        player.begin();
        // Pages count from 1, so the last one is pageCount itself.
        for (std::int32_t page = 1; page <= document->pageCount(); ++page) player.playPage(page);
        player.finish();
    }
    state.SetComplexityN(state.range(0));
}

BENCHMARK(RecordPages)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(PlayPages)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond)->Complexity();

}  // namespace
