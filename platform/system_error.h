// What errno values mean: numbers of GetLastError, and whether a file is missing.
#pragma once

#include <cstdint>

namespace platform::inline oxlayer {

constexpr std::uint32_t kDiskFull = 112;

void setSystemError(int errorNumber);

// For who remembers that a file is missing or forbidden: throws after any other failure, which may
// be over the next moment.
void throwUnlessMissing(int errorNumber);

}  // namespace platform::inline oxlayer
