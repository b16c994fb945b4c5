// A database behind the ODBC driver manager. Queries run beside the windows, which stay alive.
#pragma once

#include <QString>
#include <QStringList>
#include <QThreadPool>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace designer {

// Each "?" of the text stands for a value, in order. Values are bound: the database never reads
// them as part of the query.
struct Query {
    struct Value {
        QString text;
        bool isNumber = false;

        bool operator==(const Value&) const = default;
    };
    QString text;
    std::vector<Value> values;

    bool operator==(const Query&) const = default;
};

// Numbers in general form, dates as 2026/01/05 9:05:00, nothing for Null.
struct QueryResult {
    QStringList columns;
    std::vector<std::vector<QString>> rows;

    int find(const QString& column) const;  // letter case does not count; -1: none
};

class Database {
  public:
    // Asked now and then while a query runs, with the number of rows that it has given; false ends
    // the query.
    explicit Database(std::function<bool(int rows)> keepWaiting = {});
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // False or none: error() says why, without any password.
    bool open(const QString& connection);
    // Reads all rows: many drivers have room for one open result only.
    std::optional<QueryResult> run(const Query& query);
    const QString& error() const { return error_; }

  private:
    struct Connection;

    void wait(const std::function<void()>& work, const std::function<void()>& cancel);

    std::function<bool(int)> keepWaiting_;
    std::unique_ptr<Connection> connection_;
    QThreadPool worker_;  // one thread: drivers may tie a connection to it
    QString error_;
};

// The data sources that have been set up on this machine, for users or for all.
QStringList dataSources();

}  // namespace designer
