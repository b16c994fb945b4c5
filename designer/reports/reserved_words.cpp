/*
 * Finds out which text columns ask for a value that the designer supplies itself, and makes the
 * text for it. reservedWords() passes the queries of the columns through reservedWord();
 * reservedValue() later turns a word into text with the format from the same table.
 */
#include "designer/reports/reserved_words.h"

#include <QDateTime>

#include "designer/databases/field_query.h"

namespace designer {
namespace {

struct Word {
    const char* name;
    ReservedWord word;
    const char* format;  // of the present time
};
constexpr Word kWords[] = {
    {"PAGE", ReservedWord::kPage, nullptr},    {"YEAR", ReservedWord::kYear, "yyyy"},
    {"SYEAR", ReservedWord::kShortYear, "yy"}, {"MONTH", ReservedWord::kMonth, "MM"},
    {"DAY", ReservedWord::kDay, "dd"},         {"HOUR", ReservedWord::kHour, "HH"},
    {"MINUTE", ReservedWord::kMinute, "mm"},   {"SECOND", ReservedWord::kSecond, "ss"},
};

}  // namespace

ReservedWord reservedWord(const QString& query) {
    // Comes first, so a sub-query is no reserved word even if its text would match below.
    if (isSubQuery(query)) return ReservedWord::kNone;
    const QString upper = query.toUpper();
    for (const Word& word : kWords)
        if (upper == QLatin1String(word.name)) return word.word;
    // The words of the table have to match as a whole, in capitals or not. SUM only has to begin
    // the query, as in sum(price).
    return upper.startsWith(QLatin1String("SUM")) ? ReservedWord::kSum : ReservedWord::kNone;
}

QString reservedValue(ReservedWord word) {
    if (word == ReservedWord::kSum) return QStringLiteral(" ");
    for (const Word& reserved : kWords)
        if (reserved.word == word && reserved.format)
            return QDateTime::currentDateTime().toString(reserved.format);
    // PAGE gets here because its format is null, kNone because it is not in the table.
    return {};
}

std::vector<ReservedWord> reservedWords(const std::vector<ReportColumn>& columns, bool off) {
    std::vector<ReservedWord> words(columns.size(), ReservedWord::kNone);
    for (std::size_t i = 0; i < columns.size() && !off; ++i)
        if (columns[i].kind == ColumnKind::kText) words[i] = reservedWord(columns[i].query);
    return words;
}

}  // namespace designer
