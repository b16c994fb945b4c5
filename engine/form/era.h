// Eras that callers add to those of the calendar, as in "20190501:R:令:令和".
#pragma once

#include <cstddef>

namespace ox {

// A start date of eight digits, a letter, a name of one character and one of two, in bytes of code
// page 932 with the colons between them.
constexpr std::size_t kEraLength = 18;

}  // namespace ox
