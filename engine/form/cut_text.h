// Texts of a stored field, which has room for so many bytes.
#pragma once

#include <algorithm>
#include <cstddef>
#include <string_view>

#include "platform/codepage.h"

namespace ox {

// At most max bytes of a text in code page 932, without half a character at the end.
constexpr std::string_view cutText(std::string_view text, std::size_t max) {
    if (text.size() <= max) return text;
    std::size_t length = 0;
    for (;;) {
        const std::size_t next = length + platform::firstCharLength(text.substr(length));
        if (next > max) return text.substr(0, length);
        length = next;
    }
}

// The same of a text in UTF-8.
constexpr std::string_view cutUtf8(std::string_view text, std::size_t max) {
    if (text.size() <= max) return text;
    while (max > 0 && (text[max] & 0xC0) == 0x80) --max;
    return text.substr(0, max);
}

// Fills a field that ends with a zero; the rest becomes zero as well.
template <std::size_t size>
void storeText(char (&field)[size], std::string_view text) {
    text = cutText(text, size - 1);
    std::fill(std::copy(text.begin(), text.end(), field), field + size, '\0');
}

// Fills a field that need not end with a zero.
template <std::size_t size>
void storeWholeText(char (&field)[size], std::string_view text) {
    text = cutText(text, size);
    std::fill(std::copy(text.begin(), text.end(), field), field + size, '\0');
}

// What either of them stored.
template <std::size_t size>
std::string_view storedText(const char (&field)[size]) {
    return {field, static_cast<std::size_t>(std::find(field, field + size, '\0') - field)};
}

}  // namespace ox
