#include "designer/reports/query_text.h"

#include <gtest/gtest.h>

namespace designer {

void PrintTo(const Query& query, std::ostream* out) {
    *out << query.text.toStdString();
    for (const Query::Value& value : query.values)
        *out << " | " << value.text.toStdString() << (value.isNumber ? " (number)" : "");
}

namespace {

TEST(FieldQuery, BindsEveryValue) {
    const auto valueOf = [](const QString& name) -> std::optional<QString> {
        if (name == "no") return "12";
        if (name == "code") return "007";
        if (name == "evil") return "a\\' OR 1=1 -- %no%";
        if (name == "day") return "2026/01/05";
        return std::nullopt;
    };
    struct Case {
        const char* text;
        Query query;
        bool access = false;
    };
    const Case cases[] = {
        {"a = %no% AND b='%no%'", {"a = ? AND b=?", {{"12", true}, {"12", false}}}},
        {"a = %code%", {"a = ?", {{"007", false}}}},
        {"a = '%evil%'", {"a = ?", {{"a\\' OR 1=1 -- %no%", false}}}},
        {"a = 'it''s %no% x' OR b = 'it''s'", {"a = ? OR b = 'it''s'", {{"it's 12 x", false}}}},
        {"a LIKE 'x%'", {"a LIKE 'x%'", {}}},
        {"d = #%day%#", {"d = ?", {{"2026-01-05 00:00:00", false}}}, true},
        {"a # %no%", {"a # ?", {{"12", true}}}},
    };
    for (const Case& test : cases)
        EXPECT_EQ(fillQuery(test.text, test.access, valueOf), test.query) << test.text;
    EXPECT_EQ(fillQuery("a LIKE '%x%'", false, valueOf), std::nullopt);
}

TEST(AccessQuery, IsSaidInTheWordsOfSqlite) {
    for (const auto& [access, sqlite] :
         {std::pair{"SELECT TOP 5 * FROM [Order Details];",
                    "SELECT * FROM [Order Details] LIMIT 5;"},
          {"select a from (select top 1 b from c) where d in (1)",
           "select a from (select b from c LIMIT 1) where d in (1)"},
          {"a=\"it's \"\"b\"\"\" & 'c&d' AND e=True", "a='it''s \"b\"' || 'c&d' AND e=-1"},
          {"a > #1/5/2026# AND a<#2026/2/3 9:05#",
           "a > '2026-01-05 00:00:00' AND a<'2026-02-03 09:05:00'"},
          {"Nz(a,0), Date, t!a <> b", "IFNULL(a,0), Date, t.a <> b"}})
        EXPECT_EQ(accessToSqlite(access), sqlite);
    EXPECT_FALSE(
        accessToSqlite("Date( )").contains("("
                                           ")"));
}

}  // namespace
}  // namespace designer
