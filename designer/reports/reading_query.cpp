/*
 * Finds the part of a query that would do more than read, by the rules of the database it is meant
 * for. dialectOf() picks these rules, Reader cuts the text into words, quoted names and signs
 * without the comments, and partThatActs() and partThatLoads() search these tokens. Both give the
 * text of the first token that is not allowed, or nothing. partThatActs() ends by asking
 * partThatLoads(), which can also be used alone for queries that may change data.
 */
#include "designer/reports/reading_query.h"

#include <algorithm>
#include <vector>

namespace designer {
namespace {

// How a database tells texts, names and comments from the rest. What one of them takes for a text
// can be a command to another.
struct Dialect {
    const char* system;      // a part of its name
    bool backslash = false;  // quotes the next character of a text
    bool brackets = false;   // around names
    bool dollars = false;    // $a$text$a$
    bool nestedComments = false;
    bool oneStatement = false;  // a second one needs a ";"
};
// The first entry whose system is a part of the given name is taken. The last one has to fit
// whatever is left, as dialectOf() does not check whether it found any.
constexpr Dialect kDialects[] = {
    {.system = "SQLite", .brackets = true, .oneStatement = true},
    {.system = "PostgreSQL", .dollars = true, .nestedComments = true, .oneStatement = true},
    {.system = "MySQL", .backslash = true, .oneStatement = true},
    {.system = "MariaDB", .backslash = true, .oneStatement = true},
    {.system = "Oracle", .oneStatement = true},
    {.system = "DB2", .oneStatement = true},
    {.system = "", .brackets = true, .nestedComments = true},
};

const Dialect& dialectOf(const QString& system) {
    return *std::find_if(std::begin(kDialects), std::end(kDialects), [&](const Dialect& dialect) {
        return system.contains(QLatin1String(dialect.system), Qt::CaseInsensitive);
    });
}

// Their effect stays when the transaction is taken back. Further letters may follow.
constexpr const char* kActingCalls[] = {
    "blob_export", "blob_import", "lo_export",  "lo_import",      "pg_file_",   "pg_terminate_",
    "pg_cancel_",  "pg_reload_",  "pg_rotate_", "query_to_xml",   "dblink",     "setval",
    "nextval",     "sys_exec",    "sys_eval",   "opendatasource", "openrowset", "openquery",
};
// Looked for only outside of brackets and before the outer SELECT. Behind it REPLACE can be a
// function and UPDATE a part of FOR UPDATE.
constexpr const char* kChanges[] = {"DELETE", "INSERT", "MERGE", "REPLACE", "UPDATE"};

// Statements that need no ";" in front of them.
constexpr const char* kStatements[] = {
    "ALTER",    "BACKUP", "COMMIT", "CREATE",   "DBCC",        "DELETE",  "DROP",    "EXEC",
    "EXECUTE",  "GRANT",  "INSERT", "KILL",     "RECONFIGURE", "RESTORE", "REVERT",  "REVOKE",
    "ROLLBACK", "SAVE",   "SET",    "SHUTDOWN", "TRUNCATE",    "USE",     "WAITFOR",
};

// Put into the tokens by veiled() and found again by kNeverRead, so both must use the same text.
// MySQL and MariaDB run what stands in such a comment.
constexpr const char* kCommandInComment = "/*!";
// Begins a PostgreSQL name whose letters may be written as codes, so that a comparison with known
// names would miss it.
constexpr const char* kNameInCodes = "U&";

// SELECT ... INTO writes a table or a file.
constexpr const char* kNeverRead[] = {"INTO", kCommandInComment, kNameInCodes};

struct Token {
    enum Kind { kWord, kName, kSign } kind;  // kName: in quotes, which may be a text too
    QString text;
    int depth;  // of brackets

    // What stands in quotes never equals a word: a column [update] is no statement.
    bool is(const char* word) const {
        return kind != kName && text.compare(QLatin1String(word), Qt::CaseInsensitive) == 0;
    }
};

// Digits count, so a number is a word too. Both halves of a character beyond 16 bits count as
// well, so that it does not split a word.
bool isLetter(QChar character) {
    return character.isLetterOrNumber() || character == u'_' || character.isSurrogate();
}

// Keeps references to text and dialect, which must outlive it. tokens() moves at_ to the end and
// so gives its result once. Quotes and comments without an end reach to the end of the text.
class Reader {
  public:
    Reader(const QString& text, const Dialect& dialect) : text_(text), dialect_(dialect) {}

    std::vector<Token> tokens() {
        std::vector<Token> tokens;
        int depth = 0;
        while (at_ < text_.size()) {
            const qsizetype begin = at_;
            const QChar character = text_[at_];
            if (character.isSpace()) {
                ++at_;
            } else if (const char* const veil = veiled()) {
                tokens.push_back({Token::kSign, QLatin1String(veil), depth});
                at_ += 2;
            } else if (skipComment()) {
                continue;
            } else if (character == u'\'' || character == u'"' || character == u'`' ||
                       (dialect_.brackets && character == u'[')) {
                // E'...' has backslashes everywhere.
                const bool escaped = dialect_.dollars && character == u'\'' && !tokens.empty() &&
                                     tokens.back().is("E") && text_[begin - 1].toUpper() == u'E';
                // The E must be a word of its own and touch the quote; with a blank between them
                // text_[begin - 1] is that blank. Texts and quoted names are both kName, since
                // databases differ in which quotes mean what.
                tokens.push_back({Token::kName, quoted(escaped || dialect_.backslash), depth});
            } else if (dialect_.dollars && character == u'$' && skipDollars()) {
                continue;
            } else if (isLetter(character)) {
                while (at_ < text_.size() && (isLetter(text_[at_]) || text_[at_] == u'$')) ++at_;
                // A "$" within a word belongs to it and does not begin a text in dollars.
                tokens.push_back({Token::kWord, text_.mid(begin, at_ - begin), depth});
            } else {
                ++at_;
                // Lowered before the token and raised behind it, so that both brackets have the
                // depth of what is around them.
                if (character == u')') --depth;
                tokens.push_back({Token::kSign, character, depth});
                if (character == u'(') ++depth;
            }
        }
        return tokens;
    }

  private:
    bool isHere(const char* sign) const {
        return QStringView(text_).mid(at_).startsWith(QLatin1String(sign));
    }

    // What only the database itself can read.
    const char* veiled() const {
        if (dialect_.backslash && (isHere("/*!") || isHere("/*M!"))) return kCommandInComment;
        if (dialect_.dollars && (isHere("U&\"") || isHere("u&\""))) return kNameInCodes;
        return nullptr;
    }

    bool skipComment() {
        // The backslash flag also stands for the comments of MySQL and MariaDB, the two dialects
        // that set it.
        const bool ownWay = dialect_.backslash;
        // There "1--1" is 2, and "#" begins a comment.
        const bool line =
            isHere("--") && (!ownWay || at_ + 2 >= text_.size() || text_[at_ + 2].isSpace());
        if (line || (ownWay && isHere("#"))) {
            const qsizetype end = text_.indexOf(u'\n', at_);
            at_ = end < 0 ? text_.size() : end;
            return true;
        }
        if (!isHere("/*")) return false;
        int open = 0;
        do {
            if (isHere("/*") && (open == 0 || dialect_.nestedComments)) {
                ++open;
                at_ += 2;
            } else if (isHere("*/")) {
                --open;
                at_ += 2;
            } else {
                ++at_;
            }
        } while (open > 0 && at_ < text_.size());
        return true;
    }

    // What stands in the quotes that begin here.
    QString quoted(bool backslash) {
        const QChar end = text_[at_] == u'[' ? QChar(u']') : text_[at_];
        QString inside;
        for (++at_; at_ < text_.size(); ++at_) {
            // Steps over the quote and ends unless the same one follows. A doubled one falls
            // through and is added once: [a]] ; b] gives "a] ; b".
            if (text_[at_] == end && (++at_ >= text_.size() || text_[at_] != end)) break;
            // The next character is taken as it is, even the quote. In backticks a backslash means
            // nothing.
            if (backslash && end != u'`' && text_[at_] == u'\\' && at_ + 1 < text_.size()) ++at_;
            inside += text_[at_];
        }
        return inside;
    }

    bool skipDollars() {
        qsizetype end = at_ + 1;
        while (end < text_.size() && isLetter(text_[end])) ++end;
        // "$1$" is no mark, as a tag cannot begin with a digit; what follows is then read as part
        // of the query.
        if (end >= text_.size() || text_[end] != u'$' || text_[at_ + 1].isDigit()) return false;
        // The mark has both its "$", so "$$" within $a$...$a$ does not end the text.
        const QString mark = text_.mid(at_, end + 1 - at_);
        const qsizetype close = text_.indexOf(mark, end + 1);
        at_ = close < 0 ? text_.size() : close + mark.size();
        return true;
    }

    const QString& text_;
    const Dialect& dialect_;
    qsizetype at_ = 0;
};

template <std::size_t kCount>
bool isOneOf(const Token& token, const char* const (&words)[kCount]) {
    return std::any_of(std::begin(words), std::end(words),
                       [&](const char* word) { return token.is(word); });
}

// A quoted name may call too, and blanks or comments before the "(" do not matter, as they leave
// no token. Only the beginning is compared: "pg_file_" stands for all functions that begin so, and
// a longer name is found as well.
bool calls(const std::vector<Token>& tokens, std::size_t at, const char* function) {
    return tokens[at].kind != Token::kSign && at + 1 < tokens.size() && tokens[at + 1].is("(") &&
           tokens[at].text.startsWith(QLatin1String(function), Qt::CaseInsensitive);
}

}  // namespace

std::optional<QString> partThatActs(const QString& query, const QString& system) {
    const Dialect& dialect = dialectOf(system);
    const std::vector<Token> tokens = Reader(query, dialect).tokens();
    // Brackets may stand in front, as in (SELECT 1) UNION (SELECT 2).
    const auto first = std::find_if(tokens.begin(), tokens.end(),
                                    [](const Token& token) { return !token.is("("); });
    // Nothing but blanks, comments or "(": the result is an empty text, which is not the same as
    // none.
    if (first == tokens.end()) return QString();
    if (!first->is("SELECT") && !first->is("WITH")) return first->text;
    bool selects = false;  // else a statement behind WITH may still be another one
    bool ended = false;
    for (std::size_t at = 0; at < tokens.size(); ++at) {
        const Token& token = tokens[at];
        // A ";" at the end is allowed, even several; the first other token behind it is returned.
        if (token.is(";")) {
            ended = true;
            continue;
        }
        // The SELECT within WITH a AS (...) has depth 1 and does not count, so a REPLACE behind
        // the brackets is still taken for a statement.
        selects = selects || (token.depth == 0 && token.is("SELECT"));
        // Where a second statement needs its ";", these words may be columns, as in Oracle's
        // SELECT backup, kill FROM t.
        const bool isStatement = (!dialect.oneStatement && isOneOf(token, kStatements)) ||
                                 (!selects && token.depth == 0 && isOneOf(token, kChanges));
        const bool isCall = std::any_of(std::begin(kActingCalls), std::end(kActingCalls),
                                        [&](const char* name) { return calls(tokens, at, name); });
        if (ended || isStatement || isCall || isOneOf(token, kNeverRead)) return token.text;
    }
    return partThatLoads(query, system);
}

std::optional<QString> partThatLoads(const QString& query, const QString& system) {
    const std::vector<Token> tokens = Reader(query, dialectOf(system)).tokens();
    // To MariaDB's driver the server may ask for any file then, whatever stands behind.
    if (!tokens.empty() && tokens[0].text.startsWith(QLatin1String("LOAD"), Qt::CaseInsensitive))
        return tokens[0].text;
    // Looked for anywhere in the query. A text 'load_extension(1)' is a single token with no "("
    // behind it and passes.
    for (std::size_t at = 0; at < tokens.size(); ++at)
        if (calls(tokens, at, "load_extension")) return tokens[at].text;
    return std::nullopt;
}

}  // namespace designer
