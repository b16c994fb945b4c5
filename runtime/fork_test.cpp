// Servers fork their workers while threads make reports: each worker makes its own, also when the
// first reports were not finished yet.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <string>
#include <thread>

#include "include/oxrapi101.h"
#include "tests/support/form_writer.h"
#include "tests/support/temp_folder.h"

namespace {

// 0 when it was made.
int makeReport(const std::string& form, const std::string& folder, int number) {
    // The kind goes round with the number: 4 % 3 is 1, which makes a PNG, so reports with
    // neighbouring numbers are of different kinds.
    constexpr std::array kKinds = {OX_KIND_PDF, OX_KIND_PNG, OX_KIND_PRINTER};
    // Several processes use the same numbers, so the process id keeps their files apart.
    const std::string path =
        folder + "/" + std::to_string(::getpid()) + "-" + std::to_string(number);
    const std::int32_t kind = kKinds[number % kKinds.size()];
    const bool prints = kind == OX_KIND_PRINTER;
    // A printer job takes its file in oxStartDoc, the other two kinds take it here.
    const std::int32_t job = oxCreate(kind, 0, 0, 0, 0, 0, prints ? "" : path.c_str());
    if (job <= 0) return 1;
    const bool made = oxSetForm(job, form.c_str(), 1, nullptr, 100, 0, 0) == 0 &&
                      oxStartDoc(job, "fork", prints ? path.c_str() : nullptr) == 0 &&
                      oxDrawForm(job, OX_DRAW_ALL) == 0 && oxEndPage(job) == 0 &&
                      oxEndDoc(job) == 0;
    // Reached after a failed step too, as the chain of && stops at the first error.
    oxClose(job);
    ::unlink(path.c_str());
    return made ? 0 : 1;
}

// In a process that has made no report yet. Gives how many of its children did not make theirs.
int forkAmongFirstReports(const std::string& form, const std::string& folder, int round) {
    // The threads are joined when the array goes, after the children were waited for. The children
    // leave with _exit and skip the joins, since fork copies none of these threads to them.
    std::array<std::jthread, 3> threads;
    for (int i = 0; i < 3; ++i)
        threads[i] = std::jthread([&, i] { makeReport(form, folder, round + i); });
    std::array<pid_t, 6> children;
    for (int i = 0; i < 6; ++i) {
        // Moves the forks across the first reports of the threads: no delay in round 0, 900
        // microseconds before each fork in round 3, 1800 at most.
        std::this_thread::sleep_for(std::chrono::microseconds(300 * (round % 7)));
        children[i] = ::fork();
        // A child that hangs is ended by the alarm, and its status is then not 0.
        if (children[i] == 0) {
            ::alarm(20);
            ::_exit(makeReport(form, folder, round + i));
        }
    }
    int failed = 0;
    for (const pid_t child : children) {
        // Stays 1, a failure, if the wait stores nothing.
        int status = 1;
        ::waitpid(child, &status, 0);
        failed += status != 0;
    }
    return failed;
}

TEST(Fork, WorkersMakeReportsWhateverTheOthersWereDoing) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "The sanitizer forks while other threads hold the locks of its own memory.";
#endif
    const ox::test::TempFolder folder;
    const std::string form = folder.path() + "/form.oxf";
    ox::test::FormWriter writer;
    const int font = writer.addFont("ＭＳ ゴシック");
    ox::test::FormPage& page = writer.addPage();
    page.box(500, 500, 2000, 2000).fpat = 101;
    page.text(500, 3000, 4000, 400, font, 105, "請求書 No. 1");
    page.line(500, 4000, 5000, 4500);
    writer.save(form);
    int failed = 0;
    for (int round = 0; round < 20 && failed == 0; ++round) {
        // The parent makes no report itself, so the process forked here still has its first ones
        // before it.
        const pid_t first = ::fork();
        if (first == 0) ::_exit(forkAmongFirstReports(form, folder.path(), round));
        int status = 0;
        ASSERT_EQ(::waitpid(first, &status, 0), first);
        failed += status != 0;
    }
    EXPECT_EQ(failed, 0);
}

}  // namespace
