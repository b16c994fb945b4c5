/*
 * Checks without a database how readFieldQuery turns the text of a field into a query with bound
 * values, and what it refuses. Both FieldQuery tests go through read(), which stands for a record
 * with fixed columns. The first compares the rewritten text, the values and the missing name; the
 * second looks only at the refusal. The last test is apart from these and asks loadStatement for
 * the word that begins a loading statement.
 */
#include "designer/databases/field_query.h"

#include <gtest/gtest.h>

namespace designer {

// gtest calls this to show a Query when a comparison fails. It looks in the namespace of the type,
// so this can't move into the unnamed one below.
void PrintTo(const Query& query, std::ostream* out) {
    *out << query.text.toStdString();
    for (const DatabaseValue& value : query.values)
        *out << " | " << value.type << ' ' << value.text.toStdString();
}

namespace {

using Value = DatabaseValue;

// The values lead into different branches: no has 2 digits and yen 8, below and above both limits
// for BIGINT, and evil holds a %no% that must not be filled in turn. The column none has no value,
// which is still bound, while a name that is not listed counts as missing.
FieldQuery read(const char* text, const QueryDialect& dialect) {
    return readFieldQuery(text, dialect, [](const QString& name) -> std::optional<Value> {
        if (name == "no") return Value{Value::kNumber, "12"};
        if (name == "yen") return Value{Value::kNumber, "20000000"};
        if (name == "total (a)") return Value{Value::kNumber, "1234567.40"};
        if (name == "size") return Value{Value::kReal, "3"};
        if (name == "evil") return Value{Value::kText, "a\\' OR 1=1 -- %no%"};
        if (name == "day") return Value{Value::kDate, "2026-01-05"};
        if (name == "none") return Value{};
        return std::nullopt;
    });
}

TEST(FieldQuery, BindsEveryValue) {
    const auto text = [](const char* text) { return Value{Value::kText, text}; };
    const Value no{Value::kNumber, "12"}, yen{Value::kNumber, "20000000"},
        day{Value::kDate, "2026-01-05"};
    const QueryDialect& postgres = dialectOf(u"PostgreSQL");
    const QueryDialect& access = accessDialect();
    struct Case {
        const char* text;
        const QueryDialect& dialect;
        Query query;
        const char* missing = "";
    };
    // In yen * 110 the value has 8 digits beside the sign, more than 3, so PostgreSQL gets a
    // BIGINT; in no * 7 it has 2 and stays a plain "?". 1234567.40 has two decimals and becomes
    // DECIMAL(38,2), the real 3 gets one. In '%%no%%' the first two signs enclose an empty name,
    // so one is kept and the search goes on from the second, which gives %12%. A name with spaces
    // at its ends, as in "a % 2, b % 3", is not reported.
    for (const Case& test : {
             Case{"SELECT %no%,'%no%'", postgres, {"SELECT ?, ?", {no, text("12")}}},
             Case{"SELECT '%evil%'", postgres, {"SELECT ?", {text("a\\' OR 1=1 -- %no%")}}},
             Case{"SELECT 'it''s %no% x', N'it''s', N'%no%';",
                  postgres,
                  {"SELECT ?, N'it''s', ?", {text("it's 12 x"), text("12")}}},
             Case{"SELECT %total (a)%, %size%",
                  postgres,
                  {"SELECT CAST(? AS DECIMAL(38,2)), CAST(? AS DECIMAL(38,1))",
                   {{Value::kNumber, "1234567.40"}, {Value::kNumber, "3"}}}},
             Case{"SELECT %total (a)%",
                  dialectOf(u"SQLite"),
                  {"SELECT ?", {{Value::kReal, "1234567.40"}}}},
             Case{"SELECT %yen% * 110 / 100, day + %no% * 7, %yen%, %day% IS NOT NULL",
                  postgres,
                  {"SELECT CAST(? AS BIGINT) * 110 / 100, day + ? * 7, ?, CAST(? AS TEXT) IS NOT"
                   " NULL",
                   {yen, no, yen, day}}},
             Case{"SELECT %yen% * 110, %day% IS NULL",
                  dialectOf(u"MySQL"),
                  {"SELECT ? * 110, ? IS NULL", {yen, day}}},
             Case{"SELECT %day%, '%day%'", postgres, {"SELECT ?, ?", {day, text("2026-01-05")}}},
             Case{"SELECT -- it's %gone%\n1 /* \"%gone%\" */+%no%, '--%no%'",
                  postgres,
                  {"SELECT 1 +?, ?", {no, text("--12")}}},
             Case{"SELECT a%2, b%3, '%%no%%', 'x%'",
                  postgres,
                  {"SELECT a%2, b%3, ?, 'x%'", {text("%12%")}},
                  "2, b"},
             Case{"SELECT a % 2, b % 3 LIKE '%x%'",
                  postgres,
                  {"SELECT a % 2, b % 3 LIKE '%x%'", {}},
                  "x"},
             // Drivers rewrite what stands in braces.
             Case{"SELECT {d '%day%'}, { TS '2026-01-05' }, '{}', N'{fn now()}'",
                  postgres,
                  {"SELECT ?, '2026-01-05', ?, ?",
                   {text("2026-01-05"), text("{}"), text("{fn now()}")}}},
             // To drivers "--" begins a comment everywhere.
             Case{"SELECT 1--1", dialectOf(u"MySQL"), {"SELECT 1- -1", {}}},
             Case{"SELECT [a%no%]&#%day%#, %none%",
                  access,
                  {"SELECT [a%no%]& ?, ?", {day, Value{}}}},
         }) {
        const FieldQuery found = read(test.text, test.dialect);
        // A refused query comes back empty, so this tells a refusal from a wrong rewriting.
        EXPECT_EQ(found.refused, "");
        EXPECT_EQ(found.query, test.query) << test.text;
        EXPECT_EQ(found.missing, test.missing) << test.text;
    }
}

// What is a text or a comment to one database can be a command to another.
TEST(FieldQuery, RunsOnlyWhatIsUnderstood) {
    struct Case {
        const char* system;
        const char* query;
        const char* part;  // that is refused; null: it only reads
    };
    // The name picks the dialect, and the answer depends on it: EXEC needs no semicolon before it
    // in SQL Server and is refused, while for Oracle backup and kill pass as names.
    constexpr const char* kSqlite = "SQLite";
    constexpr const char* kPostgres = "PostgreSQL";
    constexpr const char* kMariaDb = "MariaDB";
    constexpr const char* kServer = "Microsoft SQL Server";
    // A semicolon passes when only semicolons and comments follow. Words count by their
    // neighbours: REPLACE before a bracket is a function, before INTO a change. In SQLite a
    // backslash does not keep a text open, so the DROP behind it is outside and the query is
    // refused at the semicolon; in MariaDB the backslash itself is refused.
    for (const auto& [system, query, part] : {
             Case{kSqlite, " select 'a;b into', \"x;y\", [c d] from t -- ; drop\n ; ", nullptr},
             Case{kSqlite, "(SELECT 1) UNION (SELECT REPLACE(a, 'x', 'y') FROM 表（仮）)", nullptr},
             Case{kSqlite, "WITH a(delete_) AS (SELECT 1) SELECT REPLACE(set, 1, 2) FROM a",
                  nullptr},
             Case{kSqlite, "SELECT CASE WHEN a THEN'x'ELSE'\\'END /* ; */, setval FROM t", nullptr},
             Case{kSqlite, " ", "(末尾)"},
             Case{kSqlite, "PRAGMA user_version = 1", "PRAGMA"},
             Case{kSqlite, "WITH a AS (SELECT 1) REPLACE INTO t SELECT 1", "REPLACE"},
             Case{kSqlite, "SELECT '\\'; DROP TABLE t --'", ";"},
             Case{kSqlite, "SELECT @a(%a%'),load_extension('/x/ext.so','go')", "@"},
             Case{kSqlite, "SELECT $a(')+load_extension('x')", "$"},
             Case{kSqlite, "SELECT /**/ [Blob_Export] ('x', 'y')", "Blob_Export"},
             Case{kSqlite, "SELECT ?", "?"},
             Case{kSqlite, "SELECT 'open", "'open"},
             Case{kPostgres, "SELECT a[1]::int, b @> '{}', ucase('\\') FROM t", nullptr},
             Case{kPostgres, "SELECT E'a'\n'\\''; COMMIT; DELETE FROM t2; COMMIT; --'", "E"},
             Case{kPostgres, "SELECT U&\"set\\0076al\"('no', 1)", "&"},
             Case{kPostgres, "SELECT $、$ ' $、$; COMMIT", "$"},
             Case{kPostgres, "SELECT pg_catalog.\"setval\" ('no', 1)", "setval"},
             Case{kPostgres, "SELECT ('select 1'::text).ts_stat", "ts_stat"},
             Case{kPostgres, "WITH a AS (DELETE FROM t RETURNING *) SELECT * FROM a", "DELETE"},
             Case{kPostgres, "SELECT 1 AS _$x$, '$x$ ? ', '%evil%; COMMIT'", "$"},
             Case{kPostgres, "SELECT {call f()}", "{"},
             Case{kPostgres, "SELECT {fn CONVERT(1 || '; COMMIT; --', SQL_INTEGER)}", "{"},
             Case{kPostgres, "SELECT {d 'a' + 'b'}", "{"},
             Case{kPostgres, "SELECT 1 AS \"{d \", 'b' AS \"}\"", "{d "},
             Case{kSqlite, "SELECT 1 AS [x{d ], '], blob_export(1, 2) -- ' AS [y}]", "x{d "},
             Case{kMariaDb, "SELECT 1--1 # ;\n, 2 -- ;", nullptr},
             Case{kMariaDb, "SELECT 1 /*!INTO OUTFILE '/x'*/", nullptr},  // is not sent
             Case{kMariaDb, "SELECT '\\''-- INTO OUTFILE '/x'", "\\"},
             Case{kMariaDb, "SELECT 1--\u3000INTO OUTFILE '/x'", "\u3000"},
             Case{kMariaDb, "SELECT 1 --1 INTO OUTFILE '/x'", "INTO"},
             Case{kMariaDb, "SELECT NEXT VALUE FOR s", "NEXT"},
             Case{kServer, "SELECT [update], N'it''s \\' FROM [dbo].[set]", nullptr},
             Case{kServer, "SELECT 1 EXEC xp_cmdshell 'x'", "EXEC"},
             Case{kServer, "SELECT 1. COMMIT", "COMMIT"},
             Case{"Oracle", "SELECT backup, kill FROM t", nullptr},
         }) {
        const QString refused = read(query, dialectOf(QString(system))).refused;
        // The space in front makes the whole part match and not just its tail. The position is
        // left out here.
        const QString place = part ? QString(" %1 は使えません。").arg(part) : QString();
        // Every text ends with an empty one, so without a part the refusal itself has to be empty.
        EXPECT_TRUE(part ? refused.endsWith(place) : refused.isEmpty())
            << query << ": " << refused.toStdString();
    }
    // SELECT and the line break are 7 characters, so @ is at 7 counted from 0, and the message
    // says 8.
    EXPECT_EQ(read("SELECT\n@a", dialectOf(QString(kMariaDb))).refused,
              "クエリーの8文字目の @ は使えません。");
}

TEST(Query, LoadsNoFileInAnyStatement) {
    // The word counts where a statement begins: at the start, behind a brace, or behind a
    // semicolon outside of quotes and comments. It comes back in the case it was written in; as
    // the name of a column it gives an empty text.
    for (const auto& [query, word] : {std::pair{"LOAD DATA LOCAL INFILE 'a' INTO TABLE b", "LOAD"},
                                      {"{load data}", "load"},
                                      {"SELECT ';'; /*;*/ -- a\n load data", "load"},
                                      {"SELECT load, '{a}' FROM loads -- load", ""}})
        EXPECT_EQ(loadStatement(query), word);
}

}  // namespace
}  // namespace designer
