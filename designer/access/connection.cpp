/*
 * Runs queries written for Access on a SQLite copy that is opened read-only. run() gives the text
 * to prepare(), where working() translates it by trial: it prepares the result, reads what SQLite
 * complains of and translates again. When the complaint names a saved query, hasSource() makes a
 * temporary view of it and calls working() for the view's own text, so the two recurse. Failures
 * rise from these helpers as AccessError and become the error text of run(). open() must have
 * succeeded first, since it adds the functions and settings that translated queries need.
 */
#include "designer/access/connection.h"

#include <sqlite3.h>

#include <QRegularExpression>

#include "designer/access/functions.h"
#include "designer/access/query.h"
#include "designer/access/saved_query.h"
#include "designer/access/stored_date.h"

namespace designer {
namespace {

struct Finish {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Statement = std::unique_ptr<sqlite3_stmt, Finish>;

void bind(sqlite3_stmt* statement, int place, const DatabaseValue& value) {
    const auto bindText = [&](const QString& text) {
        const QByteArray bytes = text.toUtf8();
        // SQLite must copy the bytes, since they are gone when this lambda returns.
        sqlite3_bind_text(statement, place, bytes.constData(), static_cast<int>(bytes.size()),
                          SQLITE_TRANSIENT);
    };
    switch (value.type) {
        case DatabaseValue::kNull:
            // SQLite takes a parameter that is left unbound for Null.
            return;
        case DatabaseValue::kNumber:
        case DatabaseValue::kTruth:
            sqlite3_bind_int64(statement, place, value.text.toLongLong());
            return;
        case DatabaseValue::kReal:
            sqlite3_bind_double(statement, place, value.text.toDouble());
            return;
        case DatabaseValue::kDate:
            // The copy keeps dates as StoredDate blobs, and to SQLite a blob never equals a text,
            // so a date must be bound in that same form. What cannot be read as a date leaves the
            // switch and is bound as text.
            if (const auto date = readDate(value.text, DateOrder::kMonthFirst)) {
                const StoredDate stored = storedDate(date->seconds);
                sqlite3_bind_blob(statement, place, stored.data(), int{sizeof stored},
                                  SQLITE_TRANSIENT);
                return;
            }
            break;
        case DatabaseValue::kText:
            break;
    }
    bindText(value.text);
}

// The order of the tests counts: what remains after Null, reals, dates and texts is a whole
// number, and only then is the declared type asked for. SQLite knows one for a plain column but
// not for an expression, so a BIT column gives kTruth, while the same column plus 1 gives kNumber.
DatabaseValue read(sqlite3_stmt* statement, int column) {
    const AccessValue value = valueOf(sqlite3_column_value(statement, column));
    if (isNull(value)) return {};
    if (const auto* number = std::get_if<double>(&value))
        return {DatabaseValue::kReal, exactNumber(*number)};
    const QString text = textOf(value);
    if (std::holds_alternative<AccessDate>(value)) return {DatabaseValue::kDate, text};
    if (std::holds_alternative<QString>(value)) return {DatabaseValue::kText, text};
    // Yes and no are numbers as soon as they are worked with.
    const char* const type = sqlite3_column_decltype(statement, column);
    const bool isTruth = type && std::string_view(type) == "BIT";
    return {isTruth ? DatabaseValue::kTruth : DatabaseValue::kNumber, text};
}

// What SQLite says of a query, for the user.
QString meaningOf(const QString& reason, const QString& name) {
    static const std::pair<const char*, QString> kMeanings[] = {
        {"no such column", QStringLiteral("列 %1 がありません。")},
        {"no such table", QStringLiteral("テーブル %1 がありません。")},
        {"ambiguous column name",
         QStringLiteral("列 %1 は複数のテーブルにあります。テーブル名も指定して下さい。")},
        {"misuse of aggregate", QStringLiteral("集計関数の場所が正しくありません。")},
        {"HAVING clause", QStringLiteral("HAVING には GROUP BY が必要です。")},
        {"sub-select returns", QStringLiteral("( ) の中の SELECT の列が多すぎます。")},
        {"SELECTs to the left", QStringLiteral("UNION の前後で列の数が違います。")}};
    // The start of the message decides. Meanings without %1 ignore the name, and a message that
    // matches none goes to the user in SQLite's own words.
    for (const auto& [said, meaning] : kMeanings)
        if (reason.startsWith(QLatin1String(said)))
            return QString(meaning).replace(QLatin1String("%1"), name);
    return reason;
}

class AccessConnection : public DatabaseConnection {
  public:
    explicit AccessConnection(const QString& path) : path_(path) {}
    // Closing a null handle does nothing, so an object that was never opened is fine. Statements
    // live only within single calls, so none is left to keep the database open.
    ~AccessConnection() override { sqlite3_close(database_); }

    bool open(QString& error) override {
        const bool opened = sqlite3_open_v2(path_.toUtf8().constData(), &database_,
                                            SQLITE_OPEN_READONLY, nullptr) == SQLITE_OK;
        if (!opened) {
            // A failed open usually still leaves a handle, which holds the message and which the
            // destructor has to close.
            error = QString::fromUtf8(sqlite3_errmsg(database_));
            return false;
        }
        // Else a name that is no column's would be a text.
        sqlite3_db_config(database_, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
        addAccessFunctions(database_);
        // A filter before the look-ups of joins, in some releases, takes texts of other lengths for
        // others: "Ａ１" would not find "A1".
        constexpr int kBloomFilter = 0x80000;
        sqlite3_test_control(SQLITE_TESTCTRL_OPTIMIZATIONS, database_, kBloomFilter);
        return true;
    }

    std::optional<QueryResult> run(const Query& query, std::atomic<int>& rows,
                                   const std::atomic<bool>& stop, QString& error) override {
        try {
            const Statement statement = prepare(query.text);
            // SQLite counts parameters from 1, the vector from 0.
            for (std::size_t i = 0; i < query.values.size(); ++i)
                bind(statement.get(), static_cast<int>(i) + 1, query.values[i]);
            QueryResult result;
            const int columns = sqlite3_column_count(statement.get());
            for (int column = 0; column < columns; ++column)
                result.columns += QString::fromUtf8(sqlite3_column_name(statement.get(), column));
            // When stop is set, the rows read so far are returned as a result. cancel() instead
            // makes a running sqlite3_step fail, which check() turns into an error.
            while (!stop) {
                const int step = sqlite3_step(statement.get());
                if (step == SQLITE_DONE) break;
                check(step == SQLITE_ROW);
                std::vector<DatabaseValue>& row = result.rows.emplace_back();
                for (int column = 0; column < columns; ++column)
                    row.push_back(read(statement.get(), column));
                // Counted only once the row is complete. The counter is atomic, so another thread
                // can follow it during the query.
                ++rows;
            }
            return result;
        } catch (const AccessError& failure) {
            error = QString::fromStdString(failure.what());
            return std::nullopt;
        }
    }

    void cancel() override { sqlite3_interrupt(database_); }
    void onlyRead() override {}  // it never does anything else
    const QueryDialect& dialect() const override { return accessDialect(); }

  private:
    void check(bool worked) const {
        if (!worked) throw AccessError(QString::fromUtf8(sqlite3_errmsg(database_)));
    }
    Statement prepare(const QString& query) const {
        Statement statement = prepared(working(query, 0));
        check(statement != nullptr);
        return statement;
    }
    // None: SQLite tells why.
    Statement prepared(const QString& query) const {
        const QByteArray text = query.toUtf8();
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(database_, text.constData(), static_cast<int>(text.size()), &statement,
                           nullptr);
        return Statement(statement);
    }

    // Whether there is a table or a saved query, which becomes a view, of that name.
    bool hasSource(const QString& name, int depth) const {
        constexpr int kDeepest = 50;  // of saved queries that use each other
        const QString source = u'[' + name + u']';
        // Also finds the views made by earlier calls, which last as long as the connection.
        if (prepared(QLatin1String("SELECT 1 FROM ") + source)) return true;
        // A name that ends in "!" means the same saved query translated with isOrdered false:
        // "Sales!" looks up "Sales" but becomes a view of its own, [Sales!].
        const bool isOrdered = !name.endsWith(u'!');
        // The view of a query that uses itself would exist only after its text is translated, so
        // each round asks for it again one level deeper. At depth 50 this returns false, and
        // working() reports the table as missing.
        const auto saved = depth < kDeepest
                               ? savedAccessQuery(database_, isOrdered ? name : name.chopped(1))
                               : std::nullopt;
        if (!saved) return false;
        // working() runs before the view is created, so the saved queries that this one uses are
        // views by then. Temporary views lie outside the file, which is why they can be made
        // though it is read-only.
        const QString view = QLatin1String("CREATE TEMP VIEW ") + source + QLatin1String(" AS ") +
                             working(*saved, depth + 1, isOrdered);
        check(sqlite3_exec(database_, view.toUtf8().constData(), nullptr, nullptr, nullptr) ==
              SQLITE_OK);
        return true;
    }

    // The query in SQLite's words, which says of each name that is no column or table that it does
    // not know it.
    QString working(QString query, int depth, bool isOrdered = true) const {
        // Gives the declared type of a column by preparing a query for it without running it. A
        // null QString means that there is no such column.
        const ColumnType typeOf = [&](const QString& table, const QString& column) {
            const QString query = QStringLiteral("SELECT [%1] FROM [%2]").arg(column, table);
            Statement found = prepared(query);
            // A saved query is known once it was looked for.
            if (!found && hasSource(table, depth)) found = prepared(query);
            if (!found) return QString();
            const char* const type = sqlite3_column_decltype(found.get(), 0);
            return QString::fromUtf8(type ? type : "");
        };
        // The name of a table or of a saved query alone asks for all that is in it.
        static const QRegularExpression kSelect(QStringLiteral("\\bSELECT\\b"),
                                                QRegularExpression::CaseInsensitiveOption);
        const QString name = QString(query).remove(u'[').remove(u']').trimmed();
        // "[Orders]" becomes SELECT * FROM [Orders]. Text with spaces may be something other than
        // a name, so it counts as one only if such a table or saved query exists.
        if (!query.contains(kSelect) && (!name.contains(u' ') || hasSource(name, depth)))
            query = QLatin1String("SELECT * FROM [") + name + u']';
        // Each round settles one name: an unknown column joins notColumns for the next
        // translation, an unknown table becomes a view. A column that is reported again though it
        // is in the list, or any other complaint, ends the loop by throwing.
        for (QStringList notColumns;;) {
            const QString text = accessToSqlite(query, typeOf, notColumns, isOrdered);
            if (prepared(text)) return text;
            // Must be copied at once, since the queries that hasSource() prepares replace the
            // message.
            const QString reason = QString::fromUtf8(sqlite3_errmsg(database_));
            QString name = reason.section(QLatin1String(": "), 1);
            // Some releases put it between quotes and add advice.
            if (name.startsWith(u'"')) name = name.section(u'"', 1, 1);
            const bool isColumn = reason.startsWith(QLatin1String("no such column: "));
            if (isColumn && !notColumns.contains(name))
                notColumns += name;
            else if (!reason.startsWith(QLatin1String("no such table: ")) ||
                     !hasSource(name, depth))
                throw AccessError(meaningOf(reason, name.remove(u'!')));
        }
    }

    const QString path_;
    sqlite3* database_ = nullptr;
};

}  // namespace

std::unique_ptr<DatabaseConnection> accessConnection(const QString& copy) {
    return std::make_unique<AccessConnection>(copy);
}

}  // namespace designer
