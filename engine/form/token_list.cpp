#include "engine/form/token_list.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace ox {

std::int32_t toNumber(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return 0;
    }
    std::int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error == std::errc::result_out_of_range)
        return text[0] == '-' ? std::numeric_limits<std::int32_t>::min()
                              : std::numeric_limits<std::int32_t>::max();
    return number;
}

TokenList::TokenList(std::string text, char delimiter) : text_(std::move(text)) {
    for (std::size_t i = text_.find(delimiter); i != text_.npos; i = text_.find(delimiter, i + 1))
        ends_.push_back(i);
    ends_.push_back(text_.size());
}

std::string_view TokenList::operator[](std::int64_t n) const {
    if (n < 0 || n >= static_cast<std::int64_t>(ends_.size())) return {};
    return std::string_view(text_).substr(begin(n), ends_[n] - begin(n));
}

}  // namespace ox
