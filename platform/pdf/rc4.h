// The stream cipher of the security handler of PDF 1.4. Encrypting twice gives the plain bytes.
#pragma once

#include <array>
#include <cstdint>
#include <numeric>
#include <span>
#include <string_view>
#include <utility>

namespace platform::inline oxlayer {

inline void rc4(std::string_view key, std::span<char> bytes) {
    std::array<std::uint8_t, 256> box;
    std::iota(box.begin(), box.end(), std::uint8_t{0});
    std::uint8_t j = 0;
    for (std::size_t i = 0; i < box.size(); ++i) {
        j = static_cast<std::uint8_t>(j + box[i] + static_cast<std::uint8_t>(key[i % key.size()]));
        std::swap(box[i], box[j]);
    }
    std::uint8_t i = 0;
    j = 0;
    for (char& byte : bytes) {
        j = static_cast<std::uint8_t>(j + box[++i]);
        std::swap(box[i], box[j]);
        byte = static_cast<char>(byte ^ box[static_cast<std::uint8_t>(box[i] + box[j])]);
    }
}

}  // namespace platform::inline oxlayer
