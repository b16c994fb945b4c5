#include "engine/form/number_text.h"

#include <algorithm>
#include <charconv>

namespace ox {
namespace {

constexpr char16_t kTriangle = u'△';
constexpr char16_t kYen = u'¥';
constexpr char16_t kOtherDash = u'―';  // may be meant as a minus
constexpr std::u16string_view kDigits = u"0123456789";
constexpr std::u16string_view kMultipliers = u"〇十百千拾仟万萬億兆";
// Typed in place of △, or of a minus.
constexpr std::u16string_view kOtherSigns = u"▼▽▵▾▿Δ∆─━˗⁻₋﹣➖";

bool hasAny(std::u16string_view text, std::u16string_view characters) {
    return text.find_first_of(characters) != std::u16string_view::npos;
}

bool isLatin(char16_t c) {
    return (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z');
}

bool isLetter(char16_t c) {
    return isLatin(c) || (c >= u'ぁ' && c <= u'ー' && c != u'・') || c == u'々' ||
           (c >= 0x3400 && c < 0xFF00) || (c >= u'ｦ' && c <= u'ﾟ');
}

// One character for all that mean the same here.
char16_t folded(char16_t c, char16_t before) {
    if (c >= u'！' && c <= u'～') c = static_cast<char16_t>(c - u'！' + u'!');
    switch (c) {
        case u'\u3000':
        case u'\u00A0':
            return u' ';
        case u'\u2212':
            return u'-';
        case u'▲':
            return kTriangle;
        case u'\\':
        case u'￥':
        case u'金':
            return kYen;
        case u'ー':  // typed in place of a dash, unless it lengthens a vowel
        case u'ｰ':
            return isLetter(before) ? c : kOtherDash;
        default:
            return (c >= 0x2010 && c <= 0x2015) || hasAny({&c, 1}, kOtherSigns) ? kOtherDash : c;
    }
}

std::u16string folded(std::u16string_view text) {
    std::u16string result;
    for (const char16_t c : text) result += folded(c, result.empty() ? u'\0' : result.back());
    return result;
}

// A comma or blank between digits stands before a whole group of them: 1,5 is no 15.
bool isGroupAhead(std::u16string_view text, std::size_t at) {
    const std::size_t end = std::min(text.find_first_not_of(kDigits, at + 1), text.size());
    const std::size_t digits = end - at - 1;
    return digits == 3 || digits == 4;
}

// Where the number begins; a point before it belongs to it, but not that of "No.5".
std::size_t startOf(std::u16string_view text, std::size_t firstDigit) {
    if (firstDigit == 0 || text[firstDigit - 1] != u'.') return firstDigit;
    const char16_t before = firstDigit > 1 ? text[firstDigit - 2] : u' ';
    return isLetter(before) || before == u'.' ? firstDigit : firstDigit - 1;
}

// Takes the digits off the text.
std::string takeDigits(std::u16string_view& text) {
    std::string digits;
    bool point = false;
    std::size_t at = 0;
    for (; at < text.size(); ++at) {
        const char16_t c = text[at];
        const bool isPoint = c == u'.' && !point;
        if (isPoint || hasAny({&c, 1}, kDigits))
            digits += static_cast<char>(c);
        else if (point || (c != u',' && c != u' ') || !isGroupAhead(text, at))
            break;
        point = point || isPoint;
    }
    text.remove_prefix(at);
    return digits;
}

// Whether what stands in front makes the number negative; nothing when that is not sure.
std::optional<bool> readFront(std::u16string_view front) {
    bool negative = false;
    for (std::size_t i = 0; i < front.size(); ++i) {
        if (front[i] != u'-' && front[i] != kTriangle && front[i] != kOtherDash) continue;
        const bool isHyphen =
            i > 0 && i + 1 < front.size() && isLetter(front[i - 1]) && isLetter(front[i + 1]);
        if (isHyphen) continue;
        const bool isOfCode = i > 0 && isLatin(front[i - 1]);  // INV-100
        if (negative || isOfCode || front[i] == kOtherDash) return std::nullopt;
        negative = true;
    }
    return negative;
}

// The same for a sign behind the last digit. One that closes an amount says that no digits follow.
std::optional<bool> readSignBehind(std::u16string_view back) {
    back.remove_prefix(std::min(back.find_first_not_of(u' '), back.size()));
    if (back.empty() || !hasAny(back.substr(0, 1), u"-△―")) return false;
    if (back[0] != u'-' || (back.size() > 1 && isLetter(back[1]))) return std::nullopt;
    return true;
}

// Fractions, raised, circled and Roman digits, and those of kanji.
bool isOtherDigit(char16_t c) {
    struct Range {
        char16_t first, last;
    };
    constexpr Range kRanges[] = {{0x2070, 0x2089}, {0x2150, 0x218B}, {0x2460, 0x249B},
                                 {0x24EA, 0x24FF}, {0x2776, 0x2793}, {0x3220, 0x3229},
                                 {0x3251, 0x325F}, {0x3280, 0x3289}, {0x32B1, 0x32BF}};
    return hasAny({&c, 1}, u"¹²³¼½¾一二三四五六七八九零壱弐参") ||
           std::ranges::any_of(kRanges, [c](Range r) { return c >= r.first && c <= r.last; });
}

// Whether what stands beside the digits may be more of them.
bool goesOn(std::u16string_view front, std::u16string_view back) {
    const std::size_t before = front.find_last_not_of(u' '), behind = back.find_first_not_of(u' ');
    return (before != front.npos && isOtherDigit(front[before])) ||
           (behind != back.npos && isOtherDigit(back[behind]));
}

// One for a minus, or of an error in a spreadsheet: #DIV/0!, Err:502.
bool hasWordAgainst(std::u16string_view front) {
    constexpr std::u16string_view kWords[] = {u"マイナス", u"ﾏｲﾅｽ", u"minus", u"Minus", u"MINUS",
                                              u"負",       u"赤",   u"#DIV/", u"Err:"};
    return std::ranges::any_of(
        kWords, [front](std::u16string_view word) { return front.find(word) != front.npos; });
}

bool hasMultiplier(std::u16string_view front, std::u16string_view back) {
    if (hasAny(front, kMultipliers) || hasAny(back, kMultipliers)) return true;
    back.remove_prefix(std::min(back.find_first_not_of(u' '), back.size()));
    return !back.empty() && hasAny(back.substr(0, 1), u"KkM") &&
           (back.size() == 1 || !isLatin(back[1]));
}

// Brackets that the text opens and does not close, or less than 0.
std::ptrdiff_t openBrackets(std::u16string_view text) {
    return std::ranges::count(text, u'(') - std::ranges::count(text, u')');
}

std::optional<WrittenNumber> readWithoutDigits(std::u16string text) {
    std::erase_if(text, [](char16_t c) { return hasAny({&c, 1}, u" \t\r\n\"'¥$€£円"); });
    if (text.empty()) return WrittenNumber{};
    if (text == u"-" || text == std::u16string_view(&kTriangle, 1)) return WrittenNumber{"0"};
    return std::nullopt;
}

}  // namespace

double WrittenNumber::value() const {
    double value = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), value, std::chars_format::fixed);
    return value;
}

std::optional<WrittenNumber> readNumber(std::u16string_view written) {
    const std::u16string text = folded(written);
    const std::size_t firstDigit = text.find_first_of(kDigits);
    if (firstDigit == std::u16string::npos) return readWithoutDigits(text);

    const std::size_t start = startOf(text, firstDigit);
    const std::u16string_view front = std::u16string_view(text).substr(0, start);
    std::u16string_view back = std::u16string_view(text).substr(start);
    WrittenNumber number{takeDigits(back)};
    if (hasAny(back, kDigits) || goesOn(front, back) || hasMultiplier(front, back) ||
        hasWordAgainst(front))
        return std::nullopt;

    const bool endsWithPoint = number.digits.ends_with('.');
    const bool isClosed = endsWithPoint || hasAny(front, {&kYen, 1});
    const auto minus = readFront(front);
    const auto minusBehind = isClosed ? false : readSignBehind(back);
    const std::ptrdiff_t brackets = openBrackets(front);
    if (!minus || !minusBehind || brackets + openBrackets(back) != 0) return std::nullopt;
    // Beside words, as in りんご(100), brackets may mean anything.
    if (brackets != 0 && std::ranges::any_of(front, isLetter)) return std::nullopt;
    if (*minus + *minusBehind + (brackets != 0) > 1) return std::nullopt;

    if (endsWithPoint) number.digits.pop_back();
    const bool isZero = number.digits.find_first_not_of("0.") == std::string::npos;
    if (!isZero && (*minus || *minusBehind || brackets != 0)) number.digits.insert(0, 1, '-');
    return number;
}

bool isMiswrittenNumber(std::u16string_view written) {
    const std::u16string text = folded(written);
    return text.find_first_of(u"0123456789%") == 0 && std::ranges::none_of(text, isLetter);
}

}  // namespace ox
