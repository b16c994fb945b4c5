// Queries of Access databases, said in the words of SQLite. Operators and functions become calls of
// those in access_functions.h, so that they give what Access gives.
#pragma once

#include "designer/reports/access_value.h"

namespace designer {

// Throws for what is not supported, with its name. Each "?" stays a value, in order.
QString accessToSqlite(const QString& query);

}  // namespace designer
