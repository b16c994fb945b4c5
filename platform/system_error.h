// Turns errno values into the numbers of GetLastError.
#pragma once

namespace platform {

void setSystemError(int errorNumber);

}  // namespace platform
