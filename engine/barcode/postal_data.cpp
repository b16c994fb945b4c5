#include "engine/barcode/postal_data.h"

#include <array>
#include <cstdint>

#include "platform/codepage.h"

namespace ox {

namespace {

constexpr std::size_t kPostalDigits = 7;
constexpr std::size_t kAddressCharacters = 13;
constexpr char kFiller = '%';

// Double-byte characters by their code.
constexpr std::uint16_t kWideBlank = 0x8140;
constexpr std::uint16_t kKanjiZero = 0x815A;                                 // 〇
constexpr std::uint16_t kWideLongVowel = 0x815B, kWideShortHyphen = 0x815D;  // ー to ‐
constexpr std::uint16_t kWideFirstBracket = 0x8169, kWideLastBracket = 0x817A;
constexpr std::uint16_t kWideHyphen = 0x817C;
constexpr std::uint16_t kWideZero = 0x824F, kWideNine = 0x8258;
constexpr std::uint16_t kWideA = 0x8260, kWideZ = 0x8279;
constexpr std::uint16_t kWideSmallA = 0x8281, kWideSmallZ = 0x829A;

constexpr bool isDigit(char c) {
    return c >= '0' && c <= '9';
}
constexpr bool isCapital(char c) {
    return c >= 'A' && c <= 'Z';
}

std::uint16_t doubleByteCode(std::string_view text, std::size_t at) {
    return static_cast<std::uint16_t>(static_cast<std::uint8_t>(text[at]) << 8 |
                                      static_cast<std::uint8_t>(text[at + 1]));
}

// The first character's, also of a single byte; 0 at the end.
std::uint16_t codeAt(std::string_view rest) {
    if (rest.empty()) return 0;
    return platform::firstCharLength(rest) == 2 ? doubleByteCode(rest, 0)
                                                : static_cast<std::uint8_t>(rest[0]);
}

struct Numeral {
    std::uint16_t code;
    std::uint16_t value;  // 0 to 9, or a unit of 10, 100 or 1000
};
constexpr std::array<Numeral, 17> kNumerals = {{
    {0x815A, 0},     // 〇
    {0x88EA, 1},     // 一
    {0x88EB, 1},     // 壱
    {0x93F1, 2},     // 二
    {0x93F3, 2},     // 弐
    {0x8E4F, 3},     // 三
    {0x8E51, 3},     // 参
    {0x8E6C, 4},     // 四
    {0x8CDC, 5},     // 五
    {0x985A, 6},     // 六
    {0x8EB5, 7},     // 七
    {0x94AA, 8},     // 八
    {0x8BE3, 9},     // 九
    {0x8F5C, 10},    // 十
    {0x8F45, 10},    // 拾
    {0x9553, 100},   // 百
    {0x90E7, 1000},  // 千
}};

// Words that end a number of the address, the longer ones first.
constexpr std::array<std::string_view, 9> kMarkers = {
    "\x92\x9A\x96\xDA",  // 丁目
    "\x94\xD4\x92\x6E",  // 番地
    "\x92\x6E\x8A\x84",  // 地割
    "\x92\x9A",          // 丁
    "\x94\xD4",          // 番
    "\x8D\x86",          // 号
    "\x90\xFC",          // 線
    "\x82\xCC",          // の
    "\x83\x6D",          // ノ
};

std::optional<std::uint16_t> numeralValue(std::uint16_t code) {
    for (const Numeral& numeral : kNumerals)
        if (numeral.code == code) return numeral.value;
    return std::nullopt;
}

std::size_t markerLength(std::string_view rest) {
    for (const std::string_view marker : kMarkers)
        if (rest.starts_with(marker)) return marker.size();
    return 0;
}

struct SplitAddress {
    std::string postalCode;
    std::string_view address;
};

std::optional<SplitAddress> splitPostalCode(std::string_view input) {
    SplitAddress split;
    std::size_t at = 0;
    while (at < input.size() && split.postalCode.size() < kPostalDigits) {
        const std::size_t length = platform::firstCharLength(input.substr(at));
        char c = input[at];
        if (length == 2) {
            const std::uint16_t code = doubleByteCode(input, at);
            if (code == kWideHyphen)
                c = '-';
            else if (code >= kWideZero && code <= kWideNine)
                c = static_cast<char>('0' + (code - kWideZero));
            else
                return std::nullopt;
        }
        if (isDigit(c))
            split.postalCode += c;
        else if (c != '-')
            return std::nullopt;
        at += length;
    }
    split.address = input.substr(at);
    return split;
}

// A run of kanji numerals, collected from its end: digits written one by one have places as in 123,
// units multiply what stands before them. Runs too long for a number wrap around.
std::string numeralText(const std::u16string& numerals) {
    std::uint64_t value = 0;
    std::uint64_t multiplier = 1;
    bool afterUnit = false;
    for (auto numeral = numerals.rbegin(); numeral != numerals.rend(); ++numeral) {
        if (*numeral < 10) {
            value += *numeral * multiplier;
            multiplier *= 10;
            afterUnit = false;
        } else {
            if (afterUnit) value += multiplier;
            multiplier = *numeral;
            afterUnit = true;
        }
    }
    if (afterUnit) value += multiplier;
    return std::to_string(value);
}

constexpr bool isDigitCode(std::uint16_t code) {
    return (code >= '0' && code <= '9') || (code >= kWideZero && code <= kWideNine);
}
constexpr bool isWideDash(std::uint16_t code) {
    return code == kWideHyphen || (code >= kWideLongVowel && code <= kWideShortHyphen);
}
constexpr bool isWideSeparator(std::uint16_t code) {
    return code == kWideBlank || isWideDash(code) ||
           (code >= kWideFirstBracket && code <= kWideLastBracket);
}

// Whether kanji numerals in front of `rest`, which is no marker, are a number of the address and no
// part of a name. 十余二－３ has a name, 本町四－二 a number.
bool isAddressNumber(bool standsAlone, std::string_view rest) {
    const std::uint16_t next = codeAt(rest);
    if (next <= 0xFF) return !isDigitCode(next);
    return isWideSeparator(next) &&
           (standsAlone || (isWideDash(next) && numeralValue(codeAt(rest.substr(2)))));
}

std::string convertKanjiNumerals(std::string_view address) {
    std::string out;
    std::u16string numerals;
    // The character in front of the numerals; 0 where a number may begin: behind a marker, a wide
    // blank and the dash of another number.
    std::uint16_t before = 0;
    const auto flush = [&] {
        if (!numerals.empty()) {
            if (isDigitCode(before)) out += '-';
            out += numeralText(numerals);
        }
        numerals.clear();
    };
    for (std::size_t at = 0; at < address.size();) {
        const std::string_view rest = address.substr(at);
        const std::uint16_t code = codeAt(rest);
        if (code == kKanjiZero && numerals.empty() && isDigitCode(before)) {
            out += '0';
        } else if (const auto value = numeralValue(code)) {
            numerals += static_cast<char16_t>(*value);
        } else if (const std::size_t marker = markerLength(rest)) {
            flush();
            out += '-';
            before = 0;
            at += marker;
            continue;
        } else {
            const bool isNumber = !numerals.empty() && isAddressNumber(before == 0, rest);
            if (isNumber) flush();
            numerals.clear();
            out += rest.substr(0, platform::firstCharLength(rest));
            const bool isDash = code == '-' || isWideDash(code);
            const bool goesOn = isDash && (isNumber || isDigitCode(before));
            before = goesOn || code == kWideBlank ? 0 : code;
        }
        at += platform::firstCharLength(rest);
    }
    flush();
    return out;
}

// The single-byte form of a double-byte character, 0 for one that is dropped.
char narrowed(std::uint16_t code) {
    switch (code) {
        case 0x8195:  // ＆
        case 0x815E:  // ／
        case 0x8145:  // ・
        case 0x8144:  // ．
            return 0;
    }
    if (code >= kWideZero && code <= kWideNine) return static_cast<char>('0' + (code - kWideZero));
    if (code >= kWideA && code <= kWideZ) return static_cast<char>('A' + (code - kWideA));
    if (code >= kWideSmallA && code <= kWideSmallZ)
        return static_cast<char>('A' + (code - kWideSmallA));
    return '-';
}

std::string normaliseAddressChars(std::string_view address) {
    constexpr char kHalfWidthMiddleDot = '\xA5';
    std::string out;
    for (std::size_t at = 0; at < address.size();) {
        const std::size_t length = platform::firstCharLength(address.substr(at));
        const char c = address[at];
        if (length == 2) {
            if (const char narrow = narrowed(doubleByteCode(address, at))) out += narrow;
        } else if (c >= 'a' && c <= 'z') {
            out += static_cast<char>(c - 'a' + 'A');
        } else if (c != '&' && c != '/' && c != '.' && c != kHalfWidthMiddleDot) {
            out += c;
        }
        at += length;
    }
    return out;
}

// Single letters name a building or a block and stay; words become a hyphen.
std::string reduceLetterRuns(std::string_view address) {
    std::string out;
    std::size_t run = 0;
    char letter = 0;
    for (const char c : address) {
        if (isCapital(c)) {
            letter = c;
            ++run;
            continue;
        }
        const bool isPart = isDigit(c) || c == '-';
        if (run == 1)
            out += letter;
        else if (run > 1 && isPart)
            out += '-';
        out += isPart ? c : '-';
        run = 0;
    }
    if (run == 1) out += letter;
    return out;
}

std::string collapseHyphens(std::string_view address) {
    std::string out;
    for (const char c : address)
        if (c != '-' || (!out.empty() && out.back() != '-')) out += c;
    return out;
}

// "3F" is a floor, not the letter F.
std::string replaceFloorLetter(std::string_view address) {
    std::string out;
    for (std::size_t i = 0; i < address.size(); ++i) {
        if (i == 0 || address[i] != 'F' || !isDigit(address[i - 1]))
            out += address[i];
        else if (i + 1 < address.size() && address[i + 1] != '-')
            out += '-';
    }
    return out;
}

std::string dropHyphensAtLetters(std::string_view address) {
    std::string out;
    for (std::size_t i = 0; i < address.size(); ++i) {
        const bool inside = i > 0 && i + 1 < address.size();
        if (inside && address[i] == '-' && (isCapital(address[i - 1]) || isCapital(address[i + 1])))
            continue;
        out += address[i];
    }
    return out;
}

// A letter is a control character and a digit: CC1 for A to J, CC2 for K to T, CC3 for U to Z. The
// pair may be cut by the end of the 13 characters.
std::string encodeAddressLetters(std::string_view address) {
    constexpr std::string_view kControls = "!#$";
    std::string out;
    for (std::size_t i = 0; i < address.size() && out.size() < kAddressCharacters; ++i) {
        if (isCapital(address[i])) {
            const int index = address[i] - 'A';
            out += kControls[index / 10];
            out += static_cast<char>('0' + index % 10);
        } else {
            out += address[i];
        }
    }
    out.resize(kAddressCharacters, kFiller);
    return out;
}

std::string finishCustomerBarcode(const std::string& characters) {
    std::size_t sum = 0;
    for (const char c : characters) sum += kCustomerBarcodeCharacters.find(c);
    return "<" + characters + kCustomerBarcodeCharacters[(19 - sum % 19) % 19] + ">";
}

}  // namespace

std::optional<CustomerBarcodeData> makeCustomerBarcodeData(std::string_view input) {
    const std::optional<SplitAddress> split = splitPostalCode(input);
    if (!split) return std::nullopt;
    std::string address = convertKanjiNumerals(split->address);
    address = normaliseAddressChars(address);
    address = reduceLetterRuns(address);
    address = collapseHyphens(address);
    address = replaceFloorLetter(address);
    if (address.ends_with('-')) address.pop_back();
    address = dropHyphensAtLetters(address);
    std::string barcode = finishCustomerBarcode(split->postalCode + encodeAddressLetters(address));
    return CustomerBarcodeData{std::move(barcode), std::move(address)};
}

}  // namespace ox
