// The TAB-separated text of a grid: its name, columns and rows, then five tokens for each column.
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/form/token_list.h"

namespace ox {

// More columns than there is text for come from a damaged form.
inline std::int32_t gridColumns(const TokenList& grid) {
    return std::clamp(grid.number(1), 0, static_cast<std::int32_t>(grid.size() / 5));
}

}  // namespace ox
