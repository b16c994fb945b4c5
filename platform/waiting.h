// For what other processes do and nobody tells of.
#pragma once

#include <chrono>
#include <thread>

namespace platform::inline oxlayer {

// Asks until the answer is yes or the time is over, and gives the last answer.
template <typename Ask>
bool waitUntil(Ask isSo, std::chrono::seconds longest) {
    constexpr std::chrono::milliseconds kPause(50);
    const auto end = std::chrono::steady_clock::now() + longest;
    while (!isSo()) {
        if (std::chrono::steady_clock::now() >= end) return false;
        std::this_thread::sleep_for(kPause);
    }
    return true;
}

}  // namespace platform::inline oxlayer
