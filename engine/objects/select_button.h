// Select buttons: DATA2 fields that show a check mark, a radio button or a circle around a choice.
#pragma once

#include <cstdint>

namespace ox {

struct OutputContext;

// 0, or -1 when its pen cannot be made. Unknown styles and sizes draw nothing.
std::int32_t drawSelectButton(OutputContext&, std::int32_t index);

}  // namespace ox
