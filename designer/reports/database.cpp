/*
 * Keeps a database connection on one worker thread, while the calling thread waits for each piece
 * of work in wait(). Between its short waits that thread asks keepWaiting_, which may end a
 * running query. open() has to succeed before onlyRead() or run(), as both use connection_
 * unchecked.
 */
#include "designer/reports/database.h"

#include <chrono>
#include <future>

#include "designer/reports/database_connection.h"

namespace designer {

int QueryResult::find(const QString& column) const {
    for (int i = 0; i < columns.size(); ++i)
        if (columns[i].compare(column, Qt::CaseInsensitive) == 0) return i;
    return -1;
}

Database::Database(std::function<bool(int)> keepWaiting) : keepWaiting_(std::move(keepWaiting)) {
    worker_.setMaxThreadCount(1);
    // The thread does not expire when idle, so later work meets the thread that opened the
    // connection.
    worker_.setExpiryTimeout(-1);
}

Database::~Database() {
    // Closing may outlast one turn of the waiting, and the callback would then reach into an owner
    // that is itself being destroyed.
    keepWaiting_ = {};
    if (connection_) wait([this] { connection_.reset(); }, {});
}

void Database::wait(const std::function<void()>& work, const std::function<void()>& cancel) {
    // Shared: the worker still holds it when the waiting has ended.
    const auto done = std::make_shared<std::promise<void>>();
    const std::future<void> end = done->get_future();
    // work can be held by reference, since wait() does not return before it has ended.
    worker_.start([&work, done] {
        work();
        done->set_value();
    });
    constexpr std::chrono::milliseconds kPatience(30);
    bool cancelled = false;
    // A query of 100 ms is asked about some three times, one of 20 ms not at all. After a "no" the
    // loop still waits for the work to end, but neither asks nor cancels again.
    while (end.wait_for(kPatience) != std::future_status::ready)
        if (keepWaiting_ && !cancelled && !keepWaiting_(rows_)) {
            cancelled = true;
            if (cancel) cancel();
        }
}

bool Database::open(std::unique_ptr<DatabaseConnection> connection) {
    connection_ = std::move(connection);
    bool opened = false;
    if (connection_) wait([&] { opened = connection_->open(error_); }, {});
    return opened;
}

bool Database::open(const QString& connection) {
    return open(odbcConnection(connection, error_));
}

bool Database::openAccess(const QString& copy) {
    return open(accessConnection(copy));
}

void Database::onlyRead() {
    wait([this] { connection_->onlyRead(); }, {});
}

std::optional<QueryResult> Database::run(const Query& query) {
    std::optional<QueryResult> result;
    std::atomic<bool> stop = false;
    rows_ = 0;
    wait([&] { result = connection_->run(query, rows_, stop, error_); },
         [&] {
             stop = true;
             connection_->cancel();
         });
    return result;
}

}  // namespace designer
