// Items of the texts that records and callers keep properties in. A delimiter that is the second
// byte of a double-byte character does not count.
#pragma once

#include <string_view>
#include <vector>

namespace ox {

// Always one item at least. Split a text once and keep the items: they point into it.
std::vector<std::string_view> splitTokens(std::string_view text, char delimiter);
std::vector<std::u16string_view> splitTokens(std::u16string_view text, char16_t delimiter);

// The item, or an empty text behind the last one.
template <typename Text>
Text tokenAt(const std::vector<Text>& tokens, std::size_t index) {
    return index < tokens.size() ? tokens[index] : Text();
}

}  // namespace ox
