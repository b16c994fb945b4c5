// Queries of fields: "SELECT name FROM items WHERE no = %item%" takes the column "item" of the
// record for which it runs. They come with a form, which may be anybody's: a query runs when each
// part of it is understood and reads, and is then written anew out of these parts.
#pragma once

#include <QString>
#include <functional>
#include <optional>

#include "designer/databases/database.h"
#include "designer/databases/query_tokens.h"

namespace designer {

// Asks the database. Other queries are the name of a column, or a reserved word.
bool isSubQuery(const QString& query);

struct FieldQuery {
    Query query{};      // a quoted text with names in it is one value
    QString refused{};  // says why the query may not run
    QString missing{};  // the first name between two "%" that is no column's
    // Nothing else can be meant by it, as "%" in a pattern or in the form of a date.
    bool isCertain = false;
};

// valueOf: of a column; none when the record has no such column.
FieldQuery readFieldQuery(
    const QString& text, const QueryDialect& dialect,
    const std::function<std::optional<DatabaseValue>(const QString& name)>& valueOf);

}  // namespace designer
