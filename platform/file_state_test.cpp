#include "platform/file_state.h"

#include <gtest/gtest.h>

namespace platform::inline oxlayer {
namespace {

TEST(FileState, ShowsEachChangeAndIsNoProofRightAfterOne) {
    struct stat file {};
    file.st_ino = 7;
    file.st_size = 100;
    file.st_ctim = {std::time(nullptr) - 60, 5};
    const FileState read(file);
    EXPECT_TRUE(read.isStill(FileState(file)));
    EXPECT_FALSE(read.isStill(FileState()));
    EXPECT_TRUE(FileState().isStill(FileState()));

    struct stat later = file;
    later.st_ctim.tv_nsec = 6;
    EXPECT_FALSE(read.isStill(FileState(later)));

    // Two files of the same size, written within a step of the file system's clock.
    file.st_ctim.tv_sec = std::time(nullptr);
    EXPECT_FALSE(FileState(file).isStill(FileState(file)));
}

}  // namespace
}  // namespace platform::inline oxlayer
