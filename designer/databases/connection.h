// What answers the queries of a Database: an ODBC driver, or the copy of an Access database. One
// thread uses it, which may not be that of the windows.
#pragma once

#include <atomic>
#include <memory>

#include "designer/databases/query.h"
#include "designer/databases/query_tokens.h"

namespace designer {

class DatabaseConnection {
  public:
    virtual ~DatabaseConnection() = default;

    // None, or false: error says why.
    virtual bool open(QString& error) = 0;
    // `rows` counts them, `stop` ends the reading.
    virtual std::optional<QueryResult> run(const Query& query, std::atomic<int>& rows,
                                           const std::atomic<bool>& stop, QString& error) = 0;
    virtual bool isLost() const { return false; }  // the last query found no database any more
    virtual void cancel() = 0;                     // from another thread
    // From now on queries change nothing.
    virtual void onlyRead() = 0;
    virtual const QueryDialect& dialect() const = 0;  // once it is open
};

// None: the driver manager is missing.
std::unique_ptr<DatabaseConnection> odbcConnection(const QString& connection, QString& error);

}  // namespace designer
