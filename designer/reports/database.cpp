#include "designer/reports/database.h"

#include <QRegularExpression>
#include <atomic>
#include <chrono>
#include <future>

#include "designer/reports/connection_text.h"
#include "designer/reports/odbc.h"

namespace designer {
namespace {

const QString kNoManager = QStringLiteral(
    "ODBCドライバマネージャが見つかりません。パッケージ unixodbc をインストールして下さい。");

odbc::Bytes bytes(QByteArray& text) {
    return reinterpret_cast<odbc::Bytes>(text.data());
}

struct Environment {
    odbc::Owned handle{odbc::kEnvironment, nullptr};

    Environment() {
        constexpr long kVersion3 = 3;
        if (handle)
            odbc::manager()->SQLSetEnvAttr(handle, odbc::kOdbcVersion,
                                           reinterpret_cast<void*>(kVersion3), 0);
    }
};

// Names of data sources or drivers.
template <class List>
QStringList namesFrom(List list, odbc::Handle environment) {
    QStringList names;
    odbc::Small length = 0, aboutLength = 0;
    QByteArray name(256, '\0'), about(1024, '\0');
    for (std::uint16_t direction = odbc::kFetchFirst; odbc::worked(
             list(environment, direction, bytes(name), static_cast<odbc::Small>(name.size()),
                  &length, bytes(about), static_cast<odbc::Small>(about.size()), &aboutLength));
         direction = odbc::kFetchNext)
        names += QString::fromUtf8(name.constData());
    return names;
}

QString diagnosis(odbc::HandleKind kind, odbc::Handle handle) {
    QByteArray state(6, '\0'), message(2048, '\0');
    std::int32_t code = 0;
    odbc::Small length = 0;
    if (!odbc::worked(
            odbc::manager()->SQLGetDiagRec(kind, handle, 1, bytes(state), &code, bytes(message),
                                           static_cast<odbc::Small>(message.size() - 1), &length)))
        return QStringLiteral("ODBC");
    return QString::fromUtf8(message.constData());
}

// ---- Drivers that are not there

struct DriverPackage {
    const char* word;  // of the driver's name
    const char* package;
};
constexpr DriverPackage kPackages[] = {{"sqlite", "libsqliteodbc"},
                                       {"postgres", "odbc-postgresql"},
                                       {"mariadb", "odbc-mariadb"},
                                       {"mysql", "odbc-mariadb"},
                                       {"sql server", "tdsodbc"}};

// Fits the string to the drivers of this machine. False: none can take it.
bool chooseDriver(QString& connection, const QStringList& drivers, QString& error) {
    const QString wanted = connectionValue(connection, QStringLiteral("DRIVER"));
    // A path names a driver too.
    if (wanted.isEmpty() || wanted.contains(u'/') || drivers.contains(wanted, Qt::CaseInsensitive))
        return true;
    const QString freeTds = QStringLiteral("FreeTDS");
    if (wanted.contains(QLatin1String("SQL Server"), Qt::CaseInsensitive) &&
        drivers.contains(freeTds)) {
        connection = setConnectionValue(connection, QStringLiteral("DRIVER"), freeTds);
        if (!connection.endsWith(u';')) connection += u';';
        connection += QLatin1String("TDS_Version=7.4;ClientCharset=UTF-8;");
        return true;
    }
    error = QStringLiteral("ODBCドライバ %1 がありません。").arg(wanted);
    for (const auto& [word, package] : kPackages)
        if (wanted.contains(QLatin1String(word), Qt::CaseInsensitive)) {
            error += QStringLiteral("パッケージ %1 をインストールして下さい。")
                         .arg(QLatin1String(package));
            break;
        }
    return false;
}

// ---- Values

QString generalNumber(double value) {
    return QString::number(value, 'G', 15);
}

QString plainDecimal(QString text) {
    if (!text.contains(u'.')) return text;
    while (text.endsWith(u'0')) text.chop(1);
    if (text.endsWith(u'.')) text.chop(1);
    return text;
}

// 2026-01-05 09:05:00.000 and 09:05:00
QString plainDate(const QString& text) {
    static const QRegularExpression kForm(QStringLiteral(
        "^(?:(\\d+)-(\\d\\d)-(\\d\\d))?[ T]?(?:(\\d\\d):(\\d\\d)(?::(\\d\\d)(?:\\.\\d*)?)?)?$"));
    const QRegularExpressionMatch parts = kForm.match(text);
    if (text.isEmpty() || !parts.hasMatch()) return text;
    QString date;
    if (parts.hasCaptured(1))
        date = parts.captured(1) + u'/' + parts.captured(2) + u'/' + parts.captured(3);
    if (!parts.hasCaptured(4)) return date;
    const QString second = parts.hasCaptured(6) ? parts.captured(6) : QStringLiteral("00");
    const QString time =
        QString::number(parts.captured(4).toInt()) + u':' + parts.captured(5) + u':' + second;
    if (date.isEmpty()) return time;
    return time == QLatin1String("0:00:00") ? date : date + u' ' + time;
}

QString textOf(odbc::Small type, const QString& value) {
    switch (type) {
        case odbc::kNumeric:
        case odbc::kDecimal:
            return plainDecimal(value);
        case odbc::kOldDate:
        case odbc::kOldTime:
        case odbc::kOldTimestamp:
        case odbc::kDate:
        case odbc::kTime:
        case odbc::kTimestamp:
            return plainDate(value);
        case odbc::kBit:
            return value == QLatin1String("0") ? QStringLiteral("False") : QStringLiteral("True");
        default:
            return value;
    }
}

// ---- One statement

class Statement {
  public:
    explicit Statement(odbc::Handle connection) : handle_(odbc::kStatement, connection) {}

    // None: diagnosis() of the handle tells why. `rows` counts, `stop` ends the reading.
    std::optional<QueryResult> run(const Query& query, std::atomic<int>& rows,
                                   const std::atomic<bool>& stop) {
        const odbc::Manager& manager = *odbc::manager();
        bindValues(query.values);
        QByteArray text = query.text.toUtf8();
        const odbc::Result result =
            manager.SQLExecDirect(handle_, bytes(text), static_cast<std::int32_t>(text.size()));
        if (result != odbc::kNoData && !odbc::worked(result)) return std::nullopt;
        QueryResult found;
        describe(found.columns);
        while (!found.columns.isEmpty() && !stop) {
            const odbc::Result fetched = manager.SQLFetch(handle_);
            if (fetched == odbc::kNoData) break;
            if (!odbc::worked(fetched)) return std::nullopt;
            std::vector<QString>& row = found.rows.emplace_back(types_.size());
            for (std::size_t column = 0; column < row.size(); ++column)
                if (!read(column, row[column])) return std::nullopt;
            ++rows;
        }
        return found;
    }

    void cancel() { odbc::manager()->SQLCancel(handle_); }
    QString error() const { return diagnosis(odbc::kStatement, handle_); }

  private:
    struct Bound {
        QByteArray text;
        std::int64_t integer;
        double real;
        odbc::Length length;
    };

    void bindValues(const std::vector<Query::Value>& values) {
        bound_.resize(values.size());  // drivers read them at the call that runs the query
        for (std::size_t i = 0; i < values.size(); ++i) {
            Bound& bound = bound_[i];
            const auto number = static_cast<std::uint16_t>(i + 1);
            const auto bind = [&](odbc::Small variable, odbc::Small type, std::size_t size,
                                  void* value) {
                odbc::manager()->SQLBindParameter(handle_, number, odbc::kInput, variable, type,
                                                  size, 0, value, bound.length, &bound.length);
            };
            bool isInteger = false;
            bound.integer = values[i].text.toLongLong(&isInteger);
            if (values[i].isNumber && isInteger) {
                bound.length = sizeof bound.integer;
                bind(odbc::kAsInt64, odbc::kBigInt, 19, &bound.integer);
            } else if (values[i].isNumber) {
                bound.real = values[i].text.toDouble();
                bound.length = sizeof bound.real;
                bind(odbc::kAsDouble, odbc::kDouble, 15, &bound.real);
            } else {
                bound.text = values[i].text.toUtf8();
                bound.length = bound.text.size();
                bind(odbc::kAsBytes, odbc::kVarChar, std::max<std::size_t>(bound.length, 1),
                     bound.text.data());
            }
        }
    }

    void describe(QStringList& columns) {
        odbc::Small count = 0;
        odbc::manager()->SQLNumResultCols(handle_, &count);
        QByteArray name(1024, '\0');
        for (odbc::Small column = 1; column <= count; ++column) {
            odbc::Small length = 0, type = 0, digits = 0, nullable = 0;
            unsigned long size = 0;
            name[0] = '\0';
            odbc::manager()->SQLDescribeCol(handle_, static_cast<std::uint16_t>(column),
                                            bytes(name), static_cast<odbc::Small>(name.size()),
                                            &length, &type, &size, &digits, &nullable);
            columns += QString::fromUtf8(name.constData());
            types_.push_back(type);
        }
    }

    bool read(std::size_t column, QString& text) {
        const odbc::Small type = types_[column];
        const auto number = static_cast<std::uint16_t>(column + 1);
        odbc::Length length = 0;
        if (type == odbc::kDouble || type == odbc::kFloat || type == odbc::kReal) {
            double value = 0;
            if (!odbc::worked(odbc::manager()->SQLGetData(handle_, number, odbc::kAsDouble, &value,
                                                          sizeof value, &length)))
                return false;
            if (length != odbc::kNullData) text = generalNumber(value);
            return true;
        }
        QByteArray whole;
        for (;;) {
            char piece[4096];
            const odbc::Result result = odbc::manager()->SQLGetData(handle_, number, odbc::kAsBytes,
                                                                    piece, sizeof piece, &length);
            if (result == odbc::kNoData) break;
            if (!odbc::worked(result)) return false;
            if (length == odbc::kNullData) return true;
            constexpr odbc::Length kRoom = sizeof piece - 1;  // the rest is the end of the text
            const bool more = length == odbc::kNoTotal || length > kRoom;
            whole.append(piece, more ? kRoom : length);
            if (!more) break;
        }
        text = textOf(type, QString::fromUtf8(whole));
        return true;
    }

    odbc::Owned handle_;
    std::vector<odbc::Small> types_;
    std::vector<Bound> bound_;
};

}  // namespace

int QueryResult::find(const QString& column) const {
    for (int i = 0; i < columns.size(); ++i)
        if (columns[i].compare(column, Qt::CaseInsensitive) == 0) return i;
    return -1;
}

struct Database::Connection {
    Environment environment;
    odbc::Owned handle{odbc::kConnection, environment.handle};
    QString text;  // with its passwords as they were given
    bool open = false;
    std::atomic<int> rows = 0;
};

Database::Database(std::function<bool(int)> keepWaiting) : keepWaiting_(std::move(keepWaiting)) {
    worker_.setMaxThreadCount(1);
    worker_.setExpiryTimeout(-1);
}

Database::~Database() {
    if (!connection_ || !connection_->open) return;
    keepWaiting_ = {};
    wait([this] { odbc::manager()->SQLDisconnect(connection_->handle); }, {});
}

void Database::wait(const std::function<void()>& work, const std::function<void()>& cancel) {
    // Shared: the worker still holds it when the waiting has ended.
    const auto done = std::make_shared<std::promise<void>>();
    const std::future<void> end = done->get_future();
    worker_.start([&work, done] {
        work();
        done->set_value();
    });
    constexpr std::chrono::milliseconds kPatience(30);
    bool cancelled = false;
    while (end.wait_for(kPatience) != std::future_status::ready)
        if (keepWaiting_ && !cancelled && !keepWaiting_(connection_->rows)) {
            cancelled = true;
            if (cancel) cancel();
        }
}

bool Database::open(const QString& connection) {
    if (!odbc::manager()) {
        error_ = kNoManager;
        return false;
    }
    connection_ = std::make_unique<Connection>();
    connection_->text = connection;
    QString complete = openPasswords(connection);
    if (!chooseDriver(complete,
                      namesFrom(odbc::manager()->SQLDrivers, connection_->environment.handle),
                      error_))
        return false;
    QByteArray text = complete.toUtf8();
    wait(
        [&] {
            constexpr long kSeconds = 15;
            odbc::manager()->SQLSetConnectAttr(connection_->handle, odbc::kLoginTimeout,
                                               reinterpret_cast<void*>(kSeconds), 0);
            odbc::Small length = 0;
            connection_->open = odbc::worked(odbc::manager()->SQLDriverConnect(
                connection_->handle, nullptr, bytes(text), static_cast<odbc::Small>(text.size()),
                nullptr, 0, &length, odbc::kNoPrompt));
        },
        {});
    if (!connection_->open)
        error_ = withoutPasswords(diagnosis(odbc::kConnection, connection_->handle), connection);
    return connection_->open;
}

std::optional<QueryResult> Database::run(const Query& query) {
    std::optional<QueryResult> result;
    std::atomic<bool> stop = false;
    connection_->rows = 0;
    Statement statement(connection_->handle);
    wait([&] { result = statement.run(query, connection_->rows, stop); },
         [&] {
             stop = true;
             statement.cancel();
         });
    if (!result) error_ = withoutPasswords(statement.error(), connection_->text);
    return result;
}

QStringList dataSources() {
    if (!odbc::manager()) return {};
    const Environment environment;
    return namesFrom(odbc::manager()->SQLDataSources, environment.handle);
}

}  // namespace designer
