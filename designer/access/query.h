// Queries of Access databases, said in the words of SQLite. Operators and functions become calls of
// those in functions.h, so that they give what Access gives.
#pragma once

#include <QStringList>
#include <functional>

#include "designer/access/value.h"

namespace designer {

// The type that a table's column was made with; empty for one that is worked out, and null where
// there is none.
using ColumnType = std::function<QString(const QString& table, const QString& column)>;

// Throws for what is not supported, with its name. Each "?" stays a value, in order.
// notColumns: names of which SQLite has said that no column has them. They may be what the list
// calls an expression before, or Yes and No.
// isOrdered: whether the order of the records matters. Where it does not, saved queries are asked
// for with "!" behind their names.
QString accessToSqlite(const QString& query, const ColumnType& typeOf,
                       const QStringList& notColumns = {}, bool isOrdered = true);

}  // namespace designer
