// Every test program works in a folder of its own, so that tests may run side by side.
#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <string>

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    std::string folder = std::filesystem::temp_directory_path() / "oxtestXXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    setenv("TEST_TMPDIR", folder.c_str(), 1);
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
