/*
 * Carries out the operators, number functions and aggregates of queries and makes them known to
 * SQLite. Functions stand in tables of AccessFunction; addAccessFunctions() registers them with
 * one callback, run(), which finds its entry in the user data. It converts the arguments, and
 * resultOf() applies the common rules for Null and empty texts before and after the call.
 * Aggregates collect a Group in take(), which endGroup() turns into a result and frees.
 * Calculations on decimals of up to four places go through Amount, so that sums, products and
 * quotients do not show errors of doubles.
 */
#include "designer/access/functions.h"

#include <sqlite3.h>

#include <QRegularExpression>
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>
#include <optional>
#include <vector>

#include "designer/access/format.h"
#include "designer/access/function_groups.h"

namespace designer {
namespace {

// True is -1 and not 1.
AccessValue truth(bool value) {
    return std::int64_t{value ? -1 : 0};
}

// ---- Operators

// Amounts of money have four decimals and are worked with exactly: 32.38 - 32 is 0.38.
struct Amount {
    static constexpr int kDecimals = 4;
    // Reaches to eight decimals because a product of two amounts has the decimals of both.
    static constexpr double kScales[] = {1, 10, 100, 1000, 10000, 1e5, 1e6, 1e7, 1e8};
    // Doubles count ten-thousandths exactly up to 9e11: the sum of two amounts up to this is exact.
    static constexpr double kMostExact = 4e11;

    // The number is digits / kScales[decimals]: 32.38 is 3238 with 2 decimals.
    std::int64_t digits = 0;
    int decimals = 0;

    // Tries the fewest decimals first and takes those that give back the very same double. 1 / 3
    // has none and gives no amount, so callers go on with plain doubles.
    static std::optional<Amount> of(double number) {
        constexpr double kExact = 9007199254740992;  // as far as every whole number has a double
        for (int decimals = 0; decimals <= kDecimals; ++decimals) {
            const double digits = std::nearbyint(number * kScales[decimals]);
            if (std::abs(digits) < kExact && digits / kScales[decimals] == number)
                return Amount{static_cast<std::int64_t>(digits), decimals};
        }
        return std::nullopt;
    }
    // Does not check for overflow. Callers make sure first that the number is small enough.
    std::int64_t tenThousandths() const {
        return digits * static_cast<std::int64_t>(kScales[kDecimals - decimals]);
    }
};

double sumOf(double a, double b) {
    const auto first = Amount::of(a), second = Amount::of(b);
    // The limit has to be checked before tenThousandths() is used below.
    if (!first || !second || std::max(std::abs(a), std::abs(b)) > Amount::kMostExact) return a + b;
    // For 32.38 - 32 this is (323800 - 320000) / 10000 = 0.38.
    return static_cast<double>(first->tenThousandths() + second->tenThousandths()) /
           Amount::kScales[Amount::kDecimals];
}
double productOf(double a, double b) {
    const auto first = Amount::of(a), second = Amount::of(b);
    // The size of the product is tested in doubles, so the whole numbers below are multiplied only
    // if that is exact. 1.1 * 1.1 is 121 / 100 = 1.21.
    constexpr double kExact = 9007199254740992;
    if (!first || !second ||
        std::abs(static_cast<double>(first->digits) * static_cast<double>(second->digits)) >=
            kExact)
        return a * b;
    return static_cast<double>(first->digits * second->digits) /
           Amount::kScales[first->decimals + second->decimals];
}

// Both sides get the same scale, which cancels out: 0.3 / 0.1 is 3000 / 1000 = 3, where doubles
// give a little less. The caller has to rule out a zero for b.
double quotientOf(double a, double b) {
    const auto first = Amount::of(a), second = Amount::of(b);
    if (!first || !second || std::max(std::abs(a), std::abs(b)) > Amount::kMostExact) return a / b;
    return static_cast<double>(first->tenThousandths()) /
           static_cast<double>(second->tenThousandths());
}

AccessValue add(Arguments a) {
    const auto* const first = std::get_if<QString>(&a[0]);
    const auto* const second = std::get_if<QString>(&a[1]);
    // Only two texts are joined. A text beside another kind of value is read as a number.
    if (first && second) return *first + *second;
    const double sum = sumOf(numberOf(a[0]), numberOf(a[1]));
    // A date on either side makes the result a date, so a date plus 1 is the next day.
    const bool date =
        std::holds_alternative<AccessDate>(a[0]) || std::holds_alternative<AccessDate>(a[1]);
    return date ? AccessValue(dateOf(sum)) : numberValue(sum);
}
AccessValue subtract(Arguments a) {
    const auto* const first = std::get_if<AccessDate>(&a[0]);
    const auto* const second = std::get_if<AccessDate>(&a[1]);
    // Two dates give the days between them, counted from whole seconds: twelve hours are 0.5.
    if (first && second)
        return numberValue(static_cast<double>(first->seconds - second->seconds) / 86400);
    const double difference = sumOf(numberOf(a[0]), -numberOf(a[1]));
    return first || second ? AccessValue(dateOf(difference)) : numberValue(difference);
}
// Hands the number back if it is not zero. The operators for whole numbers call it for the check
// alone.
double divisor(double number) {
    if (number == 0) refuse(QStringLiteral("0 で除算しました。"));
    return number;
}
AccessValue divide(Arguments a) {
    return numberValue(quotientOf(numberOf(a[0]), divisor(numberOf(a[1]))));
}
AccessValue divideWhole(Arguments a) {
    const std::int64_t number = wholeOf(a[0]), by = wholeOf(a[1]);
    divisor(static_cast<double>(by));
    // The lowest number has no opposite.
    if (by == -1) return numberValue(-static_cast<double>(number));
    return number / by;
}
AccessValue modulo(Arguments a) {
    const std::int64_t number = wholeOf(a[0]), by = wholeOf(a[1]);
    divisor(static_cast<double>(by));
    // Nothing is left over by -1, and the lowest number % -1 is not defined in C++. The remainder
    // has the sign of the first number.
    return by == -1 ? 0 : number % by;
}
AccessValue power(Arguments a) {
    const double result = std::pow(numberOf(a[0]), numberOf(a[1]));
    // Such as a root of a negative number, (-8) ^ 0.5.
    if (std::isnan(result)) refuse();
    return numberValue(result);
}
AccessValue join(Arguments a) {
    // Null on one side alone does not make the result Null, which is why the table lets Null
    // through to this one.
    if (isNull(a[0]) && isNull(a[1])) return {};
    return textOf(a[0]) + textOf(a[1]);
}
bool isEmptyText(const AccessValue& value) {
    const auto* const text = std::get_if<QString>(&value);
    return text && text->isEmpty();
}
// Gives an order and not a truth: 0 stands for equal. An empty text beside another kind of value
// gives Null.
AccessValue compare(Arguments a) {
    // As resultOf does, without the time that an exception for each record takes.
    if ((isEmptyText(a[0]) || isEmptyText(a[1])) && a[0].index() != a[1].index()) return {};
    return std::int64_t{compareValues(a[0], a[1])};
}
constexpr AccessFunction kCompare{"=", 2, 2, compare};
// The rules that functions share. Without takesNull they are not called if an argument is Null, so
// they need not look for it. An error turns into Null if an argument is an empty text; other
// errors go on to the caller. Code in here that runs a function for another, such as chain(), goes
// through this as well.
AccessValue resultOf(const AccessFunction& function, Arguments arguments) {
    const bool hasNull = std::any_of(arguments.begin(), arguments.end(), isNull);
    if (hasNull && !function.takesNull) return {};
    try {
        return function.run(arguments);
    } catch (const AccessError&) {
        if (function.takesNull || !std::any_of(arguments.begin(), arguments.end(), isEmptyText))
            throw;
        return {};
    }
}

// Values with the operators between them, from left to right. As calls inside of each other they
// would be too deep for SQLite.
AccessValue chain(Arguments a) {
    // Values stand at even places and names of operators at odd ones, so the count must be odd and
    // the names must be in the tables. 2, "+", 3, "*", 4 gives 5 and then 20: there is no
    // precedence, only the order given.
    AccessValue result = a[0];
    for (std::size_t i = 1; i < a.size(); i += 2)
        result = resultOf(*findAccessFunction(textOf(a[i])), std::array{result, a[i + 1]});
    return result;
}
// Its limits may stand in either order.
AccessValue between(Arguments a) {
    // For 5 between 10 and 1, the first comparison is below zero and the last above, which the
    // second half of the condition accepts.
    const int first = compareValues(a[0], a[1]);
    const int last = compareValues(a[0], a[2]);
    return std::int64_t{(first >= 0 && last <= 0) || (first <= 0 && last >= 0)};
}

// One of several values. Null among them leaves it open whether there is an equal one.
AccessValue isOneOf(Arguments a) {
    bool open = false;
    for (const AccessValue& value : a.subspan(1)) {
        // Through resultOf(), so that Null on either side gives Null here instead of reaching
        // compare().
        const AccessValue order = resultOf(kCompare, std::array{a[0], value});
        // An equal value decides at once, even behind a Null. Only without one does the open
        // question count.
        if (order == AccessValue(std::int64_t{0})) return truth(true);
        open = open || isNull(order);
    }
    return open ? AccessValue() : truth(false);
}

// The characters of a set like "a-z_", for a regular expression. The forms of a range stand in
// another order: "ｦ-ﾟ" is every kana of half width.
QString setOf(QString set, bool joined) {
    // Two characters with "-" between them are a range; everything else in the set is a single
    // member.
    static const QRegularExpression kRange(QStringLiteral("(.)-(.)"),
                                           QRegularExpression::DotMatchesEverythingOption);
    QString ranges, members;
    for (const QRegularExpressionMatch& range : kRange.globalMatch(set)) {
        // Compared and written as code points, in hexadecimal for the regular expression.
        const char32_t first = range.captured(1).toUcs4()[0], last = range.captured(2).toUcs4()[0];
        ranges += QStringLiteral("\\x{%1}-\\x{%2}").arg(first, 0, 16).arg(last, 0, 16);
        // The text searched has been through searchable(), so signs of these three blocks would be
        // missed by their plain range. For "a-c" the range stays and a, b and c are added in the
        // form that searches see.
        for (const QStringView others : {u" ~", u"ぁゖ", u"｡ﾟ"})
            for (char32_t sign = std::max<char32_t>(first, others[0].unicode());
                 sign <= std::min<char32_t>(last, others[1].unicode()); ++sign)
                members += QChar(static_cast<char16_t>(sign));
    }
    set.remove(kRange);
    // The signs out of ranges are neighbours only by their codes, so they are not joined with each
    // other.
    return ranges + searchable(members, false) + searchable(set, joined);
}

// "*", "?", "#" and "[a-c]". A pattern without them may say "%" and "_" instead. ｶﾞ is one letter
// or, if not joined, two.
bool isLike(const QString& text, const QString& pattern, bool joined) {
    // One of these signs anywhere makes "%" and "_" ordinary characters in the whole pattern.
    static const QRegularExpression kOwnSigns(QStringLiteral("[*?#]"));
    const bool own = pattern.contains(kOwnSigns);
    const QStringView signs = own ? u"[*?#" : u"[%_";
    QString form = QStringLiteral("^");
    // Between two "*" the first place that fits is as good as any other: looking for further ones
    // would take ages.
    qsizetype search = -1;
    for (qsizetype at = 0; at < pattern.size(); ++at) {
        const QChar sign = pattern[at];
        // A "[" that is not closed gets -1 and ends up as plain text in the last branch.
        qsizetype end = sign == u'[' ? pattern.indexOf(u']', at + 1) : -1;
        if (end > at) {
            QString set = pattern.mid(at + 1, end - at - 1);
            // A lone "!" is a member and excludes nothing. "^" excludes only in patterns with "%"
            // and "_".
            const bool excludes = set.size() > 1 && (set[0] == u'!' || (!own && set[0] == u'^'));
            if (excludes) set.remove(0, 1);
            if (!set.isEmpty())
                form += (excludes ? QLatin1String("[^") : QLatin1String("[")) + setOf(set, joined) +
                        u']';
            at = end;
        } else if (sign == (own ? u'*' : u'%')) {
            // Once another "*" comes, the group of the one before is closed and made atomic, so it
            // is not tried again. "*b*c" has the shape "(?>.*?b)(?:.*?c)". The last group stays
            // open to retries, as it has to reach the end of the text. Both openings have three
            // characters, so the replacement moves nothing.
            if (search >= 0) form.replace(search, 3, QLatin1String("(?>")) += u')';
            search = form.size();
            form += QLatin1String("(?:.*?");
        } else if (sign == (own ? u'?' : u'_')) {
            form += u'.';
        } else if (own && sign == u'#') {
            // Digits are in full width in a searchable text.
            form += QStringLiteral("[０-９]");
        } else {
            // Starts behind the current sign, so at least one character is used up even if it is a
            // "[" that is not closed. The run is converted in one piece because a kana may have to
            // be joined with its mark.
            end = at + 1;
            while (end < pattern.size() && !signs.contains(pattern[end])) ++end;
            form += QRegularExpression::escape(searchable(pattern.mid(at, end - at), joined));
            at = end - 1;
        }
    }
    if (search >= 0) form += u')';
    // "\z" is the very end, while "$" would also fit in front of a last line break.
    const QRegularExpression compiled(form + QLatin1String("\\z"),
                                      QRegularExpression::CaseInsensitiveOption |
                                          QRegularExpression::DotMatchesEverythingOption |
                                          QRegularExpression::UseUnicodePropertiesOption);
    // Such as a range in the wrong order, "[z-a]".
    if (!compiled.isValid())
        refuse(QStringLiteral("Like の文字列 \"%1\" は使えません。").arg(pattern));
    return compiled.match(searchable(text, joined)).hasMatch();
}
AccessValue like(Arguments a) {
    const QString text = textOf(a[0]), pattern = textOf(a[1]);
    static const QRegularExpression kMarks(QStringLiteral("[ﾞﾟ]"));
    // Joined first, then with the marks apart, so that "ｶ*" also finds a text that begins with
    // "ｶﾞ". The second search is spared if neither text has such a mark.
    return std::int64_t{isLike(text, pattern, true) ||
                        ((text + pattern).contains(kMarks) && isLike(text, pattern, false))};
}

// ---- Numbers

AccessValue rounded(Arguments a) {
    const auto decimals = wholeAt(a, 1, 0);
    // 10 to the power of 22 is the highest power of ten that a double holds exactly.
    if (decimals < 0 || decimals > 22) refuse();
    const double scale = std::pow(10.0, static_cast<double>(decimals));
    const double scaled = numberOf(a[0]) * scale;
    // 2.675 is a little less than that as a double; what is seen counts.
    const double seen = QString::number(scaled, 'g', 15).toDouble();
    // Halves go to the even neighbour in the usual rounding mode: 0.5 gives 0 and 1.5 gives 2.
    // fixedNumber() rounds them away from 0 instead.
    return numberValue(std::nearbyint(seen) / scale);
}
AccessValue currency(Arguments a) {
    return numberValue(std::nearbyint(numberOf(a[0]) * 10000) / 10000);
}
AccessValue numberAtStart(Arguments a) {
    static const QRegularExpression kNumber(
        QStringLiteral("^[+-]?(\\d+\\.?\\d*|\\.\\d+)(E[+-]?\\d+)?"),
        QRegularExpression::CaseInsensitiveOption);
    // Blanks go before anything is read, so "12 34 x" is 1234.
    const QString text = textOf(a[0]).remove(u' ').remove(u'\t').remove(u'\n');
    static const QRegularExpression kCode(QStringLiteral("^&(?:H([0-9A-F]+)|O?([0-7]+))(&?)"),
                                          QRegularExpression::CaseInsensitiveOption);
    if (const QRegularExpressionMatch code = kCode.match(text); code.hasMatch()) {
        // Group 1 has hexadecimal digits, group 2 octal ones; "&17" without a letter is octal,
        // too.
        const bool isHex = code.hasCaptured(1) && code.capturedLength(1) > 0;
        const auto number = code.captured(isHex ? 1 : 2).toULongLong(nullptr, isHex ? 16 : 8);
        // Four digits are of 16 bits and have a sign, but for "&HFFFF&".
        if (number <= 0xFFFF && code.capturedLength(3) == 0)
            return std::int64_t{static_cast<std::int16_t>(number)};
        if (number > 0xFFFFFFFF) refuse(QStringLiteral("オーバーフローしました。"));
        // The upper half is negative here as well: "&HFFFFFFFF" is -1.
        return std::int64_t{static_cast<std::int32_t>(number)};
    }
    // A text that does not begin with a number has an empty match, which gives 0.
    return numberValue(kNumber.match(text).captured().toDouble());
}
template <int digits>
AccessValue wholeWithin(Arguments a) {
    const std::int64_t number = wholeOf(a[0]);
    const std::int64_t limit = std::int64_t{1} << (digits - 1);
    // 8 bits have no sign, 0 to 255. The others do: with 16, the limit is 32768 and the range
    // -32768 to 32767.
    const bool fits =
        digits == 8 ? number >= 0 && number < 256 : number >= -limit && number < limit;
    if (!fits) refuse(QStringLiteral("オーバーフローしました。"));
    return number;
}
// Numbers below zero as their bits are, of which small ones have 16.
template <int base>
AccessValue codeOf(Arguments a) {
    const std::int64_t number = wholeOf(a[0]);
    if (number != static_cast<std::int32_t>(number))
        refuse(QStringLiteral("オーバーフローしました。"));
    // -1 fits into 16 bits and is "FFFF" in base 16; -40000 does not and is "FFFF63C0".
    const std::uint32_t bits = number < 0 && number >= std::numeric_limits<std::int16_t>::min()
                                   ? static_cast<std::uint16_t>(number)
                                   : static_cast<std::uint32_t>(number);
    return QString::number(bits, base).toUpper();
}
// The words are tried before the text is read as a number, in which any value but zero is true.
AccessValue truthOf(Arguments a) {
    if (const auto* const text = std::get_if<QString>(&a[0]))
        for (const bool value : {true, false})
            if (text->compare(QLatin1String(value ? "True" : "False"), Qt::CaseInsensitive) == 0)
                return truth(value);
    return truth(numberOf(a[0]) != 0);
}
template <double (*function)(double)>
AccessValue computed(Arguments a) {
    const double result = function(numberOf(a[0]));
    // Keeps infinity and NaN out of results, as from the logarithm of 0 or the root of -1.
    if (!std::isfinite(result)) refuse();
    return numberValue(result);
}
double sign(double number) {
    return number > 0 ? 1 : number < 0 ? -1 : 0;
}
// Does nothing itself: computed() has already read the argument as a number, which is the whole
// conversion.
double same(double number) {
    return number;
}
double single(double number) {
    // Seven digits are what a float holds. Cast back directly, 0.1 would show as 0.10000000149;
    // through the text it is 0.1 again.
    return QString::number(static_cast<float>(number), 'g', 7).toDouble();
}

// ---- Formats

AccessValue format(Arguments a) {
    // Without a format the text stays empty, and formatted() then gives the plain text of the
    // value.
    const QString text = a.size() > 1 ? textOf(a[1]) : QString();
    return formatted(a[0], text, firstDayAt(a, 2), static_cast<int>(wholeAt(a, 3, 1)));
}
template <char kind>
AccessValue formatNumber(Arguments a) {
    // The table admits five arguments, but those behind the decimals are refused here instead of
    // being ignored.
    if (a.size() > 2) refuse();
    const double number = numberOf(a[0]) * (kind == '%' ? 100 : 1);
    // Amounts of money have no decimals unless asked for, the others two. Percentages have no
    // commas.
    const QString text =
        fixedNumber(number, static_cast<int>(wholeAt(a, 1, kind == '\\' ? 0 : 2)), kind != '%');
    if (kind == '%') return text + u'%';
    if (kind != '\\') return text;
    // The minus stands in front of the currency sign: "-1,234" becomes "-¥1,234".
    return text.startsWith(u'-') ? QStringLiteral("-¥") + text.mid(1) : u'¥' + text;
}
AccessValue formatDate(Arguments a) {
    // The second argument is the place in this list, so the order must stay.
    static const QStringList kNames{"General Date", "Long Date", "Short Date", "Long Time",
                                    "Short Time"};
    const auto how = wholeAt(a, 1, 0);
    if (how < 0 || how >= kNames.size()) refuse();
    return formatted(dateOf(a[0]), kNames[how]);
}

// A "true" at the end is takesNull: the function gets Null and has to deal with it. Names that are
// no sign or function of a query, such as CHAIN, are called with the operands as arguments.
constexpr AccessFunction kOthers[] = {
    {"+", 2, 2, add},
    {"-", 2, 2, subtract},
    {"*", 2, 2, [](Arguments a) { return numberValue(productOf(numberOf(a[0]), numberOf(a[1]))); }},
    {"/", 2, 2, divide},
    {"\\", 2, 2, divideWhole},
    {"MOD", 2, 2, modulo},
    {"^", 2, 2, power},
    {"NEGATIVE", 1, 1, [](Arguments a) { return numberValue(-numberOf(a[0])); }},
    {"&", 2, 2, join, true},
    {"CHAIN", 3, 99, chain, true},
    kCompare,
    {"BETWEEN", 3, 3, between},
    {"LIKE", 2, 2, like},
    {"IN", 2, 100, isOneOf, true},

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
    {"CBOOL", 1, 1, truthOf},
    {"CSTR", 1, 1, [](Arguments a) { return AccessValue(textOf(a[0])); }},
    {"CDATE", 1, 1, [](Arguments a) { return AccessValue(dateOf(a[0])); }},
    {"CVDATE", 1, 1, [](Arguments a) { return AccessValue(dateOf(a[0])); }},
    {"HEX", 1, 1, codeOf<16>},
    {"OCT", 1, 1, codeOf<8>},
    {"ISNUMERIC", 1, 1,
     [](Arguments a) {
         const auto* const text = std::get_if<QString>(&a[0]);
         // Null and dates are not numeric, even though a date can be read as a number elsewhere.
         return truth(text ? readAccessNumber(*text).has_value()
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

    {"FORMAT", 1, 4, format, true},
    {"FORMATNUMBER", 1, 5, formatNumber<'#'>},
    {"FORMATCURRENCY", 1, 5, formatNumber<'\\'>},
    {"FORMATPERCENT", 1, 5, formatNumber<'%'>},
    {"FORMATDATETIME", 1, 2, formatDate},
};

std::array<std::span<const AccessFunction>, 3> allFunctions() {
    // Spans only refer to the tables. Pointers to entries are handed to SQLite and to callers, so
    // the tables must stay in place.
    return {kOthers, accessTextFunctions(), accessDateFunctions()};
}

// Exceptions must not pass through SQLite.
template <class Work>
void guarded(sqlite3_context* call, const Work& work) {
    try {
        work();
    } catch (const std::exception& failure) {
        // SQLite makes a copy of the message, so it may go with the exception.
        sqlite3_result_error(call, failure.what(), -1);
    }
}

void run(sqlite3_context* call, int count, sqlite3_value** stored) {
    guarded(call, [&] {
        // The entry that addAccessFunctions() registered for this name.
        const auto& function = *static_cast<const AccessFunction*>(sqlite3_user_data(call));
        std::vector<AccessValue> arguments;
        for (int i = 0; i < count; ++i) arguments.push_back(valueOf(stored[i]));
        give(call, resultOf(function, arguments));
    });
}

// ---- Aggregates

// What the records of a group have given so far.
struct Group {
    // Only numbers are counted; Null and empty texts are left out. The sum is kept twice, as a
    // double and exactly, until a number comes that is no amount.
    std::int64_t count = 0;
    double sum = 0;
    std::int64_t amount = 0;  // the sum in ten-thousandths
    // Once false it stays so, because the exact sum then lacks a number.
    bool isAmount = true;
    double mean = 0;
    double squares = 0;  // of the distances from the mean
    AccessValue first;
    AccessValue last;
    bool any = false;
};

Group* groupOf(sqlite3_context* call, bool make) {
    // SQLite keeps zeroed memory for each group and knows nothing of constructors, so it holds
    // only a pointer. With a size of 0 it allocates nothing and gives null if no record has come.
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
        // First and last take the value as it is, even Null, so this comes before the filter.
        if (!std::exchange(group->any, true)) group->first = value;
        group->last = value;
        // Without user data the aggregate is first or last and needs no numbers. Texts that are no
        // numbers must not reach numberOf() for these.
        if (sqlite3_user_data(call) == nullptr || isNull(value) || isEmptyText(value)) return;
        const double number = numberOf(value);
        group->sum += number;
        const auto amount = Amount::of(number);
        // The order of the conditions matters: the size is checked before tenThousandths(), and
        // the addition is left out once the sum is no longer exact.
        group->isAmount =
            group->isAmount && amount && std::abs(number) < 9e11 &&
            !__builtin_add_overflow(group->amount, amount->tenThousandths(), &group->amount);
        // The mean changes between the two distances. For 2 and 4: the first gives mean 2 and
        // squares 0; the second has distance 2, mean 3 and squares 2 * (4 - 3) = 2. So no record
        // has to be kept.
        const double distance = number - group->mean;
        group->mean += distance / static_cast<double>(++group->count);
        group->squares += distance * (number - group->mean);
    });
}

template <auto result>
void endGroup(sqlite3_context* call) {
    // Owned outside of guarded(), so the group is freed even if the result fails. Without records
    // there is no group and the result is Null.
    const std::unique_ptr<Group> group(groupOf(call, false));
    guarded(call, [&] { give(call, group ? result(*group) : AccessValue()); });
}

double totalOf(const Group& group) {
    constexpr double kScale = Amount::kScales[Amount::kDecimals];
    // 0.1 three times is 3000 / 10000 = 0.3, while the sum of doubles is slightly more.
    return group.isAmount ? static_cast<double>(group.amount) / kScale : group.sum;
}
AccessValue total(const Group& group) {
    // A group without numbers gives Null, not 0.
    return group.count > 0 ? numberValue(totalOf(group)) : AccessValue();
}
AccessValue average(const Group& group) {
    return group.count > 0
               ? numberValue(quotientOf(totalOf(group), static_cast<double>(group.count)))
               : AccessValue();
}
// "less" is 1 for a sample and 0 for the whole population. A single number has no sample variance
// and gives Null.
AccessValue variance(const Group& group, int less) {
    const auto count = static_cast<double>(group.count - less);
    return count > 0 ? numberValue(group.squares / count) : AccessValue();
}
AccessValue root(const AccessValue& value) {
    return isNull(value) ? value : numberValue(std::sqrt(numberOf(value)));
}

void addAggregate(sqlite3* database, const char* name, bool numbers,
                  void (*end)(sqlite3_context*)) {
    // Only its address is used, as a mark that is not null. It is static because SQLite keeps the
    // pointer.
    static bool kNumbers = true;
    sqlite3_create_function(database, name, 1, SQLITE_UTF8, numbers ? &kNumbers : nullptr, nullptr,
                            take, end);
}

int collate(void*, int firstLength, const void* first, int secondLength, const void* second) {
    // The texts come with lengths and need not end in a zero. Equal bytes spare the conversion and
    // the comparison.
    const QByteArrayView a(static_cast<const char*>(first), firstLength);
    const QByteArrayView b(static_cast<const char*>(second), secondLength);
    return a == b ? 0 : compareTexts(QString::fromUtf8(a), QString::fromUtf8(b));
}

}  // namespace

// Ignores letter case and gives null for an unknown name. The first entry with the name wins.
const AccessFunction* findAccessFunction(QStringView name) {
    for (const auto& group : allFunctions())
        for (const AccessFunction& function : group)
            if (name.compare(QLatin1String(function.name), Qt::CaseInsensitive) == 0)
                return &function;
    return nullptr;
}

QString sqliteName(const AccessFunction& function) {
    // The quotes are needed for names with operators in them, such as access_+. Apart from them
    // the name must be the one that addAccessFunctions() registers.
    return QStringLiteral("\"access_%1\"").arg(QLatin1String(function.name).toString().toLower());
}

void addAccessFunctions(sqlite3* database) {
    for (const auto& group : allFunctions())
        for (const AccessFunction& function : group) {
            const QByteArray name = QByteArray("access_") + QByteArray(function.name).toLower();
            // -1 accepts any number of arguments, as optional ones need. A deterministic function
            // may be called once for constant arguments, so those that change with the time must
            // not be marked so. run() uses the entry as const again.
            sqlite3_create_function(database, name, -1,
                                    SQLITE_UTF8 | (function.changes ? 0 : SQLITE_DETERMINISTIC),
                                    const_cast<AccessFunction*>(&function), run, nullptr, nullptr);
        }
    // False keeps take() from reading the values as numbers, so any kind of value works.
    addAggregate(database, "access_first", false,
                 endGroup<[](const Group& group) { return group.first; }>);
    addAggregate(database, "access_last", false,
                 endGroup<[](const Group& group) { return group.last; }>);
    addAggregate(database, "access_sum", true, endGroup<total>);
    addAggregate(database, "access_avg", true, endGroup<average>);
    addAggregate(database, "access_var", true,
                 endGroup<[](const Group& g) { return variance(g, 1); }>);
    addAggregate(database, "access_varp", true,
                 endGroup<[](const Group& g) { return variance(g, 0); }>);
    addAggregate(database, "access_stdev", true,
                 endGroup<[](const Group& g) { return root(variance(g, 1)); }>);
    addAggregate(database, "access_stdevp", true,
                 endGroup<[](const Group& g) { return root(variance(g, 0)); }>);
    // Compares only where a query or column names this collation.
    sqlite3_create_collation(database, "access", SQLITE_UTF8, nullptr, collate);
}

}  // namespace designer
