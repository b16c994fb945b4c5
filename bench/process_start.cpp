// A new process to its first PDF, as a web server starts one for each request: a page of one text
// and one as full as an invoice. Fonts are not embedded. The list of installed fonts is kept from
// the first run on.
#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <string>

#include "tests/support/temp_folder.h"

namespace {

void processStart(benchmark::State& state, const char* program) {
    const ox::test::TempFolder folder;
    std::filesystem::current_path(folder.path());
    const std::string path = std::string(PROGRAMS "/") + program;
    const std::string texts = std::to_string(state.range(0));
    char* const arguments[] = {const_cast<char*>(path.c_str()), const_cast<char*>(texts.c_str()),
                               nullptr};
    for (auto _ : state) {
        pid_t process = 0;
        int status = -1;
        if (::posix_spawn(&process, path.c_str(), nullptr, nullptr, arguments, environ) != 0 ||
            ::waitpid(process, &status, 0) != process || status != 0)
            state.SkipWithError("the program fails");
        state.PauseTiming();
        std::filesystem::remove("first_page.pdf");
        state.ResumeTiming();
    }
    std::filesystem::current_path("/");
}
BENCHMARK_CAPTURE(processStart, oxrapi101, "first_page")->UseRealTime()->Arg(1)->Arg(180);
BENCHMARK_CAPTURE(processStart, libharu, "first_page_haru")->UseRealTime()->Arg(1)->Arg(180);

}  // namespace
