// The file of external characters: the user's own characters as pictures, so that forms show them
// on machines without the user's font. The engine draws from it; here it is made and shown.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "platform/types.h"

namespace ox {

// The number of characters written; 0 without a file when the user has none of their own. Below 0:
// -4 no drawing surface, -11 the file cannot be made, -12 to -16 a part of it cannot be written.
std::int32_t makeExternalCharFile(platform::HDC dc, std::string_view path);

struct ExternalCharCodes {
    std::int32_t error = 0;
    std::vector<std::uint16_t> codes;  // lead byte * 256 + trail byte
};
ExternalCharCodes externalCharCodes(std::string_view path);

// In the middle of a cell at (0, 0), as large as it is; 0 or the code of a failure.
std::int32_t drawExternalChar(platform::HDC dc, std::int32_t cellWidth, std::int32_t cellHeight,
                              std::string_view path, std::uint16_t code);

}  // namespace ox
