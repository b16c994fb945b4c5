// Answers queries in the words of Access, out of the copy of an Access database.
#pragma once

#include "designer/databases/connection.h"

namespace designer {

std::unique_ptr<DatabaseConnection> accessConnection(const QString& copy);  // AccessCopy::path()

}  // namespace designer
