/*
 * Implements the text functions of Access, from LEFT to ASCW, and lists them in a table with their
 * names and numbers of arguments. A function takes its arguments through textOf and wholeOf,
 * counts places from 1 as Access does, and calls refuse() for values out of range. Searches that
 * ignore case, width and kind of kana bring both texts to one form with searchable(), which builds
 * on the same conversions as STRCONV.
 */
#include <QHash>
#include <algorithm>
#include <limits>

#include "designer/access/function_groups.h"
#include "designer/document/text_bytes.h"

namespace designer {
namespace {

AccessValue left(Arguments a) {
    if (wholeOf(a[1]) < 0) refuse();
    return textOf(a[0]).left(wholeOf(a[1]));
}
AccessValue right(Arguments a) {
    if (wholeOf(a[1]) < 0) refuse();
    // A count beyond the length is cut down to it and gives the whole text.
    return textOf(a[0]).right(std::min<qsizetype>(wholeOf(a[1]), textOf(a[0]).size()));
}
AccessValue middle(Arguments a) {
    const auto first = wholeOf(a[1]);
    // Without a third argument the length is so large that the rest of the text is taken.
    // MID("abcde", 2, 3) becomes mid(1, 3), which is "bcd".
    const auto length = wholeAt(a, 2, std::numeric_limits<std::int32_t>::max());
    if (first < 1 || length < 0) refuse();
    return textOf(a[0]).mid(first - 1, length);
}
// The flags tell which ends are trimmed. Only the blanks of one and two bytes go, not tabs or line
// ends; in a text of nothing but blanks the two places meet and leave it empty.
template <bool begin, bool end>
AccessValue trimmed(Arguments a) {
    const QString text = textOf(a[0]);
    const auto isBlank = [](QChar character) {
        return character == u' ' || character == u'\u3000';
    };
    qsizetype from = 0, to = text.size();
    while (begin && from < to && isBlank(text[from])) ++from;
    while (end && to > from && isBlank(text[to - 1])) --to;
    return text.mid(from, to - from);
}
QString shifted(QString text, char16_t first, char16_t last, int by) {
    for (QChar& sign : text)
        if (sign >= first && sign <= last) sign = QChar(static_cast<char16_t>(sign.unicode() + by));
    return text;
}
// Hiragana and katakana stand in the same order 0x60 apart, so か (0x304B) becomes カ (0x30AB) by
// addition.
constexpr int kKanaStep = u'ァ' - u'ぁ';
QString katakana(const QString& text) {
    return shifted(text, u'ぁ', u'ゖ', kKanaStep);
}

// The place may lie behind the end, so callers can ask for at + 1 without a check.
bool isMark(QStringView text, qsizetype at) {
    return at < text.size() && (text[at] == u'ﾞ' || text[at] == u'ﾟ');
}
// ｶﾞ becomes ガ, or カ゛ if its signs are not to be joined.
QString wideKana(const QString& text, bool joined = true) {
    QString result;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const char16_t sign = text[at].unicode();
        if (sign >= 0xFF61 && sign <= 0xFF9F) {
            // Normalizing ｶﾞ gives the one character ガ, but ｱﾞ stays two, for which there is no
            // joined form. Then only the ｱ is converted, and its mark has its own turn in the
            // loop.
            const QString both = joined && isMark(text, at + 1)
                                     ? text.mid(at, 2).normalized(QString::NormalizationForm_KC)
                                     : QString();
            const bool one = both.size() == 1;
            result += one ? both : text.mid(at, 1).normalized(QString::NormalizationForm_KC);
            at += one;
        } else {
            result += text[at];
        }
    }
    // Normalizing turns a lone mark into one that combines with the character before it; these are
    // exchanged for the marks that stand alone.
    return result.replace(QChar(0x3099), u'゛').replace(QChar(0x309A), u'゜');
}
// Letters, digits and signs of one byte and of two, as in ｱﾊﾟｰﾄ 3-A and アパート　３－Ａ.
QString wide(const QString& text, bool joined = true) {
    // The signs from ! to ~ have their wide forms 0xFEE0 further on: A (0x41) becomes Ａ (0xFF21).
    // The blank is outside that row and is exchanged by itself.
    return shifted(wideKana(text, joined), u'!', u'~', 0xFEE0).replace(u' ', u'\u3000');
}
QString narrow(const QString& text) {
    // The two-byte form of each one-byte katakana, marks included.
    static const QHash<QChar, QString> kKatakana = [] {
        QHash<QChar, QString> forms;
        // Runs wide() over each sign with and without a mark and turns the result round. ｶﾞ gives
        // the one character ガ and is entered under it; ｱﾞ gives two and is left out.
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
// The second argument is a sum of flags, of which 1 and 2 together mean capitals at the start of
// words. The steps build on each other: 24 turns か first into カ and then into ｶ, which narrow()
// could not do from hiragana.
AccessValue converted(Arguments a) {
    constexpr int kUpper = 1, kLower = 2, kProper = 3, kWide = 4, kNarrow = 8, kKatakana = 16,
                  kHiragana = 32;
    QString text = textOf(a[0]);
    const auto how = wholeOf(a[1]);
    if (how < 0 || how >= 2 * kHiragana) refuse();
    if (how & kKatakana) text = katakana(text);
    // One-byte katakana are widened first, as the shift only knows the two-byte ones: ｶ becomes カ
    // and then か.
    if (how & kHiragana) text = shifted(wideKana(text), u'ァ', u'ヶ', -kKanaStep);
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
    if (how & kNarrow) text = narrow(text);
    return text;
}

// ---- Searches

// Finds one text in another, exactly or as they compare. In ｶﾞ it finds ガ, but also ｶ and ﾞ.
class Search {
  public:
    // A place in letters_ must be the same place in text_, so the marks of the text are left
    // unjoined there, while those of the wanted text are joined. The members are set in the order
    // of their declaration, and letters_ needs the two before it.
    Search(QString text, const QString& wanted, std::int64_t comparison)
        : text_(std::move(text)),
          exact_(comparison == 0),
          letters_(exact_ ? text_ : searchable(text_, false)),
          wanted_(exact_ ? wanted : searchable(wanted)) {}

    // Behind the wanted text if it stands at this place, else -1.
    qsizetype endAt(qsizetype at) const {
        // In ｶﾞｽ the wanted ガ differs from the first letter カ, but the pair ｶﾞ compares as ガ, so
        // the search goes on two places further. An empty wanted text ends where it begins.
        for (const QChar sign : wanted_) {
            if (at < text_.size() && letters_[at] == sign)
                ++at;
            else if (!exact_ && isMark(text_, at + 1) && searchable(text_.mid(at, 2)) == sign)
                at += 2;
            else
                return -1;
        }
        return at;
    }

  private:
    const QString text_;
    const bool exact_;
    const QString letters_;  // one for each of the text
    const QString wanted_;
};

AccessValue position(Arguments a) {
    // A start comes first and pushes the two texts back by one, so the flag also serves as their
    // index. A comparison can only be given together with a start; without it case and width are
    // ignored.
    const bool hasStart = a.size() > 2;
    const auto start = hasStart ? wholeOf(a[0]) : 1;
    if (start < 1) refuse();
    const QString text = textOf(a[hasStart]);
    const Search search(text, textOf(a[hasStart + 1]), wholeAt(a, 3, 1));
    for (std::int64_t at = start; at <= text.size(); ++at)
        if (search.endAt(at - 1) >= 0) return at;
    return std::int64_t{0};
}
AccessValue lastPosition(Arguments a) {
    const QString text = textOf(a[0]), wanted = textOf(a[1]);
    const auto start = wholeAt(a, 2, -1);
    if (start > text.size()) return std::int64_t{0};
    // The text is cut at the start, so a find has to end there or before. INSTRREV("abcabc", "c",
    // 5) looks through "abcab" and gives 3. Unlike INSTR it compares exactly if nothing else is
    // asked.
    const QString searched = start < 0 ? text : text.left(start);
    if (wanted.isEmpty()) return std::int64_t{searched.size()};
    const Search search(searched, wanted, wholeAt(a, 3, 0));
    std::int64_t at = searched.size();
    while (at > 0 && search.endAt(at - 1) < 0) --at;
    return at;
}
AccessValue replaced(Arguments a) {
    const auto start = wholeAt(a, 3, 1);
    if (start < 1) refuse();
    // What stands before the start is dropped from the result: REPLACE("abab", "a", "x", 2) gives
    // "bxb".
    const QString text = textOf(a[0]).mid(start - 1), wanted = textOf(a[1]), other = textOf(a[2]);
    // An empty text would be found at each place without moving on, and the loop would not end.
    if (wanted.isEmpty()) return text;
    const Search search(text, wanted, wholeAt(a, 5, 0));
    QString result;
    // Counts down to 0, after which the rest is copied. From -1 it never gets there, so all finds
    // are replaced.
    auto count = wholeAt(a, 4, -1);
    for (qsizetype at = 0; at < text.size();) {
        if (const qsizetype end = count != 0 ? search.endAt(at) : -1; end >= 0) {
            result += other;
            at = end;
            --count;
        } else {
            result += text[at++];
        }
    }
    return result;
}

AccessValue repeated(Arguments a) {
    // Keeps a query from asking for texts of more than 1048576 characters.
    constexpr std::int64_t kLongest = 1 << 20;
    const auto count = wholeOf(a[0]);
    if (count < 0 || count > kLongest) refuse();
    if (a.size() == 1) return QString(count, u' ');
    // A text lends its first character; other values are taken as the code of one.
    if (const auto* text = std::get_if<QString>(&a[1]))
        return text->isEmpty() ? QString() : QString(count, (*text)[0]);
    return QString(count, QChar(static_cast<char16_t>(wholeOf(a[1]))));
}
// Those from 0x8000 on may have a sign, as Asc() and AscW() give them.
std::uint16_t characterCode(const AccessValue& value) {
    const auto code = wholeOf(value);
    // Both -32096 and 33440 are accepted and give 0x82A0.
    if (code < std::numeric_limits<std::int16_t>::min() || code > 0xFFFF) refuse();
    return static_cast<std::uint16_t>(code);
}
AccessValue characterOf(Arguments a) {
    const auto code = characterCode(a[0]);
    if (code < 0x80) return QString(QChar(static_cast<char16_t>(code)));
    // A code from 0x100 on is two bytes with the high one first, the order in which codeOf() puts
    // them together.
    return fromBytes(
        code < 0x100
            ? QByteArray(1, static_cast<char>(code))
            : QByteArray{}.append(static_cast<char>(code >> 8)).append(static_cast<char>(code)));
}
AccessValue codeOf(Arguments a) {
    if (isNull(a[0])) return {};
    const QByteArray bytes = toBytes(textOf(a[0]).left(1));
    if (bytes.isEmpty()) refuse();
    std::int64_t code = 0;
    for (const char byte : bytes) code = code << 8 | static_cast<unsigned char>(byte);
    // Two bytes are given as a signed number of 16 bits, so 0x82 0xA0 is -32096, while a single
    // byte such as 0xB1 stays 177.
    return bytes.size() > 1 ? static_cast<std::int16_t>(code) : code;
}

// " 5", "-5" and " .5"
AccessValue numberText(Arguments a) {
    const bool negative = numberOf(a[0]) < 0;
    // The flag counts as 1 and so cuts off the minus, which lets the zero of -0.5 be found and
    // removed; the sign is put back at the end.
    QString text = textOf(a[0]).mid(negative);
    if (text.startsWith(u"0.")) text.remove(0, 1);
    return (negative ? u'-' : u' ') + text;
}

// After the name come the least and the most arguments. ASC and ASCW, entered with true, look for
// null themselves and answer it with null.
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
         // Only 0 compares exactly; any other number, or none, ignores case, width and kind of
         // kana.
         const int order =
             wholeAt(a, 2, -1) == 0 ? first.compare(second) : compareTexts(first, second);
         return AccessValue(std::int64_t{order < 0 ? -1 : order > 0});
     }},
    {"SPACE", 1, 1, repeated},
    {"STRING", 2, 2, repeated},
    {"STR", 1, 1, numberText},
    {"CHR", 1, 1, characterOf},
    {"CHRW", 1, 1, [](Arguments a) { return AccessValue(QString(QChar(characterCode(a[0])))); }},
    {"ASC", 1, 1, codeOf, true},
    {"ASCW", 1, 1,
     [](Arguments a) {
         if (isNull(a[0])) return AccessValue();
         const QString text = textOf(a[0]);
         if (text.isEmpty()) refuse();
         return AccessValue(std::int64_t{static_cast<std::int16_t>(text[0].unicode())});
     },
     true},
};

}  // namespace

// あ, ｱ and ア all become ア, and A, a and Ａ become ａ. Folding goes character by character and so
// keeps the length; with joined false the whole result is as long as the text, which Search
// depends on.
QString searchable(QString text, bool joined) {
    for (QChar& sign : text) sign = sign.toCaseFolded();
    return katakana(wide(text, joined));
}

std::span<const AccessFunction> accessTextFunctions() {
    return kFunctions;
}

}  // namespace designer
