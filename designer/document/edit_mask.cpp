#include "designer/document/edit_mask.h"

#include <algorithm>

namespace designer {
namespace {

template <std::size_t N>
QString maskOf(const std::array<const char16_t*, N>& masks, int number) {
    return number >= 0 && number < static_cast<int>(N)
               ? QString::fromUtf16(masks[static_cast<std::size_t>(number)])
               : QString();
}

// The first of the masks for which fits(mask) is true, or -1.
template <std::size_t N, class Fits>
int firstOf(const std::array<const char16_t*, N>& masks, Fits&& fits) {
    for (int i = 0; i < static_cast<int>(N); ++i)
        if (fits(maskOf(masks, i))) return i;
    return -1;
}

constexpr QStringView kBreaks = u"\r\n";

bool holdsAny(const QString& text, QStringView characters) {
    return std::ranges::any_of(text, [&](QChar c) { return characters.contains(c); });
}

QString withoutBreaks(QString mask) {
    return mask.removeIf([](QChar c) { return kBreaks.contains(c); });
}

QString numberMask(const EditMask& settings) {
    const QChar filler = settings.zeroFill ? u'0' : u'#';
    const QChar units = settings.zeroHide && !settings.zeroFill ? u'#' : u'0';
    QString mask;  // from the units to the left
    mask += units;
    for (int digit = 2; digit <= settings.digits; ++digit) {
        if (settings.comma && digit % 3 == 1) mask += u',';
        mask += filler;
    }
    std::ranges::reverse(mask);
    if (settings.decimals > 0) mask += u'.' + QString(settings.decimals, units);
    return mask;
}

}  // namespace

QString withPlainSigns(QString mask) {
    constexpr QStringView kWide = u"，．＃０＆＠！ＹＭＤＨＮＳＥＧ";
    constexpr QStringView kPlain = u",.#0&@!YMDHNSEG";
    for (QChar& c : mask)
        if (const qsizetype place = kWide.indexOf(c); place >= 0) c = kPlain[place];
    if (!holdsAny(mask, u"#0")) return mask;  // in a date they stand for themselves
    return mask.replace(u'、', u',').replace(u'。', u'.');
}

bool hasBreak(const QString& mask) {
    return holdsAny(mask, kBreaks);
}

bool isEditMask(const QString& mask, bool mayBreak) {
    if (hasBreak(mask)) return mayBreak && isEditMask(withoutBreaks(mask));
    if (!holdsAny(mask, u".,0#&@!")) return true;
    bool number = false;  // any of . , 0 #
    bool point = false;
    bool zero = false;
    QChar letter;  // & or @, of which a mask has only one
    for (const QChar c : mask) {
        switch (c.unicode()) {
            case u'.':
            case u',':
            case u'0':
            case u'#':
                if (!letter.isNull() || (c == u'.' && point)) return false;
                if (c == u'#' && zero && !point) return false;
                number = true;
                point |= c == u'.';
                zero |= c == u'0';
                break;
            case u'&':
            case u'@':
                if (number || (!letter.isNull() && letter != c)) return false;
                letter = c;
                break;
            case u'!':
                if (number || letter == u'@') return false;
                break;
            default:
                return false;
        }
    }
    return true;
}

QString buildEditMask(const EditMask& settings) {
    if (settings.kind == EditMask::Kind::kText)
        return QString(std::max(settings.columns, 0), settings.fillBlanks ? u'@' : u'&');
    if (settings.kind == EditMask::Kind::kNumber) return numberMask(settings);
    const QString date = settings.withDate ? maskOf(kDateMasks, settings.date) : QString();
    const QString time = settings.withTime ? maskOf(kTimeMasks, settings.time) : QString();
    return date.isEmpty() || time.isEmpty() ? date + time : date + u' ' + time;
}

EditMask parseEditMask(const QString& text, EditMask settings) {
    const QString mask = withoutBreaks(text).trimmed();
    const QChar first = mask.isEmpty() ? QChar() : mask[0];
    if (first == u'&' || first == u'@') {
        settings.kind = EditMask::Kind::kText;
        settings.fillBlanks = first == u'@';
        settings.columns = static_cast<int>(mask.size());
        return settings;
    }
    if (first == u'0' || first == u'#') {
        const qsizetype point = mask.indexOf(u'.');
        const QString whole = mask.left(point);
        settings.kind = EditMask::Kind::kNumber;
        settings.digits = static_cast<int>(whole.count(u'0') + whole.count(u'#'));
        settings.decimals = point < 0 ? 0 : static_cast<int>(mask.size() - point - 1);
        settings.zeroFill = !mask.contains(u'#');
        settings.zeroHide = !mask.contains(u'0');
        settings.comma = mask.contains(u',');
        return settings;
    }
    const QString upper = mask.toUpper();
    settings.kind = EditMask::Kind::kDate;
    settings.withDate = holdsAny(upper, u"YMDG");
    settings.withTime = holdsAny(upper, u"HNS");
    settings.date =
        settings.withDate
            ? firstOf(kDateMasks, [&](const QString& date) { return upper.startsWith(date); })
            : -1;
    settings.time =
        settings.withTime
            ? firstOf(kTimeMasks, [&](const QString& time) { return upper.endsWith(time); })
            : -1;
    return settings;
}

}  // namespace designer
