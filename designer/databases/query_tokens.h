// Takes the texts of queries apart. What is a text to one database can be a command to another, so
// each has a dialect.
#pragma once

#include <QString>
#include <functional>
#include <vector>

namespace designer {

struct QueryDialect {
    const char* system;           // a part of the name that its driver gives
    const char* quotes;           // "[" stands around names, "#" around dates
    const char* signs = "";       // that others do not have
    const char* setUp = nullptr;  // a statement before the queries of fields
    const char* begin = nullptr;  // and one before each of them, which then changes nothing
    bool dollars = true;          // in names
    bool isAccess = false;        // whose queries this program reads itself
    bool needsTypes = false;      // of some values: large numbers, and before IS NULL
    bool mySql = false;           // comments: also "#", and "--" only before a blank
    bool backslashes = false;     // change what follows them in texts
    bool decimals = true;         // calculates with them, not in binary
    bool needsEnds = false;       // a second statement stands behind a ";"
    bool isFile = false;          // which queries reach with the rights of who asks
};

const QueryDialect& dialectOf(QStringView system);  // as the driver calls the database
const QueryDialect& accessDialect();                // read by this program alone

struct QueryToken {
    // kName: in brackets or backquotes. kText: in other quotes, which may be a name too.
    // kColumn: %name%. kUnknown: anything else, also a quote that nothing ends.
    enum Kind { kEnd, kWord, kName, kNumber, kText, kDate, kColumn, kSign, kUnknown };

    Kind kind = kEnd;
    QString text{};        // without its quotes
    QString opening{};     // the quote before it: "'", "N'", "["
    qsizetype at = 0;      // where it begins
    bool isApart = false;  // from the token before

    bool is(const char* word) const {
        return (kind == kWord || kind == kSign) &&
               text.compare(QLatin1String(word), Qt::CaseInsensitive) == 0;
    }
    bool isName() const { return kind == kWord || kind == kName; }
};

// The last one is kEnd. isColumn: whether a name that stands between two "%" outside of quotes is
// that of a column; others are operators.
std::vector<QueryToken> queryTokens(const QString& query, const QueryDialect& dialect,
                                    const std::function<bool(const QString& name)>& isColumn = {});

// The LOAD at the beginning of a statement, also in a text, since MariaDB's driver may see another
// end of it. Whatever stands behind, the server can ask that driver for any file of this machine
// then. Empty: there is none.
QString loadStatement(const QString& query);

}  // namespace designer
