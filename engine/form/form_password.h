// The number that stands for a form's password in its header. Position weights are our choice and
// part of the stored format. It keeps users from opening a form by mistake; it protects nothing.
#pragma once

#include <cstdint>
#include <string_view>

namespace ox {

// 0 for an empty password only.
constexpr std::int32_t formPasswordCheck(std::string_view password) {
    std::uint32_t sum = 0;
    std::uint32_t weight = 0;
    for (char c : password) sum += static_cast<std::uint8_t>(c) * (weight += 10007);
    return sum || password.empty() ? static_cast<std::int32_t>(sum) : 1;
}

}  // namespace ox
