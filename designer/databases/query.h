// What a database is asked, and what it answers.
#pragma once

#include <QString>
#include <QStringList>
#include <vector>

#include "designer/databases/value.h"

namespace designer {

// Each "?" of the text stands for a value, in order. Values are bound: the database never reads
// them as part of the query.
struct Query {
    QString text;
    std::vector<DatabaseValue> values;

    bool operator==(const Query&) const = default;
};

struct QueryResult {
    QStringList columns;
    std::vector<std::vector<DatabaseValue>> rows;

    int find(const QString& column) const;  // letter case does not count; -1: none
};

}  // namespace designer
