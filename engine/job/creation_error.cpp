#include "engine/job/creation_error.h"

#include <atomic>

#include "platform/types.h"

namespace ox {

namespace {
std::atomic<std::int32_t> openError{0};
thread_local std::int32_t threadError = 0;
}  // namespace

std::int32_t lastOpenError() {
    return openError;
}

std::int32_t openErrorOfThread() {
    return threadError;
}

void setLastOpenError(std::int32_t error) {
    openError = threadError = error;
}

std::uint32_t publishSystemError() {
    const std::uint32_t error = platform::GetLastError();
    setLastOpenError(static_cast<std::int32_t>(error));
    return error;
}

}  // namespace ox
