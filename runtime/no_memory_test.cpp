// Every call that runs out of memory says so, and the process lives on.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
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
            const std::int32_t results[] = {oxSetFieldText(job, "name", "Yamada"),
                                            oxDrawForm(job, OX_DRAW_ALL), oxEndPage(job),
                                            oxEndDoc(job)};
            fails_ = allocationsLeft < 0;
            allocationsLeft = -1;
            return std::ranges::all_of(results, [](std::int32_t result) { return result == 0; });
        };
        start(form_, kind);
        std::string document;
        if (call()) {
            document.resize(static_cast<std::size_t>(oxGetLong(job, OX_GET_DOCUMENT_SIZE)));
            EXPECT_EQ(oxGetDocument(job, document.data()), 0);
        }
        oxClose(job);
        job = 0;
        return document;
    }

    test::FormWriter form_;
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
    for (const std::int32_t kind : {OX_KIND_PNG, OX_KIND_PDF}) {
        draw(kind, -1);  // what is loaded once
        const std::string whole = draw(kind, -1);
        ASSERT_FALSE(whole.empty());
        long failing = 0;
        do {
            const std::string document = draw(kind, failing);
            EXPECT_TRUE(document.empty() ||
                        (kind == OX_KIND_PNG ? document == whole : document.size() == whole.size()))
                << failing;
            failing += 1 + failing / 16;
        } while (fails_);
        EXPECT_GT(failing, 100);
    }
}

}  // namespace
}  // namespace ox
