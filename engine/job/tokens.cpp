/*
 * Cuts a text into views at a delimiter, with one template behind both the byte and the UTF-16
 * overload.
 */
#include "engine/job/tokens.h"

#include "platform/codepage.h"

namespace ox {

namespace {

template <typename Text>
std::vector<Text> split(Text text, typename Text::value_type delimiter) {
    std::vector<Text> tokens;
    std::size_t start = 0;
    for (std::size_t i = 0; i < text.size();) {
        const std::size_t length = platform::firstCharLength(text.substr(i));
        // Neighbouring delimiters give an empty item: "a,,b" gives "a", "" and "b".
        if (length == 1 && text[i] == delimiter) {
            tokens.push_back(text.substr(start, i - start));
            start = i + 1;
        }
        i += length;
    }
    // Runs for an empty text too, which gives one empty item.
    tokens.push_back(text.substr(start));
    return tokens;
}

}  // namespace

std::vector<std::string_view> splitTokens(std::string_view text, char delimiter) {
    return split(text, delimiter);
}

std::vector<std::u16string_view> splitTokens(std::u16string_view text, char16_t delimiter) {
    return split(text, delimiter);
}

}  // namespace ox
