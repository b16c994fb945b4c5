// A designer's program loads the editing library beside both runtime libraries, which export some
// of the same names.
#include <dlfcn.h>
#include <gtest/gtest.h>

#include "include/oxapi.h"
#include "include/oxedit101.h"
#include "platform/gdi.h"

namespace {

class Library {
  public:
    explicit Library(const char* path) : handle_(dlopen(path, RTLD_NOW | RTLD_GLOBAL)) {
        EXPECT_TRUE(handle_) << dlerror();
    }
    ~Library() { dlclose(handle_); }
    Library(const Library&) = delete;
    Library& operator=(const Library&) = delete;

    template <typename Function>
    Function* find(const char* name, Function*) const {
        return reinterpret_cast<Function*>(dlsym(handle_, name));
    }

  private:
    void* handle_;
};
#define CALL(library, name) (library).find(#name, static_cast<decltype(&name)>(nullptr))

// Which one a program reaches by such a name depends on how it was linked.
TEST(Libraries, AnswerForEachOthersJobs) {
    const Library runtime(OXRAPI101);
    const Library java(OXALIB101);
    const Library editing(OXEDIT101);

    const std::int32_t form = CALL(editing, blyInitMemAlloc)();
    ASSERT_GT(form, 0);
    std::int32_t v[7];
    const auto labels = [&](const Library& library, std::int32_t handle) {
        return CALL(library, oxGetLabelInfo)(handle, v, v + 1, v + 2, v + 3, v + 4, v + 5, v + 6);
    };
    EXPECT_EQ(labels(editing, form), 0);
    EXPECT_EQ(labels(runtime, form), 0);
    EXPECT_EQ(labels(java, form), 0);
    EXPECT_EQ(labels(java, form + 1), OX_ERR_HANDLE);

    constexpr std::int32_t kPng = 12;
    const std::int32_t job = CALL(java, oxCreate)(kPng, 0, 0, 0, 0, 0, "");
    ASSERT_GT(job, 0);
    EXPECT_EQ(CALL(runtime, oxCreate)(kPng, 0, 0, 0, 0, 0, ""), -1) << "its kinds begin at 1001";
    EXPECT_EQ(labels(editing, job), 0);
    EXPECT_EQ(CALL(editing, oxSetFieldText)(job, "name", "x"), OX_ERR_NOT_STARTED);
    EXPECT_EQ(CALL(java, oxClose)(job), 0);
    EXPECT_EQ(labels(editing, job), OX_ERR_HANDLE);
    EXPECT_EQ(labels(editing, form), 0);
    EXPECT_EQ(CALL(editing, blyTermMemFree)(form), 0);
}

// One device context for whoever draws on it: this program, the editing library, a runtime library.
TEST(Libraries, DrawOnEachOthersDeviceContexts) {
    const Library runtime(OXRAPI101);
    const Library editing(OXEDIT101);
    const platform::HDC dc = platform::CreateCompatibleDC(0);
    const platform::HBITMAP bitmap = platform::CreateBitmap(60, 30, 1, 32, nullptr);
    ASSERT_TRUE(platform::SelectObject(dc, bitmap));
    ASSERT_TRUE(platform::PatBlt(dc, 0, 0, 60, 30, platform::WHITENESS));
    constexpr platform::COLORREF kBlack = 0, kWhite = 0xFFFFFF;

    const std::int32_t form = CALL(editing, blyInitMemAlloc)();
    EXPECT_EQ(
        CALL(editing, blyDrawFillBox)(form, dc, 0, 0, 450, 450, 1, 1, 0, 0, 0, kBlack, kWhite), 0);
    EXPECT_EQ(platform::GetPixel(dc, 0, 0), kBlack);

    constexpr std::int32_t kPng = 1012, kFitsRectangle = 0, kStretched = 1;
    constexpr std::uint32_t kCovers = 0x00CC0020;
    const std::int32_t job = CALL(runtime, oxCreate)(kPng, 0, 0, 0, 0, 0, "");
    EXPECT_EQ(CALL(runtime, drawDib)(job, 0, dc, 100, 96, "tests/data/pictures/colours-24.bmp",
                                     kFitsRectangle, 30, 0, 30, 30, kCovers, kStretched),
              0);
    EXPECT_NE(platform::GetPixel(dc, 45, 15), kWhite);

    CALL(runtime, oxClose)(job);
    CALL(editing, blyTermMemFree)(form);
    platform::DeleteDC(dc);
    platform::DeleteObject(bitmap);
}

}  // namespace
