#include "designer/databases/field_query.h"

#include <QLocale>
#include <QRegularExpression>
#include <algorithm>

namespace designer {
namespace {

using Tokens = std::vector<QueryToken>;
using ValueOf = std::function<std::optional<DatabaseValue>(const QString&)>;

// ---- What only reads

// Functions whose effect stays when the transaction is taken back, that run a text as a query, or
// that read files of the server.
const QRegularExpression& actingFunctions() {
    static const QRegularExpression kNames(
        QStringLiteral(
            "^(?:blob_(?:ex|im)port|load_extension|fts3_tokenizer"  // SQLite and its driver
            "|(?:next|set)val|set_config|lo_(?:ex|im)port|query_to_xml.*|ts_(?:rewrite|stat)"
            "|connectby|crosstab.*|dblink.*|xpath_table|pg_stat_(?:file|reset.*|statements_reset)"
            "|pg_(?:backup|cancel|copy|create|drop|file|log|logical|ls|promote|read|reload"
            "|replication|rotate|start|stop|switch|terminate|wal)(?:_.*)?"      // PostgreSQL
            "|load_file|sys_(?:eval|exec|set)|(?:bfile|jfile|spider)_.*"        // MariaDB
            "|(?:dbms|utl)_.*|httpuritype|open(?:datasource|query|rowset))$"),  // others
        QRegularExpression::CaseInsensitiveOption);
    return kNames;
}

// Statements that need no ";" in front of them.
constexpr const char* kStatements[] = {
    "ALTER",    "BACKUP", "COMMIT", "CREATE",   "DBCC",        "DELETE",  "DROP",    "EXEC",
    "EXECUTE",  "GRANT",  "INSERT", "KILL",     "RECONFIGURE", "RESTORE", "REVERT",  "REVOKE",
    "ROLLBACK", "SAVE",   "SET",    "SHUTDOWN", "TRUNCATE",    "USE",     "WAITFOR",
};
constexpr const char* kChanges[] = {"DELETE", "INSERT", "MERGE", "REPLACE", "UPDATE"};

template <std::size_t kCount>
bool isOneOf(const QueryToken& token, const char* const (&words)[kCount]) {
    return std::any_of(std::begin(words), std::end(words),
                       [&](const char* word) { return token.is(word); });
}

// E'...', U&'...', _utf8'...': the database reads such a text in another way than this program.
bool isPrefix(const QueryToken& before, const QueryToken& token, const QueryToken& after) {
    if (after.kind != QueryToken::kText || after.isApart) return false;
    if (token.is("&")) return !token.isApart && before.is("U");
    return token.kind == QueryToken::kWord && (token.text.size() == 1 || token.text[0] == u'_');
}

bool hasAny(const QString& text, const char* signs) {
    return std::ranges::any_of(text, [&](QChar c) { return QLatin1String(signs).contains(c); });
}

// In names, where not every driver looks for the end.
bool confusesDrivers(const QueryToken& token) {
    return token.kind == QueryToken::kName ? hasAny(token.text, "'\"{}?;")
                                           : token.opening == u'"' && hasAny(token.text, "{}");
}

bool isUnderstood(const Tokens& tokens, std::size_t at, const QueryDialect& dialect) {
    static const QueryToken kNone;
    const QueryToken& before = at > 0 ? tokens[at - 1] : kNone;
    const QueryToken& token = tokens[at];
    const QueryToken& after = tokens[at + 1];
    if (token.is(";")) return after.is(";") || after.kind == QueryToken::kEnd;
    // "?" is the place of a value. SELECT ... INTO writes a table or a file.
    if (token.kind == QueryToken::kUnknown || token.is("?") || token.is("INTO") ||
        (token.is("NEXT") && after.is("VALUE")) || isPrefix(before, token, after) ||
        confusesDrivers(token))
        return false;
    // Some databases take value.function for function(value).
    if ((before.is(".") || after.is("(")) && actingFunctions().match(token.text).hasMatch())
        return false;
    // WITH can have other statements in brackets and behind them.
    const bool beginsChange = (before.is("(") || before.is(")")) && isOneOf(token, kChanges) &&
                              (after.isName() || after.kind == QueryToken::kText);
    return !beginsChange && (dialect.needsEnds || !isOneOf(token, kStatements));
}

// The first token that makes the query more than one SELECT that reads; null: there is none.
const QueryToken* partThatActs(const Tokens& tokens, const QueryDialect& dialect) {
    const auto first = std::find_if(tokens.begin(), tokens.end(),
                                    [](const QueryToken& token) { return !token.is("("); });
    if (!first->is("SELECT") && !first->is("WITH")) return &*first;
    for (std::size_t at = 0; at + 1 < tokens.size(); ++at)
        if (!isUnderstood(tokens, at, dialect)) return &tokens[at];
    return nullptr;
}

QString refusal(const QueryToken& token) {
    constexpr qsizetype kShown = 30;
    const QString text =
        token.kind == QueryToken::kEnd ? QStringLiteral("(末尾)") : token.text.left(kShown);
    return QStringLiteral("クエリーの%1文字目の %2 は使えません。").arg(token.at + 1).arg(text);
}

// ---- Values in their places

// Inside of quotes a value is a part of a text.
QString writtenIn(const DatabaseValue& value) {
    const bool isNumber =
        value.type == DatabaseValue::kNumber || value.type == DatabaseValue::kReal;
    return isNumber ? value.shown() : value.text;
}

// Behind them a text stands for itself.
constexpr const char* kComparisons[] = {"=", "<>", "<", ">", "<=", ">=", "IN", "AND", "BETWEEN"};

class Writer {
  public:
    Writer(const QueryDialect& dialect, const ValueOf& valueOf)
        : dialect_(dialect), valueOf_(valueOf) {}

    // A name in a text that is compared, which no column has.
    const QString& missing() const { return missing_; }

    Query write(const Tokens& tokens) {
        for (const QueryToken& token : tokens) {
            if (token.kind == QueryToken::kEnd || token.is(";")) break;
            // A quote behind a letter and a second "-" could mean something else.
            if (token.isApart || !token.opening.isEmpty() ||
                (token.is("-") && query_.text.endsWith(u'-')))
                query_.text += u' ';
            here_ = &token;
            if (token.kind == QueryToken::kColumn)
                putNumberOrText(*valueOf_(token.text));
            else if (token.opening.isEmpty())
                query_.text += token.text;
            else
                putQuoted(token);
            const bool isInList = token.is("(") || token.is(",") || token.kind == QueryToken::kText;
            if (!isInList) isCompared_ = isOneOf(token, kComparisons);
        }
        return std::move(query_);
    }

  private:
    void put(const DatabaseValue& value) { put(value, QLatin1String(placeOf(value))); }
    void put(const DatabaseValue& value, const QString& place) {
        query_.text += place;
        query_.values.push_back(value);
    }

    // Whole numbers are small ones, as functions and dates want them. Amounts soon have no room
    // there when they are worked with. No value is the first token.
    const char* placeOf(const DatabaseValue& value) const {
        if (!dialect_.needsTypes) return "?";
        if (here_[1].is("IS") && (here_[2].is("NOT") ? here_[3] : here_[2]).is("NULL"))
            return "CAST(? AS TEXT)";
        const auto isBeside = [this](const char* sign) {
            return here_[-1].is(sign) || here_[1].is(sign);
        };
        const bool isSum = isBeside("+") || isBeside("-") || isBeside("/");
        const qsizetype digits = value.type == DatabaseValue::kNumber ? value.text.size() : 0;
        const bool isLarge = isBeside("*") ? digits > 3 : isSum && digits > 6;
        return isLarge ? "CAST(? AS BIGINT)" : "?";
    }

    // Drivers hand a decimal over as a text or in binary, so the query says what it is.
    void putNumberOrText(const DatabaseValue& value) {
        const bool isReal = value.type == DatabaseValue::kReal;
        bool isWhole = false;
        value.text.toLongLong(&isWhole);
        if (dialect_.isAccess || (!isReal && (value.type != DatabaseValue::kNumber || isWhole)))
            return put(value);
        if (!dialect_.decimals) return put({DatabaseValue::kReal, value.text});
        const QString digits =
            isReal ? QString::number(value.text.toDouble(), 'f', QLocale::FloatingPointShortest)
                   : value.text;
        constexpr qsizetype kMostDigits = 38;
        if (digits.size() > kMostDigits) return put(value, QStringLiteral("?"));
        const qsizetype point = digits.indexOf(u'.');
        const qsizetype decimals = point < 0 ? 0 : digits.size() - point - 1;
        // A real number is never divided as a whole one.
        put({DatabaseValue::kNumber, digits},
            QStringLiteral("CAST(? AS DECIMAL(%1,%2))")
                .arg(kMostDigits)
                .arg(std::max<qsizetype>(decimals, isReal ? 1 : 0)));
    }

    void putQuoted(const QueryToken& token) {
        auto filled = token.kind == QueryToken::kName ? std::nullopt : withValues(token.text);
        // Drivers rewrite what stands in braces, and none should have to know where a text ends.
        if (token.opening.endsWith(u'\'') && hasAny(token.text, "{}") && !filled)
            filled = token.text;
        if (filled)
            return put(
                {token.kind == QueryToken::kDate ? DatabaseValue::kDate : DatabaseValue::kText,
                 *filled});
        const QChar quote = token.opening.back();
        const QChar closing = quote == u'[' ? QChar(u']') : quote;
        query_.text +=
            token.opening + QString(token.text).replace(closing, QString(2, closing)) + closing;
    }

    // None: the text names no column.
    std::optional<QString> withValues(const QString& text) {
        QString filled;
        bool hasValue = false;
        for (qsizetype at = 0; at < text.size(); ++at) {
            const qsizetype end = text[at] == u'%' ? text.indexOf(u'%', at + 1) : -1;
            const QString name = end < 0 ? QString() : text.mid(at + 1, end - at - 1);
            const auto value = end < 0 ? std::nullopt : valueOf_(name);
            if (!value && isCompared_ && missing_.isEmpty()) missing_ = name;
            filled += value ? writtenIn(*value) : QString(text[at]);
            if (!value) continue;
            hasValue = true;
            at = end;
        }
        return hasValue ? std::optional(filled) : std::nullopt;
    }

    const QueryDialect& dialect_;
    const ValueOf& valueOf_;
    Query query_;
    const QueryToken* here_ = nullptr;
    bool isCompared_ = false;  // what comes next
    QString missing_;
};

}  // namespace

bool isSubQuery(const QString& query) {
    return query.contains(u' ') || query.contains(u'\n');
}

FieldQuery readFieldQuery(const QString& text, const QueryDialect& dialect,
                          const ValueOf& valueOf) {
    FieldQuery result;
    const ValueOf noticing = [&](const QString& name) {
        auto value = valueOf(name);
        // In "a % 2 = 0 AND b % 2 = 0" no column is meant.
        if (!value && result.missing.isEmpty() && name == name.trimmed()) result.missing = name;
        return value;
    };
    const Tokens tokens =
        queryTokens(text, dialect, [&](const QString& name) { return noticing(name).has_value(); });
    // Of a copied Access database nothing can be changed, and its own reader refuses the rest.
    const QueryToken* const refused = dialect.isAccess ? nullptr : partThatActs(tokens, dialect);
    if (refused) {
        result.refused = refusal(*refused);
        return result;
    }
    Writer writer(dialect, noticing);
    result.query = writer.write(tokens);
    result.isCertain = !writer.missing().isEmpty();
    if (result.isCertain) result.missing = writer.missing();
    return result;
}

}  // namespace designer
