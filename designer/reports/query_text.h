// Queries of fields: "SELECT name FROM items WHERE no = %item%" takes the column "item" of the
// record for which it runs.
#pragma once

#include <QString>
#include <functional>
#include <optional>

#include "designer/reports/database.h"

namespace designer {

// Asks the database. Other queries are the name of a column, or a reserved word.
bool isSubQuery(const QString& query);

// A quoted text with names in it becomes one value, whatever stands around them in the quotes.
// valueOf: the text of a column; none when the record has no such column, which ends it all.
// access: "#" stands around dates.
std::optional<Query> fillQuery(
    const QString& text, bool access,
    const std::function<std::optional<DatabaseValue>(const QString&)>& valueOf);

}  // namespace designer
