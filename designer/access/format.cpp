/*
 * Turns a value into text as a format string asks, and works out weekdays and weeks of dates.
 * formatted() is the way in: it settles Null and the named formats first, then looks at the signs
 * of the first section to choose between text, number and date. sectionsOf() cuts the format into
 * literal texts and single signs, and all three ways work on these parts. Numbers are rounded as
 * decimal digits and then dealt out to the places of the pattern, while DateFormat reads runs of
 * the same letter. A letter that has no meaning in a number or date format ends in an AccessError.
 */
#include "designer/access/format.h"

#include <QLocale>
#include <QRegularExpression>
#include <algorithm>
#include <cmath>
#include <vector>

#include "designer/databases/value.h"
#include "designer/document/text_bytes.h"
#include "engine/form/era.h"

namespace designer {
namespace {

[[noreturn]] void refuse(const QString& format) {
    throw AccessError(QStringLiteral("書式 \"%1\" は使えません。").arg(format));
}

// A sign of a format, or a text that stands as it is.
struct FormatPart {
    // A sign is one character, so text[0] may be read without a check. A literal has any length,
    // and is empty for two quotes in a row.
    QString text;
    bool literal = false;
};

// "\x" and "text" are literal. The pieces between ";" are formats of their own.
std::vector<std::vector<FormatPart>> sectionsOf(const QString& format) {
    // There is one section from the start, so even an empty format gives an empty section and
    // callers may read [0] at once.
    std::vector<std::vector<FormatPart>> sections(1);
    for (qsizetype at = 0; at < format.size(); ++at) {
        const QChar character = format[at];
        if (character == u'"') {
            qsizetype end = format.indexOf(u'"', at + 1);
            // A quote that is not closed reaches to the end of the format.
            if (end < 0) end = format.size();
            sections.back().push_back({format.mid(at + 1, end - at - 1), true});
            at = end;
        } else if (character == u'\\' && at + 1 < format.size()) {
            // A backslash at the very end has nothing behind it and is kept as a sign by the last
            // branch.
            sections.back().push_back({format[++at], true});
        } else if (character == u';') {
            sections.emplace_back();
        } else {
            sections.back().push_back({character, false});
        }
    }
    return sections;
}

// Literals do not count: a quoted "@" does not turn a format into one for texts.
bool has(const std::vector<FormatPart>& parts, QStringView signs) {
    return std::any_of(parts.begin(), parts.end(), [&](const FormatPart& part) {
        return !part.literal && signs.contains(part.text);
    });
}

// ---- Numbers

// Digits with rounding of the decimal that is shown for the number, as 1.005 with two decimals.
QString rounded(double number, int decimals) {
    // Fifteen digits hide the error of the double. 1.005 gives "1.005", so digits are "1005" with
    // the point at 1. Two decimals keep 3 digits, the next one is 5, and "100" goes up to "101",
    // which is 1.01.
    const QString exact = QString::number(std::abs(number), 'g', 15);
    const QStringList halves = exact.split(u'e');
    // Without an "e" there is no second half, and the empty text reads as 0.
    const int exponent = halves.value(1).toInt();
    QString digits = halves[0];
    qsizetype point = digits.indexOf(u'.');
    if (point < 0) point = digits.size();
    digits.remove(u'.');
    point += exponent;
    // A small number needs zeros behind the point: 1.5e-07 has digits "15" and the point at -6,
    // which becomes "00000015" with the point at 0.
    if (point < 0) {
        digits.prepend(QString(-point, u'0'));
        point = 0;
    }
    // A large number such as 1e+20 has fewer digits than places in front of the point.
    if (digits.size() < point) digits += QString(point - digits.size(), u'0');
    const qsizetype kept = point + decimals;
    const bool up = kept < digits.size() && digits[kept] >= u'5';
    // Cuts the digits that are too many as well as filling up those that are missing. The rounding
    // digit is lost here, so "up" has to be found before.
    digits = digits.leftJustified(kept, u'0', true);
    if (up) {
        qsizetype at = kept - 1;
        // The carry runs through nines. 9.995 with two decimals has "999", which turns into "000";
        // then a 1 goes in front and the point moves, for 10.00.
        for (; at >= 0 && digits[at] == u'9'; --at) digits[at] = u'0';
        if (at >= 0)
            digits[at] = QChar(digits[at].unicode() + 1);
        else {
            digits.prepend(u'1');
            ++point;
        }
    }
    while (point > 1 && digits.startsWith(u'0')) {
        digits.remove(0, 1);
        --point;
    }
    // Numbers that came with a negative exponent have nothing in front of the point yet.
    if (point == 0) {
        digits.prepend(u'0');
        point = 1;
    }
    return decimals > 0 ? digits.left(point) + u'.' + digits.mid(point) : digits.left(point);
}

// Takes whole digits only, without sign or point. Going from the right keeps the positions still
// to come valid: "1234567" becomes "1234,567", then "1,234,567".
QString grouped(const QString& digits) {
    QString text = digits;
    for (qsizetype at = text.size() - 3; at > 0; at -= 3) text.insert(at, u',');
    return text;
}

bool isDigit(const FormatPart& part) {
    return !part.literal && (part.text == u"0" || part.text == u"#");
}

// What the signs of a number's format ask for.
struct NumberPattern {
    int before = 0;  // places in front of the point
    int decimals = 0;
    int neededBefore = 0;  // of these, the ones that always have a digit
    int neededBehind = 0;
    bool commas = false;
    int percent = 0;    // how often there is a "%"
    int thousands = 0;  // commas that divide by 1000: they end the digits
};

// A comma is only understood by what follows it. It waits in "trailing": another digit makes it a
// separator of thousands, the point or the end makes it a division. So "#,##0," groups digits and
// also divides once by 1000.
NumberPattern patternOf(const std::vector<FormatPart>& parts, const QString& format) {
    NumberPattern pattern;
    bool point = false;
    int trailing = 0;
    for (const FormatPart& part : parts) {
        if (part.literal) continue;
        if (isDigit(part)) {
            if (std::exchange(trailing, 0) > 0) pattern.commas = true;
            const bool needed = part.text == u"0";
            if (!point) {
                ++pattern.before;
                // From the first "0" on, the places up to the point are needed: "#0#" has three
                // places and needs two.
                if (needed || pattern.neededBefore > 0) ++pattern.neededBefore;
            } else {
                ++pattern.decimals;
                // Behind the point it is the last "0" that counts: "0.#0#" needs two decimals.
                if (needed) pattern.neededBehind = pattern.decimals;
            }
        } else if (part.text == u".") {
            point = true;
            pattern.thousands += std::exchange(trailing, 0);
        } else if (part.text == u",") {
            // A comma in front of the first digit means nothing.
            if (pattern.before > 0) ++trailing;
        } else if (part.text == u"%") {
            ++pattern.percent;
        } else if (part.text[0].isLetter() && part.text[0].unicode() < 0x80) {
            refuse(format);
        }
    }
    pattern.thousands += trailing;
    return pattern;
}

// Fills one section with the size of the number. The minus is up to formattedNumber(), which knows
// the section that was taken.
QString numberBySection(double number, const std::vector<FormatPart>& parts,
                        const QString& format) {
    const NumberPattern pattern = patternOf(parts, format);
    number =
        std::abs(number) * std::pow(100.0, pattern.percent) / std::pow(1000.0, pattern.thousands);
    const QString digits = rounded(number, pattern.decimals);
    // Zeros at the end stay only as far as a "0" asks for them: 1.5 in "0.0#" is rounded to 1.50
    // and shown as 1.5.
    QString whole = digits.section(u'.', 0, 0), fraction = digits.section(u'.', 1);
    while (fraction.size() > pattern.neededBehind && fraction.endsWith(u'0')) fraction.chop(1);
    // With no "0" in front of the point, 0.5 in "#.00" is ".50".
    if (whole == u"0" && pattern.neededBefore == 0) whole.clear();
    whole = whole.rightJustified(pattern.neededBefore, u'0');

    // Each digit goes to its place, those too many to the first one.
    QString text;
    // After each place is taken, the digits that later places do not need are written. With 123 in
    // "0-0" the first place leaves one, so "12" is written, then "-" and "3". If digits are fewer
    // than places, the first places write nothing.
    int place = pattern.before;  // places that are left in front of the point
    qsizetype written = 0;
    bool point = false;
    int behind = 0;
    const auto writeWhole = [&](qsizetype upTo) {
        for (; written < upTo; ++written) {
            text += whole[written];
            const qsizetype rest = whole.size() - written - 1;
            if (pattern.commas && rest > 0 && rest % 3 == 0) text += u',';
        }
    };
    for (const FormatPart& part : parts) {
        if (isDigit(part) && !point) {
            --place;
            writeWhole(whole.size() - place);
        } else if (isDigit(part)) {
            // A decimal that was cut off leaves its place empty, but the point stays: 2 in "0.##"
            // is "2.".
            if (behind < fraction.size()) text += fraction[behind];
            ++behind;
        } else if (!part.literal && part.text == u".") {
            // Writes what is left, which matters for ".00", where no place in front of the point
            // has written the whole digits.
            writeWhole(whole.size());
            point = true;
            text += u'.';
        } else if (part.literal || part.text != u",") {
            text += part.text;
        }
    }
    return text;
}

QString formattedNumber(double number, const QString& format) {
    const auto sections = sectionsOf(format);
    // The sections are for positive, negative and zero. Without one of its own, a number takes the
    // first.
    const std::size_t section = number < 0   ? (sections.size() > 1 ? 1 : 0)
                                : number > 0 ? 0
                                             : (sections.size() > 2 ? 2 : 0);
    // An empty section, as in "0.00;;", also falls back to the first.
    const bool empty = sections[section].empty();
    const std::size_t used = empty ? 0 : section;
    const QString text = numberBySection(number, sections[used], format);
    static const QString kDigits = QStringLiteral("123456789");
    const bool zero =
        std::none_of(text.begin(), text.end(), [](QChar digit) { return kDigits.contains(digit); });
    // A negative section brings its own sign, so only the first gets a minus. A result that shows
    // no digit but 0 gets none: -0.001 in "0.00" is "0.00".
    return number < 0 && used == 0 && !zero ? u'-' + text : text;
}

// ---- Dates

QString padded(int number, qsizetype digits) {
    return QString::number(number).rightJustified(digits, u'0');
}

// Writes one moment by the first section of a format. Text() goes through the parts twice: once to
// learn whether hours are counted to twelve, once to write.
class DateFormat {
  public:
    DateFormat(AccessDate date, const QString& format, int firstDay = 1, int firstWeek = 1)
        : date_(date),
          moment_(calendarDate(date)),
          format_(format),
          firstDay_(firstDay),
          firstWeek_(firstWeek) {}

    QString text() {
        parts_ = sectionsOf(format_)[0];
        halfDay_ = false;
        // The whole format is searched beforehand, because in "hh:nn AM/PM" the hour is written
        // before the sign that changes it.
        for (std::size_t at = 0; at < parts_.size(); ++at)
            halfDay_ = halfDay_ || !halfDayText(at).isEmpty();
        QString text;
        for (std::size_t at = 0; at < parts_.size();) {
            if (parts_[at].literal) {
                text += parts_[at++].text;
                continue;
            }
            if (const QString half = halfDayText(at); !half.isEmpty()) {
                text += half;
                // Set by the call of halfDayText() just above, so no other call may come between.
                at += halfLength_;
                continue;
            }
            // Letters of either case form one run, "YYyy" as well as "yyyy", and a literal ends
            // it.
            std::size_t end = at + 1;
            while (end < parts_.size() && !parts_[end].literal &&
                   parts_[end].text.compare(parts_[at].text, Qt::CaseInsensitive) == 0)
                ++end;
            text += piece(parts_[at].text[0].toLower(), static_cast<int>(end - at), at);
            at = end;
        }
        return text;
    }

  private:
    // AM/PM, am/pm, A/P, a/p and AMPM; halfLength_ tells how many signs these are.
    QString halfDayText(std::size_t at) {
        // Five signs are enough for the longest form. At a literal the text stays empty and
        // nothing fits.
        QString rest;
        for (std::size_t i = at; i < parts_.size() && rest.size() < 5 && !parts_[i].literal; ++i)
            rest += parts_[i].text;
        const bool morning = moment_.time().hour() < 12;
        for (const auto& [sign, am, pm] : {std::tuple{u"AM/PM", u"AM", u"PM"},
                                           {u"am/pm", u"am", u"pm"},
                                           {u"AMPM", u"午前", u"午後"},
                                           {u"A/P", u"A", u"P"},
                                           {u"a/p", u"a", u"p"}}) {
            const QString text = QString::fromUtf16(sign);
            if (!rest.startsWith(text)) continue;
            halfLength_ = static_cast<std::size_t>(text.size());
            return QString::fromUtf16(morning ? am : pm);
        }
        return {};
    }

    // "m" behind an hour counts minutes.
    bool isMinute(std::size_t at) const {
        // The nearest letter in front decides, whatever signs lie between: "hh:mm" has minutes,
        // "yyyy/mm" a month.
        for (std::size_t i = at; i-- > 0;)
            if (!parts_[i].literal && parts_[i].text[0].isLetter())
                return parts_[i].text[0].toLower() == u'h';
        return false;
    }

    QString piece(QChar sign, int count, std::size_t at) {
        const QDate day = moment_.date();
        const QTime time = moment_.time();
        const auto number = [&](int value) {
            // Refuses runs such as "hhh", for which there is no number form.
            if (count > 2) refuse(format_);
            return padded(value, count);
        };
        static const QString kDays = QStringLiteral("日月火水木金土");
        const QLocale english(QLocale::C);
        switch (sign.unicode()) {
            case 'y':
                if (count == 1) return QString::number(day.dayOfYear());
                return count == 2 ? padded(day.year() % 100, 2) : padded(day.year(), 4);
            case 'm':
                if (count <= 2) return number(isMinute(at) ? time.minute() : day.month());
                return english.toString(day, count == 3 ? "MMM" : "MMMM");
            case 'd':
                if (count <= 2) return number(day.day());
                if (count <= 4) return english.toString(day, count == 3 ? "ddd" : "dddd");
                return day.toString(count == 5 ? QStringLiteral("yyyy/MM/dd")
                                               : QStringLiteral("yyyy'年'M'月'd'日'"));
            case 'a':
                if (count < 3) refuse(format_);
                // The numbering from Sunday as 1 matches the order of kDays. Three signs give "月",
                // more give "月曜日".
                return kDays[weekdayOf(day) - 1] + (count > 3 ? QStringLiteral("曜日") : QString());
            case 'g':
            case 'e':
                return era(sign, count);
            case 'w':
                return QString::number(count == 1 ? weekdayOf(day, firstDay_)
                                                  : weekOfYear(day, firstDay_, firstWeek_));
            case 'q':
                // May gives (5 + 2) / 3 = 2.
                return QString::number((day.month() + 2) / 3);
            case 'h':
                // With a sign for half days, hour 0 is 12 and hour 13 is 1.
                return number(halfDay_ ? (time.hour() + 11) % 12 + 1 : time.hour());
            case 'n':
                return number(time.minute());
            case 's':
                return number(time.second());
            case 't':
                if (count != 5) refuse(format_);
                return time.toString(QStringLiteral("H:mm:ss"));
            case 'c':
                return dateText(date_);
            default:
                if (sign.isLetter() && sign.unicode() < 0x80) refuse(format_);
                // Other signs stand as they are, taken from the part since "sign" is in lower
                // case.
                return QString(count, parts_[at].text[0]);
        }
    }

    QString era(QChar sign, int count) const {
        const QDate day = moment_.date();
        // The date as one number, such as 20190501, to compare with the starts of eras.
        const int date = day.year() * 10000 + day.month() * 100 + day.day();
        for (const ox::Era& era : ox::kEras) {
            // Takes the first era that has begun by this day, so kEras must have later eras in
            // front of earlier ones.
            if (date < era.start) continue;
            if (sign == u'e')
                return padded(static_cast<int>(era.yearOf(day.year())), std::min(count, 2));
            return fromBytes(count == 1 ? era.letter : count == 2 ? era.shortName : era.name);
        }
        // Before the first era, "e" falls back to the common year and "g" leaves nothing.
        return sign == u'e' ? QString::number(day.year()) : QString();
    }

    const AccessDate date_;
    const QDateTime moment_;
    // Only a reference: the string must live as long as the object.
    const QString& format_;
    const int firstDay_;
    const int firstWeek_;
    std::vector<FormatPart> parts_;
    // Means something only after halfDayText() has found a sign.
    std::size_t halfLength_ = 0;
    bool halfDay_ = false;
};

// ---- Texts

// "@" takes a character or a blank, "&" a character or nothing, from the right unless "!" is there.
QString formattedText(QString text, const QString& format) {
    const auto sections = sectionsOf(format);
    // The second section is for an empty text.
    const auto& parts = sections[text.isEmpty() && sections.size() > 1 ? 1 : 0];
    if (has(parts, u"<")) text = text.toLower();
    // If both signs are there, capitals win, as they come last.
    if (has(parts, u">")) text = text.toUpper();
    const bool fromLeft = has(parts, u"!");
    const auto places = std::count_if(parts.begin(), parts.end(), [](const FormatPart& part) {
        return !part.literal && (part.text == u"@" || part.text == u"&");
    });
    qsizetype missing = std::max<qsizetype>(places - text.size(), 0);
    // Filling from the right leaves the first places without a character: "ab" in "@@@" is " ab",
    // in "!@@@" it is "ab ".
    const qsizetype skipped = fromLeft ? 0 : missing;
    qsizetype place = 0, at = 0;
    QString result;
    for (const FormatPart& part : parts) {
        if (part.literal) {
            result += part.text;
        } else if (part.text == u"@" || part.text == u"&") {
            // "12345678" in "@@@-@@@@" has one character too many. It goes in front of the first
            // place, for "1234-5678".
            if (place++ == 0 && !fromLeft)  // what has no place goes first
                while (text.size() - at > places) result += text[at++];
            if (place > skipped && at < text.size())
                result += text[at++];
            else if (part.text == u"@")
                result += u' ';
        } else if (part.text != u"<" && part.text != u">" && part.text != u"!") {
            result += part.text;
        }
    }
    // What is left follows at the end: the surplus when filling from the left, or the whole text
    // if there are no places, as in ">".
    return result + text.mid(at);
}

// ---- Formats with names

struct Named {
    const char* name;
    const char* format;  // another one that says the same
};
constexpr Named kNumbers[] = {{"Currency", "\\¥#,##0;-\\¥#,##0"},
                              {"Fixed", "0.00"},
                              {"Standard", "#,##0.00"},
                              {"Percent", "0.00%"}};
constexpr Named kDates[] = {{"General Date", "c"},       {"Short Date", "ddddd"},
                            {"Medium Date", "yy-mm-dd"}, {"Long Date", "dddddd"},
                            {"Short Time", "hh:nn"},     {"Medium Time", "AMPM hh:nn"},
                            {"Long Time", "ttttt"}};
// These are plain words, not patterns: as a number format their letters would be refused.
constexpr Named kAnswers[] = {
    {"Yes/No", "Yes;No"}, {"True/False", "True;False"}, {"On/Off", "On;Off"}};

// Gives null for a name that is not in the list; the case of letters does not matter.
template <std::size_t n>
const char* formatOf(const Named (&names)[n], const QString& name) {
    for (const Named& named : names)
        if (name.compare(QLatin1String(named.name), Qt::CaseInsensitive) == 0) return named.format;
    return nullptr;
}

}  // namespace

QString fixedNumber(double number, int decimals, bool withCommas) {
    const QString digits = rounded(number, std::clamp(decimals, 0, 15));
    const QString whole = digits.section(u'.', 0, 0);
    const QString text = (withCommas ? grouped(whole) : whole) + digits.mid(whole.size());
    // No minus for a number that is rounded to zero: -0.004 with two decimals is "0.00".
    return number < 0 && text.contains(QRegularExpression(QStringLiteral("[1-9]"))) ? u'-' + text
                                                                                    : text;
}

int weekdayOf(const QDate& day, int firstDay) {
    const int sundayFirst = day.dayOfWeek() % 7;  // 0 Sunday
    // With Monday (2) as the first day, Sunday is (0 - 1 + 7) % 7 + 1 = 7.
    return (sundayFirst - (firstDay - 1) + 7) % 7 + 1;
}

int weekOfYear(const QDate& day, int firstDay, int firstWeek) {
    // Where the first week of a year begins.
    const auto begin = [&](int year) {
        const QDate january(year, 1, 1);
        const int before = weekdayOf(january, firstDay) - 1;  // days of the week in the old year
        // "Most of its days" means that at most 3 of the 7 lie in the old year. If the week does
        // not count, the first one begins a week later.
        const bool counts = firstWeek == 3 ? before == 0 : firstWeek == 2 ? before <= 3 : true;
        return january.addDays(counts ? -before : 7 - before);
    };
    // The last days of December may belong to the next year: with weeks from Monday and rule 2,
    // week 1 of 2025 begins on December 30, 2024. Under rule 1 they stay in the old year.
    if (firstWeek >= 2 && day >= begin(day.year() + 1)) return 1;
    // Likewise the first days of January may belong to the old year: by the same rules, January 1,
    // 2023 is in week 52 of 2022.
    const QDate first = begin(day < begin(day.year()) ? day.year() - 1 : day.year());
    return static_cast<int>(first.daysTo(day) / 7) + 1;
}

QString formatted(const AccessValue& value, const QString& format, int firstDay, int firstWeek) {
    if (isNull(value)) {
        const auto sections = sectionsOf(format);
        QString text;
        // Null has the fourth section, whose signs are copied without being filled in.
        if (sections.size() > 3)
            for (const FormatPart& part : sections[3]) text += part.text;
        return text;
    }
    if (format.isEmpty() || format.compare(u"General Number", Qt::CaseInsensitive) == 0)
        return textOf(value);
    if (const char* date = formatOf(kDates, format)) {
        const QString named = QString::fromUtf8(date);
        return DateFormat(dateOf(value), named).text();
    }
    if (const char* number = formatOf(kNumbers, format))
        return formattedNumber(numberOf(value), QString::fromUtf8(number));
    // Zero takes the second word, other numbers the first.
    if (const char* answers = formatOf(kAnswers, format))
        return QString::fromUtf8(answers).section(u';', numberOf(value) == 0, numberOf(value) == 0);

    const auto parts = sectionsOf(format)[0];
    const auto* const text = std::get_if<QString>(&value);
    // Signs for texts go first, so a number or date is turned into text for them too.
    if (has(parts, u"@") || has(parts, u"&") || has(parts, u"<") || has(parts, u">"))
        return formattedText(textOf(value), format);
    const bool digits = has(parts, u"0") || has(parts, u"#");
    const auto asDate = [&](AccessDate date) {
        return DateFormat(date, format, firstDay, firstWeek).text();
    };
    // A text that is a number or a date is formatted as such.
    if (std::holds_alternative<AccessDate>(value) && !digits)
        return asDate(std::get<AccessDate>(value));
    if (text && !readAccessNumber(*text)) {
        const auto date = readDate(*text);
        // A text that is neither number nor date is returned unchanged. So is a date if the format
        // wants digits.
        return date && !digits ? asDate(*date) : *text;
    }
    if (digits) return formattedNumber(numberOf(value), format);
    // What is left is a number, or a text that reads as one, in a format without places for
    // digits: it is taken as a date.
    return asDate(dateOf(value));
}

}  // namespace designer
