/*
 * Keeps one error code for each thread; it is 0 until the thread sets one.
 */
#include "platform/types.h"

namespace platform::inline oxlayer {

namespace {
thread_local std::uint32_t lastError = 0;
}

std::uint32_t GetLastError() {
    return lastError;
}
void SetLastError(std::uint32_t code) {
    lastError = code;
}

}  // namespace platform::inline oxlayer
