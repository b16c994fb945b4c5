// Texts that calls give back into buffers of their callers.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

#include "engine/form/error_codes.h"

namespace ox {

// 0 when the text is there; else the size it needs and the buffer is as it was. Size 0 only asks.
inline std::int32_t copyAnswer(std::string_view text, std::int32_t size, char* buffer) {
    const auto needed = static_cast<std::int32_t>(text.size()) + 1;
    if (size < needed) return needed;
    std::copy(text.begin(), text.end(), buffer);
    buffer[text.size()] = '\0';
    return kOk;
}

constexpr bool lacksBuffer(std::int32_t size, const char* buffer) {
    return size > 0 && !buffer;
}

}  // namespace ox
