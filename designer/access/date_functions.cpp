/*
 * Implements the date and time functions of Access and hands them out as one table. Most take
 * their arguments through dateOf() and calendarDate() to Qt's calendar types, and give back a
 * number, a text or an AccessDate, which counts seconds. Arguments out of range end in refuse(),
 * and the code after such a call relies on it not returning.
 */
#include <QStringList>
#include <cmath>

#include "designer/access/format.h"
#include "designer/access/function_groups.h"

namespace designer {
namespace {

template <class Part>
AccessValue partOf(const AccessValue& date, Part part) {
    return std::int64_t{part(calendarDate(dateOf(date)))};
}
AccessValue weekday(Arguments a) {
    return std::int64_t{weekdayOf(calendarDate(dateOf(a[0])).date(), firstDayAt(a, 1))};
}

// Limits a number in both directions, so that the products and sums made of it cannot overflow.
std::int64_t numberWithin(const AccessValue& value, std::int64_t most) {
    const std::int64_t number = wholeOf(value);
    if (number > most || number < -most) refuse(QStringLiteral("オーバーフローしました。"));
    return number;
}

// Months and days beyond theirs go on in the next year and month.
AccessValue dateSerial(Arguments a) {
    auto year = numberWithin(a[0], 9999);
    // Years of two digits: 29 means 2029 and 30 means 1930.
    if (year >= 0 && year < 100) year += year < 30 ? 2000 : 1900;
    // Counts months from January of year 0, so extra months carry into the year: year 2024 and
    // month 14 give 24301, which is 2025 * 12 + 1, February 2025.
    const auto months = year * 12 + numberWithin(a[1], 200000) - 1;
    // Keeps the years from 100 to 9999, and the division and remainder below from going negative.
    if (months < 1200 || months >= 120000) refuse();
    const QDate first(static_cast<int>(months / 12), static_cast<int>(months % 12) + 1, 1);
    // Counting from the first of the month lets day 0 be the last day of the month before: 2024,
    // 3, 0 is 29 February 2024.
    return accessDate(first.addDays(numberWithin(a[2], 4000000) - 1));
}
AccessValue timeSerial(Arguments a) {
    constexpr std::int64_t kMost = 32767;
    // The parts are simply added up, so they may be negative or too large: 6 hours and -15 minutes
    // are 20700 seconds, 5:45.
    return AccessDate{numberWithin(a[0], kMost) * 3600 + numberWithin(a[1], kMost) * 60 +
                      numberWithin(a[2], kMost)};
}
AccessValue dayOnly(Arguments a) {
    return accessDate(calendarDate(dateOf(a[0])).date());
}
AccessValue timeOnly(Arguments a) {
    return AccessDate{calendarDate(dateOf(a[0])).time().msecsSinceStartOfDay() / 1000};
}

// The order must be that of kNames in intervalOf(), which casts the index of the name found to
// this type.
enum class Interval {
    kYear,
    kQuarter,
    kMonth,
    kDayOfYear,
    kDay,
    kWeekday,
    kWeek,
    kHour,
    kMinute,
    kSecond
};
Interval intervalOf(const AccessValue& value) {
    static const QStringList kNames{"yyyy", "q", "m", "y", "d", "w", "ww", "h", "n", "s"};
    const auto found = kNames.indexOf(textOf(value).toLower());
    if (found < 0) refuse();
    return static_cast<Interval>(found);
}
AccessValue dateAdd(Arguments a) {
    const double number = numberOf(a[1]);
    // Must come before the cast, which is undefined for a double beyond the range of the integer.
    // Within the limit even count * 3600 fits.
    if (std::abs(number) > 400'000'000'000) refuse();
    // Drops the fraction, so 1.9 adds 1 and -1.9 takes away 1.
    const auto count = static_cast<std::int64_t>(number);
    const QDateTime date = calendarDate(dateOf(a[2]));
    const auto months = [&](std::int64_t number) {
        if (std::abs(number) > 120000) refuse();
        // Qt moves a day that the month lacks to its last one: 31 January plus one month is 28 or
        // 29 February.
        return accessDate(date.addMonths(static_cast<int>(number)));
    };
    switch (intervalOf(a[0])) {
        case Interval::kYear:
            return months(count * 12);
        case Interval::kQuarter:
            return months(count * 3);
        case Interval::kMonth:
            return months(count);
        case Interval::kWeek:
            return accessDate(date.addDays(count * 7));
        case Interval::kHour:
            return accessDate(date.addSecs(count * 3600));
        case Interval::kMinute:
            return accessDate(date.addSecs(count * 60));
        case Interval::kSecond:
            return accessDate(date.addSecs(count));
        // "y", "d" and "w" all add single days.
        default:
            return accessDate(date.addDays(count));
    }
}
// How many borders of the interval lie between two dates.
AccessValue dateDifference(Arguments a) {
    const AccessDate from = dateOf(a[1]), to = dateOf(a[2]);
    const QDate first = calendarDate(from).date(), last = calendarDate(to).date();
    const std::int64_t days = first.daysTo(last);
    // Days play no part: from 31 December 2023 to 1 January 2024 is 12 + 1 - 12 = 1 month, and
    // also one year and one quarter.
    const std::int64_t months = (last.year() - first.year()) * 12 + last.month() - first.month();
    const auto borders = [&](std::int64_t seconds) {
        const auto count = [&](std::int64_t place) {
            // Rounds down also below zero, where plain division would round up: for hours, -1
            // gives (-1 - 3599) / 3600 = -1, not 0. So from 1:59 to 2:01 is one hour, on either
            // side of day zero.
            return (place - (place % seconds + seconds) % seconds) / seconds;
        };
        return count(to.seconds) - count(from.seconds);
    };
    switch (intervalOf(a[0])) {
        case Interval::kYear:
            return std::int64_t{last.year() - first.year()};
        case Interval::kQuarter:
            return std::int64_t{(last.year() - first.year()) * 4 + (last.month() - 1) / 3 -
                                (first.month() - 1) / 3};
        case Interval::kMonth:
            return months;
        case Interval::kWeekday:
            // Full spans of seven days, wherever weeks begin: 13 days give 1.
            return days / 7;
        case Interval::kWeek: {
            const int begin = firstDayAt(a, 3);
            // Moves both dates back to the start of their weeks, which lie a multiple of 7 days
            // apart. From Saturday to the next day, with weeks that begin on Sunday, it is (1 + 7
            // - 1) / 7 = 1.
            return (days + weekdayOf(first, begin) - weekdayOf(last, begin)) / 7;
        }
        case Interval::kHour:
            return borders(3600);
        case Interval::kMinute:
            return borders(60);
        case Interval::kSecond:
            return to.seconds - from.seconds;
        default:
            return days;
    }
}
AccessValue datePart(Arguments a) {
    const QDateTime date = calendarDate(dateOf(a[1]));
    const int firstDay = firstDayAt(a, 2);
    switch (intervalOf(a[0])) {
        case Interval::kYear:
            return std::int64_t{date.date().year()};
        case Interval::kQuarter:
            // Months 1 to 3 give 1, and month 4 gives 6 / 3 = 2.
            return std::int64_t{(date.date().month() + 2) / 3};
        case Interval::kMonth:
            return std::int64_t{date.date().month()};
        case Interval::kDayOfYear:
            return std::int64_t{date.date().dayOfYear()};
        case Interval::kDay:
            return std::int64_t{date.date().day()};
        case Interval::kWeekday:
            return std::int64_t{weekdayOf(date.date(), firstDay)};
        case Interval::kWeek:
            return std::int64_t{
                weekOfYear(date.date(), firstDay, static_cast<int>(wholeAt(a, 3, 1)))};
        case Interval::kHour:
            return std::int64_t{date.time().hour()};
        case Interval::kMinute:
            return std::int64_t{date.time().minute()};
        default:
            return std::int64_t{date.time().second()};
    }
}
AccessValue monthName(Arguments a) {
    const auto month = wholeOf(a[0]);
    if (month < 1 || month > 12) refuse();
    return QString::number(month) + u'月';
}
AccessValue weekdayName(Arguments a) {
    const auto day = wholeOf(a[0]);
    if (day < 1 || day > 7) refuse();
    // The text begins with Sunday at index 0. If weeks begin on Monday, 2, then day 7 is (7 + 2 -
    // 2) % 7 = 0, Sunday again.
    const QString name(QStringLiteral("日月火水木金土")[(day + firstDayAt(a, 2) - 2) % 7]);
    return wholeAt(a, 1, 0) != 0 ? name : name + QStringLiteral("曜日");
}

// The two numbers are the fewest and the most arguments. The functions read a[i] directly only
// below the fewest, and later ones through firstDayAt() or wholeAt(), so the numbers must change
// along with the code.
constexpr AccessFunction kFunctions[] = {
    {"DATE", 0, 0, [](Arguments) { return AccessValue(accessDate(QDate::currentDate())); }, false,
     true},
    {"TIME", 0, 0,
     [](Arguments) {
         return AccessValue(AccessDate{QTime::currentTime().msecsSinceStartOfDay() / 1000});
     },
     false, true},
    {"NOW", 0, 0, [](Arguments) { return AccessValue(accessDate(QDateTime::currentDateTime())); },
     false, true},
    {"YEAR", 1, 1,
     [](Arguments a) { return partOf(a[0], [](const QDateTime& d) { return d.date().year(); }); }},
    {"MONTH", 1, 1,
     [](Arguments a) { return partOf(a[0], [](const QDateTime& d) { return d.date().month(); }); }},
    {"DAY", 1, 1,
     [](Arguments a) { return partOf(a[0], [](const QDateTime& d) { return d.date().day(); }); }},
    {"HOUR", 1, 1,
     [](Arguments a) { return partOf(a[0], [](const QDateTime& d) { return d.time().hour(); }); }},
    {"MINUTE", 1, 1,
     [](Arguments a) {
         return partOf(a[0], [](const QDateTime& d) { return d.time().minute(); });
     }},
    {"SECOND", 1, 1,
     [](Arguments a) {
         return partOf(a[0], [](const QDateTime& d) { return d.time().second(); });
     }},
    {"WEEKDAY", 1, 2, weekday},
    {"WEEKDAYNAME", 1, 3, weekdayName},
    {"MONTHNAME", 1, 2, monthName},
    {"DATEADD", 3, 3, dateAdd},
    {"DATEDIFF", 3, 5, dateDifference},
    {"DATEPART", 2, 4, datePart},
    {"DATESERIAL", 3, 3, dateSerial},
    {"TIMESERIAL", 3, 3, timeSerial},
    {"DATEVALUE", 1, 1, dayOnly},
    {"TIMEVALUE", 1, 1, timeOnly},
};

}  // namespace

std::span<const AccessFunction> accessDateFunctions() {
    // The span points into a static array and so stays valid as long as the program runs.
    return kFunctions;
}

}  // namespace designer
