/*
 * Turns the text of a database value into the text to show, and numbers into text. The type alone
 * picks the form. Decimals and dates are rearranged as text, so they lose no digits on the way,
 * while a kReal passes through a double and keeps up to 15 digits.
 */
#include "designer/databases/value.h"

#include <QLocale>
#include <QRegularExpression>
#include <charconv>

namespace designer {
namespace {

QString plainDecimal(QString text) {
    // Without a point the zeros count: 100 stays 100, while 2.50 becomes 2.5 and 3.00 becomes 3.
    if (!text.contains(u'.')) return text;
    while (text.endsWith(u'0')) text.chop(1);
    if (text.endsWith(u'.')) text.chop(1);
    return text;
}

// 2026-01-05 09:05:00.000 and 09:05:00
QString plainDate(const QString& text) {
    static const QRegularExpression kForm(QStringLiteral(
        "^(?:(\\d+)-(\\d\\d)-(\\d\\d))?[ T]?(?:(\\d\\d):(\\d\\d)(?::(\\d\\d)(?:\\.\\d*)?)?)?$"));
    const QRegularExpressionMatch parts = kForm.match(text);
    // Text of another form, such as a date with a time zone behind it, comes back unchanged.
    if (text.isEmpty() || !parts.hasMatch()) return text;
    QString date;
    if (parts.hasCaptured(1))
        date = parts.captured(1) + u'/' + parts.captured(2) + u'/' + parts.captured(3);
    if (!parts.hasCaptured(4)) return date;
    const QString second = parts.hasCaptured(6) ? parts.captured(6) : QStringLiteral("00");
    const QString time =
        QString::number(parts.captured(4).toInt()) + u':' + parts.captured(5) + u':' + second;
    if (date.isEmpty()) return time;
    // Midnight is left out behind a date only: 2026-01-05 00:00:00 gives 2026/01/05.
    return time == QLatin1String("0:00:00") ? date : date + u' ' + time;
}

}  // namespace

QString generalNumber(double value) {
    return QString::number(value, 'G', 15);
}

QString exactNumber(double value) {
    return QString::number(value, 'g', QLocale::FloatingPointShortest);
}

QString exactNumber(float value) {
    // to_chars() ends its text with no zero byte, so the length comes from the pointer it returns.
    char text[32];
    return QString::fromLatin1(text, std::to_chars(text, text + sizeof text, value).ptr - text);
}

QString DatabaseValue::shown() const {
    switch (type) {
        case kNull:
            return {};
        case kNumber:
            return plainDecimal(text);
        case kReal:
            return generalNumber(text.toDouble());
        case kDate:
            return plainDate(text);
        case kTruth:
            return text == QLatin1String("0") ? QStringLiteral("False") : QStringLiteral("True");
        case kText:
            break;
    }
    return text;
}

}  // namespace designer
