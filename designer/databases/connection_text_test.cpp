/*
 * Checks that connection strings survive sealing and opening, that a seal holds only for its own
 * string and key, and which settings are reported. The tests that seal passwords make a TestPlace
 * first, and one removes the key file under XDG_CONFIG_HOME in the middle. The others work on
 * plain text alone.
 */
#include "designer/databases/connection_text.h"

#include <QFile>

#include "designer/databases/test_place.h"

namespace designer {
namespace {

// Opening must give back the exact text, blanks and empty "PWD=" included, and sealing twice must
// change nothing more.
TEST(Connection, OpensItsPasswordsForTheDriverOnly) {
    const TestPlace place;
    for (const char* text :
         {"PWD=a", "DSN=x; Pwd = {a;b}}c} ;UID=y", "UID=PWD=1;PASSWORD=b;PWD=;DRIVER={PWD=c}"}) {
        const QString sealed = *sealPasswords(text);
        EXPECT_NE(sealed, text);
        EXPECT_EQ(openPasswords(sealed), text);
        EXPECT_EQ(sealPasswords(sealed), sealed);
    }
    // Here PWD stands only inside of other values, so nothing is sealed and the text comes back as
    // it was.
    EXPECT_EQ(sealPasswords("UID=PWD=1;DRIVER={PWD=c}"), "UID=PWD=1;DRIVER={PWD=c}");

    const QString sealed = *sealPasswords("UID=a;PWD={x;y}");
    // The message holds the password twice, once open without its braces and once sealed as a part
    // of the string; both must become stars.
    EXPECT_EQ(withoutPasswords("login a with x;y failed, " + sealed, sealed),
              "login a with *** failed, UID=a;PWD=***");
    // Another user has another key.
    ASSERT_TRUE(
        QFile::remove(qEnvironmentVariable("XDG_CONFIG_HOME") + "/oxelreport/passwords.key"));
    // The keyword stays and only its value is left out.
    EXPECT_EQ(openPasswords(sealed), "UID=a;PWD=");
}

TEST(Connection, GivesAPasswordToNoOtherServer) {
    const TestPlace place;
    const QString sealed = *sealPasswords("SERVER=db1;PORT=5432;PWD=himitsu;");
    // Each row changes the string after sealing. Another server, an added item or a missing one
    // alters the purpose, so the password comes out empty and counts as foreign. The last row
    // changes only blanks, which the purpose ignores.
    for (const auto& [was, is, password] : {std::tuple{"SERVER=db1", "SERVER=db2", ""},
                                            {"PORT=5432;", "PORT=5432;DATABASE=b;", ""},
                                            {"PORT=5432;", "", ""},
                                            {";PORT=5432", " ; PORT = 5432", "himitsu"}}) {
        // A copy, since replace() works in place and each row needs the string as it was sealed.
        const QString text = QString(sealed).replace(was, is);
        EXPECT_EQ(connectionValue(openPasswords(text), "PWD"), password) << is;
        EXPECT_EQ(hasForeignSeal(text), !*password) << is;
    }
}

// Each row has a string and the keyword that must be reported, spelled as in that string: "Driver"
// where it says "Driver". An empty one means that nothing may be reported.
TEST(Connection, NamesSettingsThatActOnThisMachine) {
    for (const auto& [text, setting] :
         {std::pair{"DRIVER=/tmp/x.so;UID=a", "DRIVER"},
          {"DRIVER=SQLite3; Driver = {/tmp/x.so}", "Driver"},
          {"UID={a;DRIVER=/tmp/x.so;}", "DRIVER"},
          {"DRIVER=SQLite3;DRIVER=x", "DRIVER"},
          {"DRIVER=SQLite3;UID={a; Tracefile=/tmp/a}", "Tracefile"},
          {"DSN=a;LoadExt=x", "LoadExt"},
          {"FILEDSN=/tmp/a.dsn", "FILEDSN"},
          {"DSN=a;SAVEFILE=b", "SAVEFILE"},
          {"DRIVER=FreeTDS;DumpFile=/tmp/a", "DumpFile"},
          {"DRIVER={MariaDB Unicode};PLUGIN_DIR=a", "PLUGIN_DIR"},
          {"DSN=a;pqopt={sslcert=a sslkey=/tmp/x:y}", "pqopt"},
          {"DSN=a;pqopt={application_name=a; sslkey=/tmp/x:y}", "pqopt"},
          {"DSN=a;D5=sslk%65y=/tmp/x:y", "D5"},
          {"UID={a}DRIVER=/tmp/x.so", "DRIVER"},
          {"DSN=a;UID={b} SaveFile=c", "SaveFile"},
          {"DSN=a;UID={b}=PLUGIN_DIR=/tmp", "PLUGIN_DIR"},
          {"DRIVER=FreeTDS;UID={a}}DumpFile=b}", "DumpFile"},
          {"DRIVER=SQLite3;Tracefile={}", "Tracefile"},
          {"DSN=a;Debug=1", "Debug"},
          {"DSN=a;InitStmt={ load data local infile 'x' into table y}", "InitStmt"},
          {"DSN=a;dmEnvAttr=SQL_ATTR_UNIXODBC_ENVATTR={LD_PRELOAD=/x.so}", "dmEnvAttr"},
          {"DSN=a;CX=fffffff", "CX"},
          {"DSN=a;CX=1c 3050c8b", "CX"},
          // As drivers and data sources are written everywhere.
          {"DRIVER={PostgreSQL Unicode};SERVER=a;Debug=0;CommLog=0;B2=0;CX=1c305008b;UID=log", ""},
          {"DRIVER={MariaDB Unicode};DATABASE=load;INITSTMT=SET NAMES utf8mb4", ""},
          {"DSN=a;pqopt={application_name=a options=-cgeqo=off};PWD={sslkey;}}%1}", ""},
          {"DRIVER=SQLite3;Database=/home/a/b.db;Tracefile=;LoadExt=;PWD=", ""}})
        EXPECT_EQ(dangerousSetting(text), setting) << text;
}

TEST(Connection, PutsBreakingValuesIntoBraces) {
    // An empty value needs no braces.
    EXPECT_EQ(connectionItem("PWD", "abc") + connectionItem("UID", ""), "PWD=abc;UID=;");
    const QString item = connectionItem("PWD", "p;w}d{1");
    EXPECT_EQ(item, "PWD={p;w}}d{1};");
    // Reading finds the item behind another one and in another letter case, and gives back the
    // value from before the braces.
    EXPECT_EQ(connectionValue("a=b;" + item, "pwd"), "p;w}d{1");
}

}  // namespace
}  // namespace designer
