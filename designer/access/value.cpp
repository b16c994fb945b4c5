/*
 * Carries values between SQLite and the functions of Access, and converts and compares them by the
 * rules of Access. valueOf() takes a stored value in and give() hands a result back; in between
 * numberOf, wholeOf, dateOf and textOf turn one type into another. Dates are kept as seconds from
 * 1899-12-30 and stored as blobs of eight bytes, so that they stay apart from numbers and texts.
 * What cannot be converted or is out of range throws AccessError.
 */
#include "designer/access/value.h"

#include <sqlite3.h>

#include <QRegularExpression>
#include <QTimeZone>
#include <algorithm>
#include <cmath>
#include <limits>

#include "designer/access/stored_date.h"
#include "designer/databases/value.h"
#include "designer/document/text_bytes.h"
#include "engine/form/era.h"
#include "platform/codepage.h"

namespace designer {
namespace {

const QString kMismatch = QStringLiteral("データ型が一致しません。");

// Day 0 of the count: earlier dates have negative seconds, and a time without a day is kept on
// this one.
const QDate kFirstDay(1899, 12, 30);

// Brings width, case and kind of kana to one form for comparing. The length may change, so places
// in the result are not places in the text.
QString folded(QStringView text) {
    QString result = text.toString().normalized(QString::NormalizationForm_KC).toCaseFolded();
    for (QChar& character : result) {
        constexpr char16_t kFirst = u'ぁ', kLast = u'ゖ', kToKatakana = u'ァ' - u'ぁ';
        if (character >= kFirst && character <= kLast)
            character = QChar(static_cast<char16_t>(character.unicode() + kToKatakana));
    }
    return result;
}

// Kanji have their order in code page 932; what it lacks comes last.
int jisPlace(QChar character) {
    if (character.unicode() < 0x80) return character.unicode();
    const int code = platform::code932FromChar(character.unicode());
    // ASCII comes first, then the codes of the page, and from 0x10000 on what has none, above any
    // code of two bytes.
    return code != 0 ? code : 0x10000 + character.unicode();
}

bool isNumberValue(const AccessValue& value) {
    return std::holds_alternative<std::int64_t>(value) || std::holds_alternative<double>(value);
}

// 2018 for 令和, 令 and R, whose first year is 2019.
std::optional<int> yearBeforeEra(QStringView name) {
    for (const ox::Era& era : ox::kEras)
        if (name == fromBytes(era.name) || name == fromBytes(era.shortName) ||
            name.compare(fromBytes(era.letter), Qt::CaseInsensitive) == 0)
            return static_cast<int>(era.start / 10000 - 1);
    // A start such as 20190501 divided by 10000 is 2019, less one 2018, so that year 8 comes to
    // 2026.
    return std::nullopt;
}

}  // namespace

AccessValue valueOf(sqlite3_value* stored) {
    switch (sqlite3_value_type(stored)) {
        case SQLITE_INTEGER:
            return std::int64_t{sqlite3_value_int64(stored)};
        case SQLITE_FLOAT:
            return sqlite3_value_double(stored);
        case SQLITE_TEXT: {
            // Asked for before the number of bytes, which then counts the text as UTF-8.
            const auto* const text = reinterpret_cast<const char*>(sqlite3_value_text(stored));
            return QString::fromUtf8(text, sqlite3_value_bytes(stored));
        }
        case SQLITE_BLOB:
            // The length alone tells a date; a blob of another size has no type in Access and is
            // refused.
            if (sqlite3_value_bytes(stored) == int{sizeof(StoredDate)})
                return AccessDate{
                    dateSeconds(static_cast<const std::uint8_t*>(sqlite3_value_blob(stored)))};
            throw AccessError(kMismatch);
        default:
            return {};
    }
}

void give(sqlite3_context* call, const AccessValue& value) {
    if (const auto* whole = std::get_if<std::int64_t>(&value)) {
        sqlite3_result_int64(call, *whole);
    } else if (const auto* number = std::get_if<double>(&value)) {
        // SQLite would take an infinite number and turn NaN into NULL, so an overflow is reported
        // here.
        if (!std::isfinite(*number)) throw AccessError(QStringLiteral("オーバーフローしました。"));
        sqlite3_result_double(call, *number);
    } else if (const auto* text = std::get_if<QString>(&value)) {
        const QByteArray bytes = text->toUtf8();
        // SQLite has to make its own copy, as the bytes are gone when this block ends.
        sqlite3_result_text(call, bytes.constData(), static_cast<int>(bytes.size()),
                            SQLITE_TRANSIENT);
    } else if (const auto* date = std::get_if<AccessDate>(&value)) {
        const StoredDate stored = storedDate(date->seconds);
        sqlite3_result_blob(call, stored.data(), int{sizeof stored}, SQLITE_TRANSIENT);
    } else {
        sqlite3_result_null(call);
    }
}

std::optional<double> readAccessNumber(const QString& text) {
    QString digits = text.trimmed();
    // Commas are dropped only where they part groups of three: 1,234.5 is read as 1234.5, while
    // 12,34 keeps its comma and is then no number.
    static const QRegularExpression kGroups(QStringLiteral("^[-+]?\\d{1,3}(,\\d{3})+(\\.\\d*)?$"));
    if (kGroups.match(digits).hasMatch()) digits.remove(u',');
    bool isNumber = false;
    const double number = digits.toDouble(&isNumber);
    return isNumber && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

// A date counts as its days, and a text if it reads as a number. Null falls through to the error,
// so callers must deal with it before.
double numberOf(const AccessValue& value) {
    if (const auto* whole = std::get_if<std::int64_t>(&value)) return static_cast<double>(*whole);
    if (const auto* number = std::get_if<double>(&value)) return *number;
    if (const auto* date = std::get_if<AccessDate>(&value)) return daysOfSeconds(date->seconds);
    if (const auto* text = std::get_if<QString>(&value))
        if (const auto number = readAccessNumber(*text)) return *number;
    throw AccessError(kMismatch);
}

std::int64_t wholeOf(const AccessValue& value) {
    if (const auto* whole = std::get_if<std::int64_t>(&value)) return *whole;
    // With the usual rounding mode halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4.
    const double number = std::nearbyint(numberOf(value));
    // The limit lies a little below the largest 64-bit number, so the conversion that follows
    // cannot overflow.
    if (std::abs(number) > 9e18) throw AccessError(QStringLiteral("オーバーフローしました。"));
    return static_cast<std::int64_t>(number);
}

AccessValue numberValue(double value) {
    constexpr double kExact = 9007199254740992;  // beyond it not every whole number has a double
    if (value == std::trunc(value) && std::abs(value) < kExact)
        return static_cast<std::int64_t>(value);
    return value;
}

// 2026年1月5日 9時5分 and 令和8年1月5日 as 2026/1/5 9:5:0; other texts stay.
QString withSigns(const QString& text) {
    // The second separator must be the same as the first, and 年 has to be followed by 月.
    static const QRegularExpression kDay(
        QStringLiteral("^(\\D*)(\\d+|元)(?:年|([./-]))(\\d+)(?:月|\\3)(\\d+)日?"));
    static const QRegularExpression kTime(QStringLiteral("(\\d+)時(?:(\\d+)分)?(?:(\\d+)秒)?$"));
    QString result = text.trimmed().normalized(QString::NormalizationForm_KC);
    if (const QRegularExpressionMatch day = kDay.match(result); day.hasMatch()) {
        const auto before = yearBeforeEra(day.captured(1));
        const bool isFirst = day.captured(2) == QStringLiteral("元");
        // A date with signs and no era, such as 1/5/26, is left as it is, because readDate() still
        // has to choose the order of its parts. 元 counts only behind an era, where it means year
        // 1: 令和元年 is 2018 + 1.
        if (before || (day.capturedLength(1) == 0 && !isFirst && day.capturedLength(3) == 0)) {
            const int year = before.value_or(0) + (isFirst ? 1 : day.captured(2).toInt());
            // The blank at the end parts the day from a time that follows without one; if none
            // follows, it is trimmed at the end.
            result.replace(0, day.capturedLength(),
                           QStringLiteral("%1/%2/%3 ")
                               .arg(QString::number(year), day.captured(4), day.captured(5)));
        }
    }
    // Parts that are not there read as 0, so 9時 becomes 9:0:0.
    if (const QRegularExpressionMatch time = kTime.match(result); time.hasMatch())
        result.replace(time.capturedStart(), time.capturedLength(),
                       QStringLiteral("%1:%2:%3")
                           .arg(time.captured(1))
                           .arg(time.captured(2).toInt())
                           .arg(time.captured(3).toInt()));
    return result.trimmed();
}

std::optional<AccessDate> readDate(const QString& text, DateOrder order) {
    // Day and time may each be missing, but not both: an empty text fits the pattern too and is
    // refused below.
    static const QRegularExpression kForm(
        QStringLiteral(
            "^(?:(\\d+)([/-])(\\d+)\\2(\\d+))?(?: *T?(\\d+):(\\d+)(?::(\\d+))? *([AP]M)?)?$"),
        QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch parts = kForm.match(withSigns(text));
    if (!parts.hasMatch() || parts.capturedLength(0) == 0) return std::nullopt;
    QDate day = kFirstDay;
    if (parts.hasCaptured(1)) {
        const int first = parts.captured(1).toInt(), second = parts.captured(3).toInt(),
                  third = parts.captured(4).toInt();
        const auto fullYear = [](int year) {  // two digits are of 1930 to 2029
            return year >= 100 ? year : year < 30 ? 2000 + year : 1900 + year;
        };
        // The year is last if it has more than two digits, or if the month is to come first and
        // the first number is short. In that order 1/5/26 is 5 January 2026.
        const bool yearLast = parts.capturedLength(4) > 2 ||
                              (order == DateOrder::kMonthFirst && parts.capturedLength(1) <= 2);
        if (yearLast) day = QDate(fullYear(third), first, second);
        // If the month cannot be right, the year is tried in front: with the month first, 13/1/5
        // has no month 13 and becomes 5 January 2013.
        if (!yearLast || !day.isValid()) day = QDate(fullYear(first), second, third);
    }
    int hour = parts.captured(5).toInt();
    const QString half = parts.captured(8).toUpper();
    if (!half.isEmpty() && (hour < 1 || hour > 12)) return std::nullopt;
    // 12 AM is hour 0 and 12 PM hour 12; 3 PM becomes 15.
    if (!half.isEmpty()) hour = hour % 12 + (half == QLatin1String("PM") ? 12 : 0);
    const QTime time(hour, parts.captured(6).toInt(), parts.captured(7).toInt());
    if (!day.isValid() || !time.isValid()) return std::nullopt;
    return AccessDate{kFirstDay.daysTo(day) * 86400 + time.msecsSinceStartOfDay() / 1000};
}

AccessDate dateOf(const AccessValue& value) {
    if (const auto* date = std::get_if<AccessDate>(&value)) return *date;
    // A text is tried as a date first and then as a number of days; if it is neither, numberOf()
    // throws.
    if (const auto* text = std::get_if<QString>(&value))
        if (const auto date = readDate(*text)) return *date;
    const double days = numberOf(value);
    if (days < -657434 || days >= 2958466)  // the years 100 to 9999
        throw AccessError(QStringLiteral("オーバーフローしました。"));
    // The fraction counts forward from the day before zero as well: -1.25 is -86400 + 21600
    // seconds, 6:00 on 1899-12-29.
    return {secondsOfDays(days)};
}

QDateTime calendarDate(AccessDate date) {
    static const QTimeZone kUtc = QTimeZone::utc();  // has no hours that are left out
    return QDateTime(kFirstDay, QTime(0, 0), kUtc).addSecs(date.seconds);
}

AccessDate accessDate(QDate day, QTime time) {
    if (!day.isValid() || !time.isValid() || day.year() < 100 || day.year() > 9999)
        throw AccessError(QStringLiteral("オーバーフローしました。"));
    // Parts of a second are cut off, not rounded.
    return {kFirstDay.daysTo(day) * 86400 + time.msecsSinceStartOfDay() / 1000};
}
AccessDate accessDate(const QDateTime& date) {
    return accessDate(date.date(), date.time());
}

QString dateText(AccessDate date) {
    const QDateTime moment = calendarDate(date);
    const QString time = moment.toString(QStringLiteral("H:mm:ss"));
    // A value on day 0 is shown as a time only, one at midnight as a day only; 0 itself is
    // 0:00:00.
    if (moment.date() == kFirstDay) return time;
    const QString day = moment.toString(QStringLiteral("yyyy/MM/dd"));
    return moment.time() == QTime(0, 0) ? day : day + u' ' + time;
}

// Null falls through to an empty text.
QString textOf(const AccessValue& value) {
    if (const auto* whole = std::get_if<std::int64_t>(&value)) return QString::number(*whole);
    if (const auto* number = std::get_if<double>(&value)) return generalNumber(*number);
    if (const auto* text = std::get_if<QString>(&value)) return *text;
    if (const auto* date = std::get_if<AccessDate>(&value)) return dateText(*date);
    return {};
}

int compareTexts(QStringView a, QStringView b) {
    const auto isPlain = [](QChar character) { return character.unicode() < 0x80; };
    if (a == b) return 0;
    // Two texts of ASCII need no folding and no code page, so they are compared directly.
    if (std::all_of(a.begin(), a.end(), isPlain) && std::all_of(b.begin(), b.end(), isPlain))
        return a.compare(b, Qt::CaseInsensitive);
    const QString first = folded(a), second = folded(b);
    const auto [x, y] = std::mismatch(first.begin(), first.end(), second.begin(), second.end());
    // One text is used up: the shorter comes first, カ before カカ with 0 - 1 = -1. If both are used
    // up they count as equal, as ｶ and か do.
    if (x == first.end() || y == second.end()) return (x != first.end()) - (y != second.end());
    const int codes = jisPlace(*x) - jisPlace(*y);
    // If the page does not tell two different characters apart, their Unicode numbers decide, so
    // that they do not count as equal.
    return codes != 0 ? codes : x->unicode() - y->unicode();
}

// Two texts compare as texts. A date makes the other side a date too, unless that is a number;
// then both are compared as days. Everything else is compared as numbers, so null throws.
int compareValues(const AccessValue& a, const AccessValue& b) {
    const auto* const first = std::get_if<QString>(&a);
    const auto* const second = std::get_if<QString>(&b);
    if (first && second) return compareTexts(*first, *second);
    const auto order = [](auto x, auto y) { return x < y ? -1 : x > y ? 1 : 0; };
    const bool dates =
        std::holds_alternative<AccessDate>(a) || std::holds_alternative<AccessDate>(b);
    if (dates && !isNumberValue(a) && !isNumberValue(b))
        return order(dateOf(a).seconds, dateOf(b).seconds);
    return order(numberOf(a), numberOf(b));
}

}  // namespace designer
