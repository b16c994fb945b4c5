/*
 * Runs Database against real drivers: values of several column types go in and are compared as the
 * texts that come out. The steps build on one another, as the filters at the end count the two
 * rows inserted before. The whole course is repeated for each connection string.
 */
#include "designer/reports/database.h"

#include "designer/reports/connection_text.h"
#include "designer/reports/query_text.h"
#include "designer/reports/test_reports.h"

namespace designer {
namespace {

// SQLite always; further databases as connection strings, one a line, in OX_TEST_ODBC.
QStringList connections(const ox::test::TempFolder& folder) {
    // Without the variable only the SQLite line is left, as empty parts are skipped.
    return (QString::fromStdString("DRIVER=SQLite3;Database=" + folder.path() + "/a.db\n") +
            qEnvironmentVariable("OX_TEST_ODBC"))
        .split('\n', Qt::SkipEmptyParts);
}

TEST(Database, GivesTextsNumbersAndDatesAsTheyAreRead) {
    const TestPlace place;
    for (const QString& connection : connections(place.folder)) {
        SCOPED_TRACE(connection.toStdString());
        Database database;
        ASSERT_TRUE(database.open(*sealPasswords(connection))) << database.error().toStdString();
        const auto run = [&](const Query& query) {
            const auto result = database.run(query);
            EXPECT_TRUE(result) << database.error().toStdString();
            std::vector<std::string> rows;
            // A query that fails is recorded as a failure above and gives no rows, so the test
            // goes on with the next one.
            if (!result) return rows;
            for (const auto& row : result->rows)
                rows.push_back(QStringList(row.begin(), row.end()).join('|').toStdString());
            return rows;
        };
        // Four UTF-16 units, as the last character is a surrogate pair: 12000 in all, which fits
        // into the 15000 of the column but is far more than a small read buffer holds.
        const QString longText = QString("長い𠮷").repeated(3000);
        // An external database may still have the table from a run that broke off.
        run({"DROP TABLE IF EXISTS ox_test", {}});
        run(
            {"CREATE TABLE ox_test (no INTEGER, name VARCHAR(15000), price NUMERIC(12,2), "
             "size DOUBLE PRECISION, day DATE, moment TIMESTAMP NULL, remark VARCHAR(10))",
             {}});
        run(
            {"INSERT INTO ox_test VALUES (7, ?, 12.50, 3.0, '2026-01-05', '2026-01-05 09:05:00', "
             "NULL)",
             {{longText, false}}});
        run({"INSERT INTO ox_test VALUES (?, ?, ?, 0.1, '1899-12-31', '2026-01-05 00:00:00', '')",
             {{"8", true}, {"it's \\", false}, {"-0.5", true}}});
        // 12.50 and 3.0 lose their closing zeros and midnight loses its time. The Null of the
        // first row and the empty text of the second both end as nothing after the last bar.
        EXPECT_EQ(run({"SELECT * FROM ox_test ORDER BY no", {}}),
                  (std::vector<std::string>{
                      "7|" + longText.toStdString() + "|12.5|3|2026/01/05|2026/01/05 9:05:00|",
                      "8|it's \\|-0.5|0.1|1899/12/31|2026/01/05|"}));

        // As fields ask: with and without quotes, for every kind of column.
        const auto count = [&](const char* query, const QString& value) {
            // Whatever name the query asks for, it gets the same value.
            const auto filled =
                fillQuery(query, false, [&](const QString&) { return std::optional(value); });
            return run(*filled).size();
        };
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE no = %a%", "7"), 1u);
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE no = '%a%'", "7"), 1u);
        // Row 7 gives 6 and row 8 gives 0.2, so one is found. The value has to arrive as a number:
        // SQLite sorts any text after all numbers, and none would be greater.
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE size * 2 > %a%", "1.5"), 1u);
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE day = '%a%'", "2026-01-05"), 1u);
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE name = '%a%'", "it's \\"), 1u);
        // Pasted into the query, this value would close the quote and match both rows. As a bound
        // value it is merely compared with the names, and equals none.
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE name = '%a%'", "a\\' OR 1=1 -- "), 0u);
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE name = %a%", "a\\' OR 1=1 -- "), 0u);
        run({"DROP TABLE ox_test", {}});
    }
}

}  // namespace
}  // namespace designer
