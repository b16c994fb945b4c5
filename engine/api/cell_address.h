// Names that callers give to cells of a grid field.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace ox {

struct CellAddress {
    std::string_view grid;
    std::int32_t column = 0;  // 0 all
    std::int32_t row = 0;
};

// "items@R2C3", in any order and with either part missing.
std::optional<CellAddress> parseCellAddress(std::string_view text);

}  // namespace ox
