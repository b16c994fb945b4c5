// Databases: the main query gives a record for each page. A field takes the column that its query
// names, without a query the one of its own name. Fields whose query has a blank ask the database
// again for each of these records; a grid may need more pages for what it gets.
#include <QRegularExpression>
#include <map>
#include <set>

#include "designer/access/connection.h"
#include "designer/access/copy.h"
#include "designer/databases/database.h"
#include "designer/databases/field_query.h"
#include "designer/document/forms_folder.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/data_reading.h"
#include "designer/reports/report_columns.h"
#include "engine/form/number_text.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

const QString kNothingFound = QStringLiteral("抽出できるレコードがありませんでした。");

// What a cell adds to a sum: nothing for a text without digits, and none at all for an amount that
// cannot be read.
std::optional<QByteArray> amountIn(const QString& cell) {
    const auto number = ox::readNumber(cell.toStdU16String());
    if (number) return QByteArray::fromStdString(number->digits);
    const bool hasDigits = std::ranges::any_of(cell, [](QChar c) { return c.isDigit(); });
    return hasDigits ? std::nullopt : std::optional(QByteArray("0"));
}

class DatabaseReader {
  public:
    explicit DatabaseReader(DataReading& reading)
        : reading_(reading),
          source_(reading.report.database()),
          access_(reading.report.source == DataSource::kAccess),
          columns_(reading.columns),
          words_(reservedWords(columns_, reading.report.reservedWordsOff)),
          database_([this](int rows) { return goesOn(main_.rows.empty() ? rows : done_); }) {}

    bool run() {
        if (!isComplete()) return false;
        const bool worked = readAll();
        tellFailures();
        return worked;
    }

  private:
    bool readAll() {
        const ProgressScope scope(reading_.progress, kReadingCaption, 0);
        if (!open() || !readMain()) return cancelled_;
        reading_.progress.begin(kReadingCaption, static_cast<int>(main_.rows.size()));
        for (record_ = main_.rows.begin(); record_ != main_.rows.end(); ++record_) {
            if (!goesOn(++done_)) break;
            readRecord();
            if (cancelled_) reading_.records.resize(first_);  // half a record would be a page
            if (stopped_) break;
        }
        return !lost_;
    }

    bool goesOn(int done) {
        if (!cancelled_) cancelled_ = !reading_.progress.advance(done);
        stopped_ = stopped_ || cancelled_;
        return !cancelled_;
    }

    // ---- What the user hears of

    void tell(Icon icon, const QString& message) {
        reading_.questions.tell(icon, message, kReportPrintingTitle);
    }
    void tellUnlessQuiet(Icon icon, const QString& message) {
        if (!reading_.quiet && !cancelled_ && !lost_) tell(icon, message);
    }
    // Whether to read on. "No" keeps what has been read.
    void askToGoOn(const QString& reason = {}) {
        if (reading_.quiet || stopped_) return;
        stopped_ = !reading_.questions.confirm(reason + QStringLiteral("続行しますか？"),
                                               kReportPrintingTitle);
    }

    // What fails for one record mostly fails for all: it is told once, at the end.
    void fail(const QString& cause, Icon icon, const QString& message, const QString& reason = {}) {
        if (cancelled_ || lost_) return;
        Failure& failure = failures_[cause][reason];
        if (failure.records.empty()) failure = {icon, message, {}, false};
        failure.records.insert(done_);
    }
    void failUnlessQuiet(const QString& cause, Icon icon, const QString& message) {
        if (!reading_.quiet) fail(cause, icon, message);
    }
    // Of a field's query: at the first record the user decides whether to read on.
    void queryFailed(const ReportColumn& field, Icon icon, const QString& message,
                     bool isToldAlways = false) {
        if (reading_.quiet && !isToldAlways) return;
        const bool isFirst = !failures_.contains(field.query);
        // A database names the value that it stumbles over, another one for each record.
        fail(field.query, icon, message, QString(message).remove(database_.error()));
        if (!isFirst || reading_.quiet || stopped_) return;
        failures_[field.query].begin()->second.asked = true;
        askToGoOn(message + u'\n');
    }
    void tellFailures() {
        for (const auto& [cause, failures] : failures_)
            for (const auto& [reason, failure] : failures) {
                const std::size_t count = failure.records.size();
                if (failure.asked && count == 1) continue;
                tell(failure.icon,
                     count == 1
                         ? failure.message
                         : failure.message + QStringLiteral("（%1件のレコード）").arg(count));
            }
    }

    // ---- The main query

    bool isComplete() {
        QString missing;
        if (trimBlanks(source_.place).isEmpty())
            missing = access_ ? QStringLiteral("Accessﾃﾞｰﾀﾍﾞｰｽﾌｧｲﾙ名を指定して下さい。")
                              : QStringLiteral("接続文字列を指定して下さい。");
        else if (source_.query.trimmed().isEmpty())
            missing = QStringLiteral("クエリーを指定して下さい。");
        if (!missing.isEmpty()) tell(Icon::kWarning, missing);
        return missing.isEmpty();
    }

    bool open() {
        if (access_) {
            const QString place = findFile(source_.place, reading_.folder);
            QString error;
            if (copy_.make(place, [this] { return goesOn(0); })) {
                if (database_.open(accessConnection(copy_.path()))) return true;
                error = database_.error();
            } else {
                error = copy_.error();
            }
            if (!cancelled_)
                tell(Icon::kWarning,
                     QStringLiteral("データベースファイル %1 をオープンできません。").arg(place) +
                         error);
            return false;
        }
        if (database_.open(trimBlanks(source_.place))) return !cancelled_;
        if (!cancelled_)
            tell(Icon::kWarning,
                 QStringLiteral("データベースをオープンできません。") + database_.error());
        return false;
    }

    bool readMain() {
        if (database_.dialect().isFile) database_.run({database_.dialect().setUp, {}});
        auto result = ask({source_.query.trimmed(), {}});
        if (cancelled_) return false;
        if (!result) {
            if (lost_) return false;
            tellUnlessQuiet(Icon::kCritical, database_.error() + u' ' + source_.query.trimmed());
            tell(Icon::kWarning, QStringLiteral("クエリー実行エラー ") + database_.error());
            return false;
        }
        if (result->rows.empty()) {
            tell(Icon::kWarning, kNothingFound);
            return false;
        }
        main_ = *std::move(result);
        // The queries of fields come with the form.
        database_.onlyRead();
        return true;
    }

    std::optional<QueryResult> ask(const Query& query) {
        auto result = database_.run(query);
        if (!result && database_.isLost()) {
            // Silence would leave all further records without their items.
            if (!lost_ && !cancelled_)
                tell(Icon::kCritical,
                     QStringLiteral("データベースとの接続が切れました。") + database_.error());
            lost_ = stopped_ = true;
            return std::nullopt;
        }
        return cancelled_ ? std::nullopt : std::move(result);
    }

    // ---- A record

    void readRecord() {
        first_ = reading_.records.size();
        extra_ = 0;
        reading_.records.emplace_back(columns_.size());
        for (std::size_t column = 0; column < columns_.size() && !stopped_; ++column) {
            if (columns_[column].kind == ColumnKind::kGraph) {
                if (mayAsk(column, QStringLiteral("グラフフィールド"))) fillGraph(column);
            } else if (columns_[column].kind != ColumnKind::kGrid &&
                       columns_[column].kind < ColumnKind::kGridCell) {
                cell(column) = fieldValue(column);
            }
        }
        for (std::size_t column = 0; column < columns_.size() && !stopped_; ++column)
            if (columns_[column].kind == ColumnKind::kGrid &&
                mayAsk(column, QStringLiteral("グリッドフィールド")))
                fillGrid(column);
        for (std::size_t column = 0; column < columns_.size(); ++column)
            if (columns_[column].kind == ColumnKind::kText) fillSum(column);
    }

    // Of the record's first page, or of one that a grid has added.
    QString& cell(std::size_t column, int page = 0) {
        return reading_.records[first_ + page][column];
    }

    QString mainValue(const QString& name) {
        const int column = main_.find(name);
        if (column >= 0) return (*record_)[column].shown();
        if (!missing_.insert(name).second) return {};  // asked at the record before
        askToGoOn(
            QStringLiteral("抽出結果の中に指定された列名 %1 の値がありませんでした。").arg(name));
        return {};
    }

    QString fieldValue(std::size_t column) {
        const ReportColumn& field = columns_[column];
        if (field.query.isEmpty()) return mainValue(field.field);
        if (words_[column] != ReservedWord::kNone) return reservedValue(words_[column]);
        if (!isSubQuery(field.query)) return mainValue(field.query);
        const auto result = askForField(field);
        return result ? result->rows[0][0].shown() : QString();
    }

    // At least one record. None: there is none, which is told of unless the field may be empty.
    std::optional<QueryResult> askForField(const ReportColumn& field, bool mayBeEmpty = false) {
        const FieldQuery asked =
            readFieldQuery(field.query, database_.dialect(),
                           [&](const QString& name) -> std::optional<DatabaseValue> {
                               const int column = main_.find(name);
                               if (column < 0) return std::nullopt;
                               return (*record_)[column];
                           });
        auto result = asked.refused.isEmpty() ? ask(asked.query) : std::nullopt;
        const bool found = result && !result->rows.empty() && !result->columns.isEmpty();
        if (found && !asked.isCertain) return result;
        const QString reason = asked.refused.isEmpty() ? database_.error() : asked.refused;
        QString message = field.query;
        if (!found)
            message = (result ? kNothingFound : QStringLiteral("クエリー実行エラー ") + reason) +
                      u'\n' + message;
        // "%" also stands for any text in a pattern: then the name may be a mistake only where the
        // query fails.
        if (!asked.missing.isEmpty())
            queryFailed(field, Icon::kCritical,
                        QStringLiteral("m_strfunMakeQuery Error 列 %1 がありません。\n")
                                .arg(asked.missing) +
                            message,
                        true);
        else if (!result || !mayBeEmpty)
            queryFailed(field, Icon::kWarning, message);
        return found ? std::move(result) : std::nullopt;
    }

    // ---- Grids and graphs

    // Both need a query of their own.
    bool mayAsk(std::size_t column, const QString& kind) {
        const ReportColumn& field = columns_[column];
        if (field.query.isEmpty()) return false;
        if (isSubQuery(field.query)) return true;
        queryFailed(
            field, Icon::kWarning,
            kind + QStringLiteral(" %1 のクエリーが不正です。 %2").arg(field.field, field.query));
        return false;
    }

    void fillGraph(std::size_t column) {
        const ReportColumn& graph = columns_[column];
        if (!scatter_.contains(column)) scatter_[column] = isScatterGraph(reading_.form, graph);
        const bool scatter = scatter_[column];
        const auto result = askForField(graph, scatter);
        if (scatter) {
            if (!result)
                cell(column) = QStringLiteral("0,0");
            else if (result->columns.size() < 2)
                graphFailed(graph);
            else
                for (const auto& row : result->rows)
                    cell(column) += row[0].shown() + u',' + row[1].shown() + u',';
            return;
        }
        if (!result) return;
        const std::size_t room = static_cast<std::size_t>(graph.across) * graph.down;
        const std::size_t found = result->rows.size();
        const std::size_t count = std::min(found, room);
        for (std::size_t i = 0; i < count; ++i) cell(column + i) = result->rows[i][0].shown();
        // A series that ends early is a mistake; one that is missing is none.
        if (count % graph.across != 0) return graphFailed(graph);
        // The form has the names: where each series has one value, they stand beside others then.
        QString fault;
        if (found > room)
            fault = QStringLiteral(
                "グラフフィールド %1 に入る値は%2個ですが、クエリーの結果は%3件です。残りは表示"
                "されません。");
        else if (found < room && graph.across == 1)
            fault = QStringLiteral(
                "グラフフィールド %1 の系列は%2個ですが、クエリーの結果は%3件です。系列の名前と値が"
                "合わないことがあります。");
        if (!fault.isEmpty())
            failUnlessQuiet(graph.field + fault, Icon::kWarning,
                            fault.arg(graph.field, QString::number(room), QString::number(found)));
    }
    void graphFailed(const ReportColumn& graph) {
        queryFailed(
            graph, Icon::kCritical,
            QStringLiteral("m_intfunSetGraphData Error グラフフィールド %1 のデータが足りません。")
                .arg(graph.field));
    }

    // The column of the result for each column of the grid; -1: it stays empty. Empty, and told:
    // they do not fit.
    std::vector<int> gridMapping(std::size_t column, const QueryResult& result) {
        const ReportColumn& grid = columns_[column];
        if (!gridNames_.contains(column)) gridNames_[column] = gridColumnNames(reading_.form, grid);
        const QStringList& names = gridNames_[column];
        const bool named = !names.join(QString()).isEmpty();
        std::vector<int> mapping;
        for (int i = 0; i < names.size(); ++i) {
            int source = named ? -1 : i;
            if (named && !names[i].isEmpty()) {
                source = result.find(names[i]);
                if (source < 0) {
                    queryFailed(grid, Icon::kCritical,
                                names[i] + QStringLiteral(" 抽出結果に列がありません。"));
                    return {};
                }
            }
            if (source >= result.columns.size()) {
                queryFailed(grid, Icon::kCritical,
                            QStringLiteral("m_intfunSetGridData Error 抽出結果の列が足りません。"));
                return {};
            }
            mapping.push_back(source);
        }
        return mapping;
    }

    void fillGrid(std::size_t column) {
        const ReportColumn& grid = columns_[column];
        const auto result = askForField(grid);
        if (!result) return;
        const std::vector<int> mapping = gridMapping(column, *result);
        if (mapping.empty()) return;
        int page = 0, line = 0;
        for (const auto& row : result->rows) {
            if (line == grid.down) {
                line = 0;
                addPage(++page);
            }
            for (std::size_t i = 0; i < mapping.size(); ++i)
                if (mapping[i] >= 0)
                    cell(column + line * mapping.size() + i, page) = row[mapping[i]].shown();
            ++line;
        }
        extra_ = std::max(extra_, page);
    }

    // The grid goes on there; all other fields say the same again.
    void addPage(int page) {
        if (reading_.records.size() > first_ + page) return;  // another grid was here
        reading_.records.emplace_back(columns_.size());
        for (std::size_t column = 0; column < columns_.size(); ++column) {
            const ColumnKind kind = columns_[column].kind;
            if (kind != ColumnKind::kGrid && kind != ColumnKind::kGridCell)
                cell(column, page) = cell(column);
        }
    }

    // SUM[items:7] is the sum of the seventh column of the grid "items".
    void fillSum(std::size_t column) {
        static const QRegularExpression kSum(QStringLiteral("^SUM\\[([^ ]+?):([^ ]*)\\]$"),
                                             QRegularExpression::CaseInsensitiveOption);
        const QRegularExpressionMatch request = kSum.match(columns_[column].query);
        if (!request.hasMatch()) return;
        const int gridColumn = request.captured(2).toInt();
        const auto grid = std::ranges::find_if(columns_, [&](const ReportColumn& field) {
            return field.kind == ColumnKind::kGrid &&
                   field.field.compare(request.captured(1), Qt::CaseInsensitive) == 0;
        });
        if (grid == columns_.end() || gridColumn < 1 || gridColumn > grid->across)
            return failUnlessQuiet(
                columns_[column].query, Icon::kWarning,
                columns_[column].query + QStringLiteral(" の表か列がないため、合計できません。"));
        double sum = 0;
        qsizetype decimals = 0;
        const std::size_t first = grid - columns_.begin() + gridColumn - 1;
        for (int page = 0; page <= extra_; ++page)
            for (int line = 0; line < grid->down; ++line) {
                const QString& text =
                    cell(first + static_cast<std::size_t>(line) * grid->across, page);
                const auto amount = amountIn(text);
                if (!amount)
                    return failUnlessQuiet(
                        columns_[column].query, Icon::kWarning,
                        QStringLiteral("%1 の列に、金額として読めない「%2」があるため、合計できま"
                                       "せん。")
                            .arg(columns_[column].query, text));
                sum += amount->toDouble();
                if (amount->contains('.'))
                    decimals = std::max(decimals, amount->size() - amount->indexOf('.') - 1);
            }
        // It has no more decimals than its amounts: 0.1 and 0.2 are 0.3. And no -0.
        const QString text =
            generalNumber(QString::number(sum, 'f', static_cast<int>(decimals)).toDouble() + 0.0);
        for (int page = 0; page <= extra_; ++page)
            if (isSumPage(page)) cell(column, page) = text;
    }
    bool isSumPage(int page) const {
        if (source_.sumPage == DatabaseSource::kFirstPage) return page == 0;
        if (source_.sumPage == DatabaseSource::kLastPage) return page == extra_;
        return true;
    }

    DataReading& reading_;
    const DatabaseSource& source_;
    const bool access_;
    const std::vector<ReportColumn>& columns_;
    const std::vector<ReservedWord> words_;
    std::map<std::size_t, QStringList> gridNames_;  // asked of the form once for each grid
    std::map<std::size_t, bool> scatter_;
    std::set<QString> missing_;  // columns that fields ask for

    struct Failure {
        Icon icon{};
        QString message;
        std::set<int> records;
        bool asked = false;
    };
    // By query, or by field and message; then by reason.
    std::map<QString, std::map<QString, Failure>> failures_;

    AccessCopy copy_;
    QueryResult main_;
    Database database_;
    std::vector<std::vector<DatabaseValue>>::const_iterator record_;
    std::size_t first_ = 0;  // page of the record
    int extra_ = 0;          // pages that its grids have added
    int done_ = 0;
    bool cancelled_ = false;
    bool lost_ = false;     // the connection, and that was told
    bool stopped_ = false;  // cancelled, or "No" to a question
};

}  // namespace

bool readDatabase(DataReading& reading) {
    return DatabaseReader(reading).run();
}

}  // namespace designer
