/*
 * Works out the text functions of Access: cutting, searching, replacing, changing case, width and
 * kana, and turning characters into codes and back. accessTextFunctions hands out kFunctions,
 * whose rows tie a name to the code above it. That code reads its arguments through textOf,
 * wholeOf and wholeAt and gives up by refuse when it cannot use them. Among the helpers, narrow
 * derives its table from wide, and converted applies both together with shifted in a fixed order.
 */
#include <QHash>
#include <algorithm>
#include <limits>

#include "designer/document/text_bytes.h"
#include "designer/reports/access_function_groups.h"

namespace designer {
namespace {

AccessValue left(Arguments a) {
    // A negative length would make QString::left return the whole text instead of failing.
    if (wholeOf(a[1]) < 0) refuse();
    return textOf(a[0]).left(wholeOf(a[1]));
}
AccessValue right(Arguments a) {
    if (wholeOf(a[1]) < 0) refuse();
    return textOf(a[0]).right(std::min<qsizetype>(wholeOf(a[1]), textOf(a[0]).size()));
}
AccessValue middle(Arguments a) {
    // Counts from 1, while QString counts from 0: "abcdef" from 3 with length 2 gives "cd". A
    // start behind the end gives an empty text.
    const auto first = wholeOf(a[1]);
    const auto length = wholeAt(a, 2, std::numeric_limits<std::int32_t>::max());
    if (first < 1 || length < 0) refuse();
    return textOf(a[0]).mid(first - 1, length);
}
template <bool begin, bool end>
AccessValue trimmed(Arguments a) {
    const QString text = textOf(a[0]);
    const auto isBlank = [](QChar character) {
        return character == u' ' || character == u'\u3000';
    };
    // The two loops stop where they meet, so a text of blanks alone ends empty.
    qsizetype from = 0, to = text.size();
    while (begin && from < to && isBlank(text[from])) ++from;
    while (end && to > from && isBlank(text[to - 1])) --to;
    return text.mid(from, to - from);
}
Qt::CaseSensitivity caseFor(std::int64_t comparison, Qt::CaseSensitivity usual) {
    // Negative stands for an argument that was left out and picks the usual way of the calling
    // function; 0 minds case, and positive numbers ignore it.
    return comparison == 0 ? Qt::CaseSensitive : comparison < 0 ? usual : Qt::CaseInsensitive;
}
AccessValue position(Arguments a) {
    // With a start in front, the texts are arguments 1 and 2 instead of 0 and 1, and the bool is
    // added as that one place. A comparison can therefore only follow a start.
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
    // Cutting at the start means a find must end within it: "bc" in "abcabc" from 5 is sought in
    // "abcab" and gives 2.
    const QString searched = start < 0 ? text : text.left(start);
    return std::int64_t{searched.lastIndexOf(wanted, -1, letters) + 1};
}
AccessValue replaced(Arguments a) {
    const auto start = wholeAt(a, 3, 1);
    if (start < 1) refuse();
    QString text = textOf(a[0]).mid(start - 1);
    const QString wanted = textOf(a[1]), other = textOf(a[2]);
    // Counting down from -1 does not meet 0, so a left-out count replaces all finds.
    auto count = wholeAt(a, 4, -1);
    const auto letters = caseFor(wholeAt(a, 5, 0), Qt::CaseSensitive);
    // Needed before the loop, which would find an empty text again and again.
    if (wanted.isEmpty()) return text;
    for (qsizetype at = 0; count != 0 && (at = text.indexOf(wanted, at, letters)) >= 0; --count) {
        text.replace(at, wanted.size(), other);
        // Skips the new text, or a replacement that contains wanted would be replaced once more.
        at += other.size();
    }
    return text;
}

// Letters, digits and signs of one byte and of two, as in ｱﾊﾟｰﾄ 3-A and アパート　３－Ａ.
QString wide(const QString& text) {
    QString result;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const char16_t sign = text[at].unicode();
        if (sign == u' ')
            result += u'\u3000';
        else if (sign > u' ' && sign <= u'~')
            result += QChar(static_cast<char16_t>(sign + 0xFEE0));
        else if (sign >= 0xFF61 && sign <= 0xFF9F) {
            const bool marked =
                at + 1 < text.size() && (text[at + 1] == u'ﾞ' || text[at + 1] == u'ﾟ');
            // NFKC joins a letter and its mark where one sign exists for them, as ｶ and ﾞ give ガ.
            // If two signs remain, only the letter is taken now and the mark is read in the next
            // round.
            const QString both =
                marked ? text.mid(at, 2).normalized(QString::NormalizationForm_KC) : QString();
            const bool one = both.size() == 1;
            result += one ? both : text.mid(at, 1).normalized(QString::NormalizationForm_KC);
            at += one;
        } else {
            result += text[at];
        }
    }
    // A mark left alone comes out of NFKC as a combining one and is changed to the sign that
    // stands by itself.
    return result.replace(QChar(0x3099), u'゛').replace(QChar(0x309A), u'゜');
}
QString narrow(const QString& text) {
    // The two-byte form of each one-byte katakana, marks included.
    static const QHash<QChar, QString> kKatakana = [] {
        QHash<QChar, QString> forms;
        // Runs over all one-byte katakana signs and keeps those results of wide that are a single
        // sign, which makes the table its reverse.
        for (char16_t sign = 0xFF61; sign <= 0xFF9F; ++sign)
            for (const char16_t* mark : {u"", u"ﾞ", u"ﾟ"}) {
                const QString narrowText = QChar(sign) + QString::fromUtf16(mark);
                const QString full = wide(narrowText);
                if (full.size() == 1) forms.insert(full[0], narrowText);
            }
        return forms;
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
    for (QChar& sign : text)
        if (sign >= first && sign <= last) sign = QChar(static_cast<char16_t>(sign.unicode() + by));
    return text;
}
AccessValue converted(Arguments a) {
    // Case takes two bits: 1 is upper, 2 lower and 3 the first letter of each word, so the masked
    // value is compared as a whole.
    constexpr int kUpper = 1, kLower = 2, kProper = 3, kWide = 4, kNarrow = 8, kKatakana = 16,
                  kHiragana = 32, kKanaStep = u'ァ' - u'ぁ';
    QString text = textOf(a[0]);
    const auto how = wholeOf(a[1]);
    if (how < 0 || how >= 2 * kHiragana) refuse();
    if (how & kKatakana) text = shifted(text, u'ぁ', u'ゖ', kKanaStep);
    // Widening comes first because shifted knows only two-byte katakana; it widens letters and
    // digits as well.
    if (how & kHiragana) text = shifted(wide(text), u'ァ', u'ヶ', -kKanaStep);
    if ((how & kProper) == kUpper) text = text.toUpper();
    if ((how & kProper) == kLower) text = text.toLower();
    if ((how & kProper) == kProper) {
        bool begins = true;
        for (QChar& sign : text) {
            sign = begins ? sign.toUpper() : sign.toLower();
            // Only white space begins a new word: "north-west side" gives "North-west Side".
            begins = sign.isSpace();
        }
    }
    if (how & kWide) text = wide(text);
    if (how & kNarrow) text = narrow(text);
    return text;
}
AccessValue repeated(Arguments a) {
    constexpr std::int64_t kLongest = 1 << 20;
    const auto count = wholeOf(a[0]);
    if (count < 0 || count > kLongest) refuse();
    // SPACE passes one argument and STRING two. 3 with "ab" gives "aaa", and 3 with the code 65
    // gives "AAA".
    if (a.size() == 1) return QString(count, u' ');
    if (const auto* text = std::get_if<QString>(&a[1]))
        return text->isEmpty() ? QString() : QString(count, (*text)[0]);
    return QString(count, QChar(static_cast<char16_t>(wholeOf(a[1]))));
}
AccessValue characterOf(Arguments a) {
    const auto code = wholeOf(a[0]);
    if (code < 0 || code > 0xFFFF) refuse();
    // Codes below 0x80 are characters as they stand. Higher ones become one byte, or from 0x100 on
    // two with the high one first, and fromBytes reads them: 0x8341 is 0x83, 0x41.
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
    // A code of two bytes is read as 16 bits with a sign, so those from 0x8000 on come out
    // negative.
    return bytes.size() > 1 ? static_cast<std::int16_t>(code) : code;
}

constexpr AccessFunction kFunctions[] = {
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
         const QString first = textOf(a[0]), second = textOf(a[1]);
         const int order =
             wholeAt(a, 2, -1) == 0 ? first.compare(second) : compareTexts(first, second);
         // Comparing promises a sign and no certain number, so the order is brought to -1, 0 or 1.
         return AccessValue(std::int64_t{order < 0 ? -1 : order > 0});
     }},
    {"SPACE", 1, 1, repeated},
    {"STRING", 2, 2, repeated},
    {"STR", 1, 1,
     [](Arguments a) {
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
         // Signed 16 bits again: 0xFF21 gives 65313 - 65536 = -223.
         return AccessValue(std::int64_t{static_cast<std::int16_t>(text[0].unicode())});
     }},
};

}  // namespace

// The span refers to the static table, so it stays valid and nothing has to be freed.
std::span<const AccessFunction> accessTextFunctions() {
    return kFunctions;
}

}  // namespace designer
