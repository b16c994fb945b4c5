#include "designer/databases/database.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "designer/databases/connection.h"

namespace designer {
namespace {

using Milliseconds = std::chrono::milliseconds;

constexpr Milliseconds kBetweenQuestions{30};
// For a database to end by itself what was cancelled, or to say goodbye.
constexpr Milliseconds kPatience{700};

}  // namespace

int QueryResult::find(const QString& column) const {
    for (int i = 0; i < columns.size(); ++i)
        if (columns[i].compare(column, Qt::CaseInsensitive) == 0) return i;
    return -1;
}

// A connection with a thread of its own, as drivers may tie it to one. A server that went silent
// keeps the thread for minutes: then nobody waits, and both go when the driver returns. So all that
// the work touches is here.
class Database::Worker {
  public:
    explicit Worker(std::shared_ptr<DatabaseConnection> opened) : connection(std::move(opened)) {}

    static void serve(const std::shared_ptr<Worker>& worker) {
        std::unique_lock lock(worker->mutex_);
        for (;;) {
            worker->changed_.wait(lock, [&] { return worker->work_ || worker->last_; });
            if (!worker->work_) break;
            lock.unlock();
            worker->work_();
            lock.lock();
            worker->work_ = {};
            worker->changed_.notify_all();
        }
        lock.unlock();
        worker->connection.reset();
        lock.lock();
        worker->closed_ = true;
        worker->changed_.notify_all();
    }

    void start(std::function<void()> work) {
        const std::lock_guard lock(mutex_);
        work_ = std::move(work);
        changed_.notify_all();
    }
    // Closes the connection after the work that runs.
    void end() {
        const std::lock_guard lock(mutex_);
        last_ = true;
        changed_.notify_all();
    }
    bool hasEnded(Milliseconds patience) {
        std::unique_lock lock(mutex_);
        return changed_.wait_for(lock, patience, [this] { return last_ ? closed_ : !work_; });
    }

    std::shared_ptr<DatabaseConnection> connection;
    std::atomic<int> rows = 0;  // of the query that runs
    std::atomic<bool> stop = false;
    // Of the last work, once it has ended.
    bool opened = false;
    std::optional<QueryResult> result;
    QString error;

  private:
    std::mutex mutex_;  // of the next one
    std::function<void()> work_;
    bool last_ = false;
    bool closed_ = false;
    std::condition_variable changed_;
};

Database::Database(std::function<bool(int)> keepWaiting) : keepWaiting_(std::move(keepWaiting)) {}

Database::~Database() {
    if (!worker_) return;
    worker_->end();
    worker_->hasEnded(kPatience);
}

bool Database::wait(std::function<void()> work, const std::function<void()>& cancel) {
    worker_->start(std::move(work));
    while (!worker_->hasEnded(kBetweenQuestions)) {
        if (!keepWaiting_ || keepWaiting_(worker_->rows)) continue;
        // Even to cancel may take a server that answers.
        if (cancel) std::thread(cancel).detach();
        if (worker_->hasEnded(kPatience)) return true;
        worker_->end();
        worker_.reset();
        return false;
    }
    return true;
}

bool Database::open(std::shared_ptr<DatabaseConnection> connection) {
    if (!connection) return false;
    worker_ = std::make_shared<Worker>(std::move(connection));
    std::thread(Worker::serve, worker_).detach();
    Worker* const worker = worker_.get();
    if (!wait([worker] { worker->opened = worker->connection->open(worker->error); })) return false;
    error_ = worker->error;
    if (worker->opened) dialect_ = &worker->connection->dialect();
    return worker->opened;
}

bool Database::open(const QString& connection) {
    return open(odbcConnection(connection, error_));
}

void Database::onlyRead() {
    if (worker_) wait([worker = worker_.get()] { worker->connection->onlyRead(); });
}

bool Database::isLost() const {
    return worker_ && worker_->connection->isLost();
}

std::optional<QueryResult> Database::run(const Query& query) {
    if (!worker_) return std::nullopt;
    Worker* const worker = worker_.get();
    worker->rows = 0;
    worker->stop = false;
    const auto ask = [worker, query] {
        worker->result = worker->connection->run(query, worker->rows, worker->stop, worker->error);
    };
    const auto cancel = [worker = worker_, connection = worker->connection] {
        worker->stop = true;
        connection->cancel();
    };
    if (!wait(ask, cancel)) return std::nullopt;
    error_ = worker->error;
    return std::move(worker->result);
}

}  // namespace designer
