#include "engine/form/number_text.h"

#include <algorithm>

namespace ox {
namespace {

constexpr char16_t kTriangle = u'△';
constexpr char16_t kCurrency = u'¤';

// One character for all that mean the same here.
char16_t folded(char16_t c) {
    if (c >= u'！' && c <= u'～') c = static_cast<char16_t>(c - u'！' + u'!');
    switch (c) {
        case u'\u3000':
        case u'\u00A0':
        case u'\t':
            return u' ';
        case u'\u2212':
            return u'-';
        case u'▲':
            return kTriangle;
        case u'\\':
        case u'¥':
        case u'￥':
        case u'$':
        case u'€':
        case u'£':
            return kCurrency;
        default:
            return c;
    }
}

bool isDigit(char16_t c) {
    return c >= u'0' && c <= u'9';
}

// Numerals would change the amount, as 千 of 12千円 does; dashes and other signs might.
bool isUnitCharacter(char16_t c) {
    if (c < 0x80) return c == u'%' || (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z');
    constexpr std::u16string_view kNumerals = u"〇一二三四五六七八九十百千万億兆";
    const bool isLetter = (c >= u'ぁ' && c <= u'ー' && c != u'・') || c == u'々' ||
                          (c >= 0x3400 && c < 0xFF00) || (c >= u'ｦ' && c <= u'ﾟ');
    const bool isSign = (c >= 0x2100 && c < 0x2150) || (c >= 0x3300 && c < 0x3400) || c == u'°';
    return (isLetter || isSign) && kNumerals.find(c) == std::u16string_view::npos;
}

// Typed in place of a dash where it stands behind digits.
bool isLongVowel(char16_t c) {
    return c == u'ー' || c == u'ｰ';
}

class NumberReader {
  public:
    explicit NumberReader(std::u16string_view text) : text_(text.size(), u'\0') {
        std::ranges::transform(text, text_.begin(), folded);
    }

    std::optional<WrittenNumber> read() {
        if (text_.find_first_not_of(u' ') == std::u16string::npos) return WrittenNumber{};
        readFront();
        if (!readDigits() || !readEnd()) return std::nullopt;
        if (number_.digits.empty()) {
            const bool dashAlone = negative_ && !number_.hasUnit && !text_.ends_with(u')');
            if (!dashAlone) return std::nullopt;
            number_.digits += '0';
        }
        if (negative_ && number_.digits.find_first_not_of("0.") != std::string::npos)
            number_.digits.insert(0, 1, '-');
        return std::move(number_);
    }

  private:
    char16_t current() const { return at_ < text_.size() ? text_[at_] : u'\0'; }
    bool take(char16_t c) {
        if (current() != c) return false;
        ++at_;
        return true;
    }

    // Each sign once, in any order: -￥1, ￥-1, ￥(1).
    void readFront() {
        bool signedNumber = false;
        for (;;) {
            if (take(u' ')) continue;
            if (!currency_ && take(kCurrency)) {
                currency_ = true;
                continue;
            }
            if (signedNumber) return;
            signedNumber = true;
            if (take(u'+')) continue;
            bracket_ = take(u'(');
            negative_ = bracket_ || take(u'-') || take(kTriangle);
            if (!negative_) return;
        }
    }

    // A comma or blank between digits stands before a whole group of them: 1,5 is no 15.
    bool isGroupAhead() const {
        std::size_t end = at_ + 1;
        while (end < text_.size() && isDigit(text_[end])) ++end;
        const std::size_t digits = end - at_ - 1;
        return digits == 3 || digits == 4;
    }

    bool readDigits() {
        bool point = false;
        for (; at_ < text_.size(); ++at_) {
            const char16_t c = text_[at_];
            if (isDigit(c)) {
                number_.digits += static_cast<char>(c);
            } else if (c == u'.') {
                if (point) return false;
                point = true;
                number_.digits += '.';
            } else if (number_.digits.empty() || point || (c != u',' && c != u' ') ||
                       !isGroupAhead()) {
                break;
            }
        }
        if (number_.digits.ends_with('.')) number_.digits.pop_back();
        return !point || !number_.digits.empty();
    }

    bool readEnd() {
        std::u16string unit;
        for (; at_ < text_.size(); ++at_) {
            const char16_t c = text_[at_];
            if (c == u' ') continue;
            if (c == u')') {
                if (!bracket_) return false;
                bracket_ = false;
            } else if (c == u'-') {
                if (negative_ || closed_) return false;
                closed_ = true;
            } else if (isUnitCharacter(c) && !closed_ && (!unit.empty() || !isLongVowel(c))) {
                unit += c;
            } else {
                return false;
            }
        }
        // The dash behind ￥1,234- says that no more digits follow.
        if (closed_ && !currency_) negative_ = true;
        number_.hasUnit = !unit.empty() && unit != u"円";
        return !bracket_;
    }

    std::u16string text_;
    std::size_t at_ = 0;
    WrittenNumber number_;
    bool currency_ = false;
    bool negative_ = false;
    bool bracket_ = false;
    bool closed_ = false;  // by a dash
};

}  // namespace

std::optional<WrittenNumber> readNumber(std::u16string_view text) {
    return NumberReader(text).read();
}

}  // namespace ox
