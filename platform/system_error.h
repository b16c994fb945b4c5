// Turns errno values into the numbers of GetLastError.
#pragma once

namespace platform::inline oxlayer {

void setSystemError(int errorNumber);

}  // namespace platform::inline oxlayer
