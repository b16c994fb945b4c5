/*
 * Splits comma-separated text, either by scanning for the field at a given position or by stepping
 * a caller-held position from item to item.
 */
#include "engine/barcode/options.h"

#include <string>

#include "engine/form/token_list.h"
#include "platform/codepage.h"

namespace ox {

std::int32_t optionNumber(std::string_view options, std::int32_t position) {
    constexpr std::size_t kLongestNumber = 255;
    std::string number;
    std::int32_t field = 1;
    // Stepping by whole characters keeps a byte inside a longer character from counting as a comma
    // or a digit.
    for (std::size_t at = 0; at < options.size() && field <= position;) {
        const std::size_t length = platform::firstCharLength(options.substr(at));
        if (length == 1 && options[at] == ',')
            ++field;
        else if (length == 1 && field == position && number.size() < kLongestNumber)
            number += options[at];
        at += length;
    }
    return toNumber(number);
}

std::string_view nextListToken(std::string_view data, std::size_t& position) {
    constexpr std::size_t kLongestToken = 8;
    if (position >= data.size()) return {};
    const std::string_view rest = data.substr(position, kLongestToken);
    const std::string_view token = rest.substr(0, rest.find(','));
    // May end one past the data, which the first check takes as finished: over "12,345" the
    // position goes 0, 3, 7.
    position += token.size() + 1;
    return token;
}

}  // namespace ox
