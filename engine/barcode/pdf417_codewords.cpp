#include "engine/barcode/pdf417_codewords.h"

#include <algorithm>
#include <array>

#include "platform/codepage.h"

namespace ox {

namespace {

constexpr std::size_t kCodewordLimit = 927;
constexpr std::int32_t kTextLatch = 900;
constexpr std::int32_t kByteLatch = 901;
constexpr std::int32_t kNumericLatch = 902;
constexpr std::int32_t kFullByteLatch = 924;  // the byte count is a multiple of six
constexpr std::int32_t kEncoding = 927;       // of the bytes, told by the next codeword
constexpr std::int32_t kUtf8 = 26;

bool hasRoom(const std::vector<std::int32_t>& codewords, std::size_t added) {
    return codewords.size() + added < kCodewordLimit;
}

// A number in base 900, given digit by digit in another base; the most significant codeword first.
class Base900 {
  public:
    explicit Base900(std::size_t codewords) : codewords_(codewords) {}
    void push(std::int32_t base, std::int32_t digit) {
        for (auto codeword = codewords_.rbegin(); codeword != codewords_.rend(); ++codeword) {
            digit += *codeword * base;
            *codeword = digit % 900;
            digit /= 900;
        }
    }
    void appendTo(std::vector<std::int32_t>& out) const {
        out.insert(out.end(), codewords_.begin(), codewords_.end());
    }

  private:
    std::vector<std::int32_t> codewords_;
};

bool compactBytes(std::string_view data, std::vector<std::int32_t>& codewords) {
    if (!hasRoom(codewords, data.size() / 6 * 5 + data.size() % 6)) return false;
    for (; data.size() >= 6; data.remove_prefix(6)) {
        Base900 group(5);
        for (const char c : data.substr(0, 6)) group.push(256, static_cast<std::uint8_t>(c));
        group.appendTo(codewords);
    }
    for (const char c : data) codewords.push_back(static_cast<std::uint8_t>(c));
    return true;
}

bool compactDigits(std::string_view data, std::vector<std::int32_t>& codewords) {
    constexpr std::size_t kGroup = 44;
    const std::size_t rest = data.size() % kGroup;
    if (!hasRoom(codewords, data.size() / kGroup * 15 + (rest == 0 ? 0 : rest / 3 + 1)))
        return false;
    for (; !data.empty(); data.remove_prefix(std::min(kGroup, data.size()))) {
        const std::string_view digits = data.substr(0, kGroup);
        Base900 group(digits.size() / 3 + 1);
        group.push(10, 1);  // keeps leading zeros
        for (const char digit : digits) group.push(10, digit - '0');
        group.appendTo(codewords);
    }
    return true;
}

enum Submode : std::uint8_t { kAlpha, kLower, kMixed, kPunctuation };

// Values by position; 0 marks a value that switches.
constexpr std::string_view kMixedSet{"0123456789&\r\t,:#-.$/+%*=^\0 ", 27};
constexpr std::string_view kPunctuationSet{";<>@[\\]_`~!\r\t,:\n-.$/\"|*()?{}'", 29};
constexpr std::int32_t kToLower = 27;        // from Alpha and Mixed; in Lower one capital
constexpr std::int32_t kToMixed = 28;        // from Alpha and Lower; from Mixed back to Alpha
constexpr std::int32_t kToPunctuation = 25;  // from Mixed
constexpr std::int32_t kShift = 29;  // one punctuation character; from Punctuation back to Alpha

class TextCompactor {
  public:
    explicit TextCompactor(std::string_view text) : text_(text) {
        // Characters of both sets go where the text has more of its kind.
        std::size_t mixed = 0;
        std::size_t punctuation = 0;
        for (const char c : text) {
            mixed += isIn(kMixedSet, c);
            punctuation += isIn(kPunctuationSet, c);
        }
        sharedAreMixed_ = mixed > punctuation;
    }

    // Values of 0 to 29, an even count.
    std::vector<std::uint8_t> values() {
        for (std::size_t at = 0; at < text_.size(); ++at) {
            if (submode_ == kPunctuation && !isOf(at, kPunctuation)) {
                values_.push_back(kShift);
                submode_ = kAlpha;
            }
            const Submode set = isOf(at, submode_) ? submode_ : switchFor(at);
            values_.push_back(valueIn(set, text_[at]));
        }
        if (values_.size() % 2 == 1) values_.push_back(kShift);
        return std::move(values_);
    }

  private:
    static bool isIn(std::string_view set, char c) { return set.find(c) != set.npos; }

    // Past the end nothing is of any set.
    bool isOf(std::size_t at, Submode submode) const {
        if (at >= text_.size()) return false;
        const char c = text_[at];
        switch (submode) {
            case kAlpha:
                return (c >= 'A' && c <= 'Z') || c == ' ';
            case kLower:
                return (c >= 'a' && c <= 'z') || c == ' ';
            case kMixed:
                return isIn(kMixedSet, c) && (sharedAreMixed_ || !isIn(kPunctuationSet, c));
            case kPunctuation:
                break;
        }
        return isIn(kPunctuationSet, c) && !(sharedAreMixed_ && isIn(kMixedSet, c));
    }
    bool nextTwoAre(std::size_t at, Submode submode) const {
        return isOf(at + 1, submode) && isOf(at + 2, submode);
    }

    static std::uint8_t valueIn(Submode set, char c) {
        if (set == kMixed) return static_cast<std::uint8_t>(kMixedSet.find(c));
        if (set == kPunctuation) return static_cast<std::uint8_t>(kPunctuationSet.find(c));
        if (c == ' ') return 26;
        return static_cast<std::uint8_t>(c - (set == kAlpha ? 'A' : 'a'));
    }

    // Writes what leads from the current submode to a character outside it; gives the set that the
    // character's value is taken from, which holds for this one character after a shift.
    Submode switchFor(std::size_t at) {
        if (isOf(at, kPunctuation)) {
            if (!nextTwoAre(at, kPunctuation)) {
                values_.push_back(kShift);
                return kPunctuation;
            }
            if (submode_ != kMixed) values_.push_back(kToMixed);
            values_.push_back(kToPunctuation);
            return submode_ = kPunctuation;
        }
        if (isOf(at, kMixed)) {
            values_.push_back(kToMixed);
            return submode_ = kMixed;
        }
        if (isOf(at, kLower)) {
            values_.push_back(kToLower);
            return submode_ = kLower;
        }
        if (submode_ == kLower) {
            if (!nextTwoAre(at, kAlpha)) {
                values_.push_back(kToLower);
                return kAlpha;
            }
            values_.push_back(kToMixed);
        }
        values_.push_back(kToMixed);
        return submode_ = kAlpha;
    }

    std::string_view text_;
    bool sharedAreMixed_ = false;
    Submode submode_ = kAlpha;
    std::vector<std::uint8_t> values_;
};

bool compactText(std::string_view data, std::vector<std::int32_t>& codewords) {
    const std::vector<std::uint8_t> values = TextCompactor(data).values();
    if (!hasRoom(codewords, values.size() / 2)) return false;
    for (std::size_t i = 0; i < values.size(); i += 2)
        codewords.push_back(values[i] * 30 + values[i + 1]);
    return true;
}

// Control characters but TAB, LF and CR, and everything above ASCII.
bool needsBytes(char character) {
    const auto c = static_cast<signed char>(character);  // above ASCII is negative
    return c < 32 ? c != '\t' && c != '\n' && c != '\r' : c == 127;
}

}  // namespace

bool appendPdf417Codewords(std::string_view data, std::vector<std::int32_t>& codewords) {
    if (const auto utf8 = platform::utf8OfMarked(data)) {
        codewords.insert(codewords.end(), {kEncoding, kUtf8});
        data = *utf8;
    }
    if (std::any_of(data.begin(), data.end(), needsBytes)) {
        codewords.push_back(data.size() % 6 == 0 ? kFullByteLatch : kByteLatch);
        return compactBytes(data, codewords);
    }
    if (data.find_first_not_of("0123456789") == data.npos) {
        codewords.push_back(kNumericLatch);
        return compactDigits(data, codewords);
    }
    codewords.push_back(kTextLatch);
    return compactText(data, codewords);
}

}  // namespace ox
