// Databases behind the ODBC driver manager.
#include <sqlite3.h>

#include <algorithm>
#include <mutex>
#include <utility>

#include "designer/databases/connection.h"
#include "designer/databases/connection_text.h"
#include "designer/databases/odbc.h"
#include "platform/files.h"

namespace designer {
namespace {

const QString kNoManager = QStringLiteral(
    "ODBCドライバマネージャが見つかりません。パッケージ unixodbc をインストールして下さい。");

// The pointer leads into the array's own buffer, so the array has to outlive the call and be sized
// beforehand; ODBC writes no further than the length it is told.
odbc::Bytes bytes(QByteArray& text) {
    return reinterpret_cast<odbc::Bytes>(text.data());
}

struct Environment {
    odbc::Owned handle{odbc::kEnvironment, nullptr};

    Environment() {
        constexpr long kVersion3 = 3;
        // The driver manager makes no connection of an environment whose version is not set, so
        // this comes right after the handle. The number itself travels in the pointer argument; it
        // is no address.
        if (handle)
            odbc::manager()->SQLSetEnvAttr(handle, odbc::kOdbcVersion,
                                           reinterpret_cast<void*>(kVersion3), 0);
    }
};

// Names of data sources or drivers, and what is said about each.
template <class List>
QStringList namesFrom(List list, odbc::Handle environment, QStringList* abouts = nullptr) {
    QStringList names;
    odbc::Small length = 0, aboutLength = 0;
    QByteArray name(256, '\0'), about(1024, '\0');
    // The first call starts the list and the later ones go on in it. Any result that did not work
    // ends the loop, the end of the list and a failure alike, so a failure gives the names read so
    // far.
    for (std::uint16_t direction = odbc::kFetchFirst; odbc::worked(
             list(environment, direction, bytes(name), static_cast<odbc::Small>(name.size()),
                  &length, bytes(about), static_cast<odbc::Small>(about.size()), &aboutLength));
         direction = odbc::kFetchNext) {
        // Read up to the first zero, as the buffer is used again: "SQLite" written over
        // "PostgreSQL" leaves "SQL" behind its own end.
        names += QString::fromUtf8(name.constData());
        if (abouts) *abouts += QString::fromUtf8(about.constData());
    }
    return names;
}

// Tells only the first record of the handle. Without a record the answer is just "ODBC" and `lost`
// keeps what it held. A state of 08S01 or 57P01 sets it, one of 42000 clears it.
QString diagnosis(odbc::HandleKind kind, odbc::Handle handle, bool* lost = nullptr) {
    QByteArray state(6, '\0'), message(2048, '\0');
    std::int32_t code = 0;
    odbc::Small length = 0;
    if (!odbc::worked(
            odbc::manager()->SQLGetDiagRec(kind, handle, 1, bytes(state), &code, bytes(message),
                                           static_cast<odbc::Small>(message.size() - 1), &length)))
        return QStringLiteral("ODBC");
    // Of the connection, and of servers that end it.
    if (lost) *lost = state.startsWith("08") || state.startsWith("57P");
    return QString::fromUtf8(message.constData());
}

// ---- Drivers that are not there

// The same database has drivers of many names, on Windows above all.
struct KnownDriver {
    const char* word;  // of any of these names
    const char* here;  // of the name on this machine
    // Named to the user when no driver here has `here` in its name.
    const char* package;
};
// The order counts: rows with the same word are tried from the top and the first that is installed
// wins. A wish for "MySQL ODBC 8.0 Driver" looks for a MySQL driver and then for a MariaDB one.
constexpr KnownDriver kDrivers[] = {
    {"sqlite", "SQLite3", "libsqliteodbc"}, {"postgres", "PostgreSQL Unicode", "odbc-postgresql"},
    {"mariadb", "MariaDB", "odbc-mariadb"}, {"mysql", "MySQL", "odbc-mariadb"},
    {"mysql", "MariaDB", "odbc-mariadb"},   {"sql server", "FreeTDS", "tdsodbc"},
    {"sql server", "SQL Server", "tdsodbc"}};

// Fits the string to the drivers of this machine. False: none can take it.
bool chooseDriver(QString& connection, const QStringList& drivers, QString& error) {
    const QString wanted = connectionValue(connection, QStringLiteral("DRIVER"));
    // A string without DRIVER, such as one that names a data source, passes unchanged, and so does
    // a driver that is installed under just this name.
    if (wanted.isEmpty() || drivers.contains(wanted, Qt::CaseInsensitive)) return true;
    error = QStringLiteral("ODBCドライバ %1 がありません。").arg(wanted);
    QString advice;
    for (const auto& [word, here, package] : kDrivers) {
        if (!wanted.contains(QLatin1String(word), Qt::CaseInsensitive)) continue;
        // Part of a name is enough. With "PostgreSQL Unicode" installed, a string that asks for
        // "PostgreSQL ODBC Driver(UNICODE)" is rewritten to that name.
        const QStringList found = drivers.filter(QLatin1String(here), Qt::CaseInsensitive);
        if (!found.isEmpty()) {
            connection = setConnectionValue(connection, QStringLiteral("DRIVER"), found[0]);
            if (found[0] == QLatin1String("FreeTDS"))
                connection += QLatin1String("TDS_Version=7.4;ClientCharset=UTF-8;");
            return true;
        }
        // Kept until all rows are tried, as a later one may still fit. A driver that matches no
        // row leaves the advice empty, and the error then only says what is missing.
        advice =
            QStringLiteral("パッケージ %1 をインストールして下さい。").arg(QLatin1String(package));
    }
    error += advice;
    return false;
}

// ---- Values

DatabaseValue::Type typeOf(odbc::Small type) {
    switch (type) {
        case odbc::kNumeric:
        case odbc::kDecimal:
        case odbc::kTinyInt:
        case odbc::kSmallInt:
        case odbc::kInteger:
        case odbc::kBigInt:
            return DatabaseValue::kNumber;
        case odbc::kFloat:
        case odbc::kReal:
        case odbc::kDouble:
            return DatabaseValue::kReal;
        // Drivers report dates by the older or the newer codes; both sets mean the same here.
        case odbc::kOldDate:
        case odbc::kOldTime:
        case odbc::kOldTimestamp:
        case odbc::kDate:
        case odbc::kTime:
        case odbc::kTimestamp:
            return DatabaseValue::kDate;
        case odbc::kBit:
            return DatabaseValue::kTruth;
        // Whatever else there is can be shown as text, since read() fetches it as characters
        // anyway.
        default:
            return DatabaseValue::kText;
    }
}

// ---- One statement

class Statement {
  public:
    // The handle stays empty when the connection can make no statement. Then run() fails at its
    // first call and error() asks the connection for the reason.
    explicit Statement(odbc::Handle connection)
        : connection_(connection), handle_(odbc::kStatement, connection) {}

    // None: diagnosis() of the handle tells why. `rows` counts, `stop` ends the reading.
    std::optional<QueryResult> run(const Query& query, std::atomic<int>& rows,
                                   const std::atomic<bool>& stop) {
        const odbc::Manager& manager = *odbc::manager();
        // Before the query runs, since the driver fetches the values during SQLExecDirect through
        // the pointers given here.
        bindValues(query.values);
        QByteArray text = query.text.toUtf8();
        const odbc::Result result = manager.SQLExecDirect(handle_, bytes(text), odbc::kTerminated);
        // No data is a success too: an UPDATE or DELETE that meets no row answers so.
        if (result != odbc::kNoData && !odbc::worked(result)) return std::nullopt;
        QueryResult found;
        describe(found.columns);
        // A statement without a result has no columns and gives an empty answer without a fetch.
        // `stop` is looked at between rows, and what was read until then is returned as a success,
        // not as a failure.
        while (!found.columns.isEmpty() && !stop) {
            const odbc::Result fetched = manager.SQLFetch(handle_);
            if (fetched == odbc::kNoData) break;
            if (!odbc::worked(fetched)) return std::nullopt;
            // The row starts with default values, and read() leaves them as they are where the
            // database holds Null.
            std::vector<DatabaseValue>& row = found.rows.emplace_back(types_.size());
            // From left to right, since many drivers give the data of a column only when it lies
            // behind the last one read.
            for (std::size_t column = 0; column < row.size(); ++column)
                if (!read(column, row[column])) return std::nullopt;
            ++rows;
        }
        return found;
    }

    // Called from another thread while run() waits in the driver, which ODBC allows for this one
    // function.
    void cancel() { odbc::manager()->SQLCancel(handle_); }
    QString error(bool& lost) const {
        // A connection that was lost before makes no statement, and says so itself.
        return handle_ ? diagnosis(odbc::kStatement, handle_, &lost)
                       : diagnosis(odbc::kConnection, connection_, &lost);
    }

  private:
    // The driver is given the addresses of these fields, so a Bound may not move between
    // bindValues() and the call that runs the query.
    struct Bound {
        QByteArray text;
        std::int32_t shortInteger;
        std::int64_t integer;
        double real;
        odbc::Length length;
    };

    void bindValues(const std::vector<DatabaseValue>& values) {
        // All at once and before the first binding: growing later would move the elements and
        // leave the driver with old addresses.
        bound_.resize(values.size());  // drivers read them at the call that runs the query
        for (std::size_t i = 0; i < values.size(); ++i) {
            Bound& bound = bound_[i];
            const auto bind = [&](odbc::Small variable, odbc::Small type, std::size_t size,
                                  void* value) {
                const odbc::Length room = std::max<odbc::Length>(bound.length, 0);  // for Null
                // ODBC counts parameters from 1, so values[0] belongs to the first "?".
                odbc::manager()->SQLBindParameter(handle_, static_cast<std::uint16_t>(i + 1),
                                                  odbc::kInput, variable, type, size, 0, value,
                                                  room, &bound.length);
            };
            const DatabaseValue& value = values[i];
            const bool isNumber = value.type == DatabaseValue::kNumber;
            bool isInteger = false, isShort = false;
            // Both are tried, and the narrowest that holds the number is used: "42" goes as 32
            // bits, "3000000000" is above 2147483647 and goes as 64, and a number such as "1.5"
            // fits neither and goes as text.
            bound.integer = value.text.toLongLong(&isInteger);
            bound.shortInteger = value.text.toInt(&isShort);
            if (isNumber && isShort) {  // as it is written in a query: many functions take no other
                bound.length = sizeof bound.shortInteger;
                // The 10 is the count of decimal digits in 2147483647, as the 19 below is that of
                // 9223372036854775807.
                bind(odbc::kAsInt32, odbc::kInteger, 10, &bound.shortInteger);
            } else if (isNumber && isInteger) {
                bound.length = sizeof bound.integer;
                bind(odbc::kAsInt64, odbc::kBigInt, 19, &bound.integer);
            } else if (value.type == DatabaseValue::kReal) {
                bound.real = value.text.toDouble();
                bound.length = sizeof bound.real;
                bind(odbc::kAsDouble, odbc::kDouble, 15, &bound.real);
            } else {
                bound.text = value.text.toUtf8();
                // The length also carries Null, as a negative mark in place of a size. An empty
                // text has the length 0 and so stays different from Null.
                bound.length = value.type == DatabaseValue::kNull ? odbc::Length{odbc::kNullData}
                                                                  : bound.text.size();
                // The declared width is at least 1, also for an empty text or Null, as drivers may
                // refuse a column of width 0. How much is really there is told by bound.length.
                bind(odbc::kAsBytes, odbc::kVarChar, std::max<std::size_t>(bound.text.size(), 1),
                     bound.text.data());
            }
        }
    }

    void describe(QStringList& columns) {
        // Stays 0 when the call fails, which run() takes for a statement without a result.
        odbc::Small count = 0;
        odbc::manager()->SQLNumResultCols(handle_, &count);
        QByteArray name(1024, '\0');
        for (odbc::Small column = 1; column <= count; ++column) {
            odbc::Small length = 0, type = 0, digits = 0, nullable = 0;
            unsigned long size = 0;
            // The buffer still holds the column before; if the driver fails to describe this one,
            // its name comes out empty and not as a repetition.
            name[0] = '\0';
            const auto number = static_cast<std::uint16_t>(column);
            odbc::manager()->SQLDescribeCol(handle_, number, bytes(name),
                                            static_cast<odbc::Small>(name.size()), &length, &type,
                                            &size, &digits, &nullable);
            columns += QString::fromUtf8(name.constData());
            // Added in step with the names, so types_[i] belongs to columns[i]. A column of yes
            // and no is noted as a bit here, and read() then needs no case of its own for it.
            types_.push_back(type == odbc::kVarChar && isTruth(number) ? odbc::Small{odbc::kBit}
                                                                       : type);
        }
    }

    // PostgreSQL's driver calls yes and no a text, "1" or "0".
    bool isTruth(std::uint16_t column) {
        QByteArray name(64, '\0');
        odbc::Small length = 0;
        odbc::manager()->SQLColAttribute(handle_, column, odbc::kTypeName, bytes(name),
                                         static_cast<odbc::Small>(name.size()), &length, nullptr);
        // Compared up to the first zero of the buffer. If the driver does not tell the type, the
        // name stays empty and the column remains a text.
        return name.constData() == QByteArray("bool");
    }

    // False means that the driver failed. Null is a success that leaves `result` untouched, so the
    // caller has to pass a fresh value.
    bool read(std::size_t column, DatabaseValue& result) {
        const odbc::Small type = types_[column];
        const auto number = static_cast<std::uint16_t>(column + 1);
        odbc::Length length = 0;
        if (type == odbc::kBit) {  // as bytes, some drivers give the bit itself
            std::uint8_t value = 0;
            if (!odbc::worked(odbc::manager()->SQLGetData(handle_, number, odbc::kAsBit, &value,
                                                          sizeof value, &length)))
                return false;
            // For Null the driver writes only the length, and the 0 in `value` would look like a
            // no.
            if (length != odbc::kNullData) result = {DatabaseValue::kTruth, QString::number(value)};
            return true;
        }
        if (type == odbc::kReal) {  // MariaDB's driver writes six digits of it
            double value = 0;
            if (!odbc::worked(odbc::manager()->SQLGetData(handle_, number, odbc::kAsDouble, &value,
                                                          sizeof value, &length)))
                return false;
            if (length == odbc::kNullData) return true;
            // Fetched as a double and cut back to the float that the column holds, so that the
            // digits shown are those of the stored number: 1234567 would lose its last digit in
            // six.
            result = {DatabaseValue::kReal, exactNumber(static_cast<float>(value))};
            return true;
        }
        // Collected as bytes and decoded at the end, since a character of several bytes may be
        // split between two pieces.
        QByteArray whole;
        for (;;) {
            char piece[4096];
            const odbc::Result result = odbc::manager()->SQLGetData(handle_, number, odbc::kAsBytes,
                                                                    piece, sizeof piece, &length);
            // The piece before was the last, though its length could not tell so.
            if (result == odbc::kNoData) break;
            if (!odbc::worked(result)) return false;
            if (length == odbc::kNullData) return true;
            constexpr odbc::Length kRoom = sizeof piece - 1;  // the rest is the end of the text
            // The length is what was left before this call. A text of 10000 bytes reports 10000,
            // 5905 and 1810, and 4095, 4095 and 1810 bytes are taken; the third fits and ends the
            // loop.
            const bool more = length == odbc::kNoTotal || length > kRoom;
            whole.append(piece, more ? kRoom : length);
            if (!more) break;
        }
        // Without the zeros that some programs fill up columns with.
        result = {typeOf(type), QString::fromUtf8(whole.constData())};
        const bool isReal = result.type == DatabaseValue::kReal;
        // Texts and dates are done. Whole and decimal numbers go on only to be tested and keep the
        // driver's digits, so "12.50" does not become "12.5".
        if (!isReal && result.type != DatabaseValue::kNumber) return true;
        bool isNumber = false;
        const double value = result.text.toDouble(&isNumber);
        // SQLite keeps a text, such as "1,500" or "A.100", in a column of any type.
        if (!isNumber)
            result.type = DatabaseValue::kText;
        else if (isReal)
            result.text = exactNumber(value);
        return true;
    }

    // Kept for error(), which needs it when no statement could be made.
    const odbc::Handle connection_;
    const odbc::Owned handle_;
    std::vector<odbc::Small> types_;
    std::vector<Bound> bound_;
};

// ---- The connection

// Asked by SQLite about all that a query does. Queries and the views of a database file are
// anybody's, and the driver would let them load libraries into this program, and write and read
// any file.
int judge(void*, int action, const char* pragma, const char* detail, const char*, const char*) {
    // SQLite asks while it prepares a statement, before anything of it runs, and a refusal makes
    // the preparation fail.
    static constexpr const char* kRefused[] = {
        "load_extension", "fts3_tokenizer", "blob_export", "blob_import",
        // Writes even where queries only read; the others are settings of the whole program.
        "journal_mode", "temp_store_directory", "hard_heap_limit", "soft_heap_limit"};
    const auto is = [](const char* text, const char* name) {
        return sqlite3_stricmp(text, name) == 0;
    };
    // A pragma without a value only tells it.
    const char* const name = action == SQLITE_PRAGMA && detail ? pragma
                             : action == SQLITE_FUNCTION       ? detail
                                                               : nullptr;
    const bool refused =
        action == SQLITE_ATTACH ||  // also for VACUUM INTO
        std::ranges::any_of(kRefused, [&](const char* word) { return is(name, word); }) ||
        (is(name, "query_only") && !is(detail, "ON"));
    return refused ? SQLITE_DENY : SQLITE_OK;
}

// Each thread has its own, so that connections opened side by side do not take each other's file.
thread_local sqlite3* openedFile = nullptr;  // by the driver, in this thread

// SQLite calls this for each database that is opened after it was registered, inside the opening
// itself. Any result but SQLITE_OK makes that opening fail.
int askJudge(sqlite3* database, const char**, const sqlite3_api_routines*) {
    openedFile = database;
    return sqlite3_set_authorizer(database, judge, nullptr);
}

// open() has to succeed before anything that uses the dialect, and onlyRead() comes before the
// queries it is meant for. One thread runs queries; cancel() may come from another, and the mutex
// guards the pointer they share.
class OdbcConnection : public DatabaseConnection {
  public:
    explicit OdbcConnection(const QString& text) : text_(text) {}
    ~OdbcConnection() override {
        // ODBC frees no handle that is still connected, and handle_ is freed right after this
        // body.
        if (open_) odbc::manager()->SQLDisconnect(handle_);
    }

    bool open(QString& error) override {
        QString complete = plainConnection(openPasswords(text_));
        constexpr qsizetype kLongest = 32'000;  // bytes, which drivers count in 16 bits
        // Counted in UTF-8, as it is sent: a Japanese character takes three bytes, so some 10,700
        // of them already are too many.
        if (complete.toUtf8().size() > kLongest) {
            error = QStringLiteral("接続文字列が長すぎます。");
            return false;
        }
        // Ahead of the choice of a driver, so a refused string gets no further than this.
        if (const QString setting = dangerousSetting(complete); !setting.isEmpty()) {
            error = QStringLiteral("接続文字列に %1 は使えません。").arg(setting);
            if (setting.compare(QLatin1String("DRIVER"), Qt::CaseInsensitive) == 0)
                error = QStringLiteral(
                    "接続文字列の DRIVER には、ファイルではなくODBCドライバの名前を1つ指定して"
                    "下さい。");
            return false;
        }
        if (!chooseDriver(complete, namesFrom(odbc::manager()->SQLDrivers, environment_.handle),
                          error))
            return false;
        // Its driver, which takes the first setting, would make a database where a path is wrong.
        if (mayBeSqlite(complete)) complete.prepend(QLatin1String("NoCreat=1;"));
        // For the databases that the driver opens with the library of SQLite, which is here once.
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(askJudge));
        // An earlier connection of this thread may have left its file here. askJudge() sets it
        // anew during SQLDriverConnect, and it stays null if the driver opens no file with this
        // library.
        openedFile = nullptr;
        QByteArray text = complete.toUtf8();
        constexpr long kSeconds = 15;
        // In seconds, and set before connecting, since it limits just that. Again the number is
        // passed as the pointer.
        odbc::manager()->SQLSetConnectAttr(handle_, odbc::kLoginTimeout,
                                           reinterpret_cast<void*>(kSeconds), 0);
        odbc::Small length = 0;
        // Without a window and without a prompt: a driver that misses a setting fails and asks
        // nobody.
        open_ = odbc::worked(odbc::manager()->SQLDriverConnect(
            handle_, nullptr, bytes(text), static_cast<odbc::Small>(text.size()), nullptr, 0,
            &length, odbc::kNoPrompt));
        if (!open_) {
            const QString reason = diagnosis(odbc::kConnection, handle_);
            // Noted from the raw message, before it is replaced. For a SQLite file that does not
            // exist, the message below names the file instead.
            const bool isSqlite = reason.startsWith(QLatin1String("[SQLite]"));
            error = withoutPasswords(reason, text_);
            if (hasForeignSeal(text_))
                error += QStringLiteral("接続文字列のパスワードを入力し直して下さい。");
            const QString file = connectionValue(complete, QStringLiteral("Database"));
            if (isSqlite && !file.isEmpty() && !platform::fileExists(file.toStdString()))
                error = QStringLiteral("ファイル %1 が見つかりません。").arg(file);
            return false;
        }
        // Known only now, as the connected system names itself; a data source does not tell it
        // beforehand. For files, registering a function without any code then removes the one of
        // that name and count of arguments.
        dialect_ = &dialectOf(systemName());
        // Columns that a file computes call the driver's functions without asking the judge.
        if (dialect_->isFile && openedFile)
            for (const auto& [name, values] : {std::pair{"blob_import", 1}, {"blob_export", 2}})
                sqlite3_create_function(openedFile, name, values, SQLITE_UTF8, nullptr, nullptr,
                                        nullptr, nullptr);
        return true;
    }

    std::optional<QueryResult> run(const Query& query, std::atomic<int>& rows,
                                   const std::atomic<bool>& stop, QString& error) override {
        // Looked at before the transaction begins, so a refused query sends nothing to the
        // database.
        if (const QString word = refusedWord(query.text); !word.isEmpty()) {
            error = QStringLiteral("クエリーに %1 は使えません。").arg(word);
            return std::nullopt;
        }
        if (onlyReads_ && dialect_->begin) ask(dialect_->begin);
        std::optional<QueryResult> result;
        {
            // The inner block ends the statement, and with it an open cursor, before the
            // transaction is rolled back.
            Statement statement(handle_);
            setRunning(&statement);
            result = statement.run(query, rows, stop);
            // Before the statement is destroyed, so that cancel() cannot reach one that is gone.
            setRunning(nullptr);
            // Inside the block, since the reason is kept by the handle of the statement.
            if (!result) error = withoutPasswords(statement.error(lost_), text_);
        }
        // At once: nothing stays locked while the user reads a message.
        if (onlyReads_) odbc::manager()->SQLEndTran(odbc::kConnection, handle_, odbc::kRollback);
        return result;
    }

    // Only after open() has succeeded; until then there is no dialect to refer to.
    const QueryDialect& dialect() const override { return *dialect_; }

    // Drivers without transactions refuse, and read all the same.
    void onlyRead() override {
        onlyReads_ = true;
        // While each statement still commits by itself. Set inside a transaction, it would be
        // undone in PostgreSQL by the rollback that follows each query.
        if (dialect_->setUp) ask(dialect_->setUp);
        // The null pointer is the value 0, which turns automatic commits off. From here on run()
        // has to end each transaction itself.
        odbc::manager()->SQLSetConnectAttr(handle_, odbc::kAutoCommit, nullptr, 0);
    }

    bool isLost() const override { return lost_; }

    void cancel() override {
        // Held during the call as well: setRunning(nullptr) waits for it, and so the statement
        // lives until the driver has been told.
        const std::lock_guard lock(mutex_);
        if (running_) running_->cancel();
    }

  private:
    // Which data source odd spellings lead to, only the driver manager knows: any of them counts.
    bool mayBeSqlite(const QString& connection) const {
        // The string itself is searched together with the driver of each data source, not just of
        // the one that is named. One SQLite source is enough for a yes when the string contains
        // DSN.
        QStringList drivers{connection};
        if (connection.contains(QLatin1String("DSN"), Qt::CaseInsensitive))
            namesFrom(odbc::manager()->SQLDataSources, environment_.handle, &drivers);
        return !drivers.filter(QStringLiteral("sqlite"), Qt::CaseInsensitive).isEmpty();
    }

    // Empty: the query may run.
    QString refusedWord(const QString& query) const {
        if (const QString word = dialect_->mySql ? loadStatement(query) : QString();
            !word.isEmpty())
            return word;
        // The judge refuses the files of SQLite without naming these.
        static const QStringList kWriting{"ATTACH", "VACUUM"};
        // There is a first token even for an empty query, the end, whose text matches none of the
        // words. "vacuum into 'x'" gives "vacuum", spelt as the user wrote it.
        const QString first = queryTokens(query, *dialect_)[0].text;
        const bool refused = first.startsWith(QLatin1String("LOAD"), Qt::CaseInsensitive) ||
                             (dialect_->isFile && kWriting.contains(first, Qt::CaseInsensitive));
        return refused ? first : QString();
    }

    QString systemName() {
        // Stays empty when the driver does not answer, and dialectOf() then gives its last,
        // general dialect.
        QByteArray name(256, '\0');
        odbc::Small length = 0;
        odbc::manager()->SQLGetInfo(handle_, odbc::kSystemName, name.data(),
                                    static_cast<odbc::Small>(name.size()), &length);
        return QString::fromUtf8(name.constData());
    }

    // For the program's own statements. They are not entered in running_, so cancel() does not
    // touch them, and callers go on whether they work or not.
    std::optional<QueryResult> ask(const char* query) {
        std::atomic<int> rows = 0;
        const std::atomic<bool> stop = false;
        return Statement(handle_).run({QLatin1String(query), {}}, rows, stop);
    }

    void setRunning(Statement* statement) {
        const std::lock_guard lock(mutex_);
        running_ = statement;
    }

    const QString text_;  // with its passwords as they were given
    Environment environment_;
    // Declared after the environment it is made from, and therefore freed before it, as ODBC
    // demands.
    odbc::Owned handle_{odbc::kConnection, environment_.handle};
    std::mutex mutex_;  // of the next one
    Statement* running_ = nullptr;
    // Points into a table that lives as long as the program, so nobody owns it.
    const QueryDialect* dialect_ = nullptr;
    bool open_ = false;
    bool onlyReads_ = false;
    bool lost_ = false;
};

}  // namespace

// Null only when there is no driver manager. Nothing is connected yet, so a wrong string shows
// itself at open().
std::unique_ptr<DatabaseConnection> odbcConnection(const QString& connection, QString& error) {
    if (odbc::manager()) return std::make_unique<OdbcConnection>(connection);
    error = kNoManager;
    return nullptr;
}

QStringList dataSources() {
    // An empty list stands for a missing manager as well as for one without data sources.
    if (!odbc::manager()) return {};
    const Environment environment;
    return namesFrom(odbc::manager()->SQLDataSources, environment.handle);
}

}  // namespace designer
