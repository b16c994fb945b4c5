// The check of a caller's number.
#pragma once

#include <cstdint>

namespace ox {

constexpr bool isWithin(std::int32_t value, std::int32_t lowest, std::int32_t highest) {
    return value >= lowest && value <= highest;
}

}  // namespace ox
