/*
 * Turns the text of a query with %names% into one with "?" and a list of values in the order of
 * these marks. Comments are taken out first, unless the query is for Access; then the names are
 * replaced by their values, and fillQuery() walks over the resulting pieces. Since a value stays a
 * piece of its own, no character in it can end a quote or begin another name.
 */
#include "designer/reports/query_text.h"

#include <vector>

namespace designer {
namespace {

// A character of the query, or a value in its place.
struct Piece {
    QChar character;
    std::optional<DatabaseValue> value;
};

// A blank in the place of each: quotes and names in them mean nothing.
QString withoutComments(const QString& text) {
    QString rest;
    rest.reserve(text.size());
    const auto isHere = [&](qsizetype at, const char* sign) {
        return QStringView(text).mid(at, 2) == QLatin1String(sign);
    };
    QChar quote;  // that the place is in
    for (qsizetype at = 0; at < text.size(); ++at) {
        const bool toLineEnd = isHere(at, "--");
        if (quote.isNull() && (toLineEnd || isHere(at, "/*"))) {
            const qsizetype end = toLineEnd ? text.indexOf(u'\n', at) : text.indexOf(u"*/", at + 2);
            rest += u' ';
            // A comment without an end reaches to the end of the text.
            if (end < 0) break;
            at = toLineEnd ? end : end + 1;
            continue;
        }
        // A doubled quote closes and opens again at once, which leaves the state right for what
        // follows.
        if (quote.isNull() && (text[at] == u'\'' || text[at] == u'"' || text[at] == u'`'))
            quote = text[at];
        else if (text[at] == quote)
            quote = QChar();
        rest += text[at];
    }
    return rest;
}

// None: a name is not that of a column.
std::optional<std::vector<Piece>> replaceNames(
    const QString& text,
    const std::function<std::optional<DatabaseValue>(const QString&)>& valueOf) {
    std::vector<Piece> pieces;
    for (qsizetype at = 0; at < text.size(); ++at) {
        // A "%" with no other behind it is an ordinary character, as in LIKE 'x%'.
        const qsizetype end = text[at] == u'%' ? text.indexOf(u'%', at + 1) : -1;
        if (end < 0) {
            pieces.push_back({text[at], std::nullopt});
            continue;
        }
        const auto value = valueOf(text.mid(at + 1, end - at - 1));
        if (!value) return std::nullopt;
        // The value is not searched for names: the loop goes on behind the closing "%".
        pieces.push_back({QChar(), *value});
        at = end;
    }
    return pieces;
}

// Inside of quotes a value is a part of a text.
QString writtenIn(const DatabaseValue& value) {
    // A number is written as it is shown: 12.0 in '%no%' gives the text "12".
    const bool isNumber =
        value.type == DatabaseValue::kNumber || value.type == DatabaseValue::kReal;
    return isNumber ? value.shown() : value.text;
}

}  // namespace

bool isSubQuery(const QString& query) {
    return query.contains(u' ') || query.contains(u'\n');
}

std::optional<Query> fillQuery(
    const QString& text, bool access,
    const std::function<std::optional<DatabaseValue>(const QString&)>& valueOf) {
    const auto pieces = replaceNames(access ? text : withoutComments(text), valueOf);
    if (!pieces) return std::nullopt;
    // "#" counts as a quote for Access only; elsewhere it is copied like other characters.
    const QString quotes = access ? QStringLiteral("'\"#") : QStringLiteral("'\"");
    Query query;
    for (std::size_t at = 0; at < pieces->size(); ++at) {
        const Piece& piece = (*pieces)[at];
        if (piece.value) {
            query.text += u'?';
            query.values.push_back(*piece.value);
            continue;
        }
        const QChar quote = piece.character;
        query.text += quote;
        if (!quotes.contains(quote)) continue;
        // Up to the quote that ends it; two of them are one of the text.
        const auto isQuote = [&](std::size_t place) {
            // The character of a value is null, but the value is what is asked for: it can never
            // end the quotes.
            return place < pieces->size() && !(*pieces)[place].value &&
                   (*pieces)[place].character == quote;
        };
        // Two versions are kept, as a value may come late: inside has doubled quotes made one, for
        // binding; asWritten keeps them, for the query. 'it''s %no% x' binds "it's 12 x", while
        // 'it''s' without a name is copied unchanged.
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
            inside += part.value ? writtenIn(*part.value) : QString(part.character);
            asWritten += part.character;
        }
        if (hasValue) {
            // The opening quote is already written; the mark takes its place, and the closing one
            // is left out.
            query.text.back() = u'?';
            query.values.push_back(
                {quote == u'#' ? DatabaseValue::kDate : DatabaseValue::kText, inside});
        } else {
            query.text += asWritten;
            // Quotes that were never closed get no closing one here.
            if (at < pieces->size()) query.text += quote;
        }
    }
    return query;
}

}  // namespace designer
