/*
 * Gives SQLite the operators, functions, aggregates and text order of Access. The table kFunctions
 * ties names to code, and addAccessFunctions registers its rows under "access_" and the lower-case
 * name, with the row as user data. On a call, run reads the SQLite values as AccessValue, settles
 * nulls and hands the rest to the row's function; refuse throws, and guarded turns the exception
 * into an SQL error. Aggregates collect their records through take and answer in endGroup, sharing
 * one Group on the heap in between. Code that writes SQL finds a row by findAccessFunction and
 * spells it by sqliteName.
 */
#include "designer/reports/access_functions.h"

#include <sqlite3.h>

#include <QRegularExpression>
#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "designer/document/text_bytes.h"
#include "designer/reports/access_format.h"

namespace designer {
namespace {

using Arguments = std::span<const AccessValue>;

const QString kBadArgument = QStringLiteral("プロシージャの呼び出し、または引数が不正です。");

[[noreturn]] void refuse(const QString& reason = kBadArgument) {
    throw AccessError(reason);
}

// An argument that may be left out.
std::int64_t wholeAt(Arguments all, std::size_t place, std::int64_t otherwise) {
    return place < all.size() ? wholeOf(all[place]) : otherwise;
}
AccessValue truth(bool value) {
    // True is -1, as in Access. CBOOL, ISNUMERIC and ISDATE answer this way, while between and
    // like give 1.
    return std::int64_t{value ? -1 : 0};
}

// ---- Operators

AccessValue add(Arguments a) {
    const auto* const first = std::get_if<QString>(&a[0]);
    const auto* const second = std::get_if<QString>(&a[1]);
    if (first && second) return *first + *second;
    const double sum = numberOf(a[0]) + numberOf(a[1]);
    // Two texts were joined above; with anything else both sides count as numbers. One date among
    // them makes the sum a date again, so a date plus 1 is the next day.
    const bool date =
        std::holds_alternative<AccessDate>(a[0]) || std::holds_alternative<AccessDate>(a[1]);
    return date ? AccessValue(dateOf(sum)) : numberValue(sum);
}
AccessValue subtract(Arguments a) {
    // Two dates give the days between them as a number: 129600 seconds are 1.5. A single date
    // makes the difference a date.
    const auto* const first = std::get_if<AccessDate>(&a[0]);
    const auto* const second = std::get_if<AccessDate>(&a[1]);
    if (first && second)
        return numberValue(static_cast<double>(first->seconds - second->seconds) / 86400);
    const double difference = numberOf(a[0]) - numberOf(a[1]);
    return first || second ? AccessValue(dateOf(difference)) : numberValue(difference);
}
double divisor(double number) {
    // Must come before the division: a double would quietly give infinity, and dividing whole
    // numbers by zero is undefined in C++.
    if (number == 0) refuse(QStringLiteral("0 で除算しました。"));
    return number;
}
AccessValue divide(Arguments a) {
    return numberValue(numberOf(a[0]) / divisor(numberOf(a[1])));
}
AccessValue divideWhole(Arguments a) {
    // Called for its check alone. Both sides are made whole before dividing, and the quotient
    // drops its fraction towards zero: -7 and 2 give -3. In modulo the sign follows the first
    // number: -7 and 3 give -1.
    divisor(static_cast<double>(wholeOf(a[1])));
    return wholeOf(a[0]) / wholeOf(a[1]);
}
AccessValue modulo(Arguments a) {
    divisor(static_cast<double>(wholeOf(a[1])));
    return wholeOf(a[0]) % wholeOf(a[1]);
}
AccessValue power(Arguments a) {
    const double result = std::pow(numberOf(a[0]), numberOf(a[1]));
    // pow gives no number for a negative base with a fraction as exponent, such as -8 to the power
    // of 0.5.
    if (std::isnan(result)) refuse();
    return numberValue(result);
}
AccessValue join(Arguments a) {
    // Null comes out only when both sides are null. The row of "&" takes nulls itself for this, or
    // run would answer null for a single one.
    if (isNull(a[0]) && isNull(a[1])) return {};
    return textOf(a[0]) + textOf(a[1]);
}
AccessValue compare(Arguments a) {
    // Gives an order and not a truth: below, at or above zero, as between reads it. A comparison
    // in SQL has to set it against 0.
    return std::int64_t{compareValues(a[0], a[1])};
}
// Its limits may stand in either order.
AccessValue between(Arguments a) {
    const int first = compareValues(a[0], a[1]);
    const int last = compareValues(a[0], a[2]);
    return std::int64_t{(first >= 0 && last <= 0) || (first <= 0 && last >= 0)};
}

// "*", "?", "#" and "[a-c]". A pattern without them may say "%" and "_" instead.
AccessValue like(Arguments a) {
    const QString pattern = textOf(a[1]);
    static const QRegularExpression kOwnSigns(QStringLiteral("[*?#]"));
    // One of these signs anywhere turns "%" and "_" into plain ones: "5%*" finds texts that begin
    // with "5%". A bracket does not decide, as it works in both kinds of pattern.
    const bool own = pattern.contains(kOwnSigns);
    QString form = QStringLiteral("^");
    for (qsizetype at = 0; at < pattern.size(); ++at) {
        const QChar sign = pattern[at];
        // Stays -1 for other signs and for a bracket that is never closed, which then reaches the
        // last branch and stands for itself.
        const qsizetype end = sign == u'[' ? pattern.indexOf(u']', at + 1) : -1;
        if (end > at) {
            QString set = pattern.mid(at + 1, end - at - 1);
            // "[!a-c]" takes any sign but these. A "!" alone in its brackets is the sign itself,
            // and "^" excludes only in patterns without "*", "?" and "#".
            const bool excludes = set.size() > 1 && (set[0] == u'!' || (!own && set[0] == u'^'));
            if (excludes) set.remove(0, 1);
            // Signs with a meaning inside a set of a regular expression get a backslash. The
            // hyphen is left as it is, so that "a-c" remains a range.
            set.replace(QRegularExpression(QStringLiteral("([\\\\\\[\\]^&~])")),
                        QStringLiteral("\\\\1"));
            form += excludes ? QStringLiteral("[^") + set + u']' : u'[' + set + u']';
            at = end;
        } else if (sign == (own ? u'*' : u'%')) {
            form += QLatin1String(".*");
        } else if (sign == (own ? u'?' : u'_')) {
            form += u'.';
        } else if (own && sign == u'#') {
            form += QLatin1String("[0-9]");
        } else {
            form += QRegularExpression::escape(QString(sign));
        }
    }
    // "\z" is the very end, where "$" would also match before a last line break. The options
    // ignore case and let "*" run over line breaks. A range written backwards, as in "[c-a]",
    // makes the expression invalid and is refused below.
    const QRegularExpression compiled(form + QLatin1String("\\z"),
                                      QRegularExpression::CaseInsensitiveOption |
                                          QRegularExpression::DotMatchesEverythingOption |
                                          QRegularExpression::UseUnicodePropertiesOption);
    if (!compiled.isValid())
        refuse(QStringLiteral("Like の文字列 \"%1\" は使えません。").arg(pattern));
    return std::int64_t{compiled.match(textOf(a[0])).hasMatch()};
}

// ---- Numbers

AccessValue rounded(Arguments a) {
    const auto decimals = wholeAt(a, 1, 0);
    if (decimals < 0 || decimals > 22) refuse();
    const double scale = std::pow(10.0, static_cast<double>(decimals));
    const double scaled = numberOf(a[0]) * scale;
    // 2.675 is a little less than that as a double; what is seen counts.
    const double seen = QString::number(scaled, 'g', 15).toDouble();
    // In the default rounding mode halves go to the even neighbour: 2.675 with two decimals
    // becomes 267.5, then 268 and 2.68, while 2.665 becomes 266.5, then 266 and 2.66.
    return numberValue(std::nearbyint(seen) / scale);
}
AccessValue currency(Arguments a) {
    return numberValue(std::nearbyint(numberOf(a[0]) * 10000) / 10000);
}
AccessValue numberAtStart(Arguments a) {
    static const QRegularExpression kNumber(
        QStringLiteral("^[+-]?(\\d+\\.?\\d*|\\.\\d+)(E[+-]?\\d+)?"),
        QRegularExpression::CaseInsensitiveOption);
    // Blanks go first, so "12 34 kg" gives 1234. Without a number at the start the match is empty
    // and reads as 0, not as an error.
    const QString text = textOf(a[0]).remove(u' ').remove(u'\t').remove(u'\n');
    return numberValue(kNumber.match(text).captured().toDouble());
}
template <int digits>
AccessValue wholeWithin(Arguments a) {
    const std::int64_t number = wholeOf(a[0]);
    // Here digits counts bits: 16 gives a limit of 32768 and the range from -32768 to 32767. With
    // 8 there is no sign, and the range is 0 to 255.
    const std::int64_t limit = std::int64_t{1} << (digits - 1);
    const bool fits =
        digits == 8 ? number >= 0 && number < 256 : number >= -limit && number < limit;
    if (!fits) refuse(QStringLiteral("オーバーフローしました。"));
    return number;
}
template <double (*function)(double)>
AccessValue computed(Arguments a) {
    // Makes a plain function of one number fit the table. Checking the result and not the argument
    // covers the root of -1, the logarithm of 0 and an exponential that grows too large alike.
    const double result = function(numberOf(a[0]));
    if (!std::isfinite(result)) refuse();
    return numberValue(result);
}
double sign(double number) {
    return number > 0 ? 1 : number < 0 ? -1 : 0;
}
double same(double number) {
    return number;
}
double single(double number) {
    // The float rounds the number, and seven digits take away its tail: 0.1 comes back as 0.1 and
    // not as 0.100000001490116.
    return QString::number(static_cast<float>(number), 'g', 7).toDouble();
}

// ---- Texts

AccessValue left(Arguments a) {
    // QString::left takes a negative length for the whole text, so it has to be refused first. A
    // length beyond the end does give the whole text.
    if (wholeOf(a[1]) < 0) refuse();
    return textOf(a[0]).left(wholeOf(a[1]));
}
AccessValue right(Arguments a) {
    if (wholeOf(a[1]) < 0) refuse();
    return textOf(a[0]).right(std::min<qsizetype>(wholeOf(a[1]), textOf(a[0]).size()));
}
AccessValue middle(Arguments a) {
    const auto first = wholeOf(a[1]);
    const auto length = wholeAt(a, 2, std::numeric_limits<std::int32_t>::max());
    if (first < 1 || length < 0) refuse();
    return textOf(a[0]).mid(first - 1, length);
}
template <bool begin, bool end>
AccessValue trimmed(Arguments a) {
    const QString text = textOf(a[0]);
    // The wide space of Japanese text counts as blank too; tabs and line breaks do not.
    const auto isBlank = [](QChar character) {
        return character == u' ' || character == u'\u3000';
    };
    qsizetype from = 0, to = text.size();
    while (begin && from < to && isBlank(text[from])) ++from;
    while (end && to > from && isBlank(text[to - 1])) --to;
    return text.mid(from, to - from);
}
Qt::CaseSensitivity caseFor(std::int64_t comparison, Qt::CaseSensitivity usual) {
    // 0 tells upper from lower case, a positive number does not, and a negative one, which callers
    // pass for a left-out argument, takes what is usual for the function.
    return comparison == 0 ? Qt::CaseSensitive : comparison < 0 ? usual : Qt::CaseInsensitive;
}
AccessValue position(Arguments a) {
    // A start stands before the texts and moves them by one place, so hasStart also serves as
    // their index. Searching "abcb" for "b" from 3 finds index 3 and gives 4; nothing found is -1
    // and gives 0.
    const bool hasStart = a.size() > 2;
    const auto start = hasStart ? wholeOf(a[0]) : 1;
    if (start < 1) refuse();
    const auto letters = caseFor(wholeAt(a, 3, -1), Qt::CaseInsensitive);
    return std::int64_t{textOf(a[hasStart]).indexOf(textOf(a[hasStart + 1]), start - 1, letters) +
                        1};
}
AccessValue lastPosition(Arguments a) {
    const QString text = textOf(a[0]), wanted = textOf(a[1]);
    const auto start = wholeAt(a, 2, -1);
    const auto letters = caseFor(wholeAt(a, 3, -1), Qt::CaseInsensitive);
    const QString searched = start < 0 ? text : text.left(start);
    return std::int64_t{searched.lastIndexOf(wanted, -1, letters) + 1};
}
AccessValue replaced(Arguments a) {
    const auto start = wholeAt(a, 3, 1);
    if (start < 1) refuse();
    // What stands before the start is missing from the result too: "abcabc" from 3 with "b"
    // changed to "x" gives "caxc".
    QString text = textOf(a[0]).mid(start - 1);
    const QString wanted = textOf(a[1]), other = textOf(a[2]);
    auto count = wholeAt(a, 4, -1);
    const auto letters = caseFor(wholeAt(a, 5, 0), Qt::CaseSensitive);
    // An empty text is found at any place, so without a count the loop below would not end.
    if (wanted.isEmpty()) return text;
    for (qsizetype at = 0; count != 0 && (at = text.indexOf(wanted, at, letters)) >= 0; --count) {
        text.replace(at, wanted.size(), other);
        // Goes on behind what was put in, so that "a" changed to "aa" is not found again in its
        // own result.
        at += other.size();
    }
    return text;
}

// Letters, digits and signs of one byte and of two, as in ｱﾊﾟｰﾄ 3-A and アパート　３－Ａ.
QString wide(const QString& text) {
    QString result;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const char16_t sign = text[at].unicode();
        // The space needs its own branch, as its wide form lies outside the row of the others. "A"
        // is 0x41 and becomes 0xFF21.
        if (sign == u' ')
            result += u'\u3000';
        else if (sign > u' ' && sign <= u'~')
            result += QChar(static_cast<char16_t>(sign + 0xFEE0));
        else if (sign >= 0xFF61 && sign <= 0xFF9F) {
            const bool marked =
                at + 1 < text.size() && (text[at + 1] == u'ﾞ' || text[at + 1] == u'ﾟ');
            // A letter and its mark may merge: ﾊ and ﾟ become パ. For ｱ and ﾞ no single letter
            // exists, so both has two signs; then the first is converted alone and the mark gets
            // its own turn.
            const QString both =
                marked ? text.mid(at, 2).normalized(QString::NormalizationForm_KC) : QString();
            const bool one = both.size() == 1;
            result += one ? both : text.mid(at, 1).normalized(QString::NormalizationForm_KC);
            at += one;
        } else {
            result += text[at];
        }
    }
    // Normalizing a mark that stands alone gives the combining form, which would cling to the
    // letter before it. The signs that take a place of their own are put instead.
    return result.replace(QChar(0x3099), u'゛').replace(QChar(0x309A), u'゜');
}
QString narrow(const QString& text) {
    // The two-byte form of each one-byte katakana, marks included.
    static const QHash<QChar, QString> kKatakana = [] {
        // Filled by running wide over each one-byte sign, alone and with either mark, so that both
        // directions agree. Pairs that do not merge into one letter are left out, and ガ leads back
        // to ｶﾞ.
        QHash<QChar, QString> known;
        for (char16_t sign = 0xFF61; sign <= 0xFF9F; ++sign)
            for (const char16_t* mark : {u"", u"ﾞ", u"ﾟ"}) {
                const QString narrowText = QChar(sign) + QString::fromUtf16(mark);
                const QString full = wide(narrowText);
                if (full.size() == 1) known.insert(full[0], narrowText);
            }
        return known;
    }();
    QString result;
    for (const QChar sign : text) {
        if (sign == u'\u3000')
            result += u' ';
        else if (sign >= u'！' && sign <= u'～')
            result += QChar(static_cast<char16_t>(sign.unicode() - 0xFEE0));
        else
            result += kKatakana.value(sign, QString(sign));
    }
    return result;
}
QString shifted(QString text, char16_t first, char16_t last, int by) {
    // Hiragana and katakana stand in the same order, so one fixed step moves a whole range. Signs
    // outside the range stay.
    for (QChar& sign : text)
        if (sign >= first && sign <= last) sign = QChar(static_cast<char16_t>(sign.unicode() + by));
    return text;
}
AccessValue converted(Arguments a) {
    // Bits that may be added up. kProper is both case bits together, so the case is told by
    // comparing the masked value, not by testing one bit.
    constexpr int kUpper = 1, kLower = 2, kProper = 3, kWide = 4, kNarrow = 8, kKatakana = 16,
                  kHiragana = 32, kKanaStep = u'ァ' - u'ぁ';
    QString text = textOf(a[0]);
    const auto how = wholeOf(a[1]);
    if (how < 0 || how >= 2 * kHiragana) refuse();
    // Kana change before the width does, so 16 and 8 together turn あ into ア and then into ｱ.
    if (how & kKatakana) text = shifted(text, u'ぁ', u'ゖ', kKanaStep);
    // One-byte katakana lie outside the range from ァ to ヶ and must be widened first. Letters and
    // digits grow wide along with them.
    if (how & kHiragana) text = shifted(wide(text), u'ァ', u'ヶ', -kKanaStep);
    if ((how & kProper) == kUpper) text = text.toUpper();
    if ((how & kProper) == kLower) text = text.toLower();
    if ((how & kProper) == kProper) {
        bool begins = true;
        for (QChar& sign : text) {
            sign = begins ? sign.toUpper() : sign.toLower();
            begins = sign.isSpace();
        }
    }
    if (how & kWide) text = wide(text);
    // Comes last, so with both width bits the text ends narrow.
    if (how & kNarrow) text = narrow(text);
    return text;
}
AccessValue repeated(Arguments a) {
    constexpr std::int64_t kLongest = 1 << 20;
    const auto count = wholeOf(a[0]);
    // The upper limit, 1048576 signs, bounds what a single call can allocate.
    if (count < 0 || count > kLongest) refuse();
    if (a.size() == 1) return QString(count, u' ');
    if (const auto* text = std::get_if<QString>(&a[1]))
        return text->isEmpty() ? QString() : QString(count, (*text)[0]);
    return QString(count, QChar(static_cast<char16_t>(wholeOf(a[1]))));
}
AccessValue characterOf(Arguments a) {
    const auto code = wholeOf(a[0]);
    if (code < 0 || code > 0xFFFF) refuse();
    if (code < 0x80) return QString(QChar(static_cast<char16_t>(code)));
    return fromBytes(
        code < 0x100
            ? QByteArray(1, static_cast<char>(code))
            : QByteArray{}.append(static_cast<char>(code >> 8)).append(static_cast<char>(code)));
}
AccessValue codeOf(Arguments a) {
    const QByteArray bytes = toBytes(textOf(a[0]).left(1));
    if (bytes.isEmpty()) refuse();
    std::int64_t code = 0;
    for (const char byte : bytes) code = code << 8 | static_cast<unsigned char>(byte);
    // Two bytes make a signed number of 16 bits: 0x83 and 0x41 give 33601 - 65536 = -31935.
    return bytes.size() > 1 ? static_cast<std::int16_t>(code) : code;
}

// ---- Dates

template <class Part>
AccessValue partOf(const AccessValue& date, Part part) {
    return std::int64_t{part(calendarDate(dateOf(date)))};
}
AccessValue weekday(Arguments a) {
    const auto first = wholeAt(a, 1, 1);
    return std::int64_t{weekdayOf(calendarDate(dateOf(a[0])).date(), static_cast<int>(first))};
}

// Months and days beyond theirs go on in the next year and month.
AccessValue dateSerial(Arguments a) {
    auto year = wholeOf(a[0]);
    // Years of two digits reach from 1930 to 2029: 29 is 2029 and 30 is 1930.
    if (year >= 0 && year < 100) year += year < 30 ? 2000 : 1900;
    // Months counted from the year 0 carry over by themselves: 2024 and month 14 give 24301, which
    // is 2025 with remainder 1, February. Day 0 then steps back to 31 January.
    const auto months = year * 12 + wholeOf(a[1]) - 1;
    // Keeps the first of the month within the years 100 to 9999, and the division below free of
    // negative remainders.
    if (months < 1200 || months >= 120000) refuse();
    const QDate first(static_cast<int>(months / 12), static_cast<int>(months % 12) + 1, 1);
    return accessDate(first.addDays(wholeOf(a[2]) - 1).startOfDay(Qt::UTC));
}
AccessValue timeSerial(Arguments a) {
    // Minutes and seconds beyond 59 carry without further work: 1 hour and 90 minutes are 9000
    // seconds, half past two.
    return AccessDate{wholeOf(a[0]) * 3600 + wholeOf(a[1]) * 60 + wholeOf(a[2])};
}
AccessValue dayOnly(Arguments a) {
    // Midnight is taken in UTC, where no change of the clock can move the start of a day.
    return accessDate(calendarDate(dateOf(a[0])).date().startOfDay(Qt::UTC));
}
AccessValue timeOnly(Arguments a) {
    return AccessDate{calendarDate(dateOf(a[0])).time().msecsSinceStartOfDay() / 1000};
}

// The order must stay that of kNames in intervalOf, whose index is cast to this type.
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
    // Drops a fraction: 1.9 adds 1, and -1.9 takes 1 away.
    const auto count = static_cast<std::int64_t>(numberOf(a[1]));
    const QDateTime date = calendarDate(dateOf(a[2]));
    // With this limit count times 3600 still fits 64 bits.
    if (std::abs(count) > 400'000'000'000) refuse();
    const auto months = [&](std::int64_t number) {
        // Keeps the cast to int from losing digits. A day that the new month lacks becomes its
        // last one: 31 January and one month give the end of February.
        if (std::abs(number) > 120000) refuse();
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
        default:
            return accessDate(date.addDays(count));
    }
}
// How many borders of the interval lie between two dates.
AccessValue dateDifference(Arguments a) {
    const AccessDate from = dateOf(a[1]), to = dateOf(a[2]);
    const QDate first = calendarDate(from).date(), last = calendarDate(to).date();
    // Times play no part, so a minute before midnight to a minute after it is one day.
    const std::int64_t days = first.daysTo(last);
    const std::int64_t months = (last.year() - first.year()) * 12 + last.month() - first.month();
    const auto borders = [&](std::int64_t seconds) {
        const auto count = [&](std::int64_t place) {
            // Rounds down below zero too, where % alone leaves a negative remainder: -30 seconds
            // with 60 go to -60 and count as -1, not 0.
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
            // Full spans of seven days, whatever day they begin on: 13 days give 1.
            return days / 7;
        case Interval::kWeek: {
            const int begin = static_cast<int>(wholeAt(a, 3, 1));
            // Moving both dates to the start of their weeks leaves a multiple of 7. From Saturday
            // to the next day, with weeks that begin on Sunday, it is (1 + 7 - 1) / 7 = 1.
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
    const int firstDay = static_cast<int>(wholeAt(a, 2, 1));
    switch (intervalOf(a[0])) {
        case Interval::kYear:
            return std::int64_t{date.date().year()};
        case Interval::kQuarter:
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
    // Turns a day counted from the chosen first day into a place counted from Sunday: day 1 of
    // weeks that begin with 2 is 1 + 2 - 2 = 1, Monday. Places past Saturday wrap around.
    const auto day = wholeOf(a[0]) + wholeAt(a, 2, 1) - 2;
    if (wholeOf(a[0]) < 1 || wholeOf(a[0]) > 7 || day < 0) refuse();
    const QString name(QStringLiteral("日月火水木金土")[day % 7]);
    return wholeAt(a, 1, 0) != 0 ? name : name + QStringLiteral("曜日");
}

// ---- Formats

AccessValue format(Arguments a) {
    const QString text = a.size() > 1 ? textOf(a[1]) : QString();
    // The two week settings are not passed on to formatted, so a format with "w" is refused as
    // soon as one of them differs from 1.
    const bool otherWeeks = wholeAt(a, 2, 1) != 1 || wholeAt(a, 3, 1) != 1;
    if (otherWeeks && text.contains(u'w', Qt::CaseInsensitive)) refuse();
    return formatted(a[0], text);
}
template <char kind>
AccessValue formatNumber(Arguments a) {
    // The row allows up to five arguments, but those after the decimals have no effect here and
    // are refused rather than ignored.
    if (a.size() > 2) refuse();
    const double number = numberOf(a[0]) * (kind == '%' ? 100 : 1);
    const QString text =
        fixedNumber(number, static_cast<int>(wholeAt(a, 1, kind == '\\' ? 0 : 2)), kind != '%');
    if (kind == '%') return text + u'%';
    if (kind != '\\') return text;
    return text.startsWith(u'-') ? QStringLiteral("-¥") + text.mid(1) : u'¥' + text;
}
AccessValue formatDate(Arguments a) {
    static const QStringList kNames{"General Date", "Long Date", "Short Date", "Long Time",
                                    "Short Time"};
    // The number is the place in kNames, so the order of the names is fixed.
    const auto how = wholeAt(a, 1, 0);
    if (how < 0 || how >= kNames.size()) refuse();
    return formatted(dateOf(a[0]), kNames[how]);
}

// ---- All of them

constexpr AccessFunction kFunctions[] = {
    {"+", 2, 2, add},
    {"-", 2, 2, subtract},
    {"*", 2, 2, [](Arguments a) { return numberValue(numberOf(a[0]) * numberOf(a[1])); }},
    {"/", 2, 2, divide},
    {"\\", 2, 2, divideWhole},
    {"MOD", 2, 2, modulo},
    {"^", 2, 2, power},
    {"NEGATIVE", 1, 1, [](Arguments a) { return numberValue(-numberOf(a[0])); }},
    {"&", 2, 2, join, true},
    {"=", 2, 2, compare},
    {"BETWEEN", 3, 3, between},
    {"LIKE", 2, 2, like},

    {"ABS", 1, 1, computed<std::fabs>},
    {"ATN", 1, 1, computed<std::atan>},
    {"COS", 1, 1, computed<std::cos>},
    {"EXP", 1, 1, computed<std::exp>},
    {"FIX", 1, 1, computed<std::trunc>},
    {"INT", 1, 1, computed<std::floor>},
    {"LOG", 1, 1, computed<std::log>},
    {"SGN", 1, 1, computed<sign>},
    {"SIN", 1, 1, computed<std::sin>},
    {"SQR", 1, 1, computed<std::sqrt>},
    {"TAN", 1, 1, computed<std::tan>},
    {"ROUND", 1, 2, rounded},
    {"VAL", 1, 1, numberAtStart},
    {"CBYTE", 1, 1, wholeWithin<8>},
    {"CINT", 1, 1, wholeWithin<16>},
    {"CLNG", 1, 1, wholeWithin<32>},
    {"CSNG", 1, 1, computed<single>},
    {"CDBL", 1, 1, computed<same>},
    {"CDEC", 1, 1, computed<same>},
    {"CCUR", 1, 1, currency},
    {"CBOOL", 1, 1, [](Arguments a) { return truth(numberOf(a[0]) != 0); }},
    {"CSTR", 1, 1, [](Arguments a) { return AccessValue(textOf(a[0])); }},
    {"CDATE", 1, 1, [](Arguments a) { return AccessValue(dateOf(a[0])); }},
    {"CVDATE", 1, 1, [](Arguments a) { return AccessValue(dateOf(a[0])); }},
    {"HEX", 1, 1,
     [](Arguments a) { return AccessValue(QString::number(wholeOf(a[0]), 16).toUpper()); }},
    {"OCT", 1, 1, [](Arguments a) { return AccessValue(QString::number(wholeOf(a[0]), 8)); }},
    {"ISNUMERIC", 1, 1,
     [](Arguments a) {
         // A text is numeric when readNumber can read it; a null or a date is not. The row takes
         // nulls, so that the answer for them is false and not null.
         const auto* const text = std::get_if<QString>(&a[0]);
         return truth(text ? readNumber(*text).has_value()
                           : !isNull(a[0]) && !std::holds_alternative<AccessDate>(a[0]));
     },
     true},
    {"ISDATE", 1, 1,
     [](Arguments a) {
         const auto* const text = std::get_if<QString>(&a[0]);
         return truth(text ? readDate(*text).has_value()
                           : std::holds_alternative<AccessDate>(a[0]));
     },
     true},

    {"LEN", 1, 1, [](Arguments a) { return AccessValue(std::int64_t{textOf(a[0]).size()}); }},
    {"LEFT", 2, 2, left},
    {"RIGHT", 2, 2, right},
    {"MID", 2, 3, middle},
    {"TRIM", 1, 1, trimmed<true, true>},
    {"LTRIM", 1, 1, trimmed<true, false>},
    {"RTRIM", 1, 1, trimmed<false, true>},
    {"UCASE", 1, 1, [](Arguments a) { return AccessValue(textOf(a[0]).toUpper()); }},
    {"LCASE", 1, 1, [](Arguments a) { return AccessValue(textOf(a[0]).toLower()); }},
    {"INSTR", 2, 4, position},
    {"INSTRREV", 2, 4, lastPosition},
    {"REPLACE", 3, 6, replaced},
    {"STRCONV", 2, 2, converted},
    {"STRREVERSE", 1, 1,
     [](Arguments a) {
         QString text = textOf(a[0]);
         std::reverse(text.begin(), text.end());
         return AccessValue(text);
     }},
    {"STRCOMP", 2, 3,
     [](Arguments a) {
         // With 0 the texts are compared by code and so by case. Otherwise they follow the same
         // order as the collation "access".
         const QString first = textOf(a[0]), second = textOf(a[1]);
         const int order =
             wholeAt(a, 2, -1) == 0 ? first.compare(second) : compareTexts(first, second);
         return AccessValue(std::int64_t{order < 0 ? -1 : order > 0});
     }},
    {"SPACE", 1, 1, repeated},
    {"STRING", 2, 2, repeated},
    {"STR", 1, 1,
     [](Arguments a) {
         // The space holds the place of the missing minus: 5 gives " 5" and -5 gives "-5".
         return AccessValue(numberOf(a[0]) < 0 ? textOf(a[0]) : u' ' + textOf(a[0]));
     }},
    {"CHR", 1, 1, characterOf},
    {"CHRW", 1, 1,
     [](Arguments a) { return AccessValue(QString(QChar(static_cast<char16_t>(wholeOf(a[0]))))); }},
    {"ASC", 1, 1, codeOf},
    {"ASCW", 1, 1,
     [](Arguments a) {
         const QString text = textOf(a[0]);
         if (text.isEmpty()) refuse();
         return AccessValue(std::int64_t{static_cast<std::int16_t>(text[0].unicode())});
     }},

    {"DATE", 0, 0,
     [](Arguments) { return AccessValue(accessDate(QDate::currentDate().startOfDay(Qt::UTC))); },
     false, true},
    {"TIME", 0, 0,
     [](Arguments) {
         // Whole seconds since local midnight. The last flag of the row marks results that change
         // between calls, which SQLite must not reuse.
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

    {"FORMAT", 1, 4, format, true},
    {"FORMATNUMBER", 1, 5, formatNumber<'#'>},
    {"FORMATCURRENCY", 1, 5, formatNumber<'\\'>},
    {"FORMATPERCENT", 1, 5, formatNumber<'%'>},
    {"FORMATDATETIME", 1, 2, formatDate},
};

// Exceptions must not pass through SQLite.
template <class Work>
void guarded(sqlite3_context* call, const Work& work) {
    try {
        work();
    } catch (const std::exception& failure) {
        // SQLite copies the message, so the exception may be gone afterwards; -1 has it read up to
        // the closing zero byte.
        sqlite3_result_error(call, failure.what(), -1);
    }
}

void run(sqlite3_context* call, int count, sqlite3_value** stored) {
    guarded(call, [&] {
        const auto& function = *static_cast<const AccessFunction*>(sqlite3_user_data(call));
        std::vector<AccessValue> arguments;
        for (int i = 0; i < count; ++i) arguments.push_back(valueOf(stored[i]));
        const bool hasNull = std::any_of(arguments.begin(), arguments.end(), isNull);
        // One null makes the result null without a call, so functions whose row lacks takesNull
        // need no test for it.
        give(call, hasNull && !function.takesNull ? AccessValue() : function.run(arguments));
    });
}

// ---- Aggregates

// What the records of a group have given so far.
struct Group {
    std::int64_t count = 0;
    double mean = 0;
    double squares = 0;  // of the distances from the mean
    AccessValue first;
    AccessValue last;
    // Tells whether first has been set. A null in first cannot tell it, as the first record may
    // hold a null.
    bool any = false;
};

Group* groupOf(sqlite3_context* call, bool make) {
    // SQLite hands out the same zeroed memory for all records of a group and frees it without
    // running destructors. A Group holds values that need theirs, so only a pointer lies there,
    // and endGroup deletes what it points to. Size 0 asks without allocating, which gives null for
    // a group without records.
    auto** const place =
        static_cast<Group**>(sqlite3_aggregate_context(call, make ? int{sizeof(Group*)} : 0));
    if (place && !*place && make) *place = new Group;
    return place ? *place : nullptr;
}

void take(sqlite3_context* call, int, sqlite3_value** stored) {
    guarded(call, [&] {
        Group* const group = groupOf(call, true);
        if (!group) return sqlite3_result_error_nomem(call);
        const AccessValue value = valueOf(*stored);
        if (!std::exchange(group->any, true)) group->first = value;
        group->last = value;
        // No user data marks first and last, which take nulls and texts as they come. The others
        // skip nulls.
        if (sqlite3_user_data(call) == nullptr || isNull(value)) return;
        const double number = numberOf(value);
        const double distance = number - group->mean;
        // Keeps mean and squares up to date without storing the records. For 2, 4 and 6 the mean
        // goes 2, 3, 4 and squares 0, 2, 8. The second factor below needs the new mean, so the
        // order matters.
        group->mean += distance / static_cast<double>(++group->count);
        group->squares += distance * (number - group->mean);
    });
}

template <auto result>
void endGroup(sqlite3_context* call) {
    // Takes ownership before any work, so the Group is deleted even when the result throws.
    // Without records there is no Group and the answer is null.
    const std::unique_ptr<Group> group(groupOf(call, false));
    guarded(call, [&] { give(call, group ? result(*group) : AccessValue()); });
}

AccessValue variance(const Group& group, int less) {
    const auto count = static_cast<double>(group.count - less);
    // One record leaves nothing to divide by when less is 1, and gives null. For 2, 4 and 6 the
    // results are 8 / 2 and 8 / 3.
    return count > 0 ? numberValue(group.squares / count) : AccessValue();
}
AccessValue root(const AccessValue& value) {
    return isNull(value) ? value : numberValue(std::sqrt(numberOf(value)));
}

void addAggregate(sqlite3* database, const char* name, bool numbers,
                  void (*end)(sqlite3_context*)) {
    // Only its address counts, as a mark for take that numbers are wanted. It is static because
    // SQLite keeps the pointer.
    static bool kNumbers = true;
    sqlite3_create_function(database, name, 1, SQLITE_UTF8, numbers ? &kNumbers : nullptr, nullptr,
                            take, end);
}

int collate(void*, int firstLength, const void* first, int secondLength, const void* second) {
    const QByteArrayView a(static_cast<const char*>(first), firstLength);
    const QByteArrayView b(static_cast<const char*>(second), secondLength);
    // The lengths come from SQLite, as the texts need not end with a zero byte. Equal bytes are
    // settled without converting them.
    return a == b ? 0 : compareTexts(QString::fromUtf8(a), QString::fromUtf8(b));
}

}  // namespace

const AccessFunction* findAccessFunction(QStringView name) {
    // The result points into the table, stays valid and is not to be deleted; an unknown name
    // gives nullptr.
    for (const AccessFunction& function : kFunctions)
        if (name.compare(QLatin1String(function.name), Qt::CaseInsensitive) == 0) return &function;
    return nullptr;
}

QString sqliteName(const AccessFunction& function) {
    // The quotes let names such as "access_+" stand in SQL. The name inside must stay the same as
    // the one built in addAccessFunctions.
    return QStringLiteral("\"access_%1\"").arg(QLatin1String(function.name).toString().toLower());
}

void addAccessFunctions(sqlite3* database) {
    for (const AccessFunction& function : kFunctions) {
        const QByteArray name = QByteArray("access_") + QByteArray(function.name).toLower();
        // -1 allows any number of arguments, so optional ones need no registration of their own.
        // SQLITE_DETERMINISTIC lets SQLite reuse a result for equal arguments, which would be
        // wrong for the current time. The row serves as user data and must outlive the connection,
        // as the static table does.
        sqlite3_create_function(database, name, -1,
                                SQLITE_UTF8 | (function.changes ? 0 : SQLITE_DETERMINISTIC),
                                const_cast<AccessFunction*>(&function), run, nullptr, nullptr);
    }
    addAggregate(database, "access_first", false,
                 endGroup<[](const Group& group) { return group.first; }>);
    addAggregate(database, "access_last", false,
                 endGroup<[](const Group& group) { return group.last; }>);
    addAggregate(database, "access_var", true,
                 endGroup<[](const Group& g) { return variance(g, 1); }>);
    addAggregate(database, "access_varp", true,
                 endGroup<[](const Group& g) { return variance(g, 0); }>);
    addAggregate(database, "access_stdev", true,
                 endGroup<[](const Group& g) { return root(variance(g, 1)); }>);
    addAggregate(database, "access_stdevp", true,
                 endGroup<[](const Group& g) { return root(variance(g, 0)); }>);
    // Like the functions, the collation belongs to this connection alone, so each connection that
    // runs such queries needs this call.
    sqlite3_create_collation(database, "access", SQLITE_UTF8, nullptr, collate);
}

}  // namespace designer
