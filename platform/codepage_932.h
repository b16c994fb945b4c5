// The stored part of code page 932: for each lead byte in use its 188 characters, trail bytes
// 40..7E and 80..FC; U+FFFD where there is none. The user-defined rows F0..F9 are computed.
#pragma once

#include <cstddef>
#include <cstdint>

namespace platform::inline oxlayer {

constexpr std::size_t kTrailCount932 = 188;

struct Row932 {
    std::uint8_t lead;
    char16_t characters[kTrailCount932 + 1];
};
extern const Row932 kRows932[];
extern const std::size_t kRowCount932;

}  // namespace platform::inline oxlayer
