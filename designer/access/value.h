// A value as Access knows them, for the operators and functions of its queries.
#pragma once

#include <QDateTime>
#include <QString>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <variant>

struct sqlite3_context;
struct sqlite3_value;

namespace designer {

struct AccessDate {
    std::int64_t seconds = 0;  // since 1899-12-30

    bool operator==(const AccessDate&) const = default;
};

// Nothing (Null), whole and other numbers, texts and dates. True is -1.
using AccessValue = std::variant<std::monostate, std::int64_t, double, QString, AccessDate>;

// Why a query has no value. Its text is for the user.
struct AccessError : std::runtime_error {
    explicit AccessError(const QString& reason) : runtime_error(reason.toStdString()) {}
};

AccessValue valueOf(sqlite3_value* stored);
void give(sqlite3_context* call, const AccessValue& value);

inline bool isNull(const AccessValue& value) {
    return std::holds_alternative<std::monostate>(value);
}
// What Access converts by itself. They throw for a text that is neither, and for Null.
double numberOf(const AccessValue& value);
std::int64_t wholeOf(const AccessValue& value);  // halves go to the even number
AccessDate dateOf(const AccessValue& value);
QString textOf(const AccessValue& value);  // empty for Null
AccessValue numberValue(double value);     // a whole number where it is one

// 2026/1/5, 2026-01-05 9:05, 1/5/2026, 9:05:00 PM. None for anything else. A date that could be
// read either way begins with the year, but with the month where it stands between "#" in a query.
enum class DateOrder { kYearFirst, kMonthFirst };
std::optional<AccessDate> readDate(const QString& text, DateOrder order = DateOrder::kYearFirst);
// As Access reads it: also 1,234, but no △1,234 or 1,234円.
std::optional<double> readAccessNumber(const QString& text);
QDateTime calendarDate(AccessDate date);
AccessDate accessDate(const QDateTime& date);
AccessDate accessDate(QDate day, QTime time = QTime(0, 0));
QString dateText(AccessDate date);  // 2026/01/05 9:05:00, without a part that says nothing

// Below 0, 0 or above 0. Texts are equal whatever their letter case and width, in hiragana and
// katakana alike. Throws when the types have no order between them.
int compareValues(const AccessValue& a, const AccessValue& b);
int compareTexts(QStringView a, QStringView b);

}  // namespace designer
