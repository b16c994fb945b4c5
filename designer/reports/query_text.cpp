#include "designer/reports/query_text.h"

#include <QRegularExpression>
#include <vector>

namespace designer {
namespace {

// Numbers that a database may take as such. "007" is none: it would lose its zeros.
bool isNumber(const QString& text) {
    static const QRegularExpression kNumber(QStringLiteral("^-?(0|[1-9]\\d{0,14})(\\.\\d+)?$"));
    return kNumber.match(text).hasMatch();
}

// #1/5/2026# and #2026/01/05 9:05# as the copied tables have them.
QString sqliteDate(const QString& text) {
    static const QRegularExpression kForm(
        QStringLiteral("^(\\d+)[/-](\\d+)[/-](\\d+)(?: +(\\d+):(\\d+)(?::(\\d+))?)?$"));
    const QRegularExpressionMatch parts = kForm.match(text.trimmed());
    if (!parts.hasMatch()) return text;
    const bool yearFirst = parts.capturedLength(1) > 2;
    const int order[] = {yearFirst ? 1 : 3, yearFirst ? 2 : 1, yearFirst ? 3 : 2, 4, 5, 6};
    int numbers[6];
    for (int i = 0; i < 6; ++i) numbers[i] = parts.captured(order[i]).toInt();
    return QString::asprintf("%04d-%02d-%02d %02d:%02d:%02d", numbers[0], numbers[1], numbers[2],
                             numbers[3], numbers[4], numbers[5]);
}

// A character of the query, or a value in its place.
struct Piece {
    QChar character;
    std::optional<QString> value;
};

// None: a name is not that of a column.
std::optional<std::vector<Piece>> replaceNames(
    const QString& text, const std::function<std::optional<QString>(const QString&)>& valueOf) {
    std::vector<Piece> pieces;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const qsizetype end = text[at] == u'%' ? text.indexOf(u'%', at + 1) : -1;
        if (end < 0) {
            pieces.push_back({text[at], std::nullopt});
            continue;
        }
        const auto value = valueOf(text.mid(at + 1, end - at - 1));
        if (!value) return std::nullopt;
        pieces.push_back({QChar(), *value});
        at = end;
    }
    return pieces;
}

// Words outside of quotes.
struct Word {
    const char* access;
    const char* sqlite;
    bool call;  // stands before "()", which goes with it
};
constexpr Word kWords[] = {
    {"TRUE", "-1", false},
    {"FALSE", "0", false},
    {"NZ", "IFNULL", false},
    {"DATE", "strftime('%Y-%m-%d 00:00:00','now','localtime')", true},
    {"NOW", "strftime('%Y-%m-%d %H:%M:%S','now','localtime')", true},
};

}  // namespace

std::optional<Query> fillQuery(
    const QString& text, bool access,
    const std::function<std::optional<QString>(const QString&)>& valueOf) {
    const auto pieces = replaceNames(text, valueOf);
    if (!pieces) return std::nullopt;
    const QString quotes = access ? QStringLiteral("'\"#") : QStringLiteral("'\"");
    Query query;
    for (std::size_t at = 0; at < pieces->size(); ++at) {
        const Piece& piece = (*pieces)[at];
        if (piece.value) {
            query.text += u'?';
            query.values.push_back({*piece.value, isNumber(*piece.value)});
            continue;
        }
        const QChar quote = piece.character;
        query.text += quote;
        if (!quotes.contains(quote)) continue;
        // Up to the quote that ends it; two of them are one of the text.
        const auto isQuote = [&](std::size_t place) {
            return place < pieces->size() && !(*pieces)[place].value &&
                   (*pieces)[place].character == quote;
        };
        QString inside, asWritten;
        bool hasValue = false;
        for (++at; at < pieces->size(); ++at) {
            if (isQuote(at)) {
                if (!isQuote(at + 1)) break;
                asWritten += quote;
                ++at;
            }
            const Piece& part = (*pieces)[at];
            hasValue = hasValue || part.value;
            inside += part.value ? *part.value : QString(part.character);
            asWritten += part.character;
        }
        if (hasValue) {
            query.text.back() = u'?';
            query.values.push_back({quote == u'#' ? sqliteDate(inside) : inside, false});
        } else {
            query.text += asWritten;
            if (at < pieces->size()) query.text += quote;
        }
    }
    return query;
}

QString accessToSqlite(const QString& query) {
    static const QRegularExpression kTop(QStringLiteral("TOP\\s+(\\d+)\\s"),
                                         QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression kNoArguments(QStringLiteral("\\s*\\(\\s*\\)"));
    const auto matchAt = [&](const QRegularExpression& form, qsizetype place) {
        return form.match(query, place, QRegularExpression::NormalMatch,
                          QRegularExpression::AnchorAtOffsetMatchOption);
    };
    QString result;
    QStringList limits{QString()};  // of the query and those in brackets around this place
    const auto endQuery = [&] {
        if (!limits.last().isEmpty()) result += QLatin1String(" LIMIT ") + limits.last();
        limits.last().clear();
    };
    for (qsizetype at = 0; at < query.size();) {
        const QChar character = query[at];
        const QChar closing = character == u'[' ? QChar(u']') : character;
        if (QStringLiteral("'\"#[").contains(character)) {
            qsizetype end = query.indexOf(closing, at + 1);
            while (end >= 0 && closing != u']' && end + 1 < query.size() &&
                   query[end + 1] == closing)
                end = query.indexOf(closing, end + 2);
            if (end < 0) end = query.size();
            QString inside = query.mid(at + 1, end - at - 1);
            if (character == u'[') {
                result += u'[' + inside + u']';
            } else {
                if (character == u'"')
                    inside.replace(QLatin1String("\"\""), QLatin1String("\""))
                        .replace(u'\'', QLatin1String("''"));
                result += u'\'' + (character == u'#' ? sqliteDate(inside) : inside) + u'\'';
            }
            at = end + 1;
        } else if (character.isLetter() || character == u'_') {
            qsizetype end = at;
            while (end < query.size() && (query[end].isLetterOrNumber() || query[end] == u'_'))
                ++end;
            const QString word = query.mid(at, end - at);
            if (const auto top = matchAt(kTop, at); top.hasMatch()) {
                limits.last() = top.captured(1);
                at += top.capturedLength();
                continue;
            }
            at = end;
            QString written = word;
            for (const Word& known : kWords) {
                if (word.compare(QLatin1String(known.access), Qt::CaseInsensitive) != 0) continue;
                const auto call = matchAt(kNoArguments, end);
                if (known.call && !call.hasMatch()) break;
                if (known.call) at += call.capturedLength();
                written = QLatin1String(known.sqlite);
                break;
            }
            result += written;
        } else {
            if (character == u'(') limits += QString();
            if (character == u')' && limits.size() > 1) {
                endQuery();
                limits.removeLast();
            }
            if (character == u';') endQuery();
            if (character == u'&')
                result += QLatin1String("||");
            else if (character == u'!' && !query.mid(at + 1, 1).startsWith(u'='))
                result += u'.';  // table!column
            else
                result += character;
            ++at;
        }
    }
    endQuery();
    return result;
}

}  // namespace designer
