/*
 * Checks fillQuery() with a table of queries, each with the text and the bound values expected of
 * it. A small lookup stands in for a record, and a last check covers a name it does not know.
 */
#include "designer/reports/query_text.h"

#include <gtest/gtest.h>

namespace designer {

// GoogleTest finds this by the namespace of Query and prints readable text when a check fails.
void PrintTo(const Query& query, std::ostream* out) {
    *out << query.text.toStdString();
    for (const DatabaseValue& value : query.values)
        *out << " | " << value.type << ' ' << value.text.toStdString();
}

namespace {

TEST(FieldQuery, BindsEveryValue) {
    using Value = DatabaseValue;
    const auto valueOf = [](const QString& name) -> std::optional<Value> {
        if (name == "no") return Value{Value::kNumber, "12.0"};
        // Has a quote, a comment sign and a name in it, all of which must arrive in the bound
        // value unchanged.
        if (name == "evil") return Value{Value::kText, "a\\' OR 1=1 -- %no%"};
        if (name == "day") return Value{Value::kDate, "2026-01-05"};
        // A known column without a value is still bound, unlike an unknown one.
        if (name == "none") return Value{};
        return std::nullopt;
    };
    const auto text = [](const char* text) { return Value{Value::kText, text}; };
    struct Case {
        const char* text;
        Query query;
        bool access = false;
    };
    const Case cases[] = {
        {"a = %no% AND b='%no%'", {"a = ? AND b=?", {{Value::kNumber, "12.0"}, text("12")}}},
        {"a = '%evil%'", {"a = ?", {text("a\\' OR 1=1 -- %no%")}}},
        {"a = 'it''s %no% x' OR b = 'it''s'", {"a = ? OR b = 'it''s'", {text("it's 12 x")}}},
        {"a LIKE 'x%'", {"a LIKE 'x%'", {}}},
        {"d = %day% OR d = '%day%'",
         {"d = ? OR d = ?", {{Value::kDate, "2026-01-05"}, text("2026-01-05")}}},
        {"a -- it's %gone%\n= /* \"%gone%\" */ %no% AND b = '--%no%'",
         {"a  =   ? AND b = ?", {{Value::kNumber, "12.0"}, text("--12")}}},
        {"d = #%day%#", {"d = ?", {{Value::kDate, "2026-01-05"}}}, true},
        {"a # %none% '%none%'", {"a # ? ?", {{}, text("")}}},
    };
    for (const Case& test : cases)
        EXPECT_EQ(fillQuery(test.text, test.access, valueOf), test.query) << test.text;
    // Between the two "%" stands a name for fillQuery(), here "x". No column has it, so there is
    // no query at all.
    EXPECT_EQ(fillQuery("a LIKE '%x%'", false, valueOf), std::nullopt);
}

}  // namespace
}  // namespace designer
