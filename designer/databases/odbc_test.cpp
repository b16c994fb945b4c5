/*
 * Takes all new file descriptors away during one call of odbc::manager(), gives them back and
 * expects the next call to succeed.
 */
#include "designer/databases/odbc.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

namespace designer {
namespace {

TEST(OdbcManager, IsLookedForAgainWhenItWasMissing) {
    rlimit before{};
    ::getrlimit(RLIMIT_NOFILE, &before);
    const rlimit none{0, before.rlim_max};
    ::setrlimit(RLIMIT_NOFILE, &none);
    odbc::manager();
    ::setrlimit(RLIMIT_NOFILE, &before);
    EXPECT_NE(odbc::manager(), nullptr);
}

}  // namespace
}  // namespace designer
