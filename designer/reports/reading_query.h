// Queries that come with a form may be anybody's: they read, and do nothing else. The database
// takes back what a query changes all the same; this finds what it could not take back.
#pragma once

#include <QString>
#include <optional>

namespace designer {

// What makes the query more than one SELECT that reads. system: as the driver calls the database.
std::optional<QString> partThatActs(const QString& query, const QString& system);
// What loads a library into this program or sends files of this machine, which no query may do.
std::optional<QString> partThatLoads(const QString& query, const QString& system);

}  // namespace designer
