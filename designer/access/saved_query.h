// Queries that were saved in an Access database, which other queries use like tables.
#pragma once

#include <QString>
#include <optional>

struct sqlite3;

namespace designer {

// In the words of Access, put together from the parts that the copy of the database holds. None:
// there is no query of this name. Throws AccessError for one that does not select.
std::optional<QString> savedAccessQuery(sqlite3* copy, const QString& name);

}  // namespace designer
