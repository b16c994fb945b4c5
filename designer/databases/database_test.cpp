/*
 * Runs real statements against an empty SQLite file and any further databases named in the
 * environment, and compares what comes back. All tests but the last take the connections one by
 * one and build a TestTable on each, which drops and fills the table again, so they need no order
 * among them. Queries go through TestTable::run where they must succeed, and straight through its
 * database where a failure is allowed or the values themselves are wanted.
 */
#include "designer/databases/database.h"

#include <fstream>
#include <stdexcept>

#include "designer/databases/connection_text.h"
#include "designer/databases/field_query.h"
#include "designer/databases/test_place.h"

namespace designer {
namespace {

// SQLite always; further databases as connection strings, one a line, in OX_TEST_ODBC.
QStringList connections(const ox::test::TempFolder& folder) {
    // The unnamed stream makes the file, or empties it, and closes it within this statement.
    // SQLite takes an empty file for a database without tables.
    std::ofstream(folder.path() + "/a.db");
    // SQLite has to stay first, as the last test takes entry 0. Empty lines are skipped, so an
    // unset variable adds no connection.
    return (QString::fromStdString("DRIVER=SQLite3;Database=" + folder.path() + "/a.db\n") +
            qEnvironmentVariable("OX_TEST_ODBC"))
        .split('\n', Qt::SkipEmptyParts);
}

// A table with a record of each kind of value, in every database that there is to test with.
class TestTable {
  public:
    explicit TestTable(const QString& connection) {
        if (!database.open(*sealPasswords(connection)))
            throw std::runtime_error(database.error().toStdString());
        run({"DROP TABLE IF EXISTS ox_test", {}});
        // The long name has 9000 characters, which are 12000 units in UTF-16, so the column has
        // room for it whichever of the two is counted.
        run(
            {"CREATE TABLE ox_test (no INTEGER, name VARCHAR(15000), price NUMERIC(12,2), "
             "size FLOAT, day DATE, moment TIMESTAMP NULL, done BOOLEAN, remark "
             "VARCHAR(10))",
             {}});
        run(
            {"INSERT INTO ox_test VALUES (7, ?, 12.50, 3.0, '2026-01-05', '2026-01-05 09:05:00', "
             "TRUE, NULL)",
             {{DatabaseValue::kText, longText}}});
        run(
            {"INSERT INTO ox_test VALUES (?, ?, ?, 0.1, '1899-12-31', '2026-01-05 00:00:00', "
             "FALSE, '')",
             {{DatabaseValue::kNumber, "8"},
              {DatabaseValue::kText, "it's \\"},
              {DatabaseValue::kReal, "-0.5"}}});
    }

    // A failure is noted in the test and gives no rows, so a caller that counts them sees 0.
    // Otherwise each row is its shown values with bars between them.
    std::vector<std::string> run(const Query& query) {
        const auto result = database.run(query);
        EXPECT_TRUE(result) << database.error().toStdString();
        std::vector<std::string> rows;
        if (!result) return rows;
        for (const auto& row : result->rows) {
            QStringList texts;
            for (const DatabaseValue& value : row) texts += value.shown();
            rows.push_back(texts.join('|').toStdString());
        }
        return rows;
    }

    Database database;
    const QString longText = QString("長い𠮷").repeated(3000);
};

TEST(Database, GivesTextsNumbersAndDatesAsTheyAreRead) {
    const TestPlace place;
    for (const QString& connection : connections(place.folder)) {
        SCOPED_TRACE(connection.toStdString());
        TestTable table(connection);
        // 12.50 loses its last zero, 09:05 its first, and midnight is left out: 2026-01-05
        // 00:00:00 is shown as 2026/01/05. NULL and the empty remark both show as nothing behind
        // the last bar.
        EXPECT_EQ(table.run({"SELECT no, name, price, size, day, moment, remark FROM ox_test "
                             "ORDER BY no",
                             {}}),
                  (std::vector<std::string>{"7|" + table.longText.toStdString() +
                                                "|12.5|3|2026/01/05|2026/01/05 9:05:00|",
                                            "8|it's \\|-0.5|0.1|1899/12/31|2026/01/05|"}));
    }
}

// As fields ask: with and without quotes, for every kind of column.
TEST(Database, FindsTheRecordThatAValueCameFrom) {
    const TestPlace place;
    for (const QString& connection : connections(place.folder)) {
        SCOPED_TRACE(connection.toStdString());
        TestTable table(connection);
        const auto count = [&](const QString& query, const DatabaseValue& value) {
            const auto filled =
                readFieldQuery(query, table.database.dialect(),
                               [&](const QString&) { return std::optional(value); });
            return table.run(filled.query).size();
        };
        const auto all = table.database.run({"SELECT * FROM ox_test WHERE no = 7", {}});
        // The last column, remark, is left out: it is NULL in record 7, and nothing is equal to
        // NULL. In all the others the two records differ, so a value finds one.
        for (int i = 0; i + 1 < all->columns.size(); ++i)
            for (const char* form : {"SELECT no FROM ox_test WHERE %1 = %a%",
                                     "SELECT no FROM ox_test WHERE %1 = '%a%'"})
                EXPECT_EQ(count(QString(form).replace("%1", all->columns[i]), all->rows[0][i]), 1u)
                    << form << all->columns[i].toStdString();
        EXPECT_EQ(
            count("SELECT no FROM ox_test WHERE size * 2 > %a%", {DatabaseValue::kReal, "1.5"}),
            1u);
        // No column takes part, so the answer is both records or none: both when the database
        // works with the value as a number and keeps its decimals.
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE %a% > 100 AND %a% - 1234567.40 = 0",
                        {DatabaseValue::kNumber, "1234567.40"}),
                  2u);
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE no = COALESCE(%a%, 7)", {}), 1u);
        // PostgreSQL takes no wider integer here.
        EXPECT_EQ(count("SELECT no FROM ox_test WHERE SUBSTR('abc', %a%, 1) = 'b'",
                        {DatabaseValue::kNumber, "2"}),
                  2u);
        // As a part of the command, OR 1=1 would find both records. Bound, it belongs to a name
        // that no record has.
        for (const char* form : {"SELECT no FROM ox_test WHERE name = '%a%'",
                                 "SELECT no FROM ox_test WHERE name = %a%"})
            EXPECT_EQ(count(form, {DatabaseValue::kText, "a\\' OR 1=1 -- "}), 0u);
    }
}

TEST(Database, ThatIsOnlyReadKeepsItsRecords) {
    const TestPlace place;
    for (const QString& connection : connections(place.folder)) {
        SCOPED_TRACE(connection.toStdString());
        TestTable table(connection);
        table.database.onlyRead();
        // PostgreSQL takes this for a query that reads, others refuse it.
        table.database.run(
            {"WITH gone AS (DELETE FROM ox_test RETURNING no) SELECT no FROM gone", {}});
        // Whether the query above ran or was refused, its deletion must not stay.
        EXPECT_EQ(table.run({"SELECT no FROM ox_test", {}}).size(), 2u);
        EXPECT_FALSE(table.database.run({"DROP TABLE ox_test", {}}));
        // A second connection, not set to onlyRead, can drop the table. So the table was still
        // there, and the first connection holds no lock that prevents it.
        Database other;
        // As it is called on Windows.
        ASSERT_TRUE(other.open(QString(connection).replace("SQLite3", "{SQLite3 ODBC Driver}")));
        EXPECT_TRUE(other.run({"DROP TABLE ox_test", {}})) << other.error().toStdString();
    }
}

// SQLite has columns of any type, and takes that of the first value for all.
TEST(Database, GivesTextsAmongNumbersAsTheyAre) {
    const TestPlace place;
    Database database;
    ASSERT_TRUE(database.open(connections(place.folder)[0])) << database.error().toStdString();
    for (const DatabaseValue& first :
         {DatabaseValue{DatabaseValue::kReal, "0.5"}, DatabaseValue{DatabaseValue::kNumber, "5"}}) {
        // The number stands in the query as it is and comes first in the column: SELECT 0.5 AS x,
        // then two texts. Read as a number, 1,500 could become 1 or 1500.
        const auto result = database.run(
            {"SELECT " + first.text + " AS x UNION ALL SELECT '1,500' UNION ALL SELECT 'A.100'",
             {}});
        ASSERT_TRUE(result && result->rows.size() == 3) << database.error().toStdString();
        EXPECT_EQ(result->rows[0][0], first);
        EXPECT_EQ(result->rows[1][0], (DatabaseValue{DatabaseValue::kText, "1,500"}));
        EXPECT_EQ(result->rows[2][0].shown(), "A.100");
    }
}

}  // namespace
}  // namespace designer
