// The eras of the calendar. Callers add others, as in "20190501:R:令:令和"; which one a date is in:
// engine/api/date_format.cpp.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace ox {

// Names are in code page 932.
struct Era {
    std::int64_t start = 0;  // date as yyyymmdd
    std::string_view letter;
    std::string_view shortName;
    std::string_view name;

    std::int64_t yearOf(std::int64_t year) const { return year - start / 10000 + 1; }
};
inline constexpr Era kEras[] = {
    {20190501, "R", "\x97\xDF", "\x97\xDF\x98\x61"},  // 令和
    {19890108, "H", "\x95\xBD", "\x95\xBD\x90\xAC"},  // 平成
    {19261225, "S", "\x8F\xBA", "\x8F\xBA\x98\x61"},  // 昭和
    {19120730, "T", "\x91\xE5", "\x91\xE5\x90\xB3"},  // 大正
    {18681023, "M", "\x96\xBE", "\x96\xBE\x8E\xA1"},  // 明治
};

// What callers add: a start date of eight digits, a letter, a name of one character and one of two,
// in bytes of code page 932 with the colons between them.
constexpr std::size_t kEraLength = 18;

}  // namespace ox
