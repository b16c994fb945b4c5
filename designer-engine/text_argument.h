// Texts as the designer passes them: bytes of code page 932, UTF-16 units, or rich text.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "include/oxedit101.h"

namespace ox {

// `length` bytes, or fewer when the string ends before. Nothing for a length that no object holds.
std::optional<std::string> givenText(const char* text, std::int32_t length);

// The bytes that a text object stores. For UTF-16 texts info.textLen is set to their length.
std::optional<std::string> givenText(TextInfo& info, const char* text, std::int32_t wideLength,
                                     const bly_char16* wideText);

// The plain text of a rich text, without the paragraph mark that ends its last paragraph.
std::u16string plainText(std::string_view richText);

}  // namespace ox
