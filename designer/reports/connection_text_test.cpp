/*
 * Checks that passwords in connection strings are sealed, opened and masked without touching the
 * rest, and that values with special characters come back whole.
 */
#include "designer/reports/connection_text.h"

#include "designer/reports/test_reports.h"

namespace designer {
namespace {

TEST(Connection, OpensItsPasswordsForTheDriverOnly) {
    const TestPlace place;
    for (const char* text :
         {"PWD=a", "DSN=x; Pwd = {a;b}}c} ;UID=y", "UID=PWD=1;PASSWORD=b;PWD=;DRIVER={PWD=c}"}) {
        const QString sealed = *sealPasswords(text);
        EXPECT_NE(sealed, text);
        EXPECT_EQ(openPasswords(sealed), text);
        EXPECT_EQ(sealPasswords(sealed), sealed);
    }
    // Here PWD= stands only inside other values, so nothing is sealed.
    EXPECT_EQ(sealPasswords("UID=PWD=1;DRIVER={PWD=c}"), "UID=PWD=1;DRIVER={PWD=c}");

    const QString sealed = *sealPasswords("UID=a;PWD={x;y}");
    EXPECT_EQ(withoutPasswords("login a with x;y failed, " + sealed, sealed),
              "login a with *** failed, UID=a;PWD=***");
    // Another user has another key.
    const TestPlace other;
    EXPECT_EQ(openPasswords(sealed), "UID=a;PWD=");
}

TEST(Connection, PutsBreakingValuesIntoBraces) {
    EXPECT_EQ(connectionItem("PWD", "abc") + connectionItem("UID", ""), "PWD=abc;UID=;");
    const QString item = connectionItem("PWD", "p;w}d{1");
    // Within the braces a closing brace is doubled and an opening one is not. The key is then
    // found in small letters too.
    EXPECT_EQ(item, "PWD={p;w}}d{1};");
    EXPECT_EQ(connectionValue("a=b;" + item, "pwd"), "p;w}d{1");
}

}  // namespace
}  // namespace designer
