// The two libraries as a program loads them.
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

#include "tests/support/temp_folder.h"

namespace {

// Opens each of the two shared libraries with dlopen and calls its functions by name through
// dlsym. The names to look up come from the exports.map of each library, read relative to the
// working directory. A Library holds its handle until it leaves scope, so names and calls are good
// only while the object lives.
std::vector<std::string> listedExports(const std::string& library) {
    std::ifstream list("runtime/" + library + "/exports.map");
    std::vector<std::string> names;
    std::string line;
    while (std::getline(list, line))
        if (line.starts_with("        ") && line.find('*') == std::string::npos)
            names.push_back(line.substr(8, line.find(';') - 8));
    return names;
}

class Library {
  public:
    // With all names public, as a program that is linked with both would have them.
    explicit Library(const std::string& path)
        : handle_(dlopen(path.c_str(), RTLD_NOW | RTLD_GLOBAL)) {
        EXPECT_TRUE(handle_) << dlerror();
    }
    ~Library() { dlclose(handle_); }
    void* find(const std::string& name) const { return dlsym(handle_, name.c_str()); }
    // The function type is built from the arguments as passed, and nothing converts them: create
    // passes six int and one const char*, so the export must take just these.
    template <typename... Arguments>
    int call(const std::string& name, Arguments... arguments) const {
        return reinterpret_cast<int (*)(Arguments...)>(find(name))(arguments...);
    }
    int create(int kind) const { return call("oxCreate", kind, 0, 0, 0, 0, 0, ""); }

  private:
    void* handle_;
};

TEST(RuntimeLibraries, ExportWhatTheyList) {
    for (const auto& [name, path] : {std::pair{"oxrapi101", OXRAPI101}, {"oxalib101", OXALIB101}}) {
        const Library library(path);
        const std::vector<std::string> names = listedExports(name);
        // A list that cannot be read comes back empty, and the loop below would then pass without
        // a single lookup.
        EXPECT_GT(names.size(), 50U);
        for (const std::string& call : names)
            EXPECT_TRUE(library.find(call)) << name << ' ' << call;
    }
}

TEST(RuntimeLibraries, WriteTheTestPicture) {
    const ox::test::TempFolder folder;
    const std::string path = folder.path() + "/test.png";
    const Library library(OXRAPI101);
    EXPECT_EQ(library.call("SaveBitmapAsPngFile", path.c_str()), 1);
    EXPECT_EQ(std::system(("pngcheck -q " + path).c_str()), 0);
    // The folder none does not exist, so the write has to fail, which this call tells with 0 and
    // not with 1.
    EXPECT_EQ(library.call("SaveBitmapAsPngFile", (folder.path() + "/none/test.png").c_str()), 0);
}

TEST(RuntimeLibraries, DoNotMeetInOneProcess) {
    const Library first(OXRAPI101);
    const Library second(OXALIB101);
    constexpr int kPng = 12, kTextColour = 7;
    EXPECT_EQ(first.create(kPng), -1);
    EXPECT_EQ(first.call("oxGetOpenError"), -100);
    EXPECT_EQ(second.call("oxGetOpenError"), 0);
    const int job = second.create(kPng);
    ASSERT_GT(job, 0) << second.call("oxGetOpenError");
    EXPECT_EQ(second.call("oxSetLong", job, kTextColour, 255), 0);
    // The job belongs to second: first answers -3 and leaves it open, so second can still close it
    // below with 0.
    EXPECT_EQ(first.call("oxSetLong", job, kTextColour, 255), -3);
    EXPECT_EQ(first.call("oxClose", job), -3);
    EXPECT_EQ(second.call("oxClose", job), 0);
    EXPECT_GT(first.call("oxClose", first.create(1000 + kPng)), -1);
}

}  // namespace
