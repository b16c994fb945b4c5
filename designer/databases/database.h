// A database that reports read from. Queries run beside the windows, which stay alive.
#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "designer/databases/query.h"

namespace designer {

class DatabaseConnection;
struct QueryDialect;

class Database {
  public:
    // Asked now and then while a database is opened or asked, with the number of rows that it has
    // given; false ends the work, whatever the database does.
    explicit Database(std::function<bool(int rows)> keepWaiting = {});
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // False or none: error() says why, without any password.
    bool open(const QString& connection);  // of ODBC
    bool open(std::shared_ptr<DatabaseConnection> connection);
    // Reads all rows: many drivers have room for one open result only.
    std::optional<QueryResult> run(const Query& query);
    // From now on the database refuses to change anything, or takes it back.
    void onlyRead();
    const QueryDialect& dialect() const { return *dialect_; }  // once it was open
    const QString& error() const { return error_; }
    // The last query failed as the connection is gone: no other one can work.
    bool isLost() const;

  private:
    class Worker;

    // False: the work was given up, and the connection with it.
    bool wait(std::function<void()> work, const std::function<void()>& cancel = {});

    std::function<bool(int)> keepWaiting_;
    std::shared_ptr<Worker> worker_;  // none: not connected
    const QueryDialect* dialect_ = nullptr;
    QString error_;
};

// The data sources that have been set up on this machine, for users or for all.
QStringList dataSources();

}  // namespace designer
