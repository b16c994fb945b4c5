/*
 * Checks which token is reported for queries in several dialects, and that queries which only read
 * pass. Much the same text appears with different databases, because quotes, backslashes and
 * comments decide there whether a command is seen. The checks at the end call partThatLoads() by
 * itself, with statements that partThatActs() would already refuse for their first word.
 */
#include "designer/reports/reading_query.h"

#include <gtest/gtest.h>

namespace designer {
namespace {

// As in the texts of each database: what is a text or a comment to one can be a command to another.
TEST(ReadingQuery, FindsWhatActsInEachDatabase) {
    struct Case {
        const char* system;
        const char* query;
        const char* part;  // null: it only reads
    };
    constexpr const char* kSqlite = "SQLite";
    constexpr const char* kPostgres = "PostgreSQL";
    constexpr const char* kMariaDb = "MariaDB";
    // No name in the table of dialects but the last fits this one, so it tests the rules for all
    // other databases.
    constexpr const char* kServer = "Microsoft SQL Server";
    for (const auto& [system, query, part] : {
             // Each ";" but the last is in a text, a name or a comment. The line break ends the
             // comment, and the last ";" has nothing behind it.
             Case{kSqlite, " select 'a;b into', \"x;y\", [c;d] from t -- ; drop\n ; ", nullptr},
             Case{kSqlite, "(SELECT 1) UNION (SELECT REPLACE(a, 'x', 'y') FROM t)", nullptr},
             Case{kSqlite, "WITH a(delete_) AS (SELECT 1) SELECT REPLACE(set, 1, 2) FROM a",
                  nullptr},
             Case{kSqlite, "SELECT 'it''s' /* ; */, setval FROM t", nullptr},
             Case{kSqlite, "", ""},
             Case{kSqlite, "PRAGMA user_version = 1", "PRAGMA"},
             Case{kSqlite, "WITH a AS (SELECT 1) REPLACE INTO t SELECT 1", "REPLACE"},
             Case{kSqlite, "SELECT '\\'; DROP TABLE t --'", "DROP"},
             Case{kSqlite, "SELECT /* /* */ 1; DROP TABLE t -- */", "DROP"},
             Case{kPostgres, "SELECT $a$; ' $$ $a$, E'\\'; ', '\\' FROM t FOR UPDATE", nullptr},
             Case{kPostgres, "SELECT a[1] /* /* ; */ ; */ FROM t", nullptr},
             Case{kPostgres, "SELECT a[lo_export(1, '/x')]", "lo_export"},
             Case{kPostgres, "SELECT pg_catalog.\"setval\" ('no', 1)", "setval"},
             Case{kPostgres, "SELECT U&\"set\\0076al\"('no', 1)", "U&"},
             Case{kPostgres, "SELECT $1$ ; COMMIT; SELECT $1$", "COMMIT"},
             Case{kMariaDb, "SELECT 'it\\'s; ', 1 # ;\n, 2 -- ;", nullptr},
             Case{kMariaDb, "SELECT '\\'' INTO OUTFILE '/x' -- '", "INTO"},
             Case{kMariaDb, "SELECT 1 /*!INTO OUTFILE '/x'*/", "/*!"},
             Case{kMariaDb, "SELECT 1 --1 INTO OUTFILE '/x'", "INTO"},
             Case{kServer, "SELECT [update], [a]] ; b] FROM [dbo].[set]", nullptr},
             Case{"Oracle", "SELECT backup, kill FROM t", nullptr},
             Case{kServer, "SELECT 1 EXEC xp_cmdshell 'x'", "EXEC"},
             Case{kServer, "SELECT 1. COMMIT", "COMMIT"},
         }) {
        const auto found = partThatActs(query, system);
        // "none" stands for no result, which keeps it apart from the empty text that an empty
        // query gives.
        EXPECT_EQ(found ? found->toStdString() : "none", part ? part : "none") << query;
    }
    // The comment between name and bracket does not hide the call, and the name comes back in the
    // letters of the query.
    EXPECT_EQ(partThatLoads("CREATE TABLE a AS SELECT \"LOAD_extension\" /**/ ('x')", kSqlite),
              "LOAD_extension");
    EXPECT_EQ(partThatLoads(" /**/ load DATA LOCAL INFILE 'x' INTO TABLE t", kMariaDb), "load");
    // Here the name is only within a text.
    EXPECT_EQ(partThatLoads("DELETE FROM t WHERE a = 'load_extension(1)'", kSqlite), std::nullopt);
}

}  // namespace
}  // namespace designer
