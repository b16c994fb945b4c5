// Text that callers hand over in code page 932 or UTF-8 without saying which.
#pragma once

#include <string>
#include <string_view>

namespace platform::inline oxlayer {

std::string utf8Text(std::string_view text);

}  // namespace platform::inline oxlayer
