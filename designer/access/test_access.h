// An Access database for tests, to be filled and asked.
#pragma once

#include <sqlite3.h>

#include <QFile>

#include "designer/access/connection.h"
#include "designer/access/functions.h"
#include "designer/databases/database.h"
#include "designer/databases/test_place.h"

namespace designer {

// Gives each test a database file of its own. fill() writes to the file through a separate
// connection, and ask() reads it through the one that the constructor opened.
struct AccessQueries : testing::Test {
    AccessQueries() {
        // The temporary QFile closes at once and leaves a file of no bytes, which SQLite takes for
        // an empty database.
        QFile(path).open(QIODevice::WriteOnly);  // an empty database
        EXPECT_TRUE(database.open(accessConnection(path))) << database.error().toStdString();
    }
    // Two rows come as "1|Null ; 2|x"; a failure comes as its message, so tests can compare
    // either.
    std::string ask(const Query& query) {
        const auto result = database.run(query);
        if (!result) return database.error().toStdString();
        QStringList rows;
        for (const auto& row : result->rows) {
            QStringList texts;
            for (const DatabaseValue& value : row)
                texts += value.type == DatabaseValue::kNull ? "Null" : value.shown();
            rows += texts.join('|');
        }
        return rows.join(" ; ").toStdString();
    }

    void fill(const char* statements) const {
        sqlite3* copy = nullptr;
        sqlite3_open(path.toUtf8().constData(), &copy);
        addAccessFunctions(copy);
        EXPECT_EQ(sqlite3_exec(copy, statements, nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(copy);
    }

    // The order matters: path is made from place, and database is destroyed before both.
    const TestPlace place;
    const QString path = QString::fromStdString(place.folder.path()) + "/copy.db";
    Database database;
};

}  // namespace designer
