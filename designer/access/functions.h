// The functions and operators of Access queries, given to an SQLite database.
#pragma once

#include <QStringView>

struct sqlite3;

namespace designer {

struct AccessFunction;  // function_groups.h

// By its name in Access; null when there is none or it is not supported.
const AccessFunction* findAccessFunction(QStringView name);

// What a function or an operator is called in SQLite, "access_left".
QString sqliteName(const AccessFunction& function);

// Also the collation "access" and the aggregates access_first, access_last, access_stdev and so on.
void addAccessFunctions(sqlite3* database);

}  // namespace designer
