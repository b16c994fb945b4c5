// Amounts by their masks: digits, commas and the minus; declared in field_format.h.
#include <algorithm>

#include "engine/api/field_format.h"
#include "engine/form/error_codes.h"
#include "engine/form/number_text.h"

namespace ox {
namespace {

constexpr std::size_t kLongestValue = 128;

// Both of a picture and of a value. There is no fraction without a point.
struct Parts {
    std::string_view whole;
    std::string_view fraction;
    bool point;

    // Splits at the first point. A second one stays in the fraction, where formatNumberText looks
    // for it. "12." has a point and an empty fraction, "12" has neither.
    explicit Parts(std::string_view text) : whole(text), point(false) {
        const std::size_t at = text.find('.');
        if (at == std::string_view::npos) return;
        whole = text.substr(0, at);
        fraction = text.substr(at + 1);
        point = true;
    }
};

bool isPoint(char16_t c) {
    return c == u'.' || c == u'．';
}

// Commas take no digit: "#,##0" has four positions.
std::size_t positions(std::string_view picture) {
    return picture.size() - static_cast<std::size_t>(std::ranges::count(picture, ','));
}

// "#" stands outside, "0" towards the point.
bool isOrdered(const Parts& picture) {
    // "##00" and a fraction of "00#" pass; "0#" and a fraction of "#0" do not. A comma in the
    // fraction fails here too.
    const std::size_t firstZero = picture.whole.find('0');
    const bool whole = firstZero == std::string_view::npos ||
                       picture.whole.find('#', firstZero) == std::string_view::npos;
    const std::size_t lastZeros = picture.fraction.find_first_not_of('0');
    return whole && (lastZeros == std::string_view::npos ||
                     picture.fraction.find_first_not_of('#', lastZeros) == std::string_view::npos);
}

// Puts the digits into their places from the right. False when no place is left for the minus.
bool fillWhole(std::string_view picture, std::string_view digits, std::string& out) {
    // Commas and zeros that no digit reaches stay as the picture has them. The caller has made
    // sure that the digits, with the minus counted as one, do not outnumber the positions;
    // otherwise left would run below zero.
    out = picture;
    bool minus = false;
    // A zero shows nothing where the last place is "#", but its minus is still to be placed.
    if (picture.ends_with('#') && (digits == "0" || digits == "-0")) {
        minus = digits.size() == 2;
        digits = {};
    }
    std::size_t left = picture.size();
    while (!digits.empty()) {
        const std::size_t at = left - 1;
        const bool comma = picture[at] == ',';
        if (digits.back() == '-') {
            // The minus may take the place of a comma that has "#" before it: "#,##0" with -123
            // gives " -123". Elsewhere, except at the very first place, it waits for the loop
            // below.
            minus = !(comma ? at > 0 && picture[at - 1] == '#' : at == 0);
            if (!minus) {
                out[at] = '-';
                left = at;
            }
            break;
        }
        if (!comma) {
            out[at] = digits.back();
            digits.remove_suffix(1);
        }
        left = at;
    }
    while (left > 0) {
        --left;
        // A waiting minus takes the nearest "#", or else a "0" at the very front: "000" with -1
        // gives "-01".
        if (minus && (picture[left] == '#' || (left == 0 && picture[left] == '0'))) {
            out[left] = '-';
            minus = false;
        } else if (picture[left] == '#') {
            out[left] = ' ';
        }
    }
    return !minus;
}

// One before the point stays.
std::string withoutLeadingZeros(std::string_view number) {
    // "-007.50" becomes "-7.50", and "000" becomes "0", as the last digit is not skipped.
    const std::size_t sign = number.starts_with('-');
    std::size_t first = sign;
    while (first + 1 < number.size() && number[first] == '0' && number[first + 1] != '.') ++first;
    return std::string(number.substr(0, sign)).append(number.substr(first));
}

// With the point; places of "#" that end in zeros are blank, and the point with them.
std::string fillFraction(std::string_view picture, std::string_view digits) {
    std::string out(picture);
    // "0##" with the digit 5 gives ".5" and two blanks; "##" without digits gives three blanks,
    // the point being one of them.
    digits.copy(out.data(), out.size());
    std::size_t end = out.size();
    for (; end > 0; --end) {
        if (picture[end - 1] == '0') continue;
        char& place = out[end - 1];
        if (place != '#' && place != '0') break;
        place = ' ';
    }
    return (end == 0 && out.starts_with(' ') ? ' ' : '.') + out;
}

}  // namespace

MaskedText<std::string> formatNumberText(std::string_view picture, std::u16string_view value,
                                         char overflowChar) {
    const auto tooLong = [&]() -> MaskedText<std::string> {
        // With an overflow character the text is a row of it as long as the whole picture, points
        // and commas included.
        if (!overflowChar) return {kTooLong, {}};
        return {kTooLong, std::string(picture.size(), overflowChar)};
    };
    if (value.size() > kLongestValue || picture.empty()) return tooLong();
    const Parts places(picture);
    if (picture.find_first_not_of("#0,.") != std::string_view::npos ||
        places.fraction.find('.') != std::string_view::npos)
        return {kBadMask, {}};
    auto number = readNumber(value);
    if (!number) {
        if (std::ranges::count_if(value, isPoint) > 1) return {kBadMask, {}};
        return tooLong();
    }
    // Hosts write 00001200. Codes, whose masks have no commas, keep their zeros.
    if (places.whole.find(',') != std::string_view::npos ||
        Parts(number->digits).whole.size() > positions(places.whole))
        number->digits = withoutLeadingZeros(number->digits);
    // These are views into number->digits, so they are taken after the string has been replaced
    // above.
    Parts digits(number->digits);
    // Nothing is rounded: with two decimals 1.250 passes as 1.25, and 1.255 is too long.
    const std::size_t decimals = positions(places.fraction);
    while (digits.fraction.size() > decimals && digits.fraction.ends_with('0'))
        digits.fraction.remove_suffix(1);  // databases write 1200.00
    if (digits.whole.size() > positions(places.whole) || digits.fraction.size() > decimals)
        return tooLong();
    if (!isOrdered(places)) return {kBadMask, {}};

    std::string out;
    if (!fillWhole(places.whole, digits.whole, out)) return tooLong();
    if (places.point) out += fillFraction(places.fraction, digits.fraction);
    // Takes off what unused places left in front: "#,##0" with 12 comes as " , 12" and leaves as
    // "12".
    out.erase(0, std::min(out.find_first_not_of(" #,"), out.size()));
    // "0,000" with -123 puts the minus on the first zero and gives "-,123".
    if (out.starts_with("-,")) out.erase(1, 1);
    return {kOk, std::move(out)};
}

}  // namespace ox
