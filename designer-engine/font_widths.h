// A file with the widths of a face's characters in its four styles.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/types.h"

namespace ox {

// 2: written with widths, 1: a face of fixed pitch has none, -1: no such font or file.
std::int32_t makeFontWidthFile(platform::HDC dc, std::string_view path, std::string_view face);

}  // namespace ox
