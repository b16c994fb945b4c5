// Every call that runs out of memory says so, and the process lives on.
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <limits>
#include <new>
#include <string>
#include <vector>

#include "runtime/test_job.h"

namespace {

// Counts the allocations down to the one that fails; below 0 none does.
thread_local long allocationsLeft = -1;

}  // namespace

// Not inlined: the compiler would compare the pairs that it sees half of.
[[gnu::noinline]] void* operator new(std::size_t size) {
    if (allocationsLeft >= 0 && allocationsLeft-- == 0) throw std::bad_alloc();
    if (void* const memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    try {
        return operator new(size);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}

namespace ox {
namespace {

class NoMemory : public test::JobTest {
  protected:
    // The page, or nothing when a call failed.
    std::string draw(std::int32_t kind, long failing) {
        const auto call = [&] {
            allocationsLeft = failing;
            const std::int32_t results[] = {oxSetFieldText(job, "name", name_),
                                            oxDrawForm(job, OX_DRAW_ALL), oxEndPage(job),
                                            oxEndDoc(job)};
            fails_ = allocationsLeft < 0;
            allocationsLeft = -1;
            return std::ranges::all_of(results, [](std::int32_t result) { return result == 0; });
        };
        start(form_, kind);
        std::string document;
        const bool drawn = call();
        if (kind == OX_KIND_PRINTER) {
            const std::string printed =
                std::getenv("TEST_TMPDIR") + std::string("/printed/Test.pdf");
            std::ifstream file(printed);
            if (drawn) document.assign(std::istreambuf_iterator<char>(file), {});
            std::filesystem::remove(printed);
        } else if (drawn) {
            document.resize(static_cast<std::size_t>(oxGetLong(job, OX_GET_DOCUMENT_SIZE)));
            EXPECT_EQ(oxGetDocument(job, document.data()), 0);
        }
        oxClose(job);
        job = 0;
        return document;
    }

    // One allocation after the other, further apart the later they are: a part of those before.
    void failEach(std::int32_t kind, long part) {
        draw(kind, -1);  // what is loaded once
        const std::string whole = draw(kind, -1);
        ASSERT_FALSE(whole.empty());
        long failing = 0;
        do {
            const std::string document = draw(kind, failing);
            EXPECT_TRUE(document.empty() ||
                        (kind == OX_KIND_PNG ? document == whole : document.size() == whole.size()))
                << kind << ' ' << failing;
            failing += 1 + failing / part;
        } while (fails_);
        EXPECT_GT(failing, 100);
    }

    test::FormWriter form_;
    const char* name_ = "Yamada";
    bool fails_ = false;  // whether the last page met the allocation that was to fail
};

TEST_F(NoMemory, IsToldAndEndsNothing) {
    const int font = form_.addFont("ＭＳ 明朝");
    test::FormPage& page = form_.addPage();
    page.text(500, 500, 4000, 600, font, 120, "見積書");
    page.data(500, 1500, 3000, 400, font, 100, "name", "&&&&&&&&");
    Box2Record& box = page.box(500, 2500, 2000, 1000);
    box.fpat = 101;
    box.attributes.shadowOn = 1;
    page.big(3000, 2500, 2000, 800, 11, true,
             "x\t1\t0\t100\t-1\t0\t0\t0\t0\t0\t0\t0\t0\t1\t490123456789");
    for (const std::int32_t kind : {OX_KIND_PNG, OX_KIND_PDF, OX_KIND_XPS, OX_KIND_PRINTER})
        failEach(kind, 16);
}

// A document takes in another font for a character that its own lacks.
TEST_F(NoMemory, NoFontOfAPdfIsTakenAsMade) {
    const int font = form_.addFont("ＭＳ 明朝");
    form_.addPage().data(500, 1500, 3000, 400, font, 100, "name", "&&&&&&&&");
    name_ = "ա";
    failEach(OX_KIND_PDF, std::numeric_limits<long>::max());
}

TEST_F(NoMemory, WhatGoesOnWithoutAStartEndsNothing) {
    form_.addPage();
    bool failed = false;
    long failing = 0;
    do {
        form_.save(path("form.oxf"));
        job = oxCreate(OX_KIND_PDF, 0, 0, 0, 0, 0, "");
        oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0);
        allocationsLeft = failing++;
        const std::int32_t started = oxStartDoc(job, "", "");
        failed = allocationsLeft < 0;
        allocationsLeft = -1;
        EXPECT_EQ(started != 0, failed) << failing;
        oxDrawForm(job, OX_DRAW_ALL);
        oxEndPage(job);
        oxEndDoc(job);
        oxClose(std::exchange(job, 0));
    } while (failed);
}

#ifndef __SANITIZE_ADDRESS__  // which needs more room than there is
// Effects look at the page under them, which takes room for its pixels.
TEST_F(NoMemory, NoEffectIsMissingUnnoticedOnPaper) {
    Box2Record& box = form_.addPage().box(500, 2500, 2000, 1000);
    box.fpat = 101;
    box.attributes.shadowOn = 1;
    form_.save(path("form.oxf"));
    const std::string output = path("output.xps");
    // In a process of its own; whether all calls succeeded.
    const auto print = [&](rlim_t room) {
        const pid_t child = ::fork();
        if (child == 0) {
            job = oxCreate(OX_KIND_XPS, 0, 0, 0, 0, 0, output.c_str());
            oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0);
            oxStartDoc(job, "", output.c_str());
            rlim_t pages = 0;
            std::ifstream("/proc/self/statm") >> pages;
            rlimit limit{};
            ::getrlimit(RLIMIT_AS, &limit);
            if (room > 0) limit.rlim_cur = pages * static_cast<rlim_t>(::getpagesize()) + room;
            ::setrlimit(RLIMIT_AS, &limit);
            const std::int32_t results[] = {oxDrawForm(job, OX_DRAW_ALL), oxEndPage(job),
                                            oxEndDoc(job)};
            ::_exit(std::ranges::count(results, 0) == std::ssize(results) ? 0 : 1);
        }
        int status = -1;
        ::waitpid(child, &status, 0);
        return status == 0;
    };
    ASSERT_TRUE(print(0));
    const std::uintmax_t whole = std::filesystem::file_size(output);
    constexpr rlim_t kMegabyte = 1 << 20;
    for (rlim_t room = 1; room <= 240; room += room < 20 ? 1 : 20) {
        std::filesystem::remove(output);
        if (print(room * kMegabyte)) {
            EXPECT_EQ(std::filesystem::file_size(output), whole) << room;
        }
    }
}
#endif

}  // namespace
}  // namespace ox
