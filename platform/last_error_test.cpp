/*
 * Checks that a new thread reads 0 while this one keeps its 5.
 */
#include <gtest/gtest.h>

#include <thread>

#include "platform/types.h"

TEST(LastError, BelongsToItsThread) {
    platform::SetLastError(5);
    std::thread([] { EXPECT_EQ(platform::GetLastError(), 0u); }).join();
    EXPECT_EQ(platform::GetLastError(), 5u);
}
