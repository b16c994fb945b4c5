// Dates of copied Access tables. SQLite has no type for them: they are eight bytes, which nothing
// else in these tables is, and which sort and compare as the dates do.
#pragma once

#include <array>
#include <cmath>
#include <cstdint>

namespace designer {

using StoredDate = std::array<std::uint8_t, 8>;

// Seconds since 1899-12-30, where Access begins to count.
inline StoredDate storedDate(std::int64_t seconds) {
    const std::uint64_t ordered = static_cast<std::uint64_t>(seconds) ^ (std::uint64_t{1} << 63);
    StoredDate bytes;
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = static_cast<std::uint8_t>(ordered >> (56 - 8 * i));
    return bytes;
}

inline std::int64_t dateSeconds(const std::uint8_t* stored) {
    std::uint64_t ordered = 0;
    for (std::size_t i = 0; i < StoredDate().size(); ++i) ordered = ordered << 8 | stored[i];
    return static_cast<std::int64_t>(ordered ^ (std::uint64_t{1} << 63));
}

// From the number that Access has for a date: days, whose fraction counts forward also before 1899.
inline std::int64_t secondsOfDays(double days) {
    const double whole = std::trunc(days);
    return static_cast<std::int64_t>(whole) * 86400 + std::llround(std::abs(days - whole) * 86400);
}

inline double daysOfSeconds(std::int64_t seconds) {
    const std::int64_t rest = (seconds % 86400 + 86400) % 86400;
    const auto day = static_cast<double>((seconds - rest) / 86400);
    const double time = static_cast<double>(rest) / 86400;
    return day < 0 ? day - time : day + time;
}

}  // namespace designer
