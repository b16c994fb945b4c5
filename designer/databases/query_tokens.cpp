/*
 * Cuts a query into tokens by the rules of the database that gets it, so that words in texts and
 * comments are not taken for commands. dialectOf() picks the rules by the name of the system, and
 * queryTokens() lets a Reader walk through the query with one position that its methods share.
 * Blanks and comments are dropped, and an end token closes the list. loadStatement() does without
 * tokens and searches the raw text.
 */
#include "designer/databases/query_tokens.h"

#include <QRegularExpression>
#include <algorithm>

namespace designer {
namespace {

// Of one transaction: the next user of a shared connection may write.
constexpr const char* kReadOnly = "SET TRANSACTION READ ONLY";

// Searched from the top for the first system whose name is part of the given one. The last has an
// empty name, which is part of every name, so it has to stay last.
constexpr QueryDialect kDialects[] = {
    {.system = "SQLite",
     .quotes = "'\"`[",
     .setUp = "PRAGMA query_only=ON",
     .decimals = false,
     .needsEnds = true,
     .isFile = true},
    {.system = "PostgreSQL",
     .quotes = "'\"",
     .signs = "@:[]",
     .setUp = "SET standard_conforming_strings=on",  // else backslashes change what follows
     .begin = kReadOnly,
     .dollars = false,  // they stand around texts
     .needsTypes = true,
     .needsEnds = true},
    {.system = "MariaDB",
     .quotes = "'\"`",
     // In these encodings the end of a name in UTF-8 swallows the quote behind it.
     .setUp = "SET character_set_client=IF(@@character_set_client IN"
              " ('big5','cp932','gb18030','gbk','sjis'),'utf8mb4',@@character_set_client)",
     // Of a single transaction it would let tables be dropped.
     .begin = "SET SESSION TRANSACTION READ ONLY",
     .mySql = true,
     .backslashes = true,
     .needsEnds = true},
    {.system = "Oracle", .quotes = "'\"", .begin = kReadOnly, .needsEnds = true},
    {.system = "DB2", .quotes = "'\"", .needsEnds = true},
    {.system = "SQL Server", .quotes = "'\"["},
    {.system = "", .quotes = "'\"`[", .backslashes = true},
};
// Not in the table, so dialectOf() does not find it; it is to be had from accessDialect() alone.
constexpr QueryDialect kAccess{
    .system = "Access", .quotes = "'\"[#", .signs = "\\{}", .isAccess = true, .needsEnds = true};

constexpr const char* kCommonSigns = "+-*/%<>=!|&^~#(),.;?";

bool contains(const char* signs, QChar character) {
    return QLatin1String(signs).contains(character);
}

bool isBlank(QChar character) {
    return contains(" \t\n\r\f\v", character);
}
bool isDigit(QChar character) {
    return character >= u'0' && character <= u'9';
}
// All databases take what is not ASCII for letters, wide blanks among them.
bool isLetter(QChar character) {
    if (character.unicode() < 0x80) return character.isLetter() || character == u'_';
    // Characters above U+FFFF come as two surrogates, and both count as letters to keep the word
    // whole.
    return character.isSurrogate() || (character.isPrint() && !character.isSpace());
}

class Reader {
  public:
    Reader(const QString& query, const QueryDialect& dialect,
           const std::function<bool(const QString&)>& isColumn)
        : query_(query), dialect_(dialect), isColumn_(isColumn) {}

    std::vector<QueryToken> tokens() {
        std::vector<QueryToken> tokens;
        do {
            const qsizetype before = at_;
            // Blanks and comments may follow each other in any number, so both are tried until
            // neither moves on.
            while (skipBlank() || skipComment()) {
            }
            const qsizetype begin = at_;
            QueryToken token = next();
            token.at = begin;
            token.isApart = begin > before;
            tokens.push_back(std::move(token));
        } while (tokens.back().kind != QueryToken::kEnd);
        return tokens;
    }

  private:
    QChar here(qsizetype ahead = 0) const {
        // Behind the end comes a null character, which is no letter, digit or sign, so callers may
        // look ahead without asking for the size.
        return at_ + ahead < query_.size() ? query_[at_ + ahead] : QChar();
    }
    bool isHere(const char* sign) const {
        return QStringView(query_).mid(at_).startsWith(QLatin1String(sign));
    }
    bool isAtEnd() const { return at_ >= query_.size(); }

    bool skipBlank() {
        if (isAtEnd() || !(isBlank(here()) || (dialect_.isAccess && here().isSpace())))
            return false;
        ++at_;
        return true;
    }

    bool skipComment() {
        const bool mySql = dialect_.mySql;
        // MySQL wants a blank or the end behind the two dashes: "5--3" is a calculation there and
        // a comment elsewhere.
        const bool toLineEnd =
            (isHere("--") && (!mySql || at_ + 2 >= query_.size() || isBlank(here(2)))) ||
            (isHere("#") && mySql);
        if (dialect_.isAccess || (!toLineEnd && !isHere("/*"))) return false;
        const qsizetype end =
            toLineEnd ? query_.indexOf(u'\n', at_) : query_.indexOf(QLatin1String("*/"), at_ + 2);
        // A comment that is not closed takes the rest of the query.
        at_ = end < 0 ? query_.size() : end + (toLineEnd ? 1 : 2);
        return true;
    }

    QueryToken next() {
        if (isAtEnd()) return {};
        const qsizetype begin = at_;
        const auto from = [&] { return query_.mid(begin, at_ - begin); };
        const QChar character = here();
        // Ahead of the words, or N'...' would be read as a word N and a text.
        if (contains(dialect_.quotes, character) || isHere("N'") || isHere("n'")) return quoted();
        if (character == u'{' && !dialect_.isAccess) return escape();
        if (isDigit(character) || (character == u'.' && isDigit(here(1)))) {
            skipNumber();
            return {QueryToken::kNumber, from()};
        }
        if (isLetter(character)) {
            while (isLetter(here()) || isDigit(here()) || (here() == u'$' && dialect_.dollars))
                ++at_;
            return {QueryToken::kWord, from()};
        }
        if (character == u'%' && isColumn_) {
            const qsizetype end = query_.indexOf(u'%', at_ + 1);
            const QString name = query_.mid(at_ + 1, end - at_ - 1);
            // Without a second "%", or with an unknown name between the two, it stays the sign of
            // a remainder, as in "a % b".
            if (end > 0 && isColumn_(name)) {
                at_ = end + 1;
                return {QueryToken::kColumn, name};
            }
        }
        at_ += isHere("<>") || isHere("<=") || isHere(">=") ? 2 : 1;
        const bool known = contains(kCommonSigns, character) || contains(dialect_.signs, character);
        return {known ? QueryToken::kSign : QueryToken::kUnknown, from()};
    }

    void skipNumber() {
        while (isDigit(here()) || here() == u'.') ++at_;
        if (here().toUpper() != u'E') return;
        const qsizetype digit = here(1) == u'+' || here(1) == u'-' ? 2 : 1;
        // An E belongs to the number only with a digit behind it: "1e-5" is one number, "1em" is
        // the number 1 and the word em.
        if (!isDigit(here(digit))) return;
        for (at_ += digit; isDigit(here());) ++at_;
    }

    // {d '2026-01-05'} is the text in it: databases know by themselves where that is a date.
    QueryToken escape() {
        // The quote is only looked at and not taken, so that quoted() can begin with it.
        static const QRegularExpression kBegin(QStringLiteral("\\{\\s*(?:d|t|ts)\\s*(?=')"),
                                               QRegularExpression::CaseInsensitiveOption);
        const qsizetype begin = at_;
        const auto found = kBegin.match(query_, begin, QRegularExpression::NormalMatch,
                                        QRegularExpression::AnchorAtOffsetMatchOption);
        if (found.hasMatch()) {
            at_ = found.capturedEnd();
            QueryToken text = quoted();
            while (skipBlank()) {
            }
            if (here() == u'}') {
                ++at_;
                return text;
            }
        }
        // Back to the brace: it alone becomes unknown, and what follows is read again as usual.
        at_ = begin + 1;
        return {QueryToken::kUnknown, QStringLiteral("{")};
    }

    QueryToken quoted() {
        const qsizetype begin = at_;
        if (here().isLetter()) ++at_;  // N'...'
        const QChar quote = here();
        const QChar closing = quote == u'[' ? QChar(u']') : quote;
        // Keeps how the text began, N' or just the quote, and moves into it.
        const QString opening = query_.mid(begin, ++at_ - begin);
        QString inside;
        for (; !isAtEnd(); ++at_) {
            // 'it''s' gives it's, as the second quote is skipped and the first one added. A
            // bracket ends at the first "]".
            if (here() == closing) {
                // A quote that stands twice is one of the text.
                if (closing == u']' || here(1) != closing) break;
                ++at_;
            }
            // In these dialects a backslash may change where the text ends. Reading it as a text
            // stops here with an unknown token, and goes on behind the backslash.
            if (dialect_.backslashes && here() == u'\\') {
                ++at_;
                return {QueryToken::kUnknown, QStringLiteral("\\")};
            }
            inside += here();
        }
        // Never closed: all from the opening quote on is one unknown token.
        if (isAtEnd()) return {QueryToken::kUnknown, query_.mid(begin)};
        ++at_;
        // Double quotes count as a text here, though many databases take them for names; `opening`
        // tells the two apart.
        const QueryToken::Kind kind = quote == u'[' || quote == u'`' ? QueryToken::kName
                                      : quote == u'#'                ? QueryToken::kDate
                                                                     : QueryToken::kText;
        return {kind, inside, opening};
    }

    // These are references, so a Reader may not outlive the call of queryTokens() that made it.
    const QString& query_;
    const QueryDialect& dialect_;
    const std::function<bool(const QString&)>& isColumn_;
    qsizetype at_ = 0;
};

}  // namespace

const QueryDialect& dialectOf(QStringView system) {
    // MariaDB's driver may still say the older name.
    const QStringView name =
        system.contains(QLatin1String("MySQL"), Qt::CaseInsensitive) ? u"MariaDB" : system;
    // Finds one in any case, thanks to the last entry, so the result can be used without a test.
    return *std::find_if(
        std::begin(kDialects), std::end(kDialects), [&](const QueryDialect& dialect) {
            return name.contains(QLatin1String(dialect.system), Qt::CaseInsensitive);
        });
}

const QueryDialect& accessDialect() {
    return kAccess;
}

std::vector<QueryToken> queryTokens(const QString& query, const QueryDialect& dialect,
                                    const std::function<bool(const QString& name)>& isColumn) {
    return Reader(query, dialect, isColumn).tokens();
}

QString loadStatement(const QString& query) {
    constexpr QLatin1String kLoad("LOAD"), kOpen("/*"), kClose("*/");
    const qsizetype size = query.size();
    const auto endOf = [&](const auto& text, qsizetype from) {
        const qsizetype at = query.indexOf(text, from);
        return at < 0 ? size : at;
    };
    // The driver takes braces away, and comments in front.
    std::vector<bool> begins(static_cast<std::size_t>(size) + 3);
    // begins[i] says that a statement may start at i. A comment that is not closed marks size + 2,
    // the last place there is.
    begins[0] = true;
    // `line` and `comment` remember the end found last, so that many marks before the same end do
    // not search for it again.
    for (qsizetype at = 0, line = -1, comment = -1; at < size; ++at) {
        const QStringView rest = QStringView(query).sliced(at);
        const auto mark = [&](qsizetype place) { begins[static_cast<std::size_t>(place)] = true; };
        // Marked wherever they stand, also inside texts: "SELECT ';LOAD'" gives LOAD as well.
        if (rest[0] == u';' || rest[0] == u'{') mark(at + 1);
        if (!begins[static_cast<std::size_t>(at)]) continue;
        if (rest.startsWith(kLoad, Qt::CaseInsensitive)) return query.sliced(at, kLoad.size());
        // A blank passes the beginning on to the next character, so "  LOAD" is found at its
        // third.
        if (rest[0].isSpace()) mark(at + 1);
        if (rest[0] == u'#' || rest.startsWith(QLatin1String("--")))
            mark(line = line < at ? endOf(u'\n', at) : line);
        if (rest.startsWith(kOpen))
            mark((comment = comment < at + 2 ? endOf(kClose, at + 2) : comment) + 2);
    }
    return {};
}

}  // namespace designer
