// Descriptors or the disk run out during one call of a job. The job says so or its file is whole,
// and the next job of the process is right.
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "include/oxrapi101.h"
#include "tests/support/form_writer.h"
#include "tests/support/temp_folder.h"

namespace {

namespace fs = std::filesystem;

// Matches no index of the calls in run(), so no shortage is made.
constexpr int kNever = -1;
using Resource = decltype(RLIMIT_NOFILE);

// No file can be opened, or none can grow, while it lives.
class Shortage {
  public:
    // Sets the soft limit to 0 and keeps the hard one, because a process without privileges may
    // not raise a hard limit again. Descriptors that are already open go on working; it is new
    // ones that fail.
    explicit Shortage(Resource resource) : resource_(resource) {
        ::getrlimit(resource, &old_);
        const rlimit none{0, old_.rlim_max};
        ::setrlimit(resource, &none);
    }
    ~Shortage() { ::setrlimit(resource_, &old_); }
    // A copy would put the old limit back a second time, perhaps in the middle of another
    // shortage.
    Shortage(const Shortage&) = delete;
    Shortage& operator=(const Shortage&) = delete;

  private:
    const Resource resource_;
    rlimit old_{};
};

// The size of the file, or -1 when a call failed. The shortage lasts for one call, counted from 0.
std::intmax_t run(std::int32_t kind, const std::string& folder, Resource resource, int during) {
    const std::string output = folder + "/output";
    const std::string form = folder + "/form.oxf";
    // A file left by an earlier run would otherwise be measured as the output of this one.
    fs::remove(output);
    std::int32_t job = 0;
    // The position in this list is the number that during refers to, from 0 for oxCreate to 7 for
    // oxClose. The lambdas share job by reference, so the first has to run before the rest.
    const std::vector<std::function<std::int32_t()>> calls = {
        [&] {
            // A printer job gets its output path from oxStartDoc, the other kinds get it here.
            job = oxCreate(kind, 0, 0, 0, 0, 0, kind == OX_KIND_PRINTER ? "" : output.c_str());
            return job > 0 ? 0 : -1;
        },
        [&] { return oxSetForm(job, form.c_str(), 1, "", 100, 0, 0); },
        [&] { return oxStartDoc(job, "", kind == OX_KIND_PRINTER ? output.c_str() : ""); },
        [&] { return oxSetFieldText(job, "name", "\x8E\x52\x93\x63"); },
        [&] { return oxDrawForm(job, OX_DRAW_ALL); },
        [&] { return oxEndPage(job); },
        [&] { return oxEndDoc(job); },
        [&] { return oxClose(job); },
    };
    bool good = true;
    for (int i = 0; i < std::ssize(calls); ++i) {
        // Lives for one pass of the loop, so the limit is back before the next call starts.
        std::optional<Shortage> shortage;
        if (i == during) shortage.emplace(resource);
        // The call stands before good in the condition, so it is made even after a failure. That
        // way the job still reaches oxClose.
        good = calls[static_cast<std::size_t>(i)]() == 0 && good;
    }
    return good && fs::exists(output) ? static_cast<std::intmax_t>(fs::file_size(output)) : -1;
}

TEST(Shortages, OfOneCallAreToldAndForgotten) {
    const ox::test::TempFolder temp;
    const std::string& folder = temp.path();
    ox::test::FormWriter form;
    const int font = form.addFont("ＭＳ 明朝");
    ox::test::FormPage& page = form.addPage();
    page.text(500, 500, 4000, 600, font, 120, "見積書");
    // More than a library keeps open until it writes them.
    std::int32_t top = 2000;
    // Seven names, plain and bold, make 14 texts, at 2400, 2800 and so on down to 7600.
    for (const char* name : {"ＭＳ ゴシック", "ＭＳ Ｐ明朝", "ＭＳ Ｐゴシック", "Arial",
                             "Times New Roman", "Courier New", "Arial Narrow"})
        for (const std::int32_t bold : {0, 1})
            page.text(500, top += 400, 4000, 400, form.addFont(name), 100, "ABC").bold = bold;
    page.data(500, 1500, 3000, 400, font, 100, "name", "&&&&&&&&");
    form.save(folder + "/form.oxf");

    for (const std::int32_t kind : {OX_KIND_PDF, OX_KIND_XPS, OX_KIND_PRINTER, OX_KIND_PNG,
                                    OX_KIND_TIFF, OX_KIND_REPORT, OX_KIND_METAFILES}) {
        // In a process of its own, as each of the others: what a job looks up is known to the next.
        const pid_t right = ::fork();
        if (right == 0) {
            const std::intmax_t size = run(kind, folder, RLIMIT_NOFILE, kNever);
            // The size goes through a file because an exit status holds just 8 bits. The stream is
            // a temporary, closed at the end of the statement, which matters as _exit() flushes
            // nothing and runs no destructors, that of the folder included.
            std::ofstream(folder + "/size") << size;
            ::_exit(0);
        }
        ::waitpid(right, nullptr, 0);
        std::intmax_t whole = 0;
        std::ifstream(folder + "/size") >> whole;
        ASSERT_GT(whole, 0) << kind;
        // Two resources and eight calls give 16 child processes for each kind.
        for (const auto resource : {RLIMIT_NOFILE, RLIMIT_FSIZE})
            for (int during = 0; during < 8; ++during) {
                const pid_t child = ::fork();
                if (child == 0) {
                    // Growing a file past the limit raises this signal, which ends the process by
                    // default. When it is ignored, the write fails with an error that the library
                    // can report.
                    std::signal(SIGXFSZ, SIG_IGN);
                    // The run with the shortage may fail or give the whole file. Any other size is
                    // a damaged file that was reported as good. The run after it has to give the
                    // whole file.
                    const std::intmax_t first = run(kind, folder, resource, during);
                    const std::intmax_t next = run(kind, folder, resource, kNever);
                    ::_exit(next == whole && (first == whole || first == -1) ? 0 : 1);
                }
                int status = -1;
                ::waitpid(child, &status, 0);
                // Zero means a normal exit with 0. A child that crashed or hung on a signal gives
                // another status, as does a wrong size.
                EXPECT_EQ(status, 0)
                    << "kind " << kind << ", no " << (resource == RLIMIT_NOFILE ? "files" : "disk")
                    << " during call " << during;
            }
    }
}

TEST(Shortages, OfAFileForASingleCharacterAreToldAndForgotten) {
    const ox::test::TempFolder temp;
    const std::string characters = temp.path() + "/characters";
    // The first user-defined character, a black square.
    std::ofstream(characters) << std::string("\0\0\1\0\x64\0\x40\xF0", 8)
                              << std::string(100 * 16, '\0');
    const std::int32_t job = oxCreate(OX_KIND_PNG, 0, 0, 0, 0, 0, "");
    EXPECT_EQ(oxSetString(job, OX_TEXT_EXTERNAL_CHARS, characters.c_str()), 0);
    const auto draw = [&](const char* text) {
        return oxDrawText(job, 1000, 1000, 9000, 2000, 0, 0, 0, 0, 0, 0, 0, text);
    };
    EXPECT_EQ(oxStartDoc(job, "", ""), 0);
    EXPECT_EQ(draw("A"), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    // The size of a page with the plain letter alone, to compare with below.
    const std::int32_t without = oxGetLong(job, OX_GET_DOCUMENT_SIZE);
    {
        // The limit ends with this block. The character is first asked for inside it, so its file
        // cannot be opened and the call has to say so.
        const Shortage shortage(RLIMIT_NOFILE);
        EXPECT_NE(draw("A\xF0\x40"), 0);
    }
    // The same call again, now with descriptors: the failure must not have been remembered.
    EXPECT_EQ(draw("A\xF0\x40"), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    // An equal size would mean that the character was left out though the call returned 0.
    EXPECT_NE(oxGetLong(job, OX_GET_DOCUMENT_SIZE), without);
    oxClose(job);
}

}  // namespace
