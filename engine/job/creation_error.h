// Why the last creation of a job failed, one value for the whole library: an OpenError, or after
// some later failures the number of a system error. 0 after a success.
#pragma once

#include <cstdint>

namespace ox {

std::int32_t lastOpenError();
// The same of this thread alone, for callers whose jobs know nothing of each other.
std::int32_t openErrorOfThread();
void setLastOpenError(std::int32_t error);

// Keeps the thread's last system error there and gives it.
std::uint32_t publishSystemError();

}  // namespace ox
